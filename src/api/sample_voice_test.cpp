// What the sample voice sounds like, in figures.
#include "synth/test_measures.h"

#include <gtest/gtest.h>
#include <qlv/qlv.h>

#include <array>
#include <cmath>
#include <span>
#include <vector>

using namespace qlv;

namespace {

// "We saw a yellow ship."
constexpr char kLabels[] = R"(
x^x-pau+w=iy@x_x/A:x_0_x/B:x-0-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+0+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|S/I:x=x/J:x+x-x
x^pau-w+iy=s@1_2/A:0_0_x/B:1-0-2@1-1&1-6#0-3$x-x!x-x;x-x|iy/C:1+0+2/D:0_x/E:content+1@1+5&x+x#x+x/F:content_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
pau^w-iy+s=ao@2_1/A:0_0_x/B:1-0-2@1-1&1-6#0-3$x-x!x-x;x-x|iy/C:1+0+2/D:0_x/E:content+1@1+5&x+x#x+x/F:content_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
w^iy-s+ao=ax@1_2/A:1_0_2/B:1-0-2@1-1&2-5#1-2$x-x!x-x;x-x|ao/C:0+0+1/D:content_1/E:content+1@2+4&x+x#x+x/F:det_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
iy^s-ao+ax=y@2_1/A:1_0_2/B:1-0-2@1-1&2-5#1-2$x-x!x-x;x-x|ao/C:0+0+1/D:content_1/E:content+1@2+4&x+x#x+x/F:det_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
s^ao-ax+y=eh@1_1/A:1_0_2/B:0-0-1@1-1&3-4#2-2$x-x!x-x;x-x|ax/C:1+0+2/D:content_1/E:det+1@3+3&x+x#x+x/F:content_2/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
ao^ax-y+eh=l@1_2/A:0_0_1/B:1-0-2@1-2&4-3#2-1$x-x!x-x;x-x|eh/C:0+0+2/D:det_1/E:content+2@4+2&x+x#x+x/F:content_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
ax^y-eh+l=ow@2_1/A:0_0_1/B:1-0-2@1-2&4-3#2-1$x-x!x-x;x-x|eh/C:0+0+2/D:det_1/E:content+2@4+2&x+x#x+x/F:content_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
y^eh-l+ow=sh@1_2/A:1_0_2/B:0-0-2@2-1&5-2#3-1$x-x!x-x;x-x|ow/C:1+0+3/D:det_1/E:content+2@4+2&x+x#x+x/F:content_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
eh^l-ow+sh=ih@2_1/A:1_0_2/B:0-0-2@2-1&5-2#3-1$x-x!x-x;x-x|ow/C:1+0+3/D:det_1/E:content+2@4+2&x+x#x+x/F:content_1/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
l^ow-sh+ih=p@1_3/A:0_0_2/B:1-0-3@1-1&6-1#3-0$x-x!x-x;x-x|ih/C:0+0+x/D:content_2/E:content+1@5+1&x+x#x+x/F:0_x/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
ow^sh-ih+p=pau@2_2/A:0_0_2/B:1-0-3@1-1&6-1#3-0$x-x!x-x;x-x|ih/C:0+0+x/D:content_2/E:content+1@5+1&x+x#x+x/F:0_x/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
sh^ih-p+pau=x@3_1/A:0_0_2/B:1-0-3@1-1&6-1#3-0$x-x!x-x;x-x|ih/C:0+0+x/D:content_2/E:content+1@5+1&x+x#x+x/F:0_x/G:x_x/H:6=5@1=1|S/I:x=x/J:6+5-1
ih^p-pau+x=x@x_x/A:x_0_x/B:x-0-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+0+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|S/I:x=x/J:x+x-x
)";

// Of a text, or of labels with QLVSynthesizeLabel.
std::vector<std::int16_t> Speak(const char* text, std::uint32_t (*synthesize)(std::int16_t*) = QLVSynthesize)
{
    std::vector<std::int16_t> speech;
    EXPECT_EQ(QLVSetVoice(0, QLV_VOICES, '/', "en", "US", "f", 0), 0u);
    EXPECT_EQ(QLVInitialize(), 0u);
    EXPECT_EQ(QLVInputText(text), 0u);
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    for (std::uint32_t result; (result = synthesize(block.data())) <= QLV_CHUNK_END && result != QLV_TEXT_DONE;)
        if (result == QLV_OK)
            speech.insert(speech.end(), block.begin(), block.end());
    QLVFinalize();
    return speech;
}

}

// The figures are the engine's own. Those of hts_engine, with the voice that this one is
// made from, differ from them by 2 dB on average at the same gain. Noise has a fixed seed,
// so only rounding differs between machines: it may move a pulse by a sample, which
// changes a band by up to 1 dB.
TEST(SampleVoice, SoundsAsItDid)
{
    struct Part
    {
        double level;     // in dB
        int period;       // of the pitch, in samples; 0 where there is none
        double bands[4];  // in dB
    };
    constexpr Part kParts[] = {
        {69.3, 75, {61.5, 34.9, 20.1, 15.4}},
        {69.8, 74, {62.5, 27.5, 38.1, 33.9}},
        {63.2, 0, {28.1, 27.2, 34.0, 55.7}},
        {73.3, 77, {65.0, 57.0, 36.1, 34.8}},
        {72.9, 79, {64.9, 57.2, 36.2, 34.7}},
        {69.4, 84, {62.0, 36.2, 35.5, 31.6}},
        {68.2, 88, {60.6, 42.9, 38.1, 32.4}},
        {69.3, 87, {61.7, 43.8, 31.5, 30.2}},
        {65.1, 91, {57.3, 29.9, 41.0, 45.6}},
        {64.5, 101, {56.3, 32.8, 44.6, 45.8}},
        {64.9, 107, {57.4, 41.8, 39.8, 30.0}},
        {34.0, 0, {22.7, -4.5, -2.9, 0.2}},
    };
    constexpr double kEdges[] = {0, 1000, 2000, 4000, 8000};
    constexpr std::size_t kSamples = 1600;

    const std::vector<std::int16_t> speech = Speak(kLabels, QLVSynthesizeLabel);
    ASSERT_EQ(speech.size(), std::size(kParts) * kSamples);
    for (std::size_t i = 0; i < std::size(kParts); ++i)
    {
        const std::span<const std::int16_t> part = std::span(speech).subspan(i * kSamples, kSamples);
        EXPECT_NEAR(20 * std::log10(synth::Rms(part)), kParts[i].level, 0.5) << i;
        if (kParts[i].period != 0)
        {
            EXPECT_NEAR(synth::PitchPeriod(part), kParts[i].period, 1) << i;
        }
        for (std::size_t band = 0; band < std::size(kParts[i].bands); ++band)
            EXPECT_NEAR(synth::Band(part, kEdges[band], kEdges[band + 1]), kParts[i].bands[band], 1.5) << i << ", " << band;
    }
}

TEST(SampleVoice, PausesLongerBetweenParagraphs)
{
    constexpr double kRate = 16000;
    const double sentences = static_cast<double>(Speak("Yes. No.").size());
    for (const char* const text : {"Yes.\n\nNo.", "Yes.\r\n\r\nNo.", "<speak><p>Yes.</p><p>No.</p></speak>"})
        EXPECT_NEAR((static_cast<double>(Speak(text).size()) - sentences) / kRate, 0.3, 0.02) << text;
}
