/*
 * Describes each phone of a sentence in a text label and looks that label up in a voice's decision
 * trees to predict duration and pitch. Phones are first described on their own, then get their
 * neighbours' names, then places and counts in a pass forward and one backward. The backward pass
 * needs the results of the forward one, so this order is fixed. Labels are written even if the
 * voice has no trees.
 */
#include "unitsel/modules/costs/prosody_model.h"

#include "unitsel/modules/costs/cost_functions.h"
#include "util/ascii.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace qlv::unitsel {
namespace {

using Phone = THTSProsodyModelData;

// The states of a phone are numbered 2 to 6, in the trees as well as here.
constexpr int kFirstState = 2;
constexpr std::size_t kStates = 5;

// Takes over what one phone tells by itself; all that depends on others is left to the passes
// below. An id beyond the voice's phones counts as no vowel.
Phone Describe(const TProsodyData& given, std::span<const TPhoneInfo> phones)
{
    Phone phone;
    phone.vowel = given.phone < phones.size() && phones[given.phone].vowel;
    phone.wordStart = given.wordStart;
    phone.wordEnd = given.wordEnd;
    phone.syllableStart = given.syllableStart;
    phone.syllableEnd = given.syllableEnd;
    phone.silence = given.silence;

    std::string name = given.name && *given.name ? given.name : "_";
    // Without a "|" or "." the search gives npos, and the minimum keeps the whole name.
    name.resize(std::min(name.find_first_of("|."), name.size()));
    // The stress has to be read before the marks that tell it are removed: "a1" gives 1 and then
    // becomes "a".
    phone.stress = StressOf(name);
    std::erase_if(name, [](char c) { return c == '\'' || c == '%'; });
    // A name that is just a digit, such as "3", is the phone itself and stays.
    if (name.size() > 1 && util::IsAsciiDigit(name.back()))
        name.pop_back();
    // Whatever the voice's table says, "w" must not become the vowel of a syllable or give it a
    // stress.
    if (name == "w")
        phone.vowel = false;
    phone.phone = given.silence ? "pau" : name;
    // Pauses keep an empty part of speech and -1 for the question, which the label shows as "x".
    if (!given.silence)
    {
        phone.curPOS = given.pos ? given.pos : "";
        phone.question = given.sentenceType && std::string_view(given.sentenceType).find("question") != std::string_view::npos;
    }
    return phone;
}

void SetNeighbours(std::vector<Phone>& phones)
{
    const auto name = [&phones](std::size_t i) { return i < phones.size() ? phones[i].phone : ""; };
    for (std::size_t i = 0; i < phones.size(); ++i)
    {
        phones[i].prevPrevPhone = name(i - 2);  // far behind the end at the start
        phones[i].prevPhone = name(i - 1);
        phones[i].nextPhone = name(i + 1);
        phones[i].nextNextPhone = name(i + 2);
    }
}

// What can be told from the phones before, and then from those behind.
void CountForward(std::vector<Phone>& phones)
{
    std::string vowel, previousPos, pos;
    unsigned stress = 0, previousStress = 0;
    int inSyllable = 0, syllable = 0, word = 0;
    for (Phone& phone : phones)
    {
        // A new syllable begins: the stress of the finished one moves on to be the previous one.
        // Pauses don't clear it, so it reaches across them.
        if (phone.syllableStart)
        {
            vowel.clear();
            previousStress = std::exchange(stress, 0u);
        }
        if (phone.vowel)
        {
            vowel = phone.sylVowel = phone.phone;
            stress = phone.stress;
        }
        if (phone.silence)
        {
            inSyllable = syllable = word = 0;
            continue;
        }
        phone.prevSylStressed = previousStress != 0;
        // Phones before the vowel get 0 here, as its stress isn't known yet. The backward pass
        // corrects them.
        phone.sylStress = static_cast<int>(stress);
        // Moves on only where a word starts, so all phones of a word see the same previous part of
        // speech, also across a pause.
        if (phone.wordStart)
            previousPos = std::exchange(pos, phone.curPOS);
        phone.prevPOS = previousPos;
        if (phone.syllableStart)
        {
            ++syllable;
            inSyllable = 1;
        }
        else
        {
            ++inSyllable;
            phone.sylVowel = vowel;
        }
        // Comes after the syllable's own count, since the first syllable of a word is 1 again.
        if (phone.wordStart)
        {
            ++word;
            syllable = 1;
        }
        phone.phoneFwd = inSyllable;
        phone.sylFwd = syllable;
        phone.wordFwd = word;
    }
}

void CountBackward(std::vector<Phone>& phones)
{
    std::string vowel, nextPos, pos;
    unsigned stress = 0, nextStress = 0;
    int inSyllable = 0, syllable = 0, word = 0, pauses = 0;
    for (auto at = phones.rbegin(); at != phones.rend(); ++at)
    {
        Phone& phone = *at;
        if (phone.syllableEnd)
        {
            vowel.clear();
            nextStress = std::exchange(stress, 0u);
        }
        if (phone.vowel)
        {
            vowel = phone.phone;
            stress = phone.stress;
        }
        if (phone.silence)
        {
            ++pauses;
            inSyllable = syllable = word = 0;
            continue;
        }
        phone.nextSylStressed = nextStress != 0;
        // Only a stress that was found replaces the forward one. In a syllable of "k", "'a", "t"
        // the forward pass gives 0, 1, 1; backward, "t" meets no stress yet and keeps its 1, and
        // "k" gets 1 from the vowel.
        if (stress != 0)
            phone.sylStress = static_cast<int>(stress);
        if (phone.wordEnd)
            nextPos = std::exchange(pos, phone.curPOS);
        phone.nextPOS = nextPos;
        // Nothing here tells accents, so spoken phones get 0 while pauses keep their -1.
        phone.prevSylAccent = phone.sylAccent = phone.nextSylAccent = 0;
        if (phone.syllableEnd)
        {
            ++syllable;
            inSyllable = 1;
        }
        else
        {
            ++inSyllable;
            if (phone.sylVowel.empty())
                phone.sylVowel = vowel;
        }
        if (phone.wordEnd)
        {
            ++word;
            syllable = 1;
        }
        phone.phoneBwd = inSyllable;
        // Both counts include the phone itself, hence the 1 less: "k" in "ka" is first from the
        // front and second from the back, 1 + 2 - 1 = 2 phones. The syllables of the word below
        // work alike.
        phone.sylPhones = inSyllable + phone.phoneFwd - 1;
        phone.sylBwd = syllable;
        phone.wordBwd = word;
        phone.pausesToEnd = pauses;
        phone.wordSyls = syllable + phone.sylFwd - 1;
        // Going backward, a second word or a second pause means that the last word of the sentence
        // has been passed, so the question mark is taken back.
        if (word > 1 || pauses > 1)
            phone.question = 0;
    }
}

}

