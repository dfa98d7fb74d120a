/*
 * Checks the tools that build voices from recordings, with input made up in memory so that the
 * right results can be worked out by hand. The tests follow the way of a voice: sentences are
 * chosen to be read, units are cut from whole phrases or made from recorded pairs, and trees learn
 * durations and pitch. What the tools write is read back as the engine would do it, from the bytes
 * of the sound store, the prosody type or the engine's own prosody model. Record makes the even
 * recordings that the tests of pairs share.
 */
#include "unitkit/joined_diphones.h"
#include "unitkit/prosody_trees.h"
#include "unitkit/sentences.h"
#include "unitkit/spoken_units.h"
#include "unitsel/modules/costs/prosody_model.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <set>

using namespace qlv;
using namespace qlv::unitkit;

// A phone for each letter. What is read has far more pairs than the same words by chance.
TEST(UnitKit, SentencesHoldManyPairs)
{
    // All 676 words of two letters, so that there are many more pairs than 30 sentences can hold.
    std::vector<std::string> words;
    for (char a = 'a'; a <= 'z'; ++a)
        for (char b = 'a'; b <= 'z'; ++b)
            words.push_back({a, b});
    std::size_t asked = 0;
    // Blanks and punctuation count as phones here, so pairs across words are included.
    const auto pairsIn = [&](const std::string& text, std::set<std::string>& pairs) {
        for (std::size_t i = 1; i < text.size(); ++i)
            pairs.insert(text.substr(i - 1, 2));
    };
    std::set<std::string> chosen, first;
    const auto sentences = MakeSentences(words, 30, [&](const std::string& text) {
        // Every twelfth text that MakeSentences asks about, beginning with the first, is noted
        // regardless of what becomes of it. These texts stand for sentences taken by chance.
        if (asked++ % 12 == 0)
            pairsIn(text, first);
        std::vector<std::string> phones;
        for (const char c : text)
            phones.emplace_back(1, c);
        return phones;
    });
    ASSERT_EQ(sentences.size(), 30u);
    for (const std::string& sentence : sentences)
        pairsIn(sentence, chosen);
    // The chosen sentences must hold over 10 percent more different pairs: with 400 by chance, at
    // least 441.
    EXPECT_GT(chosen.size(), first.size() * 11 / 10);
}

