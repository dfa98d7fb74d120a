// Japanese. Its words come from a dictionary of its own (japanese_dictionary.h); a tree tells
// their kana and what these sound like, a second one where the voice pauses.
#pragma once

#include "frontend/data/crf.h"
#include "frontend/language_dependent.h"
#include "lang/eastasian/japanese_brackets.h"
#include "lang/eastasian/japanese_dictionary.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::eastasian {

class CJapanese : public frontend::CLanguageDependent
{
public:
    explicit CJapanese(frontend::Context& context) : CLanguageDependent(context, frontend::LEXER_plain) {}

    std::uint32_t _Load() override;

    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;
    std::uint32_t Sentence_Type(frontend::_eTypeSentence& type, std::string_view text) override;
    std::uint32_t PreTokenize() override;
    std::uint32_t PreNormalize() override;
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& parameter) override;
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override { return 0; }  // the kana are syllables
    std::uint32_t PhraseBreak() override;
    std::uint32_t PostPhraseBreak() override;
    std::uint32_t Tone() override;
    std::uint32_t GenerateLabel() override;

private:
    static constexpr std::size_t kBreakLabels = 3;  // none, minor, major
    using BreakWeights = std::array<float, kBreakLabels>;

    std::uint32_t AddJapanese(const frontend::_sTypeParameterForAddNewWords& parameter);
    std::uint32_t AddHangul(const frontend::_sTypeParameterForAddNewWords& parameter);
    std::uint32_t AddLatin(const frontend::_sTypeParameterForAddNewWords& parameter);

    // The words of a text of kanji and kana as they sound without others around.
    std::vector<ReadWord> ReadText(std::string_view text) const;

    // The katakana of a text that holds other characters. Those that nobody can read stay.
    std::uint32_t ReadAsKatakana(std::string_view text, std::uint8_t partOfSpeech, std::string& katakana) const;
    std::uint32_t Pronounce(frontend::CWord& word) const;
    void AddSyllables(frontend::CWord& word);

    CWordDictionary m_dictionary;
    std::array<BreakWeights, kBreakLabels> m_edge_weights{};  // of each label before another
    frontend::CCRFData m_crf;
};

}
