/*
 * Walks through the morphemes of a sentence beside the letters of its eojeols and notes by which
 * rule a stem and its ending melted. For each eojeol MarkMorph first takes a morpheme as it
 * stands. If that fails, Melt picks a table by tags and letters and tries its rows until one gives
 * what the eojeol goes on with; MarkOther is the last resort. The steps share a place in the
 * morphemes, m_at, and one in the letters, m_accepted, so eojeols have to come in the order of
 * their morphemes.
 */
#include "korean/text/pronunciation/inflection.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/pronunciation/letter_code.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::korean {

namespace {

// --- Letters ---

constexpr char Letter(char32_t hangul)
{
    // Consonants are coded from 'A' on in Unicode order: ㅇ is 22 behind ㄱ and becomes 'W'. A
    // cluster such as ㄻ is a single letter, too.
    return hangul < U'ㅏ' ? static_cast<char>('A' + (hangul - U'ㄱ')) : kVowelLetters[hangul - U'ㅏ'];
}

// Up to two letters, written in Hangul.
struct Letters
{
    // Two letters and the zero behind them, by which the view finds its length.
    char letters[3]{};
    consteval Letters(const char32_t* hangul)
    {
        for (std::size_t i = 0; hangul[i]; ++i)
            letters[i] = Letter(hangul[i]);
    }
    constexpr operator std::string_view() const { return letters; }
};

constexpr char L(char32_t hangul) { return Letter(hangul); }

constexpr std::string_view kA = "Wb", kEo = "Wf";  // 아, 어
constexpr std::string_view kSiLetters = "U|", kHaLetters = "^b";

// A morpheme spelled in letters.
struct Spelled
{
    std::string letters;
    bool isHangul = true;

    explicit Spelled(std::string_view text) { isHangul = C2ToN2(text, letters); }
};

// Stem and ending while a rule is tried on them.
struct Attempt
{
    std::string stem, ending;
    std::size_t vowel;             // of the stem's last syllable
    std::size_t size;              // of 아 or 았 at the ending's start
    // Taken from the row, but a melt may change the rule, as JoinMieum and HonorificEo do.
    std::uint8_t kind, rule;
    std::string_view replacement;  // what the rule writes

    // The stem's morpheme, those before it and behind the ending, and the letter that is written here.
    const TaggedMorph& morph;
    const TaggedMorph* before;
    const TaggedMorph* next;
    char written;

    bool takesNext = false;  // the morpheme behind the ending melts, too
    bool leavesEnding = false;
    bool isCopulaOfThis = false;

