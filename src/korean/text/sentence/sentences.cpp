#include "korean/text/sentence/sentences.h"

#include "korean/text/normalise/user_dictionary.h"
#include "korean/text/reader/characters.h"
#include "korean/text/sentence/lines.h"
#include "korean/text/sentence/sentence_ends.h"
#include "korean/text/reader/token_lists.h"

#include <algorithm>

namespace qlv::korean {

namespace {

// Limits of what is read at once, and of a sentence.
constexpr std::size_t kPreSentenceBytes = 765;
constexpr int kPreSentenceLines = 7;  // that are complete
constexpr std::size_t kSentenceBytes = 509;
constexpr int kSentenceEojeols = 49;
constexpr int kSentenceLines = 4;

// --- A text that is too long is cut at the best place before the limit ---

bool IsOpeningSign(std::string_view text)
{
    return IsListed(text, "‘,“,「,『,▶"_ks) || (text >= "㉠"_ks && text <= "⑮"_ks) || (text >= "㈀"_ks && text <= "⒂"_ks);
}

bool IsDigitSeparator(const SentTokenNode& comma)
{
    return comma.prev && comma.prev->charClass == kDigit && comma.blankSize == 0 && comma.next &&
           comma.next->charClass == kDigit;
}

// The last token before the cut, from behind `head` to `tail`.
SentTokenNode* SearchProperEnd(const SentTokenNode* head, SentTokenNode* tail)
{
    for (const std::string_view clauseEnd : {"며"_ks, "나"_ks})
        for (SentTokenNode* t = tail; t != head; t = t->prev)
            if (t->text.ends_with(clauseEnd))
            {
                if (t->blankSize != 0)
                    return t;
                if (t != tail && t->next->text.starts_with(','))
                    return t->next;
            }
    for (SentTokenNode* t = tail; t != head; t = t->prev)
        if (t->charClass == kSymbol)
        {
            if (IsOpeningSign(t->text))
                return t->prev;
            if (t->text == "," && !IsDigitSeparator(*t))
                return t;
        }
    for (SentTokenNode* t = tail; t != head; t = t->prev)
        if (t->blankSize != 0)
            return t;
    return tail;
}

// --- The pre-sentence ---

// Goes to the first character that is no white space. True when a new line began on the way.
bool SkipWhiteSpace(TTSThread& engine)
{
    TextData& data = *engine.textData;
    bool isNewLine = data.lineLength == 0;
    data.lines[0] = {};
    for (;;)
    {
        std::size_t start = 0;
        const KsChar c = GetCharParseCtrlTag(engine, data.readPosition, start);
        if (c == '\n')
        {
            isNewLine = true;
            data.lineLength = data.lines[0].indent = 0;
        }
        else if (c != 0 && AsiaCharClass(c) == kBlank)
        {
            ++data.lineLength;
            ++data.lines[0].indent;
        }
        else
        {
            data.readPosition = data.lines[0].startIndex = start;
            return isNewLine;
        }
    }
}

void InitSentTokenNode(TTSThread& engine, KsChar c, char charClass, std::size_t start)
{
    TextData& data = *engine.textData;
    SentTokenNode token;
    AppendChar(token.text, c);
    token.charClass = charClass;
    token.startIndex = start;
    token.line = data.lineCount;
    token.controlTags = std::exchange(engine.controlTags, {});

    // A single dash or the like before the first word only decorates it.
    if (SentTokenNode* const only = data.preSentence.head(); only && !only->next)
        if (IsListed(only->text, "-,·,;,:,>"_ks) || only->text == ",")
            if (charClass == kLatin || charClass == kKorean)
            {
                MoveCtrlTag(only->controlTags, token.controlTags);
                data.preSentence.Clear();
            }
    if (SentTokenNode* const last = data.preSentence.tail(); last && !token.controlTags.empty() && last->blankSize == 0)
        last->blankSize = 1;
    data.preSentence.Append(std::move(token));
}

void StateTransition(TTSThread& engine, char previousClass, char charClass, KsChar c, std::size_t start)
{
    SentTokenNode* const tail = engine.textData->preSentence.tail();
    if (charClass == kBlank || c == '\n')
        UpdateBlankSize(tail->blankSize, c);
    else if (charClass == previousClass && charClass != kSymbol && charClass != kUnreadable && engine.controlTags.empty())
        AppendChar(tail->text, c);
    else
        InitSentTokenNode(engine, c, charClass, start);
}

// What is behind `last` will be read again.
void CutPreSentence(TTSThread& engine, SentTokenNode& last)
{
    TextData& data = *engine.textData;
    const SentTokenList rest = data.preSentence.CutFrom(last.next);
    if (rest.empty())
        return;
    // Reading goes on behind the tags of the first token, and comes upon all others again.
    engine.controlTags = std::move(rest.head()->controlTags);
    data.readPosition = rest.head()->startIndex;
    data.lineCount = last.line;
    data.lineLength = static_cast<int>(data.readPosition - data.lines[last.line].startIndex);
    CloseLine(data);
}

// False when the text is used up.
bool GetPreSentList(TTSThread& engine)
{
    TextData& data = *engine.textData;
    data.lineCount = 0;
    const bool continuesLine = !SkipWhiteSpace(engine);
    if (data.readPosition >= data.text.size())
        return false;

    const std::size_t begin = data.readPosition;
    char previousClass = kBlank;
    KsChar previous = 0;
    bool endedByMark = false;
    do
    {
        std::size_t start = 0;
        const KsChar c = GetCharParseCtrlTag(engine, data.readPosition, start);
        const char charClass = AsiaCharClass(c);
        StateTransition(engine, previousClass, charClass, c, start);
        LFcheck(data, c, previous);
        SentTokenNode& tail = *data.preSentence.tail();
        previousClass = charClass;
        if (IsTokenTooLong(tail.text, charClass))
        {
            previousClass = kBlank;
            if (charClass == kLatin)
                AddBlank(tail.blankSize, 1);
        }
        previous = c;
        endedByMark = IsPreSentEnd(engine, tail, c);
    } while (!endedByMark && data.readPosition - begin <= kPreSentenceBytes && data.lineCount <= kPreSentenceLines);

    if (previous != '\n' && previous != 0)
        CloseLine(data);
    if (!endedByMark)
        CutPreSentence(engine, *SearchProperEnd(data.preSentence.head(), data.preSentence.tail()));
    ClassifyLine(data, continuesLine, endedByMark);
    return true;
}

// --- Sentences ---

// Takes the first token away; its tags go to the next one.
void DropFirst(TTSThread& engine)
{
    SentTokenList& tokens = engine.textData->preSentence;
    SentTokenNode* const first = tokens.head();
    MoveCtrlTag(first->controlTags, first->next ? first->next->controlTags : engine.controlTags);
    tokens.Erase(first);
}

SentTokenNode* FindSentenceEnd(TTSThread& engine)
{
    const TextData& data = *engine.textData;
    SentTokenNode* const first = data.preSentence.head();
    const auto cut = [&](SentTokenNode* last) {
        engine.wasCut = true;
        return SearchProperEnd(first, last);
    };
    int eojeols = 1;
    for (SentTokenNode* t = first;; t = t->next)
    {
        const bool isLong = t->startIndex - first->startIndex + 3 * t->text.size() > kSentenceBytes ||
                            eojeols > kSentenceEojeols;
        if (isLong && t != first)
            return cut(t->prev);
        eojeols += t->blankSize != 0;
        if (!t->next || IsSentEndIndirectQuote(*t))
            return t;
        if (t->next->line != t->line)
        {
            if (data.lines[t->line].category != LineCategory::Continues)
                return t;
            if (t->next->line - first->line >= kSentenceLines)
                return cut(t);
        }
    }
}

// Empty when the pre-sentence is used up.
TokenList GetSentList(TTSThread& engine)
{
    TextData& data = *engine.textData;
    SentTokenList& tokens = data.preSentence;
    while (!tokens.empty() && data.lines[tokens.head()->line].category == LineCategory::Skipped)
        DropFirst(engine);
    if (tokens.empty())
        return {};

    SentTokenNode* const last = FindSentenceEnd(engine);
    engine.sentenceClass = data.lines[last->line].sentenceClass;
    SentTokenList rest = tokens.CutFrom(last->next);
    TokenList sentence;
    data.sentence.clear();
    for (SentTokenNode* t = tokens.head(); t; t = t->next)
    {
        data.sentence += t->text;
        if (t->blankSize != 0)
            data.sentence += ' ';
        TokenNode token;
        static_cast<TokenText&>(token) = std::move(*t);
        token.startOffset = static_cast<int>(token.startIndex - data.textStart);
        token.endOffset = token.startOffset + static_cast<int>(token.text.size()) - 1;
        sentence.Append(std::move(token));
    }
    tokens = std::move(rest);
    return sentence;
}

// Takes unreadable tokens away; their tags stay with what follows.
void DeleteInvalidToken(TTSThread& engine, TokenList& sentence)
{
    for (TokenNode* t = sentence.head(); t;)
    {
        if (t->charClass != kUnreadable)
        {
            t = t->next;
            continue;
        }
        if (t->prev)
            AddBlank(t->prev->blankSize, t->blankSize);
        SentTokenNode* const later = engine.textData->preSentence.head();
        MoveCtrlTag(t->controlTags, t->next ? t->next->controlTags : later ? later->controlTags : engine.controlTags);
        t = sentence.Erase(t);
    }
}

// --- The sentence's class ---

// The item again and again, or with commas between.
bool IsListOfLikes(const TokenList& sentence)
{
    const TokenNode* const first = sentence.head();
    const TokenNode* const second = first->next;
    if (!second)
        return false;
    const auto isLike = [first](const TokenNode& t) {
        return t.charClass == first->charClass && t.text.size() == first->text.size();
    };
    if (first->charClass != kSymbol && second->charClass == first->charClass)
    {
        for (const TokenNode* t = second; t; t = t->next)
            if (!isLike(*t))
                return false;
        return first->text.size() < 3;
    }
    if (!second->text.starts_with(',') || !second->next || second->next->charClass != first->charClass)
        return false;
    bool isComma = true;
    for (const TokenNode* t = second; t; t = t->next, isComma = !isComma)
        if (isComma ? !t->text.starts_with(',') : !isLike(*t))
            return false;
    return first->text.size() < 2;
}

// The class of a sentence that is this item only; 0 for any other.
char ItemClass(const TokenNode& t)
{
    constexpr int kLargestItem = 30;
    if (t.charClass == kDigit)
    {
        const bool isNumber = t.text.size() == 1 || (t.text.size() == 2 && t.text[0] != '0');
        return isNumber && std::stoi(t.text) <= kLargestItem ? 'X' : 0;
    }
    if (t.charClass == kLatin)
        return t.text.size() == 1 ? 'Y' : 0;
    if (t.charClass != kKorean || t.text.size() != 2)
        return 0;
    if (IsListed(t.text, "영,공,일,이,삼,사,오,육,칠,팔,구,십"_ks))
        return 'X';
    // The syllables that lists count with, and children read from the wall.
    return IsListed(t.text, "가,거,고,구,그,기,나,너,노,누,느,니,다,더,도,두,드,디,라,러,로,루,르,리,"
                            "마,머,모,무,므,미,바,버,보,부,브,비,사,서,소,수,스,시,"
                            "아,어,오,우,으,이,자,저,조,주,즈,지,차,처,초,추,츠,치,카,커,코,쿠,크,키,"
                            "타,터,토,투,트,티,파,퍼,포,푸,프,피,하,허,호,후,흐,히"_ks) ? 'Z' : 0;
}

void SentClassAdjust(TTSThread& engine, const TokenList& sentence)
{
    if (sentence.empty() || engine.sentenceClass == 'N')
        return;
    if (IsListOfLikes(sentence))
        engine.sentenceClass = 'L';
    const TokenNode* const end = sentence.head()->next;
    const bool isAlone = !end || (!end->next && end->text.size() == 1 &&
                                  std::string_view(",.!:").find(end->text[0]) != std::string_view::npos);
    if (const char itemClass = ItemClass(*sentence.head()); itemClass && isAlone)
        engine.sentenceClass = itemClass;
}

}

bool InitTextData(TTSThread& engine, std::string_view text, std::uint32_t number, bool areTagsEnabled)
{
    if (engine.textData)
        return false;
    auto data = std::make_unique<TextData>();
    text = text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
    const std::string id = std::to_string(number);
    data->text = "#BEGINTEXT(" + id + ", " + (areTagsEnabled ? "1" : "0") + ", 1)#";
    data->text += text;
    std::ranges::replace(data->text, '\0', ' ');  // to the reader a NUL is the text's end
    if (text.empty() || std::string_view(",.?!").find(text.back()) == std::string_view::npos)
    {
        data->appendedStop = static_cast<int>(text.size());
        data->text += '.';
    }
    data->text += "#ENDTEXT(" + id + ")#";
    engine.textData = std::move(data);
    engine.continuesSentence = engine.wasCut = false;
    return true;
}

void CloseTextData(TTSThread& engine)
{
    engine.textData.reset();
    engine.controlTags.clear();
    engine.pendingTokens.Clear();
}

SentenceKind GetSentence(TTSThread& engine, TokenList& sentence)
{
    if (!engine.pendingTokens.empty())
    {
        sentence = std::move(engine.pendingTokens);
        engine.continuesSentence = true;
        engine.wasCut = false;
        return SentenceKind::Rest;
    }
    engine.continuesSentence = std::exchange(engine.wasCut, false);
    while ((sentence = GetSentList(engine)).empty())
        if (!GetPreSentList(engine))
            return SentenceKind::None;
    ApplyUSRDict(engine, sentence);
    SentClassAdjust(engine, sentence);
    DeleteInvalidToken(engine, sentence);
    return !sentence.empty() ? SentenceKind::Sentence
         : engine.controlTags.empty() ? SentenceKind::Unreadable : SentenceKind::None;
}

}
