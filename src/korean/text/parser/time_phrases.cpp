/*
 * Joins morphs that form one number or one expression of time. MergeNNPhrase puts together number
 * words, MergeNBUXSN adds the units and suffixes behind a number, and MergeTimePhrase joins words
 * of time. The last two feed classes of morphs to a small automaton, a table of steps run by
 * Advance, and merge only if it ends in a complete state. All of them change the list in place,
 * and the iterator that two of them return tells how far they got.
 */
#include "korean/text/parser/time_phrases.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/categories.h"
#include "util/ascii.h"

#include <iterator>
#include <string>
#include <string_view>

namespace qlv::korean {

namespace {

bool StartsWithDigit(const ParseMorph& m) { return !m.form.empty() && util::IsAsciiDigit(m.form[0]); }

// Two ones, or two tens, can't follow each other: 다섯 여섯 are two numbers.
bool NNBoundary(std::string_view text, std::string_view next)
{
    // A ten may be followed by a one, as in 열 다섯, but a one is followed by neither: 다섯 열 are two
    // numbers as well.
    const std::string_view ones = "하나,둘,셋,넷,다섯,여섯,일곱,여덟,아홉"_ks, tens = "열,스물,서른,마흔,쉰,예순,일흔,여든,아흔,백"_ks;
    const bool isNextTen = OccursIn(next, tens);
    if (OccursIn(text, ones) ? isNextTen || OccursIn(next, ones) : isNextTen && OccursIn(text, tens))
        return true;
    // A word that the text already holds starts a new number: 다섯 behind 스물다섯.
    return OccursIn(next, text);
}

// --- Automata ---

// A step leads to a state, in which the phrase may be complete.
struct Step
{
    // Completeness belongs to the step, not to the state it leads to. State 12 is incomplete for
    // 월요일 alone, but complete for 다음주 월요일.
    int from, on, to;
    bool isComplete = true;
};

struct State
{
    int number = 0;
    bool isComplete = false;
};

// False when no step leads on; the state is then the start again.
template<std::size_t N>
bool Advance(State& state, const Step (&steps)[N], int on)
{
    // The first step that fits is taken, so a pair of state and class should stand in a table
    // once.
    for (const Step& step : steps)
        if (step.from == state.number && step.on == on)
        {
            state = {step.to, step.isComplete};
            return true;
        }
    state = {};
    return false;
}

enum NumberClass { kNumber, kUnit, kSuffix, kBoundNoun, kSign };

int ConvertPos2Status(int pos)
{
    switch (pos)
    {
    case pos::NN: return kNumber;
    case pos::NBU: return kUnit;
    case pos::XSN: return kSuffix;
    case pos::NBN: return kBoundNoun;
    case pos::SU: return kSign;
    default: return -1;
    }
}

// State 1 is the number itself. No step leaves state 0, so a run that failed once can't become
// complete again.
constexpr Step kNumberSteps[] = {
    {1, kUnit, 2}, {1, kSuffix, 3}, {1, kBoundNoun, 5}, {1, kSign, 4},
    {3, kUnit, 2}, {3, kSuffix, 3}, {3, kBoundNoun, 5}, {3, kSign, 4},
    {2, kSuffix, 3}, {2, kBoundNoun, 5}, {4, kSuffix, 3}, {5, kSuffix, 3},
};

// Words of time; "Counted" have a number before them.
enum TimeClass
{
    kNoTime = -1, kRelativeYear = 1, kCountedYear, kYear, kSeason, kRelativeMonth, kCountedMonth, kMonth, kRelativeWeek, kCountedWeek,
    kWeek, kDayOfWeek, kRelativeDay, kCountedDay, kTimeOfDay, kHour, kMinute, kSecond, kTerm, kPosTime
};

// State 0 is the start. 작년 alone ends incomplete in 2 and isn't merged; 작년 여름 goes on to 5, which
// is complete. kYear, kMonth and kWeek have no steps, so a unit without its number doesn't carry a
// phrase on, and a kPosTime can't open one.
constexpr Step kTimeSteps[] = {
    {0, kRelativeYear, 2, false}, {0, kCountedYear, 3}, {0, kSeason, 5}, {0, kRelativeMonth, 6, false}, {0, kCountedMonth, 7},
    {0, kRelativeWeek, 9, false}, {0, kCountedWeek, 10}, {0, kDayOfWeek, 12, false}, {0, kRelativeDay, 13, false}, {0, kCountedDay, 14},
    {0, kTimeOfDay, 15, false}, {0, kHour, 16}, {0, kMinute, 17}, {0, kSecond, 19}, {0, kTerm, 18},
    {2, kSeason, 5}, {2, kCountedMonth, 7}, {2, kTerm, 18}, {2, kPosTime, 19},
    {3, kSeason, 5}, {3, kCountedMonth, 7}, {3, kTerm, 18}, {3, kPosTime, 19},
    {5, kPosTime, 19},
    {6, kCountedWeek, 10}, {6, kCountedDay, 14}, {6, kTerm, 18}, {6, kPosTime, 19},
    {7, kCountedWeek, 10}, {7, kCountedDay, 14}, {7, kTerm, 18}, {7, kPosTime, 19},
    {9, kDayOfWeek, 12}, {9, kCountedDay, 14}, {9, kPosTime, 19},
    {10, kDayOfWeek, 12}, {10, kCountedDay, 14}, {10, kTerm, 18}, {10, kPosTime, 19},
    {12, kTimeOfDay, 15}, {12, kHour, 16}, {12, kTerm, 18}, {12, kPosTime, 19},
    {13, kTimeOfDay, 15}, {13, kHour, 16}, {13, kTerm, 18}, {13, kPosTime, 19},
    {14, kTimeOfDay, 15}, {14, kHour, 16}, {14, kPosTime, 19},
    {15, kHour, 16}, {15, kPosTime, 19},
    {16, kMinute, 17}, {16, kPosTime, 19},
    {17, kSecond, 19}, {17, kPosTime, 19},
    {18, kPosTime, 19}, {19, kPosTime, 19},
};

// --- Words of time ---

struct TimeWords
{
    TimeClass kind;
    std::string_view words;
};

template<std::size_t N>
TimeClass Find(const TimeWords (&lists)[N], std::string_view word)
{
    // The first list that holds the word wins, so the order counts if a word is added to two of
    // them.
    for (const TimeWords& list : lists)
        if (IsListed(word, list.words))
            return list.kind;
    return kNoTime;
}

TimeClass ClassOfUnit(std::string_view unit)
{
    // For units right behind a number. The same word can be of another class in ClassOfWord: 초 is
    // a second here, but the early part of a period there.
    static const TimeWords units[] = {
        {kCountedYear, "세기,년,해,년도,년대"_ks}, {kCountedMonth, "월,달,개월,월초,월말,분기"_ks}, {kCountedWeek, "주,주말,주중,주초"_ks},
        {kCountedDay, "일,날,일자"_ks}, {kHour, "시"_ks}, {kMinute, "분"_ks}, {kSecond, "초"_ks},
    };
    return Find(units, unit);
}

TimeClass ClassOfWord(std::string_view word)
{
    static const TimeWords words[] = {
        {kRelativeYear, "작년,올해,금년,새해,내년,후년,이듬해,매년,이번해,다음해,지난해,그해"_ks},
        {kRelativeMonth, "전달,지난달,이번달,이달,내달,매달,다음달,매월"_ks},
        {kSeason, "봄,여름,가을,겨울,봄가을"_ks},
        {kRelativeWeek, "금주,이번주,내주,다음주,매주,지난주"_ks},
        {kRelativeDay, "어제,오늘,내일,어느날,이날,그날,이튿날,전날,다음날,모레,매일,금일,오늘내일,내일모레,낼모레,하루이틀,엊그제,당일,평일,며칠"_ks},
        {kTimeOfDay, "새벽,아침,점심,저녁,자정,초저녁,밤,오늘밤,낮,오전,오후,상오,하오,정오"_ks},
        {kDayOfWeek, "월요일,화요일,수요일,목요일,금요일,토요일,일요일"_ks},
        {kYear, "세기,년,해,년도,년대"_ks}, {kMonth, "월,달,개월,월초,월말,분기"_ks}, {kWeek, "주,주말,주중,주초"_ks},
        {kTerm, "초,중,말,초기,중기,후기,동기,초반,중반,후반,초엽,중엽,말엽,초순,중순,하순"_ks},
        {kPosTime, "동안,간,사이,내내,만,경,무렵,쯤,즈음,내,이내,이전,이후,전,후,뒤,안,반,현재,양일간"_ks},
    };
    return Find(words, word);
}

// 안, 전 and 후 are often something else.
bool IsNoTime(ParseMorphList& morphs, MorphIt m)
{
    const MorphIt next = std::next(m);
    const std::string_view behind = next == morphs.end() ? std::string_view() : next->form;
    const bool isBefore = m->form == "전"_ks;
    // Before 씨 these are surnames.
    if ((isBefore || m->form == "안"_ks) && behind == "씨"_ks)
        return true;
    if (isBefore)
    {
        // Needs a morph before `m`. 전 behind a word such as 작년 isn't taken for "ago", but 며칠 전 and
        // 하루이틀 전 are.
        const std::string_view before = std::prev(m)->form;
        const TimeClass kind = ClassOfWord(before);
        if ((kind == kRelativeYear || kind == kRelativeMonth || kind == kRelativeWeek || kind == kRelativeDay) &&
            !IsListed(before, "며칠,하루이틀"_ks))
            return true;
    }
    return (isBefore || m->form == "후"_ks) && (behind.starts_with("초"_ks) || behind.starts_with("중"_ks) || behind.starts_with("말"_ks));
}

// Moves from a number to its unit.
TimeClass ConvertWord2Time(ParseMorphList& morphs, MorphIt& m)
{
    if (m->pos != pos::NN)
    {
        const TimeClass kind = ClassOfWord(m->form);
        return kind == kPosTime && IsNoTime(morphs, m) ? kNoTime : kind;
    }
    // `m` moves just when the unit is one of time. Otherwise it stays on the number, so the caller
    // doesn't step past a number that isn't part of the phrase.
    const MorphIt unit = std::next(m);
    const TimeClass kind = unit != morphs.end() && unit->pos == pos::NBU ? ClassOfUnit(unit->form) : kNoTime;
    if (kind != kNoTime)
        m = unit;
    return kind;
}

// 지난 주말: what stands before a time and says which.
void ModifyTimePhrase(ParseMorphList& morphs, MorphIt m)
{
    const auto saysWhich = [](std::string_view word) { return IsListed(word, "지난,다음,이번,올,꼬박,오는,오ㄹ,지나ㄴ,빠르면,늦어도"_ks); };
    if (m == morphs.begin())
        return;
    const MorphIt stem = std::prev(m);
    // A break between the morphs rules this out, and so does a stem in another eojeol, unless it
    // is the first morph of the list.
    if (m->endsAtBreak || stem->endsAtBreak || (stem != morphs.begin() && stem->eojeol != m->eojeol))
        return;
    if (saysWhich(m->form))
        m->pos = pos::MMA;
    else if (!stem->form.empty() && saysWhich(stem->form + m->form))
    {
        // Stem and ending come as two morphs: 지나 and ㄴ give 지나ㄴ, which is listed, and become one.
        stem->form += m->form;
        stem->pos = pos::MMA;
        Absorb(morphs, stem, m);
    }
}

}

MorphIt MergeNNPhrase(ParseMorphList& morphs, MorphIt first)
{
    constexpr std::size_t kLongest = 49;
    MorphIt x = std::next(first);
    if (x == morphs.end())
        return first;
    // 여 behind a number means "a little over", so it turns from a number into a suffix, which
    // MergeNBUXSN can then take in.
    if (x->pos == pos::NN && x->form == "여"_ks)
    {
        x->pos = pos::XSN;
        return first;
    }
    if (x->eojeol != first->eojeol && StartsWithDigit(*x))
        return first;
    std::string text = first->form;
    MorphIt last = first;
    for (; x != morphs.end() && x->pos == pos::NN && !NNBoundary(text, x->form); last = x++)
    {
        // Gives up the whole phrase, not just the rest: nothing has been merged yet. Digits in two
        // eojeols are two numbers, and the length is counted in bytes.
        if ((StartsWithDigit(*x) && StartsWithDigit(*last) && x->eojeol != last->eojeol) || text.size() + x->form.size() > kLongest)
            return first;
        text += x->form;
    }
    // `x` is one behind the last number taken, the open end of the range.
    if (last != first)
        MergeEjels(morphs, first, x);
    return last;
}

void MergeNBUXSN(ParseMorphList& morphs, MorphIt number)
{
    State state{1};
    MorphIt x = std::next(number);
    // The result of Advance isn't needed: after a failure the state stays incomplete. A unit and a
    // suffix lead from 1 over 2 to 3 and are merged; two units in a row merge nothing.
    for (int kind; x != morphs.end() && x->pos != pos::NN && (kind = ConvertPos2Status(x->pos)) >= 0; ++x)
        Advance(state, kNumberSteps, kind);
    if (state.isComplete)
        MergeEjels(morphs, number, x);
}

MorphIt MergeTimePhrase(ParseMorphList& morphs, MorphIt first)
{
    if (first->endsAtBreak)
        return first;
    MorphIt last = first;
    TimeClass kind = ConvertWord2Time(morphs, last);
    if (kind == kNoTime)
        return last;
    State state;
    Advance(state, kTimeSteps, kind);
    MorphIt next = std::next(last);
    while (next != morphs.end())
    {
        // A noun of NCD or a number behind a word such as 후 starts something new, so the phrase
        // ends before it.
        if (kind == kPosTime && IsOneOf(next->pos, pos::NCD, pos::NN))
            break;
        // May move `next` from a number to its unit, so the step below goes past both.
        kind = ConvertWord2Time(morphs, next);
        if (kind == kNoTime)
            break;
        // A word of time that doesn't fit drops the phrase altogether, even if it was complete up
        // to there.
        if (!Advance(state, kTimeSteps, kind))
            return last;
        ++next;
    }
    if (!state.isComplete)
        return next == morphs.end() ? next : last;

    // The tags must be set before the merge, while the last word is still a morph of its own.
    const MorphIt lastWord = std::prev(next);
    if (OccursIn(lastWord->form, "초말"_ks) && (next == morphs.end() || next->pos != pos::SY))
        lastWord->pos = pos::NCD;
    else if (lastWord->form == "전"_ks)
        lastWord->pos = pos::NCN;
    MergeEjels(morphs, first, next);
    // Takes the morph before the phrase, so `first` must not be the first of the list.
    ModifyTimePhrase(morphs, std::prev(first));
    // A number behind the phrase may open another one, so the answer then stops one morph short of
    // it.
    return next != morphs.end() && next->pos == pos::NN ? std::prev(next) : next;
}

}
