#include "langkit/language_source.h"

#include "datakit/files.h"
#include "datakit/lexicon.h"
#include "datakit/patterns.h"
#include "frontend/data/letter_to_sound.h"
#include "frontend/language_dependent.h"
#include "frontend/text/devanagari.h"
#include "frontend/words/syllabic_script.h"
#include "lang/asian/foreign_names.h"
#include "lang/asian/vietnamese_letters.h"
#include "langkit/class_trees.h"
#include "langkit/dictionary.h"
#include "langkit/japanese.h"
#include "langkit/junctions.h"
#include "langkit/language_folders.h"
#include "langkit/letter_learner.h"
#include "langkit/letter_rules.h"
#include "langkit/lexicon.h"
#include "langkit/number_forms.h"
#include "langkit/numbers.h"
#include "langkit/patterns.h"
#include "langkit/readable.h"
#include "langkit/source.h"
#include "langkit/source_files.h"
#include "langkit/spelling.h"
#include "langkit/stress_learner.h"
#include "langkit/syllables.h"
#include "langkit/tokens.h"
#include "langkit/trees.h"
#include "langkit/word_parts.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <ranges>
#include <set>
#include <stdexcept>

namespace qlv::langkit {

using namespace datakit;

namespace {

using frontend::DataTag;

using Sections = CSourceFiles::Sections;

class CLanguageSource
{
public:
    CLanguageSource(std::span<const std::filesystem::path> folders, std::uint32_t lexerMode) : m_files(folders) { m_names.lexer_mode = lexerMode; }

    Chunks Compile()
    {
        // Phonemes and tags come first: the other files name them.
        m_files.ReadOwn("phonemes.txt", [&](const Sections& sections) { ReadPhonemes(sections); });
        m_files.Read("tags.txt", [&](const std::string& text) { ReadTags(text); });
        m_files.ReadJoined("junctions.txt", [&](const Sections& sections) {
            Junctions junctions = CompileJunctions(sections, m_names.tags);
            Add(DataTag::G2PRules, std::move(junctions.rules));
            if (!junctions.words.empty())
                Add(DataTag::G2PJunctionWords, std::move(junctions.words));
        });
        m_files.Read("syllables.txt", [&](const std::string& text) { Add(kSecondLetterTrees, WriteLetterTrees(CompileSyllables(ReadSource(text), PhonemeNames()))); });
        m_files.ReadJoined("script.txt", [&](const Sections& sections) { ReadScript(sections); });
        m_files.ReadJoined("rules.txt", [&](const Sections& sections) { ReadRules(sections); });
        m_files.ReadJoined("stressed.txt", [&](const Sections& sections) { LearnStressOf(sections); });
        std::vector<std::filesystem::path> letters = m_files.FilesNamed("letters.txt");
        // What Latin letters make a word is much the same everywhere.
        if (const std::filesystem::path latin = m_files.Data() / "latin/letters.txt";
            !letters.empty() && !JudgesWords(letters) && std::filesystem::exists(latin))
            letters.push_back(latin);
        m_files.Join(letters, [&](const Sections& sections) { ReadLetters(sections); });
        m_files.ReadJoined("parts.txt", [&](const Sections& sections) { ReadParts(sections); });
        m_files.ReadJoined("endings.txt", [&](const Sections& sections) { ReadEndings(sections); });
        m_files.ReadJoined("tables.txt", [&](const Sections& sections) {
            for (const SourceSection& section : sections)
                if (section.title == asian::kForeignLetters)
                    for (const SourceLine& line : section.lines)
                        m_foreign_spellings.emplace(line.left, line.right);
        });
        m_files.ReadJoined("words.txt", [&](const Sections& sections) { ReadWords(sections); });
        if (m_rules && !m_learnt_reader.IsValid())
            AddLetterTrees(kLetterTrees, m_rules->Compile(), m_learnt_reader);
        m_files.Read("phrasing.txt", [&](const std::string& text) { Add(DataTag::Additional, WithoutComments(text)); });
        ReadJapanese();  // before trees.txt, which gets lines of it
        m_files.ReadOwn("trees.txt", [&](const Sections& sections) { ReadTrees(sections); });
        m_files.ReadOwn("questions.txt", [&](const Sections& sections) { ReadTrees(sections); });
        m_files.ReadOwn("breaths.txt", [&](const Sections& sections) { ReadTrees(sections); });
        m_files.ReadJoined("dictionary.txt", [&](const Sections& sections) {
            Add(DataTag::DecisionTree, CompileDictionary(sections, m_names.tags, [&](const std::string& word, const SourceLine& line) -> std::string {
                if (!m_script.IsLoaded())
                    return Checked(Unquote(line.right), line.number);
                return line.has_right ? NamesOf(line.right, line.number) : m_script.Read(word);
            }));
        });
        m_files.Read("spelling.txt", [&](const std::string& text) { Add(DataTag::PreTokenizer, PackAutomaton(CompileSpelling(text))); });
        m_files.Read("tokens.txt", [&](const std::string& text) {
            const Bytes table = PackAutomaton(CompileTokens(text));
            m_names.lexer.Load(table);
            Add(DataTag::Lexer, table);
        });
        m_files.ReadJoined("numbers.txt", [&](const Sections& sections) {
            NumberReader numbers = CompileNumbers(sections);
            Add(DataTag::Normalizer, PackAutomaton(numbers.states));
            m_names.number_rules = std::move(numbers.rules);
        });
        m_files.ReadJoined("tables.txt", [&](Sections sections) {
            FillBorrowedTables(sections, m_files.Data());
            m_names.lexicon = CompileLexicon(sections);
            std::vector<LexiconTable> tables = m_names.lexicon.tables;
            for (LexiconTable& table : tables)
            {
                decltype(table.words) words;
                for (const auto& [word, text] : table.words)
                    words.emplace(frontend::WriteInIT3(word), frontend::WriteInIT3(text));
                table.words.swap(words);
            }
            Add(DataTag::Lexicon, WriteLexicon(tables));
        });
        for (int i = 0; const std::filesystem::path& path : m_files.FilesNamed("patterns.txt"))
            if (const int source = i++; IsSharedFolder(path.parent_path()))
                m_names.shared_sources.insert(source);
        m_files.ReadJoined("patterns.txt", [&](const Sections& sections) {
            const frontend::PatternTables patterns = CompilePatterns(sections, m_names);
            Add(DataTag::Patterns, WritePatterns(patterns));
            Add(DataTag::PatternIndex, frontend::CPatternIndex::Make(patterns));
        });
        m_files.ReadJoined("forms.txt", [&](const Sections& sections) { Add(DataTag::NumberForms, WriteLexicon(CompileNumberForms(sections, m_names))); });
        AddReadyChunks();
        return std::move(m_chunks);
    }

