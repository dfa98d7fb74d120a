/*
 * Runs the tagger from end to end on tiny dictionaries that each test describes as a Morphology,
 * mostly starting from Small(). The dictionaries belong to the whole process, so a test has to
 * load its own before it tags and must not leave them behind for the next. Tag() writes the
 * outcome as one line of text, which the tables of cases compare with what is expected. Other
 * tests look at scores, name guesses, loading and damaged files directly.
 */
#include "korean/text/ktagger/ktagger.h"

#include "datakit/hostile.h"
#include "korean/text/ktagger/names.h"
#include "korean/text/ktagger/resources.h"
#include "korean/text/ktagger/tagger_resources.h"
#include "korean/text/ktagger/test_dictionary.h"

using namespace qlv;
using namespace qlv::korean;
using datakit::Morphology;

namespace {

// The eojeols between the blanks of a KS text.
EojList SplitAtBlanks(std::string_view sentence)
{
    // Sets just the start of each eojeol; the tagger fills in the text. " ab c" gives the starts 1
    // and 4.
    EojList eojeols;
    for (std::size_t at = 0; (at = sentence.find_first_not_of(' ', at)) != sentence.npos; at = std::min(sentence.find(' ', at), sentence.size()))
        eojeols.emplace_back().start = at;
    return eojeols;
}

// The absorbed eojeol is erased afterwards, so its end has to be taken over here.
void Merge(KomaInput& kept, KomaInput& absorbed)
{
    kept.feature.endOffset = absorbed.feature.endOffset;
}

// "먹_PVG+고_ECS 있_PX+다_EF"
std::string Tag(std::string_view utf8, EojList* list = nullptr)
{
    // One instance serves all calls, also across tests with different dictionaries, so anything
    // left over from an earlier sentence would show up in a later result.
    static const std::unique_ptr<KTaggerInstance> instance = CreateKTaggerInstance();
    const std::string sentence = Ks(utf8);
    EojList eojeols = SplitAtBlanks(sentence);
    TaggedList morphs;
    EXPECT_EQ(GetKoreanTaggingResult(*instance, sentence, eojeols, morphs, Merge), 1);
    std::string text;
    for (std::size_t i = 0; i < morphs.size(); ++i)
    {
        // A plus joins morphemes of one eojeol and a blank parts eojeols. Two that were merged
        // share an index and so appear joined by a plus.
        if (i > 0)
            text += morphs[i].eojeol == morphs[i - 1].eojeol ? '+' : ' ';
        text.append(morphs[i].text).append("_").append(morphs[i].tag);
    }
    // Hands out the eojeols as the tagger left them, with their texts and after merging.
    if (list)
        *list = eojeols;
    return text;
}

// 고 is listed as ECS and ECX and 있 as PX and PAA, so the tagger has something to choose between.
// Tests add scores, ready analyses, names or rules to this base.
Morphology Small()
{
    Morphology m;
    ConnectAll(m);
    const Features any = ~(f_v_nc | f_n_cm | f_def | f_inf);
    m.morphemes = {
        {"먹", {p_pvg, any}}, {"고", {p_ecs | p_ecx, any}}, {"있", {p_px | p_paa, any}}, {"다", {p_ef, any}},
        {"밥", {p_ncn, any}}, {"을", {p_jco, any}}, {"었", {p_ep, any, {{tag::EP, -1.0}}}},
    };
    return m;
}

}

