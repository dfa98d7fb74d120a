/*
 * Compiles the text sources of a language into the chunks that WriteLanguage turns into a data
 * file. Phonemes and tags are kept as they are read, and letters and words look their names up in
 * them. Number rules and the lexicon are kept in the same way until the patterns, compiled last of
 * the sources, refer to them. Each step puts its bytes under a tag, and the first to take a tag
 * keeps it, so the order of folders and steps decides what wins.
 */
#include "datakit/language_source.h"

#include "datakit/lexicon.h"
#include "datakit/numbers.h"
#include "datakit/patterns.h"
#include "datakit/source.h"
#include "datakit/trees.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <functional>
#include <iterator>
#include <stdexcept>

namespace qlv::datakit {

namespace {

using frontend::DataTag;

// Good for one run: Compile moves the chunks out at its end, and the names gathered on the way are
// those of a single language.
class CLanguageSource
{
public:
    // Keeps a view of the folders, not a copy, so the caller's paths must outlive this object.
    CLanguageSource(std::span<const std::filesystem::path> folders, std::uint32_t lexerMode) : m_folders(folders)
    {
        m_names.lexer_mode = lexerMode;
    }

    Chunks Compile()
    {
        // Phonemes and tags come first: the other files name them.
        Read("phonemes.txt", [&](const std::string& text) { ReadPhonemes(text); });
        Read("tags.txt", [&](const std::string& text) { ReadTags(text); });
        Read("letters.txt", [&](const std::string& text) { ReadLetters(text); });
        // Read stops at the first folder that has the file, so each folder is passed alone here to
        // have all of them read. Should two folders both have [words], the earlier one keeps
        // lexicon 0, while a [words 3] found in the later one alone is still added.
        for (const std::filesystem::path& folder : m_folders)
            Read("words.txt", [&](const std::string& text) { ReadWords(text); }, std::span(&folder, 1));
        Read("trees.txt", [&](const std::string& text) {
            for (const SourceSection& section : ReadSource(text))
            {
                // "[tree 2]" is stored under the tag DecisionTree + 2.
                const std::uint32_t number = NumberOf(section, "tree");
                Add(DataTag::DecisionTree, number, CompileTree(section));
            }
        });
        Read("numbers.txt", [&](const std::string& text) {
            NumberReader numbers = CompileNumbers(text);
            Add(DataTag::Normalizer, 0, WriteAutomaton(numbers.states));
            // Kept for the patterns, which are compiled with m_names; the automaton alone goes
            // into the chunk.
            m_names.number_rules = std::move(numbers.rules);
        });
        Read("tables.txt", [&](const std::string& text) {
            // The patterns need the compiled lexicon too, so it stays in m_names and must be there
            // before patterns.txt is read.
            m_names.lexicon = CompileLexicon(text);
            Add(DataTag::Lexicon, 0, WriteLexicon(m_names.lexicon.tables));
        });
        Read("patterns.txt", [&](const std::string& text) {
            Add(DataTag::Patterns, 0, WritePatterns(CompilePatterns(text, m_names)));
        });
        // Comes last, so that a chunk compiled from a source wins over a ready one with the same
        // tag.
        AddReadyChunks();
        return std::move(m_chunks);
    }

private:
    using Compiler = std::function<void(const std::string& text)>;
    void Read(const char* name, const Compiler& compile) const { Read(name, compile, m_folders); }

    // Compiles the first file of that name.
    static void Read(const char* name, const Compiler& compile, std::span<const std::filesystem::path> folders)
    {
        // An earlier folder hides the same file in later ones. If no folder has it, `compile`
        // isn't called and its chunks are simply absent; that is no error.
        for (const std::filesystem::path& folder : folders)
        {
            std::ifstream file(folder / name, std::ios::binary);
            if (!file)
                continue;
            try
            {
                compile({std::istreambuf_iterator<char>(file), {}});
            }
            catch (const SourceError& error)
            {
                throw std::runtime_error((folder / name).string() + ", " + error.what());
            }
            return;
        }
    }

    // Files named after a tag, as "ab000405.chunk", go in as they are.
    void AddReadyChunks()
    {
        // Unlike a source file, a folder can't be missing here: directory_iterator throws if it
        // can't open one.
        for (const std::filesystem::path& folder : m_folders)
            for (const auto& entry : std::filesystem::directory_iterator(folder))
            {
                if (entry.path().extension() != ".chunk")
                    continue;
                std::ifstream file(entry.path(), std::ios::binary);
                const std::string data{std::istreambuf_iterator<char>(file), {}};
                const auto bytes = std::as_bytes(std::span(data));
                // The stem is read as a hexadecimal number, so "ab000405" becomes the key
                // 0xAB000405. A stem with any other character in it throws. Tags that are taken
                // already keep their data.
                m_chunks.try_emplace(ToNumber(entry.path().stem().string(), 16, 0), bytes.begin(), bytes.end());
            }
    }

