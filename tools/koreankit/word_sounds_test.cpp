// How words sound by rule. The Hanja dictionary here has only a few words.
#include "koreankit/hangul_text.h"
#include "koreankit/word_sounds.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::koreankit;

class WordSounds : public testing::Test
{
protected:
    // Builds the dictionaries and the rules anew for each question, so that no case can affect
    // another.
    static std::string Spoken(const std::string& word, const std::string& exceptions = "[words]\n")
    {
        const SinoKorean sinoKorean = ReadSinoKorean(
            "# 국가:國家:\n활동:活動:\n성격:性格:\n정신:精神:\n정신력:精神力:\n백화점:百貨店:\n문제점:問題點:\n"
            "유권:有權:\n유권자:有權者:\n영자:英字:\n경영자:經營者:\n인력:引力:\n만유인력:萬有引力:\n"
            "물질:物質:\n불철주야:不撤晝夜:\n자격:資格:\n무자격:無資格:\n");
        datakit::Morphology morphology;
        // These count as usual parts and as nouns. 계정 is left out, which keeps 계정권 from being
        // divided.
        for (const char* known : {"결정", "엄지", "손가락", "물질", "주의", "자격", "첫", "인사", "첫인사", "신혼"})
            morphology.morphemes[known].pos = korean::p_ncn;
        // Keys are of both kinds: 點 needs a word with a Hanja entry, while 권 serves 결정권, which has
        // none.
        const std::string compounds = "[two syllables]\n權 = 꿘\n字 = 짜\n[three syllables]\n點 = 쩜\n권 = 꿘\n格 = 껵\n[behind a consonant]\n力 = 녁\n[behind ㄹ]\n적 = 쩍\n[last words]\n여행 = 녀행\n바닥 = 빠닥\n";
        CWordSounds sounds(sinoKorean, morphology);
        sounds.ReadCompounds(compounds);
        sounds.ReadExceptions(exceptions);
        return Utf8(sounds.Spoken(Characters(word)));
    }
};

TEST_F(WordSounds, FollowFromThePartsOfWords)
{
    // 무자격 must be divided behind 무; cut before 격, it would get 껵 from the table for three
    // syllables.
    const std::pair<const char*, const char*> kWords[] = {
        {"활동", "활똥"},                                    // ㄹ before ㄷ in a word of Chinese origin
        {"굳히", "구치"}, {"같이", "가치"}, {"굳이", "구지"},
        {"문제점", "문제쩜"}, {"백화점", "백화점"},          // another 점
        {"정신력", "정신녁"}, {"만유인력", "만유인력"},      // isn't 만유인 + 력
        {"결정권", "결정꿘"}, {"계정권", "계정권"},          // 결정 is a word
        {"유권자", "유꿘자"}, {"경영자", "경영자"},          // 유권 is in it, 영자 isn't
        {"물질적", "물찔쩍"}, {"물질주의", "물찔주의"},      // 질주 isn't in it
        {"불철주야", "불철주야"}, {"무자격", "무자격"},
        {"신혼여행", "신혼녀행"}, {"첫인사", "처딘사"},
        {"물", "물"}, {"A권", "A권"}, {"", ""},
    };
    for (const auto& [word, spoken] : kWords)
        EXPECT_EQ(Spoken(word), spoken);
}

TEST_F(WordSounds, HaveExceptions)
{
    // Shows both ways to write an exception: with its sound, or in a bare list of words, which the
    // rules would otherwise turn into 활똥 and 문제쩜.
    const std::string exceptions = "[words]\n손가락 = 손까락\n[as written]\n활동 문제점\n";
    // Only 손가락 is listed; the longer word gets the sound through its part.
    EXPECT_EQ(Spoken("엄지손가락", exceptions), "엄지손까락");
    EXPECT_EQ(Spoken("활동", exceptions), "활동");
    EXPECT_EQ(Spoken("문제점", exceptions), "문제점");
    // Thrown while the list is read, before the empty word is looked at.
    EXPECT_THROW(Spoken("", "[words]\n활동 = 활똥\n활동 = 활동\n"), langkit::SourceError);
}
