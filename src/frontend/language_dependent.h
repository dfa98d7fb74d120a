// What a language does differently. To add one, derive from CLanguageDependent,
// override the steps that it does in its own way, and enter it in the languages.cpp of its
// folder in lang/. Its steps may call single ones of the generic steps (see steps.h), or
// build on the parts that these are made of:
//
//     where sentences end           text/sentences.h
//     words of a run of text        text/word_maker.h
//     parts of speech, breaks       words/tree_models.h
//     phonemes                      words/pronunciation.h, words/word_pieces.h
//     syllables                     words/syllables.h
//     phrases and pauses            words/phrase_builder.h
//     labels                        labels/label_layout.h
#pragma once

#include "frontend/context.h"
#include "frontend/text/drawn_out.h"
#include "frontend/text/lexer_mode.h"
#include "frontend/words/named_sounds.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::frontend {

struct _sTypeParameterForAddNewWords;

constexpr std::uint32_t kStepNotHandled = 12001;
constexpr std::uint32_t kLanguageUnknown = 12100;  // no class for it
constexpr std::uint32_t kLanguageNotMade = 12101;

// The steps from a sentence to its labels, in their order. Each answers 0 when it is
// done, kStepNotHandled to leave the work to others, or a code that ends the sentence.
class ILinguisticProcess
{
public:
    virtual ~ILinguisticProcess() = default;

    virtual std::uint32_t PreTokenize() { return kStepNotHandled; }  // rewrites the sentence
    virtual std::uint32_t Tokenize() { return kStepNotHandled; }
    virtual std::uint32_t PostTokenize() { return kStepNotHandled; }
    virtual std::uint32_t PreNormalize() { return kStepNotHandled; }
    virtual std::uint32_t Normalize() { return kStepNotHandled; }    // makes words
    virtual std::uint32_t PostNormalize() { return kStepNotHandled; }
    virtual std::uint32_t PrePoSTag() { return kStepNotHandled; }
    virtual std::uint32_t PoSTag() { return kStepNotHandled; }
    virtual std::uint32_t PostPoSTag() { return kStepNotHandled; }
    virtual std::uint32_t PreG2P() { return kStepNotHandled; }
    virtual std::uint32_t G2P() { return kStepNotHandled; }          // gives words their phonemes
    virtual std::uint32_t PostG2P() { return kStepNotHandled; }
    virtual std::uint32_t PreSyllabify() { return kStepNotHandled; }
    virtual std::uint32_t Syllabify() { return kStepNotHandled; }
    virtual std::uint32_t PostSyllabify() { return kStepNotHandled; }
    virtual std::uint32_t PrePhraseBreak() { return kStepNotHandled; }
    virtual std::uint32_t PhraseBreak() { return kStepNotHandled; }  // makes phrases and pauses
    virtual std::uint32_t PostPhraseBreak() { return kStepNotHandled; }
    virtual std::uint32_t PreTone() { return kStepNotHandled; }
    virtual std::uint32_t Tone() { return kStepNotHandled; }
    virtual std::uint32_t PostTone() { return kStepNotHandled; }

    // One of the first three writes the result; the last adds a transcription.
    virtual std::uint32_t PreGenerateLabel() { return kStepNotHandled; }
    virtual std::uint32_t GenerateLabel() { return kStepNotHandled; }
    virtual std::uint32_t PostGenerateLabel() { return kStepNotHandled; }
    virtual std::uint32_t PreGenerateXML() { return kStepNotHandled; }
    virtual std::uint32_t GenerateXML() { return kStepNotHandled; }
    virtual std::uint32_t PostGenerateXML() { return kStepNotHandled; }
    virtual std::uint32_t PreGeneratePhonemeLabel() { return kStepNotHandled; }
    virtual std::uint32_t GeneratePhonemeLabel() { return kStepNotHandled; }
    virtual std::uint32_t PostGeneratePhonemeLabel() { return kStepNotHandled; }
    virtual std::uint32_t PrePhoneticize() { return kStepNotHandled; }
    virtual std::uint32_t Phoneticize() { return kStepNotHandled; }
    virtual std::uint32_t PostPhoneticize() { return kStepNotHandled; }
};

