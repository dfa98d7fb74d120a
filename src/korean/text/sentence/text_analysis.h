// The text side of the Korean engine: one sentence after the other becomes phone units.
//
//   GetSentence          the next sentence as tokens             sentences.h
//   ProcSpecialPattern   numbers, addresses, formulas ...        normalise/special_patterns.h
//   clean_up.h           brackets, line ends, quotes
//   GetKoreanTaggingResult   words into morphemes                ktagger/ktagger.h
//   GetKoreanParsingResult   who belongs to whom                 parser/parser.h
//   LinguisticCode       how it all sounds                       pronunciation/linguistic_code.h
#pragma once

#include "korean/text/types/elist.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/up_list.h"

#include <functional>
#include <string>

namespace qlv::korean {

struct KTaggerInstance;

// A sentence on its way, as far as it has come.
struct SentenceInWork
{
    TokenList tokens;
    std::string text;
    EojList eojeols;
    TaggedList morphs;
    Elist elist;
    const KTaggerInstance* tagger = nullptr;  // has all analyses that the morphemes were chosen from
};

enum class Stage { Tokens, Eojeols, Morphemes, Parsed };

// Shown the sentence behind each stage that it goes through.
using StageObserver = std::function<void(Stage, const SentenceInWork&)>;

enum class TextResult
{
    Done = 0,           // the text is used up, or a stop was asked for
    Sentence = 1,       // or control tags without a word
    Unreadable = -1,    // nothing of this sentence can be spoken; others may follow
};

TextResult TextAnalysis(TTSThread& engine, UPList& units, const StageObserver& observer = {});

}
