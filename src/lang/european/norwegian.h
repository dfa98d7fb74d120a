// Norwegian: r and s melt between some words ("har så").
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CNorwegian : public CLanguageDependent_1
{
public:
    explicit CNorwegian(frontend::Context& context);
    std::uint32_t PostSyllabify() override;

protected:
    bool bSyllableNucleus(std::uint16_t id) const override;

private:
    void ReduceRs();
};

}
