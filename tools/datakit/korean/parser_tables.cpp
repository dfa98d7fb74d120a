/*
 * Writes the parser's tables: categories for pairs of parts of speech, meanings of words, case
 * frames of verbs, and grammar rules. Each table keeps small entries of fixed size and moves what
 * repeats, such as texts or pairs of categories, into a list that the entries refer to by number
 * or offset. CTexts builds such lists for meanings and frames, and Checked guards most of the
 * narrow numbers.
 */
#include "datakit/korean/parser_tables.h"

#include "korean/text/codes/hangul_codes.h"

#include <algorithm>
#include <stdexcept>

namespace qlv::datakit {

namespace {

using korean::Ks;

template<class T>
T Checked(std::size_t value, const char* what)
{
    // For an unsigned T the cast of -1 is its highest value: with a byte 255 passes and 256
    // throws.
    if (value > static_cast<T>(-1))
        throw std::invalid_argument(std::string("too many ") + what);
    return static_cast<T>(value);
}

// Strings of one size, each only once.
class CTexts
{
public:
    explicit CTexts(std::size_t size) : m_size(size) {}

    // Returns the number of the text, in order of first appearance. It matches the place in the
    // bytes only while AddRun isn't used on the same object, since AddRun writes without taking
    // numbers.
    std::size_t Add(const std::string& text)
    {
        const auto [found, isNew] = m_numbers.emplace(text, m_numbers.size());
        if (isNew)
            Write(text);
        return found->second;
    }

    // Behind each other, always new.
    std::size_t AddRun(const std::vector<std::string>& texts)
    {
        // Every text fills m_size bytes, so the division gives the number of the next one.
        const std::size_t first = m_bytes.Size() / m_size;
        for (const std::string& text : texts)
            Write(text);
        return first;
    }

    const Bytes& Get() const { return m_bytes.Get(); }

private:
    void Write(const std::string& text)
    {
        const std::string ks = Ks(text);
        // A text of exactly m_size bytes is refused too, since at least one 0 byte has to follow
        // it.
        if (ks.size() >= m_size)
            throw std::invalid_argument("\"" + text + "\" is too long");
        m_bytes.Text(ks + std::string(m_size - ks.size(), '\0'));
    }

