#include "frontend/words/endings.h"

#include "frontend/test_front_end.h"
#include "frontend/text/token_types.h"
#include "langkit/source.h"
#include "langkit/trees.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

using namespace qlv;
using namespace qlv::frontend;

// Of a sentence as the steps before leave it; behind a blank the word that it asks about. "|" is a pause
// without a sign, and "Mr." one word.
static std::string EndingsOf(std::string_view text)
{
    const auto rules = langkit::ReadSource("[tree 6]\nfeatures = key 0 text, first 1 word, last 2 word, before 3 word, word 4 word, next 5 word, next2 6 word, start 7 text\n"
                                           "given key asked\nword see, next it = \"yes\"\n"
                                           "given key falls\nfirst if, before /, word where = \"yes\"\nbefore \"\", word where = \"yes\"\nword or, next2 \"\" = \"yes\"\nstart ho = \"yes\"\n");
    TestFrontEnd<> front;
    EXPECT_TRUE(front.data.m_trees[6].Load(langkit::CompileTree(rules.at(0))));
    const auto placeOf = [&](std::size_t begin, std::size_t end) { return SourceSpan{static_cast<std::int32_t>(begin), static_cast<std::int32_t>(end)}; };
    for (std::size_t at = 0, end; at < text.size(); at = end)
    {
        const bool isWord = text[at] >= 'A' && text[at] <= 'z';
        end = isWord ? std::min(text.find_first_of(" ,;.?!|\xE2", at), text.size()) : at + (text[at] == '\xE2' ? 3 : 1);
        const std::string part(text.substr(at, end - at));
        if (part != "|")
        {
            CToken& token = front.utterance.AddNewToken(part == " " || part == "…" ? T_WHITESPACE : T_LATIN, part);
            token.m_source = placeOf(at, end);
        }
        if (isWord)
            front.AddWord(part, {0x4001}).m_source = placeOf(at, end + (part == "Mr"));
        else if (part != " " && end < text.size())
            front.utterance.m_words.m_last->m_break = part == "," || part == "…" || part == "|" ? BREAK_minor : BREAK_major;
    }
    front.utterance.m_sentence_type = text.back() == '?' ? SENTENCE_question : text.back() == '!' ? SENTENCE_exclamation : SENTENCE_statement;
    front.utterance.m_break = text.back() == ',' ? BREAK_minor : BREAK_major;
    front.steps.Syllabify();
    front.steps.PhraseBreak();
    std::string letters;
    for (const PhraseEnding ending : FindEndings(front.utterance, front.data))
        letters += static_cast<char>(ending);
    if (const CSyllable* const asked = FindAsked(front.utterance, front.data))
        letters += ' ' + asked->m_parent->m_text;
    return letters;
}

TEST(Endings, ComeFromSignsAndWords)
{
    struct Case { const char* why; const char* text; const char* endings; };
    constexpr Case kCases[] = {
        {"all signs", "here, there; now | then. so", "CDBSS"},
        {"an ellipsis is a sign", "well… so| now", "CBS"},
        {"an abbreviation at the end of a sentence", "ask Mr. so it is", "SS"},
        {"a call", "here, there!", "CE"},
        {"before an inverted mark", "if it is,", "C"},
        {"yes or no", "is it there?", "Q"},
        {"asks with a word", "where is it?", "W"},
        {"behind a greeting", "oh dear, where is it?", "CW"},
        {"not behind more", "do you know, where it is?", "CQ"},
        {"unless the words tell", "if it is there, where is it?", "CW"},
        {"behind another sentence", "it was here. so, where is it?", "SCW"},
        {"only the last sentence asks", "where it was. is it there?", "SQ"},
        {"one of two", "tea or coffee?", "W"},
        {"peaks on the word that it asks about", "did you see it?", "Q see"},
        {"a word falls all the same", "where did you see it?", "W"},
        {"only questions peak", "you see it.", "S"},
        {"by how a word begins", "is it however there?", "W"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(EndingsOf(c.text), c.endings) << c.why;
}
