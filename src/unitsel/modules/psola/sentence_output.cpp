/*
 * Speaks one sentence: its tree becomes a list of records, whose units get their final periods
 * before any of them is heard. The records then go to the destination in order, as samples,
 * pauses, clips and events. The synthesizer keeps the end of a unit back to overlap it with the
 * next, so whatever must sound after that end has to flush it first. The played time of the
 * destination is the clock for events and also tells whether a sentence is the first. Records are
 * addressed by pointer and looked at beyond the current one, so the list must not change while it
 * is spoken.
 */
#include "unitsel/modules/modules.h"
#include "unitsel/modules/psola/overlap_add.h"
#include "unitsel/modules/psola/sound_record.h"
#include "unitsel/service/audio/audio_destination.h"
#include "unitsel/service/port.h"
#include "unitsel/service/xml/node.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <memory>
#include <numeric>

namespace qlv::unitsel::PSOLA {
namespace {

constexpr int kDefaultSilence = 200;  // milliseconds
constexpr float kFirstAudio = 0.02f;  // seconds; with less nothing has been heard yet
constexpr double kLongestRead = 60;   // seconds of a recording at once

// Cuts off fractions: 0.6578 s gives 657.
long Milliseconds(float seconds)
{
    return static_cast<long>(seconds * 1000);
}

// What silence is left when the recording brings some along. `factor`: how much longer
// speech lasts than it was recorded.
void AddSilence(IAudioDestination& destination, std::uint32_t milliseconds, float recorded, float factor)
{
    // Negative lengths become 0 before the cast, which couldn't represent them. The smaller value
    // is subtracted below, so that the unsigned difference can't wrap: 400 ms with 0.125 s
    // recorded leaves 275, with 0.5 s recorded 0.
    const auto heard = static_cast<std::uint32_t>(std::max(recorded * 1000, 0.0f));
    const float left = static_cast<float>(milliseconds - std::min(heard, milliseconds)) * factor;
    destination.silence(static_cast<std::uint32_t>(std::clamp(left, 0.0f, static_cast<float>(kLongestSilence))));
}

// Reads recordings in long stretches: most units follow the one before them there.
class Recordings
{
public:
    explicit Recordings(IDiphoneDB& voice) : m_voice(voice), m_readers(voice.startAudioDataRead()) {}
    ~Recordings() { m_voice.endAudioDataRead(m_readers); }
    // The destructor ends the read that the constructor started. A copy would end it twice.
    Recordings(const Recordings&) = delete;
    Recordings& operator=(const Recordings&) = delete;

    // The samples around the unit and where in them it starts, in seconds. `next` goes up to
    // `end`. Empty when it can't be read.
    std::span<const std::int16_t> Read(const InstanceSynthesisData* unit, const InstanceSynthesisData* end, double& offset)
    {
        // What was read last serves again only if it is of the same storage and reaches beyond the
        // unit on both sides. After a failed read m_to equals m_from, so the next unit tries anew.
        if (m_storage != unit->storageId || m_from >= unit->startTime || m_to <= unit->endTime)
            Fill(unit, end);
        offset = unit->startTime - m_from;
        // Points into m_samples, which the next Read may overwrite or move.
        return std::span(m_samples).first(m_count);
    }

private:
    void Fill(const InstanceSynthesisData* unit, const InstanceSynthesisData* end)
    {
        constexpr double kSameTime = 0.001;
        constexpr double kMargins = 2000.0 / 44100;  // seconds, of both ends
        constexpr double kReserve = 1024;

        double last = unit->endTime;
        // Takes in the units that follow as long as each starts within 1 ms of the end of the one
        // before, in the same storage, and the whole stays within 60 seconds. Units at 0.125 to
        // 0.375 s and 0.375 to 0.625 s are thus read at once, as 0.5 s. The first unit is taken
        // whatever its length.
        for (const InstanceSynthesisData* next = unit + 1;
             next != end && next->IsUnit() && next->storageId == unit->storageId && std::abs(next->startTime - last) <= kSameTime &&
             next->endTime - unit->startTime <= kLongestRead;
             ++next)
            last = next->endTime;
        const double length = last - unit->startTime;
        const double rate = m_voice.getSampleRate();
        // Room for the stretch, the margins and a reserve: 0.5 s at 16000 Hz needs 8000 + 725 +
        // 1024 = 9749 samples. The buffer grows to twice the need and never shrinks, so that
        // slightly longer stretches don't allocate again.
        const auto count = static_cast<std::size_t>(rate * (length + kMargins) + kReserve);
        if (count > m_samples.size())
            m_samples.resize(2 * count);
        double offset = 0;
        m_count = m_voice.fillAudioData(unit->instance, length, &offset, m_samples.data(), static_cast<std::uint32_t>(count), m_readers);
        m_storage = unit->storageId;
        // `offset` is where the unit starts within the samples read, so the buffer itself begins
        // that much earlier in the recording.
        m_from = unit->startTime - offset;
        m_to = m_count > 0 ? m_from + m_count / rate : m_from;
    }

