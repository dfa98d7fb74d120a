/*
 * Writes the label of one phone: a window of five phone names, then fields on tone, break,
 * syllable and word positions. Places beyond the table are called "x". Pauses and English phones
 * get fixed fields, since only Chinese phones have values to fill in.
 */
#include "mandarin/analysis/labels.h"

#include "util/strings.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace qlv::mandarin {
namespace {

constexpr std::ptrdiff_t kNeighbours = 2;  // on each side

struct Names
{
    std::array<std::string, 2 * kNeighbours + 1> names;
    std::string& operator[](std::ptrdiff_t distance) { return names[static_cast<std::size_t>(distance + kNeighbours)]; }
};

// What a label calls a phone that stands at a distance from its own.
std::string NameOf(const std::string& phone, std::ptrdiff_t distance, bool hasStraightVocoder)
{
    if (phone == "pau3")
        return "sp";
    // The name depends on where the pause stands: "t" right after the label's own phone, "p" one
    // further, and "sp" elsewhere.
    if (phone == "pau2")
        return distance == 1 ? "t" : distance == 2 ? "p" : "sp";
    if (phone.starts_with('E'))
        return phone;
    const bool isR = phone.size() == 2 && phone[0] == 'r' && phone[1] >= '1' && phone[1] <= '5';
    return isR && hasStraightVocoder ? "rr" : phone.substr(0, 2);
}

}

std::string WriteLabel(const CHINESE_InfoLab& table, std::size_t record, bool hasStraightVocoder)
{
    constexpr std::int32_t kMostPhraseWords = 18;

    Names names;
    for (std::ptrdiff_t distance = -kNeighbours; distance <= kNeighbours; ++distance)
    {
        const CHINESE_PhoneRecord* neighbour = GetValueMyVector(table, static_cast<std::ptrdiff_t>(record) + distance);
        names[distance] = neighbour ? NameOf(neighbour->phone, distance, hasStraightVocoder) : "x";
    }
    std::string label = names[-2] + '^' + names[-1] + '-' + names[0] + '+' + names[1] + '=' + names[2];
    if (names[0].starts_with('E'))
        return label + "/x_x/S:0@0_0/U:0=0_0/T:0";
    if (names[0] == "sp" || names[0] == "lp")
        return label + "/x_x/S:x@x_x/U:x=x_x/T:x";

    const CHINESE_PhoneRecord& r = table[record];
    const bool isBeforePause = names[1] == "sp" || names[1] == "lp";
    // Reads the next record unchecked, so a Chinese phone must never be the last one; a pause has
    // to follow.
    const bool isInsideWord = !isBeforePause && table[record + 1].wordIndex == r.wordIndex;
    // Breaks 1 and 2 become 0 and 1, higher ones stay as they are, and inside a word it is 0.
    const std::int32_t breakClass = isInsideWord ? 0 : r.wordBreak == 1 ? 0 : r.wordBreak == 2 ? 1 : r.wordBreak;

    char fields[128];
    SPRINTF(fields, sizeof fields, "/%c_%d/S:%d@%d_%d/U:%d=%d_%d/T:%d", names[0] == "rr" ? 'x' : r.tone, breakClass, r.syllablePosInWord,
            r.syllablePosFromWordEnd, r.wordSyllables, r.wordPosInPhrase, r.wordPosFromPhraseEnd, std::min(r.phraseWords, kMostPhraseWords),
            r.wordsToSentenceEnd == 1);
    return label + fields;
}

}