    std::map<std::uint16_t, std::string> Labels()
    {
        m_files.ReadOwn("phonemes.txt", [&](const Sections& sections) { ReadPhonemes(sections); });
        return std::move(m_labels);
    }

private:
    void ReadJapanese()
    {
        std::vector<SourceSection> kana, connections, dictionary;
        m_files.Read("kana.txt", [&](const std::string& text) { kana = ReadSource(text); });
        if (kana.empty())
            return;
        m_files.Read("connections.txt", [&](const std::string& text) { connections = ReadSource(text); });
        const std::vector<std::filesystem::path> paths = m_files.FilesNamed("vocabulary.txt");
        std::set<std::string> names;
        for (const auto& phoneme : m_phonemes)
            names.insert(phoneme.first);
        CSourceFiles::Explain(paths, [&] {
            for (int source = 0; const std::filesystem::path& path : paths)
                std::ranges::move(ReadSource(datakit::LoadFile(path), source++), std::back_inserter(dictionary));
            JapaneseData data = CompileJapanese(kana, dictionary, connections, names, m_names.tags);
            Add(DataTag::DecisionTree, std::move(data.readings));
            Add(DataTag::Additional, std::move(data.words));
            m_neighbours = std::move(data.neighbours);
        });
    }

    // Files named after a tag, as "ab000405.chunk", go in as they are.
    void AddReadyChunks()
    {
        Chunks ready;
        for (const std::filesystem::path& folder : m_files.Folders())
            for (const auto& entry : std::filesystem::directory_iterator(folder))
            {
                if (entry.path().extension() != ".chunk")
                    continue;
                const std::string name = entry.path().stem().string();
                if (name.size() != 8 || name.find_first_not_of("0123456789abcdef") != std::string::npos)
                    throw std::runtime_error(entry.path().string() + ": expected a name such as ab000405.chunk");
                ready.try_emplace(static_cast<std::uint32_t>(std::stoul(name, nullptr, 16)), ToBytes(datakit::LoadFile(entry.path())));
            }
        ready.merge(m_chunks);
        m_chunks = std::move(ready);
    }

    void Add(DataTag tag, Bytes data) { m_chunks.try_emplace(static_cast<std::uint32_t>(tag), std::move(data)); }

