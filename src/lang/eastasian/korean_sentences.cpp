// Where Korean sentences end, and which of them ask.
#include "frontend/language_data.h"
#include "frontend/text/letter_walk.h"
#include "frontend/text/token_types.h"
#include "lang/eastasian/korean.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>
#include <functional>
#include <ranges>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::size_t kSentenceEndTree = 9;

bool HasHangul(std::string_view text)
{
    constexpr std::uint8_t kFirstByte = 0xEA;
    return std::ranges::any_of(text, [](char byte) { return static_cast<std::uint8_t>(byte) >= kFirstByte; });
}

// What has a name goes on, but "정답은 A." has said what it is.
bool IsTopic(std::string_view before)
{
    constexpr std::string_view kEnds[] = {"은", "는", ":"};
    before = before.substr(0, before.find_last_not_of(' ') + 1);
    return std::ranges::any_of(kEnds, [&](std::string_view end) { return before.ends_with(end); });
}

// "W" in "조지 W. 부시", "J.R.R", "K. 551" and both letters of "C. S. 루이스". "Q. 왜?" begins a question, though.
bool EndsInitials(std::string_view run, std::string_view before, std::string_view behind)
{
    for (std::size_t i = 0; i < run.size(); ++i)
        if (i % 2 == 0 ? !util::IsAsciiCapital(run[i]) : run[i] != '.')
            return false;
    const bool isBeforeInitial = behind.size() > 3 && behind[1] == ' ' && util::IsAsciiCapital(behind[2]) && behind[3] == '.';
    const bool isBeforeNumber = behind.size() > 2 && behind[1] == ' ' && util::IsAsciiDigit(behind[2]) && run != "Q" && run != "A";
    return run.size() > 1 || isBeforeInitial || isBeforeNumber || (run.size() == 1 && before.find_first_not_of(" (") != before.npos && !IsTopic(before));
}

}

// Not behind the words of two tables, as "Dr" and "No", nor behind initials.
bool CKorean::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset)
{
    constexpr std::uint32_t kFirstTable = 2, kLastTable = 3;
    constexpr std::size_t kLongest = 1024;

    const std::string_view before = text.substr(0, offset);
    const std::size_t blank = before.find_last_of(" \t\r\n");
    std::string_view run = before.substr(blank == before.npos ? 0 : blank + 1);
    if (run.size() > kLongest)
        return true;
    // Only the letters count: "(St." and "1세기~A.D."
    const auto isOutside = [](char c) { return !util::IsAsciiLetter(c) && c != '.'; };
    run.remove_prefix(static_cast<std::size_t>(std::ranges::distance(std::ranges::find_if(run | std::views::reverse, isOutside), (run | std::views::reverse).end())));
    if (EndsInitials(run, before.substr(0, before.size() - run.size()), text.substr(offset)))
        return false;
    const std::uint32_t tables = Data().m_lexicon.GetNumberOfTables();
    for (std::uint32_t table = kFirstTable; table <= kLastTable && table < tables; ++table)
        if (Data().m_lexicon.Find(table, std::string(run)))
            return false;
    return true;
}

// Texts without full stops, as messages, are cut where a tree says so by the ten characters
// before the blank and the six from there on. It also hears whether a full stop follows soon in the line: messages have none.
bool CKorean::UtteranceBreak_WhetherToBreak_HANGUL_SPACE(std::string_view text, std::size_t offset)
{
    constexpr std::size_t kBefore = 10, kSeen = 16, kSoon = 300;

    const CDecisionTree& tree = Data().m_trees[kSentenceEndTree];
    if (!tree.IsLoaded())
        return false;
    std::string asked;  // the character that the tree looks at
    const auto characterAt = [&](std::size_t place) -> const char* {
        asked.clear();
        std::size_t at = offset;
        for (; place < kBefore && at > 0; ++place)
            at -= util::LastBytes(text.substr(0, at)).size();
        if (place < kBefore)
            return "";
        std::string_view rest = text.substr(at);
        for (; place > kBefore; --place)
            rest.remove_prefix(util::FirstCharacter(rest).m_text.size());
        return (asked = util::FirstCharacter(rest).m_text).c_str();
    };
    const auto hasStopSoon = [&] {
        const std::string_view soon = text.substr(offset, kSoon), untilStop = soon.substr(0, soon.find('.'));
        return untilStop.size() < soon.size() && untilStop.find('\n') == untilStop.npos && untilStop.find('\r') == untilStop.npos;
    };
    const auto featureOf = [&](std::size_t place) -> TreeFeature { return place < kSeen ? characterAt(place) : place == kSeen && hasStopSoon() ? "." : ""; };
    std::string_view answer;
    return tree.Do(answer, std::ref(featureOf)) == 0 && answer.starts_with('O');
}

