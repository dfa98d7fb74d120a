// What else the second front end for mainland Mandarin changes in a sentence, once numbers are settled: brackets
// become commas, and web addresses are spelled.
//
//     看《论语》     看,论语,
//     www.qlv.de     w w w 点 q l v 点 d e
#pragma once

#include "frontend/data/lexicon.h"

#include <string>

namespace qlv::eastasian {

std::string RewriteChinese(std::string sentence, const frontend::CLexicon& tables);

}
