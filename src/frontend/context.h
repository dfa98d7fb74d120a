// All that languages and steps see of the front end that they work for.
#pragma once

#include "frontend/labels/label.h"
#include "frontend/options.h"
#include "frontend/utterance.h"
#include "util/language_id.h"

#include <memory>

namespace qlv::frontend {

class CLanguageData;

struct Context
{
    CUtterance utterance = {};                       // the text, and the analysis of one sentence
    std::shared_ptr<const CLanguageData> data = {};  // never null at work; shared with copies of the front end
    CLabelDoor labels = {};                          // where the results go
    Options options = {};
    _eTypeLanguage language = LANGUAGE_none;
};

}
