#include "frontend/text/ssml.h"

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

namespace qlv::frontend {
namespace {

enum class Element : std::uint8_t { Unknown, Audio, Break, Emphasis, Lang, P, Phoneme, Prosody, S, SayAs, Sub, Speak };

constexpr std::pair<std::string_view, Element> kElements[] = {
    {"audio", Element::Audio},     {"break", Element::Break}, {"emphasis", Element::Emphasis}, {"lang", Element::Lang},
    {"p", Element::P},             {"phoneme", Element::Phoneme}, {"prosody", Element::Prosody}, {"s", Element::S},
    {"say-as", Element::SayAs},    {"sub", Element::Sub},     {"speak", Element::Speak},
};

struct Attribute
{
    std::string_view name;
    std::optional<std::string_view> value;
};

struct Tag
{
    enum class Kind { Open, Close, Empty } kind = Kind::Open;
    Element element = Element::Unknown;
    std::vector<Attribute> attributes;

    std::optional<std::string_view> Value(std::string_view name) const
    {
        for (const Attribute& attribute : attributes)
            if (attribute.name == name)
                return attribute.value;
        return std::nullopt;
    }
};

constexpr bool IsOneOf(char c, std::string_view characters) { return characters.find(c) != std::string_view::npos; }

// Takes a tag apart, piece by piece.
class CTagReader
{
public:
    CTagReader(std::string_view text, std::size_t begin) : m_text(text), m_at(begin) {}

    // Where the tag ends, or where it turned out to be none.
    std::size_t Position() const { return m_at; }

    // Nothing if this is no tag after all.
    std::optional<Tag> Read()
    {
        constexpr std::size_t kMostAttributes = 11;

        Tag tag;
        Take('<');
        SkipBlanks();
        if (Take('/'))
            tag.kind = Tag::Kind::Close;
        const std::string_view name = Name("_-");
        if (name.empty())
            return std::nullopt;
        const auto known = std::ranges::find(kElements, name, &std::pair<std::string_view, Element>::first);
        tag.element = known == std::end(kElements) ? Element::Unknown : known->second;
        for (;;)
        {
            SkipBlanks();
            if (Take('>'))
                return tag;
            if (Take('/'))
            {
                if (!Take('>'))
                    return std::nullopt;
                tag.kind = Tag::Kind::Empty;
                return tag;
            }
            Attribute attribute{Name("_-:"), std::nullopt};
            if (attribute.name.empty())
                return std::nullopt;
            SkipBlanks();
            if (Take('='))
            {
                SkipBlanks();
                if (!Take('"'))
                    return std::nullopt;
                const std::size_t end = std::min(m_text.find('"', m_at), m_text.size());
                attribute.value = m_text.substr(m_at, end - m_at);
                m_at = end;
                if (!Take('"'))
                    return std::nullopt;
            }
            if (tag.attributes.size() < kMostAttributes)
                tag.attributes.push_back(attribute);
        }
    }

private:
    bool Take(char c)
    {
        if (m_at >= m_text.size() || m_text[m_at] != c)
            return false;
        ++m_at;
        return true;
    }

    void SkipBlanks()
    {
        while (Take(' ')) {}
    }

    // A letter, then letters, digits and the given marks.
    std::string_view Name(std::string_view marks)
    {
        const std::size_t begin = m_at;
        if (m_at < m_text.size() && util::IsAsciiLetter(m_text[m_at]))
            while (m_at < m_text.size() && (util::IsAsciiLetter(m_text[m_at]) || util::IsAsciiDigit(m_text[m_at]) || IsOneOf(m_text[m_at], marks)))
                ++m_at;
        return m_text.substr(begin, m_at - begin);
    }

