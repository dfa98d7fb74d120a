// Lets a language's statistical voice read texts: the front end tells the phones, the voice how
// they sound.
#pragma once

#include "analyzer/language.h"
#include "frontend/labels/label.h"
#include "recording/speaker.h"
#include "unitsel/modules/units.h"

#include <filesystem>
#include <string>
#include <vector>

namespace qlv::unitkit {

struct ReadPhone
{
    std::string name;  // "_" for a pause
    std::string label;
    bool begins_word = false, ends_word = false;
    bool is_stressed = false;
    std::string word = {};  // that it belongs to; empty for a pause
};

// What is spoken from one pause to the next, both included.
struct ReadPhrase
{
    std::vector<ReadPhone> phones;
    unitsel::PauseType end = unitsel::PAUSE_affirmative;
};

class CReader
{
public:
    // Throws std::runtime_error without the language or its voice f00.
    CReader(const std::filesystem::path& voices, const std::string& locale);
    ~CReader();
    CReader(const CReader&) = delete;
    CReader& operator=(const CReader&) = delete;

    std::vector<ReadPhrase> Read(const std::string& text);

private:
    config::CProperty m_properties;
    config::CConfig m_config{nullptr};
    config::CConfig* const m_former;
    frontend::CLabel m_labels{&m_config};
    analyzer::ILanguage m_language{&m_labels};
};

}
