#include "frontend/text/number_forms.h"

#include "util/ascii.h"
#include "util/characters.h"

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
bool IsNumber(const CToken& token) { return token.m_type == T_NUMBER || token.m_type == TOKEN_DIGIT_PARENTHESIZED; }
bool IsLetter(const std::string& text) { return std::ranges::count_if(text, [](char c) { return !util::IsInsideCharacter(c); }) == 1; }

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

// "od 1998"
bool IsYear(int number) { return number >= 1100 && number <= 2099; }

}

CNumberForms::Request CNumberForms::RequestOf(const std::string& word) const
{
    Request request;
    for (const char letter : m_tables.Find(Before, word).value_or(""))
        switch (letter)
        {
        case kHours:
            request.hours = true;
            request.any_hour = request.cases.empty();
            break;
        case kMaybe: request.maybe = true; break;
        case kAsBefore: request.as_before = true; break;
        case kNumbered: request.numbered = true; break;
        case kNames: request.names = true; break;
        case kWhole: request.whole = true; break;
        default:
            request.of_many |= util::IsAsciiCapital(static_cast<std::uint8_t>(letter));
            request.cases.push_back(static_cast<Case>(util::AsciiSmall(letter)));
        }
    return request;
}

CNumberForms::Noun CNumberForms::NounOf(const std::string& word) const
{
    auto known = m_tables.Find(Nouns, '^' + word);
    for (std::size_t begin = 0; !known && begin < word.size(); ++begin)
        if (!util::IsInsideCharacter(word[begin]))
            known = m_tables.Find(Nouns, word.substr(begin));

    Noun noun;
    for (const char letter : known.value_or(""))
        if (letter == kAdjective)
            noun.is_adjective = true;
        else if (noun.gender == Gender::Unknown)
            noun.gender = static_cast<Gender>(letter);
        else if (letter == kNumbered)
        {
            noun.numbered = true;
            noun.first_of_all = !noun.IsKnown();
        }
        else if (util::IsAsciiCapital(static_cast<std::uint8_t>(letter)))
            noun.plural.push_back(static_cast<Case>(util::AsciiSmall(letter)));
        else
            noun.singular.push_back(static_cast<Case>(letter));
    return noun;
}

// Adjectives, numbers and "and" may stand between.
CNumberForms::Front CNumberForms::LookBefore(Tokens sentence, std::size_t place) const
{
    constexpr auto kPassed = std::to_array<std::uint16_t>({T_WHITESPACE, T_DOT, T_PLUS, TOKEN_MEASURE, TOKEN_CURRENCY, T_JUNIT});

    Front front;
    bool isLinked = !IsNumber(*sentence[place]);  // a unit belongs to its number
    bool isApart = false;                         // "w klasie tylko 4"
    for (std::size_t i = place; i-- > 0 && place - i <= kFarthest;)
    {
        const CToken& token = *sentence[i];
        if (IsNumber(token))
        {
            if (!isLinked)  // "w latach 90. XX wieku"
                return {};
            isLinked = isApart = false;
            continue;
        }
        const bool isColon = token.m_type == T_COLON;
        if (isColon && i > 0 && IsNumber(*sentence[i - 1]) && sentence[i + 1]->m_type == T_WHITESPACE)  // "rata 7 z 24: 312 zł"
            break;
        const bool links = isColon || IsDash(token);
        isLinked |= links;
        if (links || std::ranges::count(kPassed, token.m_type) > 0)
            continue;
        if (!IsWord(token) || i + 1 == place)  // "SO2"
            break;
        const Request asks = RequestOf(token.m_text);
        const Noun noun = NounOf(token.m_text);
        if (asks.of_many && isApart)  // "72 m wysokości i 365 schodów"
            break;
        if (asks.names || !asks.cases.empty())
        {
            if (asks.names || !IsLetter(token.m_text) || sentence[i + 1]->m_type != T_DOT)  // "с. 45" is a page, not "with"
                front.asks = asks;
            break;
        }
        if (asks.numbered && !isApart)
            front.numbered = noun;
        else if (!asks.as_before && !noun.is_adjective)
        {
            front.noun = noun;
            break;
        }
        isLinked |= asks.as_before;
        isApart |= asks.as_before;
    }
    return front;
}

