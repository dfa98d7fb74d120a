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
        {"져", "j^"}, {"쳐", "c^"}, {"쪄", "z^"}, {"ㄱ", "K"}, {"ㄴ다", "Nda"}, {"ㅏㅏ", ""},
        {"의사", "=sa"}, {"주의", "jui"}, {"의", "e", pos::JCM}, {"의", "="},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(ReadKoreanByRule(C2ToN(Ks(c.text)), c.pos), c.phones) << c.text;
}

}
