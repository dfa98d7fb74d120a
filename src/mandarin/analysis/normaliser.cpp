#include "mandarin/analysis/normaliser.h"

#include "mandarin/analysis/numbers.h"
#include "mandarin/gbk.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <iterator>

namespace qlv::mandarin {
namespace {

struct Replacement
{
    std::string text;
    std::string reading;
};

// All tables are made when somebody asks for them: most hosts that load the library never speak Mandarin.

// Units behind a number; the first row that fits counts.
const auto& CNMeasure()
{
    static const auto rows = std::to_array<Replacement>({
        {Gbk("ｍｇ"), Gbk("毫克")},   {Gbk("ｇ"), Gbk("克")},       {Gbk("Ｋｇ"), Gbk("千克")},  {Gbk("ｋｇ"), Gbk("千克")},
        {Gbk("ｍｍ"), Gbk("毫米")},   {Gbk("ｃｍ"), Gbk("厘米")},   {Gbk("Ｃｍ"), Gbk("厘米")},  {Gbk("ｍ"), Gbk("米")},
        {Gbk("ｋｍ"), Gbk("千米")},   {Gbk("Ｋｍ"), Gbk("千米")},   {Gbk("Ｈｚ"), Gbk("赫兹")},  {Gbk("ＫＨｚ"), Gbk("千赫")},
        {Gbk("ｋＨｚ"), Gbk("千赫")}, {Gbk("ｋｂ"), Gbk("千位")},   {Gbk("Ｋｂ"), Gbk("千位")},  {Gbk("Ｂ"), Gbk("字节")},
        {Gbk("ＫＢ"), Gbk("千字节")}, {Gbk("ＭＢ"), Gbk("兆字节")}, {Gbk("ｓ"), Gbk("秒")},
    });
    return rows;
}

const auto& CNMeasureMark()
{
    static const auto rows = std::to_array<Replacement>({
        {Gbk("°Ｃ"), Gbk("摄氏度")}, {Gbk("°Ｆ"), Gbk("华氏度")}, {Gbk("℃"), Gbk("摄氏度")}, {Gbk("°"), Gbk("度")},
        {Gbk("℉"), Gbk("华氏度")},   {Gbk("㎡"), Gbk("平米")},     {Gbk("＠"), Gbk("|ａｔ|")},
    });
    return rows;
}

// Words in which a digit is read in English.
const auto& convertPattern()
{
    static const auto rows = std::to_array<Replacement>({
        {Gbk("|Ｂ２Ｂ|"), Gbk("|ＢｔｗｏＢ|")},
        {Gbk("|Ｂ２Ｃ|"), Gbk("|ＢｔｗｏＣ|")},
    });
    return rows;
}

// How the parts of a web address are read.
const auto& kAddressSigns()
{
    static const auto rows = std::to_array<Replacement>({
        {Gbk("："), Gbk("|冒号|")},
        {Gbk("／"), Gbk("|斜杠|")},
        {Gbk("．"), Gbk("|点|")},
    });
    return rows;
}

// Tags tell how the digits between them are read.
struct Tag
{
    std::string opener, closer;
    bool isPhone;
};
const auto& kTags()
{
    static const auto rows = std::to_array<Tag>({
        {Gbk("［Ｐｈ＿＃］"), Gbk("［／Ｐｈ＿＃］"), true},
        {Gbk("［ＤＧ＿＃］"), Gbk("［／ＤＧ＿＃］"), false},
        {Gbk("［ＰＮ＿＃］"), Gbk("［／ＰＮ＿＃］"), false},
    });
    return rows;
}

// ---- Patterns: "d" stands for a digit, "*" for any character ----

constexpr std::size_t SizeInPattern(char c) { return c == kMarker ? 1 : 2; }

std::size_t LengthOf(std::string_view pattern)
{
    std::size_t length = 0;
    for (std::size_t i = 0; i < pattern.size(); i += CodeAt(pattern, i) ? 2 : 1)
        length += SizeInPattern(pattern[i]);
    return length;
}

bool Fits(std::string_view text, std::size_t at, std::string_view pattern)
{
    for (std::size_t i = 0; i < pattern.size();)
    {
        const Code wanted = CodeAt(pattern, i), found = CodeAt(text, at);
        const char wildcard = pattern[i];
        if (wildcard == kMarker ? at >= text.size() || text[at] != kMarker
                                : wanted ? found != wanted : wildcard == 'd' ? !IsDigit(found) : found == 0)
            return false;
        i += wanted ? 2 : 1;
        at += SizeInPattern(wildcard);
    }
    return true;
}

bool FitsBefore(std::string_view text, std::size_t end, std::string_view pattern)
{
    const std::size_t length = LengthOf(pattern);
    return length <= end && Fits(text, end - length, pattern);
}

// ---- Full-width characters ----

std::string WriteFullWidth(std::string_view sentence)
{
    constexpr char kDelete = 0x7F;

    std::string text;
    bool isInside = false;  // a run of symbols
    const auto setInside = [&](bool inside) {
        if (isInside != inside)
            text += kMarker;
        isInside = inside;
    };
    for (std::size_t at = 0; at < sentence.size(); ++at)
    {
        const char c = sentence[at];
        if (c == ' ')
        {
            if (at + 1 < sentence.size() && sentence[at + 1] == ' ')
                continue;
            setInside(false);
            text += kMarker;
            Append(text, kFullWidthBlank);
            text += kMarker;
        }
        else if (c > ' ')
        {
            setInside(true);
            if (c != kDelete)
                Append(text, c == '$' ? kFullWidthDollar : FullWidth(c));
        }
        else if (const Code code = CodeAt(sentence, at))
        {
            setInside(IsSymbol(code));
            Append(text, code);
            ++at;
        }
    }
    return text + kMarker;
}

// A full stop behind a number becomes a pause, and one that belongs to no abbreviation
// splits its run.
void SettleFullStops(std::string& text)
{
    constexpr Code kStop = FullWidth('.');
    constexpr std::size_t kLookAhead = 6;
    static const std::string kPause = Gbk("、"), kSplit = Gbk("||");

    for (std::size_t at = 0; at + kLookAhead < text.size(); at += CodeAt(text, at) ? 2 : 1)
    {
        const Code code = CodeAt(text, at), next = CodeAt(text, at + 2);
        if (next == kStop && IsDigit(code) && !IsLetterOrDigit(CodeAt(text, at + 4)))
            text.replace(at + 2, 2, kPause);
        else if (next == kStop && IsLetter(code) && !IsLetter(CodeAt(text, at + 4)))
            text.replace(at + 2, 2, kSplit);
        else if (code == kStop && !IsLetterOrDigit(CodeBefore(text, at)) && IsLetter(next))
            text.replace(at, 2, kSplit);
    }
}

// ---- Rewriting ----

// Reads units, ranges, years and web addresses, and sets apart what is read by itself.
class CRewriter
{
public:
    explicit CRewriter(std::string_view text) : m_text(text), m_end(text.size() - 1) {}

