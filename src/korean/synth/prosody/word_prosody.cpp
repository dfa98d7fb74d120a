/*
 * Turns the words of a sentence into syllable numbers, durations and pitch by putting features of
 * each phone to the speaker's decision trees. MakeKorProsody runs the steps in an order they
 * depend on: voicing of 'h' rewrites the phones that the rest reads, durations need the syllables,
 * and the whispered vowels come last because they clear pitch that has been set before. The two
 * voicing steps look at neighbours through one row of phones for the sentence, and walk it with a
 * running place that must count breaks too.
 */
#include "korean/synth/prosody/word_prosody.h"

#include "korean/synth/prosody/decision_tree.h"
#include "korean/synth/prosody/phones.h"
#include "korean/synth/prosody/pitch_contours.h"

#include <algorithm>

namespace qlv::korean {

namespace {

constexpr bool IsVowel(char phone) { return IsPhoneOf(phone, kVowelPhones); }

// The whole sentence in a row, breaks included, as voicing depends on what stands around.
class CPhoneRow
{
public:
    // With '?' as the class, "ab" before a minor break and "c" before a major one become "ab/c?":
    // the class takes the place of the last break. The row is a copy, so later changes to the
    // words don't show in it.
    CPhoneRow(std::span<const KWord> words, char sentenceClass) : m_end(sentenceClass)
    {
        for (const KWord& word : words)
        {
            m_phones += word.phones;
            if (word.breakAfter != WordBreak::None)
                m_phones += word.breakAfter == WordBreak::Minor ? '/' : ';';
        }
        if (!m_phones.empty() && words.back().breakAfter != WordBreak::None)
            m_phones.back() = sentenceClass;
    }

