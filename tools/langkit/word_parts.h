// Finds the parts that many words begin or end with, so that unknown words can be made of them, see
// frontend/words/known_parts.h.
#pragma once

#include "frontend/words/known_parts.h"

#include <map>
#include <string>

namespace qlv::langkit {

using SpokenWords = std::map<std::string, frontend::CKnownParts::Names>;  // in small letters

// These, when others are made of them.
class CPossibleParts : public frontend::CKnownParts::IWords
{
public:
    explicit CPossibleParts(const SpokenWords& words) : m_words(words) {}

    bool Has(const std::string& word) const override { return m_words.contains(word); }
    frontend::CKnownParts::Names Read(const std::string& word) const override
    {
        const auto found = m_words.find(word);
        return found == m_words.end() ? frontend::CKnownParts::Names() : found->second;
    }

private:
    const SpokenWords& m_words;
};

// The parts as "pensions-", with how they sound there, and as "-fond".
SpokenWords CommonParts(const SpokenWords& words, const frontend::CKnownParts& rules);

}
