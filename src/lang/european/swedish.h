// Swedish: small words lose their stress, and some endings a consonant.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CSwedish : public CLanguageDependent_1
{
public:
    explicit CSwedish(frontend::Context& context);
    std::uint32_t PreG2P() override;
    std::uint32_t PostSyllabify() override;

protected:
    void AssignStress() override;

private:
    void ReduceK();
};

}
