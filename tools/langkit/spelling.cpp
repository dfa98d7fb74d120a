#include "langkit/spelling.h"

#include "langkit/source.h"

#include <algorithm>
#include <map>
#include <string>

namespace qlv::langkit {

using namespace datakit;

namespace {

// A state stands for the text that is held back, since it may become one that changes. When it can't, the state of the
// longest end of it that still may reads on. What is written in any case is written at once, which leaves short outputs
// that states share. Another state behind each reads the last byte of the sentence, where nothing may stay.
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

    bool Begins(std::string_view text) const
    {
        const auto first = m_changes.lower_bound(text);
        return first != m_changes.end() && first->first.starts_with(text);
    }

    // Whether a longer text that changes begins so.
    bool MayGrow(const std::string& text) const
    {
        const auto longer = m_changes.upper_bound(text);
        return longer != m_changes.end() && longer->first.starts_with(text);
    }

    // Takes what the text begins with away, and answers what is written for it.
    std::string TakeFirst(std::string& text) const
    {
        std::size_t size = text.size();
        while (size > 0 && !m_changes.contains(text.substr(0, size)))
            --size;
        std::string written = size > 0 ? m_changes.at(text.substr(0, size)) : text.substr(0, 1);
        text.erase(0, std::max<std::size_t>(size, 1));
        return written;
    }

    Result Read(std::string text, bool isEnd) const
    {
        Result result;
        while (!text.empty())
        {
            if (!isEnd && MayGrow(text))
            {
                result.held = text;
                break;
            }
            result.written += TakeFirst(text);
        }
        return result;
    }

    // What becomes of a held text when no longer one follows.
    Result Release(std::string held) const
    {
        const std::string written = TakeFirst(held);
        const Result rest = Read(std::move(held), false);
        return {written + rest.written, rest.held};
    }

    // What the output begins with, whatever follows the text.
    std::string Certain(const std::string& text) const
    {
        if (text.empty())
            return "";
        std::string rest = text;
        std::string written = TakeFirst(rest);
        written += Certain(rest);
        for (auto longer = m_changes.upper_bound(text); longer != m_changes.end() && longer->first.starts_with(text); ++longer)
            written.erase(std::ranges::mismatch(written, longer->second).in1, written.end());
        return written;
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
        const auto arcFor = [&](const Result& result, const std::string& read, bool isEnd) {
            const std::string written = (result.written + Certain(result.held)).substr(done);
            AutomatonArc arc{.next = isEnd ? std::uint16_t{0} : StateOf(result.held)};
            if (written.size() <= kMostCopied && read.ends_with(written))
                arc.copied = static_cast<std::uint8_t>(written.size());
            else
                arc.output = written;
            return arc;
        };
        AutomatonArc back, lastBack;  // to the state of a shorter text, which reads the byte
        if (!held.empty())
        {
            back = arcFor(Release(held), held, false);
            back.stays = true;
            lastBack = back;
            ++lastBack.next;
        }
        state.by_bytes_left = {{1, 1, static_cast<std::uint16_t>(self + 1)}};
        for (int byte = 0; byte < 256; ++byte)
        {
            const std::string text = held + static_cast<char>(byte);
            AppendArc(state, static_cast<std::uint8_t>(byte), held.empty() || Begins(text) ? arcFor(Read(text, false), text, false) : back);
            AppendArc(last, static_cast<std::uint8_t>(byte), held.empty() || m_changes.contains(text) ? arcFor(Read(text, true), text, true) : lastBack);
        }
        m_states[self] = std::move(state);
        m_states[self + std::size_t{1}] = std::move(last);
    }

    std::map<std::string, std::string, std::less<>> m_changes;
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
