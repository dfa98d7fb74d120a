/*
 * Checks the parser after pre-parsing, after node making and at the end, where only links and
 * forms count. A case is one line of written morphemes, which CTagged turns into KS text, and one
 * line of expected output, which a Show function writes from the result. Tests that need a grammar
 * build small tables and load them before the first parse. The last two tests expect no particular
 * tree: one feeds random morphemes and checks what must hold for any tree, the other parses with
 * damaged tables.
 */
#include "korean/text/parser/parser.h"

#include "datakit/hostile.h"
#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/auxiliaries.h"
#include "korean/text/parser/case_frames.h"
#include "korean/text/parser/categories.h"
#include "korean/text/parser/nodes.h"
#include "korean/text/parser/pre_parsing.h"
#include "korean/text/parser/test_tables.h"
#include "korean/text/parser/tree.h"

#include <deque>
#include <random>
#include <sstream>

namespace qlv::korean {

namespace {

// "학교_NCN+에_JCD 가_PVG+다_EF": a blank between eojeols.
class CTagged
{
public:
    explicit CTagged(const std::string& text)
    {
        std::istringstream eojeols(text);
        for (std::string eojeol; eojeols >> eojeol;)
        {
            // A deque leaves its elements where they are when it grows, and the morphemes keep
            // `&input`. In a vector those pointers would dangle after the next eojeol. The text is
            // filled in piece by piece below, and each morpheme of the eojeol sees all of it.
            KomaInput& input = m_inputs.emplace_back();
            std::istringstream morphs(eojeol);
            for (std::string morph; std::getline(morphs, morph, '+');)
            {
                const std::size_t line = morph.rfind('_');
                const std::optional<tag::Id> tag = FindTag(morph.substr(line + 1));
                // A misspelt tag fails the test here but goes on as NCN, so that the list still
                // has one entry for each morpheme.
                EXPECT_TRUE(tag) << morph;
                input.text += Ks(morph.substr(0, line));
                list.push_back({.eojeol = static_cast<std::uint32_t>(m_inputs.size() - 1), .text = Ks(morph.substr(0, line)), .tag = TagName[tag.value_or(tag::NCN)], .input = &input});
            }
        }
    }

