#include "unitkit/joined_diphones.h"

#include "unitkit/phone_distances.h"
#include "unitsel/modules/units.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>

namespace qlv::unitkit {
namespace {

// What remains of each half: speakers draw diphones out.
constexpr double kKept = 0.7;

struct Name
{
    std::string left, right;
    bool is_within_syllable;
};

Name Split(const std::string& name)
{
    const std::size_t minus = name.find('-');
    Name parts = {name.substr(0, minus), name.substr(minus + 1), name.find("_-_") != name.npos};
    if (parts.is_within_syllable)
    {
        parts.left.pop_back();
        parts.right.erase(0, 1);
    }
    for (std::string* const part : {&parts.left, &parts.right})
        if (*part == "pau")
            *part = "_";
    return parts;
}

// The outermost mark, from `edge` to `middle`, behind which enough is left.
std::size_t Shorten(const std::vector<std::uint32_t>& marks, std::size_t edge, std::size_t middle)
{
    const auto length = [&](std::size_t from) { return std::abs(static_cast<double>(marks[middle]) - marks[from]); };
    const std::size_t step = edge < middle ? 1 : static_cast<std::size_t>(-1);
    const double kept = kKept * length(edge);
    while (edge != middle && edge + step != middle && length(edge + step) >= kept)
        edge += step;
    return edge;
}

std::uint16_t HertzAt(const std::vector<std::uint32_t>& marks, std::size_t i)
{
    return static_cast<std::uint16_t>(std::min(kDiphoneRate / std::max(marks[i] - marks[i - 1], 1u), 1023u));
}

}

datakit::UnitVoice MakeDiphoneVoice(const VoiceSource& source, const std::vector<DiphoneRecording>& recordings)
{
    std::map<std::string, std::uint16_t> phones;
    for (const datakit::UnitPhone& phone : source.phones)
        phones.emplace(phone.name, phones.size());
    std::set<std::pair<std::string, std::string>> withinSyllable;
    for (const DiphoneRecording& recording : recordings)
        if (const Name name = Split(recording.name); name.is_within_syllable)
            withinSyllable.emplace(name.left, name.right);

    datakit::UnitVoice voice{.name = "", .isMale = source.is_male, .phones = source.phones};
    CPhoneSpectra spectra(voice.phones.size());
    std::vector<std::int16_t> sound;
    for (const DiphoneRecording& recording : recordings)
    {
        const Name name = Split(recording.name);
        const auto left = phones.find(name.left), right = phones.find(name.right);
        if (left == phones.end() || right == phones.end())
            continue;
        const auto is = [&](std::uint16_t phone, std::uint32_t property) { return (voice.phones[phone].properties & property) != 0; };
        const std::size_t middle = recording.middle;
        const std::vector<std::uint32_t>& marks = recording.marks;
        const std::size_t first = is(left->second, datakit::kPhoneSilence) ? 1 : Shorten(marks, 1, middle);
        const std::size_t last = is(right->second, datakit::kPhoneSilence) ? marks.size() - 1 : Shorten(marks, marks.size() - 1, middle);

        const auto begin = static_cast<std::uint32_t>(sound.size());
        datakit::Unit unit{.left = left->second, .right = right->second, .start = begin + marks[first], .middle = begin + marks[middle], .end = begin + marks[last]};
        for (std::size_t i = first - 1; i <= last; ++i)
        {
            unit.marks.push_back(begin + marks[i]);
            unit.voiced.push_back(is(i < middle ? unit.left : unit.right, datakit::kPhoneVoiced));
        }
        unit.number = static_cast<std::uint32_t>(2 * voice.units.size());  // no two were recorded together
        unit.f0Start = unit.voiced.front() ? HertzAt(marks, first) : 0;
        unit.f0Middle = unit.voiced.front() && unit.voiced.back() ? HertzAt(marks, middle) : 0;
        unit.f0End = unit.voiced.back() ? HertzAt(marks, last) : 0;
        const auto milliseconds = [](std::uint32_t samples) { return static_cast<std::uint16_t>(samples * 1000 / kDiphoneRate); };
        unit.leftDuration = milliseconds(unit.middle - unit.start);
        unit.rightDuration = milliseconds(unit.end - unit.middle);
        unitsel::TProsodicInfo prosody;
        prosody.Set(unitsel::TProsodicInfo::kWordBreak, !name.is_within_syllable && withinSyllable.contains({name.left, name.right}));
        const auto bytes = std::as_bytes(std::span(&prosody, 1));
        std::ranges::transform(bytes, unit.prosody.begin(), [](std::byte b) { return std::to_integer<std::uint8_t>(b); });
        voice.units.push_back(unit);

        spectra.Add(unit.left, CPhoneSpectra::Middle, recording.spectra[first]);
        spectra.Add(unit.left, CPhoneSpectra::End, recording.spectra[middle - 1]);
        spectra.Add(unit.right, CPhoneSpectra::Start, recording.spectra[middle + 1]);
        spectra.Add(unit.right, CPhoneSpectra::Middle, recording.spectra[last]);
        sound.insert(sound.end(), recording.samples.begin(), recording.samples.end());
    }
    const auto toBytes = [](auto&& range) {
        const auto bytes = std::as_bytes(std::span(range));
        return datakit::Bytes(bytes.begin(), bytes.end());
    };
    voice.stores = {{toBytes(sound)}};
    const std::string distances = spectra.WriteDistances(voice.phones);
    voice.files = {{"phonedist", toBytes(distances)}};
    return voice;
}

}
