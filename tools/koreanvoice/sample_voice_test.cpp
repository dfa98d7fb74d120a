// The sample voices of recorded units as the build made them, heard through the library. The
// speaker of x01 is the statistical voice, to whose own reading it is compared.
#include "synth/fft.h"
#include "synth/test_measures.h"

#include <gtest/gtest.h>
#include <qlv/qlv.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>
#include <vector>

using namespace qlv;

namespace {

using Samples = std::vector<std::int16_t>;

// Starts and ends the engine for each text, so that nothing carries over from one voice to the
// next. The voice is set before QLVInitialize.
Samples Speak(const char* letter, std::uint32_t number, const char* text)
{
    EXPECT_EQ(QLVSetVoice(0, QLV_VOICES, '/', "ko", "KR", letter, number), QLV_OK);
    EXPECT_EQ(QLVInitialize(), QLV_OK);
    Samples speech;
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    QLVInputText(text);
    // Only blocks that come with QLV_OK hold speech to keep. Other results up to QLV_CHUNK_END let
    // the loop go on, and anything above ends it like the end of the text.
    for (std::uint32_t result; (result = QLVSynthesize(block.data())) <= QLV_CHUNK_END && result != QLV_TEXT_DONE;)
        if (result == QLV_OK)
            speech.insert(speech.end(), block.begin(), block.end());
    QLVFinalize();
    return speech;
}

// Levels in dB of bands of equal width to the ear, every 10 ms.
constexpr std::size_t kStep = 160, kWindow = 512, kBands = 18;
using Levels = std::array<double, kBands>;

// Power spectra of windows of 512 samples, 32 ms at 16 kHz, with 257 bins 31.25 Hz apart. Speech
// shorter than one window gives no frames.
std::vector<std::array<double, kWindow / 2 + 1>> PowersOf(const Samples& speech)
{
    const synth::CRealFft<synth::FloatNumbers> fft(kWindow);
    std::vector<std::array<double, kWindow / 2 + 1>> frames;
    for (std::size_t start = 0; start + kWindow <= speech.size(); start += kStep)
    {
        std::array<float, kWindow> signal;
        std::array<float, kWindow / 2 + 1> re, im;
        // A Hann window fades both ends, so that cutting out the frame doesn't itself spread power
        // to the high bins.
        for (std::size_t i = 0; i < kWindow; ++i)
            signal[i] = static_cast<float>(speech[start + i] * (0.5 - 0.5 * std::cos(2 * 3.14159265 * static_cast<double>(i) / kWindow)));
        fft.Forward(signal.data(), re.data(), im.data());
        auto& frame = frames.emplace_back();
        for (std::size_t k = 0; k < frame.size(); ++k)
            frame[k] = double{re[k]} * re[k] + double{im[k]} * im[k];
    }
    return frames;
}

std::vector<Levels> LevelsOf(const Samples& speech)
{
    // From mel to the bin of the spectrum: 100 mel are about 65 Hz, thus bin 2.
    const auto binOf = [](double mel) { return static_cast<std::size_t>(700 * (std::exp(mel / 1127) - 1) * kWindow / 16000); };
    std::vector<Levels> levels;
    for (const auto& powers : PowersOf(speech))
    {
        Levels frame;
        for (std::size_t band = 0; band < kBands; ++band)
        {
            // The first band spans 100 to 250 mel, which are bins 2 to 5. The last one ends at
            // 2,800 mel, near 7,700 Hz and bin 246, still inside the spectrum.
            const std::size_t first = binOf(150.0 * static_cast<double>(band) + 100), end = binOf(150.0 * static_cast<double>(band) + 250);
            // This sets a floor of 50 dB, so that differences between near silences don't count.
            double power = 1e5;  // fainter sounds are all alike
            for (std::size_t k = first; k <= end; ++k)
                power += powers[k];
            frame[band] = 10 * std::log10(power);
        }
        levels.push_back(frame);
    }
    return levels;
}

// The mean difference in dB, with the times of one fitted to the other.
double DifferenceOf(const Samples& a, const Samples& b)
{
    const std::vector<Levels> left = LevelsOf(a), right = LevelsOf(b);
    const auto distance = [](const Levels& x, const Levels& y) {
        double sum = 0;
        for (std::size_t i = 0; i < kBands; ++i)
            sum += (x[i] - y[i]) * (x[i] - y[i]);
        return std::sqrt(sum / kBands);
    };
    // A quarter of the maximum, so that adding a distance can't overflow.
    constexpr double kFar = std::numeric_limits<double>::max() / 4;
    // Dynamic time warping with a single row: row[j] is the least sum for the frames of `left` so
    // far against the first j of `right`. Only the start costs nothing, so both must begin
    // together.
    std::vector<double> row(right.size() + 1, kFar);
    row[0] = 0;
    for (const Levels& frame : left)
    {
        double diagonal = row[0];
        row[0] = kFar;
        for (std::size_t j = 1; j <= right.size(); ++j)
        {
            // At this point row[j] still belongs to the frame before and row[j - 1] to this one.
            // `diagonal` saves the old row[j - 1], which has already been overwritten.
            const double best = std::min({diagonal, row[j], row[j - 1]});
            diagonal = row[j];
            row[j] = best + distance(frame, right[j - 1]);
        }
    }
    // Divided by the longer of the two, so that long sentences don't seem more different.
    return row.back() / static_cast<double>(std::max(left.size(), right.size()));
}

constexpr const char* kSentences[] = {
    "오늘은 날씨가 좋아서 친구와 함께 공원에서 산책했습니다.",
    "나는 아침마다 우유 한 잔을 마신다.",
    "바람이 불고 나뭇잎이 떨어지는 가을입니다.",
};

}

