// US English for dictionaries: reads an entry, or the phonemes behind "//" in it.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>
#include <optional>
#include <string>

namespace qlv::european {

class CDictionaryUSEnglish : public frontend::CLanguageDependent
{
public:
    explicit CDictionaryUSEnglish(frontend::Context& context) : CLanguageDependent(context) {}

    void Reset() override { m_phonemes.reset(); }
    std::uint32_t Tokenize() override;
    std::uint32_t PreG2P() override;
    std::uint32_t G2P() override;
    std::uint32_t GenerateLabel() override;

private:
    std::optional<std::string> m_phonemes;  // their names, if the sentence has "//"
};

}
