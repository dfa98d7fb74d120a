#include "frontend/text/number_forms.h"

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>

namespace qlv::frontend {

namespace {

constexpr auto kDashes = std::to_array<std::uint16_t>({T_MINUS, T_MATHEMATICAL_MINUS, T_EN_DASH});
constexpr std::size_t kFarthest = 10;      // tokens between a number and what tells its form
constexpr std::size_t kLongestNumber = 6;  // larger ones are said as they are

bool IsDash(const CToken& token) { return std::ranges::count(kDashes, token.m_type) > 0; }
bool IsWord(const CToken& token) { return token.m_type == T_LATIN || token.m_type == T_CYRILLIC; }
bool IsIn(char letter, std::string_view letters) { return letters.find(letter) != std::string_view::npos; }
bool IsPlural(char letter) { return util::IsAsciiCapital(static_cast<std::uint8_t>(letter)); }

// Beside 2 to 4, nouns have the case that is asked for. Larger numbers count them in the genitive, but Polish has "22 osoby".
bool IsFew(std::string_view number) { return number.size() == 1 && number[0] >= '2' && number[0] <= '4'; }
bool EndsWithFew(std::string_view number)
{
    return !number.empty() && IsFew(number.substr(number.size() - 1)) && (number.size() == 1 || number[number.size() - 2] != '1');
}

bool EndsWithOne(std::string_view number) { return number.ends_with('1') && !number.ends_with("11"); }

int ValueOf(std::string_view number)
{
    int value = 0;
    const auto result = std::from_chars(number.data(), number.data() + number.size(), value);
    return result.ec == std::errc() ? value : std::numeric_limits<int>::max();
}

// The case that counts where no noun tells.
char LastOf(std::string_view cases)
{
    const std::size_t last = cases.find_last_of(CNumberForms::kCases);
    return last == std::string_view::npos ? '\0' : cases[last];
}

// "od 1998"
bool IsYear(int number) { return number >= 1100 && number <= 2099; }

}

std::string CNumberForms::Know(const std::string& word) const
{
    if (const auto known = m_tables.Find(Nouns, '^' + word))
        return std::string(*known);
    for (std::size_t begin = 0; begin < word.size(); ++begin)
        if (!util::IsInsideCharacter(word[begin]))
            if (const auto known = m_tables.Find(Nouns, word.substr(begin)))
                return std::string(*known);
    return {};
}

// Adjectives, numbers and "and" may stand between.
CNumberForms::Front CNumberForms::LookBefore(Tokens sentence, std::size_t place) const
{
    constexpr auto kPassed = std::to_array<std::uint16_t>({T_WHITESPACE, T_DOT, T_PLUS, TOKEN_MEASURE, TOKEN_CURRENCY, T_JUNIT});

    Front front;
    bool isLinked = sentence[place]->m_type != T_NUMBER && sentence[place]->m_type != TOKEN_DIGIT_PARENTHESIZED;  // a unit belongs to its number
    for (std::size_t i = place; i-- > 0 && place - i <= kFarthest;)
    {
        const CToken& token = *sentence[i];
        if (token.m_type == T_NUMBER || token.m_type == TOKEN_DIGIT_PARENTHESIZED)
        {
            if (!isLinked)  // "w latach 90. XX wieku"
                return {};
            isLinked = false;
            continue;
        }
        const bool links = token.m_type == T_COLON || IsDash(token);
        isLinked |= links;
        if (links || std::ranges::count(kPassed, token.m_type) > 0)
            continue;
        if (!IsWord(token) || i + 1 == place)  // "SO2"
            break;
        const std::string asks(m_tables.Find(Before, token.m_text).value_or(""));
        const std::string known = Know(token.m_text);
        if (asks.empty() && known != std::string{kAdjective})
        {
            front.is_noun = !known.empty();
            break;
        }
        if (asks == std::string{kNames})
        {
            front.names = true;
            break;
        }
        isLinked |= asks == std::string{kAsBefore};
        if (asks == std::string{kNumbered})
            front.noun = known;
        else if (!asks.empty() && asks != std::string{kAsBefore})
        {
            front.cases = asks;
            break;
        }
    }
    return front;
}

// Whether a range goes on with this word: "5 do 10", "5 i 6", but "5 na 6"
bool CNumberForms::IsTo(const CToken& token) const
{
    const auto asks = m_tables.Find(Before, token.m_text);
    return asks && (*asks == std::string_view(&kAsBefore, 1) || asks->starts_with('g'));
}

// Adjectives may stand between, and the end of a range: "5 do 10 nowych osób".
CNumberForms::Behind CNumberForms::LookBehind(Tokens sentence, std::size_t place) const
{
    Behind behind;
    behind.nearest = sentence[place]->m_text;
    behind.first = behind.last = ValueOf(sentence[place]->m_text);
    if (place >= 4 && sentence[place - 4]->m_type == T_NUMBER && IsTo(*sentence[place - 2]))
        behind.first = std::min(behind.first, ValueOf(sentence[place - 4]->m_text));
    for (std::size_t i = place + 1; i < sentence.size() && i - place <= kFarthest; ++i)
    {
        const CToken& token = *sentence[i];
        if (token.m_type == T_WHITESPACE || (token.m_type == T_DOT && sentence[i - 1]->m_type == T_NUMBER))
            continue;
        if (IsDash(token) && i + 1 < sentence.size() && (sentence[i + 1]->m_type == T_NUMBER || sentence[i + 1]->m_type == T_WHITESPACE))
            continue;
        if (token.m_type == T_NUMBER && (IsDash(*sentence[i - 1]) || (i >= 2 && IsDash(*sentence[i - 2]))))  // "5-7 osób"
        {
            behind.nearest = token.m_text;
            behind.last = std::max(behind.last, ValueOf(token.m_text));
            continue;
        }
        const bool isDecimal = token.m_type == T_COMMA && i + 1 < sentence.size() && sentence[i + 1]->m_type == T_NUMBER;
        behind.is_counted = isDecimal || token.m_type == TOKEN_MEASURE || token.m_type == TOKEN_CURRENCY || token.m_type == T_JUNIT;
        if (!IsWord(token))
            break;
        if (i + 2 < sentence.size() && sentence[i + 2]->m_type == T_NUMBER && IsTo(token))
        {
            i += 2;
            behind.nearest = sentence[i]->m_text;
            behind.last = std::max(behind.last, ValueOf(behind.nearest));
            continue;
        }
        const auto listed = m_tables.Find(Nouns, '^' + token.m_text);
        const std::string asks(m_tables.Find(Before, token.m_text).value_or(""));
        const bool isNoun = listed || asks.empty() || asks == std::string{kNumbered} || asks == std::string{kNames};
        const std::string known = isNoun ? Know(token.m_text) : "";
        if (known == std::string{kAdjective})
        {
            behind.is_described = true;
            continue;
        }
        behind.noun = known;
        break;
    }
    return behind;
}

// "2 osoby", "5 osób", "dla 5 osób": of the cases that the noun may have, the first that is asked for.
CNumberForms::Form CNumberForms::Count(const Behind& behind, const std::string& cases) const
{
    const std::string &number = behind.nearest, &noun = behind.noun;
    const Form order = Order(noun, cases);
    if (noun[1] == kNumbered && order.wanted && !behind.is_described)  // "1 miejsce", but "1 wolne miejsce"
        return order;
    const auto isAsked = [&](char wanted) { return cases.empty() || IsIn(wanted, cases); };
    const bool isOne = number == "1" || (EndsWithOne(number) && m_tables.Find(Rules, kTwentyOneIsOne)), isNumbered = IsIn(kNumbered, noun);
    if (!isOne && EndsWithFew(number) && (isAsked('n') || isAsked('a')) && m_tables.Find(Rules, kFewOfOne))
    {
        // "2 котлеты" looks like "билеты", but several tickets are "2 билета". So it is "of a cutlet".
        const bool isHers = number.size() < 3 && noun[0] == 'm' && IsIn('N', noun) && !IsIn('g', noun) && !IsIn('G', noun);
        if (isHers || IsIn('g', noun))
            return {isHers ? 'f' : noun[0], isAsked('a') && !cases.empty() ? 'a' : 'n'};
    }
    const bool isPerson = IsIn(noun[0], "kp");  // whose accusative is the genitive
    if (cases.empty() && isOne && !isPerson && !IsIn('n', noun) && IsIn('a', noun))  // "1 recenzi" is counted, not for anybody or in it
        return {noun[0], 'a'};
    for (const char form : noun.substr(1))
    {
        const char wanted = util::AsciiSmall(form);
        const bool fits = IsPlural(form) != isOne && form != 'G' && (isOne || EndsWithFew(number) || !IsIn(wanted, "na"));
        if (fits && IsIn(wanted, kCases) && isAsked(wanted))
            return {noun[0], wanted, isOne && isNumbered && form == 'l' ? kNumbered : '\0'};
    }
    // "na 3 piętrze"; "3 piętro" only if such things usually have ordinals. "Na 3 lekcji" isn't "3 lekcji".
    const bool isOrder = IsFew(number) && !cases.empty() && !isAsked('g') && order.wanted && order.gender != kPlural && (isNumbered || !IsIn(order.wanted, "na"));
    if (!isOne && IsIn('G', noun) && !isOrder)
        return {noun[0], IsFew(number) || IsIn('g', cases) ? 'g' : isAsked('a') ? 'n' : LastOf(cases)};
    return order.gender != kPlural && (isNumbered || (!cases.empty() && !IsIn(order.wanted, "na"))) ? order : Form();
}

// "3. piętro", "w latach 90.": of the cases that are asked for, the first that the noun may have.
CNumberForms::Form CNumberForms::Order(const std::string& noun, const std::string& cases)
{
    const std::string_view forms = std::string_view(noun).substr(1);
    for (const bool arePlural : {false, true})
        for (const char asked : cases.empty() ? forms : std::string_view(cases))
        {
            const char wanted = util::AsciiSmall(asked), form = arePlural ? util::AsciiCapital(wanted) : wanted;
            if (IsIn(wanted, kCases) && IsIn(form, forms))
                return {arePlural ? kPlural : noun[0], wanted, kNumbered};
        }
    return {};
}

CNumberForms::Form CNumberForms::WithoutNoun(const Behind& behind, const std::string& cases)
{
    constexpr int kWorkBegins = 5, kLastHour = 24;

    if (cases.empty() || IsIn(kMaybe, cases))
        return {};
    const char last = LastOf(cases);
    if (IsYear(behind.first) && IsYear(behind.last) && !behind.is_counted)
        return {'m', last, kYears};
    // "o 5", "od 8 do 16", but "od 1 do 10"
    const bool maybeAmount = cases.front() == 'g';
    if (IsIn(kHours, cases) && !behind.is_counted && behind.last <= kLastHour &&
        (!maybeAmount || behind.first >= kWorkBegins))
        return {'-', last, kHours};
    return {'-', IsIn('a', cases) ? 'a' : last};
}

std::uint32_t CNumberForms::Choose(const PatternAction& action, Tokens sentence, std::size_t place) const
{
    std::uint32_t operand = action.operand;
    const bool isTable = action.opcode == PatternAction::LookUp;
    if (!m_tables.IsLoaded() || place >= sentence.size() || sentence[place]->m_text.empty() ||
        (!isTable && sentence[place]->m_text.size() > kLongestNumber))
        return operand;
    std::string rule = NameOf(isTable, operand);
    const auto kind = m_tables.Find(Rules, rule);
    if (!kind)
        return operand;

    // "z dwoma tysiącami złotych"
    if (isTable && place > 0 && (sentence[place - 1]->m_type == T_JUNIT || sentence[place - 1]->m_text.ends_with("000")))
        return operand;

    Front front = LookBefore(sentence, place);
    if (front.names && !isTable)
        return operand;
    const auto isPlace = [&](std::string_view noun) { return IsIn('l', front.cases) && IsIn('l', noun); };
    Form form;
    if (!kind->empty())
        form.wanted = isTable && isPlace("l") ? 'l' : LastOf(front.cases);  // abbreviations: "na ul.", "w woj."
    else if (isTable)
        form = WithoutNoun({.noun = {}, .nearest = {}, .is_counted = true}, front.cases);
    else
    {
        const Behind behind = LookBehind(sentence, place);
        if (IsIn(kMaybe, front.cases) && std::ranges::none_of(behind.noun, [&](char has) { return IsIn(util::AsciiSmall(has), front.cases); }))
            front.cases.clear();
        const bool isOrdinal = !m_tables.Find(Rules, rule + kNumbered);
        if (behind.noun.size() > 1)
            form = !isOrdinal ? Count(behind, front.cases)
                              : Order(behind.noun, front.is_noun && IsIn('g', behind.noun) ? "g" : front.cases);
        if (!front.noun.empty() && !behind.is_counted && (!form.wanted || (form.kind && !isOrdinal)))  // but "w tym roku 5 osób"
            form = isPlace(front.noun) ? Form{front.noun[0], 'l', kNumbered} : Order(front.noun, front.cases);
        if (form.gender == kPlural && IsYear(behind.first))  // "lata 1939-1945"
            return operand;
        if (!form.wanted)
            form = WithoutNoun(behind, front.cases);
    }
    if (!form.wanted)
        return operand;

    const auto follow = [&](const std::string& name) {
        if (const auto next = m_tables.Find(Rules, name))
            operand = static_cast<std::uint32_t>(ValueOf(*next));
    };
    if (form.kind)
        follow(rule + form.kind);
    if (operand != action.operand)
        rule = NameOf(isTable, operand);
    follow(rule + form.gender + form.wanted);
    return operand;
}

}
