/*
 * Fills and empties the lists through which the steps of the analysis hand each other their work.
 * Heads pass through a ring and leave it in the order they came; a popped one becomes the head
 * under analysis. Morphemes are named by index, so a chain starts as one index and BuildKnown or
 * BuildUnknown spells out the rest from the links. A refused push leaves its reason in koma.error,
 * which nothing here sets back.
 */
#include "korean/text/ktagger/koma.h"

namespace qlv::korean {

namespace {

bool Fail(KomaInstance& koma, KomaError error)
{
    koma.error = error;
    return false;
}

// Needs just the first index of each chain. With morph 4 linked to 2 and 2 linked to -1, {4}
// becomes {4, 2, kSequenceEnd}.
void BuildChains(const KomaInstance& koma, CBoundedList<MorphChain, 100>& chains)
{
    for (MorphChain& chain : chains)
    {
        std::size_t k = 0;
        // Keeps room for one more index and the end mark: a chain of 30 places names at most 29
        // morphemes, and what is linked behind them is dropped.
        while (k + 2 < chain.size() && koma.morphs[chain[k]].link >= 0)
        {
            chain[k + 1] = static_cast<std::uint16_t>(koma.morphs[chain[k]].link);
            ++k;
        }
        chain[k + 1] = kSequenceEnd;
    }
}

}

std::unique_ptr<KomaInstance> Koma_Create()
{
    return std::make_unique_for_overwrite<KomaInstance>();  // its lists have their own counts
}

// anals and wordAnals hold indexes into pairs, so they must go when pairs goes.
void ResetSymbol(KomaInstance& koma)
{
    koma.words.clear();
    koma.pairs.Clear();
    koma.anals.Clear();
    koma.wordAnals.Clear();
}

// known and unknown index morphs and go with it; pairs and anals stay for the eojeol's other runs.
void ResetHangul(KomaInstance& koma)
{
    koma.headWrite = koma.headRead = 0;
    koma.morphs.Clear();
    koma.known.Clear();
    koma.unknown.Clear();
}

void PushWord(KomaInstance& koma, std::string_view text, int kind, bool isPreTagged)
{
    // An empty text still makes one empty word.
    do
    {
        std::size_t size = 0;
        while (size < text.size())
        {
            // A byte from 0x80 on begins a character of two bytes, which must not be split between
            // words. With a limit of 5, three of them would go as 4 bytes and 2.
            const std::size_t character = static_cast<std::uint8_t>(text[size]) < 0x80 ? 1 : 2;
            if (size + character > CShortText::kLimit)
                break;
            size += character;
        }
        WordEntry& word = koma.words.emplace_back();
        (void)word.text.Assign(text.substr(0, size));  // fits by the loop above
        word.kind = static_cast<std::uint8_t>(kind);
        word.isPreTagged = isPreTagged;
        // A lone lead byte at the end counts as two, so size can be one more than what is left.
        text.remove_prefix(std::min(size, text.size()));
    } while (!text.empty());
}

bool PushHead(KomaInstance& koma, std::string_view text, HeadKind kind, int link)
{
    // One slot stays free so that equal indexes can mean empty: 100 slots hold 99 heads. A text
    // that does not fit is also reported as HeadsFull, and headWrite stays where it was.
    const std::size_t next = (koma.headWrite + 1) % koma.heads.size();
    HeadEntry& head = koma.heads[koma.headWrite];
    if (next == koma.headRead || !head.text.Assign(text))
        return Fail(koma, KomaError::HeadsFull);
    head.kind = kind;
    head.pos = koma.posNewHead;
    head.flags = koma.flagNewHead;
    head.link = static_cast<std::int16_t>(link);
    koma.headWrite = next;
    return true;
}

bool PopHead(KomaInstance& koma)
{
    if (koma.headRead == koma.headWrite)
        return Fail(koma, KomaError::HeadsEmpty);
    const HeadEntry& head = koma.heads[koma.headRead];
    koma.szHead = head.text;
    koma.nHeadKind = head.kind;
    koma.nHeadLink = head.link;
    koma.posHead = head.pos;
    koma.flagHead = head.flags;
    koma.headRead = (koma.headRead + 1) % koma.heads.size();
    return true;
}

bool PushMorph(KomaInstance& koma, std::string_view text, int link)
{
    MorphEntry morph;
    morph.pos = koma.posMorph;
    morph.flags = koma.flagMorph;
    morph.link = static_cast<std::int16_t>(link);
    return (morph.text.Assign(text) && koma.morphs.Push(morph)) || Fail(koma, KomaError::MorphsFull);
}

// The first index is set and the others are zero: there is no end mark until BuildKnown has run.
bool PushKnown(KomaInstance& koma, int morph)
{
    return koma.known.Push({static_cast<std::uint16_t>(morph)}) || Fail(koma, KomaError::KnownFull);
}

bool PushUnknown(KomaInstance& koma, int morph)
{
    return koma.unknown.Push({static_cast<std::uint16_t>(morph)}) || Fail(koma, KomaError::UnknownFull);
}

void BuildKnown(KomaInstance& koma) { BuildChains(koma, koma.known); }
void BuildUnknown(KomaInstance& koma) { BuildChains(koma, koma.unknown); }

int SearchPair(const KomaInstance& koma, std::string_view text, int tag, bool isSymbol)
{
    for (std::size_t i = 0; i < koma.pairs.size(); ++i)
    {
        const PairEntry& pair = koma.pairs[i];
        if (pair.tag == tag && pair.isSymbol == isSymbol && pair.text == text)
            return static_cast<int>(i) + 1;
    }
    return 0;
}

int PushPair(KomaInstance& koma, std::string_view text, int tag, bool isSymbol)
{
    // Equal pairs share one index, so a repeated morpheme takes no further place.
    if (const int found = SearchPair(koma, text, tag, isSymbol))
        return found;
    PairEntry pair;
    pair.tag = static_cast<std::uint8_t>(tag);
    pair.isSymbol = isSymbol;
    if (!pair.text.Assign(text) || !koma.pairs.Push(pair))
        return Fail(koma, KomaError::PairsFull);
    return static_cast<int>(koma.pairs.size());
}

bool PushAnal(KomaInstance& koma, const PairSequence& sequence)
{
    return koma.anals.Push(sequence) || Fail(koma, KomaError::AnalsFull);
}

bool PushWordAnal(KomaInstance& koma, const PairSequence& sequence)
{
    return koma.wordAnals.Push(sequence) || Fail(koma, KomaError::WordAnalsFull);
}

}
