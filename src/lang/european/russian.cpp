#include "lang/european/russian.h"

#include "frontend/labels/label_layout.h"
#include "frontend/language_data.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/tree_models.h"
#include "lang/european/labels.h"
#include "lang/european/voicing.h"
#include "lang/european/word_lists.h"
#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <vector>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::size_t kModels = 0;         // the tree that tags words and finds pauses
constexpr std::size_t kEnglishLetters = 1;  // the second reader of letters
constexpr std::size_t kEnglishWords = 0, kRussianInLatin = 1;  // lexicons: the second one has "olga" among words in its own letters

// The names of English letters, as Russians say them: "ди ви ди".
constexpr const char* kLetterNames[] = {
    "e1 j", "b i1", "s i1", "d i1", "i1", "e1 f", "d Z i1", "e1 j tS'", "a1 j", "d Z e1 j", "k e1 j", "e1 l'", "e1 m",
    "e1 n", "o1 u0", "p i1", "k j u1", "a1 r", "e1 s", "t i1", "j u1", "v i1", "d a1 b l' j u0", "e1 k s", "u0 a1 j", "z e1 t"};

void Append(std::string& names, std::string_view more)
{
    names.append(names.empty() || more.empty() ? "" : " ").append(more);
}

// Only the last letter is stressed.
std::string SpellEnglish(std::string_view word)
{
    std::string names;
    for (const char letter : word)
    {
        std::ranges::replace(names, '1', '0');
        Append(names, kLetterNames[util::AsciiSmall(letter) - 'a']);
    }
    return names;
}

constexpr HangulSound kHangulInitials[] = {
    {U"ㄱ", "g"}, {U"ㄲ", "k"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸ", "t"}, {U"ㄹ", "r"}, {U"ㅁ", "m'"}, {U"ㅂ", "b"}, {U"ㅃㅍ", "p"},
    {U"ㅅ", "S"}, {U"ㅆ", "s"}, {U"ㅈ", "Z"}, {U"ㅉ", "z"}, {U"ㅊ", "tS'"}, {U"ㅋ", "k x"}, {U"ㅌ", "t x"}, {U"ㅎ", "x"}};
constexpr HangulSound kHangulVowels[] = {
    {U"ㅏ", "a1"}, {U"ㅐㅔ", "e1"}, {U"ㅑ", "j a1"}, {U"ㅒㅖ", "j e1"}, {U"ㅓㅗ", "o1"}, {U"ㅕㅛ", "j o1"}, {U"ㅘ", "u0 a0"}, {U"ㅙㅚ", "o0 e0"},
    {U"ㅜㅡ", "u1"}, {U"ㅝ", "u0 o0"}, {U"ㅞ", "u0 e1"}, {U"ㅟ", "u0 i0"}, {U"ㅠ", "j u1"}, {U"ㅢ", "u0 i1"}, {U"ㅣ", "i1"}};
constexpr HangulSound kHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄳ", "k s"}, {U"ㄴㄶㅇ", "n"}, {U"ㄵ", "n Z"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"}, {U"ㅁ", "m'"},
    {U"ㅂㅄ", "b"}, {U"ㅅㅈㅊㅌ", "t"}, {U"ㅆ", "t s"}, {U"ㅍ", "p"}};
constexpr HangulSounds kHangul = {kHangulInitials, kHangulVowels, kHangulFinals};

enum Sound : std::size_t { V = 7, SoftV = 19, FirstVoiceless = 22, LastVoiceless = 26, FirstEnglish = 27 };
constexpr std::string_view kSounds =
    "p b t d k g f v s z S Z p' b' t' d' k' g' f' v' s' z' x x' ts tS' S' "
    "A0 A1 E1 I0 I1 O0 O1 U0 U1 JU0 JU1 AR EI0 EI1 AI0 AI1 AU0 AU1 OI EA0 EA1 IA UA0 UA1";
constexpr std::size_t kPairs = 11;

// How Russians say the English ones, in their order.
constexpr const char* kRussianForEnglish[] = {
    "a0", "a1", "e1", "i0", "i1", "o0", "o1", "u0", "u1", "j u0", "j u1", "a0 r", "e1 i0", "e1 i1", "a1 i0", "a0 i1",
    "a1 u0", "a1 u1", "o0 i0", "e0 a0", "e0 a1", "i0 a0", "u0 a0", "u0 a1"};