// Whether a range goes on with this word: "5 do 10", "5 i 6", but "5 na 6"
bool CNumberForms::IsTo(const CToken& token) const
{
    const Request asks = RequestOf(token.m_text);
    return asks.as_before || (!asks.whole && !asks.any_hour && !asks.cases.empty() && asks.cases.front() == Case::Genitive);
}

// Adjectives may stand between, and the end of a range: "5 do 10 nowych osób". So may a part: "2 i 1/2 godziny".
CNumberForms::Behind CNumberForms::LookBehind(Tokens sentence, std::size_t place) const
{
    Behind behind;
    const auto isOf = [&](std::size_t i, std::uint16_t type) { return i < sentence.size() && sentence[i]->m_type == type; };
    const auto isFraction = [&](std::size_t i) { return isOf(i, T_NUMBER) && isOf(i + 1, T_SLASH) && isOf(i + 2, T_NUMBER); };
    const auto isBlank = [&](std::size_t i) { return i >= sentence.size() || sentence[i]->m_type == T_WHITESPACE; };
    behind.is_next = sentence[place]->m_text.size() < 3 && isBlank(place - 1) && isBlank(place + 1) && (place < 2 || sentence[place - 2]->m_type != T_SLASH);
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
        const bool isDecimal = token.m_type == T_COMMA && isOf(i + 1, T_NUMBER);
        if (isDecimal || isFraction(i) || token.m_type == T_VULGAR_FRACTION_ONEHALF)
        {
            i += isDecimal ? 1 : isFraction(i) ? 2 : 0;
            behind.is_part = behind.is_counted = true;
            continue;
        }
        behind.is_counted |= token.m_type == TOKEN_MEASURE || token.m_type == TOKEN_CURRENCY || token.m_type == T_JUNIT;
        if (!IsWord(token))
            break;
        if (IsTo(token) && isFraction(i + 2))
            continue;
        const Request asks = RequestOf(token.m_text);
        if (asks.whole && isOf(i + 2, T_NUMBER))
        {
            i += 2;
            behind.is_part = true;
            continue;
        }
        if (IsTo(token) && isOf(i + 2, T_NUMBER))
        {
            i += 2;
            behind.nearest = sentence[i]->m_text;
            behind.last = std::max(behind.last, ValueOf(behind.nearest));
            continue;
        }
        const bool isNoun = m_tables.Find(Nouns, '^' + token.m_text) || asks.of_many || (asks.cases.empty() && !asks.as_before);
        const Noun noun = isNoun ? NounOf(token.m_text) : Noun();
        if (noun.is_adjective)
        {
            behind.is_described = true;
            continue;
        }
        behind.noun = noun;
        break;
    }
    return behind;
}

CNumberForms::Form CNumberForms::CountOne(const Noun& noun, const Cases& asked)
{
    const bool isPerson = noun.gender == Gender::Animate || noun.gender == Gender::Men;  // whose accusative is the genitive
    if (asked.empty() && !isPerson && !Has(noun.singular, Case::Nominative) && Has(noun.singular, Case::Accusative))
        return {noun.gender, Case::Accusative};  // "1 recenzi" is counted, not for anybody or in it
    for (const Case wanted : noun.singular)
        if (asked.empty() || Has(asked, wanted))
            return {noun.gender, wanted, noun.numbered && wanted == Case::Locative ? Kind::Numbered : Kind::Amount};
    // "на 1 человека"
    return Has(asked, Case::Accusative) && Has(noun.singular, Case::Genitive) ? Form{noun.gender, Case::Genitive} : Form();
}

