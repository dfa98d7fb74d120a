/*
 * Cuts recorded phrases into units that reach from inside one phone to inside the next, and
 * gathers them with their sound in one voice. For each phrase, Add looks up the phones, works out
 * the prosody the engine would ask for and sets marks on the sound; the cuts are chosen among
 * these marks, and Measure turns them into sample positions in the voice. The joined sound, the
 * spectra of the phones and the unit numbers grow from one Add to the next. Finish comes last and
 * once, since it moves the voice out.
 */
#include "unitkit/spoken_units.h"

#include "unitsel/modules/costs/prosodic_context.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace qlv::unitkit {
namespace {

using recording::Recording;
using Info = unitsel::TProsodicInfo;

constexpr std::size_t kRate = 16000, kFrame = 80;
constexpr std::size_t kPause = kRate / 10;  // that a recording keeps at either end

// The recording as a unit needs it: with silence around, and marks on the peak of each pitch
// period, or 10 ms apart where there is no pitch.
class CMarkedSound
{
public:
    // The samples start as zeros, so copying the recording to kPause leaves 100 ms of silence on
    // both sides. Mark() must follow the copy, as it looks for peaks in these samples. The
    // recording is held by reference and must outlive this object.
    explicit CMarkedSound(const Recording& recording) : m_recording(recording), samples(2 * kPause + recording.samples.size())
    {
        std::ranges::copy(recording.samples, samples.begin() + kPause);
        Mark();
    }

    // A frame is 80 samples or 5 ms, shifted by kLag. Frames beyond the recording give the place
    // where the closing silence starts.
    std::size_t SampleAt(std::size_t frame) const { return kPause + std::min(frame * kFrame + Recording::kLag, m_recording.samples.size()); }
    // The way back from SampleAt. What lies before the first frame counts as the first and what
    // lies behind the last as the last, so the recording needs at least one frame.
    std::size_t FrameAt(std::size_t sample) const
    {
        constexpr std::size_t kBefore = kPause + Recording::kLag;
        return std::min((sample - std::min(sample, kBefore)) / kFrame, m_recording.frames.size() - 1);
    }
    // The opening silence has no pitch even if the first frame has one; the closing silence takes
    // the pitch of the last frame.
    float PitchAt(std::size_t sample) const { return sample < kPause ? 0 : m_recording.frames[FrameAt(sample)].pitch; }
    Spectrum SpectrumAt(std::size_t sample) const
    {
        Spectrum spectrum;
        std::copy_n(m_recording.frames[FrameAt(sample)].cepstrum.begin(), spectrum.size(), spectrum.begin());
        return spectrum;
    }
    // Gives the index of a mark, not its sample, and the earlier of two that are equally near.
    // There is always one to find: sample 0 has no pitch, so Mark() begins with a mark there.
    std::size_t MarkNear(double sample) const
    {
        const auto distance = [sample](std::uint32_t mark) { return std::abs(mark - sample); };
        return static_cast<std::size_t>(std::ranges::min_element(marks, {}, distance) - marks.begin());
    }

private:
    // Walks through the sound from mark to mark, where `at` is the place at which the next one is
    // expected. Without pitch the mark is set right there; with pitch it moves to the highest
    // sample nearby, and the next step counts from that peak, so errors of the pitch don't add up.
    void Mark()
    {
        constexpr double kSlack = 0.15;  // by which a period may differ from what the pitch tells
        bool wasVoiced = false;
        for (double at = 0; at < static_cast<double>(samples.size());)
        {
            const float pitch = PitchAt(static_cast<std::size_t>(at));
            const double period = pitch > 0 ? kRate / static_cast<double>(pitch) : kRate / 100;
            double mark = at;
            if (pitch > 0)
            {
                const double last = marks.empty() ? 0 : marks.back();
                // After a voiced mark the next peak is sought 0.85 to 1.15 periods on: at 125 Hz a
                // period has 128 samples, so that is 108 to 147 samples behind the last mark. The
                // first voiced mark has no peak to go by and takes the highest sample of one whole
                // period.
                const double from = wasVoiced ? last + (1 - kSlack) * period : at, to = wasVoiced ? last + (1 + kSlack) * period : at + period;
                // The search reads the sample at `to` as well, so marking ends as soon as the
                // window would leave the sound.
                if (to + 1 >= static_cast<double>(samples.size()))
                    break;
                mark = static_cast<double>(std::max_element(samples.begin() + static_cast<std::ptrdiff_t>(from), samples.begin() + static_cast<std::ptrdiff_t>(to) + 1) - samples.begin());
            }
            marks.push_back(static_cast<std::uint32_t>(mark));
            wasVoiced = pitch > 0;
            at = mark + period;
        }
    }

