/*
 * Spells out katakana as names of phonemes and compiles the readings of Japanese words into one
 * decision tree. CKana lists its syllables together with the marks that may follow, so that
 * Pronounce() only has to look for the longest entry that fits. CReadingTree takes its sounds from
 * there: one branch of the tree turns texts with kanji into katakana, the other turns kana into
 * sounds, as whole texts or by syllables. Entries must be sorted by text, since branches are cut
 * from neighbours that begin alike.
 */
#include "langkit/kana.h"

#include "util/characters.h"
#include "util/kana.h"

#include <algorithm>
#include <set>
#include <span>
#include <stdexcept>
#include <tuple>

namespace qlv::langkit {

using namespace datakit;

namespace {

constexpr std::string_view kSyllableEnd = " / ";

// The last word of a list of names.
std::size_t BeginOfLast(const std::string& names) { return names.rfind(' ') + 1; }

// "k a" becomes "k A", "k yu" "k yU".
std::string WithLongVowel(std::string names)
{
    // Needs a small ASCII letter at the end, which is why Add() asks EndsWithVowel() before.
    names.back() = static_cast<char>(names.back() - 'a' + 'A');
    return names;
}

bool EndsWithVowel(const std::string& names) { return !names.empty() && std::string_view("aiueo").find(names.back()) != std::string_view::npos; }

std::vector<std::string> CharactersIn(std::string_view text)
{
    std::vector<std::string> characters;
    for (const util::Character& character : util::CharactersOf(text))
        characters.emplace_back(character.m_text);
    return characters;
}

// Where the features of the tree stand.
enum Feature : std::uint32_t { Key, Tag, Before, Current, Features = 11 };

// Nodes are collected in m_nodes, children before their parents, and refer to each other by index.
// Compile() moves them out, so an object serves only once.
class CReadingTree
{
public:
    Bytes Compile(const CKana& kana, std::vector<JapaneseReading> words)
    {
        // Those that stand there already, and only then what these words are read like.
        std::ranges::stable_sort(words, [](const JapaneseReading& a, const JapaneseReading& b) { return std::tie(a.text, a.cost) < std::tie(b.text, b.cost); });
        // Texts that aren't all kana, words all in kana, and the syllables of CKana. The sort has
        // made equal texts neighbours with the cheapest first, and Add() relies on both.
        std::vector<Entry> mixed, whole, syllables;
        for (const JapaneseReading& word : words)
            if (util::IsAllKana(word.text))
            {
                // A sound starts with a digit for the characters it reads: カイ is "2k a / i". There
                // is room for one digit, so the text may have nine characters at most.
                const std::vector<std::string> characters = CharactersIn(word.text);
                Add(whole, characters, word.tag, static_cast<char>('0' + characters.size()) + kana.Pronounce(word.reading));
            }
        // Kana that sound as they are written need no entry. Where more than the accent differs, as in
        // は, it does for these parts of speech alone.
        std::set<std::string> special;
        // If カイ is read カ゠イ, its leaf "2k a1 / i" isn't the plain "2k a / i", and the entry stays.
        // Without the accent they are equal, so has_usual holds and the first leaf also serves
        // parts of speech that aren't listed. Where a leaf has other phonemes, only the listed
        // ones get an answer.
        std::erase_if(whole, [&](Entry& entry) {
            const std::string text = Join(entry.characters);
            const std::string plain = static_cast<char>('0' + entry.characters.size()) + kana.Pronounce(text);
            const auto isPlain = [&](const auto& leaf) { return leaf.second == plain; };
            if (std::ranges::all_of(entry.leaves, isPlain))
                return true;
            // Kanji with this reading get an accent mark in front of it below, so that the result
            // no longer equals this text.
            special.insert(text);
            entry.has_usual = std::ranges::all_of(entry.leaves, [&](const auto& leaf) { return WithoutAccent(leaf.second) == plain; });
            return false;
        });
        // They mustn't be taken for the readings of kanji: 葉 is no particle.
        for (JapaneseReading& word : words)
            if (!util::IsAllKana(word.text))
                Add(mixed, CharactersIn(word.text), word.tag,
                    ReadingOf(CharactersIn(word.text), special.contains(word.reading) ? std::string(CKana::kAccent) + word.reading : word.reading));
        for (Entry& entry : whole)
            entry.characters.emplace_back();  // nothing may follow
        for (const auto& [text, names] : kana.Syllables())
        {
            // AddBranch() needs these in the order of their text, too. The tag 0 is only a filler:
            // a single leaf is the usual one, so the tag isn't asked for.
            const std::vector<std::string> characters = CharactersIn(text);
            Add(syllables, characters, 0, static_cast<char>('0' + characters.size()) + names);
        }

        // The key picks the task. For sounds the next question is what stands before: if nothing
        // does, whole texts are looked up, otherwise syllables.
        TreeNode root{.feature = Key}, sounds{.feature = Before};
        if (!mixed.empty())
            root.answers.push_back({std::string("GANA"), AddBranch(mixed, 0)});
        if (!whole.empty())
            sounds.answers.push_back({std::string(), AddBranch(whole, 0)});
        sounds.answers.push_back({{}, AddBranch(syllables, 0)});
        root.answers.push_back({std::string("G2P"), AddNode(std::move(sounds))});
        const std::uint32_t first = AddNode(std::move(root));

        std::vector<std::uint32_t> types(Features, kText);
        types[Tag] = kNumber;
        return WriteTree(types, std::move(m_nodes), first);
    }

private:
    static constexpr std::uint32_t kNumber = 1, kText = 4;

