#include "frontend/text/sentences.h"

#include "frontend/language_data.h"
#include "frontend/text/ordinals.h"
#include "frontend/text/token_types.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <qlv/qlv.h>

#include <algorithm>
#include <optional>

namespace qlv::frontend {
namespace {

constexpr std::size_t kMostBytes = 8000;  // of a sentence, whatever it consists of

// Whether a question or exclamation mark ends something, and no remark within what goes on: "three (!) days", "He came
// (at last!) home", "Stop!, he said". One who asks, "Why?, he said", is heard first.
bool EndsSomething(const CLetterWalk& at)
{
    if (at.before.type == T_ROUND_BRACKET_LEFT || (at.next.type == T_ROUND_BRACKET_RIGHT && at.is_in_brackets))
        return false;
    const std::string_view rest = at.BehindNext();
    const Letter behind = ReadLetter(rest.substr(std::min(rest.find_first_not_of(' '), rest.size())));
    if (at.is_in_brackets && at.before.IsGap() && behind.size > 0 && !behind.IsCapital())
        return false;  // "a sign (as ! or #)" only names it
    return at.next.type != T_COMMA || at.current.type == T_QUESTION_MARK || at.before.type == T_QUESTION_MARK || !behind.IsSmall();
}

// The last mark that ends something decides, wherever it stands.
_eTypeSentence TypeOf(std::string_view sentence, ILanguageDependent* language)
{
    constexpr std::string_view kClosing = "). \t\r\n";  // "He came (at last!)."

    _eTypeSentence type = SENTENCE_statement;
    _eTypeSentence opened = SENTENCE_statement;  // by an inverted mark that no other one closes
    bool asks = false;                           // "Where?!" does, however loudly
    for (CLetterWalk at(sentence.substr(0, sentence.find_last_not_of(kClosing) + 1)); at.current.size > 0; at.Step())
        if (at.current.IsMark())
        {
            asks = at.current.type == T_QUESTION_MARK || (asks && at.before.IsMark());
            opened = SENTENCE_statement;
            if (!at.next.IsMark() && EndsSomething(at) && !(language && language->UtteranceBreak_GoesOnBehindMark(sentence, at.Offset())))
                type = asks ? SENTENCE_question : SENTENCE_exclamation;
        }
        else if (at.current.OpensMark())
            opened = at.current.type == T_QUESTION_MARK_INVERTED ? SENTENCE_question : SENTENCE_exclamation;
        else if (at.current.type == T_FULL_STOP)  // ideographic
            type = SENTENCE_statement;
    return opened != SENTENCE_statement ? opened : type;
}

// Blanks and marks that the former sentence left behind.
std::size_t LeftoverLength(std::string_view text)
{
    std::size_t length = 0;
    bool inStops = false;  // three stops or more; one or two may begin ".5"
    for (CLetterWalk at(text); at.current.size > 0; at.Step())
    {
        inStops = at.current.IsStop() && (inStops || (at.next.IsStop() && at.second.IsStop()));
        switch (at.current.type)
        {
        case T_WHITESPACE: case CHARACTER_control: case CHARACTER_upper_control: case T_QUESTION_MARK: case T_EXCLAMATION_MARK:
        case T_FULL_STOP: case T_DEVANAGARI_VBAR: case T_COMMA: case CHARACTER_ellipsis:
            break;
        default:
            if (!inStops)
                return length;
        }
        length += at.current.size;
    }
    return length;
}

// Whether a single stop ends the sentence, or belongs to a number or an abbreviation.
bool EndsAtStop(std::string_view sentence, std::size_t offset, const CLetterWalk& at, ILanguageDependent* language)
{
    if (at.before.type == T_ROUND_BRACKET_RIGHT)
        return at.next.IsGap();
    if (!at.next.IsGap() && !at.ClosesBehind())
        return false;
    switch (at.before.type)
    {
    case T_APOSTROPHE: case T_HANGUL:
        return true;
    case T_NUMBER:  // Korean dates have stops, its sentences end with words: "2010. 4. 15. 선고"
        return at.second.type != T_NUMBER && at.second.type != T_HANGUL;
    case T_DOUBLEQUOTATION_MARK: case T_DOUBLEQUOTATION_MARK_LEFT: case T_DOUBLEQUOTATION_MARK_RIGHT:
    case T_PERCENT: case T_DEGREE:
        break;
    default:
        if (!util::IsAnyLatin(at.before.type))
            return false;
    }
    return language && language->UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(sentence, offset);
}

// How this front end cuts plain text.
struct Rules : SentenceRules
{
    ILanguageDependent* language = nullptr;
    bool toTheEnd = false;  // all that is left is one sentence

