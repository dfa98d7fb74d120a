// Pauses where people write a blank, a wave, an emoji or the name of a sender instead of a comma.
#pragma once

#include "frontend/data/lexicon.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

// "生日快乐🎂 记得许愿" and "【京东】您的订单" get a comma, but "张三 先生" and "100 元" none. The language's tables tell
// which words go on behind a blank; without them, only emoji and senders get one.
std::string PauseAtGaps(std::string_view sentence, const frontend::CLexicon& tables);

}
