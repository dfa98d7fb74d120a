// How decision trees of voices ask for labels.
#pragma once

#include <string_view>

namespace qlv::util {

// '*' stands for any text, '?' for one character.
bool HTS_pattern_match(std::string_view label, std::string_view pattern);

}
