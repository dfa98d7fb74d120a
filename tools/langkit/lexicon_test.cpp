#include "langkit/lexicon.h"

#include "datakit/test_folder.h"

#include <gtest/gtest.h>

using namespace qlv;

TEST(Lexicon, BorrowsWordsAndGluesEndingsToThem)
{
    const datakit::TestFolder data(std::map<std::string, std::string>{{"signs.txt", "[units]\nkm ㎞ = 킬로미터\n\"%\" = 퍼센트\n[counted]\n개 명\n"}});
    std::vector<langkit::SourceSection> tables = langkit::ReadSource(
        "[ends]\n를 가\n[units 5 of signs.txt units]\n% = 프로\n[counters of signs.txt counted with ends]\n번\n");
    langkit::FillBorrowedTables(tables, data.Path());
    const langkit::Lexicon lexicon = langkit::CompileLexicon(tables);
    const auto wordsOf = [&](const char* name) {
        std::string words;
        for (const auto& [word, text] : lexicon.tables.at(lexicon.names.at(name)).words)
            words += word + (text.empty() ? "" : "=" + text) + " ";
        return words;
    };
    EXPECT_EQ(lexicon.names.at("units"), 5u);
    EXPECT_EQ(wordsOf("units"), "%=프로 km=킬로미터 ㎞=킬로미터 ");
    EXPECT_EQ(wordsOf("counters"), "개 개가 개를 명 명가 명를 번 번가 번를 ");

    for (const char* const mistake : {"[a of nowhere.txt units]\n", "[a of signs.txt x]\n", "[a of signs.txt]\n", "[a with b]\n"})
    {
        tables = langkit::ReadSource(mistake);
        EXPECT_THROW(langkit::FillBorrowedTables(tables, data.Path()), langkit::SourceError) << mistake;
    }
}

TEST(Lexicon, FormsOfUnitsAreComplete)
{
    const auto compile = [](const char* text) { langkit::CompileLexicon(langkit::ReadSource(text)); };
    EXPECT_NO_THROW(compile("[units-one]\nkm = one kilometer\n[units-many]\nkm = kilometers\n"));
    EXPECT_THROW(compile("[units-one]\nkm = one kilometer\n[units-many]\nkm = kilometers\nm = meters\n"), langkit::SourceError);
}
