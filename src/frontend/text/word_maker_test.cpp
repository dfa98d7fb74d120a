#include "frontend/text/word_maker.h"

#include "datakit/hostile.h"
#include "datakit/patterns.h"
#include "frontend/text/test_words.h"
#include "langkit/numbers.h"
#include "langkit/patterns.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv;
using namespace qlv::frontend;

namespace {

constexpr const char* kNumbers = R"(
[digit]
0 = null
1 = one
2 = two
3 = three
4 = four
5 = five
6 = six
7 = seven
8 = eight
9 = nine
[digits]
* = {each digit}
)";

constexpr const char* kTables = R"(
[units]
km = kilometers
kg = kilograms
[titles 7 any case]
dr = doctor
[days any case]
monday tuesday wednesday thursday friday saturday sunday holiday weekend
[far]
tele* up
[feminine]
mer *otte *inotte *age
)";

struct Normalizer
{
    explicit Normalizer(std::string_view source)
    {
        langkit::PatternNames names;
        names.lexicon = langkit::CompileLexicon(langkit::ReadSource(kTables));
        lexicon.Load(datakit::WriteLexicon(names.lexicon.tables));
        langkit::NumberReader numbers = langkit::CompileNumbers(langkit::ReadSource(kNumbers));
        reader.Load(datakit::WriteAutomaton(numbers.states));
        names.number_rules = std::move(numbers.rules);
        const PatternTables tables = langkit::CompilePatterns(langkit::ReadSource(source), names);
        block = datakit::WritePatterns(tables);
        EXPECT_EQ(patterns.Load(block, CPatternIndex::Make(tables)), 0u);
    }

    std::string WordsOf(std::string_view text) const { return frontend::WordsOf(text, patterns, reader, lexicon); }

    datakit::Bytes block;
    CTokenPattern patterns;
    CDFA reader;
    CLexicon lexicon;
};

}