    std::uint32_t Cut(std::string_view text, bool asksForAll, SentenceCut& cut) const;
};

std::uint32_t Rules::Cut(std::string_view text, bool asksForAll, SentenceCut& cut) const
{
    std::uint32_t result = language && asksForAll ? language->UtteranceBreak(text, cut) : kStepNotHandled;
    if (result != kStepNotHandled)
        return result;

    result = language ? language->Sentence_Begin(text, cut.skipped) : kStepNotHandled;
    if (result == kStepNotHandled)
        cut.skipped = LeftoverLength(text);
    else if (result != 0)
        return result;

    const std::string_view sentence = text.substr(std::min(cut.skipped, text.size()));
    if (toTheEnd)
    {
        cut.length = sentence.size();
        return 0;
    }
    result = language ? language->Sentence_End(sentence, cut.length) : kStepNotHandled;
    if (result != kStepNotHandled)
        return result;
    cut.length = FindSentenceEnd(sentence, *this, language);
    return 0;
}

// What is heard behind a sentence. Inverted marks begin a new one, though people go on: "Pero ¿qué haces?", "Si puedes, ¿me
// llamas?" Behind one without a word, "Menú\n- ¿Qué hay?", the break before it still counts.
std::uint8_t BreakBehind(std::string_view text, const SentenceCut& cut, std::uint8_t before)
{
    const std::size_t end = std::min(cut.skipped + cut.length, text.size());
    if (!ReadLetter(text.substr(end)).OpensMark())
        return BREAK_major;
    std::uint8_t result = before;
    std::size_t size = 0;
    for (std::string_view rest = text.substr(0, end); !rest.empty(); rest.remove_prefix(size))
    {
        const Letter letter = ReadLetter(rest);
        size = letter.size;
        if (letter.IsLetter() || letter.type == T_NUMBER)
            result = BREAK_none;
        else if (letter.IsStop() || letter.IsMark() || letter.IsEmoji() || letter.type == T_ROUND_BRACKET_RIGHT || letter.type == CHARACTER_control)
            result = BREAK_major;
        else if (letter.type == T_COMMA || letter.type == T_COLON || letter.type == T_SEMICOLON || letter.type == T_EN_DASH || letter.code == '-')
            result = std::max<std::uint8_t>(result, BREAK_minor);
    }
    return result;
}

std::string_view RestOf(const CUtterance& utterance) { return {utterance.GetCurrentText(), utterance.GetCurrentTextLength()}; }

std::uint32_t BreakText(CUtterance& utterance, const Rules& rules)
{
    // A language may cut off blanks alone: the text goes on behind them.
    for (;;)
    {
        SentenceCut cut;
        const std::string_view text = RestOf(utterance);
        if (const std::uint32_t result = rules.Cut(text, true, cut))
            return result;
        utterance.m_begins_paragraph |= text.substr(0, cut.skipped).find('\n') != std::string_view::npos;
        utterance.m_break = BreakBehind(text, cut, utterance.m_break);
        const std::uint32_t result = utterance.SetSentence(cut.skipped, cut.length);
        if (result != kUtteranceDone || cut.skipped + cut.length == 0 || utterance.GetCurrentTextLength() == 0)
            return result;
    }
}

using Position = CUtterance::SsmlPosition;

// What marked-up text says up to the next boundary, as plain text with a way back. Pauses are tabs: they part words, too.
class CSpokenText
{
public:
    // Takes about `most` bytes, tags of pauses included.
    CSpokenText(CSSML& ssml, Position from, std::size_t most)
    {
        const Position end = Gather(ssml, from, most);
        m_places.push_back({m_text.size(), end});
        m_is_whole = IsAtEnd(ssml.Token(end.token));
    }

    const std::string& Text() const { return m_text; }
    bool IsWhole() const { return m_is_whole; }
    Position End() const { return m_places.back().position; }

    // The first pause that stands at or before an offset of the text.
    std::optional<Position> PauseBefore(std::size_t offset) const
    {
        return m_pauses.empty() || m_pauses.front().offset > offset ? std::nullopt : std::optional(m_pauses.front().position);
    }

