// Russian. Words in Latin letters are read as English ones, with Russian sounds. Prepositions
// sound as the next word asks for: "с другом" has a z.
#pragma once

#include "frontend/language_dependent.h"
#include "lang/european/stress_marks.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::european {

class CRussian : public frontend::CLanguageDependent
{
public:
    explicit CRussian(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::uint32_t PreTokenize() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;
    std::uint32_t PostG2P() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

private:
    std::string ReadEnglishWordToCyrillicWord(std::string_view word, std::uint8_t pos) const;
    bool IsStressedAt(const frontend::CWord& word, std::size_t place) const;
    std::string ReadStressedAt(std::string_view word, std::size_t place) const;

    CStressMarks m_stress_marks;
};

}
