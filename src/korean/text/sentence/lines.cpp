#include "korean/text/sentence/lines.h"

#include <algorithm>
#include <array>
#include <span>

namespace qlv::korean {

namespace {

constexpr int kColonNear = 14;    // bytes from the line's start
constexpr int kShortLine = 20;    // stands alone
constexpr int kShortInside = 40;  // ends the paragraph, unless the line before continues

// The first token of each line; null for an empty one.
using FirstTokens = std::array<const SentTokenNode*, std::tuple_size_v<decltype(TextData::lines)>>;

FirstTokens FindFirstTokens(const TextData& data)
{
    FirstTokens firsts{};
    for (const SentTokenNode* token = data.preSentence.tail(); token; token = token->prev)
        firsts[token->line] = token;
    return firsts;
}

bool IsEmpty(const LFInfo& line) { return line.length == line.indent; }
int TextLength(const LFInfo& line) { return line.length - line.indent; }

// Bullets, and numbers or letters in circles and brackets.
bool IsSentStartSymbol(std::string_view text)
{
    struct Range { std::string_view first, last; };
    const Range kRanges[] = {{"㉠"_ks, "⑮"_ks}, {"㈀"_ks, "⒂"_ks}, {"§"_ks, "→"_ks}, {"◁"_ks, "▣"_ks}};
    return std::ranges::any_of(kRanges, [text](const Range& range) { return text >= range.first && text <= range.last; });
}

// "1. " (where a sentence ends) or "1.가", but neither "1.5" nor "1..".
bool IsNumberedLine(const SentTokenNode& token)
{
    if (token.charClass != kDigit || token.text.size() > 2 || token.blankSize != 0)
        return false;
    const SentTokenNode* const stop = token.next;
    if (!stop || !stop->text.starts_with('.'))
        return false;
    if (stop->blankSize != 0)
        return stop->blankSize <= 99;
    return !stop->next || (stop->next->charClass != kDigit && !stop->next->text.starts_with('.'));
}

// The place of a picture.
bool IsSentStartWord(const SentTokenNode& token)
{
    return token.text == "[" && token.next && token.next->text == "Image" && token.next->next &&
           token.next->next->text == "]";
}

bool BeginsItem(const SentTokenNode* token)
{
    return token && (IsSentStartSymbol(token->text) || IsNumberedLine(*token) || IsSentStartWord(*token));
}

bool IsOneSignRepeated(const SentTokenNode* first)
{
    if (!first || first->charClass != kSymbol)
        return false;
    for (const SentTokenNode* t = first->next; t && t->line == first->line; t = t->next)
        if (t->charClass != kSymbol || t->text != first->text)
            return false;
    return true;
}

LineCategory GetLineCategory(std::span<const LFInfo> lines, std::size_t i, const FirstTokens& firsts, bool continuesLine)
{
    using enum LineCategory;
    const LFInfo& line = lines[i];
    const LFInfo* const next = i + 1 < lines.size() ? &lines[i + 1] : nullptr;
    if (!continuesLine)
    {
        if (IsEmpty(line))
            return Skipped;
        if (!next || TextLength(line) < kShortLine)
            return Alone;
        if (IsOneSignRepeated(firsts[i]))
            return Skipped;
    }
    if (next && (next->hasColon || IsEmpty(*next) || BeginsItem(firsts[i + 1])))
        return Alone;
    if (i > 0 && TextLength(line) < kShortInside)
        return lines[i - 1].category == Continues ? Continues : Alone;
    return Continues;
}

char GetLinesentClass(std::span<const LFInfo> lines, std::size_t i, bool endedByMark)
{
    const bool isLast = i + 1 == lines.size();
    if (i == 0)
        return isLast || lines[0].category == LineCategory::Continues ? 'G' : 'T';
    return lines[i - 1].category == LineCategory::Continues || (isLast && endedByMark) ? 'G' : 'T';
}

}

void LFcheck(TextData& data, KsChar c, KsChar previous)
{
    LFInfo& line = data.lines[data.lineCount];
    const bool isLineEnd = c == 0 || c == '\n';
    const int endByte = c == '\n' && previous != '\r';  // CR and LF count as one
    if (line.indent == data.lineLength)
        line.indent += c == ' ' || c == '\t' || c == '\r' || endByte;
    if ((c == ':' || c == ';') && data.lineLength - line.indent <= kColonNear)
        line.hasColon = true;
    data.lineLength += isLineEnd ? endByte : c < 0x100 ? 1 : 2;
    if (isLineEnd)
    {
        CloseLine(data);
        data.lineLength = 0;
    }
}

void CloseLine(TextData& data)
{
    data.lines[data.lineCount].length = data.lineLength;
    ++data.lineCount;
    data.lines[data.lineCount] = {.startIndex = data.readPosition};
}

void ClassifyLine(TextData& data, bool continuesLine, bool endedByMark)
{
    const FirstTokens firsts = FindFirstTokens(data);
    const std::span lines(data.lines.data(), static_cast<std::size_t>(data.lineCount));
    for (std::size_t i = 0; i < lines.size(); ++i)
        lines[i].category = GetLineCategory(lines, i, firsts, continuesLine && i == 0);
    for (std::size_t i = 0; i < lines.size(); ++i)
        lines[i].sentenceClass = GetLinesentClass(lines, i, endedByMark);
}

}
