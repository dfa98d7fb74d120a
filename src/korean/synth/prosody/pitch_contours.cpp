/*
 * Gives each phone three pitch targets in Hz. MakePitchFeature cuts the words into syllables and
 * notes where each lies in its phrases, PitchSequence asks the trees for a contour of ten points
 * per syllable and joins neighbours, and ComputePitch reads each phone's start, middle and end off
 * the contour. SetPitch runs them in this order, each relying on what the one before filled in.
 * Durations and syllable numbers must already be in the words' prosody.
 */
#include "korean/synth/prosody/pitch_contours.h"

#include "korean/synth/prosody/decision_tree.h"
#include "korean/synth/prosody/phones.h"

#include <algorithm>
#include <numeric>

namespace qlv::korean {

namespace {

constexpr int kMinorTone = BoundaryTone(WordBreak::Minor), kMajorTone = BoundaryTone(WordBreak::Major);
constexpr float kUnitsPerHz = 32, kLowestPitch = 80;  // what lies below counts as unvoiced

// Calls `spot` for each syllable of the first phrases, which end with these tones.
template<class Spot>
void ForEachPhrase(std::span<SyllablePitch> syllables, std::size_t most, int lowestTone, Spot spot)
{
    // A phrase ends with the syllable that carries the tone. Syllables behind the last such tone,
    // or beyond the first `most` phrases, are not visited and keep their defaults.
    std::size_t first = 0, phrase = 0;
    for (std::size_t i = 0; i < syllables.size() && phrase < most; ++i)
        if (syllables[i].tone >= lowestTone)
        {
            spot(syllables.subspan(first, i + 1 - first), phrase++);
            first = i + 1;
        }
}

void SetSpots(std::span<SyllablePitch> phrase, PhraseSpot SyllablePitch::* spot)
{
    // Needs the positions already counted from the phrase's start. In a phrase of 4 the second
    // syllable has position 1, 2 after it and 25 percent; the last one reaches 75, not 100.
    const int length = static_cast<int>(phrase.size());
    for (SyllablePitch& syllable : phrase)
    {
        PhraseSpot& s = syllable.*spot;
        s.length = length;
        s.after = length - s.position - 1;
        s.percent = s.position * 100 / length;
    }
}

// A syllable's contour in Hz, by places from 0 to 9.
class CContour
{
public:
    explicit CContour(const std::array<float, 10>& points) : m_points(points) {}

    float Point(int i) const { return m_points[static_cast<std::size_t>(i)] / kUnitsPerHz; }

    float At(double place) const
    {
        const int i = static_cast<int>(place);
        const float part = static_cast<float>(place - i);
        // Place 2.25 gives three quarters of point 2 and one quarter of point 3. A whole place is
        // read directly, because at place 9 there is no point 10 to mix in.
        return part == 0 ? Point(i) : (1 - part) * Point(i) + part * Point(i + 1);
    }

