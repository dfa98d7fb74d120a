// What certain words, signs and foreign text make of the first choice.
#include "korean/phrasing/boundary.h"
#include "korean/synth/prosody/phones.h"

namespace qlv::korean {

namespace {

constexpr int kBeforeQuote = 5;  // parser status of a clause that is quoted

bool IsLoneAdverb(const EojeolNode& e, std::string_view adverbs)
{
    return e.rightPos == pos::MDJS || IsItemOf(e.text, adverbs) || OccursIn("적으로"_ks, e.text);
}

bool IsOneSyllable(const ElistMorph& m) { return m.syllables == 1; }

// A break behind the topic needs none just before it.
bool SettleTopic(Boundary& b)
{
    const EojeolNode& e = b.e;
    if (!b.prev || !IsParticlePos(e.rightPos) || b.Level() != kIntonation ||
        !b.LastTextIn(",은,는,ㄴ,에는,에서는,엔,부터는,"_ks))
        return false;
    const std::string_view adverbs = ",오히려,이에대해,당시,현재,특히,요즘,원래,그제서야,이처럼,"_ks;
    if (!b.prev->firstChild && b.prev->breakLevel == kIntonation && IsLoneAdverb(*b.prev, adverbs))
    {
        if (LastOf(*b.prev).text == ",")
        {
            b.Level() = kAccentual;
            return true;
        }
        b.prev->breakLevel = kAccentual;
        if (b.prev2 && b.prev2->parserStatus == kBeforeQuote)
            b.prev2->breakLevel = kIntonation;
        return true;
    }
    if (b.prev2 && e.firstChild && e.firstChild->syllables <= 6 && LastOf(*b.prev2).pos != pos::SP &&
        FirstOf(*b.prev).pos != pos::SL && b.prev2->breakLevel == kIntonation && IsLoneAdverb(*b.prev2, adverbs))
    {
        b.prev2->breakLevel = kAccentual;
        if (b.prev3 && b.prev3->parserStatus == kBeforeQuote)
            b.prev3->breakLevel = kIntonation;
        return true;
    }
    return false;
}

// "..에서 ..까지"
void SettleRange(Boundary& b)
{
    EojeolNode* const from = b.e.nextSibling;  // the one further left
    if (!from)
        return;
    if ((b.LastTextIn(",까지,까지는,"_ks) || HasEnding(b.e.text, "까지,"_ks)) && OccursIn(LastOf(*from).text, "에서부터"_ks))
    {
        from->breakLevel = kAccentual;
        b.Level() = b.toHead >= 9 ? kIntonation : kAccentual;
        return;
    }
    EojeolNode* const topic = from->nextSibling;
    if (b.LastTextIs("에서"_ks) && !b.IsHeadNext() && from->rightPos == pos::NBU && OccursIn(LastOf(*from).text, "월,일"_ks) &&
        topic && topic->index == 0 && IsTopic(*topic))
    {
        topic->breakLevel = from->breakLevel = kAccentual;
        b.Level() = kIntonation;
    }
}

// What stands before its own head: "이 나무", "새 집".
void JoinToHead(Boundary& b)
{
    const EojeolNode& e = b.e;
    const ElistMorph& following = FirstOf(b.next);
    if ((IsPlainNoun(FirstOf(e).pos) || IsOneOf(FirstOf(e).pos, pos::NPD, pos::NPP, pos::XSN)) &&
        following.pos >= pos::JCC && following.pos <= pos::JX)
        b.Level() = kNoBreak;

    if (IsOneOf(e.rightPos, pos::MMA, pos::MMD))
    {
        const EojeolNode* const behindNext = b.next.head ? b.next2 : nullptr;
        const bool isWhole = IsParticlePos(b.next.rightPos) ||
                             (IsNominalPos(b.next.leftPos) && IsOneOf(LastOf(b.next).pos, pos::SP, pos::SR)) ||
                             b.next.head != behindNext ||
                             (!IsPredicatePos(b.next.leftPos) && behindNext && FirstOf(*behindNext).pos == pos::NN);
        if (e.text != "제"_ks && e.syllables <= 2 && isWhole)
            b.Level() = kNoBreak;
        if (e.rightPos == pos::MMA && OccursIn(e.text, "각약총꼭"_ks))
            b.Level() = kAccentual;
        if (e.text == "몇"_ks)  // 몇 살 sounds like 멷쌀
            b.Level() = kNoBreak;
    }

    if (e.syllables != 1)
        return;
    const ElistMorph* word = &FirstOf(e);
    if (word->pos >= pos::SC && word->pos <= pos::SY)
        word = word->next;
    if (word && word == &LastOf(e) && IsListed(word->text, "이,그,저,내,제"_ks))
        b.Level() = PhonesOf(following).starts_with('h') ? kAccentual : kWeak;
}

// --- Signs and foreign words ---

void SettleComma(Boundary& b)
{
    b.Level() = kIntonation;
    const bool isObject = IsOneOf(b.e.rightPos, pos::JCD, pos::JCO, pos::JCS) || b.e.leftPos == pos::NBU;
    if (isObject && b.prev2 && b.prev2->rightPos == pos::JX && OccursIn(LastOf(*b.prev2).text, "은는ㄴ"_ks))
        b.prev2->breakLevel = kAccentual;
}

void SettleBeforeBracket(Boundary& b)
{
    constexpr std::size_t kLongestTitle = 19;

    if (b.sentenceClass == 'T' && b.list.size() <= kLongestTitle)
        b.Level() = kIntonation;
    else if (b.e.rightPos == pos::JCQ || (b.e.rightPos == pos::NBU && b.IsHeadNext() && b.LastTextIs("일"_ks)))
        b.Level() = kIntonation;
}

void SettleSigns(Boundary& b)
{
    constexpr std::string_view kFrom = "es^";  // how the dash in "3-5" is read: 에서

    const EojeolNode& e = b.e;
    const ElistMorph& last = LastOf(e);
    const ElistMorph& following = FirstOf(b.next);
    const bool opensBracket = following.pos == pos::SL;

    if (e.mode == 'M' && e.text == "=")
        b.Level() = kAccentual;
    else if (following.pos == pos::SY && OccursIn(following.text, "△▶◇●◆=□①②③④⑤"_ks))
        b.Level() = kIntonation;
    else if (last.pos == pos::SY && (last.text == "=" || last.text.empty()))
        b.Level() = kIntonation;

    if (last.pos == pos::SP ? last.text != "·"_ks : last.text.ends_with(','))
        SettleComma(b);
    if (last.pos == pos::SP)
    {
        // "3·4 분기", "3, 4시간"
        const ElistMorph* const left = last.prevInSentence, * const right = last.nextInSentence;
        if (LastOf(b.next).pos != pos::SP && e.rightPos == pos::NN && e.text.find('.') == e.text.npos && following.pos == pos::NN &&
            following.next && IsOneOf(following.next->pos, pos::NBU, pos::NCN) && left && left->text.size() == 1 && right && right->text.size() == 1)
            b.Level() = kNoBreak;
        if (opensBracket)
            SettleBeforeBracket(b);
        return;
    }

    if (IsOneOf(last.pos, pos::SL, pos::SR) && IsOneOf(b.sentenceClass, 'T', 'G'))
    {
        const int level = b.Level();
        if (level == kNoBreak || (level == kAccentual && opensBracket))
            b.Level() = opensBracket ? kIntonation : kAccentual;
        if (!b.IsHeadNext() && IsPlainNoun(b.next.leftPos) && b.Level() == kAccentual)
            b.Level() = kIntonation;
    }
    if (opensBracket)
        SettleBeforeBracket(b);
    if (last.pos == pos::SD)
    {
        // A dash of its own
        const bool isBetweenNumbers = following.pos == pos::NN && b.prev && LastOf(*b.prev).pos == pos::NN;
        if (b.prev && e.morphs.size() == 1 && (isBetweenNumbers || PhonesOf(last) == kFrom))
            b.prev->breakLevel = kNoBreak;
    }
    else if (!opensBracket && last.pos == pos::NN && following.pos == pos::SD && PhonesOf(following) == kFrom && following.next &&
             following.next->pos == pos::NN)
        b.Level() = kNoBreak;
}

// --- Words that lean on the next one ---

void JoinModifier(Boundary& b)
{
    const EojeolNode& e = b.e;
    const ElistMorph& word = FirstOf(b.next);
    const bool isShort = e.syllables + b.next.syllables <= 7;
    int& level = b.Level();
    const bool isParticleNext = IsParticlePos(b.next.rightPos) && b.next.rightPos != pos::JCM;
    if (IsOneSyllable(word) && isShort && (isParticleNext || (b.next2 && b.next2->leftPos == pos::JP)))
        level = kNoBreak;
    if (e.rightPos == pos::JCM)
        return;
    if (IsOneSyllable(word) && word.next && IsParticlePos(word.next->pos))
    {
        level = kNoBreak;
        return;
    }
    const bool isLoneSyllable = b.next.syllables == 1 && level == kAccentual;
    if (!IsOneOf(b.next.leftPos, pos::NCA, pos::NCD, pos::NCN))
    {
        if (isLoneSyllable && b.next.leftPos == pos::NBN)
            level = kNoBreak;
        return;
    }
    const bool leansOn = b.next2 && b.next.head == b.next2 && !IsPredicatePos(b.next2->leftPos);
    if (isLoneSyllable && !leansOn)
        level = kNoBreak;
    if (word.syllables == 2 &&
        (OccursIn(word.text, "경우,반면,예정"_ks) || OccursIn(b.next.text, "이상,"_ks) ||
         (IsParticlePos(b.next.rightPos) && OccursIn(word.text, "경향,과정,능력,방식,방향,사실,상황,생각,측면,관계"_ks))))
        level = kNoBreak;
}

void JoinWords(Boundary& b)
{
    const EojeolNode& e = b.e;
    const ElistMorph& last = LastOf(e);
    const ElistMorph& following = FirstOf(b.next);
    int& level = b.Level();
    if (last.text == ",")
        return;
    if (!b.IsHeadNext())
    {
        if (b.next2 && b.next2 == e.head && !e.firstChild && IsNominalPos(e.rightPos) && !OccursIn(last.text, "전,후,때"_ks) &&
            b.next2->leftPos == pos::JP && e.syllables <= 3 && level == kAccentual)
            level = kNoBreak;
        return;
    }
    const bool isPredicateNext = IsPredicatePos(b.next.leftPos);
    if (following.text == "씨"_ks && (IsNominalPos(last.pos) || last.pos == pos::XSN))
        level = kNoBreak;
    else if (e.rightPos == pos::NQ && e.syllables == 1 && IsOneOf(b.next.leftPos, pos::NCA, pos::NCN))
        level = kNoBreak;
    else if (e.rightPos == pos::NN && e.mode != 'D' && !e.firstChild)
    {
        const std::string_view phones = PhonesOf(following);
        if (e.syllables == 1 && (phones.empty() || !IsPhoneOf(phones[0], kVowelPhones)))
            level = kNoBreak;
    }
    else if (e.leftPos == pos::MDG && isPredicateNext && OccursIn(FirstOf(e).text, " 좀 꼭 "_ks))
        level = kAccentual;
    else if (e.leftPos == pos::MDG && e.syllables == 1 && level == kAccentual)
        level = kNoBreak;
    else if (IsNominalPos(e.rightPos) && isPredicateNext && following.pos == pos::MDG && OccursIn(following.text, " 안 못 "_ks))
        level = kAccentual;
    else if (b.next.leftPos == pos::NBN && following.text == "등"_ks)
        level = kNoBreak;
    if (IsOneOf(e.rightPos, pos::ETM, pos::JCM))
        JoinModifier(b);
}

void SettleNumbers(Boundary& b)
{
    const EojeolNode& e = b.e;
    const ElistMorph& last = LastOf(e);
    const ElistMorph& following = FirstOf(b.next);
    const bool isNumberNext = following.pos == pos::NN;
    int& level = b.Level();
    if (level == kNoBreak && ((isNumberNext && !IsOneOf(last.pos, pos::MMA, pos::MMD, pos::NN)) ||
                              (!isNumberNext && last.pos == pos::NN && last.syllables >= 5)))
        level = kAccentual;
    if (last.pos == pos::SP && !isNumberNext && (e.rightPos == pos::NN || e.leftPos == pos::NBU))
        level = kIntonation;
    if (b.IsHeadNext() && e.rightPos == pos::NBU && !IsOneOf(following.pos, pos::NN, pos::NPD, pos::NQ) && IsOneSyllable(following) &&
        &following == &LastOf(b.next))
        level = kNoBreak;
    if (last.pos == pos::SF && b.i == 0 && e.leftPos == pos::NN)
    {
        if (e.mode != 'E')
            level = kIntonation;
    }
    else if (last.pos == pos::NN && following.pos == pos::NBU)
        level = kNoBreak;
}

// --- Pauses that follow each other too closely ---

// Of three in a row the middle one goes.
void ThinOut(Boundary& b)
{
    if (b.prev2 && b.Level() == kIntonation && b.prev->breakLevel == kIntonation && b.prev2->breakLevel == kIntonation &&
        (b.prev->head == b.e.head || LastOf(*b.prev2).text == ",") && LastOf(*b.prev).pos != pos::SP &&
        FirstOf(*b.prev).pos != pos::SY && b.prev->rightPos != pos::JCS)
    {
        b.prev->breakLevel = kAccentual;
        return;
    }
    if (b.prev && b.climb >= 2 && IsOneOf(b.e.rightPos, pos::MDG, pos::MDJS, pos::NCD, pos::XSA) &&
        !(b.toHead >= 11 && b.prev->breakLevel != kIntonation))
        b.Level() = kAccentual;
}

void GiveUp(Boundary& b) { b.Level() = kAccentual; }

void MergeTopic(Boundary& b)
{
    EojeolNode& prev = *b.prev;
    const std::string_view before = LastOf(prev).text;
    const int a = b.sincePause;
    const bool isDate = prev.rightPos == pos::NBU && OccursIn(before, "년,월,일"_ks);
    if (b.i <= 2 && ((a <= 9 && IsItemOf(prev.text, ",사실,이에대해,그동안,"_ks)) || (a <= 13 && (IsItemOf(prev.text, TimeNoun()) || isDate))))
    {
        if (prev.breakLevel == kIntonation)
            prev.breakLevel = kAccentual;
    }
    else if (prev.breakLevel == kIntonation && b.e.syllables <= 6)
    {
        if (before == "에서"_ks || before == "부터"_ks)
            return GiveUp(b);
        if ((IsItemOf(prev.text, ",관련해,위해,대해,"_ks) || before == "결과"_ks) && a <= 9 && FirstOf(b.e).pos != pos::SL)
            prev.breakLevel = kAccentual;
    }
    ThinOut(b);
}

void MergePlaces(Boundary& b)
{
    constexpr int kShort = 14;

    EojeolNode* const prev = b.prev;
    const EojeolNode& e = b.e;
    const bool isBracketNext = FirstOf(b.next).pos == pos::SL, isBehindPause = prev && prev->breakLevel == kIntonation;
    const bool isFrom = b.LastTextIs("에서"_ks) || HasEnding(e.text, "에서,"_ks);
    const bool isSince = b.LastTextIs("부터"_ks) || HasEnding(e.text, "부터,"_ks);
    const bool isUntil = b.LastTextIn(",까지,까지는,"_ks) || HasEnding(e.text, "까지,"_ks);
    if (isBehindPause)
    {
        const std::string_view before = LastOf(*prev).text;
        if (IsParticlePos(prev->rightPos) && IsOneOf(e.rightPos, pos::ETD, pos::MDG, pos::MDJS, pos::XSA) && !isBracketNext)
            return GiveUp(b);
        if (prev->head == e.head && isUntil && (before == "에서"_ks || OccursIn("부터"_ks, before)))
        {
            prev->breakLevel = kAccentual;
            return ThinOut(b);
        }
    }
    if (b.LastTextIs("에서"_ks) && b.next.head == e.head && IsOneOf(e.leftPos, pos::SU, pos::NBU) &&
        OccursIn(LastOf(b.next).text, "으로까지"_ks) && IsOneOf(b.next.leftPos, pos::SU, pos::NBU))
        return GiveUp(b);
    if (b.lastPhrase + b.sincePause <= kShort)
    {
        if (prev && IsTopic(*prev) && (isFrom || isSince || HasEnding(e.text, "으로,"_ks)))
        {
            prev->breakLevel = kAccentual;
            return ThinOut(b);
        }
        if (b.prev2 && IsTopic(*b.prev2) && (isFrom || isSince) && IsOneOf(prev->rightPos, pos::MMA, pos::MMD, pos::NCD))
        {
            b.prev2->breakLevel = kAccentual;
            return ThinOut(b);
        }
    }
    if (isBehindPause && b.LastTextIn(",으로,로,"_ks) && LastOf(*prev).text != "," && !isBracketNext)
        return GiveUp(b);
    ThinOut(b);
}

}

void AdjustBreak(Boundary& b)
{
    if (!SettleTopic(b))
        SettleRange(b);
    if (b.IsHeadNext())
        JoinToHead(b);
    SettleSigns(b);
    JoinWords(b);
    SettleNumbers(b);
}

void MergeBreaks(Boundary& b)
{
    constexpr int kLongWord = 21;

    const EojeolNode& e = b.e;
    const ElistMorph& last = LastOf(e);
    if (last.text == "·"_ks || (last.text == "ㆍ"_ks && e.syllables >= kLongWord))
        b.Level() = kIntonation;
    else if (e.text == "앞으로"_ks && !(b.prev && IsOneOf(b.prev->rightPos, pos::NCN, pos::NPP)))
        b.Level() = kAccentual;
    if (b.Level() != kIntonation || last.pos == pos::SP || FirstOf(b.next).text == "“"_ks)
        return;

    const bool isJoined =
        (b.climbBefore >= 1 && b.prev && b.prev->breakLevel != kIntonation && last.text != "," && b.prev->rightPos == pos::JCM) ||
        (e.rightPos == pos::NBN && last.text == "중"_ks && FirstOf(b.next).text == "대다수"_ks) ||
        (e.rightPos == pos::JCO && b.next.rightPos == pos::JCD && b.next.leftPos != pos::NQ &&
         OccursIn(LastOf(b.next).text, "으로,로"_ks) && !OccursIn("적으로"_ks, b.next.text)) ||
        (e.text == "가운데"_ks && b.next.leftPos == pos::PVG && b.next.rightPos == pos::ETM);
    if (isJoined)
        return GiveUp(b);
    if (IsItemOf(e.text, ",또,또,,물론,물론,,이어,당분간,이에대해,어디까지나,현재,그제서야,끝으로,특히,"_ks) && !b.IsHeadNext() && b.prev &&
        OccursIn(LastOf(*b.prev).text, "은는"_ks) && b.prev->breakLevel == kIntonation)
    {
        b.prev->breakLevel = kAccentual;
        return ThinOut(b);
    }
    if (e.rightPos == pos::JX && b.LastTextIn(",은,는,"_ks))
        return b.prev ? MergeTopic(b) : ThinOut(b);
    MergePlaces(b);
}

}
