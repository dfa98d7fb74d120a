// Hindi. Its words are known in IT3, see frontend/text/devanagari.h.
#pragma once

#include "frontend/language_dependent.h"
#include "lang/asian/class_tree.h"

#include <cstdint>
#include <string_view>

namespace qlv::asian {

constexpr std::uint32_t kHindiBadTrees = 14003;
constexpr std::uint32_t kHindiNoTrees = 14005;

class CHindi : public frontend::CLanguageDependent
{
public:
    explicit CHindi(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::uint32_t _Load() override;

    std::uint32_t PostTokenize() override;   // to IT3
    std::uint32_t PrePoSTag() override;      // reads Hangul
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;         // decides which words are spelled
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PostSyllabify() override;  // stress, and a name for what the word ends with
    std::uint32_t PhraseBreak() override;
    std::uint32_t Tone() override;           // accents
    std::uint32_t GenerateLabel() override;

private:
    void Pronounce(frontend::CWord& word);
    void PronouncePiece(frontend::CWord& word, std::string_view piece, bool isTyped);
    const char* TagOf(const frontend::CWord* word) const;

    CClassTree m_breaks, m_accents;
};

}
