// The voice model: decision trees that find, for a full-context label, the
// durations of its five states and their distributions of spectrum, log F0 and
// band noise.
#pragma once

#include "config/config.h"
#include "config/static_window.h"
#include "synth/pdfs.h"
#include "util/byte_reader.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::synth {

constexpr std::uint32_t kStates = 5;
constexpr std::uint32_t kFirstState = 2;  // how trees number them
constexpr std::uint32_t kStreams = 3;     // of parameters: spectrum, log F0, bands

constexpr std::uint32_t kModelNoTrees = 200;
constexpr std::uint32_t kModelNoTokens = 201;
constexpr std::uint32_t kModelNoPdfs = 202;
constexpr std::uint32_t kModelLoaded = 223;
constexpr std::uint32_t kModelNoMemory = 224;

// Whether a rule of the language knows a phone's voicing better than the model.
enum _etypeVOICE : std::uint32_t
{
    VOICE_voiced = 0,
    VOICE_unvoiced = 1,
    VOICE_by_model = 2,
};

// The trees of one stream.
class CTrees
{
public:
    struct [[gnu::packed]] Node  // as it is stored, at any byte
    {
        std::int16_t id;         // minus its index
        std::uint16_t question;
        std::int16_t no;         // above 0 a pdf's number, else minus a node's index
        std::int16_t yes;
        std::uint8_t flags;
    };
    struct Tree
    {
        std::uint8_t state;
        std::span<const Node> nodes;  // by index
        std::int32_t lastPdf;         // the highest number of its leaves
    };

    // Checks a chunk whose strings are numbered up to `questionCount` and `patternCount`, and reads its nodes where they
    // lie: it must stay. Answers 0 or a code from 243 on.
    std::uint32_t Parse(std::span<const std::byte> chunk, std::uint32_t questionCount, std::uint32_t patternCount);

    // Whether each leaf names a pdf of its tree.
    bool Fit(const CPdfs& pdfs) const;

    std::span<const Tree> Trees() const { return m_trees; }

    // The number of the pdf that the answers lead to; `ask` answers a pattern.
    template<class Ask>
    std::uint32_t Find(std::uint32_t tree, Ask ask) const
    {
        const std::span<const Node> nodes = m_trees[tree].nodes;
        for (std::int32_t at = 0;;)
        {
            const Node& node = nodes[static_cast<std::size_t>(-at)];
            const auto question = static_cast<std::size_t>(m_indexOfId[node.question]);
            bool yes = false;
            for (std::uint32_t p = m_firstPattern[question]; p < m_firstPattern[question + 1] && !yes; ++p)
                yes = ask(m_patterns[p]);
            at = yes ? node.yes : node.no;
            if (at > 0)
                return static_cast<std::uint32_t>(at);
        }
    }

private:
    std::uint32_t ParseQuestions(std::span<const std::byte> data, std::uint32_t questionCount,
                                 std::uint32_t patternCount);
    std::uint32_t ParseTree(std::span<const std::byte> data);
    bool IsInOrder(Tree& tree) const;
    bool Knows(std::uint16_t question) const { return question < m_indexOfId.size() && m_indexOfId[question] >= 0; }

    static constexpr std::uint8_t kYesIsLeaf = 1, kNoIsLeaf = 2;  // flags of a node

    std::vector<Tree> m_trees;
    std::vector<std::vector<Node>> m_sorted;       // of trees that are stored in another order
    std::vector<std::int32_t> m_indexOfId;         // of questions, -1 for unknown ones
    std::vector<std::uint32_t> m_firstPattern;  // of each question, and the end
    std::vector<std::uint16_t> m_patterns;         // ids into the token set
};

class CModel
{
public:
    explicit CModel(config::CConfig* config) : m_config(config) {}
    CModel(const CModel&) = delete;
    CModel& operator=(const CModel&) = delete;

    // Loads the voice that the model-file table names, its control parameters
    // included. 0 or a code; the model then counts as loaded only if the codes are
    // those of the control parameters.
    std::uint32_t Load();
    void Unload();
    std::uint32_t bLoaded() const { return m_loaded; }

