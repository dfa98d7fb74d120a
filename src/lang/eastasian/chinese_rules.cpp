#include "lang/eastasian/chinese_rules.h"

#include "frontend/text/rewrite_rules.h"

#include <algorithm>
#include <array>
#include <iterator>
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
    constexpr std::pair<char, std::string_view> kSigns[] = {{'.', "点"}, {':', "冒号"}, {'-', "杠"}, {'?', "问号"}, {'_', "下划线"}};
    std::string spelled;
    for (const char c : match.Group(0))
    {
        const auto sign = std::ranges::find(kSigns, c, &std::pair<char, std::string_view>::first);
        spelled += sign != std::end(kSigns) ? std::string(sign->second) : std::string(1, c);
        spelled += ' ';
    }
    match.doReplace(spelled, 0);
}

}

std::string RewriteChinese(std::string sentence)
{
    static const std::array kRules = {
        Rule{regex("\\["), ReplaceBracketNearEnd},
        Rule{regex("【|】|\\(|\\)|（|）|《|》"), [](Rewriter& match) { match.doReplace(",", 0); }},
        Rule{regex("((http|https)://[!-~]+)|((www|wap)\\.[!-~]+)|([!-~]*\\.(com|cn|cc|tt|lu)((/|\\.)[!-~]+)?)"), SpellAddress},
    };
    return frontend::tn::Rewrite(std::move(sentence), kRules);
}

}
