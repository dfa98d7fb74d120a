// A front end for tests of steps and languages: no files, no engine.
#pragma once

#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"

#include <initializer_list>
#include <memory>
#include <string>

namespace qlv::frontend {

// No Initialize takes place: the object is set by hand and a sentence is begun, so that a test can
// add words and run steps directly.
template<class Language = CLanguageDependent>
struct TestFrontEnd
{
    explicit TestFrontEnd(const std::string& text = "")
    {
        language.SetLanguageDependent(std::make_unique<Language>(language));
        language.InputText(text.data(), text.size());
        language.SentenceBreak();
    }
    ~TestFrontEnd() { config::SetArbiterConfig(former); }

    // Appends at the end, so calls must follow the order of the words. The reference lets a test
    // set further fields.
    CWord& AddWord(const std::string& text, std::initializer_list<std::uint16_t> phonemes = {}, std::uint8_t breakMark = BREAK_unset)
    {
        CWord& word = utterance.m_words.Append();
        word.m_text = text;
        word.m_break = breakMark;
        utterance.SetPhonemesToWord(word, phonemes);
        return word;
    }

    config::CConfig config{nullptr};
    // Puts the config in force while keeping the former one for the destructor. It must stand
    // before labels and language, so that they are built with this config in force.
    config::CConfig* former = config::SetArbiterConfig(&config);
    CLabel labels{&config};
    ILanguage language{&labels};
    CUtterance& utterance = language.GetUtterance();
    CLanguageData& data = const_cast<CLanguageData&>(language.GetLanguageData());  // empty, for a test to fill
};

}
