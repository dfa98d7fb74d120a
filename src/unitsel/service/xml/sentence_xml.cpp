/*
 * Drives the front end through one sentence: break, process, reset; then each document in the
 * label store goes to `take` before the store is finalized.
 */
#include "unitsel/service/xml/sentence_xml.h"

#include "frontend/steps.h"

namespace qlv::unitsel {

std::uint32_t TakeSentence(analyzer::ILanguage& frontEnd, frontend::CLabel& labels, const std::function<void(const char* xml)>& take)
{
    // Any code but 0 ends the call before `labels` or `take` is used.
    if (const std::uint32_t result = frontEnd.SentenceBreak())
        return result;
    const std::uint32_t result = frontEnd.Process();
    frontEnd.Reset();
    labels.InitIterator();
    while (const char* const xml = labels.GetNext())
        take(xml);
    labels.Finalize();
    return result == frontend::kSentenceEmpty ? 0 : result;
}

}