    const Recording& m_recording;

public:
    std::vector<std::int16_t> samples;
    std::vector<std::uint32_t> marks;
};

struct Place
{
    unitsel::TTargetData target;
    unitsel::PauseType pauseType = unitsel::PAUSE_none;
};

std::uint16_t Hertz(float pitch) { return static_cast<std::uint16_t>(std::clamp(std::lround(pitch), 0L, 1023L)); }

// It ends a phrase as it did when it was spoken; all other ends fit half as well.
void SetScores(Info& info, unitsel::PauseType end)
{
    // For a question, kQuestionScore gets 255 and the other four ends 128. A phrase that ends in
    // none of these five ways has 128 for them all.
    constexpr unsigned kBest = 255, kOther = 128;
    info.Set(Info::kPrevPauseScore, kBest);
    for (const auto& [field, type] : {std::pair{Info::kCommaScore, unitsel::PAUSE_comma}, {Info::kAffirmativeScore, unitsel::PAUSE_affirmative},
                                      {Info::kQuestionScore, unitsel::PAUSE_question}, {Info::kExclamationScore, unitsel::PAUSE_exclamation},
                                      {Info::kWhQuestionScore, unitsel::PAUSE_whquestion}})
        info.Set(field, type == end ? kBest : kOther);
}

// What the engine would ask for if it had to say the same.
std::vector<Place> PlacesOf(const ReadPhrase& phrase, const std::vector<std::uint16_t>& ids, const std::vector<datakit::UnitPhone>& phones)
{
    const auto is = [&](std::uint16_t phone, std::uint32_t property) { return (phones[phone].properties & property) != 0; };
    // One place for each pair of neighbours, so five phones make four places. The phrase needs at
    // least two phones, or there is no last place to hold its end.
    std::vector<Place> places(ids.size() - 1);
    for (std::size_t i = 0; i < places.size(); ++i)
    {
        unitsel::TTargetData& target = places[i].target;
        target.leftPhoneRec.name = phrase.phones[i].name;
        target.rightPhoneRec.name = phrase.phones[i + 1].name;
        target.leftInfo.vowel = is(ids[i], datakit::kPhoneVowel);
        target.rightInfo.vowel = is(ids[i + 1], datakit::kPhoneVowel);
        target.leftInfo.silence = is(ids[i], datakit::kPhoneSilence);
        target.rightInfo.silence = is(ids[i + 1], datakit::kPhoneSilence);
        target.wordBoundary = phrase.phones[i].ends_word && phrase.phones[i + 1].begins_word;
    }
    // Only the last pair carries the end of the phrase, and it must do so before the context is
    // calculated from the places. The scores are set afterwards, so they stand whatever the
    // calculation left in these fields.
    places.back().pauseType = phrase.end;
    unitsel::calcProsodicContext(places);
    for (Place& place : places)
        SetScores(place.target.prosodic, phrase.end);
    return places;
}

// Where each phone is cut and where it ends, by the marks of the sound.
struct Cuts
{
    // Indices into the marks of the sound, one of each kind for every phone.
    std::vector<std::size_t> middles, ends;
};

// Phones are cut in their middle, pauses close to the speech.
Cuts CutsOf(const CMarkedSound& sound, const Recording& recording)
{
    Cuts cuts;
    const std::size_t count = recording.ends.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        const double start = static_cast<double>(i == 0 ? 0 : sound.SampleAt(recording.ends[i - 1])), end = static_cast<double>(sound.SampleAt(recording.ends[i]));
        cuts.ends.push_back(sound.MarkNear(end));
        // The opening pause is cut 100 ms before its end and the closing one 100 ms after its
        // start; if a pause is shorter, the cut falls into the silence that CMarkedSound adds. A
        // phone from sample 3200 to 4800 is cut at the mark nearest to 4000.
        const double middle = i == 0 ? std::max(end - kPause, 0.0) : i + 1 == count ? start + kPause : (start + end) / 2;
        // Mark 0 can't be a cut, because Measure and Add also use the mark before it.
        cuts.middles.push_back(std::max<std::size_t>(sound.MarkNear(middle), 1));
    }
    return cuts;
}

// What lies between these marks, and where it lies in the voice: `offset` behind its place in the sound.
void Measure(datakit::Unit& unit, const CMarkedSound& sound, std::size_t begin, std::size_t middle, std::size_t end, std::uint32_t offset)
{
    unit.start = offset + sound.marks[begin];
    unit.middle = offset + sound.marks[middle];
    unit.end = offset + sound.marks[end];
    // Starts one mark early: marks[0] lies a period before the unit, marks[1] is its start and the
    // last one its end. `voiced` has an entry for each of them.
    for (std::size_t mark = begin - 1; mark <= end; ++mark)
    {
        unit.marks.push_back(offset + sound.marks[mark]);
        unit.voiced.push_back(sound.PitchAt(sound.marks[mark]) > 0);
    }
    unit.f0Start = Hertz(sound.PitchAt(sound.marks[begin]));
    unit.f0Middle = Hertz(sound.PitchAt(sound.marks[middle]));
    unit.f0End = Hertz(sound.PitchAt(sound.marks[end]));
    // Rounds down to whole milliseconds: 800 samples are 50.
    const auto milliseconds = [](std::uint32_t samples) { return static_cast<std::uint16_t>(samples * 1000 / kRate); };
    unit.leftDuration = milliseconds(unit.middle - unit.start);
    unit.rightDuration = milliseconds(unit.end - unit.middle);
    unit.leftSpectrum = sound.SpectrumAt(sound.marks[begin]);
    unit.rightSpectrum = sound.SpectrumAt(sound.marks[end]);
}

}

