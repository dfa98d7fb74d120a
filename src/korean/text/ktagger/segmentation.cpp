#include "korean/text/ktagger/segmentation.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/syllables.h"
#include "util/ascii.h"

#include <string>
#include <unordered_set>

namespace qlv::korean {

namespace {

// Signs by their tag; all others are SY.
struct SignClass
{
    tag::Id tag;
    std::string_view ascii;
    std::string_view others;
};
constexpr SignClass kSigns[] = {
    {tag::SF, ".!?", "．！？。…"},
    {tag::SP, ",:;/", "·，：；／"},
    {tag::SL, "`({[<", "‘“〔〈《「『【｀（［｛＜"},
    {tag::SR, "')}]>\"", "’”〕〉》」』】′″´˝＂＇）＞］｝"},
    {tag::SD, "-~", "\u00AD―∼－"},
    {tag::SC, "$", "＄￦￠￡￥€"},
    {tag::SU, "%", ""},
};

constexpr char kUnits[] =
    "㎕ ㎖ ml ㎗ dl ℓ ㎘ kl ㏄ cc ㎣ ㎤ ㎥ ㎦ ㎙ fm ㎚ nm ㎛ ㎜ mm ㎝ cm ㎞ km ㎟ ㎠ ㎡ ㎢ ㏊ ha ㎍ ㎎ mg ㎏ kg ㏏ kt ㎈ cal ㎉ kcal ㏈ dB "
    "㎧ ㎨ ㎰ ps ㎱ ns ㎲ ㎳ ms ㎴ pV ㎵ nV ㎶ ㎷ mV ㎸ kV ㎹ MV ㎀ pA ㎁ nA ㎂ ㎃ mA ㎄ kA ㎺ pW ㎻ nW ㎼ ㎽ mW ㎾ kW ㎿ MW ㎐ Hz ㎑ kHz "
    "㎒ ㎓ GHz ㎔ THz Ω ㏀ ㏁ ㎊ pF ㎋ nF ㎌ ㏖ mol ㏅ cd ㎭ rad ㎮ ㎯ ㏛ sr ㎩ Pa ㎪ ㎫ ㎬ ㏝ Wb ㏐ lm ㏓ lx ㏃ Bq ㏉ Gy ㏜ Sv ㏆ ℃ \u212B ℉ ‰ ％";

// Each a unit only behind a number.
constexpr std::string_view kShortUnits = "lmgt";

using TextSet = std::unordered_set<std::string>;

const TextSet& Units()
{
    static const TextSet units = [] {
        TextSet all;
        const std::string list = ks2tg(Ks(kUnits)) + ' ';
        for (std::size_t begin = 0, end; (end = list.find(' ', begin)) != list.npos; begin = end + 1)
            all.insert(list.substr(begin, end - begin));
        return all;
    }();
    return units;
}

// The tags of all two-byte signs, by their TG code less this lead byte's.
constexpr std::uint32_t kFirstSign = 0xD900, kSignRows = 6;

std::uint8_t SignTag(std::uint32_t code)
{
    static const std::array<std::uint8_t, kSignRows * 256> tags = [] {
        std::array<std::uint8_t, kSignRows * 256> all;
        all.fill(tag::SY);
        const auto set = [&](std::string_view tg, tag::Id id) {
            for (std::size_t i = 0; i + 1 < tg.size(); i += 2)
                all.at(TgCodeAt(tg, i) - kFirstSign) = id;
        };
        for (const std::string& unit : Units())
            if (unit.size() == 2 && static_cast<std::uint8_t>(unit[0]) >= 0x80)
                set(unit, tag::SU);
        for (const SignClass& sign : kSigns)
            set(ks2tg(Ks(sign.others)), sign.tag);
        return all;
    }();
    if (code < kFirstSign || code >= kFirstSign + tags.size())
        return tag::SY;
    return tags[code - kFirstSign];
}

std::uint8_t SignTag(char ascii)
{
    for (const SignClass& sign : kSigns)
        if (sign.ascii.find(ascii) != sign.ascii.npos)
            return sign.tag;
    return tag::SY;
}

bool Between(std::uint32_t x, std::uint32_t first, std::uint32_t last) { return x >= first && x <= last; }

// Two-byte characters that stand together in one word.
enum class Run { None, Hangul, Hanja, Kana, Latin, Digits, Roman };

Run RunOf(std::uint32_t code)
{
    const std::uint32_t lead = code >> 8, second = code & 0xFF;
    if (Between(lead, 0x84, 0xD3) && (Between(second, 0x41, 0x7E) || Between(second, 0x81, 0xFE)))
        return isKOR_One(static_cast<std::uint8_t>(lead), static_cast<std::uint8_t>(second)) ? Run::None : Run::Hangul;
    if (Between(lead, 0xE0, 0xF9) && (Between(second, 0x31, 0x7E) || Between(second, 0x91, 0xFE)))
        return Run::Hanja;
    if ((lead == 0xDD && Between(second, 0xA1, 0xF3)) ||
        (lead == 0xDE && (Between(second, 0x31, 0x7E) || Between(second, 0x91, 0x98))))
        return Run::Kana;
    if (lead == 0xDA && (Between(second, 0x51, 0x6A) || Between(second, 0x71, 0x7E) || Between(second, 0x91, 0x9C)))
        return Run::Latin;
    if (lead == 0xDA && Between(second, 0x40, 0x49))
        return Run::Digits;
    if (lead == 0xDB && (Between(second, 0x40, 0x49) || Between(second, 0x31, 0x3A)))
        return Run::Roman;
    return Run::None;
}

int KindOf(Run run)
{
    return run == Run::Hangul ? tag::NounGuess : run == Run::Digits ? tag::NN : tag::F;
}

class CSegmenter
{
public:
    CSegmenter(KomaInstance& koma, std::string_view text) : m_koma(koma), m_text(text) {}

