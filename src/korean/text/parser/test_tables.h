// Small tables for the parser, for tests.
#pragma once

#include "datakit/korean/parser_tables.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/parser/tables.h"

#include <gtest/gtest.h>

namespace qlv::korean {

// Loaded as long as this lives.
class CLoadedParserTables
{
public:
    explicit CLoadedParserTables(const datakit::ParserTables& tables)
    {
        const datakit::KoreanFiles files = datakit::WriteParserTables(tables);
        EXPECT_EQ(LoadParserEngine(datakit::InMemory(files)), 1);
    }
    ~CLoadedParserTables() { EndParserEngine(); }
};

}
