// Cuts words into morphemes and gives each its part of speech: 학교에서 is 학교 and 에서. One tree
// knows words and answers several morphemes at once. Where it doesn't know any, another one
// judges character by character.
#include "lang/eastasian/korean.h"

#include "frontend/language_data.h"
#include "frontend/words/tree_models.h"
#include "lang/eastasian/korean_tags.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <functional>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::size_t kCharacterTree = 0, kWordTree = 8;
constexpr std::uint32_t kUnknownTag = 14009;
constexpr std::uint32_t kBadAnalysis = 14010;

// The characters of the sentence, each a text by itself, with an empty one behind each word
// and some at the end.
class CCharacters
{
public:
    static constexpr std::size_t kAround = 16;

    // `begin` is a place among all characters of the sentence, and `size` counts characters, not
    // bytes.
    struct Word
    {
        CWord* word;
        std::size_t begin, size;
    };

    explicit CCharacters(CUtterance& utterance)
    {
        for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        {
            const std::size_t begin = m_texts.size();
            for (std::string_view rest = word->m_text; !rest.empty();)
            {
                const std::string_view character = util::FirstBytes(rest);
                // The new array is all zeros, so a character of up to seven bytes is zero-ended.
                std::ranges::copy(character, m_texts.emplace_back().begin());
                m_sizes.push_back(static_cast<std::uint8_t>(character.size()));
                rest.remove_prefix(character.size());
            }
            // Before the empty one is added, so that `size` doesn't count it.
            m_words.push_back({word, begin, m_texts.size() - begin});
            m_texts.emplace_back();
            m_sizes.push_back(0);
        }
        // Questions may look three places ahead of the last character without a check.
        m_texts.resize(m_texts.size() + kAround);
    }

    std::span<const Word> Words() const { return m_words; }
    const char* At(std::size_t place) const { return m_texts[place].data(); }
    // Not for the padding at the end, which has texts but no sizes.
    std::size_t SizeAt(std::size_t place) const { return m_sizes[place]; }

private:
    std::vector<std::array<char, 8>> m_texts;
    std::vector<std::uint8_t> m_sizes;
    std::vector<Word> m_words;
};

// Goes through the words in order and carries the class of the last answer from each to the next,
// so the result for a word depends on those before it.
class CMorphemeFinder
{
public:
    using Tags = std::map<std::string, std::uint8_t, std::less<>>;

    CMorphemeFinder(CUtterance& utterance, const CLanguageData& data, const Tags& tags) : m_data(data), m_tags(tags), m_characters(utterance) {}

    std::uint32_t Run()
    {
        for (m_word = 0; m_word < m_characters.Words().size(); ++m_word)
        {
            const CCharacters::Word& entry = m_characters.Words()[m_word];
            entry.word->m_morphemes.clear();
            // A word that has its part of speech already is one morpheme, and no tree is asked.
            // Its class still counts for the next word.
            if (entry.word->m_pos != kAnyPartOfSpeech)
            {
                if (entry.size > 0)
                    entry.word->m_morphemes.push_back({.m_text = entry.word->m_text, .m_tag = entry.word->m_pos});
                m_last_class = ClassOfAnswer(entry.word->m_pos);
            }
            else if (const std::uint32_t result = AnalyseWord(entry))
                return result;
        }
        return 0;
    }

private:
    // The word tree is asked only between morphemes. Where it has no answer, the character tree
    // takes one character after the other until it ends the morpheme, and then the word tree gets
    // its next chance. Each round takes at least one character, so the loop ends.
    std::uint32_t AnalyseWord(const CCharacters::Word& entry)
    {
        m_last_answer = 0;
        m_steps = 0;
        m_done = 0;
        bool isOpen = false;
        while (m_done < entry.size)
        {
            if (!isOpen && m_data.m_trees[kWordTree].IsLoaded())
            {
                std::string_view answer;
                if (AskForMorphemes(entry, answer) == 0)
                {
                    if (const std::uint32_t result = TakeMorphemes(entry, answer))
                        return result;
                    ++m_steps;
                    continue;
                }
            }
            // The tag is replaced when an answer ends the morpheme. If the word ends first,
            // kAnyTag stays.
            if (!isOpen)
                entry.word->m_morphemes.push_back({.m_text = {}, .m_tag = kAnyTag});
            if (const std::uint32_t result = JudgeCharacter(entry, isOpen))
                return result;
            ++m_steps;
        }
        return 0;
    }

    std::uint32_t AskForMorphemes(const CCharacters::Word& entry, std::string_view& answer) const
    {
        constexpr std::size_t kBefore = 10, kHere = 16, kBehind = 10;

        // From the end of the word before, of what is left of this one, and from the beginning of the next one.
        const auto words = m_characters.Words();
        const CCharacters::Word none{nullptr, 0, 0};
        const CCharacters::Word &before = m_word > 0 ? words[m_word - 1] : none, &behind = m_word + 1 < words.size() ? words[m_word + 1] : none;
        const std::size_t left = entry.size - m_done;
        const auto characterAt = [&](bool isThere, std::size_t place) { return isThere ? m_characters.At(place) : ""; };
        // By number: 0 is the steps, 1 to 10 the end of the word before, 11 how much is left, 12
        // to 27 the characters from here on, 28 to 37 the beginning of the next word. Each test
        // takes its group off `i`, so their order matters.
        const auto featureOf = [&](std::size_t i) -> TreeFeature {
            if (i == 0)
                return m_steps;
            // Aligned to the right, so that the last character is at 10 for a word of any length.
            // Of three characters, the first is at i = 7, as 10 - 7 <= 3; those before it are
            // empty.
            if (--i < kBefore)
                return characterAt(kBefore - i <= before.size, before.begin + before.size - (kBefore - i));
            if (i -= kBefore; i == 0)
                return static_cast<std::uint32_t>(left);
            if (--i < kHere)
                return characterAt(i < left, entry.begin + m_done + i);
            i -= kHere;
            return characterAt(i < std::min(kBehind, behind.size), behind.begin + i);
        };
        return m_data.m_trees[kWordTree].Do(answer, std::ref(featureOf));
    }

