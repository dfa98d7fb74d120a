/*
 * Runs short Japanese texts through the real lexer, lets ApplyReadings or RemoveFaces change the
 * tokens, and compares the joined texts of what is left. A small table stands in for the
 * dictionary, so the expected readings depend on its entries alone.
 */
#include "lang/eastasian/japanese_brackets.h"

#include "frontend/text/lexer.h"
#include "frontend/utterance.h"
#include "util/characters.h"

#include <gtest/gtest.h>

#include <map>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// Each character is a word.
std::vector<eastasian::ReadWord> Read(std::string_view text)
{
    // 大 has its long mark already, so おおくぼ matches only if spellings are made equal. Characters
    // not listed get ッ, which occurs in none of the readings tested and so adds no likeness. 店 is
    // the one ordinary noun.
    static const std::map<std::string_view, std::string> kReadings = {
        {"大", "オー"}, {"久", "ク"}, {"保", "ボ"}, {"翠", "ミドリ"}, {"簾", "スダレ"}, {"屋", "ヤ"}, {"刃", "ヤイバ"}, {"の", "ノ"}, {"は", "ワ"}, {"店", "ミセ"}};
    std::vector<eastasian::ReadWord> words;
    for (const util::Character& character : util::CharactersOf(text))
    {
        const auto found = kReadings.find(character.m_text);
        words.push_back({1, found == kReadings.end() ? "ッ" : found->second, character.m_text == "店"});
    }
    return words;
}

// Sizes are in bytes. Token texts are joined with nothing between them, so blanks show up only
// where they are tokens.
std::string TokensOf(const char* text, void (*change)(RecordList<CToken>&))
{
    CUtterance utterance;
    EXPECT_EQ(utterance.SetUtterance(text, std::string_view(text).size()), 0u);
    EXPECT_EQ(utterance.SetSentence(0, std::string_view(text).size()), 0u);
    EXPECT_EQ(CLexer::Process(utterance, LEXER_plain), 0u);
    change(utterance.m_tokens);
    std::string tokens;
    for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        tokens += token->m_text;
    return tokens;
}

struct Case { const char* why; const char* text; const char* tokens; };

}

TEST(JapaneseBrackets, TellReadingsAndSpellings)
{
    // Cases that change nothing matter as much as the others: they hold the limits for remarks,
    // for names too unlike and for unclosed brackets.
    const Case kCases[] = {
        {"known already", "大久保(おおくぼ)は", "大久保は"},
        {"more follows", "大久保(おおくぼ、1830年)は", "大久保(1830年)は"},
        {"not as the dictionary has it", "店は翠簾屋(みすや)の", "店はミスヤの"},
        {"a title", "『大久の刃』(たいくのやいば)は", "『タイクノヤイバ』は"},
        {"nobody could guess it", "店の大保(きみ)は", "店のキミは"},
        {"a remark", "店(のみ)の店(ただし、大)は", "店(のみ)の店(ただし、大)は"},
        {"which one it is", "店(からあげ)の保(ゆうた)", "店(カラアゲ)のユータ"},
        {"a remark in katakana", "店(ギター)は", "店(ギター)は"},
        {"Latin letters", "GLAY（グレイ）は", "グレイは"},
        {"... of several words", "L'Arc〜en〜Ciel（ラルク アン シエル）は", "ラルク アン シエルは"},
        {"... that are somebody else's", "TAKUYA(ギター)は", "TAKUYA(ギター)は"},
        {"the original name", "ジョン・モリソン(John Morieson、1950年)は", "ジョン・モリソン(1950年)は"},
        {"... with other signs", "チャオ・ヒイ(Chao Hi'i)は", "チャオ・ヒイは"},
        {"... and its language", "マリ(英: Mali)は", "マリは"},
        {"... of something else", "マリ(Africa)は", "マリ(Africa)は"},
        {"nothing in front, nothing inside, no end", "(おお)()大(おお", "(おお)()大(おお"},
    };
    // The lambda captures nothing, which lets it pass as a plain function pointer.
    for (const Case& c : kCases)
        EXPECT_EQ(TokensOf(c.text, [](auto& tokens) { eastasian::ApplyReadings(tokens, Read); }), c.tokens) << c.why;
}

TEST(JapaneseBrackets, FacesAreNotRead)
{
    // An operator shows up by its name, so the formula that stays reads xLessThan_OVER_EqualToy,
    // while ≧∇≦ between two letters is more than one sign and counts as a face.
    const Case kCases[] = {
        {"eyes", "大(^^)は", "大,は"},
        {"hands", "m(_ _)m", ","},
        {"a mouth", "大(´・ω・`)", "大,"},
        {"a formula", "(x≦y)と(o≧∇≦o)", "(xLessThan_OVER_EqualToy)と,"},
        {"other signs", "f(x) (1^2) (大^保久) (", "f(x) (1^2) (大^保久) ("},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(TokensOf(c.text, eastasian::RemoveFaces), c.tokens) << c.why;
}
