#include "lang/asian/vietnamese.h"

#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/text/token_types.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_lattice.h"
#include "frontend/words/word_pieces.h"
#include "lang/asian/labels.h"
#include "lang/asian/syllable_marks.h"
#include "lang/asian/vietnamese_letters.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr std::uint32_t kLetters = 0x3000;  // the language whose letters words have
constexpr std::uint8_t kNoTone = 'X';
constexpr std::uint8_t kEnglishTone = '9';
constexpr std::uint8_t kRisingTone = '3';

// Words that don't end a sentence with their stop.
constexpr const char* kAbbreviations[] = {"dr", "gov", "mr", "mrs", "ms", "mt", "prof", "rep", "st", "vs"};

// How usual each part of speech is at the beginning of a sentence; and behind others, but
// for the first few pairs.
constexpr std::size_t kClasses = 25;
constexpr std::array<float, kClasses> kFirst = {
    -1.4461324f, -3.6506743f, -1.1129951f, -1.0031393f, -1.6860482f, -2.7933419f, -2.247363f, -3.243189f, -1.7021527f, -1.5217727f, -0.58610827f, -1.1427287f, -1.2988781f,
    -1.1977301f, -2.880641f, -5.0028567f, -1.6439707f, -1.7108225f, -1.1681819f, -1.3335866f, -2.6694098f, -2.7801404f, -2.082212f, -1.0251561f, 0};
constexpr auto kPairs = [] {
    std::array<float, kClasses * kClasses> pairs{};
    for (std::size_t i = 0; i < pairs.size(); ++i)
        pairs[i] = kFirst[i % kClasses];
    std::ranges::copy(std::array{-1.1724808f, -1.8438313f, -0.8903797f, -0.851505f}, pairs.begin());
    return pairs;
}();
constexpr LatticeSettings kDictionary = {
    .units = RunUnits::Syllables,
    .untagged = [](std::size_t) { return UntaggedWord{11, -10}; },
    .first = kFirst,
    .pairs = kPairs,
    .continues_sentence = false,
};

// "đđv": letters beyond a to z count as vowels, but đ isn't one.
bool IsUnreadableWithD(const CLanguageData& data, std::string_view text)
{
    std::string plain;
    for (const util::Character& letter : util::CharactersOf(text))
        plain.append(letter.m_code == U'đ' ? "d" : letter.m_text);
    return plain.size() < text.size() && IsUnreadable(data, plain);
}

// "FBI".
bool IsAbbreviation(const CLanguageData& data, std::string_view text)
{
    return text.size() > 1 && std::ranges::all_of(text, util::IsAsciiCapital) && IsUnreadable(data, text);
}

bool IsInCapitals(std::string_view text)
{
    return text.size() > 1 && std::ranges::all_of(util::CharactersOf(text), [](const util::Character& letter) { return UNICODE_GetLowerCase(letter.m_code) != letter.m_code; });
}

// Whether a word may be Vietnamese, with or without its marks: "CẤM", "CAM".
bool IsSyllable(std::string_view text)
{
    const std::string small = util::SmallLetters(text);
    return b_Vietnamese_Word(small) || std::ranges::any_of(util::CharactersOf(small), [](const util::Character& letter) { return letter.m_text.size() > 1 && letter.m_code != U'đ'; });
}

bool IsPlain(std::string_view text)
{
    return std::ranges::none_of(text, [](char c) { return static_cast<std::uint8_t>(c) >= 0x80; });
}

struct Syllable
{
    std::string text;
    bool is_typed = true;  // and not said for a number, a sign or a short form
};

