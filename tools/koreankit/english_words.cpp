#include "koreankit/english_words.h"

#include "koreankit/hangul_text.h"
#include "langkit/source.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace qlv::koreankit {

namespace {

struct Vowel
{
    std::string_view phoneme;
    char32_t letter;
    char32_t glide = 0;     // a syllable behind it
    bool isShort = false;
};

constexpr Vowel kEnglishVowels[] = {
    {"aa", U'ㅏ', 0, true}, {"ae", U'ㅐ', 0, true}, {"ah", U'ㅓ', 0, true}, {"ax", U'ㅓ', 0, true}, {"eh", U'ㅔ', 0, true},
    {"ih", U'ㅣ', 0, true}, {"uh", U'ㅜ', 0, true}, {"ao", U'ㅗ'}, {"er", U'ㅓ'}, {"iy", U'ㅣ'}, {"uw", U'ㅜ'}, {"ow", U'ㅗ'},
    {"aw", U'ㅏ', U'우', true}, {"ay", U'ㅏ', U'이'}, {"ey", U'ㅔ', U'이'}, {"oy", U'ㅗ', U'이'},
};

struct Consonant
{
    std::string_view phoneme;
    char32_t initial;
    char32_t alone = U'ㅡ';  // its vowel when none follows
    char32_t final = 0;      // that can take its place behind a short vowel, or any
};

constexpr Consonant kEnglishConsonants[] = {
    {"p", U'ㅍ', U'ㅡ', U'ㅂ'}, {"t", U'ㅌ', U'ㅡ', U'ㅅ'}, {"k", U'ㅋ', U'ㅡ', U'ㄱ'}, {"b", U'ㅂ', U'ㅡ', U'ㅂ'}, {"d", U'ㄷ'}, {"g", U'ㄱ', U'ㅡ', U'ㄱ'},
    {"f", U'ㅍ'}, {"v", U'ㅂ'}, {"th", U'ㅅ'}, {"dh", U'ㄷ'}, {"s", U'ㅅ'}, {"z", U'ㅈ'}, {"hh", U'ㅎ'},
    {"sh", U'ㅅ', U'ㅣ'}, {"zh", U'ㅈ', U'ㅣ'}, {"ch", U'ㅊ', U'ㅣ'}, {"jh", U'ㅈ', U'ㅣ'},
    {"m", U'ㅁ', U'ㅡ', U'ㅁ'}, {"n", U'ㄴ', U'ㅡ', U'ㄴ'}, {"ng", U'ㅇ', U'ㅡ', U'ㅇ'}, {"l", U'ㄹ', U'ㅡ', U'ㄹ'}, {"r", U'ㄹ'},
};

template<class T, std::size_t N>
const T* Find(const T (&items)[N], std::string_view phoneme)
{
    const auto found = std::ranges::find(items, phoneme, &T::phoneme);
    return found == std::end(items) ? nullptr : found;
}

constexpr bool IsOneOf(std::string_view phoneme, std::initializer_list<std::string_view> all)
{
    return std::ranges::find(all, phoneme) != all.end();
}

char32_t WithGlide(char32_t vowel, std::string_view glide)
{
    constexpr std::u32string_view kPlain = U"ㅏㅐㅓㅔㅗㅜㅣ", kWithY = U"ㅑㅒㅕㅖㅛㅠㅣ", kWithW = U"ㅘㅙㅝㅞㅝㅜㅟ";
    const std::size_t at = kPlain.find(vowel);
    return at == kPlain.npos ? vowel : glide == "y" ? kWithY[at] : kWithW[at];
}

// The letter that each vowel is written with; a blank for several, or when they can't be told
// apart.
std::string VowelLetters(std::string_view word, const std::vector<std::string>& phonemes)
{
    constexpr std::string_view kLetters = "aeiouy";
    std::string letters;
    for (std::size_t i = 0; i < word.size(); ++i)
        if (kLetters.find(word[i]) != kLetters.npos && !(i == 0 && word[i] == 'y'))
        {
            if (letters.empty() || kLetters.find(word[i - 1]) == kLetters.npos)
                letters += word[i];
            else
                letters.back() = ' ';
        }
    const bool isLastSilent = letters.size() > 1 && word.ends_with('e') && !word.ends_with("le");
    if (isLastSilent && kLetters.find(word.end()[-2]) == kLetters.npos)
        letters.pop_back();
    const auto vowels = std::ranges::count_if(phonemes, [](const std::string& phoneme) { return Find(kEnglishVowels, phoneme) != nullptr; });
    return std::ssize(letters) == vowels ? letters : std::string(static_cast<std::size_t>(vowels), ' ');
}

class CWriter
{
public:
    CWriter(std::string_view word, std::string_view phonemes)
        : m_word(word), m_phonemes(langkit::SplitWords(phonemes)), m_vowelLetters(VowelLetters(word, m_phonemes))
    {
    }

