#include "util/hangul.h"

#include "util/ascii.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <string_view>
#include <utility>

using namespace qlv::util;

const char* const Hangul_pInitialConsonants[] = {"ㄱ", "ㄲ", "ㄴ", "ㄷ", "ㄸ", "ㄹ", "ㅁ", "ㅂ", "ㅃ", "ㅅ",
                                                 "ㅆ", "ㅇ", "ㅈ", "ㅉ", "ㅊ", "ㅋ", "ㅌ", "ㅍ", "ㅎ"};
const char* const Hangul_pVowels[] = {"ㅏ", "ㅐ", "ㅑ", "ㅒ", "ㅓ", "ㅔ", "ㅕ", "ㅖ", "ㅗ", "ㅘ", "ㅙ",
                                      "ㅚ", "ㅛ", "ㅜ", "ㅝ", "ㅞ", "ㅟ", "ㅠ", "ㅡ", "ㅢ", "ㅣ"};
const char* const Hangul_pFinalConsonants[] = {"_",  "ㄱ", "ㄲ", "ㄳ", "ㄴ", "ㄵ", "ㄶ", "ㄷ", "ㄹ", "ㄺ",
                                               "ㄻ", "ㄼ", "ㄽ", "ㄾ", "ㄿ", "ㅀ", "ㅁ", "ㅂ", "ㅄ", "ㅅ",
                                               "ㅆ", "ㅇ", "ㅈ", "ㅊ", "ㅋ", "ㅌ", "ㅍ", "ㅎ"};
const std::uint32_t Hangul_nInitialConsonants = std::size(Hangul_pInitialConsonants);
const std::uint32_t Hangul_nVowels = std::size(Hangul_pVowels);
const std::uint32_t Hangul_nFinalConsonants = std::size(Hangul_pFinalConsonants);

namespace {

constexpr char kInitialCodes[] = "124789HIJLMNOPQRSTU";
constexpr char kVowelCodes[] = "abcdefghijklmnopqrstu";
constexpr char kFinalCodes[] = "_12345679ABCDEFGHIKLMNOQRSTU";

constexpr std::uint32_t kFirstConsonant = 0x3131, kFirstVowel = 0x314F, kLastVowel = 0x3163;

// A letter that is missing takes the silent initial ㅇ or the vowel ㅡ.
constexpr int kNone = -1;
constexpr int kSilentInitial = 11, kNeutralVowel = 18;

// The code of a consonant is its place among the compatibility consonants; the
// answer is its place among the initials or finals, kNone if it can't be one.
int PlaceOf(std::uint32_t consonant, const char* codes)
{
    const std::uint32_t index = consonant - kFirstConsonant;
    const char code = static_cast<char>(index < 9 ? '1' + index : 'A' + index - 9);
    const char* const found = std::strchr(codes, code);
    return found ? static_cast<int>(found - codes) : kNone;
}

// Puts letters together until a syllable can't take the next one.
class CComposer
{
public:
    explicit CComposer(char* out) : m_begin(out), m_out(out) {}

    void Consonant(std::uint32_t letter)
    {
        const int initial = PlaceOf(letter, kInitialCodes), final = PlaceOf(letter, kFinalCodes);
        if (initial == kNone)
            Cluster(final);
        else if (m_vowel == kNone && m_initial != kNone && final != kNone)
        {
            m_final = final;
            Emit();
        }
        else if (m_vowel != kNone && m_final == kNone && final != kNone)
        {
            m_final = final;
            m_finalAsInitial = initial;
        }
        else
        {
            Emit();
            m_initial = initial;
        }
    }

    void Vowel(int vowel)
    {
        if (m_final != kNone)
            MoveFinalOn();
        else if (m_vowel != kNone)
            Emit();
        m_vowel = vowel;
    }

    void NoFinal()
    {
        if (m_final != kNone)
            MoveFinalOn();
        else if (Empty())
            m_vowel = kNeutralVowel;
        Emit();
    }

    void Copy(std::uint32_t syllable)
    {
        Emit();
        m_out += UNICODE_to_UTF8(m_out, syllable);
    }

    // Writes the syllable held, if any.
    void Emit()
    {
        if (Empty())
            return;
        const auto placeOr = [](int place, int otherwise) { return static_cast<std::uint32_t>(place == kNone ? otherwise : place); };
        m_out += UNICODE_to_UTF8(m_out, SyllableOf({placeOr(m_initial, kSilentInitial), placeOr(m_vowel, kNeutralVowel), placeOr(m_final, 0)}));
        m_initial = m_vowel = m_final = kNone;
    }

