// Text that was typed without blanks, as in short messages.
#pragma once

#include <string>
#include <string_view>

namespace qlv::korean {

// Loads how Korean is spaced from the folder "table" beside the voice's files. 1 for success,
// else 0. Shared with the text analysis, see text/normalise/word_spacing.h.
int LoadSMSDB();
void UnLoadSMSDB();

// The text (in EUC-KR) with blanks between its words and a line feed behind each line. It stays
// as it is when it has blanks enough, or when nothing is loaded.
std::string SMSToSpeech(std::string_view text);

}
