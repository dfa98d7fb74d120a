#include "lang/asian/hindi.h"

#include "frontend/language_data.h"
#include "frontend/text/devanagari.h"
#include "frontend/text/token_types.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/syllables.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_pieces.h"
#include "lang/asian/hindi_pronunciation.h"
#include "lang/asian/labels.h"
#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr std::size_t kTagTree = 0;
constexpr std::string_view kTypedMark = "ƒ";  // patterns.txt puts it before Latin words that aren't English

constexpr HangulSound kInitials[] = {
    {U"ㄱㄲ", "g"}, {U"ㄴ", "n"}, {U"ㄷㄸ", "d"}, {U"ㄹ", "l"}, {U"ㅁ", "m"}, {U"ㅂㅃ", "b"}, {U"ㅅㅆ", "s"}, {U"ㅈㅉ", "j"},
    {U"ㅊ", "jh"}, {U"ㅋ", "k"}, {U"ㅌ", "t"}, {U"ㅍ", "p"}, {U"ㅎ", "h"}};
constexpr HangulSound kVowels[] = {
    {U"ㅏ", "a"}, {U"ㅐㅔ", "e"}, {U"ㅑ", "i a"}, {U"ㅒㅖ", "i e"}, {U"ㅓ", "o"}, {U"ㅕㅛ", "i o"}, {U"ㅗ", "a u"}, {U"ㅘ", "o a"},
    {U"ㅙㅚ", "o e"}, {U"ㅜㅡ", "u"}, {U"ㅝ", "u o"}, {U"ㅞ", "u e"}, {U"ㅟ", "u i"}, {U"ㅠ", "i u"}, {U"ㅢ", "i i"}, {U"ㅣ", "i"}};
constexpr HangulSound kFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄳ", "k s"}, {U"ㄴㄶ", "n"}, {U"ㄵ", "n j"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"}, {U"ㅁ", "m"},
    {U"ㅂㅄ", "b"}, {U"ㅅㅆ", "t", "s"}, {U"ㅇ", "ng~"}, {U"ㅈㅊㅌ", "t"}, {U"ㅍ", "p"}};

// Endings tell parts of speech. The first that fits counts.
constexpr const char* kEndings[] = {
    "aauun:gaa", "aauun:gii", "aaiyaan:ha", "aaiyaan:", "aaen:gii", "uun:gaa", "uun:gii", "aaiyon:", "iyaan:ha", "aatiin:", "aaen:ge",
    "ataaen:", "ataaon:", "anaaen:", "anaaon:", "iyaan:", "aaegaa", "atiin:", "aaegii", "en:gii", "aaiin:", "aaogii", "aakara", "aaen:",
    "aaon:", "iyon:", "aayaa", "aataa", "en:ge", "aan:ha", "aatii", "uaan:", "aaoge", "akara", "aanaa", "ataa", "aane", "egaa", "atii",
    "egii", "iin:", "aaii", "aate", "aan:", "anaa", "anii", "ogii", "aaie", "uen:", "uon:", "ate", "en:", "on:", "oge", "aao", "ane", "ie"};

const char* EndingOf(const std::string& word)
{
    const auto ending = std::ranges::find_if(kEndings, [&](const char* text) { return word.ends_with(text); });
    return ending != std::end(kEndings) ? *ending : "******";
}

// Sounds of the syllables below; those that are written alike stand together. The last three are only written by
// hindi_pronunciation.cpp.
enum Sound : std::size_t { K, LastK, G, LastG, H, LastH, R, LastR, N, LastN = N + 2, L, LastL = L + 2, E, LastE, O, LastO, T, P, M, Y, S, A, AA, II, AI, AU, EN, IIN };
constexpr std::string_view kSounds = "k k~ g g~ h h: r r' n n~ n: l l~ l: e e~ o o~ t p m y s a aa ii ai au en: iin: nd~ nj~ ng~";

struct SoundRange
{
    constexpr SoundRange(Sound one) : first(one), last(one) {}
    constexpr SoundRange(Sound from, Sound to) : first(from), last(to) {}
    bool Has(std::size_t sound) const { return first <= sound && sound <= last; }

    Sound first, last;
};