    // Doesn't replace: when the tag is taken, the new data is dropped without a word. Compile
    // relies on this to let earlier folders win.
    void Add(DataTag first, std::uint32_t number, Bytes data)
    {
        m_chunks.try_emplace(static_cast<std::uint32_t>(first) + number, std::move(data));
    }

    static std::uint32_t ToNumber(const std::string& text, int base, int line)
    {
        std::uint32_t value = 0;
        // The whole text must be digits of that base: in "12x" from_chars stops at the x, short of
        // the end. An empty text is asked for separately, because there the start is the end and
        // the comparison would pass.
        if (const char* end = text.data() + text.size(); text.empty() || std::from_chars(text.data(), end, value, base).ptr != end)
            throw SourceError(line, "\"" + text + "\" is no number");
        return value;
    }

    // The 2 of "[tree 2]"; 0 if there is none.
    static std::uint32_t NumberOf(const SourceSection& section, std::string_view name)
    {
        const std::vector<std::string> title = SplitWords(section.title);
        if (title[0] != name)
            throw SourceError(section.number, "expected [" + std::string(name) + "] or [" + std::string(name) + " number]");
        // "any" is no number but the begin of "any case", so "[words any case]" is number 0 and
        // "[words 3 any case]" is number 3.
        const std::uint32_t number = title.size() > 1 && title[1] != "any" ? ToNumber(title[1], 10, section.number) : 0;
        // The number is added to a first tag, so this bound keeps the sum within the ten tags from
        // there.
        if (number >= 10)
            throw SourceError(section.number, "there are but ten, from 0 to 9");
        return number;
    }

    // Numbers are hexadecimal here: "aa1 = 8102 aa" makes aa1 the name for 0x8102 in the other
    // sources and "aa" its label. Names under [pauses] get a label but don't enter m_phonemes, so
    // no word can be written with them.
    void ReadPhonemes(const std::string& text)
    {
        std::map<std::uint16_t, std::string> labels;
        for (const SourceSection& section : ReadSource(text))
            for (const SourceLine& line : section.lines)
            {
                const std::vector<std::string> words = SplitWords(line.right);
                if (words.empty() || words.size() > 2)
                    throw SourceError(line.number, "expected \"name = number\" or \"name = number label\"");
                const auto id = static_cast<std::uint16_t>(ToNumber(words[0], 16, line.number));
                if (section.title == "phonemes")
                    m_phonemes[line.left] = id;
                else if (section.title != "pauses")
                    throw SourceError(section.number, "expected [phonemes] or [pauses]");
                // Without a label of its own a phoneme is labelled with its name. When several
                // names share a number, the first label stays.
                if (id != kSyllableEndId)
                    labels.try_emplace(id, words.back() == words[0] ? line.left : words[1]);
            }
        Add(DataTag::Phonemes, 0, WritePhonemes(m_phonemes));
        Add(DataTag::Labels, 0, WriteLabels(labels));
    }

    void ReadTags(const std::string& text)
    {
        std::map<std::uint8_t, std::string> labels;
        for (const SourceSection& section : ReadSource(text))
            for (const SourceLine& line : section.lines)
            {
                const std::vector<std::string> words = SplitWords(line.right);
                if (words.empty() || words.size() > 2)
                    throw SourceError(line.number, "expected \"name = number\" or \"name = number label\"");
                // Decimal, unlike the numbers of phonemes.
                const auto pos = static_cast<std::uint8_t>(ToNumber(words[0], 10, line.number));
                // The name serves the sources that follow; what goes into the chunk is the label,
                // "content" in "verb = 30 content".
                m_names.tags[line.left] = pos;
                labels.try_emplace(pos, words.size() > 1 ? words[1] : line.left);
            }
        Add(DataTag::PoSTags, 0, WritePoSTags(labels));
    }

    // Needs ReadPhonemes to have run. Keeps the order and repetitions of the line, and an unknown
    // name is an error at that line.
    std::vector<std::uint16_t> PhonemesOf(const SourceLine& line) const
    {
        std::vector<std::uint16_t> ids;
        for (const std::string& name : SplitWords(line.right))
        {
            const auto phoneme = m_phonemes.find(name);
            if (phoneme == m_phonemes.end())
                throw SourceError(line.number, "there is no phoneme " + name);
            ids.push_back(phoneme->second);
        }
        return ids;
    }

