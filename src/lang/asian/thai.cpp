#include "lang/asian/thai.h"

#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/text/token_types.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_lattice.h"
#include "frontend/words/word_pieces.h"
#include "lang/asian/labels.h"
#include "lang/asian/syllable_marks.h"
#include "util/characters.h"

#include <algorithm>
#include <array>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr std::uint32_t kLatinWords = 0x210;  // the language whose letters they have
constexpr std::uint8_t kLatinWord = '0';      // their part of speech
constexpr std::uint8_t kUnknownWord = 37;
constexpr std::uint8_t kRareWord = 38;        // a short one that others may hold by chance
constexpr std::uint8_t kGivenName = 39;
constexpr std::uint8_t kForeignName = 40;

// Places of the data's tables.
enum WordTable : std::uint32_t { GivenNames = 3, ClosingWords, JoiningWords, InsideNames, NoSurnames, Titles, BeforeNames };

constexpr std::string_view kSilencer = "์";   // above a letter that isn't said
constexpr std::string_view kRepeat = "ๆ";     // says the word before it once more

constexpr std::uint16_t kFirstVowel = 0x1101, kLastVowel = 0x117E;

// Vowels and marks that stand behind, above or below a consonant.
constexpr bool NeedsConsonantBefore(std::uint32_t code)
{
    return (code >= 0xE30 && code <= 0xE3A) || code == 0xE45 || (code >= 0xE47 && code <= 0xE4E);
}

// All ways to cut a text are equally good but for their words.
constexpr std::size_t kClasses = 42;
constexpr std::array<float, kClasses> kFirst{};
constexpr std::array<float, kClasses * kClasses> kPairs{};
constexpr LatticeSettings kDictionary = {
    .longest_word = 44,
    .untagged = [](std::size_t length) { return UntaggedWord{21, -6.0f / static_cast<float>(length)}; },
    .first = kFirst,
    .pairs = kPairs,
    .keeps_unknown = true,
    .belong_together = [](std::string_view letter, std::string_view next) {
        return letter == "ั" || NeedsConsonantBefore(util::FirstCharacter(next).m_code);
    },
};

constexpr BreakSettings kBreaks = {
    .groups = BreakGroups{.most = {~0u, 15, 15, 25, 25, 25}, .longest_unbroken = 20},
    .weak_mark = BREAK_minor,
};

constexpr bool IsThai(std::uint32_t code) { return code >= 0xE01 && code <= 0xE5B; }

// These stand before the consonant that they follow in speech: a syllable begins with them.
constexpr bool IsVowelInFront(std::uint32_t code) { return code >= 0xE40 && code <= 0xE44; }

// Whether a consonant must follow the text: ค็|อก, เจี๊|ยก, บล๊|อก.
bool IsOpen(std::span<const Character> letters)
{
    constexpr std::uint32_t kSaraA = 0xE30, kE = 0xE40, kHanAkat = 0xE31, kIi = 0xE35, kUee = 0xE37, kTaikhu = 0xE47;

    const auto isTone = [](const Character& letter) { return letter.m_code > kTaikhu && letter.m_code < kTaikhu + 5; };
    const auto isConsonant = [](const Character& letter) { return letter.m_code < kSaraA; };
    const auto isBehindE = [&] { return letters.size() > 2 && letters[letters.size() - 3].m_code == kE; };  // เจี, not เคมี
    const bool hasTone = !letters.empty() && isTone(letters.back());
    if (hasTone)
        letters = letters.first(letters.size() - 1);
    if (letters.size() < 2)
        return false;
    const std::uint32_t vowel = letters.back().m_code;
    if (vowel == kTaikhu)
        return letters.size() > 2 || letters[0].m_text != "ก";  // ก็
    return vowel == kHanAkat || vowel == kUee || (vowel == kIi && isBehindE()) || (hasTone && std::ranges::all_of(letters, isConsonant));
}

// Whether a syllable would be torn between them.
bool AreTorn(std::string_view text, std::string_view next)
{
    constexpr std::uint32_t kSilent = 0xE4C;  // above the letter that it silences
    constexpr std::uint32_t kCarrier = 0xE2D;  // no consonant here, but part of a vowel

    const std::vector<Character> letters = CharactersOf(text), more = CharactersOf(next);
    const auto isSilent = [&](std::size_t letter) { return letter + 1 < more.size() && more[letter + 1].m_code == kSilent; };
    if (isSilent(0) || (isSilent(1) && (more[0].m_code == kCarrier || more.size() == 3)))  // เพ|อร์, โบ|กด์
        return true;
    return !letters.empty() && !more.empty() && (IsOpen(letters) || IsVowelInFront(letters.back().m_code) || NeedsConsonantBefore(more.front().m_code));
}

