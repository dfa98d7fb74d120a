#include "unitsel/modules/attributes.h"
#include "unitsel/modules/psola/sound_record.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace qlv::unitsel::PSOLA {
namespace {

constexpr float kLowest = 20, kHighest = 1000;  // Hz; other points don't count
constexpr float kLongestPhone = 60;             // seconds
constexpr float kLongestSpeech = 600;           // seconds of one sentence that contours may make
constexpr std::size_t kLongestNumber = 40;      // characters

struct contour_point
{
    float time;  // seconds from the phone's start
    float f0;    // Hz
};
using Contour = std::vector<contour_point>;

// Reads "(0%,110) (50%,130)": times in seconds or parts of `duration`, and frequencies.
Contour ReadContour(const char* text, float duration)
{
    Contour contour;
    const auto skip = [&text](char other) {
        while (*text && (utils::xstring::isWhiteSpace(*text) || *text == other))
            ++text;
        return *text != 0;
    };
    // Leaves `text` at the first such character behind the first one of the number.
    const auto read = [&text](const char* ends) {
        const float number = util::ReadFloat({text, strnlen(text, kLongestNumber)});
        for (++text; *text && !utils::xstring::isWhiteSpace(*text) && !std::strchr(ends, *text);)
            ++text;
        return number;
    };
    while (skip('('))
    {
        float time = read("%,");
        if (*text == '%')
        {
            time = duration * time / 100;
            ++text;
        }
        if (!skip(','))
            break;
        const float f0 = read(")");
        skip(')');
        if (f0 >= kLowest && f0 <= kHighest)
            contour.push_back({time, f0});
    }
    return contour;
}

struct PhonePitch
{
    float duration;
    Contour contour;
};

// `heard`: how long the half of the unit is, which stands for the phone when it says nothing.
PhonePitch ReadPhone(const INode* phone, float heard)
{
    const float duration = std::clamp(getAttribute(phone, "duration", heard), 0.0f, kLongestPhone);
    const char* const contour = getAttribute(phone, "contour");
    return {duration, contour ? ReadContour(contour, duration) : Contour()};
}

// The periods that follow the contour from `start` to `end`.
std::vector<float> MakePeriods(Contour contour, float start, float end)
{
    if (contour.front().time > start)
        contour.insert(contour.begin(), {0, contour.front().f0});
    if (contour.back().time < end)
        contour.push_back({end, contour.back().f0});
    std::vector<float> periods;
    std::size_t at = 0;
    for (float time = start; time < end; time += periods.back())
    {
        while (at + 1 < contour.size() && contour[at + 1].time < time)
            ++at;
        const contour_point from = contour[at];
        const contour_point to = contour[std::min(at + 1, contour.size() - 1)];
        const float part = to.time > from.time ? std::clamp((time - from.time) / (to.time - from.time), 0.0f, 1.0f) : 0;
        periods.push_back(1 / ((1 - part) * from.f0 + part * to.f0));
    }
    return periods;
}

// Puts the contour in place of the periods from `first` to `last`, whose marks are spread
// over the new ones: repeated, or the earliest left out. What lasts longer than `secondsLeft`
// stays as it was.
void Impose(InstanceSynthesisData& unit, std::size_t first, std::size_t last, const Contour& contour, float start, float end, float& secondsLeft)
{
    if (!(start < end) || first >= last || end - start > secondsLeft)
        return;
    secondsLeft -= end - start;
    const std::vector<float> periods = MakePeriods(contour, start, end);
    std::vector<std::uint16_t> marks;
    for (std::size_t i = first; i <= last; ++i)
    {
        const std::size_t open = periods.size() - marks.size(), left = last + 1 - i;
        if (left <= open)
            marks.insert(marks.end(), open / left + (open % left != 0), unit.selectedMarks[i]);
    }
    unit.ReplacePeriods(first, last + 1, periods, marks);
}

}

void applyContour(Records& records)
{
    float secondsLeft = kLongestSpeech;
    for (InstanceSynthesisData& unit : records)
    {
        if (!unit.HasPeriods())
            continue;
        const auto middle = unit.periods.begin() + static_cast<std::ptrdiff_t>(unit.LeftPeriods());
        const PhonePitch leftPhone = ReadPhone(unit.leftPh, std::accumulate(unit.periods.begin(), middle, 0.0f));
        const PhonePitch rightPhone = ReadPhone(unit.rightPh, std::accumulate(middle, unit.periods.end(), 0.0f));
        const std::size_t left = unit.LeftPeriods();

        // Only voiced periods have a pitch: those around are left out of the phone's time.
        const auto voiced = [&unit](std::size_t& first, std::size_t& last, float& lead, float& tail) {
            const std::size_t end = last;
            while (first < end && !unit.IsVoiced(first))
                lead += unit.periods[++first];
            while (last > first && !unit.IsVoiced(last))
                tail += unit.periods[--last];
        };
        // The right half first, so that places in the left one stay.
        if (const std::size_t count = unit.periods.size(); !rightPhone.contour.empty() && left + 1 < count)
        {
            std::size_t first = left, last = count - 1;
            float lead = 0, tail = 0;
            voiced(first, last, lead, tail);
            Impose(unit, first, last, rightPhone.contour, lead, rightPhone.duration * 0.5f - tail, secondsLeft);
        }
        if (left >= 2 && !leftPhone.contour.empty())
        {
            std::size_t first = 0, last = left - 1;
            float lead = 0, tail = 0;
            voiced(first, last, lead, tail);
            Impose(unit, first, last, leftPhone.contour, leftPhone.duration * 0.5f + lead, leftPhone.duration - tail, secondsLeft);
        }
    }
}

}
