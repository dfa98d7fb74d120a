#include "lang/european/german.h"

#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "lang/european/cluster_syllables.h"
#include "lang/european/labels.h"
#include "lang/european/tree_steps.h"
#include "lang/european/word_lists.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::size_t kDictionary = 0;  // the tree of parts of speech

constexpr HangulSound kHangulInitials[] = {
    {U"ㄱㄲ", "g"}, {U"ㄴ", "n"}, {U"ㄷㄸ", "d"}, {U"ㄹ", "l"}, {U"ㅁ", "m"}, {U"ㅂㅃ", "b"}, {U"ㅅㅆ", "s"}, {U"ㅈㅉ", "z"},
    {U"ㅊ", "t s"}, {U"ㅋ", "k"}, {U"ㅌ", "t"}, {U"ㅍ", "p"}, {U"ㅎ", "h"}};
constexpr HangulSound kHangulVowels[] = {
    {U"ㅏ", "a"}, {U"ㅐㅔ", "e"}, {U"ㅑ", "i a"}, {U"ㅒㅖ", "j e"}, {U"ㅓㅗ", "o"}, {U"ㅕㅛ", "j o"}, {U"ㅘ", "u a"}, {U"ㅙㅚ", "oe"},
    {U"ㅜㅡ", "u"}, {U"ㅝ", "u o"}, {U"ㅞ", "ue"}, {U"ㅟ", "u i"}, {U"ㅠ", "j u"}, {U"ㅢ", "j i"}, {U"ㅣ", "i"}};
constexpr HangulSound kHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄳ", "k s"}, {U"ㄴㄶ", "n"}, {U"ㄵ", "n z"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"}, {U"ㅁ", "m"},
    {U"ㅂㅄ", "b"}, {U"ㅅㅆ", "t", "s"}, {U"ㅇ", "ng"}, {U"ㅈㅊ", "t"}, {U"ㅌ", "t", "zh"}, {U"ㅍ", "p"}};
constexpr HangulSounds kHangul = {kHangulInitials, kHangulVowels, kHangulFinals};

// Not everybody has a keyboard with umlauts.
std::string WithUmlauts(std::string word)
{
    constexpr std::pair<std::string_view, std::string_view> kUmlauts[] = {{"ae", "ä"}, {"oe", "ö"}, {"ue", "ü"}, {"Ae", "Ä"}, {"Oe", "Ö"}, {"Ue", "Ü"}};

    for (const auto& [letters, umlaut] : kUmlauts)
        for (std::size_t at = 0; (at = word.find(letters, at)) != std::string::npos; at += umlaut.size())
            word.replace(at, letters.size(), umlaut);
    return word;
}

}

CGerman::CGerman(Context& context) : CLanguageDependent(context, LEXER_german) {}

void CGerman::_SetPhonemeInfo()
{
    m_phoneme_info = {.semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x9000,
                      .fricative = 0x4100, .glide = 0x2000, .nasal = 0x4200, .plosive = 0x4400, .trill = 0x4800};
}

// "Sooo", "gaaanz", but "Schifffahrt" and "Seeelefant".
std::size_t CGerman::LettersSaid(const LetterRow& row) const
{
    constexpr std::size_t kMostInCompounds = 3;
    const std::uint32_t letter = row.letters.back().m_code;
    const bool meetsInCompounds = letter == 'e' || std::u32string_view(U"aiouäöü").find(letter) == std::u32string_view::npos;
    const bool isCompound = meetsInCompounds && !row.before.empty() && !row.behind.empty() && row.letters.size() <= kMostInCompounds;
    return isCompound ? row.letters.size() : CLanguageDependent::LettersSaid(row);
}

std::uint32_t CGerman::Sentence_End(std::string_view text, std::size_t& length)
{
    length = FindSentenceEnd(text, {.knows_ordinals = true, .capital_nouns = &Data()}, this);
    return 0;
}

// The dictionary writes "strasse".
std::uint32_t CGerman::PostNormalize()
{
    constexpr std::string_view kSharpS = "ß";
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        for (std::size_t at = 0; (at = word->m_text.find(kSharpS, at)) != std::string::npos;)
            word->m_text.replace(at, kSharpS.size(), 2, 's');
    return 0;
}

std::uint32_t CGerman::PrePoSTag()
{
    ReadHangulWords(m_utterance, kHangul);
    return 0;
}

std::uint32_t CGerman::PoSTag()
{
    return TagByDictionary(m_utterance, Data().m_trees[kDictionary]);
}

// The first lexicon knows words without vowels that are read all the same. Whoever wants them spelled gets that.
std::uint32_t CGerman::PreG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == WORD_read && !HasLetterOf(U"aeiouyäöü", word->m_text) && !Data().m_g2p_lexicons[0].Has(word->m_text.c_str(), word->m_g2p_pos))
            word->m_word_type = WORD_spelled;

    const auto isKnown = [&](const CWord& word, const std::string& text) { return IsKnownWord(Data(), text, word.m_g2p_pos); };
    const auto isListed = [&](const CWord& word, const std::string& text) { std::vector<std::uint16_t> ids; return FindPronunciation(Data(), text, word.m_g2p_pos, ids); };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (std::string other = WithUmlauts(word->m_text); word->m_word_type == WORD_read && other != word->m_text && !isListed(*word, word->m_text) && (isListed(*word, other) || (!isKnown(*word, word->m_text) && isKnown(*word, other))))
            word->m_text = std::move(other);
    return 0;
}

std::uint32_t CGerman::Syllabify()
{
    CutClusters(m_utterance, Data(), *this);
    return 0;
}

std::uint32_t CGerman::PhraseBreak()
{
    BuildPhrases(m_utterance, PhraseEnd::AtAnyMark);
    return 0;
}

std::uint32_t CGerman::GenerateLabel()
{
    return WriteLabels(m_context, kGermanLabels);
}

bool CGerman::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view, std::size_t)
{
    return false;
}

}