// Whether the last letter of a word, written twice behind these, only draws it out: มากก, นะะ, but คะแนน, ถนน, งง.
bool IsDrawnOutOnce(std::span<const Character> before, std::uint32_t code)
{
    constexpr std::uint32_t kSaraA = 0xE30, kPhinthu = 0xE3A, kLastMark = 0xE4E;
    constexpr std::u32string_view kAlways = U"ดมยลว", kBehindVowels = U"กนบ";

    const std::uint32_t last = before.back().m_code;
    if (IsVowelInFront(last))
        return last == U'ไ' || last == U'ใ';  // syllables with these have no last consonant: ไรร
    if (code >= kSaraA && code < kPhinthu)
        return true;
    if (last == U'ำ' || last == U'ห' || (last == U'ส' && code == U'ม'))
        return before.size() > 1 && (before[before.size() - 2].m_code == U'ไ');  // จำนน, แหวว, โสมม, but ไหนน
    const bool isBehindVowel = (last > kSaraA && last <= kLastMark) || (before.size() > 1 && IsVowelInFront(before[before.size() - 2].m_code));
    return kAlways.find(code) != kAlways.npos || (isBehindVowel && kBehindVowels.find(code) != kBehindVowels.npos);
}

// Thai digits become those that everybody knows. Letters that draw out the last word before a
// blank count once: มากกกก.
std::string InPlainLetters(std::string_view text)
{
    constexpr std::uint32_t kZero = 0xE50;
    constexpr std::size_t kDrawnOut = 3;

    const std::string drawn = WithoutDrawing(text, [](const LetterRow& row) -> std::size_t {
        const std::uint32_t code = row.letters.front().m_code;
        const bool isInWord = !row.before.empty() && IsThai(row.before.back().m_code);  // not ททท.
        const bool isLast = isInWord && IsThai(code) && (row.behind.empty() || !IsThai(row.behind.front().m_code));
        const std::size_t size = row.letters.size();
        const bool isDigit = code >= kZero && code < kZero + 10;
        return isLast && !isDigit && (size >= kDrawnOut || (size == 2 && IsDrawnOutOnce(row.before, code))) ? 1 : size;
    });
    std::string plain;
    for (const Character& letter : CharactersOf(drawn))
        if (letter.m_code >= kZero && letter.m_code < kZero + 10)
            plain += static_cast<char>('0' + (letter.m_code - kZero));
        else
            plain += letter.m_text;
    return plain;
}

// Words that the dictionary lacks.
bool IsUnknown(const CWord& word)
{
    return word.m_pronunciation.empty() && word.m_english == 0 && word.m_word_type == WORD_read && word.m_text != kRepeat;
}

// Whether no blank stands between them.
bool AreWrittenTogether(const CWord& word, const CWord* next) { return next && word.m_source.m_begin == next->m_source.m_begin; }

// "กกต.": consonants without any vowel between them, and no word that anyone knows. Without a stop those that have อ or ว
// behind others, or are longer, may be names: ฌอน.
bool IsAbbreviation(const CWord& word, std::string_view sentence)
{
    constexpr std::size_t kLongest = 3;
    constexpr std::uint32_t kKoKai = 0xE01, kHoNokhuk = 0xE2E, kRu = 0xE24, kLu = 0xE26, kOAng = 0xE2D, kWoWaen = 0xE27;

    if (!IsUnknown(word) || !word.m_source.IsSet() || AreWrittenTogether(word, word.m_next))
        return false;
    const std::vector<Character> letters = CharactersOf(word.m_text);
    const auto isConsonant = [](const Character& letter) { return letter.m_code >= kKoKai && letter.m_code <= kHoNokhuk && letter.m_code != kRu && letter.m_code != kLu; };
    if (letters.size() < 2 || !std::ranges::all_of(letters, isConsonant))
        return false;

    const auto begin = static_cast<std::size_t>(word.m_source.m_begin), end = static_cast<std::size_t>(word.m_source.m_end);
    if (end > 0 && end <= sentence.size() && sentence.substr(end - 1, 2).find('.') != std::string_view::npos)
        return true;
    const bool mayHaveVowel = std::any_of(letters.begin() + 1, letters.end(), [](const Character& letter) { return letter.m_code == kOAng || letter.m_code == kWoWaen; });
    return end - begin == word.m_text.size() && letters.size() <= kLongest && !mayHaveVowel;
}

