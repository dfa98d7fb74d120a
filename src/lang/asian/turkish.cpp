#include "lang/asian/turkish.h"

#include "frontend/text/sentences.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_pieces.h"
#include "lang/asian/labels.h"
#include "lang/asian/syllable_marks.h"
#include "util/ascii.h"
#include "util/unicode.h"

#include <algorithm>
#include <vector>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr std::size_t kModels = 0;  // the tree that tags words and finds pauses
constexpr std::string_view kVowelNames = "Iaeiouy";
constexpr std::uint32_t kSpelledTable = 9;
constexpr std::string_view kSyllableName = "XX";  // in lexicons: a syllable ends

constexpr const char* kTitles[] = {"dr", "gov", "mr", "mrs", "ms", "mt", "prof", "rep", "st", "vs"};

// In the order of STRICMP.
constexpr const char* kNumbers[] = {
    "altmış", "altı", "beş", "bin", "bir", "daksan", "dokuz", "dört", "elli", "iki", "kırk",
    "milyon", "on", "otuz", "sekiz", "seksen", "sıfır", "yedi", "yetmiş", "yirmi", "yüz", "üç"};

// Only here the small "I" has no dot.
std::string LowerCaseOf(std::string_view text)
{
    std::string lower;
    for (const Character& c : CharactersOf(text))
        util::AppendCharacter(lower, c.m_code == U'I' ? U'ı' : c.m_code == U'İ' ? U'i' : UNICODE_GetLowerCase(c.m_code));
    return lower;
}

// The letters that the text ends with.
std::string_view LastWordOf(std::string_view text)
{
    constexpr std::u32string_view kOwnLetters = U"ÇçÖöÜüĞğİıŞş";
    std::size_t begin = text.size();
    for (std::size_t at = begin; at > 0; begin = at)
    {
        while (--at > 0 && util::IsInsideCharacter(text[at])) {}
        const char32_t code = util::FirstCharacter(text.substr(at)).m_code;
        const bool isLetter = util::IsAsciiLetter(code) || kOwnLetters.find(code) != kOwnLetters.npos;
        if (!isLetter || code == 0)
            break;
    }
    return text.substr(begin);
}

}

std::uint32_t CTurkish::Sentence_End(std::string_view text, std::size_t& length)
{
    length = FindSentenceEnd(text, {.knows_ordinals = true, .capital_nouns = &Data()}, this);
    return 0;
}

// Titles and other short abbreviations go on.
bool CTurkish::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view sentence, std::size_t offset)
{
    constexpr std::size_t kLongestTitle = 4;  // in bytes

    const std::string word(LastWordOf(sentence.substr(0, offset)));
    const auto isWord = [&](const char* title) { return STRICMP(word.c_str(), title) == 0; };
    return !word.empty() && (word.size() > kLongestTitle || std::ranges::none_of(kTitles, isWord)) &&
           !IsStopOfAbbreviation(Data(), {kAbbreviationTable}, sentence, offset);
}

// The last mark tells a question, wherever it stands.
std::uint32_t CTurkish::PreTokenize()
{
    const std::string& text = m_utterance.GetSentence();
    const std::size_t mark = text.find_last_of(".?!");
    m_utterance.m_sentence_type = mark == text.npos || text[mark] == '.' ? SENTENCE_statement : text[mark] == '?' ? SENTENCE_question : SENTENCE_exclamation;
    return kStepNotHandled;
}

std::uint32_t CTurkish::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[kModels],
                            {.trees = 20, .left_out = 17, .classes = 11, .numbers = kNumbers, .no_word = "NIL", .no_ending = "NIL"});
}

std::uint32_t CTurkish::G2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        SetMarkedPhonemes(m_utterance, Data().m_phonemes, *word, MarkSyllables(Data(), Pronounce(*word), kVowelNames));
        // Labels tell stress by the names of vowels, not of syllables.
        CutAtMarks(m_utterance, *word, [&](std::uint16_t id) { return bVowel(id); }, [](CPhoneme&) {});
    }
    return 0;
}

// The names of a word's phonemes.
std::string CTurkish::Pronounce(CWord& word) const
{
    constexpr char kForeign = 'E';  // begins the names of what only foreign words have
    constexpr std::string_view kForeignMark = "ƒ";  // before names of other languages, for which rules.txt has lines

    const CLanguageData& data = Data();
    if (word.m_word_type == WORD_phonemes)
        return word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation;
    if (word.m_word_type == WORD_spelled && data.m_g2p_readings.IsLoaded())
        return data.m_phonemes.FindNames(SpellCharacters(data, word.m_text));

    // Names have their endings behind an apostrophe, and keep their stress: "Ankara'da".
    const std::size_t apostrophe = std::min(word.m_text.find('\''), word.m_text.size());
    const std::string name = word.m_text.substr(0, apostrophe);
    const bool is_spelled = data.m_g2p_readings.IsLoaded() && (data.m_lexicon.Find(kSpelledTable, name) || (FindListed(name).empty() && IsUnreadable(data, name)));
    std::string names = is_spelled ? data.m_phonemes.FindNames(SpellCharacters(data, name)) : FindListed(name);
    if (names.empty() && data.m_g2p_foreign_letters.IsForeignName(name) && !data.m_g2p_inflection.Knows(LowerCaseOf(name)))
        names = data.m_letter_to_sound[0].Process(std::string(kForeignMark) + LowerCaseOf(name), LANGUAGE_tr_TR);
    if (!names.empty() && apostrophe < word.m_text.size())
    {
        std::string ending = data.m_letter_to_sound[0].Process(LowerCaseOf(word.m_text.substr(apostrophe + 1)), LANGUAGE_tr_TR);
        // TBMM'den is stressed as any noun, at its end.
        std::ranges::replace(is_spelled ? names : ending, '1', '0');
        names += ' ' + ending;
    }
    if (names.starts_with(kForeign))
        word.m_pos = word.m_g2p_pos = kFirstTag;
    if (!names.empty())
        return names;

    const std::string lower = LowerCaseOf(word.m_text);
    const bool isName = apostrophe < word.m_text.size() || lower != word.m_text;
    return data.m_letter_to_sound[0].Process(data.m_g2p_inflection.Respell(lower, isName), LANGUAGE_tr_TR);
}

// What the lexicons have for a word; the last one knows it in small letters, and better.
std::string CTurkish::FindListed(const std::string& word) const
{
    std::vector<std::uint16_t> ids;
    const bool isListed = Data().m_g2p_last_lexicon.Find(LowerCaseOf(word).c_str(), kAnyPartOfSpeech, ids) ||
                          FindPronunciation(Data(), word, kAnyPartOfSpeech, ids);
    std::string names;
    if (isListed)
        ForEachName(Data().m_phonemes.FindNames(ids), [&](std::string_view name) {
            names.append(names.empty() ? "" : " ").append(name == kSyllableName ? "." : name);
        });
    return names;
}

std::uint32_t CTurkish::PhraseBreak()
{
    return PhraseByTrees(m_utterance, Data().m_trees[kModels], {.reluctance = 3, .groups = BreakGroups{}});
}

std::uint32_t CTurkish::GenerateLabel()
{
    return WriteLabels(m_context, kTurkishLabels);
}

}
