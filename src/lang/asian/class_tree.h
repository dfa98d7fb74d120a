// The small trees that Hindi keeps beside its other data. A question is whether a text is the
// same as another.
#pragma once

#include "util/byte_reader.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::asian {

class CClassTree
{
public:
    // False for a damaged tree; then it stays as it was.
    bool Load(std::span<const std::byte> data);

    // What the leaf says; nothing where the tree has none.
    std::string_view Ask(std::span<const std::string> features) const;

private:
    static constexpr std::uint8_t kLeaf = 0xFF;

    struct Node
    {
        std::uint8_t feature = kLeaf;
        std::uint16_t no = 0;     // where to go on; a yes goes to the next node
        std::string value = {};   // of the leaf, or to compare with
    };
    std::vector<Node> m_nodes;
};

}