constexpr const char* kPrepositions[] = {"без", "в", "из", "к", "над", "об", "от", "перед", "под", "с", "через"};

// They are said as one with the word before them, whose last sound takes their voice: "так же".
constexpr const char* kVoicedParticles[] = {"бы", "же"};

// What a word that begins so does to the preposition before it. v leaves that to the next
// sound: "с вами" has an s, "с вдовой" a z.
Voicing VoicingOf(const CNamedSounds& sounds, const CPhoneme* phoneme)
{
    const CVoicingPairs pairs(sounds, kPairs);
    while (phoneme && sounds.IsOneOf(phoneme->m_id, {V, SoftV}))
        phoneme = phoneme->m_next;
    if (!phoneme)
        return Voicing::None;
    if (pairs.IsVoiced(phoneme->m_id))
        return Voicing::Voice;
    const bool isVoiceless = pairs.IsVoiceless(phoneme->m_id) || sounds.IsAmong(phoneme->m_id, FirstVoiceless, LastVoiceless);
    return isVoiceless ? Voicing::Devoice : Voicing::None;
}

std::size_t CountVowelLetters(std::string_view text)
{
    constexpr std::u32string_view kVowelLetters = U"аеёиоуыэюя";
    return static_cast<std::size_t>(std::ranges::count_if(util::CharactersOf(util::SmallLetters(text)), [&](const util::Character& letter) {
        return kVowelLetters.find(letter.m_code) != kVowelLetters.npos;
    }));
}

// Whether a word that nobody listed is an abbreviation that can't be read: "РДТТ" and "ЦСУ", but not "НАТО".
// letters.txt tells such things for Latin letters only.
bool IsSpelled(std::string_view word)
{
    constexpr std::string_view kVowelLetters = "АЕЁИОУЫЭЮЯ", kBehindAny = "РЛМНВ", kSibilants = "СШ", kBehindSibilants = "ТПК";
    constexpr std::size_t kLetter = 2, kShort = 4;  // bytes; letters
    const auto has = [](std::string_view letters, std::string_view letter) { return letters.find(letter) != letters.npos; };
    const std::size_t letters = word.size() / kLetter;
    const std::string last(word.substr(word.size() - std::min(word.size(), kLetter)));
    if (letters < 2 || util::SmallLetters(last) == last)
        return false;
    const std::string_view first = word.substr(0, kLetter), second = word.substr(kLetter, kLetter);
    const bool beginsAsWord = has(kVowelLetters, first) || has(kVowelLetters, second) || has(kBehindAny, second) || (has(kSibilants, first) && has(kBehindSibilants, second));
    return (letters <= kShort && !beginsAsWord) || !HasLetterOf(U"аеёиоуыэюяaeiouy", word);
}

}

CRussian::CRussian(Context& context) : CLanguageDependent(context, LEXER_plain, kSounds) {}

void CRussian::_SetPhonemeInfo()
{
    m_phoneme_info = {.semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x8100};
}

std::uint32_t CRussian::PreTokenize()
{
    m_stress_marks.Read(m_utterance.Pieces());
    return kStepNotHandled;
}

// Other characters beside the Latin letters are dropped: "iPhone-15" is "iPhone".
std::uint32_t CRussian::PrePoSTag()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_word_type == WORD_phonemes || word->m_word_type == WORD_spelled)
            continue;
        std::string names;
        const std::string& text = word->m_text;
        for (auto begin = std::ranges::find_if(text, util::IsAsciiLetter); begin != text.end();)
        {
            const auto end = std::find_if_not(begin, text.end(), util::IsAsciiLetter);
            Append(names, ReadEnglishWordToCyrillicWord({begin, end}, word->m_g2p_pos));
            begin = std::find_if(end, text.end(), util::IsAsciiLetter);
        }
        if (!names.empty())
        {
            word->m_pronunciation = names;
            word->m_word_type = WORD_phonemes;
        }
        else if (IsSpelled(text) && !IsKnownWord(Data(), text, word->m_g2p_pos))
            word->m_word_type = WORD_spelled;
    }
    ReadHangulWords(m_utterance, kHangul);
    return 0;
}

