// In languages with cases, the words around a number tell how it is read: Polish has other words for
// the 3 of "3 piętra", "na 3 piętrze" and "do 3 klasy". What stands in front asks for a case, and the
// noun behind has a gender and some cases. forms.txt tells which, see data/README.md.
#pragma once

#include "frontend/data/lexicon.h"
#include "frontend/text/patterns.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::frontend {

class CNumberForms
{
public:
    // The tables of the lexicon that holds all this. Their texts have a letter for each thing they tell.
    enum Table : std::uint32_t
    {
        Before,  // a word in front: the cases that it asks for and perhaps kHours or kMaybe, or kAsBefore, kNumbered or kNames
        Nouns,   // a word behind "^", or how words end: its gender and its cases, kAdjective or nothing
        Rules,   // a rule or table, see NameOf: nothing or kAlone; behind it a gender and a case, or a sign: what is read instead
    };
    static constexpr std::string_view kCases = "ngdail";     // nominative to locative; capitals are plurals
    static constexpr std::string_view kGenders = "mkpfncxo-";  // masculine, animate, men, feminine, neuter, group, plural, common, unknown
    static constexpr char kPlural = 'x';
    static constexpr char kAsBefore = '+';                   // "and": the word in front of it tells
    static constexpr char kNumbered = '#';                   // a noun as "floor", which has an ordinal
    static constexpr char kHours = '@';                      // "at" asks for an hour, if nothing is counted; in front of the cases, for any
    static constexpr char kMaybe = '?';                      // asks only for a case that the noun has, as a word with two meanings
    static constexpr char kNames = '=';                      // "number": what follows counts nothing
    static constexpr char kYears = '~';                      // what reads years without a noun
    static constexpr char kAdjective = '*';
    static constexpr char kAlone = '!';                      // no noun tells anything, as about hours

    // How nouns are counted, if it isn't as in Polish "21 domów, 2 domy, 22 domy".
    static constexpr const char* kTwentyOneIsOne = "21";  // Russian "21 дом"
    static constexpr const char* kFewOfOne = "2";         // Russian "2 дома", which is "of a house"

    bool Load(CBlock block) { return m_tables.Load(std::move(block)); }

    // What reads a token of the sentence in place of the rule or table that a pattern names.
    std::uint32_t Choose(const PatternAction& action, Tokens sentence, std::size_t place) const;

    static std::string NameOf(bool isTable, std::uint32_t operand) { return (isTable ? 't' : 'r') + std::to_string(operand); }

private:
    struct Front
    {
        std::string cases;  // none: any. The last one counts where no noun tells
        std::string noun;   // "peron 4"
        bool is_noun = false;  // another stands there, as in "polovina 20. století"
        bool names = false;    // "numer 5 osób"
    };
    struct Behind
    {
        std::string noun;
        std::string nearest;        // of several numbers the one that the noun agrees with: "3 i 5 osób"
        bool is_counted = false;    // a unit or decimals stand there
        bool is_described = false;  // by an adjective
        int first = 0, last = 0;  // the number itself, and the largest of a range
    };
    struct Form
    {
        char gender = '-', wanted = 0;  // no case: as the pattern says
        char kind = 0;                  // kNumbered, kHours or kYears
    };
    Front LookBefore(Tokens sentence, std::size_t place) const;
    Behind LookBehind(Tokens sentence, std::size_t place) const;
    std::string Know(const std::string& word) const;
    bool IsTo(const CToken& token) const;
    Form Count(const Behind& behind, const std::string& cases) const;
    static Form Order(const std::string& noun, const std::string& cases);
    static Form WithoutNoun(const Behind& behind, const std::string& cases);

    CLexicon m_tables;
};

}