    void Split()
    {
        while (m_at < m_text.size())
        {
            const char c = m_text[m_at];
            if (util::IsAsciiDigit(c))
                Number();
            else if (util::IsAsciiLetter(c))
                LatinWord();
            else if (static_cast<std::uint8_t>(c) < 0x80)
                Push(1, SignTag(c));
            else
                TwoByteWord();
        }
    }

private:
    void Push(std::size_t size, int kind)
    {
        PushWord(m_koma, m_text.substr(m_at, size), kind, false);
        m_at += std::min(size, m_text.size() - m_at);
    }

    void LatinWord()
    {
        std::size_t end = m_at;
        while (end < m_text.size() && util::IsAsciiLetter(m_text[end]))
            ++end;
        const std::string word(m_text.substr(m_at, end - m_at));
        const bool isUnit = word.size() > 1 ? Units().contains(word)
                                            : kShortUnits.find(word[0]) != kShortUnits.npos && CheckPrevNN(m_koma);
        Push(word.size(), isUnit ? tag::SU : tag::F);
    }

    void TwoByteWord()
    {
        if (m_at + 1 >= m_text.size())
            return Push(1, tag::SY);
        const std::uint32_t code = TgCodeAt(m_text, m_at);
        const Run run = RunOf(code);
        if (run == Run::None)
            return Push(2, SignTag(code));
        std::size_t end = m_at + 2;
        while (end + 1 < m_text.size() && RunOf(TgCodeAt(m_text, end)) == run)
            end += 2;
        Push(end - m_at, KindOf(run));
    }

    std::size_t DigitsAt(std::size_t at) const
    {
        std::size_t end = at;
        while (end < m_text.size() && util::IsAsciiDigit(m_text[end]))
            ++end;
        return end - at;
    }

    // A comma with exactly three digits behind it.
    bool IsThousandsSeparator(std::size_t at) const
    {
        return at < m_text.size() && m_text[at] == ',' && DigitsAt(at + 1) == 3;
    }

    void Number()
    {
        constexpr std::size_t kLongest = 16, kLongestWithCommas = 17, kMostCommas = 5;
        std::size_t size = DigitsAt(m_at);
        while (size >= kLongest)
        {
            Push(kLongest, tag::NN);
            size -= kLongest;
        }
        if (size > 0 && size <= 3)
            for (std::size_t commas = 0;
                 commas < kMostCommas && size + 4 <= kLongestWithCommas && IsThousandsSeparator(m_at + size); ++commas)
                size += 4;
        if (size > 0 && IsPointBeforeDigit(m_at + size))
            Decimals(size);
        else if (size > 0)
            Push(size, tag::NN);
        NumberWords();
    }

    bool IsPointBeforeDigit(std::size_t at) const
    {
        return at < m_text.size() && m_text[at] == '.' && DigitsAt(at + 1) > 0;
    }

    // 3.14 is one number. 1.2.3 is a list: its points are words of their own.
    void Decimals(std::size_t size)
    {
        const std::size_t whole = size + 1 + DigitsAt(m_at + size + 1);
        if (!IsPointBeforeDigit(m_at + whole))
            return Push(whole, tag::NN);
        while (IsPointBeforeDigit(m_at + size))
        {
            Push(size, tag::NN);
            Push(1, tag::SY);
            size = DigitsAt(m_at);
        }
        Push(size, tag::NN);
    }

    // 조, 억, 만 and so on right behind digits.
    void NumberWords()
    {
        static const std::string words = ks2tg(Ks("조억만천백십")), piece = ks2tg(Ks("조각"));
        while (m_at + 1 < m_text.size() && m_text.compare(m_at, piece.size(), piece) != 0)
        {
            bool isWord = false;
            for (std::size_t i = 0; i < words.size() && !isWord; i += 2)
                isWord = m_text.compare(m_at, 2, words, i, 2) == 0;
            if (!isWord)
                return;
            Push(2, tag::NN);
        }
    }

    KomaInstance& m_koma;
    std::string_view m_text;
    std::size_t m_at = 0;
};

}

bool isKOR_One(std::uint8_t lead, std::uint8_t second)
{
    const std::uint32_t code = std::uint32_t{lead} << 8 | second;
    JamoTriple j;
    ConvertToPhoneme(code, j);
    return (j.initial == kNoInitial && lead & 0x80 &&
            ((j.medial == kNoMedial && j.final >= 2 && j.final <= 29) || (j.medial >= 3 && j.medial <= 29 && j.final == kNoFinal))) ||
           code == 0x9841 || code == 0xA841 || code == 0xBC41;  // ㄸ, ㅃ and ㅉ, which are no finals
}

bool CheckPrevNN(const KomaInstance& koma)
{
    const std::vector<WordEntry>& words = koma.words;
    if (words.empty())
        return false;
    if (words.back().kind == tag::NN)
        return true;
    constexpr TgSyllable kSome = ConvertToTGSyllable(LettersOf(U'여'));
    return words.size() > 1 && words.back().text == std::string_view(kSome) && words[words.size() - 2].kind == tag::NN;
}

bool SplitHangulSymbol(KomaInstance& koma, std::string_view text)
{
    CSegmenter(koma, text).Split();
    return !text.empty();
}

}