    // Takes at most the whole stem, so the size can't run below zero.
    void CutStem(std::size_t letters) { stem.resize(stem.size() - std::min(letters, stem.size())); }
    void CutEnding(std::size_t letters) { ending.erase(0, letters); }
    // The ㅆ of 았 and 었, nothing for 아 and 어. The ending needs two letters at least, as substr
    // throws beyond the end.
    std::string Ssang() const { return ending.substr(2, size - 2); }
};

// --- What happens to stem and ending. Each answers false where it doesn't apply ---

// 보+아 봐, 보+았 봤: the stem's vowel takes in the ending's
bool Contract(Attempt& a)
{
    // A final goes along with the vowel: 그렇+었 keeps ㄱㅡㄹ, gets ㅐ and ㅆ, and is 그랬.
    a.stem.resize(a.vowel);
    a.stem.append(a.replacement).append(a.Ssang());
    a.CutEnding(a.size);
    return true;
}

// 흐르+어 흘러
bool DoubleRieul(Attempt& a)
{
    // ㄹ is left as the final of 흐, and the ending's ㅇ becomes the second one: ㅎㅡㄹ and ㄹㅓ.
    a.stem.resize(a.vowel);
    a.ending[0] = L(U'ㄹ');
    return true;
}

// 쓰+어 써
bool DropEu(Attempt& a)
{
    // Must be read before the cut, which removes it: 쓰+어 leaves an empty stem and 써.
    a.ending[0] = a.stem[a.vowel - 1];
    a.stem.resize(a.vowel - 1);
    return true;
}

// 걷+어 걸어, 것+로 걸로
bool RieulForLast(Attempt& a)
{
    a.stem.back() = L(U'ㄹ');
    return true;
}

// 잇+어 이어, 살+시 사시, 것+로 거로
bool DropLast(Attempt& a)
{
    a.CutStem(1);
    return true;
}

// 돕+아 도와
bool VowelForLast(Attempt& a)
{
    a.CutStem(1);
    // Only the vowel is written over, so a ㅆ behind it stays: 덥+었 gives 더 and 웠.
    a.ending[1] = a.replacement[0];
    return true;
}

// 어찌하+아 어째
bool ContractEojji(Attempt& a)
{
    // The row knows only the last syllable and fits every stem in 하, so the whole word is compared
    // here.
    if (a.morph.text != "어찌하"_ks)
        return false;
    a.CutStem(3);
    a.stem.append(1, L(U'ㅐ')).append(a.Ssang());
    a.CutEnding(a.size);
    return true;
}

// 싶+어 퍼
bool ContractSip(Attempt& a)
{
    a.CutStem(3);
    a.ending[0] = L(U'ㅍ');
    return true;
}

// 가+아 가, 가+았 갔
bool DropVowel(Attempt& a)
{
    // Of 았 the ㅆ remains and closes the stem's syllable; of 아 nothing remains.
    a.CutEnding(2);
    return true;
}

// 하+아 하여
bool ChangeVowel(Attempt& a)
{
    a.ending[1] = a.replacement[0];
    return true;
}

// 이르+어 이르러
bool ChangeFirst(Attempt& a)
{
    a.ending[0] = a.replacement[0];
    return true;
}

// 오+아라 너라
bool ChangeBoth(Attempt& a)
{
    a.ending.replace(0, 2, a.replacement);
    return true;
}

// 돕+ㄴ 도운
bool AddU(Attempt& a)
{
    a.CutStem(1);
    a.ending.insert(0, "Ws");
    return true;
}

// 살+ㄴ 산
bool TakeConsonant(Attempt& a)
{
    // The rest of a longer ending stays: 살+ㅂ니다 gives 삽 and 니다.
    a.stem.back() = a.ending[0];
    a.CutEnding(1);
    return true;
}

// 살+ㅁ 삶, which sounds otherwise before a vowel
bool JoinMieum(Attempt& a)
{
    a.stem.back() = L(U'ㄻ');
    a.CutEnding(1);
    const bool isBound = a.next && (a.next->tag.starts_with('J') || a.next->tag.starts_with('E'));
    // Rule 5 becomes 6 when a particle or an ending that begins with ㅇ follows in the same eojeol,
    // as in 삶이.
    a.rule = static_cast<std::uint8_t>(a.rule + (isBound && Spelled(a.next->text).letters.starts_with(L(U'ㅇ'))));
    return true;
}

// 간편하+게 간편케
bool Aspirate(Attempt& a)
{
    a.CutStem(2);
    a.stem += a.replacement;
    a.CutEnding(1);
    return true;
}

// 돕+으시 도우시
bool UForLast(Attempt& a)
{
    a.CutStem(1);
    a.stem += "Ws";
    return true;
}

// 돕+으면 도우면
bool UForEu(Attempt& a)
{
    a.CutEnding(2);
    return UForLast(a);
}

// 싶+은 픈
bool SipBeforeEu(Attempt& a)
{
    a.CutStem(3);
    // ㅡ and its final move over to the stem: of 은 these are ㅡㄴ, and with ㅍ they make 픈.
    a.stem.append(1, L(U'ㅍ')).append(a.ending.substr(1, 2));
    a.CutEnding(3);
    return true;
}

// 싶+네 프네
bool SipBeforeOther(Attempt& a)
{
    a.CutStem(3);
    a.stem += "]z";
    return true;
}

// 비+에요 베요
bool JoinGlide(Attempt& a)
{
    // The stem's initial takes the place of ㅇ and its ㅣ is lost in the new vowel: 치+오 gives ㅊㅛ.
    // The replacement's first letter isn't used.
    a.ending[0] = a.stem[a.vowel - 1];
    a.ending[1] = a.replacement[1];
    a.stem.resize(a.vowel - 1);
    return true;
}

// 시+어 셔
bool HonorificEo(Attempt& a)
{
    // The next letter of the eojeol decides. If it is ㅇ, 으시 keeps its 으, as in 으셔, and the row's
    // rule 2 holds. Otherwise the stem is gone and 셔 stands alone: rule 3 if it was 으시, 4 if it
    // was 시.
    if (a.written == L(U'ㅇ'))
        a.CutStem(2);
    else
    {
        a.rule = a.stem[0] == L(U'ㅇ') ? 3 : 4;
        a.stem.clear();
    }
    a.ending.replace(0, 2, "Uj");
    return true;
}

// 으시 시
bool HonorificShort(Attempt& a)
{
    a.stem.erase(0, 2);
    return true;
}

// 학교+이+다 학교다
bool DropCopula(Attempt& a)
{
    a.stem.clear();
    // Behind this 이 the mark belongs to the pronoun, and Melt moves it there.
    a.isCopulaOfThis = a.before && a.before->text == "이"_ks && a.before->tag == "NPD";
    return true;
}

// 이+어서 여서
bool JoinCopula(Attempt& a)
{
    a.stem.clear();
    a.ending[1] = a.replacement[1];
    return true;
}

// 나+에게 내게, 나+가 내가
bool PronounVowel(Attempt& a)
{
    a.stem.back() = a.replacement[0];
    // 에 is absorbed by the new vowel, 나+에게 giving 내 and 게, while 가 stays whole.
    a.CutEnding(a.ending[0] == L(U'ㅇ') ? 2 : 0);
    return true;
}

// 누구+에게 뉘게, 누구+가 누가
bool PronounNugu(Attempt& a)
{
    const bool isBeforeVowel = a.ending[0] == L(U'ㅇ');
    // A lone 구 fits the row as well, but has no syllable before it that could remain.
    if (a.stem.size() < 3)
        return false;
    // Before 에게 only ㄴ is kept and ㅟ follows: 뉘게. Before 가 the syllable 구 goes and nothing
    // replaces it: 누가.
    a.CutStem(isBeforeVowel ? 3 : 2);
    a.stem += a.replacement;
    a.CutEnding(isBeforeVowel ? 2 : 0);
    return true;
}

// 것+이 게
bool ThingVowel(Attempt& a)
{
    // Has to be known before the cut, which leaves just the initial: 뭣 gets ㅞ, other stems ㅔ.
    const bool isWhat = a.stem == "QtU";  // 뭣
    a.CutStem(2);
    a.stem += isWhat ? L(U'ㅞ') : L(U'ㅔ');
    a.CutEnding(2);
    return true;
}

// 것 거, the ending as it is
bool ThingAlone(Attempt& a)
{
    a.CutStem(1);
    a.ending.clear();
    // Just 거 is compared with the eojeol. In 거다 the copula is then looked at by itself and
    // vanishes before 다.
    a.leavesEnding = true;
    return true;
}

// 터+이 테
bool TeoCopula(Attempt& a)
{
    if (a.morph.text != "터"_ks)
        return false;
    a.stem.back() = L(U'ㅔ');
    a.ending.clear();
    return true;
}

// 것+이+어 겨
bool ThingCopula(Attempt& a)
{
    if (a.morph.text != "것"_ks)
        return false;
    const std::string next = a.next ? Spelled(a.next->text).letters : "";
    if (!next.starts_with(kEo))
        return true;
    // ㄱ and ㅕ stand for three morphemes, 것, 이 and 어. What the third has behind 어, such as ㅆ, must
    // still be found in the eojeol.
    a.CutStem(2);
    a.stem += L(U'ㅕ');
    a.ending = next.substr(2);
    a.takesNext = true;
    return true;
}

// --- The rules: which stems and endings melt, and how ---

constexpr char kAny = 0;
// Stands in the final's place for an open syllable, so that a row can ask for one; kAny takes open
// and closed ones.
constexpr char kOpen = '.';  // no final consonant

// Rows are tried from the top, and the first whose result the eojeol goes on with wins. So a row
// with a short result, which fits easily, must stand behind the more exact ones.
struct InflRow
{
    char initial, vowel, final;  // of the stem's last syllable
    Letters ending;              // what the ending must begin with
    Letters replacement;
    bool (*melt)(Attempt&);
    std::uint8_t kind, rule;
};

// By what the ending is like, and then by what the stem is.
constexpr InflRow kStemAndA[] = {  // 아, 어, 았, 었 behind the stem
    {L(U'ㅎ'), L(U'ㅏ'), kOpen, U"", U"ㅐ", Contract, 1, 1},
    {L(U'ㄹ'), L(U'ㅡ'), kOpen, U"", U"", DoubleRieul, 1, 2},
    {kAny, L(U'ㅡ'), kOpen, U"", U"", DropEu, 1, 3},
    {kAny, kAny, L(U'ㄷ'), U"", U"", RieulForLast, 1, 4},
    {kAny, kAny, L(U'ㅅ'), U"", U"", DropLast, 1, 5},
    {kAny, kAny, L(U'ㅂ'), U"", U"ㅝ", VowelForLast, 1, 6},
    {kAny, kAny, L(U'ㅂ'), U"", U"ㅘ", VowelForLast, 1, 7},
    {kAny, kAny, L(U'ㅎ'), U"", U"ㅘ", Contract, 1, 8},
    {kAny, kAny, L(U'ㅎ'), U"", U"ㅐ", Contract, 1, 9},
    {kAny, kAny, L(U'ㅎ'), U"", U"ㅒ", Contract, 1, 10},
    {L(U'ㅍ'), L(U'ㅜ'), kOpen, U"", U"ㅓ", Contract, 1, 11},
    {L(U'ㅎ'), L(U'ㅏ'), kOpen, U"", U"", ContractEojji, 1, 12},
    {L(U'ㅅ'), L(U'ㅣ'), L(U'ㅍ'), U"", U"", ContractSip, 1, 13},
    {kAny, L(U'ㅣ'), kOpen, U"", U"ㅕ", Contract, 2, 1},
    {kAny, L(U'ㅗ'), kOpen, U"", U"ㅘ", Contract, 2, 2},
    {kAny, L(U'ㅜ'), kOpen, U"", U"ㅝ", Contract, 2, 3},
    {kAny, L(U'ㅚ'), kOpen, U"", U"ㅙ", Contract, 2, 4},
    {L(U'ㄹ'), L(U'ㅓ'), kOpen, U"", U"ㅐ", Contract, 2, 5},
    {L(U'ㅅ'), L(U'ㅣ'), kOpen, U"", U"ㅔ", Contract, 2, 6},
};
// 하여 has to be tried before the vowel is dropped: 아 without its letters is empty and fits
// anywhere, and 여 would be left over.
constexpr InflRow kAAlone[] = {  // the same behind a stem that is written as it is
    {L(U'ㅎ'), L(U'ㅏ'), kOpen, U"", U"ㅕ", ChangeVowel, 3, 1},
    {L(U'ㄹ'), L(U'ㅡ'), kOpen, U"", U"ㄹ", ChangeFirst, 3, 2},
    {kAny, L(U'ㅏ'), kOpen, U"", U"", DropVowel, 3, 3},
    {kAny, L(U'ㅓ'), kOpen, U"", U"", DropVowel, 3, 4},
    {kAny, L(U'ㅐ'), kOpen, U"", U"", DropVowel, 3, 5},
    {kAny, L(U'ㅔ'), kOpen, U"", U"", DropVowel, 3, 6},
    {kAny, L(U'ㅕ'), kOpen, U"", U"", DropVowel, 3, 7},
    {L(U'ㅇ'), L(U'ㅗ'), kOpen, U"", U"ㄴㅓ", ChangeBoth, 3, 8},
};
constexpr InflRow kLoneConsonant[] = {
    {kAny, kAny, L(U'ㅂ'), U"", U"", AddU, 4, 1},
    {kAny, kAny, L(U'ㅂ'), U"", U"", TakeConsonant, 4, 2},
    {kAny, kAny, L(U'ㅎ'), U"", U"", TakeConsonant, 4, 3},
    {kAny, kAny, L(U'ㄹ'), U"", U"", TakeConsonant, 4, 4},
    {kAny, kAny, L(U'ㄹ'), U"ㅁ", U"", JoinMieum, 4, 5},
};
constexpr InflRow kBehindHa[] = {
    {L(U'ㅎ'), L(U'ㅏ'), kOpen, U"ㄱ", U"ㅋ", Aspirate, 5, 1},
    {L(U'ㅎ'), L(U'ㅏ'), kOpen, U"ㄷ", U"ㅌ", Aspirate, 5, 2},
    {L(U'ㅎ'), L(U'ㅏ'), kOpen, U"ㅈ", U"ㅊ", Aspirate, 5, 3},
};
// Only the stem is compared here, so taking the final away comes last. For 돕+시 it gives 도, which
// 도우시 begins with, too; 시 would then meet 우 and fail.
constexpr InflRow kBeforeSi[] = {
    {kAny, kAny, L(U'ㄷ'), U"", U"", RieulForLast, 6, 1},
    {kAny, kAny, L(U'ㅂ'), U"", U"", UForLast, 6, 2},
    {kAny, kAny, kAny, U"", U"", DropLast, 6, 3},
};
constexpr InflRow kClosedStem[] = {
    {kAny, kAny, kAny, U"", U"", DropLast, 7, 1},
    {kAny, kAny, L(U'ㄷ'), U"", U"", RieulForLast, 7, 2},
    {kAny, kAny, L(U'ㅂ'), U"ㅇㅡ", U"", UForEu, 7, 3},
    {kAny, kAny, L(U'ㅂ'), U"", U"", UForLast, 7, 4},
    {L(U'ㅅ'), L(U'ㅣ'), L(U'ㅍ'), U"ㅇ", U"", SipBeforeEu, 7, 5},
    {L(U'ㅅ'), L(U'ㅣ'), L(U'ㅍ'), U"", U"", SipBeforeOther, 7, 6},
};
constexpr InflRow kOpenStem[] = {
    {kAny, L(U'ㅣ'), kOpen, U"ㅇㅑ", U"ㅇㅑ", JoinGlide, 8, 1},
    {kAny, L(U'ㅣ'), kOpen, U"ㅇㅔ", U"ㅇㅖ", JoinGlide, 8, 2},
    {kAny, L(U'ㅣ'), kOpen, U"ㅇㅗ", U"ㅇㅛ", JoinGlide, 8, 3},
};
constexpr InflRow kSi[] = {
    {kAny, kAny, kAny, U"ㅇ", U"", HonorificEo, 9, 2},
    {kAny, kAny, kAny, U"", U"", HonorificShort, 9, 1},
};
// The first row leaves the ending as it is. For 여서 that would be 어서, which doesn't fit, so the row
// with ㅇㅕ gets its turn.
constexpr InflRow kCopula[] = {
    {kAny, kAny, kAny, U"", U"", DropCopula, 12, 0},
    {kAny, kAny, kAny, U"ㅇㅓ", U"ㅇㅕ", JoinCopula, 11, 1},
    {kAny, kAny, kAny, U"ㅇㅔ", U"ㅇㅖ", JoinCopula, 11, 2},
    {kAny, kAny, kAny, U"ㅇㅗ", U"ㅇㅛ", JoinCopula, 11, 3},
};
constexpr InflRow kPronoun[] = {
    {L(U'ㄴ'), L(U'ㅏ'), kOpen, U"ㄱ", U"ㅐ", PronounVowel, 13, 1},
    {L(U'ㄴ'), L(U'ㅓ'), kOpen, U"ㄱ", U"ㅔ", PronounVowel, 13, 2},
    {L(U'ㅈ'), L(U'ㅓ'), kOpen, U"ㄱ", U"ㅔ", PronounVowel, 13, 3},
    {L(U'ㄱ'), L(U'ㅜ'), kOpen, U"ㄱ", U"", PronounNugu, 13, 5},
    {L(U'ㄴ'), L(U'ㅏ'), kOpen, U"ㅇ", U"ㅐ", PronounVowel, 13, 6},
    {L(U'ㄴ'), L(U'ㅓ'), kOpen, U"ㅇ", U"ㅔ", PronounVowel, 13, 7},
    {L(U'ㅈ'), L(U'ㅓ'), kOpen, U"ㅇ", U"ㅔ", PronounVowel, 13, 8},
    {L(U'ㄱ'), L(U'ㅡ'), kOpen, U"ㅇ", U"ㅔ", PronounVowel, 13, 9},
    {L(U'ㄱ'), L(U'ㅜ'), kOpen, U"ㅇ", U"ㅟ", PronounNugu, 13, 10},
};
constexpr InflRow kThingAndParticle[] = {
    {kAny, kAny, L(U'ㅅ'), U"ㅇ", U"", ThingVowel, 14, 1},
    {kAny, kAny, L(U'ㅅ'), U"ㄹ", U"", RieulForLast, 14, 2},
    {kAny, kAny, L(U'ㅅ'), U"", U"", DropLast, 14, 3},
};
constexpr InflRow kThingAndCopula[] = {
    {kAny, kAny, L(U'ㅅ'), U"ㅇ", U"", ThingVowel, 15, 1},
    {kAny, kAny, L(U'ㅅ'), U"", U"", ThingAlone, 15, 2},
    {kAny, kAny, kOpen, U"", U"", TeoCopula, 15, 3},
    {kAny, kAny, L(U'ㅅ'), U"", U"", ThingCopula, 15, 4},
};

// Whole morphemes that are written in another way.
struct InflSpecCase
{
    std::string_view written, morph;
    std::uint8_t kind, rule;
};
const std::array<InflSpecCase, 3>& SpecialCases()
{
    static const std::array<InflSpecCase, 3> kCases = {{
        {"거"_ks, "그것"_ks, 17, 1}, {"거"_ks, "거기"_ks, 17, 2}, {"어쩌"_ks, "어찌하"_ks, 17, 3}}};
    return kCases;
}

// --- Their application ---

bool BeginsWithA(std::string_view letters) { return letters.starts_with(kA) || letters.starts_with(kEo); }

// ㄴ, ㅂ니다: it closes the syllable before it.
bool BeginsWithFinal(std::string_view letters)
{
    // The consonant stands alone or has a syllable behind it, as ㅂ before ㄴㅣ in ㅂ니다. In 나 a vowel
    // follows ㄴ, which is therefore an initial.
    return !letters.empty() && IsFinalLetter(letters[0]) &&
           (letters.size() == 1 || (letters.size() >= 3 && IsInitialLetter(letters[1]) && IsVowelLetter(letters[2])));
}

// Goes through the list once, from front to back. The place among the morphemes carries over from
// one eojeol to the next, while the count of letters starts again.
class CInflectionMarker
{
public:
    explicit CInflectionMarker(TaggedList& morphs) : m_morphs(morphs) {}

