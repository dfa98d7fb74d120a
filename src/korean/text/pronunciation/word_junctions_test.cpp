#include "korean/text/pronunciation/word_junctions.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/contractions.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

ElistMorph MorphOf(std::string_view text, std::string_view tag, std::string_view phones = {})
{
    ElistMorph morph;
    morph.text = Ks(text);
    morph.pos = GetPosID(tag);
    morph.readingClass = 'K';
    morph.phones = phones.empty() ? ReadKoreanByRule(C2ToN(morph.text), morph.pos) : std::string(phones);
    morph.phoneCodes.assign(morph.phones->size(), static_cast<char>(morph.pos));
    return morph;
}

}

TEST(WordJunctions, JoinTheMorphemesOfAWord)
{
    struct Case { const char* prev; const char* prevTag; const char* next; const char* nextTag; const char* phones; };
    constexpr Case kCases[] = {
        {"읽", "PVG", "고", "ECX", "iLqo"}, {"먹", "PVG", "고", "ECX", "m^Kqo"}, {"신", "PVG", "고", "ECX", "siNqo"},
        {"앉", "PVG", "고", "ECX", "aNqo"}, {"있", "PAA", "습니다", "EF", "ix_Mnida"}, {"좋", "PAA", "습니다", "EF", "jox_Mnida"},
        {"밭", "NCN", "이", "JCS", "baci"}, {"굳", "PVD", "이", "ETD", "guji"}, {"할", "ETM", "것", "NBN", "haLq^T"},
        {"국", "NCN", "물", "NCN", "guOmuL"}, {"신", "NCN", "라면", "NCN", "siNnamy^N"}, {"교", "NCN", "과", "XSN", "gyoqwa"},
        {"값", "NCN", "이", "JCS", "gaPxi"}, {"닭", "NCN", "이", "JCS", "daLgi"}, {"국물", "NCN", "이", "JCS", "guOmuri"},
        {"꽃", "NCN", "만", "JX", "qoNmaN"}, {"집", "NCN", "도", "JX", "jiPfo"},
        {"열", "NN", "건", "NBU", "y^Lq^N"}, {"거든", "EF", "요", "JX", "g^d_Nnyo"}, {"의견", "NCN", "란", "XSN", "=gy^NnaN"},
        {"학생", "NCN", "증", "XSN", "haKx@Oz_O"}, {"국민", "NCN", "의회", "NCN", "guOmiN#=h%"}, {"벗", "NBU", "외", "NBN", "b^T#%"},
        {"자세", "NCS", "히", "XSA", "jasei"}, {"무", "XP", "의미", "NCN", "muimi"},
    };
    for (const Case& c : kCases)
    {
        const ElistMorph prev = MorphOf(c.prev, c.prevTag), next = MorphOf(c.next, c.nextTag);
        Pronunciation word{*prev.phones, prev.phoneCodes};
        ReadKoreanInterMorph(word, prev, next);
        EXPECT_EQ(word.phones, c.phones) << c.prev << "+" << c.next;
        EXPECT_EQ(word.codes.size(), word.phones.size()) << c.prev << "+" << c.next;
    }
}

TEST(WordJunctions, KeepTheHOfACompound)
{
    const ElistMorph prev = MorphOf("전문", "NCN"), next = MorphOf("학교", "NCN");
    Pronunciation word{*prev.phones, prev.phoneCodes};
    ReadKoreanInterMorph(word, prev, next);
    constexpr char kKept = 99;
    EXPECT_EQ(word.codes.at(word.phones.find('h')), kKept) << word.phones;
}