TEST(KTagger, Scores)
{
    // The scores are fractions that binary floating point holds exactly, which is why EXPECT_EQ
    // may compare them.
    Morphology m = Small();
    m.tags = {{tag::NCN, -2.0}, {tag::JCO, -1.5}};
    m.tagsBetween = {{{tag::NCN, tag::NCN}, -0.25}, {{tag::NCN, tag::JX}, -0.5}};
    m.tagsInside = {{{tag::NCN, tag::NCN}, -0.75}, {{tag::NCN, tag::JCO}, -0.125}};
    const CLoadedMorphology loaded(m);

    const auto morpheme = [](const char* text, int tag) { return TaggerRsc_GetPrbMrp(ks2tg(Ks(text)), tag); };
    EXPECT_EQ(morpheme("었", tag::EP), -1.0);
    EXPECT_EQ(morpheme("하늘", tag::NCN), -2.0);
    // Neither word is listed, so the score of the tag counts: -2.0 for two syllables, and 3.0 less
    // for the three more of this one. NQ has no score here and starts from -6.0, which gives -9.0
    // in the same way.
    EXPECT_EQ(morpheme("하늘나라님", tag::NCN), -5.0) << "length counts";
    EXPECT_EQ(morpheme("하늘나라님", tag::NQ), -9.0);
    EXPECT_EQ(morpheme("하늘", tag::NQ), -6.0);

    struct Case { int previous, current; double between, inside; };
    // NCN before JX has a score between eojeols but none inside one, where it falls to -6.0. NCN
    // before JCO is the reverse: between eojeols the -1.5 of JCO itself steps in.
    constexpr Case kCases[] = {
        {tag::NCN, tag::NCN, -0.25, -0.75},
        {tag::NCN, tag::JX, -0.5, -6.0},
        {tag::NCN, tag::JCO, -1.5, -0.125},  // between eojeols the tag by itself counts instead
        {tag::JX, tag::JX, -6.0, -6.0},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(TaggerRsc_GetPrbPos2gram(c.previous, c.current, Neighbours::BetweenEojeols), c.between);
        EXPECT_EQ(TaggerRsc_GetPrbPos2gram(c.previous, c.current, Neighbours::InEojeol), c.inside);
    }

    const auto word = [](const char* text, tag::Id id) {
        // Kept in a variable because the call gets a bare pointer into it.
        const std::string tg = ks2tg(Ks(text));
        const std::uint8_t tags[] = {id};
        return TaggerRsc_GetPrbWrd({tg.c_str(), tags});
    };
    EXPECT_EQ(word("았", tag::EP), -1.0) << "counts as 었";
    // The score of 었 belongs to its tag EP; under NQ the word counts as unknown.
    EXPECT_EQ(word("았", tag::NQ), -6.0);
}

