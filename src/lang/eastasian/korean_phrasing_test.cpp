#include "lang/eastasian/korean_phrasing.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::eastasian {
namespace {

// The words with a comma behind those that end a phrase. Words may have tags: "b/NN".
std::string PhrasesOf(std::string_view model, const std::vector<std::string_view>& words)
{
    TPhrasingModel phrasing;
    phrasing.parseModelData(model);
    std::vector<TPhrasingData> data;
    for (const std::string_view word : words)
    {
        const std::size_t slash = std::min(word.find('/'), word.size());
        data.push_back({word.substr(0, slash), word.substr(std::min(slash + 1, word.size()))});
    }
    phrasing.predict(data);
    std::string all;
    for (const TPhrasingData& word : data)
        all += std::string(word.m_text) + (word.m_break ? ", " : " ");
    return all;
}

TEST(Phrasing, EndsPhrasesByTheTree)
{
    struct Case { const char* why; const char* model; const char* phrases; };
    constexpr Case kCases[] = {
        {"no text", "", "Seoul a b a "},
        {"no tree", "\n\nseoul\n\n1\n", "Seoul a b a "},
        {"a class for all", "seoul\n1\nelse 1", "Seoul, a, b, a, "},
        {"a word of the vocabulary, in any case", "seoul a\n0\nif Var1 = {seoul b} then class 2 else 0\n2 class = 1", "Seoul, a b a "},
        {"others by their tags", "seoul\n0\nif Var1=_NN then class 2\n2 else 1", "Seoul a b, a "},
        {"words without a tag", "seoul\n0\nif Var1=_ then class 2\n2 else 1", "Seoul a, b a, "},
        {"the end of the sentence", "a\n1\nif Var3 = { _null } then class 2\n2 else 1", "Seoul a b a, "},
        {"the third node", "a\n1\nif Var1 = {a _null} then class 3\n2 else 1\n3 else 1", "Seoul, a b, a "},
        {"a branch that stays", "a\n0\nif Var1=a then class 0 elseif Var1=_NN then class 2 else 1\n2 else 0", "Seoul, a, b a, "},
        {"a circle", "a\n0\nif Var1=a then class 1 else 1", "Seoul, a, b, a, "},
        {"no such node or word", "a\n0\nif Var9 = {a} then class 99999999999 else 0", "Seoul a b a "},
        {"cut off", "a\n0\nelse 1 if Var1 = {a", "Seoul, a, b, a, "},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(PhrasesOf(c.model, {"Seoul/NP", "a", "b/NN", "a"}), c.phrases) << c.why;
    EXPECT_FALSE(TPhrasingModel().parseModelData(""));
    EXPECT_TRUE(TPhrasingModel().parseModelData("a"));
}

TEST(Phrasing, ShowsItsTree)
{
    TPhrasingModel model;
    model.parseModelData("x\n1\nif Var2 = {a b} then class 3\n2 class = 4");
    testing::internal::CaptureStdout();
    model.printNodes();
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Index 0\n\n----\n position = 1\n defaultClass = 0\n\n branchIndex = 0\na b \n jump to 2\n----\n\n"
              "Index 1\n\n----\n position = 0\n defaultClass = 4\n\n----\n\n");
}

}
}
