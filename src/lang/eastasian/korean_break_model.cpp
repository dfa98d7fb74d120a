#include "lang/eastasian/korean_break_model.h"

#include "frontend/data/crf.h"
#include "util/byte_reader.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>

namespace qlv::eastasian {

using namespace frontend;

namespace {

using util::Load;

constexpr std::size_t kBase = 24;  // of all offsets and indexes, behind the head
constexpr std::uint32_t kVersion = 2, kMostLabels = 100;

// What a model's file claims to be somewhere.
class CPlaces
{
public:
    explicit CPlaces(std::span<const std::byte> block) : m_block(block) {}

    bool Read(std::uint64_t index, std::size_t count, std::vector<float>& numbers) const
    {
        const std::uint64_t begin = kBase + index * sizeof(float);
        if (begin + count * sizeof(float) > m_block.size())
            return false;
        numbers.resize(count);
        if (count > 0)
            std::memcpy(numbers.data(), &m_block[begin], count * sizeof(float));
        return true;
    }

    std::optional<std::string> Text(std::uint64_t offset) const
    {
        const std::uint64_t begin = kBase + offset;
        if (begin >= m_block.size() || begin + 1 + std::to_integer<std::size_t>(m_block[begin]) > m_block.size())
            return {};
        return std::string(reinterpret_cast<const char*>(&m_block[begin]) + 1, std::to_integer<std::size_t>(m_block[begin]));
    }

    std::optional<std::uint32_t> Number(std::uint64_t index) const
    {
        const std::uint64_t begin = kBase + index * sizeof(std::uint32_t);
        return begin + sizeof(std::uint32_t) > m_block.size() ? std::nullopt : std::optional(util::Load<std::uint32_t>(&m_block[begin]));
    }

private:
    std::span<const std::byte> m_block;
};

// The tags of a word behind a letter; of its family alone if `isRough`.
std::string TagKey(char prefix, const CWord* word, bool isRough)
{
    constexpr std::uint8_t kFamily = 0xF0;
    std::string key(1, prefix);
    if (word)
        for (const CMorpheme& morpheme : word->m_morphemes)
            key += static_cast<char>(isRough ? morpheme.m_tag & kFamily : morpheme.m_tag);
    return key;
}

std::uint32_t StateOf(std::uint8_t mark) { return mark == BREAK_minor ? 0 : mark == BREAK_none ? 1 : 2; }
bool IsKnown(std::uint8_t mark) { return mark == BREAK_none || mark == BREAK_minor || mark == BREAK_major; }

}

std::uint32_t CPBCRF::Load(std::span<const std::byte> block)
{
    if (block.size() < kBase || util::Load<std::uint32_t>(&block[4]) != kVersion)
        return kWrongBreakModel;
    const auto keys = util::Load<std::uint32_t>(&block[0]), labels = util::Load<std::uint32_t>(&block[8]);
    if (labels == 0 || labels > kMostLabels || keys > block.size() / sizeof(std::uint64_t))
        return kWrongBreakModel;

    const CPlaces places(block);
    CPBCRF loaded;
    for (std::uint32_t label = 0; label < labels; ++label)
    {
        const auto offset = places.Number(std::uint64_t{util::Load<std::uint32_t>(&block[12])} + label);
        const auto name = offset ? places.Text(*offset) : std::nullopt;
        if (!name)
            return kWrongBreakModel;
        loaded.m_digits += name->empty() ? ' ' : (*name)[0];
    }
    for (std::uint32_t pass = 0; pass < kPasses; ++pass)
        if (!places.Read(std::uint64_t{util::Load<std::uint32_t>(&block[16])} + pass * labels * labels, std::size_t{labels} * labels, loaded.m_transitions[pass]) ||
            !places.Read(std::uint64_t{util::Load<std::uint32_t>(&block[20])} + pass * (labels + 1), labels + std::size_t{1}, loaded.m_before[pass]))
            return kWrongBreakModel;
    for (std::uint32_t i = 0; i < keys; ++i)
    {
        const auto offset = places.Number(2 * std::uint64_t{i}), weights = places.Number(2 * std::uint64_t{i} + 1);
        const auto name = offset ? places.Text(*offset) : std::nullopt;
        Key key;
        if (!name || !weights || !places.Read(*weights, kPasses * labels, key.weights))
            return kWrongBreakModel;
        key.name = *name;
        loaded.m_keys.push_back(std::move(key));
    }
    std::ranges::stable_sort(loaded.m_keys, {}, &Key::name);
    *this = std::move(loaded);
    return 0;
}

std::span<const float> CPBCRF::Find(std::string_view name) const
{
    const auto key = std::ranges::lower_bound(m_keys, name, {}, &Key::name);
    return key == m_keys.end() || key->name != name ? std::span<const float>() : std::span<const float>(key->weights);
}

// One sentence under the model.
class CPBCRF::CScorer
{
public:
    CScorer(const CPBCRF& model, std::span<CWord* const> words)
        : m_model(model), m_words(words), m_count(static_cast<std::uint32_t>(words.size())), m_labels(static_cast<std::uint32_t>(model.m_digits.size()))
    {
        m_crf.Resize(m_count, m_labels + 1, m_labels, kPasses);
    }

