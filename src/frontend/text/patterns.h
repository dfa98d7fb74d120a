// The rules by which a language turns tokens into words: "$ 5" into "five dollars".
// A pattern names the types of some tokens in a row, what their texts must be like, and
// the actions that write the result. People write them as text, see data/README.md.
//
// Patterns apply in two phases. First they replace tokens by others, again and again
// until nothing changes, one turn of patterns after the other; then they write words.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/codes.h"
#include "frontend/records.h"
#include "frontend/text/pattern_index.h"
#include "frontend/text/pattern_tables.h"
#include "frontend/text/ssml.h"
#include "frontend/text/token_types.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace qlv::frontend {

class CDFA;
class CLexicon;
class CNumberForms;
class CUtterance;
class ILanguageDependent;
struct _sTypeParameterForAddNewWords;

constexpr std::uint32_t kNormalizerBadByte = 15015;    // the number reader has no arc for it
constexpr std::uint32_t kPatternNoTokenAction = 15036;
constexpr std::uint32_t kPatternNoWordAction = 15038;
constexpr std::uint32_t kPatternNoTable = 15040;       // a lookup in a table that the lexicon lacks

class CTokenPattern
{
public:
    // Answers 0 or kDataDamaged; then it stays as it was. Without their index the patterns are tried one by one.
    std::uint32_t Load(CBlock block, const CBlock& index = {});
    bool IsLoaded() const { return !m_tables.patterns.empty(); }

    // Makes the words of the sentence from its tokens. The reader of numbers and the
    // lexicon may be empty: their actions then write nothing.
    std::uint32_t Process(ILanguageDependent& language, CUtterance& utterance, const CDFA& reader, const CLexicon& lexicon,
                          const CNumberForms& forms) const;

    // Only the first phase, for front ends that cut words by themselves: answers what the sentence
    // says then. A pause of the markup becomes a comma.
    std::uint32_t Rewrite(CUtterance& utterance, const CDFA& reader, const CLexicon& lexicon, std::string& text) const;

    // Makes words of a text that a pattern wrote, for languages that have no way of
    // their own.
    static void Normalize_AddNewWords(CUtterance& utterance, const _sTypeParameterForAddNewWords& parameter);

    // The names under which patterns know the contexts, as "SSML.DATE.DMY". Null, or 0,
    // for unknown ones; letters may have any case.
    static const char* GetContext(std::uint8_t id);
    static std::uint8_t GetContextID(std::string_view name);

    // The pattern that applies to the first of the tokens, or null.
    const TokenPattern* SearchTokenPattern(std::span<const PatternEntry> entries, Tokens tokens, std::uint16_t turn = 0) const;

    const StoredPatterns& Tables() const { return m_tables; }
    std::string_view Literal(const PatternAction& action) const;

private:
    const TokenPattern* SearchContext(const PatternEntry& entry, std::uint8_t context, Tokens tokens, const CPatternIndex::Rows& rows) const;
    bool Fits(const TokenPattern& pattern, Tokens tokens, const TokenCondition*& failed) const;
    bool Meets(const TokenCondition& condition, const CIndexedToken& token) const;
    bool CheckTexts(std::span<const TextCondition> texts, bool anyCase, const std::string& text) const;

    CBlock m_block;  // where the tables lie
    StoredPatterns m_tables;
    CPatternIndex m_index;
};

}
