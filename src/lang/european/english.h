// English as it is spoken in four countries. They share all rules; what differs between
// them are the tables in english.cpp.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::european {

constexpr std::uint32_t kPhraseDamaged = 14028;  // the tree of fixed phrases has a malformed one

struct EnglishRegion;

class CEnglish : public frontend::CLanguageDependent
{
public:
    std::uint32_t PostTokenize() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;
    std::uint32_t PreSyllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t PostPhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    std::uint32_t GenerateXML() override;
    std::uint32_t GeneratePhonemeLabel() override;
    std::uint32_t Sentence_Begin(std::string_view text, std::size_t& skipped) override;
    bool UtteranceBreak_GoesOnBehindMark(std::string_view text, std::size_t offset) override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;
    std::size_t LettersSaid(const frontend::LetterRow& row) const override;
    std::uint32_t G2P_ProcessApostrophe(frontend::CWord& word, std::string_view ending, std::string& names) override;

protected:
    CEnglish(frontend::Context& context, const EnglishRegion& region);

private:
    std::uint32_t ReadFixedPhrases();
    void ReadUnknownWord(frontend::CWord& word) const;
    void SilenceR();
    void StressUnstressed();

    const EnglishRegion& m_region;
};

class CUSEnglish : public CEnglish
{
public:
    explicit CUSEnglish(frontend::Context& context);
};

class CGBEnglish : public CEnglish
{
public:
    explicit CGBEnglish(frontend::Context& context);
};

class CINEnglish : public CEnglish
{
public:
    explicit CINEnglish(frontend::Context& context);
};

class CAUEnglish : public CEnglish
{
public:
    explicit CAUEnglish(frontend::Context& context);
};

}