// Syllables at the end of words that the voice knows by name.
struct NamedSyllable
{
    const char* name;
    SoundRange begin, vowel;
    std::size_t end = CNamedSounds::kNone;
};
constexpr NamedSyllable kNamedSyllables[] = {
    {"men", M, EN}, {"keh", {K, LastK}, {E, LastE}}, {"kiy", {K, LastK}, II}, {"neh", {N, LastN}, {E, LastE}}, {"seh", S, {E, LastE}},
    {"kaa", {K, LastK}, AA}, {"kow", {K, LastK}, {O, LastO}}, {"paxr", P, A, R}, {"riy", {R, LastR}, II}, {"yaa", Y, AA}, {"awr", AU, R}, {"yax", Y, A},
    {"thaa", T, AA}, {"naa", {N, LastN}, AA}, {"siy", S, II}, {"kaxr", {K, LastK}, A, R}, {"niy", {N, LastN}, II}, {"liy", {L, LastL}, II},
    {"hiin", {H, LastH}, IIN}, {"thiy", T, II}, {"hax", {H, LastH}, A}, {"hay", {H, LastH}, AI}, {"giy", {G, LastG}, II}, {"gaa", {G, LastG}, AA}};

const char* NameOf(const CNamedSounds& sounds, const CSyllable* syllable)
{
    constexpr const char* kOther = "others";
    if (!syllable || syllable->m_child_count < 2)
        return kOther;
    const CPhoneme* const second = syllable->m_first_child->m_next_sibling;
    const CPhoneme* const third = second->m_next_sibling;
    const std::size_t begin = sounds.PlaceOf(syllable->m_first_child->m_id), vowel = sounds.PlaceOf(second->m_id);
    const auto named = std::ranges::find_if(kNamedSyllables, [&](const NamedSyllable& row) {
        return row.begin.Has(begin) && row.vowel.Has(vowel) && (third ? row.end != CNamedSounds::kNone && third->m_id == sounds[row.end] : row.end == CNamedSounds::kNone);
    });
    return named != std::end(kNamedSyllables) ? named->name : kOther;
}

// The syllable to stress, by the length of the vowels; null for none.
CSyllable* StressedSyllable(const CWord& word)
{
    enum Length : std::uint16_t { Short = 0x100, Long = 0x200, Loose = 0x700, Whole = 0xF00 };
    std::array<std::uint16_t, 3> vowels = {};
    CSyllable* syllable = word.m_first_child;
    for (std::uint16_t& vowel : vowels)
    {
        vowel = syllable && syllable->m_nucleus ? syllable->m_nucleus->m_id : std::uint16_t{0};
        syllable = syllable ? syllable->m_next_sibling : nullptr;
    }
    const auto length = [&](std::size_t i, Length mask) { return vowels[i] & mask; };
    CSyllable* const first = word.m_first_child;
    switch (word.m_child_count)
    {
    case 0:
        return nullptr;
    case 1:
        return first;
    case 2:
        switch (length(0, Whole))
        {
        case 0x200: return length(1, Whole) == Long ? first : nullptr;
        case 0x900: case 0xA00: case 0xC00: return first;
        case 0x100: return length(1, Whole) == Short ? first : length(1, Loose) == Long ? word.m_last_child : nullptr;
        default: return nullptr;
        }
    case 3:
        if (length(0, Loose) == Long)
            return length(1, Loose) == Short && length(2, Loose) == Long ? first : nullptr;
        return length(0, Loose) == Short && length(1, Loose) == Long && length(2, Loose) == Long ? word.m_last_child : nullptr;
    default:
        return word.m_last_child->m_prev_sibling;
    }
}

// "यह Door खोलो" and "Follow me": English words that look like Hindi ones typed in Latin letters are these only beside others
// that must be Hindi, as in "ghar se door".
void ReadLookAlikes(CUtterance& utterance, const CLanguageData& data)
{
    constexpr std::uint32_t kTypedHindi = 40, kLookAlikes = 41;  // tables

    for (CToken* first = utterance.m_tokens.m_first; first;)
    {
        const auto isDevanagari = [](const CToken* token) { return token->m_type == T_IT3; };
        bool isHindi = false;
        CToken* end = first;
        for (; end && !isDevanagari(end); end = end->m_next)
            isHindi |= end->m_type == T_LATIN && data.m_lexicon.Find(kTypedHindi, end->m_text) && !data.m_lexicon.Find(kLookAlikes, end->m_text);
        for (CToken* token = first; token != end && !isHindi; token = token->m_next)
            if (const auto english = token->m_type == T_LATIN ? data.m_lexicon.Find(kLookAlikes, token->m_text) : std::nullopt)
            {
                token->m_text = *english;
                token->m_type = T_IT3;
            }
        first = end ? end->m_next : nullptr;
    }
}

