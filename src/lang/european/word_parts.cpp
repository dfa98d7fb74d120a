/*
 * Finds a pronunciation for words that no lexicon has, by cutting them into known words,
 * beginnings, links and endings. ReadUnknownWords makes a CWordParts for each such word; its Read
 * fills a table of cheapest ways from left to right, by place and state. Join then follows the
 * best way back and puts the sounds of its parts together, settling stress and the sounds where an
 * ending meets its stem. The searches share m_ids for what they find, so its sounds must be used
 * before the next search.
 */
#include "lang/european/word_parts.h"

#include "frontend/language_data.h"
#include "frontend/utterance.h"
#include "frontend/words/pronunciation.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

namespace qlv::european {
namespace {

using namespace frontend;

using Ids = std::vector<std::uint16_t>;

// The stress bit counts only beside the vowel bit: removing stress turns 0x9001 into 0x8001, while
// a consonant keeps its bits.
constexpr std::uint16_t kVowel = 0x8000, kStress = 0x1000;

bool IsVowel(std::uint16_t id) { return (id & kVowel) != 0; }
bool IsStressed(std::uint16_t id) { return IsVowel(id) && (id & kStress) != 0; }

void RemoveStress(std::span<std::uint16_t> ids)
{
    for (std::uint16_t& id : ids)
        if (IsStressed(id))
            id = static_cast<std::uint16_t>(id & ~kStress);
}

// Of all ways to cut the word, the cheapest counts: that with few and long parts.
class CWordParts
{
public:
    CWordParts(const CLanguageData& data, std::string_view text, const WordParts& parts)
        : m_data(data), m_hasCapital(util::SmallLetters(util::FirstBytes(text)) != util::FirstBytes(text)), m_word(parts.plain ? parts.plain(util::SmallLetters(text)) : util::SmallLetters(text)), m_parts(parts)
    {
        for (std::size_t at = 0; at < m_word.size(); at += util::FirstBytes(std::string_view(m_word).substr(at)).size())
            m_places.push_back(at);
        m_places.push_back(m_word.size());
    }

    // Empty if even the cheapest way is a guess.
    Ids Read()
    {
        constexpr std::size_t kLongest = 60;
        constexpr int kMost = 12, kMostForLetter = 2;

        const std::size_t letters = m_places.size() - 1;
        if (letters > kLongest)
            return {};
        m_best.resize(m_places.size());
        m_best.front()[Begins].cost = 0;
        for (std::size_t at = 0; at < letters; ++at)
        {
            // The order matters: a word that ends here may let the next one begin at the same
            // place, so the cost of Begins is settled only after these three.
            for (const State state : {Ends, BeforeVowel, HasEnding})
                GoOnBehindWord(at, state);
            BeginWord(at);
        }
        const State state = m_best.back()[Ends].cost <= m_best.back()[HasEnding].cost ? Ends : HasEnding;
        // The limit grows with the word. Two parts of three letters cost 13 + 13 = 26, more than
        // 12 + 2 * 6 = 24, and are refused; two of five letters cost 20 and pass under 32. Without
        // any way the cost is kNoWay, which fails too.
        return m_best.back()[state].cost <= kMost + kMostForLetter * static_cast<int>(letters) ? Join(state) : Ids();
    }

private:
    // BeforeVowel is a word that still needs a piece beginning with a vowel sound; the text may
    // finish only in Ends or HasEnding.
    enum State { Begins, Ends, BeforeVowel, HasEnding };  // a word, at a place

    // Must be tested before a cost is added to it, as the sum would overflow.
    static constexpr int kNoWay = std::numeric_limits<int>::max();

    struct Way
    {
        int cost = kNoWay;
        std::size_t from = 0;  // the place before the last part
        State before = Begins;
        std::string word = {};   // that part in the lexicons, or
        std::string piece = {};  // among the pieces
    };

    static int CostOfWord(std::size_t letters)
    {
        // By number of letters, with 9 for six and more. A word of two letters costs 40, which
        // Read can accept only if the whole has at least 14 letters.
        constexpr auto kCosts = std::to_array({40, 40, 40, 13, 11, 10, 9});
        return kCosts[std::min(letters, kCosts.size() - 1)];
    }
    static int CostOfBeginning(std::size_t letters) { return letters < 5 ? 8 - static_cast<int>(letters) : 3; }

    std::string_view Letters(std::size_t from, std::size_t to) const { return std::string_view(m_word).substr(m_places[from], m_places[to] - m_places[from]); }

