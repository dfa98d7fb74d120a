#include "langkit/japanese.h"

#include "datakit/japanese_dictionary.h"
#include "langkit/kana.h"
#include "langkit/word_classes.h"
#include "util/ascii.h"
#include "util/kana.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <unordered_set>

namespace qlv::langkit {

using namespace datakit;

namespace {

constexpr std::size_t kMostClasses = 254;

struct Word
{
    std::string text, reading;
    std::uint32_t word_class = 0;
    int cost = 0;
};

// Classes that one line of [parts of speech] names.
struct Family
{
    std::uint32_t number = 0;
    std::uint8_t tag = 0;
};
constexpr std::uint32_t kCounted = ~0u;  // the family of numerals with their counters

class CJapaneseCompiler
{
public:
    CJapaneseCompiler(const CKana& kana, const std::map<std::string, std::uint8_t>& tags) : m_kana(kana), m_tags(tags) {}

    void ReadConnections(const std::vector<SourceSection>& source)
    {
        for (const SourceSection& section : source)
            for (const SourceLine& line : section.lines)
            {
                m_rows.emplace(line.left, static_cast<std::uint32_t>(m_connections.size()));
                std::vector<float>& row = m_connections.emplace_back();
                for (std::string_view rest = line.right; !rest.empty();)
                {
                    const std::size_t end = std::min(rest.find(' '), rest.size());
                    row.push_back(static_cast<float>(ToNumber<int>(rest.substr(0, end), line.number)));
                    rest.remove_prefix(std::min(end + 1, rest.size()));
                }
                if (row.size() != m_connections.front().size())
                    throw SourceError(line.number, "expected as many costs as in the first line");
            }
        if (!m_connections.empty() && m_connections.size() != m_connections.front().size())
            throw SourceError(1, "expected as many lines as costs");
        m_has_connections = !m_connections.empty();
        if (!m_has_connections)
            m_connections.emplace_back();  // for the ends of a sentence

        // Where long words are cut: a row for each number of characters before. The rest only stands
        // there, but the beginning may be all that is known.
        const auto noun = m_rows.find("名詞,一般");
        m_first_seam = static_cast<std::uint32_t>(m_connections.size());
        for (std::size_t i = 0; i < kSeams; ++i)
        {
            for (std::vector<float>& row : m_connections)
                row.push_back(noun != m_rows.end() ? row[noun->second] : 0);
            const std::size_t others = m_connections.size();
            m_connections.emplace_back(others, kNever).push_back(0);
        }
    }

    void ReadDictionary(std::span<const SourceSection> source)
    {
        for (const SourceSection& section : source)
            if (section.title == "parts of speech")
                for (const SourceLine& line : section.lines)
                    m_families.emplace(line.left, Family{static_cast<std::uint32_t>(m_families.size()), TagNamed(line.right, line.number)});
        // Words that no dictionary knows have the class 0.
        const std::uint32_t noun = RowNamed("名詞,一般", 0);
        const Family& unknown = FamilyOf("名詞,一般,未知語", 0);
        ClassOf({noun, noun, unknown.tag, unknown.number});

        for (const SourceSection& section : source)
            if (section.title == "readings")
                for (const SourceLine& line : section.lines)
                    m_readings.emplace(util::RepeatMarked(line.left), line.right);

        std::vector<Numeral> numerals;
        for (const SourceSection& section : source)
            if (section.title == "words")
                ReadWords(section);
            else if (section.title == "numerals")
                for (const SourceLine& line : section.lines)
                    numerals.push_back(ReadNumeral(line));
            else if (section.title == "counted")
                for (const SourceLine& line : section.lines)
                    m_counted.emplace(line.left, line.right);
            else if (section.title != "parts of speech" && section.title != "readings" && section.title != "counters")
                throw SourceError(section.number, "expected [words], [readings], [parts of speech], [numerals], [counters] or [counted]");
        AddAccentsOfLong();
        for (auto& [unused, part] : m_parts)
            Add(std::move(part));
        for (const SourceSection& section : source)
            if (section.title == "counters")
                for (const SourceLine& line : section.lines)
                    for (const std::string& counter : SplitWords(line.left))
                        for (const Numeral& numeral : numerals)
                            AddCounted(numeral, counter, line);
    }

