/*
 * Checks the rules' prosody from the division into syllables up to finished records with
 * durations, pitch and places. Some tests speak units through `Speak`, which runs the whole of
 * `ProsodyGeneration`, and compare the records as strings of numbers. Others call a single stage,
 * such as `MakeKorProsody` or `MakePitchFeature` with `ComputePitch`, on words built by hand. The
 * models and the memory of the last sentence live outside the engine record, so a test has to load
 * models before it speaks, and what was spoken before can change the first pause.
 */
#include "korean/synth/prosody/generation.h"
#include "korean/synth/prosody/phones.h"
#include "korean/synth/prosody/pitch_contours.h"
#include "korean/synth/prosody/test_prosody.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

template<class Get>
std::string Join(const SentenceProsody& records, Get get)
{
    std::string all;
    for (const PhonemeProsody& record : records)
        all += (all.empty() ? "" : " ") + std::to_string(get(record));
    return all;
}
std::string PhonesOf(const SentenceProsody& records)
{
    std::string all;
    for (const PhonemeProsody& record : records)
        all += record.phone;
    return all;
}
std::string Durations(const SentenceProsody& records) { return Join(records, [](const auto& r) { return r.duration; }); }
std::string PhrasePlaces(const SentenceProsody& records) { return Join(records, [](const auto& r) { return r.phrasePos; }); }

// Makes a new engine record for each call. What carries over from one call to the next, such as
// the pause between two sentences, is therefore kept elsewhere, and `ForgetLastSentence` clears
// it.
SentenceProsody Speak(const UPList& units, std::string_view text = "")
{
    TTSThread engine;
    engine.textData = std::make_unique<TextData>();
    engine.textData->sentence = text;
    return ProsodyGeneration(units, engine);
}

}

TEST(KoreanProsody, CutsSyllables)
{
    // One digit per phone, the number of its syllable. A single consonant between vowels opens the
    // next syllable ("aka" is 0, 11), but `O` and `R` stay with the vowel before them. Of several
    // consonants the first closes the syllable and the rest go to the next one: "akkta" is a-k,
    // then k-t-a. Two vowels in a row are two syllables, and phones without a vowel still make
    // one.
    struct Case { const char* phones; const char* syllables; };
    constexpr Case kCases[] = {
        {"aka", "011"}, {"aOa", "001"}, {"aRa", "001"}, {"akta", "0011"}, {"akkta", "00111"}, {"akkkta", "001111"},
        {"akkkktak", "00111111"}, {"kkaak", "00011"}, {"akk", "000"}, {"k", "0"}, {"", ""},
    };
    for (const Case& c : kCases)
    {
        std::string syllables;
        for (const int syllable : Syllabification(c.phones))
            syllables += std::to_string(syllable);
        EXPECT_EQ(syllables, c.syllables) << c.phones;
    }
}

TEST(KoreanProsody, MakesARecordForEachPhoneAndPause)
{
    CLoadedProsody models;
    ASSERT_TRUE(models.IsLoaded());
    // Without this the first pause would depend on which test spoke last. The same units spoken a
    // second time below begin with 600 in place of 0.
    ForgetLastSentence();
    const SentenceProsody first = Speak(UnitsOf({"aNnYO;"}));
    EXPECT_EQ(PhonesOf(first), "$aNnYO$");
    EXPECT_EQ(Durations(first), "0 100 100 100 100 100 0");
    EXPECT_EQ(PhrasePlaces(first), "100 1 0 0 0 2 100");
    EXPECT_EQ(first[1].f0, (std::array{200, 200, 200}));
    EXPECT_EQ(first[1].power, 1000);

    EXPECT_EQ(Speak(UnitsOf({"aNnYO;"}))[0].duration, 600) << "between two sentences";
    // Set on the shared settings, so it also reaches the new engine record that `Speak` makes. The
    // pauses around the sentence are now 10 in front and 590 behind.
    ARBITER_Get()->m_leading_silence = 0;
    EXPECT_EQ(Durations(Speak(UnitsOf({"a;"}))), "10 100 590");
}