    std::string_view m_text;
    std::size_t m_at;
};

// A number with a unit, such as "500ms" or "+20%". Huge numbers stay huge.
std::optional<std::int32_t> NumberBefore(std::string_view unit, std::string_view value)
{
    constexpr std::int32_t kHuge = 1000000;
    const bool negative = value.starts_with('-');
    if (negative || value.starts_with('+'))
        value.remove_prefix(1);
    std::int32_t number = 0;
    std::size_t digits = 0;
    for (; digits < value.size() && util::IsAsciiDigit(value[digits]); ++digits)
        number = std::min(number * 10 + (value[digits] - '0'), kHuge);
    if (digits == 0 || value.substr(digits) != unit)
        return std::nullopt;
    return negative ? -number : number;
}

template<std::size_t N>
std::optional<std::int32_t> NamedOrPercent(const std::pair<std::string_view, std::int32_t> (&names)[N],
                                           std::optional<std::string_view> value)
{
    if (!value)
        return std::nullopt;
    for (const auto& [name, number] : names)
        if (*value == name)
            return number;
    return NumberBefore("%", *value);
}

constexpr std::pair<std::string_view, std::int32_t> kRates[] = {
    {"medium", 100}, {"x-slow", 50}, {"slow", 75}, {"fast", 125}, {"x-fast", 150}};
constexpr std::pair<std::string_view, std::int32_t> kPitches[] = {
    {"medium", 0}, {"x-low", -25}, {"low", -10}, {"high", 10}, {"x-high", 25}};
constexpr std::pair<std::string_view, std::int32_t> kVolumes[] = {
    {"medium", 100}, {"silent", 5}, {"x-soft", 50}, {"soft", 75}, {"loud", 125}, {"x-loud", 150}};
constexpr std::pair<std::string_view, std::int32_t> kStrengths[] = {
    {"none", 0}, {"x-weak", 70}, {"medium", 110}, {"strong", 500}, {"x-strong", 650}};

constexpr std::pair<std::string_view, ReadingContext> kReadings[] = {
    {"cardinal", CONTEXT_cardinal},   {"ordinal", CONTEXT_ordinal},   {"digits", CONTEXT_digits},
    {"spell-out", CONTEXT_spell_out}, {"fraction", CONTEXT_fraction}, {"time", CONTEXT_time}};
constexpr std::pair<std::string_view, ReadingContext> kDates[] = {
    {"d", CONTEXT_date_d},     {"dm", CONTEXT_date_dm},   {"dmy", CONTEXT_date_dmy}, {"m", CONTEXT_date_m},
    {"md", CONTEXT_date_md},   {"mdy", CONTEXT_date_mdy}, {"my", CONTEXT_date_my},   {"y", CONTEXT_date_y},
    {"ym", CONTEXT_date_ym},   {"ymd", CONTEXT_date_ymd}};

template<std::size_t N>
ReadingContext ContextNamed(const std::pair<std::string_view, ReadingContext> (&names)[N],
                            std::optional<std::string_view> value)
{
    for (const auto& [name, context] : names)
        if (value == name)
            return context;
    return CONTEXT_none;
}

// Asks for no pause, however short.
bool IsNoBreak(const Tag& tag)
{
    const std::optional<std::string_view> time = tag.Value("time");
    return time ? *time == "0ms" || *time == "0s" : tag.Value("strength") == "none";
}

std::uint32_t BreakLength(const Tag& tag)
{
    constexpr std::int32_t kLongest = 10000;
    std::int32_t length = 0;
    for (const Attribute& attribute : tag.attributes)
    {
        if (!attribute.value)
            continue;
        if (attribute.name == "strength")
        {
            for (const auto& [name, ms] : kStrengths)
                if (*attribute.value == name)
                    length = ms;
        }
        else if (attribute.name == "time")
        {
            if (const auto ms = NumberBefore("ms", *attribute.value))
                length = *ms;
            else if (const auto seconds = NumberBefore("s", *attribute.value))
                length = std::min(*seconds, kLongest) * 1000;
        }
    }
    return static_cast<std::uint32_t>(std::clamp(length, 0, kLongest));
}

// An element that is open: what it asks of the text inside it.
struct OpenElement
{
    Element element;
    std::optional<std::int32_t> rate, pitch, volume;
    ReadingContext context = CONTEXT_none;
    std::optional<std::string_view> alias;  // read in place of what is inside
    std::size_t begin = 0;                  // of the tag
    bool isRead = false;                    // the alias
};

OpenElement Open(const Tag& tag)
{
    OpenElement open{.element = tag.element, .rate = {}, .pitch = {}, .volume = {}, .alias = {}};
    const auto limit = [](std::optional<std::int32_t> value, std::int32_t least, std::int32_t most) {
        return value ? std::optional(std::clamp(*value, least, most)) : std::nullopt;
    };
    switch (tag.element)
    {
    case Element::Prosody:
        open.rate = limit(NamedOrPercent(kRates, tag.Value("rate")), 20, 200);
        open.pitch = limit(NamedOrPercent(kPitches, tag.Value("pitch")), -33, 50);
        open.volume = limit(NamedOrPercent(kVolumes, tag.Value("volume")), 0, 200);
        break;
    case Element::Emphasis:
    {
        const std::optional<std::string_view> level = tag.Value("level");
        open.rate = level == "moderate" || level == "strong" ? 75 : level == "reduced" ? 125 : 100;
        open.pitch = 0;
        open.volume = level == "moderate" ? 125 : level == "strong" ? 150 : level == "reduced" ? 75 : 100;
        break;
    }
    case Element::SayAs:
        open.context = tag.Value("interpret-as") == "date" ? ContextNamed(kDates, tag.Value("format"))
                                                            : ContextNamed(kReadings, tag.Value("interpret-as"));
        break;
    case Element::Sub:
        open.alias = tag.Value("alias");
        break;
    default:
        break;
    }
    return open;
}

// Gives a text what the elements around it ask for; inner ones decide first.
void ApplyElements(const std::vector<OpenElement>& open, CSSMLToken& token)
{
    std::optional<std::int32_t> rate, pitch, volume;
    bool closed = false, plain = false;
    for (auto element = open.rbegin(); element != open.rend(); ++element)
    {
        // A <say-as> that asks for nothing known ends what those around it ask for.
        plain |= element->element == Element::SayAs && element->context == CONTEXT_none;
        if (!plain && element->context != CONTEXT_none)
            token.m_contexts.push_back(element->context);
        if (closed)
            continue;
        rate = rate ? rate : element->rate;
        pitch = pitch ? pitch : element->pitch;
        volume = volume ? volume : element->volume;
        closed = element->element == Element::Emphasis;  // it settles all three
    }
    token.m_has_prosody = rate || pitch || volume;
    token.m_rate = rate.value_or(100);
    token.m_pitch = pitch.value_or(0);
    token.m_volume = volume.value_or(100);
}

// The length of the start of the document up to and with "<speak>"; 0 if the text
// begins otherwise.
std::size_t PrologLength(std::string_view text)
{
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    std::size_t at = 0;
    for (;;)
    {
        if (text.substr(at).starts_with(kByteOrderMark))
            at += kByteOrderMark.size();
        else if (at < text.size() && IsOneOf(text[at], " \t\r\n"))
            ++at;
        else
            break;
    }
    const auto skip = [&](std::string_view expected) {
        if (!text.substr(at).starts_with(expected))
            return false;
        at += expected.size();
        at = std::min(text.find_first_not_of(' ', at), text.size());
        return true;
    };
    if (!skip("<") || !skip("speak") || at >= text.size() || text[at] != '>')
        return 0;
    return at + 1;
}

// The next tag from `at` on, which moves behind it; `begin` receives where it begins. A "<"
// that begins no tag belongs to the text.
std::optional<Tag> NextTag(std::string_view text, std::size_t& at, std::size_t& begin)
{
    for (begin = text.find('<', at); begin < text.size(); begin = text.find('<', at))
    {
        CTagReader reader(text, begin);
        std::optional<Tag> tag = reader.Read();
        at = reader.Position();
        if (tag)
            return tag;
    }
    return std::nullopt;
}

bool EndsDocument(const Tag& tag)
{
    return tag.element == Element::Speak && tag.kind == Tag::Kind::Close;
}

bool IsBlank(std::string_view text)
{
    return text.find_first_not_of(" \t\r\n") == std::string_view::npos;
}

}

class CSSML::CReader
{
public:
    CReader(std::string_view text, std::size_t at) : m_text(text), m_at(at) {}

