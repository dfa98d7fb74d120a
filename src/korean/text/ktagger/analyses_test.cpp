/*
 * Analyzes short texts with small dictionaries made for the purpose and compares the result,
 * spelled as text_TAG+text_TAG. A test fills a Morphology with morphemes and the tags that may be
 * neighbours, then builds a CLoadedMorphology from it. This must come before AnalysesOf, which is
 * handed no dictionary itself. One test calls restoring rules directly on a koma set up by hand,
 * and the last one bounds the number of analyses for texts with very many readings.
 */
#include "korean/text/ktagger/analyses.h"

#include "korean/text/ktagger/rules.h"
#include "korean/text/ktagger/test_dictionary.h"

#include <gmock/gmock.h>

#include <algorithm>

using namespace qlv;
using namespace qlv::korean;
using datakit::Morphology;

namespace {

std::vector<std::string> AnalysesOf(std::string_view text, Connection pass = Connection::Strict)
{
    // A new instance for each call, so no result can depend on the text before it.
    const std::unique_ptr<KomaInstance> koma = Koma_Create();
    // The answer isn't kept: a text that is refused gives an empty list, just like one without an
    // analysis.
    AnalyzeHangulSymbol(*koma, ks2tg(Ks(text)), pass);
    std::vector<std::string> all;
    for (const PairSequence& sequence : koma->wordAnals)
    {
        std::string& analysis = all.emplace_back();
        // A sequence holds indexes into koma's pairs, so it has to be spelled out while koma still
        // lives.
        for (const std::uint16_t* pair = sequence.data(); *pair != kSequenceEnd; ++pair)
            analysis += (analysis.empty() ? "" : "+") + tg2ks(koma->pairs[*pair].text) + "_" + TagName[koma->pairs[*pair].tag];
    }
    return all;
}

std::vector<std::string> InKs(std::vector<std::string> texts)
{
    // AnalysesOf answers in KS code, so expected texts written in the source must be converted
    // before they are compared.
    for (std::string& text : texts)
        text = Ks(text);
    return texts;
}

// The one verb and its endings.
Morphology Helping()
{
    Morphology m;
    m.morphemes["돕"] = {p_pvg, f_vv_i};
    m.morphemes["아"] = {p_ecs, f_e_ir};
    // The key is the earlier tag and then the later one. SPACE appears on both sides, since the
    // verb must be able to begin the eojeol and the ending to close it.
    m.connections[{tag::SPACE, tag::PVG}] = m.connections[{tag::PVG, tag::ECS}] = m.connections[{tag::ECS, tag::SPACE}] =
        Morphology::Strict;
    return m;
}

}

TEST(Analyses, TheWholeRoadFromFileToAnalysis)
{
    const datakit::KoreanFiles files = datakit::WriteMorphology(Helping());
    datakit::CByteWriter expected;
    // Two morphemes of three bytes each need three offsets: where each begins, and 6 as the end of
    // the last.
    for (const std::uint32_t offset : {0, 3, 6})
        expected.U32(offset);
    expected.Text("\x02\x0B\x43\x02\x23\x5B");
    EXPECT_EQ(files.at("quib.dat.new"), expected.Get());

    const CLoadedMorphology loaded(Helping());
    EXPECT_EQ(AnalysesOf("도와"), InKs({"돕_PVG+아_ECS"}));
    // Before 아 the stem 돕 turns its ㅂ into the vowel of 와, so the plain spelling 도아 must not lead
    // back to it.
    EXPECT_EQ(AnalysesOf("도아"), InKs({}));
}

TEST(Analyses, TheEndingLookedUpIsNotTheOneFound)
{
    Morphology m = Helping();
    m.morphemes["은"] = {p_etm};
    m.connections[{tag::PVG, tag::ETM}] = m.connections[{tag::ETM, tag::SPACE}] = Morphology::Strict;
    const CLoadedMorphology loaded(m);
    // The dictionary has 은 and no ㄴ, yet the analysis names ㄴ, the form that is really in 도운.
    EXPECT_EQ(AnalysesOf("도운"), InKs({"돕_PVG+ㄴ_ETM"}));
}

