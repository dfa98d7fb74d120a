/*
 * Turns the elements of a sentence into a list of records and then chooses the pitch marks at
 * which each recorded unit sounds. initInstances walks the document in order, fills one working
 * record from the attributes and the voice, and appends copies of it; a unit that fails the checks
 * is left out. selectPitchMarks looks at the records on both sides of a unit and shortens the
 * breaks among them, so the list has to be complete before it runs. findNextPitchPeriods copies
 * periods from one unit to another and therefore belongs after whatever still changes them.
 */
#include "unitsel/modules/psola/sound_record.h"

#include "unitsel/modules/attributes.h"
#include "unitsel/modules/modules.h"
#include "unitsel/service/audio/audio.h"
#include "unitsel/service/port.h"
#include "unitsel/service/xml/document_builder.h"
#include "unitsel/service/xml/node_walk.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <string_view>

namespace qlv::unitsel::PSOLA {
namespace {

using utils::xstring::compareIString;

// Beyond these a damaged voice speaks, or a request asks for minutes of one sound.
constexpr float kLongestUnit = 10;
constexpr float kLongestPeriod = 1;
// Marks are later referred to by 16-bit indexes, in selectedMarks and midIndex. With at most 65535
// marks the highest index is 65534, which still fits.
constexpr std::uint32_t kMostMarks = 0xFFFF;
// In per cent of change, so PitchFactor stays between 0.4 and 5 and never reaches zero.
constexpr int kLowestPitch = -60, kHighestPitch = 400;
// DurationFactor runs from 0 at -100 to 11 at 1000. Code that divides by it must expect the zero.
constexpr int kShortest = -100, kLongest = 1000;
constexpr int kLoudest = 1000;

// initInstances takes any name here that it doesn't test for as a diphone, so a new name also
// needs a branch there.
constexpr std::array kElements = {"diphone", "ph", "break", "audio", "mark"};

// The search begins with the node itself. To go on from a match, pass its successor, or the same
// node is found again. Null means that nothing is left below `top`.
INode* FindElement(INode* node, const INode* top)
{
    const auto counts = [](const INode* n) {
        return !n->isText() && std::ranges::any_of(kElements, [n](const char* name) { return utils::xstring::equals(n->getName(), name); });
    };
    while (node && !counts(node))
        node = Next(node, top);
    return node;
}

// A "time" that isn't empty wins over "strength", which then isn't looked at.
std::uint32_t PauseOf(const INode& node)
{
    struct Strength
    {
        const char* name;
        std::uint32_t milliseconds;
    };
    constexpr Strength kStrengths[] = {{"none", 0}, {"x-weak", 50}, {"weak", 100}, {"strong", 300}, {"x-strong", 500}};
    constexpr std::uint32_t kMedium = 200;

    if (const std::string_view time = node.getAttribute("time", ""); !time.empty())
    {
        // Without "ms" at the end the number counts as seconds: "250ms" gives 250, "3" gives 3000.
        // The clamp works on the signed 64-bit value before the cast, since a negative number
        // would otherwise become a huge pause.
        const std::int64_t number = utils::xstring::parseSignedInt(time.data());
        const bool isMilliseconds = time.size() > 2 && time.ends_with("ms");
        return static_cast<std::uint32_t>(std::clamp<std::int64_t>(isMilliseconds ? number : number * 1000, 0, kLongestSilence));
    }
    const char* const strength = node.getAttribute("strength", "");
    const auto* const known = std::ranges::find_if(kStrengths, [strength](const Strength& s) { return utils::xstring::equals(s.name, strength); });
    // "medium" has no entry in the table; it gets its 200 here, together with a missing or unknown
    // strength.
    return known == std::end(kStrengths) ? kMedium : known->milliseconds;
}

// Speaking at twice the rate halves the time.
int DurationChangeOf(int rate)
{
    // A rate of zero or below changes nothing, rather than counting as extremely slow.
    if (rate <= 0)
        return 0;
    // A straight line through the exact values at 100 and 50: rate 50 gives 100, twice the
    // duration, and rate 75 gives 50. It stays below 200 even for rate 1.
    if (rate < 100)
        return (100 - rate) * 2;
    // Up to 200 another straight line, so 150 gives -25; beyond that the true reciprocal, so 400
    // gives -75. Both yield -50 at 200, which avoids a jump there. Above 10000 the integer
    // division leaves -100.
    return rate <= 200 ? (100 - rate) / 2 : 10000 / rate - 100;
}

// The limits also apply to `otherwise`, which matters where it was computed from another
// parameter.
int Limited(IPort& port, const char* name, INode* node, int otherwise, int least, int most)
{
    return std::clamp(port.getIntParameter(name, node, otherwise), least, most);
}

// The marks up to the first one that can't follow the one before it.
std::size_t CountSound(const std::vector<float>& marks)
{
    // Starting at 1 is harmless for an empty list, as the loop doesn't run and the last line
    // answers 0. Marks 0, 0.01, 0.02, 0.015 give 3. A NaN fails every comparison and so ends the
    // row too.
    std::size_t count = 1;
    while (count < marks.size() && marks[count] > marks[count - 1] && marks[count] - marks[count - 1] <= kLongestPeriod)
        ++count;
    return !marks.empty() && std::abs(marks[0]) <= kLongestPeriod ? count : 0;
}

// False when there is no such unit, or a damaged one.
bool initInstance(IDiphoneDB& voice, InstanceSynthesisData& unit, std::uint32_t id)
{
    unit.instance = voice.getDiphoneInstance(id);
    IInstanceDelegator* const fields = voice.getInstanceDelegator();
    if (!unit.instance || !fields)
        return false;
    const std::uint32_t count = std::min(fields->getPitchMarksLength(unit.instance), kMostMarks);
    unit.pitchMarks.assign(count, 0);
    unit.voicedFlags.assign(count, 0);
    // The call fills both arrays, and its answer becomes the number of marks. The flags are cut to
    // the same length afterwards, because IsVoiced uses one index for both.
    unit.pitchMarks.resize(voice.getInstPitchMarks(unit.instance, unit.pitchMarks.data(), count, unit.voicedFlags.data()));
    unit.pitchMarks.resize(CountSound(unit.pitchMarks));
    unit.voicedFlags.resize(unit.pitchMarks.size());
    unit.selectedMarks.clear();
    unit.periods.clear();

    unit.intensity = static_cast<const float*>(voice.getInstIntensity(unit.instance));
    unit.startTime = fields->getStartTime(unit.instance);
    unit.endTime = fields->getEndTime(unit.instance);
    unit.midTime = fields->getMidTime(unit.instance);
    unit.storageId = fields->getStorageId(unit.instance);
    // Not adjusted to marks that were cut off above. If it now lies behind them, HasBoundary is
    // false and selectPitchMarks trims nothing from this unit.
    unit.midIndex = fields->getMidIndex(unit.instance);
    // A NaN among the times also fails here. The diphone lookup is handed unit.target, whose
    // silence flags selectPitchMarks needs.
    return unit.startTime >= 0 && unit.endTime > unit.startTime && unit.endTime - unit.startTime <= kLongestUnit &&
           voice.getDiphone(voice.getInstDiphone(unit.instance), unit.target);
}

// Expects unit.node to be set. An element without "unitid" is refused before anything in the
// record changes.
bool initInstance(IPort& port, IDiphoneDB& voice, InstanceSynthesisData& unit)
{
    INode* const node = unit.node;
    const char* const id = getAttribute(node, "unitid");
    if (!id || !*id)
        return false;
    unit.trimLeft = *node->getAttribute("trim_left", "") == '1';
    unit.trimRight = *node->getAttribute("trim_right", "") == '1';
    // "pitch" only serves as the default for "pitch_modifier", as "rate" does below for
    // "duration_modifier"; the modifier wins when both are given.
    const int pitch = port.getIntParameter("pitch", node, 0);
    unit.pitchModifier = static_cast<std::int16_t>(Limited(port, "pitch_modifier", node, pitch, kLowestPitch, kHighestPitch));
    const int duration = DurationChangeOf(port.getIntParameter("rate", node, 100));
    unit.durationModifier = static_cast<std::int16_t>(Limited(port, "duration_modifier", node, duration, kShortest, kLongest));
    unit.volume = static_cast<std::int16_t>(Limited(port, "volume", node, 100, 0, kLoudest));
    return initInstance(voice, unit, static_cast<std::uint32_t>(utils::xstring::parseSignedInt(id)));
}

// The sound that takes the place of what stands in an "audio", if the voice or the host has it.
std::optional<InstanceSynthesisData::Kind> SoundOf(INode* audio, IDiphoneDB& voice, IAudioDestination& destination)
{
    const char* const source = getAttribute(audio, "src");
    // The voice is asked before the host, so its clip wins when both know the source. It is
    // fetched only to learn that it exists, and released at once.
    if (void* const clip = voice.getSmiley(source, 0))
    {
        voice.releaseSmiley(clip);
        return InstanceSynthesisData::STORED_CLIP;
    }
    return source && destination.canPlay(source) ? std::optional(InstanceSynthesisData::AUDIO_FILE) : std::nullopt;
}

// Whether a sound was played in place of several sentences, this one among them.
bool IsReplaced(const INode& sentence, IDiphoneDB& voice, IAudioDestination& destination)
{
    INode* audio = sentence.getAncestor("audio");
    // Goes outward through nested "audio" elements until one is both continued and playable. Each
    // further search starts at the parent, so that it moves on.
    while (audio && !(audio->getAttribute(kContinued, nullptr) && SoundOf(audio, voice, destination)))
        audio = audio->getParent() ? audio->getParent()->getAncestor("audio") : nullptr;
    return audio;
}

// Takes from a pause what sounds of it already.
void Shorten(InstanceSynthesisData& pause, float seconds)
{
    // Negative when trimming moved the first mark behind the middle; that counts as nothing heard.
    // Fractions of a millisecond are dropped.
    const auto heard = static_cast<std::uint32_t>(std::max(seconds * 1000, 0.0f));
    // The subtraction is unsigned. With 200 ms left and 300 heard, the minimum gives 0 instead of
    // wrapping around.
    pause.pauseMs -= std::min(heard, pause.pauseMs);
}

}

std::size_t InstanceSynthesisData::LeftPeriods() const
{
    // Relies on ascending marks. Marks 3, 4, 5, 6 with midIndex 5 give 2, so the middle mark
    // itself counts to the right phone. With an unknown middle all periods are left ones.
    return static_cast<std::size_t>(std::ranges::lower_bound(selectedMarks, midIndex) - selectedMarks.begin());
}

// Needs begin <= end <= the number of periods, and as many new marks as new periods, or the two
// lists drift apart. The spans must not point into this record's own lists, which change
// underneath them. Equal bounds only insert.
void InstanceSynthesisData::ReplacePeriods(std::size_t begin, std::size_t end, std::span<const float> newPeriods,
                                           std::span<const std::uint16_t> newMarks)
{
    const auto replace = [begin, end](auto& values, const auto& with) {
        const auto first = values.begin();
        const auto at = values.erase(first + static_cast<std::ptrdiff_t>(begin), first + static_cast<std::ptrdiff_t>(end));
        values.insert(at, with.begin(), with.end());
    };
    replace(periods, newPeriods);
    replace(selectedMarks, newMarks);
}

void initInstances(INode* sentence, IPort* port, IDiphoneDB* voice, IAudioDestination* destination, Records& records)
{
    if (IsReplaced(*sentence, *voice, *destination))
        return;
    const bool tellsWords = port->getBoolParameter("word_boundary_events", sentence, true);
    // One record serves all elements: what a unit was asked for also counts for the pause after it.
    InstanceSynthesisData record;
    INode* phone = nullptr;
    INode* lastWord = nullptr;
    // The kind is set on the copy, so `record` itself stays a unit. The reference holds only until
    // the next append, which may move the vector.
    const auto append = [&](InstanceSynthesisData::Kind kind) -> InstanceSynthesisData& {
        records.push_back(record);
        records.back().kind = kind;
        return records.back();
    };
    const INode* played = nullptr;  // a sound: what stands in the element was to take its place
    const auto next = [&](INode* node) { return node == played ? NextBehind(node, sentence) : Next(node, sentence); };
    for (INode* node = FindElement(sentence, sentence); node; node = FindElement(next(node), sentence))
    {
        record.node = node;
        // Reset for each element because the record is reused. wordText keeps its old value, so it
        // means something only where wordStart is set.
        record.leftPh = record.rightPh = nullptr;
        record.wordStart = false;
        const char* const name = node->getName();
        if (compareIString(name, "break") == 0)
            append(InstanceSynthesisData::BREAK).pauseMs = PauseOf(*node);
        else if (compareIString(name, "mark") == 0)
            append(InstanceSynthesisData::MARK);
        else if (compareIString(name, "audio") == 0)
        {
            // If nobody can play the sound, `played` stays as it is and the walk enters the
            // element, whose content is then spoken. A continued sound is skipped without a
            // record.
            if (const auto kind = SoundOf(node, *voice, *destination))
            {
                played = node;
                if (!node->getAttribute(kContinued, nullptr))
                    append(*kind).audioSrc = getAttribute(node, "src");
            }
        }
        else if (compareIString(name, "ph") == 0)
        {
            // A phone serves two units: it closes the nearest earlier one that still lacks a right
            // phone, even across a break, and waits in `phone` to open the next.
            const auto waits = std::find_if(records.rbegin(), records.rend(), [](const auto& r) { return r.IsUnit() && !r.rightPh; });
            if (waits != records.rend())
                waits->rightPh = node;
            phone = node;
        }
        else
        {
            INode* word = nullptr;
            const char* const text = tellsWords ? node->getRecAttribute("text", "", sentence, &word) : nullptr;
            // Diphones of one word share the element that holds the text, so comparing with
            // lastWord marks just the first of them as the word's start.
            if (text && word && word != lastWord)
            {
                record.wordStart = true;
                record.wordText = text;
                lastWord = word;
            }
            record.leftPh = phone;
            phone = nullptr;
            if (initInstance(*port, *voice, record))
                append(InstanceSynthesisData::UNIT);
        }
    }
}

void selectPitchMarks(Records& records, bool trimFirst, float maxSilence, float startSilence, float endSilence)
{
    const auto isBreak = [](const InstanceSynthesisData* record) { return record && record->kind == InstanceSynthesisData::BREAK; };
    // Half, because the units on both sides may fill the pause: 400 ms allow 0.2 s. It is read
    // from the current pauseMs, which the unit in front may already have shortened.
    const auto halfOf = [](const InstanceSynthesisData& pause) { return static_cast<float>(pause.pauseMs) / 1000 / 2; };
    for (std::size_t i = 0; i < records.size(); ++i)
    {
        InstanceSynthesisData& unit = records[i];
        const std::vector<float>& marks = unit.pitchMarks;
        if (!unit.IsUnit() || marks.size() < 2)
            continue;
        // Mark 0 has no period before it, and the last mark only serves to measure lastPeriod. Six
        // marks leave 1 to 4; two marks leave nothing, as first is then above last.
        std::size_t first = 1, last = marks.size() - 2;
        if (unit.HasBoundary())
        {
            const std::size_t middle = unit.midIndex;
            InstanceSynthesisData* const before = i > 0 ? &records[i - 1] : nullptr;
            InstanceSynthesisData* const after = i + 1 < records.size() ? &records[i + 1] : nullptr;
            if (unit.target.leftInfo.silence)
            {
                const float silence = !before ? startSilence : isBreak(before) ? halfOf(*before) : maxSilence / 2;
                // With the middle at 0.30 s and 0.1 s of silence allowed, marks before 0.20 s are
                // skipped, though never the middle itself.
                const float cut = marks[middle] - silence;
                if (middle >= 2 && cut > marks[1])
                    for (first = 2; first < middle && marks[first] < cut;)
                        ++first;
            }
            else if (unit.target.rightInfo.silence)
            {
                const float silence = !after ? endSilence : isBreak(after) ? halfOf(*after) : maxSilence / 2;
                const float cut = marks[middle] + silence;
                // Tests the mark behind the last one, so that the period which follows it also
                // ends within the allowed silence. That mark exists, since last starts at size -
                // 2.
                if (last > middle)
                    while (last > middle && marks[last + 1] > cut)
                        --last;
            }
            if (trimFirst)
                first = middle;
            // trimLeft takes precedence over trimRight. It keeps the middle mark only if no
            // selectable mark lies behind it.
            if (unit.trimLeft)
                first = last > middle ? middle + 1 : middle;
            else if (unit.trimRight)
                last = middle;
            // The middle may be mark 0, and the loop below reads the mark before each chosen one.
            first = std::max<std::size_t>(first, 1);
            // Only now: silence that was trimmed isn't heard.
            if (unit.target.leftInfo.silence && isBreak(before))
                Shorten(*before, marks[middle] - marks[first]);
            else if (unit.target.rightInfo.silence && isBreak(after))
                Shorten(*after, marks[last] - marks[middle]);
        }
        // Reached only by a unit with at least two marks, so the wish passes over breaks and
        // shorter units to the first one that can sound.
        trimFirst = false;
        for (std::size_t k = first; k <= last; ++k)
        {
            unit.selectedMarks.push_back(static_cast<std::uint16_t>(k));
            unit.periods.push_back(marks[k] - marks[k - 1]);
        }
        // trimRight can put last on the very last mark, with none behind it to measure; the final
        // chosen period then stands in, or 0 if none was chosen.
        if (last > 0 && last + 1 < marks.size())
            unit.lastPeriod = marks[last + 1] - marks[last];
        else
            unit.lastPeriod = unit.periods.empty() ? 0 : unit.periods.back();
    }
}

float findNextPitchPeriods(Records& records)
{
    // No period is negative, as marks ascend, so -1 can mean that no later unit has periods.
    float next = -1;
    for (auto unit = records.rbegin(); unit != records.rend(); ++unit)
        if (unit->HasPeriods())
        {
            // Going backwards, the later unit's first period is already known. If A starts with
            // 0.008 and B with 0.010, A gets 0.010, B gets its own last period, and the answer is
            // 0.008.
            unit->nextPeriod = next < 0 ? unit->periods.back() : next;
            next = unit->periods.front();
        }
    return next;
}

}
