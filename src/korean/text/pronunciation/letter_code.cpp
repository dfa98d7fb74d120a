/*
 * Turns KS text into letters and back, and reads Hanja as Hangul. C2ToN2 splits each syllable
 * through its TG code, which has five bits each for initial, vowel and final. NToC2 goes the other
 * way: Advance says what each letter is in its syllable, and CSyllableWriter gathers the parts and
 * writes a syllable once the next one begins. UpdateChineseTokenNode chains these steps, with the
 * change of the first sound made on the letters in between.
 */
#include "korean/text/pronunciation/letter_code.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

namespace qlv::korean {

namespace {

// The letters by their numbers in a TG code, blanks where none has the number.
constexpr std::string_view kTgInitials = "  ABDGHIQRSUVWXYZ[\\]^";
constexpr std::string_view kTgVowels = "   bcdef  gjklmn  orstuv  wz{|";
// The place in the string is the number, so the blanks must stay. Number 1 is blank here and means
// that there is no final.
constexpr std::string_view kTgFinals = "  ABCDEFGIJKLMNOPQ RTUVWXZ[\\]^";

constexpr std::uint32_t kFirstLetterKs = 0xA4A1;  // of the row of single letters: consonants, then vowels
// 30 codes after the first consonant, which matches the 30 letters from 'A' to '^'.
constexpr std::uint32_t kFirstVowelKs = 0xA4BF;
constexpr KsChar kNoSyllable = 0xA1E0;            // "□"

void AddLetter(std::string& letters, std::string_view all, std::uint32_t number)
{
    // A blank adds nothing, so a syllable without a final gives two letters.
    if (number < all.size() && all[number] != ' ')
        letters += all[number];
}

// False when the character has no letters.
bool AddLetters(std::string& letters, KsChar c)
{
    if (IsHangulSyllable(c))
    {
        // 가 is 0x8861: initial 2 is A, vowel 3 is b, final 1 is blank, which gives "Ab".
        const std::uint32_t tg = new_word_ks2tg(c);
        AddLetter(letters, kTgInitials, tg >> 10 & 31);
        AddLetter(letters, kTgVowels, tg >> 5 & 31);
        AddLetter(letters, kTgFinals, tg & 31);
        return true;
    }
    char letter = 0;
    if (c >= kFirstLetterKs && c < kFirstVowelKs)
        letter = static_cast<char>('A' + (c - kFirstLetterKs));
    else if (c >= kFirstVowelKs && c < kFirstVowelKs + kVowelLetters.size())
        letter = kVowelLetters[c - kFirstVowelKs];
    // Also catches characters outside both ranges, for which letter is still 0.
    if (!IsInitialLetter(letter) && !IsVowelLetter(letter))
        return false;  // clusters as ㄳ, too
    letters += letter;
    return true;
}

// Puts letters together to syllables, and these to a text.
class CSyllableWriter
{
public:
    // Writes the syllable at hand first, so its vowel and final must be set or taken away before
    // this call.
    void Initial(char letter)
    {
        Write();
        m_initial = letter;
    }
    void Vowel(char letter) { m_vowel = letter; }
    void Final(char letter) { m_final = letter; }
    char TakeFinal() { return std::exchange(m_final, '\0'); }

    // The last syllable is still pending here, as no initial came after it to write it. The text
    // is moved out, so this is the last call on a writer.
    std::string Finish()
    {
        Write();
        if (m_text.empty())
            AppendChar(m_text, kNoSyllable);
        return std::move(m_text);
    }

private:
    static std::uint32_t Number(std::string_view all, char letter) { return static_cast<std::uint32_t>(all.find(letter)); }

    void Write()
    {
        // True at the first Initial() and in Finish() when no letter came.
        if (!m_initial)
            return;
        // An initial without a vowel is written as a single letter, as the ㄴ of ㄴ다.
        KsChar c = static_cast<KsChar>(kFirstLetterKs + (m_initial - 'A'));
        if (m_vowel)
        {
            const std::uint32_t final = m_final ? Number(kTgFinals, m_final) : 1;
            const std::uint32_t ks = new_word_tg2ks(0x8000 | Number(kTgInitials, m_initial) << 10 |
                                                    Number(kTgVowels, m_vowel) << 5 | final);
            c = ks == kNoCode ? kNoSyllable : static_cast<KsChar>(ks);
        }
        AppendChar(m_text, c);
        // Cleared so that the next syllable doesn't inherit a vowel or final.
        m_initial = m_vowel = m_final = '\0';
    }