std::string CRussian::ReadEnglishWordToCyrillicWord(std::string_view word, std::uint8_t pos) const
{
    std::string names;
    std::vector<std::uint16_t> ids;
    if (const std::string_view capitals = util::CapitalsOfPlural(word); !capitals.empty())
        return SpellEnglish(capitals) + " s";
    // Letters and short capitals are spelled though the lexicon knows "us".
    constexpr std::size_t kShort = 3;
    const bool isShort = word.size() == 1 || (word.size() <= kShort && std::ranges::all_of(word, util::IsAsciiCapital));
    const auto isFoundIn = [&](std::size_t lexicon) { return Data().m_g2p_lexicons[lexicon].Find(std::string(word).c_str(), pos, ids); };
    if (isShort || !(isFoundIn(kRussianInLatin) || isFoundIn(kEnglishWords)))
    {
        if (isShort || word.find_first_of("aeiouyAEIOUY") == word.npos)
            return SpellEnglish(word);
        ids = Data().m_phonemes.FindAll(Data().m_letter_to_sound[kEnglishLetters].Process(word, m_context.language));
    }
    // No last consonant has a voice: "YouTube", "Records".
    const CVoicingPairs pairs(m_sounds, kPairs);
    for (auto last = ids.rbegin(); last != ids.rend() && (pairs.IsVoiced(*last) || pairs.IsVoiceless(*last)); ++last)
        if (const std::uint16_t partner = pairs.PartnerFor(*last, Voicing::Devoice))
            *last = partner;
    for (const std::uint16_t id : ids)
    {
        const std::size_t place = m_sounds.PlaceOf(id);
        const bool isEnglish = place != CNamedSounds::kNone && place >= FirstEnglish;
        Append(names, isEnglish ? kRussianForEnglish[place - FirstEnglish] : Data().m_phonemes.FindNames(std::span(&id, 1)));
    }
    return names;
}

std::uint32_t CRussian::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[kModels], {.classes = 46, .numbers = kPortugueseNumbers, .class_feature = 33});
}

std::uint32_t CRussian::PreG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (const std::optional<std::size_t> place = m_stress_marks.Next(word->m_text); place && word->m_word_type == WORD_read && !IsStressedAt(*word, *place))
        {
            word->m_pronunciation = ReadStressedAt(word->m_text, *place);
            word->m_word_type = word->m_pronunciation.empty() ? WORD_read : WORD_phonemes;
        }
    return 0;
}

// Whether the lexicons stress the vowel that begins there, too.
bool CRussian::IsStressedAt(const CWord& word, std::size_t place) const
{
    std::vector<std::uint16_t> ids;
    if (!FindPronunciation(Data(), word.m_text, word.m_g2p_pos, ids))
        return false;
    std::erase_if(ids, [&](std::uint16_t id) { return !bVowel(id); });
    const std::size_t before = CountVowelLetters(std::string_view(word.m_text).substr(0, place));
    return before < ids.size() && bVowelStress1(ids[before]);
}

std::string CRussian::ReadStressedAt(std::string_view word, std::size_t place) const
{
    std::string marked(word);
    marked.insert(place, CWordStress::kMarks[0]);
    std::string names = Data().m_letter_to_sound[0].Process(marked, m_context.language);
    // Most texts write "ё" without its dots, but never with an accent.
    const std::string_view vowel = word.substr(place);
    if (const std::size_t yo = names.find("o1"); yo != names.npos && (vowel.starts_with("е") || vowel.starts_with("Е")))
        names[yo] = 'e';
    return names;
}

std::uint32_t CRussian::PostG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!word->m_last_phoneme)
            continue;
        const bool isLast = !word->m_next || IsBeforePause(*word);
        std::uint16_t& last = word->m_last_phoneme->m_id;
        const std::uint16_t partner = CVoicingPairs(m_sounds, kPairs).PartnerFor(last, isLast ? Voicing::Devoice : VoicingOf(m_sounds, word->m_last_phoneme->m_next));
        if (partner == 0)  // as for most words, so that few are compared
            continue;
        const bool isPreposition = word->m_word_type == WORD_read && IsOneOf(*word, kPrepositions);
        if (isPreposition || (!isLast && IsOneOf(*word->m_next, kVoicedParticles)))
            last = partner;
    }
    return 0;
}

std::uint32_t CRussian::PhraseBreak()
{
    if (const std::uint32_t result = PredictBreaks(m_utterance, Data().m_trees[kModels], {.trees = 44, .class_feature = 33, .knows_clauses = true}))
        return result;
    BuildPhrases(m_utterance, PhraseEnd::AtAnyMark);
    return 0;
}

std::uint32_t CRussian::GenerateLabel()
{
    return WriteLabels(m_context, kRussianLabels);
}

}
