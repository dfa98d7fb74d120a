// For tests of steps and languages: all that they work with, without files, an engine or
// a driver.
#pragma once

#include "config/test_config.h"
#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "frontend/text/sentences.h"

#include <initializer_list>
#include <memory>
#include <string>

namespace qlv::frontend {

template<class Language = CLanguageDependent>
struct TestFrontEnd
{
    explicit TestFrontEnd(const std::string& text = "")
    {
        language._SetPhonemeInfo();
        context.options.Update();
        utterance.SetUtterance(text.data(), text.size());
        SentenceBreak();
    }

    std::uint32_t SentenceBreak() { return BreakSentence(context, &language); }

    CWord& AddWord(const std::string& text, std::initializer_list<std::uint16_t> phonemes = {}, std::uint8_t breakMark = BREAK_unset)
    {
        CWord& word = utterance.m_words.Append();
        word.m_text = text;
        word.m_break = breakMark;
        utterance.SetPhonemesToWord(word, phonemes);
        return word;
    }

    config::TestConfig config;
    CLabel labels{&config};
    std::shared_ptr<CLanguageData> own_data = std::make_shared<CLanguageData>();
    Context context{.data = own_data, .labels = &labels};
    CUtterance& utterance = context.utterance;
    CLanguageData& data = *own_data;  // empty, for a test to fill
    Language language{context};
    CGenericSteps steps{context, language};
};

}