// "2 osoby", "5 osób", "dla 5 osób": of the cases that the noun may have, the first that is asked for.
CNumberForms::Form CNumberForms::Count(const Behind& behind, const Front& front) const
{
    const std::string& number = behind.nearest;
    const Noun& noun = behind.noun;
    const Cases& asked = front.asks.cases;
    const auto isAsked = [&](Case wanted) { return asked.empty() || Has(asked, wanted); };
    const auto isSubject = [](Case wanted) { return wanted == Case::Nominative || wanted == Case::Accusative; };

    if (behind.is_part)
        return Has(noun.singular, Case::Genitive) || Has(noun.plural, Case::Genitive)
                   ? Form{noun.gender, asked.empty() ? Case::Nominative : Has(asked, Case::Accusative) ? Case::Accusative : asked.back()}
                   : Form();

    const Form order = Order(noun, asked);
    const bool isOneOfSeveral = order.wanted != Case::None && order.gender != Gender::Plural;
    const bool isHad = asked == Cases{Case::Accusative};  // "mamy 1 miejsce"
    if (noun.first_of_all && order.wanted != Case::None && !behind.is_described && !isHad)  // "1 miejsce", but "1 wolne miejsce"
        return order;

    if (number == "1" || (EndsWithOne(number) && m_tables.Find(Rules, kTwentyOneIsOne)))
        return CountOne(noun, asked);

    // "Oparzenie 2 stopnia", "диабет 2 типа", but "кабинет 5 врача"
    const bool areFew = EndsWithFew(number), areFewOfOne = areFew && m_tables.Find(Rules, kFewOfOne);
    const bool looksCounted = !areFewOfOne && (areFew ? !noun.plural.empty() : Has(noun.plural, Case::Genitive));
    if (noun.numbered && !looksCounted && behind.is_next && Has(noun.singular, Case::Genitive) && Has(front.noun.singular, Case::Nominative))
        return {noun.gender, Case::Genitive, Kind::Numbered};

    if (areFewOfOne && (isAsked(Case::Nominative) || isAsked(Case::Accusative)))
    {
        // "2 котлеты" looks like "билеты", but several tickets are "2 билета". So it is "of a cutlet".
        const bool isHers = number.size() < 3 && noun.gender == Gender::Masculine && Has(noun.plural, Case::Nominative) &&
                            !Has(noun.singular, Case::Genitive) && !Has(noun.plural, Case::Genitive);
        if (isHers || Has(noun.singular, Case::Genitive))
            return {isHers ? Gender::Feminine : noun.gender, isAsked(Case::Accusative) && !asked.empty() ? Case::Accusative : Case::Nominative};
    }
    for (const Case wanted : noun.plural)
        if (wanted != Case::Genitive && (areFew || !isSubject(wanted)) && isAsked(wanted))
            return {noun.gender, wanted};

    // "na 3 piętrze"; "3 piętro" only if such things usually have ordinals. "Na 3 lekcji" isn't "3 lekcji".
    const bool isOrder = isOneOfSeveral && (noun.numbered || (!asked.empty() && !isSubject(order.wanted)));
    if (Has(noun.plural, Case::Genitive) && !(isOrder && IsFew(number) && !asked.empty() && !isAsked(Case::Genitive)))
    {
        if (Has(asked, Case::Genitive) || (IsFew(number) && noun.gender != Gender::Group))  // "2 osób", but "двое суток"
            return {noun.gender, Case::Genitive};
        return {noun.gender, isAsked(Case::Accusative) ? Case::Nominative : asked.back()};
    }
    return isOrder ? order : Form();
}

// "3. piętro", "w latach 90.": of the cases that are asked for, the first that the noun may have.
CNumberForms::Form CNumberForms::Order(const Noun& noun, const Cases& asked)
{
    for (const Cases* has : {&noun.singular, &noun.plural})
        for (const Case wanted : asked.empty() ? *has : asked)
            if (Has(*has, wanted))
                return {has == &noun.plural ? Gender::Plural : noun.gender, wanted, Kind::Numbered};
    return {};
}

