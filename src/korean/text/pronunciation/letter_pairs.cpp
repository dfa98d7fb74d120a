/*
 * Guesses whether a Latin word is better spelled out, from how common its letter pairs are and
 * whether its phones can be spoken. LoadEnglishBigram fills the shared table EngBigram, which
 * IsAbbreviation then sums over the word. Load first: with an empty table each score is 0 and each
 * word counts as an abbreviation.
 */
#include "korean/text/pronunciation/letter_pairs.h"

#include "util/ascii.h"
#include "util/byte_reader.h"
#include "util/numbers.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace qlv::korean {

namespace {

constexpr int kLetters = 26;
std::array<std::uint32_t, kLetters * kLetters> EngBigram;

// Of two capitals; null when one of them is anything else.
std::uint32_t* CountOf(int first, int second)
{
    return util::IsAsciiCapital(first) && util::IsAsciiCapital(second) ? &EngBigram[static_cast<std::size_t>((first - 'A') * kLetters + second - 'A')] : nullptr;
}

}

void LoadEnglishBigram(const DataFiles& files)
{
    using Record = std::array<std::uint8_t, 8>;  // two letters, scrambled, and their count with the high byte first
    // Cleared before the file is opened, so a missing file leaves zeros and no older counts.
    EngBigram.fill(0);
    const std::optional<CFileBytes> bytes = files("english.bg");
    if (!bytes)
        return;
    util::CByteReader in(*bytes);
    // The division rounds down, so a partial record at the end is left out.
    std::vector<Record> records;
    if (!in.Read(static_cast<std::uint32_t>(in.Remaining() / sizeof(Record)), records))
        return;
    for (Record& r : records)
    {
        XOR_MASK(r.data(), 4);
        if (std::uint32_t* const count = CountOf(r[0], r[1]))
            *count = std::uint32_t{r[4]} << 24 | std::uint32_t{r[5]} << 16 | std::uint32_t{r[6]} << 8 | r[7];
    }
}

bool IsAbbreviation(std::string_view word, std::string_view phones)
{
    constexpr std::size_t kShort = 4;
    constexpr std::uint64_t kLikeAWord = 12;
    if (word.size() < kShort)
        return true;
    std::uint64_t score = 0;
    // A pair with a character other than a letter adds nothing, so "A-TO" is scored by TO alone.
    for (std::size_t i = 1; i < word.size(); ++i)
        if (const std::uint32_t* const count = CountOf(util::AsciiCapital(word[i - 1]), util::AsciiCapital(word[i])))
            score += *count;
    // Capitals need twice the score: a sum of 13 passes in "Natx" but becomes 6 in "NATX", below
    // 12.
    const bool isCapitals = std::ranges::none_of(word, util::IsAsciiSmall);
    return score / (isCapitals ? 2 : 1) < kLikeAWord || !Readable(phones);
}

bool Readable(std::string_view phones)
{
    const auto isOneOf = [](char phone, std::string_view all) { return all.find(phone) != all.npos; };
    const auto isOnset = [&](char phone) { return isOneOf(phone, "gndrmbsjcktphqfvxzGDBJH"); };
    const auto isFinal = [&](char phone) { return isOneOf(phone, "KNTLMPOR"); };
    const auto isGlide = [&](char phone) { return isOneOf(phone, "wy"); };
    char before = '\0';
    for (const char phone : phones)
    {
        // `before` stays the phone in front of the length mark, so a final may follow a long
        // vowel.
        if (phone == ':')
            continue;
        // A phone in none of the three lists acts as a vowel, and a final needs one right before
        // it.
        if (isFinal(phone) && (before == '\0' || isOnset(before) || isFinal(before) || isGlide(before)))
            return false;
        if ((isOnset(phone) && isOnset(before)) || (isGlide(phone) && isGlide(before)))
            return false;
        before = phone;
    }
    return before != '\0' && !isOnset(before);
}

}
