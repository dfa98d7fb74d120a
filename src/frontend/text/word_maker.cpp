#include "frontend/text/word_maker.h"

#include "util/characters.h"
#include "frontend/data/automaton.h"
#include "frontend/data/lexicon.h"
#include "frontend/language_dependent.h"
#include "frontend/text/number_forms.h"
#include "frontend/text/token_types.h"

#include <algorithm>
#include <deque>

namespace qlv::frontend {

namespace {

// Patterns that feed each other end here: no sentence grows without end.
constexpr int kMostPasses = 50;
constexpr std::size_t kMostBytesMade = 8'000'000;
constexpr std::size_t kLongestText = 65'536;
constexpr std::size_t kLongestWord = 4'000;

constexpr std::string_view kSeparators = " _,;";

constexpr std::uint8_t MarkOf(char separator)
{
    switch (separator)
    {
    case '_': return BREAK_none;
    case ',': return BREAK_minor;
    case ';': return BREAK_major;
    default: return BREAK_unset;
    }
}

// The end of a word that begins at `begin`.
std::size_t EndOfWord(std::string_view text, std::size_t begin, std::string_view separators)
{
    std::size_t end = std::min(text.find_first_of(separators, begin), text.size());
    if (end - begin > kLongestWord)
        for (end = begin + kLongestWord; end + 3 > begin + kLongestWord && util::IsInsideCharacter(text[end]);)
            --end;  // not within a character
    return end;
}

// Turns the tokens of one sentence into words.
class CNormalizer
{
public:
    // Without a language it makes no words.
    CNormalizer(const CTokenPattern& patterns, ILanguageDependent* language, CUtterance& utterance, const CDFA& reader,
                const CLexicon& lexicon, const CNumberForms& forms)
        : m_patterns(patterns), m_language(language), m_utterance(utterance), m_reader(reader), m_lexicon(lexicon), m_forms(forms)
    {
    }

    std::uint32_t Process()
    {
        for (const CToken* token = m_utterance.m_tokens.m_first; token; token = token->m_next)
            m_tokens.push_back(token);
        // What has a turn is about numbers.
        const bool hasNumber = std::ranges::any_of(m_tokens, [](const CToken* token) { return token->m_type == T_NUMBER; });
        for (std::uint16_t turn = 1; hasNumber && turn <= kTurns; ++turn)
            if (const std::uint32_t result = ProcessTokenGeneration(turn))
                return result;
        if (const std::uint32_t result = ProcessTokenGeneration(0))
            return result;
        return m_language ? ProcessWordGeneration() : 0;
    }

    std::string Text() const
    {
        std::string text;
        const CToken* before = nullptr;
        for (const CToken* token : m_tokens)
        {
            if (before && before->m_type == T_LATIN && token->m_type == T_LATIN)
                text += ' ';
            text += token->m_type == T_SSML_BREAK ? "," : token->m_text;
            before = token;
        }
        return text;
    }

private:
    std::uint32_t ProcessTokenGeneration(std::uint16_t turn);
    std::uint32_t ProcessWordGeneration();
    std::uint32_t GenerateToken(const TokenPattern& pattern, Tokens tokens, std::vector<CIndexedToken>& output);
    std::uint32_t GenerateWord(const TokenPattern& pattern, Tokens tokens);
    PatternAction InForm(PatternAction action, Tokens tokens) const;
    std::uint32_t Read(const PatternAction& action, const CToken& token);
    std::uint32_t LookUp(const PatternAction& action, const CToken& token);
    void CopyPart(const PatternAction& action, const CToken& token);
    std::uint32_t AddNewWords(const _sTypeParameterForAddNewWords& parameter);

    std::span<const PatternAction> ActionsOf(const TokenPattern& pattern) const
    {
        return StoredPatterns::Part(m_patterns.Tables().actions, pattern.first_action, pattern.actions);
    }

