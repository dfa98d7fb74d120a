#include "korean/phrasing/phrase_breaks.h"

#include "korean/phrasing/boundary.h"
#include "korean/phrasing/pause_rules.h"
#include "korean/synth/prosody/phones.h"

#include <algorithm>
#include <utility>

namespace qlv::korean {

namespace {

EojeolNode* At(Elist& list, int i)
{
    return i >= 0 && i < static_cast<int>(list.size()) ? &list[static_cast<std::size_t>(i)] : nullptr;
}

// Steps up to the root; damaged heads may lead in circles.
int DepthOf(const Elist& list, const EojeolNode& e)
{
    int depth = 0;
    for (const EojeolNode* head = e.head; head && depth < static_cast<int>(list.size()); head = head->head)
        ++depth;
    return depth;
}

void CountSyllables(Elist& list)
{
    for (EojeolNode& e : list)
    {
        e.syllables = 0;
        for (ElistMorph& m : e.morphs)
        {
            const auto vowels = std::ranges::count_if(PhonesOf(m), [](char phone) { return IsPhoneOf(phone, kVowelPhones); });
            m.syllables = static_cast<std::int16_t>(vowels);
            e.syllables = static_cast<std::int16_t>(e.syllables + m.syllables);
        }
    }
}

// A new voice, or another speed, volume or pitch, begins a phrase.
void HasBreakingFeature(int& level, const EojeolNode& next)
{
    const bool isNew = std::ranges::any_of(next.controlTags, [](const CtrlTagNode& tag) {
        return tag.id == ctrl::Voice || tag.id == ctrl::Speed || tag.id == ctrl::Volume || tag.id == ctrl::Pitch;
    });
    if (isNew && level == kNoBreak)
        level = kAccentual;
}

// The voice's own rules for the word behind the break, or for what it begins with. Answers
// whether the break must stay as it is.
bool ApplyPauseRules(Boundary& b)
{
    if (!HasPauseRules())
        return false;
    PauseRule applied = PauseRule::None;
    if (const auto entry = FindCDPEntry(b.next.text))
        applied = MatchCDPRule(b.e, *entry, PauseContext::Word);
    if (const auto entry = FindCDPEntry(FirstOf(b.next).text); entry && applied == PauseRule::None)
        applied = MatchCDPRule(b.e, *entry, PauseContext::Morpheme);
    if (applied == PauseRule::None)
        applied = MatchCDPRule(b.e, 0, PauseContext::Word);  // those for any word come first
    return applied == PauseRule::Settled;
}

// One word after the other, with what is counted on the way.
std::vector<bool> DecideBreaks(Elist& list, char sentenceClass)
{
    constexpr int kFarClimb = 2, kFarHead = 21;

    std::vector<bool> isSettled(list.size());
    int sincePause = 0, lastPhrase = 0, lastPause = -1, climbBefore = 0;
    for (int i = 0; i + 1 < static_cast<int>(list.size()); ++i)
    {
        Boundary b(list, i, sentenceClass);
        if (b.next.text == "여부는"_ks)
            continue;
        b.climb = DepthOf(list, b.next) - DepthOf(list, b.e);
        b.e.depthStep = static_cast<std::int16_t>(b.climb + 1);
        b.sincePause = sincePause += b.e.syllables;
        b.climbBefore = climbBefore;
        b.lastPhrase = lastPhrase;
        b.lastPause = lastPause;

        if (b.climb > kFarClimb || (b.climb == kFarClimb && b.toHead >= kFarHead))
            DecideFarBreak(b);
        else
            DecideNearBreak(b);
        AdjustBreak(b);
        AssignWordListBreaks(b);
        isSettled[static_cast<std::size_t>(i)] = ApplyPauseRules(b);
        HasBreakingFeature(b.Level(), b.next);
        MarkPhoneticBreak(b.e, b.next);
        MergeBreaks(b);
        if (b.e.mode == 'W' && IsListed(LastOf(b.e).text, ".,@,/"))
            b.Level() = PhonesOf(LastOf(b.e)) == "daT" ? kNoBreak : kIntonation;  // 닷컴 is one word

        if (b.Level() == kIntonation)
        {
            lastPhrase = std::exchange(sincePause, 0);
            lastPause = i;
        }
        climbBefore = b.climb;
    }
    list.back().breakLevel = kIntonation;
    return isSettled;
}

// Where words with a measured prosody begin and end.
void BreakAtPatterns(Elist& list)
{
    for (std::size_t i = 0; i + 1 < list.size(); ++i)
        if (list[i].breakLevel <= kNoBreak && (list[i].patternMark > 0) != (list[i + 1].patternMark > 0))
            list[i].breakLevel = kAccentual;
}

// Nouns side by side name one thing, however far the sentence climbs between them: 민간 항공. Headlines
// leave out particles, and some nouns close what stands before them: 조사 결과.
void JoinCompounds(Elist& list, char sentenceClass)
{
    const std::string_view kClosing = ",경우,반면,한편,가운데,나머지,결과,사이,뒤,순간,때,직전,직후,이후,"_ks;
    for (std::size_t i = 0; i + 1 < list.size() && sentenceClass != 'T'; ++i)
    {
        EojeolNode& e = list[i];
        if (e.breakLevel == kIntonation && IsOneOf(LastOf(e).pos, pos::NCA, pos::NCN, pos::NCS) && IsPlainNoun(list[i + 1].leftPos) &&
            !IsItemOf(LastOf(e).text, kClosing))
            e.breakLevel = kAccentual;
    }
}

// Words that the parser bound to the next one have no break; what a tag asked for behind them
// goes on to that one.
void SettleBoundWords(Elist& list)
{
    for (std::size_t i = 0; i < list.size(); ++i)
    {
        EojeolNode& e = list[i];
        if (e.breakLevel < kNoBreak || e.parserStatus < 0)
            e.breakLevel = kNoBreak;
        if (e.parserStatus == -1 && e.breakCode >= BreakCode::Accentual && e.breakCode <= BreakCode::Forbidden && i + 1 < list.size())
            list[i + 1].breakCode = std::exchange(e.breakCode, BreakCode::None);
        e.parserStatus = e.head ? e.head->index - e.index : 0;
    }
}

}

Boundary::Boundary(Elist& elist, int index, char sentence)
    : list(elist), i(index), sentenceClass(sentence), e(*At(elist, index)), prev(At(elist, index - 1)), prev2(At(elist, index - 2)),
      prev3(At(elist, index - 3)), next(*At(elist, index + 1)), next2(At(elist, index + 2)), toHead(SyllablesToHead(elist, index))
{
}

int SyllablesToHead(const Elist& list, int i)
{
    int syllables = 0;
    if (const EojeolNode* const head = list[static_cast<std::size_t>(i)].head)
        for (int k = i + 1; k <= head->index && k < static_cast<int>(list.size()); ++k)
            syllables += list[static_cast<std::size_t>(k)].syllables;
    return syllables;
}

void ProsodicSymbol(Elist& elist, char sentenceClass)
{
    if (elist.empty())
        return;
    CountSyllables(elist);
    const std::vector<bool> isSettled = DecideBreaks(elist, sentenceClass);
    BreakAtPatterns(elist);
    BalanceBreaks(elist, isSettled);
    JoinCompounds(elist, sentenceClass);
    SettleBoundWords(elist);
    SetBreakIndex(elist);
}

void DeleteAP(Elist& elist)
{
    for (std::size_t i = 0; i + 1 < elist.size(); ++i)
    {
        EojeolNode& e = elist[i];
        if (IsParticlePos(e.rightPos) && e.rightPos != pos::JCM && e.head == &elist[i + 1] && e.breakLevel == kAccentual)
            e.breakLevel = kNoBreak;
        MarkPhoneticBreak(e, elist[i + 1]);
    }
}

void EnglishPhrase(Elist& elist)
{
    for (EojeolNode& node : elist)
    {
        const ElistMorph* const last = node.lastMorph();
        if (&node == &elist.back())
            node.breakLevel = kIntonation;
        else if (!last || (node.mode == 'E' && last->text == "."))
            continue;
        else
            node.breakLevel = IsListed(last->text, ":,;,.,/,),],@,//") || last->text == "," ? kIntonation : kAccentual;
    }
}

void CheckNumUE(Elist& elist)
{
    constexpr std::size_t kMostPhones = 180;
    constexpr int kMostEojeols = 12;
    std::size_t phones = 0;
    int eojeols = 0;
    EojeolNode* lastBreak = nullptr;
    for (EojeolNode& node : elist)
    {
        for (const ElistMorph& morph : node.morphs)
            phones += morph.phones ? morph.phones->size() : 0;
        ++eojeols;
        if (node.breakLevel == kAccentual)
            lastBreak = &node;
        if (node.breakLevel != kIntonation && &node != &elist.back())
            continue;
        if (lastBreak && (phones > kMostPhones || eojeols > kMostEojeols))
            lastBreak->breakLevel = kIntonation;
        node.breakLevel = kIntonation;
        phones = 0;
        eojeols = 0;
        lastBreak = nullptr;
    }
}

bool IsComplexNoun(const ElistMorph& a, const ElistMorph& b, const ElistMorph* c)
{
    const std::size_t la = a.text.size() / 2, lb = b.text.size() / 2, lc = c ? c->text.size() / 2 : 0;
    if (a.pos == pos::NCD && b.pos == pos::NCD && a.text.size() > 2 && b.text.size() > 2)
        return true;
    if (a.pos == pos::SP && IsNominalPos(b.pos) && c && IsNominalPos(c->pos))
        return true;
    if (b.text.starts_with("휴게"_ks) || b.text.starts_with("휴계"_ks))
        return true;
    if (!c || IsParticlePos(c->pos))
    {
        if (!IsPlainNoun(a.pos))
            return false;
        if (IsPlainNoun(b.pos) && ((lb > 3 && la > 2) || (lb == 3 && la > 3) || (lb > 4 && la == 2) || (lb == 2 && la > 4) ||
                                   (lb > 2 && la == 2) || (lb > 1 && la == 3)))
            return true;
        if (!c)
            return false;
    }
    return (IsPlainNoun(c->pos) || c->pos == pos::XSN) && IsPlainNoun(a.pos) && IsPlainNoun(b.pos) && la > 1 && lb != 1 &&
           lc != 1 && lb + lc > 3 && !(OccursIn("대"_ks, a.text) && b.text == "학교"_ks);
}

}
