// For tests: a language with data made from the texts in the test (see data/README.md).
#pragma once

#include "analyzer/language.h"
#include "config/property.h"
#include "config/test_config.h"
#include "datakit/test_folder.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"
#include "lang/factory.h"
#include "langkit/language_source.h"

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <string>
#include <vector>

namespace qlv::analyzer {

class TestSpeaker
{
public:
    using Texts = std::map<std::string, std::string>;

    TestSpeaker(_eTypeLanguage language, const Texts& sources, const Texts& settings = {})
    {
        const datakit::TestFolder folder(sources);
        _sTypeModelFiles files;
        files.m_lng = folder.Path() / "language.lng";
        const datakit::Bytes data = datakit::WriteLanguage(langkit::CompileLanguage(std::span(&folder.Path(), 1), LexerModeOf(language)));
        std::ofstream(files.m_lng, std::ios::binary).write(reinterpret_cast<const char*>(data.data()), static_cast<std::streamsize>(data.size()));

        std::vector<const char*> keys, values;
        for (const auto& [key, value] : settings)
        {
            keys.push_back(key.c_str());
            values.push_back(value.c_str());
        }
        config::CProperty properties;
        EXPECT_TRUE(keys.empty() || properties.SetProperties(static_cast<std::uint32_t>(keys.size()), keys.data(), values.data()) == 0);
        EXPECT_EQ(front.Initialize(language, files, properties), 0u);
    }

    // Analyses the first sentence of a text; the result stays in `utterance`.
    std::uint32_t Analyse(const std::string& text)
    {
        store.Finalize();
        front.Reset();
        front.InputText(text.data(), text.size());
        front.SentenceBreak();
        return front.Process();
    }

    // The words of the analysed sentence, each as its phonemes.
    std::vector<std::string> Phonemes() const
    {
        std::vector<std::string> words;
        for (const frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        {
            std::string& names = words.emplace_back();
            const frontend::CPhoneme* phoneme = word->m_first_phoneme;
            for (std::uint32_t i = 0; i < word->m_phoneme_count; ++i, phoneme = phoneme->m_next)
                names.append(i ? " " : "").append(front.GetLanguageData().m_phonemes.FindName(phoneme->m_id));
        }
        return words;
    }

    // The same for the first sentence of a text, in one: "l e | z a m i".
    std::string Say(const std::string& text)
    {
        EXPECT_EQ(Analyse(text), 0u) << text;
        std::string said;
        for (const std::string& word : Phonemes())
            said.append(said.empty() ? "" : " | ").append(word);
        return said;
    }

    // What the front end hands over for a text, sentence by sentence; codes of those
    // that failed.
    std::vector<std::string> Speak(const std::string& text)
    {
        std::vector<std::string> labels;
        store.Finalize();
        front.InputText(text.data(), text.size());
        while (front.SentenceBreak() == 0)
        {
            if (const std::uint32_t result = front.Process())
                labels.push_back("error " + std::to_string(result));
            store.InitIterator();
            while (const char* const label = store.GetNext())
                labels.push_back(label);
            store.Finalize();
            front.Reset();
        }
        return labels;
    }

private:
    static std::uint32_t LexerModeOf(_eTypeLanguage language)
    {
        frontend::Context context;
        std::unique_ptr<frontend::ILanguageDependent> object;
        EXPECT_EQ(lang::Create(object, context, language), 0u);
        return object->GetLexerMode();
    }

    config::TestConfig m_config;

public:
    frontend::CLabel store{&m_config};
    ILanguage front{&store};
    frontend::CUtterance& utterance = front.GetUtterance();
};

}