    TaggedList list;

private:
    std::deque<KomaInput> m_inputs;
};

std::string Show(const ParseMorphList& morphs)
{
    std::string text;
    int last = 0;
    for (const ParseMorph& morph : morphs)
    {
        // A join shows as a change of number: once 스물 and 다섯 are in one eojeol they print as
        // "스물+다섯", before that as "스물 다섯".
        if (!text.empty())
            text += morph.eojeol == last ? "+" : " ";
        text += datakit::Utf8(morph.form);
        last = morph.eojeol;
    }
    return text;
}

// Each eojeol with its head's number; "-" behind those that are bound to the next.
std::string Show(const ParserResult& result)
{
    std::string text;
    for (const ParsedEojeol& eojeol : result)
    {
        text += text.empty() ? "" : " ";
        for (const ParsedForm& form : eojeol.forms)
            text += datakit::Utf8(form.form);
        // A minus in front of the number is part of the root's head, -1; one behind it is the
        // status. "책>1- 이다.>-1" is thus 책 with head 1, bound to the next, and 이다 as the root.
        text += ">" + std::to_string(eojeol.head) + (eojeol.status == -1 ? "-" : "");
    }
    return text;
}

// Each node with its categories and its quotation's number, if any; "!" inside a nested one.
std::string Show(const ParseWork& work)
{
    std::string text;
    for (const EjelNode& node : work)
    {
        text += text.empty() ? "" : " ";
        for (const ParsedForm& form : node.forms)
            text += datakit::Utf8(form.form);
        // Number, mark and "!" follow in this order: "다’/pvg/sr2)!" has left category pvg, right
        // category sr, quotation 2, a closing quote as its mark and status 200.
        text.append("/").append(CategoryName(node.leftCat)).append("/").append(CategoryName(node.rightCat));
        text += node.quote != 0 ? std::to_string(node.quote) : "";
        text += node.mark == EjelNode::kComma ? ";" : node.mark == EjelNode::kClosingQuote ? ")" : "";
        text += node.status == 200 ? "!" : "";
    }
    return text;
}

// The temporary CTagged lives until the whole expression is done, so the inputs its morphemes
// point to are still there while Show runs.
std::string Parse(const std::string& text) { return Show(GetKoreanParsingResult(CTagged(text).list)); }

constexpr int kPunctuated[] = {pos::EF, pos::ECS, pos::ETM, pos::NCN, pos::NCA, pos::JX};

datakit::ParserTables SmallGrammar()
{
    datakit::ParserTables tables;
    // Six categories with two signs make twelve pairs. Each gives the category itself for both
    // sides, so a full stop or comma at the end doesn't hide what the rules ask for.
    for (const int pos : kPunctuated)
        for (const int sign : {pos::SF, pos::SP})
            tables.bigrams[{pos, sign}] = {pos, pos};
    tables.bigrams[{pos::XSV, pos::ECS}] = {pos::XSV, pos::ECS};
    using Test = datakit::ParserTables::Test;
    // The four tests ask for the left and right category of the dependent, then those of the head;
    // an empty one asks nothing. 먹은 밥을 fits the third rule: 은 is ETM on the right of the first, 밥
    // a noun on the left of the second.
    tables.rules = {
        {0, rel::Intra, 1, {Test{pos::NCA}, Test{pos::NCA}, Test{pos::XSV}, Test{}}},
        {0, rel::Intra, 1, {Test{pos::NCN}, Test{pos::NCN}, Test{pos::JP}, Test{}}},
        {1, rel::Mod, 0, {Test{}, Test{pos::ETM}, Test{pos::AnyNoun}, Test{}}},
        {1, rel::JCO, 0, {Test{}, Test{pos::JCO}, Test{pos::AnyPredicate}, Test{}}},
    };
    return tables;
}

}

// No tables are loaded, so pre-parsing has to manage without a grammar. Numbers join where they
// make one value: 20 and 5, or 8 times 100. 5 and 6 stay two words, and so do 100 and 20 in
// digits. The missing verb puts in 하 and 어, which the sentence doesn't have; FindsHeads checks
// that they are gone again at the end.
TEST(PreParsing, JoinsWhatBelongsTogether)
{
    struct Case { const char* why; const char* text; const char* morphs; };
    constexpr Case kCases[] = {
        {"an auxiliary", "먹_PVG+어_ECX 보_PX+다_EF", "먹+어보+다"},
        {"no auxiliary", "다_MDG+가_ECX 오_PX+는_ETM 주말_NCD+에_JCD 가_PVG+다_EF", "다+가 오+는 주말+에 가+다"},
        {"an idiom", "하_PVG+ㄹ_ETM 수_NBN 있_PAA+다_EF", "하+ㄹ+수+있+다"},
        {"a number", "스물_NN 다섯_NN 사람_NCN", "스물+다섯 사람"},
        {"two numbers", "다섯_NN 여섯_NN 사람_NCN", "다섯 여섯 사람"},
        {"hundreds", "팔_NN 백_NN 사람_NCN", "팔+백 사람"},
        {"digits", "100_NN 20_NN 사람_NCN", "100 20 사람"},
        {"a unit", "3_NN 개월_NBU+을_JCO 쉬_PVG+다_EF", "3+개월+을 쉬+다"},
        {"a time", "지난주_NCD 월요일_NCD+에_JCD 가_PVG+다_EF", "지난주+월요일+에 가+다"},
        {"a time at the end", "오늘_NCD 오후_NCD 3_NN 시_NBU", "오늘+오후+3+시"},
        {"a compound particle", "법_NCN+에_JCD 대하_PB+여_ECS 말하_PVG+다_EF", "법+에대하여 말하+다"},
        {"with an adverb", "친구_NCN+와_JCT 함께_MDG 가_PVG+다_EF", "친구+와함께 가+다"},
        {"nothing is lost", "예상_NCA+과_JCT+는_JX 달리_MDG 가_PVG+다_EF", "예상+과는달리 가+다"},
        {"커녕", "밥_NCN+은_JX 커녕_MDG 물_NCN+도_JX", "밥+은커녕 물+도"},
        {"a missing verb", "이_NPD+와_JCJ 관련_NCA+,_SP 정부_NCN+는_JX 말하_PVG+다_EF", "이+와 관련+하+어+, 정부+는 말하+다"},
        {"온 in front of a person", "온_MMA 사람_NCN", "오+ㄴ 사람"},
        {"온 in front of all", "온_MMA 세상_NCN", "온 세상"},
        {"전 in front", "전_MMA 대통령_NCN", "전 대통령"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Show(DoPreParsing(CTagged(c.text).list)), c.morphs) << c.why;
}

TEST(PreParsing, KnowsItsAuxiliaries)
{
    // A key is the ending and the auxiliary's stem written together. 아나가 and 아나 have codes of
    // their own, so the longer one must not be taken for the shorter. Unknown and empty keys give
    // -1.
    struct Case { const char* key; int code; };
    constexpr Case kCases[] = {{"ㄴ다하", 143}, {"아나가", 58}, {"아나", 59}, {"어나가", 86}, {"어나", 87}, {"어보", 100}, {"지않", 133}, {"어먹", -1}, {"", -1}};
    for (const Case& c : kCases)
        EXPECT_EQ(GetAuxAddr(Ks(c.key)), c.code) << c.key;
}

// 공부하기를 becomes three nodes, since noun, verb and nominal ending can each have dependents. In
// 학교운동장 the left category is that of 운동, the last noun before the suffix, while in 책등 the bound
// noun leaves it with 책.
TEST(Parser, MakesNodes)
{
    const CLoadedParserTables loaded(SmallGrammar());
    struct Case { const char* why; const char* text; const char* nodes; };
    constexpr Case kCases[] = {
        {"one morpheme", "책_NCN", "책/ncn/ncn"},
        {"nouns count as the last one", "학교_NCN+운동_NCA+장_XSN", "학교운동장/nca/xsn"},
        {"a bound noun doesn't", "책_NCN+등_NBN", "책등/ncn/nbn"},
        {"a noun, its verb and a nominal ending", "공부_NCA+하_XSV+기_ETN+를_JCO", "공부/nca/nca 하/xsv/xsv 기를/etn/jco"},
        {"commas count at an end only", "책_NCN+,_SP+펜_NCN+,_SP 끝_NCN+,_SP", "책,펜,/ncn/ncn; 끝,/ncn/ncn"},
        {"quotations", "“_SL+가_PVG 나_PVG+”_SR 다_PVG", "“가/sl/pvg1 나”/pvg/sr1) 다/pvg/pvg"},
        {"in one eojeol", "“_SL+가_PVG+”_SR 나_PVG", "“가”/sl/sr) 나/pvg/pvg"},
        {"one in another", "“_SL+가_PVG ‘_SL+나_PVG 다_PVG+’_SR 라_PVG+”_SR 마_PVG", "“가/sl/pvg1 ‘나/sl/pvg2! 다’/pvg/sr2)! 라”/pvg/sr1) 마/pvg/pvg"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Show(ConvertMorph2Ejel(DoPreParsing(CTagged(c.text).list))), c.nodes) << c.why;
}

TEST(Parser, KnowsWhatNodesMean)
{
    datakit::ParserTables tables = SmallGrammar();
    // Keys are a form and its category. 많은 has nine meanings and 인 adds a tenth, which just fills
    // the ten places of a FeatureList; CFirstFew would drop an eleventh. @행위 and @단위 aren't listed
    // here for 공부 and 개, so they have to come from elsewhere than this table.
    tables.meanings = {{"학교_ncn", {"@단체", "@곳"}}, {"인_xsn", {"@사람"}}, {"많은_ncn", {"1", "2", "3", "4", "5", "6", "7", "8", "9"}}};
    const CLoadedParserTables loaded(tables);
    struct Case { const char* text; const char* meanings; };
    constexpr Case kCases[] = {
        {"학교_NCN+에_JCD", "@단체 @곳"}, {"한국_NQ+인_XSN+이_JCS", "@사람"}, {"공부_NCA", "@행위"}, {"개_NBU", "@단위"},
        {"사회적_NCN", "@적"}, {"공적_NCN", "@적"}, {"목적_NCN", ""}, {"없는말_NCN", ""},
        {"먹_PVG+지_ECX 않_PX+는다_EF", "부정"}, {"예쁘_PAA+어_ECX 하_PX+ㄴ다_EF", "trans"},
        {"많은_NCN+인_XSN+이_JCS", "1 2 3 4 5 6 7 8 9 @사람"},
    };
    for (const Case& c : kCases)
    {
        // Only the first node is looked at, and only its left side: what the word means, with its
        // suffix and auxiliaries, not its particle.
        const ParseWork work = ConvertMorph2Ejel(DoPreParsing(CTagged(c.text).list));
        std::string meanings;
        for (const std::string_view feature : work.at(0).leftFeatures)
            meanings += (meanings.empty() ? "" : " ") + datakit::Utf8(feature);
        EXPECT_EQ(meanings, c.meanings) << c.text;
    }
}

// Auxiliaries of the verb change what its particles say: 읽히다, 읽게 하다.
TEST(Parser, KnowsWhatParticlesStandFor)
{
    // The codes are the digits that verb frames are written in. With EoJi, 이 becomes 2 if the
    // frame has a 2, as in "12", but stays 1 with "1". With GeHa, 을 is 1 beside the frame "1" and
    // 2 beside "12". An auxiliary of -1 means none.
    struct Case { const char* particle; int pos; int auxiliary; const char* frame; const char* code; };
    constexpr Case kCases[] = {
        {"이", pos::JCS, -1, "", "1"}, {"이", pos::JCS, aux::EoJi, "12", "2"}, {"이", pos::JCS, aux::EoJi, "1", "1"}, {"이", pos::JCS, aux::GeHa, "", "3"},
        {"을", pos::JCO, -1, "", "2"}, {"을", pos::JCO, aux::GeHa, "1", "1"}, {"을", pos::JCO, aux::GeHa, "12", "2"}, {"를", pos::JCO, aux::EoHa, "", "1"},
        {"에게서", pos::JCD, -1, "", "9"}, {"에게", pos::JCD, -1, "", "4"}, {"에게", pos::JCD, aux::GeHa, "", "1"}, {"에서", pos::JCD, -1, "", "7"},
        {"에", pos::JCD, -1, "", "3"}, {"으로", pos::JCD, -1, "", "5"}, {"보다", pos::JCD, -1, "", "8"}, {"처럼", pos::JCD, -1, "", "x"},
        {"와", pos::JCJ, -1, "", "6"}, {"고", pos::JCQ, -1, "", "0"}, {"는", pos::JX, -1, "", "x"}, {"고", pos::ECS, -1, "", "S"}, {"다", pos::EF, -1, "", ""},
    };
    for (const Case& c : kCases)
    {
        EjelNode node;
        // With a single form both indexes can stay 0, so the right form is the particle itself.
        node.forms = {{Ks(c.particle), c.pos}};
        node.rightCat = c.pos;
        AuxCodeList auxiliaries;
        // The check keeps -1 out of the list, where the cast would turn it into 255.
        if (c.auxiliary >= 0)
            auxiliaries.Add(static_cast<std::uint8_t>(c.auxiliary));
        EXPECT_EQ(ConvertJosaCode(node, auxiliaries, c.frame), c.code) << c.particle << " " << c.auxiliary;
    }
}

// 책이다 in one eojeol stays two records, the first bound with "-", while PC and 이ㅂ니다 were two
// eojeols from the start and get a plain link. 공부하다 comes back as one record, though it was two
// nodes on the way.
TEST(Parser, FindsHeads)
{
    const CLoadedParserTables loaded(SmallGrammar());
    struct Case { const char* why; const char* text; const char* heads; };
    constexpr Case kCases[] = {
        {"one word", "가_PVG+다_EF+._SF", "가다.>-1"},
        {"by the rules", "먹_PVG+은_ETM 밥_NCN+을_JCO 보_PVG+다_EF+._SF", "먹은>1 밥을>2 보다.>-1"},
        {"a noun and its verb are one", "공부_NCA+하_XSV+다_EF+._SF", "공부하다.>-1"},
        {"a noun and 이다 are spoken in one go", "책_NCN+이_JP+다_EF+._SF", "책>1- 이다.>-1"},
        {"a word that begins with 이다", "PC_F 이_JP+ㅂ니다_EF+._SF", "PC>1 이ㅂ니다.>-1"},
        {"a topic belongs to all", "나_NPP+는_JX 책_NCN+을_JCO 읽_PVG+고_ECS 가_PVG+다_EF", "나는>3 책을>2 읽고>3 가다>-1"},
        {"so does a place", "집_NCN+에서_JCD 책_NCN+이_JCS 가_PVG+다_EF", "집에서>2 책이>2 가다>-1"},
        {"and what stands before a quotation", "말_NCN “_SL+가_PVG+다_EF+”_SR 하_PVG+다_EF", "말>2 “가다”>2 하다>-1"},
        {"no verb is put in", "이_NPD+와_JCJ 관련_NCA+,_SP 정부_NCN+는_JX 말하_PVG+다_EF+._SF", "이와>1 관련,>3 정부는>3 말하다.>-1"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Parse(c.text), c.heads) << c.why;
}

TEST(Parser, KeepsToTheGrammar)
{
    using Ask = datakit::ParserTables::Test;
    datakit::ParserTables tables;
    // Quotation marks take over the category of the word beside them. Without such pairs “가 has SL
    // on its left, as MakesNodes shows, and a rule that asks for PVG there would not fit.
    tables.bigrams = {{{pos::EF, pos::SR}, {pos::EF, pos::EF}}, {{pos::SL, pos::PVG}, {pos::PVG, pos::PVG}}, {{pos::SL, pos::NCN}, {pos::NCN, pos::NCN}}};
    tables.frames = {{"만나다pvg-", {"16"}}};
    // Only rules behind the sixth heed quotations.
    tables.rules.assign(6, {0, rel::Never, 0, {Ask{pos::II}, Ask{pos::II}, Ask{pos::II}, Ask{pos::II}}});
    // The ban stands ahead of the general JCM rule, because 것 is a noun as well and would fit that
    // one too. 그의 therefore goes past 것 to 책.
    tables.rules.push_back({1, rel::Never, 0, {Ask{}, Ask{pos::JCM}, Ask{0, 1, "것"}, Ask{}}});
    tables.rules.push_back({1, rel::JCM, 0, {Ask{}, Ask{pos::JCM}, Ask{pos::AnyNoun}, Ask{}}});
    // The 2 is a limit on distance: 책을 reaches 가다 two nodes on, but not three nodes on, where it
    // is left with its neighbour 집.
    tables.rules.push_back({1, rel::JCO, 2, {Ask{}, Ask{pos::JCO}, Ask{pos::PVG}, Ask{}}});
    tables.rules.push_back({1, rel::JCS, 0, {Ask{}, Ask{pos::JCS}, Ask{pos::AnyPredicate}, Ask{0, 0, ""}}});
    const CLoadedParserTables loaded(tables);
    struct Case { const char* why; const char* text; const char* heads; };
    constexpr Case kCases[] = {
        {"what is forbidden is passed over", "그_NPP+의_JCM 것_NCN 책_NCN", "그의>2 것>2 책>-1"},
        {"not too far", "책_NCN+을_JCO 집_NCN 안_NCN 가_PVG+다_EF", "책을>1 집>2 안>3 가다>-1"},
        {"near enough", "책_NCN+을_JCO 안_NCN 가_PVG+다_EF", "책을>2 안>2 가다>-1"},
        {"not out of a quotation", "“_SL+책_NCN+을_JCO 가_PVG+다_EF+”_SR 하_PVG+다_EF", "“책을>1 가다”>2 하다>-1"},
        {"nor into one", "책_NCN+을_JCO “_SL+가_PVG 집_NCN+”_SR 하_PVG+다_EF", "책을>3 “가>2 집”>3 하다>-1"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Parse(c.text), c.heads) << c.why;

    // 와 has code 6 and the frame of 만나다 is "16", so JCJ, which links nouns, has to turn into JCT.
    // The sentence is gone after this line: read copied forms from the result, but don't follow
    // `sources`.
    const ParserResult together = GetKoreanParsingResult(CTagged("친구_NCN+와_JCJ 만나_PVG+다_EF").list);
    EXPECT_EQ(together.at(0).forms.at(1).pos, pos::JCT) << "a verb that one does with somebody";
}

// Where the grammar asks only the nearest verb, what verbs can have beside them decides.
TEST(Parser, MovesWordsToTheVerbThatWantsThem)
{
    datakit::ParserTables tables = SmallGrammar();
    using Ask = datakit::ParserTables::Test;
    for (const int particle : {pos::JCS, pos::JCD})
        tables.rules.push_back({1, rel::JCS, 0, {Ask{}, Ask{static_cast<std::uint8_t>(particle)}, Ask{pos::AnyPredicate}, Ask{}}});
    // 에게 has code 4 and 에 code 3. The frame of 가다, "13", has no 4, so 친구에게 moves on to 주다 with
    // "142", while 학교에 finds its 3 and stays with 가다.
    tables.frames = {{"가다pvg-", {"13"}}, {"주다pvg-", {"142"}}, {"통하다pvg-", {"2"}}, {"위하다pvg-", {"2"}}, {"따르다pvg-", {"32"}},
                     {"잇다pvg-", {"32"}}};
    // This meaning is all that sets 법에 따르다 apart from 말에 따르다. With it 그가 stays at 따르다, without it
    // 그가 moves on to 자라다, though the frame "32" is the same in both.
    tables.meanings = {{"법_ncn", {"@구체"}}};
    const CLoadedParserTables loaded(tables);
    struct Case { const char* why; const char* text; const char* heads; };
    constexpr Case kCases[] = {
        {"a receiver", "친구_NCN+에게_JCD 학교_NCN+에_JCD 가_PVG+는_ETM 사람_NCN+이_JCS 책_NCN+을_JCO 주_PVG+다_EF", "친구에게>5 학교에>2 가는>3 사람이>5 책을>5 주다>-1"},
        {"beside 통하다", "그_NPP+가_JCS 책_NCN+을_JCO 통하_PVG+어_ECS 자라_PVG+다_EF", "그가>3 책을>2 통하어>3 자라다>-1"},
        {"beside 위하다", "그_NPP+가_JCS 나_NPP+를_JCO 위하_PVG+아_ECS 자라_PVG+다_EF", "그가>3 나를>2 위하아>3 자라다>-1"},
        {"beside 따르다", "그_NPP+가_JCS 말_NCN+에_JCD 따르_PVG+아_ECS 자라_PVG+다_EF", "그가>3 말에>2 따르아>3 자라다>-1"},
        {"but not where it has another sense", "그_NPP+가_JCS 법_NCN+에_JCD 따르_PVG+아_ECS 자라_PVG+다_EF", "그가>2 법에>2 따르아>3 자라다>-1"},
        {"beside 잇다", "그_NPP+가_JCS 말_NCN+에_JCD 잇_PVG+어_ECS 자라_PVG+다_EF", "그가>3 말에>2 잇어>3 자라다>-1"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Parse(c.text), c.heads) << c.why;
}

TEST(Parser, RepairsListsAndBoundNouns)
{
    datakit::ParserTables tables = SmallGrammar();
    using Ask = datakit::ParserTables::Test;
    tables.rules.push_back({1, rel::JCS, 0, {Ask{}, Ask{pos::JCS}, Ask{pos::AnyPredicate}, Ask{}}});
    // 사과 and 배 share a meaning and 시장 has none, so in the case with commas 사과 has to pass over 시장
    // to 배. The entries for 밝히 and 정부 serve the reported speech further down.
    tables.meanings = {{"사과_ncn", {"@음식"}}, {"배_ncn", {"@음식"}}, {"밝히_pvg", {"@지적행위"}}, {"정부_ncn", {"@단체"}}};
    const CLoadedParserTables loaded(tables);
    struct Case { const char* why; const char* text; const char* heads; };
    constexpr Case kCases[] = {
        {"a list and its end", "사과_NCN 등_NBN 좋_PAA+은_ETM 배_NCN+를_JCO 사_PVG+다_EF", "사과>1 등>3 좋은>3 배를>4 사다>-1"},
        {"a list with commas", "사과_NCN+,_SP 시장_NCN 배_NCN+를_JCO 사_PVG+다_EF", "사과,>2 시장>2 배를>3 사다>-1"},
        {"nouns with 와", "사과_NCN+와_JCJ 좋_PAA+은_ETM 배_NCN+를_JCO 사_PVG+다_EF", "사과와>2 좋은>2 배를>3 사다>-1"},
        {"of a noun further on", "나_NPP+의_JCM 좋_PAA+은_ETM 배_NCN+를_JCO 사_PVG+다_EF", "나의>2 좋은>2 배를>3 사다>-1"},
        {"while one does something", "먹_PVG+는_ETM 중_NBN 좋_PAA+은_ETM 말_NCN+을_JCO 듣_PVG+다_EF", "먹는>1 중>4 좋은>3 말을>4 듣다>-1"},
        {"how many each", "세_NN 개_NBU+씩_XSN 좋_PAA+은_ETM 배_NCN+를_JCO 사_PVG+다_EF", "세개씩>1 좋은>2 배를>3 사다>-1"},
        {"those days", "신라_NQ 당시_NCD 사람_NCN+이_JCS 살_PVG+다_EF", "신라>1 당시>2 사람이>3 살다>-1"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Parse(c.text), c.heads) << c.why;

    // 살다 at 2 is the nearer verb, but 정부 is the one who speaks, so its head has to be 밝히다 at 3.
    // 사람이 stands between them and belongs to what is said.
    const ParserResult said = GetKoreanParsingResult(CTagged("정부_NCN+는_JX 사람_NCN+이_JCS 살_PVG+ㄴ다고_ECS 밝히_PVG+다_EF").list);
    constexpr int kTopic = 5;
    EXPECT_EQ(said.at(0).status, kTopic) << "who says it";
    EXPECT_EQ(said.at(0).head, 3);
}

// A move that another link crosses is made once that link has moved.
TEST(Parser, MakesMovesThatHadToWait)
{
    ParseWork work(6);
    for (std::size_t i = 0; i < work.size(); ++i)
        work[i].index = static_cast<int>(i);
    for (const auto& [dep, head] : {std::pair(4, 5), {3, 5}, {2, 3}, {1, 3}, {0, 5}})
        InsertNode(work[static_cast<std::size_t>(dep)], work[static_cast<std::size_t>(head)]);
    CTree tree(work);
    // A link from 2 to 5 would cross the one from 1 to 3, since 1 < 2 < 3 < 5. The move is put off
    // and 2 keeps its old head.
    tree.GiveDependency(work[2], work[5]);
    EXPECT_EQ(work[2].head, &work[3]) << "1 is in the way";
    EXPECT_EQ(tree.CheckCrossPool2(work[1]), 5);
    // With 1 at 5 nothing is crossed any more, and this one call has to move 2 as well. Node 3 is
    // then left without children.
    tree.GiveDependency(work[1], work[5]);
    EXPECT_EQ(work[1].head, &work[5]);
    EXPECT_EQ(work[2].head, &work[5]);
    EXPECT_TRUE(work[3].children.empty());
}

TEST(Parser, KeepsSiblingsInOrder)
{
    const auto order = [](std::initializer_list<int> attached) {
        ParseWork work(6);
        for (std::size_t i = 0; i < work.size(); ++i)
            work[i].index = static_cast<int>(i);
        for (const int i : attached)
            InsertNode(work[static_cast<std::size_t>(i)], work[5]);
        std::string text;
        for (const EjelNode* child : work[5].children)
            text += std::to_string(child->index);
        return text;
    };
    // The node attached first keeps the front, and the rest are sorted behind it from right to
    // left. Here 3 leads, 1 follows, and 2 goes between them. In the next case 1 came first and
    // stays in front, though it is the furthest left.
    EXPECT_EQ(order({3, 1, 2}), "321");
    EXPECT_EQ(order({1, 3, 2}), "132");
}

// Any morphemes make a tree whose links lead to the right, and nothing is lost.
TEST(Parser, SurvivesAnyMorphemes)
{
    const CLoadedParserTables loaded(SmallGrammar());
    const std::string kForms[] = {"하", "되", "이", "것", "수", "있", "없", "등", "중", "전", "온", "와", "과", "에", "대하", "어", "ㄹ", "은", "는",
                                  "관련", "함께", "스물", "3", "시", "오늘", "사과", "사람", ",", ".", "“", "”", "안", "커녕", "때문", "통하", "보"};
    // The fixed seed makes a failing sentence come back on the next run.
    std::mt19937 random(1);
    for (int run = 0; run < 3000; ++run)
    {
        std::string text, forms;
        // Counting down to 0 gives 1 to 60 morphemes, so the sentence is never empty.
        for (int i = static_cast<int>(random() % 60); i >= 0; --i)
        {
            const std::string& form = kForms[random() % std::size(kForms)];
            forms += form;
            // A separator behind the last morpheme adds nothing: `>>` skips the blank, and getline
            // gives no empty piece after a final "+".
            text += form + "_" + TagName[random() % tag::SPACE] + (random() % 2 == 0 ? " " : "+");
        }
        const ParserResult result = GetKoreanParsingResult(CTagged(text).list);
        std::string found;
        for (std::size_t i = 0; i < result.size(); ++i)
        {
            ASSERT_EQ(result[i].index, static_cast<int>(i)) << text;
            // Exactly the last record may be without a head. Together with the next check, that
            // each head is further right and inside the list, this rules out circles: every chain
            // of heads ends at the root.
            ASSERT_EQ(result[i].head == -1, i + 1 == result.size()) << text;
            ASSERT_TRUE(result[i].head == -1 || (result[i].head > static_cast<int>(i) && result[i].head < std::ssize(result))) << text;
            for (const ParsedForm& form : result[i].forms)
                found += datakit::Utf8(form.form);
        }
        // Pre-parsing may split 온 into 오 and ㄴ, which is undone before comparing. No form in the
        // list ends in 오 or begins with ㄴ, so the pair can't come from anything else.
        for (std::size_t at = 0; (at = found.find("오ㄴ", at)) != found.npos;)
            found.replace(at, std::string_view("오ㄴ").size(), "온");
        // One comparison finds morphemes that were lost, doubled or put in a new order, and
        // inserted ones that were left behind.
        ASSERT_EQ(found, forms) << text;
    }
}

TEST(Parser, SurvivesDamagedTables)
{
    datakit::ParserTables tables = SmallGrammar();
    tables.meanings = {{"사람_ncn", {"@사람", "@유정"}}, {"밥_ncn", {"@구체"}}};
    tables.frames = {{"보다pvg-", {"12", "123"}}};
    // Changes the JCO rule to ask for a meaning as well, one that 밥 has, so that parsing the
    // sentence needs rules, meanings and frames together.
    tables.rules[3].tests[0] = {pos::NCN, 2, "@구체"};
    const datakit::KoreanFiles sound = datakit::WriteParserTables(tables);
    const CTagged sentence("먹_PVG+은_ETM 사람_NCN+이_JCS 밥_NCN+을_JCO 보_PVG+다_EF+._SF");
    for (const auto& [name, bytes] : sound)
        datakit::AttackLoader(bytes, [&](std::span<const std::byte> damaged) {
            // Starts from the sound files each time, so that just one file is damaged in a run.
            datakit::KoreanFiles files = sound;
            files[name].assign(damaged.begin(), damaged.end());
            // Either answer of the loader will do. If it accepts the bytes, the parse has to come
            // to an end with them; its result isn't compared.
            if (LoadParserEngine(datakit::InMemory(files)))
                GetKoreanParsingResult(sentence.list);
        });
    // The tables were loaded by hand here, not through CLoadedParserTables, and must not stay for
    // the tests that follow.
    EndParserEngine();
}

}