    // Where something begins, or ends, in the markup.
    Position BeginAt(std::size_t offset) const
    {
        const auto behind = std::ranges::upper_bound(m_places, offset, {}, &Place::offset);
        return Within(*std::prev(behind), offset);
    }
    Position EndAt(std::size_t offset) const
    {
        const auto place = std::ranges::lower_bound(m_places, offset, {}, &Place::offset);
        return place->offset == offset ? place->position : Within(*std::prev(place), offset);
    }

private:
    struct Place
    {
        std::size_t offset;  // in the text
        Position position;
    };

    static bool IsAtEnd(const CSSMLToken* token) { return !token || token->m_kind == CSSMLToken::Kind::Boundary; }

    // Answers where it stopped.
    Position Gather(CSSML& ssml, Position at, std::size_t most)
    {
        for (const CSSMLToken* token; !IsAtEnd(token = ssml.Token(at.token)); at = {at.token + 1, 0})
        {
            std::string_view rest = token->m_text.substr(at.offset);
            do
            {
                if (m_text.size() + m_pause_bytes >= most)
                    return at;
                m_places.push_back({m_text.size(), at});
                if (token->m_kind == CSSMLToken::Kind::Break)
                {
                    m_pauses.push_back(m_places.back());
                    if (!m_text.ends_with('\t'))
                        m_text += '\t';
                    m_pause_bytes += token->m_end - token->m_begin;
                }
                const std::size_t size = Append(rest, most);
                at.offset += size;
                rest.remove_prefix(size);
            } while (!rest.empty());
        }
        return at;
    }

    // Takes an entity, or characters up to the next one.
    std::size_t Append(std::string_view text, std::size_t most)
    {
        std::uint32_t code = 0;
        if (const std::size_t size = DecodeEntity(text, code))
        {
            util::AppendCharacter(m_text, code);
            return size;
        }
        std::size_t size = std::min({text.substr(0, most).find('&', 1), text.size(), most});
        while (size < text.size() && util::IsInsideCharacter(text[size]))
            ++size;
        m_text += text.substr(0, size);
        return size;
    }

    static Position Within(const Place& place, std::size_t offset)
    {
        return {place.position.token, place.position.offset + offset - place.offset};
    }

