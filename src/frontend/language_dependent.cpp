#include "frontend/language_dependent.h"

#include "frontend/language_data.h"

namespace qlv::frontend {

std::uint32_t CLanguageDependent::_Load()
{
    m_sounds.Find(Data().m_phonemes);
    return 0;
}

}
