#include "mandarin/analysis/number_context.h"

#include "frontend/text/lexer.h"
#include "lang/eastasian/chinese_sentence.h"
#include "lang/eastasian/mainland_text.h"
#include "util/characters.h"

#include <string_view>

namespace qlv::mandarin {
namespace {

// Digits between the tags of the text, as in "[DG_#]110[/DG_#]", are read later. Until then they and the sign of
// the tags are other characters, which no pattern knows.
constexpr std::uint32_t kHiddenZero = 0xE030, kHiddenSign = 0xE023;

std::string HideTaggedDigits(std::string_view text)
{
    constexpr std::string_view kTag = "_#]", kWideTag = "＿＃］";
    std::string hidden;
    bool isTagged = false;
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
    {
        if (text.starts_with(kTag) || text.starts_with(kWideTag))
            isTagged = !isTagged;
        const bool isSign = (hidden.ends_with('_') && text.starts_with("#]")) || (hidden.ends_with("＿") && text.starts_with("＃］"));
        const std::uint32_t code = util::FirstCharacter(text).m_code, digit = code - (code < U'０' ? U'0' : U'０');
        if (isSign)
            util::AppendCharacter(hidden, kHiddenSign);
        else if (isTagged && digit < 10)
            util::AppendCharacter(hidden, kHiddenZero + digit);
        else
            hidden += util::FirstBytes(text);
    }
    return hidden;
}

std::string ShowHiddenDigits(std::string_view text)
{
    std::string shown;
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
        if (const std::uint32_t code = util::FirstCharacter(text).m_code; code == kHiddenSign)
            shown += '#';
        else if (const std::uint32_t digit = code - kHiddenZero; digit < 10)
            shown += static_cast<char>('0' + digit);
        else
            shown += util::FirstBytes(text);
    return shown;
}

}

std::string SettleNumbers(frontend::CUtterance& utterance, const frontend::CLanguageData& data)
{
    // A sentence of blanks stays as it is.
    static_cast<void>(utterance.RewriteSentence([&](std::string& text) -> std::uint32_t {
        text = eastasian::PrepareSentence(HideTaggedDigits(eastasian::MainlandText(text, data.m_lexicon)), data.m_lexicon);
        return 0;
    }));
    frontend::CLexer::Process(utterance, frontend::LEXER_plain);
    std::string text;
    // What fails is said as it was written.
    static_cast<void>(data.m_patterns.Rewrite(utterance, data.m_normalizer, data.m_lexicon, text));
    return ShowHiddenDigits(text);
}

}
