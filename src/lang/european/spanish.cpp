#include "lang/european/spanish.h"

#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/tree_models.h"
#include "lang/european/cluster_syllables.h"
#include "lang/european/labels.h"
#include "lang/european/portuguese_hangul.h"
#include "lang/european/tree_steps.h"
#include "lang/european/word_lists.h"
#include "util/ascii.h"

#include <string_view>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::size_t kModels = 0;  // the tree that tags words, and in America finds pauses

constexpr PhonemeInfo kClasses = {.semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .fricative = 0x4100, .glide = 0x2000,
                                  .nasal = 0x4200, .plosive = 0x4400, .trill = 0x4800, .cvox = 0x5000};

constexpr const char* kVoicedS[] = {"z"};                // before a consonant: "mismo"
constexpr const char* kAmericanClosing[] = {"tS", "rr"};

constexpr const char* kAmericanNumbers[] = {"cero", "cinco", "cuatro", "dos", "nueve", "ocho", "seis", "siete", "tres", "uno"};

constexpr HangulSound kHangulInitials[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸㅌ", "t"}, {U"ㄹ", "r"}, {U"ㅁ", "m"}, {U"ㅂ", "b"},
    {U"ㅃ", "p"}, {U"ㅅㅆ", "s"}, {U"ㅈㅉ", "z"}, {U"ㅊ", "tS"}, {U"ㅍ", "f"}, {U"ㅎ", "h"}};
constexpr HangulSound kHangulVowels[] = {
    {U"ㅏ", "a"}, {U"ㅐㅔ", "e"}, {U"ㅑ", "i a"}, {U"ㅒㅖ", "j e"}, {U"ㅓㅗ", "o"}, {U"ㅕㅛ", "j o"}, {U"ㅘ", "u a"},
    {U"ㅙㅚ", "o e"}, {U"ㅜㅡ", "u"}, {U"ㅝ", "u o"}, {U"ㅞ", "u e"}, {U"ㅟ", "u i"}, {U"ㅠ", "j u"}, {U"ㅢ", "e i"}, {U"ㅣ", "i"}};
constexpr HangulSound kHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄳ", "k s"}, {U"ㄴㄶ", "n"}, {U"ㄵ", "n z"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"},
    {U"ㅁ", "m"}, {U"ㅂㅄ", "b"}, {U"ㅅ", "s"}, {U"ㅆ", "t", "s"}, {U"ㅇ", "ng"}, {U"ㅈㅊ", "t"}, {U"ㅌ", "t", "tS"}, {U"ㅍ", "p"}};
constexpr HangulSounds kHangul = {kHangulInitials, kHangulVowels, kHangulFinals};

// American ones, and É and the like.
bool IsSpanishCapital(std::string_view text)
{
    return (!text.empty() && util::IsAsciiCapital(text[0])) || BeginsWithOneOf(text, {"Á", "É", "Í", "Ñ", "Ó", "Ú", "Ü"});
}

}

// ---- Spain ----

CSpanish::CSpanish(Context& context) : CLanguageDependent(context, LEXER_spanish) {}

void CSpanish::_SetPhonemeInfo()
{
    m_phoneme_info = kClasses;
    m_phoneme_info.stress1 = 0x9000;
}

std::uint32_t CSpanish::PrePoSTag()
{
    ReadHangulWords(m_utterance, kHangul);
    return 0;
}

std::uint32_t CSpanish::PoSTag()
{
    return TagByDictionary(m_utterance, Data().m_trees[kModels]);
}

std::uint32_t CSpanish::PreG2P()
{
    SpellWordsWithout(U"aeiouyàáâãéêíóôõú", m_utterance);
    return 0;
}

std::uint32_t CSpanish::Syllabify()
{
    CutClusters(m_utterance, Data(), *this, {.never_in_onset = kVoicedS});
    return 0;
}

std::uint32_t CSpanish::PhraseBreak()
{
    BuildPhrases(m_utterance, PhraseEnd::AtAnyMark);
    return 0;
}

