#include "korean/text/pronunciation/linguistic_code.h"

#include "korean/phrasing/phrase_breaks.h"
#include "korean/text/pronunciation/morpheme_phones.h"
#include "korean/text/pronunciation/phone_units.h"
#include "korean/text/pronunciation/word_phones.h"

namespace qlv::korean {

UPList LinguisticCode(TTSThread& engine, Elist& elist)
{
    if (elist.empty())
        return {};
    if (elist.size() == 1 && (elist[0].morphs.empty() || elist[0].text.empty()))
        return SpecialEojeol2UP(engine, elist);
    PhoneticSymbol(engine.currentSpeaker, engine.sentenceClass, elist);
    if (engine.sentenceClass == 'F')
        EnglishPhrase(elist);
    else
        ProsodicSymbol(elist, engine.sentenceClass);
    CheckNumUE(elist);
    InterMorphVar(engine.currentSpeaker, elist);
    InterEojeolVar(elist);
    return MakePhoneUnits(engine, elist);
}

}