    // Finds the pdfs of one label. Answers to patterns are kept, since the trees
    // ask the same ones again and again. Belongs to one label of a loaded model.
    class CLookup
    {
    public:
        CLookup(const CModel& model) : m_model(model) {}
        void SetLabel(std::string_view label);
        std::uint32_t DurationPdf();
        std::uint32_t ParameterPdf(std::uint32_t stream, std::uint32_t state);

    private:
        bool Ask(std::uint16_t pattern);

        const CModel& m_model;
        std::string_view m_label;
        std::vector<std::uint8_t> m_answers;  // by pattern: 0 not asked, 1 no, 2 yes
    };

    const CPdfs& Durations() const { return m_durations.pdfs; }
    const CPdfs& Parameters(std::uint32_t stream) const { return m_parameters[stream].pdfs; }
    const CPdfs& Variances(std::uint32_t stream) const { return m_variances[stream]; }

    std::uint32_t MODEL_nStates() const { return kStates; }
    std::uint32_t MODEL_VectorLength(std::uint32_t stream) const { return Parameters(stream).VectorLength(); }
    bool MODEL_bMsd(std::uint32_t stream) const { return Parameters(stream).HasVoicedWeight(); }
    bool MODEL_bUseGv(std::uint32_t stream) const { return Variances(stream).VectorLength() > 0; }
    float MODEL_GetGvMean(std::uint32_t stream, std::uint32_t index) const { return Variances(stream).Mean(0, index); }
    float MODEL_GetGvVariance(std::uint32_t stream, std::uint32_t index) const { return Variances(stream).Precision(0, index); }

    // Copy a pdf's means and precisions, as many as its stream's vector length. The
    // voiced weight is the one that the language's rules leave; -1 where there is none.
    void MODEL_CopyDurations(std::string_view label, std::span<float> means, std::span<float> precisions) const;
    void MODEL_CopyParameters(std::string_view label, std::span<float> means, std::span<float> precisions,
                              float* voicedWeight, std::uint32_t stream, std::uint32_t state) const;
    void MODEL_CopyGvs(std::span<float> means, std::span<float> precisions, std::uint32_t stream) const;

    const config::StaticWindow& MODEL_Window(std::uint32_t stream) const { return m_windows[stream]; }
    // Replace or write the window of stream 1, 2 or 3; other streams have none. A
    // window that reaches too far or is cut short changes nothing.
    void MODEL_LoadStaticWindow(FILE* file, std::uint32_t stream);
    void MODEL_SaveStaticWindow(FILE* file, std::uint32_t stream) const;

private:
    struct Group
    {
        CTrees trees;
        CPdfs pdfs;
    };

    // Nearly every pattern is a plain text between two stars: then only that text.
    struct Pattern
    {
        std::string_view text;  // into m_tokens
        bool plain;
    };

    std::uint32_t _Load(const util::CRegionFile& trees, const util::CRegionFile& tokens);
    std::uint32_t LoadTokens(const util::CRegionFile& file);
    std::uint32_t LoadTrees(std::span<const std::byte>& file, CTrees& trees);
    std::uint32_t _LoadPdf(std::uint64_t& position, Stream stream, std::uint32_t treeCount, CPdfs& pdfs);
    std::uint32_t ReadChunkHeader(util::CByteReader& in, std::uint32_t& size);
    std::uint32_t NoteForm(std::uint32_t magic);

    config::CConfig* m_config;
    bool m_loaded = false;
    std::optional<util::CRegionFile> m_pdfFile;  // stays open while pdfs are read on demand
    util::CMappedRegion m_treeFile;
    std::vector<std::byte> m_tokens;
    std::vector<Pattern> m_patterns;
    std::uint32_t m_questionCount = 0;
    Group m_durations;
    std::array<Group, kStreams> m_parameters;
    std::array<CPdfs, kStreams> m_variances;
    std::array<config::StaticWindow, kStreams> m_windows;
};

// The voicing class of a label's phone by the rules of a language.
_etypeVOICE _GetVocalSound(std::string_view label, std::uint32_t language);

}
