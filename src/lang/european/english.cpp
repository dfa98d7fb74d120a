#include "lang/european/english.h"

#include "frontend/labels/label_layout.h"
#include "frontend/labels/text_writers.h"
#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/endings.h"
#include "frontend/words/tree_models.h"
#include "lang/european/english_sounds.h"
#include "lang/european/english_word_parts.h"
#include "lang/european/word_lists.h"
#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <iterator>
#include <span>
#include <vector>

namespace qlv::european {

using namespace frontend;
using namespace english;

// The phonemes of the endings after an apostrophe, by the sound before them.
struct EndingNames
{
    const char* s_after_zh;
    const char* s_voiceless;
    const char* s_after_sibilant;
    const char* s_voiced;
    const char* ll_after_vowel;
    const char* ll;
    const char* ve_after_stop;
    const char* ve;
    const char* re_after_vowel;
    const char* re;
};

struct EnglishRegion
{
    HangulSounds hangul;
    HangulSounds xml_hangul;  // for voices that take XML, whose phonemes have other names
    LabelLayout labels;
    EndingNames endings;
    std::string_view sounds;
    bool reads_capital_the;         // before a vowel like "the"
    bool keeps_r = true;            // the British say it only before vowels
};

namespace {

// Tables of the language's lexicon.
enum LexiconTable : std::uint32_t
{
    FirstWords = 1,     // how words sound at the beginning of a sentence
    Abbreviations = kAbbreviationTable,  // their stop ends no sentence
    Initials = 3,       // the same
    LastWords = 4,
    WordEndings = 5,    // how they sound
    Closing = kClosingTable,  // abbreviations whose stop may end a sentence
    Exclaimed = 10,      // names with an exclamation mark
};

enum DecisionTree : std::size_t { Models = 0, FixedPhrases = 2 };

constexpr std::uint16_t kStress = 0x0300;  // bits of a vowel

constexpr const char* kNumbers[] = {
    "billion", "eight", "eighteen", "eighty", "eleven", "fifteen", "fifty", "five", "forty", "four", "fourteen",
    "hundred", "million", "nine", "nineteen", "ninety", "one", "seven", "seventeen", "seventy", "six", "sixteen",
    "sixty", "ten", "thirteen", "thirty", "thousand", "three", "twelve", "twenty", "two", "zero"};

constexpr HangulSound kHangulInitials[] = {
    {U"ㄱㄲ", "g"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸ", "th"}, {U"ㄹ", "r"}, {U"ㅁ", "m"}, {U"ㅂ", "b"}, {U"ㅃㅍ", "p"},
    {U"ㅅ", "sh"}, {U"ㅆ", "s"}, {U"ㅈ", "jh"}, {U"ㅉ", "zh"}, {U"ㅊ", "ch"}, {U"ㅋ", "k"}, {U"ㅌ", "t"}, {U"ㅎ", "hh"}};
constexpr HangulSound kHangulVowels[] = {
    {U"ㅏ", "aa"}, {U"ㅐ", "ae"}, {U"ㅑ", "y aa"}, {U"ㅒㅖ", "y eh"}, {U"ㅓ", "ah"}, {U"ㅔ", "eh"}, {U"ㅕ", "y ah"},
    {U"ㅗ", "ao"}, {U"ㅘ", "w aa"}, {U"ㅙㅚㅞ", "w eh"}, {U"ㅛ", "y ao"}, {U"ㅜㅡ", "uh"}, {U"ㅝ", "w ah"},
    {U"ㅟㅢ", "w ih"}, {U"ㅠ", "y uh"}, {U"ㅣ", "ih"}};
constexpr HangulSound kHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㄳㅋ", "k"}, {U"ㄴㄵㄶㅇ", "n"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"}, {U"ㅁ", "m"},
    {U"ㅂㅄ", "b"}, {U"ㅅㅆㅈㅊㅌㅎ", "t"}, {U"ㅍ", "p"}};
constexpr HangulSounds kHangul = {kHangulInitials, kHangulVowels, kHangulFinals};

constexpr HangulSound kXmlHangulInitials[] = {
    {U"ㄱㄲ", "g"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸㅆ", "T"}, {U"ㄹ", "l"}, {U"ㅁ", "m"}, {U"ㅂ", "b"}, {U"ㅃㅍ", "p"},
    {U"ㅅ", "s"}, {U"ㅈㅉ", "Z"}, {U"ㅊ", "tS"}, {U"ㅋ", "k"}, {U"ㅌ", "t"}, {U"ㅎ", "h"}};
constexpr HangulSound kXmlHangulVowels[] = {
    {U"ㅏ", "A"}, {U"ㅐ", "E"}, {U"ㅑ", "j A"}, {U"ㅒㅖ", "j a"}, {U"ㅓ", "V"}, {U"ㅔ", "a"}, {U"ㅕ", "j V"}, {U"ㅗ", "@U"},
    {U"ㅘ", "w A"}, {U"ㅙㅚㅞ", "w E"}, {U"ㅛ", "j @U"}, {U"ㅜㅡ", "U"}, {U"ㅝ", "w V"}, {U"ㅟ", "w i"}, {U"ㅠ", "j U"},
    {U"ㅢㅣ", "j I"}};
constexpr HangulSound kXmlHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㄳㅋ", "k"}, {U"ㄴㄵㄶ", "n"}, {U"ㄷ", "d"}, {U"ㄹㄻㄼㄽㄾㄿㅀ", "l"}, {U"ㄺ", "l g"}, {U"ㅁ", "m"},
    {U"ㅂㅄ", "b"}, {U"ㅅㅆ", "s"}, {U"ㅇ", "N"}, {U"ㅈㅊㅌㅎ", "t"}, {U"ㅍ", "p"}};
constexpr HangulSounds kXmlHangul = {kXmlHangulInitials, kXmlHangulVowels, kXmlHangulFinals};

constexpr EndingNames kEndings = {"ih0 s", "s", "ih0 z", "z", "l", "ah0 l", "ah0 v", "v", "r", "er0"};
constexpr EndingNames kIndianEndings = {"ih s", "s", "ih zh", "zh", "l", "ah l", "ah v", "v", "r", "er"};

// US and Indian voices know which neighbours are stressed, the others how long they are.
constexpr auto kAmericanLabel = ShortLabel({
    {"@", P6}, {"_", P7},
    {"/A:", Or(A1, "0")}, {"_", Or(A2, "0")},
    {"/B:", Stress}, {"-", "0"}, {"-", B3}, {"@", B4}, {"-", B5}, {"|", Or(B16, "no")},
    {"/C:", Or(C1, "0")}, {"+", Or(C2, "0")},
    {"/D:", D1}, {"/E:", E1}, {"+", E2}, {"@", E3 + 1}, {"+", E4}, {"/F:", F1}, {"/H:", H4 + 1}, {"/T:", IsQuestion},
});

// British places of words from the end are 1, 3, 4 and so on, and the sentence begins with
// a longer /H.
LabelValue PlaceSkipping2(const CLabelCursor& at) { return at[E4].number + (at[E4].number > 1); }
LabelValue PhraseAtEnds(const CLabelCursor& at) { return at.IsBegin() ? "x@x=x" : "x"; }

constexpr auto kBritishLabel = ShortLabel({
    {"@", P6}, {"_", P7},
    {"/A:", Or(A1, "0")}, {"_", Or(A3, "0")},
    {"/B:", Stress}, {"-", B3}, {"@", B4}, {"-", B5}, {"|", Or(B16, "no")},
    {"/C:", Or(C1, "0")}, {"+", Or(C3, "0")},
    {"/D:", D1}, {"/E:", E1}, {"+", E2}, {"@", E3 + 1}, {"+", OfWord(PlaceSkipping2)}, {"/F:", F1},
    {"/H:", H4 + 1, "x", PhraseAtEnds}, {"/T:", IsQuestion},
});

constexpr EnglishRegion kUS = {
    .hangul = kHangul, .xml_hangul = kXmlHangul,
    .labels = {.rows = kStored<kAmericanLabel>, .settings = {.begin = "sp"}, .is_strict = true},
    .endings = kEndings, .sounds = kAmericanSounds, .reads_capital_the = true};
constexpr EnglishRegion kIN = {
    .hangul = kHangul, .xml_hangul = kHangul,
    .labels = {.rows = kStored<kAmericanLabel>, .is_strict = true},
    .endings = kIndianEndings, .sounds = kBritishSounds, .reads_capital_the = false};
constexpr EnglishRegion kGB = {
    .hangul = kHangul, .xml_hangul = kHangul,
    .labels = {.rows = kStored<kBritishLabel>, .settings = {.begin = "sp", .end = "sp"}, .is_strict = true},
    .endings = kEndings, .sounds = kBritishSounds, .reads_capital_the = false, .keeps_r = false};

// The letters at the end of a text.
std::string_view LastWord(std::string_view text)
{
    const auto end = std::find_if_not(text.rbegin(), text.rend(), util::IsAsciiLetter);
    return text.substr(static_cast<std::size_t>(text.rend() - end));
}

// "at 5 p.m. Parking is free", while "5 p.m. Monday is too late" goes on.
bool BeginsWithSubject(std::string_view text)
{
    constexpr std::string_view kVerbs[] = {" is ", " are ", " was ", " were ", " has ", " have ", " will ", " can ", " must "};
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const std::string_view subject = text.substr(0, text.find(' ')), rest = text.substr(subject.size());
    return !subject.empty() && IsCapital(subject) && !subject.ends_with("day") && std::ranges::any_of(kVerbs, [&](std::string_view verb) { return rest.starts_with(verb); });
}

// "9 A.M. To 5 P.M.", "the U.S. Open", but "He left the U.S. Open the door" is two sentences.
bool GoesOnWithCapital(std::string_view before, std::string_view behind)
{
    constexpr std::string_view kTo = " To ";
    return (before.ends_with("U.S") && behind.starts_with(" Open") && !behind.starts_with(" Open the ")) || (behind.starts_with(kTo) && behind.size() > kTo.size() && util::IsAsciiDigit(behind[kTo.size()]));
}

void Pronounce(CWord& word, std::string_view names)
{
    word.m_pronunciation = names;
    word.m_word_type = WORD_phonemes;
}

}