    char At(std::size_t place, int offset) const
    {
        // Signed, so that two before place 0 is -2 and gives '$' instead of wrapping to a huge
        // index.
        const auto i = static_cast<std::ptrdiff_t>(place) + offset;
        return i < 0 ? '$' : i < std::ssize(m_phones) ? m_phones[static_cast<std::size_t>(i)] : m_end;
    }

private:
    std::string m_phones;
    char m_end;
};

// First, inside, last; what is both counts as last.
int PlaceOf(int i, int count, std::array<int, 3> codes) { return codes[i == count - 1 ? 2 : i == 0 ? 0 : 1]; }

bool IsMajor(const KWord& word) { return word.breakAfter == WordBreak::Major; }

}

int PhoneNumber(char phone)
{
    constexpr std::string_view kPhones = "%+=@ABDEFGHIJKLMNOPRTUVWY^_abcdefghijkmnopqrstuvxz";
    // Number 0 is kept for unlisted phones, hence one letter fewer than the models count. A letter
    // added here needs a tree of its own, as SegmentalDuration picks the tree by this number.
    static_assert(kPhones.size() == CProsodyModels::kPhones - 1);
    return static_cast<int>(kPhones.find(phone) + 1);  // npos + 1 is 0
}

// Consonants between two vowels are shared: one goes on, of more the first one stays.
std::vector<int> Syllabification(std::string_view phones)
{
    std::vector<int> syllables(phones.size());
    int syllable = 0;
    bool hasVowel = false;
    std::size_t held = 0;  // consonants behind the vowel
    for (std::size_t i = 0; i < phones.size(); ++i)
    {
        syllables[i] = syllable;
        const bool isVowel = IsVowel(phones[i]);
        if (!hasVowel)
        {
            hasVowel = isVowel;
            continue;
        }
        constexpr std::size_t kMostHeld = 3;
        // A fourth consonant in a row doesn't wait for a vowel: it opens the new syllable at once,
        // together with the two before it, and that syllable then goes on looking for its vowel.
        // Consonants at the end of the word simply keep the last number.
        if (!isVowel && held < kMostHeld)
        {
            ++held;
            continue;
        }
        const bool stays = held > 1 || (held == 1 && IsPhoneOf(phones[i - 1], "RO"));
        ++syllable;
        // Renumbers the consonants that move over, and phone i itself. With C for consonant and V
        // for vowel, CVCV gives 0 0 1 1, CVCCV 0 0 0 1 1 and CVCCCV 0 0 0 1 1 1. A single 'R' or
        // 'O' stays behind, so there the vowel starts the syllable alone.
        std::ranges::fill(std::span(syllables).subspan(i - held + stays, held - stays + 1), syllable);
        hasVowel = isVowel;
        held = 0;
    }
    return syllables;
}

int Define_Phone_Type(char phone)
{
    constexpr std::string_view kTypes[] = {"/;$?!", "AYIUE", "WVF+%", "i+u_", "a^eou+_=iAEYIUFWV", "NLMOR", "KTP",
                                           "bdgj", "vfqz", "ptkc", "Hhs", "x", "nm", "r"};
    // The first list that holds the phone decides, so their order matters: '+' stands in three of
    // them and gets 2. A phone in none gets 14, the number of lists.
    return static_cast<int>(std::ranges::find_if(kTypes, [phone](std::string_view type) { return IsPhoneOf(phone, type); }) -
                            std::begin(kTypes));
}

void DecideHVoicing(const CProsodyModels& models, std::vector<KWord>& words, char sentenceClass)
{
    // Taken before any 'h' changes, so each one is judged by its neighbours as they were, not by
    // what an earlier turn of the loop made of them.
    const CPhoneRow row(words, sentenceClass);
    std::size_t place = 0;
    bool isAfterBreak = true;
    for (KWord& word : words)
    {
        const bool isBeforeBreak = word.breakAfter != WordBreak::None;
        for (std::size_t j = 0; j < word.phones.size(); ++j, ++place)
        {
            const bool isLast = j + 1 == word.phones.size();
            if (word.phones[j] != 'h' || (j == 0 && &word != &words.front()) || IsPhoneOf(row.At(place, -1), kStopCodas))
                continue;
            // The last feature is 2 for the end of a word before a break, 1 for the start after
            // one and 0 otherwise. In a word of one phone the end counts.
            const int features[] = {Define_Phone_Type(row.At(place, -2)), Define_Phone_Type(row.At(place, -1)),
                                    Define_Phone_Type(row.At(place, 1)), Define_Phone_Type(row.At(place, 2)),
                                    isLast ? 2 * isBeforeBreak : j == 0 && isAfterBreak};
            // The tree's word is not enough: the same surroundings must also have been counted as
            // voiced at least twice.
            if (CARTClass(models.HVoicing(), features, QuestionSize::Short) == 1 &&
                models.CountOfVoicedH({row.At(place, -1), row.At(place, 1), row.At(place, 2)}) > 1)
                word.phones[j] = 'H';
        }
        // The row holds a sign for each break; without this step all later places would be one
        // off.
        place += isBeforeBreak;
        isAfterBreak = isBeforeBreak;
    }
}

std::vector<DurationFeatures> DescribePhones(std::span<const KWord> words, std::span<const WordProsody> prosody, std::size_t word)
{
    const KWord& w = words[word];
    const int count = static_cast<int>(w.phones.size()), syllables = prosody[word].SyllableCount();
    int previous = 0, next = 0;  // 0 beyond the phrase
    // Goes back over words without phones, and over a last phone that has number 0, until it finds
    // a neighbour or the major break that bounds the phrase.
    for (std::size_t i = word; i > 0 && previous == 0 && !IsMajor(words[i - 1]); --i)
        previous = words[i - 1].phones.empty() ? 0 : PhoneNumber(words[i - 1].phones.back());
    for (std::size_t i = word; i + 1 < words.size() && next == 0 && !IsMajor(words[i]); ++i)
        next = words[i + 1].phones.empty() ? 0 : PhoneNumber(words[i + 1].phones.front());

    std::vector<DurationFeatures> features;
    for (int j = 0; j < count; ++j)
    {
        const std::size_t at = static_cast<std::size_t>(j);
        // Phones per syllable in hundredths: 5 phones in 2 syllables give 250. Syllabification
        // must have run before, or the divisor would be 0.
        features.push_back({j > 0 ? PhoneNumber(w.phones[at - 1]) : previous, j + 1 < count ? PhoneNumber(w.phones[at + 1]) : next,
                            count * 100 / syllables, PlaceOf(j, count, {0, 1, 2}),
                            PlaceOf(prosody[word].syllables[at], syllables, {0, 1, 2}),
                            w.firstPos, w.lastPos, BoundaryTone(w.breakAfter)});
    }
    return features;
}

void SegmentalDuration(const CProsodyModels& models, std::span<const KWord> words, std::span<WordProsody> prosody)
{
    constexpr int kUsual = 1280;  // 80 ms, for a damaged tree

    for (std::size_t w = 0; w < words.size(); ++w)
    {
        const std::vector<DurationFeatures> features = DescribePhones(words, prosody, w);
        for (std::size_t j = 0; j < features.size(); ++j)
        {
            const auto tree = models.Duration(static_cast<std::size_t>(PhoneNumber(words[w].phones[j])));
            // Appends, so `prosody` must come in without durations; a second run would double
            // them.
            prosody[w].durations.push_back(CART(tree, features[j]).value_or(kUsual));
        }
    }
}

void DecideVowelVoicing(const CProsodyModels& models, std::span<const KWord> words, char sentenceClass,
                        std::span<WordProsody> prosody)
{
    constexpr float kMostlyWhispered = 0.25f;

    const CPhoneRow row(words, sentenceClass);
    std::size_t place = 0;
    int syllablesOfPhrase = 0;
    for (std::size_t w = 0; w < words.size(); ++w)
    {
        const KWord& word = words[w];
        const bool beginsPhrase = w == 0 || IsMajor(words[w - 1]);
        if (beginsPhrase)
        {
            syllablesOfPhrase = 0;
            // The word at w is let in without the test, since the major break before it is what
            // began this phrase.
            for (std::size_t v = w; v < words.size() && (v == w || !IsMajor(words[v - 1])); ++v)
                syllablesOfPhrase += prosody[v].SyllableCount();
        }
        const int syllables = prosody[w].SyllableCount();
        for (std::size_t j = 0; j < word.phones.size(); ++j, ++place)
        {
            if (!IsVowel(word.phones[j]))
                continue;
            const int syllable = prosody[w].syllables[j];
            // 3 for the last syllable before a major break, 1 for the first of a phrase, 2 for
            // others. A phrase of one syllable gets 3.
            const int placeInPhrase = syllable + 1 == syllables && IsMajor(word) ? 3 : syllable == 0 && beginsPhrase ? 1 : 2;
            const int features[] = {PhoneNumber(row.At(place, -2)), PhoneNumber(row.At(place, -1)), PhoneNumber(row.At(place, 0)),
                                    PhoneNumber(row.At(place, 1)), PhoneNumber(row.At(place, 2)), word.firstPos, word.lastPos,
                                    syllables - 1, syllablesOfPhrase - 1, PlaceOf(syllable, syllables, {1, 2, 3}), placeInPhrase};
            // Both the tree and the share of whispered cases for this vowel between its two
            // neighbours must agree. The pitch needs an entry for each phone by now.
            if (CARTClass(models.VowelVoicing(), features, QuestionSize::Long) == 0 &&
                models.RatioOfWhispered({row.At(place, -1), row.At(place, 0), row.At(place, 1)}) >= kMostlyWhispered)
                prosody[w].pitch[j] = {};
        }
        place += word.breakAfter != WordBreak::None;
    }
}

std::vector<WordProsody> MakeKorProsody(std::vector<KWord>& words, char sentenceClass)
{
    std::vector<WordProsody> prosody(words.size());
    // Has to come before the first word is asked for its speaker.
    if (words.empty())
        return prosody;
    const int speaker = SpeakerOfModels(words[0].speaker);
    const CProsodyModels& models = GetProsodyModels(speaker);
    DecideHVoicing(models, words, sentenceClass);
    for (std::size_t w = 0; w < words.size(); ++w)
        prosody[w].syllables = Syllabification(words[w].phones);
    SegmentalDuration(models, words, prosody);
    SetPitch(models, words, prosody);
    if (speaker != 0 && speaker != 10)  // these two whisper nothing
        DecideVowelVoicing(models, words, sentenceClass, prosody);
    return prosody;
}

}
