/*
 * Divides the children of a sentence into "phrase" elements, with a cut behind a child that ends
 * in a pause and has a phone ahead. Children move one by one into the current phrase; at a cut
 * that phrase gets its type and silences, a new one is opened, and the pause is told of the phones
 * around it. A sentence without children, with chunking turned off or with a phrase in it already
 * stays as it is.
 */
#include "unitsel/modules/modules.h"

#include "unitsel/modules/attributes.h"
#include "unitsel/service/xml/node_walk.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string>

namespace qlv::unitsel::Chunking {
namespace {

constexpr int kDefaultSilence = 200;  // milliseconds

int Silence(IPort& port, const char* name, INode& node, int otherwise)
{
    // A negative silence counts as not given, so -1 yields the default.
    const int silence = port.getIntParameter(name, &node, otherwise);
    return silence < 0 ? otherwise : std::min(silence, kLongestSilence);
}

void Set(INode& node, const char* name, int value)
{
    node.setAttribute(name, std::to_string(value).c_str());
}

void CopyId(INode& to, const char* name, const INode* phone)
{
    if (const char* const id = getAttribute(phone, "id"))
        to.setAttribute(name, id);
}

// The last three phones in `top`, the last one first; null where there are fewer.
std::array<INode*, 3> LastPhones(INode* top)
{
    std::array<INode*, 3> last = {};
    // Each phone found pushes the others back: a, b, c, d end as {d, c, b}.
    for (INode* phone = Find("ph", top, top); phone; phone = Find("ph", Next(phone, top), top))
        last = {phone, last[0], last[1]};
    return last;
}

// The phone that follows, in the first place where there may be one.
INode* PhoneAhead(INode* node)
{
    // Goes down and sideways but never back up, so a last element without children ends the search
    // with null, and handle then makes no cut.
    while (node && !utils::xstring::equals(node->getName(), "ph"))
        node = node->getFirstChild() ? node->getFirstChild() : node->getNextSibling();
    return node;
}

bool IsPause(const INode* phone)
{
    return getAttribute(phone, "sil", false);
}

// Tells the pause between two phrases what stands around it: the one in front of the cut
// looks ahead, its copy behind the cut looks back.
void JoinOver(const std::array<INode*, 3>& before, INode& after, INode* within)
{
    INode& pause = *before[0];
    CopyId(pause, "r", &after);
    CopyId(pause, "rr", Find("ph", Next(&after, within), within));
    if (IsPause(&after))
        return;
    // Cloned after "r" and "rr" were set, so the copy carries them too.
    INode* const copy = after.insertBefore(pause.cloneNode(true), &after);
    CopyId(*copy, "l", before[1]);
    CopyId(*copy, "ll", before[2]);
}

}

void TChunking::handle(INode* sentence, IPort* port)
{
    INode* const first = sentence->getFirstChild();
    if (!first || !port->getBoolParameter("chunking", sentence, true) || Find("phrase", sentence, sentence))
        return;
    const int pauseSilence = Silence(*port, "max_sil_duartion", *sentence, kDefaultSilence);  // a name that requests rely on

    INode* phrase = sentence->insertBefore(sentence->createNode("phrase"), first);
    INode* next = nullptr;
    for (INode* child = first; child; child = next)
    {
        // Taken first, since appendChild moves the child out of the sentence.
        next = child->getNextSibling();
        phrase->appendChild(child);
        const std::array<INode*, 3> last = LastPhones(child);
        INode* const ahead = next && IsPause(last[0]) ? PhoneAhead(next) : nullptr;
        if (!ahead)
            continue;
        phrase->setAttribute("type", "comma");
        phrase->setAttribute("SentenceBoundary", "0");
        phrase->setAttribute("sent_start_silence", "0");
        Set(*phrase, "sent_end_silence", Silence(*port, "sil_duration", *last[0], pauseSilence));
        phrase = sentence->insertAfter(sentence->createNode("phrase"), phrase);

        INode* within = ahead;
        // Ends at the child that follows, or at the sentence when the phone lies in a later child.
        // This bounds the search for the second phone ahead.
        while (within != next && within != sentence)
            within = within->getParent();
        JoinOver(last, *ahead, within);
    }

    if (const char* const type = getAttribute(sentence, "type"))
        phrase->setAttribute("type", type);
    int silence = 0;
    // Both silences are added up for the end of the last phrase: 200 and 200 give 400, -50 and 200
    // give 150. A sum of 0 writes nothing.
    for (const char* name : {"sent_end_silence", "sent_start_silence"})
        silence += std::clamp(port->getIntParameter(name, sentence, kDefaultSilence), -kLongestSilence, kLongestSilence);
    if (silence != 0)
        Set(*phrase, "sent_end_silence", silence);
    phrase->setAttribute("sent_start_silence", "0");
}

}