// A sentence in a text: bytes to skip, then its own.
struct SentenceCut
{
    std::size_t skipped = 0;
    std::size_t length = 0;
};

class ILanguageDependent : public ILinguisticProcess
{
public:
    virtual std::uint32_t GetLexerMode() const = 0;
    virtual std::string_view GetSoundNames() const { return {}; }  // that its rules ask for, see words/named_sounds.h

    // Classes of phonemes, by their ids.
    virtual bool bR(std::uint16_t id) const = 0;
    virtual bool bNG(std::uint16_t id) const = 0;
    virtual bool bNF(std::uint16_t id) const = 0;
    virtual bool bSemiVowel(std::uint16_t id) const = 0;
    virtual bool bVowel(std::uint16_t id) const = 0;
    virtual bool bConsonant(std::uint16_t id) const = 0;
    virtual bool bCoda(std::uint16_t id) const = 0;
    virtual bool bLongVowel(std::uint16_t id) const = 0;
    virtual bool bVowelStress1(std::uint16_t id) const = 0;
    virtual bool bVowelStress2(std::uint16_t id) const = 0;
    bool bConsonantNotCoda(std::uint16_t id) const { return bConsonant(id) && !bCoda(id); }
    bool bConsonantNotNG(std::uint16_t id) const { return bConsonant(id) && !bNG(id); }
    bool bConsonantNotNF(std::uint16_t id) const { return bConsonant(id) && !bNF(id); }
    bool bVowelSemivowel(std::uint16_t id) const { return bVowel(id) || bSemiVowel(id); }
    std::uint8_t GetVowel_Stress(std::uint16_t id) const { return bVowelStress1(id) ? 1 : bVowelStress2(id) ? 2 : 0; }

    // Set-up, in this order. _Load builds what the language keeps beside its data file,
    // which is loaded by then; a copy for another thread takes that from its source.
    virtual void _SetPhonemeInfo() = 0;
    virtual std::uint32_t _Load() { return 0; }
    virtual std::uint32_t _LoadCopy(const ILanguageDependent& /*source*/) { return _Load(); }

    virtual void Reset() {}  // after each sentence

    // Cutting sentences off the text that is left: the whole cut, its beginning or its end.
    virtual std::uint32_t UtteranceBreak(std::string_view /*text*/, SentenceCut&) { return kStepNotHandled; }
    virtual std::uint32_t Sentence_Begin(std::string_view /*text*/, std::size_t& /*skipped*/) { return kStepNotHandled; }
    virtual std::uint32_t Sentence_End(std::string_view /*text*/, std::size_t& /*length*/) { return kStepNotHandled; }
    virtual std::uint32_t Sentence_Type(_eTypeSentence&, std::string_view /*sentence*/) { return kStepNotHandled; }

    // Whether the sentence ends at the stop, or the blank, at `offset`.
    virtual bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view /*text*/, std::size_t /*offset*/) { return false; }
    virtual bool UtteranceBreak_WhetherToBreak_HANGUL_SPACE(std::string_view /*text*/, std::size_t /*offset*/) { return false; }

    // Whether the sentence goes on behind the mark at `offset`, which ends one by the rules for all languages.
    virtual bool UtteranceBreak_GoesOnBehindMark(std::string_view /*text*/, std::size_t /*offset*/) { return false; }

    // How many letters are said of a row in a word: one of those that only draw it out, as in "sooo".
    virtual std::size_t LettersSaid(const LetterRow& row) const { return row.LettersSaid(); }

    // Makes words of a text that the token patterns wrote.
    virtual std::uint32_t Normalize_AddNewWords(const _sTypeParameterForAddNewWords&) { return kStepNotHandled; }

    // The phoneme names of an ending such as "'s", as it sounds behind the word's last
    // phoneme so far.
    virtual std::uint32_t G2P_ProcessApostrophe(CWord&, std::string_view /*ending*/, std::string& /*names*/) { return kStepNotHandled; }
};

