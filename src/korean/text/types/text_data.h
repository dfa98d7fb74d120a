// The text being spoken, and how far it has been cut into sentences. The engine makes one
// for each text (InitTextData).
#pragma once

#include "korean/text/types/tokens.h"

#include <array>
#include <cstddef>
#include <string>

namespace qlv::korean {

// What ClassifyLine made of a line.
enum class LineCategory
{
    None = 0,
    Alone = 1,      // a title, an item of a list
    Skipped = 2,    // empty, or all the same sign
    Continues = 3,  // in the next line
};

struct LFInfo
{
    int lineNumber = 0;
    int length = 0;            // in bytes, with one for the line's end
    int indent = 0;            // -1: skipped as white space
    bool hasColon = false;     // near the line's start
    SentTokenNode* first = nullptr;
    std::size_t startIndex = 0;
    LineCategory category = LineCategory::None;
    char sentenceClass = 0;    // G or T
};

struct TextData
{
    std::string text;               // between #BEGINTEXT(..)# and #ENDTEXT(..)#
    std::size_t readPosition = 0;

    // Lines of the pre-sentence: the tokens read, but not cut into sentences yet.
    SentTokenList preSentence;
    std::array<LFInfo, 11> lines;
    int lineCount = 0;
    int currentLine = 0;            // that the next sentence begins on
    int lineLength = 0;             // bytes read on the line at hand
    int lineNumber = 0;             // in the whole text
    int firstLineNumber = 0;        // of the sentence at hand
    bool endedByMark = true;        // not at a limit
    bool isIndentCounted = false;
    bool continuesLine = false;     // on which the one before it ended

    std::string sentence;           // its last characters tell a question from a statement
    std::size_t nextStart = 0;      // of the text behind the sentence

    bool areTagsEnabled = false;    // these three by the text's begin mark
    std::size_t textStart = 0;
    int offsetUnit = 0;             // 1: highlight offsets count two for each character
    bool opensSingleQuote = true;   // the next undirected quote
    bool opensDoubleQuote = true;
    int appendedStop = -1;          // place of the full stop that InitTextData added
};

}
