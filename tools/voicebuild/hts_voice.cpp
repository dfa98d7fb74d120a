#include "voicebuild/hts_voice.h"

#include "datakit/files.h"

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string_view>

namespace qlv::voicebuild {

using namespace datakit;

namespace {

constexpr std::string_view kDataMark = "[DATA]\n";

// The parts of the file by name, as given in its header.
class CSections
{
public:
    explicit CSections(std::string bytes) : m_bytes(std::move(bytes))
    {
        const std::size_t mark = m_bytes.find(kDataMark);
        if (mark == std::string::npos)
            throw std::runtime_error("not a voice file: no [DATA]");
        m_data = mark + kDataMark.size();

        std::istringstream header(m_bytes.substr(0, mark));
        for (std::string line; std::getline(header, line);)
            if (const std::size_t colon = line.find(':'); colon != std::string::npos)
                m_values[line.substr(0, colon)] = line.substr(colon + 1);
    }

    std::string_view Get(const std::string& name) const
    {
        const auto found = m_values.find(name);
        std::size_t first = 0, last = 0;
        if (found == m_values.end() ||
            std::sscanf(found->second.c_str(), "%zu-%zu", &first, &last) != 2 || last < first ||
            m_data + last >= m_bytes.size())
            throw std::runtime_error("voice file without a sound " + name);
        return std::string_view(m_bytes).substr(m_data + first, last - first + 1);
    }

    std::size_t GetNumber(const std::string& name) const
    {
        const auto found = m_values.find(name);
        return found == m_values.end() ? 0 : std::strtoul(found->second.c_str(), nullptr, 10);
    }

private:
    std::string m_bytes;
    std::size_t m_data = 0;
    std::map<std::string, std::string> m_values;
};

// A leaf is written as a name that ends in its number: "dur_s2_17".
int ParseChild(std::string text)
{
    std::erase(text, '"');
    const std::size_t underscore = text.rfind('_');
    return std::stoi(underscore == std::string::npos ? text : text.substr(underscore + 1));
}

VoiceQuestion ParseQuestion(const std::string& line)
{
    VoiceQuestion question;
    std::istringstream words(line);
    std::string mark;
    words >> mark >> question.name;
    for (std::size_t at = line.find('"'); at != std::string::npos;)
    {
        const std::size_t end = line.find('"', at + 1);
        if (end == std::string::npos)
            throw std::runtime_error("question without a closing quote: " + question.name);
        question.patterns.push_back(line.substr(at + 1, end - at - 1));
        at = line.find('"', end + 1);
    }
    return question;
}

void ParseTrees(std::string_view text, VoiceStream& stream)
{
    std::map<std::string, std::size_t> questions;
    std::istringstream lines{std::string(text)};
    for (std::string line; std::getline(lines, line);)
    {
        if (line.starts_with("QS "))
        {
            VoiceQuestion question = ParseQuestion(line);
            questions[question.name] = stream.questions.size();
            stream.questions.push_back(std::move(question));
        }
        else if (line.starts_with("{*}["))
            stream.trees.push_back({.state = std::stoi(line.substr(4)), .nodes = {}, .pdfs = {}});
        else if (std::istringstream words(line); !stream.trees.empty())
        {
            VoiceNode node;
            std::string name, no, yes;
            if (!(words >> node.id >> name >> no >> yes))
                continue;  // braces, blank lines and the one name of a single leaf
            const auto question = questions.find(name);
            if (question == questions.end())
                throw std::runtime_error("tree asks an unknown question: " + name);
            node.question = question->second;
            node.no = ParseChild(no);
            node.yes = ParseChild(yes);
            stream.trees.back().nodes.push_back(node);
        }
    }
}

void ReadPdfs(std::string_view bytes, std::size_t floatsPerPdf, VoiceStream& stream)
{
    const std::size_t trees = stream.trees.size();
    if (bytes.size() < trees * 4)
        throw std::runtime_error("pdf block too short");
    std::size_t at = trees * 4;
    for (std::size_t t = 0; t < trees; ++t)
    {
        std::uint32_t count = 0;
        std::memcpy(&count, bytes.data() + t * 4, 4);
        if (std::uint64_t{count} * floatsPerPdf * 4 > bytes.size() - at)
            throw std::runtime_error("pdf block too short");
        stream.trees[t].pdfs.assign(count, std::vector<float>(floatsPerPdf));
        for (std::vector<float>& pdf : stream.trees[t].pdfs)
        {
            std::memcpy(pdf.data(), bytes.data() + at, floatsPerPdf * 4);
            at += floatsPerPdf * 4;
        }
    }
    if (at != bytes.size())
        throw std::runtime_error("pdf block of an unexpected length");
}

VoiceStream ReadStream(const CSections& sections, const std::string& trees, const std::string& pdfs,
                     std::size_t floatsPerPdf)
{
    VoiceStream stream;
    ParseTrees(sections.Get(trees), stream);
    ReadPdfs(sections.Get(pdfs), floatsPerPdf, stream);
    return stream;
}

}

HtsVoice ReadHtsVoice(const std::filesystem::path& file)
{
    const CSections sections(datakit::LoadFile(file));
    return {
        .durations = ReadStream(sections, "DURATION_TREE", "DURATION_PDF", 2 * 5),
        .spectrum = ReadStream(sections, "STREAM_TREE[MCP]", "STREAM_PDF[MCP]", 2 * 3 * sections.GetNumber("VECTOR_LENGTH[MCP]")),
        .logF0 = ReadStream(sections, "STREAM_TREE[LF0]", "STREAM_PDF[LF0]", 2 * 3 + 1),
    };
}

}