TEST(WordJunctions, JoinWordsSpokenInOneGo)
{
    struct Case { const char* left; const char* right; const char* leftPhones; const char* rightPhones; const char* leftTag = "NCN"; const char* rightTag = "NCN"; int kind = 0; };
    constexpr Case kCases[] = {
        {"국", "물", "guO#", "muL"}, {"먹", "고", "m^K#", "qo"}, {"책", "안", "c@g", "aN"}, {"옷", "입다", "od", "iPfa"},
        {"나", "고", "na", "go"}, {"책", "한", "c@#", "kaN"}, {"물", "안", "muL", "aN"},
        {"신문", "라디오", "siNmuN#", "nadio"}, {"수박", "밭", "subaK", "baT"}, {"가족", "여러분", "gajoK", "y^r^buN"}, {"꽃", "일", "qoNn", "iL"},
        {"할", "것", "haL#", "q^T", "ETM", "NBN"}, {"할", "일", "haLr", "iL", "ETM"},
        {"옷", "이다", "os", "ida", "NCN", "JP"}, {"밭", "이다", "bac", "ida", "NCN", "JP"}, {"밭", "이다", "bas", "ida", "F", "JP"}, {"것", "이다", "", "geda", "NBN", "JP", 15},
    };
    for (const Case& c : kCases)
    {
        Elist elist(2);
        const char* texts[] = {c.left, c.right};
        const char* tags[] = {c.leftTag, c.rightTag};
        for (int i = 0; i < 2; ++i)
        {
            EojeolNode& node = elist[static_cast<std::size_t>(i)];
            node.text = Ks(texts[i]);
            node.morphs.push_back(MorphOf(texts[i], tags[i]));
            node.leftPos = node.morphs[0].pos;
            node.phones = *node.morphs[0].phones;
            node.phoneCodes = node.morphs[0].phoneCodes;
        }
        elist[0].morphs[0].inflectionKind = static_cast<std::uint8_t>(c.kind);
        LinkMorphs(elist);
        ReadKoreanInterEoj(elist[0], elist[1]);
        EXPECT_EQ(elist[0].phones, c.leftPhones) << c.left << " " << c.right;
        EXPECT_EQ(elist[1].phones, c.rightPhones) << c.left << " " << c.right;
        EXPECT_EQ(elist[0].phoneCodes.size(), elist[0].phones.size()) << c.left << " " << c.right;
    }
}

TEST(Contractions, SpeakMeltedMorphemesAsWritten)
{
    struct Case { Pronunciation stem, ending; int kind, rule; Pronunciation word; };
    const Case kCases[] = {
        {{"doP", "vvv"}, {"a", "e"}, 1, 7, {"dowa", "vvve"}},
        {{"ha", "vv"}, {"^", "e"}, 1, 1, {"h@", "vv"}},
        {{"ha", "vv"}, {}, 1, 1, {"h@", "vv"}},
        {{"na", "nn"}, {"ege", "jjj"}, 13, 6, {"n@ge", "nnjj"}},
        {{"g^T", "nnn"}, {"ro", "jj"}, 14, 2, {"g^Lro", "nnnjj"}},
        {{"g^T", "nnn"}, {"ida", "ppe"}, 15, 0, {"geda", "nnpe"}},
        {{"i", "p"}, {"da", "ee"}, 12, 0, {"da", "ee"}},
        {{"ga", "vv"}, {"nda", "eee"}, 4, 0, {"ga", "vv"}},   // no row fits: as it is
        {{"i", "p"}, {}, 17, 3, {"^z^", "ppp"}},              // more to cut than there is
        {{"boi", "vvv"}, {"^", "e"}, 2, 1, {"boy^", "vvve"}},
        {{"gaji", "vvvv"}, {"^", "e"}, 2, 1, {"gaj^", "vvve"}}, // 가져, in which no one hears the glide
        {{"iKsuKha", "vvvvvvv"}, {"ji", "ee"}, 5, 0, {"iKsuKci", "vvvvvve"}},
        {{"d_T", "vvv"}, {"_N", "ee"}, 6, 0, {"d_r_N", "vvvee"}},
        {{"i", "p"}, {"eyo", "eee"}, 8, 0, {"yeyo", "peee"}},
        {{"gasi", "vvee"}, {"^", "e"}, 9, 0, {"gasy^", "vveee"}},
        {{"i", "p"}, {"^", "e"}, 11, 0, {"y^", "pe"}},
        {{"ga", "vv"}, {"da", "ee"}, 10, 1, {"ga", "vv"}},     // a kind without rows
    };
    for (const Case& c : kCases)
    {
        Pronunciation word = c.stem;
        ApplyInfRule(word, c.ending, c.kind, c.rule);
        EXPECT_EQ(word, c.word) << c.stem.phones << "+" << c.ending.phones << " gives " << word.phones << " " << word.codes;
    }
}

}
