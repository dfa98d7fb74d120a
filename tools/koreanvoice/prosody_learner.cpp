/*
 * Gathers examples of how long phones last and how the pitch moves over syllables, then learns
 * trees from them. Add describes a planned sentence by its features and pairs these with what was
 * measured in the recording. Learn grows one tree for each phone and one for each class of vowels.
 * It leaves the examples as they are, so more sentences can be added afterwards.
 */
#include "koreanvoice/prosody_learner.h"

#include "korean/synth/prosody/phones.h"
#include "korean/synth/prosody/pitch_contours.h"
#include "recording/regression_tree.h"

#include <algorithm>
#include <map>

namespace qlv::koreanvoice {

using namespace korean;
using namespace recording;

namespace {

constexpr float kUnitsPerHz = 32;

// Where each phone of the words was spoken, by word and place. Breaks stand between the words.
class CPhoneTimes
{
public:
    CPhoneTimes(std::span<const KWord> words, const PlannedSentence& planned, const SpokenSentence& spoken)
    {
        std::map<std::size_t, SpokenPhone> ofRecord;
        // The spoken phones run parallel to the units, and through these they are filed under
        // their record. If several units share a record, the last one counts.
        for (std::size_t i = 0; i < planned.units.size(); ++i)
            ofRecord[planned.units[i].record] = spoken.phones[i];
        // Record 0 comes before the first word. From there the records follow the phones of the
        // words, with one more for each break, so words and records must stay in step.
        std::size_t record = 1;
        for (const KWord& word : words)
        {
            std::vector<SpokenPhone>& phones = m_words.emplace_back();
            // A record without a unit gets a default entry from the map, which keeps the later
            // phones in their places.
            for (std::size_t i = 0; i < word.phones.size(); ++i)
                phones.push_back(ofRecord[record++]);
            record += word.breakAfter != WordBreak::None;
        }
    }

    const SpokenPhone& At(std::size_t word, std::size_t phone) const { return m_words[word][phone]; }

private:
    std::vector<std::vector<SpokenPhone>> m_words;
};

// Ten points of the pitch, evenly from `start` on.
std::vector<float> ContourOf(const std::vector<float>& pitch, std::size_t start, std::size_t end)
{
    std::vector<float> contour;
    // Point 0 lies at `start` and point 9 at `end`: for a span of 9,000 samples, point 3 is 3,000
    // samples in. The end may lie behind the last frame, which is then used instead.
    for (std::size_t i = 0; i < 10; ++i)
        contour.push_back(kUnitsPerHz * pitch[std::min((start + (end - start) * i / 9) / kFrameSamples, pitch.size() - 1)]);
    return contour;
}

// `counts` lists the places of those features that are numbers. They follow the layout of the
// feature arrays and must change with it.
TreeForm FormOf(std::size_t features, std::initializer_list<std::size_t> counts)
{
    TreeForm form;
    form.isNumeric.resize(features);
    for (const std::size_t feature : counts)
        form.isNumeric[feature] = true;
    return form;
}

}

struct CProsodyLearner::Examples
{
    // By PhoneNumber, with the length in samples as the target.
    std::array<std::vector<Example>, CProsodyModels::kPhones> durations;
    // By VowelClass, with the ten points of the contour as the target.
    std::array<std::vector<Example>, CProsodyModels::kVowelClasses> pitch;
};

CProsodyLearner::CProsodyLearner() : m_examples(std::make_unique<Examples>()) {}
// Defined here because unique_ptr needs the complete Examples to delete them.
CProsodyLearner::~CProsodyLearner() = default;

void CProsodyLearner::Add(const PlannedSentence& planned, const SpokenSentence& spoken)
{
    const std::vector<KWord> words = ConvertUPlist2KWord(planned.phrases);
    // The syllables must be filled in for all words first, since the features of a word are made
    // from the whole list.
    std::vector<WordProsody> prosody(words.size());
    for (std::size_t w = 0; w < words.size(); ++w)
        prosody[w].syllables = Syllabification(words[w].phones);

    const CPhoneTimes times(words, planned, spoken);
    for (std::size_t w = 0; w < words.size(); ++w)
    {
        const std::vector<DurationFeatures> features = DescribePhones(words, prosody, w);
        // Phones of length 0 weren't found in the recording and would pull the durations down.
        for (std::size_t j = 0; j < features.size(); ++j)
            if (const std::size_t length = times.At(w, j).length)
                m_examples->durations[static_cast<std::size_t>(PhoneNumber(words[w].phones[j]))].push_back(
                    {{features[j].begin(), features[j].end()}, {static_cast<float>(length)}});
    }
    const std::vector<SyllablePitch> syllables = MakePitchFeature(words, prosody);
    for (std::size_t i = 0; i < syllables.size(); ++i)
    {
        const SyllablePitch& s = syllables[i];
        const SpokenPhone& last = times.At(s.word, s.last);
        // Skips syllables without a vowel, which have no class to go to, and those whose last
        // phone has no length and so gives no end for the contour.
        if (s.vowel > s.last || last.length == 0)
            continue;
        const PitchFeatures features = DescribeSyllable(words, syllables, i);
        m_examples->pitch[VowelClass(words[s.word].phones[s.vowel])].push_back(
            {{features.begin(), features.end()}, ContourOf(spoken.pitch, times.At(s.word, s.first).start, last.start + last.length)});
    }
}

datakit::ProsodyModelSource CProsodyLearner::Learn() const
{
    const TreeForm durations = FormOf(std::tuple_size_v<DurationFeatures>, {2, 3, 4});
    const TreeForm pitch = FormOf(std::tuple_size_v<PitchFeatures>, {8, 9, 10, 11, 14, 15, 17, 18});

    datakit::ProsodyModelSource source;
    std::vector<Example> all;
    for (const std::vector<Example>& examples : m_examples->durations)
        all.insert(all.end(), examples.begin(), examples.end());
    // The form names no feature, so this tree has nothing to ask and gives one answer for all
    // phones. It serves those without examples.
    const datakit::ProsodyTree average = LearnTree({.isNumeric = {}}, all);
    for (std::size_t i = 0; i < source.durations.size(); ++i)
        source.durations[i] = m_examples->durations[i].empty() ? average : LearnTree(durations, m_examples->durations[i]);
    for (std::size_t i = 0; i < source.pitch.size(); ++i)
        source.pitch[i] = LearnTree(pitch, m_examples->pitch[i]);
    return source;
}

}