    // The first voiced point on the way, or the last one there.
    float FirstVoiced(int from, int to) const
    {
        const int step = from <= to ? 1 : -1;
        while (from != to && Point(from) < kLowestPitch)
            from += step;
        return Point(from);
    }

private:
    const std::array<float, 10>& m_points;
};

// Spreads the contour over the syllable by time. Phones of 800, 1600 and 800 samples end at places
// 2.25, 6.75 and 9, with their middles at 1.125, 4.5 and 7.875. Needs `pitch` sized beforehand.
void SetPitchOfSyllable(std::string_view phones, const SyllablePitch& syllable, WordProsody& prosody)
{
    const CContour contour(syllable.contour);
    const std::size_t count = syllable.last - syllable.first + 1;
    const std::span durations = std::span(prosody.durations).subspan(syllable.first, count);
    const int total = std::accumulate(durations.begin(), durations.end(), 0);

    int before = 0;  // samples of the syllable before this phone
    float start = contour.Point(0);
    for (std::size_t i = 0; i < count; ++i)
    {
        // Places on the contour; all at its start for a syllable without a length.
        const auto placeOf = [total](double samples) { return total > 0 ? 9 * samples / total : 0; };
        const bool isVoiced = IsPhoneOf(phones[syllable.first + i], kVoicedPhones), isLast = i + 1 == count;
        const int behind = before + durations[i];
        const double middle = placeOf(i == 0 ? durations[0] / 2 : (before + behind) / 2.0);
        const int middlePoint = static_cast<int>(middle), endPoint = isLast ? 9 : static_cast<int>(placeOf(behind));

        // The contour may be unvoiced where a voiced phone begins. The syllable's first and last
        // phones then take the first voiced point up to their middle; a phone between them keeps
        // the low start.
        if (isVoiced && start < kLowestPitch)
        {
            const int first = i == 0 ? 1 : static_cast<int>(placeOf(before)) + 1;
            if ((i == 0 || isLast) && first <= middlePoint)
                start = contour.FirstVoiced(first, middlePoint);
        }
        float end = isLast ? contour.Point(9) : contour.At(placeOf(behind));
        // The same from the other side: looks back from the point before the end to the middle. A
        // phone from place 2.25 to 6.75, with its middle at 4.5, tries point 5 and then 4.
        if (isVoiced && end < kLowestPitch && middlePoint <= endPoint - 1)
            end = contour.FirstVoiced(endPoint - 1, middlePoint);
        prosody.pitch[syllable.first + i] = {start, contour.At(middle), end};
        // The next phone starts where this one ended, corrected or not, so the pitch has no step
        // inside a syllable.
        start = end;
        before = behind;
    }
}

}

std::vector<SyllablePitch> MakePitchFeature(std::span<const KWord> words, std::span<const WordProsody> prosody)
{
    constexpr std::size_t kMostMajor = 49, kMostMinor = 99;

    std::vector<SyllablePitch> syllables;
    int inMajor = 0, inMinor = 0;
    for (std::size_t w = 0; w < words.size(); ++w)
    {
        const std::vector<int>& numbers = prosody[w].syllables;
        for (std::size_t first = 0; first < numbers.size();)
        {
            SyllablePitch syllable;
            syllable.word = w;
            syllable.first = first;
            // Phones in a row with the same number form a syllable. The first one always matches
            // itself, so the outer loop moves on.
            while (first < numbers.size() && numbers[first] == numbers[syllable.first])
                ++first;
            syllable.last = first - 1;
            syllable.endsWord = first == numbers.size();
            syllable.tone = syllable.endsWord ? BoundaryTone(words[w].breakAfter) : 0;
            // Ends one past `last` when the syllable has no vowel; the later steps test for that
            // before they use it.
            syllable.vowel = syllable.first;
            while (syllable.vowel < first && !IsPhoneOf(words[w].phones[syllable.vowel], kVowelPhones))
                ++syllable.vowel;
            // Only positions can be set in this pass, as a phrase's length isn't known until its
            // end. The counters restart behind the syllable that closes the phrase, and a tone of
            // kMinorTone or higher restarts the minor one.
            syllable.major.position = inMajor++;
            syllable.minor.position = inMinor++;
            if (syllable.tone >= kMinorTone)
                inMinor = 0;
            if (syllable.tone == kMajorTone)
                inMajor = 0;
            syllables.push_back(syllable);
        }
    }

    ForEachPhrase(syllables, kMostMajor, kMajorTone, [&](std::span<SyllablePitch> phrase, std::size_t number) {
        SetSpots(phrase, &SyllablePitch::major);
        // The last phrase is the one that reaches the end of all syllables. A sentence of one
        // phrase therefore gets 2, not 0.
        const bool isLast = phrase.data() + phrase.size() == syllables.data() + syllables.size();
        for (SyllablePitch& syllable : phrase)
            syllable.phraseInSentence = isLast ? 2 : number > 0;
    });
    ForEachPhrase(syllables, kMostMinor, kMinorTone,
                  [](std::span<SyllablePitch> phrase, std::size_t) { SetSpots(phrase, &SyllablePitch::minor); });
    return syllables;
}

// Picks one of the three pitch trees; whatever isn't listed, such as 'a' or 'e', belongs to class
// 2.
std::size_t VowelClass(char vowel)
{
    return IsPhoneOf(vowel, "i_u+=U") ? 0 : IsPhoneOf(vowel, "^o%FIVY") ? 1 : 2;
}

// The order is fixed by the trees, which ask for features by number, from 0 for the tone two
// syllables back to 19 for the phrase's place in the sentence. Moving an entry would make them ask
// about the wrong thing.
PitchFeatures DescribeSyllable(std::span<const KWord> words, std::span<const SyllablePitch> syllables, std::size_t syllable)
{
    constexpr int kNoTone = 8;

    const SyllablePitch& s = syllables[syllable];
    const KWord& word = words[s.word];
    const bool hasVowel = s.vowel <= s.last;
    const auto toneAt = [&](std::size_t i) { return i < syllables.size() ? syllables[i].tone : kNoTone; };  // -1 wraps
    // Neighbours of the vowel may belong to another syllable of the same word. Past the word's
    // edges the answer is 0; before its first phone the index wraps and fails the test.
    const auto phoneAt = [&](std::size_t i) { return hasVowel && i < word.phones.size() ? PhoneNumber(word.phones[i]) : 0; };
    return {toneAt(syllable - 2), toneAt(syllable - 1), s.tone, toneAt(syllable + 1), toneAt(syllable + 2),
            phoneAt(s.vowel - 1), phoneAt(s.vowel), phoneAt(s.vowel + 1),
            s.major.position, s.major.after, s.minor.position, s.minor.after, word.firstPos, word.lastPos,
            s.major.length, s.minor.length, s.endsWord, s.major.percent, s.minor.percent, s.phraseInSentence};
}

// Works on the contours in the trees' units, 32 to the Hz. Goes in order, because a syllable
// without an answer stays flat on the last point of the one before, or on 250 Hz at the very
// start.
void PitchSequence(const CProsodyModels& models, std::span<const KWord> words, std::span<SyllablePitch> syllables)
{
    constexpr float kUsual = 250 * kUnitsPerHz;

    for (std::size_t k = 0; k < syllables.size(); ++k)
    {
        SyllablePitch& s = syllables[k];
        std::optional<std::array<std::int16_t, 10>> contour;
        if (s.vowel <= s.last)
            contour = VCART(models.Pitch(VowelClass(words[s.word].phones[s.vowel])), DescribeSyllable(words, syllables, k));
        if (contour)
            std::ranges::copy(*contour, s.contour.begin());
        else  // no tree knows it: the pitch stays where it was
            s.contour.fill(k > 0 ? syllables[k - 1].contour.back() : kUsual);
        // Inside a phrase both sides of a joint meet halfway: 200 Hz and 220 Hz both become 210.
        // At the start of a major or minor phrase the pitch may jump.
        if (k > 0 && s.major.position != 0 && s.minor.position != 0)
        {
            float& before = syllables[k - 1].contour.back();
            before = s.contour.front() = (before + s.contour.front()) / 2;
        }
    }
}

void ComputePitch(std::span<const KWord> words, std::span<const SyllablePitch> syllables, std::span<WordProsody> prosody)
{
    // All words get their room first, since the syllables write to their phones by index.
    for (std::size_t w = 0; w < words.size(); ++w)
        prosody[w].pitch.resize(words[w].phones.size());
    for (const SyllablePitch& syllable : syllables)
        SetPitchOfSyllable(words[syllable.word].phones, syllable, prosody[syllable.word]);
}

void SetPitch(const CProsodyModels& models, std::span<const KWord> words, std::span<WordProsody> prosody)
{
    std::vector<SyllablePitch> syllables = MakePitchFeature(words, prosody);
    PitchSequence(models, words, syllables);
    ComputePitch(words, syllables, prosody);
}

}
