// The kinds of tokens that a sentence is cut into. A token of one character has the
// type of that character, see UNICODE_GetType.
#pragma once

#include "util/character_types.h"

#include <cstdint>
#include <span>

namespace qlv::frontend {

using TokenType = util::CharacterType;
using enum util::CharacterType;

constexpr std::uint32_t kTokenTypes = NOT_USED_T_END_OF_STATIC_TOKEN + 1;

class CStaticTokens
{
public:
    static std::uint32_t GetNumberOfStaticTokens() { return kTokenTypes; }
    static const char* GetStaticTokenName(std::uint32_t type);  // null beyond the last type

    // Types whose tokens carry a text worth asking for.
    static std::span<const TokenType> GetIndexableTokens();
};

}