TEST(KoreanSampleVoices, SoundLikeTheirSpeaker)
{
    std::vector<Samples> own, speakers;
    for (const char* sentence : kSentences)
    {
        own.push_back(Speak("x", 1, sentence));
        speakers.push_back(Speak("f", 0, sentence));
    }
    for (std::size_t i = 0; i < own.size(); ++i)
        for (std::size_t j = 0; j < own.size(); ++j)
            if (i != j)
            {
                // A sentence must be at least 15% nearer to the speaker's reading of the same
                // words than to the speaker's other sentences. This shows that the sounds are the
                // right ones, not just the voice.
                EXPECT_LT(DifferenceOf(own[i], speakers[i]), 0.85 * DifferenceOf(own[i], speakers[j])) << kSentences[i];
            }
}

// The codec sends nothing above 7 kHz: what is heard there comes from seams.
TEST(KoreanSampleVoices, HaveNoClicksAtTheirSeams)
{
    for (const char* letter : {"x", "y"})
        for (const char* sentence : kSentences)
        {
            double loudest = 0, mean = 0;
            const auto frames = PowersOf(Speak(letter, 1, sentence));
            for (const auto& powers : frames)
            {
                // From bin 230 up, just below 7,200 Hz. The loudest frame is taken, since a click
                // is short and would vanish in a mean.
                loudest = std::max(loudest, std::accumulate(powers.begin() + 7200 * kWindow / 16000, powers.end(), 0.0));
                mean += std::accumulate(powers.begin(), powers.end(), 0.0) / static_cast<double>(frames.size());
            }
            // At -40 dB the loudest frame has a ten-thousandth of the mean power up there. Silence
            // fails as well, because 0 / 0 compares as false.
            EXPECT_LT(10 * std::log10(loudest / mean), -40) << letter << ": " << sentence;
        }
}

TEST(KoreanSampleVoices, AreAWomanAndAMan)
{
    const auto pitchOf = [](const char* letter) {
        const Samples speech = Speak(letter, 1, "아아아아아");
        // Measures 100 ms from a third of the way in, where the vowel is held. The period is in
        // samples: 89 of them make about 180 Hz.
        return 16000 / synth::PitchPeriod(std::span(speech).subspan(speech.size() / 3, 1600));
    };
    // The ranges, 150 to 210 Hz and 95 to 145 Hz, don't overlap, so swapped voices would fail.
    EXPECT_NEAR(pitchOf("x"), 180, 30);
    EXPECT_NEAR(pitchOf("y"), 120, 25);
}
