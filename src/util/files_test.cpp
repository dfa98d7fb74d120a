#include "util/files.h"

#include <gtest/gtest.h>

TEST(Files, OpenTellsFailure)
{
    FILE* stream = stderr;
    EXPECT_EQ(FOPEN_S(&stream, "/no/such/file", "rb"), nullptr);
    EXPECT_EQ(stream, nullptr);
}