    // For "[tree 2]" the chunk 2 behind the first; 0 if the title has no number.
    void AddNumbered(DataTag first, const std::string& name, std::uint32_t most, const SourceSection& section, Bytes data)
    {
        const std::vector<std::string> title = SplitWords(section.title);
        if (title.empty() || title[0] != name)
            throw SourceError(section.number, "expected [" + name + "] or [" + name + " number]");
        const std::uint32_t number = title.size() > 1 && title[1] != "any" ? ToNumber<std::uint32_t>(title[1], section.number) : 0;
        if (number >= most)
            throw SourceError(section.number, "the numbers of [" + name + "] end at " + std::to_string(most - 1));
        Add(static_cast<DataTag>(static_cast<std::uint32_t>(first) + number), std::move(data));
    }

    void ReadTrees(const Sections& sections)
    {
        std::map<std::string, const SourceSection*> own;  // of a language's class
        for (const SourceSection& section : sections)
            if (section.title == "breaks" || section.title == "accents")
                own[section.title] = &section;
            else
            {
                SourceSection whole = section;
                if (section.title == kNeighbourTree)
                    std::ranges::copy(m_neighbours, std::back_inserter(whole.lines));
                AddNumbered(DataTag::DecisionTree, "tree", 10, section, CompileTree(whole, m_names.tags));
            }
        if (own.size() == 1)
            throw SourceError(own.begin()->second->number, "[breaks] and [accents] belong together");
        if (!own.empty())
            Add(DataTag::Additional, CompileClassTrees(*own["breaks"], *own["accents"]));
    }

    static bool IsAnyCase(const SourceSection& section) { return section.title.ends_with(" any case"); }

    // "A1-6" are six phonemes with numbers in a row, whose labels differ in the last sign, too.
    static std::vector<std::string> NamesIn(const std::string& left)
    {
        const std::size_t size = left.size();
        if (size < 4 || left[size - 2] != '-' || left[size - 3] < '0' || left[size - 1] > '9' || left[size - 3] >= left[size - 1])
            return {left};
        std::vector<std::string> names;
        for (char last = left[size - 3]; last <= left[size - 1]; ++last)
            names.push_back(left.substr(0, size - 3) + last);
        return names;
    }

    void ReadPhonemes(const Sections& sections)
    {
        for (const SourceSection& section : sections)
            for (const SourceLine& line : section.lines)
            {
                const std::vector<std::string> words = SplitWords(line.right);
                if (words.empty() || words.size() > 2)
                    throw SourceError(line.number, "expected \"name = number\" or \"name = number label\"");
                if (section.title != "phonemes" && section.title != "pauses" && section.title != "sounds")
                    throw SourceError(section.number, "expected [phonemes], [sounds] or [pauses]");
                auto id = ToNumber<std::uint16_t>(words[0], line.number, 16);
                std::string label = words.size() > 1 ? words[1] : "";
                for (const std::string& name : NamesIn(line.left))
                {
                    if (section.title == "phonemes" && !m_phonemes.emplace(name, id).second)
                        throw SourceError(line.number, "\"" + name + "\" is already there");
                    if (id != kSyllableEndId)
                        m_labels.try_emplace(id, label.empty() ? name : label);
                    ++id;
                    if (!label.empty())
                        ++label.back();
                }
            }
        Add(DataTag::Phonemes, WritePhonemes(m_phonemes));
        Add(DataTag::Labels, WriteLabels(m_labels));
    }

    void ReadTags(const std::string& text)
    {
        std::map<std::uint8_t, std::string> labels;
        for (const SourceSection& section : ReadSource(text))
        {
            if (section.title != "tags")
            {
                AddNumbered(DataTag::PoSLexicon, "words", 2, section, TaggedWords(section));
                continue;
            }
            for (const SourceLine& line : section.lines)
            {
                const std::vector<std::string> words = SplitWords(line.right);
                if (words.empty() || words.size() > 2)
                    throw SourceError(line.number, "expected \"name = number\" or \"name = number label\"");
                const auto pos = ToNumber<std::uint8_t>(words[0], line.number);
                if (!m_names.tags.emplace(line.left, pos).second)
                    throw SourceError(line.number, "\"" + line.left + "\" is already there");
                labels.try_emplace(pos, words.size() > 1 ? words[1] : line.left);
            }
        }
        Add(DataTag::PoSTags, WritePoSTags(labels));
    }

