/*
 * Gathers characters of one class into tokens and folds blanks into the blankSize of the token
 * before them. MakeTokenListFromString drives the other helpers for a whole text, and
 * MergeWithNextToken takes a border away later. Sizes are bytes of the text's encoding, not
 * characters.
 */
#include "korean/text/reader/token_lists.h"

#include "korean/text/reader/characters.h"
#include "util/ascii.h"

#include <algorithm>

namespace qlv::korean {

bool IsTokenTooLong(std::string_view text, char charClass)
{
    return text.size() >= (charClass == kLatin ? 18 : charClass == kDigit ? 24 : 40);
}

void AddBlank(std::uint8_t& blankSize, int size)
{
    // The sum is an int, so 200 + 100 stops at 255 instead of wrapping to 44.
    blankSize = static_cast<std::uint8_t>(std::min(blankSize + size, 255));
}

void UpdateBlankSize(std::uint8_t& blankSize, KsChar c)
{
    AddBlank(blankSize, c == ' ' ? 1 : c == '\t' ? 8 : c == '\n' ? 100 : 0);
}

TokenList MakeTokenListFromString(std::string_view text, const TokenNode& origin, int endOffset)
{

    TokenList list;
    char previous = kBlank;
    for (std::size_t index = 0; index < text.size();)
    {
        const KsChar c = GetCharFromTextBuf(text, index);
        if (c == 0)
            break;
        const char charClass = AsiaCharClass(c);
        TokenNode* token = list.tail();
        if (charClass == kBlank)
        {
            if (token)
                UpdateBlankSize(token->blankSize, c);
        }
        else
        {
            // iPhone is "i" and "Phone".
            const bool joins = charClass == previous && charClass != kSymbol &&
                               !(charClass == kLatin && util::IsAsciiCapital(c) && util::IsAsciiSmall(token->text.back()));
            if (!joins)
            {
                token = list.Append({});
                token->charClass = charClass;
                token->startIndex = origin.startIndex;
                token->startOffset = origin.startOffset;
                token->endOffset = endOffset;
            }
            AppendChar(token->text, c);
        }
        previous = charClass;
        // A full token ends here: noting a blank as the previous class keeps the next character
        // from joining. Twenty small Latin letters become 18 and 2, parted by a blank of 1; digits
        // get no such blank.
        if (token && IsTokenTooLong(token->text, token->charClass))
        {
            previous = kBlank;
            if (charClass == kLatin)
                AddBlank(token->blankSize, 1);
        }
    }
    return list;
}

void MergeWithNextToken(TokenList& list, TokenNode& token)
{
    // Text, blank and tags are taken over before Erase ends the next token.
    token.text += token.next->text;
    token.blankSize = token.next->blankSize;
    MoveCtrlTagBehind(token.next->controlTags, token.controlTags);
    list.Erase(token.next);
}

}
