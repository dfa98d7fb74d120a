/*
 * Turns a textual label description into the fields and texts that make up a label. GetFormat
 * empties the object and hands the text to Parse, which walks it bracket by bracket: text outside
 * goes behind the latest field, a bracket with '=' changes a setting, and another one is read by
 * CFieldReader. Keywords become codes through one sorted table, where an unknown word gives
 * LABEL_unset. A single mistake rejects the whole description.
 */
#include "frontend/labels/label_format.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

namespace qlv::frontend {
namespace {

// The limits themselves still pass: 9999 bytes are read, 10000 are refused. Settings such as
// "(pause=0)" don't count as items, but "(empty)" does.
constexpr std::size_t kMostItems = 100, kLongestDescription = 9999, kLongestName = 99;

using Keyword = std::pair<std::string_view, std::uint16_t>;

constexpr Keyword kKeywords[] = {
    {"\"", LABEL_utterance},
    {"#AP", LABEL_count_AP},
    {"#IP", LABEL_count_IP},
    {"#P", LABEL_count_P},
    {"#S", LABEL_count_S},
    {"#W", LABEL_count_W},
    {"#_S_stressed", LABEL_count_stressed},
    {"#_W_accented", LABEL_count_accented},
    {"#_W_content", LABEL_count_content},
    {"'", LABEL_utterance},
    {"<", LABEL_AP},
    {">", LABEL_AP},
    {"AP", LABEL_AP},
    {"IP", LABEL_IP},
    {"P", LABEL_phoneme},
    {"PoS", LABEL_PoS},
    {"S", LABEL_syllable},
    {"TOBI_endtone", LABEL_endtone},
    {"U", LABEL_utterance},
    {"W", LABEL_word},
    {"[", LABEL_word},
    {"]", LABEL_word},
    {"accented", LABEL_accented},
    {"boundary_backward", LABEL_boundary_backward},
    {"boundary_forward", LABEL_boundary_forward},
    {"content", LABEL_content},
    {"curr", LABEL_curr},
    {"empty", LABEL_empty},
    {"ending", LABEL_ending},
    {"first", LABEL_first},
    {"identity", LABEL_identity},
    {"isLast", LABEL_is_last},
    {"isLastQuestion", LABEL_is_last_question},
    {"isQuestion", LABEL_is_question},
    {"last", LABEL_last},
    {"next", LABEL_next},
    {"next_next", LABEL_next_next},
    {"pause", LABEL_pause},
    {"position_backward", LABEL_position_backward},
    {"position_backward_in_AP", LABEL_position_backward_in_AP},
    {"position_backward_in_W", LABEL_position_backward_in_W},
    {"position_forward", LABEL_position_forward},
    {"position_forward_in_AP", LABEL_position_forward_in_AP},
    {"position_forward_in_W", LABEL_position_forward_in_W},
    {"prev", LABEL_prev},
    {"prev_prev", LABEL_prev_prev},
    {"sentenceEnd", LABEL_sentence_end},
    {"sentenceFront", LABEL_sentence_front},
    {"stressed", LABEL_stressed},
    {"tobi_endtone", LABEL_endtone},
    {"tone", LABEL_tone},
    {"vowel", LABEL_vowel},
    {"{", LABEL_syllable},
    {"}", LABEL_syllable},
};
// CodeOf searches by halving, so an entry out of byte order could be missed; this stops the build
// instead. Capitals come before '_' and small letters after it, hence "#W" stands before
// "#_S_stressed".
static_assert(std::ranges::is_sorted(kKeywords, {}, &Keyword::first));

// LABEL_unset for a word that is none.
std::uint16_t CodeOf(std::string_view keyword)
{
    const auto found = std::ranges::lower_bound(kKeywords, keyword, {}, &Keyword::first);
    // The search gives the first entry not less than the word, which may be the end or another
    // word, so both are tested. Zero can't stand for failure, as "empty" has that code.
    return found != std::end(kKeywords) && found->first == keyword ? found->second : static_cast<std::uint16_t>(LABEL_unset);
}

// Reads what stands in a field's brackets:
// "[opener] level [_position [~type_position[_value] closer]] . value".
class CFieldReader
{
public:
    explicit CFieldReader(std::string_view text) : m_rest(text) {}