    // What the parts of speech around each word say, and the characters at its border.
    void WeighWords()
    {
        constexpr std::string_view kNeighbours = "abzcde";  // from the second word before on
        for (std::uint32_t w = 0; w < m_count; ++w)
        {
            for (std::size_t n = 0; n < kNeighbours.size(); ++n)
            {
                const CWord* const neighbour = WordAt(std::int64_t{w} + static_cast<std::int64_t>(n) - 2);
                Multiply(w, TagKey(kNeighbours[n], neighbour, false));
                if (neighbour)
                    Multiply(w, TagKey(kNeighbours[n], neighbour, true));
            }
            const std::vector<CMorpheme>& own = m_words[w]->m_morphemes;
            WeighCharacter(w, 'f', util::LastBytes(m_words[w]->m_text), own.empty() ? nullptr : &own.back());
            if (const CWord* const next = WordAt(std::int64_t{w} + 1))
                WeighCharacter(w, 'g', util::FirstBytes(next->m_text), next->m_morphemes.empty() ? nullptr : &next->m_morphemes.front());
        }
    }

    // For the second pass: how far the nearest breaks of the first are, of any kind and long ones.
    void WeighDistances(std::string_view first)
    {
        for (std::uint32_t w = 0; w < m_count; ++w)
        {
            const auto before = [&](std::string_view digits) {
                const std::size_t found = w == 0 ? first.npos : first.find_last_of(digits, w - std::size_t{1});
                return std::to_string(found == first.npos ? w : w - found - 1);
            };
            const auto behind = [&](std::string_view digits) {
                return std::to_string(std::min<std::size_t>(first.find_first_of(digits, w + std::size_t{1}), m_count) - w - 1);
            };
            Multiply(w, 'h' + before("12"), 1);
            Multiply(w, 'i' + before("2"), 1);
            Multiply(w, 'j' + behind("12"), 1);
            Multiply(w, 'k' + behind("2"), 1);
        }
    }

    // The digits of one pass. It starts from the marks that are there.
    std::string Run(std::uint32_t pass)
    {
        for (std::uint32_t w = 0; w <= m_count; ++w)
            for (std::uint32_t label = 0; label <= m_labels; ++label)
                m_crf.Evidence(w, label) = w < m_count && IsKnown(m_words[w]->m_break) && StateOf(m_words[w]->m_break) == label ? 1.0f : 0.0f;
        for (std::uint32_t before = 0; before < m_labels; ++before)
            for (std::uint32_t label = 0; label < m_labels; ++label)
                m_crf.Transition(before, label) = m_model.m_transitions[pass][std::size_t{before} * m_labels + label];
        m_crf.m_prev_factor = m_model.m_before[pass];
        m_crf.Evaluate(pass);
        std::string digits;
        for (const std::uint32_t label : m_crf.m_labels)
            digits += label < m_labels ? m_model.m_digits[label] : ' ';
        return digits;
    }

private:
    const CWord* WordAt(std::int64_t at) const { return at >= 0 && at < m_count ? m_words[static_cast<std::size_t>(at)] : nullptr; }

    void Multiply(std::uint32_t place, std::string_view key, std::uint32_t firstPass = 0)
    {
        const std::span<const float> weights = m_model.Find(key);
        for (std::uint32_t i = firstPass * m_labels; i < weights.size(); ++i)
            m_crf.Observation(i / m_labels, place, i % m_labels) *= weights[i];
    }

    void WeighCharacter(std::uint32_t place, char prefix, std::string_view character, const CMorpheme* morpheme)
    {
        const std::string key = prefix + std::string(character);
        Multiply(place, key);
        if (morpheme)
            Multiply(place, key + static_cast<char>(morpheme->m_tag));
    }

    const CPBCRF& m_model;
    std::span<CWord* const> m_words;
    const std::uint32_t m_count, m_labels;
    CCRFData m_crf;
};

void CPBCRF::Evaluate(CUtterance& utterance) const
{
    std::vector<CWord*> words;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        words.push_back(word);
    if (words.empty() || m_digits.empty())
        return;

    CScorer scorer(*this, words);
    scorer.WeighWords();
    scorer.WeighDistances(scorer.Run(0));
    const std::string digits = scorer.Run(1);
    for (std::size_t w = 0; w < words.size(); ++w)
    {
        std::uint8_t& mark = words[w]->m_break;
        if (mark == BREAK_minor && digits[w] == '2')
            mark = BREAK_major;
        else if (!IsKnown(mark) && mark != BREAK_markup)
            mark = digits[w] >= '0' && digits[w] <= '2' ? static_cast<std::uint8_t>(digits[w] - '0') : std::uint8_t{BREAK_none};
    }
    if (words.back()->m_break != BREAK_markup)
        words.back()->m_break = BREAK_major;
}

}
