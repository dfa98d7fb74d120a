// Prints how a language says each line of the standard input: the labels of its phonemes,
// vowels with their stress as a digit behind a colon, a blank between phonemes.
//
//     pronounce es_ES build/voices/qlv_es_ES.lng < words
//
// With --words behind it, each word by itself: the text it comes from, its sounds, and "|" if a short
// pause follows, "||" for a long one and "?" or "." at the sentence's end, with a tab between. An empty
// line ends those of a line.
#include "quality/read_lines.h"

#include "frontend/language_data.h"

#include <algorithm>
#include <iostream>
#include <string>
#include <string_view>

using namespace qlv;
using namespace qlv::frontend;

namespace {

std::string SoundOf(const CPhoneme& phoneme, const CLanguageData& data)
{
    const char* const label = data.m_labels.Find(phoneme.m_id);
    const std::string sound = label ? label : "?";
    // Some languages note the digit as a character.
    if (const int stress = phoneme.m_stress >= '0' ? phoneme.m_stress - '0' : phoneme.m_stress)
        return sound + ":" + std::to_string(stress);
    // Others know stress only by the name: "a1" for "a", or for "a0".
    const std::string_view name = data.m_phonemes.FindName(phoneme.m_id) ? data.m_phonemes.FindName(phoneme.m_id) : "";
    const bool hasDigit = name != sound || data.m_phonemes.Find(std::string(name.substr(0, name.size() - 1)) + '0') != 0;
    return hasDigit && (name.ends_with('1') || name.ends_with('2')) ? sound + ":" + name.back() : sound;
}

std::string_view PauseAfter(const CWord& word, const CUtterance& utterance)
{
    if (!word.m_next && utterance.m_break != BREAK_major)
        return utterance.m_break == BREAK_minor ? "|" : "";
    if (!word.m_next)
        return utterance.m_sentence_type == SENTENCE_question ? "?" : ".";
    return !IsBeforePause(word) ? "" : word.m_break == BREAK_minor ? "|" : "||";
}

}

int main(int argc, char** argv)
{
    const bool showsWords = argc == 4 && std::string_view(argv[3]) == "--words";
    if (argc != 3 && !showsWords)
    {
        std::cerr << "usage: pronounce LOCALE DATA_FILE [--words] < WORDS\n";
        return 2;
    }
    return quality::ReadLines("pronounce", argv[1], argv[2], [showsWords](std::string& sounds, const quality::ReadSentence& sentence) {
        const std::string& text = sentence.language.GetSentence();
        for (const CWord* word = sentence.language.GetUtterance().m_words.m_first; word; word = word->m_next)
        {
            if (showsWords)
            {
                // What is rewritten in markup may lie beyond it.
                const auto begin = std::min(static_cast<std::size_t>(word->m_source.m_begin), text.size()), end = static_cast<std::size_t>(word->m_source.m_end);
                sounds += text.substr(begin, end - begin) + '\t';
            }
            const CPhoneme* phoneme = word->m_first_phoneme;
            for (std::uint32_t i = 0; i < word->m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
                sounds += (sounds.empty() || sounds.back() == '\t' ? "" : " ") + SoundOf(*phoneme, sentence.language.GetLanguageData());
            if (showsWords)
                sounds.append(1, '\t').append(PauseAfter(*word, sentence.language.GetUtterance())) += '\n';
        }
    });
}