// "방음이... 좀 아쉽다": Korean has no capitals, but only some syllables end its sentences.
bool CKorean::GoesOnBehindDots(std::string_view before, std::string_view behind) const
{
    constexpr std::uint32_t kLastSyllables = 4;
    constexpr std::string_view kEllipsis = "\u2026", kDots = "...";
    constexpr std::size_t kLongest = 24;  // bytes, so that endless rows take no time

    if (!behind.starts_with(kDots) && !behind.starts_with(kEllipsis))
        return false;
    behind = behind.substr(0, kLongest);
    while (behind.starts_with('.') || behind.starts_with(' ') || behind.starts_with(kEllipsis))
        behind.remove_prefix(behind.starts_with(kEllipsis) ? kEllipsis.size() : 1);
    if (ReadLetter(behind).type != T_HANGUL)
        return false;

    before = before.substr(0, before.find_last_not_of('.') + 1);
    const std::string_view last = util::LastBytes(before);
    if (!last.empty() && util::IsAsciiDigit(last.front()))  // 3.14159...로
        return true;
    return ReadLetter(last).type == T_HANGUL && !Data().m_lexicon.Find(kLastSyllables, std::string(last));
}

// "가자!"라고 했다: the mark ends what is quoted, and the sentence around it goes on. So it does behind a blank if it began
// before the quotation, or if a word follows that leans on this.
bool CKorean::GoesOnBehindQuotation(std::string_view before, std::string_view behind) const
{
    constexpr std::uint32_t kLeaningWords = 5;
    constexpr std::size_t kLongest = 48;  // bytes, as above
    constexpr std::string_view kOpeners[] = {"\"", "'", "\u201C", "\u2018"};

    CLetterWalk at(behind.substr(0, kLongest));
    while (at.current.type == T_QUESTION_MARK || at.current.type == T_EXCLAMATION_MARK || at.current.IsStop() || at.current.type == CHARACTER_ellipsis)
        at.Step();
    if (!at.current.IsCloser())
        return false;
    if (at.next.type == T_HANGUL)
        return true;
    if (at.next.type != T_WHITESPACE || at.second.type != T_HANGUL)
        return false;

    std::size_t opening = 0;
    for (const std::string_view mark : kOpeners)
        if (const std::size_t found = before.rfind(mark); found != before.npos)
            opening = std::max(opening, found);
    if (HasHangul(before.substr(0, opening)))
        return true;
    at.Step();
    std::string word;
    for (at.Step(); at.current.type == T_HANGUL; at.Step())
        util::AppendCharacter(word, at.current.code);
    return Data().m_lexicon.Find(kLeaningWords, word).has_value();
}

bool CKorean::UtteranceBreak_GoesOnBehindMark(std::string_view text, std::size_t offset)
{
    const std::string_view before = text.substr(0, offset), behind = text.substr(offset);
    return GoesOnBehindDots(before, behind) || GoesOnBehindQuotation(before, behind);
}

// Messages ask without a question mark: "밥 먹었니", and politely even with a full stop: "계신가요."
std::uint32_t CKorean::Sentence_Type(_eTypeSentence& type, std::string_view sentence)
{
    constexpr std::uint32_t kQuestions = 17, kPoliteQuestions = 18;
    constexpr std::string_view kSilent = " \t\r\n~^";
    constexpr std::uint32_t kFirstJamo = 0x3131, kLastJamo = 0x318E;  // ㅋㅋ, ㅠㅠ
    constexpr std::size_t kLongest = 4;  // syllables that tell

    const auto takeLast = [&sentence] {
        const std::string_view last = util::LastBytes(sentence);
        sentence.remove_suffix(last.size());
        return util::FirstCharacter(last);
    };
    bool hasStop = false;
    util::Character last = takeLast();
    for (; !last.m_text.empty() && !util::IsSyllable(last.m_code); last = takeLast())
    {
        const bool isStop = last.m_text == ".", isJamo = last.m_code >= kFirstJamo && last.m_code <= kLastJamo;
        hasStop = hasStop || isStop;
        if (!isStop && !isJamo && kSilent.find(last.m_text) == kSilent.npos)
            return kStepNotHandled;
    }
    std::string end;
    for (std::size_t i = 0; i < kLongest && !last.m_text.empty(); ++i, last = takeLast())
    {
        end.insert(0, last.m_text);
        if (Data().m_lexicon.Find(kPoliteQuestions, end) || (!hasStop && Data().m_lexicon.Find(kQuestions, end)))
        {
            type = SENTENCE_question;
            return 0;
        }
    }
    return kStepNotHandled;
}

}
