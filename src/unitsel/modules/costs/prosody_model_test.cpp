/*
 * Checks the labels, the predictions and how the model takes broken files, all on one small
 * sentence of two words. The trees and leaves are written by hand below, so that each expected
 * number can be traced to its leaf. Predictions are asked of a whole voice, with the model files
 * packed into it or lying beside it.
 */
#include "unitsel/modules/costs/prosody_model.h"

#include "datakit/byte_writer.h"
#include "datakit/hostile.h"
#include "unitsel/modules/inventory/packed_voice.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"

#include <gtest/gtest.h>

#include <fstream>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

// The place in the array is the phone's id, which TwoWords uses. Only "a" is a vowel, so it alone
// can give a syllable its vowel.
const TPhoneInfo kPhones[] = {{.silence = true}, {}, {.vowel = true}, {}};  // "_" 0, "k" 1, "a" 2, "t" 3

// Two words in two phrases, "ka," and "ta?".
std::vector<TProsodyData> TwoWords()
{
    const auto pause = [] { return TProsodyData{.phone = 0, .name = "_", .silence = true, .sentenceType = "question"}; };
    const auto first = [](std::uint16_t id, const char* name, const char* pos) {
        return TProsodyData{.phone = id, .name = name, .pos = pos, .wordStart = true, .syllableStart = true, .sentenceType = "question"};
    };
    const auto last = [](const char* name, const char* pos) {
        return TProsodyData{.phone = 2, .name = name, .pos = pos, .wordEnd = true, .syllableEnd = true, .sentenceType = "question"};
    };
    // By index: pauses at 0, 3 and 6, "k" 1 and "a" 2 in the first word, "t" 4 and "a" 5 in the
    // second.
    return {pause(), first(1, "k", "N"), last("a", "N"), pause(), first(3, "t", "V"), last("a", "V"), pause()};
}

// First the number of leaves of each tree, then the numbers of all leaves in a row.
datakit::Bytes Leaves(std::initializer_list<std::uint32_t> counts, const std::vector<float>& values)
{
    datakit::CByteWriter out;
    for (const std::uint32_t count : counts)
        out.U32(count);
    for (const float value : values)
        out.F32(value);
    return out.Take();
}

// "a" lasts 20 frames, all else 5. The F0 of each state is its number.
const char kDurationTree[] = "QS C-a { \"*-a+*\", \"*-e?+*\" }\nQS L-k\t{\"*^k-*\"}\n\n{*}[2]\n{\n   0 L-k -1 \"dur_s2_2\"\n  -1 C-a \"dur_s2_1\" \"dur_s2_2\"\n}\n";
// The first leaf adds up to 5 for means and variances alike; the second has 2 + 3 + 10 + 3 + 2 =
// 20 and 5 times 4 = 20. The "a" after "t" answers no to L-k and yes to C-a, which leads to the
// second.
const datakit::Bytes kDurations = Leaves({2}, {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2, 3, 10, 3, 2, 4, 4, 4, 4, 4});
// State 4 has two trees. The first is only for a phone "x" and its leaf says 9, so a 4 in the
// results shows that the labels of a tree are respected.
const char kF0Tree[] = "{*}[2]\n \"lf0_s2_1\"\n{*}[3]\n \"lf0_s3_1\"\n{(*-x+*)}[4]\n\"lf0_s4_1\"\n{*}[4]\n \"lf0_s4_1\"\n{*}[6]\n \"lf0_s6_1\"\n";
const datakit::Bytes kF0s = Leaves({1, 1, 1, 1, 1}, {2, 0, 0, .2f, 0, 0, 1, 3, 0, 0, .3f, 0, 0, 1, 9, 0, 0, 9, 0, 0, 1, 4, 0, 0, .4f, 0, 0, 1, 6, 0, 0, .6f, 0, 0, 1});

}

