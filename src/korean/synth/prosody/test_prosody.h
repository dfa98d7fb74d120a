// Phone units and the smallest set of models for tests of the speech side.
#pragma once

#include "config/test_config.h"
#include "datakit/korean/prosody_models.h"
#include "korean/synth/prosody/models.h"
#include "korean/text/types/up_list.h"

#include <initializer_list>
#include <string_view>

namespace qlv::korean {

// Gives tests a loaded set of prosody models and phone units to feed them. The constructor writes
// the source into in-memory files and loads them into state outside the object, and the destructor
// unloads it, so the object has to outlive whatever uses the models. Copies are barred, as each
// would unload them again.
class CLoadedProsody
{
public:
    explicit CLoadedProsody(const datakit::ProsodyModelSource& source = datakit::FlatProsody())
    {
        datakit::KoreanFiles files;
        datakit::WriteProsodyFiles(source, files);
        m_isLoaded = LoadKorProsodyData(datakit::InMemory(files)) == 1;
    }
    ~CLoadedProsody() { UnLoadKorProsodyData(); }
    CLoadedProsody(const CLoadedProsody&) = delete;
    CLoadedProsody& operator=(const CLoadedProsody&) = delete;

    bool IsLoaded() const { return m_isLoaded; }

private:
    config::TestConfig m_config;
    bool m_isLoaded = false;
};

// A phrase for each text, a word up to each blank; "/" and ";" close the word before them.
inline UPList UnitsOf(std::initializer_list<std::string_view> phrases)
{
    UPList list;
    int word = 1;
    for (const std::string_view text : phrases)
    {
        UPPhrase& phrase = list.emplace_back();
        // Sized once for the longest case, a text of blanks only, because the units keep pointers
        // to these entries and growth could leave them dangling.
        phrase.entries.resize(text.size() + 1);
        UPEojeol* eojeol = phrase.entries.data();
        eojeol->phones = text;
        for (const char letter : text)
        {
            if (letter == ' ')
            {
                // Words are numbered on through all phrases: {"a b", "c"} gives 1, 2 and 3.
                ++word;
                (++eojeol)->eojeol = word;
                continue;
            }
            UPUnit& unit = phrase.units.emplace_back();
            unit.letter = letter;
            unit.word = word;
            unit.eojeol = eojeol->eojeol;
            unit.entry = eojeol;
        }
        ++word;
    }
    return list;
}

}
