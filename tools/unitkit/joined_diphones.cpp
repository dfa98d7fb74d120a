/*
 * Makes a voice from recorded pairs of phones. Their loudness is evened out first, and then copies
 * in other pitches are made. Each recording whose phones the voice knows is cut at several marks
 * on both sides, which gives many units over one piece of sound, for each pair of phones that its
 * name stands for. The spectra at the cuts and beside the middle are gathered on the way, and at
 * the end they become the distances between phones.
 */
#include "unitkit/joined_diphones.h"

#include "unitkit/change_pitch.h"
#include "unitkit/phone_distances.h"
#include "unitsel/modules/units.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <span>

namespace qlv::unitkit {
namespace {

struct Name
{
    std::string left, right;
    bool is_within_syllable;
};

Name Split(const std::string& name)
{
    // "k-ae" gives "k" and "ae". "s_-_t" first gives "s_" and "_t", from which the inner
    // underscores are taken below.
    const std::size_t minus = name.find('-');
    Name parts = {name.substr(0, minus), name.substr(minus + 1), name.find("_-_") != name.npos};
    if (parts.is_within_syllable)
    {
        parts.left.pop_back();
        parts.right.erase(0, 1);
    }
    // The parts are looked up among the voice's phones, where "pau" goes by "_".
    for (std::string* const part : {&parts.left, &parts.right})
        if (*part == "pau")
            *part = "_";
    return parts;
}

// The marks where a half may end, for each of the lengths that it may have: the outermost ones
// behind which enough is left.
std::vector<std::size_t> FindEdges(const std::vector<std::uint32_t>& marks, std::size_t outermost, std::size_t middle, const std::vector<double>& lengths)
{
    // Without a sign, so that it serves both halves: the edge lies before the middle in the left
    // one and behind it in the right one.
    const auto lengthFrom = [&](std::size_t edge) { return std::abs(static_cast<double>(marks[middle]) - marks[edge]); };
    // Always towards the middle. The largest value acts as -1, since unsigned sums wrap round.
    const std::size_t step = outermost < middle ? 1 : static_cast<std::size_t>(-1);
    std::vector<std::size_t> edges;
    for (const double length : lengths)
    {
        std::size_t edge = outermost;
        // Goes inwards as long as the next mark still leaves enough, but never onto the middle, so
        // that one period remains. With marks 100 samples apart and a half of 1000, a length of
        // 0.75 cuts off 200: 800 are left, and one more step would leave 700.
        while (edge != middle && edge + step != middle && lengthFrom(edge + step) >= length * lengthFrom(outermost))
            edge += step;
        // In a short half several lengths may end at the same mark, which would make the same unit
        // twice.
        if (std::ranges::find(edges, edge) == edges.end())
            edges.push_back(edge);
    }
    return edges;
}

std::uint16_t HertzAt(const std::vector<std::uint32_t>& marks, std::size_t i)
{
    // From the period that ends at the mark, so `i` must be at least 1: 100 samples are 160 Hz.
    // Two marks at the same place count as one sample apart.
    return static_cast<std::uint16_t>(std::min(kDiphoneRate / std::max(marks[i] - marks[i - 1], 1u), 1023u));
}

// Between two of the recording's marks. It begins at the sample `offset` of the store.
datakit::Unit MakeUnit(const DiphoneRecording& recording, std::size_t first, std::size_t last, std::uint32_t offset, bool isLeftVoiced, bool isRightVoiced)
{
    const std::vector<std::uint32_t>& marks = recording.marks;
    const std::size_t middle = recording.middle;
    datakit::Unit unit{.start = offset + marks[first], .middle = offset + marks[middle], .end = offset + marks[last]};
    // Begins one mark before the unit, so that its first period has a mark at both ends. That's
    // why `first` can't be 0.
    for (std::size_t i = first - 1; i <= last; ++i)
    {
        unit.marks.push_back(offset + marks[i]);
        // The mark in the middle already belongs to the right phone.
        unit.voiced.push_back(i < middle ? isLeftVoiced : isRightVoiced);
    }
    unit.f0Start = isLeftVoiced ? HertzAt(marks, first) : 0;
    // Has a pitch only if the voice goes on across the middle. 0 stands for none here and at both
    // ends.
    unit.f0Middle = isLeftVoiced && isRightVoiced ? HertzAt(marks, middle) : 0;
    unit.f0End = isRightVoiced ? HertzAt(marks, last) : 0;
    const auto milliseconds = [](std::uint32_t samples) { return static_cast<std::uint16_t>(samples * 1000 / kDiphoneRate); };
    unit.leftDuration = milliseconds(unit.middle - unit.start);
    unit.rightDuration = milliseconds(unit.end - unit.middle);
    return unit;
}

// How loud the outer part of a half is, where it will be joined, as a logarithm.
double LoudnessAt(const DiphoneRecording& recording, std::size_t outermost)
{
    // Only the outer half of the half counts: from the edge to halfway towards the middle. On the
    // right the edge is the larger one, so both are put in order below.
    const std::size_t edge = recording.marks[outermost], inner = (edge + recording.marks[recording.middle]) / 2;
    // The last mark may lie behind the last sample.
    const std::size_t begin = std::min(edge, inner), end = std::min(std::max(edge, inner), recording.samples.size());
    // Not 0, so that complete silence still has a logarithm.
    double sum = 1;
    for (std::size_t i = begin; i < end; ++i)
        sum += std::pow(recording.samples[i], 2.0);
    // Half the logarithm of the mean square is the logarithm of its root.
    return std::log(sum / static_cast<double>(std::max<std::size_t>(end - begin, 1))) / 2;
}

// Each pair of phones was spoken by itself, some far louder than others. What is voiced becomes
// quieter where it will be joined, if it is much above its phone's mean there; between both ends
// the change is gradual.
void EvenOut(std::vector<DiphoneRecording>& recordings, const std::set<std::string>& voiced)
{
    constexpr double kMostAbove = 0.35;  // 3 dB; people's voices differ by as much from sound to sound

    struct Mean
    {
        double sum = 0;
        int count = 0;
    };
    // By phone, from left and right ends alike.
    std::map<std::string, Mean> means;
    // Left always comes before right: below, changes[0] and changes[1] depend on it.
    const auto forBothEnds = [](const DiphoneRecording& recording, auto&& act) {
        const Name name = Split(recording.name);
        act(name.left, LoudnessAt(recording, 1));
        act(name.right, LoudnessAt(recording, recording.marks.size() - 1));
    };
    for (const DiphoneRecording& recording : recordings)
        forBothEnds(recording, [&](const std::string& phone, double loudness) {
            means[phone].sum += loudness;
            ++means[phone].count;
        });
    // A second pass, since the means must be complete, and must come from the sound as it was
    // recorded, before the first sample changes.
    for (DiphoneRecording& recording : recordings)
    {
        std::vector<double> changes;
        forBothEnds(recording, [&](const std::string& phone, double loudness) {
            // An end that is 0.55 above its phone's mean may keep 0.35 and is changed by -0.2,
            // which multiplies it by 0.82. Quieter ends get 0: nothing is made louder.
            const double allowed = means[phone].sum / means[phone].count + kMostAbove;
            changes.push_back(voiced.contains(phone) ? std::min(allowed - loudness, 0.0) : 0);
        });
        for (std::size_t i = 0; i < recording.samples.size(); ++i)
        {
            const double place = static_cast<double>(i) / static_cast<double>(recording.samples.size());
            // No change is above 0, so the factor is at most 1 and the sample still fits.
            recording.samples[i] = static_cast<std::int16_t>(recording.samples[i] * std::exp(std::lerp(changes[0], changes[1], place)));
        }
    }
}

// Each recording as it is, and with these changes of what is voiced in it.
std::vector<DiphoneRecording> InAllPitches(std::vector<DiphoneRecording> recordings, const std::vector<double>& changes, const std::set<std::string>& voiced)
{
    // The count is taken before the loop, because the copies go to the end of the same list and
    // must not be changed again.
    for (std::size_t i = 0, count = recordings.size(); i < count; ++i)
    {
        const Name name = Split(recordings[i].name);
        const bool isLeftVoiced = voiced.contains(name.left), isRightVoiced = voiced.contains(name.right);
        if (isLeftVoiced || isRightVoiced)
            for (const double change : changes)
                recordings.push_back(ChangePitch(recordings[i], isLeftVoiced ? change : 1, isRightVoiced ? change : 1));
    }
    return recordings;
}

// The phones that a name in the recordings stands for: a stressed vowel, as "ay1", sounds like any other.
std::map<std::string, std::vector<std::uint16_t>> PhonesByRecordedName(const std::vector<datakit::UnitPhone>& phones)
{
    std::map<std::string, std::vector<std::uint16_t>> byName;
    // Without a "1" find returns npos, and the whole name stays. "ay" and "ay1" end up in one
    // list, so one recording serves both.
    for (std::size_t i = 0; i < phones.size(); ++i)
        byName[phones[i].name.substr(0, phones[i].name.find('1'))].push_back(static_cast<std::uint16_t>(i));
    return byName;
}

}

datakit::UnitVoice MakeDiphoneVoice(const VoiceSource& source, std::vector<DiphoneRecording> recordings)
{
    const auto phones = PhonesByRecordedName(source.phones);
    // Pairs that were spoken within a syllable. Some of them were also recorded across a border,
    // and then the two have to be told apart.
    std::set<std::pair<std::string, std::string>> withinSyllable;
    for (const DiphoneRecording& recording : recordings)
        if (const Name name = Split(recording.name); name.is_within_syllable)
            withinSyllable.emplace(name.left, name.right);

    std::set<std::string> voiced;
    for (const datakit::UnitPhone& phone : source.phones)
        if (phone.properties & datakit::kPhoneVoiced)
            voiced.insert(phone.name);
    // Before the copies are made: they take over the evened loudness, and don't count again in the
    // means.
    EvenOut(recordings, voiced);
    recordings = InAllPitches(std::move(recordings), source.pitches, voiced);

    // The name stays empty here; Build sets it, and the language, afterwards.
    datakit::UnitVoice voice{.name = "", .isMale = source.is_male, .phones = source.phones};
    CPhoneSpectra spectra(voice.phones.size());
    std::vector<std::int16_t> sound;
    for (const DiphoneRecording& recording : recordings)
    {
        const Name name = Split(recording.name);
        const auto lefts = phones.find(name.left), rights = phones.find(name.right);
        // Pairs with a phone that the voice doesn't have are left out before their sound is
        // stored.
        if (lefts == phones.end() || rights == phones.end())
            continue;
        // Phones that share a recorded name are taken to share these properties too, so the first
        // one answers for all.
        const auto is = [&](const auto& found, std::uint32_t property) { return (voice.phones[found->second.front()].properties & property) != 0; };
        const auto edgesOf = [&](const auto& found, std::size_t outermost) {
            // Silence is never shortened: its half has the outermost mark as its only edge.
            return is(found, datakit::kPhoneSilence) ? std::vector{outermost} : FindEdges(recording.marks, outermost, recording.middle, source.lengths);
        };
        unitsel::TProsodicInfo prosody;
        // Marked only if the same pair also exists within a syllable. A pair that was recorded
        // across a border only stays unmarked.
        prosody.Set(unitsel::TProsodicInfo::kWordBreak, !name.is_within_syllable && withinSyllable.contains({name.left, name.right}));
        // Starts at mark 1, because mark 0 lies one period before the start and MakeUnit needs it.
        for (const std::size_t first : edgesOf(lefts, 1))
            for (const std::size_t last : edgesOf(rights, recording.marks.size() - 1))
            {
                // The recording's own sound is appended only after this loop, so the present size
                // is where it will begin.
                datakit::Unit unit = MakeUnit(recording, first, last, static_cast<std::uint32_t>(sound.size()), is(lefts, datakit::kPhoneVoiced), is(rights, datakit::kPhoneVoiced));
                std::ranges::transform(std::as_bytes(std::span(&prosody, 1)), unit.prosody.begin(), [](std::byte b) { return std::to_integer<std::uint8_t>(b); });
                // If "ay" stands for two phones and "t" for one, each pair of edges gives two
                // units that differ only in phone and number.
                for (const std::uint16_t left : lefts->second)
                    for (const std::uint16_t right : rights->second)
                    {
                        unit.left = left;
                        unit.right = right;
                        unit.number = static_cast<std::uint32_t>(2 * voice.units.size());  // no two were recorded together
                        voice.units.push_back(unit);
                        // Units are joined inside phones, so the cuts are the middles of phones.
                        // Where the two phones meet, the mark before belongs to the end of the
                        // left one and the mark behind to the start of the right one.
                        spectra.Add(left, CPhoneSpectra::Middle, recording.spectra[first]);
                        spectra.Add(left, CPhoneSpectra::End, recording.spectra[recording.middle - 1]);
                        spectra.Add(right, CPhoneSpectra::Start, recording.spectra[recording.middle + 1]);
                        spectra.Add(right, CPhoneSpectra::Middle, recording.spectra[last]);
                    }
            }
        // Once for each recording, however many units point into it.
        sound.insert(sound.end(), recording.samples.begin(), recording.samples.end());
    }
    voice.stores = {{datakit::ToBytes(sound)}};
    // Needs the spectra of all units, so it comes after the loop.
    const std::string distances = spectra.WriteDistances(voice.phones);
    voice.files = {{"phonedist", datakit::ToBytes(distances)}};
    return voice;
}

}
