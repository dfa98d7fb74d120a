#include "config/switches.h"
#include "frontend/test_front_end.h"
#include "frontend/text/token_types.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

namespace qlv::frontend {
namespace {

// Ends sentences at full stops, but for "Dr.", and at blanks behind "다".
struct StopLanguage : CLanguageDependent
{
    explicit StopLanguage(Context& context) : CLanguageDependent(context, 1) {}

    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override
    {
        return !text.substr(0, offset).ends_with("Dr");
    }
    bool UtteranceBreak_WhetherToBreak_HANGUL_SPACE(std::string_view text, std::size_t offset) override
    {
        return text.substr(0, offset).ends_with("다");
    }
};

// Each sentence in brackets with its type.
template<class Language = StopLanguage>
std::string SentencesOf(const std::string& text)
{
    TestFrontEnd<Language> front;
    front.utterance.SetUtterance(text.data(), text.size());
    std::string all;
    std::uint32_t result = 0;
    while ((result = front.SentenceBreak()) == 0)
    {
        all += "[" + front.utterance.GetSentence() + "]" + std::to_string(front.utterance.m_sentence_type);
        front.utterance.CleanSentence();
    }
    return result == kUtteranceDone ? all : all + std::to_string(result);
}

std::string Repeated(std::string_view text, std::size_t count)
{
    std::string all;
    while (count-- > 0)
        all += text;
    return all;
}

TEST(Sentences, EndWhereTheirMarksSay)
{
    struct Case { const char* why; const char* text; const char* sentences; };
    constexpr Case kCases[] = {
        {"nothing to read", " \r\n\t ?! ... , ", ""},
        {"abbreviations, numbers, ellipses", "Dr. Lee paid 3.50. Then? Yes... Ok", "[Dr. Lee paid 3.50.]0[Then?]1[Yes]0[Ok]0"},
        {"a mark before a comma", "Stop!, he said. Why?, said Ann. So", "[Stop!, he said.]0[Why?]1[said Ann.]0[So]0"},
        {"two marks before a comma", "What?!, she said. So", "[What?!]1[she said.]0[So]0"},
        {"quoted marks", "„Kommst du?“ Ja. »Wo?«, fragte er. ‚Da!‘ So", "[„Kommst du?]1[“ Ja.]0[»Wo?]1[«, fragte er.]0[‚Da!]2[‘ So]0"},
        {"a quotation behind a mark", "Oh!“So“ a", "[Oh!“So“ a]2"},
        {"ellipses before a comma", "People..., who know… , Ann. So", "[People..., who know… , Ann.]0[So]0"},
        {"ellipses before a small letter", "Well ... he came… and went. So", "[Well ... he came… and went.]0[So]0"},
        {"ellipses that end a remark", "It (red, blue,...) is. It (red...) So", "[It (red, blue,...) is.]0[It (red]0[) So]0"},
        {"and before a small Greek one", "Ναι… ίσως… Αύριο", "[Ναι… ίσως]0[Αύριο]0"},
        {"ellipses within ranges", "At –5…–2 or 5...10 too. So", "[At –5…–2 or 5...10 too.]0[So]0"},
        {"ellipses within Hindi", "क ... ख। ग", "[क ... ख।]0[ग]0"},
        {"a number goes on behind a blank", "3. 5 and 3. Five", "[3. 5 and 3.]0[Five]0"},
        {"marks behind ellipses", "You...? Er… ? So", "[You...?]1[Er… ?]1[So]0"},
        {"an emoji behind a mark", "You?\U0001F60A So", "[You?]1[\U0001F60A So]0"},
        {"a face opens no bracket", "Sad :( You ? yes", "[Sad :( You ?]1[yes]0"},
        {"marks inside words", "a?b e.g.c www.a.b", "[a?b e.g.c www.a.b]1"},
        {"closing marks", "(Go!) He (Lee). So", "[(Go!]2[) He (Lee).]0[So]0"},
        {"marks that are named", "a sign (as ! or #) or (as !, ?) so. (So ! So)", "[a sign (as ! or #) or (as !, ?) so.]0[(So !]2[So)]0"},
        {"remarks on a word", "two (!) days (at last!) or (?) so. So", "[two (!) days (at last!) or (?) so.]0[So]0"},
        {"lines", "one\ttwo\nthree\r\n\r\nfour", "[one\ttwo]0[three]0[four]0"},
        {"ideographic stops", "中。文！ 好", "[中]0[文！]2[好]0"},
        {"full-width marks have no blank behind them", "中？文！好", "[中？]1[文！]2[好]0"},
        {"nor have others before Chinese and Japanese", "中?文!すごい", "[中?]1[文!]2[すごい]0"},
        {"danda", "क।ख", "[क।]0[ख]0"},
        {"Hangul", "간다 그래. 좋", "[간다]0[그래.]0[좋]0"},
        {"dates with stops", "2010. 4. 15. 선고. 끝", "[2010. 4. 15. 선고.]0[끝]0"},
        {"inverted marks", "¿Qué? Si ¡no!", "[¿Qué?]1[Si]0[¡no!]2"},
        {"inverted marks in brackets", "Vino (¡por fin!) a casa. Si (¿no?)", "[Vino (¡por fin!) a casa.]0[Si (¿no?)]1"},
        {"leading stops", "...a ..b .5", "[a ..b .5]0"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SentencesOf(c.text), c.sentences) << c.why;
    EXPECT_EQ(SentencesOf<CLanguageDependent>("One. Two."), "[One. Two.]0") << "no language says that the stop ends it";
}

TEST(Sentences, GoOnBeforeInvertedMarks)
{
    struct Case { const char* text; std::uint8_t breakBehind; };
    constexpr Case kCases[] = {{"Pero ¿qué?", BREAK_none}, {"Si puedes, ¿vas?", BREAK_minor}, {"Ya. ¿Vas?", BREAK_major}, {"Ya\nvoy", BREAK_major}, {"Ya", BREAK_major},
                               {"Ya\n¿Vas?", BREAK_major}, {"\"Ya.\" ¿Vas?", BREAK_major}, {"Ya \U0001F60A ¿Vas?", BREAK_major}, {"Dijo: \"¿Vas?\"", BREAK_minor},
                               {"<speak>Ya<break/> ¿vas?</speak>", BREAK_major}, {"<speak>Pero <b>¿qué?</b></speak>", BREAK_none}};
    for (const Case& c : kCases)
        EXPECT_EQ(TestFrontEnd<StopLanguage>(c.text).utterance.m_break, c.breakBehind) << c.text;
    TestFrontEnd<StopLanguage> list("Hay\n- ¿Qué?");
    EXPECT_EQ(list.SentenceBreak(), 0u);
    EXPECT_EQ(list.utterance.m_break, BREAK_major) << "nobody hears the dash";
}

TEST(Sentences, EndSomewhereWithoutMarks)
{
    const auto lengthOfFirst = [](const std::string& text) { return SentencesOf(text).find(']') - 1; };
    EXPECT_EQ(lengthOfFirst(Repeated("x", 600)), 256u);
    EXPECT_EQ(lengthOfFirst(Repeated("abcde ", 600)), 102u * 6 - 1) << "no word is torn";
    EXPECT_EQ(SentencesOf<CLanguageDependent>("One. Two three. " + Repeated("abcde ", 200)).substr(0, 18), "[One. Two three.]0") << "at the last stop";
    EXPECT_EQ(SentencesOf<CLanguageDependent>("A b, c No. 5 " + Repeated("abcde ", 200)).substr(0, 7), "[A b,]0") << "at the last comma, not within a short form";
    EXPECT_EQ(lengthOfFirst(Repeated("a ", 200)), 255u) << "trailing blanks don't count";
    EXPECT_EQ(lengthOfFirst("a b, " + Repeated("a ", 100) + "c, " + Repeated("a ", 100)), 207u) << "many words end at the last comma";
    EXPECT_EQ(SentencesOf("a" + Repeated("\t ", 30000) + "b"), "[a]0[b]0");
    EXPECT_LT(lengthOfFirst("a" + Repeated("?", 60000) + "b"), 10000u);

    gOption_bDoNotILanguageUtteranceBreak = 1;
    EXPECT_EQ(SentencesOf(" One. Two.\nThree"), "[One. Two.\nThree]0");
    gOption_bDoNotILanguageUtteranceBreak = 0;
}

TEST(Sentences, FollowTheRulesOfALanguage)
{
    const SentenceRules strict = {.ends_at_mark = [](const CLetterWalk& at) { return at.current.size == 3; }, .most_letters = 5, .keeps_words = false, .counts_gaps = true};
    struct Case { const char* why; const char* text; std::size_t length; };
    constexpr Case kCases[] = {
        {"a mark of its own", "a? b\uFF1Fc", 7},
        {"too many letters", "abcdefgh", 6},
        {"gaps among them", "ab c d ef", 7},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(FindSentenceEnd(c.text, strict, nullptr), c.length) << c.why;

    EXPECT_EQ(FindSentenceEnd("14. května 1316. Pak", {}, nullptr), 3u);
    EXPECT_EQ(FindSentenceEnd("14. května 1316. Pak", {.knows_ordinals = true}, nullptr), std::strlen("14. května 1316."));
    EXPECT_EQ(FindSentenceEnd("Lata 80. XX wieku", {.knows_ordinals = true}, nullptr), std::strlen("Lata 80. XX wieku"));
    EXPECT_EQ(FindSentenceEnd("Hrál za 1. FC Brno", {.knows_ordinals = true}, nullptr), std::strlen("Hrál za 1. FC Brno"));
    EXPECT_EQ(FindSentenceEnd("1985. IV. 12-én", {.knows_ordinals = true}, nullptr), std::strlen("1985. IV. 12-én"));
    EXPECT_EQ(FindSentenceEnd("A 12. § szerint", {.knows_ordinals = true}, nullptr), std::strlen("A 12. § szerint"));
    EXPECT_EQ(FindSentenceEnd("Zítra má 3. B výlet", {.knows_ordinals = true}, nullptr), std::strlen("Zítra má 3. B výlet"));
    EXPECT_EQ(FindSentenceEnd("Skončil 3. B. Novák", {.knows_ordinals = true}, nullptr), std::strlen("Skončil 3."));
    EXPECT_EQ(FindSentenceEnd("Miał lat 80. Xawery", {.knows_ordinals = true}, nullptr), std::strlen("Miał lat 80."));
    const CLanguageData data;
    EXPECT_EQ(FindSentenceEnd("Am 3. Oktober 1990. Dann", {.knows_ordinals = true, .capital_nouns = &data}, nullptr),
              std::strlen("Am 3. Oktober 1990."));
}

TEST(Sentences, TheMarkNearestTheEndDecides)
{
    struct Case { const char* text; _eTypeSentence type; };
    constexpr Case kCases[] = {
        {"Plain", SENTENCE_statement},
        {"It costs 3.50.", SENTENCE_statement},
        {"Why? he said.", SENTENCE_question},
        {"Why? Go!", SENTENCE_exclamation},
        {"Go where?!", SENTENCE_question},
        {"He came (at last!).", SENTENCE_exclamation},
        {"Three (!) days (?)", SENTENCE_statement},
        {"Stop!!, he said.", SENTENCE_statement},
        {"Go where!?", SENTENCE_question},
        {"\u4F60\uFF1F\uFF01\uFF01", SENTENCE_question},
        {"\u00BFQu\u00E9 tal", SENTENCE_question},
        {"Oh?\u00C1", SENTENCE_question},  // the letter ends in the last byte of a full-width mark
        {"\u4F60\u597D\uFF1F", SENTENCE_question},
        {"\u4F60\uFF01", SENTENCE_exclamation},
        {"\u4F60? \u597D\u3002", SENTENCE_statement},
    };
    gOption_bDoNotILanguageUtteranceBreak = 1;
    for (const Case& c : kCases)
        EXPECT_EQ(TestFrontEnd(c.text).utterance.m_sentence_type, c.type) << c.text;
    gOption_bDoNotILanguageUtteranceBreak = 0;
}

// Each sentence as its tokens, without the edges; "~" before those with prosody.
std::string TokensOf(const std::string& text)
{
    TestFrontEnd<StopLanguage> front;
    front.utterance.SetUtterance(text.data(), text.size());
    std::string all;
    while (front.SentenceBreak() == 0)
    {
        front.steps.Tokenize();
        std::string sentence;
        for (const CToken* token = front.utterance.m_tokens.m_first; token; token = token->m_next)
            if (!token->m_text.empty())
                sentence += std::string(token->m_ssml && token->m_ssml->m_has_prosody ? "~" : "") +
                            (token->m_type == T_SSML_BREAK ? "<" + token->m_text + ">" : token->m_text);
        all += "[" + sentence + "]";
        front.utterance.CleanSentence();
    }
    return all;
}

TEST(Markup, BecomesTokensSentenceBySentence)
{
    struct Case { const char* why; const char* text; const char* tokens; };
    constexpr Case kCases[] = {
        {"a pause belongs to the sentence it ends", R"(<speak>One.<break time="500ms"/> Two.</speak>)", "[One.<500>][Two.]"},
        {"and parts words as a blank does", R"(<speak>One.<break time="500ms"/>Two.</speak>)", "[One.<500>][Two.]"},
        {"a pause between blanks", R"(<speak>One. <break time="1s"/> Two.</speak>)", "[One.][<1000> Two.]"},
        {"no pause", R"(<speak>a <break strength="none"/><break time="0ms"/>b<break strength="none" time="1s"/></speak>)", "[a b<1000>]"},
        {"pauses behind each other are one", R"(<speak>a<break time="2s"/><break time="1s"/><b></b><break/>b</speak>)", "[a<1000>b]"},
        {"a pause first", R"(<speak> <break time="1s"/>One</speak>)", "[<1000>One]"},
        {"pauses alone", R"(<speak><break strength="weak"/> <p/><break time="99999999999s"/></speak>)", "[<0>][<10000>]"},
        {"tags inside", "<speak><p><prosody rate=\"slow\">Hello.</prosody></p></speak>", "[~Hello~.]"},
        {"paragraphs", "<speak><p>A</p>\n<p><s>B</s></p><x>C</x>D</speak>", "[A][B][CD]"},
        {"an alias, once", "<speak>I, <sub alias=\"Saint\">S<x/>t</sub>.</speak>", "[I, Saint.]"},
        {"an alias of two sentences", "<speak><sub alias=\"One. Two\">1. 2</sub> a</speak>", "[One.][Two a]"},
        {"the innermost alias", "<speak>I <sub alias=\"one\"> <sub alias=\"two\">x</sub></sub>.</speak>", "[I two.]"},
        {"aliases of nothing", "<speak>I <sub alias=\"one\"></sub><sub alias=\"two\"/> am.</speak>", "[I  am.]"},
        {"an alias that nobody ends", "<speak><p>I <sub alias=\"one\">x</p><p>You</p></speak>", "[I one][You]"},
        {"an alias without a value", "<speak><sub alias>One</sub></speak>", "[One]"},
        {"an empty alias", "<speak>a<sub alias=\"\">One</sub></speak>", "[a]"},
        {"entities", "<speak>R&amp;D &lt; &#x41;&#65;. &quot;B&quot;</speak>", "[R&D < AA.][\"B\"]"},
        {"what only looks like an entity", "<speak>a&b &#0; &#xD800; &;</speak>", "[a&b &#0; &#xD800; &;]"},
        {"what only looks like a tag", "<speak>1<2 <<b>c <d e='f'>g <b\t>h</speak>", "[1<2 <c <d e='f'>g <b\t>h]"},
        {"text behind the end", "\xEF\xBB\xBF < speak >a</speak >b", "[a]"},
        {"a second end", "<speak>a</speak>b</speak>", "[a]"},
        {"nothing, and a second end", "<speak></speak>b</speak>", ""},
        {"no markup: attributes", "<speak version=\"1.1\">a</speak>", "[<speak version=\"1.1\">a</speak>]"},
        {"no markup: no end", "<speak>a<b c=\"d</speak>", "[<speak>a<b c=\"d</speak>]"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(TokensOf(c.text), c.tokens) << c.why;
}

TEST(Markup, MayBeSkipped)
{
    struct Case { const char* why; std::size_t skipped; const char* sentence; };
    constexpr Case kCases[] = {
        {"nothing", 0, "One."},
        {"a sentence", std::string_view("<speak>One.").size(), "Two <break/>three"},
        {"half a tag, which counts", std::string_view("<speak>One. Two <br").size(), "<break/>three"},
        {"all", 1000, ""},
    };
    for (const Case& c : kCases)
    {
        constexpr std::string_view kText = "<speak>One. Two <break/>three</speak>";
        TestFrontEnd<StopLanguage> front;
        front.utterance.SetUtterance(kText.data(), kText.size());
        front.utterance.SetCurrentTextBegin(c.skipped);
        front.SentenceBreak();
        EXPECT_EQ(front.utterance.GetSentence(), c.sentence) << c.why;
    }
}

// Reads a text of a million bytes to its end; answers what was read, without blanks.
std::string AllOf(const std::string& text, std::size_t& longest, std::size_t& sentences)
{
    TestFrontEnd<StopLanguage> front;
    front.utterance.SetUtterance(text.data(), text.size());
    std::string all;
    for (longest = sentences = 0; front.SentenceBreak() == 0; ++sentences)
    {
        longest = std::max(longest, front.utterance.GetSentence().size());
        for (const SentencePiece& piece : front.utterance.Pieces())
            for (const char c : piece.m_text)
                if (c != ' ')
                    all += c;
        front.utterance.CleanSentence();
    }
    return all;
}

TEST(Sentences, LoseNothingOfALongText)
{
    std::string prose, expected;
    for (int i = 0; prose.size() < 1'000'000; ++i)
    {
        const std::string word = "w" + std::to_string(i) + (i % 13 == 0 ? "." : i % 7 == 0 ? "," : "");
        prose += word + (i % 3 == 0 ? "  " : " ");
        expected += word;
    }
    std::size_t longest = 0, sentences = 0;
    EXPECT_TRUE(AllOf(prose, longest, sentences) == expected);
    EXPECT_TRUE(AllOf("<speak>" + prose + "</speak>", longest, sentences) == expected);
    EXPECT_GT(sentences, 9000u);
    EXPECT_LT(longest, 1000u);
}

// Each has some hundred thousand bytes, and must neither take minutes nor make a
// sentence without end.
TEST(Markup, MayBeHostile)
{
    struct Case { const char* why; const char* begin; const char* middle; const char* end; std::size_t count; };
    constexpr Case kCases[] = {
        {"tags that are none", "", "<", "", 250'000},
        {"entities that are none", "", "&#0000000", "", 50'000},
        {"quotes that don't end", "", "<a b=\"<a c=", "", 25'000},
        {"deep nesting", "", "<prosody rate=\"slow\"><say-as interpret-as=\"digits\">1", "", 5'000},
        {"closed in the wrong order", "", "<sub alias=\"a\"><emphasis>a</sub>", "", 10'000},
        {"pauses alone", "", "<break/>", "", 30'000},
        {"pauses behind a word", "a ", "<break/>", "b", 30'000},
        {"one long alias", "<sub alias=\"", "word ", "\">x</sub>", 50'000},
        {"blanks between pauses", "", "<break/>       ", "x", 20'000},
        {"paragraphs", "", "<p>", "x", 100'000},
        {"names of one letter", "", "<b>a", "", 75'000},
        {"attributes", "<a", " a=\"\"", ">", 50'000},
    };
    for (const Case& c : kCases)
    {
        std::size_t longest = 0, sentences = 0;
        AllOf("<speak>" + (c.begin + Repeated(c.middle, c.count)) + c.end + "</speak>", longest, sentences);
        EXPECT_LT(longest, 20'000u) << c.why;
    }
}

}
}
