/*
 * Runs the language's front end over a text and returns its sentences as phrases of phones with
 * labels, cut at pauses. The constructor installs the reader's own configuration and loads the
 * language, and the destructor puts the former configuration back. Read takes one sentence at a
 * time from the engine, walks its phonemes and labels in step, and resets both before the next
 * sentence.
 */
#include "unitkit/reader.h"

#include "frontend/language_data.h"
#include "frontend/words/endings.h"
#include "util/locale.h"

#include <qlv/qlv.h>

#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <utility>

namespace qlv::unitkit {
namespace {

// As the engine describes sentences: those that ask with a word fall.
unitsel::PauseType TypeOf(const frontend::CUtterance& utterance, const frontend::CLanguageData& data)
{
    switch (frontend::IsWordQuestion(utterance, data) ? frontend::SENTENCE_statement : utterance.m_sentence_type)
    {
    case frontend::SENTENCE_question: return unitsel::PAUSE_question;
    case frontend::SENTENCE_exclamation: return unitsel::PAUSE_exclamation;
    default: return unitsel::PAUSE_affirmative;
    }
}

}

// m_former is declared after m_config and before m_labels, so the configuration exists when it is
// installed and is in place before the labels and the language are built.
CReader::CReader(const std::filesystem::path& voices, const std::string& locale) : m_former(config::SetArbiterConfig(&m_config))
{
    // Labels look as the voice wishes them; without a wish as the language does.
    char* format = nullptr;
    if (QLVLoadProperty_1(&format, "label-format", voices.c_str(), ("qlv_" + locale + "_f00.cfg").c_str()) == 0)
    {
        const std::unique_ptr<char, decltype(&std::free)> owner(format, &std::free);
        const char* const key = "label-format";
        m_properties.SetProperties(1, &key, &format);
    }
    _sTypeModelFiles files;
    files.m_lng = voices / ("qlv_" + locale + ".lng");
    if (m_language.Initialize(static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str())), files, m_properties) != 0)
        throw std::runtime_error("the language " + locale + " can't be loaded");
}

// Readers whose lives overlap must end in the reverse order of their making, or a configuration
// that is already gone is put back.
CReader::~CReader() { config::SetArbiterConfig(m_former); }

std::vector<ReadPhrase> CReader::Read(const std::string& text)
{
    std::vector<ReadPhrase> phrases;
    // Text that the front end refuses gives an empty list, not an exception.
    if (m_language.InputText(text.data(), text.size()) != 0)
        return phrases;
    while (m_language.SentenceBreak() == 0)
    {
        const frontend::CUtterance& utterance = m_language.GetUtterance();
        ReadPhrase phrase;
        // A sentence that can't be processed adds no phrases, but the clean-up after this block
        // still runs for it.
        if (m_language.Process() == 0)
        {
            m_labels.InitIterator();
            // Takes one label per call: the opening silence, then each phoneme, then the closing
            // silence. A call too many or too few would shift all later labels of the sentence.
            const auto nextLabel = [&] {
                if (const char* const label = m_labels.GetNext())
                    return std::string(label);
                throw std::runtime_error("a phoneme without a label in \"" + text + '"');
            };
            phrase.phones.push_back({"_", nextLabel(), true, true});  // silence around a sentence is no phoneme
            for (const frontend::CPhoneme* phoneme = utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
            {
                // Both levels of parents may be missing; the phoneme then neither begins nor ends
                // a word, unless it is a pause, which does both.
                const frontend::CWord* const word = phoneme->m_parent ? phoneme->m_parent->m_parent : nullptr;
                const char* const name = m_language.GetLanguageData().m_labels.Find(phoneme->m_id);
                const bool isPause = frontend::IsPause(phoneme->m_id);
                phrase.phones.push_back({isPause ? "_" : name ? name : "", nextLabel(), isPause || (word && word->m_first_phoneme == phoneme),
                                         isPause || (word && word->m_last_phoneme == phoneme), phoneme->m_stress != 0,
                                         !isPause && word ? word->m_text : std::string()});
                if (!isPause)
                    continue;
                phrase.end = unitsel::PAUSE_comma;
                // The pause closes one phrase and opens the next, so it is copied before the
                // exchange empties the phrase. "One, two." gives two phrases: the first ends with
                // a comma, the second as the sentence does.
                const ReadPhone pause = phrase.phones.back();
                phrases.push_back(std::exchange(phrase, {}));
                phrase.phones.push_back(pause);
            }
            phrase.phones.push_back({"_", nextLabel(), true, true});
            phrase.end = TypeOf(utterance, m_language.GetLanguageData());
            phrases.push_back(std::move(phrase));
        }
        m_labels.Finalize();
        m_language.Reset();
    }
    return phrases;
}

}