    // The left side may list several letters with one reading: "a A = aa1" is for both. Vowels
    // must stand on a single line, since each line makes a whole test under the same tag and Add
    // keeps the first.
    void ReadLetters(const std::string& text)
    {
        std::map<std::string, std::vector<std::uint16_t>> readings;
        for (const SourceSection& section : ReadSource(text))
            for (const SourceLine& line : section.lines)
                if (section.title == "letters")
                    for (const std::string& letter : SplitWords(line.left))
                        readings[letter] = PhonemesOf(line);
                else if (section.title == "vowels")
                    Add(DataTag::G2PPronounceability, 0, WriteVowelTest(SplitWords(line.left)));
                else
                    throw SourceError(section.number, "expected [letters] or [vowels]");
        Add(DataTag::G2PReadings, 0, WriteG2PReadings(readings));
    }

    // A word is readable when it has a vowel; others, as "BBC", are spelled.
    static Bytes WriteVowelTest(const std::vector<std::string>& vowels)
    {
        // The values are the indexes of the states. Readable and Spelled are the verdicts and have
        // no arcs.
        enum State : std::uint16_t { Readable, Spelled, FromBegin, FromEnd, LastByte };
        std::vector<AutomatonState> states(LastByte + 1);
        const auto goAfterByte = [&](State state, std::uint16_t otherwise) {
            for (std::uint16_t byte = 0; byte < 256; ++byte)
            {
                // Any byte beyond ASCII counts as a vowel. The bit 0x20 turns a capital into its
                // small letter, 0x41 into 0x61, so vowels listed in lower case match both. The
                // mask is there because char may be signed.
                const bool isVowel = byte >= 0x80 || std::ranges::any_of(vowels, [&](const std::string& vowel) {
                    return byte == (vowel[0] & 0xFF) || (byte | 0x20) == (vowel[0] & 0xFF);
                });
                states[state].by_byte.push_back({byte, byte, isVowel ? std::uint16_t{Readable} : otherwise});
            }
        };
        // With one byte left the state changes before that byte is read, so LastByte can turn a
        // missing vowel into Spelled. In "BBC" both B stay in FromBegin, then C is judged in
        // LastByte.
        states[FromBegin].by_bytes_left = {{1, 1, LastByte}};
        goAfterByte(FromBegin, FromBegin);
        goAfterByte(LastByte, Spelled);
        // From this state any byte at all leads to Readable; the search for a vowel is made from
        // FromBegin alone.
        states[FromEnd].by_byte = {{0, 255, Readable}};
        return WriteAutomaton(states);
    }

    void ReadWords(const std::string& text)
    {
        for (const SourceSection& section : ReadSource(text))
        {
            std::vector<Pronunciation> words;
            for (const SourceLine& line : section.lines)
            {
                // "lead" or "lead verb"
                const std::vector<std::string> left = SplitWords(line.left);
                // A tag must be known from tags.txt; without one the word gets 1, which stands for
                // any.
                if (left.empty() || left.size() > 2 || (left.size() == 2 && !m_names.tags.contains(left[1])))
                    throw SourceError(line.number, "expected a word, or a word and a tag");
                words.push_back({left[0], PhonemesOf(line), left.size() == 2 ? m_names.tags.at(left[1]) : std::uint8_t{1}});
            }
            // The end of the title decides this, for words and for pieces alike, as in "[words 2
            // any case]".
            const bool isCaseSensitive = !section.title.ends_with("any case");
            if (section.title.starts_with("pieces"))
                Add(DataTag::G2PLastLexicon, 0, WriteG2PLexicon(std::move(words), isCaseSensitive));
            else
                Add(DataTag::G2PLexicon, NumberOf(section, "words"), WriteG2PLexicon(std::move(words), isCaseSensitive));
        }
    }

    // Words may name it like a phoneme, but ReadPhonemes gives it no label.
    static constexpr std::uint16_t kSyllableEndId = 0x1000;

    std::span<const std::filesystem::path> m_folders;
    // Filled step by step by Compile: lexer mode, tags, number rules, lexicon. Complete when the
    // patterns are compiled.
    PatternNames m_names;
    std::map<std::string, std::uint16_t> m_phonemes;
    Chunks m_chunks;
};

}

// Mistakes in a source file come out as std::runtime_error with path and line.
Chunks CompileLanguage(std::span<const std::filesystem::path> folders, std::uint32_t lexerMode)
{
    return CLanguageSource(folders, lexerMode).Compile();
}

}
