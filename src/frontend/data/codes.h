// What loading a language's data file answers when it fails.
#pragma once

#include <cstdint>

namespace qlv::frontend {

constexpr std::uint32_t kDataNotOpened = 15001;
constexpr std::uint32_t kDataEmpty = 15002;
constexpr std::uint32_t kDataNoEnd = 15003;       // the file stops between chunks
constexpr std::uint32_t kDataTwice = 15004;       // a second chunk for the same thing
constexpr std::uint32_t kDataNoSize = 15005;
constexpr std::uint32_t kDataEmptyChunk = 15006;
constexpr std::uint32_t kDataDamaged = 15008;     // a chunk is cut off, or can't be what it says
constexpr std::uint32_t kDataUnknownTag = 15010;
constexpr std::uint32_t kDataNoPhonemes = 15011;
constexpr std::uint32_t kDataNoLabels = 15012;
constexpr std::uint32_t kDataNoTags = 15013;

}
