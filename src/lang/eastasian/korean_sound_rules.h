// How Korean letters sound beside others: 국물 is said like 궁물. The rules are tables in the
// language's data (junctions.txt, see data/README.md).
//
// The name of a table tells what it looks at: C consonants, V vowels, _ no final consonant,
// S the border between two words. What has a capital is replaced, the others only decide.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/packed_lexicon.h"
#include "lang/eastasian/korean_letters.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::eastasian {

constexpr std::uint32_t kNoTableE = 14032;
constexpr std::uint32_t kNoTableCV = 14033;
constexpr std::uint32_t kNoTableCSC = 14034;
constexpr std::uint32_t kNoTableJongSung = 14038;
constexpr std::uint32_t kNoTableForOpenSyllables = 14039;    // CV, v_CV, cv_CV and cv_CVc, in this order
constexpr std::uint32_t kNoTableForClosedSyllables = 14043;  // CC, CCV, vCCV, cvCCV and cvCCVc

class CG2PRules
{
public:
    enum Table { E, JongSung, CV, v_CV, cv_CV, cv_CVc, CC, CCV, vCCV, cvCCV, cvCCVc, CSC, CSCv, CSCvc, kTables };
    static const std::array<std::string_view, kTables> kNames;

    static constexpr std::uint16_t kDecides = 10000;  // a weight; with others a wider table may know better
    struct Match
    {
        std::uint16_t weight;  // 0: the rule doesn't apply
        std::u16string spoken;
    };

    // Stands in the first entry of a table whose letters ascend. Others are put in order when they are loaded.
    static constexpr std::uint16_t kAscending = 0x4153;

    // False for damaged tables; then it stays as it was.
    bool Load(frontend::CBlock block);

    // Words that sound otherwise than the rules say, by their letters. Letters that sound as written are kAsWritten.
    static constexpr char16_t kAsWritten = u'=';
    bool LoadWords(frontend::CBlock block) { return m_words.Load(std::move(block)); }

    bool Has(Table table) const { return !m_tables[table].empty(); }
    std::size_t LongestException() const { return m_longest_exception; }  // letters of table E
    std::optional<Match> Find(Table table, std::u16string_view letters, std::string_view tags) const;
    std::optional<std::u16string> FindWord(std::u16string_view letters, std::string_view tags) const;

    // False for most letters that are no such word, told by util::HashInAnyCase.
    bool MayBeWord(std::uint32_t hash) const { return m_words.IsLoaded() && m_words.MayHave(hash); }

private:
    std::array<frontend::CBlock, kTables> m_tables;  // their entries, each by its letters
    frontend::CBlock m_block;
    frontend::CPackedLexicon m_words;
    std::size_t m_longest_exception = 0;
};

// Appends what is heard of a sentence, in syllables of three codes with kWordBorder between
// words. Answers 0 or a code; then the rest is missing. Changes the letters of words that
// table E knows.
std::uint32_t ApplySoundRules(const CG2PRules& rules, KoreanLetters& letters, std::u16string& spoken);

}
