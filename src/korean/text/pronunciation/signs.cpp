#include "korean/text/pronunciation/signs.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/foreign_words.h"
#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/types/reading_modes.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace qlv::korean {

namespace {

constexpr char kEnglishSentence = 'F';

// What the readers of numbers have found out about a sign.
enum SignClass : char { kPoint = 'p', kScore = 'c', kSlash = 's', kDash = 'd', kRead = 'x' };

constexpr std::string_view kMinus = "main^x_", kFromTo = "es^", kDot = "z^M/", kSlashName = "/s_Lr@s+/", kTopic = "n_N";

struct SignReading
{
    std::string_view sign, phones;
};

template<std::size_t N>
std::optional<std::string> Find(const SignReading (&readings)[N], std::string_view sign)
{
    const auto found = std::ranges::find(readings, sign, &SignReading::sign);
    return found == std::end(readings) ? std::nullopt : std::optional<std::string>(found->phones);
}

class CSignReader
{
public:
    CSignReader(const ElistMorph& sign, const ElistMorph* before, const EojeolNode& eojeol, char sentenceClass)
        : m_sign(sign), m_before(before), m_behind(sign.nextInSentence), m_mode(eojeol.mode), m_isEnglish(sentenceClass == kEnglishSentence)
    {
    }

    std::string Read() const
    {
        const std::string phones = ReadSign();
        const bool isBehindFinal = m_before && m_before->phones && !m_before->phones->empty() && IsOneOf(m_before->phones->back(), "KNTLMPO");
        return phones == kTopic && isBehindFinal ? "_N" : phones;  // 이는, but 일은
    }

private:
    std::string ReadSign() const
    {
        if (const std::optional<std::string> phones = ReadHere())
            return *phones;
        if (const std::optional<std::string> phones = m_sign.text == ":" ? std::nullopt : ReadInMode())
            return *phones;
        return IsListed(m_sign.text, "[,],(,)") ? std::string() : ReadAnywhere();
    }

    // By what stands beside the sign. Nothing where that doesn't tell.
    std::optional<std::string> ReadHere() const
    {
        if (m_sign.text == ":")
            return ReadColon();
        if (m_sign.text == "/")
            return ReadSlash();
        if (m_sign.text == "-" || m_sign.text == "－"_ks)
            return ReadDash();
        if (m_sign.text == ".")
            return ReadPoint();
        if (m_sign.text == "*")
            return m_mode != mode::Arithmetic ? "by^Lpyo/" : m_isEnglish ? "m^Ltip_Lrai" : "gopagi";
        if (IsListed(m_sign.text, "~,∼"_ks) && m_sign.pos == pos::SD)
            return ReadTilde();
        if (m_sign.text == "―"_ks && IsNumber(m_sign.prev) && IsNumber(m_sign.next))
            return std::string(kFromTo);
        if (!m_before && IsText(m_behind, "."))
        {
            if (m_sign.text == "^")
                return "k@r^T/";
            if (m_sign.text == "￦"_ks)
                return "w^N/";
        }
        return {};
    }

    bool IsBeside(const ElistMorph* m) const { return m && m->eojeol == m_sign.eojeol; }

    static std::optional<std::string> Unless(std::string_view phones, std::string_view nothing = {})
    {
        return phones == nothing ? std::nullopt : std::optional<std::string>(phones);
    }

    std::optional<std::string> ReadColon() const
    {
        if (m_mode == mode::Address || m_mode == mode::FileName)
            return "koLroN/";
        if (m_sign.readingClass == kScore)
            return "d@/";
        if (m_sign.readingClass == kRead)
            return "";
        if (IsBeside(m_before) && m_sign.next)
            return "/";
        const bool isBetweenNumbers = IsClass(m_before, '0') && m_before->phones && IsClass(m_behind, '0') && m_before->eojeol == m_behind->eojeol;
        return Unless(isBetweenNumbers ? "koLroN/" : "");
    }