    bool FindPiece(const std::string& piece) { return m_data.m_g2p_last_lexicon.Find(piece.c_str(), kAnyPartOfSpeech, m_ids); }

    // The first two lexicons have the language's own words, others foreign ones.
    bool FindWord(const std::string& word)
    {
        constexpr std::size_t kShortestForeign = 5;

        const auto own = m_data.m_g2p_lexicons.begin(), foreign = own + 2, end = m_data.m_g2p_lexicons.end();
        return std::any_of(own, word.size() < kShortestForeign ? foreign : end,
                           [&](const CG2PLexicon& lexicon) { return lexicon.Find(word.c_str(), kAnyPartOfSpeech, m_ids); });
    }

    void Offer(std::size_t to, State state, const Way& way)
    {
        // On a tie the later offer wins. Spellings of the same letters cost the same, so the last
        // one found stays.
        if (way.cost <= m_best[to][state].cost)
            m_best[to][state] = way;
    }

    // "-ung-s" tells that words in "-ung" are followed by an s.
    bool NeedsLink(std::size_t end)
    {
        constexpr std::size_t kLongest = 6;

        for (std::size_t letters = 2; letters <= std::min(kLongest, end); ++letters)
            if (FindPiece(std::string("-").append(Letters(end - letters, end)).append("-s")))
                return true;
        return false;
    }

    void GoOnBehindWord(std::size_t from, State state)
    {
        constexpr int kLink = 2, kMissingLink = 10, kEnding = 3, kStressedEnding = 7, kFurtherEnding = 2;

        const int cost = m_best[from][state].cost;
        if (cost == kNoWay)
            return;
        // This stays at the same place and only changes the state. Behind "ung", if "-ung-s" is
        // known, it costs 10 more, so a link "-s-" for 2 is the cheaper way where an s is written.
        if (state != BeforeVowel)
            Offer(from, Begins, {.cost = cost + (NeedsLink(from) ? kMissingLink : 0), .from = from, .before = state});
        const bool isBehindE = state == HasEnding && Letters(from - 1, from) == "e";
        // Behind a whole word the piece must not begin with a vowel sound; behind BeforeVowel it
        // must. Behind an ending, one with a vowel fits unless the letter before it is "e".
        const auto fits = [&](const std::string& piece) {
            if (!FindPiece(piece))
                return false;
            const bool hasVowel = !m_ids.empty() && IsVowel(m_ids.front());
            return state == HasEnding ? !hasVowel || !isBehindE : hasVowel == (state == BeforeVowel);
        };
        const std::size_t end = m_places.size() - 1;
        for (std::size_t to = from + 1; to <= end; ++to)
        {
            const std::string piece = std::string("-").append(Letters(from, to));
            if (fits(piece))
            {
                // Reads the sounds that fits() has just found, so it must come before the search
                // for the link. A stressed ending behind another one costs 7 + 2 = 9.
                const int more = (std::ranges::any_of(m_ids, IsStressed) ? kStressedEnding : kEnding) + (state == HasEnding ? kFurtherEnding : 0);
                Offer(to, HasEnding, {.cost = cost + more, .from = from, .before = state, .piece = piece});
            }
            if (to < end && fits(piece + '-'))
                Offer(to, Begins, {.cost = cost + kLink, .from = from, .before = state, .piece = piece + '-'});
        }
    }

    // "über'-" is the stressed one of "Überfluss" and "übergesiedelt", "über-" that of "überreden". Empty for none.
    std::string FindBeginning(const std::string& letters, bool isNoun, std::string_view rest)
    {
        // In "umgebaut" the rest is "gebaut", so with "ge" in `between`, "um'-" is tried first;
        // "um-" serves if there is no stressed piece.
        const bool isStressed = isNoun || std::ranges::any_of(m_parts.between, [&](std::string_view between) { return rest.starts_with(between); });
        if (std::string piece = letters + "'-"; isStressed && FindPiece(piece))
            return piece;
        std::string piece = letters + '-';
        return FindPiece(piece) ? piece : std::string();
    }

