// Learns the rhythm and melody of a voice from the sentences that its speaker has read.
#pragma once

#include "datakit/korean/prosody_models.h"
#include "koreanvoice/spoken_sentence.h"

#include <memory>

namespace qlv::koreanvoice {

class CProsodyLearner
{
public:
    CProsodyLearner();
    ~CProsodyLearner();

    void Add(const PlannedSentence& planned, const SpokenSentence& spoken);

    // Phones that were never read last as long as others on average.
    datakit::ProsodyModelSource Learn() const;

private:
    struct Examples;
    std::unique_ptr<Examples> m_examples;
};

}
