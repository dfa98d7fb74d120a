// Romanian: words bring their stress along; small words lose it.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CRomanian : public CLanguageDependent_1
{
public:
    explicit CRomanian(frontend::Context& context);
    std::size_t LettersSaid(const frontend::LetterRow& row) const override;

protected:
    void AssignStress() override;
    bool bSyllableNucleus(std::uint16_t id) const override;
};

}
