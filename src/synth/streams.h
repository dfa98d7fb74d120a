// The road from labels to samples, as the engine drives it for each sentence:
//
//     CSstream::Initialize, then for each chunk of speech up to a pause
//         CSstream::Step        labels to states with durations
//         CPstream::Create      states to a smooth trajectory of each parameter
//         CGstream::Initialize, CGstream::Step ...  trajectories to samples
//         CGstream::Finalize, CPstream::Free
//     CSstream::Finalize
#pragma once

#include "frontend/labels/label.h"
#include "frontend/records.h"
#include "synth/model.h"
#include "synth/trajectory.h"
#include "synth/vocoder.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace qlv::synth {

constexpr std::uint32_t kSstreamInUse = 1400;
constexpr std::uint32_t kSstreamNoLabels = 1401;
constexpr std::uint32_t kSstreamNoMemory = 1402;
constexpr std::uint32_t kSstreamDone = 1410;
constexpr std::uint32_t kPstreamNoMemory = 1501;
constexpr std::uint32_t kGstreamDone = 9010;
constexpr std::uint32_t kGstreamNoBuffer = 9011;

// One state of a label in one parameter stream.
struct StateRecord
{
    std::uint32_t m_pdf;      // record number in the stream's pdfs
    float m_mean0;            // the mean of value 0, which the steps before may have changed
    _etypeVOICE m_voicing;
};

// A sentence's labels as states with durations, a chunk at a time.
class CSstream
{
public:
    CSstream(config::CConfig* config, CModel* model, frontend::CLabel* labels);

    std::uint32_t Initialize();
    std::uint32_t Step();
    void Finalize();

    // The next sentence counts as a text's first: no silence stands before it.
    void InitializeSilenceData() { m_silence_due = false; }

    // What is heard between the next sentence and the one before it: one of frontend's BREAK_none to BREAK_major, and so
    // many ms more than the voice has for that.
    void SetBreakBefore(std::uint8_t sentenceBreak, float moreMs)
    {
        m_break = sentenceBreak;
        m_more_ms = moreMs;
    }
    // Phrases begin so many semitones higher and sink, for voices that don't know how people do.
    void SetPhraseFall(float semitones) { m_phrase_fall = semitones; }

    std::uint32_t FrameCount() const { return m_frames; }
    std::span<const std::int32_t> Durations() const { return m_durations; }  // frames of each state
    std::span<const StateRecord> States(std::uint32_t stream) const { return m_states[stream]; }

private:
    void AddLabel(std::string_view label, float& carry);
    const std::byte* FindPatch(std::string_view label) const;
    float SilenceBetweenSentences() const;
    float _Duration(frontend::LabelClass labelClass, bool isLong, float mean, std::uint32_t state);
    void Sink(bool beginsSentence);
    void _ModifyLf0();

    config::CConfig* m_config;
    const _sTypeArbiter* m_arbiter;
    CModel* m_model;
    frontend::CLabel* m_labels;
    CModel::CLookup m_lookup;
    bool m_prepared = false;
    bool m_silence_due = false;  // a sentence has ended: the next one begins with silence of its own
    std::uint8_t m_break = frontend::BREAK_major;
    float m_more_ms = 0;
    float m_phrase_fall = 0;
    std::uint32_t m_frames = 0;
    std::vector<std::int32_t> m_durations;
    std::array<std::vector<StateRecord>, kStreams> m_states;
};

// A chunk's parameters as smooth trajectories, frame by frame: the most likely
// ones given the distributions of values, slopes and curvatures.
class CPstream
{
public:
    CPstream(config::CConfig* config, CModel* model, CSstream* states);

    std::uint32_t Create();
    void Free();

    std::uint32_t PSTREAM_nFrames() const { return m_frames.m_count; }
    std::uint32_t PSTREAM_StaticLength(std::uint32_t stream) const { return Matrix(stream).m_width; }
    std::uint32_t PSTREAM_GetMsdFlag(std::uint32_t frame) const { return m_frames.m_voiced[frame]; }
    const float* PSTREAM_pParameters(std::uint32_t stream, std::uint32_t frame) const { return Matrix(stream).Row(frame); }
    float PSTREAM_Parameter(std::uint32_t stream, std::uint32_t frame, std::uint32_t index) const
    {
        return Matrix(stream).Row(frame)[index];
    }

    // What the vocoder works on. It turns log F0 into periods in place.
    VocoderFrames& Frames() { return m_frames; }

private:
    const FrameMatrix& Matrix(std::uint32_t stream) const;
    void MarkVoicedFrames();
    void Generate(std::uint32_t stream, std::span<const std::uint32_t> frames, FrameMatrix& matrix);
    void ReadStates(std::uint32_t stream);
    void DropWindowsAtGaps(std::span<const std::uint32_t> frames);
    void _gv_parmgen(std::uint32_t stream, std::span<const std::uint32_t> frames, FrameMatrix& matrix);

    config::CConfig* m_config;
    CModel* m_model;
    CSstream* m_states;
    VocoderFrames m_frames;

    // Scratch of Create, kept from chunk to chunk.
    std::vector<std::uint32_t> m_stateOfFrame;
    std::vector<float> m_statistics;  // by state
    std::vector<FrameModel> m_frameModels;
    CTrajectory m_trajectory;
};

// A chunk's trajectories as samples, QLV_BLOCK_SAMPLES a call.
class CGstream
{
public:
    CGstream(config::CConfig* config, CPstream* parameters) : m_config(config), m_parameters(parameters) {}
    virtual ~CGstream() = default;

    // kGstreamDone for a voice that names no vocoder, rate or FFT length of ours.
    std::uint32_t Initialize();
    std::uint32_t Step(std::int16_t* samples);
    void Finalize() { m_vocoder.reset(); }

private:
    config::CConfig* m_config;
    CPstream* m_parameters;
    std::unique_ptr<IVocoder> m_vocoder;
};

}
