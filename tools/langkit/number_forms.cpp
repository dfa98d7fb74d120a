#include "langkit/number_forms.h"

#include "frontend/text/number_forms.h"
#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace qlv::langkit {

namespace {

using frontend::CNumberForms;

// In the order of their letters.
constexpr std::array<std::string_view, 6> kCases = {"nominative", "genitive", "dative", "accusative", "instrumental", "locative"};
constexpr std::array<std::string_view, 8> kGenders = {"masculine", "animate", "men", "feminine", "neuter", "group", "plural", "common"};

template<std::size_t Size>
std::optional<char> LetterOf(std::string_view name, const std::array<std::string_view, Size>& names, std::string_view letters)
{
    const auto place = std::ranges::find(names, name);
    return place == names.end() ? std::nullopt : std::optional(letters[static_cast<std::size_t>(place - names.begin())]);
}

std::optional<char> CaseNamed(std::string_view name)
{
    if (const auto letter = LetterOf(name, kCases, CNumberForms::kCases))
        return letter;
    const auto plural = name.ends_with('s') ? LetterOf(name.substr(0, name.size() - 1), kCases, CNumberForms::kCases) : std::nullopt;
    return plural ? std::optional(util::AsciiCapital(*plural)) : std::nullopt;
}

// What a rule reads otherwise, whatever the gender and case.
const std::map<std::string, char> kSigns = {{"numbered", CNumberForms::kNumbered}, {"hours", CNumberForms::kHours}, {"years", CNumberForms::kYears}};

const std::map<std::string, const char*> kCounting = {{"21 = one", CNumberForms::kTwentyOneIsOne}, {"2 = genitive", CNumberForms::kFewOfOne}};

// "feminine genitive nominatives", "accusative locative", "as before": a letter for each word.
std::string LettersOf(const SourceLine& line)
{
    if (!line.has_right)
        throw SourceError(line.number, "expected \"=\" and what these words tell");
    if (line.right == "as before")
        return {CNumberForms::kAsBefore};
    std::string letters;
    for (const std::string& word : SplitWords(line.right))
        if (const auto letter = CaseNamed(word))
            letters += *letter;
        else if (const auto gender = LetterOf(word, kGenders, CNumberForms::kGenders))
            letters += *gender;
        else if (word == "numbered")
            letters += CNumberForms::kNumbered;
        else if (word == "hours")
            letters += CNumberForms::kHours;
        else if (word == "maybe")
            letters += CNumberForms::kMaybe;
        else if (word == "names")
            letters += CNumberForms::kNames;
        else if (word == "whole")
            letters += CNumberForms::kWhole;
        else if (word == "adjective")
            letters += CNumberForms::kAdjective;
        else if (word != "none")
            throw SourceError(line.number, "\"" + word + "\" is no case and no gender");
    return letters;
}

// The number of a rule or table.
std::string OperandOf(const std::string& name, const PatternNames& names, int line, bool& isTable)
{
    const auto rule = names.number_rules.find(name);
    const auto table = names.lexicon.names.find(name);
    isTable = rule == names.number_rules.end();
    if (isTable && table == names.lexicon.names.end())
        throw SourceError(line, "\"" + name + "\" is no rule for numbers and no table");
    return std::to_string(isTable ? table->second : rule->second);
}

// Whether "feminine genitive|locative" or "singular" holds.
bool Fits(const std::string& left, char gender, char wanted, int line)
{
    for (const std::string& word : SplitWords(left))
    {
        bool isGender = false, isCase = false;
        for (std::size_t begin = 0; begin <= word.size();)
        {
            const std::size_t end = std::min(word.find('|', begin), word.size());
            const std::string choice = word.substr(begin, end - begin);
            const auto named = LetterOf(choice, kCases, CNumberForms::kCases);
            const auto ofGender = LetterOf(choice, kGenders, CNumberForms::kGenders);
            if (!named && !ofGender)
                throw SourceError(line, "\"" + choice + "\" is no case and no gender");
            isCase |= named == wanted;
            isGender |= ofGender == gender;
            begin = end + 1;
        }
        if (!isCase && !isGender)
            return false;
    }
    return true;
}

}

std::vector<datakit::LexiconTable> CompileNumberForms(std::span<const SourceSection> source, const PatternNames& names)
{
    std::vector<datakit::LexiconTable> tables(3);
    tables[CNumberForms::Before].case_sensitive = tables[CNumberForms::Nouns].case_sensitive = false;
    for (const SourceSection& section : source)
    {
        if (section.title == "cases" || section.title == "nouns")
        {
            const bool areNouns = section.title == "nouns";
            auto& words = tables[areNouns ? CNumberForms::Nouns : CNumberForms::Before].words;
            for (const SourceLine& line : section.lines)
                for (const std::string& word : SplitWords(line.left))
                    words.emplace(!areNouns ? word : word.starts_with('-') ? word.substr(1) : '^' + word, LettersOf(line));
            continue;
        }

        if (section.title == "counting")
        {
            for (const SourceLine& line : section.lines)
                if (const auto rule = kCounting.find(line.left + " = " + line.right); rule != kCounting.end())
                    tables[CNumberForms::Rules].words.emplace(rule->second, "");
                else
                    throw SourceError(line.number, "expected \"21 = one\" or \"2 = genitive\"");
            continue;
        }

        // [cardinal], or [hour alone], which no noun tells anything about
        const std::vector<std::string> title = SplitWords(section.title);
        if (title.empty() || title.size() > 2 || (title.size() == 2 && title[1] != "alone"))
            throw SourceError(section.number, "expected [cases], [nouns], [rule] or [rule alone]");
        auto& rules = tables[CNumberForms::Rules].words;
        bool isTable = false;
        const std::string operand = OperandOf(title[0], names, section.number, isTable);
        const std::string name = CNumberForms::NameOf(isTable, static_cast<std::uint32_t>(std::stoul(operand)));
        rules[name] = title.size() == 2 ? std::string{CNumberForms::kAlone} : "";
        for (const SourceLine& line : section.lines)
        {
            const std::string read = OperandOf(line.right, names, line.number, isTable);
            if (const auto sign = kSigns.find(line.left); sign != kSigns.end())
                rules[name + sign->second] = read;
            else
                for (const char gender : CNumberForms::kGenders)
                    for (const char wanted : CNumberForms::kCases)
                        if (Fits(line.left, gender, wanted, line.number))
                            rules.emplace(name + gender + wanted, read);  // the first line that fits
        }
    }
    return tables;
}

}