    // Appends what stands up to the next tag, and the tag. False at the document's end.
    bool Step(std::deque<CSSMLToken>& tokens)
    {
        std::size_t begin = 0, end = m_at;
        const std::optional<Tag> tag = NextTag(m_text, end, begin);
        if (!tag)
            return false;
        if (begin > m_at)
            AddText(tokens, m_at, begin);
        if (EndsDocument(*tag))
        {
            m_at = m_text.size();  // what stands behind it is never read
            return false;
        }
        m_at = end;

        switch (tag->element)
        {
        case Element::P: case Element::S:
            // No alias reaches over a paragraph: its end was forgotten.
            std::erase_if(m_open, [](const OpenElement& e) { return e.alias.has_value(); });
            [[fallthrough]];
        case Element::Audio: case Element::Lang:
            Add(tokens, CSSMLToken::Kind::Boundary, begin, end).m_is_paragraph = tag->element == Element::P;
            break;
        case Element::Break:
            if (tag->kind == Tag::Kind::Empty && !IsNoBreak(*tag))
                AddBreak(tokens, BreakLength(*tag), begin, end);
            break;
        case Element::Prosody: case Element::Emphasis: case Element::SayAs: case Element::Sub:
            if (tag->kind == Tag::Kind::Open)
                OpenIt(*tag, begin);
            else if (tag->kind == Tag::Kind::Close)
                CloseIt(tokens, *tag);
            break;
        default:
            break;
        }
        return true;
    }

private:
    static CSSMLToken& Add(std::deque<CSSMLToken>& tokens, CSSMLToken::Kind kind, std::size_t begin, std::size_t end)
    {
        CSSMLToken& token = tokens.emplace_back();
        token.m_kind = kind;
        token.m_begin = begin;
        token.m_end = end;
        return token;
    }

