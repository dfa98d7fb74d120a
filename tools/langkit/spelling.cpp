#include "langkit/spelling.h"

#include "langkit/source.h"
#include "util/characters.h"

#include <algorithm>
#include <map>
#include <string>

namespace qlv::langkit {

using namespace datakit;

namespace {

// A state stands for the text that is held back, since it may become one that changes. What is written in any case
// is written at once, which leaves short outputs that states share. Another state behind each reads the last byte of
// the sentence, where nothing may stay.
class CSpellingCompiler
{
public:
    explicit CSpellingCompiler(std::string_view source)
    {
        for (const SourceSection& section : ReadSource(source))
            for (const SourceLine& line : section.lines)
            {
                if (section.title != "spelling")
                    throw SourceError(section.number, "expected [spelling]");
                const std::string from = Unquote(line.left);
                if (!line.has_right || from.empty())
                    throw SourceError(line.number, "expected a text, \"=\" and what replaces it");
                if (!m_changes.emplace(from, Unquote(line.right)).second)
                    throw SourceError(line.number, "\"" + from + "\" is already there");
            }
    }

    std::vector<AutomatonState> Compile()
    {
        StateOf("");
        for (std::string held; !m_open.empty();)
        {
            held = std::move(m_open.back());
            m_open.pop_back();
            MakeState(held);
        }
        MergeEqualStates(m_states, 1);
        return std::move(m_states);
    }

private:
    struct Result
    {
        std::string written, held;
    };

    Result Read(std::string text, bool isEnd) const
    {
        Result result;
        while (!text.empty())
        {
            const auto longer = m_changes.upper_bound(text);
            if (!isEnd && longer != m_changes.end() && longer->first.starts_with(text))
            {
                result.held = text;
                break;
            }
            std::size_t size = text.size();
            while (size > 0 && !m_changes.contains(text.substr(0, size)))
                --size;
            result.written += size > 0 ? m_changes.at(text.substr(0, size)) : text.substr(0, 1);
            text.erase(0, std::max<std::size_t>(size, 1));
        }
        return result;
    }

    // What the output begins with, whatever follows the text.
    std::string Certain(const std::string& text) const
    {
        if (text.empty())
            return "";
        std::size_t size = text.size();
        while (size > 0 && !m_changes.contains(text.substr(0, size)))
            --size;
        std::string written = size > 0 ? m_changes.at(text.substr(0, size)) : text.substr(0, 1);
        written += Certain(text.substr(std::max<std::size_t>(size, 1)));
        for (auto longer = m_changes.upper_bound(text); longer != m_changes.end() && longer->first.starts_with(text); ++longer)
            written.erase(std::ranges::mismatch(written, longer->second).in1, written.end());
        return written;
    }

    static bool EndsInsideCharacter(std::string_view text)
    {
        while (!text.empty() && !util::FirstCharacter(text).m_text.empty())
            text.remove_prefix(util::FirstCharacter(text).m_text.size());
        return !text.empty();
    }

    // The number of a state, which is made later if it is new.
    std::uint16_t StateOf(const std::string& held)
    {
        const auto [known, isNew] = m_places.try_emplace(held, static_cast<std::uint16_t>(m_states.size()));
        if (isNew)
        {
            m_states.resize(m_states.size() + 2);
            m_open.push_back(held);
        }
        return known->second;
    }

    void MakeState(const std::string& held)
    {
        const std::uint16_t self = m_places.at(held);
        AutomatonState state, last;
        const std::size_t done = Certain(held).size();
        state.by_bytes_left = {{1, 1, static_cast<std::uint16_t>(self + 1)}};
        for (int byte = 0; byte < 256; ++byte)
            for (const bool isEnd : {false, true})
            {
                if (!held.empty() && util::IsInsideCharacter(static_cast<char>(byte)) != EndsInsideCharacter(held))
                    continue;  // no text has it there
                const std::string text = held + static_cast<char>(byte);
                const Result result = Read(text, isEnd);
                const std::string written = (result.written + Certain(result.held)).substr(done);
                AutomatonArc arc{.next = isEnd ? std::uint16_t{0} : StateOf(result.held)};
                if (written.size() <= kMostCopied && text.ends_with(written))
                    arc.copied = static_cast<std::uint8_t>(written.size());
                else
                    arc.output = written;
                AppendArc(isEnd ? last : state, static_cast<std::uint8_t>(byte), std::move(arc));
            }
        m_states[self] = std::move(state);
        m_states[self + std::size_t{1}] = std::move(last);
    }

    std::map<std::string, std::string> m_changes;
    std::map<std::string, std::uint16_t> m_places;
    std::vector<std::string> m_open;  // states to be made
    std::vector<AutomatonState> m_states;
};

}

std::vector<AutomatonState> CompileSpelling(std::string_view source)
{
    return CSpellingCompiler(source).Compile();
}

}
