/*
 * Checks the marks on short sentences that are written as one string, each eojeol before its own
 * morphemes. MarksOf builds the two lists from it, runs SetMorphInflection and turns the marks
 * back into text, so that a case is just a pair of strings. One table goes through the kinds of
 * melting, the other through input that is explained in part or not at all.
 */
#include "korean/text/pronunciation/inflection.h"

#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/ks_text.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

// Marks the morphemes of eojeols given as "도와=돕_PVG+아_ECS", and answers kind and rule
// of those that have a mark: "돕(1,7)".
std::string MarksOf(std::string_view sentence)
{
    EojList eojeols;
    TaggedList morphs;
    std::uint32_t number = 0;
    while (!sentence.empty())
    {
        // Behind the last space find gives npos, which min turns into the end of the text.
        const std::size_t end = std::min(sentence.find(' '), sentence.size());
        std::string_view eojeol = sentence.substr(0, end);
        sentence.remove_prefix(std::min(end + 1, sentence.size()));
        // Each eojeol needs its '=' and each morpheme its '_'; nothing here checks for them.
        const std::size_t equals = eojeol.find('=');
        eojeols.emplace_back().text = Ks(eojeol.substr(0, equals));
        // Doesn't run at all if nothing follows '='. The eojeol is counted even so, which keeps
        // the numbers in step with the list.
        for (eojeol.remove_prefix(equals + 1); !eojeol.empty();)
        {
            const std::size_t plus = std::min(eojeol.find('+'), eojeol.size()), bar = eojeol.find('_');
            TaggedMorph& morph = morphs.emplace_back();
            // Counts from 0, as SetMorphInflection does; by this number a morpheme finds its
            // eojeol.
            morph.eojeol = number;
            morph.text = Ks(eojeol.substr(0, bar));
            morph.tag = eojeol.substr(bar + 1, plus - bar - 1);
            eojeol.remove_prefix(std::min(plus + 1, eojeol.size()));
        }
        ++number;
    }
    SetMorphInflection(eojeols, morphs);
    std::string marks;
    for (const TaggedMorph& morph : morphs)
        if (morph.inflectionKind != 0)
            marks += datakit::Utf8(morph.text) + "(" + std::to_string(morph.inflectionKind) + "," +
                     std::to_string(morph.inflectionRule) + ")";
    return marks;
}

}

TEST(Inflection, TellsHowMorphemesMelted)
{
    struct Case { const char* sentence; const char* marks; };
    // The stem has the mark even where only the ending changed, as 가 in 갔다. In 거다 there are two: 것
    // loses ㅅ by (15,2) and leaves the copula, which vanishes by (12,0). 마라 comes twice, since 말+라
    // drops a final, (7,1), while 말+아라 is a listed contraction, (17,5).
    constexpr Case kCases[] = {
        {"먹고=먹_PVG+고_ECX 학교에서=학교_NCN+에서_JCD", ""},
        {"해=하_PVG+아_ECS", "하(1,1)"},
        {"흘러=흐르_PVG+어_ECS", "흐르(1,2)"},
        {"써=쓰_PVG+어_ECS", "쓰(1,3)"},
        {"걸었다=걷_PVG+었_EP+다_EF", "걷(1,4)"},
        {"이어=잇_PVG+어_ECS", "잇(1,5)"},
        {"더워=덥_PAA+어_ECS", "덥(1,6)"},
        {"도와=돕_PVG+아_ECS", "돕(1,7)"},
        {"그랬다=그렇_PAD+었_EP+다_EF", "그렇(1,9)"},
        {"퍼=푸_PVG+어_ECS", "푸(1,11)"},
        {"어째=어찌하_PVD+아_ECS", "어찌하(1,12)"},
        {"마셨다=마시_PVG+었_EP+다_EF", "마시(2,1)"},
        {"봐=보_PVG+아_ECS", "보(2,2)"},
        {"배웠다=배우_PVG+었_EP+다_EF", "배우(2,3)"},
        {"돼=되_PVG+어_ECS", "되(2,4)"},
        {"하여=하_PVG+아_ECS", "하(3,1)"},
        {"이르러=이르_PVG+어_ECS", "이르(3,2)"},
        {"가=가_PVG+아_ECS", "가(3,3)"},
        {"갔다=가_PVG+았_EP+다_EF", "가(3,3)"},
        {"도운=돕_PVG+ㄴ_ETM", "돕(4,1)"},
        {"산=살_PVG+ㄴ_ETM", "살(4,4)"},
        {"삶=살_PVG+ㅁ_ETN", "살(4,5)"},
        {"간편케=간편하_PAA+게_ECX", "간편하(5,1)"},
        {"걸으시고=걷_PVG+으시_EP+고_ECX", "걷(6,1)"},
        {"도우시고=돕_PVG+시_EP+고_ECX", "돕(6,2)"},
        {"사시고=살_PVG+시_EP+고_ECX", "살(6,3)"},
        {"사는=살_PVG+는_ETM", "살(7,1)"},
        {"들으면=듣_PVG+으면_ECS", "듣(7,2)"},
        {"도우면=돕_PVG+으면_ECS", "돕(7,3)"},
        {"가셨다=가_PVG+시_EP+었_EP+다_EF", "시(9,4)"},
        {"여서=이_JP+어서_ECS", "이(11,1)"},
        {"학교다=학교_NCN+이_JP+다_EF", "이(12,0)"},
        {"내게=나_NPP+에게_JCD", "나(13,6)"},
        {"내가=나_NPP+가_JCS", "나(13,1)"},
        {"네가=너_NPP+가_JCS", "너(13,2)"},
        {"제가=저_NPP+가_JCS", "저(13,3)"},
        {"누가=누구_NPP+가_JCS", "누구(13,5)"},
        {"뉘게=누구_NPP+에게_JCD", "누구(13,10)"},
        {"걸로=것_NBN+로_JCD", "것(14,2)"},
        {"건=것_NBN+ㄴ_JX", "것(14,3)"},
        {"거다=것_NBN+이_JP+다_EF", "것(15,2)이(12,0)"},
        {"거세요=것_NBN+이_JP+세요_EF", "것(15,2)이(12,0)"},
        {"마라=말_PX+라_EF", "말(7,1)"},
        {"마=말_PX+아_EF", "말(17,5)"},
        {"마라=말_PX+아라_EF", "말(17,5)"},
        {"거=그것_NPD", "그것(17,1)"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(MarksOf(c.sentence), c.marks) << c.sentence;
}

TEST(Inflection, GivesUpWhereNothingFits)
{
    struct Case { const char* why; const char* sentence; const char* marks; };
    // 하늘 can't be written 나무, yet the eojeol behind it starts afresh and gets its mark. Within
    // 도와나무 the same failure ends the work: the first 돕 keeps (1,7), the second is never reached. 았
    // alone has no stem to melt with.
    constexpr Case kCases[] = {
        {"others have theirs", "도와=돕_PVG+아_ECS 나무=하늘_NCN 도와=돕_PVG+아_ECS", "돕(1,7)돕(1,7)"},
        {"an ending alone", "어=았_EP", ""},
        {"marks before it stay", "도와나무=돕_PVG+아_ECS+하늘_NCN+돕_PVG+아_ECS", "돕(1,7)"},
        {"no morphemes", "도와=", ""},
        {"letters without syllables", "ㅏㄱ=ㅏㄱ_PVG+어_ECS", ""},
        {"the same word again and again", "마라=말_PX+라_EF+라_EF+라_EF", "말(7,1)"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(MarksOf(c.sentence), c.marks) << c.why;
}

}