    std::optional<CFormat> Read()
    {
        constexpr std::string_view kOpeners = "[{<'\"", kClosers = "]}>'\"";

        CFormat field;
        // It has no dot and no value, so the steps below would refuse it.
        if (m_rest == "empty")
        {
            field.level = LABEL_empty;
            return field;
        }
        if (!m_rest.empty() && kOpeners.find(m_rest[0]) != kOpeners.npos)
        {
            field.range_level = CodeOf(m_rest.substr(0, 1));
            m_rest.remove_prefix(1);
        }
        // `end` is the mark that stopped the last keyword, and it decides what follows: "U.#P"
        // stops at '.' and leaves the position unset, while "P_curr.identity" stops at '_' and
        // goes on to one.
        char end = Take("_.", field.level);
        if (end == '_')
            end = Take(".~", field.position);  // "prev_prev" has an underscore of its own
        if (end == '~')
        {
            if (Take("_.", field.range_type) != '_')
                return std::nullopt;
            end = Take("_]}>'\"", field.range_position);
            // "{S_curr~S_prev_stressed}" has a value here; "<W_curr~AP_last>" closes at once and
            // leaves it unset.
            if (end == '_')
                end = Take("_]}>'\"", field.range_value);
            // Brackets match by the code of their level: '{' is a syllable and ']' a word, so they
            // don't pair. The test against kClosers is needed as well, because without an opener
            // range_level is LABEL_unset, and a '_' would equal that.
            if (kClosers.find(end) == kClosers.npos || CodeOf({&end, 1}) != field.range_level || !m_rest.starts_with('.'))
                return std::nullopt;
            // The closer ended the last keyword, not the dot, so the dot is dropped here and `end`
            // set as if Take had met it.
            m_rest.remove_prefix(1);
            end = '.';
        }
        field.value = CodeOf(m_rest);
        return end != '.' || m_bad || field.value == LABEL_unset ? std::nullopt : std::optional(field);
    }

private:
    // Takes the keyword before one of `ends` and answers which it was; 0 without one.
    char Take(std::string_view ends, std::uint16_t& code)
    {
        // Without an end mark neither `code` nor the rest changes, so the caller must look at the
        // answer.
        const std::size_t at = m_rest.find_first_of(ends);
        if (at == std::string_view::npos)
            return 0;
        code = CodeOf(m_rest.substr(0, at));
        // Stays set until Read looks at it once at its end.
        m_bad |= code == LABEL_unset;
        const char end = m_rest[at];
        m_rest.remove_prefix(at + 1);
        return end;
    }

    std::string_view m_rest;
    bool m_bad = false;
};

// "sentenceFront=sil" and the like.
bool Set(CLabelFormat& format, std::string_view name, std::string_view value)
{
    switch (CodeOf(name))
    {
    case LABEL_sentence_front: format.m_sentence_front = value; break;
    case LABEL_sentence_end: format.m_sentence_end = value; break;
    case LABEL_pause: format.m_pause = value; break;
    default: return false;
    }
    // An empty value is allowed. One that is too long has been stored by now, and GetFormat
    // empties the format after the failure.
    return value.size() <= kLongestName;
}

bool Parse(std::string_view rest, CLabelFormat& format)
{
    if (rest.size() > kLongestDescription)
        return false;
    for (;;)
    {
        // Without a further '(' the npos makes substr take the whole rest. Settings add no item,
        // so the texts around one are joined.
        const std::size_t open = rest.find('(');
        (format.m_items.empty() ? format.m_first_text : format.m_items.back().text) += rest.substr(0, open);
        if (open == std::string_view::npos)
            return true;
        // The first ')' closes, so brackets don't nest; outside of them it is plain text.
        const std::size_t close = rest.find(')', open);
        if (close == std::string_view::npos)
            return false;
        const std::string_view item = rest.substr(open + 1, close - open - 1);
        rest.remove_prefix(close + 1);

        if (const std::size_t equals = item.find('='); equals != std::string_view::npos)
        {
            if (!Set(format, item.substr(0, equals), item.substr(equals + 1)))
                return false;
            continue;
        }
        const std::optional<CFormat> field = CFieldReader(item).Read();
        if (!field || format.m_items.size() == kMostItems)
            return false;
        format.m_items.push_back({*field, {}});
    }
}

}

// The description must not view this object's own strings, as they are reset before it is read.
std::uint32_t CLabelFormat::GetFormat(std::string_view description)
{
    *this = {};
    if (Parse(description, *this))
        return 0;
    *this = {};
    return kFormatBad;
}

}
