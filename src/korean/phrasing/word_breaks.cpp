// Breaks that certain words ask for, whatever the sentence looks like.
#include "korean/phrasing/boundary.h"
#include "korean/synth/prosody/phones.h"

#include <algorithm>

namespace qlv::korean {

namespace {

bool IsPlainParticle(int p) { return p >= pos::JCC && p <= pos::JX && p != pos::JP; }
bool StartsVerb(const EojeolNode& e) { return IsOneOf(e.leftPos, pos::PAA, pos::PVG); }

void BreakAtBoundNoun(Boundary& b)
{
    const EojeolNode& e = b.e;
    const std::string_view word = FirstOf(e).text;
    const EojeolNode* const head = e.head;
    if (word == "외"_ks || (word == "데"_ks && b.next.leftPos == pos::NCA && b.next.rightPos == pos::SP))
        b.Level() = kAccentual;
    else if (b.LastTextIs("등"_ks) && head && b.prev && head->leftPos != pos::PVG)
    {
        const bool isShortList = b.prev->syllables < 8 && (!b.prev->firstChild || LastOf(*b.prev->firstChild).text == ",");
        if (!isShortList && !(head->rightPos == pos::JX && OccursIn(LastOf(*head).text, "은는"_ks)))
            b.Level() = kIntonation;
    }
    else if (word == "만큼"_ks && b.prev && b.sincePause >= 6 && IsOneOf(b.prev->rightPos, pos::ECS, pos::ETM) && !b.IsHeadNext())
        b.Level() = kIntonation;
    if (b.prev && IsNominalPos(b.prev->rightPos) && OccursIn(word, "등등,따위"_ks))
        b.prev->breakLevel = kNoBreak;
}

void BreakAtConjunction(Boundary& b)
{
    const std::string_view word = FirstOf(b.e).text;
    int none = kNoBreak;
    int& before = b.prev ? b.prev->breakLevel : none;
    if (b.prev && b.prev->rightPos == pos::EF)
        before = kIntonation;
    else if ((word == "또는"_ks || word == "혹은"_ks) && b.prev && b.prev->firstChild)
    {
        if (!StartsVerb(b.next))
            before = kIntonation;
    }
    else if (word == "그리고"_ks && b.sincePause > 7)
        before = kIntonation;
    else if (word == "즉"_ks && b.prev)
        before = b.Level() = kIntonation;
    else if (word == "및"_ks && (b.toHead > 8 || (b.toHead >= 6 && b.sincePause > 8)))
        b.Level() = kIntonation;
}

// The first that fits decides.
void BreakAtPhrase(Boundary& b)
{
    const EojeolNode& e = b.e;
    const EojeolNode* const head = e.head;
    const ElistMorph& last = LastOf(e);
    const EojeolNode* const behindNext = b.next.head ? b.next2 : nullptr;
    const bool isCopulaBehind = behindNext && b.next.head == behindNext && behindNext->leftPos == pos::JP;
    const int before = b.prev ? b.prev->rightPos : 0;
    int& level = b.Level();

    if (last.text == "월"_ks && last.pos == pos::NBU && behindNext && FirstOf(*behindNext).text == "주"_ks &&
        OccursIn(FirstOf(b.next).text, "마지막,첫째,둘째,세째,네째,첫,셋째,넷째"_ks))
        level = kAccentual;
    else if (e.text == "때"_ks)
        level = b.IsHeadNext() || isCopulaBehind || b.sincePause < 8 ? kAccentual : kIntonation;
    else if (e.text == "현재"_ks && b.prev && FirstOf(*b.prev).text == "시각"_ks && LastOf(*b.prev).text == "시각"_ks)
        level = kIntonation;
    else if (OccursIn(last.text, "오전오후"_ks) && b.next.text.find(':') != std::string::npos)
        level = level == kIntonation ? +kAccentual : level;
    else if (b.prev && e.text == "아래"_ks && !b.IsHeadNext() &&
             (before == pos::NCA || OccursIn(LastOf(*b.prev).text, "하늘,체제,미명"_ks)))
        level = kIntonation;
    else if (b.prev && FirstOf(e).text == "하여금"_ks)
        level = kIntonation;
    else if (b.prev && last.text == "당시"_ks && !b.IsHeadNext() && before == pos::ETM && !isCopulaBehind)
        level = kIntonation;
    else if (IsOneOf(e.rightPos, pos::MDG, pos::NCD) && e.syllables > 1 && head && IsPredicatePos(head->leftPos) && level == kNoBreak)
        level = kAccentual;
    else if (e.rightPos == pos::ECS && b.next.leftPos == pos::PVG && level == kAccentual && IsListed(FirstOf(b.next).text, "하,보,되,오"_ks))
        level = kNoBreak;
    else if (e.rightPos == pos::ETM && head && head->head && head->rightPos != pos::NBN && IsNominalPos(head->rightPos) &&
             IsNominalPos(head->head->leftPos) && head->head->index == head->index + 1 && level == kNoBreak)
        level = kAccentual;
    else if (before == pos::NCN && b.prev->breakLevel == kAccentual && e.text == "좀"_ks)
        b.prev->breakLevel = kNoBreak;
    else if (last.pos == pos::EF && IsListed(last.text, "ㅂ니다,습니다"_ks))
        level = kIntonation;
}

// --- Groups of nouns ---

// Times stay out of them.
bool IsGroupNoun(int p) { return IsPlainNoun(p) && p != pos::NCD; }

std::size_t SizeOf(const Elist& list, std::size_t first, std::size_t last)
{
    std::size_t size = 0;
    for (; first <= last; ++first)
        size += list[first].text.size();
    return size;
}

// One or two nouns go with the noun behind them, if all of it is short.
void JoinNouns(Elist& list, std::size_t i, std::size_t nouns)
{
    const EojeolNode& e = list[i];
    const bool isAfter = FirstOf(e).text == "후"_ks, isNoun = IsGroupNoun(e.leftPos) && IsPlainParticle(e.rightPos);
    if (!isAfter && !isNoun)
        return;
    int& before = list[i - 1].breakLevel;
    if (nouns == 1)
    {
        if ((isAfter || SizeOf(list, i - 1, i) < 13) && list[i - 1].text != "앞"_ks)
            before = kWeak;
        return;
    }
    if (SizeOf(list, i - 2, i - 1) < 11)
    {
        list[i - 2].breakLevel = kWeak;
        if (SizeOf(list, i - 2, i) < 17)
            before = kWeak;
    }
    else if (list[i - 2].text.size() > 9 && SizeOf(list, i - 1, i) < 13)
        before = kWeak;
    if (isAfter)
        before = kWeak;
    else if (FirstOf(e).pos == pos::NN)
        before = kAccentual;
}

bool IsWeaklyParted(const Elist& list, std::size_t i)
{
    const EojeolNode& e = list[i];
    const EojeolNode& next = list[i + 1];
    const std::string_view word = FirstOf(next).text;
    const int end = LastOf(e).pos, nextEnd = LastOf(next).pos;
    const bool isNoun = IsGroupNoun(e.rightPos), beginsPhrase = i == 0 || list[i - 1].breakLevel == kIntonation;
    const bool isInside = i == 0 ? list.size() >= 3 : beginsPhrase && i + 2 < list.size();
    const bool isShort = SizeOf(list, i, i + 1) < 13;
    return (e.rightPos == pos::JCO && word == "원하"_ks) || (e.rightPos == pos::ETN && word == "바라"_ks) ||
           (e.text == "다시"_ks && word == "듣"_ks) || ((isNoun || e.rightPos == pos::NBU) && word.starts_with("버튼"_ks)) ||
           (isNoun && word.starts_with("도중"_ks)) || (end == pos::ETM && word == "후"_ks) ||
           (i > 0 && LastOf(list[i - 1]).pos == pos::JX && IsGroupNoun(e.leftPos) && e.morphs.size() == 1 && nextEnd == pos::JCO) ||
           (end == pos::ETM && FirstOf(e).text != "대하"_ks && IsGroupNoun(next.leftPos) && IsOneOf(nextEnd, pos::JCS, pos::JCT, pos::JX)) ||
           (e.rightPos == pos::ETM && IsPlainParticle(next.rightPos) && beginsPhrase) ||
           (isNoun && next.leftPos != pos::NN && IsPlainParticle(next.rightPos) && isShort && beginsPhrase) ||
           (IsPlainParticle(e.rightPos) && next.leftPos >= pos::PAA && next.leftPos <= pos::PVG && isInside) ||
           (isNoun && IsGroupNoun(next.rightPos) && isInside && list[i + 2].text == "및"_ks && isShort);
}

// "잠시후 .. 교차로에서 .. 방면"
void PartRouteGuidance(Elist& list)
{
    if (list.empty() || list[0].text != "잠시후"_ks)
        return;
    list[0].breakLevel = kIntonation;
    const auto place = std::find_if(list.begin() + 1, list.end(), [](const EojeolNode& e) { return LastOf(e).text == "에서"_ks; });
    const auto direction = std::find_if(place == list.end() ? place : place + 1, list.end(),
                                        [](const EojeolNode& e) { return IsListed(FirstOf(e).text, "방면,방향"_ks); });
    if (direction == list.end() || place - list.begin() > 3 || direction - place > 3)
        return;
    for (auto e = list.begin() + 1; e <= direction; ++e)
        e->breakLevel = e == place ? kIntonation : kAccentual;
}

// What the announcements of a route end with.
void PartEndings(Elist& list)
{
    const std::size_t n = list.size();
    const auto text = [&](std::size_t fromEnd) -> std::string_view { return list[n - fromEnd].text; };
    const auto end = [&](std::size_t fromEnd) -> std::string_view { return LastOf(list[n - fromEnd]).text; };
    if (n >= 3 && end(3) == "에"_ks && text(2) == "목적지가"_ks && text(1) == "있습니다."_ks)
        list[n - 3].breakLevel = kIntonation;
    if (n >= 4 && end(4) == "에서"_ks && IsListed(text(3), "오른쪽,왼쪽"_ks) && text(2) == "도로입니다."_ks && text(1) == text(2))
        list[n - 4].breakLevel = kIntonation;
    if (n >= 5 && end(5) == "에서"_ks && end(4) == "시"_ks && text(3) == "방향"_ks && text(2) == text(1))
        list[n - 5].breakLevel = kIntonation;
}

}

void AssignWordListBreaks(Boundary& b)
{
    const EojeolNode& e = b.e;
    const std::string_view word = FirstOf(e).text;
    if (e.rightPos == pos::MDJS && b.prev && word == "즉"_ks)
        b.prev->breakLevel = kIntonation;
    else if (e.rightPos == pos::NBN)
        BreakAtBoundNoun(b);
    else if (e.rightPos == pos::NCD && word == "다음"_ks && !(b.prev && b.prev->rightPos == pos::ETM))
        b.Level() = kAccentual;
    else if (e.rightPos == pos::MDJW)
        BreakAtConjunction(b);
    else
        BreakAtPhrase(b);
}

void MarkPhoneticBreak(EojeolNode& e, const EojeolNode& next)
{
    const std::string_view phones = PhonesOf(LastOf(e)), nextPhones = PhonesOf(FirstOf(next));
    const char last = phones.empty() ? '\0' : phones.back();
    const char before = phones.size() < 2 ? '\0' : phones[phones.size() - 2];
    const char following = nextPhones.empty() ? '\0' : nextPhones[0];
    const auto isIn = [](char phone, std::string_view set) { return phone == '\0' || IsPhoneOf(phone, set); };  // what is missing fits
    const bool isGlideNext = following == 'w' || following == 'y';

    if (e.breakLevel != kNoBreak)
        return;
    const bool isAdnominal = last == '_' && e.rightPos == pos::MMD;
    if (isAdnominal ? isIn(following, "gqdfbv") || isGlideNext
                    : isGlideNext && (isIn(last, kVowelPhones) || isIn(last, kCodaPhones)))
        e.breakLevel = kAccentual;
    else if ((before == 'w' || before == 'y') && isIn(last, "ae^ou@") && isIn(following, kVoicedPhones))
        e.breakLevel = kAccentual;
    else if ((following == 'h' || following == 'H') && next.leftPos != pos::NBN && e.syllables != 1)
        e.breakLevel = kAccentual;
}

void SetBreakIndex(Elist& list)
{
    std::size_t nouns = 0;
    for (std::size_t i = 0; i < list.size(); ++i)
    {
        if (IsGroupNoun(list[i].rightPos) && list[i].breakLevel == kAccentual)
        {
            ++nouns;
            continue;
        }
        if (nouns == 1 || nouns == 2)
            JoinNouns(list, i, nouns);
        nouns = 0;
    }
    for (std::size_t i = 0; i + 1 < list.size(); ++i)
    {
        if (list[i].breakLevel != kAccentual || !IsWeaklyParted(list, i))
            continue;
        list[i].breakLevel = kWeak;
        if (list[i + 1].breakLevel == kNoBreak && FirstOf(list[i + 1]).text == "후"_ks && LastOf(list[i]).pos == pos::ETM)
            list[i + 1].breakLevel = kAccentual;
    }
    PartRouteGuidance(list);
    for (EojeolNode& e : list)
        if (IsListed(e.text, "상에,위에"_ks))
            e.breakLevel = kAccentual;
    PartEndings(list);
}

}
