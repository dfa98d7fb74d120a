#include "korean/text/pronunciation/word_junctions.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/contractions.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "korean/text/pronunciation/morphemes.h"

#include <optional>
#include <string_view>

namespace qlv::korean {

namespace {

constexpr char kDroppedHCode = 99;  // this ㅎ always stays, see phone_units.h

constexpr bool IsVerbOrAdjective(int pos) { return pos == pos::PAA || pos == pos::PAD || pos == pos::PVD || pos == pos::PVG; }
constexpr std::string_view kOpenVowels = "bflsv|@e";  // ㅏ ㅓ ㅗ ㅜ ㅟ ㅣ

// Suffixes that are spoken tense.
bool IsStrongNoun(std::string_view text) { return IsListed(text, "과,권,급,댁,밥,법,성,증"_ks); }

// The final that a word has before a vowel. Names of letters are said as if they were older
// ones: 디귿이 디그시, 피읖이 피으비.
char FinalOf(const ElistMorph& prev, std::string_view letters)
{
    if (IsOneOf(&prev, "디귿,지읒,치읓,티읕,히읗"_ks))
        return 'U';
    return IsText(&prev, "피읖"_ks) ? 'R' : letters.back();
}

char FirstLetter(std::string_view letters) { return letters.empty() ? '\0' : letters[0]; }
char SecondLetter(std::string_view letters) { return letters.size() < 2 ? '\0' : letters[1]; }

// By the dictionary. Verbs take it behind words of one syllable: 책 읽다, but 신문 읽다, 안 읽다.
bool TakesN(const ElistMorph& prev, const ElistMorph& next)
{
    const bool isApart = IsVerbOrAdjective(next.pos) && (prev.text.size() > 2 || prev.text == "안"_ks);
    return !isApart && GetPronInsNdata(next.text, next.pos) > 0;
}

// How the final of `prev` and the initial of `next` join; nothing when they are kept apart.
// `begins`: `next` begins a word.
std::optional<Link> ConnectMorph(const ElistMorph& prev, const ElistMorph& next, char final, char initial, char vowel, bool beginsWord)
{
    const std::size_t prevSize = prev.text.size(), nextSize = next.text.size();
    const int behind = next.next ? next.next->pos : -1;
    if (initial != 'W')
    {
        if (prev.text != "한"_ks && next.pos == pos::XSN && IsStrongNoun(next.text))
            return Link::Tense;
        if (final == 'I' && next.pos == pos::XSN && IsListed(next.text, "자,적"_ks))  // 현실적, 개발자
            return Link::Tense;
        const bool isObstruent = IsOneOf(final, "ABC[JGHUVXYZ\\ORST]");
        return isObstruent && prevSize >= 4 && nextSize >= 4 ? std::nullopt : std::optional(Link::Plain);
    }
    if (vowel == '{' || (IsOneOf(vowel, "mnotuv") && prev.text == "전"_ks))
        return {};
    const bool isNounBehind = behind == pos::XSN || behind == pos::NCA || behind == pos::NCN || behind == pos::NCS;
    if (prevSize > 3 && (nextSize > 5 || (nextSize > 3 && isNounBehind)))
        return {};
    if (next.pos == pos::JP)
        return Link::Plain;
    if (IsYVowel(vowel))
        return Link::InsertN;
    if (vowel == '|' && final != 'Q')
    {
        const bool isWork = beginsWord && next.text == "일"_ks && (!next.next || IsParticle(behind));
        if (isWork || TakesN(prev, next))
            return Link::InsertN;
    }
    return IsOneOf(vowel, kOpenVowels) ? Link::Neutral : Link::Plain;
}

// --- Inside a word ---

// How `next` joins; "#" in place of the final keeps the two apart.
struct MorphSeam
{
    Link link = Link::Plain;
    bool isApart = false;
    bool dropsFinal = false;
};

MorphSeam ChooseSeam(const Pronunciation& word, const ElistMorph& prev, const ElistMorph& next, char final, char initial, char vowel)
{
    const int pp = prev.pos, np = next.pos;
    const std::string_view phones = next.phones ? std::string_view(*next.phones) : std::string_view();
    const auto with = [&](Link link) { return MorphSeam{link}; };
    const auto linkVowel = [&] {
        return with(IsYVowel(vowel) || TakesN(prev, next) ? Link::InsertN : IsOneOf(vowel, kOpenVowels) ? Link::Neutral : Link::Plain);
    };
    const bool isStem = IsVerbOrAdjective(pp);

    if ((isStem || pp == pos::PB) && np == pos::ETD && phones.starts_with('i'))
        return with(Link::Palatal);
    if (IsCommonNoun(pp) && (np == pos::JX || np == pos::JCS || np == pos::JCC || np == pos::JCO) && phones.starts_with('i'))
        return with(Link::Palatal);
    const bool isRieulGiyeok = isStem && final == 'J';
    if (isRieulGiyeok && phones.starts_with('g'))
        return with(Link::Tense);
    if (!isRieulGiyeok)
    {
        if (IsOneOf(final, "DEKQLN") && ((np >= pos::ECS && np <= pos::ETN) || np == pos::XUA))
            return with(Link::Tense);
        if (pp == pos::ETM && final == 'I' && np == pos::NBN && IsLaxInitial(initial))
            return with(Link::Tense);
    }
    if ((next.text == "습니다"_ks || next.text == "습니까"_ks) && word.phones.ends_with('T'))
        return {Link::Tense, false, final != '^'};
    if (pp == pos::NN && np == pos::NBU && (final == 'I' || next.text == "건"_ks))
        return with(Link::Tense);
    if (pp == pos::EF && np == pos::JX)
        return with(final == 'D' && initial == 'W' && IsYVowel(vowel) ? Link::InsertN : Link::Plain);
    if ((IsCommonNoun(pp) || pp == pos::MDD || pp == pos::MDG) && IsVerbOrAdjective(np) && initial == 'W')
        return linkVowel();

    const bool isNoun = IsCommonNoun(pp), isAnyNoun = isNoun || pp == pos::NBU || pp == pos::NQ;
    const bool isNieunRieul = final == 'D' && initial == 'I';
    const bool isNounBehind = IsCommonNoun(np) || np == pos::NQ;
    if (isNieunRieul && ((isNoun || pp == pos::XP) && isNounBehind && prev.text.size() == 2))
        return with(Link::Tense);
    if (isNieunRieul && isAnyNoun && (IsCommonNoun(np) || np == pos::XSN) && next.text.size() == 2)
        return with(Link::Tense);
    if (pp == pos::NBU && word.phones.ends_with('T') && initial == 'W' && np == pos::NBN)
        return {Link::Plain, true};
    if ((!isAnyNoun && pp != pos::XP) || (!isNounBehind && np != pos::XSN))
        return with(Link::Plain);
    const std::optional<Link> link = ConnectMorph(prev, next, final, initial, vowel, false);
    return {link.value_or(Link::Plain), !link};
}

void AppendMorph(Pronunciation& word, std::string_view phones, std::string_view codes)
{
    word.phones += phones;
    word.codes += codes;
}

// One side of the seam is a vowel.
void JoinAtVowel(Pronunciation& word, const ElistMorph& prev, const ElistMorph& next, char final, char initial)
{
    std::string phones = *next.phones;
    if (IsCommonNoun(prev.pos) && next.pos == pos::XSN && prev.text != "두"_ks && prev.text != "새"_ks && IsStrongNoun(next.text) &&
        IsLaxInitial(initial))
        phones.replace(0, 1, InitialPhone(TensePartner(initial)));
    else if (next.pos == pos::XSA && next.text == "히"_ks)
        phones = "i";
    else if (prev.pos == pos::XP && phones.starts_with('='))
        phones[0] = 'i';
    else if (word.phones.ends_with('N') && final != 'D' && initial == 'W')
        word.phones.back() = 'n';
    Pronunciation end{std::move(phones), next.phoneCodes};
    FitCodes(end, end.phones.size());
    AppendMorph(word, end.phones, end.codes);
}

// --- Between words ---

// The letter that a phone stands for; `glide` is the phone before it. 0 for breaks.
char LetterOfPhone(char phone, char glide)
{
    constexpr std::string_view kPhones = "gndrmbsjcktphqfvxzGDBJHKNTLMPO%+_i=";
    constexpr std::string_view kLetters = "ADGIQRUXZ[\\]^BHSVYAGRX^ADGIQRWovz|{";
    constexpr std::string_view kVowels = "a@^eou", kPlain = "bcfgls", kWithY = "dcjgrw", kWithW = "mntuls";
    if (const std::size_t at = kVowels.find(phone); at != kVowels.npos)
        return glide == 'y' ? kWithY[at] : glide == 'w' ? kWithW[at] : kPlain[at];
    const std::size_t at = kPhones.find(phone);
    return at == kPhones.npos ? '\0' : kLetters[at];
}

char LastLetter(std::string_view phones)
{
    return phones.empty() ? '\0' : LetterOfPhone(phones.back(), phones.size() > 1 ? phones.end()[-2] : '\0');
}

struct Onset
{
    char initial = 0, vowel = 0;
};
Onset FirstLetters(std::string_view phones)
{
    Onset onset;
    if (phones.empty())
        return onset;
    std::size_t at = 0;
    const char first = LetterOfPhone(phones[0], '\0');
    if (IsOneOf(phones[0], "yw") || IsVowelLetter(first))
        onset.initial = 'W';
    else
    {
        onset.initial = first;
        at = 1;
    }
    for (; at < phones.size() && !onset.vowel; ++at)
        if (const char letter = LetterOfPhone(phones[at], at > 0 ? phones[at - 1] : '\0'); IsVowelLetter(letter))
            onset.vowel = letter;
    return onset;
}

bool IsSign(int pos) { return pos >= pos::SC && pos <= pos::SY; }

// The seam of two eojeols, as far as it is known.
struct WordSeam
{
    char final;
    Onset onset;
    Link link = Link::Plain;
};

// False when the words stay as they are.
bool ChooseWordSeam(const ElistMorph& last, const ElistMorph& first, WordSeam& seam)
{
    const bool opensWithVowel = seam.onset.initial == 'W';
    if (first.pos == pos::JP)
    {
        const bool isDigits = (last.pos == pos::NN || last.pos == pos::NN0) && last.readingClass >= '0' && last.readingClass <= '3';
        const bool isWritten = !IsSign(last.pos) && last.pos != pos::F && !isDigits;
        if (isWritten)
            if (const std::string letters = C2ToN(last.text); !letters.empty() && IsFinalLetter(letters.back()))
                seam.final = FinalOf(last, letters);
        if (!isWritten && seam.final == 'G')
            seam.final = 'U';
        else if (seam.final == 'G' || seam.final == '\\')
        {
            seam.link = Link::Palatal;
            return true;
        }
    }
    if (!opensWithVowel)
    {
        const bool isTense = (last.pos == pos::ETM && seam.final == 'I' && IsLaxInitial(seam.onset.initial) && first.pos == pos::NBN) ||
                             (seam.final == 'D' && seam.onset.initial == 'I');
        seam.link = isTense ? Link::Tense : Link::Plain;
        return true;
    }
    // A final ㄹ stays behind.
    if (seam.final == 'I' && first.text != "일"_ks && first.pos != pos::JP && first.pos != pos::SD)
        return false;
    const std::optional<Link> link = ConnectMorph(last, first, seam.final, 'W', seam.onset.vowel, true);
    seam.link = link.value_or(Link::Plain);
    return link.has_value();
}

}

void ReadKoreanInterMorph(Pronunciation& word, const ElistMorph& prev, const ElistMorph& next)
{
    const Pronunciation end{next.phones.value_or(""), next.phoneCodes};
    if (prev.inflectionKind != 0)
        return ApplyInfRule(word, end, prev.inflectionKind, prev.inflectionRule);
    const std::string prevLetters = C2ToN(prev.text), nextLetters = C2ToN(next.text);
    if (next.inflectionKind == 5 || word.phones.empty() || end.phones.empty() || prevLetters.empty() || nextLetters.empty())
        return AppendMorph(word, end.phones, end.codes);

    const char final = FinalOf(prev, prevLetters), vowel = SecondLetter(nextLetters);
    char initial = FirstLetter(nextLetters);
    if (initial == 'U' && end.phones.starts_with('x'))
        initial = 'V';
    if (IsVowelLetter(final) || IsVowelLetter(initial))
        return JoinAtVowel(word, prev, next, final, initial);

    const MorphSeam seam = ChooseSeam(word, prev, next, final, initial, vowel);
    if (seam.isApart)
    {
        word.phones += '#';
        word.codes += '\0';
    }
    else if (seam.dropsFinal)
        word.phones.pop_back();
    JaeumRule(word.phones, seam.isApart ? '#' : final, initial, vowel, seam.link);

    // The rule has written the first phone of `next`, too, unless that is a vowel.
    const std::size_t written = initial != 'W';
    FitCodes(word, word.phones.size() - written);
    std::string codes = end.codes;
    const bool isCompound = (prev.pos == pos::NCN && (next.pos == pos::NCN || next.pos == pos::NCS || next.pos == pos::NCA)) ||
                            (prev.pos == pos::XP && (next.pos == pos::NCN || next.pos == pos::NQ));
    if (isCompound && initial == '^' && word.phones.ends_with('h') && end.phones.size() > 1 && !codes.empty())
        codes[0] = kDroppedHCode;
    AppendMorph(word, std::string_view(end.phones).substr(written), codes);
}

void ReadKoreanInterEoj(EojeolNode& left, EojeolNode& right)
{
    const ElistMorph* const last = left.lastMorph();
    const ElistMorph* const first = right.firstMorph();
    if (!last || !first || left.phones.empty() || right.phones.empty())
        return;
    Pronunciation word{left.phones, left.phoneCodes};
    constexpr int kThingAndCopula = 15, kFinalGone = 16, kListed = 17;
    if (right.leftPos == pos::JP && last->inflectionKind == kThingAndCopula)
    {
        ApplyInfRule(word, {right.phones, right.phoneCodes}, last->inflectionKind, last->inflectionRule);
        right.phones = std::move(word.phones);
        right.phoneCodes = std::move(word.codes);
        right.leftPos = left.leftPos;
        right.startOffset = left.startOffset;
        left.phones.clear();
        left.phoneCodes.clear();
        return;
    }

    char final = last->phones ? LastLetter(*last->phones) : '\0';
    const bool isFromOther = word.codes.empty() || last->phoneCodes.empty() || word.codes.back() != last->phoneCodes.front();
    if (!final || last->inflectionKind == kFinalGone || isFromOther || (last->inflectionKind == kListed && last->inflectionRule == 1))
        final = LastLetter(word.phones);
    WordSeam seam{final, FirstLetters(right.phones)};
    if (!IsFinalLetter(seam.final) || !IsInitialLetter(seam.onset.initial) || !ChooseWordSeam(*last, *first, seam))
        return;

    const char finalBefore = word.phones.back();
    JaeumRule(word.phones, seam.final, seam.onset.initial, seam.onset.vowel, seam.link);
    FitCodes(word, word.phones.size());
    if (seam.onset.initial == 'W' || word.phones.empty())
    {
        left.phones = std::move(word.phones);
        left.phoneCodes = std::move(word.codes);
        return;
    }
    // The rule has written the sound that `right` begins with now.
    const char written = word.phones.back();
    word.phones.pop_back();
    word.codes.pop_back();
    const bool becomesTense = IsOneOf(written, "qfvxz") && !IsOneOf(right.phones[0], "qfvxz");
    const bool staysLax = becomesTense && seam.link == Link::Plain && left.text.size() > 2 && first->pos != pos::NBN && first->pos != pos::ETN;
    const bool isUnchanged = written == right.phones[0] && (word.phones.empty() || word.phones.back() == finalBefore);
    if (!staysLax && !isUnchanged)
    {
        word.phones += '#';
        word.codes += '\0';
        right.phones[0] = written;
    }
    left.phones = std::move(word.phones);
    left.phoneCodes = std::move(word.codes);
}

}
