#include "korean/text/pronunciation/contractions.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <string_view>

namespace qlv::korean {

namespace {

struct InfRule
{
    std::string_view stemEnd;
    std::size_t cut;               // phones taken off the stem
    std::string_view endingStart;
    std::size_t skip;              // and off the ending
    std::string_view insert;       // what comes between
};

constexpr InfRule InfRule1[] = {
    {"ha", 1, "", 1, "@"}, {"r_", 2, "", 0, "Lr"}, {"_", 1, "", 0, ""}, {"T", 1, "", 0, "r"}, {"T", 1, "", 0, ""},
    {"P", 1, "^", 0, "w"}, {"P", 1, "a", 0, "w"}, {"T", 2, "", 0, "w"}, {"T", 2, "", 1, "@"}, {"T", 2, "", 1, "e"},
    {"u", 1, "", 1, "^"}, {"ziha", 3, "a", 1, "@"}, {"siP", 3, "a", 0, "p"}};
constexpr InfRule InfRule2[] = {
    {"i", 1, "^", 0, "y"}, {"o", 1, "a", 0, "w"}, {"u", 1, "^", 0, "w"}, {"%", 1, "^", 1, "w@"}, {"r^", 2, "^", 1, "r@"},
    {"si", 2, "^", 1, "se"}, {"i", 1, "^", 0, ""}};
constexpr InfRule InfRule3[] = {
    {"ha", 0, "a", 1, "y^"}, {"r_", 0, "^", 0, "r"}, {"a", 0, "a", 1, ""}, {"^", 0, "^", 1, ""}, {"@", 0, "^", 1, ""},
    {"e", 0, "^", 1, ""}, {"y^", 0, "^", 1, ""}, {"o", 0, "ara", 1, "n^"}};
constexpr InfRule InfRule4[] = {
    {"P", 1, "", 0, "u"}, {"P", 1, "", 0, ""}, {"T", 1, "", 0, ""}, {"L", 1, "", 0, ""}, {"L", 1, "M", 0, ""}, {"L", 0, "m", 0, ""}};
constexpr InfRule InfRule5[] = {{"ha", 2, "g", 1, "k"}, {"ha", 2, "d", 1, "t"}, {"ha", 2, "j", 1, "c"}};
constexpr InfRule InfRule6[] = {{"T", 1, "_", 0, "r"}, {"P", 1, "_", 0, "u"}, {"L", 1, "_", 0, ""}};
constexpr InfRule InfRule7[] = {
    {"T", 1, "_", 0, ""}, {"T", 1, "_", 0, "r"}, {"P", 1, "_", 1, "u"}, {"P", 1, "", 0, "u"}, {"siP", 3, "_", 0, "p"},
    {"siP", 3, "n", 0, "p_"}};
constexpr InfRule InfRule8[] = {{"i", 1, "ya", 0, ""}, {"i", 1, "e", 0, "y"}, {"i", 1, "o", 0, "y"}};
constexpr InfRule InfRule9[] = {{"_si", 3, "N", 0, "si"}, {"_si", 1, "^", 0, "y"}, {"_si", 3, "^", 0, "sy"}, {"si", 2, "^", 0, "sy"}};
constexpr InfRule InfRule11[] = {{"i", 1, "^", 0, "y"}, {"i", 1, "e", 0, "y"}, {"i", 1, "o", 0, "y"}};
constexpr InfRule InfRule13[] = {
    {"na", 1, "g", 0, "@"}, {"n^", 1, "g", 0, "e"}, {"j^", 1, "g", 0, "e"}, {"g_", 1, "g", 0, "e"}, {"nugu", 2, "g", 0, ""},
    {"na", 1, "e", 1, "@"}, {"n^", 1, "e", 1, "e"}, {"j^", 1, "e", 1, "e"}, {"g_", 1, "e", 1, "e"}, {"nugu", 3, "e", 1, "+"}};
constexpr InfRule InfRule14[] = {{"g^T", 2, "i", 1, "e"}, {"^T", 1, "ro", 0, "L"}, {"^T", 1, "", 0, ""}};
constexpr InfRule InfRule15[] = {{"g^T", 2, "i", 1, "e"}, {"^T", 1, "", 0, ""}, {"t^", 1, "i", 1, "e"}, {"g^T", 2, "i", 1, "y"}};
constexpr InfRule InfRule17[] = {
    {"g_g^T", 5, "", 0, "g^"}, {"g^gi", 4, "", 0, "g^"}, {"^ziha", 5, "", 0, "^z^"}, {"a", 1, "", 0, ""}, {"aL", 2, "", 0, ""}};

std::span<const InfRule> RulesOf(int kind)
{
    switch (kind)
    {
    case 1: return InfRule1;
    case 2: return InfRule2;
    case 3: return InfRule3;
    case 4: return InfRule4;
    case 5: return InfRule5;
    case 6: return InfRule6;
    case 7: return InfRule7;
    case 8: return InfRule8;
    case 9: return InfRule9;
    case 11: return InfRule11;
    case 13: return InfRule13;
    case 14: return InfRule14;
    case 15: return InfRule15;
    case 17: return InfRule17;
    default: return {};
    }
}

const InfRule* FindRule(std::span<const InfRule> rules, int rule, std::string_view stem, std::string_view ending)
{
    if (rule > 0)
        return static_cast<std::size_t>(rule) <= rules.size() ? &rules[static_cast<std::size_t>(rule) - 1] : nullptr;
    const auto found = std::ranges::find_if(rules, [&](const InfRule& r) {
        return stem.ends_with(r.stemEnd) && ending.starts_with(r.endingStart);
    });
    return found == rules.end() ? nullptr : &*found;
}

void CutLast(Pronunciation& word, char phone)
{
    if (!word.phones.ends_with(phone))
        return;
    word.phones.pop_back();
    FitCodes(word, word.phones.size());
}

}

void FitCodes(Pronunciation& word, std::size_t phones)
{
    word.codes.resize(phones, word.codes.empty() ? '\0' : word.codes.back());
}

void ApplyInfRule(Pronunciation& stem, const Pronunciation& ending, int kind, int rule)
{
    constexpr int kCopulaGone = 12, kFinalGone = 16;
    if (kind == kCopulaGone || kind == kFinalGone)
    {
        CutLast(stem, kind == kCopulaGone ? 'i' : 'T');
        stem.phones += ending.phones;
        stem.codes += ending.codes;
        return;
    }
    // 져 and 쳐 lose their glide.
    if (kind == 2 && rule == 1 && stem.phones.size() >= 2 && std::string_view("jc").find(stem.phones.end()[-2]) != std::string_view::npos)
        rule = 7;
    const InfRule* const found = FindRule(RulesOf(kind), rule, stem.phones, ending.phones);
    if (!found)
        return;
    const std::size_t skip = std::min(found->skip, ending.phones.size());
    stem.phones.resize(stem.phones.size() - std::min(found->cut, stem.phones.size()));
    stem.phones += found->insert;
    FitCodes(stem, stem.phones.size());
    stem.phones.append(ending.phones, skip);
    stem.codes.append(ending.codes, std::min(skip, ending.codes.size()));
}

}
