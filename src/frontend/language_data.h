// Everything that a front end knows of one language, from its data file. Loaded once
// and then only read, also by front ends on other threads.
#pragma once

#include "frontend/data/automaton.h"
#include "frontend/data/block.h"
#include "frontend/data/codes.h"
#include "frontend/data/decision_tree.h"
#include "frontend/data/letter_to_sound.h"
#include "frontend/data/lexicon.h"
#include "frontend/data/resources.h"
#include "frontend/text/lexer.h"
#include "frontend/text/number_forms.h"
#include "frontend/text/patterns.h"
#include "frontend/words/foreign_letters.h"
#include "frontend/words/inflection.h"
#include "frontend/words/known_parts.h"
#include "frontend/words/word_stress.h"
#include "util/memo.h"
#include "util/region_file.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

// The chunks of the file: a tag, a size and the data of each, then DataTag::End.
enum class DataTag : std::uint32_t
{
    Phonemes = 0x00000001,
    Labels = 0x00000002,
    PoSTags = 0x00000003,
    PreTokenizer = 0x01000001,
    Lexer = 0x02000001,
    PatternIndex = 0x03000000,      // before the patterns
    Normalizer = 0x03000001,
    Lexicon = 0x03000002,
    Patterns = 0x03000003,
    NumberForms = 0x03000004,
    PoSLexicon = 0x08000002,        // and the second behind it
    G2PRules = 0xAB0000FF,
    G2PReadings = 0xAB000100,
    G2PLexicon = 0xAB000200,        // ten from here on
    G2PPronounceability = 0xAB000300,
    G2PLastLexicon = 0xAB000400,
    LetterToSound = 0xAB000401,     // six kinds from here on
    G2PKnownParts = 0xAB000500,
    G2PForeignLetters = 0xAB000501,
    G2PInflection = 0xAB000502,
    G2PStress = 0xAB000503,
    G2PJunctionWords = 0xAB000504,
    PhraseBreakModel = 0xC0000010,
    DecisionTree = 0xD0000001,      // ten from here on
    Additional = 0xE0000001,
    End = 0x12345678,
};

class CLanguageData
{
public:
    // Answers 0 or a code; then nothing is loaded.
    std::uint32_t Load(const std::optional<util::CRegionFile>& file);

    // How the letters of an unknown word sound: names of phonemes, with a blank between them.
    std::string ReadLetters(std::string_view word, std::uint32_t language) const
    {
        return m_letter_to_sound[0].Process(m_g2p_stress.Mark(word), language);
    }

    CPhonemeSet m_phonemes;
    CLabelSet m_labels;
    CPoSTagSet m_pos_tags;
    CDFA m_pre_tokenizer;
    CLexer m_lexer;
    CDFA m_normalizer;   // reads numbers
    CLexicon m_lexicon;
    CTokenPattern m_patterns;
    CNumberForms m_number_forms;
    std::array<CGPoS, 2> m_pos_lexicons;
    CG2PCharReading m_g2p_readings;
    static constexpr std::size_t kFirstForeignLexicon = 2, kForeignLexicons = 2;  // English words and the like
    static constexpr std::size_t kNameLexicon = 3;  // of them
    std::array<CG2PLexicon, 10> m_g2p_lexicons;  // the first that knows a word has it
    CG2PLexicon m_g2p_last_lexicon;
    CKnownParts m_g2p_known_parts;
    CInflection m_g2p_inflection;
    CDFA m_g2p_pronounceability;
    CWordStress m_g2p_stress;
    std::array<CCART, 2> m_letter_to_sound;  // for words that no lexicon knows; the second for foreign ones
    CForeignLetters m_g2p_foreign_letters;   // tell which names are
    std::array<CDecisionTree, 10> m_trees;

    // What pronunciation.cpp found out about words lately.
    util::CMemo<std::optional<std::vector<std::uint16_t>>> m_found_words;
    util::CMemo<std::string> m_read_words;
    util::CMemo<bool> m_known_parts;
    util::CMemo<CKnownParts::Names> m_read_parts;

    // What languages read themselves.
    CBlock m_g2p_rules;
    CBlock m_g2p_junction_words;
    CBlock m_phrase_break_model;
    CBlock m_additional;

private:
    CBlock m_pattern_index;

    std::uint32_t LoadChunks(const CBlock& file);
    std::uint32_t LoadChunk(std::uint32_t tag, const CBlock& data);
};

}