CUnitCutter::CUnitCutter(const VoiceSource& source)
    : m_voice{.name = "", .isMale = source.is_male, .phones = source.phones, .hasFullRecords = true}, m_spectra(source.phones.size())
{
    // An id is the number of names known so far. It is the place in source.phones, as the voice
    // needs it, only if no name comes twice.
    for (const datakit::UnitPhone& phone : source.phones)
        m_phones.emplace(phone.name, m_phones.size());
}

void CUnitCutter::Add(const ReadPhrase& phrase, const Recording& recording)
{
    const std::size_t count = phrase.phones.size();
    std::vector<std::uint16_t> ids;
    for (const ReadPhone& phone : phrase.phones)
        if (const auto known = m_phones.find(phone.name); known != m_phones.end())
            ids.push_back(known->second);
    // One unknown phone or a differing number of ends drops the whole phrase, since phones, ids
    // and ends share their index below.
    if (ids.size() != count || recording.ends.size() != count)
        return;
    const auto idAt = [&ids](std::size_t i) { return i < ids.size() ? ids[i] : unitsel::kNoPhone; };

    const std::vector<Place> places = PlacesOf(phrase, ids, m_voice.phones);
    const CMarkedSound sound(recording);
    const auto [middles, ends] = CutsOf(sound, recording);

    // Keeps the mark before the first cut, which the first unit refers to, and up to 50 ms behind
    // the last cut.
    const std::size_t first = sound.marks[middles[0] - 1], last = std::min<std::size_t>(sound.marks[middles.back()] + kRate / 20, sound.samples.size());
    // If the voice holds 1000 samples and `first` is 1600, this stands for -600, and a mark at
    // 1700 comes to 1100. It needs the size before this phrase's sound is appended, so that
    // happens last.
    const auto offset = static_cast<std::uint32_t>(m_sound.size() - first);  // wraps around, and back
    // m_next also counts pairs that are skipped, so the units on both sides of a gap don't look
    // like neighbours.
    for (std::size_t i = 0; i + 1 < count; ++i, ++m_next)
    {
        const std::size_t begin = middles[i], end = middles[i + 1];
        const std::size_t middle = std::clamp(ends[i], begin, end);
        // A unit needs at least two periods between its cuts.
        if (end < begin + 2)
            continue;
        datakit::Unit unit{.left = ids[i], .right = ids[i + 1]};
        Measure(unit, sound, begin, middle, end, offset);
        unit.number = m_next;
        unit.leftContext = idAt(i - 1);  // far behind the end at the start
        unit.beforeLeft = idAt(i - 2);
        unit.rightContext = idAt(i + 2);
        unit.afterRight = idAt(i + 3);
        // The prosody is stored as the plain bytes of the engine's own type, to be copied back
        // into one.
        std::ranges::transform(std::as_bytes(std::span(&places[i].target.prosodic, 1)), unit.prosody.begin(), [](std::byte b) { return std::to_integer<std::uint8_t>(b); });
        m_voice.units.push_back(unit);

        m_spectra.Add(unit.left, CPhoneSpectra::Middle, unit.leftSpectrum);
        // One frame before and one after the boundary, so that each spectrum comes from its own
        // phone's side.
        m_spectra.Add(unit.left, CPhoneSpectra::End, sound.SpectrumAt(sound.marks[middle] - kFrame));
        m_spectra.Add(unit.right, CPhoneSpectra::Start, sound.SpectrumAt(sound.marks[middle] + kFrame));
        m_spectra.Add(unit.right, CPhoneSpectra::Middle, unit.rightSpectrum);
    }
    ++m_next;  // the next phrase doesn't follow this one
    m_sound.insert(m_sound.end(), sound.samples.begin() + static_cast<std::ptrdiff_t>(first), sound.samples.begin() + static_cast<std::ptrdiff_t>(last));
}

datakit::UnitVoice CUnitCutter::Finish()
{
    m_voice.stores = {{datakit::ToBytes(m_sound)}};
    // The distances are worked out from the spectra of all phrases, so this has to wait for the
    // last Add.
    m_voice.files = {{"phonedist", datakit::ToBytes(m_spectra.WriteDistances(m_voice.phones))}};
    return std::move(m_voice);
}

}