    // Marks the morphemes of one eojeol, up to one that fits nowhere.
    void MarkEojeol(const KomaInput& eojeol, std::uint32_t number)
    {
        m_eojeol = C2ToN(eojeol.text);
        m_accepted = 0;
        m_number = number;
        // An index that no morpheme has, so TakeBack is free again in each eojeol.
        m_retried = m_morphs.size();
        while (IsHere(m_at) && MarkMorph())
            ;
        // Passes what a failure left. Otherwise m_at would stay on this number, and no later
        // eojeol would find its morphemes.
        while (IsHere(m_at))
            ++m_at;
    }

private:
    bool IsHere(std::size_t i) const { return i < m_morphs.size() && m_morphs[i].eojeol == m_number; }
    // Not when its last consonant begins the next syllable, as 것 in 거세요.
    bool IsWritten(std::string_view letters) const
    {
        // The start below is kept within the eojeol, as compare throws beyond the end. No letters
        // fit anywhere, which is how a vanished ending passes.
        const std::size_t end = m_accepted + letters.size();
        return m_eojeol.compare(std::min(m_accepted, m_eojeol.size()), letters.size(), letters) == 0 &&
               !(!letters.empty() && HasJongSung(letters, letters.size() - 1) && end < m_eojeol.size() &&
                 IsVowelLetter(m_eojeol[end]));
    }

