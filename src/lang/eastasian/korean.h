// Korean. Words are what stands between blanks, with particles and endings. Latin words in
// them are written in Hangul first; then each word is cut into morphemes, whose parts of
// speech help to tell how the letters sound.
#pragma once

#include "frontend/language_dependent.h"
#include "lang/eastasian/korean_break_model.h"
#include "lang/eastasian/korean_letters.h"
#include "lang/eastasian/korean_phrasing.h"
#include "lang/eastasian/korean_sound_rules.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace qlv::frontend { class CDecisionTree; }

namespace qlv::eastasian {

class CKorean final : public frontend::CLanguageDependent
{
public:
    explicit CKorean(frontend::Context& context);

    void _SetPhonemeInfo() override {}  // none of its steps asks for classes of phonemes
    std::uint32_t _Load() override;
    std::uint32_t _LoadCopy(const frontend::ILanguageDependent& source) override;

    // korean_sentences.cpp
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;
    bool UtteranceBreak_WhetherToBreak_HANGUL_SPACE(std::string_view text, std::size_t offset) override;
    bool UtteranceBreak_GoesOnBehindMark(std::string_view text, std::size_t offset) override;
    std::uint32_t Sentence_Type(frontend::_eTypeSentence& type, std::string_view sentence) override;

    std::uint32_t PreTokenize() override;
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& parameter) override;
    std::uint32_t PostNormalize() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;          // korean_morphemes.cpp
    std::uint32_t PostPoSTag() override;      // korean_pauses.cpp
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;     // korean_pauses.cpp

    // Another way to find the breaks, for language data that have a model for it: first a tree of
    // exceptions, then the model. Answers 0 or a code.
    std::uint32_t PhraseBreakCRF();

    std::uint32_t GenerateLabel() override;
    std::uint32_t GenerateBorderLabel();      // other labels, for voices that want to know what parts phonemes
    std::uint32_t GenerateXML() override;     // korean_texts.cpp
    std::uint32_t GeneratePhonemeLabel() override;
    std::uint32_t Phoneticize() override;

private:
    // What is made of the language's data once, and shared by copies for other threads.
    struct Models
    {
        CG2PRules sound_rules;
        TPhrasingModel phrasing;
        bool has_phrasing = false;
        CPBCRF breaks;
        std::uint32_t breaks_result = 0;  // of loading it; only those who ask for it need it
        std::map<std::string, std::uint8_t, std::less<>> tags;  // by name
    };

    bool GoesOnBehindDots(std::string_view before, std::string_view behind) const;
    bool GoesOnBehindQuotation(std::string_view before, std::string_view behind) const;
    void PartCompound(std::string_view text, std::size_t begin);
    bool IsName(std::string_view text) const;
    bool IsTitle(std::string_view text) const;
    bool IsForeignName(const frontend::CWord& word) const;
    void PredictBreaks();
    std::uint32_t PhraseBreakException(const frontend::CDecisionTree& tree);

    std::shared_ptr<const Models> m_models = std::make_shared<Models>();
    KoreanLetters m_letters;
    std::u16string m_sounds;  // what is heard of the sentence: codes as in KoreanLetters
};

}
