// Small dictionaries for tests.
#pragma once

#include "datakit/korean/morphology.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace qlv::korean {

// Everything may stand behind everything.
inline void ConnectAll(datakit::Morphology& morphology)
{
    for (int earlier = 0; earlier < tag::Count; ++earlier)
        for (int later = 0; later < tag::Count; ++later)
            morphology.connections[{earlier, later}] = datakit::Morphology::Always;
}

// Loaded as long as this lives.
class CLoadedMorphology
{
public:
    explicit CLoadedMorphology(const datakit::Morphology& morphology)
    {
        const datakit::KoreanFiles files = datakit::WriteMorphology(morphology);
        EXPECT_EQ(LoadKTaggerEngine(datakit::InMemory(files)), 1);
    }
    ~CLoadedMorphology() { EndKTaggerEngine(); }
};

}