// A phoneme keeps its id if the language's data lack the new name.
void CSpanish::Rename(CPhoneme& phoneme, const char* name) const
{
    if (const std::uint16_t id = Data().m_phonemes.Find(name))
        phoneme.m_id = id;
}

// "un barco" is said like "umbarco", "los dos" like "lozdos". All conditions ask for the
// sounds that the words have by themselves. A pause keeps them apart.
void CSpanish::JoinWords(const CWord& word) const
{
    CPhoneme* const last = word.m_last_child ? word.m_last_child->m_last_child : nullptr;
    CPhoneme* const next = last ? last->m_next : nullptr;
    if (!next)
        return;
    const std::uint16_t before = last->m_id, behind = next->m_id;
    const auto ends = [&](std::initializer_list<const char*> names) { return IsNamedOneOf(Data(), before, {names.begin(), names.size()}); };
    const auto begins = [&](std::initializer_list<const char*> names) { return IsNamedOneOf(Data(), behind, {names.begin(), names.size()}); };

    if (ends({"n"}) && begins({"b", "p", "f"}))
        Rename(*last, "m");
    else if (ends({"m", "n"}) && begins({"g", "k", "h"}))
        Rename(*last, "ng");
    else if (ends({"m"}) && begins({"d", "t"}))
        Rename(*last, "n");

    if (word.m_next)
    {
        if (begins({"b"}) && !ends({"m"}))
            Rename(*next, "bh");
        if (begins({"g"}) && !ends({"ng"}))
            Rename(*next, "gh");
        if (begins({"d"}) && !ends({"n", "l"}))
            Rename(*next, "dh");
    }
    if (ends({"s"}) && (bGlide(next->m_id) || bCVOX(next->m_id)))
        Rename(*last, "z");
}

std::uint32_t CSpanish::PostPhraseBreak()
{
    for (const CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        JoinWords(*word);

    // "y" before a vowel: "tú y yo" but "uno y otro"
    static constexpr const char* kAnd[] = {"y"};
    for (const CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        CPhoneme* const first = word->m_first_child && IsOneOf(*word, kAnd) ? word->m_first_child->m_first_child : nullptr;
        const char* const next = first && first->m_next ? Data().m_phonemes.FindName(first->m_next->m_id) : nullptr;
        if (next && *next && std::string_view("aeou").find(*next) != std::string_view::npos)
            Rename(*first, "j");
    }
    return 0;
}

std::uint32_t CSpanish::GenerateLabel()
{
    return WriteLabels(m_context, kCastilianLabels);
}

bool CSpanish::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view, std::size_t)
{
    return false;
}

// ---- America ----

CMXSpanish::CMXSpanish(Context& context) : CLanguageDependent(context, LEXER_spanish) {}

void CMXSpanish::_SetPhonemeInfo()
{
    m_phoneme_info = kClasses;
    m_phoneme_info.stress1 = 0x8100;
}

std::uint32_t CMXSpanish::PrePoSTag()
{
    ReadHangulWords(m_utterance, kPortugueseHangul);
    return 0;
}

std::uint32_t CMXSpanish::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[kModels], {.trees = 20, .classes = 12, .numbers = kAmericanNumbers, .is_capital = IsSpanishCapital});
}

std::uint32_t CMXSpanish::Syllabify()
{
    CutClusters(m_utterance, Data(), *this, {.closing = kAmericanClosing, .never_in_onset = kVoicedS});
    return 0;
}

std::uint32_t CMXSpanish::PhraseBreak()
{
    return PhraseByTrees(m_utterance, Data().m_trees[kModels]);
}

std::uint32_t CMXSpanish::GenerateLabel()
{
    return WriteLabels(m_context, kLatinAmericanLabels);
}

bool CMXSpanish::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset)
{
    return !IsStopOfAbbreviation(Data(), {kAbbreviationTable}, text, offset);
}

}
