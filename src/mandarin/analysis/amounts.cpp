/*
 * Rewrites amounts in a GBK sentence in one pass from left to right. SettleAmounts reads sign by
 * sign, with ASCII and full-width forms compared as one code; it moves a currency sign behind its
 * number and turns a lone 2 before a measure into 两. What it doesn't change is copied as written.
 */
#include "mandarin/analysis/amounts.h"

#include "mandarin/gbk.h"

#include <algorithm>
#include <cstddef>

namespace qlv::mandarin {
namespace {

// A sign in either width; other characters are themselves.
struct Sign
{
    Code code = 0;
    std::size_t size = 0;  // 0 at the end
};
Sign SignAt(std::string_view text, std::size_t at)
{
    if (at >= text.size())
        return {};
    if (const Code code = CodeAt(text, at))
        return {code, 2};
    const char c = text[at];
    // '$' is treated apart, as the full-width row of GBK has ￥ in its place. Spaces and control
    // characters get code 0 but size 1, which tells them from the end.
    return {c == '$' ? kFullWidthDollar : c > ' ' && c < 0x7F ? FullWidth(c) : Code{0}, 1};
}

bool IsOneOf(std::string_view characters, Code code)
{
    // Steps by two bytes, so the list may hold only two-byte characters.
    for (std::size_t at = 0; at < characters.size(); at += 2)
        if (code == CodeAt(characters, at))
            return true;
    return false;
}

// "1,299.50"; a comma or a point at the end doesn't belong to it.
std::size_t EndOfNumber(std::string_view text, std::size_t at)
{
    // Moves on only behind a digit: "100," gives 3. Without any digit it returns the start, which
    // tells the caller that there is no number.
    std::size_t end = at;
    for (Sign sign = SignAt(text, at); IsDigit(sign.code); sign = SignAt(text, at))
    {
        at = end = at + sign.size;
        const Sign point = SignAt(text, at);
        if (point.code == FullWidth(',') || point.code == FullWidth('.'))
            at += point.size;
    }
    return end;
}

// Whether a digit behind it begins a number, so that 2 is all of it.
bool MayStandBeforeNumber(Code code)
{
    static const std::string kNever = Gbk("第．－／：～");
    return !IsLetterOrDigit(code) && !IsOneOf(kNever, code);
}

// What is counted with 两, but not 二月, 二号, 二楼, 二级.
bool IsMeasure(std::string_view text)
{
    // For an empty or blank rest the search gives npos, which must be cut to the size before the
    // prefix is removed.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    static const std::string kMeasures =
        Gbk("个位名只条张次年天周家辆本件块座倍口间种台部场届岁套份匹棵颗粒瓶杯碗盒包箱篇首幅支把双对万亿千斤元秒步句款枚架艘栋批类项桌页顿趟回声根片朵滴米吨亩顷点");
    static const std::string kWords[] = {Gbk("小时"), Gbk("分钟"), Gbk("公里"), Gbk("公斤"), Gbk("公顷"), Gbk("平方"), Gbk("平米")};
    if (IsOneOf(kMeasures, CodeAt(text, 0)))
        return !IsDigit(SignAt(text, 2).code);  // not "2点5"
    return std::ranges::any_of(kWords, [&](const std::string& word) { return text.starts_with(word); });
}

}

std::string SettleAmounts(std::string_view sentence)
{
    static const std::string kTwo = Gbk("两"), kCurrencies = Gbk("＄￥￡€"), kYuan = Gbk("元"), kThousands[] = {Gbk("万"), Gbk("亿")};

    std::string text;
    Code before = 0;
    for (std::size_t at = 0; at < sentence.size();)
    {
        const Sign sign = SignAt(sentence, at);
        const std::size_t next = at + sign.size;
        const std::string_view written = sentence.substr(at, sign.size);
        std::size_t end = IsOneOf(kCurrencies, sign.code) ? EndOfNumber(sentence, next) : next;
        if (end > next)
        {
            // Tried in this order, so both are taken from "3万亿" and the sign lands behind them.
            for (const std::string& word : kThousands)
                end += sentence.substr(end).starts_with(word) ? word.size() : 0;
            // "￥100" becomes "100￥", but "￥100元" loses the sign, as the 元 that follows already
            // says it.
            text.append(sentence.substr(next, end - next)).append(sentence.substr(end).starts_with(kYuan) ? std::string_view() : written);
        }
        else if (sign.code == FullWidth('2') && MayStandBeforeNumber(before) && IsMeasure(sentence.substr(next)))
            text += kTwo;
        else
            text += written;
        // A space doesn't count, so the 2 of "第 2个" still stands behind 第 and stays a digit.
        before = written == " " ? before : sign.code;
        at = end;
    }
    return text;
}

}