    void Accept(std::size_t letters, std::size_t morphs = 1)
    {
        m_accepted += letters;
        m_at += morphs;
    }
    static void Mark(TaggedMorph& morph, int kind, int rule)
    {
        morph.inflectionKind = static_cast<std::uint8_t>(kind);
        morph.inflectionRule = static_cast<std::uint8_t>(rule);
    }

    bool MarkMorph()
    {
        TaggedMorph& morph = m_morphs[m_at];
        const Spelled spelled(morph.text);
        const std::string& letters = spelled.letters;
        // A syllable has room for one final. A lone consonant behind a closed syllable can't be
        // written as it is, even if the next letter is the same: that one opens another syllable.
        const bool isSecondFinal = m_accepted > 0 && HasJongSung(m_eojeol, m_accepted - 1) && spelled.isHangul &&
                                   IsOnePhoneme(letters);
        if (IsWritten(letters) && !isSecondFinal)
        {
            // MarkOther asks for it when the next morpheme doesn't fit.
            if (letters.empty())
                m_silent = m_at;
            Accept(letters.size());
            return true;
        }
        // Such an ending may have melted with a stem that has already been passed, so it looks
        // back. Other morphemes are tried as the stem of what follows. Neither reaches into
        // another eojeol.
        if (morph.tag.starts_with('E') && (BeginsWithA(letters) || BeginsWithFinal(letters)))
            return (m_at > 0 && IsHere(m_at - 1) && Melt(m_at - 1, m_at)) || MarkOther(letters);
        return (IsHere(m_at + 1) && Melt(m_at, m_at + 1)) || MarkOther(letters);
    }

