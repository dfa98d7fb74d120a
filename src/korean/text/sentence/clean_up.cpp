/*
 * Edits a sentence's token list in place before analysis: tokens are merged, erased or given other
 * text, and their blanks and control tags pass to what remains. Brackets go through DeleteBracket,
 * while joining across lines is decided by trial runs of the tagger in TagWords. Quote directions
 * depend on two flags in TextData that outlive the sentence, so sentences must pass through
 * ConvertQuotation in text order. JoinTokens gives the text that fits the list as it stands.
 */
#include "korean/text/sentence/clean_up.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/number_shapes.h"
#include "korean/text/reader/token_lists.h"
#include "korean/text/sentence/eojeol_list.h"
#include "korean/text/types/reading_modes.h"

#include <algorithm>
#include <string_view>

namespace qlv::korean {

namespace {

// --- Brackets ---

TokenNode* FindClosing(TokenNode* t)
{
    while (t && !t->text.starts_with(')'))
        t = t->next;
    return t;
}

// (02)123
bool IsAreaCode(const TokenNode& opening, const TokenNode& closing)
{
    // The caller must have found `closing` behind `opening`, so there is a next token. One number
    // alone may stand inside, with another right behind the bracket.
    const TokenNode& inside = *opening.next;
    return inside.next == &closing && inside.charClass == kDigit && closing.next && closing.next->charClass == kDigit &&
           IsFirstCallNum(inside.text);
}

// Answers the token behind.
TokenNode* DeleteBracket(TTSThread& engine, TokenList& sentence, TokenNode* opening, TokenNode* closing)
{
    // Both neighbours are noted first, because the loop below erases everything between them.
    TokenNode* const before = opening->prev;
    TokenNode* const behind = closing->next;
    const bool hasTags = behind && !behind->controlTags.empty();
    if (before)
    {
        // Digits, Latin letters and tagged tokens mustn't run into the word before: 서울(수도)2
        // becomes 서울 2. Otherwise the closing bracket's blank decides, so 서울(수도)에 becomes 서울에.
        const bool mustPart = hasTags || (behind && (behind->charClass == kDigit || behind->charClass == kLatin));
        before->blankSize = mustPart ? 1 : closing->blankSize;
    }
    // Tags inside the bracket still count for what follows. They go to the token behind, or wait
    // in the engine when the sentence ends here.
    CtrlTagList tags;
    for (TokenNode* t = opening; t != behind; t = sentence.Erase(t))
        MoveCtrlTagBehind(t->controlTags, tags);
    MoveCtrlTag(tags, behind ? behind->controlTags : engine.controlTags);
    return behind;
}

// --- Words cut by a line's end ---

constexpr int kLineFeed = 99;  // blank sizes beyond hold one

// Tags the words as a small sentence of their own, with a blank behind each, so that morphs of the
// second word can be told by an eojeol number other than 0. The scratch engine takes whatever
// ConvertInputType leaves over and keeps the real one untouched.
TaggedList TagWords(KTaggerInstance& tagger, std::initializer_list<std::string_view> words)
{
    TokenList tokens;
    for (const std::string_view word : words)
    {
        TokenNode* const token = tokens.Append({});
        token->text = word;
        token->charClass = kKorean;
        token->blankSize = 1;
    }
    TTSThread scratch;
    std::string text = JoinTokens(tokens);
    EojList eojeols = ConvertInputType(scratch, text, tokens);
    TaggedList morphs;
    GetKoreanTaggingResult(tagger, text, eojeols, morphs, nullptr);
    for (TaggedMorph& morph : morphs)
        morph.input = nullptr;  // it ends here
    return morphs;
}

// A morph tagged as a noun although the dictionary has no such entry under that tag.
bool IsUnlistedNoun(const TaggedMorph& morph)
{
    return (morph.tag == "NQ" || morph.tag == "NCN") && !IsWordInDictionary(morph.text, morph.tag);
}

// Whether a border between morphemes, right where the line ended, allows one word.
bool IsValidCmlist(const TaggedList& morphs, std::string_view firstPart)
{
    std::string joined;
    for (std::size_t i = 0; i + 1 < morphs.size(); ++i)
    {
        joined += morphs[i].text;
        if (joined != firstPart)
            continue;
        // In bytes, so four Korean syllables.
        constexpr std::size_t kLongNoun = 8;
        const std::string_view before = morphs[i].tag, behind = morphs[i + 1].tag;
        if (before.starts_with('N'))
            return !behind.starts_with('P') && !(behind.starts_with('N') && joined.size() > kLongNoun);
        return !before.starts_with('E') || !behind.starts_with('P');
    }
    // No border falls on the line's end, so a morpheme spans it: 운동 + 장에서 tagged as 운동장 and 에서.
    return true;
}

bool IsMergeNearLF(const TTSThread& engine, KTaggerInstance& tagger, const TokenNode& t)
{
    constexpr std::size_t kLongest = 37;
    const TokenNode* const n = t.next;
    if (!n || t.blankSize <= kLineFeed || t.charClass != kKorean || n->charClass != kKorean || !n->controlTags.empty() ||
        t.text.size() + n->text.size() > kLongest)
        return false;
    if (n->next && n->next->text == "(")
    {
        // The bracket repeats the second part alone, which shows that this part is a word by
        // itself.
        const TokenNode* const inside = n->next->next;
        if (inside && (inside->charClass == kChinese || inside->charClass == kKorean) && inside->text == n->text)
            return false;
        // Once the bracket is deleted, the word behind it closes up too and counts towards the
        // length: 16 + 18 bytes with 4 behind just pass, with 6 they don't.
        const TokenNode* const closing = FindClosing(n->next->next);
        const TokenNode* const behind = closing ? closing->next : nullptr;
        if (!engine.readsBrackets && behind && behind->charClass == kKorean && closing->blankSize == 0 &&
            t.text.size() + n->text.size() + behind->text.size() > kLongest + 1)
            return false;
    }
    if (t.text.ends_with("이"_ks) && n->text.starts_with("되"_ks))
        return false;
    if (n->text == "이다"_ks)
        return true;

    const TaggedList apart = TagWords(tagger, {t.text, n->text});
    const auto second = std::ranges::find_if(apart, [](const TaggedMorph& morph) { return morph.eojeol != 0; });
    if (apart.empty())
        return false;
    // A first word that is one unlisted noun goes straight to the joined trial. Otherwise the
    // second word must be a single unknown or unlisted morph, unless the tagger has already put
    // both into one eojeol.
    if (second != apart.begin() + 1 || !IsUnlistedNoun(apart[0]))
    {
        if (second == apart.end())
            return true;
        // Words that the analyser knows stay two.
        if (second + 1 != apart.end() || (second->tag != "UNK" && !IsUnlistedNoun(*second)))
            return false;
    }
    // Second trial, without the blank. It fails if the tagger still parts the word behind an
    // unlisted noun.
    const TaggedList joined = TagWords(tagger, {t.text + n->text});
    if (joined.empty() || (joined.size() > 1 && IsUnlistedNoun(joined[0]) && joined[1].eojeol != joined[0].eojeol))
        return false;
    return IsValidCmlist(joined, t.text);
}

// --- Quotes ---

enum class QuoteKind { None, Single, Double };

// Turns a quote into the directed one that fits.
QuoteKind DirectQuote(TextData& data, TokenNode& t)
{
    // The flag says whether the next undirected quote opens; each use flips it.
    const auto direct = [&t](bool& opens, std::string_view opening, std::string_view closing) {
        t.text = opens ? opening : closing;
        opens = !opens;
    };
    // ’ counts as undirected too, since it also serves as an apostrophe. In Don't it stands
    // between Latin letters without blanks and must not flip the flag.
    if (t.text == "'" || t.text == "＇"_ks || t.text == "’"_ks)
    {
        const bool isApostrophe = t.prev && t.prev->charClass == kLatin && t.prev->blankSize == 0 && t.blankSize == 0 &&
                                  t.next && t.next->charClass == kLatin;
        if (isApostrophe)
            return QuoteKind::None;
        direct(data.opensSingleQuote, "‘"_ks, "’"_ks);
        return QuoteKind::Single;
    }
    // An opening quote is taken at its word, whatever the flag said, and the next undirected one
    // closes.
    if (t.text == "｀"_ks || t.text == "‘"_ks)
    {
        t.text = "‘"_ks;
        data.opensSingleQuote = false;
        return QuoteKind::Single;
    }
    if (t.text == "\"" || t.text == "＂"_ks || t.text == "”"_ks)
    {
        direct(data.opensDoubleQuote, "“"_ks, "”"_ks);
        return QuoteKind::Double;
    }
    if (t.text == "“"_ks)
    {
        data.opensDoubleQuote = false;
        return QuoteKind::Double;
    }
    return QuoteKind::None;
}

// A quote that opened right before the sentence's end was a closing one.
void CloseQuoteBefore(TextData& data, TokenNode& quote)
{
    // The flag is set back as well, so that the next quote opens again.
    if (quote.text == "‘"_ks)
    {
        quote.text = "’"_ks;
        data.opensSingleQuote = true;
    }
    else if (quote.text == "“"_ks)
    {
        quote.text = "”"_ks;
        data.opensDoubleQuote = true;
    }
}

}

void JoinCompanySigns(TokenList& sentence)
{
    for (TokenNode* t = sentence.head(); t && t->next && t->next->next; t = t->next)
        if (t->text == "(" && t->next->text == "주"_ks && t->next->next->text == ")")
        {
            // The first merge takes in 주, the second the closing bracket with its blank and tags.
            // The text is replaced afterwards because merging appends to it.
            MergeWithNextToken(sentence, *t);
            MergeWithNextToken(sentence, *t);
            t->text = "㈜"_ks;
        }
}

void DeleteGwalho(TTSThread& engine, TokenList& sentence)
{
    for (TokenNode* t = sentence.head(); t;)
    {
        if (t->mode == mode::Arithmetic || !t->text.starts_with('('))
        {
            t = t->next;
            continue;
        }
        TokenNode* const closing = FindClosing(t->next);
        // Without a closing bracket ahead, no later opening one can have a partner either.
        if (!closing)
            return;
        // Empty brackets and area codes stay, and the search goes on behind them.
        const bool stays = closing == t->next || IsAreaCode(*t, *closing);
        t = stays ? closing->next : DeleteBracket(engine, sentence, t, closing);
    }
}

// 중국(中國), 배(船), 베이징(北京). But 홍길동(無所屬) says something new: a long common noun that
// doesn't sound like the word before it in any syllable.
bool IsGlossOf(std::string_view hanja, std::string_view word)
{
    constexpr std::size_t kCharacter = 2, kShort = 2 * kCharacter;

    std::string reading(hanja);
    UpdateChineseTokenNode(reading);
    // Readings of up to two syllables, or not listed as a common noun, count as a gloss without
    // comparing sounds.
    if (reading.size() <= kShort || !(IsWordInDictionary(reading, "NCN") || IsWordInDictionary(reading, "NCA")))
        return true;
    // Only the word's end is compared, as long as the reading: for 서울대학교(大學校) that is 대학교. A
    // shorter word is compared whole, from the reading's start.
    word.remove_prefix(word.size() - std::min(word.size(), reading.size()));
    for (std::size_t at = 0; at < word.size(); at += kCharacter)
        if (word.substr(at, kCharacter) == std::string_view(reading).substr(at, kCharacter))
            return true;
    return false;
}

void DeleteHanjaGlosses(TTSThread& engine, TokenList& sentence)
{
    for (TokenNode* t = sentence.head(); t;)
    {
        TokenNode* closing = t->text == "(" && t->prev && t->prev->charClass == kKorean ? t->next : nullptr;
        std::string hanja;
        for (; closing && closing->charClass == kChinese; closing = closing->next)
            hanja += closing->text;
        // A filled `hanja` implies that t->prev exists, as the search starts only behind a Korean
        // word.
        const bool isGloss = !hanja.empty() && closing && closing->text == ")" && IsGlossOf(hanja, t->prev->text);
        t = isGloss ? DeleteBracket(engine, sentence, t, closing) : t->next;
    }
}

void ProcLFbtnKorean(const TTSThread& engine, KTaggerInstance& tagger, TokenList& sentence)
{
    // After a merge the same token is tried again, because it now has the blank of the part it
    // took in; a word may span more than two lines.
    for (TokenNode* t = sentence.head(); t;)
        if (IsMergeNearLF(engine, tagger, *t))
            MergeWithNextToken(sentence, *t);
        else
            t = t->next;
}

std::string ConvertQuotation(TextData& data, TokenList& sentence)
{
    bool isBehindQuote = false;
    for (TokenNode* t = sentence.head(); t; t = t->next)
    {
        const bool wasBehindQuote = isBehindQuote;
        // Reset at every token, so that t->prev is surely the quote when CloseQuoteBefore runs.
        isBehindQuote = false;
        if (t->charClass == kChinese)
            UpdateChineseTokenNode(t->text);
        if (t->charClass != kSymbol || t->text.empty())
            continue;
        // If the flag wrongly made the quote in 가". an opening one, the full stop with a blank
        // behind it shows that it closed.
        if (wasBehindQuote && t->blankSize != 0 && IsListed(t->text, ".,?,!,。,！,？,．"_ks))
            CloseQuoteBefore(data, *t->prev);
        else
            isBehindQuote = DirectQuote(data, *t) != QuoteKind::None;
    }
    return JoinTokens(sentence);
}

std::string JoinTokens(const TokenList& sentence)
{
    std::string text;
    bool hasText = false;
    for (const TokenNode* t = sentence.head(); t; t = t->next)
    {
        // Emptied tokens may still have blanks; without this check they would yield a text of mere
        // spaces.
        hasText |= !t->text.empty();
        text += t->text;
        if (t->blankSize != 0)
            text += ' ';
    }
    return hasText ? text : std::string();
}

}
