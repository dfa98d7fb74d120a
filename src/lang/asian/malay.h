// Malay, as it is spoken in Malaysia.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::asian {

class CMalay : public frontend::CLanguageDependent
{
public:
    explicit CMalay(frontend::Context& context) : CLanguageDependent(context, frontend::LEXER_plain) {}

    std::uint32_t PreTokenize() override;  // reads the digits of telephone numbers and the like
    std::uint32_t PoSTag() override;
    std::uint32_t G2P() override;          // cuts syllables as well
    std::uint32_t PostG2P() override { return 0; }
    std::uint32_t Syllabify() override { return 0; }
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

private:
    bool PronounceAsForeign(frontend::CWord& word);
    std::string Pronounce(const frontend::CWord& word) const;
};

// What is changed in a sentence before it is cut into tokens; `sentence` is all of it, where
// `text` is only a piece.
std::string RewriteMalay(std::string_view text, std::string_view sentence);

}