    Bytes CompileReadings() const
    {
        std::vector<JapaneseReading> readings;
        for (const Word& word : m_words)
            readings.push_back({util::HiraganaToKatakana(word.text), word.reading, m_classes[word.word_class].tag, word.cost});
        return langkit::CompileReadings(m_kana, std::move(readings));
    }

    std::vector<SourceLine> AccentsOfLong() const { return m_accents_of_long; }

    Bytes CompileWords()
    {
        if (!m_has_connections)
            for (std::vector<float>& row : m_connections)
                row.assign(m_connections.size(), 0);
        const MergedClasses merged = MergeClasses(m_classes, m_connections, kMostClasses);

        // No cost may be negative. What a class costs behind its best neighbour goes to its words,
        // and each character costs something.
        const std::size_t classes = merged.tags.size();
        std::vector<float> least(classes + 1, 0);
        for (std::size_t behind = 0; behind <= classes; ++behind)
            for (std::size_t before = 0; before <= classes; ++before)
                least[behind] = before == 0 ? merged.costs[0][behind] : std::min(least[behind], merged.costs[before][behind]);
        const auto costOf = [&](const Word& word) {
            return static_cast<float>(word.cost) + least[merged.merged[word.word_class]] + kEachCharacter * static_cast<float>(word.text.size() / 3);
        };

        JapaneseDictionary dictionary;
        dictionary.high = kHighestCost;
        constexpr auto kUnknownCost = static_cast<std::uint16_t>((kUnknownCharacter + kEachCharacter) / 10), kNone = std::uint16_t{0xFFFF};
        for (const std::uint8_t tag : merged.tags)
            dictionary.classes.push_back({tag, tag == m_classes[0].tag ? kUnknownCost : kNone});
        // The engine's rows are the classes, the beginning and the end.
        dictionary.connections.assign(classes + 2, std::vector<std::uint16_t>(classes + 2, 0));
        for (std::size_t before = 0; before <= classes; ++before)
            for (std::size_t behind = 0; behind <= classes; ++behind)
                dictionary.connections[before][behind < classes ? behind : classes + 1] =
                    static_cast<std::uint16_t>(std::clamp(merged.costs[before][behind] - least[behind], 0.0f, 65'535.0f));
        for (const Word& word : m_words)
        {
            const float cost = std::clamp(costOf(word) * 255 / kHighestCost, 0.0f, 255.0f);
            dictionary.words.push_back({word.text, static_cast<std::uint8_t>(merged.merged[word.word_class]), static_cast<std::uint8_t>(std::lround(cost))});
        }
        return WriteJapaneseDictionary(std::move(dictionary));
    }

private:
    static constexpr float kNever = 60'000;
    static constexpr float kEachCharacter = 5'700, kUnknownCharacter = 6'000;
    static constexpr std::uint16_t kHighestCost = 50'000;
    static constexpr std::size_t kKana = 3;  // bytes
    static constexpr std::size_t kLongestWord = 6 * kKana;
    static constexpr std::size_t kSeams = 6;            // behind 2 to 6 characters, and behind more

    std::uint8_t TagNamed(const std::string& name, int line) const
    {
        const auto tag = m_tags.find(name);
        if (tag == m_tags.end())
            throw SourceError(line, "there is no tag \"" + name + "\"");
        return tag->second;
    }

    // How a numeral sounds before counters.
    struct Numeral
    {
        std::string text, reading;
        std::string stopped = {};     // where the counter begins with one of these sounds
        std::string onsets = {};
        bool is_voicing = false;      // changes the counter's first sound
    };

    // "六 = ロク ロッ k h", "三 = サン voices"
    Numeral ReadNumeral(const SourceLine& line) const
    {
        const std::vector<std::string> words = SplitWords(line.right);
        if (words.empty())
            throw SourceError(line.number, "expected how the numeral sounds");
        Numeral numeral{.text = line.left, .reading = words[0]};
        for (std::size_t i = 1; i < words.size(); ++i)
            if (words[i] == "voices")
                numeral.is_voicing = true;
            else
                (i == 1 ? numeral.stopped : numeral.onsets) += words[i];
        return numeral;
    }

    // "本 = ホン ポン ボン": plainly, behind a stop, and behind a numeral that voices it
    void AddCounted(const Numeral& numeral, const std::string& counter, const SourceLine& line)
    {
        const std::vector<std::string> sounds = SplitWords(line.right);
        if (sounds.empty())
            throw SourceError(line.number, "expected how the counter sounds");
        const std::string onset = m_kana.Pronounce(sounds[0].substr(sounds[0].starts_with(CKana::kAccent) ? CKana::kAccent.size() : 0)).substr(0, 1);
        const bool isStopped = !onset.empty() && numeral.onsets.find(onset) != std::string::npos;
        const std::string& sound = isStopped ? sounds[std::min<std::size_t>(1, sounds.size() - 1)] : numeral.is_voicing ? sounds.back() : sounds[0];

        const std::string text = numeral.text + counter;
        std::string reading = isStopped ? numeral.stopped : numeral.reading;
        if (sound.find(CKana::kAccent) != std::string::npos)
            if (const std::size_t accent = reading.find(CKana::kAccent); accent != std::string::npos)
                reading.erase(accent, CKana::kAccent.size());
        reading += sound.starts_with(CKana::kAccent) ? sound.substr(CKana::kAccent.size()) : sound;
        if (const auto exception = m_counted.find(text); exception != m_counted.end())
            reading = exception->second;
        if (reading.empty() || text.size() > kLongestWord)
            return;

        // As cheap as the two words behind each other, but a little.
        constexpr int kMargin = 300, kNumeralCost = 2500, kLongNumeralCost = 1500, kCounterCost = 6000;
        const std::uint32_t number = RowNamed("名詞,数", line.number), count = RowNamed("名詞,接尾,助数詞", line.number);
        const int connection = m_has_connections ? static_cast<int>(m_connections[count][number]) : 0;
        const int cost = (numeral.text.size() > 3 ? kLongNumeralCost : CostOf(numeral.text, number, kNumeralCost)) + connection + CostOf(counter, count, kCounterCost) - kMargin;
        const std::uint8_t tag = FamilyOf("名詞,数", line.number).tag;
        Add({text, reading, ClassOf({number, count, tag, kCounted}), cost});
    }

    int CostOf(const std::string& text, std::uint32_t row, int otherwise) const
    {
        if (const auto known = m_known.find(text); known != m_known.end())
            for (const auto& [wordClass, cost] : known->second)
                if (m_classes[wordClass].behind == row)
                    return cost;
        return otherwise;
    }

    // Words of earlier sections count, whatever their part of speech: ours before those of the free dictionary.
    void ReadWords(const SourceSection& section)
    {
        std::unordered_set<std::string> here;
        for (const SourceLine& line : section.lines)
        {
            const std::vector<std::string> left = SplitWords(line.left);
            if (left.size() != 3 && left.size() != 4)
                throw SourceError(line.number, "expected a word, its class and its cost");
            std::string key = left[0] + ' ' + std::to_string(RowNamed(left[1], line.number));
            if (!here.insert(key).second)
                throw SourceError(line.number, "\"" + left[0] + "\" stands twice in its class");
            if (m_written.insert(std::move(key)).second)
                ReadWord(line, left);
        }
    }

    // "word class cost = reading", perhaps with a part of speech behind the cost
    void ReadWord(const SourceLine& line, const std::vector<std::string>& left)
    {
        const std::string tag = left.size() == 4 ? left[3] : "";
        auto known = m_class_of.find(left[1] + ' ' + tag);
        if (known == m_class_of.end())
        {
            const std::uint32_t row = RowNamed(left[1], line.number);
            const std::string& name = std::ranges::find(m_rows, row, &std::pair<const std::string, std::uint32_t>::second)->first;
            const Family& family = tag.empty() ? FamilyOf(name, line.number) : FamilyTagged(tag, line.number);
            known = m_class_of.emplace(left[1] + ' ' + tag, ClassOf({row, row, family.tag, family.number})).first;
        }
        Word word = {util::RepeatMarked(left[0]), line.right, known->second, ToNumber<int>(left[2], line.number)};
        if (word.text.size() > kLongestWord && util::IsAllKana(word.text))
            AddLong(word);
        else
            Add(std::move(word));
    }

    // Parts of long words join only where as many characters stand before them as in their own words:
    // else マンジュシャゲ and サジェッション would make マン|ション cheaper than マンション.
    std::uint32_t SeamBehind(std::size_t characters) const
    {
        return m_first_seam + static_cast<std::uint32_t>(std::min(characters, kSeams + 1) - 2);
    }

    // The class of what stands between two places of a long word; in bytes, as all places here.
    WordClass ClassOfPart(std::size_t begin, std::size_t end, std::size_t size)
    {
        const std::uint32_t noun = RowNamed("名詞,一般", 0);
        const Family& family = FamilyOf(begin == 0 ? "名詞,一般,前部" : "名詞,一般,後部", 0);
        return {begin == 0 ? noun : SeamBehind(begin / kKana), end == size ? noun : SeamBehind(end / kKana), family.tag, family.number};
    }

    // With the accent, if it is there.
    static std::string ReadingOfPart(const Word& word, std::size_t begin, std::size_t end)
    {
        std::string reading = word.reading.empty() ? word.text : word.reading;
        const std::size_t accent = reading.find(CKana::kAccent);
        if (accent != std::string::npos)
            reading.erase(accent, CKana::kAccent.size());
        std::string part = reading.substr(std::min(begin, reading.size()), end == word.text.size() ? std::string::npos : end - begin);
        if (accent != std::string::npos && accent > begin && accent <= begin + part.size())
            part.insert(accent - begin, CKana::kAccent);
        return part;
    }

    // The engine's words have six characters at most. Longer ones are cut, and their parts find
    // only each other.
    void AddLong(const Word& word)
    {
        constexpr std::size_t kShortestPart = 2 * kKana;
        constexpr std::string_view kBeginNoPart = "ァィゥェォャュョヮーッン";

        if (!m_has_connections)
            return;  // they would be found anywhere
        for (std::size_t end = word.text.size(), begin = 0; end > 0; end = begin)
        {
            begin = end - std::min(end, kLongestWord);
            const auto isCut = [&] { return begin == 0 || (begin >= kShortestPart && kBeginNoPart.find(ReadingOfPart(word, begin, begin + kKana).substr(0, kKana)) == std::string_view::npos); };
            while (!isCut() && begin + kKana < end)
                begin += kKana;
            // What is left of its cost when the others cost as much as unknown words.
            const auto costOf = [](std::size_t bytes) { return static_cast<int>(kUnknownCharacter * static_cast<float>(bytes / kKana)); };
            Word part = {word.text.substr(begin, end - begin), ReadingOfPart(word, begin, end), ClassOf(ClassOfPart(begin, end, word.text.size())),
                         end == word.text.size() ? word.cost - costOf(begin) : costOf(end - begin)};
            Word& known = m_parts.try_emplace({part.text, part.word_class}, part).first->second;
            if (part.cost < known.cost)
                known = std::move(part);
        }
        m_long.push_back(word);
    }

    // Several words share a part, but not always its accent: ミュージ is another one in ミュージ゠シャン than in
    // ミュ゠ージカル. Where the usual one of each part is wrong, its neighbours tell.
    void AddAccentsOfLong()
    {
        for (const auto& [unused, part] : m_parts)
        {
            Word& usual = m_usual_parts.try_emplace({part.text, m_classes[part.word_class].tag}, part).first->second;
            if (part.cost < usual.cost)
                usual = part;
        }
        for (const Word& word : m_long)
            AddAccents(word, {0});
    }

    // For all ways to make the word of known parts that begin with these cuts.
    void AddAccents(const Word& word, std::vector<std::size_t> cuts)
    {
        const std::size_t begin = cuts.back();
        if (begin == word.text.size())
        {
            AddAccentsOfWay(word, cuts);
            return;
        }
        for (std::size_t end = begin + kKana; end <= std::min(begin + kLongestWord, word.text.size()); end += kKana)
            if (const auto known = std::ranges::find(m_classes, ClassOfPart(begin, end, word.text.size()));
                known != m_classes.end() && m_parts.contains({word.text.substr(begin, end - begin), static_cast<std::uint32_t>(known - m_classes.begin())}))
            {
                cuts.push_back(end);
                AddAccents(word, cuts);
                cuts.pop_back();
            }
    }

    void AddAccentsOfWay(const Word& word, const std::vector<std::size_t>& cuts)
    {
        constexpr std::string_view kBefore[] = {"before ", "before2 "}, kNext[] = {"next ", "next2 "};

        const auto partAt = [&](std::size_t i) { return word.text.substr(cuts[i], cuts[i + 1] - cuts[i]); };
        for (std::size_t i = 0; i + 1 < cuts.size(); ++i)
        {
            const std::string reading = ReadingOfPart(word, cuts[i], cuts[i + 1]);
            if (reading != m_usual_parts.at({partAt(i), ClassOfPart(cuts[i], cuts[i + 1], word.text.size()).tag}).reading)
            {
                SourceLine line = {.left = "word " + partAt(i), .right = '"' + reading + '"', .has_right = true};
                for (std::size_t away = 1; away <= std::size(kBefore); ++away)
                {
                    if (away <= i)
                        line.left.append(", ").append(kBefore[away - 1]).append(partAt(i - away));
                    if (i + away + 1 < cuts.size())
                        line.left.append(", ").append(kNext[away - 1]).append(partAt(i + away));
                }
                m_accents_of_long.push_back(std::move(line));
            }
            if (reading.find(CKana::kAccent) != std::string::npos)
                return;  // the first one counts
        }
    }

    // Of several with one class the first counts.
    void Add(Word word)
    {
        if (const auto other = m_readings.find(word.text); other != m_readings.end())
            word.reading = other->second;
        else if (word.reading.empty())
            word.reading = util::HiraganaToKatakana(word.text);
        if (m_known[word.text].try_emplace(word.word_class, word.cost).second)
            m_words.push_back(std::move(word));
    }

    std::uint32_t ClassOf(const WordClass& wanted)
    {
        const auto same = std::ranges::find(m_classes, wanted);
        const auto number = static_cast<std::uint32_t>(same - m_classes.begin());
        if (same == m_classes.end())
            m_classes.push_back(wanted);
        return number;
    }

    // By the name of a class, or by its number in connections.txt.
    std::uint32_t RowNamed(const std::string& name, int line)
    {
        if (const auto found = m_rows.find(name); found != m_rows.end())
            return found->second;
        if (util::IsAsciiDigit(name[0]))
            if (const auto row = ToNumber<std::uint32_t>(name, line); row < m_connections.size())
                return row;
        if (m_has_connections)
            throw SourceError(line, "connections.txt has no class \"" + name + "\"");
        m_connections.emplace_back();
        return m_rows.emplace(name, static_cast<std::uint32_t>(m_connections.size() - 1)).first->second;
    }

    // Of words that name their part of speech themselves.
    const Family& FamilyTagged(const std::string& tag, int line)
    {
        return m_families.try_emplace("=" + tag, Family{static_cast<std::uint32_t>(m_families.size()), TagNamed(tag, line)}).first->second;
    }

    // The longest beginning of the class's name counts.
    const Family& FamilyOf(std::string name, int line) const
    {
        for (;;)
        {
            if (const auto family = m_families.find(name); family != m_families.end())
                return family->second;
            const std::size_t comma = name.rfind(',');
            if (comma == std::string::npos)
                throw SourceError(line, "[parts of speech] doesn't know the class \"" + name + "\"");
            name.resize(comma);
        }
    }

    const CKana& m_kana;
    const std::map<std::string, std::uint8_t>& m_tags;
    std::map<std::string, Family> m_families;  // by the beginnings of their classes' names
    std::unordered_map<std::string, std::string> m_readings;  // for any class
    std::map<std::string, std::string> m_counted;  // numerals with counters that sound otherwise; empty for none
    std::map<std::string, std::uint32_t> m_rows;
    ConnectionTable m_connections;
    bool m_has_connections = false;
    std::uint32_t m_first_seam = 0;  // the rows between the parts of long words
    std::vector<WordClass> m_classes;
    std::unordered_map<std::string, std::uint32_t> m_class_of;
    std::unordered_map<std::string, std::map<std::uint32_t, int>> m_known;
    std::unordered_set<std::string> m_written;  // words with their rows
    std::vector<Word> m_words;
    std::map<std::pair<std::string, std::uint32_t>, Word> m_parts;  // of long words, by text and class; several share some
    std::map<std::pair<std::string, std::uint8_t>, Word> m_usual_parts;  // the cheapest, by text and part of speech
    std::vector<Word> m_long;
    std::vector<SourceLine> m_accents_of_long;
};

}

JapaneseData CompileJapanese(const std::vector<SourceSection>& kana, std::span<const SourceSection> dictionary,
                             const std::vector<SourceSection>& connections, const std::set<std::string>& phonemes,
                             const std::map<std::string, std::uint8_t>& tags)
{
    const CKana sounds(kana, phonemes);
    CJapaneseCompiler compiler(sounds, tags);
    compiler.ReadConnections(connections);
    compiler.ReadDictionary(dictionary);
    return {.readings = compiler.CompileReadings(), .words = compiler.CompileWords(), .neighbours = compiler.AccentsOfLong()};
}

}
