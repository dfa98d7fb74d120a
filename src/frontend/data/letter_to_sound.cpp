#include "frontend/data/letter_to_sound.h"

#include "util/ascii.h"
#include "util/bisect.h"
#include "util/characters.h"
#include "util/plain_letters.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstring>

namespace qlv::frontend {

namespace {

constexpr const char* kBoundary = "~";
constexpr const char* kSilent = "-";

constexpr std::uint32_t kMostSymbols = 254;  // indexes have a byte, and one is kept for the boundary

// Longer ways down a tree are circles.
constexpr int kMostLetterSteps = 10'000;

// `count` names in fields of equal width.
bool ReadNames(util::CByteReader& in, std::uint32_t count, std::uint32_t width, std::vector<std::string>& names)
{
    for (std::uint32_t i = 0; i < count; ++i)
    {
        std::span<const std::byte> field;
        if (!in.Take(width, field))
            return false;
        const std::string_view text(reinterpret_cast<const char*>(field.data()), field.size());
        names.emplace_back(text.substr(0, text.find('\0')));
    }
    return true;
}

// The place in a sorted list, from 1; 0 if it isn't there.
std::uint8_t IndexOf(const std::vector<std::string>& names, const std::string& name)
{
    const auto found = util::Bisect(static_cast<std::uint32_t>(names.size()), [&](std::uint32_t i) { return name.compare(names[i]); });
    return found ? static_cast<std::uint8_t>(*found + 1) : std::uint8_t{0};
}

void AppendName(std::string& names, std::string_view name)
{
    if (!names.empty() && !name.empty())
        names += ' ';
    names += name;
}

}

template<class Node>
bool CCART_G2P::ReadNodes(util::CByteReader& in, std::uint32_t count, std::uint32_t questions, std::span<const Node>& nodes)
{
    return in.Take(count, nodes) && std::ranges::none_of(nodes, [=](const Node& node) {
        return node.question < questions && (node.yes >= count || node.no >= count);
    });
}

bool CCART_G2P::Load(CBlock block, bool isWide)
{
    util::CByteReader in(block.Bytes());
    Model model;
    std::uint32_t symbols = 0, phonemes = 0, nodes = 0, questions = 0, symbolWidth = 0, phonemeWidth = 0;
    if (!in.Read(symbols) || !in.Read(phonemes) || !in.Read(nodes) || !in.Read(questions) || !in.Read(symbolWidth) || !in.Read(phonemeWidth))
        return false;
    if (symbols > kMostSymbols || phonemes > kMostSymbols || !in.Read(symbols, model.roots))
        return false;
    model.argument_size = questions >> 16 != 0 ? questions >> 16 : kLongestArgument;
    model.question_count = questions &= 0xFFFF;

    if (!(isWide ? ReadNodes(in, nodes, questions, model.wide_nodes) : ReadNodes(in, nodes, questions, model.nodes)))
        return false;
    if (std::ranges::any_of(model.roots, [&](std::uint32_t root) { return root >= nodes; }))
        return false;

    if (!in.Take(static_cast<std::uint32_t>(questions * (2 + model.argument_size)), model.questions) || !ReadNames(in, symbols + 1, symbolWidth, model.symbols) ||
        !ReadNames(in, phonemes + 1, phonemeWidth, model.phonemes))
        return false;

    // The boundary stands among the symbols, but has no tree and no number there.
    if (std::erase(model.symbols, kBoundary) != 1)
        return false;
    model.no_phoneme = IndexOf(model.phonemes, kBoundary);
    model.silent = IndexOf(model.phonemes, kSilent);
    for (std::string& name : model.phonemes)
        std::ranges::replace(name, '+', ' ');  // "k+s" stands for two phonemes
    std::vector<util::CNumberMap::Entry> letters;
    for (std::size_t i = 0; i < model.symbols.size(); ++i)
        if (const util::Character letter = util::FirstCharacter(model.symbols[i]); !letter.m_text.empty() && letter.m_text == model.symbols[i])
            letters.emplace_back(UNICODE_GetLowerCase(letter.m_code), static_cast<std::uint8_t>(i + 1));
    model.letters = util::CNumberMap(letters);
    model.block = std::move(block);
    m_model = std::move(model);
    return true;
}

std::uint8_t CCART_G2P::FindSymbol(const std::string& name) const { return IndexOf(m_model.symbols, name); }

std::uint8_t CCART_G2P::FindLetter(std::uint32_t small) const
{
    const std::uint16_t* const index = m_model.letters.Find(small);
    return index ? static_cast<std::uint8_t>(*index) : std::uint8_t{0};
}

std::string CCART_G2P::Process(std::string_view word) const
{
    Indexes letters;
    letters.reserve(word.size());
    for (; !word.empty(); word.remove_prefix(util::FirstBytes(word).size()))
    {
        const std::uint32_t letter = UNICODE_GetLowerCase(util::FirstCharacter(word).m_code);
        std::uint8_t index = FindLetter(letter);
        if (index == 0)
            if (const std::uint32_t plain = util::PlainLetter(letter); plain != letter)
                index = FindLetter(UNICODE_GetLowerCase(plain));
        if (index != 0)
            letters.push_back(index);
    }
    return Predict(letters, Questions::OfLetters);
}

std::string CCART_G2P::Predict(const Indexes& symbols, Questions questions) const
{
    Indexes phonemes;
    phonemes.reserve(symbols.size());
    std::string names;
    for (const std::uint8_t symbol : symbols)
    {
        const std::uint32_t root = m_model.roots[symbol - 1u];
        const std::uint8_t phoneme = m_model.nodes.empty() ? PhonemeAt(m_model.wide_nodes, root, symbols, phonemes, questions)
                                                           : PhonemeAt(m_model.nodes, root, symbols, phonemes, questions);
        phonemes.push_back(phoneme);
        if (phoneme == 0 || phoneme == m_model.silent || phoneme > m_model.phonemes.size())
            continue;
        AppendName(names, m_model.phonemes[phoneme - 1u]);
    }
    return names;
}

template<class Node>
std::uint8_t CCART_G2P::PhonemeAt(std::span<const Node> nodes, std::uint32_t node, const Indexes& symbols, const Indexes& phonemes, Questions questions) const
{
    for (int step = 0; step < kMostLetterSteps; ++step)
    {
        const Node& at = nodes[node];
        if (at.question >= m_model.question_count)
            return at.phoneme;
        node = IsTrue(QuestionAt(at.question), symbols, phonemes, questions) ? at.yes : at.no;
    }
    return 0;
}

CCART_G2P::Question CCART_G2P::QuestionAt(std::uint32_t number) const
{
    const std::span stored = m_model.questions.subspan(number * (2 + m_model.argument_size), 2 + m_model.argument_size);
    return {static_cast<char>(stored[0]), static_cast<std::int8_t>(stored[1]), stored.subspan(2)};
}

bool CCART_G2P::IsTrue(const Question& question, const Indexes& symbols, const Indexes& phonemes, Questions questions) const
{
    const auto argumentAt = [&](std::size_t i) { return i < question.argument.size() ? question.argument[i] : std::uint8_t{0}; };
    const int distance = question.distance;
    const int count = static_cast<int>(symbols.size());
    const int position = static_cast<int>(phonemes.size());

    const auto isInSet = [&](std::uint8_t index) { return (argumentAt(index >> 3) >> (index & 7) & 1) != 0; };
    const auto symbolAt = [&](int place) {
        return place >= 0 && place < count ? symbols[static_cast<std::size_t>(place)]
                                           : static_cast<std::uint8_t>(m_model.symbols.size() + 1);
    };
    const auto areInSet = [&](int first, int end) {
        for (int place = first; place < end; ++place)
            if (!isInSet(symbolAt(place)))
                return false;
        return true;
    };
    // Silent letters don't count on the way back.
    const auto phonemeBack = [&] {
        int steps = 0;
        for (auto phoneme = phonemes.rbegin(); phoneme != phonemes.rend(); ++phoneme)
            if (*phoneme != m_model.silent && ++steps == -distance)
                return *phoneme;
        return m_model.no_phoneme;
    };
    // The letters before this one, this one, or those behind it.
    const auto isRow = [&] {
        const int first = distance > 0 ? position - distance : distance == 0 ? position : position + 1;
        const int length = std::max(std::abs(distance), 1);
        for (int i = 0; i < length && argumentAt(static_cast<std::size_t>(i)) != 0; ++i)
            if (argumentAt(static_cast<std::size_t>(i)) != symbolAt(first + i))
                return false;
        return true;
    };

    if (questions == Questions::OfSymbols)
        return question.letter == 'P' ? isInSet(symbolAt(position + distance)) : question.letter == 'S' && isInSet(phonemeBack());
    switch (question.letter)
    {
    case 'G': return isInSet(symbolAt(position + distance));
    case 'P': return isInSet(phonemeBack());
    case 'J': return symbolAt(position + distance) == argumentAt(0) && phonemeBack() == argumentAt(1);
    case 'N': return isRow();
    case 'S': return areInSet(0, distance);
    case 'E': return areInSet(count - distance, count);
    default: return false;
    }
}

std::string CCART_G2P_A::Syllabify(std::string_view names) const
{
    constexpr std::size_t kLongestName = 7;  // the next byte is lost, and another name begins

    Indexes symbols;
    for (;;)
    {
        names.remove_prefix(std::min(names.find_first_not_of(' '), names.size()));
        if (names.empty())
            return Predict(symbols, Questions::OfSymbols);
        const std::size_t size = std::min({names.find(' '), names.size(), kLongestName});
        if (const std::uint8_t index = FindSymbol(std::string(names.substr(0, size))))
            symbols.push_back(index);
        names.remove_prefix(std::min(size + 1, names.size()));
    }
}

bool CCART_FG2P::Load(CBlock model)
{
    constexpr std::uint32_t kWidestContext = 9;

    util::CByteReader in(model.Bytes());
    std::array<std::uint32_t, 10> header{};
    for (std::uint32_t& word : header)
        if (!in.Read(word))
            return false;
    if (header[0] < 1 || header[0] > kWidestContext || header[1] > 1)
        return false;

    m_context = header[0];
    m_right_start = header[1];
    m_sounds = std::uint64_t{header[3]} * 4;
    m_letters = std::uint64_t{header[5]} * 4;
    m_roots = std::uint64_t{header[7]} * 2;
    m_nodes = header[9];
    m_body = model.Part(model.size() - in.Remaining(), in.Remaining());
    return true;
}

template<class T>
T CCART_FG2P::At(std::uint64_t place) const
{
    return place + sizeof(T) <= m_body.size() ? util::Load<T>(&m_body[place]) : T{};
}

std::string CCART_FG2P::Process(std::string_view word, std::uint32_t language) const
{
    // "#" stands at the edges of the word, "0" beyond them.
    const std::string outside(m_context - 1, '0');
    std::string frame = outside + '#';
    const std::string text(word);
    for (const char* cursor = text.c_str(); *cursor;)
        frame += static_cast<char>(UTF8_GetLowerCase_ISO8859(&cursor, language));
    const std::size_t end = frame.size();
    frame += '#' + outside;

    std::string names;
    for (std::size_t at = m_context; at < end; ++at)
    {
        const bool isKnown = m_letters != 0 || util::IsAsciiSmall(frame[at]);
        const std::string window = frame.substr(at - m_context, m_context) + frame.substr(at + m_right_start, m_context);
        const std::uint8_t sound = isKnown ? ApplyRules(window, RootOf(frame[at])) : std::uint8_t{0};
        if (sound == 0)
            continue;
        // The names are stored backwards.
        const std::size_t place = At<std::uint32_t>(m_sounds + sound * std::uint64_t{4});
        std::string name = place < m_body.size() ? &m_body[place] : "";
        std::ranges::reverse(name);
        AppendName(names, name);
    }
    return names;
}

std::uint32_t CCART_FG2P::RootOf(char letter) const
{
    constexpr std::uint32_t kFirstEntry = 3, kMostLetters = 256;

    if (m_letters == 0)
        return static_cast<std::uint32_t>(letter - 'a');
    for (std::uint32_t root = 0; root < kMostLetters; ++root)
    {
        const auto place = At<std::uint32_t>(m_letters + (kFirstEntry + root) * std::uint64_t{4});
        if (place == 0)
            break;
        if (At<char>(place) == letter)
            return root;
    }
    return 0;
}

std::uint8_t CCART_FG2P::ApplyRules(std::string_view window, std::uint32_t root) const
{
    constexpr std::size_t kNodeSize = 6;
    constexpr std::uint8_t kLeaf = 255;

    auto node = At<std::uint16_t>(m_roots + root * std::uint64_t{2});
    for (int step = 0; step < kMostLetterSteps; ++step)
    {
        const std::uint64_t at = m_nodes + node * kNodeSize;
        const auto position = At<std::uint8_t>(at);
        const auto letter = At<char>(at + 1);
        if (position == kLeaf)
            return static_cast<std::uint8_t>(letter);
        if (position >= window.size() || at + kNodeSize > m_body.size())
            return 0;
        node = At<std::uint16_t>(at + (window[position] == letter ? 2 : 4));
    }
    return 0;
}

std::uint32_t CCART::Load(std::uint32_t kind, const CBlock& model)
{
    const auto load = [&](auto loaded, bool inWords) -> std::uint32_t {
        if (inWords && model.size() % 4 != 0)
            return kLetterToSoundOddSize;
        if (!loaded.Load(model))
            return kDataDamaged;
        m_model = std::move(loaded);
        return 0;
    };
    switch (kind)
    {
    case 0xAB000401: case 0xAB000403: return load(CCART_G2P(), true);
    case 0xAB000402: case 0xAB000404: return load(CCART_FG2P(), false);
    case 0xAB000405: case 0xAB000406: return load(CCART_G2P_A(), true);
    default: return kDataUnknownTag;
    }
}

std::string CCART::Process(std::string_view word, std::uint32_t language) const
{
    if (const auto* letters = std::get_if<CCART_FG2P>(&m_model))
        return letters->Process(word, language);
    if (const auto* large = std::get_if<CCART_G2P_A>(&m_model))
        return large->Process(word);
    const auto* small = std::get_if<CCART_G2P>(&m_model);
    return small ? small->Process(word) : std::string();
}

std::string CCART::Syllabify(std::string_view symbols) const
{
    const auto* model = std::get_if<CCART_G2P_A>(&m_model);
    return model ? model->Syllabify(symbols) : std::string();
}

}
