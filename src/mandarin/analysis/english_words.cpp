/*
 * Finds a reading for a Latin word by trying its sources in a fixed order. A voice with English
 * sounds and valid data gets English phonemes. Otherwise the word is looked up in two tables, the
 * first of which holds finished syllables and the second English phonemes. What neither knows is
 * read by the letter trees if it looks like a word, and spelled if not. Phonemes from the table
 * and from the trees pass through Transliterate to become Chinese sounds.
 */
#include "mandarin/analysis/english_words.h"

#include "mandarin/analysis/english_reader.h"
#include "mandarin/tables/english_table.h"

#include <algorithm>
#include <iterator>

namespace qlv::mandarin {
namespace {

// Indexed by the distance from 'a', so the order must stay alphabetical: "x" is 23 and gives "ee1
// k s iz5".
constexpr const char* CHINESE_english_letters[] = {
    "ei1",     "b ii1",    "s ei1", "d ii4",  "ii4",       "ee1 f",  "j ii1", "ee1 q", "ai1",                // A to I
    "j ei1",   "k ei1",    "ai2 l ou5", "ai2 m uu4", "en1", "ou1",   "p ii1", "k iu1", "aa1 r",              // J to R
    "ai2 s iz3", "t ii1",  "iu1",   "ui1",    "d aa1 b iz1 l iu1",   "ee1 k s iz5",    "ub4",  "z ei4",     // S to Z
};
static_assert(std::size(CHINESE_english_letters) == 26);

std::string Spell(std::string_view word)
{
    std::string reading;
    for (const char c : word)
        if (const int letter = (c | 0x20) - 'a'; letter >= 0 && letter < 26)
            reading.append(CHINESE_english_letters[letter]) += ' ';
    return reading;
}

// What Chinese initials and finals come nearest to English phonemes. The first row that
// the text begins with counts.
struct Sound
{
    std::string_view phonemes;
    std::string_view pieces;
};
// Longer rows must stay before the shorter ones they begin with: if "aa" came before "aa ng", the
// nasal would be read on its own.
constexpr Sound kSounds[] = {
    {"aa ng", "ab1 "}, {"iy ng", "ig1 "}, {"uw ng", "uf1 "}, {"ax ng", "eb1 "}, {"ah ng", "eb1 "}, {"ao ng", "aa1 ob1 "}, {"eh ng", "eb1 "},
    {"ae ng", "eb1 "}, {"uh ng", "uf1 "}, {"ey ng", "ee1 ig1 "}, {"ay ng", "aa1 ig1 "}, {"ow ng", "ou1 "}, {"aw ng", "aa1 uf1 "},
    {"oy ng", "oo1 uf1 "}, {"ea ng", "eb1 "}, {"ia ng", "ii1 ab1 "}, {"oh ng", "ob1 "}, {"ua ng", "uu1 ab1 "}, {"ih ng", "ig1 "},
    {"w aa", "ua1 "}, {"w iy", "ui1 "}, {"w uw", "uu1 "}, {"w ax", "ue1 "}, {"w ah", "ue1 "}, {"w eh", "ue1 "}, {"w ae", "ue1 "},
    {"w uh", "uu1 "}, {"w ih", "ui1 "}, {"w oh", "uo1 "},
    {"y aa", "ia1 "}, {"y iy", "ii1 "}, {"y uw", "iu1 "}, {"y ax", "ie1 "}, {"y ah", "ie1 "}, {"y eh", "ie1 "}, {"y ae", "ie1 "},
    {"y uh", "iu1 "}, {"y ih", "ii1 "}, {"y oh", "io1 "},
    {"aa", "aa1 "}, {"iy", "ii1 "}, {"uw", "uu1 "}, {"ax", "ee1 "}, {"ah", "ee1 "}, {"ao", "ao1 "}, {"eh", "ee1 "}, {"ae", "ee1 "},
    {"uh", "uu1 "}, {"ih", "ii1 "}, {"er", "er1 "}, {"ey", "ei1 "}, {"ay", "ai1 "}, {"ow", "ou1 "}, {"aw", "aa1 uu1 "}, {"oy", "oo1 ii1 "},
    {"ea", "ee1 "}, {"ia", "ia1 "}, {"oh", "oo1 "}, {"ua", "ua1 "}, {"ch", "a "}, {"sh", "o "}, {"zh", "u "}, {"jh", "u "}, {"dh", "d "},
    {"th", "d "}, {"hh", "h "}, {"ng", "uf "},
};

// Consonants of one letter.
constexpr Sound kConsonants[] = {
    {"b", "b "}, {"d", "d "}, {"f", "f "}, {"g", "g "}, {"k", "k "}, {"l", "l "}, {"m", "m "},  {"n", "n "},
    {"p", "p "}, {"r", "r "}, {"s", "s "}, {"t", "t "}, {"v", "b "}, {"w", "uu "}, {"y", "ii "}, {"z", "z "},
};

// "w aa ng" first matches "w aa" and gives "ua1 "; the blank is then skipped, and "ng" adds "uf ".
std::string Transliterate(std::string_view phonemes)
{
    std::string reading;
    const auto begins = [&](const Sound& sound) { return phonemes.starts_with(sound.phonemes); };
    while (!phonemes.empty())
    {
        if (const auto sound = std::ranges::find_if(kSounds, begins); sound != std::end(kSounds))
        {
            reading += sound->pieces;
            phonemes.remove_prefix(sound->phonemes.size());
            continue;
        }
        // True only for an "s" at the very end, which gets a syllable of its own; elsewhere it is
        // a plain "s ".
        if (phonemes == "s")
            reading += "siz5 ";
        else if (phonemes.size() == 1 || phonemes[1] == ' ')
            if (const auto sound = std::ranges::find_if(kConsonants, begins); sound != std::end(kConsonants))
                reading += sound->pieces;
        // Also passes over blanks and whatever no row matches, so each round shortens the text and
        // the loop ends.
        phonemes.remove_prefix(1);
    }
    return reading;
}

// Whether letters look like a word: they have a vowel and no long run without one.
bool IsReadable(std::string_view word)
{
    constexpr std::string_view kVowels = "AEIOUYaeiouy";
    constexpr std::size_t kLongestRun = 3;

    std::size_t run = 0;
    bool hasVowel = false;
    for (const char c : word)
    {
        const bool isVowel = kVowels.find(c) != kVowels.npos;
        hasVowel = hasVowel || isVowel;
        run = isVowel ? 0 : run + 1;
        // A fourth character in a row that isn't a vowel rules the word out, as in "astnsa".
        if (run > kLongestRun)
            return false;
    }
    return hasVowel;
}

}

std::string CHINESE_ReadEnglishWord(const EnglishReaders& readers, std::string_view word)
{
    constexpr std::size_t kLongestWord = 127;  // that letter trees are made for

    // Both conditions are needed: without valid letter trees in the data, even a voice with
    // English sounds gets the Chinese ones.
    if (readers.has_english_sounds && CHIENSE_ENGLISH_G2P_IsValid(readers.data))
        return CHINESE_ENGLISH_G2P_Process(readers.data, word);
    if (const std::string_view known = FindWordInSyllables(word); !known.empty())
        return std::string(known) + ' ';
    if (const std::string_view known = FindWordInPhonemes(word); !known.empty())
        return Transliterate(known);
    // Single letters and overlong words never reach the trees; they end up in Spell.
    const bool canRead = word.size() > 1 && word.size() <= kLongestWord && IsReadable(word) && readers.letters.IsLoaded();
    return canRead && !IsSpelledWord(word) ? Transliterate(readers.letters.Process(word)) : Spell(word);
}

}
