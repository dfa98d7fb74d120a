#include "korean/text/ktagger/tags.h"

#include <algorithm>
#include <iterator>

namespace qlv::korean {

const char TagName[tag::Count][8] = {
    "NCA", "NCS", "NCD", "NCN", "NQ", "NBU", "NBN", "NPP", "NPD", "NN",
    "PVD", "PVG", "PAD", "PAA", "PX", "PB", "MMD", "MMA", "MDD", "MDJW",
    "MDJS", "MDG", "II", "JCS", "JCO", "JCC", "JCM", "JCV", "JCD", "JCJ",
    "JCT", "JCQ", "JP", "JX", "EP", "ECS", "ECX", "ETN", "ETM", "ETD",
    "EF", "XP", "XSN", "XSV", "XSM", "XSA", "NN?", "V?", "SF", "SP",
    "SL", "SR", "SD", "SC", "SU", "SY", "F", "SPACE", "UNK", "$$",
    "@@",
};

const char* const PosName[pos::Count] = {
    "DCARE", "ECS", "ECX", "EF", "EP", "ETD", "ETM", "ETN", "F", "II",
    "JCC", "JCD", "JCJ", "JCM", "JCO", "JCQ", "JCS", "JCT", "JCV", "JP",
    "JPB", "JX", "MDD", "MDG", "MDJS", "MDJW", "MMA", "MMD", "N*", "NBN",
    "NBU", "NCA", "NCD", "NCN", "NCS", "NN", "NPD", "NPP", "NQ", "P*",
    "PAA", "PAD", "PB", "PVD", "PVG", "PX", "SC", "SD", "SF", "SL",
    "SP", "SR", "SU", "SY", "UNK", "XP", "XSA", "XSM", "XSN", "XSV",
    "XUA", "NN0", "SYL", "WW", "SYD",
};

// The data files hold these sets as numbers.
static_assert(p_n == 0x00000400000003FF && p_n0 == 0x3FF && p_n1 == 0x3DF && p_n2 == 0x39F && p_n3 == 0x1DF);
static_assert(p_nb == 0x60 && p_np == 0x180 && p_xsnb == 0x0000040000000020);
static_assert(p_p == 0x01E318000000FC00 && p_pv == 0x00A108000000CC00 && p_pa == 0x0142100000007000);
static_assert(p_pmain == 0x3C00 && p_xsp == 0x0000180000000000);
static_assert(p_m == 0x30000 && p_d == 0x3C0000 && p_mdi == 0x00002000007F0000);
static_assert(p_j == 0x00000002FF800000 && p_jpe == 0x000001FFFF800000);
static_assert(p_e == 0x000021FC00000000 && p_efinal == 0x000021F800000000);
static_assert(p_sev == 0x0003000000000000 && p_sd == 0x0018000000000000 && p_sbx == 0x0060000000000000);
static_assert(p_we == 0x001867FAFFFF03FF);
static_assert(f_e_pc == 0x00F00000 && f_e_cc == 0x0007C000 && f_p_pc == 0x1C00);
static_assert(f_v_l == 0x90 && f_v_i == 0x48 && f_v_r == 0x24);

std::optional<tag::Id> FindTag(std::string_view name)
{
    for (int id = 0; id < tag::Count; ++id)
        if (name == TagName[id])
            return static_cast<tag::Id>(id);
    return {};
}

int GetPosID(std::string_view tag)
{
    if (tag == TagName[tag::UNK])
        return pos::NCN;
    const auto* const found = std::find(std::begin(PosName), std::end(PosName), tag);
    return found == std::end(PosName) ? -1 : static_cast<int>(found - PosName);
}

int KomaRsc_IsTagName(std::string_view name)
{
    return FindTag(name).has_value();
}

}
