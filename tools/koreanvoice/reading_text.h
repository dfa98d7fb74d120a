// Chooses what the speaker reads: few sentences in which as many sounds as can be stand beside
// each other.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace qlv::koreanvoice {

// `text` is data/korean/generate.py's spacing.txt: a text, a tab and a weight in each line.
// Sentences of great weight come first: they are everyday ones.
std::vector<std::string> ChooseSentences(std::string_view text, std::size_t count);

}