// The syllables of a row as they are written, where people left their accents out: "Em khong ve" is "em không về". Most plain
// ones are syllables, too, or words of other languages, as in "nhạc rap". So they only change in a row without any accent, of
// which most may be Vietnamese, and if others there tell: one that can't be else, several that make a word, or many that
// would be rare without accents.
void WriteAccents(const CLanguageData& data, std::vector<Syllable>& row)
{
    constexpr std::uint32_t kSure = 40, kLikely = 41, kNames = 42;  // tables
    constexpr std::size_t kLongestWord = 3;           // syllables
    constexpr std::size_t kMany = 3;

    const auto together = [&](std::size_t from, std::size_t size) {
        std::string text = row[from].text;
        for (std::size_t i = from + 1; i < from + size; ++i)
            text.append("_").append(row[i].text);
        return data.m_lexicon.Find(kLikely, text);
    };
    std::vector<std::string> written;
    bool tells = false;
    std::size_t changed = 0, foreign = 0;
    while (written.size() < row.size())
    {
        const std::size_t i = written.size();
        const std::string& text = row[i].text;
        const bool isLetter = i > 0 && text.size() == 1 && util::IsAsciiCapital(text[0]);  // "lop 5A"
        if (!row[i].is_typed || isLetter || !IsPlain(text))
        {
            written.push_back(text);
            continue;
        }
        std::optional<std::string_view> word;
        for (std::size_t size = std::min(kLongestWord, row.size() - i); size > 1 && !word; --size)
            word = together(i, size);
        // Words may share a syllable: "trời mưa" and "mưa to".
        if (const auto shared = i > 0 && !word ? together(i - 1, 2) : std::nullopt; shared && shared->starts_with(written.back() + "_"))
            word = shared->substr(written.back().size() + 1);
        if (word)
        {
            for (std::string_view rest = *word; !rest.empty();)
            {
                written.emplace_back(rest.substr(0, rest.find('_')));
                rest.remove_prefix(std::min(written.back().size() + 1, rest.size()));
            }
            tells = true;
            continue;
        }
        const bool isName = i > 0 && text.size() > 1 && util::IsAsciiCapital(text[0]) && util::IsAsciiSmall(text[1]);  // "Toi la Lan"
        const std::optional<std::string_view> sure = data.m_lexicon.Find(kSure, text), likely = data.m_lexicon.Find(kLikely, text);
        const std::optional<std::string_view> accented = isName ? data.m_lexicon.Find(kNames, text) : sure ? sure : likely;
        tells |= sure.has_value();
        changed += accented.has_value();
        foreign += !sure && !likely && !b_Vietnamese_Word(util::SmallLetters(text));
        written.emplace_back(accented.value_or(text));
    }
    if (foreign * 2 < row.size() && (tells || (changed >= kMany && changed * 2 >= row.size())))
        for (std::size_t i = 0; i < row.size(); ++i)
            row[i].text = written[i];
}

// Where "Bank" begins in "VPBank", or 0.
std::size_t BeginOfWordBehindAbbreviation(std::string_view text)
{
    const auto capitals = static_cast<std::size_t>(std::ranges::find_if_not(text, util::IsAsciiCapital) - text.begin());
    const bool hasWord = capitals > 2 && text.size() > capitals + 1 && std::ranges::all_of(text.substr(capitals), util::IsAsciiSmall);
    return hasWord ? capitals - 1 : 0;
}

// Letters at the end of a text.
std::string_view LastWordOf(std::string_view text)
{
    std::size_t begin = text.size();
    const auto isLetter = [&](std::size_t size) { return begin >= size && letter_len(text.substr(begin - size)) == size && text[begin - size] != '_'; };
    while (begin > 0)
    {
        const std::size_t size = isLetter(1) ? 1 : isLetter(2) ? 2 : isLetter(3) ? 3 : 0;
        if (size == 0)
            break;
        begin -= size;
    }
    return text.substr(begin);
}

// "K. sắm": the sentence goes on.
bool BeginsSmall(std::string_view behindStop)
{
    std::uint32_t letter = behindStop.starts_with(' ') ? util::FirstCharacter(behindStop.substr(1)).m_code : 0;
    return util::IsAnyLatin(UNICODE_GetType(&letter, 1)) && UNICODE_GetLowerCase(letter) == letter;
}

// Whether the text ends with one, before the first letter of a name: "ông H."
bool IsTitle(std::string_view text)
{
    constexpr std::string_view kTitles[] = {"anh", "bà", "bé", "cháu", "chị", "chú", "cô", "em", "ông", "thầy"};
    return text.ends_with(' ') && std::ranges::find(kTitles, util::SmallLetters(LastWordOf(text.substr(0, text.size() - 1)))) != std::end(kTitles);
}

}

CVietnamese::CVietnamese(Context& context) : CLanguageDependent(context, LEXER_vietnamese) {}

bool CVietnamese::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset)
{
    constexpr std::size_t kLongest = 4;  // bytes of an abbreviation

    const std::string word(LastWordOf(text.substr(0, offset)));
    if (word.size() == 1 && (IsTitle(text.substr(0, offset - word.size())) || BeginsSmall(text.substr(offset + 1))))
        return false;
    const auto isWord = [&](const char* abbreviation) { return STRICMP(word.c_str(), abbreviation) == 0; };
    return !word.empty() && (word.size() > kLongest || std::ranges::none_of(kAbbreviations, isWord)) &&
           !IsStopOfAbbreviation(Data(), {kAbbreviationTable}, text, offset);
}

