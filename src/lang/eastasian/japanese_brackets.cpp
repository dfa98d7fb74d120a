/*
 * Works in place on a list of tokens, in two passes that callers start one by one. ApplyReadings
 * stops at opening brackets, collects the first part inside with ContentsOf and the words in front
 * with WordsBefore, and compares them: by consonants where one side is Latin, by kana where `read`
 * tells how the words usually sound. On a match that part goes, and the words may shrink to one
 * token that carries the katakana. RemoveFaces judges by the tokens between round brackets whether
 * they draw a face. No state outlives a call; the list holds the result.
 */
#include "lang/eastasian/japanese_brackets.h"

#include "frontend/text/token_types.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/kana.h"

#include <algorithm>
#include <array>
#include <initializer_list>

namespace qlv::eastasian {

using namespace frontend;
using namespace util;

namespace {

using Tokens = RecordList<CToken>;

constexpr std::size_t kMostTokens = 24;  // of what brackets explain

// ---- Sounds of katakana ----

struct KanaRow
{
    char vowel;
    std::u32string_view letters;
    // Paired with `letters` by position, so a letter added there needs its sign here. A blank
    // means no consonant. Voiced ザ and ジ count as s, like サ and シ.
    std::string_view consonants;  // one for each letter
};

constexpr KanaRow kRows[] = {
    {'a', U"アァカガサザタダナハバパマヤャラワヮ", "  kgsstdnhbpm  r  "},
    {'i', U"イィキギシジチヂニヒビピミリ", "  kgsstdnhbpmr"},
    {'u', U"ウゥクグスズツヅヌフブプムユュルヴ", "  kgsstdnhbpm  rb"},
    {'e', U"エェケゲセゼテデネヘベペメレ", "  kgsstdnhbpmr"},
    {'o', U"オォコゴソゾトドノホボポモヨョロヲ", "  kgsstdnhbpm  r "}};

struct KanaSound
{
    char consonant = ' ';
    char vowel = ' ';
};

KanaSound SoundOf(std::uint32_t kana)
{
    for (const KanaRow& row : kRows)
        if (const std::size_t at = row.letters.find(kana); at != row.letters.npos)
            return {row.consonants[at], row.vowel};
    // ン has a consonant but no vowel. What stands in no row, as ッ and ー, has neither.
    return {kana == U'ン' ? 'n' : ' ', ' '};
}

// Writes long vowels with a mark, however they are spelled: トウキョウ, オオクボ. Two アs of a word that may have parts
// stay, as in カラアゲ.
std::string WithLongMarks(std::string_view katakana, bool mayHaveParts = false)
{
    std::string text;
    char last = ' ';
    for (const Character& kana : CharactersOf(katakana))
    {
        // Only full-sized vowels can become a mark: トウキョウ gives トーキョー, since ョ ends in o, while
        // the small ィ of ティ stays.
        const bool isVowel = std::u32string_view(U"アイウエオ").find(kana.m_code) != std::u32string_view::npos;
        const char vowel = SoundOf(kana.m_code).vowel;
        if (isVowel && ((vowel == last && (vowel != 'a' || !mayHaveParts)) || (last == 'o' && vowel == 'u') || (last == 'e' && vowel == 'i')))
            text += "ー";
        else
        {
            // A ー leaves `last` as it was, so a vowel behind it still lengthens the same sound. ン
            // sets it to a blank, which equals no vowel, and ends that.
            text += kana.m_text;
            if (kana.m_code != U'ー')
                last = vowel;
        }
    }
    return text;
}

// What two readings of one word have in common, however they are spelled.
std::u32string SoundsOf(std::string_view katakana)
{
    constexpr std::u32string_view kWritten = U"ヲヅヂヮ", kSaid = U"オズジワ", kSilent = U"゠・ ";
    // The silent signs must go before the long marks are set, as a ゠ between the halves of a long
    // vowel would hide it: オ゠オ and オー both come out as オー.
    std::string plain;
    for (const Character& kana : CharactersOf(katakana))
        if (kSilent.find(kana.m_code) == kSilent.npos)
            plain += kana.m_text;
    std::u32string sounds;
    for (const Character& kana : CharactersOf(WithLongMarks(plain)))
    {
        const std::size_t at = kWritten.find(kana.m_code);
        sounds += at != kWritten.npos ? kSaid[at] : static_cast<char32_t>(kana.m_code);
    }
    return sounds;
}

// From 0 to 1: how much of both texts is the same, in the same order.
template<class Text>
float Likeness(const Text& a, const Text& b)
{
    if (a.empty() || b.empty())
        return a.empty() && b.empty() ? 1.0f : 0.0f;
    // One row of the table for the longest common subsequence: common[i + 1] belongs to the
    // letters of `a` so far and the first i + 1 of `b`. `diagonal` holds the previous row's value
    // one column to the left, which the inner loop has already overwritten.
    std::vector<std::size_t> common(b.size() + 1);
    for (const auto letter : a)
    {
        std::size_t diagonal = 0;
        for (std::size_t i = 0; i < b.size(); ++i)
        {
            const std::size_t above = common[i + 1];
            common[i + 1] = letter == b[i] ? diagonal + 1 : std::max(above, common[i]);
            diagonal = above;
        }
    }
    // Twice the common letters by all letters: ミドリスダレヤ and ミスヤ share 3, so 6 / (7 + 3) = 0.6.
    return 2.0f * static_cast<float>(common.back()) / static_cast<float>(a.size() + b.size());
}

// ---- Consonants, which names in Latin letters share with their katakana ----

std::string ConsonantsOfKatakana(std::string_view katakana)
{
    std::string consonants;
    for (const Character& kana : CharactersOf(katakana))
        if (const char consonant = SoundOf(kana.m_code).consonant; consonant != ' ')
            consonants += consonant;
    return consonants;
}

std::string ConsonantsOfLatin(std::string_view latin)
{
    // Pairs by position, which bring letters to the consonants of kRows: GLAY and グレイ both give
    // gr. A c is k only if the tests for ch and for a soft c below don't apply.
    constexpr std::string_view kWritten = "cqlvfjzx", kSaid = "kkrbhsss";
    const auto isOneOf = [](char letter, std::string_view letters) { return letters.find(letter) != letters.npos; };
    std::string consonants;
    char last = ' ';
    for (std::size_t i = 0; i < latin.size(); ++i)
    {
        // Doubled letters count once. Signs and blanks are skipped without touching `last`, so the
        // second i of Hi i is dropped too.
        const char letter = AsciiSmall(latin[i]);
        if (letter == last || !IsAsciiLetter(letter))
            continue;
        // ch becomes t because kRows has チ under t: Chao and チャオ agree. The h itself is then
        // dropped, as it is behind s, t, p and g.
        const bool isCh = letter == 'c' && i + 1 < latin.size() && AsciiSmall(latin[i + 1]) == 'h';
        const bool isSoft = letter == 'c' && i + 1 < latin.size() && isOneOf(AsciiSmall(latin[i + 1]), "eiy");
        if (!isOneOf(letter, "aeiouwy") && !(letter == 'h' && isOneOf(last, "cstpg")))
            consonants += isCh ? 't' : isSoft ? 's' : isOneOf(letter, kWritten) ? kSaid[kWritten.find(letter)] : letter;
        last = letter;
    }
    return consonants;
}

bool IsSameName(std::string_view latin, std::string_view katakana)
{
    constexpr float kAlike = 0.65f, kMuchAlike = 0.85f;  // ヨハン・トゥリ(Johan Turi) has a J
    const std::string a = ConsonantsOfLatin(latin), b = ConsonantsOfKatakana(katakana);
    // Names that begin differently have to be more alike. Johan Turi gives shntr and ヨハン・トゥリ hntr:
    // 8 / 9 = 0.89 is enough. TAKUYA and ギター give tk and gt: 0.5 is not. If only one side has no
    // consonants, Likeness is 0 and the names differ.
    const bool beginsAlike = a.empty() || b.empty() || a[0] == b[0];
    return Likeness(a, b) >= (beginsAlike ? kAlike : kMuchAlike);
}

// ---- Tokens ----

bool IsOneOf(const CToken* token, std::initializer_list<std::uint16_t> types)
{
    // Null is of no type, so callers can walk past either end of the list without asking first.
    return token && std::ranges::find(types, token->m_type) != types.end();
}

// Quotation marks such as 』 come as T_WHITESPACE too, so the text has to tell blanks from them.
bool IsBlank(const CToken* token) { return IsOneOf(token, {T_WHITESPACE}) && token->m_text == " "; }
bool IsJoint(const CToken* token)  // of L'Arc〜en〜Ciel
{
    return IsBlank(token) || IsOneOf(token, {T_DOT_MIDDLE, T_APOSTROPHE, T_MINUS, T_TILDE, T_DOT, T_AMPERSAND}) || (token && token->m_text == "〜");
}
bool IsOpening(const CToken& token) { return token.m_type == T_ROUND_BRACKET_LEFT || token.m_text == "《"; }
bool IsClosing(const CToken* token) { return IsOneOf(token, {T_ROUND_BRACKET_RIGHT}) || (token && token->m_text == "》"); }
bool IsKanji(const CToken* token)
{
    return IsOneOf(token, {T_HANJA, T_IDEOGRAPHIC_ITERATION_MARK}) || (token && (token->m_text == "ヶ" || token->m_text == "ケ"));
}

// Takes them out up to `end`, which stays.
void Remove(Tokens& tokens, CToken* begin, const CToken* end)
{
    // m_next is read after the token was taken out, so the list has to leave the links of removed
    // tokens readable. The loop of ApplyReadings goes on from a removed bracket in the same way.
    for (CToken* token = begin; token && token != end; token = token->m_next)
        tokens.Remove(*token);
}

// Takes the first part of a bracket's contents out, with the comma behind it, and empty brackets as well.
void RemoveContents(Tokens& tokens, CToken& bracket, CToken* end)
{
    // The separators go with the part they follow: 大久保(おおくぼ、1830年) keeps (1830年). The brackets
    // themselves go only when nothing is left between them.
    while (IsOneOf(end, {T_COMMA, T_SEMICOLON}) || IsBlank(end))
        end = end->m_next;
    Remove(tokens, bracket.m_next, end);
    if (!IsClosing(end))
        return;
    tokens.Remove(bracket);
    tokens.Remove(*end);
}

struct Contents
{
    std::string text;
    CToken* end = nullptr;  // what stands behind it, if it is the bracket's end or a comma
    bool has_parts = false;
};

// What a bracket holds first, if it is written with these letters.
Contents ContentsOf(const CToken& bracket, std::initializer_list<std::uint16_t> letters)
{
    constexpr int kLongestLanguage = 2;  // 英: or 英語:

    Contents contents;
    CToken* token = bracket.m_next;
    CToken* language = token;
    // Kanji count as a language only with a colon behind them. Without it `token` stays on the
    // kanji, and a bracket that was to hold kana or Latin letters yields nothing.
    for (int i = 0; i < kLongestLanguage && IsOneOf(language, {T_HANJA}); ++i)
        language = language->m_next;
    if (language != token && IsOneOf(language, {T_COLON}))
        token = language->m_next;
    for (; IsOneOf(token, letters) || IsJoint(token); token = token->m_next)
        if (IsOneOf(token, letters))
            contents.text += token->m_text;
        else if (!contents.text.empty())
        {
            contents.text += ' ';
            contents.has_parts = true;
        }
    while (contents.text.ends_with(' '))
        contents.text.pop_back();
    // If anything else follows the letters, or the text ends before the bracket does, `end` stays
    // null, which tells callers to leave the bracket alone.
    if (!contents.text.empty() && (IsClosing(token) || IsOneOf(token, {T_COMMA, T_SEMICOLON})))
        contents.end = token;
    return contents;
}

// The words in front of a bracket, the last first. Blanks are only between parts of a name.
std::vector<CToken*> WordsBefore(const CToken& bracket, std::initializer_list<std::uint16_t> letters, bool hasParts)
{
    std::vector<CToken*> words;
    CToken* token = bracket.m_prev;
    if (IsOneOf(token, {T_WHITESPACE}))  // also 』
        token = token->m_prev;
    // Joints are passed over but not collected. They vanish nevertheless when callers remove
    // everything between the first and the last word. A joint right before the bracket stops the
    // search, as `words` is still empty.
    for (; token && words.size() < kMostTokens; token = token->m_prev)
        if (IsOneOf(token, letters))
            words.push_back(token);
        else if (!hasParts || words.empty() || !IsJoint(token))
            break;
    return words;
}

std::string TextOf(const std::vector<CToken*>& lastFirst)
{
    // Without its joints L'Arc〜en〜Ciel becomes LArcenCiel, so the first c stands before an e and
    // counts as s in ConsonantsOfLatin.
    std::string text;
    for (auto token = lastFirst.rbegin(); token != lastFirst.rend(); ++token)
        text += (*token)->m_text;
    return text;
}

// ---- Readings ----

// What stands in brackets but tells no reading.
bool IsRemark(std::string_view hiragana)
{
    constexpr std::string_view kRemarks[] = {"ほか", "うち", "もと", "なし", "あり", "すべて", "いずれも", "ただし", "など", "のみ", "まで", "から",
                                             "より", "また", "とも", "ともに", "なお", "いわゆる", "つまり", "すなわち", "とくに", "および", "または", "かな"};
    return std::ranges::find(kRemarks, hiragana) != std::end(kRemarks);
}

// Everybody can read 弁当 and 長女: other hiragana behind them tell which one, as in 長女(さくら).
bool IsKnownToAll(const std::vector<ReadWord>& words, std::size_t kanji)
{
    // A noun of one character counts only if it is the one kanji token before the bracket: 店 alone
    // is known, but behind other kanji it may be the end of a name.
    return !words.empty() && words.back().is_ordinary_noun && (words.back().characters > 1 || words.back().characters == kanji);
}

// How many of the tokens before a bracket its reading tells, where the dictionary knows another one; 0 if it is
// none. `before` has the last token first, and `words` are theirs.
std::size_t TokensOfReading(const std::vector<CToken*>& before, const std::vector<ReadWord>& words, const std::u32string& reading)
{
    // Words in quotation marks are a title, and likeness may only be found for all of it: たいくのやいば
    // belongs to 大久の刃, not to 刃 alone.
    const bool isQuoted = !before.empty() && IsOneOf(before.front()->m_next, {T_WHITESPACE}) && !IsBlank(before.front()->m_next);
    constexpr float kAlike = 0.4f;
    constexpr std::size_t kMostUnlike = 4;  // kanji may have readings that nobody can guess

    std::size_t found = 0, tokens = 0, ofTokens = 0, ofWords = 0;  // the last two in characters
    float best = kAlike;
    std::string katakana;
    for (auto word = words.rbegin(); word != words.rend(); ++word)
    {
        katakana.insert(0, word->katakana);
        ofWords += word->characters;
        // Words of the dictionary and tokens may end at different places. Both are counted in
        // characters from the bracket towards the front, and a stretch is tried only where the two
        // counts meet.
        while (ofTokens < ofWords && tokens < before.size())
            ofTokens += CharactersOf(before[tokens++]->m_text).size();
        // No stretch begins with hiragana, or the は of 店は翠簾屋 would be swallowed with the name.
        if (ofTokens != ofWords || before[tokens - 1]->m_type == T_HIRAGANA || (isQuoted && tokens < before.size()))
            continue;
        // For みすや, ヤ reaches 0.5, スダレヤ 4 / 7 = 0.57 and ミドリスダレヤ 0.6; with 店は in front it falls to
        // 0.46, so 翠簾屋 wins. Of equal stretches the shorter one stays, as it came first.
        if (const float likeness = Likeness(SoundsOf(katakana), reading); likeness > best)
        {
            best = likeness;
            found = tokens;
        }
    }
    // The way out when no stretch was alike: the kanji next to the bracket take the reading if
    // they are few, have a kana each and aren't a noun known to all. So 大保(きみ) is read キミ, though
    // オーボ shares nothing with it.
    const auto kanji = static_cast<std::size_t>(std::ranges::find_if_not(before, IsKanji) - before.begin());
    return found > 0 ? found : kanji <= kMostUnlike && reading.size() >= kanji && !IsKnownToAll(words, kanji) ? kanji : 0;
}

// 翠簾屋(みすや), 大久保 利通(おおくぼ としみち、1830年 ...
void ApplyReading(Tokens& tokens, CToken& bracket, const TextReader& read)
{
    const Contents reading = ContentsOf(bracket, {T_HIRAGANA, T_KATAKANA});
    if (!reading.end || IsRemark(reading.text))
        return;
    const std::vector<CToken*> before = WordsBefore(bracket, {T_HANJA, T_HIRAGANA, T_KATAKANA, T_IDEOGRAPHIC_ITERATION_MARK}, reading.has_parts);
    const std::vector<ReadWord> words = before.empty() ? std::vector<ReadWord>() : read(TextOf(before));
    std::string katakana;
    for (const ReadWord& word : words)
        katakana += word.katakana;
    const std::string written = HiraganaToKatakana(reading.text);
    const std::u32string sounds = SoundsOf(written);
    // The dictionary says it already, so the words stay and only the bracket's part goes: the
    // reading of 店の大久保 ends with オークボ. Empty `sounds` would be the end of any text, hence the
    // first test.
    if (!sounds.empty() && SoundsOf(katakana).ends_with(sounds))
        return RemoveContents(tokens, bracket, reading.end);

    // Katakana look the same before and after the conversion, so ギター in 店(ギター) replaces nothing.
    const std::size_t count = written != reading.text ? TokensOfReading(before, words, sounds) : 0;
    if (count == 0)
    {
        // さくら and からあげ are words, not what the dictionary finds in their kana.
        if (CToken& word = *bracket.m_next; !before.empty() && word.m_type == T_HIRAGANA && word.m_next == reading.end)
        {
            // The brackets stay here, and only the word inside changes. It has to be the single
            // token before `end`, with words in front of the bracket: a lone (おお) is left as it
            // is.
            word.m_type = T_LAGNGUAGE_RESOLVED_1;
            word.m_text = WithLongMarks(written, true);
        }
        return;
    }
    // `before` runs backwards, so this is the foremost word of the stretch. It stands for all of
    // them afterwards, so its source is widened before the others go. A 』 behind them is outside
    // the stretch and stays. WordsBefore isn't asked for the new type, so a later bracket can't
    // change the word again.
    CToken& first = *before[count - 1];
    first.m_type = T_LAGNGUAGE_RESOLVED_1;
    first.m_text = WithLongMarks(written);
    first.m_source.Widen(before.front()->m_source);
    Remove(tokens, first.m_next, before.front()->m_next);
    RemoveContents(tokens, bracket, reading.end);
}

// GLAY(グレイ) and マリ(Mali)
void ApplySpelling(Tokens& tokens, CToken& bracket)
{
    if (const Contents katakana = ContentsOf(bracket, {T_KATAKANA}); katakana.end)
    {
        const std::vector<CToken*> before = WordsBefore(bracket, {T_LATIN}, true);
        if (before.empty() || !IsSameName(TextOf(before), katakana.text))
            return;
        // All Latin words found are replaced together, as IsSameName compared them together. The
        // result is ordinary T_KATAKANA, which a further part of the bracket can still explain.
        CToken& first = *before.back();
        first.m_type = T_KATAKANA;
        first.m_text = katakana.text;
        first.m_source.Widen(before.front()->m_source);
        Remove(tokens, first.m_next, before.front()->m_next);
        RemoveContents(tokens, bracket, katakana.end);
    }
    else if (const Contents latin = ContentsOf(bracket, {T_LATIN}); latin.end)
        if (const std::vector<CToken*> before = WordsBefore(bracket, {T_KATAKANA}, true); !before.empty() && IsSameName(latin.text, TextOf(before)))
            RemoveContents(tokens, bracket, latin.end);
}

// ---- Faces ----

bool IsPartOfFace(const CToken& token)
{
    constexpr std::string_view kKanji = "艸皿口";
    // Letters and kana pass only one at a time, numbers not at all and kanji only from the list;
    // so (1^2) and (大^保久) stay. Blanks and other signs pass.
    if (token.m_type == T_HANJA)
        return kKanji.find(token.m_text) != kKanji.npos;
    return token.m_type != T_NUMBER && (!IsOneOf(&token, {T_LATIN, T_HIRAGANA, T_KATAKANA}) || CharactersOf(token.m_text).size() == 1);
}

bool IsEyeOrMouth(const CToken& token)
{
    constexpr std::string_view kSigns[] = {"▽", "⌒", "ω", "゚", "°", "∇", "艸"};
    return IsOneOf(&token, {T_CARET, T_ACCENT_ACUTE, T_ACCENT_GRAVE, T_UNDERSCORE, TOKEN_MATHEMATICAL_OPERATOR, T_GREEK_omega})
        || std::ranges::find(kSigns, token.m_text) != std::end(kSigns);
}

// (x≦y) and (A∩B) have a sign between letters, as no face but those with ∇ and ∀ for a mouth.
bool IsFormula(const CToken& left, const CToken& right)
{
    // Operators carry a name as their text, not the sign itself, so ∇ has to be looked up as
    // Nabla.
    constexpr std::string_view kMouths[] = {"Nabla", "ForAll"};

    const CToken* const sign = left.m_next;
    return left.m_type == T_LATIN && right.m_type == T_LATIN && sign->m_type == TOKEN_MATHEMATICAL_OPERATOR && sign->m_next == &right
        && std::ranges::find(kMouths, sign->m_text) == std::end(kMouths);
}

}

void ApplyReadings(Tokens& tokens, const TextReader& read)
{
    for (CToken* token = tokens.m_first; token; token = token->m_next)
        if (IsOpening(*token))
        {
            // Both look at the first part of the bracket. If a spelling was taken out and more
            // follows, ApplyReading sees what came behind it.
            ApplySpelling(tokens, *token);
            ApplyReading(tokens, *token, read);
        }
}

void RemoveFaces(Tokens& tokens)
{
    // Counted in tokens between the brackets: (^^) has 2.
    constexpr std::size_t kSmallest = 2, kLargest = 9;
    constexpr std::string_view kHands[] = {"m", "o", "b", "d", "v", "\\", "/", "ノ", "ヽ", "ゞ", "Σ"};
    const auto isHand = [&](const CToken* token) { return token && std::ranges::find(kHands, token->m_text) != std::end(kHands); };

    for (CToken* token = tokens.m_first; token; token = token->m_next)
    {
        if (token->m_type != T_ROUND_BRACKET_LEFT)
            continue;
        std::size_t size = 0;
        bool isFace = false;
        CToken* end = token->m_next;
        for (; end && end->m_type != T_ROUND_BRACKET_RIGHT && IsPartOfFace(*end); end = end->m_next, ++size)
            isFace |= IsEyeOrMouth(*end);
        // The order matters: IsFormula reads end->m_prev, so `end` must be known to be a closing
        // bracket by then.
        if (!isFace || size < kSmallest || size > kLargest || !IsOneOf(end, {T_ROUND_BRACKET_RIGHT}) || IsFormula(*token->m_next, *end->m_prev))
            continue;
        end = end->m_next;
        if (isHand(end))
            end = end->m_next;
        // Hands go only once the face is certain. The right one lies before `end` and is removed
        // with the contents; the opening bracket stays in the list as the comma, so m(_ _)m
        // becomes a single one and the loop goes on from there.
        if (isHand(token->m_prev))
            tokens.Remove(*token->m_prev);
        Remove(tokens, token->m_next, end);
        token->m_type = T_COMMA;
        token->m_text = ",";
    }
}

}