std::string SyllablesOf(const CWord* word) { return word ? std::to_string(word->m_child_count) : "0"; }
std::string EndOf(const CWord* word) { return word && !word->m_morphemes.empty() ? word->m_morphemes.back().m_text : "0"; }

}

CHindi::CHindi(Context& context) : CLanguageDependent(context, LEXER_plain, kSounds) {}

void CHindi::_SetPhonemeInfo()
{
    m_phoneme_info = {.vowel = 0x8000, .consonant = 0x4000, .schwa = 0x2000};
}

// Two trees, each with its size in front.
std::uint32_t CHindi::_Load()
{
    if (const std::uint32_t result = CLanguageDependent::_Load())
        return result;
    const frontend::CBlock& block = Data().m_additional;
    if (block.empty())
        return kHindiNoTrees;
    util::CByteReader in(block.Bytes());
    for (CClassTree* const tree : {&m_breaks, &m_accents})
    {
        std::uint16_t size = 0;
        std::span<const std::byte> data;
        if (!in.Read(size) || !in.Take(size, data) || !tree->Load(data))
            return kHindiBadTrees;
    }
    return in.Remaining() == 0 ? 0 : kHindiBadTrees;
}

std::uint32_t CHindi::PostTokenize()
{
    WriteTokensInIT3(m_utterance);
    ReadLookAlikes(m_utterance, Data());
    return 0;
}

std::uint32_t CHindi::PrePoSTag()
{
    ReadHangulWords(m_utterance, {kInitials, kVowels, kFinals});
    return 0;
}

// Trees vote for each part of speech.
std::uint32_t CHindi::PoSTag()
{
    constexpr std::uint32_t kTags = 6, kTrees = 5;
    constexpr std::uint8_t kFirstHindiTag = 2;

    const CDecisionTree& tree = Data().m_trees[kTagTree];
    if (!tree.IsLoaded())
        return kTaggerNoTree;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        const CWord* const before = word->m_prev;
        const CWord* const earlier = before ? before->m_prev : nullptr;
        std::array<TreeFeature, 8> features = {
            "PoS", 0u, 0u, word->m_text.c_str(), word->m_next ? word->m_next->m_text.c_str() : "XXX",
            std::uint32_t{before ? before->m_pos : std::uint8_t{0}}, std::uint32_t{earlier ? earlier->m_pos : std::uint8_t{0}}, EndingOf(word->m_text)};
        std::array<float, kTags> votes = {};
        for (std::uint32_t tag = 0; tag < kTags; ++tag)
            for (std::uint32_t part = 0; part < kTrees; ++part)
            {
                features[1] = tag;
                features[2] = part;
                std::string_view leaf;
                float vote = 0;
                const std::uint32_t result = tree.Do(leaf, features);
                if (result != 0 && result != kTreeNoDecision)
                    return result;
                if (result == 0 && !ReadVote(leaf, vote))
                    return kTaggerBadAnswer;
                votes[tag] += vote;
            }
        word->m_pos = static_cast<std::uint8_t>(kFirstHindiTag + (std::ranges::max_element(votes) - votes.begin()));
    }
    return 0;
}

std::uint32_t CHindi::PreG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type != WORD_phonemes && word->m_text.find_first_of("AEIOUYaeiouy") == std::string::npos)
            word->m_word_type = WORD_spelled;
    return 0;
}

std::uint32_t CHindi::G2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        Pronounce(*word);
    return 0;
}

void CHindi::Pronounce(CWord& word)
{
    const CLanguageData& data = Data();
    if (PronounceAsAsked(m_utterance, data, word))
        return;
    std::vector<std::uint16_t> ids;
    if (FindPronunciation(data, word.m_text, word.m_g2p_pos, ids))
        return m_utterance.SetPhonemesToWord(word, ids);

    const bool isTyped = word.m_text.starts_with(kTypedMark);
    std::string text = word.m_text.substr(isTyped ? kTypedMark.size() : 0);
    std::erase(text, '-');
    for (std::string_view rest = text; !rest.empty();)
    {
        const std::size_t apostrophe = std::min(rest.find('\''), rest.size());
        const std::size_t size = std::min(apostrophe + 1, rest.size());
        if (FindPronunciation(data, rest.substr(0, size), word.m_g2p_pos, ids))
            m_utterance.SetPhonemesToWord(word, ids);
        else
            PronouncePiece(word, rest.substr(0, apostrophe), isTyped);
        rest.remove_prefix(size);
    }
}

