// Pronounces words that no lexicon knows, by a decision tree for each letter. All
// models only read while they work, so that several threads may share one.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/codes.h"
#include "util/byte_reader.h"
#include "util/number_map.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace qlv::frontend {

constexpr std::uint32_t kLetterToSoundOddSize = 15045;  // no whole number of 4-byte words

// Its trees may ask for the letters around, at any distance, for the beginning and the
// end of the word, and for the phonemes found so far.
class CCART_G2P
{
public:
    // Arguments of questions have so many bytes, or the number in the upper half of that of the questions.
    static constexpr std::uint32_t kLongestArgument = 32;

    // False for a damaged model; then the object stays as it was.
    bool Load(CBlock model) { return Load(std::move(model), false); }

    // The names of the phonemes, with a blank between them. Unknown letters are read without their accents, or dropped.
    std::string Process(std::string_view word) const;

protected:
    using Indexes = std::vector<std::uint8_t>;  // of symbols, from 1
    enum class Questions { OfLetters, OfSymbols };

    bool Load(CBlock model, bool isWide);

    std::uint8_t FindSymbol(const std::string& name) const;   // 0 for an unknown symbol
    std::uint8_t FindLetter(std::uint32_t small) const;       // the same for one of a single letter

    std::string Predict(const Indexes& symbols, Questions questions) const;

private:
    // As they are stored, at any byte.
    struct [[gnu::packed]] NarrowNode
    {
        std::uint16_t question, yes, no;  // a question past the last: a leaf
        std::uint8_t phoneme, unused;
    };
    struct [[gnu::packed]] WideNode
    {
        std::uint16_t question, unused;
        std::uint32_t yes, no;
        std::uint8_t phoneme, rest[3];
    };
    // The argument is a set of indexes, a bit for each, or a row of them. It may lack zeros at its end.
    struct Question
    {
        char letter;
        std::int8_t distance;
        std::span<const std::uint8_t> argument;
    };
    struct Model
    {
        CBlock block;  // where nodes and questions lie
        std::vector<std::uint32_t> roots;  // by symbol
        std::span<const NarrowNode> nodes;  // of one kind or the other
        std::span<const WideNode> wide_nodes;
        std::span<const std::uint8_t> questions;  // each with `argument_size` bytes behind letter and distance
        std::size_t argument_size = 0;
        std::uint32_t question_count = 0;
        std::vector<std::string> symbols;   // sorted
        util::CNumberMap letters;  // the indexes of those that are one, by their codes in lower case
        std::vector<std::string> phonemes;
        std::uint8_t no_phoneme = 0;        // the index of "~", which stands before the word
        std::uint8_t silent = 0;            // the index of "-"
    };

    template<class Node>
    static bool ReadNodes(util::CByteReader& in, std::uint32_t count, std::uint32_t questions, std::span<const Node>& nodes);

    template<class Node>
    std::uint8_t PhonemeAt(std::span<const Node> nodes, std::uint32_t node, const Indexes& symbols, const Indexes& phonemes, Questions questions) const;
    Question QuestionAt(std::uint32_t number) const;
    bool IsTrue(const Question& question, const Indexes& symbols, const Indexes& phonemes, Questions questions) const;

    Model m_model;
};

// The same for larger trees, which may also cut a row of phonemes into syllables.
class CCART_G2P_A : public CCART_G2P
{
public:
    bool Load(CBlock model) { return CCART_G2P::Load(std::move(model), true); }

    // From and to names with blanks between them.
    std::string Syllabify(std::string_view symbols) const;
};

// Its trees see some letters on both sides, in lower case and one byte each.
class CCART_FG2P
{
public:
    bool Load(CBlock model);

    std::string Process(std::string_view word, std::uint32_t language) const;

private:
    // A number that the trees say for a letter: what it sounds like, 0 for nothing.
    std::uint8_t ApplyRules(std::string_view window, std::uint32_t root) const;
    std::uint32_t RootOf(char letter) const;

    template<class T>
    T At(std::uint64_t place) const;  // 0 past the end

    std::size_t m_context = 0;      // letters on each side
    std::size_t m_right_start = 0;  // 0: the letter itself counts among those to its right
    std::uint64_t m_sounds = 0, m_letters = 0, m_roots = 0, m_nodes = 0;  // places in the body; no letters: 0
    CBlock m_body;
};

// One of them, as a language's data hold it.
class CCART
{
public:
    // `kind` is the tag of the data's chunk, 0xAB000401 to 0xAB000406. Answers 0 or a
    // code; then the object stays as it was.
    std::uint32_t Load(std::uint32_t kind, const CBlock& model);
    bool IsValid() const { return m_model.index() != 0; }
    bool MindsLanguage() const { return std::holds_alternative<CCART_FG2P>(m_model); }

    // Empty without a model or a known letter.
    std::string Process(std::string_view word, std::uint32_t language) const;

    // Empty unless the model is a CCART_G2P_A.
    std::string Syllabify(std::string_view symbols) const;

private:
    std::variant<std::monostate, CCART_G2P, CCART_G2P_A, CCART_FG2P> m_model;
};

}
