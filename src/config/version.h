// The version that hosts see.
#pragma once

namespace qlv::config {

constexpr const char* kVersion = "20.01.08(1909)";

}
