#include "koreankit/word_tree.h"

#include "koreankit/hangul_text.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace qlv::koreankit {

namespace {

using datakit::TreeNode;

// What the tree sees: which step it is, the syllables of the word before, how many are left of this
// one, and these, then those of the next word.
enum Feature : std::uint32_t { Step = 0, BeforeLast = 9, Before = 10, Left = 11, FirstSyllable = 12, Next = 28, Features = 29 };
constexpr std::size_t kLongest = 6;

struct Word
{
    std::u32string text;
    std::string answer;  // "1 N/1 J": how many syllables each part has, and its tag
    std::vector<std::pair<Feature, std::u32string_view>> neighbours = {};  // one of these syllables; a blank for none
    std::string otherwise = {};
};

// Words that their neighbours tell apart from others: 올 수 있다, but 수 개월; 세 편의 영화, but 편의 시설.
const Word kPhrases[] = {
    {U"수", "1 NB", {{Next, U"있없"}}},
    {U"수가", "1 NB/1 J", {{Next, U"있없"}}},
    {U"수는", "1 NB/1 JX", {{Next, U"있없"}}},
    {U"수도", "1 NB/1 JX", {{Next, U"있없"}}},
    {U"수밖에", "1 NB/2 JX"},
    {U"거야", "1 NB/1 EF"},
    {U"거지", "1 NB/1 EF"},
    {U"거죠", "1 NB/1 EF"},
    {U"거다", "1 NB/1 EF"},
    {U"거네", "1 NB/1 EF"},
    {U"거예요", "1 NB/2 EF"},
    {U"거에요", "1 NB/2 EF"},
    {U"거라고", "1 NB/2 EF"},
    {U"거니까", "1 NB/2 EF"},
    {U"건의", "1 N/1 JKG", {{BeforeLast, U" "}, {Before, U"한두세네몇"}}},
    {U"편의", "1 N/1 JKG", {{BeforeLast, U" "}, {Before, U"한두세네몇"}}, "2 N"},
};

// Adverbs and the like, which end as particles do: 서로 has no 로. And nouns that end as verbs do: 브라질
std::optional<Word> WordOf(const std::string& text, korean::PosSet pos)
{
    const std::u32string characters = Characters(text);
    if (characters.size() < 2 || characters.size() > kLongest || !std::ranges::all_of(characters, IsSyllable))
        return {};
    const char* const tag = pos & korean::p_n ? (pos & korean::p_nq) && FinalOf(characters.back()) == U'ㄹ' ? "N" : nullptr
                          : pos & korean::p_d ? "MA" : pos & korean::p_m ? "MM" : pos & korean::p_ii ? "IC" : nullptr;
    return tag ? std::optional(Word{characters, std::to_string(characters.size()) + ' ' + tag}) : std::nullopt;
}

// Objects that end as verbs do: 씨앗을, like 빼앗을
std::vector<Word> ObjectsLikeVerbs(const datakit::Morphology& morphology)
{
    std::set<char32_t> endsOfVerbs;
    for (const auto& [text, morpheme] : morphology.morphemes)
        if (morpheme.pos & korean::p_pmain)
            endsOfVerbs.insert(Characters(text).back());
    std::vector<Word> words;
    for (const auto& [text, morpheme] : morphology.morphemes)
        if (const std::u32string characters = Characters(text);
            (morpheme.pos & korean::p_n) && !(morpheme.pos & korean::p_pmain) && characters.size() > 1 && characters.size() < kLongest &&
            std::ranges::all_of(characters, IsSyllable) && FinalOf(characters.back()) && endsOfVerbs.contains(characters.back()))
            words.push_back({characters + U'을', std::to_string(characters.size()) + " N/1 J"});
    return words;
}

class CTreeBuilder
{
public:
    datakit::Bytes Build(std::vector<Word> words)
    {
        constexpr std::uint32_t kNumber = 1, kText = 4;

        std::ranges::stable_sort(words, {}, [](const Word& word) { return std::pair(word.text.size(), std::u32string_view(word.text)); });
        TreeNode lengths{.feature = Left};
        for (std::span<const Word> rest = words; !rest.empty();)
        {
            const std::size_t length = rest[0].text.size();
            const auto end = std::ranges::find_if(rest, [length](const Word& word) { return word.text.size() != length; });
            const auto count = static_cast<std::size_t>(end - rest.begin());
            lengths.answers.push_back({static_cast<std::uint32_t>(length), AddWords(rest.first(count), 0)});
            rest = rest.subspan(count);
        }
        const std::uint32_t root = Add({.feature = Step, .answers = {{std::uint32_t{0}, Add(std::move(lengths))}}});
        std::vector<std::uint32_t> types(Features, kText);
        types[Step] = types[Left] = kNumber;
        return datakit::WriteTree(types, std::move(m_nodes), root);
    }

private:
    std::uint32_t Add(TreeNode node)
    {
        m_nodes.push_back(std::move(node));
        return static_cast<std::uint32_t>(m_nodes.size() - 1);
    }

    // What all of these words have in common are the syllables before `place`.
    std::uint32_t AddWords(std::span<const Word> words, std::size_t place)
    {
        if (place == words[0].text.size())
            return AddAnswer(words[0]);
        TreeNode node{.feature = FirstSyllable + static_cast<std::uint32_t>(place)};
        for (std::size_t begin = 0, end = 0; begin < words.size(); begin = end)
        {
            while (end < words.size() && words[end].text[place] == words[begin].text[place])
                ++end;
            node.answers.push_back({Utf8(words[begin].text.substr(place, 1)), AddWords(words.subspan(begin, end - begin), place + 1)});
        }
        return Add(std::move(node));
    }

    std::uint32_t AddAnswer(const Word& word)
    {
        std::uint32_t answer = Add({.leaf = word.answer});
        for (const auto& [feature, syllables] : word.neighbours)
        {
            TreeNode node{.feature = feature};
            if (!word.otherwise.empty())
                node.answers.push_back({{}, Add({.leaf = word.otherwise})});
            for (const char32_t syllable : syllables)
                node.answers.push_back({syllable == U' ' ? std::string() : Utf8(std::u32string(1, syllable)), answer});
            answer = Add(std::move(node));
        }
        return answer;
    }

    std::vector<TreeNode> m_nodes;
};

}

datakit::Bytes CompileWordTree(const datakit::Morphology& morphology)
{
    std::vector<Word> words(std::begin(kPhrases), std::end(kPhrases));  // these come first
    for (const auto& [text, morpheme] : morphology.morphemes)
        if (std::optional<Word> word = WordOf(text, morpheme.pos))
            words.push_back(std::move(*word));
    std::ranges::move(ObjectsLikeVerbs(morphology), std::back_inserter(words));
    return CTreeBuilder().Build(std::move(words));
}

}
