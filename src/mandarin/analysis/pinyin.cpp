#include "mandarin/analysis/pinyin.h"

#include "util/character_types.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace qlv::mandarin {
namespace {

// What letters stand for initials; the others stand for themselves.
struct Initial
{
    char phone;
    std::string_view spelling;
};
constexpr Initial kInitials[] = {{'u', "zh"}, {'a', "ch"}, {'o', "sh"}};
constexpr std::string_view kPlainInitials = "bpmfdtnlgkhjqxzcsr";

// How finals are spelled behind an initial. Where the others are empty, that holds for
// them, too.
struct Final
{
    std::string_view phone;
    std::string_view spelling;
    std::string_view alone = {};
    std::string_view behindN = {};  // and l
    std::string_view behindQ = {};
};
constexpr Final kFinals[] = {
    {"aa", "a"},    {"oo", "o"},    {"ee", "e"},           {"ii", "i", "yi"},          {"uu", "u", "wu"},    {"vv", "ü", "yu", "", "u"},
    {"ia", "ia", "ya"},             {"ib", "iao", "yao"},  {"ic", "ian", "yan"},       {"id", "iang", "yang"}, {"if", "iong", "yong"},
    {"ua", "ua", "wa"},             {"uo", "uo", "wo"},    {"ub", "uai", "wai"},       {"uc", "uan", "wan"}, {"ud", "uang", "wang"},
    {"uf", "ueng", "weng"},         {"vb", "uan", "yuan"}, {"ai", "ai"}, {"ei", "ei"}, {"ui", "ui", "wei"},  {"ao", "ao"}, {"ou", "ou"},
    {"iu", "iu", "you"},            {"ie", "ie", "ye"},    {"ue", "ue"},               {"ve", "ue", "yue", "üe"},
    {"er", "er"},   {"an", "an"},   {"en", "en"},          {"in", "in", "yin"},        {"un", "un", "wen"},  {"vn", "un", "yun"},
    {"ab", "ang"},  {"eb", "eng"},  {"ig", "ing", "ying"}, {"ob", "ong"},              {"iz", "i"},          {"ih", "i"},
};

// Vowels with the marks of the tones 1 to 4.
struct MarkedVowel
{
    std::string_view vowel;
    std::string_view marked[4];
};
constexpr MarkedVowel kMarkedVowels[] = {
    {"a", {"ā", "á", "ǎ", "à"}}, {"e", {"ē", "é", "ě", "è"}}, {"i", {"ī", "í", "ǐ", "ì"}},
    {"o", {"ō", "ó", "ǒ", "ò"}}, {"u", {"ū", "ú", "ǔ", "ù"}}, {"ü", {"ǖ", "ǘ", "ǚ", "ǜ"}},
};

std::string WithTone(std::string_view spelling, char tone)
{
    std::string text(spelling);
    if (tone < '1' || tone > '4')
        return text;
    // On a, e or the o of "ou", else on the last vowel.
    std::size_t at = text.find_first_of("ae");
    if (at == text.npos)
        at = text.find("ou");
    if (at == text.npos)
        at = text.find_last_of("iou\xBC");
    if (at == text.npos)
        return text;
    if (text[at] == '\xBC')  // the second byte of "ü"
        --at;
    for (const MarkedVowel& vowel : kMarkedVowels)
        if (std::string_view(text).substr(at).starts_with(vowel.vowel))
            return text.replace(at, vowel.vowel.size(), vowel.marked[tone - '1']);
    return text;
}

// Spells phone by phone: an initial changes how the next final is spelled.
class CSpeller
{
public:
    std::string Spell(std::string_view phone)
    {
        const char initial = std::exchange(m_initial, '\0');
        if (phone.starts_with('E'))
            return ' ' + std::string(phone) + ' ';
        if (phone == "pau2" || phone == "pau3")
            return phone == "pau2" ? "," : " ";
        if (phone.size() == 1)
        {
            const auto other = std::ranges::find(kInitials, phone[0], &Initial::phone);
            if (other == std::end(kInitials) && kPlainInitials.find(phone[0]) == kPlainInitials.npos)
                return "---";
            m_initial = phone[0];
            return std::string(other == std::end(kInitials) ? phone : other->spelling);
        }
        const char tone = phone.size() == 3 ? phone[2] : '5';
        const auto final = std::ranges::find(kFinals, phone.substr(0, 2), &Final::phone);
        if (final == std::end(kFinals) || phone.size() > 3 || tone < '1' || tone > '5')
            return "---";
        const std::string_view special = initial == '\0' ? final->alone : initial == 'q' ? final->behindQ
                                       : initial == 'n' || initial == 'l' ? final->behindN : std::string_view();
        return WithTone(special.empty() ? final->spelling : special, tone);
    }

private:
    char m_initial = '\0';
};

bool EndsSentence(std::string_view character)
{
    using namespace util;
    constexpr std::uint32_t kMarks[] = {T_FULL_STOP, T_EXCLAMATION_MARK, T_EXCLAMATION_MARK_INVERTED, T_QUESTION_MARK, T_QUESTION_MARK_INVERTED, T_DOT};

    std::uint32_t code = FirstCharacter(character).m_code;
    return std::ranges::find(kMarks, UNICODE_GetType(&code, 1)) != std::end(kMarks);
}

}

std::string GetPhoneticString(const MyVector<CHINESE_WordRecord>& words, std::string_view lastCharacter)
{
    std::string text;
    CSpeller speller;
    for (const CHINESE_WordRecord& word : words)
    {
        if (word.phones.empty())
            continue;
        if (&word != &words.front() && !text.empty())
            text += ' ';
        for (std::string_view rest = word.phones; !rest.empty();)
        {
            const std::string_view phone = rest.substr(0, rest.find(' '));
            rest.remove_prefix(std::min(phone.size() + 1, rest.size()));
            const bool isEdge = phone == "pau3";  // of the sentence
            if (!isEdge)
                text += speller.Spell(phone);
        }
    }
    return text + (EndsSentence(lastCharacter) ? std::string(lastCharacter) : "\r\n");
}

}
