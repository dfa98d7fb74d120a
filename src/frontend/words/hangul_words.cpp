#include "frontend/words/hangul_words.h"

#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>
#include <string>
#include <vector>

namespace qlv::frontend {
namespace {

constexpr std::size_t kLettersOfSyllable = 3;  // "_" stands for a missing final consonant
constexpr char32_t kSilentInitial = U'ㅇ';

std::string NamesOf(const std::string& text, const HangulSounds& sounds)
{
    std::string letterText(text.size() * 3 + 1, 0);
    letterText.resize(HANGUL_SyllableToJaso(letterText.data(), text.c_str()));
    const std::vector<util::Character> letters = util::CharactersOf(letterText);

    std::string names;
    const auto append = [&](std::span<const HangulSound> table, std::size_t letter, bool beforeVowel) {
        const auto sound = std::ranges::find_if(table, [&](const HangulSound& s) { return s.letters.find(letters[letter].m_code) != s.letters.npos; });
        if (sound != table.end())
            names.append(beforeVowel && sound->before_vowel ? sound->before_vowel : sound->names) += ' ';
    };
    for (std::size_t i = 0; i + kLettersOfSyllable <= letters.size(); i += kLettersOfSyllable)
    {
        const std::size_t next = i + kLettersOfSyllable;
        append(sounds.initials, i, false);
        append(sounds.vowels, i + 1, false);
        append(sounds.finals, i + 2, next < letters.size() && letters[next].m_code == kSilentInitial);
    }
    return names;
}

}

void ReadHangulWords(CUtterance& utterance, const HangulSounds& sounds)
{
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == WORD_pattern)
        {
            word->m_text = NamesOf(word->m_text, sounds);
            word->m_word_type = WORD_phonemes;
        }
}

}
