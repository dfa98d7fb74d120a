#include "unitsel/modules/inventory/phone_distances.h"

#include "unitsel/modules/inventory/text_table.h"
#include "unitsel/service/languages.h"

#include <string>
#include <vector>

namespace qlv::unitsel {

void CPhoneDistances::Parse(std::string_view text, const FindPhone& findPhone)
{
    for (;;)
    {
        const std::string language(ReadWord(text)), alphabet(ReadWord(text));
        std::uint32_t count = 0;
        if (!ReadNumber(text, count))
            return;
        std::vector<std::uint16_t> phones;
        while (phones.size() < count)
        {
            const std::string_view name = ReadWord(text);
            if (name.empty())
                return;
            phones.push_back(findPhone({languageIDFromString(language.c_str()), alphabetIDFromString(alphabet.c_str()),
                                        name == "sil" ? "_" : name == "sp" ? "#" : std::string(name)}));
        }
        for (std::size_t type = 0; type < 3; ++type)
            for (const std::uint16_t from : phones)
                for (const std::uint16_t to : phones)
                    if (!ReadNumber(text, m_rows[from][to][type]))
                        return;
    }
}

const CPhoneDistances::Row* CPhoneDistances::Find(std::uint16_t phone) const
{
    const auto row = m_rows.find(phone);
    return row == m_rows.end() ? nullptr : &row->second;
}

}
