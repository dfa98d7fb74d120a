#include "korean/text/pronunciation/foreign_words.h"

#include "korean/text/pronunciation/junctions.h"

namespace qlv::korean {

namespace {

// The names of the letters.
constexpr const char* ABCD[] = {"ei", "bi", "xi", "di", "i", "ep_", "j+", "eici", "ai", "jei", "kei", "eL", "eM",
                                "eN", "o", "pi", "kyu", "aL", "ex_", "ti", "yu", "b_i", "f^b_Lryu", "eKx_", "wai", "ji"};

}

std::string ReadEnglish(const ElistMorph& word)
{
    std::string phones;
    for (const char c : word.text)
        if (const char letter = static_cast<char>(c | 0x20); letter >= 'a' && letter <= 'z')
            AppendPTSymbol(phones, ABCD[letter - 'a']);
    return phones;
}

}