    // km/h
    std::string_view PauseAtSlash() const
    {
        if (!m_before || !m_sign.next)
            return {};
        constexpr std::size_t kShort = 3;
        const auto isShort = [](const ElistMorph& m) { return m.pos == pos::F && m.text.size() <= kShort; };
        const bool isUnit = m_before->pos == pos::SU;
        if ((isUnit || isShort(*m_before)) && (m_sign.next->pos == pos::SU || (isUnit && isShort(*m_sign.next))))
            return "/p^/";
        return IsBeside(m_before) ? "/" : std::string_view();
    }

    std::optional<std::string> ReadSlash() const
    {
        if (m_mode == mode::Address || m_sign.readingClass == kSlash)
            return std::string(kSlashName);
        if (m_sign.readingClass == kRead)
            return "";
        if (m_mode == mode::Arithmetic)
            return {};  // divides
        if (IsClass(m_before, '0') && IsClass(m_behind, '0'))
            return std::string(kSlashName);
        return Unless(!m_before && IsText(m_behind, ".") ? kSlashName : PauseAtSlash());
    }

    enum class Dash { Minus, Silent, Pause, Range, Other };

    Dash ProcDash() const
    {
        const ElistMorph* const next = m_behind;
        if (!next || next->pos == pos::SD || next->pos == pos::SY)
            return Dash::Silent;
        if (!m_sign.prev)
        {
            const bool isBehindTime = IsPos(m_before, pos::NBU) || (m_before && IsText(m_before->prev, ":"));  // 5일 - 3시 집합
            return !IsNumber(next) ? Dash::Silent : !m_sign.next && isBehindTime ? Dash::Pause : Dash::Minus;
        }
        if ((IsOneOf(m_sign.prev, "(,~") || m_sign.prev->text == ",") && IsNumber(next))
            return Dash::Minus;
        if (IsClass(m_before, 'E'))
            return m_before->text.size() > 1 || IsText(m_before, "W") || IsText(m_before, "w") ? Dash::Pause : Dash::Silent;
        if (IsClass(m_before, 'K') || IsClass(next, 'K'))
            return Dash::Pause;
        if (next->pos == pos::NN && IsPos(m_before, pos::F) && next->next && next->next->pos != pos::NN)
            return Dash::Silent;
        return IsClass(m_before, 'N') && IsNumber(next) ? Dash::Range : Dash::Other;
    }

    std::optional<std::string> ReadDash() const
    {
        const Dash dash = ProcDash();
        const bool isCounted = IsOneOf(m_before, "GMT,D") && IsClass(m_behind, '0') &&
                               !IsOneOf(m_behind->nextInSentence, "비자,게이트,구역,블록"_ks);  // D-7, the seventh day before, but D-2 비자
        if (dash == Dash::Minus || m_mode == mode::Arithmetic || m_sign.text != "-" || isCounted)
            return std::string(kMinus);
        switch (dash)
        {
        case Dash::Silent: return !m_before && IsText(m_behind, ".") ? std::string(kMinus) + "/" : std::string();
        case Dash::Pause: return "/";
        case Dash::Range: return std::string(kFromTo) + "/";
        default: return m_sign.readingClass == kDash ? std::optional<std::string>("/dasi/") : std::nullopt;
        }
    }

    std::optional<std::string> ReadPoint() const
    {
        const bool isBeforeDomain = m_behind && IsListed(m_behind->text, "com,net");
        if (m_mode == mode::Address)
            return isBeforeDomain ? "daT" : std::string(kDot);
        if (m_mode == mode::FileName || m_sign.readingClass == kPoint)
            return std::string(kDot);
        // google.fr, 이력서.pdf, but Ph.D and Mr.Kim
        const auto isWord = [](const ElistMorph* m) { return m && m->text.size() > 1 && (m->readingClass == 'E' || m->readingClass == 'K') && !IsTitle(m->text); };
        if (m_sign.pos == pos::SF && !isBeforeDomain && isWord(m_sign.prev) && isWord(m_sign.next) && m_sign.next->readingClass == 'E')
            return std::string(kDot);
        if (m_sign.pos == pos::SF)
            return isBeforeDomain ? "daT" : m_behind && IsListed(m_behind->text, "co,or,ac,go,kr,org,edu,gov") ? std::string(kDot) : std::string();
        const bool isBehindKorean = IsClass(m_before, 'K') || IsClass(m_before, 'k');
        return Unless(IsBeside(m_before) && m_sign.next && !isBehindKorean ? kDot : "");
    }