TEST(KoreanProsody, KnowsPlacesAndPauses)
{
    CLoadedProsody models;
    ARBITER_Get()->m_leading_silence = 0;

    // In the places, 1 stands on the start of a phrase, 2 on its end and on the break behind it,
    // and 100 on the sentence's outer pauses. A phone that is a phrase by itself has 7, as `k` and
    // `a` do in the second case.
    struct Case { const char* why; UPList units; const char* phones; const char* durations; const char* places; };
    const Case kCases[] = {
        {"a short break has no length", UnitsOf({"na/ sa;"}), "$na/sa$", "10 100 100 0 100 100 590", "100 1 2 2 1 2 100"},
        {"a long one has", UnitsOf({"k;", "a;"}), "$k;a$", "10 100 300 100 590", "100 7 2 7 100"},
        {"letters without recordings", UnitsOf({"n@G% Ba;"}), "$negFba$", "10 100 100 100 100 100 100 590",
         "100 1 1 0 0 0 2 100"},
        {"control tags only", {UPPhrase{}}, "$", "1", "0"},
        {"a border inside a word", UnitsOf({"n#a;"}), "$na$", "10 100 100 590", "100 1 2 100"},
    };
    for (const Case& c : kCases)
    {
        const SentenceProsody records = Speak(c.units);
        EXPECT_EQ(PhonesOf(records), c.phones) << c.why;
        EXPECT_EQ(Durations(records), c.durations) << c.why;
        EXPECT_EQ(PhrasePlaces(records), c.places) << c.why;
    }

    // The first pause and the one between the phrases come out as asked, 250 and 500. The last
    // asks for two thousand million and is held at 60000.
    UPList units = UnitsOf({"na;", "ra;"});
    units[0].pauseBefore = 250;
    units[0].pauseAfter = 500;
    units[1].pauseAfter = 2'000'000'000;
    EXPECT_EQ(Durations(Speak(units)), "250 100 100 500 100 100 60000") << "pauses that tags ask for";
}

TEST(KoreanProsody, EndsTheSentenceAsItsTextDoes)
{
    CLoadedProsody models;
    struct Case { const char* text; int speaker; char end; };
    // The end mark is looked for behind closing quotes and blanks, so `가?" ` still ends in `?`. An
    // exclamation mark counts for speaker 2 but not for speaker 0, and a text that is empty or has
    // nothing but closing signs ends in `$`.
    constexpr Case kCases[] = {{"가?\" ", 0, '?'}, {"가!", 0, '$'}, {"가!", 2, '!'}, {"가.", 0, '$'}, {"", 0, '$'}, {"\"]", 0, '$'}};
    for (const Case& c : kCases)
    {
        UPList units = UnitsOf({"ka;"});
        for (UPUnit& unit : units[0].units)
            unit.speaker = c.speaker;
        EXPECT_EQ(Speak(units, c.text).back().phone, c.end) << c.text;
    }
    // Record 6 is `Y`, the last phone before the end mark. In the first test the same models give
    // 100 for a duration and 200 at all three targets, so the longer phone and the rise from 152
    // to 380 come from the question.
    const SentenceProsody question = Speak(UnitsOf({"haLqaY;"}), "할까요?");
    EXPECT_EQ(question[6].duration, 280);
    EXPECT_EQ(question[6].f0, (std::array{152, 253, 380}));
}

