// Small pronunciation dictionaries for tests.
#pragma once

#include "datakit/korean/pronunciations.h"
#include "korean/text/ktagger/test_dictionary.h"
#include "korean/text/pronunciation/dictionaries.h"

#include <gtest/gtest.h>

namespace qlv::korean {

// Loaded as long as this lives.
class CLoadedPronunciations
{
public:
    explicit CLoadedPronunciations(const datakit::Pronunciations& pronunciations)
    {
        const datakit::KoreanFiles files = datakit::WritePronunciations(pronunciations);
        EXPECT_EQ(LoadPronData(datakit::InMemory(files)), 1);
    }
    ~CLoadedPronunciations() { UnLoadPronData(); }
};

}
