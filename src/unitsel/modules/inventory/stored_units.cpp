#include "unitsel/modules/inventory/stored_units.h"

#include "unitsel/modules/inventory/text_table.h"

#include <array>
#include <cstdio>

namespace qlv::unitsel {

char* TDiphoneInstanceDataDelegator::debugInfo(void* unit, char* buffer)
{
    const std::size_t sentence = getSentenceId(unit);
    if (!buffer || sentence == 0 || sentence > m_baseNames.size())
        return nullptr;
    std::snprintf(buffer, kDebugInfoSize, "db/%s/%d", m_baseNames[sentence - 1].c_str(), Of(unit).subIndex);
    return buffer;
}

bool TDiphoneInstanceDataDelegator::isGood(void* unit)
{
    if (IsBad(getId2(unit)))
        return false;
    const std::size_t sentence = getSentenceId(unit);
    return m_skippedNames.empty() || sentence == 0 || sentence > m_baseNames.size() ||
           !m_skippedNames.contains(m_baseNames[sentence - 1]);
}

void TDiphoneInstanceDataDelegator::loadBadUnits(std::string_view lines, std::uint32_t instanceCount)
{
    for (std::vector<bool>* const set : {&m_bad, &m_noLeftBreak, &m_noRightBreak})
        set->assign(std::size_t{instanceCount} + 1, false);
    while (!lines.empty())
    {
        std::string_view line = lines.substr(0, lines.find('\n'));
        lines.remove_prefix(std::min(line.size() + 1, lines.size()));
        std::array<int, 3> numbers = {};
        for (int& number : numbers)
            if (!ReadNumber(line, number))
                break;
        const auto [unit, left, right] = numbers;
        if (unit <= 0 || static_cast<std::size_t>(unit) > m_bad.size())
            continue;
        const auto id = static_cast<std::size_t>(unit) - 1;
        if (left == 0 && right == 0)
            m_bad[id] = true;
        else
        {
            m_noLeftBreak[id] = left != 0;
            m_noRightBreak[id] = right != 0;
        }
    }
}

}
