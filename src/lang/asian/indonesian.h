// Indonesian.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>
#include <string>

namespace qlv::asian {

class CIndonesian : public frontend::CLanguageDependent
{
public:
    explicit CIndonesian(frontend::Context& context) : CLanguageDependent(context, frontend::LEXER_plain) {}

    std::uint32_t PoSTag() override;
    std::uint32_t G2P() override;  // cuts syllables as well
    std::uint32_t Syllabify() override { return 0; }
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

private:
    std::string Pronounce(const frontend::CWord& word) const;
};

}
