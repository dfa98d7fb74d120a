#include "lang/european/french.h"

#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/syllables.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_pieces.h"
#include "lang/european/french_sandhi.h"
#include "lang/european/labels.h"
#include "lang/european/word_lists.h"
#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <string>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr HangulSound kHangulInitials[] = {
    {U"ㄱㄲ", "g"}, {U"ㄴ", "n"}, {U"ㄷㄸ", "d"}, {U"ㄹ", "l"}, {U"ㅁ", "m"}, {U"ㅂㅃ", "b"}, {U"ㅅㅆ", "s"}, {U"ㅈㅉ", "z"},
    {U"ㅊ", "t s"}, {U"ㅋ", "k"}, {U"ㅌ", "t"}, {U"ㅍ", "p"}};
constexpr HangulSound kHangulVowels[] = {
    {U"ㅏ", "a"}, {U"ㅐㅔ", "e"}, {U"ㅑ", "i a"}, {U"ㅒㅖ", "j e"}, {U"ㅓㅗ", "o"}, {U"ㅕㅛ", "j o"}, {U"ㅘ", "u a"}, {U"ㅙㅚ", "oe"},
    {U"ㅜㅡ", "u"}, {U"ㅝ", "u o"}, {U"ㅞ", "ue"}, {U"ㅟ", "u i"}, {U"ㅠ", "j u"}, {U"ㅢ", "j i"}, {U"ㅣ", "i"}};
constexpr HangulSound kHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄳ", "k s"}, {U"ㄴㄶ", "n"}, {U"ㄵ", "n z"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"},
    {U"ㅁ", "m"}, {U"ㅂㅄ", "b"}, {U"ㅅㅆ", "t", "s"}, {U"ㅇ", "ng"}, {U"ㅈㅊㅌ", "t"}, {U"ㅍ", "p"}};
constexpr HangulSounds kHangul = {kHangulInitials, kHangulVowels, kHangulFinals};

// What the tree's models may ask for. "PoS" sees Text alone.
enum Feature : std::size_t
{
    Model = 0,
    SecondBefore = 1,  // the words before it, without "l'" and the like
    Before = 2,
    Text = 3,
    Next = 4,
    SecondNext = 5,
    ClassBefore = 6,
    ClassNext = 7,
    Endings = 8,       // the last three to six characters
    kFeatures = 12,
};
using FeatureSet = std::array<TreeFeature, kFeatures>;

std::uint32_t Ask(const CDecisionTree& tree, const FeatureSet& features, std::uint8_t otherwise, std::uint8_t& tag)
{
    std::string_view answer;
    const std::uint32_t result = tree.Do(answer, features);
    if (result != 0 && result != kTreeNoDecision)
        return result;
    if (result == 0 && answer.size() != 1)
        return kTaggerBadAnswer;
    tag = result == 0 ? static_cast<std::uint8_t>(answer[0]) : otherwise;
    return 0;
}

// The last `count` characters, or nothing if there are fewer.
const char* EndOf(const std::string& text, std::size_t count)
{
    for (std::size_t at = text.size(); at > 0;)
        if (!util::IsInsideCharacter(text[--at]) && --count == 0)
            return &text[at];
    return "";
}

// Each part of "l'homme" has a tag of its own; the last two are kept.
std::uint32_t TagParts(const CDecisionTree& tree, CWord& word)
{
    FeatureSet features{"PoS"};
    word.m_pos = 0;
    std::string_view rest = word.m_text;
    do
    {
        const std::string part(rest.substr(0, std::min(rest.find('\''), rest.size() - 1) + 1));
        features[Text] = part.c_str();
        std::uint8_t tag = 0;
        if (const std::uint32_t result = Ask(tree, features, kFrenchContent, tag))
            return result;
        word.m_pos = static_cast<std::uint8_t>(word.m_pos << 4 | tag);
        rest.remove_prefix(part.size());
    } while (!rest.empty());
    return 0;
}

std::uint32_t TagByContext(const CDecisionTree& tree, CWord& word)
{
    const CWord* const before = word.m_prev;
    const CWord* const next = word.m_next;
    const auto lastPartOf = [](const CWord* w) { return w ? w->m_text.c_str() + (w->m_text.size() - BehindApostrophe(w->m_text).size()) : ""; };
    const auto textOf = [](const CWord* w) { return w ? w->m_text.c_str() : ""; };

    FeatureSet features{"GPoS", lastPartOf(before ? before->m_prev : nullptr), lastPartOf(before), lastPartOf(&word),
                        textOf(next), textOf(next ? next->m_next : nullptr),
                        before ? std::uint32_t{TagClassOf(*before)} : 0u, next ? std::uint32_t{TagClassOf(*next)} : 0u};
    for (std::size_t i = Endings; i < kFeatures; ++i)
        features[i] = EndOf(word.m_text, i - Endings + 3);
    return Ask(tree, features, kAnyPartOfSpeech, word.m_g2p_pos);
}

}

CFrench::CFrench(Context& context) : CLanguageDependent(context, LEXER_french, french::kSounds) {}

void CFrench::_SetPhonemeInfo()
{
    m_phoneme_info = {.semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x9000,
                      .fricative = 0x4200, .glide = 0x2000, .nasal = 0x4100, .plosive = 0x4400, .trill = 0x4800};
}

// The automaton that rewrites sentences elsewhere knows the ends of words here.
std::uint32_t CFrench::PreTokenize()
{
    return m_utterance.Pieces().empty() ? kSentenceEmpty : 0;
}

std::uint32_t CFrench::PrePoSTag()
{
    ReadHangulWords(m_utterance, kHangul);
    return 0;
}

