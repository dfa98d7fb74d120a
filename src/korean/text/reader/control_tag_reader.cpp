/*
 * Reads control tags such as <speed="fast"> and turns them into entries with an id and a number.
 * ParseCtrlTag measures a tag with CtrlTagSize, finds its name in TTSTag and hands the rest to
 * AddTag, which checks the argument and calls AddCtrlTag for what it stands for. There the value
 * is clamped and then either queued in the engine's control tags or, for direct calls, applied at
 * once through SetCtrlTag. A tag with a bad argument adds nothing, but is still taken out of the
 * text.
 */
#include "korean/text/reader/control_tag_reader.h"

#include "korean/text/codes/ks_text.h"
#include "util/ascii.h"

#include <algorithm>
#include <optional>
#include <string>

namespace qlv::korean {

namespace {

constexpr std::size_t kLongestTag = 255;  // between "<" and ">"

bool EqualsIgnoringCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, {}, util::AsciiSmall<char>, util::AsciiSmall<char>);
}

enum class Argument
{
    None,
    Value,
    // Without a value the pause is 0. Either way an intonation break goes with it.
    OptionalPause,
    // One tag becomes three entries: speed, volume and pitch.
    Level,
    // A missing or malformed value doesn't refuse the tag; it leaves the digits empty.
    Digits,
    Break,      // none: the tag says itself how the word before is bound
    NameValue,
    // The name is known, but AddTag turns the tag down whatever its argument.
    Refused,
};

struct KnownTag
{
    std::string_view name;
    ctrl::Id id;
    Argument argument = Argument::None;
    // What a tag without an argument adds. The other kinds work their value out from the argument.
    std::int32_t value = 0;
};

// The first name that a tag begins with is its own.
constexpr KnownTag TTSTag[] = {
    {"voice", ctrl::Voice, Argument::Value},
    {"/voice", ctrl::EndVoice},
    {"pause", ctrl::Pause, Argument::OptionalPause},
    {"/pause", ctrl::EndPause},
    {"speed", ctrl::Speed, Argument::Value},
    {"/speed", ctrl::EndSpeed},
    {"volume", ctrl::Volume, Argument::Value},
    {"/volume", ctrl::EndVolume},
    {"pitch", ctrl::Pitch, Argument::Value},
    {"/pitch", ctrl::EndPitch},
    {"emphasis", ctrl::Speed, Argument::Level},
    {"/emphasis", ctrl::EndEmphasis},
    {"effect", ctrl::Effect, Argument::Refused},
    {"/effect", ctrl::EndEffect},
    {"nb/", ctrl::NoBreak, Argument::None, 3},
    {"ap/", ctrl::AccentualBreak, Argument::None, 1},
    {"ip/", ctrl::IntonationBreak, Argument::None, 2},
    {"name/", ctrl::NameMark, Argument::NameValue},
    {"digit/", ctrl::DigitMark},
    {"addrs/", ctrl::AddressStart},
    {"addre/", ctrl::AddressEnd},
    {"mark/", ctrl::Mark},
    {"kornum", ctrl::KoreanNumbers},
    {"/kornum", ctrl::EndKoreanNumbers},
    {"korsym", ctrl::KoreanSymbols},
    {"/korsym", ctrl::EndKoreanSymbols},
    {"name", ctrl::Name},
    {"/name", ctrl::EndName},
    {"digit", ctrl::Digit, Argument::Digits},
    {"/digit", ctrl::EndDigit},
};

struct NamedValue
{
    // Part of the key, since names like "medium" and "default" occur under several ids.
    ctrl::Id id;
    std::string_view name;
    std::int32_t percent;
};
constexpr NamedValue TTSTagValue[] = {
    {ctrl::Speed, "x-slow", 50}, {ctrl::Speed, "slow", 75}, {ctrl::Speed, "medium", 100},
    {ctrl::Speed, "fast", 150}, {ctrl::Speed, "x-fast", 200}, {ctrl::Speed, "default", 100},
    {ctrl::Volume, "silent", 0}, {ctrl::Volume, "x-soft", 50}, {ctrl::Volume, "soft", 75},
    {ctrl::Volume, "medium", 100}, {ctrl::Volume, "loud", 150}, {ctrl::Volume, "x-loud", 200},
    {ctrl::Volume, "default", 100},
    {ctrl::Pitch, "x-low", 80}, {ctrl::Pitch, "low", 90}, {ctrl::Pitch, "medium", 100},
    {ctrl::Pitch, "high", 110}, {ctrl::Pitch, "x-high", 120}, {ctrl::Pitch, "default", 100},
};