    IDiphoneDB& m_voice;
    void* m_readers;
    std::vector<std::int16_t> m_samples;
    std::uint32_t m_count = 0;
    std::uint32_t m_storage = 0x10000;  // none
    double m_from = 0, m_to = 0;        // seconds of the recording
};

// One sentence on its way to the destination.
class Output
{
public:
    Output(Records& records, IDiphoneDB& voice, IPort& port, IAudioDestination& destination)
        : m_records(records), m_voice(voice), m_port(port), m_destination(destination), m_rate(voice.getSampleRate()),
          m_synthesizer(m_rate), m_recordings(voice)
    {
        // Both options are read once for the sentence, from the node of its first record, so there
        // has to be one.
        if (records.empty())
            return;
        m_visemes = port.getBoolParameter("visemes", records[0].node, false);
        m_innerSilence = std::clamp(port.getIntParameter("sent_mid_silence", records[0].node, 0), 0, kLongestSilence);
    }

    void Speak(const InstanceSynthesisData* lastUnit)
    {
        for (InstanceSynthesisData& record : m_records)
        {
            // Asked before each record, so a request can stop between two of them. What the
            // synthesizer still holds is not written then.
            if (!m_port.canProcess(nullptr))
                return;
            m_destination.setBackground(BackgroundOf(record.node), m_port.getFloatParameter("background_level", record.node, 0.3f),
                                        m_port.getBoolParameter("background_pad", record.node, false));
            switch (record.kind)
            {
            case InstanceSynthesisData::UNIT:
                SpeakUnit(record, &record == lastUnit);
                break;
            case InstanceSynthesisData::BREAK:
                // A pause of 0 doesn't end the sound, so the units around it still overlap. Any
                // other pause has to flush the held samples, or they would be heard after it.
                if (record.pauseMs != 0)
                {
                    EndSound();
                    m_destination.silence(record.pauseMs);
                }
                break;
            case InstanceSynthesisData::AUDIO_FILE:
                EndSound();
                m_destination.Play(record.node->getAttribute("src", ""));
                break;
            case InstanceSynthesisData::STORED_CLIP:
                EndSound();
                PlayClip(record);
                break;
            case InstanceSynthesisData::MARK:
                TellMark(record);
                break;
            }
        }
    }

private:
    const InstanceSynthesisData* End() const { return m_records.data() + m_records.size(); }

    // The path of the sound under a record; null for none.
    const char* BackgroundOf(INode* node)
    {
        constexpr const char* kBackground = "background";

        const char* const name = m_port.getStringParameter(kBackground, node, nullptr);
        // The path is worked out again only when the name changes, not for each record.
        if (name && name != m_backgroundName)
        {
            m_backgroundName = name;
            m_background = AudioDestination::RequestedSound(name);
            // The host itself may name any file, also one in its own folder.
            std::error_code error;
            // Asking without a node gives the host's own setting. Only a name equal to it may be
            // used as it stands, and only if the path found above doesn't exist.
            if (m_backgroundName == m_port.getStringParameter(kBackground, nullptr, "") && !std::filesystem::exists(m_background, error))
                m_background = name;
        }
        return name ? m_background.c_str() : nullptr;
    }

    void SpeakUnit(InstanceSynthesisData& unit, bool isLast)
    {
        const float start = m_destination.getDuration();
        if (m_visemes)
            TellViseme(unit, start);
        // A unit runs from within one phone into the next, so the word begins at its middle: a
        // unit at 0 with a left half of 93.75 ms tells it at 93. Events go out before the samples
        // of the unit, and also when those can't be read.
        if (unit.wordStart)
            m_destination.writeEvent(EVENT_word, unit.wordText.data(), Milliseconds(start + unit.leftDuration));

        double offset = 0;
        const std::span<const std::int16_t> source = m_recordings.Read(&unit, End(), offset);
        if (!source.empty())
        {
            const float gain = static_cast<float>(unit.volume) / 100;
            m_destination.setVolume(gain);
            if (unit.HasPeriods())
                m_synthesizer.synthesize({source, offset, unit.pitchMarks, unit.selectedMarks, unit.periods, unit.gains, gain, unit.nextPeriod});
        }
        if (isLast)
            EndSound();
        else
            WriteFinished();
        // Extra silence inside the sentence, after a unit that ends in a silent phone. It is left
        // out after the last unit, where the silence at the end of the sentence follows, and where
        // the right side is trimmed.
        if (!isLast && !source.empty() && m_innerSilence > 0 && !unit.trimRight && unit.target.rightInfo.silence)
            AddSilence(m_destination, static_cast<std::uint32_t>(m_innerSilence), 0, unit.DurationFactor());
    }

