#include "korean/phrasing/phrase_breaks.h"

#include "datakit/korean/pause_rules.h"
#include "korean/phrasing/boundary.h"
#include "korean/phrasing/pause_rules.h"

#include <gtest/gtest.h>

#include <random>
#include <sstream>

namespace qlv::korean {

namespace {

int PosOf(std::string_view name)
{
    for (int p = 0; p < pos::Count; ++p)
        if (PosName[p] == name)
            return p;
    ADD_FAILURE() << name;
    return -1;
}

// Words such as "학교/NCN/haKgyo+에/JCD/e>2": morphemes with part of speech and phones, then the
// number of the head, which is the last word where none is given. The categories are those of
// the first and the last morpheme that isn't a sign.
Elist Words(const std::string& text)
{
    Elist list;
    std::vector<std::size_t> heads;
    std::istringstream words(text);
    for (std::string word; words >> word;)
    {
        EojeolNode& e = list.emplace_back();
        e.index = static_cast<int>(list.size()) - 1;
        const std::size_t head = word.find('>');
        heads.push_back(head == word.npos ? std::string::npos : std::stoul(word.substr(head + 1)));
        std::istringstream morphs(word.substr(0, head));
        for (std::string morph; std::getline(morphs, morph, '+');)
        {
            std::istringstream fields(morph);
            std::string form, tag, phones;
            std::getline(fields, form, '/');
            std::getline(fields, tag, '/');
            std::getline(fields, phones, '/');
            ElistMorph& m = e.morphs.emplace_back();
            m.text = Ks(form);
            m.pos = PosOf(tag);
            m.phones = phones;
            e.text += m.text;
            if (!(m.pos >= pos::SC && m.pos <= pos::SY))
                (e.leftPos < 0 ? e.leftPos : e.rightPos) = m.pos;
        }
        if (e.rightPos < 0)
            e.rightPos = e.leftPos;
    }
    for (std::size_t i = 0; i + 1 < list.size(); ++i)
    {
        EojeolNode& head = list[std::min(heads[i], list.size() - 1)];
        list[i].head = &head;
        list[i].nextSibling = std::exchange(head.firstChild, &list[i]);  // the nearest one comes first
    }
    LinkMorphs(list);
    return list;
}

std::string Levels(const Elist& list)
{
    std::string levels;
    for (const EojeolNode& e : list)
        levels += std::to_string(e.breakLevel);
    return levels;
}

std::string Repeat(const std::string& word, int times)
{
    std::string all;
    while (times-- > 0)
        all += word + " ";
    return all;
}

}

TEST(PhraseBreaks, FollowTheSentence)
{
    struct Case { const char* why; std::string words; const char* levels; };
    const Case kCases[] = {
        {"one word", "가/PVG/ga", "2"},
        {"short words stay together", "나/NPP/na+는/JX/n_N 학교/NCN/haKgyo+에/JCD/e 가/PVG/ga+ㄴ다/EF/Nda+./SF/", "112"},
        {"a topic with much behind it", "할아버지/NCN/haLab^ji+는/JX/n_N 매일/NCD/m@iL>4 아침/NCN/acim+에/JCD/e>4 공원/NCN/goOw^N+에서/JCD/es^>4 "
         "산책/NCA/saNc@K+하/XSV/ha+고/ECS/go 신문/NCN/siNmuN+을/JCO/_L 읽/PVG/iK+는다/EF/n_Nda", "2111212"},
        {"a role with much behind it", "선생님/NCN/s^NsENniM+으로서/JCD/_ros^ 아이들/NCN/aid_L+의/JCM/e 어머니/NCN/^m^ni+를/JCO/r_L "
         "만나/PVG/maNna+고/ECS/go 돌아오/PVG/doraO+았다/EF/aTda", "21112"},
        {"a noun that closes what stands before it", "만나/PVG/maNna+ㄴ/ETM/N>1 이후/NCN/ihu>6 아침/NCN/acim+에/JCD/e>5 공원/NCN/goOw^N+에서/JCD/es^>5 "
         "산책/NCA/saNc@K+하/XSV/ha+고/ECS/go 신문/NCN/siNmuN+을/JCO/_L 읽/PVG/iK+는다/EF/n_Nda", "1211212"},
        {"a comma", "사과/NCN/sagwa+,/SP/ 배/NCN/b@ 감/NCN/gaM+./SF/", "212"},
        {"a word that leans on its noun", "새/MMD/s@>1 집/NCN/jiP+이/JCS/i 좋/PAA/joh+다/EF/da", "012"},
        {"이, 그, 저", "그/MMD/g_ 나무/NCN/namu", "32"},
        {"and before ㅎ", "그/MMD/g_ 하늘/NCN/han_L", "12"},
        {"short nouns in a row", "책상/NCN/c@Ksang 위/NCN/wi+에/JCD/e 놓/PVG/noh+다/EF/da", "312"},
        {"route guidance", "잠시후/NCN/jaMsihu 다음/NCN/da_M 교차로/NCN/gyocaro+에서/JCD/es^ 시청/NCN/sic^O 방향/NCN/baOhyaO 우회전/NCA/uhwej^N", "212112"},
        {"polite clauses", "비/NCN/bi+가/JCS/ga 오/PVG/o+ㅂ니다/EF/MNnida 나/NPP/na+는/JX/n_N 가/PVG/ga+ㄴ다/EF/Nda", "3212"},
    };
    for (const Case& c : kCases)
    {
        Elist list = Words(c.words);
        ProsodicSymbol(list, 'G');
        EXPECT_EQ(Levels(list), c.levels) << c.why;
    }

    Elist list = Words("나/NPP/na+는/JX/n_N 학교/NCN/haKsENa+에/JCD/e 가/PVG/ga");
    list[0].parserStatus = -1;
    list[0].breakCode = BreakCode::Intonation;
    ProsodicSymbol(list, 'G');
    EXPECT_EQ(Levels(list), "012") << "a word that is bound to the next one";
    EXPECT_EQ(list[1].breakCode, BreakCode::Intonation) << "which takes over what a tag asked for";
    EXPECT_EQ(list[0].parserStatus, 2) << "the way to the head";
    EXPECT_EQ(list[1].syllables, 4);

    list = Words("가/F/ga+./SP/ 나/F/na 다/F/da");
    list[0].mode = 'W';
    ProsodicSymbol(list, 'G');
    EXPECT_EQ(Levels(list), "212") << "a part of an address";
}

// A comma is the last morpheme of its word, but not its category.
TEST(PhraseBreaks, JoinParticlesToTheirHead)
{
    Elist list = Words("학교/NCN/haKgyo+에서/JCD/es^+,/SP/ 공부/NCA/goObu+하/XSV/h@+ㅆ다/EF/Tda+./SF/");
    DeleteAP(list);
    EXPECT_EQ(list[0].breakLevel, 0);
}

TEST(PhraseBreaks, PartLongPhrases)
{
    const std::string word = "나무/NCN/namu";
    for (const int words : {12, 13})
    {
        Elist list = Words(Repeat(word, words));
        for (EojeolNode& e : list)
            e.breakLevel = e.index == 5 ? 1 : 0;
        CheckNumUE(list);
        EXPECT_EQ(list[5].breakLevel, words == 13 ? 2 : 1);
        EXPECT_EQ(list.back().breakLevel, 2);
    }
}

TEST(PhraseBreaks, ReadEnglishByItsSigns)
{
    Elist list = Words("yes/F/yes+,/SP/ we/F/wi can/F/k@N )/SR/ go/F/go");
    list[1].mode = 'E';
    EnglishPhrase(list);
    EXPECT_EQ(Levels(list), "21122");
}

TEST(PhraseBreaks, KnowCompounds)
{
    struct Case { const char* a; const char* b; const char* c; bool isCompound; };
    constexpr Case kCases[] = {
        {"국제/NCN", "올림픽/NCN", nullptr, true}, {"나/NCN", "무/NCN", nullptr, false}, {"오늘/NCD", "아침/NCD", nullptr, true},
        {"고속/NCN", "휴게소/NCN", nullptr, true}, {"서울/NQ", "시립/NCN", "도서관/NCN", true}, {"서울/NQ", "시립/NCN", "은/JX", false},
        {"서울대/NQ", "학교/NCN", "병원/NCN", false},
    };
    for (const Case& c : kCases)
    {
        Elist list = Words(std::string(c.a) + "+" + c.b + (c.c ? std::string("+") + c.c : ""));
        std::vector<ElistMorph>& m = list[0].morphs;
        EXPECT_EQ(IsComplexNoun(m[0], m[1], c.c ? &m[2] : nullptr), c.isCompound) << c.a << " " << c.b;
    }
}

TEST(PhraseBreaks, ObeyTheVoicesRules)
{
    const std::string words = "“/SL/+나/NPP/na 무/NCN/mu";
    struct Case { const char* why; datakit::PauseRule rule; PauseRule result; int level; };
    const Case kCases[] = {
        {"any word", {2, '*', 0, ""}, PauseRule::Applied, 2},
        {"for good", {0, '*', 0, ""}, PauseRule::Settled, 0},
        {"left alone", {'c', '*', 0, ""}, PauseRule::Applied, 1},
        {"not in this context", {2, '*', ' ', ""}, PauseRule::None, 1},
        {"the word behind its quote", {2, 'a', 0, "나"}, PauseRule::Applied, 2},
        {"its end", {2, '-', 0, "나"}, PauseRule::Applied, 2},
        {"a longer end", {2, '-', 0, "하하하나"}, PauseRule::None, 1},
        {"its part of speech", {2, '_', 0, "NPP"}, PauseRule::Applied, 2},
        {"its last morpheme", {2, '^', 0, "나_NPP"}, PauseRule::Applied, 2},
    };
    for (const Case& c : kCases)
    {
        const datakit::KoreanFiles files = {{"cdp.dat.new", datakit::WritePauseRules({{"무", {c.rule}}})}};
        LoadCDPData(datakit::InMemory(files));
        Elist list = Words(words);
        const auto entry = FindCDPEntry(list[1].text);
        ASSERT_TRUE(entry) << c.why;
        EXPECT_EQ(MatchCDPRule(list[0], *entry, PauseContext::Word), c.result) << c.why;
        EXPECT_EQ(list[0].breakLevel, c.level) << c.why;
    }

    const datakit::Bytes whole = datakit::WritePauseRules({{"가", {{2}}}, {"나", {{2}}}, {"다", {{2}}}});
    const datakit::KoreanFiles sorted = {{"cdp.dat.new", whole}};
    LoadCDPData(datakit::InMemory(sorted));
    EXPECT_EQ(FindCDPEntry(Ks("가")), 0u);
    EXPECT_EQ(FindCDPEntry(Ks("다")), 2u);
    EXPECT_FALSE(FindCDPEntry(Ks("라")));
    for (std::size_t at = 0; at < whole.size(); ++at)
        for (const int value : {0, 1, 0x7F, 0xFF})
        {
            datakit::KoreanFiles damaged = sorted;
            damaged["cdp.dat.new"][at] = static_cast<std::byte>(value);
            LoadCDPData(datakit::InMemory(damaged));
            Elist list = Words("가/NCN/ga 나/NCN/na 다/NCN/da");
            ProsodicSymbol(list, 'G');
            EXPECT_EQ(list.back().breakLevel, 2);
        }
    UnLoadCDPData();
    EXPECT_FALSE(FindCDPEntry(Ks("가")));
}

// Words in any order, with any heads, even in circles, and without morphemes.
TEST(PhraseBreaks, SurviveAnySentence)
{
    constexpr const char* kTexts[] = {"", ",", "·", "은", "는", "에서", "까지", "부터", "월", "때", "그", "등", "즉", "및", "=", "며",
                                      "으로", "경우", "다음", "잠시후", "방향", "“", "상에", "뒤", "후", "만큼", "를", "여부", "고"};
    std::minstd_rand random(5);
    const auto pick = [&random](std::size_t count) { return static_cast<std::size_t>(random()) % count; };
    for (int round = 0; round < 3000; ++round)
    {
        Elist list(1 + pick(30));
        for (EojeolNode& e : list)
        {
            e.index = static_cast<int>(&e - list.data());
            e.morphs.resize(pick(4));
            for (ElistMorph& m : e.morphs)
            {
                m.text = Ks(kTexts[pick(std::size(kTexts))]);
                m.pos = static_cast<int>(pick(pos::Count + 1)) - 1;
                if (pick(4) > 0)
                    m.phones = std::string(pick(6), "anh_wK"[pick(6)]);
                e.text += m.text;
            }
            e.leftPos = static_cast<int>(pick(pos::Count + 1)) - 1;
            e.rightPos = static_cast<int>(pick(pos::Count + 1)) - 1;
            e.parserStatus = std::array{-1, 0, 0, 5, 200}[pick(5)];
            e.patternMark = pick(8) == 0;
            const auto any = [&]() -> EojeolNode* { return pick(4) == 0 ? nullptr : &list[pick(list.size())]; };
            e.head = any();
            e.firstChild = any();
            e.nextSibling = any();
        }
        LinkMorphs(list);
        ProsodicSymbol(list, "GTLN"[pick(4)]);
        for (const EojeolNode& e : list)
            ASSERT_TRUE(e.breakLevel >= 0 && e.breakLevel <= 3) << round;
    }
}

}