    // What is known of one text. There is one leaf for each tag, in the order of Add(), so for
    // words the first is that of the cheapest.
    struct Entry
    {
        std::vector<std::string> characters;
        std::vector<std::pair<std::uint8_t, std::string>> leaves;  // by part of speech
        bool has_usual = true;                                     // the first is for all others, too
    };

    static std::string WithoutAccent(std::string names)
    {
        constexpr std::size_t kCount = 1;  // the digit in front tells how many characters are read
        names.erase(std::remove(names.begin() + kCount, names.end(), '1'), names.end());
        return names;
    }

    static std::string Join(const std::vector<std::string>& characters)
    {
        std::string text;
        for (const std::string& character : characters)
            text += character;
        return text;
    }

    // How many characters are read and what they sound like. Kana at the end read themselves: so
    // all forms of a verb share a leaf.
    static std::string ReadingOf(const std::vector<std::string>& characters, const std::string& reading)
    {
        std::vector<std::string> letters = CharactersIn(reading);
        std::size_t read = characters.size();
        // At least one character and one letter remain. 貝カ read カイカ loses its last カ on both
        // sides, which leaves one character read as カイ. Kana are stored as their distance from
        // U+30A0, so the leaf is the bytes 1, 0x0B and 0x04.
        while (read > 1 && letters.size() > 1 && letters.back() == characters[read - 1])
        {
            letters.pop_back();
            --read;
        }
        std::string leaf(1, static_cast<char>(read));
        for (const std::string& letter : letters)
        {
            constexpr std::uint32_t kFirst = 0x30A0, kLast = 0x30FF;
            const std::uint32_t code = util::FirstCharacter(letter).m_code;
            if (code < kFirst || code > kLast)
                throw std::invalid_argument("\"" + reading + "\" is no reading in katakana");
            leaf += static_cast<char>(code - kFirst);
        }
        return leaf;
    }

    static void Add(std::vector<Entry>& entries, const std::vector<std::string>& characters, std::uint8_t tag, std::string leaf)
    {
        // Only the last entry is compared, so equal texts must come one after the other. A second
        // leaf for the same tag is dropped, which lets the cheapest word win.
        if (entries.empty() || entries.back().characters != characters)
            entries.push_back({characters, {}});
        auto& leaves = entries.back().leaves;
        if (std::ranges::find(leaves, tag, &std::pair<std::uint8_t, std::string>::first) == leaves.end())
            leaves.emplace_back(tag, std::move(leaf));
    }

    std::uint32_t AddNode(TreeNode node)
    {
        m_nodes.push_back(std::move(node));
        return static_cast<std::uint32_t>(m_nodes.size() - 1);
    }

    std::uint32_t AddLeaf(const std::string& leaf)
    {
        // Equal leaves share one node. A new one is entered with the index that AddNode() is about
        // to give it.
        const auto [known, isNew] = m_leaves.try_emplace(leaf, static_cast<std::uint32_t>(m_nodes.size()));
        return isNew ? AddNode({.leaf = leaf}) : known->second;
    }

    // The readings of one text.
    std::uint32_t AddReadings(const Entry& entry)
    {
        // Tags with the usual leaf need no answer of their own, as the one for all others covers
        // them. If no other tag is left, the leaf itself is returned and the tag isn't asked for.
        const std::string& usual = entry.leaves.front().second;
        TreeNode node{.feature = Tag};
        for (const auto& [tag, leaf] : entry.leaves)
            if (leaf != usual || !entry.has_usual)
                node.answers.push_back({std::uint32_t{tag}, AddLeaf(leaf)});
        if (!entry.has_usual)
            return AddNode(std::move(node));
        const std::uint32_t other = AddLeaf(usual);
        if (node.answers.empty())
            return other;
        node.answers.push_back({{}, other});
        return AddNode(std::move(node));
    }