    std::string Rewrite()
    {
        while (m_at < m_end)
        {
            if (m_text[m_at] == kMarker)
                PassMarker();
            else
                PassCharacter();
        }
        m_output += m_text.substr(std::min(m_at, m_text.size()));  // the last marker, if it is left
        while (m_output.starts_with(m_split))
            m_output.erase(0, m_split.size());
        return std::move(m_output);
    }

private:
    bool Fits(std::string_view pattern) const { return mandarin::Fits(m_text, m_at, pattern); }
    bool FitsBefore(std::string_view pattern) const { return mandarin::FitsBefore(m_text, m_at, pattern); }
    Code Next() const { return CodeAt(m_text, m_at + 2); }

    void Replace(std::size_t size, std::string_view reading)
    {
        m_output += reading;
        m_at += size;
    }
    void Copy(std::size_t size) { Replace(size, m_text.substr(m_at, size)); }

    void PassMarker()
    {
        static const std::string kOrdinal = Gbk("第"), kLine = Gbk("行"), kNumberOfLine = Gbk("|d|行"), kNumber = Gbk("|d|");

        for (const Replacement& pattern : convertPattern())
            if (m_text.substr(m_at).starts_with(pattern.text))
                return Replace(pattern.text.size(), pattern.reading);

        // The dictionary must see 第一行.
        const bool isOrdinal = FitsBefore(kOrdinal);
        if ((isOrdinal && Fits(kNumberOfLine)) || (!isOrdinal && FitsBefore(kLine) && Fits(kNumber)))
            return Replace(LengthOf(kNumber), ChinesePreprocess_ReadDigits(m_text.substr(m_at + 1, 2)));
        Copy(1);
    }

