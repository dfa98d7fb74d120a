// Parts phrases that the words' own rules left too long.
#include "korean/phrasing/boundary.h"

namespace qlv::korean {

namespace {

// One word of a phrase, and the syllables around its border.
struct Place
{
    const EojeolNode& e;
    const EojeolNode* prev;
    const EojeolNode& next;
    const EojeolNode* next2;
    // Counts the word's own syllables too, while `behind` starts at the next word, so Whole()
    // counts nothing twice.
    int before;   // in the phrase up to here
    int behind;   // from here to the phrase's end
    int toHead;

    int Whole() const { return before + behind; }
    std::string_view End() const { return LastOf(e).text; }
    bool IsHeadNext() const { return e.head == &next; }
    // The copula is a separate word here: the head then lies two words on, with just `next` in
    // between.
    bool IsCopulaHead() const { return next2 && e.head == next2 && next2->leftPos == pos::JP; }
};

enum class Verdict { Keep, Part, PartIfAny };  // the last only where there is a break already

Verdict Judge(bool parts, Verdict verdict = Verdict::Part) { return parts ? verdict : Verdict::Keep; }

// A noun right before its head is parted only when both sides are long. With 12 before and 13
// behind the whole is 25 and it keeps; 13 and 13 make 26, and it parts if the next word has 8
// syllables.
Verdict JudgeNoun(const Place& p)
{
    if (p.IsHeadNext() || p.IsCopulaHead())
        return Judge(p.before >= 11 && p.behind >= 13 && p.next.syllables >= 8 && p.Whole() >= 26);
    // Raises a break that is already there. Both sides at their minimum of 8 make only 16, so one
    // of them must be clearly longer to reach 21.
    if (p.before >= 8 && p.toHead >= 8 && p.e.breakLevel != kNoBreak && p.Whole() >= 21 && p.behind >= 8)
        return Verdict::Part;
    return Judge(OccursIn(p.End(), "후때뒤대로"_ks) && ((p.behind >= 19 && p.before >= 6 && p.toHead >= 16) ||
                                                    (p.behind >= 15 && p.before >= 14 && p.toHead >= 6)), Verdict::PartIfAny);
}

// Behind clauses and nouns of time.
Verdict JudgeClause(const Place& p)
{
    const std::string_view end = p.End();
    const int before = p.prev ? p.prev->rightPos : 0;
    switch (p.e.rightPos)
    {
    case pos::ECS:
        if (OccursIn(end, "고,며,라고,ㄴ다고,는다고,고자,도록,ㄹ까,게,고도,길,므로"_ks) || OccursIn("’"_ks, p.next.text) ||
            LastOf(p.next).text == "ㄴ다는"_ks || IsItemOf(p.e.text, ",잇따라,"_ks) || FirstOf(p.next).text == "여부"_ks)
            return Verdict::Keep;
        // The last condition binds all three length tests: 13 before and 13 behind are not enough
        // if the head is under 4 syllables away, unless parserStatus is 5. `text.size()` counts
        // bytes, not syllables.
        return Judge(((p.before >= 9 && p.e.text.size() >= 15 && p.Whole() >= 21) || (p.behind >= 9 && p.before >= 16) ||
                      (p.behind >= 13 && p.before >= 13)) && (p.toHead >= 4 || p.e.parserStatus == 5), Verdict::PartIfAny);
    case pos::NBN:
        // Behind ECS or ETM this word needs less length than JudgeNoun asks for, and no earlier
        // break. When it misses these limits it still goes on to JudgeNoun.
        if (FirstOf(p.e).text == "만큼"_ks && IsOneOf(before, pos::ECS, pos::ETM) && p.before >= 8 && p.behind >= 9)
            return Verdict::Part;
        return OccursIn(end, "외,중,대로"_ks) ? Verdict::Keep : JudgeNoun(p);
    case pos::NCD:
        // The condition covers both alternatives: either the tag before or the word's own ending
        // admits it to JudgeNoun.
        return IsOneOf(before, pos::NCA, pos::ETM) || OccursIn(end, "이후,시절,모두,대신"_ks) ? JudgeNoun(p) : Verdict::Keep;
    case pos::NCN:
        return OccursIn(end, "결과,나머지,뒤,때,직전"_ks) ? JudgeNoun(p) : Verdict::Keep;
    default:
        return Verdict::Keep;
    }
}

bool IsGenitive(const EojeolNode& e) { return e.rightPos == pos::JCM && !IsListed(LastOf(e).text, "과의,와의"_ks); }

// The nearer the head, the more length is asked for. The first two cases return at once, so the
// looser limits below never apply to a word whose head is next or behind a copula.
bool IsAtLongParticle(const Place& p)
{
    const int r = p.before, t = p.behind, s = p.toHead;
    if (p.IsHeadNext())
        return t >= 11 && r >= 17 && s >= 11;
    if (p.IsCopulaHead())
        return s >= 7 && r >= 16 && t >= 16;
    // Each line trades one length against another. With 10 before, 11 to the head and 16 behind,
    // the sum is 26 and the first line parts; with 15 behind, only the line for "때문에" still does.
    return (((s >= 11 && r >= 10) || (s >= 14 && r >= 6) || (s >= 12 && r >= 8)) && r + t >= 26 && t >= 6) ||
           (t >= 24 && r >= 5 && s >= 21) || (r >= 21 && t >= 10 && s >= 7) ||
           (((t >= 11 && r >= 16) || (t >= 16 && r >= 11)) && s >= 5) ||
           (p.e.text == "때문에"_ks && r >= 9 && s >= 6 && t >= 9 && r + t >= 23) ||
           (OccursIn(p.End(), "은,는"_ks) && ((t >= 13 && r >= 13) || (t >= 8 && r >= 21))) ||
           (p.e.rightPos == pos::JCS && s >= 7 && r >= 9 && t >= 17);
}

// "..와": what it joins may be long.
bool IsAtLongPair(const Place& p)
{
    const int r = p.before, t = p.behind;
    const bool isNounBehind = p.next2 && IsNominalPos(p.next2->leftPos) && p.next2->leftPos != pos::NBN;
    // A long next word is reason enough, wherever the head is. The other two alternatives look at
    // what follows it or at the head's own ending.
    return (r >= 9 && p.next.syllables >= 8) ||
           ((IsNominalPos(p.next.rightPos) || IsGenitive(p.next)) && isNounBehind && p.e.syllables >= 5 && r >= 10 &&
            p.toHead >= 6 && r + t >= 20) ||
           (r >= 17 && t >= 11 && p.e.head && !IsParticlePos(p.e.head->rightPos));
}

// "..한 큰 나무": behind what describes a noun.
Verdict JudgeModifier(const Place& p)
{
    const int r = p.before, t = p.behind, s = p.toHead;
    const bool hasBreak = p.e.breakLevel != kNoBreak;
    // A head with the same text as the next word is treated like the next word itself, even if it
    // is another node.
    if (p.IsHeadNext() || (p.e.head && p.e.head->text == p.next.text))
    {
        const bool isLong = p.next2 && ((t >= 11 && s >= 8 && r >= 12) || (r >= 8 && s >= 15) || (t >= 13 && s >= 5 && r >= 15) ||
                                        (r >= 19 && t >= 16) || (r >= 16 && s + p.next2->syllables >= 8 && t >= 13) ||
                                        (r >= 11 && t >= 18) || (r >= 18 && t >= 11));
        // `isLong` already implies that next2 exists, so it must stay first: the later conditions
        // dereference next2.
        if (isLong && hasBreak && !OccursIn(LastOf(*p.next2).text, "은,는"_ks) && !OccursIn(p.e.text, "같은,다른"_ks) &&
            !(p.prev && p.prev->rightPos == pos::ETM))
        {
            const int behind = p.next2->leftPos;
            const bool isNounBehind = (IsNominalPos(behind) && behind != pos::NBN) || behind == pos::MDJW;
            if ((IsNominalPos(p.next.rightPos) && isNounBehind && LastOf(p.next).text != "중"_ks) ||
                (IsGenitive(p.next) && p.next.syllables >= 4 && behind != pos::NBN))
                return Verdict::Part;
        }
    }
    else if (!p.IsCopulaHead() && hasBreak &&
             ((((r >= 12 && s >= 8) || (r >= 8 && s >= 10)) && r + t >= 23 && t >= 10) || (r >= 13 && s >= 7 && t >= 17)))
        return Verdict::Part;
    // Also reached when the branches above found no reason, and it needs no existing break. With
    // 12 before, 11 behind and 8 to a farther head, only a word that has a break is parted, above;
    // with 15, 13 and 7 it is parted here regardless.
    return Judge((r >= 12 && p.next.syllables >= 12) || (s >= 7 && t >= 13 && r >= 15));
}

// Behind particles, and what describes a noun.
Verdict JudgeParticle(const Place& p)
{
    const int r = p.before, t = p.behind, s = p.toHead;
    switch (p.e.rightPos)
    {
    case pos::JCM:
    case pos::JCO:
    case pos::JCQ:
        // The first test holds for all three tags, the second leaves out JCQ and words close to
        // their head.
        return Judge((t >= 11 && r >= 17 && s >= 11) ||
                     (!p.IsHeadNext() && p.e.rightPos != pos::JCQ && !p.IsCopulaHead() && s >= 7 && r >= 13 && t >= 18));
    case pos::JCJ:
        return Judge(IsAtLongParticle(p) || IsAtLongPair(p));
    case pos::JCD:
    case pos::JCS:
    case pos::JCT:
    case pos::JPB:
    case pos::JX:
        return Judge(IsAtLongParticle(p));
    case pos::ETM:
        return JudgeModifier(p);
    default:
        return Verdict::Keep;
    }
}

// Counts from word `i` through the first word with an intonation break, that word included, or to
// the end of the list. Words of 3, 4 and 5 syllables with the pause behind the second give 7 from
// index 0.
int SyllablesToPause(const Elist& list, std::size_t i)
{
    int syllables = 0;
    while (i < list.size())
    {
        syllables += list[i].syllables;
        if (list[i++].breakLevel == kIntonation)
            break;
    }
    return syllables;
}

void Balance(Elist& list, const std::vector<bool>& isSettled, Verdict (*judge)(const Place&), bool joinsLists)
{
    int before = 0;
    // Written as `i + 1 < size` so that an empty list doesn't wrap around; the last word has no
    // border to judge.
    for (std::size_t i = 0; i + 1 < list.size(); ++i)
    {
        EojeolNode& e = list[i];
        const int behind = SyllablesToPause(list, i + 1);
        if (e.breakLevel == kIntonation)
        {
            // "등" closes a list: between short phrases it needs no pause.
            const bool isShortList = joinsLists && e.rightPos == pos::NBN && e.text == "등"_ks && behind <= 9 && before <= 8;
            if (isShortList)
                e.breakLevel = kAccentual;
            // When the pause is lowered, the phrase goes on and gains the one syllable of "등": 6
            // before becomes 7. Otherwise the pause stands and counting starts anew.
            before = isShortList ? before + 1 : 0;
            continue;
        }
        before += e.syllables;
        // `before` has the word added by now, as the judges' limits expect. The Place refers into
        // the list and lives only for this call.
        const Verdict verdict = judge({e, i > 0 ? &list[i - 1] : nullptr, list[i + 1], i + 2 < list.size() ? &list[i + 2] : nullptr,
                                       before, behind, SyllablesToHead(list, static_cast<int>(i))});
        // A settled word keeps its level but its syllables stay in `before`, so the next words see
        // the full length. `isSettled` needs an entry for every word but the last.
        if (verdict == Verdict::Keep || isSettled[i] || (verdict == Verdict::PartIfAny && e.breakLevel == kNoBreak))
            continue;
        e.breakLevel = kIntonation;
        // The new break shortens what follows, so later words are judged against the phrase that
        // begins here and a long stretch isn't cut at every candidate.
        before = 0;
    }
}

}

void BalanceBreaks(Elist& list, const std::vector<bool>& isSettled)
{
    // Clauses go first: their new pauses shorten the phrases, and particles are then parted only
    // in what is still long. The two judges act on different tags, so neither pass judges a word
    // of the other.
    Balance(list, isSettled, JudgeClause, /*joinsLists=*/true);
    Balance(list, isSettled, JudgeParticle, /*joinsLists=*/false);
}

}
