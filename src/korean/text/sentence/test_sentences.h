// For tests: what the reader makes of a text, as text.
#pragma once

#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/sentence/sentences.h"

#include <string>

namespace qlv::korean {

inline std::string TextOf(const TokenList& tokens)
{
    std::string text;
    for (const TokenNode* t = tokens.head(); t; t = t->next)
        text += t->text + (t->blankSize != 0 && t->next ? " " : "");
    return datakit::Utf8(text);
}

// The rest of the engine's text: sentences in "|", each behind its class.
inline std::string SentencesOf(TTSThread& engine)
{
    std::string all;
    for (;;)
    {
        TokenList sentence;
        const SentenceKind kind = GetSentence(engine, sentence);
        if (kind == SentenceKind::None)
            return all;
        all += (all.empty() ? "" : "|") + (kind == SentenceKind::Unreadable ? "-" : engine.sentenceClass + TextOf(sentence));
    }
}

inline std::string SentencesOf(std::string_view utf8)
{
    TTSThread engine;
    InitTextData(engine, Ks(utf8), 0, /*areTagsEnabled=*/true);
    return SentencesOf(engine);
}

}
