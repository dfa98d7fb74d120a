// How much phones sound alike at their start, middle and end: so a voice finds stand-ins for
// diphones that it lacks.
#pragma once

#include "datakit/unit_voice.h"
#include "unitkit/diphone_recordings.h"

#include <array>
#include <string>
#include <vector>

namespace qlv::unitkit {

class CPhoneSpectra
{
public:
    enum Place { Start, Middle, End };

    explicit CPhoneSpectra(std::size_t phones) : m_sums(phones) {}
    void Add(std::size_t phone, Place place, const Spectrum& spectrum);

    // The text of the voice's file "phonedist".
    std::string WriteDistances(const std::vector<datakit::UnitPhone>& phones) const;

private:
    struct Sum
    {
        Spectrum values = {};
        float count = 0;
    };
    std::vector<std::array<Sum, 3>> m_sums;
};

}