    // All that the synthesizer holds, so that it sounds before what comes.
    void EndSound()
    {
        // The destination may take only a part, so this goes on until nothing is left. It also
        // stops once nothing is taken, or a destination that refuses samples would keep it here
        // forever.
        m_synthesizer.Finish();
        while (WriteFinished() && !m_synthesizer.FinishedSamples().empty())
            m_synthesizer.Finish();
    }

    // Answers whether the destination took anything; it may leave some for the next time.
    bool WriteFinished()
    {
        const std::span<const double> finished = m_synthesizer.FinishedSamples();
        m_samples.resize(finished.size());
        // Clamped before the cast, so that loud sound flattens at the limits: 110000 becomes
        // 32767.
        std::ranges::transform(finished, m_samples.begin(), [](double v) { return static_cast<std::int16_t>(std::clamp(v, -32768.0, 32767.0)); });
        const std::size_t taken = m_samples.empty() ? 0 : m_destination.writeSamples(m_samples.data(), static_cast<std::uint32_t>(m_samples.size()), m_rate);
        // Samples that weren't taken stay in the synthesizer and are offered again. No more is
        // dropped than was offered.
        m_synthesizer.Drop(std::min(taken, m_samples.size()));
        return taken > 0;
    }

    void PlayClip(const InstanceSynthesisData& record)
    {
        const int variant = std::max(m_port.getIntParameter("alt", record.node, 0), 0);
        void* const clip = m_voice.getSmiley(record.audioSrc, static_cast<std::uint32_t>(variant));
        if (!clip)
            return;
        std::array<std::int16_t, 2048> block;
        // Reads until a block comes back empty and offers each block until all of it is taken. If
        // the destination takes nothing or the port stops, the clip ends early, and it is released
        // on that way too.
        while (const std::uint32_t count = m_voice.readSmileyData(block.data(), block.size(), clip))
            for (std::uint32_t written = 0, taken = 0; written < count; written += taken)
                if (taken = m_destination.writeSamples(&block[written], count - written, m_rate); taken == 0 || !m_port.canProcess(nullptr))
                {
                    m_voice.releaseSmiley(clip);
                    return;
                }
        m_voice.releaseSmiley(clip);
    }

    void TellMark(const InstanceSynthesisData& record)
    {
        const InstanceSynthesisData* const next = &record + 1;
        // Like a word, a mark directly before a unit belongs to the middle of that unit. Before
        // any other record it is told for the current time.
        const float leadIn = next != End() && next->IsUnit() ? next->leftDuration : 0;
        const long time = Milliseconds(m_destination.getDuration()) + Milliseconds(leadIn);
        std::string name = record.node->getAttribute("name", "");
        std::string sentence = record.node->getAttribute("sb", "");
        if (!name.empty())
            m_destination.writeEvent(EVENT_mark, name.data(), time);
        if (!sentence.empty())
        {
            m_destination.writeEvent(EVENT_sentence, nullptr, time);
            m_destination.writeEvent(EVENT_rename, sentence.data(), 1);
        }
    }

    void TellViseme(const InstanceSynthesisData& unit, float start)
    {
        // The viseme lasts from the middle of this unit to the middle of the next one, across
        // marks and pauses between them. With no unit behind it, it ends with its own and nextId
        // stays 0. The struct holds the time of the middle, while the event itself is told with
        // the start of the unit.
        VisemeEvent event = {.id = 0, .flags = 0, .nextId = 0, .start = start + unit.leftDuration, .duration = unit.duration - unit.leftDuration, .phoneme = {}};
        const InstanceSynthesisData* const next = std::find_if(&unit + 1, End(), [](const InstanceSynthesisData& r) { return r.IsUnit(); });
        if (next != End())
        {
            next->target.rightPhoneRec.viseme(event.nextId, event.phoneme);
            event.duration += next->leftDuration;
        }
        unit.target.rightPhoneRec.viseme(event.id, event.phoneme);
        m_destination.writeEvent(EVENT_viseme, &event, Milliseconds(start));
    }