    // 3~5: between two that are spoken. At a word's end it is drawn out.
    std::string ReadTilde() const
    {
        if ((m_sign.prev && !m_sign.next) || (!m_sign.prev && IsText(m_sign.prevInSentence, ":")))  // 제출: ~12/10
            return {};
        const auto isSpoken = [](const ElistMorph* m, int firstSign) { return m && (m->pos < firstSign || m->pos > pos::SY || m->phones); };
        const ElistMorph* const next = IsText(m_behind, "-") && IsNumber(m_behind->next) ? m_behind->next : m_behind;  // -10~-5도
        return isSpoken(m_sign.prevInSentence, pos::SC) && isSpoken(next, pos::SD) ? std::string(kFromTo) : std::string();
    }

    std::optional<std::string> ReadInMode() const
    {
        const std::string_view text = m_sign.text;
        if (text == "@" && (m_mode == mode::FileName || m_mode == mode::Address || m_mode == mode::General))
            return "@T/";
        if (m_mode == mode::General)
        {
            const bool isBetweenWords = IsClass(m_before, 'K') && IsClass(m_behind, 'K');  // 사진=김민수
            const bool isEqual = IsListed(text, "=,＝"_ks) && m_behind && m_behind->pos != pos::SF;
            if (text == ";" || (isEqual && isBetweenWords))
                return "/";
            return isEqual && (m_before || IsClass(m_behind, '0')) ? std::optional<std::string>(kTopic) : std::nullopt;
        }
        if (m_mode != mode::Arithmetic)
            return {};
        constexpr SignReading kKorean[] = {{"+", "p_Lr^x_"}, {"-", kMinus}, {"/", "nanugi"}, {"=", kTopic}, {"(", "gwaLhoy^Lgo"}, {")", "gwaLhodaTqo"}};
        constexpr SignReading kEnglish[] = {{"+", "p_Lr^x_"}, {"-", kMinus}, {"/", "dibaid_"}, {"=", "ikw^L"},
                                            {"(", "rep_t_p^reNx^six_"}, {")", "rwait_p^reNx^six_"}};
        return m_isEnglish ? Find(kEnglish, text) : Find(kKorean, text);
    }

    std::string ReadAnywhere() const
    {
        const std::string_view text = m_sign.text;
        // The letter of 25 °C tells the unit.
        const bool isUnitNext = m_sign.next && IsListed(m_sign.next->text, "C,F");
        if (text == "°"_ks && !m_sign.prev && isUnitNext && (!m_sign.prevInSentence || m_sign.prevInSentence->readingClass))
            return {};
        std::optional<std::string> phones = GetPsymFromDict(text, pos::SY);
        if (!phones)
            return {};
        constexpr SignReading kEnglish[] = {{".", "poiNt_"}, {"\\", "v@Kx_Lr@s+"}, {"~", "tu"}};
        if (const std::optional<std::string> english = m_isEnglish ? Find(kEnglish, text) : std::nullopt)
            return *english;
        return text == ">" ? "/" + *phones : *phones;
    }

    const ElistMorph& m_sign;
    const ElistMorph* m_before;
    const ElistMorph* m_behind;
    char m_mode;
    bool m_isEnglish;
};

}

std::string ReadSymbol(const ElistMorph& sign, const ElistMorph* before, const EojeolNode& eojeol, char sentenceClass)
{
    return CSignReader(sign, before, eojeol, sentenceClass).Read();
}

}
