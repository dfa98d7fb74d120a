#include "lang/eastasian/chinese_rules.h"

#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_tables.h"

#include <array>
#include <string_view>
#include <utility>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

void ReplaceBracketNearEnd(Rewriter& match)  // "好[微笑]"
{
    constexpr std::size_t kNearEnd = 5;
    const std::string_view after = match.After();
    const std::size_t close = after.find(']');
    match.Require(close != std::string_view::npos && after.size() - close <= kNearEnd);
    match.doReplace(",", 0);
}

void SpellAddress(Rewriter& match)
{
    std::string spelled;
    for (const char c : match.Group(0))
    {
        const std::string sign(1, c);
        spelled += match.Tables().Find(kAddressSigns, sign).value_or(sign);
        spelled += ' ';
    }
    match.doReplace(spelled, 0);
}

}

std::string RewriteChinese(std::string sentence, const frontend::CLexicon& tables)
{
    static const std::array kRules = {
        Rule{regex("\\["), ReplaceBracketNearEnd},
        Rule{regex("【|】|\\(|\\)|（|）|《|》"), [](Rewriter& match) { match.doReplace(",", 0); }},
        Rule{regex("((http|https)://[!-~]+)|((www|wap)\\.[!-~]+)|([!-~]*\\.(com|cn|cc|tt|lu)((/|\\.)[!-~]+)?)"), SpellAddress},
    };
    return frontend::tn::Rewrite(std::move(sentence), kRules, tables);
}

}