    // All entries that begin alike, up to the character `at`. They are sorted.
    std::uint32_t AddBranch(std::span<const Entry> entries, std::size_t at)
    {
        // Whatever follows changes nothing. (A sound begins with a digit, which is greater than any place.)
        const std::string& first = entries.front().leaves.front().second;
        // The first byte tells how many characters a leaf reads. Once these are compared and all
        // entries agree, one leaf will do: 書ク read カク and 書ケ read カケ both shrink to 1 and カ, so if
        // no other entry begins with 書, nothing behind it is looked at.
        if (at > 0 && static_cast<std::size_t>(first[0]) <= at && std::ranges::all_of(entries, [&](const Entry& entry) {
                return std::ranges::all_of(entry.leaves, [&](const auto& leaf) { return leaf.second == first; });
            }))
            return AddLeaf(first);

        // Features 3 to 10 are left for characters, so `at` must stay below 8, counting the empty
        // one that ends a whole text.
        TreeNode node{.feature = Current + static_cast<std::uint32_t>(at)};
        // In sorted order the shortest text comes first, so only the first entry can end here.
        if (entries.front().characters.size() == at)
        {
            const std::uint32_t readings = AddReadings(entries.front());
            if (entries.size() == 1)
                return readings;
            node.answers.push_back({{}, readings});  // the longest text that fits wins
            entries = entries.subspan(1);
        }
        while (!entries.empty())
        {
            const std::string& next = entries.front().characters[at];
            // Neighbours with the same character go down together. Unsorted entries would give one
            // character two answers.
            std::size_t count = 1;
            while (count < entries.size() && entries[count].characters[at] == next)
                ++count;
            const std::uint32_t branch = AddBranch(entries.first(count), at + 1);
            node.answers.push_back({next, branch});
            entries = entries.subspan(count);
        }
        return AddNode(std::move(node));
    }

    std::vector<TreeNode> m_nodes;
    std::map<std::string, std::uint32_t> m_leaves;
};

}

CKana::CKana(const std::vector<SourceSection>& source, const std::set<std::string>& phonemes)
{
    for (const SourceSection& section : source)
        for (const SourceLine& line : section.lines)
        {
            // All names of a line are checked before its kana are added. The titles of the
            // sections play no part.
            for (const std::string& name : SplitWords(line.right))
                if (!phonemes.contains(name))
                    throw SourceError(line.number, "there is no phoneme " + name);
            for (const std::string& kana : SplitWords(line.left))
                Add(kana, line.right, phonemes);
        }
}

// With the marks that may follow.
void CKana::Add(const std::string& kana, const std::string& names, const std::set<std::string>& phonemes)
{
    // If its phonemes have all forms, カ yields ten entries: カ, カ゠, カー, カ゠ー and カー゠, each with and
    // without ッ. emplace() keeps what is there, so the first line for a kana counts.
    const std::string accent(kAccent), length(kLong), stop(kStop);
    const auto addWithStop = [&](const std::string& text, const std::string& sounds) {
        m_syllables.emplace(text, sounds);
        if (phonemes.contains("T"))
            m_syllables.emplace(text + stop, sounds + " T");
    };
    const auto addWithAccent = [&](const std::string& text, const std::string& sounds, std::initializer_list<std::string> accented) {
        addWithStop(text, sounds);
        // Only the last phoneme bears the accent: "k a" becomes "k a1" if "a1" is known. Without
        // such a phoneme the marked kana is still listed and sounds like the plain one.
        const bool hasAccent = phonemes.contains(sounds.substr(BeginOfLast(sounds)) + "1");
        for (const std::string& other : accented)
            addWithStop(other, hasAccent ? sounds + "1" : sounds);
    };
    addWithAccent(kana, names, {kana + accent});
    // Long forms need a vowel at the end and its capital among the phonemes. Otherwise ー gets no
    // entry here, and Pronounce() passes over it unless the source lists it.
    if (const std::string sounds = EndsWithVowel(names) ? WithLongVowel(names) : names; sounds != names && phonemes.contains(sounds.substr(BeginOfLast(sounds))))
        addWithAccent(kana + length, sounds, {kana + accent + length, kana + length + accent});
}

std::string CKana::Pronounce(std::string_view katakana) const
{
    constexpr std::size_t kBytes = 3;  // of each kana
    // Two kana such as キャ with accent, length and stop make five.
    constexpr std::size_t kLongest = 5 * kBytes;

    std::string names;
    while (!katakana.empty())
    {
        // Tries the longest piece first and cuts one kana off its end until it is known. カッカ isn't
        // found with nine bytes, カッ is with six and gives "k a T"; the last カ then makes a
        // syllable of its own.
        std::size_t size = std::min(katakana.size(), kLongest);
        auto found = m_syllables.find(katakana.substr(0, size));
        while (found == m_syllables.end() && size > kBytes)
            found = m_syllables.find(katakana.substr(0, size -= kBytes));
        if (found != m_syllables.end())
            names.append(names.empty() ? "" : kSyllableEnd).append(found->second);
        // What has no entry, such as a kanji, is skipped by one whole character and leaves no
        // border in the result.
        katakana.remove_prefix(found != m_syllables.end() ? size : util::FirstBytes(katakana).size());
    }
    return names;
}

Bytes CompileReadings(const CKana& kana, std::vector<JapaneseReading> words)
{
    return CReadingTree().Compile(kana, std::move(words));
}

}
