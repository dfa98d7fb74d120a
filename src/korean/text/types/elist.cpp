/*
 * Links the morphemes of a finished Elist, within each eojeol and across the sentence.
 */
#include "korean/text/types/elist.h"

namespace qlv::korean {

void LinkMorphs(Elist& elist)
{
    ElistMorph* last = nullptr;
    // Eojeols without morphemes leave `last` alone, so the sentence's chain passes over them.
    for (EojeolNode& node : elist)
    {
        ElistMorph* prev = nullptr;
        for (ElistMorph& morph : node.morphs)
        {
            morph.prev = prev;
            morph.next = morph.nextInSentence = nullptr;
            morph.prevInSentence = last;
            if (prev)
                prev->next = &morph;
            if (last)
                last->nextInSentence = &morph;
            prev = last = &morph;
        }
    }
}

}