CEnglish::CEnglish(Context& context, const EnglishRegion& region) : CLanguageDependent(context, LEXER_plain, region.sounds), m_region(region) {}
CUSEnglish::CUSEnglish(Context& context) : CEnglish(context, kUS) {}
CGBEnglish::CGBEnglish(Context& context) : CEnglish(context, kGB) {}
CINEnglish::CINEnglish(Context& context) : CEnglish(context, kIN) {}
CAUEnglish::CAUEnglish(Context& context) : CEnglish(context, kGB) {}

// Kisses behind the last sentence, "Thanks! xx", are silent, but not an x by itself.
std::uint32_t CEnglish::Sentence_Begin(std::string_view text, std::size_t& skipped)
{
    const std::size_t kisses = text.find_first_not_of(' ');
    if (kisses == 0 || kisses == text.npos || text[kisses] != 'x')
        return kStepNotHandled;
    const std::size_t end = std::min(text.find_first_not_of("x ", kisses), text.size());
    if (end < text.size() && text[end] != '\n')
        return kStepNotHandled;
    skipped = end;
    return 0;
}

// "Yahoo! and others"
bool CEnglish::UtteranceBreak_GoesOnBehindMark(std::string_view text, std::size_t offset)
{
    return text[offset] == '!' && Data().m_lexicon.Find(Exclaimed, std::string(LastWord(text.substr(0, offset)))) &&
           text.substr(offset + 1).find_first_not_of(' ') != text.npos && !BeginsLikeSentence(Data(), text.substr(offset + 1));
}