    // Breaks behind each other are one: the last one that has a length tells it.
    static void AddBreak(std::deque<CSSMLToken>& tokens, std::uint32_t ms, std::size_t begin, std::size_t end)
    {
        constexpr std::size_t kMostBytes = 8000;  // of them, as of a sentence

        if (tokens.empty() || tokens.back().m_kind != CSSMLToken::Kind::Break || end - tokens.back().m_begin > kMostBytes)
            Add(tokens, CSSMLToken::Kind::Break, begin, end);
        tokens.back().m_end = end;
        if (ms > 0)
            tokens.back().m_break_ms = ms;
    }

    void AddText(std::deque<CSSMLToken>& tokens, std::size_t begin, std::size_t end)
    {
        const std::string_view text = m_text.substr(begin, end - begin);
        const auto sub = std::find_if(m_open.rbegin(), m_open.rend(), [](const OpenElement& e) { return e.alias.has_value(); });
        if (sub == m_open.rend())
        {
            CSSMLToken& token = Add(tokens, CSSMLToken::Kind::Text, begin, end);
            token.m_text = text;
            ApplyElements(m_open, token);
        }
        else if (!sub->isRead && !sub->alias->empty() && !IsBlank(text))
        {
            Add(tokens, CSSMLToken::Kind::Alias, sub->begin, end).m_text = *sub->alias;
            sub->isRead = true;
        }
    }