    static std::uint8_t MarkOf(const PatternAction& action) { return action.mark <= BREAK_markup ? action.mark : std::uint8_t{BREAK_unset}; }

    const CTokenPattern& m_patterns;
    ILanguageDependent* m_language;
    CUtterance& m_utterance;
    const CDFA& m_reader;
    const CLexicon& m_lexicon;
    const CNumberForms& m_forms;

    std::vector<CIndexedToken> m_tokens;
    std::deque<CToken> m_made;         // tokens that patterns wrote
    std::size_t m_bytes_made = 0;      // their size
    CRunText m_text;                   // what the current pattern has written
    std::string m_read;                // a reading, on its way into m_text
    std::uint16_t m_reader_state = 0;  // where the last reading ended
};

bool IsSame(const CToken* a, const CToken* b)
{
    return a == b || (a->m_type == b->m_type && a->m_text == b->m_text);
}

// How many tokens a pattern uses up: at least the one it began with.
std::size_t AdvanceOf(const TokenPattern& pattern, Tokens tokens)
{
    return std::clamp<std::size_t>(pattern.advance, 1, tokens.size());
}

// The token that an action reads. Beyond the sentence there is nothing to read.
const CToken& TokenOf(const PatternAction& action, Tokens tokens)
{
    static const CToken kNoToken;
    return action.token < tokens.size() ? *tokens[action.token] : kNoToken;
}

bool ReadsToken(const PatternAction& action) { return action.opcode >= PatternAction::Copy && action.opcode <= PatternAction::LookUp; }

// "Билет стоит" may be {1} and a pronunciation: the word that this one stands for, if no action reads it, but all others.
const CToken* UnreadWord(std::span<const PatternAction> actions, Tokens tokens)
{
    const CToken* found = nullptr;
    for (std::size_t i = 0; i < tokens.size(); ++i)
    {
        const bool isWord = tokens[i]->m_type == T_LATIN || tokens[i]->m_type == T_CYRILLIC;
        if (!isWord || std::ranges::any_of(actions, [&](const PatternAction& action) { return ReadsToken(action) && action.token == i; }))
            continue;
        if (found)
            return nullptr;
        found = tokens[i];
    }
    return found;
}

std::uint32_t CNormalizer::ProcessTokenGeneration(std::uint16_t turn)
{
    // Patterns look ahead, never back. So from a token on where a search began in the last pass, all stays as it is if
    // nothing behind it has changed.
    std::vector<CIndexedToken> output;
    std::vector<bool> wasSearched, isSearched;
    std::size_t endOfChanges = m_tokens.size();
    for (int pass = 0; pass < kMostPasses; ++pass)
    {
        std::size_t changed = 0;  // up to here
        bool hasChanged = false;
        output.clear();
        isSearched.clear();
        for (std::size_t i = 0; i < m_tokens.size();)
        {
            const Tokens rest = Tokens(m_tokens).subspan(i);
            if (i >= endOfChanges && wasSearched[i])
            {
                output.insert(output.end(), rest.begin(), rest.end());
                isSearched.insert(isSearched.end(), wasSearched.begin() + static_cast<std::ptrdiff_t>(i), wasSearched.end());
                break;
            }
            isSearched.push_back(true);
            const TokenPattern* pattern = m_patterns.SearchTokenPattern(m_patterns.Tables().token_entries, rest, turn);
            if (!pattern)
            {
                output.push_back(m_tokens[i++]);
                continue;
            }
            const std::size_t begin = output.size(), advance = AdvanceOf(*pattern, rest);
            if (const std::uint32_t result = GenerateToken(*pattern, rest, output))
                return result;
            if (m_bytes_made > kMostBytesMade)
                return 0;
            isSearched.resize(output.size());
            if (!std::ranges::equal(Tokens(output).subspan(begin), rest.first(advance), IsSame))
            {
                changed = output.size();
                hasChanged = true;
            }
            i += advance;
        }
        if (!hasChanged)
            break;
        m_tokens.swap(output);
        wasSearched.swap(isSearched);
        endOfChanges = changed;
    }
    return 0;
}

std::uint32_t CNormalizer::GenerateToken(const TokenPattern& pattern, Tokens tokens, std::vector<CIndexedToken>& output)
{
    const std::size_t before = output.size();
    std::size_t kept = 0;
    m_text.Clear();
    for (const PatternAction& action : ActionsOf(pattern))
    {
        const CToken& token = TokenOf(action, tokens);
        std::uint32_t result = 0;
        switch (action.opcode)
        {
        case PatternAction::TokenNothing: break;
        case PatternAction::TokenLiteral: m_text.Append(m_patterns.Literal(action), nullptr); break;
        case PatternAction::TokenCopy: m_text.Append(token.m_text, &token); break;
        case PatternAction::TokenRead: result = Read(action, token); break;
        case PatternAction::TokenLookUp: result = LookUp(action, token); break;
        default: result = kPatternNoTokenAction; break;
        }
        if (result != 0)
            return result;
        if (action.flags & PatternAction::kHold)
            continue;

        CToken& made = m_made.emplace_back();
        made.m_type = action.type;
        made.m_text = m_text.Text();
        m_bytes_made += sizeof made + made.m_text.size();
        made.m_ssml = tokens.front()->m_ssml;
        for (const CRunText::Piece& piece : m_text.Pieces())
            if (piece.token)
            {
                made.m_source.Widen(piece.token->m_source);
                made.m_ssml = piece.token->m_ssml;
            }
        if (!made.m_source.IsSet())
            for (const CToken* used : tokens.first(AdvanceOf(pattern, tokens)).subspan(kept))
                made.m_source.Widen(used->m_source);
        // What stays as it is in front is no source of what comes behind it.
        if (action.opcode == PatternAction::TokenCopy && output.size() - before == kept && kept + 1 < AdvanceOf(pattern, tokens) && &token == tokens[kept])
            ++kept;
        output.push_back(&made);
        m_text.Clear();
    }
    return 0;
}

std::uint32_t CNormalizer::ProcessWordGeneration()
{
    for (std::size_t i = 0; i < m_tokens.size();)
    {
        const Tokens rest = Tokens(m_tokens).subspan(i);
        const TokenPattern* pattern = m_patterns.SearchTokenPattern(m_patterns.Tables().word_entries, rest);
        if (!pattern)
        {
            ++i;
            continue;
        }
        if (const std::uint32_t result = GenerateWord(*pattern, rest))
            return result;
        i += AdvanceOf(*pattern, rest);
    }
    return 0;
}

std::uint32_t CNormalizer::GenerateWord(const TokenPattern& pattern, Tokens tokens)
{
    m_text.Clear();
    std::uint32_t wordType = WORD_read;
    std::uint32_t breakMs = 0;
    for (const PatternAction& action : ActionsOf(pattern))
    {
        const CToken& token = TokenOf(action, tokens);
        const std::size_t written = m_text.Text().size();
        std::uint8_t mark = MarkOf(action);
        std::uint32_t result = 0;
        switch (action.opcode)
        {
        case PatternAction::LiteralSpelled:
        case PatternAction::LiteralPhonemes:
            wordType = action.opcode == PatternAction::LiteralSpelled ? WORD_spelled : WORD_phonemes;
            [[fallthrough]];
        case PatternAction::Literal:
            m_text.Append(m_patterns.Literal(action), action.opcode == PatternAction::LiteralPhonemes
                                                          ? UnreadWord(ActionsOf(pattern), tokens.first(AdvanceOf(pattern, tokens))) : nullptr);
            break;
        case PatternAction::CopySpelled:
        case PatternAction::CopyMarked:
            wordType = action.opcode == PatternAction::CopySpelled ? WORD_spelled : WORD_pattern;
            [[fallthrough]];
        case PatternAction::Copy:
            if (token.m_type != T_SSML_BREAK)
            {
                m_text.Append(token.m_text, &token);
                break;
            }
            mark = BREAK_markup;
            breakMs = token.m_ssml ? token.m_ssml->m_break_ms : 0;
            if (CWord* last = m_utterance.m_words.m_last)
            {
                // Without a length it takes no comma's pause away.
                if (breakMs > 0 || !IsBeforePause(*last))
                {
                    last->m_break = BREAK_markup;
                    last->m_break_ms = breakMs;
                }
            }
            else
            {
                m_text.Append(" ", &token);
                wordType = WORD_break;
            }
            break;
        case PatternAction::CopyPart: CopyPart(action, token); break;
        case PatternAction::Read: result = Read(InForm(action, tokens), token); break;
        case PatternAction::LookUp:
            result = LookUp(InForm(action, tokens), token);
            if (result == 0 && m_text.Text().size() == written)  // not all words have another form
                result = LookUp(action, token);
            break;
        case PatternAction::Pause:
            if (CWord* last = m_utterance.m_words.m_last; last && last->m_break != BREAK_markup)
                last->m_break = MarkOf(action);
            break;
        default: result = kPatternNoWordAction; break;
        }
        if (result != 0)
            return result;
        if (m_text.Text().empty() || ((action.flags & PatternAction::kHold) && action.opcode != PatternAction::LiteralPhonemes))
            continue;

        result = AddNewWords({
            .m_run_text = m_text.Text(),
            .m_run_pieces = m_text.Pieces(),
            .m_run_token = tokens.front(),
            .m_run_last = tokens[AdvanceOf(pattern, tokens) - 1],
            .m_run_words = pattern.tokens,
            .m_run_word_type = wordType,
            .m_run_pos = action.pos,
            .m_run_break = mark,
            .m_run_break_ms = breakMs,
        });
        if (result != 0)
            return result;
        wordType = WORD_read;
        m_text.Clear();
    }
    return 0;
}

// The action with the rule or table that the words around ask for.
PatternAction CNormalizer::InForm(PatternAction action, Tokens tokens) const
{
    const auto begin = static_cast<std::size_t>(tokens.data() - m_tokens.data());
    action.operand = m_forms.Choose(action, m_tokens, begin + action.token);
    return action;
}

std::uint32_t CNormalizer::Read(const PatternAction& action, const CToken& token)
{
    if (!m_reader.IsLoaded())
        return 0;
    const bool goesOn = (action.operand >> 16 & 0xFF) != 0;
    if (!goesOn)
        m_reader_state = static_cast<std::uint16_t>(action.operand);
    m_read.clear();
    if (!m_reader.Rewrite(token.m_text, m_reader_state, m_read))
        return kNormalizerBadByte;
    m_text.Append(m_read, &token);
    return 0;
}

std::uint32_t CNormalizer::LookUp(const PatternAction& action, const CToken& token)
{
    if (!m_lexicon.IsLoaded())
        return 0;
    if (action.operand >= m_lexicon.GetNumberOfTables())
        return kPatternNoTable;
    m_text.Append(m_lexicon.Find(action.operand, token.m_text).value_or(std::string_view()), &token);
    return 0;
}

void CNormalizer::CopyPart(const PatternAction& action, const CToken& token)
{
    const auto size = static_cast<std::int64_t>(token.m_text.size());
    std::int64_t begin = static_cast<std::int16_t>(action.operand & 0xFFFF);
    std::int64_t end = static_cast<std::int16_t>(action.operand >> 16);
    begin = begin < 0 ? begin + size : begin;
    end = end <= 0 ? end + size : end;
    if (begin < 0 || end < 0)
        return;
    if (end < begin)
        std::swap(begin, end);
    if (begin < size)
        m_text.Append(std::string_view(token.m_text).substr(static_cast<std::size_t>(begin), static_cast<std::size_t>(end - begin)), &token);
}

std::uint32_t CNormalizer::AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    const std::uint32_t result = m_language->Normalize_AddNewWords(parameter);
    if (result != kStepNotHandled)
        return result;
    CTokenPattern::Normalize_AddNewWords(m_utterance, parameter);
    return 0;
}

}