bool CEnglish::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset)
{
    const std::string_view before = text.substr(0, offset), behind = text.substr(std::min(offset + 1, text.size()));
    const std::string_view word = LastWord(before), earlier = before.substr(0, before.size() - word.size());
    // "We met at 5 p.m. He left", while "at 5 p.m. Monday" and "i.e. The Hague" go on.
    const bool isClosing = earlier.ends_with('.') ? word != "e" && word != "g" : Data().m_lexicon.Find(Closing, std::string(word)).has_value();
    if (isClosing && BeginsLikeSentence(Data(), behind) && !GoesOnWithCapital(before, behind))
        return true;
    if ((before.ends_with("p.m") || before.ends_with("a.m")) && BeginsWithSubject(behind))
        return true;
    if (IsStopOfAbbreviation(Data(), {Abbreviations, Initials}, text, offset))
        return false;
    // "invoice no. 4711", "order no. AB-20481", while "I said no." ends one.
    if (const std::size_t figure = behind.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ-", 1);
        (word == "no" || word == "nos" || word == "ref") && figure != behind.npos && util::IsAsciiDigit(behind[figure]))
        return false;
    // "A.I. research", "J. I. Case" and "Warren I. Lee", while "It was I." ends one.
    const std::string_view name = earlier.ends_with(' ') ? LastWord(earlier.substr(0, earlier.size() - (earlier.ends_with(". ") ? 2 : 1))) : std::string_view();
    const bool meetsInitial = behind.size() > 2 && IsCapital(behind.substr(1)) && behind[2] == '.';  // "I. A. Lee"
    if (word.size() == 1 && (earlier.ends_with('.') || IsCapital(name) || meetsInitial) && !behind.starts_with(')'))
        return false;
    // "300 mm. lenses", "90,000 sq. miles", while "my new TV. it broke" are two.
    if (!word.empty() && word.back() >= 'a' && word.find_first_of("aeiouyAEIOUY") == word.npos && behind.size() > 1 && behind[0] == ' ' && util::IsAsciiSmall(behind[1]))
        return false;
    // "(UTF-8, etc.) and so on"
    if (!behind.starts_with(')') && !before.ends_with("etc"))
        return true;
    const std::size_t next = behind.find_first_not_of(") ");
    return next == behind.npos || behind[next] < 'a' || behind[next] > 'z';
}

