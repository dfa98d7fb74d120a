#include "util/directory.h"
#include "util/files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

TEST(Files, ReadLinesOfEveryKind)
{
    FILE* stream = std::tmpfile();
    ASSERT_TRUE(stream);
    std::fputs("ab\r\ncd\rx\n\nlong line", stream);
    EXPECT_EQ(FILEGetSize(stream), 19u);

    char line[6];
    const std::string expected[] = {"ab", "cdx", "", "long ", "line", ""};
    for (const std::string& text : expected)
    {
        EXPECT_EQ(FRead_Line(line, sizeof line, stream), text.size());
        EXPECT_EQ(line, text);
    }
    std::rewind(stream);
    EXPECT_EQ(FGETS(line, sizeof line, stream), 3u);
    EXPECT_STREQ(line, "ab\n");

    EXPECT_EQ(FSeekRead(line, 2, 2, stream, 15), 1);
    EXPECT_EQ(std::string(line, 4), "line");
    EXPECT_EQ(FSeekRead(line, 1, 5, stream, 15), 0);
    FCLOSE(stream);

    stream = stderr;
    EXPECT_EQ(FOPEN_S(&stream, "/no/such/file", "rb"), nullptr);
    EXPECT_EQ(stream, nullptr);
}

TEST(Directories, MakeMissingParents)
{
    std::string root = std::filesystem::temp_directory_path() / "qlv-XXXXXX";
    ASSERT_TRUE(mkdtemp(root.data()));
    for (const char* const path : {"/a/b/c", "/a/./d/e", "/a/../f/g/"})
    {
        DIR_MakeDir((root + path).c_str());
        EXPECT_TRUE(DIR_IsDir((root + path).c_str())) << path;
    }
    EXPECT_FALSE(DIR_IsFile((root + "/a").c_str()));
    EXPECT_TRUE(DIR_IsExist((root + "/a").c_str()));
    EXPECT_FALSE(DIR_IsDir((root + "/x").c_str()));
    std::filesystem::remove_all(root);
}
