// Koma, the morphological analyser: what it keeps while it cuts one eojeol (what stands
// between two blanks) into morphemes. All its steps talk to each other through these lists.
//
//   words          the eojeol cut into Hangul runs, numbers, foreign words and signs
//   heads          parts of a Hangul run that are still to be analysed, from its end on
//   morphs         morphemes found, each linked to the one on its right
//   known, unknown chains of them that cover the run: found ones and guessed ones
//   pairs          morphemes with one tag each
//   anals          sequences of pairs that explain one word
//   wordAnals      and those that explain the eojeol
//
// Texts in here are TG text.
#pragma once

#include "korean/text/codes/letters.h"
#include "korean/text/ktagger/short_text.h"
#include "korean/text/ktagger/tags.h"

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

namespace qlv::korean {

struct KomaInput;

// Takes reports of what went wrong. They lead nowhere; callers go on.
inline void MSG_ERROR(std::string_view) {}

// What is said of a full or an empty list.
enum class KomaError : std::int16_t
{
    None = 0,
    HeadsFull = 12, HeadsEmpty, MorphsFull, KnownFull, UnknownFull, PairsFull, AnalsFull, WordAnalsFull
};

// A list that refuses what goes beyond its limit.
template<class T, std::size_t N>
class CBoundedList
{
public:
    bool Push(const T& item)
    {
        if (m_count == N)
            return false;
        m_items[m_count++] = item;
        return true;
    }
    void Clear() { m_count = 0; }
    std::size_t size() const { return m_count; }
    T& operator[](std::size_t i) { return m_items[i]; }
    const T& operator[](std::size_t i) const { return m_items[i]; }
    T* begin() { return m_items.data(); }
    T* end() { return m_items.data() + m_count; }
    const T* begin() const { return m_items.data(); }
    const T* end() const { return m_items.data() + m_count; }

private:
    std::size_t m_count = 0;
    std::array<T, N> m_items;
};

struct WordEntry
{
    CShortText text;
    std::uint8_t kind = 0;     // a tag; NounGuess for a Hangul run
    bool isPreTagged = false;
    int firstAnal = 0;         // its analyses: from here
    int endAnal = 0;           // to before here
};

// What was split off on the right of a head.
enum class HeadKind : std::uint16_t
{
    Whole = 0,     // nothing
    Particle = 1,
    Copula = 2,
    Ending = 3,
    AdverbSuffix = 4,
    NounSuffix = 5,
    VerbSuffix = 6,
    UnitNoun = 7,
    Predicate = 8,
};

struct HeadEntry
{
    CShortText text;
    HeadKind kind = HeadKind::Whole;
    PosSet pos = 0;            // what its last morpheme may be
    Features flags = 0;        // and must have
    std::int16_t link = -1;    // the morpheme on its right
};

struct MorphEntry
{
    CShortText text;
    PosSet pos = 0;
    Features flags = 0;
    std::int16_t link = -1;    // the morpheme on its right
};

constexpr std::uint16_t kSequenceEnd = 0xFFFF;

// Indexes, ended by kSequenceEnd: of morphs from left to right, or of pairs.
using MorphChain = std::array<std::uint16_t, 30>;
using PairSequence = std::array<std::uint16_t, 51>;

struct PairEntry
{
    CShortText text;
    std::uint8_t tag = 0;
    bool isSymbol = false;     // no Hangul, or tagged beforehand
};

struct KomaInstance
{
    // A word from the text has been found that may be a noun which no dictionary knows.
    bool bNounGuess = false;
    // The whole head may be an ending before which 하 is left out.
    bool bShoEnding = false;

    KomaError error = KomaError::None;
    bool isInputKs = true;
    // Told when one eojeol takes in the next one, which is erased then. May be null.
    void (*merge)(KomaInput& kept, KomaInput& absorbed) = nullptr;

    std::vector<WordEntry> words;
    std::array<HeadEntry, 100> heads;  // a ring
    std::size_t headWrite = 0, headRead = 0;
    CBoundedList<MorphEntry, 500> morphs;
    CBoundedList<MorphChain, 100> known, unknown;
    CBoundedList<PairEntry, 200> pairs;
    CBoundedList<PairSequence, 300> anals;
    CBoundedList<PairSequence, 64> wordAnals;

    // The head under analysis, cut in two at nPos.
    CShortText szHead;
    std::size_t nPos = 0, nRest = 0;
    HeadKind nHeadKind = HeadKind::Whole;
    std::int16_t nHeadLink = -1;
    PosSet posHead = 0;
    Features flagHead = 0;

    CShortText szFront;                // what stands before the cut
    PosSet posNewHead = 0;             // given to the next head pushed
    Features flagNewHead = 0;
    CShortText szRear;                 // what stands behind it, perhaps rewritten by a rule
    PosSet posRear = 0;                // what the dictionary says of it
    Features flagRear = 0;
    CShortText szWork;
    PosSet posMorph = 0;               // given to the next morpheme pushed
    Features flagMorph = 0;
    std::size_t nWordIdx = 0;
    JamoTriple jPrev2, jPrev, jCur, jNext;  // the syllables around the cut; jCur is behind it
};

std::unique_ptr<KomaInstance> Koma_Create();

void ResetSymbol(KomaInstance& koma);  // for the next eojeol
void ResetHangul(KomaInstance& koma);  // for the next Hangul run

// A text longer than a record holds becomes several words.
void PushWord(KomaInstance& koma, std::string_view text, int kind, bool isPreTagged);

// False and an error when the list is full. Heads and morphemes also take posNewHead and
// flagNewHead, posMorph and flagMorph with them.
bool PushHead(KomaInstance& koma, std::string_view text, HeadKind kind, int link);
bool PopHead(KomaInstance& koma);
bool PushMorph(KomaInstance& koma, std::string_view text, int link);
bool PushKnown(KomaInstance& koma, int morph);
bool PushUnknown(KomaInstance& koma, int morph);

// Follow the links of every chain to its end.
void BuildKnown(KomaInstance& koma);
void BuildUnknown(KomaInstance& koma);

// The pair's index, counted from 1; 0 when there is none, or no place for it.
int SearchPair(const KomaInstance& koma, std::string_view text, int tag, bool isSymbol);
int PushPair(KomaInstance& koma, std::string_view text, int tag, bool isSymbol);

bool PushAnal(KomaInstance& koma, const PairSequence& sequence);
bool PushWordAnal(KomaInstance& koma, const PairSequence& sequence);

}
