#include "frontend/language_data.h"

#include "util/byte_reader.h"

#include <set>

namespace qlv::frontend {

namespace {

// What a chunk fills: most tags have a place of their own, but the kinds of
// letter-to-sound models share two.
std::uint32_t PlaceOf(std::uint32_t tag)
{
    switch (static_cast<std::uint32_t>(tag - static_cast<std::uint32_t>(DataTag::LetterToSound)))
    {
    case 0: case 1: case 4: return static_cast<std::uint32_t>(DataTag::LetterToSound);
    case 2: case 3: case 5: return static_cast<std::uint32_t>(DataTag::LetterToSound) + 2;
    default: return tag;
    }
}

}

std::uint32_t CLanguageData::Load(const std::optional<util::CRegionFile>& file)
{
    *this = {};
    if (!file)
        return kDataNotOpened;
    if (file->Size() == 0)
        return kDataEmpty;
    const std::uint32_t result = LoadChunks(CBlock(file->Map()));
    if (result != 0)
        *this = {};
    return result;
}

std::uint32_t CLanguageData::LoadChunks(const CBlock& file)
{
    std::set<std::uint32_t> filled;
    util::CByteReader in(file.Bytes());
    for (;;)
    {
        std::uint32_t tag = 0, size = 0;
        if (!in.Read(tag))
            return kDataNoEnd;
        if (tag == static_cast<std::uint32_t>(DataTag::End))
            break;
        if (!filled.insert(PlaceOf(tag)).second)
            return kDataTwice;
        if (!in.Read(size))
            return kDataNoSize;
        if (size == 0)
            return kDataEmptyChunk;
        const std::size_t at = file.size() - in.Remaining();
        std::span<const std::byte> bytes;
        if (!in.Take(size, bytes))
            return kDataDamaged;
        if (const std::uint32_t result = LoadChunk(tag, file.Part(at, size)))
            return result;
    }
    if (!m_phonemes.IsLoaded())
        return kDataNoPhonemes;
    if (!m_labels.IsLoaded())
        return kDataNoLabels;
    return m_pos_tags.IsLoaded() ? 0 : kDataNoTags;
}

std::uint32_t CLanguageData::LoadChunk(std::uint32_t tag, const CBlock& data)
{
    const auto load = [&](auto& resource) -> std::uint32_t { return resource.Load(data) ? 0 : kDataDamaged; };
    const auto loadAutomaton = [&](CDFA& automaton) -> std::uint32_t {
        automaton.Load(data);
        return 0;
    };
    const auto keep = [&](CBlock& block) -> std::uint32_t {
        block = data;
        return 0;
    };

    // Tags of several equal things run on from the first.
    const auto numberFrom = [tag](DataTag first) { return tag - static_cast<std::uint32_t>(first); };
    if (const std::uint32_t i = numberFrom(DataTag::PoSLexicon); i < m_pos_lexicons.size())
        return load(m_pos_lexicons[i]);
    if (const std::uint32_t i = numberFrom(DataTag::G2PLexicon); i < m_g2p_lexicons.size())
        return load(m_g2p_lexicons[i]);
    if (const std::uint32_t i = numberFrom(DataTag::DecisionTree); i < m_trees.size())
        return load(m_trees[i]);
    if (numberFrom(DataTag::LetterToSound) < 6)
        return m_letter_to_sound[PlaceOf(tag) != static_cast<std::uint32_t>(DataTag::LetterToSound)].Load(tag, data);

    switch (static_cast<DataTag>(tag))
    {
    case DataTag::Phonemes: return load(m_phonemes);
    case DataTag::Labels: return load(m_labels);
    case DataTag::PoSTags: return load(m_pos_tags);
    case DataTag::PreTokenizer: return loadAutomaton(m_pre_tokenizer);
    case DataTag::Lexer: return loadAutomaton(m_lexer);
    case DataTag::Normalizer: return loadAutomaton(m_normalizer);
    case DataTag::Lexicon: return load(m_lexicon);
    case DataTag::PatternIndex: return keep(m_pattern_index);
    case DataTag::Patterns: return m_patterns.Load(data, m_pattern_index);
    case DataTag::NumberForms: return load(m_number_forms);
    case DataTag::G2PRules: return keep(m_g2p_rules);
    case DataTag::G2PJunctionWords: return keep(m_g2p_junction_words);
    case DataTag::G2PReadings: return load(m_g2p_readings);
    case DataTag::G2PPronounceability: return loadAutomaton(m_g2p_pronounceability);
    case DataTag::G2PLastLexicon: return load(m_g2p_last_lexicon);
    case DataTag::G2PKnownParts: return m_g2p_known_parts.Load(data) ? kDataDamaged : 0;
    case DataTag::G2PForeignLetters: return load(m_g2p_foreign_letters);
    case DataTag::G2PStress: return load(m_g2p_stress);
    case DataTag::G2PInflection: return m_g2p_inflection.Load(data.Text()) ? kDataDamaged : 0;
    case DataTag::PhraseBreakModel: return keep(m_phrase_break_model);
    case DataTag::Additional: return keep(m_additional);
    default: return kDataUnknownTag;
    }
}

}
