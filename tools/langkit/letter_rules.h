// The rules by which people tell how letters sound, see "rules.txt" in data/README.md.
#pragma once

#include "datakit/letter_to_sound.h"
#include "langkit/source.h"

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::langkit {

class CRuleReader;

class CLetterRules
{
public:
    // `phonemes` are the names that rules may use. Throws SourceError for a mistake.
    CLetterRules(const std::vector<SourceSection>& sections, std::set<std::string> phonemes);

    // Names of phonemes with a blank between them.
    std::string Read(std::string_view word) const;

    // Trees that read words in the same way, for the engine. Rules that ask much of far letters take long.
    datakit::LetterTrees Compile() const;

private:
    std::set<std::string> m_phonemes;
    std::shared_ptr<const CRuleReader> m_rules;
};

}
