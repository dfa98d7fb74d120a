#include "lang/european/norwegian.h"

#include "lang/european/word_lists.h"

#include <algorithm>
#include <string_view>

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { J, R, S, Rs };
constexpr std::string_view kSounds = "j r s rs";

constexpr RulePhonology kNorwegian = {
    LEXER_norwegian, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000, .stress2 = 0x2000}, kSounds, J, U"aeiouyàáäåæèéêòóôöøü", true};

struct WordPair
{
    std::string_view first, second;
};
constexpr WordPair kMelting[] = {
    {"blir", "så"}, {"gjør", "så"}, {"tjener", "så"}, {"er", "så"}, {"har", "så"}, {"var", "så"}, {"vær", "så"},
    {"dager", "siden"}, {"måneder", "siden"}, {"år", "siden"}, {"etter", "sin"}, {"måneder", "sin"}, {"har", "sin"},
    {"viser", "sin"}, {"for", "sin"}, {"hver", "sin"}, {"for", "sine"}, {"for", "sitt"}, {"har", "sitt"}, {"blir", "som"},
    {"egenskaper", "som"}, {"gjør", "som"}, {"hendelser", "som"}, {"når", "som"}, {"virker", "som"}, {"er", "som"}, {"var", "som"}};

constexpr const char* kSeg[] = {"seg"};  // melts with any word

}

CNorwegian::CNorwegian(Context& context) : CLanguageDependent_1(context, kNorwegian) {}

std::uint32_t CNorwegian::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    ReduceRs();
    return 0;
}

bool CNorwegian::bSyllableNucleus(std::uint16_t id) const { return bVowel(id) || id < 0x1000; }

void CNorwegian::ReduceRs()
{
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        CWord& next = *word->m_next;
        if (!word->m_last_phoneme || word->m_last_phoneme->m_id != m_sounds[R] || !next.m_first_phoneme || next.m_first_phoneme->m_id != m_sounds[S])
            continue;
        if (word->m_word_type != WORD_read || next.m_word_type != WORD_read || IsBeforePause(*word))
            continue;
        const bool melts = std::ranges::any_of(kMelting, [&](const WordPair& pair) { return word->m_text == pair.first && next.m_text == pair.second; });
        if (!melts && !IsOneOf(next, kSeg))
            continue;
        m_utterance.RemovePhoneme(*word, *word->m_last_phoneme);
        next.m_first_phoneme->m_id = m_sounds[Rs];
    }
}

}