// Masks that a phoneme's id must hold whole, and single ids; 0 for what the language
// lacks.
struct PhonemeInfo
{
    std::uint16_t semivowel = 0, vowel = 0, consonant = 0, coda = 0;
    std::uint16_t long_vowel = 0, stress1 = 0, stress2 = 0, syllabic_sonorant = 0;
    std::uint16_t r = 0, ng = 0, nf = 0;  // single ids
    std::uint16_t fricative = 0, glide = 0, nasal = 0, plosive = 0, trill = 0, cvox = 0, schwa = 0;
};
constexpr PhonemeInfo kDefaultPhonemeInfo = {
    .semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .coda = 0x4100,
    .long_vowel = 0x9000, .stress1 = 0x8100, .stress2 = 0x8200, .r = 0x410C, .ng = 0x4114};

// The base of all language classes: asks a table for the class of a phoneme.
class CLanguageDependent : public ILanguageDependent
{
public:
    explicit CLanguageDependent(Context& context, std::uint32_t lexerMode = LEXER_all, std::string_view sounds = {})
        : m_context(context), m_utterance(context.utterance), m_lexer_mode(lexerMode), m_sounds(sounds) {}

    std::uint32_t GetLexerMode() const override { return m_lexer_mode; }
    std::string_view GetSoundNames() const override { return m_sounds.Names(); }
    bool bR(std::uint16_t id) const override { return id != 0 && id == m_phoneme_info.r; }
    bool bNG(std::uint16_t id) const override { return id != 0 && id == m_phoneme_info.ng; }
    bool bNF(std::uint16_t id) const override { return id != 0 && id == m_phoneme_info.nf; }
    bool bSemiVowel(std::uint16_t id) const override { return Has(id, m_phoneme_info.semivowel); }
    bool bVowel(std::uint16_t id) const override { return Has(id, m_phoneme_info.vowel); }
    bool bConsonant(std::uint16_t id) const override { return Has(id, m_phoneme_info.consonant); }
    bool bCoda(std::uint16_t id) const override { return Has(id, m_phoneme_info.coda); }
    bool bLongVowel(std::uint16_t id) const override { return Has(id, m_phoneme_info.long_vowel); }
    bool bVowelStress1(std::uint16_t id) const override { return Has(id, m_phoneme_info.stress1); }
    bool bVowelStress2(std::uint16_t id) const override { return Has(id, m_phoneme_info.stress2); }
    virtual bool bSyllabicSonorant(std::uint16_t id) const { return Has(id, m_phoneme_info.syllabic_sonorant); }
    virtual bool bFricative(std::uint16_t id) const { return Has(id, m_phoneme_info.fricative); }
    virtual bool bGlide(std::uint16_t id) const { return Has(id, m_phoneme_info.glide); }
    virtual bool bNasal(std::uint16_t id) const { return Has(id, m_phoneme_info.nasal); }
    virtual bool bPlosive(std::uint16_t id) const { return Has(id, m_phoneme_info.plosive); }
    virtual bool bTrill(std::uint16_t id) const { return Has(id, m_phoneme_info.trill); }
    virtual bool bCVOX(std::uint16_t id) const { return Has(id, m_phoneme_info.cvox); }
    virtual bool bSchwa(std::uint16_t id) const { return Has(id, m_phoneme_info.schwa); }

    // A language with other phoneme classes fills m_phoneme_info itself.
    void _SetPhonemeInfo() override { m_phoneme_info = kDefaultPhonemeInfo; }
    std::uint32_t _Load() override;  // finds m_sounds; one with sounds that overrides it calls it

protected:
    static bool Has(std::uint16_t id, std::uint16_t mask) { return mask != 0 && (id & mask) == mask; }

    const CLanguageData& Data() const { return *m_context.data; }

    Context& m_context;          // the front end's
    CUtterance& m_utterance;     // within it
    std::uint32_t m_lexer_mode;
    CNamedSounds m_sounds;
    PhonemeInfo m_phoneme_info;  // all 0 until _SetPhonemeInfo
};

}