    std::uint8_t TagNamed(const std::string& name, int line) const
    {
        const auto tag = m_names.tags.find(name);
        if (tag == m_names.tags.end())
            throw SourceError(line, "there is no tag \"" + name + "\"");
        return tag->second;
    }

    Bytes TaggedWords(const SourceSection& section) const
    {
        std::map<std::string, std::uint8_t> words;
        std::uint8_t others = kAnyPos;
        for (const SourceLine& line : section.lines)
            for (const std::string& word : SplitWords(line.left))
            {
                const std::uint8_t tag = TagNamed(line.right, line.number);
                if (word == "*")
                    others = tag;
                else if (!words.emplace(word, tag).second)
                    throw SourceError(line.number, "\"" + word + "\" is already there");
            }
        return WritePoSLexicon(words, others, !IsAnyCase(section));
    }

    // "taksi" sounds as the rules read it; what has no quotation marks are names.
    std::string NamesOf(const std::string& text, int line) const
    {
        const std::string spelled = Unquote(text);
        const std::string names = spelled == text ? text : m_script.IsLoaded() ? m_script.Read(spelled) : ReadByRules(spelled);
        if (names.empty() && !spelled.empty())
            throw SourceError(line, "the rules can't read " + text);
        return Checked(names, line);
    }

    const std::string& Checked(const std::string& names, int line) const
    {
        for (const std::string& name : SplitWords(names))
            if (!m_phonemes.contains(name))
                throw SourceError(line, "there is no phoneme " + name);
        return names;
    }

    std::vector<std::uint16_t> PhonemesOf(const SourceLine& line) const { return IdsOf(SplitWords(NamesOf(line.right, line.number))); }

    std::vector<std::uint16_t> IdsOf(const std::vector<std::string>& names) const
    {
        std::vector<std::uint16_t> ids;
        for (const std::string& name : names)
            ids.push_back(m_phonemes.at(name));
        return ids;
    }

    // Without what tells how its lines are taken.
    static std::string NameOf(const SourceSection& section)
    {
        return section.title.substr(0, std::min(section.title.find(" any case"), section.title.find(kBesideRules)));
    }

    // Adds the lines without their comments, as the engine reads some files itself, and their numbers.
    static void AddLines(const Sections& sections, std::string& text, std::vector<int>& numbers)
    {
        for (const SourceSection& section : sections)
        {
            text += '[' + section.title + "]\n";
            numbers.push_back(section.number);
            for (const SourceLine& line : section.lines)
            {
                text += line.left + (line.right.empty() ? "" : " = " + line.right) + '\n';
                numbers.push_back(line.number);
            }
        }
    }

    void ReadScript(Sections sections)
    {
        std::string text;
        std::vector<int> numbers;
        AddLines(sections, text, numbers);
        if (const std::uint32_t bad = m_script.Load(text))
            throw SourceError(numbers.at(bad - 1), "this line makes no sense here");

        // Parts are written as they sound. The engine gets their phonemes, and needn't read them at each start.
        const auto isParts = [](const SourceSection& section) { return section.title == "parts"; };
        Sections others = sections;
        std::erase_if(others, isParts);
        std::string rules;
        AddLines(others, rules, numbers);
        frontend::CSyllabicScript script;
        script.Load(rules);
        for (SourceSection& section : sections | std::views::filter(isParts))
            for (SourceLine& line : section.lines)
                if (const std::string price = line.right.substr(std::min(line.right.find(' '), line.right.size())); price.find_first_not_of(" .0123456789") == price.npos)
                    line.right = script.Read(line.right.substr(0, line.right.size() - price.size())) + price;
        text.clear();
        AddLines(sections, text, numbers);
        Add(DataTag::Additional, ToBytes(text));
    }

    std::set<std::string> PhonemeNames() const
    {
        std::set<std::string> names;
        for (const auto& [name, id] : m_phonemes)
            if (id != kSyllableEndId)
                names.insert(name);
        return names;
    }

    // The engine's trees know some Vietnamese letters by shorter codes.
    std::string LettersForTrees(const std::string& text) const
    {
        return m_names.lexer_mode == frontend::LEXER_vietnamese ? asian::ShortLetters(text) : text;
    }
    std::string ReadByRules(const std::string& word) const { return m_rules ? m_rules->Read(LettersForTrees(word)) : ""; }

    // Whether the engine will read a word so if no lexicon has it.
    bool IsReadSo(const std::string& word, const std::string& names) const
    {
        const std::vector<std::string> row = SplitWords(names), parts = ReadByParts(word);
        if (m_known_words.contains(util::SmallLetters(word)))
            return parts == row || ReadByLetters(word) == row;
        // At the beginning of a sentence, names are read like other words.
        return parts.empty() ? ReadUnknown(word) == row && ReadByLetters(word) == row : parts == row;
    }

