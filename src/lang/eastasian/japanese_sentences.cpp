/*
 * Finds where a Japanese sentence ends by asking the general search for a candidate and then
 * judging the marks around it. GoesOn looks at what stands behind the marks: particles, words of
 * quoting, closing brackets or the rest of a title mean that the sentence isn't over, and the
 * search starts again behind them. TypeOfJapaneseSentence works apart from this and reads only the
 * marks at the end of a finished sentence. Places and lengths are in bytes and move by whole
 * characters.
 */
#include "lang/eastasian/japanese_sentences.h"

#include "frontend/text/sentences.h"
#include "util/characters.h"

#include <algorithm>
#include <initializer_list>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::u32string_view kClosing = U"」』】）)”\"’";

bool IsMark(const Letter& letter) { return letter.type == T_FULL_STOP || letter.type == T_EXCLAMATION_MARK || letter.type == T_QUESTION_MARK; }

// A letter of no size matches nothing, which ends the loop over closing brackets where the text
// runs out.
bool IsAny(const Letter& letter, std::u32string_view characters) { return letter.size > 0 && characters.find(static_cast<char32_t>(letter.code)) != characters.npos; }

bool StartsWithAny(std::string_view text, std::initializer_list<std::string_view> words)
{
    return std::ranges::any_of(words, [&](std::string_view word) { return text.starts_with(word); });
}

std::string_view WithoutFirst(std::string_view text) { return text.substr(ReadLetter(text).size); }

std::size_t PlaceBefore(std::string_view text, std::size_t at) { return at - util::LastBytes(text.substr(0, at)).size(); }

// の歌, but not のんびり: no other kana stand behind a particle.
bool StartsWithParticle(std::string_view text, std::u32string_view particles)
{
    const Letter next = ReadLetter(WithoutFirst(text));
    return IsAny(ReadLetter(text), particles) && next.size > 0 && next.type != T_HIRAGANA && !next.IsGap() && !IsMark(next);
}

bool IsInTitle(std::string_view text, std::size_t at)
{
    constexpr std::size_t kLongest = 90;  // bytes on each side
    constexpr std::string_view kOpens = "『", kCloses = "』";

    // The cut may fall inside a character, which does no harm, as only whole brackets are searched
    // for.
    const std::size_t begin = at > kLongest ? at - kLongest : 0;
    const std::string_view before = text.substr(begin, at - begin), behind = text.substr(at, kLongest);
    const std::size_t opening = before.rfind(kOpens);
    // The last opening bracket must still be open here, and a closing one must follow on the same
    // line.
    return opening != before.npos && before.find(kCloses, opening) == before.npos && behind.substr(0, behind.find('\n')).find(kCloses) != behind.npos;
}

// Whether the sentence goes on behind its marks, which stand from `begin` to `end`.
bool GoesOn(std::string_view text, std::size_t begin, std::size_t end)
{
    constexpr std::u32string_view kParticles = U"のをがはにでともや", kSaying = U"言思叫答聞話呟書記";

    if (IsInTitle(text, end))
        return true;
    std::string_view rest = text.substr(end);
    if (IsAny(ReadLetter(rest), kClosing))
    {
        while (IsAny(ReadLetter(rest), kClosing))
            rest = WithoutFirst(rest);
        return StartsWithParticle(rest, kParticles) ||
               StartsWithAny(rest, {"、", "って", "とい", "とお", "とさ", "とし", "とつぶ", "とは", "との", "とか", "など", "なんて", "みたい", "だと", "だっ", "だけ", "です", "でし", "から", "まで", "より", "ばかり"});
    }

    // Where the marks begin the text, PlaceBefore stays at 0 and this is the first mark itself,
    // neither kana nor Latin.
    const Letter before = ReadLetter(text.substr(PlaceBefore(text, begin))), next = ReadLetter(rest);
    // The first of several marks decides which rules hold.
    if (ReadLetter(text.substr(begin)).type != T_FULL_STOP)  // すごい！と思った, ラブライブ！サンシャイン, Yahoo! JAPAN
        return StartsWithParticle(rest, kParticles) || StartsWithAny(rest, {"とい", "とお", "って"}) || (before.type == T_KATAKANA && next.type == T_KATAKANA) ||
               (util::IsAnyLatin(before.type) && next.IsGap() && util::IsAnyLatin(ReadLetter(WithoutFirst(rest)).type));
    if (StartsWithParticle(rest, U"と") && IsAny(ReadLetter(WithoutFirst(rest)), kSaying))
        return true;
    // Behind hiragana a full stop is more likely a real end, so only の and を lean on it; 娘 in
    // モーニング娘。の歌 allows all particles. The comma keeps 就任。が、辞めた as two sentences.
    return StartsWithParticle(rest, before.type == T_HIRAGANA ? U"のを" : kParticles) && !WithoutFirst(rest).starts_with("、");
}

}

std::size_t FindJapaneseSentenceEnd(std::string_view text)
{
    constexpr std::size_t kLongest = 2000;  // bytes, where marks don't end the sentence

    for (std::size_t length = 0;;)
    {
        length += FindSentenceEnd(text.substr(length), {}, nullptr);
        std::size_t begin = length, end = length;
        // The candidate may lie in front of the marks, among them or behind them, so their whole
        // run is measured both ways.
        while (begin > 0 && IsMark(ReadLetter(text.substr(PlaceBefore(text, begin)))))
            begin = PlaceBefore(text, begin);
        while (IsMark(ReadLetter(text.substr(end))))
            end += ReadLetter(text.substr(end)).size;
        // The candidate is returned as it was found, not moved to the end of the marks.
        if (begin == end || end >= std::min(text.size(), kLongest) || !GoesOn(text, begin, end))
            return length;
        length = end;
    }
}

_eTypeSentence TypeOfJapaneseSentence(std::string_view sentence)
{
    _eTypeSentence type = SENTENCE_statement;
    for (std::size_t end = sentence.size(); end > 0; end = PlaceBefore(sentence, end))
    {
        const Letter last = ReadLetter(sentence.substr(PlaceBefore(sentence, end)));
        // Wins over exclamation marks behind it, which is why the loop goes on after those: ？！ is
        // a question.
        if (last.type == T_QUESTION_MARK)
            return SENTENCE_question;
        if (last.type == T_EXCLAMATION_MARK)
            type = SENTENCE_exclamation;
        else if (!last.IsGap() && !IsAny(last, kClosing))
            break;
    }
    return type;
}

}
