#include "lang/asian/malay.h"

#include "frontend/words/pronunciation.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_pieces.h"
#include "lang/asian/foreign_names.h"
#include "lang/asian/labels.h"
#include "lang/asian/syllable_marks.h"
#include "util/ascii.h"
#include "util/unicode.h"

#include <algorithm>
#include <vector>

namespace qlv::asian {

using namespace frontend;

namespace {

enum Tree : std::size_t { Tags, Breaks };

constexpr std::string_view kVowelNames = "AOaeiou";

// In the order of STRICMP.
constexpr const char* kNumbers[] = {"dua", "empat", "enam", "sembilan"};

// Those of Malay words; English ones have others, which the base knows.
constexpr bool IsMalayVowel(std::uint16_t id) { return id >= 0x1101 && id <= 0x1112; }

std::uint32_t CountVowels(std::string_view text)
{
    return static_cast<std::uint32_t>(std::ranges::count_if(text, [](char c) { return std::string_view("aeiouAEIOU").find(c) != std::string_view::npos; }));
}

// As long as the trees think it is: they count letters, and look at as many bytes.
std::uint32_t LengthOf(const CWord& word)
{
    return CountVowels(std::string_view(word.m_text).substr(0, util::CharactersOf(word.m_text).size()));
}

// "KL", "PBB"
bool IsShortAbbreviation(std::string_view word)
{
    return (word.size() == 2 || word.size() == 3) && std::ranges::all_of(word, util::IsAsciiCapital) && CountVowels(word) == 0;
}

}

std::uint32_t CMalay::PreTokenize()
{
    const std::string sentence = m_utterance.GetSentence();
    return m_utterance.RewriteSentence([&](std::string& text) -> std::uint32_t {
        text = RewriteMalay(text, sentence);
        return 0;
    });
}

std::uint32_t CMalay::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[Tags],
                            {.trees = 20, .classes = 14, .numbers = kNumbers,
                             .is_capital = [](std::string_view text) { return !text.empty() && util::IsAsciiCapital(text[0]); },
                             .ignores_case = true, .no_word = "NIL"});
}

std::uint32_t CMalay::G2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (PronounceAsForeign(*word))
        {
            CutLatinWord(m_utterance, *this, *word, {0, 1, 2});
            continue;
        }
        SetMarkedPhonemes(m_utterance, Data().m_phonemes, *word, MarkSyllables(Data(), Pronounce(*word), kVowelNames));
        // "a1" is a stressed vowel, "A1" a long one.
        CutAtMarks(m_utterance, *word, IsMalayVowel, [&](CPhoneme& vowel) {
            const std::string_view name = Data().m_phonemes.FindName(vowel.m_id);
            vowel.m_stress = name.substr(1).starts_with('1') ? '1' : '0';
            vowel.m_long = name < "Z" ? '1' : '0';
        });
    }
    return 0;
}

// Letters and English words have sounds of their own.
bool CMalay::PronounceAsForeign(CWord& word)
{
    const CLanguageData& data = Data();
    std::vector<std::uint16_t> ids;
    if (word.m_word_type == WORD_phonemes)
        return false;
    const bool isShort = IsShortAbbreviation(word.m_text), hasNames = data.m_g2p_readings.IsLoaded();
    bool isSpelled = hasNames && (isShort || word.m_word_type == WORD_spelled);
    if (!isSpelled && !FindPronunciation(data, word.m_text, kAnyPartOfSpeech, ids) && !(isSpelled = IsUnreadable(data, word.m_text)))
        return false;
    if (!isSpelled && word.m_text.size() > 1 && std::ranges::any_of(ids, IsMalayVowel))
        return false;
    if (isSpelled || (hasNames && word.m_text.size() == 1))
        ids = SpellCharacters(data, isShort ? util::WithSmallAscii(word.m_text) : word.m_text);
    m_utterance.SetPhonemesToWord(word, ids);
    return true;
}

// The names of a word's phonemes.
std::string CMalay::Pronounce(const CWord& word) const
{
    constexpr std::uint32_t kLanguageOfTrees = LANGUAGE_id_ID;

    const CLanguageData& data = Data();
    if (word.m_word_type == WORD_phonemes)
        return word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation;
    std::vector<std::uint16_t> ids;
    if (FindPronunciation(data, word.m_text, kAnyPartOfSpeech, ids) || data.m_g2p_last_lexicon.Find(word.m_text.c_str(), kAnyPartOfSpeech, ids))
        return data.m_phonemes.FindNames(ids);
    return data.m_letter_to_sound[0].Process(RespellForeignName(data, word.m_text), kLanguageOfTrees);
}

std::uint32_t CMalay::PhraseBreak()
{
    return PhraseByTrees(m_utterance, Data().m_trees[Breaks], {.groups = BreakGroups{.length_of = LengthOf}});
}

std::uint32_t CMalay::GenerateLabel()
{
    return WriteLabels(m_context, kMalayLabels);
}

}