    // The rows for a stem and an ending; empty when these melt in no way.
    std::span<const InflRow> RowsFor(const TaggedMorph& stem, std::string_view stemLetters, const TaggedMorph& ending,
                                     std::string_view endingLetters, bool isStemWritten) const
    {
        // The stem's tag is asked before the ending's letters: 시+었 gets the rows of the honorific,
        // though 었 would lead to those for 아 and 어.
        const bool isHonorific = stem.tag == "EP" && stemLetters.ends_with(kSiLetters);
        if (isHonorific)
            return kSi;
        if (stem.tag == "JP")
            return kCopula;
        if (stem.tag == "NPP" && ending.tag.starts_with('J'))
            return kPronoun;
        if (stem.tag == "NPD" || stem.tag.starts_with("NB"))
        {
            if (ending.tag == "JP")
                return kThingAndCopula;
            if (ending.tag.starts_with('J'))
                return kThingAndParticle;
        }
        // If the stem fitted as it stands, only the ending can have changed; otherwise the stem
        // has to be rebuilt.
        if (BeginsWithA(endingLetters))
            return isStemWritten ? std::span<const InflRow>(kAAlone) : kStemAndA;
        if (BeginsWithFinal(endingLetters))
            return kLoneConsonant;
        if (stemLetters.ends_with(kHaLetters))
            return kBehindHa;
        if (BeforeSi(ending, endingLetters))
            return kBeforeSi;
        return IsVowelLetter(stemLetters.back()) ? std::span<const InflRow>(kOpenStem) : kClosedStem;
    }