    // The same for words that aren't made of known ones.
    std::vector<std::string> ReadUnknown(const std::string& word) const
    {
        if (!m_foreign_letters.IsForeignName(word))
            return ReadByLetters(word);
        if (m_foreign_spellings.empty())
            return SplitWords(m_foreign_reader.Process(util::SmallLetters(word), 0));
        return ReadByLetters(asian::RespellName(word, [&](const std::string& letters) {
            const auto found = m_foreign_spellings.find(letters);
            return found == m_foreign_spellings.end() ? std::nullopt : std::optional<std::string_view>(found->second);
        }));
    }

    std::vector<std::string> ReadByLetters(const std::string& word) const
    {
        return SplitWords(m_learnt_reader.IsValid() ? m_learnt_reader.Process(m_stress.Mark(word), 0) : ReadByRules(word));
    }

    std::vector<std::string> ReadByParts(const std::string& word) const
    {
        return m_parts.Read(word, CPossibleParts(m_known_words));
    }

    void ReadParts(const Sections& sections)
    {
        m_parts_text = "[vowels]\n";
        for (const auto& [name, id] : m_phonemes)
            if ((id & frontend::kDefaultPhonemeInfo.vowel) != 0 && !util::IsAsciiDigit(name.back()))
                m_parts_text += name + ' ';
        m_parts_text += '\n';
        std::vector<int> numbers(2);
        AddLines(sections, m_parts_text, numbers);
        m_parts_text += "[words]\n";
        if (const std::uint32_t bad = m_parts.Load(ToBytes(m_parts_text)))
            throw SourceError(numbers.at(bad - 1), "this line makes no sense here");
    }

    void ReadEndings(const Sections& sections)
    {
        std::string text;
        std::vector<int> numbers;
        AddLines(sections, text, numbers);
        frontend::CInflection inflection;
        if (const std::uint32_t bad = inflection.Load(text))
            throw SourceError(numbers.at(bad - 1), "this line makes no sense here");
        Add(DataTag::G2PInflection, ToBytes(inflection.WithSortedStems(text)));
    }

    // Words that others can be made of: the language's own and those that teach how letters sound.
    void FindKnownWords(const Sections& sections)
    {
        for (const SourceSection& section : sections)
            if (const auto examples = m_example_lexicons.find(NameOf(section));
                NameOf(section) == "words" || (examples != m_example_lexicons.end() && examples->second == kLetterTrees))
                for (const SourceLine& line : section.lines)
                    if (line.left.find(' ') == std::string::npos)
                        m_known_words.try_emplace(util::SmallLetters(line.left.substr(0, line.left.find('+'))), SplitWords(NamesOf(line.right, line.number)));
        m_known_words.merge(CommonParts(m_known_words, m_parts));
    }

    // Tells the engine which words are known beside those of the lexicons.
    void AddKnownWords(const std::set<std::string>& listed)
    {
        constexpr auto kFirstParts = static_cast<DataTag>(static_cast<std::uint32_t>(DataTag::G2PLexicon) + 9);

        std::vector<Pronunciation> words, firstParts;
        for (const auto& [word, names] : m_known_words)
        {
            if (word.ends_with('-') && m_parts.InFirstPart(ReadByLetters(word.substr(0, word.size() - 1))) != m_parts.InFirstPart(names))
                firstParts.push_back({word, IdsOf(names)});
            else if (word.starts_with('-') || word.ends_with('-'))
                words.push_back({word});
            else if (!listed.contains(word))
                words.push_back({ReadByLetters(word) == names ? word : word + '+'});
        }
        CByteWriter parts;
        parts.Text(m_parts_text);
        parts.Append(PackG2PLexicon(std::move(words)));
        Add(DataTag::G2PKnownParts, parts.Take());
        if (!firstParts.empty())
            Add(kFirstParts, PackG2PLexicon(std::move(firstParts)));
    }

    void ReadRules(Sections sections)
    {
        for (SourceSection& section : sections)
            for (SourceLine& line : section.lines)
            {
                line.left = LettersForTrees(line.left);
                line.right = LettersForTrees(line.right);
            }
        m_rules.emplace(sections, PhonemeNames());
    }