TEST(WordMaker, AppliesRules)
{
    struct Case { const char* why; const char* rules; const char* text; const char* words; };
    constexpr Case kCases[] = {
        {"no rule, no word", "LATIN = {1}", "a 12 b", "a b"},
        {"words of a long list, and others", "LATIN(days) = day\nLATIN = {1}", "Friday fridays MONDAY Mond", "day fridays day Mond"},
        {"numbers, signs and words of the rule", "$ NUMBER = {digits 2} dollars", "$12", "one two dollars"},
        {"the first rule that fits", "LATIN . = x\nLATIN = {1}", "a b.", "a x"},
        {"exact texts", "\"Dr\" = doctor\nLATIN = {1}", "Dr DR", "doctor DR"},
        {"texts in any case", "~\"dr\"|~\"prof\" = title\nLATIN = {1}", "DR Prof x", "title title x"},
        {"beginnings", "\"un*\" = yes\nLATIN = no", "under fun un u", "yes no yes no"},
        {"endings", "\"*ing\" = yes\nLATIN = no", "sing ing ng", "yes yes no"},
        {"texts of several tokens", "\"a.m.\" = morning\nLATIN = {1}", "a.m. a", "morning a"},
        {"lengths", "NUMBER(1-2 digits) = short\nNUMBER = long", "1 22 333", "short short long"},
        {"values", "NUMBER(10-19, 5) = yes\nNUMBER = no", "015 9 100 5 10 20", "yes no no yes yes no"},
        {"values from one on", "NUMBER(18+) = yes\nNUMBER = no", "100 18 17", "yes yes no"},
        {"tables", "NUMBER LATIN(units) = {1} {units 2}\nLATIN(titles) .? = {titles 1}\nLATIN = {1}", "5kg DR. m", "5 kilograms doctor m"},
        {"beginnings in tables, beside whole words", "LATIN(far) = far\nLATIN = {1}", "telephone tel tele up upper", "far tel far far upper"},
        {"endings in tables, one of them in another", "LATIN(feminine) = she\nLATIN = he", "linotte carotte mer amer cage cages", "she she she he she he"},
        {"what follows is only looked at", "LATIN before . = last\nLATIN = {1}\n. = stop", "a b.", "a last stop"},
        {"the edge of the sentence", "LATIN before _ _ NONE = end\nLATIN = {1}", "a b", "a end"},
        {"pauses", "LATIN = {1}\n, = ,\n: = ;", "a, b: c", "a, b; c"},
        {"pauses inside a text", "NUMBER = one_two, three four;", "1", "one_ two, three four;"},
        {"a pause before the first word", "( = ,\n\")\" = , x", "(", ""},
        {"brackets are signs", "( NUMBER(1-5) ) = low\n(|) = x\nNUMBER = high", "(5) (6)", "low x high x"},
        {"parts", "NUMBER(4 digits) = {1 first 2} {1 last 2} {1 except-first 1} {1 except-last 3}", "1984", "19 84 984 1"},
        {"other ways to read", "LATIN = {spell 1}, {say hh ay1} x {hangul 1}", "bb", "bb/2, hh ay1/1 x bb/3"},
        {"an en dash and an em dash", "LATIN = {1}\n\"–\"|\"—\" = ,", "a—b–c", "a, b, c"},
        {"lengths count letters", "CYRILLIC(1 letter) = letter\nCYRILLIC = word", "б бг", "letter word"},
        {"capital letters", "LATIN(capital) = big\nLATIN(small) = small", "Éa éa Ab b", "big small big small"},
        {"lines that come last", "LATIN = {1}\n[words otherwise]\nNUMBER = x\n[words]\nNUMBER(1) = one", "1 2 a", "one x a"},
        {"texts on both sides", "NUMBER {comma} NUMBER = {1} {point} {3}\n[texts]\ncomma = ,|;\npoint = dot", "1,2 3;4", "1 dot 2 3 dot 4"},
        {"texts with items", "NUMBER / NUMBER = {part 1 3}\nLATIN = {1}\n[texts]\npart = {digits 2}, {twice 1}\ntwice = {1} {1 first 1}", "12/5", "five, 12 1"},
        {"a rule comes before a text of its name", "NUMBER = {digits 1}\n[texts]\ndigits = wrong", "5", "five"},
        {"any script", "WORD(units) = unit\nWORD = {1}\n[texts]\nscripts = LATIN CYRILLIC", "km да γε", "unit да"},
        {"both apostrophes", "LATIN ' \"t\" = {1}'t\nLATIN = {1}", "don't don’t", "don't don't"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Normalizer("[words]\n" + std::string(c.rules)).WordsOf(c.text), c.words) << c.why;
}

TEST(WordMaker, FindsTheFirstOfManyRules)
{
    std::string rules = "[words]\n~\"aqcs\" . = end\n", text = "AQCS. ", words = "end";
    for (char first = 'a'; first <= 'j'; ++first)
        for (char third = 'a'; third <= 'z'; ++third)
        {
            const std::string word = {first, 'q', third};
            rules += "~\"" + word + "s\" = " + word + "\n";
            text += word + "s ";
            words += ' ' + word;
        }
    EXPECT_EQ(Normalizer(rules + "LATIN = other").WordsOf(text + "aqc"), words + " other");
}

TEST(WordMaker, ReplacesTokensUntilNothingChanges)
{
    struct Case { const char* why; const char* rules; const char* text; const char* words; };
    constexpr Case kCases[] = {
        {"two passes", "NUMBER , NUMBER(3 digits) = NUMBER {1}{3}", "1,234,567", "1234567"},
        {"several tokens for one", "LATIN = HANGUL {1}- | NUMBER 7", "a", "a- 7"},
        {"the same again", "NUMBER = NUMBER {1}", "5", "5"},
        {"tokens as they are", "LATIN .? _ NUMBER = {1} | {2} | HANGUL x | {4}", "a 5", "a x 5"},
        {"tables know made tokens by their text", "NUMBER LATIN = NUMBER {1} | TOKEN_MEASURE {2}\n[words]\nNUMBER TOKEN_MEASURE(units) = {1} {units 2}", "5kg", "5 kilograms"},
        {"turns, one after the other", "\"code\" _ after NUMBER = HANGUL {3}!\n[tokens 2]\nHANGUL = NUMBER {1}\n[tokens 1]\nNUMBER before _ \"people\" = LATIN {1}",
         "code 5 code 6 people", "code 5! code 6 people"},
        {"rules that undo each other", "NUMBER = LATIN {1}\nLATIN = NUMBER {1}", "5", "5"},
    };
    constexpr const char* kWords = "\n[words]\nLATIN|NUMBER|HANGUL = {1}";
    for (const Case& c : kCases)
        EXPECT_EQ(Normalizer("[tokens]\n" + std::string(c.rules) + kWords).WordsOf(c.text), c.words) << c.why;
    for (const char* endless : {"LATIN = LATIN {1}{1} | LATIN {1}", "LATIN = LATIN {1}{1}"})
        EXPECT_LT(Normalizer("[tokens]\n" + std::string(endless) + kWords).WordsOf("a").size(), 10'000'000u) << endless;
}

TEST(WordMaker, KnowsWhereWordsComeFrom)
{
    const Normalizer normalizer("[tokens]\nNUMBER , NUMBER = NUMBER {1}{3}\n[words]\nNUMBER = {1} and");
    CUtterance utterance;
    ASSERT_EQ(MakeWords(utterance, " 1,234,567", normalizer.patterns, normalizer.reader, normalizer.lexicon), 0u);
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        EXPECT_EQ(word->m_source.m_begin, 1) << word->m_text;
        EXPECT_EQ(word->m_source.m_end, 10) << word->m_text;
    }

    const Normalizer others("[words]\n\"the\" _ \"lead\" = {1} {say l eh d}");
    CUtterance pronounced;
    ASSERT_EQ(MakeWords(pronounced, "the lead", others.patterns, others.reader, others.lexicon), 0u);
    EXPECT_EQ(pronounced.m_words.m_last->m_source.m_begin, 4) << "a pronunciation stands for the word that is left";

    const Normalizer guarded("[words]\n\"cayo\" before _ \"de\" = cayó\nLATIN = {1}");
    CUtterance guardedWords;
    ASSERT_EQ(MakeWords(guardedWords, "cayo de", guarded.patterns, guarded.reader, guarded.lexicon), 0u);
    EXPECT_EQ(guardedWords.m_words.m_first->m_source.m_end, 4) << "what a pattern only looks at belongs to the next words";

    const Normalizer replacing("[tokens]\n\"la\" _ after \"esta\" = LATIN está\n[words]\nLATIN = {1}");
    CUtterance replaced;
    ASSERT_EQ(MakeWords(replaced, "la esta", replacing.patterns, replacing.reader, replacing.lexicon), 0u);
    EXPECT_EQ(replaced.m_words.m_last->m_source.m_begin, 3) << "what stands in front stays by itself";
}