    void BeginWord(std::size_t from)
    {
        const int cost = m_best[from][Begins].cost;
        if (cost == kNoWay)
            return;
        const std::size_t end = m_places.size() - 1;
        for (std::size_t to = from + 2; to <= end; ++to)
        {
            const std::string letters(Letters(from, to));
            if (to < end)
                if (const std::string piece = FindBeginning(letters, from == 0 && m_hasCapital, Letters(to, end)); !piece.empty())
                    Offer(to, Begins, {.cost = cost + CostOfBeginning(to - from), .from = from, .piece = piece});
            // Letters marked like this among the pieces may not serve as a word inside others,
            // though they may still be a beginning, which was offered above.
            if (FindPiece('_' + letters + '_'))
                continue;
            const auto offer = [&](State state, const std::string& word) {
                if (FindWord(word))
                    Offer(to, state, {.cost = cost + CostOfWord(to - from), .from = from, .word = word});
            };
            offer(Ends, letters);
            for (const std::string& word : m_parts.spellings ? m_parts.spellings(letters) : std::vector{letters})
                offer(BeforeVowel, word);
        }
    }

    // Goes back along the cheapest way.
    Ids Join(State state)
    {
        std::vector<const Way*> parts;
        for (std::size_t at = m_places.size() - 1; at > 0;)
        {
            // A way that starts at its own place only changed the state and has no sounds.
            const Way& way = m_best[at][state];
            if (way.from != at)
                parts.push_back(&way);
            at = way.from;
            state = way.before;
        }
        Ids ids;
        std::size_t wordBegins = 0;
        for (auto part = parts.rbegin(); part != parts.rend(); ++part)
        {
            const Way* const way = *part;
            // The table keeps only the text of a part, so the search runs again to fill m_ids with
            // its sounds.
            way->piece.empty() ? FindWord(way->word) : FindPiece(way->piece);
            // A beginning such as "ver-" counts as a part of its own, so the word behind it keeps
            // its stress unless an earlier part is stressed.
            if (way->before == Begins)
                wordBegins = ids.size();
            else
                AdaptToEnding(ids, Letters(0, way->from));

            // The first word's stress counts, but an ending may take it: "Bäckerei".
            const std::span before(ids);
            // `before` must be used before the insert below, which may move the sounds. For a new
            // word the second branch clears nothing, as wordBegins is then the end of `ids`.
            if (std::ranges::any_of(before.first(wordBegins), IsStressed))
                RemoveStress(m_ids);
            else if (std::ranges::any_of(m_ids, IsStressed))
                RemoveStress(before.subspan(wordBegins));
            ids.insert(ids.end(), m_ids.begin(), m_ids.end());
        }
        return ids;
    }

    // `letters` are those of `ids`, m_ids the ending's.
    void AdaptToEnding(Ids& ids, std::string_view letters) const
    {
        if (ids.empty() || m_ids.empty())
            return;
        // Letters and last sound must both match. The first entry that fits decides, even if it
        // has no replacement for this case.
        const auto known = std::ranges::find_if(m_parts.sounds, [&](const WordParts::Sound& end) {
            return letters.ends_with(end.letters) && ids.back() == m_data.m_phonemes.Find(end.alone);
        });
        const char* const others = known == m_parts.sounds.end() ? nullptr : IsVowel(m_ids.front()) ? known->before_vowel : known->before_consonant;
        if (others)
        {
            ids.pop_back();
            for (const std::uint16_t id : m_data.m_phonemes.FindAll(others))
                ids.push_back(id);
        }
        else if (ids.back() == m_ids.front())
            ids.pop_back();  // "lädt"
    }

    const CLanguageData& m_data;
    bool m_hasCapital;
    std::string m_word;  // in small letters
    const WordParts& m_parts;
    std::vector<std::size_t> m_places;  // where letters begin, and the end
    std::vector<std::array<Way, 4>> m_best;  // to each place, by state
    Ids m_ids;                               // of what was found last
};

}

void ReadUnknownWords(CUtterance& utterance, const CLanguageData& data, const WordParts& parts)
{
    Ids ids;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_word_type != WORD_read || word->m_text.empty() || FindPronunciation(data, word->m_text, word->m_g2p_pos, ids))
            continue;
        ids = CWordParts(data, word->m_text, parts).Read();
        // Another spelling is tried only after the first reading has failed; otherwise `other`
        // equals the text and this is skipped. A lexicon that knows the other spelling whole goes
        // before cutting it.
        if (const std::string other = ids.empty() && parts.otherwise ? parts.otherwise(word->m_text) : word->m_text; other != word->m_text)
            if (!FindPronunciation(data, other, word->m_g2p_pos, ids))
                ids = CWordParts(data, other, parts).Read();
        if (ids.empty())
            continue;
        word->m_pronunciation = data.m_phonemes.FindNames(ids);
        word->m_word_type = WORD_phonemes;
    }
}

}