// The last mark tells the kind of the sentence.
std::uint32_t CVietnamese::PreTokenize()
{
    const std::string& text = m_utterance.GetSentence();
    const std::size_t mark = text.find_last_of("?!.");
    m_utterance.m_sentence_type = mark == text.npos || text[mark] == '.' ? SENTENCE_statement : text[mark] == '?' ? SENTENCE_question : SENTENCE_exclamation;
    return kStepNotHandled;
}

// "VPBank" is an abbreviation and a word.
std::uint32_t CVietnamese::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    const std::string_view text = parameter.m_run_text;
    const std::size_t begin = parameter.m_run_word_type == WORD_read ? BeginOfWordBehindAbbreviation(text) : 0;
    if (begin == 0 || !IsAbbreviation(Data(), text.substr(0, begin)))
        return kStepNotHandled;
    AddNewWord(m_utterance, parameter, 0, begin);
    AddNewWord(m_utterance, parameter, begin, text.size()).m_break = parameter.m_run_break;
    return 0;
}

// The dictionary joins syllables to words, and makes their letters small.
std::uint32_t CVietnamese::PostNormalize()
{
    const auto isRead = [&](const CWord& word) { return word.m_word_type == WORD_read && !IsSpelled(word); };
    // What patterns say for numbers and short forms has accents, however people type.
    const std::string_view sentence = m_utterance.GetSentence();
    const auto sourceOf = [&](const CWord& word) {
        const auto begin = static_cast<std::size_t>(word.m_source.m_begin), end = static_cast<std::size_t>(word.m_source.m_end);
        return word.m_source.IsSet() && begin <= end && end <= sentence.size() ? sentence.substr(begin, end - begin) : std::string_view(word.m_text);
    };

    for (CWord* first = m_utterance.m_words.m_first; first;)
    {
        if (!isRead(*first))
        {
            first = first->m_next;
            continue;
        }
        std::vector<Syllable> syllables;
        bool isPlain = true;
        const CWord* last = first;
        for (const CWord* word = first;; word = word->m_next)
        {
            const std::string_view source = sourceOf(*word);
            isPlain &= IsPlain(source);
            const std::string& text = word->m_text;
            for (std::size_t begin = 0, end = 0; end != text.npos; begin = end + 1)
            {
                end = text.find(' ', begin);
                const std::string syllable = text.substr(begin, end - begin);
                syllables.push_back({syllable, source.find(syllable) != source.npos});
            }
            last = word;
            if (word->m_break != BREAK_unset || !word->m_next || !isRead(*word->m_next))
                break;
        }
        CWord* const behind = last->m_next;
        if (isPlain)
            WriteAccents(Data(), syllables);
        std::string row;
        for (const Syllable& syllable : syllables)
            row.append(row.empty() ? "" : " ").append(syllable.text);

        CUtterance found;
        const CToken token;
        if (const std::uint32_t result = AddDictionaryWords(found, {.m_run_text = row, .m_run_token = &token, .m_run_last = &token, .m_run_words = 1}, Data().m_trees[0], kDictionary))
            return result;
        CWord* word = first;
        for (const CWord* entry = found.m_words.m_first; entry && word != behind; entry = entry->m_next, word = word->m_next)
        {
            for (auto joints = std::ranges::count(entry->m_text, '_'); joints > 0 && word->m_next != behind; --joints)
            {
                word->m_source.Widen(word->m_next->m_source);
                word->m_break = word->m_next->m_break;
                word->m_break_ms = word->m_next->m_break_ms;
                m_utterance.DeleteWord(*word->m_next);
            }
            word->m_text = entry->m_text;
            word->m_pos = entry->m_pos;
            word->m_pos_class = entry->m_pos_class;
            word->m_pronunciation = entry->m_pronunciation;
        }
        first = behind;
    }
    return kStepNotHandled;
}

// "ACB", but not "MUA" in "MUA NHA".
bool CVietnamese::IsSpelled(const CWord& word) const
{
    const auto isSyllable = [](const CWord* other) { return other && IsInCapitals(other->m_text) && IsSyllable(other->m_text); };
    return IsAbbreviation(Data(), word.m_text) && !(isSyllable(&word) && (isSyllable(word.m_prev) || isSyllable(word.m_next)));
}

std::uint32_t CVietnamese::PreG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == WORD_read && (IsAbbreviation(Data(), word->m_text) || IsUnreadableWithD(Data(), word->m_text)))
            word->m_word_type = WORD_spelled;
    return 0;
}

