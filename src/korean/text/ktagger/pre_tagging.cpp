/*
 * Cuts the text of each eojeol into parts, some of which carry a tag already. Run takes the forced
 * parts first, then ready analyses that follow directly one on another, and last splits what
 * remains into a name and its rest or leaves it whole. m_pending marks where the text without a
 * part begins, and AddPart moves it on. A ready analysis may reach over later eojeols, which are
 * then removed from the list.
 */
#include "korean/text/ktagger/pre_tagging.h"

#include "korean/text/ktagger/names.h"
#include "korean/text/ktagger/resources.h"
#include "util/ascii.h"

#include <iterator>

namespace qlv::korean {

namespace {

constexpr std::size_t kMostParts = 7;
constexpr std::string_view kBlanks = " \t\r\n";

class CPreTagger
{
public:
    // A start behind the sentence is cut to its end. The other two positions are initialised from
    // m_at, so it must stay declared before them.
    CPreTagger(KomaInstance& koma, std::string_view sentence, EojList& eojeols, EojList::iterator input)
        : m_koma(koma), m_sentence(sentence), m_eojeols(eojeols), m_input(input),
          m_at(std::min(input->start, sentence.size())), m_begin(m_at), m_pending(m_at)
    {
    }

    void Run()
    {
        m_input->parts.clear();
        // These must come in ascending order, as one that starts before the current position is
        // dropped.
        for (const ForcedPart& forced : m_input->forced)
            TakeForced(forced);
        // The end is worked out anew each time, because a ready analysis may have removed the
        // eojeol that set it.
        while (m_at < End() && TakeReadyAnalysis())
            ;
        m_at = End();
        m_input->text = m_sentence.substr(m_begin, m_at - m_begin);

        const std::string_view rest = m_sentence.substr(m_pending, m_at - m_pending);
        if (const std::optional<std::size_t> name = FastName(rest))
        {
            // For "홍길동(35)" the name takes 6 bytes and moves m_pending, so the next call gets
            // "(35)".
            AddPart(*name, true, tag::NQ);
            AddPart(rest.size() - *name);
        }
        else
            AddPart(rest.size());
    }

private:
    // The eojeol reaches to the next one, or to a blank before that.
    std::size_t End() const
    {
        const auto next = std::next(m_input);
        const std::size_t end = next == m_eojeols.end() ? m_sentence.size() : std::min(next->start, m_sentence.size());
        // If there is no blank, npos is the largest number and the minimum ignores it.
        return std::min(end, m_sentence.find_first_of(kBlanks, m_at));
    }

    // Out of what is pending.
    void AddPart(std::size_t size, bool isTagged = false, std::uint8_t tag = 0, std::uint16_t nameCode = kOrdinaryPart)
    {
        // Nothing is added for size 0, so callers needn't test for gaps or rests that are empty.
        if (size > 0)
            m_input->parts.push_back({std::string(m_sentence.substr(m_pending, size)), isTagged, tag, nameCode});
        m_pending += size;
    }

    void TakeForced(const ForcedPart& forced)
    {
        const std::size_t start = m_begin + forced.start;
        // The length is compared with what is left, not added to the start, so that a huge length
        // can't overflow.
        if (start < m_at || start > m_sentence.size() || forced.length > m_sentence.size() - start)
            return;
        // Text skipped before a forced part becomes an untagged part of its own.
        AddPart(start - m_pending);
        AddPart(forced.length, true, forced.tag);
        m_at = m_pending;
    }

    bool IsAccepted(const PreEntry& ready) const
    {
        // Counts the forced parts too, though they aren't refused for their number themselves.
        if (m_input->parts.size() + ready.parts.size() > kMostParts)
            return false;
        const std::size_t end = m_at + ready.length;
        // Unless it is free, an entry must end where a word does. "TV" is accepted in "TV를",
        // because a letter is followed by something else, but not in "TVs".
        return ready.isFree || end == m_sentence.size() || m_sentence[end] == ' ' || m_sentence[end] == '\t' ||
               (util::IsAsciiLetter(m_sentence[end - 1]) && !util::IsAsciiLetter(m_sentence[end]));
    }

    bool TakeReadyAnalysis()
    {
        const std::optional<PreEntry> ready = KomaRsc_LookupPreData(m_sentence.substr(m_at));
        if (!ready || !IsAccepted(*ready))
            return false;
        AddPart(m_at - m_pending);
        for (const PrePart& part : ready->parts)
            m_input->parts.push_back({part.text, true, part.tag, part.nameCode});
        m_at += ready->length;
        m_pending = m_at;
        // Removes the eojeols that the analysis has run into. The callback comes before the
        // removal, while the other eojeol can still be read.
        for (auto next = std::next(m_input); next != m_eojeols.end() && next->start < m_at; next = m_eojeols.erase(next))
            if (m_koma.merge)
                m_koma.merge(*m_input, *next);
        return true;
    }

    KomaInstance& m_koma;
    std::string_view m_sentence;
    EojList& m_eojeols;
    EojList::iterator m_input;
    std::size_t m_at;
    const std::size_t m_begin;
    std::size_t m_pending;  // from here to m_at no part has the text yet
};

}

void PreTagging(KomaInstance& koma, std::string_view sentence, EojList& eojeols)
{
    // Only eojeols behind the current one are removed, so the step leads to the first that is
    // left.
    for (auto input = eojeols.begin(); input != eojeols.end(); ++input)
        CPreTagger(koma, sentence, eojeols, input).Run();
}

}
