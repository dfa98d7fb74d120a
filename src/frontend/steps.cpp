#include "frontend/steps.h"

#include "frontend/labels/label_layout.h"
#include "frontend/language_data.h"
#include "frontend/text/shouting.h"
#include "frontend/words/breaths.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/syllables.h"
#include "util/ascii.h"

#include <algorithm>
#include <utility>

namespace qlv::frontend {
namespace {

// Where people say "NGO" for "NGOs".
constexpr _eTypeLanguage kWithoutPlurals[] = {
    LANGUAGE_hi_IN, LANGUAGE_id_ID, LANGUAGE_ja_JP, LANGUAGE_ko_KR,         LANGUAGE_ms_MY, LANGUAGE_th_TH,
    LANGUAGE_tr_TR, LANGUAGE_vi_VN, LANGUAGE_zh_CN, LANGUAGE_zh_CN_classes, LANGUAGE_zh_HK, LANGUAGE_zh_TW,
};

// Few words have letters that are alike behind the first one. They have one byte or two.
bool MayBeDrawnOut(std::string_view word)
{
    for (std::size_t at = 2; at < word.size(); ++at)
        if (word[at] == word[at - 1] || (at > 2 && word[at] == word[at - 2] && word[at - 1] == word[at - 3]))
            return true;
    return false;
}

}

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
    const std::uint32_t result = m_data.m_lexer.IsLoaded() ? m_data.m_lexer.Process(m_utterance)
                                                            : CLexer::Process(m_utterance, m_language.GetLexerMode());
    if (std::ranges::count(kWithoutPlurals, m_context.language) > 0)
        for (CToken* token = m_utterance.m_tokens.m_first; token; token = token->m_next)
            if (!util::CapitalsOfPlural(token->m_text).empty())
                token->m_text.pop_back();
    return result;
}

std::uint32_t CGenericSteps::PostTokenize()
{
    const auto said = [&](const LetterRow& row) { return m_language.LettersSaid(row); };
    for (CToken* token = m_utterance.m_tokens.m_first; token; token = token->m_next)
        if ((token->m_type == T_LATIN || token->m_type == T_CYRILLIC || token->m_type == T_GREEK) && MayBeDrawnOut(token->m_text))
            token->m_text = WithoutDrawing(token->m_text, said);
    return 0;
}

std::uint32_t CGenericSteps::Normalize()
{
    if (m_context.language != LANGUAGE_tr_TR)  // which pairs its letters otherwise, and reads capitals itself
        SoftenShouting(m_utterance, m_data);
    if (m_data.m_patterns.IsLoaded())
        return m_data.m_patterns.Process(m_language, m_utterance, m_data.m_normalizer, m_data.m_lexicon, m_data.m_number_forms);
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

std::uint32_t CGenericSteps::PostPoSTag()
{
    constexpr std::size_t kBreaths = 5;
    if (m_context.options.predicts_phrase_breaks)
        AddBreaths(m_utterance, m_data.m_trees[kBreaths]);
    return 0;
}

std::uint32_t CGenericSteps::G2P()
{
    PronounceWords(m_utterance, m_data, m_language, m_context.language);
    return 0;
}

std::uint32_t CGenericSteps::Syllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        MarkVowels(m_language, *word);
        CutByClasses(m_utterance, m_language, *word);
    }
    return 0;
}

std::uint32_t CGenericSteps::PhraseBreak()
{
    BuildPhrases(m_utterance, PhraseEnd::AtPause);
    return 0;
}

std::uint32_t CGenericSteps::GenerateLabel() { return WriteLabels(m_context, {.rows = kStored<kStandardLabel>}); }

}