// The questions of the trees are patterns over this text, like "*-a+*" for the phone itself.
// Order, separators and "x" for what doesn't apply must therefore stay as they are, or the lookups
// end in other leaves.
void THTSProsodyModelData::get_full(std::string& out) const
{
    const auto text = [](const std::string& value) { return value.empty() ? "x" : value; };
    const auto number = [](int value) { return value < 0 ? "x" : std::to_string(value); };
    for (const std::string& piece : {
             text(prevPrevPhone) + '^' + text(prevPhone) + '-' + phone + '+' + text(nextPhone) + '=' + text(nextNextPhone),
             '@' + number(phoneFwd) + '_' + number(phoneBwd),
             "/A:" + number(prevSylStressed) + '_' + number(prevSylAccent),
             "/B:" + number(sylStress) + '-' + number(sylAccent) + '-' + number(sylPhones) + '@' + number(sylFwd) + '-' + number(sylBwd) + '|' + text(sylVowel),
             "/C:" + number(nextSylStressed) + '+' + number(nextSylAccent),
             "/D:" + text(prevPOS),
             "/E:" + text(curPOS) + '+' + number(wordSyls) + '@' + number(wordFwd) + '+' + number(wordBwd),
             "/F:" + text(nextPOS),
             "/H:" + number(pausesToEnd),
             "/T:" + number(question),
         })
        out += piece;
}

void THTSProsodyModel::loadModelData(Files files)
{
    constexpr std::size_t kWindows = 3;  // the value, how it moves, and how that changes

    // A duration leaf has 5 means and 5 variances, one for each state. A pitch leaf has 3 and 3
    // and a weight, 7 numbers in all.
    m_durations.Load(files.durPdf, files.durTree, kStates, false);
    m_logF0.Load(files.lf0Pdf, files.lf0Tree, kWindows, true);
}

void THTSProsodyModel::generate_full_labels(std::span<TProsodyData> sentence, std::span<const TPhoneInfo> phones)
{
    std::vector<Phone> described;
    described.reserve(sentence.size());
    for (const TProsodyData& phone : sentence)
        described.push_back(Describe(phone, phones));
    SetNeighbours(described);
    CountForward(described);
    CountBackward(described);
    for (std::size_t i = 0; i < sentence.size(); ++i)
    {
        sentence[i].full.clear();
        described[i].get_full(sentence[i].full);
    }
}

// Without duration trees only the labels change; the predicted fields keep what they held. Pitch
// needs the durations too, to find the middle state.
void THTSProsodyModel::predict(std::span<TProsodyData> sentence, std::span<const TPhoneInfo> phones) const
{
    constexpr std::size_t kLogF0Variance = 3;  // behind the means

    generate_full_labels(sentence, phones);
    if (m_durations.IsEmpty())
        return;
    for (TProsodyData& phone : sentence)
    {
        // One leaf, found under the first state, holds all five states. The phone's duration is
        // the sum of their means, its variance the sum of their variances.
        const std::span<const float> durations = m_durations.Find(kFirstState, phone.full);
        const auto means = durations.first(kStates), variances = durations.subspan(kStates);
        phone.durationMean = std::accumulate(means.begin(), means.end(), 0.0f);
        phone.durationVari = std::accumulate(variances.begin(), variances.end(), 0.0f);
        if (m_logF0.IsEmpty())
            continue;

        // Finds the state in which half the duration is reached. With means 2, 3, 10, 3, 2 the
        // half is 10; the sums 2 and 5 fall short, 15 doesn't, so it is state 4. The bound keeps a
        // negative total from running past the last state.
        int middle = kFirstState;
        for (float passed = means[0]; passed < phone.durationMean / 2 && middle < kFirstState + static_cast<int>(kStates) - 1;)
            passed += means[static_cast<std::size_t>(++middle - kFirstState)];
        // Reads the pitch value's own mean and variance from the leaf; how it moves isn't used.
        const auto predict = [&](int state, float& mean, float& variance) {
            const std::span<const float> leaf = m_logF0.Find(state, phone.full);
            mean = leaf[0];
            variance = leaf[kLogF0Variance];
        };
        predict(kFirstState, phone.lf0StartMean, phone.lf0StartVari);
        predict(middle, phone.lf0MidMean, phone.lf0MidVari);
        predict(kFirstState + static_cast<int>(kStates) - 1, phone.lf0EndMean, phone.lf0EndVari);
    }
}

}
