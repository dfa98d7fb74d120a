#include "synth/model.h"

#include "util/files.h"
#include "util/numbers.h"
#include "util/wildcards.h"

#include <algorithm>
#include <functional>
#include <new>

namespace qlv::synth {
namespace {

constexpr std::uint32_t kTokensShort = 228;
constexpr std::uint32_t kChunkNoMagic = 229, kChunkBadMagic = 230, kChunkNoByte = 231, kChunkNoSize = 232;
constexpr std::uint32_t kTreesShort = 242;
constexpr std::uint32_t kNoBlock = 244, kUnknownBlock = 245;
constexpr std::uint32_t kQuestionsBegin = 246, kQuestionsEnd = 247;
constexpr std::uint32_t kTreeBegin = 249, kTreeEnd = 250;
constexpr std::uint32_t kPdfNoSize = 301, kPdfOddSize = 303;
constexpr std::uint32_t kLeafWithoutPdf = 251;

constexpr std::uint32_t kBlockMark = 0xFF000000;
constexpr std::uint32_t kQuestionBlock = 0xFE000000, kQuestionsOpen = 0xFD000000, kQuestionsClose = 0xFC000000;
constexpr std::uint32_t kTreeBlock = 0xFB000000, kTreeOpen = 0xFA000000, kTreeClose = 0xF9000000;

constexpr std::size_t kChunkHeaderBytes = 9;

bool HasAllStates(const CTrees& trees)
{
    for (std::uint32_t state = kFirstState; state < kFirstState + kStates; ++state)
        if (std::ranges::find(trees.Trees(), state, &CTrees::Tree::state) == trees.Trees().end())
            return false;
    return true;
}

}

std::uint32_t CTrees::Parse(std::span<const std::byte> chunk, std::uint32_t questionCount, std::uint32_t patternCount)
{
    m_indexOfId.assign(questionCount, -1);
    m_firstPattern = {0};
    util::CByteReader in(chunk);
    while (in.Remaining() > 0)
    {
        std::uint32_t mark = 0, length = 0, tag = 0;
        std::span<const std::byte> data;
        if (!in.Read(mark) || mark != kBlockMark)
            return kNoBlock;
        if (!in.Read(length) || length < 4 || !in.Read(tag) || !in.Take(length - 4, data))
            return kUnknownBlock;
        std::uint32_t result = kUnknownBlock;
        if (tag == kQuestionBlock)
            result = ParseQuestions(data, questionCount, patternCount);
        else if (tag == kTreeBlock)
            result = ParseTree(data);
        if (result != 0)
            return result;
    }
    return 0;
}

std::uint32_t CTrees::ParseQuestions(std::span<const std::byte> data, std::uint32_t questionCount, std::uint32_t patternCount)
{
    util::CByteReader in(data);
    std::uint32_t open = 0, close = 0;
    std::uint16_t questions = 0, patterns = 0;
    if (!in.Read(open) || open != kQuestionsOpen || !in.Read(questions) || !in.Read(patterns))
        return kQuestionsBegin;
    while (in.Remaining() > 4)
    {
        std::uint16_t id = 0, count = 0;
        if (!in.Read(id) || !in.Read(count) || id >= questionCount || in.Remaining() < count * 2u + 4)
            return kQuestionsEnd;
        m_indexOfId[id] = static_cast<std::int32_t>(m_firstPattern.size()) - 1;
        for (int i = 0; i < count; ++i)
        {
            std::uint16_t pattern = 0;
            if (!in.Read(pattern) || pattern >= patternCount)
                return kQuestionsEnd;
            m_patterns.push_back(pattern);
        }
        m_firstPattern.push_back(static_cast<std::uint32_t>(m_patterns.size()));
    }
    return in.Read(close) && close == kQuestionsClose ? 0 : kQuestionsEnd;
}

// Whether nodes lie by their indexes, each behind the one that names it, as in nearly every tree: then one look at each is
// enough. Notes the highest pdf.
bool CTrees::IsInOrder(Tree& tree) const
{
    const auto count = static_cast<std::int32_t>(tree.nodes.size());
    std::int32_t index = 0, lastPdf = 0;
    for (const Node& node : tree.nodes)
    {
        if (node.id != -index || !Knows(node.question))
            return false;
        for (const auto& [child, leaf] : {std::pair(node.no, node.flags & kNoIsLeaf), std::pair(node.yes, node.flags & kYesIsLeaf)})
        {
            if (leaf ? child < 1 : -child <= index || -child >= count)
                return false;
            lastPdf = std::max<std::int32_t>(lastPdf, child);
        }
        ++index;
    }
    tree.lastPdf = lastPdf;
    return true;
}

std::uint32_t CTrees::ParseTree(std::span<const std::byte> data)
{
    util::CByteReader in(data);
    std::uint32_t open = 0, close = 0;
    std::uint8_t state = 0;
    std::uint16_t count = 0;
    if (!in.Read(open) || open != kTreeOpen || !in.Read(state) || !in.Read(count) || count == 0)
        return kTreeBegin;
    Tree tree = {state, {}, 0};
    if (!in.Take(count, tree.nodes) || !in.Read(close) || close != kTreeClose || in.Remaining() > 0)
        return kTreeEnd;
    if (IsInOrder(tree))
    {
        m_trees.push_back(tree);
        return 0;
    }
    std::vector<std::uint8_t> named(count), seen(count);
    named[0] = true;
    bool isSorted = true;
    for (int i = 0; i < count; ++i)
    {
        // A node follows the one that names it, so no walk can run in a circle.
        const Node node = tree.nodes[static_cast<std::size_t>(i)];
        const int index = -node.id;
        if (index < 0 || index >= count || !named[index] || seen[index] || (i == 0) != (index == 0) ||
            !Knows(node.question))
            return kTreeEnd;
        seen[index] = true;
        isSorted = isSorted && index == i;
        for (const auto& [child, leaf] : {std::pair(node.no, node.flags & kNoIsLeaf), std::pair(node.yes, node.flags & kYesIsLeaf)})
        {
            if (leaf ? child < 1 : (child >= 0 || -child >= count || seen[-child]))
                return kTreeEnd;
            if (leaf)
                tree.lastPdf = std::max<std::int32_t>(tree.lastPdf, child);
            else
                named[-child] = true;
        }
    }
    if (!isSorted)
    {
        m_sorted.emplace_back(tree.nodes.begin(), tree.nodes.end());
        std::ranges::sort(m_sorted.back(), std::greater<>{}, [](const Node& node) { return node.id; });
        tree.nodes = m_sorted.back();
    }
    m_trees.push_back(tree);
    return 0;
}

bool CTrees::Fit(const CPdfs& pdfs) const
{
    for (std::uint32_t t = 0; t < m_trees.size(); ++t)
        if (m_trees[t].lastPdf > static_cast<std::int32_t>(pdfs.CountOfTree(t)))
            return false;
    return true;
}

std::uint32_t CModel::Load()
{
    if (m_loaded)
        return kModelLoaded;
    m_config->CheckCtrlParamRange();
    const _sTypeModelFiles& files = *m_config->GetModelFiles();
    const std::optional<util::CRegionFile> trees = files.Open(config::FileType::DecisionTrees);
    const std::optional<util::CRegionFile> tokens = files.Open(config::FileType::TokenSet);
    m_pdfFile = files.Open(config::FileType::Pdfs);
    std::uint32_t result = !trees ? kModelNoTrees : !tokens ? kModelNoTokens : !m_pdfFile ? kModelNoPdfs : 0;
    try
    {
        if (result == 0)
            result = _Load(*trees, *tokens);
    }
    catch (const std::bad_alloc&)
    {
        result = kModelNoMemory;
    }
    if (result != 0)
    {
        Unload();
        return result;
    }
    if (files.m_pdfs_in_memory)
        m_pdfFile.reset();
    m_loaded = true;
    // A configuration too short for its header loads as if nothing were wrong, but
    // a voice can't speak without one.
    constexpr std::uint64_t kLeastConfigBytes = 852;
    const std::optional<util::CRegionFile> config = files.Open(config::FileType::ControlParameters);
    if (config && config->Size() < kLeastConfigBytes)
        return config::kControlDamaged;
    return m_config->LoadCtrlParam();
}

void CModel::Unload()
{
    m_config->FreePatches();
    m_loaded = false;
    m_patterns = {};
    m_tokens = {};
    m_questionCount = 0;
    m_durations = {};
    m_parameters = {};
    m_variances = {};
    m_treeFile = {};
    m_pdfFile.reset();
}

std::uint32_t CModel::_Load(const util::CRegionFile& treeFile, const util::CRegionFile& tokens)
{
    if (const std::uint32_t result = LoadTokens(tokens))
        return result;
    m_treeFile = treeFile.Map();
    _sTypeModelFiles& files = *m_config->GetModelFiles();
    files.m_compact1 = files.m_quantize1 = 0;

    std::span<const std::byte> trees = m_treeFile.Bytes();
    std::uint64_t position = 0;
    for (std::uint32_t s = 0; s <= kStreams; ++s)
    {
        Group& group = s == 0 ? m_durations : m_parameters[s - 1];
        if (const std::uint32_t result = LoadTrees(trees, group.trees))
            return result;
        const auto treeCount = static_cast<std::uint32_t>(group.trees.Trees().size());
        if (const std::uint32_t result = _LoadPdf(position, static_cast<Stream>(s), treeCount, group.pdfs))
            return result;
        if (!group.trees.Fit(group.pdfs) || (s > 0 && !HasAllStates(group.trees)))
            return kLeafWithoutPdf;
    }
    for (std::uint32_t s = 0; s < kStreams; ++s)
    {
        // Global variances are optional: without them a stream does without.
        const auto stream = static_cast<Stream>(static_cast<std::uint32_t>(Stream::SpectrumVariance) + s);
        if (_LoadPdf(position, stream, 1, m_variances[s]) != 0)
            m_variances[s] = {};
    }
    return 0;
}

// The token set: how many names of questions there are, an offset for each text,
// and the texts, names first. Only the patterns matter here.
std::uint32_t CModel::LoadTokens(const util::CRegionFile& file)
{
    constexpr std::size_t kTable = 4;
    std::optional<std::vector<std::byte>> bytes = file.ReadAll();
    if (!bytes || bytes->size() < kTable)
        return kTokensShort;
    m_tokens = std::move(*bytes);
    XOR_MASK(m_tokens.data(), static_cast<std::uint32_t>(m_tokens.size()));
    m_questionCount = util::Load<std::uint16_t>(m_tokens.data());

    const std::span<const std::byte> body = std::span(m_tokens).subspan(kTable);
    // The offset table ends where the first text begins.
    std::size_t texts = body.size();
    for (std::size_t i = 0; (i + 1) * 2 <= texts; ++i)
    {
        const auto offset = util::Load<std::uint16_t>(&body[i * 2]);
        const auto* const begin = reinterpret_cast<const char*>(body.data());
        if (offset >= body.size())
            return kTokensShort;
        const auto end = std::find(begin + offset, begin + body.size(), '\0');
        if (end == begin + body.size())
            return kTokensShort;
        texts = std::min<std::size_t>(texts, offset);
        if (i < m_questionCount)
            continue;
        const std::string_view text(begin + offset, end);
        const std::string_view inner = text.size() > 2 ? text.substr(1, text.size() - 2) : "*";
        const bool plain = text.starts_with('*') && text.ends_with('*') && inner.find_first_of("*?") == std::string_view::npos;
        m_patterns.push_back({plain ? inner : text, plain});
    }
    return 0;
}

// Notes which form the magic of a chunk stands for. A form once met holds for
// every later chunk.
std::uint32_t CModel::NoteForm(std::uint32_t magic)
{
    _sTypeModelFiles& files = *m_config->GetModelFiles();
    switch (magic)
    {
    case 0xEF000000: case 0xEF000001: case 0xEF000002: case 0xEF000003: case 0xEF000004: case 0xEF000051: case 0x00005551:
        return 0;
    case 0xEECDAB89: case 0xEFCDAB01: case 0xEFCDAB02: case 0xEFCDAB03: case 0xEFCDAB04: case 0xEFCDAB51: case 0xEFCDAB89:
        files.m_compact1 = 1;
        return 0;
    case 0x544E5551:
        files.m_quantize1 = 1;
        return 0;
    default:
        return kChunkBadMagic;
    }
}

std::uint32_t CModel::ReadChunkHeader(util::CByteReader& in, std::uint32_t& size)
{
    std::uint32_t magic = 0;
    std::uint8_t unused = 0;
    if (!in.Read(magic))
        return kChunkNoMagic;
    if (const std::uint32_t result = NoteForm(magic))
        return result;
    if (!in.Read(unused))
        return kChunkNoByte;
    return in.Read(size) ? 0 : kChunkNoSize;
}

std::uint32_t CModel::LoadTrees(std::span<const std::byte>& file, CTrees& trees)
{
    util::CByteReader in(file);
    std::uint32_t size = 0;
    std::span<const std::byte> chunk;
    if (const std::uint32_t result = ReadChunkHeader(in, size))
        return result;
    if (!in.Take(size, chunk))
        return kTreesShort;
    file = file.last(in.Remaining());
    return trees.Parse(chunk, m_questionCount, static_cast<std::uint32_t>(m_patterns.size()));
}

std::uint32_t CModel::_LoadPdf(std::uint64_t& position, Stream stream, std::uint32_t treeCount, CPdfs& pdfs)
{
    std::array<std::byte, kChunkHeaderBytes> buffer;
    const auto header = std::span(buffer).first(std::min<std::uint64_t>(buffer.size(), m_pdfFile->Size() - position));
    util::CByteReader in(header);
    std::uint32_t size = 0;
    if (!m_pdfFile->ReadAt(position, header))
        return kChunkNoMagic;
    if (const std::uint32_t result = ReadChunkHeader(in, size))
        return result;
    if (static_cast<std::int32_t>(size) < 1)
        return kPdfNoSize;
    const _sTypeModelFiles& files = *m_config->GetModelFiles();
    if (!files.m_compact1 && !files.m_quantize1)
        return kChunkBadMagic;  // a form that nobody can read
    if (!files.m_quantize1 && size % 4 != 0)
        return kPdfOddSize;
    position += kChunkHeaderBytes;
    return pdfs.Load(*m_pdfFile, position, stream, files.m_compact1 ? PdfForm::Compact : PdfForm::Quantized, treeCount,
                     size, files.m_pdfs_in_memory != 0);
}

void CModel::CLookup::SetLabel(std::string_view label)
{
    m_label = label;
    m_answers.assign(m_model.m_patterns.size(), 0);
}

bool CModel::CLookup::Ask(std::uint16_t pattern)
{
    std::uint8_t& answer = m_answers[pattern];
    if (answer == 0)
    {
        const Pattern& asked = m_model.m_patterns[pattern];
        const bool yes = asked.plain ? m_label.find(asked.text) != std::string_view::npos
                                     : util::HTS_pattern_match(m_label, asked.text);
        answer = yes ? 2 : 1;
    }
    return answer == 2;
}

std::uint32_t CModel::CLookup::DurationPdf()
{
    const Group& group = m_model.m_durations;
    return group.pdfs.Record(0, group.trees.Find(0, [this](std::uint16_t pattern) { return Ask(pattern); }));
}

std::uint32_t CModel::CLookup::ParameterPdf(std::uint32_t stream, std::uint32_t state)
{
    const Group& group = m_model.m_parameters[stream];
    const std::span<const CTrees::Tree> trees = group.trees.Trees();
    const auto tree = std::ranges::find(trees, state, &CTrees::Tree::state);
    const auto index = static_cast<std::uint32_t>(tree - trees.begin());
    return group.pdfs.Record(index, group.trees.Find(index, [this](std::uint16_t pattern) { return Ask(pattern); }));
}

void CModel::MODEL_CopyDurations(std::string_view label, std::span<float> means, std::span<float> precisions) const
{
    CLookup lookup(*this);
    lookup.SetLabel(label);
    Durations().Read(lookup.DurationPdf(), means, precisions);
}

void CModel::MODEL_CopyParameters(std::string_view label, std::span<float> means, std::span<float> precisions,
                                  float* voicedWeight, std::uint32_t stream, std::uint32_t state) const
{
    CLookup lookup(*this);
    lookup.SetLabel(label);
    const std::uint32_t pdf = lookup.ParameterPdf(stream, state);
    Parameters(stream).Read(pdf, means, precisions);
    if (!voicedWeight)
        return;
    const float weight = MODEL_bMsd(stream) ? Parameters(stream).VoicedWeight(pdf) : -1;
    const _etypeVOICE voice = _GetVocalSound(label, m_config->GetArbiter()->m_language);
    *voicedWeight = !(weight >= 0 && weight <= 1)              ? -1
                    : voice == VOICE_voiced && weight <= 0.5f  ? 0.9f
                    : voice == VOICE_unvoiced && weight > 0.5f ? 0.3f
                                                               : weight;
}

void CModel::MODEL_CopyGvs(std::span<float> means, std::span<float> precisions, std::uint32_t stream) const
{
    if (MODEL_bUseGv(stream))
        Variances(stream).Read(0, means, precisions);
}

void CModel::MODEL_LoadStaticWindow(FILE* file, std::uint32_t stream)
{
    constexpr std::int32_t kReach = config::StaticWindow::kCentre;

    config::StaticWindow window;
    if (stream < 1 || stream > kStreams || !FRead(&window, sizeof window, 1, file) || window.m_half_width > kReach)
        return;
    const auto reach = static_cast<std::int32_t>(window.m_half_width);
    for (std::uint32_t w = 0; w < config::kWindows; ++w)
        if (window.m_left[w] < -reach || window.m_left[w] > 0 || window.m_right[w] < 0 || window.m_right[w] > reach)
            return;
    m_windows[stream - 1] = window;
}

void CModel::MODEL_SaveStaticWindow(FILE* file, std::uint32_t stream) const
{
    if (stream >= 1 && stream <= kStreams)
        std::fwrite(&m_windows[stream - 1], sizeof m_windows[stream - 1], 1, file);
}

}
