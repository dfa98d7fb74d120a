// Korean texts for people: in messages of tests, and in what tools print.
#pragma once

#include <string>
#include <string_view>

namespace qlv::datakit {

// A KS text in UTF-8. Bytes that are no character become "?".
std::string Utf8(std::string_view ks);

}
