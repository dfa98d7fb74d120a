// Reads numbers, dates, times and signs in Chinese words. Numbers are written in
// full-width characters; see gbk.h.
#pragma once

#include <string>
#include <string_view>

namespace qlv::mandarin {

std::string ChinesePreprocess_ReadNumber(std::string_view number);       // 110: one hundred and ten
std::string ChinesePreprocess_ReadDigits(std::string_view text);         // 110: one, one, zero
std::string ChinesePreprocess_ReadPhoneDigits(std::string_view text);    // the same with another word for one

// Reads all symbols between markers. `marked` may get markers, too, where only a part can
// be read at once: afterwards both texts have them at the same places.
void ChinesePreprocess_ReadTokens(std::string& normalised, std::string& marked);

}
