#include "koreankit/english_words.h"

#include <gtest/gtest.h>

using qlv::koreankit::EnglishInHangul;

TEST(EnglishWords, HaveAWayToBeWrittenInHangul)
{
    struct Case { const char* word; const char* phonemes; const char* hangul; };
    constexpr Case kCases[] = {
        {"computer", "k ax m p y uw t er", "컴퓨터"}, {"stamp", "s t ae m p", "스탬프"}, {"book", "b uh k", "북"}, {"make", "m ey k", "메이크"},
        {"apple", "ae p ax l", "애플"}, {"medical", "m eh d ih k ax l", "메디컬"}, {"slide", "s l ay d", "슬라이드"}, {"film", "f ih l m", "필름"},
        {"yellow", "y eh l ow", "옐로"}, {"flash", "f l ae sh", "플래시"}, {"show", "sh ow", "쇼"}, {"location", "l ow k ey sh ax n", "로케이션"},
        {"quality", "k w aa l ax t iy", "콸리티"}, {"twist", "t w ih s t", "트위스트"}, {"finger", "f ih ng g er", "핑거"}, {"power", "p aw er", "파워"},
        {"battery", "b ae t er iy", "배터리"}, {"student", "s t uw d ax n t", "스튜던트"}, {"sports", "s p ao r t s", "스포츠"}, {"beer", "b ih r", "비어"},
        {"club", "k l ah b", "클럽"}, {"bridge", "b r ih jh", "브리지"}, {"visit", "v ih z ax t", "비짓"}, {"wilson", "w ih l s ax n", "윌슨"}, {"seasons", "s iy z ax n z", "씨즌즈"}, {"golden", "g ow l d ax n", "골든"},
        {"boston", "b ao s t ax n", "보스턴"}, {"carry", "k eh r iy", "캐리"}, {"", "", ""}, {"h", "hh", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(EnglishInHangul(c.word, c.phonemes), c.hangul) << c.word;
}