    static bool BeforeSi(const TaggedMorph& ending, std::string_view letters)
    {
        return ending.tag == "EP" && letters.ends_with(kSiLetters);
    }

    // Finds the rule by which the two are written as the eojeol has them.
    bool Melt(std::size_t stemAt, std::size_t endingAt)
    {
        TaggedMorph& stem = m_morphs[stemAt];
        const TaggedMorph& ending = m_morphs[endingAt];
        const std::string stemLetters = Spelled(stem.text).letters, endingLetters = Spelled(ending.text).letters;
        if (stemLetters.size() < 2 || endingLetters.empty())
            return false;
        const bool isOpen = IsVowelLetter(stemLetters.back());
        // The vowel is the last letter, or the one before the final: index 1 in both 보 and 살.
        // Where no vowel stands there, as behind loose consonants, there is no syllable to melt.
        const std::size_t vowel = stemLetters.size() - (isOpen ? 1 : 2);
        if (!IsVowelLetter(stemLetters[vowel]) || (!isOpen && !IsFinalLetter(stemLetters.back())))
            return false;
        const char initial = vowel > 0 ? stemLetters[vowel - 1] : '\0';
        const char final = isOpen ? kOpen : stemLetters.back();

        // The stem is either the morpheme at hand or, when an ending looks back, the one before
        // it, whose letters are already counted.
        const bool isStemWritten = stemAt != m_at;
        const std::span<const InflRow> rows = RowsFor(stem, stemLetters, ending, endingLetters, isStemWritten);
        // Told by the table's address, so RowsFor has to return the table itself and no copy.
        const bool leavesSi = rows.data() == kBeforeSi;
        for (const InflRow& row : rows)
        {
            const auto fits = [](char wanted, char letter) { return wanted == kAny || wanted == letter; };
            if (!fits(row.initial, initial) || !fits(row.vowel, stemLetters[vowel]) || !fits(row.final, final) ||
                !endingLetters.starts_with(row.ending))
                continue;
            const bool hasSsang = BeginsWithA(endingLetters) && endingLetters.size() > 2 && endingLetters[2] == L(U'ㅆ');
            // Made anew for each row, so a rule that fails leaves no changes to the next. The
            // morpheme behind the ending is given only if it belongs to this eojeol.
            Attempt attempt{stemLetters, endingLetters, vowel, hasSsang ? 3u : 2u, row.kind, row.rule, row.replacement,
                            stem, stemAt > 0 ? &m_morphs[stemAt - 1] : nullptr, IsHere(endingAt + 1) ? &m_morphs[endingAt + 1] : nullptr,
                            m_accepted < m_eojeol.size() ? m_eojeol[m_accepted] : '\0'};
            if (!row.melt(attempt))
                continue;
            // Of a passed stem nothing is compared again. 살+ㄹ written 살 shows it: the stem is
            // counted, ㄹ merges into its final, and the empty rest fits.
            const std::string written = (isStemWritten ? "" : attempt.stem) + (leavesSi ? "" : attempt.ending);
            if (!IsWritten(written))
                continue;
            Mark(stem, attempt.kind, attempt.rule);
            if (attempt.isCopulaOfThis)
            {
                // The copula loses its mark to the 이 before it, which also loses any it had.
                Mark(stem, 0, 0);
                Mark(m_morphs[stemAt - 1], attempt.kind, attempt.rule);
            }
            m_accepted += written.size();
            // Goes behind the ending, one further if the next morpheme melted as well, or onto the
            // ending itself if that is still to be explained.
            m_at = endingAt + !(leavesSi || attempt.leavesEnding) + attempt.takesNext;
            return true;
        }
        return false;
    }