void CRunText::Append(std::string_view text, const CToken* token)
{
    text = text.substr(0, kLongestText - m_text.size());
    if (text.empty())
        return;
    if (m_pieces.empty() || m_pieces.back().token != token)
        m_pieces.push_back({m_text.size(), token});
    m_text += text;
}

void CRunText::Clear()
{
    m_text.clear();
    m_pieces.clear();
}

std::uint32_t CTokenPattern::Process(ILanguageDependent& language, CUtterance& utterance, const CDFA& reader, const CLexicon& lexicon,
                                     const CNumberForms& forms) const
{
    return CNormalizer(*this, &language, utterance, reader, lexicon, forms).Process();
}

std::uint32_t CTokenPattern::Rewrite(CUtterance& utterance, const CDFA& reader, const CLexicon& lexicon, std::string& text) const
{
    const CNumberForms noForms;
    CNormalizer normalizer(*this, nullptr, utterance, reader, lexicon, noForms);
    const std::uint32_t result = normalizer.Process();
    text = normalizer.Text();
    return result;
}

CWord& AddNewWord(CUtterance& utterance, const _sTypeParameterForAddNewWords& parameter, std::size_t begin, std::size_t end)
{
    CWord& word = utterance.m_words.Append();
    word.m_text = parameter.m_run_text.substr(begin, end - begin);
    word.m_word_type = parameter.m_run_word_type;
    word.m_break_ms = parameter.m_run_break_ms;
    if (parameter.m_run_pos != 0)
        word.m_pos = parameter.m_run_pos;

    // The first piece that the word touches has its way with the speech.
    const std::span<const CRunText::Piece> pieces = parameter.m_run_pieces;
    auto piece = std::ranges::upper_bound(pieces, begin, {}, &CRunText::Piece::begin);
    piece -= piece != pieces.begin();
    const CToken* const speaker = piece != pieces.end() && piece->token ? piece->token : parameter.m_run_token;
    for (; piece != pieces.end() && piece->begin < end; ++piece)
        if (piece->token)
            word.m_source.Widen(piece->token->m_source);
    if (!word.m_source.IsSet())
    {
        word.m_source = parameter.m_run_token->m_source;
        word.m_source.Widen(parameter.m_run_last->m_source);
    }
    if (speaker->m_ssml && speaker->m_ssml->m_has_prosody)
    {
        word.m_has_prosody = 1;
        word.m_rate = speaker->m_ssml->m_rate;
        word.m_pitch = speaker->m_ssml->m_pitch;
        word.m_volume = speaker->m_ssml->m_volume;
    }
    return word;
}

void CTokenPattern::Normalize_AddNewWords(CUtterance& utterance, const _sTypeParameterForAddNewWords& parameter)
{
    const std::string_view text = parameter.m_run_text;
    if (parameter.m_run_word_type == WORD_break)
    {
        AddNewWord(utterance, parameter, 0, text.size()).m_break = parameter.m_run_break;
        return;
    }

    // The blanks of a pronunciation stand between its phonemes.
    const std::string_view separators = parameter.m_run_word_type == WORD_phonemes ? std::string_view() : kSeparators;
    CWord* word = nullptr;
    for (std::size_t begin = 0; (begin = text.find_first_not_of(separators, begin)) != std::string_view::npos;)
    {
        const std::size_t end = EndOfWord(text, begin, separators);
        word = &AddNewWord(utterance, parameter, begin, end);
        begin = end;
        if (end < text.size() && separators.find(text[end]) != std::string_view::npos)
        {
            word->m_break = MarkOf(text[end]);
            ++begin;
        }
    }
    if (word && parameter.m_run_break != BREAK_unset)
        word->m_break = parameter.m_run_break;
}

}
