/*
 * Turns the words of an eojeol into tagged analyses. For a Hangul word the engine finds chains of
 * morphemes and CChainTagger chooses a tag for each; a symbol gets its one analysis directly.
 * CWordJoiner then strings the words' analyses together. The stages meet in koma's lists: pairs
 * hold text and tag, anals hold sequences of pair indexes, and wordAnals hold such sequences for
 * the whole eojeol. Each word owns the stretch of anals from firstAnal up to endAnal, so all words
 * must be done before the joiner runs. In both searches false means that a list is full, while a
 * way that leads nowhere answers true.
 */
#include "korean/text/ktagger/analyses.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/engine.h"
#include "korean/text/ktagger/segmentation.h"

#include <bit>
#include <string>
#include <unordered_set>

namespace qlv::korean {

namespace {

struct Morph
{
    // Only a view: the entry that holds the text must stay in place while the Morph is used.
    std::string_view text;
    int tag;

    std::string_view Name() const { return TagName[tag]; }
};

// Stands before the first and behind the last morpheme, so the connections of SPACE decide what
// may begin or end an eojeol.
constexpr Morph kEdge{"", tag::SPACE};

bool IsConnectable(Connection pass, const Morph& a, const Morph& b)
{
    return KomaRsc_IsConnectable(pass, a.text, a.tag, b.text, b.tag);
}

// The dictionary names morphemes that never follow each other: "text_TAG+text_TAG".
bool IsForbidden(const Morph& a, const Morph& b)
{
    // A key that isn't found forbids nothing, and one that is found must also carry p_sdb.
    PosSet pos = 0;
    Features features = 0;
    return KomaRsc_GetPos3({a.text, "_", a.Name(), "+", b.text, "_", b.Name()}, pos, features) && (pos & p_sdb);
}
bool IsForbidden(const Morph& a, const Morph& b, const Morph& c)
{
    PosSet pos = 0;
    Features features = 0;
    return KomaRsc_GetPos3({a.text, "_", a.Name(), "+", b.text, "_", b.Name(), "+", c.text, "_", c.Name()}, pos, features) &&
           (pos & p_sdb);
}

// And which auxiliary may stand behind which ending: both texts written together.
bool IsAuxiliaryOf(const Morph& ending, const Morph& auxiliary)
{
    PosSet pos = 0;
    Features features = 0;
    return KomaRsc_GetPos3({ending.text, auxiliary.text}, pos, features) && (pos & p_sev);
}

constexpr bool IsOneOf(int tag, PosSet tags) { return tags >> tag & 1; }

// --- One Hangul run ---

constexpr std::size_t kMostMorphs = 10;
constexpr PosSet kTagsOfMorphemes = Tags(tag::SF) - 1;  // behind them come signs and markers

class CChainTagger
{
public:
    CChainTagger(KomaInstance& koma, const MorphChain& chain, Connection pass) : m_koma(koma), m_chain(chain), m_pass(pass) {}

    // False when no further analysis has place.
    bool Run()
    {
        // A chain of more than ten morphemes would overrun m_morphs. It is passed over with true,
        // so that the caller goes on to the next chain.
        const auto end = std::find(m_chain.begin(), m_chain.end(), kSequenceEnd);
        return end - m_chain.begin() > static_cast<std::ptrdiff_t>(kMostMorphs) || Run(0);
    }

private:
    bool Run(std::size_t k)
    {
        if (m_chain[k] == kSequenceEnd)
            return Store(k);
        const MorphEntry& morph = m_koma.morphs[m_chain[k]];
        // Each round takes the lowest tag bit and then clears it: 0b0110 gives tag 1, leaves
        // 0b0100, and gives tag 2.
        for (PosSet rest = morph.pos & kTagsOfMorphemes; rest; rest &= rest - 1)
        {
            m_morphs[k] = {morph.text, std::countr_zero(rest)};
            // A tag that doesn't fit just makes way for the next one; false from further down ends
            // the whole search.
            if (Fits(k) && !Run(k + 1))
                return false;
        }
        return true;
    }

    bool Fits(std::size_t k) const
    {
        if (k == 0)
            return true;
        const Morph &a = m_morphs[k - 1], &b = m_morphs[k];
        // The range counted stops before morpheme k, so two JP in a chain pass and a third is
        // refused.
        if (b.tag == tag::JP && std::count_if(m_morphs, m_morphs + k, [](const Morph& m) { return m.tag == tag::JP; }) >= 2)
            return false;
        // For an ECX before a PX the dictionary of auxiliaries decides alone, and the connection
        // table isn't asked.
        const bool isAuxiliary = a.tag == tag::ECX && b.tag == tag::PX;
        if (!(isAuxiliary ? IsAuxiliaryOf(a, b) : IsConnectable(m_pass, a, b)))
            return false;
        if ((IsOneOf(b.tag, p_xsn | p_jx | p_jco) || a.tag == tag::XP) && IsForbidden(a, b))
            return false;
        return k < 2 || !IsForbiddenTriple(m_morphs[k - 2], a, b);
    }