    void PassCharacter()
    {
        static const std::string kYear = Gbk("dddd|年"), kNumberApart = Gbk("d||　||");

        const Code code = CodeAt(m_text, m_at), before = CodeBefore(m_text, m_at);
        if (IsDigit(code) && (IsLetter(before) || (!IsDigit(before) && Fits(kYear))))
            return SpellDigits();
        if (IsDigit(before) && IsLetter(code))
            m_output += m_split;
        if (IsDigit(before) && (code == FullWidth(',') || (code == FullWidth('.') && !IsLetterOrDigit(Next()))))
        {
            m_output += m_split;
            return Copy(2);
        }
        if (IsLetter(code) && (IsDigit(before) || (before == FullWidth('/') && !IsLetter(CodeBefore(m_output, m_output.size() - 2))) || FitsBefore(kNumberApart)))
            for (const Replacement& unit : CNMeasure())
                if (Fits(unit.text) && !IsLetter(CodeAt(m_text, m_at + unit.text.size())))
                    return ReplaceUnit(unit);
        if (IsSymbol(code) && !IsLetterOrDigit(code))
            for (const Replacement& mark : CNMeasureMark())
                if (Fits(mark.text))
                    return ReplaceUnit(mark);
        if (!(IsLetter(code) ? PassName() : PassSign(code)))
            Copy(2);
    }

    void SpellDigits()
    {
        std::size_t size = 2;
        while (IsDigit(CodeAt(m_text, m_at + size)))
            size += 2;
        Replace(size, m_marker + ChinesePreprocess_ReadDigits(m_text.substr(m_at, size)) + kMarker);
    }

    // "10 / m" is read "each metre".
    void ReplaceUnit(const Replacement& unit)
    {
        static const std::string kSlash = Gbk("／"), kEach = Gbk("|每");
        if (FitsBefore(kSlash) && m_output.ends_with(kSlash))
            m_output.replace(m_output.size() - kSlash.size(), kSlash.size(), kEach);
        else
            m_output += kMarker;
        Replace(unit.text.size(), unit.reading + kMarker);
    }

    // Time zones and web addresses; false for other letters.
    bool PassName()
    {
        static const std::string kGreenwich = Gbk("ＧＭＴ"), kMinus = Gbk("－"), kMinusWord = Gbk("|减|");
        static const std::string kAddresses[] = {Gbk("ＨＴＴＰ：／／"), Gbk("ｈｔｔｐ：／／")}, kWebs[] = {Gbk("ｗｗｗ||"), Gbk("ＷＷＷ||")};

        if (Fits(kGreenwich))
        {
            Copy(kGreenwich.size());
            if (Fits(kMinus))
                Replace(kMinus.size(), kMinusWord);
            return true;
        }
        const auto fits = [&](const std::string& pattern) { return Fits(pattern); };
        if (!std::ranges::any_of(kAddresses, fits) &&
            (!std::ranges::any_of(kWebs, fits) || !IsLetterOrDigit(CodeAt(m_text, m_at + kWebs[0].size()))))
            return false;
        PassAddress();
        return true;
    }

    // Letter by letter.
    void PassAddress()
    {
        while (m_at < m_end)
        {
            if (Fits(m_split))
            {
                m_output += m_split;
                Copy(m_split.size());
                continue;
            }
            if (m_text[m_at] == kMarker)
                return Copy(1);
            const auto sign = std::ranges::find_if(kAddressSigns(), [&](const Replacement& s) { return Fits(s.text); });
            if (sign != std::end(kAddressSigns()))
            {
                Replace(sign->text.size(), sign->reading);
                continue;
            }
            Copy(2);
            m_output += m_split;
        }
    }