// Female and male voices 1 to 10 in turn.
std::optional<std::int32_t> SpeakerByName(std::string_view name)
{
    // Even numbers are female, odd ones male: 0 is 여성1, 1 is 남성1, 2 is 여성2. The name must match
    // exactly.
    for (std::int32_t speaker = 0; speaker < kSpeakers; ++speaker)
        if (name == std::string(speaker % 2 == 0 ? "여성"_ks : "남성"_ks) + std::to_string(speaker / 2 + 1))
            return speaker;
    return {};
}

// 150 is a percentage, +20 and 20% a change of it; 500ms and 2s are times.
std::optional<std::int32_t> ReadNumber(std::string_view text)
{
    // Keeps the results within 32 bits: the largest number of seconds gives 1e9 milliseconds.
    constexpr double kLargest = 1e6;
    const bool isSigned = text.starts_with('+') || text.starts_with('-');
    const double sign = text.starts_with('-') ? -1 : 1;
    // Removes one character if there is a sign and none otherwise.
    text.remove_prefix(isSigned);

    double number = 0, place = 1;
    bool isFraction = false;
    std::size_t size = 0;
    for (; size < text.size() && (util::IsAsciiDigit(text[size]) || text[size] == '.'); ++size)
    {
        if (text[size] == '.')
        {
            if (isFraction)
                return {};
            isFraction = true;
        }
        else if (isFraction)
            number += (text[size] - '0') * (place /= 10);
        else
            number = std::min(number * 10 + (text[size] - '0'), kLargest);
    }
    // Text that starts with neither a digit nor a dot has no number to offer.
    if (size == 0)
        return {};
    const std::string_view unit = text.substr(size);
    // Changes count from 100: "-20%" gives 80, "20%" and "+20" give 120, while a bare "150" falls
    // through and stays 150. Hz is treated like a percentage.
    if (unit == "%" || unit == "Hz" || (unit.empty() && isSigned))
        return static_cast<std::int32_t>(100 + sign * number);
    if (unit.empty() || unit == "ms")
        return static_cast<std::int32_t>(number);
    if (unit == "s")
        return static_cast<std::int32_t>(number) * 1000;
    return {};
}

// The text between the quotes of ="value".
std::optional<std::string_view> QuotedValue(std::string_view argument)
{
    // Four characters are the least, as in ="x", so a value returned from here is never empty.
    // GetTagValue relies on that when it looks at the first character.
    if (argument.size() < 4 || !argument.starts_with("=\"") || !argument.ends_with('"'))
        return {};
    return argument.substr(2, argument.size() - 3);
}

std::optional<std::int32_t> GetTagValue(ctrl::Id id, std::string_view argument)
{
    const std::optional<std::string_view> value = QuotedValue(argument);
    if (!value)
        return {};
    if (id == ctrl::Voice)
        return SpeakerByName(*value);
    // A value that begins with a letter is looked up by name, anything else is read as a number.
    if (!util::IsAsciiLetter(value->front()))
        return ReadNumber(*value);
    for (const NamedValue& named : TTSTagValue)
        if (named.id == id && EqualsIgnoringCase(named.name, *value))
            return named.percent;
    return {};
}

// The speed, volume and pitch that an emphasis is spoken with.
struct Emphasis
{
    std::int32_t speed, volume, pitch;
};
std::optional<Emphasis> ReadEmphasis(std::string_view argument)
{
    constexpr std::string_view kLevel = "level";
    constexpr Emphasis kModerate = {95, 120, 110}, kStrong = {90, 150, 120};
    // A bare <emphasis> is moderate.
    if (argument.empty())
        return kModerate;
    // find_first_not_of gives npos for an argument of blanks alone; the min then removes them all,
    // and the check for "level" refuses the rest.
    argument.remove_prefix(std::min(argument.find_first_not_of(' '), argument.size()));
    if (!argument.starts_with(kLevel))
        return {};
    const std::optional<std::string_view> level = QuotedValue(argument.substr(kLevel.size()));
    if (level && EqualsIgnoringCase(*level, "strong"))
        return kStrong;
    if (level && EqualsIgnoringCase(*level, "moderate"))
        return kModerate;
    return {};
}

