#include "korean/text/pronunciation/phone_units.h"

#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/test_pronunciations.h"

namespace qlv::korean {

namespace {

struct Word
{
    std::string phones;
    int breakLevel = 1;
    std::string codes = {};
    CtrlTagList tags = {};
};

UPList UnitsOf(std::initializer_list<Word> words)
{
    Elist elist(words.size());
    EojeolNode* eojeol = elist.data();
    for (const Word& word : words)
    {
        eojeol->index = static_cast<int>(eojeol - elist.data());
        eojeol->phones = word.phones;
        eojeol->phoneCodes = word.codes.empty() ? std::string(word.phones.size(), pos::NCN) : word.codes;
        eojeol->breakLevel = word.breakLevel;
        eojeol->controlTags = word.tags;
        ++eojeol;
    }
    LinkMorphs(elist);
    TTSThread engine;
    return MakePhoneUnits(engine, elist);
}

// Letters with the numbers of their words where these change; phrases in "|".
std::string Show(const UPList& phrases)
{
    std::string all;
    int word = 0;
    for (const UPPhrase& phrase : phrases)
    {
        for (const UPUnit& unit : phrase.units)
        {
            if (unit.word != word)
                all += std::to_string(word = unit.word);
            all += unit.letter;
        }
        all += '|';
    }
    return all;
}

}

TEST(PhoneUnits, NumberWordsAndMoveFinals)
{
    struct Case { const char* why; std::initializer_list<Word> words; const char* units; };
    const Case kCases[] = {
        {"a final moves on", {{"c@g", 0}, {"aN", 2}}, "1c@gaN;|"},
        {"but not over a break", {{"c@g", 1}, {"aN", 2}}, "1c@/2aN;|"},
        {"a border inside", {{"guO#", 0}, {"muL", 2}}, "1guOmuL;|"},
        {"two words in one", {{"haN#gu", 2}}, "1haN2gu;|"},
        {"two phrases", {{"na", 2}, {"n@", 2}}, "1na;|2n@;|"},
        {"a silent word", {{"na", 1}, {"", 1}, {"n@", 2}}, "1na/2n@;|"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Show(UnitsOf(c.words)), c.units) << c.why;

    const UPList phrases = UnitsOf({{"c@g", 0}, {"aN", 2}});
    std::string eojeols;
    for (const UPUnit& unit : phrases.at(0).units)
        eojeols += std::to_string(unit.eojeol);
    EXPECT_EQ(eojeols, "000111");
}

// The first speaker says 요 in his own way at a sentence's end, and drops some ㅎ.
TEST(PhoneUnits, FollowTheSpeaker)
{
    const std::string endingBehindStem = {pos::PVG, pos::PVG, pos::EF, pos::EF};
    EXPECT_EQ(Show(UnitsOf({{"gayo", 2, endingBehindStem}})), "1gaY;|");
    EXPECT_EQ(Show(UnitsOf({{"gayo", 2}})), "1gaI;|");
    EXPECT_EQ(Show(UnitsOf({{"j^Nhwa", 2}})), "1j^NhW;|");
    CLoadedPronunciations loaded({.droppedH = {{'N', 'n', {"^W"}}}});
    EXPECT_EQ(Show(UnitsOf({{"j^Nhwa", 2}})), "1j^nW;|");
}

TEST(PhoneUnits, CarryTheVoiceOfControlTags)
{
    const UPList phrases = UnitsOf({{"na", 1}, {"n@", 1, {}, {{ctrl::Speed, 150, {}}}}, {"no", 2}});
    std::string speeds;
    for (const UPUnit& unit : phrases.at(0).units)
        speeds += unit.speed == 150 ? '+' : '.';
    EXPECT_EQ(speeds, "...++++++");
}

}