    static bool IsForbiddenTriple(const Morph& a, const Morph& b, const Morph& c)
    {
        // The triple is looked up for these patterns of tags only; others pass without a look at
        // the dictionary.
        const bool isWatched = (a.tag == tag::JP && b.tag == tag::ECX && c.tag == tag::PX) ||
                               (a.tag == tag::ECX && b.tag == tag::PX && c.tag == tag::ETM) ||
                               (IsOneOf(a.tag, p_ecx | p_ef | p_etn | p_pad | p_paa) && b.tag == tag::JP &&
                                IsOneOf(c.tag, p_ecx | p_etn | p_etm | p_ef));
        return isWatched && IsForbidden(a, b, c);
    }

    bool Store(std::size_t count)
    {
        PairSequence sequence;
        for (std::size_t i = 0; i < count; ++i)
        {
            // PushPair answers the pair's index plus 1, which leaves 0 to say that there is no
            // place. The first pair answers 1 and is stored as 0.
            const int pair = PushPair(m_koma, m_morphs[i].text, m_morphs[i].tag, false);
            if (pair == 0)
                return false;
            sequence[i] = static_cast<std::uint16_t>(pair - 1);
        }
        sequence[count] = kSequenceEnd;
        return PushAnal(m_koma, sequence);
    }

    KomaInstance& m_koma;
    const MorphChain& m_chain;
    Connection m_pass;
    Morph m_morphs[kMostMorphs];
};

// Runs the engine on the whole run and on every head that comes of it.
bool SplitHangulbyPrediction(KomaInstance& koma, std::size_t word)
{
    koma.nWordIdx = word;
    koma.posNewHead = p_we;
    koma.flagNewHead = f_def;
    if (!PushHead(koma, koma.words[word].text, HeadKind::Whole, -1))
        return false;
    // The engine can add heads while the queue is read, so the end is compared anew in each round.
    while (koma.headRead != koma.headWrite)
        if (!PopHead(koma) || !engine(koma))
            return false;
    return true;
}

void ConcateHangul(KomaInstance& koma, std::size_t w, Connection pass)
{
    WordEntry& word = koma.words[w];
    // Known and guessed chains both add to the stretch that begins here, and tagAll moves its end.
    word.firstAnal = static_cast<int>(koma.anals.size());
    // Once a list is full, what has been found is enough.
    const auto tagAll = [&](const CBoundedList<MorphChain, 100>& chains) {
        for (const MorphChain& chain : chains)
            if (!CChainTagger(koma, chain, pass).Run())
                break;
        word.endAnal = static_cast<int>(koma.anals.size());
    };
    BuildKnown(koma);
    tagAll(koma.known);
    // Nouns are guessed only where the known morphemes gave this word no analysis at all.
    if (pass == Connection::Loose && word.firstAnal == word.endAnal)
    {
        BuildUnknown(koma);
        tagAll(koma.unknown);
    }
}

// --- The eojeol ---

class CWordJoiner
{
public:
    CWordJoiner(KomaInstance& koma, Connection pass) : m_koma(koma), m_pass(pass) {}

    // False when no further analysis has place.
    bool Run() { return m_koma.words.size() >= m_sequence.size() || Run(0, 0); }

private:
    // Adds word w behind k pairs. What can follow depends on the last of them only, so a way
    // that led nowhere once isn't gone again.
    bool Run(std::size_t w, std::size_t k)
    {
        // k belongs to the state as well, because TryWord's limits on length and on analyses
        // depend on it. Word 2 behind three pairs, the last of index 5, gives 0x020305.
        const std::uint32_t state = static_cast<std::uint32_t>(w << 16 | k << 8) | (k > 0 ? m_sequence[k - 1] : 0);
        if (m_deadEnds.contains(state))
            return true;
        const std::size_t before = m_koma.wordAnals.size();
        const bool hasPlace = TryWord(w, k);
        // An unchanged count means that nothing behind this state reached the end of the eojeol.
        if (m_koma.words.size() > kFewWords && m_koma.wordAnals.size() == before)
            m_deadEnds.insert(state);
        return hasPlace;
    }

    bool TryWord(std::size_t w, std::size_t k)
    {
        const Morph previous = k > 0 ? MorphOf(m_sequence[k - 1]) : kEdge;
        if (w == m_koma.words.size())
        {
            // True, although nothing is stored: this is a dead end and not a full list, so the
            // search goes on.
            if (!IsConnectable(m_pass, previous, kEdge))
                return true;
            m_sequence[k] = kSequenceEnd;
            return PushWordAnal(m_koma, m_sequence);
        }
        // In a long eojeol only the first analyses of each further word count.
        const WordEntry& word = m_koma.words[w];
        // With 8 pairs before it, a word whose analyses run from 20 to 29 is tried with 20, 21 and
        // 22 only.
        const int most = k > 10 ? 1 : k > 6 ? 3 : word.endAnal - word.firstAnal;
        for (int i = word.firstAnal; i < std::min(word.endAnal, word.firstAnal + most); ++i)
        {
            const PairSequence& anal = m_koma.anals[static_cast<std::size_t>(i)];
            const std::size_t size = static_cast<std::size_t>(std::find(anal.begin(), anal.end(), kSequenceEnd) - anal.begin());
            // The sum must stay below the size, which leaves a place for the end mark. A shorter
            // analysis may still fit, hence no break.
            if (k + size >= m_sequence.size() || !Fits(w, k, previous, anal[0]))
                continue;
            // Nothing needs undoing after a try: the next one overwrites from k on, and the places
            // before k stay as they were.
            std::copy_n(anal.begin(), size, m_sequence.begin() + static_cast<std::ptrdiff_t>(k));
            if (!Run(w + 1, k + size))
                return false;
        }
        return true;
    }