    bool JudgesWords(const std::vector<std::filesystem::path>& letters) const
    {
        return std::ranges::any_of(letters, [&](const auto& path) { return m_files.TextOf(path).find("[beginnings") != std::string::npos; });
    }

    void ReadLetters(const Sections& sections)
    {
        constexpr std::string_view kInCapitals = " in capitals";

        std::map<std::string, std::vector<std::uint16_t>> readings;
        ReadableWords readable = {.only_capitals_need_vowels = true};
        const std::map<std::string, std::vector<std::string>*> lists = {
            {"vowels", &readable.vowels}, {"beginnings", &readable.beginnings}, {"ends", &readable.ends}, {"read", &readable.read_capitals}};
        for (const SourceSection& section : sections)
            for (const SourceLine& line : section.lines)
            {
                const std::vector<std::string> letters = SplitWords(line.left);
                const std::string title = section.title.substr(0, section.title.find(kInCapitals));
                readable.only_capitals |= title != section.title;
                readable.only_capitals_need_vowels &= section.title != "vowels";
                if (title == "letters")
                    for (const std::string& letter : letters)
                        readings[letter] = PhonemesOf(line);
                else if (title == "unknown words" || title == "unknown words 2")
                {
                    if (line.has_right && (line.right != "by stress" || title.ends_with('2')))
                        throw SourceError(line.number, "expected a lexicon, or one and \"= by stress\"");
                    m_finds_stress |= line.has_right;
                    const DataTag tag = title.ends_with('2') ? kSecondLetterTrees : kLetterTrees;
                    if (m_chunks.contains(static_cast<std::uint32_t>(tag)))
                        throw SourceError(section.number, "syllables.txt takes their place already");
                    m_example_lexicons[line.left] = tag;
                    readable.spells_letters |= tag == kLetterTrees;
                }
                else if (title == "foreign letters")
                    AddForeignLetters(line);
                else if (title == "spelled")
                {
                    if (readable.spelled_capitals == 0)  // a language's own line comes first
                        readable.spelled_capitals = ToNumber<std::uint16_t>(letters.front(), line.number);
                }
                else if (const auto list = lists.find(title); list != lists.end())
                    list->second->insert(list->second->end(), letters.begin(), letters.end());
                else
                    throw SourceError(section.number, "expected [letters], [vowels], [beginnings], [ends], [spelled in capitals], [read in capitals], [unknown words], [unknown words 2] or [foreign letters]");
            }
        if (!m_foreign_weights.empty())
        {
            CByteWriter weights;
            for (const auto& [letters, weight] : m_foreign_weights)
            {
                for (const std::uint16_t letter : letters)
                    weights.U16(letter);
                weights.U16(static_cast<std::uint16_t>(weight));
            }
            m_foreign_letters.Load(weights.Get());
            Add(DataTag::G2PForeignLetters, weights.Take());
        }
        Add(DataTag::G2PReadings, WriteG2PReadings(readings));
        if (!readable.vowels.empty())
            Add(DataTag::G2PPronounceability, PackAutomaton(CompileReadableWords(readable)));
    }

    // "sch = 12", or ". = -10" for all words.
    void AddForeignLetters(const SourceLine& line)
    {
        std::array<std::uint16_t, 3> letters{};
        const std::vector<util::Character> characters = util::CharactersOf(line.left == "." ? "" : line.left);
        if (characters.size() > letters.size())
            throw SourceError(line.number, "expected two or three letters");
        std::ranges::transform(characters, letters.begin(), [](const util::Character& letter) { return static_cast<std::uint16_t>(letter.m_code); });
        m_foreign_weights[letters] = ToNumber<std::int16_t>(line.right, line.number);
    }

    // A line "problem+" stands for the word by itself and with each of the [endings]. Lines for whole
    // words count more, in whatever lexicon they stand, and what is read so anyway needs none.
    void AddInflectedWords(const SourceSection& section, const Sections& sections, std::set<std::string> known, std::vector<Pronunciation>& words) const
    {
        std::vector<SourceLine> endings(1);
        for (const SourceSection& other : sections)
            if (other.title == "endings")
                for (const SourceLine& line : other.lines)
                    for (const std::string& ending : SplitWords(line.left))
                        endings.push_back({line.number, ending, line.right, line.has_right});
        for (const SourceLine& line : section.lines)
        {
            if (!line.left.ends_with('+'))
                continue;
            const std::string stem = line.left.substr(0, line.left.size() - 1), spelled = Unquote(line.right);
            for (const SourceLine& ending : endings)
            {
                SourceLine whole = {line.number, stem + ending.left, '"' + spelled + ending.left + '"', true};
                if (spelled == line.right)
                {
                    if (!ending.has_right && !ending.left.empty())
                        throw SourceError(ending.number, "expected \"ending = phonemes\", as \"" + line.left + "\" has phonemes");
                    whole.right = line.right + ' ' + ending.right;
                }
                if (known.insert(whole.left).second && !IsReadSo(whole.left, NamesOf(whole.right, line.number)))
                    words.push_back({whole.left, PhonemesOf(whole), kAnyPos});
            }
        }
    }

