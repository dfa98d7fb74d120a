#include "frontend/text/number_forms.h"

#include "datakit/automaton.h"
#include "datakit/patterns.h"
#include "frontend/text/test_words.h"
#include "langkit/number_forms.h"
#include "langkit/numbers.h"
#include "langkit/patterns.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// Rules that tell their names, before each digit.
std::string Numbers()
{
    std::string rules;
    for (const char* name : {"count", "count-of", "count-feminine", "order", "order-of", "order-at", "hour", "hour-at"})
    {
        rules += "[" + std::string(name) + "-digit]\n";
        for (int digit = 0; digit < 10; ++digit)
            rules += std::to_string(digit) + " = " + name + "\n";
        rules += "[" + std::string(name) + "]\n* = {joined " + name + "-digit}\n";
    }
    return rules;
}

constexpr const char* kPatterns = R"(
[words]
NUMBER : NUMBER = {hour 1}
NUMBER . before _ LATIN = {order 1}
NUMBER = {count 1}
LATIN(short) . = {short 1}
LATIN = {1}
)";

constexpr const char* kForms = R"(
[cases]
do = genitive hours
z = genitive whole
grupa = genitives
se = genitive maybe
kolo = hours genitive
nr = names
latach = numbered
na = accusative locative
o = accusative locative hours
i = as before
peronie = numbered
[nouns]
osoby = feminine genitive nominatives accusatives
osob = feminine genitives
latach = neuter locatives
miejsce = neuter numbered nominative
pietrze peronie = neuter locative
pietro = neuter nominative accusative numbered
recenzi = feminine dative accusative
wojna = feminine nominative numbered
wojny = feminine genitive numbered
osobie = feminine genitive
-upa = feminine locative
kota = animate genitive
-owe = adjective
[count]
numbered = order
hours = hour
feminine nominative|accusative = count-feminine
genitive|dative = count-of
[order]
genitive = order-of
locative = order-at
[hour alone]
genitive|locative = hour-at
[short alone]
locative = short-at
)";

}