namespace {

// Adds the morphemes of "text_TAG+text_TAG", with every feature that lets them be found.
void AddMorphemes(Morphology& m, std::string_view analysis)
{
    while (!analysis.empty())
    {
        // Without a further plus sign find gives npos, and the minimum makes the rest of the text
        // the last piece.
        const std::size_t end = std::min(analysis.find('+'), analysis.size());
        const std::string_view piece = analysis.substr(0, end);
        const std::size_t underline = piece.rfind('_');
        const std::optional<tag::Id> id = FindTag(piece.substr(underline + 1));
        // A fatal failure leaves only this function, and the test that called it goes on.
        ASSERT_TRUE(id) << piece;
        if (*id != tag::NN)  // numbers need no dictionary
        {
            Morphology::Morpheme& morpheme = m.morphemes[std::string(piece.substr(0, underline))];
            // Tags are added up, so a text that comes twice with different tags keeps both.
            morpheme.pos |= Tags(*id);
            morpheme.features = ~(f_v_nc | f_n_cm | f_def | f_inf);
        }
        // The last piece has no plus sign behind it: for the 7 bytes of "에_JCD" end is 7, and
        // removing 8 would be undefined.
        analysis.remove_prefix(std::min(end + 1, analysis.size()));
    }
}

}

TEST(Analyses, FormsAndWhatTheyAreMadeOf)
{
    // The field also names morphemes that a restoration looks up but doesn't report: 도운 needs 은 in
    // the dictionary, though its analysis has ㄴ.
    struct Case { const char* form; const char* analysis; const char* also = ""; };
    constexpr Case kCases[] = {
        // Whole heads and their last part
        {"학교", "학교_NCN"},
        {"학교에", "학교_NCN+에_JCD"},
        {"학교생활", "학교_NCN+생활_NCN"},
        {"비생산", "비_XP+생산_NCA"},
        {"사람들", "사람_NCN+들_XSN"},
        {"조용히", "조용_NCS+히_XSA"},
        {"빨리", "빨리_MDG"},
        {"먹고", "먹_PVG+고_ECS"},
        {"생각하고", "생각_NCA+하_XSV+고_ECS"},
        {"기계화하고", "기계_NCN+화_XSN+하_XSV+고_ECS"},
        {"잘되고", "잘_MDG+되_PVG+고_ECS"},
        {"서울이고", "서울_NQ+이_JP+고_ECS"},
        {"먹었다", "먹_PVG+었_EP+다_EF"},
        {"3은", "3_NN+은_JX"},
        {"3다", "3_NN+이_JP+다_EF"},
        {"갔습니다", "가_PVG+았_EP+습니다_EF"},
        // Particles
        {"거는", "것_NBN+는_JX"},
        {"걸로", "것_NBN+로_JCD"},
        {"누가", "누구_NPP+가_JCS"},
        {"내가", "나_NPP+가_JCS"},
        {"네가", "너_NPP+가_JCS"},
        {"제가", "제_NPP+가_JCS"},
        {"난", "나_NPP+ㄴ_JX"},
        {"건", "것_NBN+ㄴ_JX"},
        {"내", "나_NPP+의_JCM"},
        {"내게", "나_NPP+에게_JCD"},
        {"그게", "그것_NPD+이_JCS"},
        {"뭬", "뭣_NPD+이_JCS"},
        {"이거", "이것_NPD"},
        {"뭐", "뭣_NPD"},
        {"거", "거기_NPD"},
        // Endings behind changed stems
        {"나아", "낫_PVG+아_ECS"},
        {"들어", "듣_PVG+어_ECS"},
        {"파라니", "파랗_PAA+니_ECS"},
        {"사니", "살_PVG+니_ECS"},
        {"마지", "말_PX+지_ECX"},
        {"어쩌면", "어찌하_PVD+면_ECS"},
        {"학교다", "학교_NCN+이_JP+다_EF"},
        {"거다", "것_NBN+이_JP+다_EF"},
        {"게다", "것_NBN+이_JP+다_EF"},
        {"파란", "파랗_PAA+ㄴ_ETM"},
        {"산", "살_PVG+ㄴ_ETM"},
        {"자연스런", "자연_NCN+스럽_XSM+ㄴ_ETM"},
        {"어쩐", "어찌하_PVD+ㄴ_ETM"},
        {"학굔", "학교_NCN+이_JP+ㄴ_ETM"},
        {"텐", "터_NBN+이_JP+ㄴ_ETM"},
        {"삶", "살_PVG+ㅁ_ETN"},
        // Endings that have merged with the stem
        {"도우면", "돕_PVG+으면_ECS"},
        {"도운", "돕_PVG+ㄴ_ETM", "은_ETM"},
        {"도와", "돕_PVG+아_ECS"},
        {"추워", "춥_PAA+어_ECS"},
        {"파래", "파랗_PAA+아_ECS"},
        {"그래", "그렇_PAD+어_ECS"},
        {"하얘", "하얗_PAA+아_ECS"},
        {"뿌얘", "뿌옇_PAA+어_ECS"},
        {"몰라", "모르_PVG+아_ECS"},
        {"불러", "부르_PVG+어_ECS"},
        {"퍼서", "푸_PVG+어서_ECS"},
        {"오너라", "오_PVG+아라_EF"},
        {"했다", "하_PVG+았다_EF"},
        {"하여", "하_PVG+아_ECS"},
        {"어째", "어찌하_PVD+아_ECS"},
        {"생각토록", "생각하_PVG+도록_ECS"},
        {"먹고파", "먹_PVG+고_ECX+싶_PX+아_ECS"},
        {"먹고픈", "먹_PVG+고_ECX+싶_PX+은_ETM"},
        {"먹고프니", "먹_PVG+고_ECX+싶_PX+니_ECS"},
        {"이르러", "이르_PVG+어_ECS"},
        {"그래", "그러_PVD+어_ECS"},
        {"아파", "아프_PAA+아_ECS"},
        {"잤다", "자_PVG+았다_EF"},
        {"마라", "말_PX+아라_EF"},
        {"봐", "보_PVG+아_ECS"},
        {"놔", "놓_PVG+아_ECS"},
        {"땄다", "땋_PVG+았다_EF"},
        {"써", "쓰_PVG+어_ECS"},
        {"섰다", "서_PVG+었다_EF"},
        {"줘", "주_PVG+어_ECS"},
        {"냈다", "내_PVG+었다_EF"},
        {"돼", "되_PVG+어_ECS"},
        {"셌다", "세_PVG+었다_EF"},
        {"가세요", "가_PVG+시_EP+어요_EF"},
        {"켜", "켜_PVG+어_ECS"},
        {"버려", "버리_PVG+어_ECS"},
        {"가셔", "가_PVG+시_EP+어_EF"},
        {"겨", "것_NBN+이_JP+어_EF"},
        {"학교여서", "학교_NCN+이_JP+어서_ECS"},
        {"거여서", "것_NBN+이_JP+어서_ECS"},
        {"아녜요", "아니_PAA+에요_EF"},
        {"거예요", "것_NBN+이_JP+에요_EF"},
        {"아냐", "아니_PAA+야_EF"},
        {"아뇨", "아니_PAA+오_EF"},
        {"학교요", "학교_NCN+이_JP+오_EF"},
    };
    for (const Case& c : kCases)
    {
        // Each form gets a dictionary with its own morphemes alone, so a failure points at the one
        // restoration it needs.
        Morphology m;
        ConnectAll(m);
        AddMorphemes(m, c.analysis);
        AddMorphemes(m, c.also);
        // An ECX before a PX isn't settled by ConnectAll. The tagger looks for both texts in one,
        // here 고싶, with a marker for auxiliaries.
        if (std::string_view(c.form).starts_with("먹고"))
            m.morphemes["고싶"].pos = p_sevv;
        const CLoadedMorphology loaded(m);
        // With all tags connected a form may have other readings too, so the expected one needs
        // only to be among them.
        EXPECT_THAT(AnalysesOf(c.form), testing::Contains(Ks(c.analysis))) << c.form;
    }
}