TEST(KoreanProsody, AsksTheTrees)
{
    datakit::ProsodyModelSource source = datakit::FlatProsody();
    using Tree = datakit::ProsodyTree;
    // The "no" branch is stored first, so a question's parts are in the order no, yes. Swapping
    // them turns round the answers expected below.
    const auto ask = [](Tree question, Tree no, Tree yes) {
        question.parts = {std::move(no), std::move(yes)};
        return question;
    };
    // 'a' by what stands before it, by the phones in each syllable, and by the word's part of speech.
    const int a = PhoneNumber('a');
    // Behind `n` or nothing, the duration is 640 if feature 5 is 64 and else 160. Behind another
    // phone it is 320 up to the limit of 150 and 480 above it. "ta" has two phones in one
    // syllable, which makes 200, so its `a` gets 480, printed as 480 / 16 = 30.
    source.durations[static_cast<std::size_t>(a)] = ask({.answer = {}, .feature = 0, .values = {PhoneNumber('n'), 0}},
        ask({.answer = {}, .feature = 2, .limit = 150}, {{480}}, {{320}}),
        ask({.answer = {}, .feature = 5, .values = {64}}, {{160}}, {{640}}));
    // ㅎ between vowels, but neither behind a stop nor at the start of a later word.
    source.hVoicing = ask({.answer = {}, .feature = 1, .values = {1, 2, 3, 4, 6}}, {{0}}, {{1}});
    datakit::KoreanFiles files;
    datakit::WriteProsodyFiles(source, files);
    datakit::CByteWriter table;
    table.U32(2);
    for (const std::string_view key : {"Kha", "aha"})
    {
        // An entry holds the phones on both sides of the `h` and the `n` that follows, as in
        // "ahan" and "Khan". The `h` itself is not written.
        table.Text({std::string{key[0], key[2], 'n'}});
        table.U8(0);
        table.U32(2);
    }
    files["VH.tbl0"] = table.Take();
    ASSERT_EQ(LoadKorProsodyData(datakit::InMemory(files)), 1);

    // Takes the words by value because `MakeKorProsody` changes their phones. They are read after
    // the call, which is how "ahan" can come out as "aHan".
    const auto speak = [](std::vector<KWord> words) {
        std::string all;
        for (const WordProsody& word : MakeKorProsody(words, '$'))
            for (const int duration : word.durations)
                all += std::to_string(duration / 16) + " ";
        for (const KWord& word : words)
            all += word.phones;
        return all;
    };
    const auto word = [](const char* phones, WordBreak breakAfter = WordBreak::Major, int firstPos = 0) {
        KWord w;
        w.phones = phones;
        w.breakAfter = breakAfter;
        w.firstPos = firstPos;
        return w;
    };
    EXPECT_EQ(speak({word("na")}), "100 10 na");
    EXPECT_EQ(speak({word("na", WordBreak::Major, 64)}), "100 40 na") << "the highest value of a set";
    EXPECT_EQ(speak({word("taa")}), "100 20 20 taa") << "150 phones a hundred syllables, up to the limit";
    EXPECT_EQ(speak({word("ta")}), "100 30 ta");
    EXPECT_EQ(speak({word("t"), word("a")}), "100 10 ta") << "nothing before it in its phrase";
    EXPECT_EQ(speak({word("t", WordBreak::Minor), word("a")}), "100 20 ta");
    EXPECT_EQ(speak({word("ahan")}), "10 100 30 100 aHan");
    EXPECT_EQ(speak({word("a", WordBreak::None), word("han")}), "10 100 30 100 ahan");
    EXPECT_EQ(speak({word("Khan")}), "100 100 30 100 Khan");
    UnLoadKorProsodyData();
}

// Values below 80 Hz are no pitch: a voiced phone takes the nearest one that is.
TEST(KoreanProsody, DrawsThePitchThroughSyllables)
{
    // The ten values span the syllable evenly, and its phones share that span by duration. With
    // two equal phones the border lies at 4.5 steps: 90 + 4.5 * 9 = 130.5, cut to 130, and the
    // middle of the first at 2.25 steps gives 110. In the last case `t` ends halfway between 0 and
    // 120 and keeps that 60, while the voiced `a` starts there with 120.
    struct Case { const char* why; std::vector<int> hz; const char* phones; std::vector<std::array<int, 3>> pitch; int duration = 1600; };
    const Case kCases[] = {
        {"one phone", {90, 99, 108, 117, 126, 135, 144, 153, 162, 171}, "a", {{90, 130, 171}}},
        {"two phones", {90, 99, 108, 117, 126, 135, 144, 153, 162, 171}, "na", {{90, 110, 130}, {130, 150, 171}}},
        {"no pitch at the start", {0, 0, 0, 120, 120, 120, 120, 120, 120, 120}, "a", {{120, 120, 120}}},
        {"no pitch at the end", {120, 120, 120, 120, 120, 120, 120, 0, 0, 0}, "a", {{120, 120, 120}}},
        {"no length", {90, 99, 108, 117, 126, 135, 144, 153, 162, 171}, "na", {{90, 90, 90}, {90, 90, 171}}, 0},
        {"none at all", std::vector<int>(10), "a", {{0, 0, 0}}},
        {"unvoiced phones take what is there", {0, 0, 0, 0, 0, 120, 120, 120, 120, 120}, "ta", {{0, 0, 60}, {120, 120, 120}}},
    };
    for (const Case& c : kCases)
    {
        std::vector<KWord> words(1);
        words[0].phones = c.phones;
        words[0].breakAfter = WordBreak::Major;
        std::vector<WordProsody> prosody(1);
        prosody[0].syllables = Syllabification(c.phones);
        prosody[0].durations.assign(words[0].phones.size(), c.duration);
        std::vector<SyllablePitch> syllables = MakePitchFeature(words, prosody);
        ASSERT_EQ(syllables.size(), 1u);
        // The contour is in 1/32 Hz and the expected pitch in Hz, hence the factor.
        for (std::size_t i = 0; i < 10; ++i)
            syllables[0].contour[i] = static_cast<float>(c.hz[i] * 32);
        ComputePitch(words, syllables, prosody);
        for (std::size_t i = 0; i < c.pitch.size(); ++i)
            for (std::size_t k = 0; k < 3; ++k)
                EXPECT_EQ(static_cast<int>(prosody[0].pitch[i][k]), c.pitch[i][k]) << c.why << ", phone " << i << ", target " << k;
    }
}