    // Words with a mark before the stressed letter teach where others have it that are written without accents.
    void LearnStressOf(const Sections& sections)
    {
        const std::string_view mark = frontend::CWordStress::kMarks[0];
        std::vector<StressedWord> words;
        for (const SourceSection& section : sections)
            for (const SourceLine& line : section.lines)
                for (std::string word : SplitWords(line.left))
                {
                    const std::size_t place = word.find(mark);
                    if (place == word.npos)
                        throw SourceError(line.number, "expected " + std::string(mark) + " before a letter of \"" + word + '"');
                    word.erase(place, mark.size());
                    words.push_back({frontend::CWordStress::LettersOf(word), util::CharactersOf(std::string_view(word).substr(0, place)).size(), 0});
                }
        Add(DataTag::G2PStress, LearnStress(words));
    }

    // How letters sound in the lexicons that letters.txt names.
    void LearnFromWords(const Sections& sections)
    {
        std::map<DataTag, std::vector<SpokenWord>> examples;
        for (const SourceSection& section : sections)
        {
            const auto lexicon = m_example_lexicons.find(NameOf(section));
            if (lexicon == m_example_lexicons.end())
                continue;
            // What is spelled otherwise teaches only the language's own letters.
            const bool knowsSpelled = lexicon->second == kLetterTrees && m_rules;
            for (const SourceLine& line : section.lines)
                if (!line.left.ends_with('+') && (knowsSpelled || Unquote(line.right) == line.right))
                    AddExample(examples[lexicon->second], line.left.substr(0, line.left.find(' ')), NamesOf(line.right, line.number));
        }
        for (const auto& [tag, words] : examples)
        {
            constexpr double kCautionWithNames = 10;
            const bool hasNames = tag == kSecondLetterTrees && !m_foreign_weights.empty();
            Bytes stress;
            const bool findsStress = m_finds_stress && tag == kLetterTrees;
            const LetterTrees trees = LearnLetters(words, hasNames ? kCautionWithNames : 0, findsStress ? &stress : nullptr);
            AddLetterTrees(tag, trees, tag == kLetterTrees ? m_learnt_reader : m_foreign_reader);
            if (findsStress)
            {
                m_stress.Load(stress);
                Add(DataTag::G2PStress, std::move(stress));
            }
        }
    }

    // Trees with fewer nodes take half the room, under a tag of their own.
    void AddLetterTrees(DataTag tag, const LetterTrees& trees, frontend::CCART& reader)
    {
        constexpr DataTag kSmallTrees{0xAB000401}, kSecondSmallTrees{0xAB000403};
        constexpr std::size_t kMostOfSmall = 0x10000;

        const bool isWide = trees.nodes.size() > kMostOfSmall;
        if (!isWide)
            tag = tag == kLetterTrees ? kSmallTrees : kSecondSmallTrees;
        Bytes data = WriteLetterTrees(trees, isWide);
        reader.Load(static_cast<std::uint32_t>(tag), data);
        Add(tag, std::move(data));
    }