    std::uint32_t Finish()
    {
        Emit();
        *m_out = 0;
        return static_cast<std::uint32_t>(m_out - m_begin);
    }

private:
    bool Empty() const { return m_initial == kNone && m_vowel == kNone; }

    // The consonant that ended the syllable begins the next one instead.
    void MoveFinalOn()
    {
        const int initial = m_finalAsInitial;
        m_final = kNone;
        Emit();
        m_initial = initial;
    }

    // A cluster can only end a syllable.
    void Cluster(int final)
    {
        if (m_final != kNone)
            MoveFinalOn();
        else if (Empty())
            m_vowel = kNeutralVowel;
        m_final = final;
        Emit();
    }

    char* m_begin;
    char* m_out;
    int m_initial = kNone;
    int m_vowel = kNone;
    int m_final = kNone;           // may still begin the next syllable,
    int m_finalAsInitial = kNone;  // then as this one
};

template<std::size_t N>
const char* Simple(const char* const (&texts)[N], std::uint32_t number, std::uint32_t* kind)
{
    constexpr std::uint32_t kSimpleLetter = 8;
    if (kind)
        *kind = number < N ? kSimpleLetter : 0;
    return number < N ? texts[number] : nullptr;
}

}

std::uint32_t HANGUL_Utf8ToJaso(std::uint16_t* codes, const char* text, std::uint32_t length)
{
    constexpr std::uint32_t kInvalid = 0xFFFFFFFF;
    std::uint32_t count = 0;
    for (std::uint32_t at = 0; text && at < length && text[at];)
    {
        std::uint32_t c = 0;
        const std::int32_t size = UTF8_to_UNICODE(&c, text + at);
        if (size < 1)
        {
            codes[0] = 0;
            return kInvalid;
        }
        at += size;
        if (!IsSyllable(c))
            continue;
        for (const char code : CodesOfSyllable(c))
            codes[count++] = code;
    }
    codes[count] = 0;
    return count;
}

std::uint32_t HANGUL_SyllableToJaso(char* letters, const char* text)
{
    char* out = letters;
    while (*text)
    {
        std::uint32_t c = 0;
        text += std::max(UTF8_to_UNICODE(&c, text), 1);
        if (!IsSyllable(c))
            continue;
        const SyllableLetters s = LettersOfSyllable(c);
        for (const char* letter : {Hangul_pInitialConsonants[s.initial], Hangul_pVowels[s.vowel],
                                   Hangul_pFinalConsonants[s.final]})
            out = std::copy_n(letter, std::strlen(letter), out);
    }
    *out = 0;
    return static_cast<std::uint32_t>(out - letters);
}

std::uint32_t HANGUL_JasoToSyllable(char* syllables, const char* letters)
{
    CComposer composer(syllables);
    while (*letters)
    {
        std::uint32_t c = 0;
        letters += std::max(UTF8_to_UNICODE(&c, letters), 1);
        if (c >= kFirstConsonant && c < kFirstVowel)
            composer.Consonant(c);
        else if (c >= kFirstVowel && c <= kLastVowel)
            composer.Vowel(static_cast<int>(c - kFirstVowel));
        else if (c == '_')
            composer.NoFinal();
        else if (c == '.')
            composer.Emit();
        else if (IsSyllable(c))
            composer.Copy(c);
    }
    return composer.Finish();
}

const char* UNICODE_GetUTF8_HANGUL_InitialConsonant(std::uint32_t index)
{
    return index < Hangul_nInitialConsonants ? Hangul_pInitialConsonants[index] : nullptr;
}

const char* UNICODE_GetUTF8_HANGUL_Vowel(std::uint32_t index)
{
    return index < Hangul_nVowels ? Hangul_pVowels[index] : nullptr;
}

const char* UNICODE_GetUTF8_HANGUL_FinalConsonsnt(std::uint32_t index)
{
    return index < Hangul_nFinalConsonants ? Hangul_pFinalConsonants[index] : nullptr;
}

const char* UNICODE_GetUTF8_HANGUL_SimpleConsonant(std::uint32_t number, std::uint32_t* kind)
{
    static constexpr const char* kConsonants[] = {"ㄱ", "ㄴ", "ㄷ", "ㄹ", "ㅁ", "ㅂ", "ㅅ",
                                                  "ㅇ", "ㅈ", "ㅊ", "ㅋ", "ㅌ", "ㅍ", "ㅎ"};
    return Simple(kConsonants, number, kind);
}

