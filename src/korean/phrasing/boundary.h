// The border behind one word, while it is decided how strongly the two sides are parted. The
// rules weigh how the sentence hangs together and how many syllables lie on both sides.
#pragma once

#include "korean/phrasing/words.h"

#include <vector>

namespace qlv::korean {

struct Boundary
{
    Elist& list;
    const int i;              // the word
    const char sentenceClass;

    EojeolNode& e;
    EojeolNode* const prev;   // neighbours; null beyond the sentence's ends
    EojeolNode* const prev2;
    EojeolNode* const prev3;
    EojeolNode& next;         // there is no border behind the last word
    EojeolNode* const next2;

    int climb = 0;            // steps from here to the top of the sentence, less those of the next word
    int toHead = 0;           // syllables behind the word up to its head
    int sincePause = 0;       // syllables since the last intonation phrase, with the word's

    // What the word before left behind.
    int climbBefore = 0;
    int lastPhrase = 0;       // syllables up to the last intonation phrase's end,
    int lastPause = -1;       // and the word there

    Boundary(Elist& elist, int index, char sentence);

    int& Level() const { return e.breakLevel; }
    bool LastTextIs(std::string_view text) const { return LastOf(e).text == text; }
    bool LastTextIn(std::string_view texts) const { return IsItemOf(LastOf(e).text, texts); }

    bool IsHeadNext() const { return e.head == &next; }
    // Also with the copula in between.
    bool IsHeadNear() const { return IsHeadNext() || (next2 && e.head == next2 && next2->leftPos == pos::JP); }
};

// Syllables behind word `i` up to its head.
int SyllablesToHead(const Elist& elist, int word);

// First choice, by how far the next word leads away from this one.
void DecideFarBreak(Boundary& b);
void DecideNearBreak(Boundary& b);

// Then what certain words and signs ask for, and pauses that follow each other too closely.
void AdjustBreak(Boundary& b);
void MergeBreaks(Boundary& b);

// Then the whole sentence: phrases that are still too long are parted. `isSettled` tells for each
// word whether its break must stay.
void BalanceBreaks(Elist& elist, const std::vector<bool>& isSettled);

// Words that listeners of news and route guidance expect breaks at.
void AssignWordListBreaks(Boundary& b);
void MarkPhoneticBreak(EojeolNode& e, const EojeolNode& next);
void SetBreakIndex(Elist& elist);

inline std::string_view TimeNoun()
{
    return ",어제,오늘,내일,이날,말,지난해,올해,지난주,이번주,오전,오후,이번주,다음주,이번달,다음달,"_ks;
}

}