    std::string m_text;
    char m_initial = 0, m_vowel = 0, m_final = 0;
};

// An entry covers the codes from its `first` up to the `first` of the next entry.
struct HanjaReading
{
    KsChar first;     // of the Hanja that are read so
    KsChar syllable;
};
constexpr HanjaReading Hanja2Kor[] = {
#include "hanja_readings.inc"
};
// The binary search in ChnToKor relies on this order.
static_assert(std::size(Hanja2Kor) == 473 && std::ranges::is_sorted(Hanja2Kor, {}, &HanjaReading::first));


}

std::string C2ToN(std::string_view text)
{
    std::string letters;
    C2ToN2(text, letters);
    return letters;
}

bool C2ToN2(std::string_view text, std::string& letters)
{
    letters.clear();
    bool isHangul = true;
    // &= doesn't stop at the first failure, so the letters behind a foreign character are still
    // gathered.
    for (std::size_t at = 0; at < text.size(); at += CharSize(text, at))
        isHangul &= AddLetters(letters, CharAt(text, at));
    return isHangul;
}

std::string NToC2(std::string_view letters)
{
    CSyllableWriter writer;
    SyllableState state = SyllableState::Start;
    for (const char letter : letters)
        switch (Advance(state, letter))
        {
        case SyllableStep::Open:
        case SyllableStep::Next:
            writer.Initial(letter);
            break;
        case SyllableStep::AddVowel:
            writer.Vowel(letter);
            break;
        case SyllableStep::AddFinal:
            writer.Final(letter);
            break;
        case SyllableStep::TakeFinal:
            // The argument is evaluated first, so the final is gone before Initial() writes the
            // old syllable: in "AbAb" the second b turns 각 into 가 and begins another 가.
            writer.Initial(writer.TakeFinal());
            writer.Vowel(letter);
            break;
        case SyllableStep::Invalid:
            break;
        }
    return writer.Finish();
}

KsChar ChnToKor(KsChar hanja)
{
    // Past this check an entry at or below `hanja` exists, so std::prev below stays inside the
    // table. The last entry answers for its own `first` alone.
    if (hanja < Hanja2Kor[0].first || hanja > std::end(Hanja2Kor)[-1].first)
        return hanja;
    return std::prev(std::ranges::upper_bound(Hanja2Kor, hanja, {}, &HanjaReading::first))->syllable;
}

// "GlWm" goes Open, AddVowel, AddFinal, TakeFinal: W counts as a final until the m behind it shows
// that it began 와.
SyllableStep Advance(SyllableState& state, char letter)
{
    using enum SyllableState;
    using enum SyllableStep;
    const auto go = [&state](SyllableState next, SyllableStep step) {
        state = next;
        return step;
    };
    if (IsVowelLetter(letter))
        return state == Initial ? go(Vowel, AddVowel) : state == Final ? go(Vowel, TakeFinal) : Invalid;
    // A consonant behind a vowel is first taken as a final; H, S and Y can't be one and begin the
    // next syllable.
    if (state == Vowel && IsFinalLetter(letter))
        return go(Final, AddFinal);
    if (!IsInitialLetter(letter))
        return Invalid;
    return go(Initial, state == Start ? Open : Next);
}

bool HasJongSung(std::string_view letters, std::size_t at)
{
    // The bounds come first, so neither index leaves the string; at 0 there is no vowel before it.
    return at >= 1 && at < letters.size() && IsVowelLetter(letters[at - 1]) && IsFinalLetter(letters[at]);
}

bool IsOnePhoneme(std::string_view letters)
{
    constexpr std::string_view kLone = "DIQR";
    // "DGb" passes because the consonant G follows; "Db" is an ordinary syllable and doesn't.
    return !letters.empty() && kLone.find(letters[0]) != kLone.npos &&
           (letters.size() == 1 || IsInitialLetter(letters[1]));
}

void FirstSoundOfChinese(std::string& letters)
{
    constexpr std::string_view kLikeI = "djkrw|";  // ㅑ ㅕ ㅖ ㅛ ㅠ ㅣ
    if (letters.size() < 2 || (letters[0] != 'D' && letters[0] != 'I'))
        return;
    // ㄹ before another vowel becomes ㄴ, and ㄴ there stays: "IlGlW" becomes "DlGlW", but "DjXb"
    // becomes "WjXb".
    letters[0] = kLikeI.find(letters[1]) == kLikeI.npos ? 'D' : 'W';
}

void UpdateChineseTokenNode(std::string& text)
{
    std::string korean;
    for (std::size_t at = 0; at < text.size(); at += CharSize(text, at))
        AppendChar(korean, ChnToKor(CharAt(text, at)));
    // Going through letters drops what is neither a syllable nor a single letter; if nothing is
    // left, the text becomes "□".
    std::string letters = C2ToN(korean);
    FirstSoundOfChinese(letters);
    text = NToC2(letters);
}

}
