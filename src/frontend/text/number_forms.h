// In languages with cases, the words around a number tell how it is read: Polish has other words for
// the 3 of "3 piętra", "na 3 piętrze" and "do 3 klasy". What stands in front asks for a case, and the
// noun behind has a gender and some cases. forms.txt tells which, see data/README.md.
#pragma once

#include "frontend/data/lexicon.h"
#include "frontend/text/patterns.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CNumberForms
{
public:
    // The tables of the lexicon that holds all this. Their texts have a letter for each thing they tell.
    enum Table : std::uint32_t
    {
        Before,  // a word in front: see Request
        Nouns,   // a word behind "^", or how words end: see Noun
        Rules,   // a rule or table, see NameOf: nothing or kAlone; behind it a gender and a case, or a Kind: what is read instead
    };

    enum class Case : char { None, Nominative = 'n', Genitive = 'g', Dative = 'd', Accusative = 'a', Instrumental = 'i', Locative = 'l' };
    enum class Gender : char { Unknown = '-', Masculine = 'm', Animate = 'k', Men = 'p', Feminine = 'f', Neuter = 'n', Group = 'c', Plural = 'x', Common = 'o' };
    enum class Kind : char { Amount, Numbered = '#', Hour = '@', Year = '~' };
    static constexpr std::string_view kCases = "ngdail";     // capitals are plurals
    static constexpr std::string_view kGenders = "mkpfncxo-";

    // Other letters of the tables.
    static constexpr char kNumbered = '#', kHours = '@', kYears = '~', kMaybe = '?', kNames = '=', kAsBefore = '+', kAdjective = '*', kAlone = '!', kWhole = '%';

    // How nouns are counted, if it isn't as in Polish "21 domów, 2 domy, 22 domy".
    static constexpr const char* kTwentyOneIsOne = "21";  // Russian "21 дом"
    static constexpr const char* kFewOfOne = "2";         // Russian "2 дома", which is "of a house"

    bool Load(CBlock block) { return m_tables.Load(std::move(block)); }

    // What reads a token of the sentence in place of the rule or table that a pattern names.
    std::uint32_t Choose(const PatternAction& action, Tokens sentence, std::size_t place) const;

    static std::string NameOf(bool isTable, std::uint32_t operand) { return (isTable ? 't' : 'r') + std::to_string(operand); }

private:
    using Cases = std::vector<Case>;  // in the order in which forms.txt names them

    // What a word in front asks for.
    struct Request
    {
        Cases cases;              // none: any. The last one counts where no noun tells
        bool hours = false;       // "at" asks for an hour, if nothing is counted ...
        bool any_hour = false;    // ... and "about" for any, even a small one
        bool maybe = false;       // only for a case that the noun has, as a word with two meanings
        bool of_many = false;     // "a group" asks for the genitive of what it has, but "group 5" for nothing
        bool as_before = false;   // "and": the word in front of it tells
        bool whole = false;       // "2 of 5 people": what they are part of follows
        bool numbered = false;    // a noun as "floor", which has an ordinal behind it
        bool names = false;       // "number": what follows counts nothing
    };

    // What a noun may be.
    struct Noun
    {
        Gender gender = Gender::Unknown;
        Cases singular, plural;
        bool numbered = false;      // "3 piętro" is the third one ...
        bool first_of_all = false;  // ... and "1 klasa" the first
        bool is_adjective = false;
        bool IsKnown() const { return !singular.empty() || !plural.empty(); }
    };

    struct Front
    {
        Request asks;
        Noun numbered;  // "peron 4"
        Noun noun;      // another, as in "polovina 20. století"
    };
    struct Behind
    {
        Noun noun;
        std::string nearest;        // of several numbers the one that the noun agrees with: "3 i 5 osób"
        bool is_counted = false;    // a unit or decimals stand there
        bool is_part = false;       // "2,5 godziny", "2 z 5 osób": the noun tells only the gender
        bool is_described = false;  // by an adjective
        bool is_next = false;       // a small number that belongs to nothing else, as that of "F-16" and "3x" does
        int first = 0, last = 0;    // the number itself, and the largest of a range
    };
    struct Form
    {
        Gender gender = Gender::Unknown;
        Case wanted = Case::None;   // none: as the pattern says
        Kind kind = Kind::Amount;
    };
    Request RequestOf(const std::string& word) const;
    Noun NounOf(const std::string& word) const;
    Front LookBefore(Tokens sentence, std::size_t place) const;
    Behind LookBehind(Tokens sentence, std::size_t place) const;
    bool IsTo(const CToken& token) const;
    static bool Has(const Cases& cases, Case wanted) { return std::ranges::find(cases, wanted) != cases.end(); }
    static Form CountOne(const Noun& noun, const Cases& asked);
    Form Count(const Behind& behind, const Front& front) const;
    static Form Order(const Noun& noun, const Cases& asked);
    static Form WithoutNoun(const Behind& behind, const Request& asks);

    CLexicon m_tables;
};

}
