// Breaks that a voice's own rules ask for, before certain words. They come from cdp.dat.new;
// a voice may do without.
#pragma once

#include "korean/text/codes/data_files.h"
#include "korean/text/types/elist.h"

#include <optional>
#include <string_view>

namespace qlv::korean {

// A file that is damaged counts as none.
void LoadCDPData(const DataFiles& files);
void UnLoadCDPData();
bool HasPauseRules();

// The rules for this word; nothing when there are none.
std::optional<std::size_t> FindCDPEntry(std::string_view word);

enum class PauseContext : char { Word = ' ', Morpheme = '|' };

enum class PauseRule
{
    None,      // no rule fits
    Applied,
    Settled,   // applied, and the break stays as it is from now on
};
PauseRule MatchCDPRule(EojeolNode& eojeol, std::size_t entry, PauseContext context);

}
