#include "util/wildcards.h"

#include <algorithm>

namespace qlv::util {

bool HTS_pattern_match(std::string_view label, std::string_view pattern)
{
    // Goes back to the text behind the last '*' when it doesn't match.
    std::size_t l = 0, p = 0, behindStar = std::string_view::npos, restart = 0;
    while (l < label.size())
    {
        if (p < pattern.size() && pattern[p] == '*')
        {
            behindStar = ++p;
            restart = l;
        }
        else if (p < pattern.size() && (pattern[p] == '?' || pattern[p] == label[l]))
        {
            ++p;
            ++l;
            continue;
        }
        else if (behindStar != std::string_view::npos)
        {
            p = behindStar;
            ++restart;
        }
        else
            return false;

        // It can only begin where its first letter stands.
        if (p == pattern.size())
            return true;
        if (pattern[p] != '*' && pattern[p] != '?')
            restart = std::min(label.find(pattern[p], restart), label.size());
        l = restart;
    }
    return pattern.find_first_not_of('*', p) == std::string_view::npos;
}

}