// "Sooo", "heyyy" and "goood" are said as "so", "hey" and "good".
std::size_t CEnglish::LettersSaid(const LetterRow& row) const
{
    if (!row.IsDrawnOut())
        return row.letters.size();
    std::vector<std::uint16_t> ids;
    const auto isKnown = [&](const std::string& word) { return FindPronunciation(Data(), word, kAnyPartOfSpeech, ids); };
    constexpr std::string_view kDouble[] = {"see", "too", "boo", "woo", "zoo"};
    const std::string two = row.TextWith(2);
    if (!isKnown(two))
        return 1;
    // Dictionaries have "soo", "baack" and "loong", too.
    const std::uint32_t letter = row.letters.back().m_code;
    const bool isVowel = std::u32string_view(U"aeiou").find(letter) != std::u32string_view::npos;  // "hmmm"
    const bool isBeforeNg = row.behind.size() > 1 && row.behind[0].m_text == "n" && row.behind[1].m_text == "g";
    const bool isDouble = (letter == 'e' || letter == 'o') && !isBeforeNg && (two.size() > 3 || std::ranges::find(kDouble, util::WithSmallAscii(two)) != std::end(kDouble));
    return !isVowel || isDouble || !isKnown(row.TextWith(1)) ? 2 : 1;
}

// People type ’ where the rules and dictionaries have '.
std::uint32_t CEnglish::PostTokenize()
{
    constexpr std::string_view kApostrophe = "’";
    for (CToken* token = m_utterance.m_tokens.m_first; token; token = token->m_next)
        for (std::size_t at = 0; (at = token->m_text.find(kApostrophe, at)) != std::string::npos;)
            token->m_text.replace(at, kApostrophe.size(), "'");
    return kStepNotHandled;
}

std::uint32_t CEnglish::PrePoSTag()
{
    ReadHangulWords(m_utterance, m_context.options.writes_xml ? m_region.xml_hangul : m_region.hangul);
    return 0;
}

std::uint32_t CEnglish::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[Models], {.classes = 35, .numbers = kNumbers, .keeps_tags = true});
}

std::uint32_t CEnglish::PreG2P()
{
    const auto pronounceFrom = [&](LexiconTable table, CWord* word) {
        if (word && word->m_word_type == WORD_read)
            if (const auto names = Data().m_lexicon.Find(table, word->m_text); names && !names->empty())
                Pronounce(*word, *names);
    };
    pronounceFrom(FirstWords, m_utterance.m_words.m_first);
    pronounceFrom(LastWords, m_utterance.m_words.m_last);
    if (const std::uint32_t result = ReadFixedPhrases())
        return result;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == WORD_read)
            ReadUnknownWord(*word);
    return 0;
}