// The engine doesn't ask these rules, but others may.
TEST(Analyses, FurtherRestorations)
{
    // The rule takes morph off the end of head and restores what stood before it: 제 becomes 에
    // behind 저기.
    struct Case { Rule* rule; const char* head; const char* morph; const char* before; };
    const Case cases[] = {
        {rule_itself_inf_gi, "제", "에", "저기"},
        {rule_inf_particle_gi, "예", "에", "여기"},
        {rule_inf_particle_g, "젠", "엔", "적"},
        {rule_inf_ending_n, "온", "아라", "오"},
        {rule_inf_ending_eo_s, "거", "어", "긋"},
    };
    Morphology m;
    for (const char* morphemes : {"에_JCD", "엔_JCD", "아라_EF", "어_ECS"})
        AddMorphemes(m, morphemes);
    const CLoadedMorphology loaded(m);
    for (const Case& c : cases)
    {
        const std::unique_ptr<KomaInstance> koma = Koma_Create();
        ResetHangul(*koma);
        koma->posNewHead = p_we;
        koma->flagNewHead = f_def;
        // Pushing and popping at once makes the text the current head, as it would be in the
        // engine's loop.
        ASSERT_TRUE(PushHead(*koma, ks2tg(Ks(c.head)), HeadKind::Whole, -1) && PopHead(*koma));
        // The whole head counts as the rest and jCur holds the letters of its first syllable, so
        // the rule works on the head from its start.
        koma->nRest = koma->szHead.size();
        koma->jCur = LettersAt(koma->szHead, 0);
        EXPECT_TRUE(c.rule(*koma));
        // Must be fatal, because morphs[0] is read next.
        ASSERT_EQ(koma->morphs.size(), 1u) << c.head;
        EXPECT_EQ(tg2ks(koma->morphs[0].text), Ks(c.morph)) << c.head;
        // The restored text is queued as a new head, so it shows in szHead only after another pop.
        ASSERT_TRUE(PopHead(*koma)) << c.head;
        EXPECT_EQ(tg2ks(koma->szHead), Ks(c.before)) << c.head;
    }
}