CNumberForms::Form CNumberForms::WithoutNoun(const Behind& behind, const Request& asks)
{
    constexpr int kWorkBegins = 5, kLastHour = 24;

    if (asks.cases.empty() || asks.maybe)
        return {};
    const Case last = asks.cases.back();
    if (IsYear(behind.first) && IsYear(behind.last) && !behind.is_counted)
        return {Gender::Masculine, last, Kind::Year};
    // "o 5", "od 8 do 16", but "od 1 do 10"
    const bool maybeAmount = !asks.any_hour && asks.cases.front() == Case::Genitive;
    if (asks.hours && !behind.is_counted && behind.last <= kLastHour && (!maybeAmount || behind.first >= kWorkBegins))
        return {Gender::Unknown, last, Kind::Hour};
    return {Gender::Unknown, Has(asks.cases, Case::Accusative) ? Case::Accusative : last};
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

    // Versions and chapters count nothing: "bod 3·1 smlouvy", but "1·5 år" is "halvannet år".
    const auto isDot = [&](std::size_t at) { return at < sentence.size() && sentence[at]->m_type == T_DOT_MIDDLE; };
    if (!isTable && m_tables.Find(Rules, rule + kNumbered) && (isDot(place - 1) || isDot(place + 1)))
        return operand;

    // "z dwoma tysiącami złotych"
    if (isTable && place > 0 && (sentence[place - 1]->m_type == T_JUNIT || sentence[place - 1]->m_text.ends_with("000")))
        return operand;

    const auto isType = [&](std::size_t i, std::uint16_t type) { return i < sentence.size() && sentence[i]->m_type == type; };
    // Nobody inflects "1,2" or "0,345", but "półtora" and "dwa i pół" have cases, and so have prices.
    if (!isTable && isType(place + 1, T_COMMA) && isType(place + 2, T_NUMBER) && sentence[place + 2]->m_text.size() != 2 && sentence[place + 2]->m_text != "5")
        return operand;

    Front front = LookBefore(sentence, place);
    Request& asks = front.asks;
    if (place > 0 && IsDash(*sentence[place - 1]) && (place < 2 || isType(place - 2, T_WHITESPACE)))
        asks.hours = false;  // "do -15"
    if (asks.names && !isTable)
        return operand;
    const bool asksForPlace = Has(asks.cases, Case::Locative);
    Form form;
    if (!kind->empty())  // abbreviations: "na ul.", "w woj."
        form.wanted = isTable && asksForPlace ? Case::Locative : asks.cases.empty() ? Case::None : asks.cases.back();
    else if (isTable)
        form = WithoutNoun({.noun = {}, .nearest = {}, .is_counted = true}, asks);
    else
    {
        const Behind behind = LookBehind(sentence, place);
        const auto isAsked = [&](Case has) { return Has(asks.cases, has); };
        if (asks.of_many ? !behind.is_counted && !Has(behind.noun.plural, Case::Genitive)
                         : asks.maybe && std::ranges::none_of(behind.noun.singular, isAsked) && std::ranges::none_of(behind.noun.plural, isAsked))
            asks = {};
        const bool isOrdinal = !m_tables.Find(Rules, rule + kNumbered);
        if (behind.noun.IsKnown())
            form = !isOrdinal ? Count(behind, front)
                              : Order(behind.noun, front.noun.IsKnown() && Has(behind.noun.singular, Case::Genitive) ? Cases{Case::Genitive} : asks.cases);
        if (front.numbered.IsKnown() && !behind.is_counted && (form.wanted == Case::None || (form.kind == Kind::Numbered && !isOrdinal)))  // but "w tym roku 5 osób"
            form = asksForPlace && Has(front.numbered.singular, Case::Locative) ? Form{front.numbered.gender, Case::Locative, Kind::Numbered}
                                                                                : Order(front.numbered, asks.cases);
        if (form.gender == Gender::Plural && IsYear(behind.first))  // "lata 1939-1945"
            return operand;
        if (form.wanted == Case::None)
            form = WithoutNoun(behind, asks);
    }
    if (form.wanted == Case::None)
        return operand;

    const auto follow = [&](const std::string& name) {
        if (const auto next = m_tables.Find(Rules, name))
            operand = static_cast<std::uint32_t>(ValueOf(*next));
    };
    if (form.kind != Kind::Amount)
        follow(rule + static_cast<char>(form.kind));
    if (operand != action.operand)
        rule = NameOf(isTable, operand);
    follow(rule + static_cast<char>(form.gender) + static_cast<char>(form.wanted));
    return operand;
}

}