TEST(UnitKit, UnitsShareTheirEdges)
{
    // 100 ms each of "_ a t a _", at 125 Hz where it is voiced.
    const ReadPhrase phrase = {.phones = {{"_", "", true, true}, {"a", "", true, false}, {"t", "", false, true}, {"a", "", true, true}, {"_", "", true, true}},
                               .end = unitsel::PAUSE_question};
    recording::Recording recording;
    for (std::size_t i = 0; i < phrase.phones.size(); ++i)
    {
        // Ends are counted in frames of 5 ms, so 20 frames are 100 ms. resize fills only the
        // frames it adds, and so each phone keeps its own pitch.
        recording.ends.push_back(20 * (i + 1));
        recording.frames.resize(20 * (i + 1), {.pitch = phrase.phones[i].name == "a" ? 125.0f : 0});
    }
    // A cosine with a period of 128 samples, which is 16000 / 125, has one clear peak in each
    // pitch period for the marks to find.
    for (std::size_t i = 0; i < 8000; ++i)
        recording.samples.push_back(static_cast<std::int16_t>(10000 * std::cos(2 * 3.14159265 * static_cast<double>(i) / 128)));

    VoiceSource source;
    source.phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVowel | datakit::kPhoneVoiced}, {"t"}};
    CUnitCutter cutter(source);
    cutter.Add(phrase, recording);
    // The source doesn't know "x", so this must add neither units nor sound between the two good
    // phrases.
    cutter.Add({.phones = {{"_", "", true, true}, {"x", "", true, true}}, .end = unitsel::PAUSE_comma}, recording);
    cutter.Add(phrase, recording);
    const datakit::UnitVoice voice = cutter.Finish();
    // Five phones make four units, and two phrases are cut.
    ASSERT_EQ(voice.units.size(), 8u) << "a phrase with an unknown phone is left out";
    // The first phrase has the numbers 0 to 3 and the second starts at 5. The gap keeps the engine
    // from taking units 3 and 4 for neighbours in speech.
    EXPECT_NE(voice.units[3].number + 1, voice.units[4].number) << "another recording";
    for (std::size_t i = 0; i < 4; ++i)
    {
        const datakit::Unit& unit = voice.units[i];
        EXPECT_EQ(unit.marks[1], unit.start);
        EXPECT_EQ(unit.marks.back(), unit.end);
        // The first unit has none before it, and its left half is a pause, cut 100 ms before the
        // speech instead of in the middle.
        if (i == 0)
            continue;
        const datakit::Unit& before = voice.units[i - 1];
        EXPECT_EQ(unit.start, before.end);
        // The mark before a unit's start is also the last but one of the unit before, so both
        // agree on the period at the cut.
        EXPECT_EQ(unit.marks[0], *(before.marks.end() - 2));
        EXPECT_EQ(unit.number, before.number + 1);
        // Units 1 and 3 start in the middle of an "a", which has id 1, and unit 2 in the voiceless
        // "t".
        EXPECT_EQ(unit.f0Start, unit.left == 1 ? 125 : 0);
        EXPECT_NEAR(unit.leftDuration, 50, 10);
    }
    const std::vector<std::uint32_t>& marks = voice.units[1].marks;
    // These marks are both inside the first "a"; the period must be exactly that of the cosine.
    EXPECT_EQ(marks[3] - marks[2], 128u) << "one for each period";
    unitsel::TProsodicInfo last;
    // Units keep their prosody as bytes, so they are copied into the engine's type to be read.
    std::memcpy(static_cast<void*>(&last), voice.units[3].prosody.data(), sizeof last);
    EXPECT_EQ(last[unitsel::TProsodicInfo::kNextPauseType], unitsel::PAUSE_question);
    EXPECT_EQ(last[unitsel::TProsodicInfo::kQuestionScore], 255u);
    // The voice is given a name in a copy before it is written, since the one from the cutter is
    // constant here.
    EXPECT_NO_THROW(datakit::WriteUnitVoice([&] { auto named = voice; named.name = "v"; return named; }()));
}

// 20 periods of 100 samples.
static DiphoneRecording Record(const char* name, std::int16_t loudness)
{
    // There are 21 marks, from 0 to 2000, with a spectrum for each. `middle` is the index of a
    // mark, so the phones meet at sample 1000. The last mark lies one behind the last sample.
    DiphoneRecording recording{.name = name, .samples = std::vector<std::int16_t>(2000, loudness), .marks = {}, .spectra = std::vector<Spectrum>(21), .middle = 10};
    for (std::uint32_t i = 0; i <= 20; ++i)
        recording.marks.push_back(100 * i);
    return recording;
}

// A recorded pair comes in all lengths of both halves, but a pause is never cut.
TEST(UnitKit, RecordedPairsComeInSeveralLengths)
{
    VoiceSource source;
    // With halves made of whole periods, 0.49 leads to the same length as 0.5 and must not give a
    // second copy of the same unit.
    source.lengths = {1, 0.5, 0.49};  // too fine a difference for periods of 100 samples
    source.phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVowel | datakit::kPhoneVoiced}, {"t"}};
    // "pau" is another name for the pause. "x" is unknown, so its recording gives no unit.
    const datakit::UnitVoice voice = MakeDiphoneVoice(source, {Record("a-t", 0), Record("pau-a", 0), Record("x-a", 0)});
    std::string found;
    for (const datakit::Unit& unit : voice.units)
    {
        found += voice.phones[unit.left].name + std::to_string(unit.middle - unit.start) + voice.phones[unit.right].name + std::to_string(unit.end - unit.middle) + ' ';
        EXPECT_EQ(unit.marks[1], unit.start);
        EXPECT_EQ(unit.marks.back(), unit.end);
    }
    // The left half has 900 samples, not 1000, as a unit starts at the second mark. Half of it
    // comes to five periods or 500. Two lengths on both sides make four units of "a-t", but the
    // pause keeps its full length, which leaves two of "_-a".
    EXPECT_EQ(found, "a900t1000 a900t500 a500t1000 a500t500 _900a1000 _900a500 ");
}