bool IsIn(const CLanguageData& data, WordTable table, const CWord& word) { return data.m_lexicon.Find(table, word.m_text).has_value(); }

bool IsForeign(const CWord& word) { return IsUnknown(word) || word.m_pos == kGivenName || word.m_pos == kForeignName || word.m_text.find(kSilencer) != std::string::npos; }

// Names may hold short words by chance: เอเวอรี่ begins with เอ.
bool BeginsWithName(const CWord& first)
{
    constexpr std::size_t kShort = 12;  // in bytes
    constexpr int kMostWords = 4;

    const CWord* word = &first;
    for (int i = 0; i < kMostWords && AreWrittenTogether(first, word); ++i, word = word->m_next)
        if (IsForeign(*word))
            return true;
        else if (word->m_text.size() > kShort)
            break;
    return false;
}

// The word behind the next blank.
const CWord* BehindBlank(const CWord& first)
{
    const CWord* word = &first;
    while (AreWrittenTogether(first, word))
        word = word->m_next;
    return word;
}

// Whether a title stands before the last words in front of a blank.
bool IsBehindTitle(const CLanguageData& data, const CWord& last)
{
    constexpr int kMostWords = 4;

    const CWord* word = &last;
    for (int i = 0; i < kMostWords && AreWrittenTogether(last, word); ++i, word = word->m_prev)
        if (IsIn(data, Titles, *word))
            return i > 0;
    return false;
}

// "วันนี้ฝนตก สมชายไม่มา": somebody is named who does something, and what stands before is no title.
bool IsClauseOfItsOwn(const CLanguageData& data, const CWord& last, const CWord& name)
{
    constexpr int kFewestWords = 3;

    if (IsIn(data, BeforeNames, last))
        return false;
    int before = 1;
    for (const CWord* word = &last; word->m_prev && AreWrittenTogether(last, word->m_prev); word = word->m_prev)
        ++before;
    return before >= kFewestWords && name.m_pos == kGivenName && AreWrittenTogether(name, name.m_next) && !IsForeign(*name.m_next) && !IsForeign(last);
}

// Whether a blank only tells where a name begins or ends, and asks for no pause: โดนัลด์ ทรัมป์, นายสมชาย ใจดี.
bool IsInsidePhrase(const CLanguageData& data, const CWord& word, const CWord& next)
{
    constexpr std::int32_t kLongestSurname = 45;  // in bytes

    const auto isShortRun = [&](const CWord& part) { return part.m_source.m_end - part.m_source.m_begin <= kLongestSurname; };
    const CWord* const after = BehindBlank(next);
    const bool isShort = isShortRun(next);
    const bool hasSurname = word.m_pos == kGivenName && !IsIn(data, NoSurnames, next);  // ทอม โรบินสันได้กล่าว
    if (IsIn(data, InsideNames, word) || hasSurname || (isShort && (word.m_pos == kGivenName || IsBehindTitle(data, word))))
        return true;
    if (after && (after->m_text == "และ" || after->m_text == "หรือ") && isShort && isShortRun(word))
        return false;  // เดนมาร์ก สวีเดน และนอร์เวย์
    if (BeginsWithName(next))
        return !IsIn(data, ClosingWords, word) && !IsClauseOfItsOwn(data, word, next);
    const bool isOneWord = isShort && !AreWrittenTogether(next, next.m_next);
    return IsForeign(word) && (isOneWord || IsIn(data, JoiningWords, next));  // เดนเวอร์ โคโลราโด
}

// "1", ",", "234" become "1234".
void CombineCommaSeparatedNumerals(CUtterance& utterance)
{
    constexpr std::size_t kGroup = 3;

    const auto isNumber = [](const CToken* token) { return token && token->m_type == T_NUMBER; };
    for (CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
    {
        if (!isNumber(token) || token->m_text.size() > kGroup)
            continue;
        while (token->m_next && token->m_next->m_type == T_COMMA && isNumber(token->m_next->m_next) && token->m_next->m_next->m_text.size() == kGroup)
        {
            CToken& group = *token->m_next->m_next;
            token->m_text += group.m_text;
            token->m_source.Widen(group.m_source);
            utterance.m_tokens.Remove(*token->m_next);
            utterance.m_tokens.Remove(group);
        }
    }
}

}

