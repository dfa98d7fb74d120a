// How much phones of a voice differ, so that one can stand in for another whose recordings
// are missing.
#pragma once

#include "unitsel/modules/diphone_db.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <string_view>

namespace qlv::unitsel {

class CPhoneDistances
{
public:
    using Row = std::map<std::uint16_t, std::array<float, 3>>;  // by the other phone; a value for each PhoneDistanceType
    using FindPhone = std::function<std::uint16_t(const TPhone& phone)>;

    // Blocks of: language, alphabet, number of phones, their names, and a matrix for each type.
    // What comes behind the first fault is left out.
    void Parse(std::string_view text, const FindPhone& findPhone);

    const Row* Find(std::uint16_t phone) const;

private:
    std::map<std::uint16_t, Row> m_rows;
};

}
