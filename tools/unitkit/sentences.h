// Makes up what a voice reads, so that many pairs of sounds come in few sentences.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace qlv::unitkit {

// Sentences of words that people use. `read` tells the phones of a text. Words are the most
// frequent ones first.
std::vector<std::string> MakeSentences(const std::vector<std::string>& words, std::size_t count,
                                       const std::function<std::vector<std::string>(const std::string& text)>& read);

}