std::string convertToPhonemeFormat(std::string_view names)
{
    constexpr std::string_view kMarked = "bdfklmnprsw";
    constexpr std::string_view kMayHaveH = "act";

    std::string marked;
    for (std::size_t i = 0; i < names.size(); ++i)
    {
        const auto at = [&](std::size_t place) { return place < names.size() ? names[place] : '\0'; };
        const char letter = names[i], next = at(i + 1);
        marked += letter;
        if (kMarked.find(letter) != std::string_view::npos)
        {
            const bool isFinal = i > 0 && std::string_view("aeiou").find(names[i - 1]) != std::string_view::npos;
            marked += !isFinal && next != 'h' && next != '_' ? "_" : "";
        }
        else if (kMayHaveH.find(letter) != std::string_view::npos && next == 'h')
        {
            if (std::string_view("012:_").find(at(i + 2)) != std::string_view::npos && at(i + 2) != '\0')
                continue;
            marked += "h_";
            ++i;
        }
        else if ((letter == 'c' || letter == 't') && next != '_')
            marked += '_';
    }
    return marked;
}

CThai::CThai(Context& context) : CLanguageDependent(context, LEXER_plain) {}

std::uint32_t CThai::_Load()
{
    m_readings = {};
    return m_script.Load(Data().m_additional.Text()) == 0 ? 0 : kDataDamaged;
}

// A text without any blank is cut where a syllable begins.
std::uint32_t CThai::Sentence_End(std::string_view text, std::size_t& length)
{
    constexpr SentenceRules kRules = {.longest_run = 511};

    length = FindSentenceEnd(text, kRules, this);
    const std::vector<Character> letters = CharactersOf(text.substr(0, length));
    if (length == text.size() || letters.empty() || !IsThai(letters.back().m_code) || !IsThai(util::FirstCharacter(text.substr(length)).m_code))
        return 0;
    for (auto letter = letters.rbegin(); letter != letters.rend() && IsThai(letter->m_code); ++letter)
        if (IsVowelInFront(letter->m_code) && letter->m_text.data() != text.data())
        {
            length = static_cast<std::size_t>(letter->m_text.data() - text.data());
            break;
        }
    return 0;
}

std::uint32_t CThai::PreTokenize()
{
    const std::uint32_t result = m_utterance.RewriteSentence([](std::string& text) -> std::uint32_t {
        text = InPlainLetters(text);
        return 0;
    });
    return result == 0 ? kStepNotHandled : result;
}

std::uint32_t CThai::PostTokenize()
{
    CombineCommaSeparatedNumerals(m_utterance);
    return kStepNotHandled;
}

std::uint32_t CThai::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    if (parameter.m_run_word_type == WORD_spelled || parameter.m_run_word_type == WORD_phonemes || parameter.m_run_word_type == WORD_break)
        return kStepNotHandled;
    if (parameter.m_run_token->m_type == T_THAI)
        return AddDictionaryWords(m_utterance, parameter, Data().m_trees[0], kDictionary);
    if (parameter.m_run_token->m_type != T_LATIN)
        return 0;

    if (parameter.m_run_words != 1)
        return kRunOfSeveralTokens;
    CWord& word = AddNewWord(m_utterance, parameter, 0, parameter.m_run_text.size());
    word.m_pronunciation = ReadLatinWord(Data(), word.m_text, kLatinWords);
    word.m_break = parameter.m_run_break;
    word.m_pos = kLatinWord;
    word.m_english = 1;
    return 0;
}

bool CThai::IsBlankBetween(const CWord& word, const CWord& next) const
{
    const std::string_view sentence = m_utterance.GetSentence();
    const auto begin = static_cast<std::size_t>(word.m_source.m_end), end = static_cast<std::size_t>(next.m_source.m_begin);
    return word.m_source.IsSet() && next.m_source.IsSet() && begin < end && end <= sentence.size() && sentence.substr(begin, end - begin) == " ";
}

// A name or a new word that the dictionary lacks may hold short words by chance: then it comes in
// pieces that nobody can read one by one.
std::uint32_t CThai::PostNormalize()
{
    const auto belongTogether = [&](const CWord& word, const CWord& next) {
        if (word.m_source.m_begin != next.m_source.m_begin || word.m_source.m_end != next.m_source.m_end || word.m_text == kRepeat || next.m_text == kRepeat)
            return false;
        const auto mayBePart = [&](const CWord& part) { return IsUnknown(part) || part.m_pos == kRareWord || part.m_pos == kGivenName; };
        const auto isLoneLetter = [](const CWord& part) { return IsUnknown(part) && util::FirstBytes(part.m_text) == part.m_text; };
        // It goes with what follows, if that is unknown, too.
        const bool endsWord = isLoneLetter(next) && !(next.m_next && next.m_next->m_source.m_begin == next.m_source.m_begin && mayBePart(*next.m_next));
        return ((IsUnknown(word) || IsUnknown(next)) && mayBePart(word) && mayBePart(next)) || isLoneLetter(word) || endsWord || AreTorn(word.m_text, next.m_text);
    };
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next;)
    {
        CWord& next = *word->m_next;
        if (!belongTogether(*word, next))
        {
            word = &next;
            continue;
        }
        word->m_text += next.m_text;
        word->m_break = next.m_break;
        word->m_pos = kUnknownWord;
        word->m_pronunciation.clear();
        m_utterance.DeleteWord(next);
        word = word->m_prev ? word->m_prev : word;  // which may belong to it now
    }
    NameTeachers();
    return kStepNotHandled;
}

