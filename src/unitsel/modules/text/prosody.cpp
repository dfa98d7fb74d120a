/*
 * Gives the phones of a sentence the durations and lf0 values that the voice predicts. Each "ph"
 * element becomes a record that keeps a pointer to its element; the voice gets the records of the
 * whole sentence together, and the results go back to the elements as attributes. Without a voice
 * the sentence stays as it is.
 */
#include "unitsel/modules/modules.h"

#include "unitsel/modules/attributes.h"
#include "unitsel/modules/diphone_db.h"
#include "unitsel/modules/units.h"
#include "unitsel/service/xml/node_walk.h"
#include "util/numbers.h"

#include <vector>

namespace qlv::unitsel::Prosody {
namespace {

TProsodyData Describe(INode& phone)
{
    // Phones of one word share its data, which comes from the "div" around them.
    const INode* const word = phone.getAncestor("div");
    const INode* const sentence = phone.getAncestor("s");
    return {
        // A phone that the voice doesn't know has a name only.
        .phone = static_cast<std::uint16_t>(getAttribute(&phone, "id", int{kNoPhone})),
        .name = getAttribute(&phone, "name"),
        .wordText = getAttribute(word, "text"),
        .pos = getAttribute(word, "POS"),
        .wordStart = getAttribute(&phone, "ws", 0) != 0,
        .wordEnd = getAttribute(&phone, "we", 0) != 0,
        .syllableStart = getAttribute(&phone, "ss", 0) != 0,
        .syllableEnd = getAttribute(&phone, "se", 0) != 0,
        .silence = getAttribute(&phone, "sil", 0) != 0,
        .sentenceType = getAttribute(sentence, "type"),
        .node = &phone,
    };
}

void Write(const TProsodyData& phone)
{
    constexpr int kDecimals = 8;
    struct Prediction
    {
        const char* meanName;
        const char* varianceName;
        float mean, variance;
    };
    const Prediction predictions[] = {
        {"duration_mean", "duration_vari", phone.durationMean, phone.durationVari},
        {"lf0_mid_mean", "lf0_mid_vari", phone.lf0MidMean, phone.lf0MidVari},
        {"lf0_start_mean", "lf0_start_vari", phone.lf0StartMean, phone.lf0StartVari},
        {"lf0_end_mean", "lf0_end_vari", phone.lf0EndMean, phone.lf0EndVari},
    };
    phone.node->setAttribute("full", phone.full.c_str());
    // A mean of 0 or below writes neither the mean nor its variance, so TGraphLayer, for one,
    // falls back on its own default of 0.
    for (const Prediction& p : predictions)
        if (p.mean > 0)
        {
            phone.node->setAttribute(p.meanName, util::WriteFixed(p.mean, kDecimals).c_str());
            phone.node->setAttribute(p.varianceName, util::WriteFixed(p.variance, kDecimals).c_str());
        }
}

}

void TProsody::handle(INode* sentence, IPort* port)
{
    IDiphoneDB* const voice = port->getDiphoneDB(sentence);
    if (!voice)
        return;
    std::vector<TProsodyData> phones;
    for (INode* phone = Find("ph", sentence, sentence); phone; phone = Find("ph", Next(phone, sentence), sentence))
        phones.push_back(Describe(*phone));
    // Called once with all phones in document order, so the neighbours of each are at hand. The
    // node pointers must survive the call, as Write follows them.
    voice->predictProsody(phones);
    for (const TProsodyData& phone : phones)
        Write(phone);
}

}