    Morph MorphOf(std::uint16_t pair) const { return {m_koma.pairs[pair].text, m_koma.pairs[pair].tag}; }

    bool Fits(std::size_t w, std::size_t k, const Morph& previous, std::uint16_t pair) const
    {
        const Morph first = MorphOf(pair);
        const bool isAfterSymbol = k > 0 && m_koma.pairs[m_sequence[k - 1]].isSymbol;
        // The exceptions are asked only when the table refuses. A forbidden pair is refused below
        // even if an exception let it through.
        if (!IsConnectable(m_pass, previous, first) && !IsExcepted(w, previous, first, isAfterSymbol, m_koma.pairs[pair].isSymbol))
            return false;
        const bool isWatched = k > 0 && (IsOneOf(previous.tag, Tags(tag::SF, tag::SL, tag::SR, tag::SY, tag::F)) ||
                                         IsOneOf(first.tag, Tags(tag::SF, tag::SL, tag::SR)));
        return !isWatched || !IsForbidden(previous, first);
    }

    // Numbers and signs stand beside almost anything.
    bool IsExcepted(std::size_t w, const Morph& previous, const Morph& first, bool isAfterSymbol, bool isSymbol) const
    {
        const WordEntry& word = m_koma.words[w];
        if (m_pass == Connection::Loose && (word.isPreTagged || (w > 0 && m_koma.words[w - 1].isPreTagged)))
            return true;
        // Hangul behind a symbol is excepted if the word has a single analysis, or behind SU
        // whatever their number.
        if (!isSymbol)
            return isAfterSymbol && (word.endAnal - word.firstAnal == 1 || previous.tag == tag::SU);
        if (isAfterSymbol || first.tag == tag::SU)
            return true;
        // Converted once, at the first call that gets here, and compared in TG code like the texts
        // of the pairs.
        static const std::string kOrdinal = ks2tg(Ks("제"));
        return first.tag == tag::NN && (IsOneOf(previous.tag, p_ncd | p_jcs | p_jco | p_jcm) ||
                                        (previous.tag == tag::NBU && previous.text != kOrdinal));
    }

    KomaInstance& m_koma;
    Connection m_pass;
    PairSequence m_sequence;
    static constexpr std::size_t kFewWords = 3;  // have few ways
    std::unordered_set<std::uint32_t> m_deadEnds;
};

bool AnalyzeSymbol(KomaInstance& koma, std::size_t w)
{
    WordEntry& word = koma.words[w];
    // Both ends are set first, so a symbol that finds no place owns an empty stretch.
    word.firstAnal = word.endAnal = static_cast<int>(koma.anals.size());
    const int pair = PushPair(koma, word.text, word.kind, true);
    if (pair == 0 || !PushAnal(koma, {static_cast<std::uint16_t>(pair - 1), kSequenceEnd}))
        return false;
    ++word.endAnal;
    return true;
}

bool AnalyzeHangul(KomaInstance& koma, std::size_t word, Connection pass)
{
    ResetHangul(koma);
    koma.error = KomaError::None;
    // When the heads or the morphemes fill their list, those found so far still go to the tagger.
    // Other errors give up the eojeol.
    if (!SplitHangulbyPrediction(koma, word) && koma.error != KomaError::HeadsFull && koma.error != KomaError::KnownFull &&
        koma.error != KomaError::UnknownFull)
        return false;
    ConcateHangul(koma, word, pass);
    return true;
}

}

bool AnalyzeWords(KomaInstance& koma, Connection pass)
{
    // Sequences hold indexes into these lists, so all three are emptied together and earlier
    // results end here.
    koma.pairs.Clear();
    koma.anals.Clear();
    koma.wordAnals.Clear();
    for (std::size_t w = 0; w < koma.words.size(); ++w)
        if (!(koma.words[w].kind == tag::NounGuess ? AnalyzeHangul(koma, w, pass) : AnalyzeSymbol(koma, w)))
            return false;
    // The answer isn't needed: if wordAnals is full, the analyses already in it stand.
    CWordJoiner(koma, pass).Run();
    return true;
}

bool AnalyzeHangulSymbol(KomaInstance& koma, std::string_view text, Connection pass)
{
    ResetSymbol(koma);
    return SplitHangulSymbol(koma, text) && AnalyzeWords(koma, pass);
}

}