    void OpenIt(const Tag& tag, std::size_t begin)
    {
        constexpr std::size_t kMostOpen = 32;  // of deeper nesting the outermost elements don't count

        if (m_open.size() == kMostOpen)
            m_open.erase(m_open.begin());
        m_open.push_back(Open(tag));
        m_open.back().begin = begin;
    }

    void CloseIt(std::deque<CSSMLToken>& tokens, const Tag& tag)
    {
        const auto match = std::find_if(m_open.rbegin(), m_open.rend(), [&](const OpenElement& e) { return e.element == tag.element; });
        if (match == m_open.rend())
            return;
        if (match->isRead && !tokens.empty() && tokens.back().m_kind == CSSMLToken::Kind::Alias)
            tokens.back().m_end = m_at;
        m_open.erase(std::next(match).base());
    }

    std::string_view m_text;
    std::size_t m_at;
    std::vector<OpenElement> m_open;
};

CSSML::CSSML() = default;
CSSML::~CSSML() = default;

void CSSML::Clean()
{
    m_tokens = {};
    m_forgotten = 0;
    m_reader.reset();
}

bool CSSML::Process(std::string_view text)
{
    Clean();
    const std::size_t first = PrologLength(text);
    if (first == 0)
        return false;
    std::size_t at = first, begin = 0;
    while (const std::optional<Tag> tag = NextTag(text, at, begin))
        if (EndsDocument(*tag))
        {
            m_reader = std::make_unique<CReader>(text, first);
            return true;
        }
    return false;
}

const CSSMLToken* CSSML::Token(std::size_t index)
{
    index -= m_forgotten;
    // The last token may still grow.
    while (m_reader && m_tokens.size() <= index + 1 && m_reader->Step(m_tokens))
        continue;
    return index < m_tokens.size() ? &m_tokens[index] : nullptr;
}

void CSSML::ForgetBefore(std::size_t index)
{
    for (; m_forgotten < index && !m_tokens.empty(); ++m_forgotten)
        m_tokens.pop_front();
}

std::size_t CSSML::CountAll()
{
    std::size_t count = m_forgotten;
    while (Token(count))
        ++count;
    return count;
}

std::size_t DecodeEntity(std::string_view text, std::uint32_t& codePoint)
{
    constexpr std::pair<std::string_view, char> kEntities[] = {
        {"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&apos;", '\''}};
    for (const auto& [entity, character] : kEntities)
        if (text.starts_with(entity))
        {
            codePoint = static_cast<std::uint8_t>(character);
            return entity.size();
        }
    constexpr std::size_t kLongest = 12;  // leaves room for leading zeros
    text = text.substr(0, kLongest);
    if (!text.starts_with("&#"))
        return 0;
    const bool hexadecimal = text.substr(2).starts_with('x');
    std::size_t at = hexadecimal ? 3 : 2;
    const std::size_t begin = at;
    std::uint32_t value = 0;
    for (; at < text.size() && value <= 0x10FFFF; ++at)
    {
        const char c = text[at];
        const std::uint32_t digit = util::IsAsciiDigit(c) ? c - '0' : hexadecimal && util::IsAsciiLetter(c) && (c | 0x20) <= 'f' ? (c | 0x20) - 'a' + 10 : 99;
        if (digit == 99)
            break;
        value = value * (hexadecimal ? 16 : 10) + digit;
    }
    if (at == begin || at >= text.size() || text[at] != ';' || value == 0 || value > 0x10FFFF || (value >= 0xD800 && value < 0xE000))
        return 0;
    codePoint = value;
    return at + 1;
}

std::string DecodeEntities(std::string_view text)
{
    std::string decoded;
    while (!text.empty())
    {
        std::uint32_t code = 0;
        const std::size_t size = text.front() == '&' ? DecodeEntity(text, code) : 0;
        if (size > 0)
            util::AppendCharacter(decoded, code);
        else
            decoded += text.front();
        text.remove_prefix(std::max<std::size_t>(size, 1));
    }
    return decoded;
}

}