    // Ranges, alternatives and dots; false for other signs.
    bool PassSign(Code code)
    {
        static const std::string kTime = Gbk("d：dd"), kTimeApart = Gbk("d：dd||　||");
        static const std::string kTimes[] = {Gbk("－dd：d"), Gbk("－d：d"), Gbk("－||　||dd：d"), Gbk("－||　||d：d")};
        static const std::string kTo = Gbk("|至|"), kPause = Gbk("，　");
        static const std::string kDash = Gbk("－||　|"), kDashNumber = Gbk("－||　||d"), kNumber = Gbk("d||　||");

        const auto fits = [&](const std::string& pattern) { return Fits(pattern); };
        switch (code)
        {
        case FullWidth('-'):
            if ((FitsBefore(kTime) || FitsBefore(kTimeApart)) && std::ranges::any_of(kTimes, fits))
            {
                Replace(2, kTo);
                return true;
            }
            // "- 苹果" and "北京 - 上海" take nothing away, as "5 - 3" does.
            if (!Fits(kDash) || (Fits(kDashNumber) && FitsBefore(kNumber)))
                return false;
            Replace(2, m_output == m_marker ? std::string() : kPause);
            return true;

        case FullWidth('/'):
        {
            const auto isWord = [](Code neighbour) { return neighbour != 0 && !IsDigit(neighbour); };
            const bool isBehindWord = m_at > 0 && m_text[m_at - 1] == kMarker && isWord(CodeBefore(m_text, m_at - 1));
            const bool isBeforeWord = m_text[m_at + 2] == kMarker && isWord(CodeAt(m_text, m_at + 3));
            if (!isBehindWord && !isBeforeWord)
                return false;
            Replace(2, kPause);
            return true;
        }

        case FullWidth('.'):
            if (Next() != code)
                return false;
            while (CodeAt(m_text, m_at) == code)
                m_at += 2;
            m_output += kPause;
            return true;
        }
        return false;
    }

    const std::string m_marker = Gbk("|"), m_split = Gbk("||");
    const std::string_view m_text;
    const std::size_t m_end;  // of all but the last marker
    std::size_t m_at = 0;
    std::string m_output;
};

// ---- Tags ----

std::string ReadTagged(const Tag& tag, std::string content, bool isBehindMarker)
{
    constexpr std::size_t kLongestNumber = 9;  // bytes

    const bool isShort = content.size() <= kLongestNumber;
    std::erase(content, kMarker);
    if (!tag.isPhone)
        return ChinesePreprocess_ReadDigits(content);
    return isShort && isBehindMarker ? ChinesePreprocess_ReadNumber(content) : ChinesePreprocess_ReadPhoneDigits(content);
}

// The reading joins the Chinese text around it. Tags without a partner stay as they are.
std::string ChinesePreprocess_ReadTags(std::string_view text)
{
    std::string output;
    const Tag* open = nullptr;
    std::size_t openAt = 0;  // in the output
    for (std::size_t at = 0; at < text.size();)
    {
        const bool isBracket = CodeAt(text, at) == FullWidth('[');
        const std::string_view rest = isBracket ? text.substr(at) : std::string_view();
        const auto opener = std::ranges::find_if(kTags(), [&](const Tag& tag) { return rest.starts_with(tag.opener); });
        const auto closer = std::ranges::find_if(kTags(), [&](const Tag& tag) { return rest.starts_with(tag.closer); });
        if (opener != std::end(kTags()))
        {
            open = opener;
            openAt = output.size();
        }
        if (!open || closer == std::end(kTags()))
        {
            const std::size_t size = opener != std::end(kTags()) ? opener->opener.size() : CodeAt(text, at) ? 2 : 1;
            output += text.substr(at, size);
            at += size;
            continue;
        }

        const bool isBehindMarker = openAt > 0 && output[openAt - 1] == kMarker;
        const std::string reading = ReadTagged(*open, output.substr(openAt + open->opener.size()), isBehindMarker);
        output.resize(openAt);
        if (isBehindMarker)
            output.pop_back();
        else if (openAt > 0)
            output += kMarker;
        output += reading;
        open = nullptr;

        at += closer->closer.size();
        if (at < text.size() && text[at] == kMarker)
            ++at;
        else if (IsSymbol(CodeAt(text, at)))
            output += kMarker;
    }
    return output;
}

}

void ChinesePreprocess_Do(std::string& normalised, std::string& marked, std::string_view sentence)
{
    std::string text = WriteFullWidth(sentence);
    SettleFullStops(text);
    marked = ChinesePreprocess_ReadTags(CRewriter(text).Rewrite());
    ChinesePreprocess_ReadTokens(normalised, marked);
}

}
