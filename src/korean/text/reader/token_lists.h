// How characters gather to tokens, for the text's own sentences and for texts that take
// the place of its words.
#pragma once

#include "korean/text/codes/ks_text.h"
#include "korean/text/types/tokens.h"

#include <string_view>

namespace qlv::korean {

// A token of this class takes no further character.
bool IsTokenTooLong(std::string_view text, char charClass);

// Counts a blank, tab or line feed behind a token; saturates.
void UpdateBlankSize(std::uint8_t& blankSize, KsChar character);
void AddBlank(std::uint8_t& blankSize, int size);

// The tokens of a text without tags. All take place and offsets of `origin`, and end with
// `endOffset`. Blanks at its start are dropped.
TokenList MakeTokenListFromString(std::string_view text, const TokenNode& origin, int endOffset);

// `token` takes in the next one.
void MergeWithNextToken(TokenList& list, TokenNode& token);

}