// False for an argument that the tag can't have.
bool AddTag(TTSThread& engine, const KnownTag& tag, std::string_view argument, bool direct)
{
    // Returns true so that several entries can be chained with && behind the check of the value.
    const auto add = [&](ctrl::Id id, std::int32_t value, std::string digits = {}) {
        AddCtrlTag(engine, {id, value, std::move(digits)}, direct);
        return true;
    };
    switch (tag.argument)
    {
    case Argument::None:
        // The remainder must be empty, so a known name with something behind it is refused.
        return argument.empty() && add(tag.id, tag.value);
    case Argument::Value:
    {
        const auto value = GetTagValue(tag.id, argument);
        return value && add(tag.id, *value);
    }
    case Argument::OptionalPause:
    {
        // Tests below ask whether there is a value, not whether it is zero: a bare <pause> counts
        // as 0 and is added.
        const auto value = argument.empty() ? 0 : GetTagValue(tag.id, argument);
        return value && add(tag.id, *value) && add(ctrl::IntonationBreak, 2);
    }
    case Argument::Level:
    {
        const auto emphasis = ReadEmphasis(argument);
        return emphasis && add(ctrl::Speed, emphasis->speed) && add(ctrl::Volume, emphasis->volume) &&
               add(ctrl::Pitch, emphasis->pitch);
    }
    case Argument::NameValue:
    {
        const auto value = GetTagValue(ctrl::NameMark, argument);
        // The number is doubled: 3 is stored as 6.
        return value && add(tag.id, 2 * *value);
    }
    case Argument::Digits:
    {
        const std::string_view digits = QuotedValue(argument).value_or("");
        // ="123" is kept as digits; ="12a" gives an empty text, and the tag is added all the same.
        return add(tag.id, 0, std::ranges::all_of(digits, util::IsAsciiDigit) ? std::string(digits) : "");
    }
    default:
        return false;
    }
}

// The speech side changes speed and pitch in tables and rooms of limited size. Hosts set
// speeds beyond what a text may ask for.
std::int32_t Clamp(std::int32_t id, std::int32_t value, bool direct)
{
    const auto within = [&](VoiceRange range) {
        // Direct calls are held to the lower limit only, tags in a text to both.
        return direct ? std::max(value, range.lowest) : std::clamp(value, range.lowest, range.highest);
    };
    switch (id)
    {
    case ctrl::Speed: return within(kSpeedRange);
    case ctrl::Volume: return within(kVolumeRange);
    case ctrl::Pitch: return within(kPitchRange);
    // Pauses have both limits, also for direct calls.
    case ctrl::Pause: return std::clamp(value, 0, kLongestPause);
    default: return value;
    }
}

}

// The size includes both brackets: 5 for <ap/>. It is 0 if no tag starts here, if the brackets are
// empty, or if '>' doesn't come within the longest tag.
std::size_t CtrlTagSize(std::string_view text, std::size_t at)
{
    if (at >= text.size() || text[at] != '<')
        return 0;
    // The window holds '<', up to 255 characters and '>'.
    const std::size_t end = text.substr(at, kLongestTag + 2).find('>');
    return end == text.npos || end == 1 ? 0 : end + 1;
}

// Expects index just behind a '<', so it must be at least 1. Takes a whole run of adjacent tags
// and leaves index behind the last one, or at the '<' of the first unknown one. The result speaks
// for the last known tag and is true if there was none.
bool ParseCtrlTag(TTSThread& engine, std::string_view text, std::size_t& index, bool direct)
{
    bool isAccepted = true;
    --index;
    while (const std::size_t size = CtrlTagSize(text, index))
    {
        const std::string_view content = text.substr(index + 1, size - 2);
        // Compares as many characters as the name has, and the first hit wins. That is why "name/"
        // and "digit/" must stand before "name" and "digit" in the table. Content shorter than a
        // name can't match it.
        const auto* const tag = std::ranges::find_if(TTSTag, [content](const KnownTag& t) {
            return EqualsIgnoringCase(t.name, content.substr(0, t.name.size()));
        });
        if (tag == std::end(TTSTag))
            break;
        isAccepted = AddTag(engine, *tag, content.substr(tag->name.size()), direct);
        // Also moves past a known tag that was refused, so its text isn't read aloud.
        index += size;
    }
    return isAccepted;
}

void AddCtrlTag(TTSThread& engine, CtrlTagNode tag, bool direct)
{
    // Comes before the two ways part, so queued and applied values are both within their limits.
    tag.value = Clamp(tag.id, tag.value, direct);
    if (!direct)
    {
        engine.controlTags.push_back(std::move(tag));
        return;
    }
    // Speed, volume and pitch are also kept as the host's own values; a voice just changes the
    // current speaker. Other ids have no effect when direct.
    SetCtrlTag(engine, tag.id, tag.value);
    switch (tag.id)
    {
    case ctrl::Speed: engine.hostSpeed = tag.value; break;
    case ctrl::Volume: engine.hostVolume = tag.value; break;
    case ctrl::Pitch: engine.hostPitch = tag.value; break;
    default: break;
    }
}

// Sets the value as it is. AddCtrlTag has clamped it before calling, and another caller would have
// to do the same.
void SetCtrlTag(TTSThread& engine, std::int32_t id, std::int32_t value)
{
    switch (id)
    {
    case ctrl::Voice: engine.currentSpeaker = value; break;
    case ctrl::Speed: engine.speed = value; break;
    case ctrl::Volume: engine.volume = value; break;
    case ctrl::Pitch: engine.pitch = value; break;
    default: break;
    }
}

}
