#include "mandarin/tables/english_table.h"

namespace qlv::mandarin {

std::string_view FindEnglishWord(std::string_view) { return {}; }
bool IsSpelledWord(std::string_view) { return false; }

}