    std::string Write()
    {
        for (m_at = 0; m_at < m_phonemes.size(); ++m_at)
            if (const Vowel* const vowel = Find(kEnglishVowels, Here()))
                AddVowel(*vowel);
            else if (const Consonant* const consonant = Find(kEnglishConsonants, Here()))
                AddConsonant(*consonant);
            else
                m_glide = Here();  // w or y
        return Utf8(m_text);
    }

private:
    std::string_view At(std::size_t i) const { return i < m_phonemes.size() ? std::string_view(m_phonemes[i]) : std::string_view(); }
    std::string_view Here() const { return At(m_at); }
    std::string_view Next() const { return At(m_at + 1); }
    std::string_view Before() const { return m_at > 0 ? At(m_at - 1) : std::string_view(); }

    void AddSyllable(char32_t initial, char32_t vowel)
    {
        m_text += util::SyllableOf({static_cast<std::uint32_t>(kInitialLetters.find(initial)), static_cast<std::uint32_t>(kVowels.find(vowel)), 0});
    }

    bool CanClose() const { return !m_text.empty() && FinalOf(m_text.back()) == U' '; }
    void Close(char32_t final) { m_text.back() = WithFinal(m_text.back(), final); }

    // By how it is written, where English has one sound for many letters.
    char32_t LetterOf(const Vowel& vowel, char written) const
    {
        if (Here() == "aa" && written == 'o')
            return U'ㅗ';  // comedy
        if (Here() == "uw" && (written == 'u' || written == 'e') && IsOneOf(Before(), {"t", "d", "n"}))
            return U'ㅠ';  // student
        if (Here() == "eh" && Next() == "r" && written == 'a' && m_word.find("arr") != m_word.npos)
            return U'ㅐ';  // Harrison
        if (Here() != "ax")
            return vowel.letter;
        if (m_initial && ((Next() == "l" && (m_word.ends_with("le") || m_word.ends_with("les"))) || (Next() == "m" && m_word.ends_with("sm"))))
            return U'ㅡ';  // apple, tourism
        if (m_initial && Next() == "n" && EndsAsSonOrTen())
            return U'ㅡ';  // Wilson, season, golden, driven
        if (written == 'u' && m_glide == "y")
            return U'ㅜ';  // popular
        if ((written == 'i' || written == 'y') && m_glide.empty())
            return U'ㅣ';  // visit
        if (written == 'e' && IsOneOf(Next(), {"l", "m", "t"}))
            return U'ㅔ';  // model
        if (m_at + 1 == m_phonemes.size())
            return U'ㅏ';  // soda
        return vowel.letter;
    }

    // Whether the word's last syllable, that of this vowel, sounds like 슨, 든 or 븐: Boston and London don't.
    bool EndsAsSonOrTen() const
    {
        const std::string_view word = m_word.substr(0, m_word.size() - m_word.ends_with('s'));
        const bool isLast = m_at + 2 + m_word.ends_with('s') == m_phonemes.size();
        return isLast && (word.ends_with("son") || (word.ends_with("en") && IsOneOf(Before(), {"t", "d", "k", "p", "s", "z", "v"})));
    }