// "อ." is a district, but a teacher before a given name: อ.สมชาย.
void CThai::NameTeachers()
{
    constexpr std::string_view kDistrict = "อำเภอ", kTeacher = "อาจารย์", kProvince = "จังหวัด", kShort = "อ.";

    const std::string_view sentence = m_utterance.GetSentence();
    const auto isShort = [&](const CWord& word) { return word.m_source.IsSet() && sentence.substr(static_cast<std::size_t>(word.m_source.m_begin)).starts_with(kShort); };
    const auto isName = [&](const CWord& word) { return word.m_pos == kGivenName || IsIn(Data(), GivenNames, word); };
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        if (word->m_text != kDistrict || !isShort(*word) || !isName(*word->m_next))
            continue;
        if (const CWord* const behind = BehindBlank(*word->m_next); behind && behind->m_text == kProvince)
            continue;
        word->m_text = kTeacher;
        word->m_pronunciation.clear();
        if (word->m_prev && word->m_prev->m_break == BREAK_minor)
            word->m_prev->m_break = BREAK_unset;
    }
}

std::uint32_t CThai::PrePoSTag()
{
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
        if (word->m_break == BREAK_minor && IsBlankBetween(*word, *word->m_next) && IsInsidePhrase(Data(), *word, *word->m_next))
            word->m_break = BREAK_unset;
    return kStepNotHandled;
}

std::uint32_t CThai::G2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (const CWord* const before = word->m_prev; before && word->m_text == kRepeat)
        {
            word->m_text = before->m_text;
            word->m_word_type = before->m_word_type;
            word->m_pronunciation = before->m_pronunciation;
            word->m_english = before->m_english;
        }
        if (IsAbbreviation(*word, m_utterance.GetSentence()))
            word->m_word_type = WORD_spelled;
        if (PronounceAsAsked(m_utterance, Data(), *word))
            continue;
        if (word->m_pronunciation.empty())
        {
            word->m_pronunciation = m_readings.Ask(word->m_text, 0, [&] { return m_script.Read(word->m_text); });
            if (word->m_pronunciation.empty())
                word->m_pronunciation = Data().m_phonemes.FindNames(SpellCharacters(Data(), word->m_text));
            word->m_from_rules = 1;
        }
        m_utterance.SetPhonemesToWord(Data().m_phonemes, *word, word->m_english ? convertToPhonemeFormat(word->m_pronunciation) : word->m_pronunciation);
    }
    return 0;
}

std::uint32_t CThai::Syllabify()
{
    constexpr std::array<std::uint8_t, 3> kStresses = {0, 1, 2};

    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        // Latin letters have English names.
        bool isLatin = word->m_english != 0;
        for (const CPhoneme* phoneme = word->m_first_phoneme; phoneme && !isLatin; phoneme = NextInWord(*word, phoneme))
            isLatin = bVowel(phoneme->m_id);
        if (isLatin)
            CutLatinWord(m_utterance, *this, *word, kStresses);
        else
            SyllabifyByDict(*word);
    }
    return 0;
}

// The name of a vowel ends in its tone.
void CThai::SyllabifyByDict(CWord& word)
{
    const auto isVowel = [](std::uint16_t id) { return id >= kFirstVowel && id <= kLastVowel; };
    CutAtMarks(m_utterance, word, isVowel, [&](CPhoneme& vowel) {
        const std::string name = Data().m_phonemes.FindNames({&vowel.m_id, 1});  // damaged data may lack it
        vowel.m_stress = static_cast<std::uint8_t>(name.empty() ? 0 : name.back());
        vowel.m_long = name.size() > 1 && name[1] == 'c' ? '1' : '0';
    }, word.m_word_type == WORD_spelled);
}

std::uint32_t CThai::PhraseBreak()
{
    return PhraseByTrees(m_utterance, Data().m_trees[1], kBreaks);
}

std::uint32_t CThai::GenerateLabel() { return WriteLabels(m_context, kThaiLabels); }

}
