#include "util/wildcards.h"

namespace qlv::util {

bool HTS_pattern_match(std::string_view label, std::string_view pattern)
{
    // Goes back to the last '*' when the text behind it doesn't match.
    std::size_t l = 0, p = 0, star = std::string_view::npos, restart = 0;
    while (l < label.size())
    {
        if (p < pattern.size() && pattern[p] == '*')
        {
            star = p++;
            restart = l;
        }
        else if (p < pattern.size() && (pattern[p] == '?' || pattern[p] == label[l]))
        {
            ++p;
            ++l;
        }
        else if (star != std::string_view::npos)
        {
            p = star + 1;
            l = ++restart;
        }
        else
            return false;
    }
    return pattern.find_first_not_of('*', p) == std::string_view::npos;
}

}