// A pulse at each mark stays at its mark, wherever that goes.
TEST(UnitKit, RecordedPairsComeInSeveralPitches)
{
    DiphoneRecording recording = Record("a-t", 0);
    // The mark at 2000 has no sample of its own, so a pulse there would be written outside the
    // recording.
    recording.marks.pop_back();  // a pulse has room on both sides
    for (const std::uint32_t mark : recording.marks)
        recording.samples[mark] = 10000;
    VoiceSource source;
    source.pitches = {0.8, 1.25};
    source.phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVowel | datakit::kPhoneVoiced}, {"t"}};
    const datakit::UnitVoice voice = MakeDiphoneVoice(source, {recording});
    // The recording as it is, and one unit for each of the two pitches.
    ASSERT_EQ(voice.units.size(), 3u);
    // Periods of 100 samples are 160 Hz. 0.8 times that is 128 Hz with 125 samples, and 1.25 times
    // is 200 Hz with 80.
    for (const auto& [unit, hertz, period] : {std::tuple{0, 160, 100u}, {1, 128, 125u}, {2, 200, 80u}})
    {
        const datakit::Unit& found = voice.units[static_cast<std::size_t>(unit)];
        EXPECT_EQ(found.f0Start, hertz);
        // 900 samples are 56 ms. The length may be off by about one period, since the half is
        // still made of whole ones.
        EXPECT_NEAR(found.leftDuration, 56, 8) << "as long as before";
        for (std::size_t i = 1; i + 1 < found.marks.size(); ++i)
        {
            // Marks up to the middle belong to the "a" and follow the new pitch; behind it, the
            // "t" keeps its 100 samples.
            EXPECT_EQ(found.marks[i] - found.marks[i - 1], found.marks[i] <= found.middle ? period : 100) << "only what is voiced changes";
            std::int16_t sample = 0;
            // A sample has two bytes in the store, so its place is doubled. The pulse may lose a
            // little of its 10000, but it must not move away from the mark.
            std::memcpy(&sample, &voice.stores[0].bytes[2 * found.marks[i]], sizeof sample);
            EXPECT_GT(sample, 9000) << hertz << " Hz, mark " << i;
        }
    }
}

// Only what is voiced: a burst may be loud.
TEST(UnitKit, LoudRecordingsFitTheOthersAtTheirEnds)
{
    VoiceSource source;
    source.phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVowel | datakit::kPhoneVoiced}, {"t"}};
    // Three recordings of the same pair agree on 1000, and the fourth is eight times as loud. Each
    // has 2000 samples, so the fourth fills 6000 to 7999 in the store.
    const datakit::UnitVoice voice = MakeDiphoneVoice(source, {Record("a-t", 1000), Record("a-t", 1000), Record("a-t", 1000), Record("a_-_t", 8000)});
    const auto sampleAt = [&voice](std::size_t place) {
        std::int16_t sample = 0;
        std::memcpy(&sample, &voice.stores[0].bytes[2 * place], sizeof sample);
        return sample;
    };
    EXPECT_EQ(sampleAt(0), 1000);
    // The loud recording must come down at its start, in the voiced "a", but stay as it was at its
    // end, in the "t".
    EXPECT_LT(sampleAt(6000), 3000);
    EXPECT_GT(sampleAt(7999), 7900);
}

