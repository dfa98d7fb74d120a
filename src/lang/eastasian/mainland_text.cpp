#include "lang/eastasian/mainland_text.h"

#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_tables.h"
#include "lang/eastasian/chinese_text.h"
#include "util/characters.h"

#include <array>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

// 乾隆 is written so on the mainland, too; only what is dry has 干 there.
std::string SimplifyAroundNames(std::string_view text, const frontend::CLexicon& tables)
{
    constexpr std::string_view kName = "乾";

    std::string simplified;
    for (std::size_t at = text.find(kName); at != text.npos; at = text.find(kName))
    {
        const std::string_view before = text.substr(0, at), behind = text.substr(at + kName.size());
        const bool isDry = tables.Find(kBeforeDry, util::SimplifiedText(LastCharacter(before))) || tables.Find(kBehindDry, util::SimplifiedText(CharacterAt(behind, 0)));
        simplified += util::SimplifiedText(before);
        simplified += isDry ? "干" : kName;
        text = behind;
    }
    return simplified + util::SimplifiedText(text);
}

// "鲁迅著", "由鲁迅著": who has written something.
bool IsWriter(const Rewriter& match)
{
    constexpr std::size_t kShortest = 2, kLongest = 3;  // characters
    std::string_view before = match.Before(), name;
    while (EndsWithChinese(before) && LastCharacter(before) != "由" && name.size() <= kLongest * kCharacter)
    {
        name = match.Before().substr(before.size() - kCharacter);
        before.remove_suffix(kCharacter);
    }
    return !BeginsWithChinese(match.After()) && name.size() >= kShortest * kCharacter && name.size() <= kLongest * kCharacter && BeginsWithOneOf(match.Tables(), kSurnames, name);
}

void WriteParticle(Rewriter& match)  // 看著 is 看着 on the mainland, but 名著 isn't
{
    const std::string_view before = LastCharacter(match.Before());
    match.Require(!before.empty() && !match.Tables().Find(kBeforeWork, std::string(before)) && !BeginsWithOneOf(match.Tables(), kBehindWork, match.After()) && !IsWriter(match));
    match.doReplace("着", 0);
}

}

std::string MainlandText(std::string_view text, const frontend::CLexicon& tables)
{
    static const std::array kRules = {
        Rule{regex("著"), WriteParticle},
        Rule{regex("(神|地)?(祇|祗)"), [](Rewriter& match) { match.doReplace(match.Group(1).empty() ? "只" : "祇", 2); }},  // 神祇 are gods
        Rule{regex("甚么"), [](Rewriter& match) { match.doReplace("什么", 0); }},
        Rule{regex("(沈)(重|默|没|思|迷|积|淀|溺|稳|睡|船|浸|痛|静|闷|入)"), [](Rewriter& match) { match.doReplace("沉", 1); }},
        Rule{regex("瞭"), [](Rewriter& match) {
            match.Require(!match.After().starts_with("望"));  // from a tower
            match.doReplace("了", 0);
        }},
        Rule{regex("(…|⋯)+"), [](Rewriter& match) { match.doReplace("，", 0); }},
    };
    return Rewrite(SimplifyAroundNames(text, tables), kRules, tables);
}

}