TEST(NumberForms, FollowTheWordsAround)
{
    langkit::PatternNames names;
    names.lexicon = langkit::CompileLexicon(langkit::ReadSource("[short]\nul = ulica\nst = st\n[short-at]\nul = ulicy\n"));
    CLexicon lexicon;
    lexicon.Load(datakit::WriteLexicon(names.lexicon.tables));
    langkit::NumberReader numbers = langkit::CompileNumbers(langkit::ReadSource(Numbers()));
    CDFA reader;
    reader.Load(datakit::WriteAutomaton(numbers.states));
    names.number_rules = std::move(numbers.rules);
    CTokenPattern patterns;
    ASSERT_EQ(patterns.Load(datakit::WritePatterns(langkit::CompilePatterns(langkit::ReadSource(kPatterns), names))), 0u);
    const auto load = [&](const std::string& source) {
        CNumberForms forms;
        EXPECT_TRUE(forms.Load(datakit::WriteLexicon(langkit::CompileNumberForms(langkit::ReadSource(source), names))));
        return forms;
    };
    const CNumberForms forms = load(kForms);

    struct Case { const char* why; const char* text; const char* words; };
    constexpr Case kCases[] = {
        {"nothing asks for a form", "5", "count"},
        {"the noun has a gender", "2 osoby", "count-feminine osoby"},
        {"many are counted in the genitive", "5 osob", "count-feminine osob"},
        {"few aren't: the genitive is asked for", "2 osob", "count-of osob"},
        {"a preposition asks for it, too", "do 5 osob", "do count-of osob"},
        {"it doesn't ask for the noun's genitive", "na 5 osob", "na count-feminine osob"},
        {"adjectives stand between", "2 nowe 2 domowe osoby", "count nowe count-feminine domowe osoby"},
        {"a range", "do 2 i 5 osob", "do count-of i count-of osob"},
        {"one of several has an ordinal", "na 3 pietrze", "na order-at pietrze"},
        {"without a preposition only what is called so", "3 pietro 3 pietrze", "order pietro count pietrze"},
        {"what is counted isn't given to", "1 recenzi", "count-feminine recenzi"},
        {"an ordinal", "do 3. pietrze, na 3. pietrze", "do order-of pietrze na order-at pietrze"},
        {"the number of a thing", "na peronie 4", "na peronie order-at"},
        {"hours", "o 5, o 5:00, na 5", "o hour-at o hour-at na count"},
        {"until an hour, but not from 1 to 8", "do 9, do 2, do 1 do 8", "do hour-at do count-of do count-of do count-of"},
        {"any hour", "kolo 2", "kolo hour-at"},
        {"a word with another meaning", "se 2 osob, se 2 kg", "se count-of osob se count kg"},
        {"what counts nothing", "nr 2 osob", "nr count osob"},
        {"another number begins behind", "5 na 3 pietrze, do 5-7 osob", "count na order-at pietrze do count-of count-of osob"},
        {"what always has an ordinal, unless it is described", "1 miejsce, 1 domowe miejsce", "order miejsce count domowe miejsce"},
        {"years in a row have none", "na latach 1990", "na latach countcountcountcount"},
        {"nouns that only some have a form of", "na ul. na st.", "na ulicy na st"},
        {"letters are no preposition", "do2", "do count"},
        {"nor are abbreviations", "z 5 osob, z. 5 osob", "z count-of osob z count-feminine osob"},
        {"some nouns are one of several", "2 wojna, miejsce 2 wojny, miejsce 2 osobie", "order wojna miejsce order-of wojny miejsce count osobie"},
        {"who is counted", "na 1 kota", "na count-of kota"},
        {"the noun agrees with the last of several numbers", "2-5 osob", "count-feminine count-feminine osob"},
        {"a part of them", "2 z 5 osob", "count-feminine z count-of osob"},
        {"and of one", "2,5 osoby, 2 1/2 osoby, 2 i 1/2 osoby", "count-feminine count osoby count-feminine count count-feminine osoby count-feminine i count count-feminine osoby"},
        {"others have no cases", "do 2,3 osoby", "do count count-feminine osoby"},
        {"what holds them, but not what is beside it", "grupa 5 osob, grupa 5, grupa i 5 osob", "grupa count-of osob grupa count grupa i count-feminine osob"},
        {"what may hold others is a noun, too", "2. grupa", "order-at grupa"},
        {"a colon ends what was asked for", "z 4: 5 osob", "z count-of count-feminine osob"},
        {"no hour below zero", "o -5", "o count"},
        {"nor the number of a thing further off", "peronie i 4", "peronie i count"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(WordsOf(c.text, patterns, reader, lexicon, forms), c.words) << c.why;

    // Where 21 are counted as one, and 2 in the genitive of one.
    const CNumberForms others = load(std::string(kForms) + "[counting]\n21 = one\n2 = genitive\n[nouns]\nosoba = feminine nominative\nsestry = feminine genitive\nkotlety = masculine nominatives\n");
    constexpr Case kOthers[] = {
        {"as one, but not 11", "21 osoba 11 osoba", "count-femininecount-feminine osoba countcount osoba"},
        {"few", "2 sestry 22 sestry 5 sestry", "count-feminine sestry count-femininecount-feminine sestry count sestry"},
        {"nothing masculine is counted in the plural", "2 kotlety", "count-feminine kotlety"},
        {"one of several", "do 2 sestry", "do order-of sestry"},
    };
    for (const Case& c : kOthers)
        EXPECT_EQ(WordsOf(c.text, patterns, reader, lexicon, others), c.words) << c.why;

    // Patterns may make numbers without a text.
    CToken number, to, noun, gap;
    number.m_type = T_NUMBER;
    gap.m_type = T_WHITESPACE;
    to.m_type = noun.m_type = T_LATIN;
    to.m_text = "i";
    noun.m_text = "osoby";
    CToken first = number;
    first.m_text = "2";
    const std::vector<CIndexedToken> sentence = {&first, &gap, &to, &gap, &number, &gap, &noun};
    const PatternAction action = {.operand = names.number_rules.at("count"), .opcode = PatternAction::Read};
    EXPECT_EQ(forms.Choose(action, sentence, 0), names.number_rules.at("count"));
}

TEST(NumberForms, TellMistakes)
{
    struct Case { const char* rules; const char* message; };
    constexpr Case kCases[] = {
        {"[cases]\ndo", "expected \"=\""},
        {"[cases]\ndo = genitiv", "\"genitiv\" is no case"},
        {"[count]\ngenitive = x", "no rule for numbers and no table"},
        {"[counting]\n2 = dual", "expected \"21 = one\""},
        {"[count often]\n", "expected [cases]"},
    };
    langkit::PatternNames names;
    names.number_rules = {{"count", std::uint16_t{1}}};
    for (const Case& c : kCases)
        try
        {
            langkit::CompileNumberForms(langkit::ReadSource(c.rules), names);
            ADD_FAILURE() << c.rules;
        }
        catch (const langkit::SourceError& error)
        {
            EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << error.what();
        }
}