// A flag that the whole head sets counts at its later cuts.
TEST(Analyses, LeftOutHaNeedsTheWholeHeadInTheDictionary)
{
    Morphology m;
    ConnectAll(m);
    AddMorphemes(m, "생각하_PVG+지_ECX");
    {
        // The block ends the first dictionary's life before the second one is loaded.
        const CLoadedMorphology loaded(m);
        EXPECT_THAT(AnalysesOf("생각지"), testing::Not(testing::Contains(Ks("생각하_PVG+지_ECX"))));
    }
    // The entry for the whole form carries the marker alone and adds no morpheme, yet it is enough
    // to let the left out 하 be restored.
    m.morphemes["생각지"].pos = p_sho;
    const CLoadedMorphology loaded(m);
    EXPECT_THAT(AnalysesOf("생각지"), testing::Contains(Ks("생각하_PVG+지_ECX")));
}

TEST(Analyses, TablesAndMarkersDecideWhatFits)
{
    Morphology m;
    for (const char* analysis : {"먹_PVG+어_ECX+보_PX+고_ECS", "너_NPP+가_JCS", "학교_NCN+에_JCD+은_JX"})
        AddMorphemes(m, analysis);
    const auto connect = [&](std::initializer_list<tag::Id> chain) {
        int earlier = tag::SPACE;
        // The braces are evaluated from left to right: exchange gives the earlier tag and stores
        // the later one for the next round. NPP and JCS connect SPACE to NPP, NPP to JCS and,
        // behind the loop, JCS to SPACE.
        for (const tag::Id later : chain)
            m.connections[{std::exchange(earlier, later), later}] = Morphology::Always;
        m.connections[{earlier, tag::SPACE}] = Morphology::Always;
    };
    connect({tag::PVG, tag::ECX, tag::PX, tag::ECS});
    connect({tag::NPP, tag::JCS});
    connect({tag::NCN, tag::JCD});
    // The table alone would refuse this pair in the strict pass; one of the exceptions below
    // allows it there.
    m.connections[{tag::NCN, tag::JX}] = Morphology::Loose;
    m.connections[{tag::JX, tag::SPACE}] = Morphology::Always;
    // Each side is a text with its tag or a tag alone, and the last letter names the pass, S for
    // strict and L for loose. The value tells whether the pair is allowed or refused.
    m.connectionExceptions = {{"학교_NCN에_JCDS", false}, {"NCN은_JXS", true}, {"SPACE너_NPPL", false}};
    {
        const CLoadedMorphology loaded(m);
        struct Case { const char* why; const char* text; Connection pass; std::vector<std::string> analyses; };
        const Case cases[] = {
            {"an auxiliary needs its ending, whatever the table says", "먹어보고", Connection::Strict, {}},
            {"the table", "너가", Connection::Strict, {"너_NPP+가_JCS"}},
            {"an exception of the loose pass", "너가", Connection::Loose, {}},
            {"an exception for two morphemes", "학교에", Connection::Strict, {}},
            {"which the loose pass lacks", "학교에", Connection::Loose, {"학교_NCN+에_JCD"}},
            {"an exception for a morpheme behind a tag", "학교은", Connection::Strict, {"학교_NCN+은_JX"}},
            {"an unknown noun", "기린", Connection::Strict, {}},
        };
        for (const Case& c : cases)
            EXPECT_EQ(AnalysesOf(c.text, c.pass), InKs(c.analyses)) << c.why;
    }
    // The first case above failed for want of this entry; with it the same text gets its analysis.
    m.morphemes["어보"].pos = p_sevv;
    m.morphemes["너_NPP+가_JCS"].pos = p_sdb;  // asked for some tags only, and JCS is none of them
    m.morphemes["학교_NCN+은_JX"].pos = p_sdb;
    const CLoadedMorphology loaded(m);
    EXPECT_EQ(AnalysesOf("먹어보고"), InKs({"먹_PVG+어_ECX+보_PX+고_ECS"}));
    EXPECT_EQ(AnalysesOf("너가"), InKs({"너_NPP+가_JCS"}));
    // JX is among the tags for which the tagger asks the dictionary, so the marker refuses a pair
    // that the exception still allows.
    EXPECT_EQ(AnalysesOf("학교은"), InKs({}));
}

