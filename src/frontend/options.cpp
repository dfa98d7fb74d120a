#include "frontend/options.h"

#include "config/config.h"
#include "config/switches.h"

#include <string_view>

namespace qlv::frontend {

void Options::Update()
{
    speaks = ARBITER_IsEnabled_TTS();
    transcribes = ARBITER_IsEnabled_TTP();
    writes_phoneme_line = gCtrl_bGeneratePhonemeLabel;
    takes_whole_text = gOption_bDoNotILanguageUtteranceBreak;
    keeps_to_marks = gCtrl_bEnabled_PhraseBreak;
    has_short_sentences = ARBITER_Get()->m_engine == ENGINE_inventory;
    word_stream = gCtrl_bGenerateWordLabel ? gWordLabel_fp : nullptr;
    phoneme_stream = gPhonemeLabel_fp;
    xml_stream = gXML_fp;
    properties = *static_cast<const config::CProperty*>(PROPERTY_GetInstance());
}

bool Options::IsSetTo(const char* key, const char* wanted) const
{
    const char* const value = properties.GetProperty(key);
    return value && std::string_view(value) == wanted;
}

}