    // What no rule about stem and ending explains.
    bool MarkOther(std::string_view letters)
    {
        TaggedMorph& morph = m_morphs[m_at];
        if ((morph.tag.starts_with("NP") || morph.tag.starts_with("NB")) && !letters.empty() &&
            IsWritten(letters.substr(0, letters.size() - 1)))
        {
            // 무엇 gets here when the eojeol has 무어 and then something other than ㅅ. The test for
            // letters above keeps size() - 1 from wrapping around.
            Mark(morph, 16, 0);
            Accept(letters.size() - 1);
            return true;
        }
        for (const InflSpecCase& special : SpecialCases())
            if (const std::string written = C2ToN(special.written); special.morph == morph.text && IsWritten(written))
            {
                Mark(morph, special.kind, special.rule);
                Accept(written.size());
                return true;
            }
        TaggedMorph* const before = m_at > 0 && IsHere(m_at - 1) ? &m_morphs[m_at - 1] : nullptr;
        if (m_silent && *m_silent >= 1 && *m_silent + 1 == m_at && IsHere(*m_silent - 1) && m_morphs[*m_silent - 1].tag == "ECS" && TakeBack(2))
        {
            // The morpheme before the silent one has given back its last two letters. m_at hasn't
            // moved, so the loop tries the present morpheme on them.
            Mark(m_morphs[*m_silent - 1], 17, 4);
            return true;
        }
        if (before && before->text == "말"_ks && before->tag == "PX" && morph.text == "라"_ks && morph.tag == "EF" && TakeBack(1))
        {
            Mark(*before, 7, 1);
            return true;
        }
        // 마, 마요
        if (const std::string ending = IsHere(m_at + 1) ? Spelled(m_morphs[m_at + 1].text).letters : ""; morph.text == "말"_ks && ending.starts_with(kA))
            if (const std::string written = "Qb" + ending.substr(kA.size()); IsWritten(written))
            {
                // Both morphemes are passed at once, since 마 holds 말 and 아: for 마요 the letters are
                // ㅁㅏ and the 요 that 아요 has left.
                Mark(morph, 17, 5);
                Accept(written.size(), 2);
                return true;
            }
        // 마라, which begins like 말
        if (before && before->text == "말"_ks && morph.text == "아라"_ks && TakeBack(1))
        {
            Mark(*before, 17, 5);
            Accept(letters.size() - kA.size());
            return true;
        }
        if (before && before->tag == "JP" && morph.tag == "ETD")
        {
            // The ending passes without its letters being looked for, and the copula is marked as
            // vanished, whatever mark it had.
            Mark(*before, 12, 0);
            Accept(0);
            return true;
        }
        return false;
    }

    // The morpheme is looked at again, with this many letters before it. Once only.
    bool TakeBack(std::size_t letters)
    {
        // A second try at the same morpheme is refused, or the loop in MarkEojeol could go round
        // without moving on. Nor may more letters be taken back than were accepted.
        if (m_retried == m_at || m_accepted < letters)
            return false;
        m_retried = m_at;
        m_accepted -= letters;
        return true;
    }

    TaggedList& m_morphs;
    std::size_t m_at = 0;                  // the morpheme at hand
    std::string m_eojeol;                  // its letters,
    std::size_t m_accepted = 0;            // so many of them explained
    std::uint32_t m_number = 0;
    std::size_t m_retried = 0;             // see TakeBack
    std::optional<std::size_t> m_silent;   // the last morpheme without letters
};

}

void SetMorphInflection(const EojList& eojeols, TaggedList& morphs)
{
    // One marker serves the sentence. The numbers count from 0 and must be those in
    // TaggedMorph::eojeol, in rising order. A morpheme written as it is isn't touched, so it
    // should come in without a mark.
    CInflectionMarker marker(morphs);
    std::uint32_t number = 0;
    for (const KomaInput& eojeol : eojeols)
        marker.MarkEojeol(eojeol, number++);
}

}