TEST(Analyses, GuessesNounsOnlyInTheLoosePass)
{
    Morphology m;
    ConnectAll(m);
    AddMorphemes(m, "에_JCD");
    const CLoadedMorphology loaded(m);
    EXPECT_EQ(AnalysesOf("기린에"), InKs({}));
    // The word is guessed twice, once as a whole and once as what stands before the known
    // particle.
    EXPECT_EQ(AnalysesOf("기린에", Connection::Loose), InKs({"기린에_NQ", "기린_NQ+에_JCD"}));
    // 은 isn't in this dictionary, and here the word isn't guessed as a whole either.
    EXPECT_EQ(AnalysesOf("기린은", Connection::Loose), InKs({}));
}

// Words of many readings, and long ones, take no longer than their lists allow; nor does an
// eojeol that could be anything, but for its end.
TEST(Analyses, HostileEojeolsEnd)
{
    Morphology m;
    ConnectAll(m);
    for (const char* text : {"가", "나", "가가", "가나", "나가", "나나"})
        m.morphemes[text] = {p_n | p_pv | p_j | p_e | p_d | p_xp | p_jp, ~(f_v_nc | f_def | f_inf)};
    // True has to come first: the other round erases connections from m, and nothing puts them
    // back.
    for (const bool canEnd : {true, false})
    {
        // The condition on canEnd keeps the loop from running at all in the first round.
        for (int tag = 0; tag < tag::Count && !canEnd; ++tag)
            m.connections.erase({tag, tag::SPACE});
        const CLoadedMorphology loaded(m);
        // One instance serves all texts and both passes, so each analysis must also clear what the
        // one before it left.
        const std::unique_ptr<KomaInstance> koma = Koma_Create();
        for (const char* piece : {"가", "나", "가1", "가나가1", "가나가나가나가나!"})
            for (const std::size_t size : {30, 200})
            {
                std::string text;
                while (text.size() < size)
                    text += Ks(piece);
                for (const Connection pass : {Connection::Strict, Connection::Loose})
                {
                    AnalyzeHangulSymbol(*koma, ks2tg(text), pass);
                    // Without a connection to SPACE the joiner can't close any sequence, so
                    // nothing is stored however many ways it tries.
                    EXPECT_LE(koma->wordAnals.size(), canEnd ? 64u : 0u);
                }
            }
    }
}
