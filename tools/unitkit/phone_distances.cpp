/*
 * Averages the spectra gathered for each phone at its three places and writes how far apart the
 * averages lie. Add keeps sums and counts, and WriteDistances takes the means itself, so more
 * spectra may be added between calls. The text is a header line with the phones' names, then one
 * square table per place, start first.
 */
#include "unitkit/phone_distances.h"

#include "unitsel/service/languages.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace qlv::unitkit {

void CPhoneSpectra::Add(std::size_t phone, Place place, const Spectrum& spectrum)
{
    Sum& sum = m_sums[phone][place];
    std::ranges::transform(sum.values, spectrum, sum.values.begin(), std::plus());
    ++sum.count;
}

std::string CPhoneSpectra::WriteDistances(const std::vector<datakit::UnitPhone>& phones) const
{
    // Speech beside a break takes a pause in place of the phone that isn't there. No voice has
    // the phone "sp", which therefore stands for none.
    constexpr const char* kNone = "sp";
    constexpr float kFar = 100;

    // The index phones.size() is the added "sp". It counts as a pause, so the checks below answer
    // before m_sums, which needn't have such an entry, is read.
    const auto isPause = [&](std::size_t phone) { return phone == phones.size() || (phones[phone].properties & datakit::kPhoneSilence) != 0; };
    const auto distance = [&](std::size_t a, std::size_t b, std::size_t place) {
        if (a == b || (isPause(a) && isPause(b)))
            return 0.0f;
        if (isPause(a) || isPause(b))
            return kFar;
        // A phone without spectra has a count of 0; dividing by 1 instead leaves its mean at
        // zeros.
        const Sum &one = m_sums[a][place], &other = m_sums[b][place];
        float sum = 0;
        for (std::size_t i = 0; i < one.values.size(); ++i)
            sum += std::pow(one.values[i] / std::max(one.count, 1.0f) - other.values[i] / std::max(other.count, 1.0f), 2.0f);
        return std::sqrt(sum);
    };
    std::ostringstream text;
    text << unitsel::languageIDToString(phones[0].language) << " custom " << phones.size() + 1;
    for (const datakit::UnitPhone& phone : phones)
        text << ' ' << (phone.name == "_" ? "sil" : phone.name);
    text << ' ' << kNone << '\n';
    for (std::size_t place = Start; place <= End; ++place)
        for (std::size_t a = 0; a <= phones.size(); ++a)
        {
            for (std::size_t b = 0; b <= phones.size(); ++b)
                text << distance(a, b, place) << ' ';
            text << '\n';
        }
    return text.str();
}

}
