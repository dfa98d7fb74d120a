/*
 * Writes one label for each phone of a phrase and for the silence on either side. The phones are
 * first named, with padding at both ends so that two neighbours can be read on each side. Then
 * each phone gets its syllable's place in the word, and both lists are walked together, the places
 * three behind the names.
 */
#include "koreanvoice/phrase_labels.h"

#include "korean/synth/prosody/word_prosody.h"
#include "korean/synth/selection/phone_classes.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qlv::koreanvoice {

using namespace korean;

namespace {

// As data/ko_KR/phonemes.txt names them.
struct Sound
{
    char phone;
    std::string_view name, voiced = {};  // between voiced sounds
};
// Each phone may stand here once, as NameOf takes the first match. Different phones may share a
// name, as 'F' and '%' do.
constexpr auto kSounds = std::to_array<Sound>({
    {'g', "k", "g"}, {'d', "t", "d"}, {'b', "p", "b"}, {'j', "c", "z"}, {'h', "h", "hi"},
    {'k', "kh"}, {'t', "th"}, {'p', "ph"}, {'c', "ch"}, {'q', "kkh"}, {'f', "tth"}, {'v', "pph"}, {'z', "cch"},
    {'s', "sh"}, {'x', "ssh"}, {'n', "n"}, {'m', "m"}, {'r', "r"},
    {'K', "kq"}, {'T', "tq"}, {'P', "pq"}, {'N', "nx"}, {'M', "mx"}, {'O', "nn"}, {'L', "lx"},
    {'a', "aa"}, {'@', "eh"}, {'^', "ax"}, {'e', "ey"}, {'o', "ow"}, {'u', "uw"}, {'_', "ww"}, {'i', "iy"},
    {'=', "ui"}, {'+', "wi"}, {'%', "we"}, {'A', "ja"}, {'E', "je"}, {'Y', "jx"}, {'I', "jo"}, {'U', "ju"},
    {'F', "we"}, {'W', "wa"}, {'V', "wx"},
});
constexpr std::string_view kNoSound = "x", kSentenceEdge = "#e", kPause = "#s";

// Only the phone before decides on the voiced name: 'g' after 'a' is "g", but "k" after '\0'. A
// phone that isn't in the table counts as a pause.
std::string_view NameOf(char phone, char before)
{
    const auto sound = std::ranges::find(kSounds, phone, &Sound::phone);
    if (sound == kSounds.end())
        return kPause;
    return !sound->voiced.empty() && IsPhoneOf(before, kVoicedPhones) ? sound->voiced : sound->name;
}

struct PlaceInWord
{
    int syllable = 0, syllables = 0;  // counted from 1
};

// Gives one place for each unit from `first` to `end`, in their order, so that the caller can find
// a place by the unit's offset.
std::vector<PlaceInWord> FindPlaces(const PlannedSentence& sentence, std::size_t first, std::size_t end)
{
    std::vector<PlaceInWord> places;
    for (std::size_t start = first; start < end;)
    {
        std::string word;
        std::size_t i = start;
        // The first unit is taken without a look at its wordPos, which is 1 at the start of a word
        // and would end the word before it began.
        do
            word += sentence.units[i++].phone;
        while (i < end && sentence.records[sentence.units[i].record].wordPos != 1);
        // Holds the syllable of each phone, counted from 0, so the last one plus 1 is the number
        // of syllables.
        const std::vector<int> syllables = Syllabification(word);
        for (const int syllable : syllables)
            places.push_back({syllable + 1, syllables.back() + 1});
        start = i;
    }
    return places;
}

}

std::vector<std::string> MakeLabels(const PlannedSentence& sentence, std::size_t first, std::size_t end)
{
    // Only the closing unit may stand behind the phrase if it is to be the last one.
    const bool endsSentence = end + 1 >= sentence.units.size();
    const bool isQuestion = endsSentence && sentence.sentenceClass == '?';
    std::vector<std::string_view> names = {kNoSound, kNoSound, first <= 1 ? kSentenceEdge : kPause};
    // The first phone has a silence before it, so it never gets its voiced name.
    for (std::size_t i = first; i < end; ++i)
        names.push_back(NameOf(sentence.units[i].phone, i == first ? '\0' : sentence.units[i - 1].phone));
    names.insert(names.end(), {endsSentence ? kSentenceEdge : kPause, kNoSound, kNoSound});

    const std::vector<PlaceInWord> places = FindPlaces(sentence, first, end);
    std::vector<std::string> labels;
    // Starts and stops at the two silences. Five phones make 11 names, of which 2 to 8 get a
    // label.
    for (std::size_t i = 2; i + 2 < names.size(); ++i)
    {
        const bool isEdge = i == 2 || i + 3 == names.size();
        std::string label;
        const auto add = [&label](auto... parts) { (label.append(parts), ...); };

        // The silences around a phrase spoken alone are those of a sentence.
        add(names[i - 2], "^", names[i - 1], "-", isEdge ? kSentenceEdge : names[i], "+", names[i + 1], "=", names[i + 2]);
        if (isEdge)
            add("/S:x@x_x/U:x_x/E:x");
        else
        {
            // Three names stand before the first phone. The syllable is counted from the front,
            // from the back and in all: the first of three gives "1@3_3".
            const auto& [syllable, syllables] = places[i - 3];
            add("/S:", std::to_string(syllable), "@", std::to_string(syllables - syllable + 1), "_", std::to_string(syllables),
                "/U:2_3/E:", isQuestion ? "Q" : endsSentence ? "S" : "C");
        }
        labels.push_back(std::move(label));
    }
    return labels;
}

}