    void AddVowel(const Vowel& vowel)
    {
        const char32_t letter = LetterOf(vowel, m_vowelLetters[m_vowels++]);
        if (letter == U'ㅓ' && !m_initial && m_glide.empty() && m_text.ends_with(U'우') && Before() == "aw")
        {
            m_text.back() = U'워';  // power
            m_initial = Here() == "er" && Find(kEnglishVowels, Next()) ? U'ㄹ' : 0;
            return;
        }
        if (m_glide == "y" && m_initial && m_initial != U'ㅅ' && letter == U'ㅓ')
        {
            AddSyllable(m_initial, U'ㅣ');  // junior
            m_initial = 0;
            m_glide = {};
        }
        AddSyllable(m_initial ? m_initial : U'ㅇ', m_glide.empty() ? letter : WithGlide(letter, m_glide));
        if (vowel.glide)
            m_text += vowel.glide;
        // battery
        m_initial = Here() == "er" && Find(kEnglishVowels, Next()) ? U'ㄹ' : 0;
        m_glide = {};
    }

    void AddConsonant(const Consonant& consonant)
    {
        const bool isBeforeVowel = Find(kEnglishVowels, Next()) || Next() == "y" ||
                                   (Next() == "w" && IsOneOf(Here(), {"k", "g", "hh"}));
        if (Here() == "l")
            return AddL(isBeforeVowel);
        if (isBeforeVowel && Here() != "ng")
        {
            const bool isTense = Here() == "s" && m_at == 0;
            m_initial = isTense ? U'ㅆ' : consonant.initial;
            m_glide = Here() == "sh" ? "y" : "";
            return;
        }
        if (Here() == "r" || Here() == "hh")
        {
            // beer, chair, store
            if (IsOneOf(Before(), {"ih", "iy", "eh", "uh", "uw", "ay", "aw"}) || (Before() == "ao" && (m_word.ends_with("ore") || m_word.ends_with("oor"))))
                AddSyllable(U'ㅇ', U'ㅓ');
            return;
        }
        if (Here() == "t" && Next() == "s" && !Find(kEnglishVowels, At(m_at + 2)))
        {
            AddSyllable(U'ㅊ', U'ㅡ');  // sports
            ++m_at;
            return;
        }
        const bool isStop = IsOneOf(Here(), {"p", "t", "k", "b", "g"});
        const Vowel* const before = Find(kEnglishVowels, Before());
        const bool closes = consonant.final && CanClose() && (!isStop || (before && before->isShort && !IsOneOf(Next(), {"l", "r", "m", "n"}) && (Next().empty() || !IsOneOf(Here(), {"b", "g"}))));
        if (closes)
            Close(consonant.final);
        else if (IsOneOf(Here(), {"m", "n"}) && !m_text.empty() && FinalOf(m_text.back()) == U'ㄹ')
        {
            AddSyllable(U'ㄹ', U'ㅡ');  // film
            Close(consonant.final);
        }
        else
            AddSyllable(consonant.initial, Here() == "sh" && !Next().empty() ? U'ㅠ' : consonant.alone);
    }

    // Between vowels it is heard twice: 옐로.
    void AddL(bool isBeforeVowel)
    {
        if (CanClose())
            Close(U'ㄹ');
        else if (!isBeforeVowel)
            AddSyllable(U'ㄹ', U'ㅡ');
        m_initial = isBeforeVowel ? U'ㄹ' : 0;
    }

    std::string_view m_word;
    std::vector<std::string> m_phonemes;
    std::string m_vowelLetters;
    std::u32string m_text;
    std::size_t m_at = 0, m_vowels = 0;
    char32_t m_initial = 0;  // waits for its vowel
    std::string_view m_glide;
};

}

std::string EnglishInHangul(std::string_view word, std::string_view phonemes) { return CWriter(word, phonemes).Write(); }

}
