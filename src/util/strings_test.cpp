#include "util/memory.h"
#include "util/strings.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

TEST(Strings, CopiesAreBoundedAndMayOverlap)
{
    char text[16] = "  trim";
    EXPECT_EQ(STRCPY(text, text + 2), 4u);
    EXPECT_STREQ(text, "trim");
    EXPECT_EQ(STRNCPY(text, "abcdef", 3), 3u);
    STRNCAT(text, "xyz", 2);
    EXPECT_STREQ(text, "abcxy");
    EXPECT_EQ(STRNCPY(text, "abc", -1), 0u);
    EXPECT_STREQ(text, "");
    EXPECT_EQ(STRCPY(nullptr, "a"), 0u);
    EXPECT_EQ(SPRINTF(text, 4, "%d", 12345), 3u);
    EXPECT_STREQ(text, "123");

    char* const copy = STRNDUP("abcdef", 2);
    EXPECT_STREQ(copy, "ab");
    std::free(copy);
}

TEST(Strings, Compare)
{
    EXPECT_EQ(NSTRCMP("007", 3, "7", 1), 0);
    EXPECT_EQ(NSTRCMP("10", 2, "9", 1), 1);
    EXPECT_LT(NSTRCMP("12", 2, "13", 2), 0);
    EXPECT_EQ(MEMCMP("ab", 2, "abc", 3), -1);
    EXPECT_GT(MEMCMP("b", 1, "abc", 3), 0);
}

// In the texts ',' stands for the delimiter of each tokeniser.
TEST(Strings, TokenisersKeepEmptyTokensButTheLast)
{
    struct Case { std::string text; std::vector<std::string> tokens; };
    const Case cases[] = {{"", {}}, {"a", {"a"}}, {",a,,b", {"", "a", "", "b"}}, {"a,", {"a"}}, {",,", {"", ""}}};
    const auto walk = [](std::string text, auto next) {
        std::vector<std::string> tokens;
        for (const char* token = next(text.data()); token; token = next(nullptr))
            tokens.emplace_back(token);
        EXPECT_EQ(next(nullptr), nullptr);
        return tokens;
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(walk(c.text, [](char* text) { return STRTOK(text, ','); }), c.tokens) << c.text;
        EXPECT_EQ(walk(c.text, [](char* text) {
                      std::uint32_t length = 99;
                      const char* const token = STRTOKEX(text, &length, ',');
                      EXPECT_EQ(length, token ? std::strlen(token) : 0);
                      return token;
                  }), c.tokens) << c.text;
        std::string pairs;
        for (const char letter : c.text)
            pairs += letter == ',' ? "::" : std::string(1, letter);
        EXPECT_EQ(walk(pairs, [](char* text) { return STRTOK2(text, ':', ':'); }), c.tokens) << c.text;
    }
}

TEST(Memory, ListWalksAndFrees)
{
    LinkedList list;
    LinkedList_Initialize(&list);
    EXPECT_EQ(LinkedList_Iterator_Initialize(&list), 0u);
    char onStack = 'a';
    LinkedList_Add(&list, &onStack, 0);
    LinkedList_Add(&list, std::malloc(1), 1);
    EXPECT_EQ(list.m_count, 2u);
    EXPECT_EQ(LinkedList_Iterator_Initialize(&list), 1u);
    EXPECT_EQ(LinkedList_Iterator_GetData(&list), &onStack);
    EXPECT_EQ(LinkedList_Iterator_SetNext(&list), 1u);
    EXPECT_EQ(LinkedList_Iterator_SetNext(&list), 0u);
    LinkedList_RemoveAll(&list);
    EXPECT_EQ(list.m_count, 0u);

    void** const matrix = ALLOCMATRIX(2, 3);
    EXPECT_EQ(static_cast<float*>(matrix[1])[2], 0.0f);
    FREEMATRIX(matrix, 2);
}