TEST(KoreanProsody, PlacesSyllablesInTheirPhrases)
{
    std::vector<KWord> words(4);
    // The empty word has no syllables, so it adds nothing to the result and leaves the counts of
    // its phrase alone.
    const char* const phones[] = {"nana", "na", "", "nanana"};
    const WordBreak breaks[] = {WordBreak::Minor, WordBreak::Major, WordBreak::None, WordBreak::Major};
    std::vector<WordProsody> prosody(words.size());
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        words[i].phones = phones[i];
        words[i].breakAfter = breaks[i];
        prosody[i].syllables = Syllabification(phones[i]);
    }
    std::string all;
    for (const SyllablePitch& s : MakePitchFeature(words, prosody))
        all += std::to_string(s.tone) + ":" + std::to_string(s.major.position) + "+" + std::to_string(s.major.after) + "," +
               std::to_string(s.minor.percent) + "," + std::to_string(s.phraseInSentence) + " ";
    // A syllable at the end of a minor phrase has tone 3, at the end of a major one 5, others 0.
    // The first major phrase spans "nana" and "na", so its places run 0+2, 1+1, 2+0, while the
    // minor percent starts again at "na". In "nanana" the percent is 0, 33 and 66, the syllables
    // before this one out of three.
    EXPECT_EQ(all, "0:0+2,0,0 3:1+1,50,0 5:2+0,0,0 0:0+2,0,2 0:1+1,33,2 5:2+0,66,2 ");
}

// Whatever the file says, the trees lead to an answer or to none.
TEST(KoreanProsody, SurvivesDamagedModels)
{
    datakit::ProsodyModelSource source = datakit::FlatProsody();
    // Gives the duration trees a question with two answers, so that the damage below also falls on
    // nodes that must be walked.
    for (datakit::ProsodyTree& tree : source.durations)
        tree = {.answer = {}, .feature = 7, .limit = 3, .parts = {{{1600}}, {{800}}}};
    datakit::KoreanFiles files;
    datakit::WriteProsodyFiles(source, files);
    const datakit::Bytes whole = files["korprd.bin0"];
    for (std::size_t size = 0; size < whole.size(); size += 7)
    {
        files["korprd.bin0"].assign(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size));
        // A file cut short at any of these sizes has to be refused as a whole.
        EXPECT_EQ(LoadKorProsodyData(datakit::InMemory(files)), 0) << size;
    }
    for (std::size_t at = 0; at < whole.size(); ++at)
        for (const int value : {0x00, 0x7F, 0x80, 0xFF})
        {
            // Starts again from the whole file, so that one byte at a time is wrong. Such a file
            // may still load; then speaking must come to an end and answer for both words.
            files["korprd.bin0"] = whole;
            files["korprd.bin0"][at] = static_cast<std::byte>(value);
            if (!LoadKorProsodyData(datakit::InMemory(files)))
                continue;
            std::vector<KWord> words(2);
            words[0].phones = "aNnYOhase";
            words[1].phones = "Yq_M";
            words[1].breakAfter = WordBreak::Major;
            EXPECT_EQ(MakeKorProsody(words, '$').size(), 2u);
        }
    UnLoadKorProsodyData();
}

}
