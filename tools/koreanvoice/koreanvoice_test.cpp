/*
 * Checks the labels made from phones and the choice of sentences to read, on small inputs written
 * out by hand. PlanPhones turns a string into a planned sentence with one record for each
 * character but the blanks, whose units MakeLabels then takes by index.
 */
#include "korean/synth/selection/unit_stream.h"
#include "koreanvoice/phrase_labels.h"
#include "koreanvoice/reading_text.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::koreanvoice;

namespace {

// A blank begins a new word.
PlannedSentence PlanPhones(std::string_view phones)
{
    // The last character becomes the class of the sentence, so a string ending in '?' is a
    // question.
    PlannedSentence sentence;
    bool startsWord = false;
    for (const char phone : phones)
    {
        if (phone == ' ')
        {
            startsWord = true;
            continue;
        }
        korean::PhonemeProsody& record = sentence.records.emplace_back();
        record.phone = phone;
        record.duration = 100;
        record.wordPos = startsWord;
        startsWord = false;
    }
    sentence.sentenceClass = phones.back();
    sentence.units = korean::BuildUnitStreamFromPro(sentence.records, {});
    return sentence;
}

}

TEST(PhraseLabels, SpeakPhonesByTheirNeighbours)
{
    using Labels = std::vector<std::string>;
    // Units 1 to 5 are the phones between '$' and '?', which with both silences makes seven
    // labels. The first 'g' is "k" after silence, the second "g" after a vowel.
    EXPECT_EQ(MakeLabels(PlanPhones("$ga gaK?"), 1, 6), (Labels{
        "x^x-#e+k=aa/S:x@x_x/U:x_x/E:x",
        "x^#e-k+aa=g/S:1@1_1/U:2_3/E:Q",
        "#e^k-aa+g=aa/S:1@1_1/U:2_3/E:Q",
        "k^aa-g+aa=kq/S:1@1_1/U:2_3/E:Q",
        "aa^g-aa+kq=#e/S:1@1_1/U:2_3/E:Q",
        "g^aa-kq+#e=x/S:1@1_1/U:2_3/E:Q",
        "aa^kq-#e+x=x/S:x@x_x/U:x_x/E:x",
    }));

    // A phrase in the middle ends at a pause, though it is spoken alone.
    const PlannedSentence sentence = PlanPhones("$a;naro;i?");
    const Labels middle = MakeLabels(sentence, 3, 7);
    EXPECT_EQ(middle[1], "x^#s-n+aa=r/S:1@2_2/U:2_3/E:C");
    EXPECT_EQ(middle[4], "aa^r-ow+#s=x/S:2@1_2/U:2_3/E:C");
    EXPECT_EQ(middle[5], "r^ow-#e+x=x/S:x@x_x/U:x_x/E:x");
}

TEST(ReadingText, TakesEverydaySentencesThenNewSounds)
{
    constexpr char kText[] =
        "제목만 있는 줄\t1\n"
        "나는 오늘 학교에 갔다.\t1\n"
        "나는 오늘 학교에 갔다가 나는 오늘 학교에 갔다.\t1\n"
        "Use the menu 파일을 열어 보세요 with Python.\t1\n"
        "짧다.\t40\n"
        "밥을 먹고 나서 잠을 잤어요.\t40\n"
        "창문을 닫고 불을 꺼 주세요.\t1\n";
    // The weight of 40 puts one sentence first. The long one with the repeated words brings little
    // new for its length and is left out.
    EXPECT_EQ(ChooseSentences(kText, 3), (std::vector<std::string>{
        "밥을 먹고 나서 잠을 잤어요.", "나는 오늘 학교에 갔다.", "창문을 닫고 불을 꺼 주세요."}));
    // The limit isn't reached, so this counts the lines that pass as sentences.
    EXPECT_EQ(ChooseSentences(kText, 100).size(), 4u);
}
