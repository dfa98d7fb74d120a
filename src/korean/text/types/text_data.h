// The text being spoken, and how far it has been cut into sentences. InitTextData makes one
// for each text.
#pragma once

#include "korean/text/types/tokens.h"

#include <array>
#include <cstddef>
#include <memory>
#include <string>

namespace qlv::korean {

// How a line of the text goes on.
enum class LineCategory
{
    Alone,      // a title, an item of a list
    Skipped,    // empty, or all the same sign
    Continues,  // in the next line
};

struct LFInfo
{
    std::size_t startIndex = 0;  // in the text
    int length = 0;              // in bytes, with one for the line's end
    int indent = 0;              // blanks at its start, and the line's end if there is nothing else
    bool hasColon = false;       // near its start
    LineCategory category = LineCategory::Alone;
    char sentenceClass = 'G';    // 'T' for a title
};

struct KTaggerInstance;             // see ktagger/ktagger.h

struct TextData
{
    std::string text;               // between #BEGINTEXT(..)# and #ENDTEXT(..)#
    std::size_t readPosition = 0;

    // The lines that were read, but not cut into sentences yet.
    SentTokenList preSentence;
    std::array<LFInfo, 11> lines;
    int lineCount = 0;
    int lineLength = 0;             // bytes read on the last line

    std::string sentence;           // the one at hand; its last characters tell a question

    bool areTagsEnabled = false;    // said by the text's begin mark
    std::size_t textStart = 0;      // behind that mark
    bool opensSingleQuote = true;   // the next undirected quote
    bool opensDoubleQuote = true;
    int appendedStop = -1;          // place of the full stop that InitTextData added

    std::shared_ptr<KTaggerInstance> tagger;  // made with the first sentence: a new one for each would take longer than short ones
};

}