std::uint32_t CVietnamese::G2P()
{
    // Rows of syllables are from the dictionary, and Vietnamese whatever their letters: "anh_em".
    const auto isEnglish = [](const CWord* word) { return word && word->m_text.find('_') == std::string::npos && b_English_Word(word->m_text); };
    const auto isLongEnglish = [&](const CWord* word) { return isEnglish(word) && word->m_text.size() > 1; };

    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (PronounceAsAsked(m_utterance, Data(), *word))
        {
            Syllabify_Vietnamese(*word);
            continue;
        }
        // A single letter is read as its neighbours are.
        if (isEnglish(word) && (word->m_text.size() > 1 || isLongEnglish(word->m_next) || isLongEnglish(word->m_prev)))
        {
            SetMarkedPhonemes(m_utterance, Data().m_phonemes, *word, G2P_English(word->m_text));
            CutLatinWord(m_utterance, *this, *word, {kEnglishTone, kEnglishTone, kEnglishTone});
            RaiseBeforeStops(*word);
            continue;
        }
        SetMarkedPhonemes(m_utterance, Data().m_phonemes, *word, G2P_Vietnamese(word->m_text));
        Syllabify_Vietnamese(*word);
    }
    return 0;
}

// No tone but sắc and nặng is possible before a stop, so words from abroad get the higher one there.
void CVietnamese::RaiseBeforeStops(CWord& word)
{
    constexpr std::string_view kStops[] = {"p", "t", "k", "p_", "t_", "k_", "b_", "d_", "g"};

    CSyllable* syllable = word.m_first_child;
    for (std::uint32_t i = 0; i < word.m_child_count; ++i, syllable = syllable->m_next)
    {
        const CPhoneme* const end = syllable->m_last_child;
        const char* const name = Data().m_phonemes.FindName(end->m_id);
        if (syllable->m_nucleus && end->m_prev_sibling == syllable->m_nucleus && name && std::ranges::find(kStops, name) != std::end(kStops))
            syllable->m_stress = syllable->m_nucleus->m_stress = kRisingTone;
    }
}

// The names of the letters' phonemes.
std::string CVietnamese::Spell(std::string_view text) const
{
    return Data().m_phonemes.FindNames(SpellCharacters(Data(), text));
}

std::string CVietnamese::G2P_Vietnamese(std::string_view text) const
{
    const CLanguageData& data = Data();
    std::string names;
    std::vector<std::uint16_t> ids;
    while (!text.empty())
    {
        const std::string syllable(text.substr(0, text.find('_')));
        text.remove_prefix(std::min(syllable.size() + 1, text.size()));
        std::string more;
        if (data.m_g2p_last_lexicon.Find(syllable.c_str(), kAnyPartOfSpeech, ids))
            more = data.m_phonemes.FindNames(ids);
        else
            more = IsUnreadable(data, syllable) ? Spell(syllable) : data.m_letter_to_sound[0].Process(charChange(syllable), kLetters);
        names.append(names.empty() || more.empty() ? "" : " . ").append(more);
    }
    return names;
}

std::string CVietnamese::G2P_English(std::string_view text) const
{
    const CLanguageData& data = Data();
    std::vector<std::uint16_t> ids;
    if (text.size() == 1 && data.m_g2p_readings.IsLoaded())
        return Spell(text);
    if (data.m_g2p_last_lexicon.Find(std::string(text).c_str(), kAnyPartOfSpeech, ids))
        return data.m_phonemes.FindNames(ids);
    if (IsUnreadable(data, text))
        return Spell(text);
    if (std::string names = data.m_letter_to_sound[1].Process(text, kLetters); !names.empty())
        return names;
    // Without a model of them, names of all languages are read as if they were Vietnamese, but their d is a đ.
    std::string spelled;
    for (const char letter : util::SmallLetters(text))
        spelled += letter == 'd' ? "đ" : std::string(1, letter);
    return data.m_letter_to_sound[0].Process(charChange(spelled), kLetters);
}

// The name of a vowel ends in its tone.
void CVietnamese::Syllabify_Vietnamese(CWord& word)
{
    CutAtMarks(m_utterance, word, [&](std::uint16_t id) { return bVowel(id); }, [&](CPhoneme& vowel) {
        const char* const name = Data().m_phonemes.FindName(vowel.m_id);
        vowel.m_stress = name && *name ? static_cast<std::uint8_t>(std::string_view(name).back()) : kNoTone;
    }, word.m_word_type == WORD_spelled);
}

std::uint32_t CVietnamese::PhraseBreak()
{
    // One tree can't hold both the dictionary and the breaks.
    const CDecisionTree& breaks = Data().m_trees[1].IsLoaded() ? Data().m_trees[1] : Data().m_trees[0];
    return PhraseByTrees(m_utterance, breaks, {.reluctance = 3, .groups = BreakGroups{}});
}

std::uint32_t CVietnamese::GenerateLabel() { return WriteLabels(m_context, kVietnameseLabels); }

}