    std::string m_text;
    std::vector<Place> m_places;  // ends with the end
    std::vector<Place> m_pauses;
    std::size_t m_pause_bytes = 0;
    bool m_is_whole = false;
};

std::uint32_t BreakMarkup(CUtterance& utterance, const Rules& rules)
{
    constexpr std::size_t kLookAhead = 64;  // what a language may wish to see behind the sentence
    constexpr std::size_t kEnough = 2 * kMostBytes;

    CSSML& ssml = utterance.Ssml();
    const auto isKind = [&](Position at, CSSMLToken::Kind kind) {
        const CSSMLToken* const token = ssml.Token(at.token);
        return token && token->m_kind == kind;
    };
    utterance.CleanSentence();
    Position at = utterance.SsmlNext();
    for (;;)
    {
        for (; isKind(at, CSSMLToken::Kind::Boundary); at = {at.token + 1, 0})
            utterance.m_begins_paragraph |= ssml.Token(at.token)->m_is_paragraph;
        ssml.ForgetBefore(at.token);
        if (!ssml.Token(at.token))
            return utterance.SetSsmlSentence(at, at);

        // Takes no more text than the sentence needs: there may be much behind it.
        for (std::size_t most = 128;; most *= 2)
        {
            const CSpokenText spoken(ssml, at, most);
            SentenceCut cut;
            if (const std::uint32_t result = rules.Cut(spoken.Text(), false, cut))
                return result;
            const std::size_t end = cut.skipped + cut.length;
            const std::optional<Position> pause = spoken.PauseBefore(cut.skipped);
            if (cut.length == 0)
            {
                if (pause)
                    return utterance.SetSsmlSentence(*pause, {pause->token + 1, 0});
                at = spoken.End();
                break;
            }
            if (!spoken.IsWhole() && end + kLookAhead > spoken.Text().size() && (most < kEnough || rules.toTheEnd))
                continue;

            utterance.m_break = BreakBehind(spoken.Text(), cut, utterance.m_break);
            Position last = spoken.EndAt(end);
            if (last.offset == 0 && isKind(last, CSSMLToken::Kind::Break))
                ++last.token;
            return utterance.SetSsmlSentence(pause.value_or(spoken.BeginAt(cut.skipped)), last);
        }
    }
}

}

namespace {

// "No. 5", "Art. (2)": the stop belongs to a short form.
bool LeadsToFigure(const CLetterWalk& at)
{
    return at.second.type == T_NUMBER || at.second.type == T_ROUND_BRACKET_LEFT;
}

// "And then ... he came", "(red, blue, ...) are": a small letter follows the stops, or one of a script that has no others.
// So does a comma, or a mark: "You mean ...?"
bool GoesOn(std::string_view stops)
{
    constexpr std::string_view kEllipsis = "\u2026";
    constexpr std::size_t kLongest = 24;  // bytes, so that endless rows take no time

    stops = stops.substr(0, kLongest);
    while (stops.starts_with('.') || stops.starts_with(' ') || stops.starts_with(')') || stops.starts_with(kEllipsis))
        stops.remove_prefix(stops.starts_with(kEllipsis) ? kEllipsis.size() : 1);
    const Letter next = ReadLetter(stops);
    return next.type == T_THAI || next.type == T_DEVANAGARI || next.type == T_COMMA || next.IsMark() || next.IsSmall();
}

// "5…10 °C", "-5...-2": the stops stand for "to".
bool AreWithinRange(const Letter& before, std::string_view stops)
{
    constexpr std::size_t kStops = 3;  // bytes, of "..." and of an ellipsis
    if (before.type != T_NUMBER || stops.size() <= kStops)
        return false;
    stops.remove_prefix(kStops);
    for (const std::string_view sign : {"-", "+", "\u2013", "\u2212"})
        stops.remove_prefix(stops.starts_with(sign) ? sign.size() : 0);
    return !stops.empty() && util::IsAsciiDigit(stops.front());
}

bool LeavesOpen(const CLetterWalk& at, std::string_view stops)
{
    return at.before.type == T_ROUND_BRACKET_LEFT || AreWithinRange(at.before, stops) || GoesOn(stops);  // "(...)" leaves words out
}

}

bool IsStopOfAbbreviation(const CLanguageData& data, std::initializer_list<std::uint32_t> tables, std::string_view sentence, std::size_t offset)
{
    const auto isInWord = [](char c) { return util::IsAsciiLetter(c) || util::IsAsciiDigit(c) || static_cast<unsigned char>(c) >= 0x80; };
    std::size_t begin = offset;
    while (begin > 0 && isInWord(sentence[begin - 1]))
        --begin;
    const std::string word(sentence.substr(begin, offset - begin));
    const auto isIn = [&](std::uint32_t table) { return data.m_lexicon.Find(table, word).has_value(); };
    const std::size_t next = std::min(sentence.find_first_not_of(" \t", offset + 1), sentence.size());
    return std::ranges::any_of(tables, isIn) || (isIn(kClosingTable) && ReadLetter(sentence.substr(next)).IsSmall());
}

bool BeginsLikeSentence(const CLanguageData& data, std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    return data.m_lexicon.Find(kOpenerTable, std::string(text.substr(0, text.find_first_of(" ,.'!?")))).has_value();
}

bool EndsAtQuestionOrExclamation(const CLetterWalk& at)
{
    constexpr std::size_t kFullWidth = 3;  // bytes; no blank follows such marks
    constexpr std::uint32_t kLastRadical = 531;  // a type of characters; nor does one stand before Chinese or Japanese
    const std::uint32_t next = at.next.type;
    const bool isBeforeCharacter = next == T_GANA || next == T_HIRAGANA || next == T_KATAKANA ||
                                   (next >= util::CHARACTER_first_ideograph && next <= kLastRadical);
    return at.current.size == kFullWidth || isBeforeCharacter || at.next.IsGap() || at.next.IsEmoji() || next == T_COMMA || at.ClosesBehind();
}

std::size_t FindSentenceEnd(std::string_view sentence, const SentenceRules& rules, ILanguageDependent* language)
{
    constexpr std::size_t kMostGaps = 127;
    enum class End { None, Behind, Before };

    std::size_t length = 0, letters = 0, run = 0, gaps = 0;
    std::size_t behindMark = 0, behindGap = 0;  // lengths up to the last comma or stop, and the last blank
    const auto isFull = [&] { return rules.counts_gaps ? letters + gaps > rules.most_letters : gaps > kMostGaps; };
    for (CLetterWalk at(sentence); at.current.size > 0; at.Step())
    {
        const Letter& current = at.current;
        const std::size_t runSoFar = run;
        End end = End::None;
        const auto endIf = [&](bool ends) { end = ends ? End::Behind : End::None; };
        run = 0;
        switch (current.type)
        {
        case T_QUESTION_MARK: case T_EXCLAMATION_MARK:
            endIf(rules.ends_at_mark(at) && EndsSomething(at));
            run = runSoFar;
            break;
        case T_WHITESPACE:
            gaps += at.before.code != ' ';
            if (!rules.counts_gaps && isFull() && behindMark > 0)
                return behindMark;
            endIf(isFull() || (at.before.type == T_HANGUL && language && language->UtteranceBreak_WhetherToBreak_HANGUL_SPACE(sentence, length)));
            break;
        case CHARACTER_control: case CHARACTER_upper_control:
            gaps += current.IsTab() && !at.before.IsTab();
            endIf(!current.IsTab() || isFull());
            break;
        case T_DEVANAGARI_VBAR:
            end = End::Behind;
            break;
        case T_SEMICOLON:
            endIf(rules.asks_with_semicolon && rules.ends_at_mark(at));
            ++letters;
            run = runSoFar + 1;
            break;
        case T_FULL_STOP: case CHARACTER_ellipsis:
            end = LeavesOpen(at, sentence.substr(length)) ? End::None : End::Before;
            break;
        case T_DOT:
            if (at.next.IsStop() && at.second.IsStop())
                end = LeavesOpen(at, sentence.substr(length)) ? End::None : End::Before;
            else
                endIf(EndsAtStop(sentence, length, at, language) && !(rules.knows_ordinals && IsOrdinal(sentence, length, at, rules.capital_nouns)));
            break;
        case T_QUESTION_MARK_INVERTED: case T_EXCLAMATION_MARK_INVERTED:
            if (letters > 0 && at.before.type != T_ROUND_BRACKET_LEFT)
                end = End::Before;
            break;
        default:
            ++letters;
            run = runSoFar + 1;
        }
        if (end != End::None && language && language->UtteranceBreak_GoesOnBehindMark(sentence, length))
            end = End::None;
        if (end == End::Before)
            return length;
        length += current.size;
        if (end == End::Behind || run > rules.longest_run || length >= kMostBytes)
            return length;
        if (current.IsGap())
            behindGap = length;
        else if (at.next.IsGap() && (current.type == T_COMMA || current.type == T_SEMICOLON || (current.IsStop() && !LeadsToFigure(at))))
            behindMark = length;
        if (letters > rules.most_letters)
            return !rules.keeps_words ? length : behindMark > 0 ? behindMark : behindGap > 0 ? behindGap : length;
    }
    return length;
}

std::uint32_t BreakSentence(Context& context, ILanguageDependent* language)
{
    CUtterance& utterance = context.utterance;
    Rules rules;
    rules.language = language;
    rules.toTheEnd = context.options.takes_whole_text;
    if (context.language == LANGUAGE_ko_KR && context.options.has_short_sentences)
        rules.most_letters = rules.longest_run = 99;

    utterance.m_begins_paragraph = false;
    const auto breakIt = utterance.Ssml().IsSet() ? BreakMarkup : BreakText;
    if (const std::uint32_t result = breakIt(utterance, rules))
        return result;

    std::string text;
    for (const SentencePiece& piece : utterance.Pieces())
        text += piece.m_text;
    if (!language || language->Sentence_Type(utterance.m_sentence_type, text) == kStepNotHandled)
        utterance.m_sentence_type = TypeOf(text, language);
    return 0;
}

}

std::uint32_t GetNumberOfContinuousFullStops(const char* text, std::int32_t* bytes)
{
    constexpr std::uint32_t kBadText = 0xFFFFFFFF;

    if (!text || !bytes)
        return kBadText;
    std::uint32_t count = 0;
    *bytes = 0;
    while (*text)
    {
        std::uint32_t character = 0;
        const std::int32_t size = UTF8_to_UNICODE(&character, text);
        if (size <= 0)
            return kBadText;
        const std::uint32_t type = UNICODE_GetType(&character, 1);
        if (type != qlv::util::T_FULL_STOP && type != qlv::util::CHARACTER_ellipsis)
            break;
        count += type == qlv::util::CHARACTER_ellipsis ? 3 : 1;
        *bytes += size;
        text += size;
    }
    return count;
}
