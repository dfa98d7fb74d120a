#include "lang/eastasian/japanese_figures.h"

#include "util/characters.h"

#include <algorithm>
#include <span>
#include <vector>

namespace qlv::eastasian {

using util::Character;

namespace {

constexpr std::u32string_view kFigures = U"〇一二三四五六七八九";

bool IsAny(const Character& character, std::u32string_view characters) { return characters.find(static_cast<char32_t>(character.m_code)) != characters.npos; }

// The figures that a text begins with.
std::size_t LengthOfFigures(std::span<const Character> text)
{
    return static_cast<std::size_t>(std::ranges::find_if_not(text, [](const Character& character) { return IsAny(character, kFigures); }) - text.begin());
}

std::string Write(std::span<const Character> figures)
{
    std::string written;
    for (const Character& figure : figures)
        written += static_cast<char>('0' + kFigures.find(static_cast<char32_t>(figure.m_code)));
    return written;
}

std::string_view TextFrom(std::span<const Character> text) { return text.empty() ? std::string_view() : std::string_view(text.front().m_text.data(), static_cast<std::size_t>(text.back().m_text.data() + text.back().m_text.size() - text.front().m_text.data())); }

// Tables of tables.txt: what only figures stand before, what other numbers do, too, and words that look like a number with one of these.
enum FigureTable : std::uint32_t
{
    FIGURES_before_units = 9,
    FIGURES_before_others = 10,
    FIGURES_of_words = 11,
};

bool StartsWith(FigureTable table, const frontend::CLexicon& tables, std::span<const Character> text)
{
    constexpr std::size_t kLongest = 6;  // characters

    std::string word;
    return std::ranges::any_of(text.first(std::min(text.size(), kLongest)), [&](const Character& character) { return tables.Find(table, word += character.m_text).has_value(); });
}

bool StartsWithCounter(const frontend::CLexicon& tables, std::span<const Character> text)
{
    return StartsWith(FIGURES_before_units, tables, text) || StartsWith(FIGURES_before_others, tables, text);
}

bool IsNext(const Character& figure, const Character& next) { return kFigures.find(static_cast<char32_t>(figure.m_code)) + 1 == kFigures.find(static_cast<char32_t>(next.m_code)); }

}

std::string WithFigures(std::string_view text, const frontend::CLexicon& tables)
{
    constexpr std::u32string_view kLarge = U"十百千", kOfNumber = U"第年月治正和成";

    const std::vector<Character> all = util::CharactersOf(text);
    if (std::ranges::none_of(all, [](const Character& character) { return IsAny(character, kFigures); }))
        return std::string(text);

    std::string written;
    for (std::size_t i = 0; i < all.size();)
    {
        const std::span<const Character> rest = std::span(all).subspan(i);
        const std::size_t length = LengthOfFigures(rest);
        if (length == 0)
        {
            written += all[i++].m_text;
            continue;
        }
        const std::span<const Character> figures = rest.first(length), behind = rest.subspan(length);
        const bool isBehindLarge = i > 0 && IsAny(all[i - 1], kLarge), isBeforeLarge = !behind.empty() && IsAny(behind[0], kLarge);
        const bool isWhole = !isBehindLarge && !isBeforeLarge && figures[0].m_code != kFigures[0];
        i += length;

        // 二・五倍
        const std::size_t decimals = isWhole && behind.size() > 1 && IsAny(behind[0], U"・．") ? LengthOfFigures(behind.subspan(1)) : 0;
        if (decimals > 0 && StartsWith(FIGURES_before_units, tables, behind.subspan(1 + decimals)))
        {
            written += Write(figures) + "." + Write(behind.subspan(1, decimals));
            i += 1 + decimals;
            continue;
        }
        const bool hasZero = std::ranges::any_of(figures, [](const Character& figure) { return figure.m_code == kFigures[0]; });
        const bool isNumber = isWhole && length > 1 && (hasZero || StartsWithCounter(tables, behind)) && !StartsWith(FIGURES_of_words, tables, rest);
        const bool isGuess = length == 2 && !hasZero && IsNext(figures[0], figures[1]) && !(i > length && IsAny(all[i - length - 1], kOfNumber)) && behind.size() > 0 && behind[0].m_code != U'月';
        written += isNumber && !isGuess ? Write(figures) : std::string(TextFrom(figures));  // 二三人 are two or three
    }
    return written;
}

}
