/*
 * Maps category ids to names in small letters and relation names back to ids, both by position in
 * a table.
 */
#include "korean/text/parser/categories.h"

#include "util/ascii.h"

#include <algorithm>
#include <array>

namespace qlv::korean {

namespace {

// In the order of rel::Id.
constexpr std::string_view kRelations[] = {"aux", "equ", "func", "intra", "jcd", "jcm", "jco", "jcq", "jcs", "jct",
                                           "jpb", "jx",  "mdg",  "mod",   "nev", "para", "root", "spec", "unk"};
// Catches a missing or extra name, but not two that changed places: GetDepRelAddr answers the
// position itself as the id.
static_assert(std::size(kRelations) == rel::Count);

}

std::string_view CategoryName(int pos)
{
    static const auto names = [] {
        std::array<std::string, pos::Sorted> all;
        for (std::size_t i = 0; i < all.size(); ++i)
            for (const char letter : std::string_view(PosName[i]))
                all[i] += util::AsciiSmall(letter);
        return all;
    }();
    // Points into the static table, so the view stays valid.
    return pos >= 0 && pos < pos::Sorted ? names[static_cast<std::size_t>(pos)] : std::string_view();
}

int GetDepRelAddr(std::string_view name)
{
    const auto found = std::ranges::find(kRelations, name);
    return found == std::end(kRelations) ? -1 : static_cast<int>(found - kRelations);
}

}