    std::size_t m_size;
    std::map<std::string, std::size_t> m_numbers;
    CByteWriter m_bytes;
};

Bytes WriteBigrams(const ParserTables& tables)
{
    constexpr std::size_t kRows = 61;
    std::vector<std::uint8_t> index(kRows * kRows);
    // Number 0 is the pair 0, 0, which all combinations without an entry refer to. The search
    // below begins behind it.
    std::vector<ParserTables::Pair> pairs(1);
    for (const auto& [morphemes, categories] : tables.bigrams)
    {
        const auto found = std::find(pairs.begin() + 1, pairs.end(), categories);
        // Row by the first part of speech, column by the second: 2 and 3 land at 2 * 61 + 3 = 125.
        // A pair of categories not yet listed gets the size of the list, which is the place where
        // push_back then puts it.
        index.at(static_cast<std::size_t>(morphemes.first) * kRows + static_cast<std::size_t>(morphemes.second)) =
            Checked<std::uint8_t>(static_cast<std::size_t>(found - pairs.begin()), "pairs of categories");
        if (found == pairs.end())
            pairs.push_back(categories);
    }
    CByteWriter file;
    for (const std::uint8_t pair : index)
        file.U8(pair);
    for (const auto& [left, right] : pairs)
    {
        file.U8(static_cast<std::uint8_t>(left));
        file.U8(static_cast<std::uint8_t>(right));
    }
    return file.Take();
}

void WriteMeanings(const ParserTables& tables, KoreanFiles& files)
{
    constexpr std::size_t kTextSize = 16, kMost = 9;
    const auto sorted = Sorted<std::vector<std::string>>(tables.meanings, Ks);
    CByteWriter data;
    CTexts texts(kTextSize);
    for (const auto& [key, meanings] : sorted)
    {
        if (meanings->size() > kMost)
            throw std::invalid_argument("a word has at most nine meanings");
        // Ten bytes for each word: the number of meanings and nine places. Unused places hold 0,
        // which is also the number of the first text, so only the count tells them apart.
        data.U8(static_cast<std::uint8_t>(meanings->size()));
        for (std::size_t i = 0; i < kMost; ++i)
            data.U8(i < meanings->size() ? Checked<std::uint8_t>(texts.Add((*meanings)[i]), "meanings") : std::uint8_t{0});
    }
    data.Append(texts.Get());
    files["sm_dic.FST"] = WriteKeys(sorted);
    files["sm_dic.dat.new"] = data.Take();
}

void WriteFrames(const ParserTables& tables, KoreanFiles& files)
{
    constexpr std::size_t kTextSize = 6;
    const auto sorted = Sorted<std::vector<std::string>>(tables.frames, Ks);
    CByteWriter data;
    CTexts texts(kTextSize);
    std::map<std::vector<std::string>, std::size_t> runs;  // many verbs have the same frames
    for (const auto& [key, codes] : sorted)
    {
        // The entry stores just the first number and the count, so the codes of a verb must stand
        // next to each other: 3 codes from number 4 are 4, 5 and 6. Only a list with the same
        // codes in the same order is shared.
        const auto found = runs.find(*codes);
        const std::size_t first = found != runs.end() ? found->second : texts.AddRun(*codes);
        runs.emplace(*codes, first);
        data.U16(Checked<std::uint16_t>(first, "frames"));
        data.U8(Checked<std::uint8_t>(codes->size(), "frames of one verb"));
    }
    data.Append(texts.Get());
    files["casef.FST"] = WriteKeys(sorted);
    files["casef.dat.new"] = data.Take();
}

Bytes WriteGrammar(const ParserTables& tables)
{
    constexpr int kGroups = 5;
    // The file holds no place where a group begins, only the size of each, which works only for
    // sorted rules.
    if (!std::ranges::is_sorted(tables.rules, {}, &ParserTables::Rule::group))
        throw std::invalid_argument("rules must stand group by group");
    CByteWriter file, texts;
    std::map<std::string, std::size_t> places;
    file.U32(static_cast<std::uint32_t>(tables.rules.size()));
    for (const ParserTables::Rule& rule : tables.rules)
    {
        // The 0 fills the head of a rule up to four bytes. With four tests of four bytes each, a
        // rule takes 20.
        for (const int value : {rule.group, rule.relation, rule.maxDistance, 0})
            file.U8(static_cast<std::uint8_t>(value));
        for (const ParserTables::Test& test : rule.tests)
        {
            // The size before writing is the offset at which new words will begin. Words seen
            // before keep their first offset.
            const auto [place, isNew] = places.emplace(test.words, texts.Size());
            if (isNew)
                texts.TextZ(Ks(test.words));
            file.U8(static_cast<std::uint8_t>(test.category));
            file.U8(static_cast<std::uint8_t>(test.kind));
            file.U16(Checked<std::uint16_t>(place->second, "words in rules"));
        }
    }
    file.U32(static_cast<std::uint32_t>(texts.Size()));
    file.Append(texts.Get());
    // Adding up the sizes before a group gives its first rule: sizes 3, 0, 2 put group 2 at rule
    // 3.
    for (int group = 0; group < kGroups; ++group)
        file.U32(static_cast<std::uint32_t>(std::ranges::count(tables.rules, group, &ParserTables::Rule::group)));
    return file.Take();
}

}

KoreanFiles WriteParserTables(const ParserTables& tables)
{
    KoreanFiles files;
    files["bigram.idx"] = WriteBigrams(tables);
    WriteMeanings(tables, files);
    WriteFrames(tables, files);
    files["grammar.idx"] = WriteGrammar(tables);
    return files;
}

}