// The last "a" of a phrase is long and low. The engine hears that from the trees.
TEST(UnitKit, ModelsTellWhatTheyLearnt)
{
    const std::vector<datakit::UnitPhone> phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVowel}, {"t"}};
    const ReadPhrase phrase = {.phones = {{"_", "", true, true}, {"t", "", true, false}, {"a", "", false, true}, {"t", "", true, false}, {"a", "", false, true}, {"_", "", true, true}}};
    recording::Recording recording;
    // Frames and pitch of each phone. Both "a" follow a "t", so only their place in the phrase can
    // tell the trees why one has 10 frames at 200 Hz and the other 24 at 100 Hz.
    for (const auto& [frames, pitch] : {std::pair{20, 0.0f}, {6, 0.0f}, {10, 200.0f}, {6, 0.0f}, {24, 100.0f}, {20, 0.0f}})
    {
        recording.frames.resize(recording.frames.size() + static_cast<std::size_t>(frames), {.pitch = pitch});
        recording.ends.push_back(recording.frames.size());
    }
    CProsodyTrees trees(phones);
    // The same phrase many times over, so that each case has enough examples to be learnt.
    for (int i = 0; i < 100; ++i)
        trees.Add(std::span(&phrase, 1), std::span(&recording, 1));
    const auto durations = trees.LearnDurations(), logF0 = trees.LearnLogF0();
    // Looks at the bytes without copying them, so the learnt data must live at least until the
    // model is loaded.
    const auto text = [](const datakit::Bytes& bytes) { return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()); };
    unitsel::THTSProsodyModel model;
    model.loadModelData({durations[0].second, text(durations[1].second), logF0[0].second, text(logF0[1].second)});

    std::vector<unitsel::TProsodyData> sentence;
    // Ids follow the order of `phones`, which is also that of `infos` below. Each word has one
    // syllable, so the two share their edges. The names point into `phrase`.
    for (const ReadPhone& phone : phrase.phones)
        sentence.push_back({.phone = static_cast<std::uint16_t>(phone.name == "_" ? 0 : phone.name == "a" ? 1 : 2), .name = phone.name.c_str(), .wordStart = phone.begins_word,
                            .wordEnd = phone.ends_word, .syllableStart = phone.begins_word, .syllableEnd = phone.ends_word, .silence = phone.name == "_"});
    const unitsel::TPhoneInfo infos[] = {{}, {.vowel = true}, {}};
    model.predict(sentence, infos);
    EXPECT_NEAR(sentence[1].durationMean, 6, 0.1);
    EXPECT_NEAR(sentence[2].durationMean, 10, 0.1);
    EXPECT_NEAR(sentence[4].durationMean, 24, 0.1);
    // The model tells the logarithm of the pitch, so it is turned back into hertz.
    EXPECT_NEAR(std::exp(sentence[2].lf0MidMean), 200, 1);
    EXPECT_NEAR(std::exp(sentence[4].lf0EndMean), 100, 1);
}

// Whoever read had another pitch, and didn't hear that it was a question.
TEST(UnitKit, PitchFitsTheSpeakerAndRisesInQuestions)
{
    const std::vector<datakit::UnitPhone> phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVowel}};
    ReadPhrase phrase = {.phones = {{"_", "", true, true}, {"a", "", true, true}, {"_", "", true, true}}};
    recording::Recording recording;
    recording.frames.resize(60, {.pitch = 200});
    recording.ends = {20, 40, 60};
    CProsodyTrees trees(phones, 1.5);
    // Both kinds of phrases get the same recording. Whatever differs between them afterwards can
    // only come from the rise of 1.5 given to the trees.
    for (const unitsel::PauseType end : {unitsel::PAUSE_affirmative, unitsel::PAUSE_question})
        for (int i = 0; i < 100; ++i)
        {
            phrase.end = end;
            trees.Add(std::span(&phrase, 1), std::span(&recording, 1));
        }
    // The speaker has 100 Hz where the reader had 200, so the learnt pitch has to come down by
    // half.
    const auto durations = trees.LearnDurations(), logF0 = trees.LearnLogF0(100);
    const auto text = [](const datakit::Bytes& bytes) { return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()); };
    unitsel::THTSProsodyModel model;
    model.loadModelData({durations[0].second, text(durations[1].second), logF0[0].second, text(logF0[1].second)});
    const unitsel::TPhoneInfo infos[] = {{}, {.vowel = true}};
    const auto endOf = [&](const char* type) {
        std::vector<unitsel::TProsodyData> sentence;
        for (const char* const name : {"_", "a", "_"})
            sentence.push_back({.phone = static_cast<std::uint16_t>(*name == 'a'), .name = name, .wordStart = true, .wordEnd = true, .syllableStart = true, .syllableEnd = true,
                                .silence = *name == '_', .sentenceType = type});
        model.predict(sentence, infos);
        return std::exp(sentence[1].lf0EndMean);
    };
    EXPECT_NEAR(endOf("affirmative"), 100, 10);
    // The end of the phone carries two thirds of the rise on the logarithmic scale: 1.5 to the
    // power of 2/3 is about 1.31, so 100 Hz become 131 in a question.
    EXPECT_NEAR(endOf("question") / endOf("affirmative"), std::pow(1.5, 2 / 3.0), 0.01);
}