TEST(WordMaker, LetsLanguagesCutTexts)
{
    CToken first, second;
    first.m_source = {10, 13};
    second.m_source = {13, 16};
    CRunText run;
    run.Append("abc", &first);
    run.Append("-", nullptr);
    run.Append("def", &second);
    const _sTypeParameterForAddNewWords parameter = {
        .m_run_text = run.Text(), .m_run_pieces = run.Pieces(), .m_run_token = &first, .m_run_last = &second, .m_run_pos = 7};
    struct Case { std::size_t begin, end; const char* text; std::int32_t from, to; };
    constexpr Case kCases[] = {{0, 2, "ab", 10, 13}, {2, 5, "c-d", 10, 16}, {3, 4, "-", 10, 16}, {5, 7, "ef", 13, 16}};
    CUtterance utterance;
    for (const Case& c : kCases)
    {
        const CWord& word = AddNewWord(utterance, parameter, c.begin, c.end);
        EXPECT_EQ(word.m_text, c.text);
        EXPECT_EQ(word.m_pos, 7);
        EXPECT_EQ(word.m_source.m_begin, c.from) << c.text;
        EXPECT_EQ(word.m_source.m_end, c.to) << c.text;
    }
}

TEST(WordMaker, CutsLongWords)
{
    const CToken token;
    const std::string letters = "\u00e9";
    std::string word = "x";
    while (word.size() < 5'000)
        word += letters;
    for (const std::string& text : {word, "a " + std::string(5'000, '\x80')})
    {
        CUtterance utterance;
        CTokenPattern::Normalize_AddNewWords(utterance, {.m_run_text = text, .m_run_pieces = {}, .m_run_token = &token, .m_run_last = &token});
        const CWord& last = *utterance.m_words.m_last;
        EXPECT_LT(last.m_text.size(), 1'100u);
        EXPECT_EQ(last.m_prev->m_text + last.m_text, text.substr(text.find(' ') + 1));
        EXPECT_NE(last.m_text.front(), letters[1]) << "cut within a character";
    }
}

TEST(WordMaker, HearsTheMarkup)
{
    Normalizer normalizer("[words]\nNUMBER = {1}\nLATIN = {1}\nSSML_BREAK = {1}\n, = ,\n[words SSML.DIGITS]\nNUMBER = {digits 1}\n"
                          "[words SSML.DATE.DMY]\nNUMBER . NUMBER = date");
    struct Case { const char* why; const char* text; const char* words; };
    constexpr Case kCases[] = {
        {"a wish", "<speak>12 <say-as interpret-as=\"digits\">12</say-as></speak>", "12 one two"},
        {"an inner element without one", "<speak><say-as interpret-as=\"digits\"><prosody rate=\"slow\">1</prosody></say-as></speak>", "one"},
        {"inner wishes first", "<speak><say-as interpret-as=\"digits\"><say-as interpret-as=\"date\" format=\"dmy\">1.2 3</say-as></say-as></speak>", "date three"},
        {"a break", "<speak>a<break time=\"500ms\"/> b</speak>", "a! b"},
        {"a comma stays before a break without a length", "<speak>a, <break/> b</speak>", "a, b"},
        {"... but not before another", "<speak>a, <break time=\"1s\"/> b</speak>", "a! b"},
        {"a break before any word", "<speak><break time=\"500ms\"/>b</speak>", " /4! b"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(normalizer.WordsOf(c.text), c.words) << c.why;
}

TEST(WordMaker, SurvivesDamagedPatterns)
{
    const Normalizer sound("[tokens]\nNUMBER , NUMBER = NUMBER {1}{3}\n[words]\n\"*ab\"|\"cab\" = {1 first 1}\n~\"x*\" NUMBER(1-5) = {digits 2} {units 1}\n"
                           "LATIN(2-3 letters) = t\nNUMBER(7+) = {1}");
    datakit::AttackLoader(sound.block, [](std::span<const std::byte> block) {
        Normalizer damaged("[words]\nLATIN = {1}");
        if (damaged.patterns.Load(block) == 0)
            damaged.WordsOf("1,2 cab dab x4 xx 9 abc");
    });
}

TEST(Patterns, NameContexts)
{
    EXPECT_EQ(CTokenPattern::GetContextID("ssml.date.ymd"), 16);
    EXPECT_EQ(CTokenPattern::GetContextID("SSML.DATE"), 0);
    EXPECT_STREQ(CTokenPattern::GetContext(9), "SSML.DATE.DMY");
    EXPECT_EQ(CTokenPattern::GetContext(17), nullptr);
}
