#include "util/memory.h"
#include "util/strings.h"

#include <gtest/gtest.h>

#include <cstdlib>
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

TEST(Strings, TokenisersKeepEmptyTokens)
{
    const auto walk = [](std::string text, auto next) {
        std::vector<std::string> tokens;
        for (const char* token = next(text.data()); token; token = next(nullptr))
            tokens.emplace_back(token);
        return tokens;
    };
    const std::vector<std::string> expected = {"", "a", "", "b"};
    EXPECT_EQ(walk(",a,,b", [](char* text) { return STRTOK(text, ','); }), expected);
    EXPECT_EQ(walk("::a::::b", [](char* text) { return STRTOK2(text, ':', ':'); }), expected);
    std::uint32_t length = 0;
    EXPECT_EQ(walk(",a,,b", [&](char* text) { return STRTOKEX(text, &length, ','); }), expected);
    EXPECT_EQ(length, 0u);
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