    void ReadWords(const Sections& sections)
    {
        LearnFromWords(sections);
        if (m_parts.IsLoaded())
            FindKnownWords(sections);
        std::set<std::string> wholeWords, listed;
        std::map<std::string, const SourceLine*> lastRows;
        for (const SourceSection& section : sections)
            for (const SourceLine& line : section.lines)
            {
                wholeWords.insert(line.left);
                lastRows[util::SmallLetters(line.left)] = &line;
            }
        for (const SourceSection& section : sections)
        {
            if (section.title == "endings" || section.title == "examples")
                continue;
            // Long lists need to tell only what isn't read so anyway.
            const bool isBesideRules = section.title.ends_with(kBesideRules);
            const SourceSection heading = {section.number, section.title.substr(0, section.title.size() - (isBesideRules ? kBesideRules.size() : 0)), {}};

            // Names must be there if only their forms are read otherwise: endings stand as "-s", those of small words as "~i".
            std::vector<SourceLine> endings = {{}};
            std::ranges::copy_if(section.lines, std::back_inserter(endings), [](const SourceLine& line) { return line.left.starts_with('-'); });
            // Nor may a word be left out that a later lexicon has with other sounds.
            const auto isReadSo = [&](const std::string& word, const std::string& names) {
                const SourceLine& last = *lastRows.at(util::SmallLetters(word));
                return NamesOf(last.right, last.number) == names && !word.starts_with('-') && !word.starts_with('~') && std::ranges::all_of(endings, [&](const SourceLine& ending) {
                    return IsReadSo(word + ending.left.substr(!ending.left.empty()), names + ' ' + ending.right);
                });
            };

            std::vector<Pronunciation> words;
            std::set<std::pair<std::string, std::uint8_t>> known;
            for (const SourceLine& line : section.lines)
            {
                if (line.left.ends_with('+'))
                    continue;
                // "lead" or "lead verb"
                const std::vector<std::string> left = SplitWords(line.left);
                if (left.empty() || left.size() > 2)
                    throw SourceError(line.number, "expected a word, or a word and a tag");
                const std::uint8_t pos = left.size() == 2 ? TagNamed(left[1], line.number) : kAnyPos;
                if (!known.emplace(left[0], pos).second)
                    throw SourceError(line.number, "\"" + line.left + "\" is already there");
                // The language's own "Eugen" must be there if its letters look foreign.
                std::string name = left[0];
                name[0] = util::AsciiCapital(name[0]);
                const bool looksForeign = IsAnyCase(heading) && m_foreign_letters.IsForeignName(name);
                if (!isBesideRules || left.size() == 2 || left[0].size() == 1 || !isReadSo(looksForeign ? name : left[0], NamesOf(line.right, line.number)))
                    words.push_back({left[0], PhonemesOf(line), pos});
            }
            AddInflectedWords(section, sections, wholeWords, words);
            for (const Pronunciation& word : words)
                listed.insert(util::SmallLetters(word.word));
            Bytes lexicon = PackG2PLexicon(std::move(words), !IsAnyCase(heading));
            if (heading.title.starts_with("pieces"))
                Add(DataTag::G2PLastLexicon, std::move(lexicon));
            else
                AddNumbered(DataTag::G2PLexicon, "words", 10, heading, std::move(lexicon));
        }
        if (m_parts.IsLoaded())
            AddKnownWords(listed);
    }

    void AddExample(std::vector<SpokenWord>& examples, const std::string& word, std::string_view phonemes)
    {
        SpokenWord& example = examples.emplace_back(SpokenWord{word});
        for (const std::string& name : SplitWords(phonemes))
            if (m_phonemes.at(name) != kSyllableEndId)
                example.phonemes += name + ' ';
    }

    static constexpr DataTag kLetterTrees{0xAB000405}, kSecondLetterTrees{0xAB000406};
    static constexpr std::string_view kBesideRules = " beside rules";
    static constexpr std::string_view kNeighbourTree = "tree 4";  // of words that sound by their neighbours
    static constexpr std::uint8_t kAnyPos = 1;
    static constexpr std::uint16_t kSyllableEndId = 0x1000;

    CSourceFiles m_files;
    PatternNames m_names;
    std::map<std::string, std::uint16_t> m_phonemes;
    std::map<std::uint16_t, std::string> m_labels;
    std::vector<SourceLine> m_neighbours;  // how parts of long Japanese words sound beside each other
    std::map<std::string, DataTag> m_example_lexicons;  // by their titles; unknown words shall sound like theirs
    std::optional<CLetterRules> m_rules;
    frontend::CCART m_learnt_reader, m_foreign_reader;
    bool m_finds_stress = false;
    frontend::CWordStress m_stress;
    std::map<std::array<std::uint16_t, 3>, std::int16_t> m_foreign_weights;
    frontend::CForeignLetters m_foreign_letters;
    std::map<std::string, std::string> m_foreign_spellings;
    frontend::CSyllabicScript m_script;
    frontend::CKnownParts m_parts;
    std::string m_parts_text;  // as the engine reads it, but for the words
    SpokenWords m_known_words;
    Chunks m_chunks;
};

}

Chunks CompileLanguage(std::span<const std::filesystem::path> folders, std::uint32_t lexerMode)
{
    return CLanguageSource(folders, lexerMode).Compile();
}

std::map<std::uint16_t, std::string> ReadPhonemeLabels(const std::filesystem::path& folder)
{
    return CLanguageSource(std::span(&folder, 1), 0).Labels();
}

}