// What no lexicon has whole: letters that make no word are spelled.
void CHindi::PronouncePiece(CWord& word, std::string_view piece, bool isTyped)
{
    const CLanguageData& data = Data();
    constexpr std::size_t kLongestInitials = 3;
    if (isTyped && piece.size() <= kLongestInitials && std::ranges::all_of(piece, [](char letter) { return util::IsAsciiCapital(letter); }))
        return m_utterance.SetPhonemesToWord(word, SpellCharacters(data, piece));
    const bool isJudged = data.m_g2p_pronounceability.IsLoaded() && data.m_g2p_readings.IsLoaded();
    for (const WordPiece& part : isJudged ? CutIntoPieces(data.m_g2p_pronounceability, piece) : std::vector<WordPiece>{{piece, true}})
    {
        std::vector<std::uint16_t> ids;
        if (!part.is_readable)
            ids = SpellCharacters(data, part.text);
        else if ((part.text.size() == piece.size() || !FindPronunciation(data, part.text, word.m_g2p_pos, ids)) &&
                 !data.m_g2p_last_lexicon.Find(std::string(part.text).c_str(), word.m_g2p_pos, ids))
        {
            ids = isTyped ? ReadTypedHindi(data, part.text) : ReadHindi(data, part.text);
            word.m_from_rules = 1;
        }
        m_utterance.SetPhonemesToWord(word, ids);
    }
}

std::uint32_t CHindi::Syllabify()
{
    const auto isVowel = [&](std::uint16_t id) { return bVowel(id); };
    const auto isConsonant = [&](std::uint16_t id) { return bConsonant(id); };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        CutWord(m_utterance, *word, isVowel, [&](const SyllablePlace& at) {
            const std::uint16_t next = at.next[0], second = at.next[1];
            if (isVowel(at.phoneme.m_id))
                return isVowel(next) || (isConsonant(next) && isVowel(second));
            return isConsonant(at.phoneme.m_id) && isConsonant(next) && (isConsonant(second) || (isVowel(second) && at.phoneme.m_position > 1));
        });
    return 0;
}

std::uint32_t CHindi::PostSyllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (CSyllable* const stressed = StressedSyllable(*word))
            stressed->m_stress = 1;
        word->m_morphemes.push_back({.m_text = NameOf(m_sounds, word->m_last_child), .m_tag = 1});
    }
    return 0;
}

const char* CHindi::TagOf(const CWord* word) const
{
    const char* const tag = word ? Data().m_pos_tags.Find(word->m_pos) : "0";
    return tag ? tag : "";
}

std::uint32_t CHindi::PhraseBreak()
{
    std::uint32_t sincePause = 0;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        const CWord* const before = word->m_prev;
        const CWord* const next = word->m_next;
        if (word->m_break == BREAK_unset)
        {
            const std::array<std::string, 10> features = {
                EndOf(next), EndOf(word), TagOf(before), EndOf(before), TagOf(word), SyllablesOf(next), TagOf(next), std::to_string(sincePause),
                SyllablesOf(before), SyllablesOf(word)};
            word->m_break = m_breaks.Ask(features) == "B" && before && next ? BREAK_minor : BREAK_none;
        }
        sincePause = word->m_break == BREAK_major ? 0 : sincePause + 1;
    }
    BuildPhrases(m_utterance, PhraseEnd::AtPauseOfItsKind);
    return 0;
}

std::uint32_t CHindi::Tone()
{
    std::uint32_t earlier = 0;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next, ++earlier)
    {
        const std::array<std::string, 6> features = {
            SyllablesOf(word), TagOf(word), TagOf(word->m_prev), std::to_string(m_utterance.m_words.m_count - earlier), std::to_string(earlier), TagOf(word->m_next)};
        if (m_accents.Ask(features) != "N")
            word->m_accent = 1;
    }
    return 0;
}

std::uint32_t CHindi::GenerateLabel()
{
    return WriteLabels(m_context, kHindiLabels);
}

}
