#include "korean/text/pronunciation/letter_to_sound.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/letter_code.h"

#include <gtest/gtest.h>

namespace qlv::korean {

TEST(LetterToSound, ReadsMorphemes)
{
    struct Case { const char* text; const char* phones; int pos = -1; };
    constexpr Case kCases[] = {
        {"국물", "guOmuL"}, {"국이", "gugi"}, {"신라", "siLra"}, {"좋고", "joko"}, {"넓어", "n^Lb^"}, {"닭", "daK"},
        {"가다", "gada"}, {"읽고", "iKqo"}, {"음력", "_Mny^K"}, {"독립", "doOniP"}, {"꽂히", "qoci"},
        {"안녕하세요", "aNny^Ohaseyo"}, {"어안렌즈", "^aLreNj_"}, {"학교", "haKqyo"}, {"희망", "himaO"},
        {"밭이", "bati"}, {"굳이", "gudi"}, {"앉아", "aNja"}, {"많다", "maNta"}, {"않는", "aNn_N"}, {"잃어", "ir^"},
        {"값", "gaP"}, {"없어", "^Px^"}, {"놓아", "noa"}, {"닿는", "daNn_N"}, {"입학", "ipaK"}, {"맞히", "maci"},
        {"져", "j^"}, {"쟤", "j@"}, {"쳐", "c^"}, {"쪄", "z^"}, {"ㄱ", "K"}, {"ㄴ다", "Nda"}, {"ㅏㅏ", ""},
        {"밟는", "baMn_N"}, {"훑는", "huLr_N"}, {"읊고", "_Pqo"}, {"읽히", "iLki"}, {"끊기", "q_Nki"}, {"싫소", "siLxo"}, {"쌓네", "xaNne"}, {"맏형", "maty^O"},
        {"놓다", "nota"}, {"좋지", "joci"}, {"놓만", "noNmaN"}, {"놓비", "noTvi"}, {"놓차", "noTca"}, {"않라", "aLra"},
        {"의사", "=sa"}, {"주의", "jui"}, {"의", "e", pos::JCM}, {"의", "="},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(ReadKoreanByRule(C2ToN(Ks(c.text)), c.pos), c.phones) << c.text;
}

TEST(LetterToSound, JoinsWordsInEachWay)
{
    struct Case { const char* phones; const char* final; const char* next; Link link; const char* joined; };
    constexpr Case kCases[] = {
        {"siN", "ㄴ", "고", Link::Tense, "siNq"},       {"siN", "ㄴ", "라", Link::Tense, "siNn"},   {"siN", "ㄴ", "라", Link::Plain, "siLr"},
        {"baT", "ㅌ", "이", Link::Palatal, "bac"},      {"guT", "ㄷ", "이", Link::Palatal, "guj"},  {"guT", "ㄷ", "히", Link::Palatal, "guc"},
        {"oT", "ㅅ", "안", Link::Neutral, "od"},        {"oT", "ㅅ", "안", Link::Plain, "os"},      {"gaP", "ㅍ", "안", Link::Neutral, "gab"},
        {"qoT", "ㅊ", "잎", Link::InsertN, "qoNn"},     {"bu^K", "ㅋ", "일", Link::InsertN, "bu^On"}, {"bu^K", "ㅋ", "이", Link::Plain, "bu^g"},
        {"muL", "ㄹ", "약", Link::InsertN, "muLr"},     {"daM", "ㅁ", "요", Link::InsertN, "daMn"}, {"k_", "ㅡ", "도", Link::Plain, "k_d"},
        {"", "ㄱ", "도", Link::Plain, "d"},
        // behind such finals a ㅎ goes
        {"siN", "ㄴ", "하", Link::Tense, "sin"},        {"muL", "ㄹ", "하", Link::Tense, "mur"},    {"gaM", "ㅁ", "하", Link::Tense, "gam"},
        // a morpheme of one phone
        {"b", "ㅂ", "고", Link::Plain, "Pq"},           {"n", "ㄴ", "고", Link::Plain, "Ng"},       {"r", "ㄹ", "만", Link::Plain, "Lm"},       {"L", "ㄹ", "고", Link::Plain, "Lq"},
    };
    for (const Case& c : kCases)
    {
        std::string phones = c.phones;
        const std::string final = C2ToN(Ks(c.final)), next = C2ToN(Ks(c.next));
        JaeumRule(phones, final.at(0), next.at(0), next.at(1), c.link);
        EXPECT_EQ(phones, c.joined) << c.phones << " " << c.next;
    }
}

// 에 대하여 as one particle
TEST(LetterToSound, MeltsParticlesWithAVerb)
{
    struct Case { int kind; const char* phones; int kindLeft; };
    for (const Case& c : {Case{1, "ed@h@", 0}, Case{3, "ed@hay^", 0}, Case{2, "ed@haa", 2}})
    {
        ElistMorph morph;
        morph.text = "에대하아"_ks;
        morph.pos = pos::JPB;
        morph.inflectionKind = static_cast<std::uint8_t>(c.kind);
        EXPECT_EQ(ReadKoreanSpecial(morph), c.phones);
        EXPECT_EQ(morph.inflectionKind, c.kindLeft);
    }
}

}
