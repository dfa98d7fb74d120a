// French. Words are said as their neighbours ask for: "les amis" has a z, "six jours" lacks
// the x.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

namespace qlv::european {

class CFrench : public frontend::CLanguageDependent
{
public:
    explicit CFrench(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::uint32_t PreTokenize() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t PostPhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view sentence, std::size_t offset) override;

protected:
    // Whether voices made of recorded units get "arc-en-ciel" and "aujourd'hui" in one piece.
    virtual bool KeepsWordsWhole() const;

private:
    void Pronounce(frontend::CWord& word);
    void PronouncePart(frontend::CWord& word, std::string_view part, std::string_view wholeText);
    void Attach(frontend::CWord& word, std::string_view text, std::vector<std::uint16_t>& ids);
};

class CCAFrench : public CFrench
{
public:
    using CFrench::CFrench;

    // Its phonemes tell their kind otherwise; syllables end where they do in France.
    bool bFricative(std::uint16_t id) const override;
    bool bGlide(std::uint16_t id) const override { return KindOf(id) == 0x2000 || KindOf(id) == 0x4400 || KindOf(id) == 0x4600; }
    bool bNasal(std::uint16_t id) const override { return KindOf(id) == 0x4200; }
    bool bPlosive(std::uint16_t id) const override { return KindOf(id) == 0x4000; }

protected:
    bool KeepsWordsWhole() const override { return false; }

private:
    static constexpr std::uint16_t KindOf(std::uint16_t id) { return id & 0xFF00; }
};

}
