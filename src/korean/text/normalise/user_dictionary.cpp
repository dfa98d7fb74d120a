/*
 * Loads pairs of source and replacement and puts the replacements into a sentence's token list.
 * Loading parses the lines that aren't blank and hands the entries to the engine only when all of
 * them are right. Applying walks the tokens, seeks each entry's source from the current token on
 * and swaps what it finds for new tokens, keeping control tags, offsets and blanks in step. The
 * token count worked out at loading tells the search how far to reach, so it has to agree with the
 * way sentences are cut into tokens.
 */
#include "korean/text/normalise/user_dictionary.h"

#include "korean/text/reader/characters.h"
#include "korean/text/reader/token_lists.h"
#include "util/ascii.h"

#include <fstream>
#include <new>
#include <optional>
#include <string_view>

namespace qlv::korean {

namespace {

// The limits for text and word are in bytes: a word of 40 holds 20 Hangul syllables in CP949.
constexpr std::size_t kLongestText = 128;
constexpr std::size_t kLongestWord = 40;
constexpr std::size_t kMostEntries = 300;
constexpr std::streamsize kLongestLine = 999;
constexpr std::string_view kWhiteSpace = " \t\r\n";

// The text between two braces.
struct Group
{
    std::string text;
    bool beginsWord = false;
    bool endsWord = false;
};

// Takes the next group from the line.
UserDictCode GetUSRDictWordList(std::string_view& line, Group& group)
{
    line.remove_prefix(std::min(line.find_first_not_of(kWhiteSpace), line.size()));
    if (!line.starts_with('{'))
        return UserDictCode::Syntax;
    line.remove_prefix(1);
    // A search by bytes will do, since a brace is never the second byte of a CP949 character.
    // Without a closing brace the loop below runs to the line's end, and a limit that is passed
    // there is reported before the syntax error.
    const std::size_t end = line.find('}');
    std::size_t wordSize = 0;
    for (char c : line.substr(0, end))
    {
        if (c == '\t')
            c = ' ';
        // Blanks before the text only set the flag, and later runs shrink to one blank. So " 서울
        // 시 " is kept as "서울 시" with both flags set. The blank at the end is taken off after the
        // loop, but counts towards the 128 bytes until then.
        if (c == ' ' && group.text.empty())
            group.beginsWord = true;
        else if (c != ' ' || group.text.back() != ' ')
        {
            if (group.text.size() == kLongestText)
                return UserDictCode::SourceTooLong;
            if (c != ' ' && wordSize == kLongestWord)
                return UserDictCode::SourceWordTooLong;
            group.text += c;
        }
        wordSize = c == ' ' ? 0 : wordSize + 1;
    }
    if (group.text.empty())
        return UserDictCode::EmptySource;
    if (group.text.ends_with(' '))
    {
        group.text.pop_back();
        group.endsWord = true;
    }
    if (end == line.npos)
        return UserDictCode::Syntax;
    line.remove_prefix(end + 1);
    return UserDictCode::Loaded;
}

// How many tokens the text makes in a sentence.
int CountTokens(std::string_view text)
{
    int count = 0;
    char previous = kInvalid;
    for (std::size_t at = 0; at < text.size(); at += CharSize(text, at))
    {
        const KsChar c = CharAt(text, at);
        const char charClass = CharSize(text, at) == 2
            ? CharClass2Byte(static_cast<std::uint8_t>(c >> 8), static_cast<std::uint8_t>(c))
            : CharClass(static_cast<std::uint8_t>(c));
        // A run of one class counts once, but each symbol counts by itself, so two symbols in a
        // row make two tokens. A character of class kInvalid adds nothing, yet makes the next one
        // count even if its class is that of the run before.
        count += charClass != kInvalid && (charClass == kSymbol || charClass != previous);
        previous = charClass;
    }
    return count;
}

// Whether the text holds a mark that could end a sentence.
bool IsSentEndTag(std::string_view text)
{
    KsChar first = 0, before = 0;
    for (std::size_t at = 0; at < text.size(); at += CharSize(text, at))
    {
        const KsChar c = CharAt(text, at);
        const std::string_view mark = text.substr(at, CharSize(text, at)), rest = text.substr(at + mark.size());
        const KsChar next = rest.empty() ? 0 : CharAt(rest, 0);
        if (c == '!' || c == '?' || mark == "…"_ks || mark == "○"_ks || mark == "◎"_ks || mark == "▲"_ks ||
            (mark == "―"_ks && before == '\n'))
            return true;
        if (c == '.')
        {
            const char nextClass = AsiaCharClass(next);
            // A single capital behind a blank or another stop is taken for an initial, as in "the
            // J. Smith", and its stop ends nothing.
            const bool isInitial = util::IsAsciiCapital(before) && (first == '.' || first == ' ');
            // A stop behind a digit, or between Latin letters, belongs to the text: "3.5" and
            // "a.b" give false here, while "가.나" gives true.
            const bool isInside = next == '.' || next == ',' || next == ')' || AsiaCharClass(before) == kDigit ||
                                  (AsiaCharClass(before) == kLatin && (nextClass == kLatin || nextClass == kDigit)) ||
                                  rest.starts_with("’"_ks) || rest.starts_with("”"_ks);
            if (!isInitial && (next == '\n' || !isInside))
                return true;
        }
        first = before;
        before = c;
    }
    return false;
}

UserDictCode ReadEntry(std::string_view line, USRDictEntry& entry)
{
    Group source, replacement;
    if (const UserDictCode code = GetUSRDictWordList(line, source); code != UserDictCode::Loaded)
        return code;
    // Syntax keeps its code, because 3 more would turn it into EmptySource.
    if (const UserDictCode code = GetUSRDictWordList(line, replacement); code != UserDictCode::Loaded)
        return code == UserDictCode::Syntax ? code : static_cast<UserDictCode>(static_cast<int>(code) + 3);
    if (line.find_first_not_of(kWhiteSpace) != line.npos)
        return UserDictCode::Syntax;
    // Both calls need the text, so they come before it is moved into the entry.
    entry.tokenCount = CountTokens(source.text);
    entry.hasSentenceEnd = IsSentEndTag(source.text);
    entry.source = std::move(source.text);
    entry.sourceBeginsWord = source.beginsWord;
    entry.sourceEndsWord = source.endsWord;
    entry.replacement = std::move(replacement.text);
    entry.replacementBeginsWord = replacement.beginsWord;
    entry.replacementEndsWord = replacement.endsWord;
    return UserDictCode::Loaded;
}

// The next line that holds anything; longer ones come in pieces.
bool NextLine(std::istream& file, std::string& line)
{
    char buffer[kLongestLine + 1];
    do
    {
        file.getline(buffer, sizeof buffer);
        // At the end of the file nothing is extracted and the count is 0. An empty line still
        // counts its line break, and an overlong one fails with 999 bytes in the buffer, so
        // neither stops the reading.
        if (file.bad() || (file.fail() && file.gcount() == 0))
            return false;
        // An overlong line leaves the fail bit set, which would block the next read. Once cleared,
        // the rest follows as a line of its own: 1200 bytes come as 999 and 201.
        if (!file.eof())
            file.clear();
        line = buffer;
    } while (line.find_first_not_of(kWhiteSpace) == line.npos);
    return true;
}

UserDictStatus ReadUSRDictFile(TTSThread& engine, const std::string& path)
{
    std::ifstream file(path);
    if (!file)
        return {UserDictCode::NoFile};
    std::vector<std::string> lines;
    // The limit is checked after a further line was read, so 300 entries pass and the 301st is
    // refused.
    for (std::string line; NextLine(file, line); lines.push_back(std::move(line)))
        if (lines.size() == kMostEntries)
            return {UserDictCode::TooManyEntries};
    if (file.bad())
        return {UserDictCode::NoFile};
    std::vector<USRDictEntry> entries(lines.size());
    // The number reported counts lines that hold something, not lines of the file: behind two
    // empty lines the first entry is still 1.
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (const UserDictCode code = ReadEntry(lines[i], entries[i]); code != UserDictCode::Loaded)
            return {code, static_cast<int>(i) + 1};
    engine.userDictionary = std::move(entries);
    return {};
}

// --- Applying ---

// An entry's source from some token on.
struct Match
{
    TokenNode* last;        // the token it reaches to
    std::size_t rest = 0;   // bytes of that one that it takes; 0 when it takes all of it
};

bool BeginsWord(const TokenNode& token) { return !token.prev || token.prev->blankSize != 0; }

// Tokens are joined with one blank wherever any stand, as in the stored source. For "서울 시" with
// its two tokens, `before` becomes "서울 " and the rest, "시", is compared with the second token.
std::optional<Match> FindSource(const USRDictEntry& entry, TokenNode& first)
{
    const std::string_view source = entry.source;
    const bool isCandidate = source.starts_with(first.text) ||
                             (entry.tokenCount == 1 && std::string_view(first.text).starts_with(source));
    if (!isCandidate || entry.tokenCount == 0 || (entry.sourceBeginsWord && !BeginsWord(first)))
        return {};
    std::string before;
    TokenNode* last = &first;
    for (int i = 1; i < entry.tokenCount; ++i, last = last->next)
    {
        before += last->text;
        if (last->blankSize != 0)
            before += ' ';
        if (!last->next || before.size() > kLongestText)
            return {};
    }
    if (!source.starts_with(before))
        return {};
    const std::string_view rest = source.substr(before.size());
    if (rest == last->text)
        return !entry.sourceEndsWord || last->blankSize != 0 || !last->next ? std::optional(Match{last}) : std::nullopt;
    // Lets a particle follow: "민수" matches the first 4 bytes of the token "민수는". The rest mustn't
    // be empty, since 0 stands for a whole token, and has to be even to end between two-byte
    // characters.
    const bool isPart = !entry.sourceEndsWord && last->charClass == kKorean && !rest.empty() && rest.size() % 2 == 0 &&
                        std::string_view(last->text).starts_with(rest);
    return isPart ? std::optional(Match{last, rest.size()}) : std::nullopt;
}

// Answers the last of the new tokens, or `first` when the replacement holds none.
TokenNode* Replace(TokenList& sentence, const USRDictEntry& entry, TokenNode* first, const Match& match)
{
    const bool isPart = match.rest != 0;
    TokenNode* const last = match.last;
    // The end offset is inclusive: with 4 bytes taken from a token at offset 10 it is 13, and what
    // remains starts at 14.
    const int endOffset = isPart ? last->startOffset + static_cast<int>(match.rest) - 1 : last->endOffset;
    TokenList made = MakeTokenListFromString(entry.replacement, *first, endOffset);
    if (made.empty())
        return first;

    TokenNode* const before = first->prev;
    TokenNode* const behind = isPart ? last : last->next;
    std::uint8_t blankSize = 0;
    // A partly taken token isn't erased, as `behind` is that token itself. Tags of the erased ones
    // move to the first new token, and the last blank seen is kept for the new tail.
    for (TokenNode* t = first; t != behind; t = sentence.Erase(t))
    {
        MoveCtrlTagBehind(t->controlTags, made.head()->controlTags);
        blankSize = t->blankSize;
    }
    if (isPart)
    {
        // Nothing was erased in this case, so the tags at the token's start have to move here.
        // Otherwise they would stand behind the replacement.
        if (first == last)
            MoveCtrlTag(last->controlTags, made.head()->controlTags);
        last->text.erase(0, match.rest);
        last->startIndex += match.rest;
        last->startOffset += static_cast<int>(match.rest);
        // The blank may come from inside the source: "서울 시는" would otherwise become "서울시 는".
        if (made.tail()->charClass == kKorean)
            blankSize = 0;
    }
    made.tail()->blankSize = entry.replacementEndsWord ? 1 : blankSize;
    if (entry.replacementBeginsWord && before)
        before->blankSize = 1;

    // Taken before the list is moved away, as the caller goes on from this token.
    TokenNode* const inserted = made.tail();
    sentence.Insert(behind, std::move(made));
    return inserted;
}

}

UserDictStatus LoadUSRDict(TTSThread* engine, const std::string& path)
{
    if (!engine)
        return {UserDictCode::NoEngine};
    if (!engine->userDictionary.empty())
        return {UserDictCode::AlreadyLoaded};
    try
    {
        // The engine's list is set as the last step, so a failure leaves it empty and loading can
        // be tried again.
        return ReadUSRDictFile(*engine, path);
    }
    catch (const std::bad_alloc&)
    {
        return {UserDictCode::NoMemory};
    }
}

void UnLoadUSRDict(TTSThread* engine)
{
    if (engine)
        engine->userDictionary.clear();
}

UserDictStatus ChangeTTSUsrDict(TTSThread* engine, const std::string& path)
{
    // The old dictionary goes first, as loading refuses to replace one. If the new file fails, the
    // engine is left without any.
    UnLoadUSRDict(engine);
    return engine && !path.empty() ? LoadUSRDict(engine, path) : UserDictStatus{UserDictCode::NoEngine};
}

void ApplyUSRDict(const TTSThread& engine, TokenList& sentence)
{
    if (engine.userDictionary.empty())
        return;
    for (TokenNode* t = sentence.head(); t; t = t->next)
    {
        // Latin tokens that touch belong to one word, so no source may begin at the second.
        if (t->charClass == kLatin && t->prev && t->prev->charClass == kLatin && t->prev->blankSize == 0)
            continue;
        for (const USRDictEntry& entry : engine.userDictionary)
            if (const std::optional<Match> match = FindSource(entry, *t))
                t = Replace(sentence, entry, t, *match);
    }
}

}