// By the words in it, or as several of what is spelled: "LLMs". What has neither is read by
// its letters later.
void CEnglish::ReadUnknownWord(CWord& word) const
{
    constexpr std::size_t kShortest = 3;

    const std::string& text = word.m_text;
    std::vector<std::uint16_t> ids;
    if (text.size() < kShortest || text.find('\'') != text.npos || FindPronunciation(Data(), text, kAnyPartOfSpeech, ids) ||
        Data().m_g2p_last_lexicon.Find(text.c_str(), kAnyPartOfSpeech, ids))
        return;
    if (const std::string_view capitals = util::CapitalsOfPlural(text); !capitals.empty() && IsUnreadable(Data(), capitals))
    {
        ids = SpellCharacters(Data(), capitals);
        if (!ids.empty())
            Pronounce(word, Data().m_phonemes.FindNames(ids) + ' ' + SoundOfPlural(m_sounds, ids.back()));
    }
    else if (const std::string names = ReadByParts(Data(), m_sounds, WordEndings, text); !names.empty())
        Pronounce(word, names);
}

// A leaf of the tree is a phrase: how many words it has, blanks, then the pronunciation
// of each, with '#' between them.
std::uint32_t CEnglish::ReadFixedPhrases()
{
    constexpr std::size_t kLongest = 16;
    constexpr std::string_view kBlanks = " \t\n\r";

    const CDecisionTree& tree = Data().m_trees[FixedPhrases];
    if (!tree.IsLoaded())
        return 0;
    const auto skipBlanks = [&](std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size())); };

    for (CWord* word = m_utterance.m_words.m_first; word;)
    {
        std::array<TreeFeature, kLongest> texts{};
        const CWord* ahead = word;
        for (std::size_t i = 0; i < kLongest && ahead; ++i, ahead = ahead->m_next)
            texts[i] = ahead->m_text.c_str();
        std::string_view phrase;
        if (tree.Do(phrase, texts) != 0)
        {
            word = word->m_next;
            continue;
        }

        phrase = phrase.substr(0, phrase.find('\0'));
        std::size_t words = 0, digits = 0;
        for (; digits < phrase.size() && util::IsAsciiDigit(phrase[digits]) && words <= kLongest; ++digits)
            words = words * 10 + static_cast<std::size_t>(phrase[digits] - '0');
        phrase.remove_prefix(digits);
        if (words == 0 || words > kLongest || (!phrase.empty() && kBlanks.find(phrase[0]) == kBlanks.npos))
            return kPhraseDamaged;

        CWord* spoken = word;
        for (bool more = true; more && spoken; spoken = spoken->m_next)
        {
            skipBlanks(phrase);
            const std::size_t end = phrase.find('#');
            more = end != std::string_view::npos;
            Pronounce(*spoken, phrase.substr(0, end));
            phrase.remove_prefix(more ? end + 1 : phrase.size());
        }
        for (; word && words > 0; --words)
            word = word->m_next;
    }
    return 0;
}

// 's, 'll, 've and 're sound as the phoneme before them lets them.
std::uint32_t CEnglish::G2P_ProcessApostrophe(CWord&, std::string_view ending, std::string& names)
{
    const EndingNames& sounds = m_region.endings;
    const std::uint16_t before = m_utterance.m_phonemes.m_last ? m_utterance.m_phonemes.m_last->m_id : 0;
    const std::uint16_t vowel = bVowel(before) ? before & ~kStress : 0;

    const std::string letters = util::WithSmallAscii(ending.substr(1));
    if (letters == "s")
        names = m_sounds.IsOneOf(before, {ZH})     ? sounds.s_after_zh
                : m_sounds.IsAmong(before, T, P)   ? sounds.s_voiceless
                : m_sounds.IsAmong(before, S, Z)   ? sounds.s_after_sibilant
                                                   : sounds.s_voiced;
    else if (letters == "ll")
        names = m_sounds.IsAmong(vowel, AY, UA) ? sounds.ll_after_vowel : sounds.ll;
    else if (letters == "ve")
        names = m_sounds.IsAmong(before, D, T) ? sounds.ve_after_stop : sounds.ve;
    else if (letters == "re")
        names = m_sounds.IsAmong(vowel, IY, EA) ? sounds.re_after_vowel : sounds.re;
    else
        return kStepNotHandled;
    return 0;
}