TEST(KTagger, TagsSentences)
{
    Morphology m = Small();
    // These two pairs decide between the tags of 고: ECX wins before 있_PX and ECS before 먹_PVG.
    m.tagsBetween = {{{tag::ECX, tag::PX}, -0.5}, {{tag::ECS, tag::PVG}, -0.5}};
    // The flag says whether more may follow in the same eojeol. A/S has it, so 을 can be added; 그
    // 밖에 does not, so 그 밖에다 is analysed as two ordinary eojeols.
    m.preAnalyses = {{"그 밖에", {false, {{"그", tag::MMD}, {"밖에", tag::JX}}}}, {"A/S", {true, {{"A/S", tag::NCN}}}}};
    const CLoadedMorphology loaded(m);
    struct Case { const char* why; const char* text; const char* tags; };
    constexpr Case kCases[] = {
        {"nothing to tag", "", ""},
        {"an ending before its auxiliary", "밥을 먹고 있다", "밥_NCN+을_JCO 먹_PVG+고_ECX 있_PX+다_EF"},
        {"and before another word", "먹고 먹다", "먹_PVG+고_ECS 먹_PVG+다_EF"},
        {"an unknown noun", "기린을", "기린_NQ+을_JCO"},
        {"nothing fits", "쿵은", "쿵은_UNK"},
        {"signs keep their text", "+_+ a_b", "+_SY+__SY++_SY a_F+__SY+b_F"},
        {"a ready analysis of two eojeols", "먹고 그 밖에 먹다", "먹_PVG+고_ECS 그_MMD+밖에_JX 먹_PVG+다_EF"},
        {"one that may go on", "A/S을", "A/S_NCN+을_JCO"},
        {"and one that may not", "그 밖에다", "그_NQ 밖에다_NQ"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Tag(c.text), Ks(c.tags)) << c.why;

    // Three pieces between blanks become two eojeols, since the ready analysis reaches across a
    // blank. The first one's text then includes that blank.
    EojList eojeols;
    Tag("그 밖에 먹다", &eojeols);
    ASSERT_EQ(eojeols.size(), 2u);
    EXPECT_EQ(eojeols.front().text, Ks("그 밖에"));
    EXPECT_TRUE(IsWordInDictionary(Ks("밥"), "NCN"));
    EXPECT_FALSE(IsWordInDictionary(Ks("밥"), "NQ"));
    // Listed as EF, but the question can be answered with yes for NQ and NCN alone.
    EXPECT_FALSE(IsWordInDictionary(Ks("다"), "EF"));
}

// The pieces stand for changing kinds of characters, an unknown Hangul run and a known one. 밥을먹고
// has 12 bytes in UTF-8, so 75 copies are needed: 300 syllables with a morpheme each, far more
// than the 29 that one chain can name. The texts put together again must still equal the input;
// the tags are not looked at.
TEST(KTagger, NothingIsLostOfLongEojeols)
{
    const CLoadedMorphology loaded(Small());
    for (const char* piece : {"1a", "기", "밥을먹고"})
    {
        std::string text;
        while (text.size() < 900)
            text += piece;
        std::string joined;
        const std::string tagged = Tag(text);
        for (std::size_t begin = 0; begin < tagged.size();)
        {
            // Cutting at plus signs and underlines works because the pieces contain neither. The
            // whole text is one eojeol, so no blank parts the morphemes.
            const std::size_t end = std::min(tagged.find('+', begin), tagged.size());
            joined += tagged.substr(begin, tagged.find('_', begin) - begin);
            begin = end + 1;
        }
        EXPECT_EQ(joined, Ks(text));
    }
}

TEST(KTagger, ForcedParts)
{
    const CLoadedMorphology loaded(Small());
    const std::string sentence = Ks("밥을 밥을");
    EojList eojeols = SplitAtBlanks(sentence);
    // Offsets count bytes of KS text from the start of the eojeol: 0 and 2 cover the first
    // syllable, 밥. The second part starts at 90, beyond the four bytes of 밥을, and must have no
    // effect.
    eojeols.back().forced = {{0, 2, tag::NQ}, {90, 2, tag::NQ}};
    eojeols.back().breakCode = BreakCode::Accentual;
    TaggedList morphs;
    GetKoreanTaggingResult(*CreateKTaggerInstance(), sentence, eojeols, morphs, nullptr);
    ASSERT_EQ(morphs.size(), 4u);
    // The first 밥 has no forced part and keeps the dictionary's tag; the same word in the second
    // eojeol becomes NQ.
    EXPECT_EQ(morphs[0].tag, "NCN");
    EXPECT_EQ(morphs[2].tag, "NQ");
    // The break belongs to the second eojeol, so its last morpheme carries the mark and the ones
    // before it do not.
    EXPECT_FALSE(morphs[1].endsAtBreak || morphs[2].endsAtBreak);
    EXPECT_TRUE(morphs[3].endsAtBreak);
}

TEST(KTagger, Names)
{
    Morphology m = Small();
    const auto name = [&](const char* text, NameClass kind) { m.names[text] = static_cast<std::uint8_t>(kind); };
    name("김", NameClass::Surname);
    name("전", NameClass::AmbiguousSurname);
    name("독", NameClass::GivenName);
    name("철수", NameClass::GivenName);
    // A given name of this class does not make a name with just any surname: 김나리 passes because it
    // is listed whole, while 전나리 is refused.
    name("나리", NameClass::GivenNameOfListed);
    name("김나리", NameClass::ListedName);
    name("진", NameClass::GivenName);
    name("독고진", NameClass::LongSurnameShort);
    name("김구", NameClass::TwoSyllables);
    m.preAnalyses = {{"대통령", {false, {{"대통령", tag::NCN, kTitle}}}},
                     {"선수", {false, {{"선수", tag::NCN, kTitleBesideNames}}}},
                     {"신임", {false, {{"신임", tag::NCN, kBetween0}}}}};
    const CLoadedMorphology loaded(m);

    struct Guess { const char* text; bool isName; };
    // 이철수 fails although 철수 is a given name, because 이 is not entered as a surname. 김 alone is no
    // name either, but 김 before three unknown syllables is taken for one.
    constexpr Guess kGuesses[] = {
        {"김철수", true}, {"이철수", false}, {"김나리", true}, {"전나리", false}, {"독고진", true}, {"김구", true},
        {"김", false}, {"홍길동아무개", false}, {"김아무개", true}, {"", false},
    };
    for (const Guess& c : kGuesses)
        EXPECT_EQ(nameGuess(Ks(c.text)), c.isName) << c.text;

    struct Case { const char* why; const char* text; const char* tags; };
    constexpr Case kCases[] = {
        {"a name before its title", "김철수 대통령", "김철수_NQ 대통령_NCN"},
        {"with a word between", "김철수 신임 대통령", "김철수_NQ 신임_NCN 대통령_NCN"},
        {"the former one", "김철수 전 대통령", "김철수_NQ 전_NQ 대통령_NCN"},
        {"a surname alone", "김 대통령", "김_NQ 대통령_NCN"},
        {"an age behind it", "김철수(35)", "김철수_NQ+(_SL+35_NN+)_SR"},
        {"no age", "김철수(121)", "김철수_NQ+(_SL+121_NN+)_SR"},
        {"any name before 씨", "어떤이씨(35)", "어떤이_NQ+씨_NQ+(_SL+35_NN+)_SR"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Tag(c.text), Ks(c.tags)) << c.why;

    // Lengths are in bytes of KS text, two for a syllable, and 0 stands for no name. 김철수(35) gives
    // 6. 어떤이씨(35, gives 6 as well: 씨 is left out of the length, and a comma may follow the age.
    // Without 씨 the unknown 어떤이 is refused, as are an age of 121, a range and a missing bracket.
    for (const auto& [text, length] : {std::pair("김철수(35)", 6), {"김철수(35-40)", 0}, {"김철수(121)", 0}, {"김철수(35", 0},
                                       {"어떤이씨(35,", 6}, {"어떤이(35)", 0}, {"(35)", 0}})
        EXPECT_EQ(FastName(Ks(text)).value_or(0), static_cast<std::size_t>(length)) << text;
}

TEST(KTagger, RulesBehindTheTagger)
{
    using Rule = Morphology::PostRule;
    Morphology m = Small();
    // The three rules find their eojeol by its whole text, its first morpheme and its last tag,
    // and each one also asks about a neighbour.
    m.postRules = {
        {.key = "밥을", .kind = 'a', .replacement = "밥을_II", .previous = {.test = 'a', .operand = 'l', .text = "먹고"}},
        {.keyKind = Rule::FirstMorph, .key = "먹", .kind = 's', .match = "먹_PVG", .replacement = "먹_PB", .next = {.test = 'n'}},
        {.keyKind = Rule::LastTag, .key = "JCO", .kind = 'e', .match = "을_JCO", .replacement = "을_JCS",
         .next = {.isNot = true, .test = 'f', .operand = 'x', .text = "^먹^있^"}},
    };
    const CLoadedMorphology loaded(m);
    struct Case { const char* why; const char* text; const char* tags; };
    constexpr Case kCases[] = {
        {"no previous eojeol", "밥을 먹고 밥을 먹다", "밥_NCN+을_JCO 먹_PVG+고_ECS 밥을_II 먹_PB+다_EF"},
        {"another next one", "밥을 밥을 있다", "밥_NCN+을_JCS 밥_NCN+을_JCO 있_PAA+다_EF"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Tag(c.text), Ks(c.tags)) << c.why;
}

TEST(KTagger, LoadsOnceAndNothingByHalves)
{
    const datakit::KoreanFiles files = datakit::WriteMorphology(Small());
    // Leaves out one file at a time; each of them is needed. A failed load that kept something
    // would make the full load below answer 0.
    for (const auto& [name, bytes] : files)
    {
        datakit::KoreanFiles others = files;
        others.erase(name);
        EXPECT_EQ(LoadKTaggerEngine(datakit::InMemory(others)), 0) << name;
    }
    EojList none;
    // Starts with one morpheme to show that the list is emptied even when no dictionaries are
    // loaded.
    TaggedList morphs(1);
    EXPECT_EQ(GetKoreanTaggingResult(*CreateKTaggerInstance(), "", none, morphs, nullptr), 0);
    EXPECT_TRUE(morphs.empty());
    EXPECT_EQ(LoadKTaggerEngine(datakit::InMemory(files)), 1);
    EXPECT_EQ(LoadKTaggerEngine(datakit::InMemory(files)), 0);
    EXPECT_EQ(EndKTaggerEngine(), 1);
    EXPECT_EQ(EndKTaggerEngine(), 0);
}

TEST(KTagger, DamagedFilesAreHarmless)
{
    // Fills the scores, ready analyses and rules as well, so that damage to those files can reach
    // code that uses them.
    Morphology m = Small();
    m.preAnalyses = {{"그 밖에", {true, {{"그", tag::MMD}}}}};
    m.tags = {{tag::NCN, -2.0}};
    m.tagsBetween = m.tagsInside = {{{tag::NCN, tag::NCN}, -0.25}};
    m.postRules = {{.key = "밥을", .kind = 'a', .replacement = "밥을_II"}};
    datakit::KoreanFiles files = datakit::WriteMorphology(m);
    for (auto& [name, bytes] : files)
    {
        // A copy, because bytes is overwritten with each damaged version.
        const datakit::Bytes sound = bytes;
        datakit::AttackLoader(sound, [&](std::span<const std::byte> damaged) {
            bytes.assign(damaged.begin(), damaged.end());
            // Refusing a damaged file is a good outcome. If it is accepted, tagging must still run
            // to its end, whatever tags come out.
            if (!LoadKTaggerEngine(datakit::InMemory(files)))
                return;
            // The sentence touches the dictionary, the rule for 밥을, the ready analysis across a
            // blank, a number and a sign.
            Tag("밥을 먹고 있었다 그 밖에 3은?");
            // Without this the next load would be refused as a second one, and the remaining
            // damage would go untested.
            EndKTaggerEngine();
        });
        // Puts the file back, so that just one is damaged at a time.
        bytes = sound;
    }
}