const char* UNICODE_GetUTF8_HANGUL_SimpleSyllable(std::uint32_t number, std::uint32_t* kind)
{
    static constexpr const char* kSyllables[] = {"가", "나", "다", "라", "마", "바", "사",
                                                 "아", "자", "차", "카", "타", "파", "하"};
    return Simple(kSyllables, number, kind);
}

namespace qlv::util {

namespace {

// Whether the character that a text ends with is said with a final consonant.
struct NameEnd
{
    bool isKnown = false, isClosed = false, isOnL = false;
};

NameEnd EndOfName(std::string_view text)
{
    constexpr std::uint32_t kL = 8;
    constexpr std::string_view kClosed = "013678lmnrLMNR", kOnL = "178lrLR";

    const std::uint32_t code = FirstCharacter(LastBytes(text)).m_code;
    if (IsSyllable(code))
        return {true, LettersOfSyllable(code).final != 0, LettersOfSyllable(code).final == kL};
    const char c = static_cast<char>(code);
    const bool isPlain = code < 0x80 && (IsAsciiDigit(c) || IsAsciiLetter(c));
    return {isPlain, isPlain && kClosed.find(c) != kClosed.npos, isPlain && kOnL.find(c) != kOnL.npos};
}

}

std::array<char, 3> CodesOfSyllable(std::uint32_t syllable)
{
    const SyllableLetters s = LettersOfSyllable(syllable);
    return {kInitialCodes[s.initial], kVowelCodes[s.vowel], kFinalCodes[s.final]};
}

bool JoinSyllables(std::string& text)
{
    constexpr char kLead = '\xE1';  // of all these letters
    constexpr std::uint32_t kInitials = 0x1100, kVowels = 0x1161, kFinals = 0x11A7;

    if (text.find(kLead) == text.npos)
        return false;
    std::string joined;
    std::uint32_t open = 0;  // a syllable that may get another letter
    const auto close = [&] {
        if (open)
            AppendCharacter(joined, open);
        open = 0;
    };
    bool hasJoined = false;
    for (std::string_view rest = text; !rest.empty(); rest.remove_prefix(FirstBytes(rest).size()))
    {
        const std::uint32_t code = FirstCharacter(rest).m_code;
        const bool isOpenInitial = open >= kInitials && open < kInitials + kHangulInitialCount;
        const bool isOpenSyllable = IsSyllable(open) && LettersOfSyllable(open).final == 0;
        if (isOpenInitial && code >= kVowels && code < kVowels + kHangulVowelCount)
        {
            open = SyllableOf({open - kInitials, code - kVowels, 0});
            hasJoined = true;
        }
        else if (isOpenSyllable && code > kFinals && code < kFinals + kHangulFinalCount)
            open += code - kFinals;
        else
        {
            close();
            if (code >= kInitials && code < kInitials + kHangulInitialCount)
                open = code;
            else
                joined += FirstBytes(rest);
        }
    }
    close();
    if (hasJoined)
        text = std::move(joined);
    return hasJoined;
}

bool SettleParticles(std::string& text)
{
    // As they are written, behind a consonant, and behind a vowel.
    struct Choice { std::string_view written, closed, open; };
    constexpr Choice kChoices[] = {
        {"은(는)", "은", "는"}, {"는(은)", "은", "는"}, {"이(가)", "이", "가"}, {"가(이)", "이", "가"}, {"을(를)", "을", "를"}, {"를(을)", "을", "를"},
        {"과(와)", "과", "와"}, {"와(과)", "과", "와"}, {"(으)로", "으로", "로"}, {"(이)라", "이라", "라"}, {"(이)나", "이나", "나"},
        {"(이)며", "이며", "며"}, {"(이)랑", "이랑", "랑"}, {"(이)든", "이든", "든"}};

    if (text.find('(') == text.npos)  // most have none
        return false;
    bool isChanged = false;
    for (const Choice& choice : kChoices)
        for (std::size_t at = 0; (at = text.find(choice.written, at)) != text.npos;)
        {
            const NameEnd name = EndOfName(std::string_view(text).substr(0, at));
            const bool isClosed = name.isClosed && !(name.isOnL && choice.written == "(으)로");
            const std::string_view particle = !name.isKnown ? choice.written : isClosed ? choice.closed : choice.open;
            text.replace(at, choice.written.size(), particle);
            at += particle.size();
            isChanged |= name.isKnown;
        }
    return isChanged;
}

}