// Letters may tell all sounds of a name, but no stress: "Palladio". It stands on the last syllable but
// one, or before an i that another vowel follows.
void CEnglish::StressUnstressed()
{
    constexpr std::uint16_t kFirstStress = 0x0100;

    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        std::vector<CPhoneme*> vowels;
        CPhoneme* phoneme = word->m_first_phoneme;
        for (std::uint32_t left = word->m_phoneme_count; left > 0; --left, phoneme = phoneme->m_next)
            if (bVowel(phoneme->m_id))
                vowels.push_back(phoneme);
        if (vowels.size() < 2 || std::ranges::any_of(vowels, [](const CPhoneme* vowel) { return (vowel->m_id & kStress) != 0; }))
            continue;
        std::size_t stressed = vowels.size() - 2;
        if (stressed > 0 && vowels[stressed]->m_id == m_sounds[IY] && vowels[stressed]->m_next == vowels[stressed + 1])
            --stressed;
        // Korean words have vowels without stressed forms.
        const std::uint16_t id = vowels[stressed]->m_id | kFirstStress;
        if (Data().m_phonemes.FindName(id))
            vowels[stressed]->m_id = id;
    }
}

// "the" before a vowel.
std::uint32_t CEnglish::PreSyllabify()
{
    StressUnstressed();
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        const bool isThe = word->m_text == "the" || (m_region.reads_capital_the && word->m_text == "The");
        const CPhoneme* const next = word->m_next->m_first_phoneme;
        if (isThe && word->m_phoneme_count > 1 && next && bVowel(next->m_id))
            if (CPhoneme* const vowel = word->m_first_phoneme->m_next; vowel->m_id == m_sounds[AH])
                vowel->m_id = m_sounds[IY];
    }
    return 0;
}

std::uint32_t CEnglish::PhraseBreak()
{
    if (m_context.options.predicts_phrase_breaks)
        if (const std::uint32_t result = PredictBreaks(m_utterance, Data().m_trees[Models], {.rule = BreakRule::Spaced, .reluctance = 3}))
            return result;
    BuildPhrases(m_utterance, PhraseEnd::AtAnyMark);
    return 0;
}

// Around a long pause, words sound as at the edges of a sentence.
std::uint32_t CEnglish::PostPhraseBreak()
{
    // A pronunciation of another length than the word's doesn't fit, and it keeps its own.
    const auto pronounceFrom = [&](LexiconTable table, CWord& word) {
        if (const auto names = Data().m_lexicon.Find(table, word.m_text); names && !names->empty())
            m_utterance.UpdatePhonemesToWord(Data().m_phonemes, word, *names);
    };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == WORD_read && word->m_break == BREAK_major)
        {
            if (word->m_next)
                pronounceFrom(FirstWords, *word->m_next);
            pronounceFrom(LastWords, *word);
        }
    if (!m_region.keeps_r)
        SilenceR();
    return 0;
}

// "far", but "far away".
void CEnglish::SilenceR()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        CPhoneme* phoneme = word->m_first_phoneme;
        for (std::uint32_t left = word->m_phoneme_count; left > 0; --left)
        {
            CPhoneme* const next = phoneme->m_next;
            if (phoneme->m_id == m_sounds[R] && !(next && bVowel(next->m_id)))
                m_utterance.RemovePhoneme(*word, *phoneme);
            phoneme = next;
        }
    }
}

std::uint32_t CEnglish::GenerateLabel()
{
    return WriteLabels(m_context, m_region.labels);
}

// Unit selection may be told how much the voice's durations and pitch shall weigh. It knows from
// the mark at the end how the sentence sounds there.
std::uint32_t CEnglish::GenerateXML()
{
    const _eTypeSentence type = m_utterance.m_sentence_type;
    if (IsWordQuestion(m_utterance, Data()))
        m_utterance.m_sentence_type = SENTENCE_statement;
    const char* const duration = m_context.options.properties.GetProperty("_XML_Set_HTS_wTPDur");
    const char* const pitch = m_context.options.properties.GetProperty("_XML_Set_HTS_wTPF0");
    std::string attributes;
    if (duration && pitch)
        attributes.append("wTPDur=\"").append(duration).append("\" wTPF0=\"").append(pitch).append("\"");
    const std::uint32_t result = WriteXml(m_context, StressWriter(m_context.options), attributes);
    m_utterance.m_sentence_type = type;  // for everyone else it is a question
    return result;
}

std::uint32_t CEnglish::GeneratePhonemeLabel()
{
    if (m_context.options.phoneme_stream && m_utterance.m_words.m_first)
        std::fprintf(m_context.options.phoneme_stream, "%s\n", PhonemeLine(m_context, StressWriter(m_context.options)).c_str());
    return 0;
}

}