std::uint32_t CFrench::PoSTag()
{
    const CDecisionTree& tree = Data().m_trees[0];
    if (!tree.IsLoaded())
        return kTaggerNoTree;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (const std::uint32_t result = TagParts(tree, *word))
            return result;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (const std::uint32_t result = TagByContext(tree, *word))
            return result;
    return 0;
}

std::uint32_t CFrench::PreG2P()
{
    SpellWordsWithout(U"aeiouyàâèéêëîïôöùûü", m_utterance);
    return 0;
}

// ---- Pronunciation ----

bool CFrench::KeepsWordsWhole() const
{
    return m_context.options.writes_xml;
}

void CFrench::Attach(CWord& word, std::string_view text, std::vector<std::uint16_t>& ids)
{
    FitToNeighbours(Data(), *this, m_sounds, word, text, ids);
    m_utterance.SetPhonemesToWord(word, ids);
}

// A part of a word that no lexicon has as it stands.
void CFrench::PronouncePart(CWord& word, std::string_view part, std::string_view wholeText)
{
    std::vector<std::uint16_t> ids;
    if (FindPronunciation(Data(), part, word.m_g2p_pos, ids))
        return Attach(word, wholeText, ids);
    if (!KeepsWordsWhole())
        part = part.substr(0, part.find('\''));
    if (const std::string_view capitals = util::CapitalsOfPlural(part); !capitals.empty())
        part = capitals;  // "les CDs": the plural is silent

    const bool mayBeSpelled = Data().m_g2p_pronounceability.IsLoaded() && Data().m_g2p_readings.IsLoaded();
    for (const WordPiece& piece : mayBeSpelled ? CutIntoPieces(Data().m_g2p_pronounceability, part) : std::vector<WordPiece>{{part, true}})
    {
        if (!piece.is_readable)
            m_utterance.SetPhonemesToWord(word, SpellCharacters(Data(), piece.text));
        else if (FindPronunciation(Data(), piece.text, word.m_g2p_pos, ids) ||
                 Data().m_g2p_last_lexicon.Find(std::string(piece.text).c_str(), word.m_g2p_pos, ids))
            Attach(word, wholeText, ids);
        else if (ids = Data().m_phonemes.FindAll(ReadLetters(Data(), piece.text, LANGUAGE_fr_FR)); !ids.empty())
        {
            Attach(word, piece.text, ids);
            word.m_from_rules = 1;
        }
    }
}

void CFrench::Pronounce(CWord& word)
{
    if (const std::string_view capitals = util::CapitalsOfPlural(word.m_text); word.m_word_type == WORD_spelled && !capitals.empty())
        return m_utterance.SetPhonemesToWord(word, SpellCharacters(Data(), capitals));
    if (PronounceAsAsked(m_utterance, Data(), word))
        return;

    const bool staysWhole = KeepsWordsWhole();
    std::string text = word.m_text;
    if (!staysWhole)
        std::erase(text, '-');
    std::vector<std::uint16_t> ids;
    if (FindPronunciation(Data(), word.m_text, word.m_g2p_pos, ids))
        return Attach(word, text, ids);
    for (std::string_view rest = text; !rest.empty();)
    {
        const std::size_t apostrophe = staysWhole ? rest.npos : rest.find('\'');
        const std::string_view part = rest.substr(0, apostrophe == rest.npos ? rest.npos : apostrophe + 1);
        PronouncePart(word, part, text);
        rest.remove_prefix(part.size());
    }
}

std::uint32_t CFrench::G2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        Pronounce(*word);
    return 0;
}

// ---- Syllables, phrases, labels ----

std::uint32_t CFrench::Syllabify()
{
    const auto endsBehind = [&](const SyllablePlace& at) {
        if (!at.has_vowel || at.vowels_left == 0)
            return false;
        const auto [next, second, third] = at.next;
        if (!bVowel(at.phoneme.m_id) || bVowel(next) || bVowel(second))
            return true;
        if (bFricative(second) || bNasal(second) || bPlosive(second))
            return false;
        return bFricative(next) || bPlosive(next) || (!bGlide(next) && bGlide(second));
    };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        MarkVowels(*this, *word);
        CutWord(m_utterance, *word, [&](std::uint16_t id) { return bVowel(id); }, endsBehind);
    }
    return 0;
}

std::uint32_t CFrench::PhraseBreak()
{
    BuildPhrases(m_utterance, PhraseEnd::AtAnyMark);
    return 0;
}

// The last full vowel of each word is stressed, but small words lean on the next one.
std::uint32_t CFrench::PostPhraseBreak()
{
    const auto hasFullVowel = [&](const CSyllable& syllable) {
        for (const CPhoneme* phoneme = syllable.m_first_child; phoneme; phoneme = phoneme->m_next_sibling)
            if (bVowel(phoneme->m_id) && phoneme->m_id != m_sounds[french::AX])
                return true;
        return false;
    };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (TagClassOf(*word) != kFrenchContent && word->m_child_count == 1 && word->m_next_sibling)
            continue;
        CSyllable* syllable = word->m_last_child;
        while (syllable && !hasFullVowel(*syllable))
            syllable = syllable->m_prev_sibling;
        if (syllable)
            syllable->m_stress = 1;
    }
    return 0;
}

std::uint32_t CFrench::GenerateLabel()
{
    return WriteLabels(m_context, kFrenchLabels);
}

bool CFrench::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view, std::size_t)
{
    return false;
}

bool CCAFrench::bFricative(std::uint16_t id) const
{
    return KindOf(id) == 0x4300 && id != m_sounds[french::R];
}

}