TEST(ProsodyModel, LabelsPhones)
{
    std::vector<TProsodyData> phones = TwoWords();
    THTSProsodyModel::generate_full_labels(phones, kPhones);
    // A pause knows its neighbours, and everything else is "x".
    EXPECT_EQ(phones[0].full, "x^x-pau+k=a@x_x/A:x_x/B:x-x-x@x-x|x/C:x+x/D:x/E:x+x@x+x/F:x/H:x/T:x");
    // The next word's "V" is seen across the pause. Two pauses are still to come, so this word
    // isn't the one asked about and T is 0.
    EXPECT_EQ(phones[2].full, "pau^k-a+pau=t@2_1/A:0_0/B:0-0-2@1-1|a/C:0+0/D:x/E:N+1@1+1/F:V/H:2/T:0");
    EXPECT_EQ(phones[5].full, "pau^t-a+pau=x@2_1/A:0_0/B:0-0-2@1-1|a/C:0+0/D:N/E:V+1@1+1/F:x/H:1/T:1");

    // Names lose their marks, and tell the stress by them.
    struct Case { const char* name; const char* phone; int stress; };
    // Each name stands alone as a word of one syllable. Its id is that of a vowel, so the stress
    // shows behind "/B:", except for "w", which never counts as a vowel.
    for (const Case& c : {Case{"a1", "a", 1}, {"'e", "e", 1}, {"ax%", "ax", 0}, {"a.2|x", "a", 0}, {nullptr, "_", 0}, {"w2", "w", 0}, {"3", "3", 0}})
    {
        TProsodyData phone = {.phone = 2, .name = c.name, .wordStart = true, .wordEnd = true, .syllableStart = true, .syllableEnd = true};
        THTSProsodyModel::generate_full_labels({&phone, 1}, kPhones);
        // The text compared ends before the syllable's vowel, since "w" has none.
        EXPECT_NE(phone.full.find("x^x-" + std::string(c.phone) + "+x=x@1_1/A:0_0/B:" + std::to_string(c.stress) + "-0-1@1-1"), std::string::npos) << phone.full;
    }
    // An id far beyond the table must not be looked up in it; no label is compared.
    TProsodyData unknown = {.phone = 999, .name = "q"};
    THTSProsodyModel::generate_full_labels({&unknown, 1}, kPhones);
}

TEST(ProsodyModel, PredictsFromTheVoicesFiles)
{
    const auto predict = [](const std::vector<std::pair<std::string, datakit::Bytes>>& within, Files beside) {
        beside["data/voices/v.vbk"] = TestVoice({.name = "v", .phones = {{"_", datakit::kPhoneSilence}, {"k"}, {"a", datakit::kPhoneVowel}, {"t"}}, .files = within});
        // Declared before the voice, so the files go away after it.
        const TestRoot root(beside);
        TPackBinDiphoneDB voice("v");
        std::vector<TProsodyData> phones = TwoWords();
        voice.predictProsody(phones);
        const TProsodyData& a = phones[5];
        // The duration of "t" comes first, to show that the two phones reach different leaves; the
        // rest is about the last "a".
        return std::vector{phones[4].durationMean, a.durationMean, a.durationVari, a.lf0StartMean, a.lf0MidMean, a.lf0MidVari, a.lf0EndMean, a.lf0EndVari};
    };
    const std::vector<float> all = {5, 20, 20, 2, 4, .4f, 6, .6f}, none(8), durations = {5, 20, 20, 0, 0, 0, 0, 0};
    const auto text = [](const datakit::Bytes& bytes) { return std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size()); };
    const Files beside = {{"data/voices/v.vbk.dur.pdf", text(kDurations)}, {"data/voices/v.vbk.tree-dur.inf", kDurationTree},
                          {"data/voices/v.vbk.lf0.pdf", text(kF0s)}, {"data/voices/v.vbk.tree-lf0.inf", kF0Tree}};
    const std::pair<std::string, datakit::Bytes> durPdf = {"dur-pdf", kDurations}, durTree = {"dur-tree", ToBytes(kDurationTree)},
                                                 f0Pdf = {"lf0-pdf", kF0s}, f0Tree = {"lf0-tree", ToBytes(kF0Tree)};
    EXPECT_EQ(predict({durPdf, durTree, f0Pdf, f0Tree}, {}), all);
    // A whole pair for durations in the voice is enough to keep the files beside it out, even for
    // pitch, which lacks its tree and stays 0.
    EXPECT_EQ(predict({durPdf, durTree, f0Pdf}, beside), durations);
    // Pitch without durations predicts nothing.
    EXPECT_EQ(predict({f0Pdf, f0Tree}, {}), none);
    // Here neither pair is whole within the voice, and with the files beside it every value is
    // there.
    EXPECT_EQ(predict({durPdf, f0Tree}, beside), all);
    EXPECT_EQ(predict({}, {}), none);
}

// Nothing is compared: loading and predicting just have to come to an end on whatever they are
// given.
TEST(ProsodyModel, DamagedFilesAreHarmless)
{
    std::vector<TProsodyData> phones = TwoWords();
    const auto use = [&phones](const THTSProsodyModel::Files& files) {
        THTSProsodyModel model;
        model.loadModelData(files);
        model.predict(phones, kPhones);
    };
    datakit::AttackLoader(ToBytes(kDurationTree), [&](std::span<const std::byte> tree) {
        use({kDurations, {reinterpret_cast<const char*>(tree.data()), tree.size()}, kF0s, kF0Tree});
    });
    datakit::AttackLoader(kF0s, [&](std::span<const std::byte> leaves) { use({kDurations, kDurationTree, leaves, kF0Tree}); });
    // Both answers of node 0 lead back to node 0, so a lookup in such a tree would never reach a
    // leaf.
    use({Leaves({0}, {}), "QS q {\"*\"}\n{*}[2]\n{\n 0 q 0 0\n}\n", kF0s, kF0Tree});  // a circle without leaves
}
