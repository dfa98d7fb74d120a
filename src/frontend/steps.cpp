#include "frontend/steps.h"

#include "frontend/language_data.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"

#include <utility>

namespace qlv::frontend {

std::uint32_t CGenericSteps::PreTokenize()
{
    if (m_utterance.Pieces().empty())
        return kSentenceEmpty;
    const CDFA& automaton = m_data.m_pre_tokenizer;
    if (!automaton.IsLoaded())
        return 0;
    return m_utterance.RewriteSentence([&](std::string& text) -> std::uint32_t {
        std::uint16_t state = 0;
        std::string output;
        if (!automaton.Rewrite(text, state, output))
            return kPreTokenizerBadByte;
        if (output.empty() && m_utterance.Pieces().size() == 1)
            return kSentenceEmpty;
        text = std::move(output);
        return 0;
    });
}

std::uint32_t CGenericSteps::Tokenize()
{
    return m_data.m_lexer.IsLoaded() ? m_data.m_lexer.Process(m_utterance)
                                      : CLexer::Process(m_utterance, m_language.GetLexerMode());
}

std::uint32_t CGenericSteps::Normalize()
{
    if (m_data.m_patterns.IsLoaded())
        return m_data.m_patterns.Process(m_language, m_utterance, m_data.m_normalizer, m_data.m_lexicon);
    for (const CToken* token = m_utterance.m_tokens.m_first; token; token = token->m_next)
    {
        CWord& word = m_utterance.m_words.Append();
        word.m_text = token->m_text;
        word.m_source = token->m_source;
    }
    return 0;
}

std::uint32_t CGenericSteps::PoSTag()
{
    const CGPoS& lexicon = m_data.m_pos_lexicons[0];
    if (lexicon.IsLoaded())
        for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
            word->m_pos = word->m_g2p_pos = lexicon.Find(word->m_text.c_str());
    return 0;
}

std::uint32_t CGenericSteps::G2P()
{
    PronounceWords(m_utterance, m_data, m_language, m_context.language);
    return 0;
}

namespace {

// Whether a syllable ends after `at`. `next` are the phonemes behind it, 0 past the
// word's last. Once the word has had a vowel, the consonant before the next vowel
// begins a syllable, with its semivowel; NG and NF stay behind.
bool EndsSyllable(const ILanguageDependent& language, std::uint16_t at, const std::uint16_t (&next)[3])
{
    const auto isVowel = [&](std::uint16_t id) { return language.bVowel(id); };
    const auto isSemivowel = [&](std::uint16_t id) { return language.bSemiVowel(id); };
    const auto isCoda = [&](std::uint16_t id) { return language.bNG(id) || language.bNF(id); };
    const auto isOnset = [&](std::uint16_t id) { return language.bConsonant(id) && !isCoda(id); };

    if (isVowel(at) && (isVowel(next[0]) || (isSemivowel(next[0]) && isVowel(next[1]))))
        return true;
    if (isCoda(at) && (isVowel(next[0]) || ((language.bConsonant(next[0]) || isSemivowel(next[0])) && isVowel(next[1]))))
        return true;
    if (isOnset(next[0]) && isVowel(next[1]))
        return true;
    return (isSemivowel(next[0]) || isOnset(next[0])) && isSemivowel(next[1]) && isVowel(next[2]);
}

}

std::uint32_t CGenericSteps::Syllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        const auto nextInWord = [&](const CPhoneme* phoneme) {
            return phoneme && phoneme != word->m_last_phoneme ? phoneme->m_next : nullptr;
        };

        CSyllable* syllable = nullptr;
        bool hadVowel = false;
        for (CPhoneme* phoneme = word->m_first_phoneme; phoneme && phoneme->m_id != 0; phoneme = nextInWord(phoneme))
        {
            if (!syllable)
                Adopt(*word, *(syllable = &m_utterance.m_syllables.Append()));
            Adopt(*syllable, *phoneme);
            if (m_language.bVowel(phoneme->m_id))
            {
                phoneme->m_long = m_language.bLongVowel(phoneme->m_id);
                phoneme->m_stress = m_language.GetVowel_Stress(phoneme->m_id);
                syllable->m_stress = phoneme->m_stress;
                syllable->m_nucleus = phoneme;
                hadVowel = true;
            }

            bool ends = phoneme->m_flag != 0;
            if (word->m_pronunciation_state != PRONUNCIATION_syllables)
            {
                std::uint16_t next[3] = {};
                const CPhoneme* ahead = phoneme;
                for (std::uint16_t& id : next)
                    id = (ahead = nextInWord(ahead)) ? ahead->m_id : 0;
                ends = hadVowel && EndsSyllable(m_language, phoneme->m_id, next);
            }
            if (ends)
                syllable = nullptr;
        }
    }
    return 0;
}

std::uint32_t CGenericSteps::PhraseBreak()
{
    BuildPhrases(m_utterance, PhraseEnd::AtPause);
    return 0;
}

}