    // "2 N/2 JK": how many characters each has, and its tag.
    std::uint32_t TakeMorphemes(const CCharacters::Word& entry, std::string_view answer)
    {
        constexpr std::size_t kMost = 16;
        constexpr std::string_view kSeparators = "/ ";

        answer = answer.substr(0, answer.find('\0'));
        if (answer.empty())
            return kTaggerBadAnswer;
        // For 학교에서, "2 N" takes 학교 and "2 JK" the other two. An answer may stop short of the
        // word's end, and the rest is then asked for anew.
        while (!answer.empty())
        {
            std::size_t count = 0, digits = 0;
            // Stops as soon as the count is above 16, so a long row of digits can't overflow.
            for (; digits < answer.size() && util::IsAsciiDigit(answer[digits]) && count <= kMost; ++digits)
                count = count * 10 + static_cast<std::size_t>(answer[digits] - '0');
            // More than what is left would take characters of the next word. "2N" without a blank
            // is refused, too.
            if (count < 1 || count > kMost || count > entry.size - m_done || (digits < answer.size() && answer[digits] != ' '))
                return kBadAnalysis;
            answer.remove_prefix(std::min(answer.find_first_not_of(' ', digits), answer.size()));
            const std::size_t end = std::min(answer.find_first_of(kSeparators), answer.size());
            const std::uint8_t tag = TagNamed(answer.substr(0, end));
            answer.remove_prefix(std::min(answer.find_first_not_of(kSeparators, end), answer.size()));

            CMorpheme& morpheme = entry.word->m_morphemes.emplace_back(CMorpheme{.m_text = {}, .m_tag = tag});
            for (; count > 0; --count)
                TakeCharacter(entry, morpheme);
            // Takes the place of an answer of the character tree, in case that one judges the rest
            // of the word. Only kOtherNounTag counts, as a noun that has ended.
            m_last_answer = m_last_class = tag == kOtherNounTag ? kNounTag | kEndsMorpheme : 0;
        }
        // At the end of the word, its last morpheme decides what the next word sees instead.
        if (m_done == entry.size)
            m_last_class = ClassOfAnswer(entry.word->m_morphemes.back().m_tag);
        return 0;
    }

    std::uint32_t JudgeCharacter(const CCharacters::Word& entry, bool& isOpen)
    {
        const std::size_t place = entry.begin + m_done;
        // Here `left` is without the current character, which AskForMorphemes counts.
        const auto done = static_cast<std::uint32_t>(m_done), left = static_cast<std::uint32_t>(entry.size - 1 - m_done);
        // The tree knows features by their places, so the doubled ones must stay. A word's first
        // character has none before it, and place - 1 would lie outside the word.
        const std::array<TreeFeature, 11> features = {
            std::uint32_t{m_last_class}, std::uint32_t{m_last_answer},
            m_done > 0 ? m_characters.At(place - 1) : "", m_characters.At(place), m_characters.At(place + 1), m_characters.At(place + 2), m_characters.At(place + 3),
            done, done, left, left};
        std::string_view answer;
        if (const std::uint32_t result = m_data.m_trees[kCharacterTree].Do(answer, features))
            return result;
        // One byte holds the tag and, as kEndsMorpheme, whether the morpheme ends with this
        // character.
        if (answer.size() != 1)
            return kTaggerBadAnswer;

        CMorpheme& morpheme = entry.word->m_morphemes.back();
        TakeCharacter(entry, morpheme);
        m_last_answer = static_cast<std::uint8_t>(answer[0]);
        isOpen = !(m_last_answer & kEndsMorpheme);
        // The tag of an answer that leaves the morpheme open isn't stored, but the next question
        // gets the whole answer.
        if (isOpen)
            return 0;
        morpheme.m_tag = m_last_answer & ~kEndsMorpheme;
        m_last_class = ClassOfAnswer(m_last_answer);
        // A tag without a class ends the work on the whole sentence.
        return m_last_class == 0 ? kUnknownTag : 0;
    }

    void TakeCharacter(const CCharacters::Word& entry, CMorpheme& morpheme)
    {
        // Nothing else moves m_done on within a word, so it always tells how many characters the
        // morphemes hold.
        const std::size_t place = entry.begin + m_done++;
        morpheme.m_text.append(m_characters.At(place), m_characters.SizeAt(place));
    }

    std::uint8_t TagNamed(std::string_view name) const
    {
        const auto tag = m_tags.find(name);
        // Names that aren't in the table count as nouns, and so do those that stand for kAnyTag.
        return tag == m_tags.end() || tag->second == kAnyTag ? kNounTag : tag->second;
    }

    const CLanguageData& m_data;
    const Tags& m_tags;
    CCharacters m_characters;
    std::size_t m_word = 0;           // the current one
    std::size_t m_done = 0;           // its characters that are in morphemes
    std::uint32_t m_steps = 0;        // answers that it took so far
    std::uint8_t m_last_answer = 0;   // of the character tree
    // Unlike the three before it, this isn't reset for each word.
    std::uint8_t m_last_class = 0;
};

}

std::uint32_t CKorean::PoSTag()
{
    // Only this tree is required, since it judges what the word tree can't. After an error, the
    // words before the failing one keep their new morphemes.
    if (!Data().m_trees[kCharacterTree].IsLoaded())
        return kTaggerNoTree;
    return CMorphemeFinder(m_utterance, Data(), m_models->tags).Run();
}

}