    Records& m_records;
    IDiphoneDB& m_voice;
    IPort& m_port;
    IAudioDestination& m_destination;
    // Must stay before m_synthesizer: members are set up in the order of their declaration, and
    // the synthesizer is built from this rate.
    std::uint32_t m_rate;
    TSynthesizer m_synthesizer;
    Recordings m_recordings;
    std::vector<std::int16_t> m_samples;
    std::string m_backgroundName, m_background;  // of the last record
    bool m_visemes = false;
    int m_innerSilence = 0;
};

struct Silences
{
    std::uint32_t start, end;  // milliseconds
    float longest;             // seconds, beside a pause of the recording
};

// Seconds that the recording holds before its middle, or behind it.
float LeadIn(const InstanceSynthesisData& unit)
{
    // Pitch marks are in seconds from the start of the unit: a middle 2000 samples in, at 16000
    // Hz, gives 0.125. A trimmed side counts as holding nothing.
    return unit.trimLeft || !unit.HasBoundary() ? 0 : unit.pitchMarks[unit.midIndex];
}

float LeadOut(const InstanceSynthesisData& unit)
{
    return unit.trimRight || !unit.HasBoundary() ? 0 : unit.pitchMarks.back() - unit.pitchMarks[unit.midIndex];
}

void process(Records& records, IDiphoneDB& voice, IPort& port, IAudioDestination& destination, float smoothFactor, bool trim, const Silences& silences)
{
    constexpr float kDecay = 0.6f;
    constexpr float kLeastLeft = 0.001f;

    // The order matters. Pitch comes before duration, since the length of the periods decides how
    // many fill a given time. The contour changes periods after the smoothing, so nothing smooths
    // them again. The next periods and the sums below are taken once the periods are final.
    selectPitchMarks(records, trim, silences.longest, static_cast<float>(silences.start) / 1000, static_cast<float>(silences.end) / 1000);
    scalePitch(records);
    scaleDuration(records);
    smoothPitch(records, smoothFactor, kDecay, static_cast<float>(voice.getSampleRate()));
    applyContour(records);
    findNextPitchPeriods(records);
    for (InstanceSynthesisData& unit : records)
        if (unit.IsUnit())
        {
            const auto left = unit.periods.begin() + static_cast<std::ptrdiff_t>(unit.LeftPeriods());
            unit.duration = std::accumulate(unit.periods.begin(), unit.periods.end(), 0.0f);
            unit.leftDuration = std::accumulate(unit.periods.begin(), left, 0.0f);
            // Written so that a value that is not a number gets the least length as well as 0 and
            // below.
            if (!(unit.leftDuration > 0))
                unit.leftDuration = kLeastLeft;
        }

    const auto isUnit = [](const InstanceSynthesisData& record) { return record.IsUnit(); };
    const auto first = std::ranges::find_if(records, isUnit);
    const auto last = std::find_if(records.rbegin(), records.rend(), isUnit);
    // The silence that the first unit brings along is taken off the one asked for, and likewise at
    // the end for the last unit. A sentence without units gets neither.
    if (first != records.end() && silences.start != 0)
        AddSilence(destination, silences.start, LeadIn(*first), first->DurationFactor());
    Output(records, voice, port, destination).Speak(last != records.rend() ? &*last : nullptr);
    if (last != records.rend())
        AddSilence(destination, silences.end, LeadOut(*last), records.back().DurationFactor());
}

}

void TPSOLA::handle(INode* sentence, IPort* port)
{
    IDiphoneDB* const voice = port->getDiphoneDB(sentence);
    if (!voice)
        return;
    // The name of an effect may stand for an option that holds the effect.
    const char* const effect = port->getStringParameter("audio-fx", sentence, "");
    port->setStringParameter("set-audio-fx", port->getStringParameter(effect, sentence, effect));

    IAudioDestination& destination = *port->getAudioDestination();
    Records records;
    records.reserve(512);
    initInstances(sentence, port, voice, &destination, records);

    const auto silence = [&](const char* name) {
        // A missing or negative value means the default, and a larger one than the longest silence
        // is cut to that.
        const int milliseconds = port->getIntParameter(name, sentence, kDefaultSilence);
        return static_cast<std::uint32_t>(milliseconds < 0 ? kDefaultSilence : std::min(milliseconds, kLongestSilence));
    };
    // Has to be asked before process() plays anything. A first sentence starts without silence,
    // later ones get theirs.
    const bool isFirst = destination.getDuration() < kFirstAudio;
    process(records, *voice, *port, destination, port->getFloatParameter("smooth_factor", sentence, 1), port->getBoolParameter("trim", sentence, false),
            {.start = isFirst ? 0 : silence("sent_start_silence"),
             .end = silence("sent_end_silence"),
             .longest = static_cast<float>(silence("max_sil_duartion")) / 1000});

    if (!port->getBoolParameter("SentenceBoundary", sentence, true))
        return;
    // Comes after process(), so its time includes the silence at the end of the sentence. The name
    // follows as an event of its own, if there is one.
    destination.writeEvent(EVENT_sentence, nullptr, Milliseconds(destination.getDuration()));
    const char* const text = sentence->getRecAttribute("name", "", nullptr, nullptr);
    if (std::string name = text ? text : ""; !name.empty())
        destination.writeEvent(EVENT_rename, name.data(), 1);
}

}
