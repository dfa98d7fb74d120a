#include "lang/eastasian/japanese_accent.h"

#include "util/ascii.h"
#include "util/characters.h"
#include "util/kana.h"

#include <algorithm>
#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::uint16_t kLongVowel = 0x1000;

// The beats that Japanese counts. Those that are no vowel of their own, as ん, never have the accent.
struct Mora
{
    CPhoneme* vowel = nullptr;
    bool is_second = false;  // half of a long vowel
    bool is_nasal = false;   // ん: the vowel before it tells its pitch, too
};

int UsualJoinOf(std::uint8_t partOfSpeech)
{
    const int kind = partOfSpeech / 10 * 10;
    const bool joins = (partOfSpeech >= JOINS_loosely && partOfSpeech < kLatinWord) || (partOfSpeech >= JOINS_on_first && kind <= JOINS_anew);
    return joins ? kind : 0;
}

// How many moras the name of the last letter has if the word is spelled: 2 for "FBI", エフビーア゠イ. 0 if it is read.
std::size_t MorasOfLastLetter(std::string_view text, std::size_t moras)
{
    std::size_t all = 0, last = 0;
    for (const char each : text)
    {
        const char letter = util::AsciiCapital(each);
        if (letter < 'A' || letter > 'Z')
            return 0;
        last = letter == 'W' ? 4 : letter == 'H' || letter == 'R' || letter == 'X' || letter == 'Z' ? 3 : 2;  // the stop of エックス doesn't count
        all += last;
    }
    return all == moras ? last : 0;
}

// Passives, causatives and such, which move the accent of their verb: た゠べる, but たべられ゠る, たべそ゠う.
bool MovesAccent(const CWord& word)
{
    constexpr std::string_view kBeginnings[] = {"レ", "ラレ", "セ", "サセ"};
    return word.m_pos == kLikely || (word.m_pos == kHelper && std::ranges::any_of(kBeginnings, [&](std::string_view beginning) { return word.m_text.starts_with(beginning); }));
}

bool IsVerb(std::uint8_t partOfSpeech)
{
    return partOfSpeech == kVerb || partOfSpeech == kComing || partOfSpeech / 10 * 10 == JOINS_loosely || partOfSpeech == kHelper || partOfSpeech == kDoing;
}

bool IsAdjective(std::uint8_t partOfSpeech)
{
    return partOfSpeech == kAdjective || partOfSpeech == kNot || partOfSpeech == kWish || partOfSpeech == kEasy;
}

// What ends a sentence, and what particles lean on otherwise than on nouns.
bool IsPredicate(std::uint8_t partOfSpeech)
{
    return IsVerb(partOfSpeech) || IsAdjective(partOfSpeech) || partOfSpeech == kEnding || partOfSpeech == kCopula || partOfSpeech == kPast;
}

constexpr std::string_view kPlainTen = "゠ジュー";  // the digit before it has the accent: ニ゠ジュー

constexpr std::string_view kDigits[] = {"イチ゠", "ニ゠", "サ゠ン", "サン", "ヨ゠ン", "ゴ゠", "ロク゠", "ナナ゠", "ナ゠ナ", "ハチ゠", "キュ゠ー"};

bool IsDigit(std::string_view text) { return std::ranges::find(kDigits, text) != std::end(kDigits); }

// Without that of the accent.
std::string WithoutMark(std::string_view text)
{
    std::string plain(text);
    if (const std::size_t mark = plain.find("゠"); mark != plain.npos)
        plain.erase(mark, std::string_view("゠").size());
    return plain;
}

bool IsAnyOf(std::string_view text, std::span<const std::string_view> kana) { return std::ranges::find(kana, WithoutMark(text)) != kana.end(); }

// Digits that are read one by one, as in telephone numbers and behind a point.
bool IsSpokenDigit(std::uint8_t partOfSpeech, std::string_view text)
{
    constexpr std::string_view kSpoken[] = {"ゼロ", "イチ", "ニー", "サン", "ヨン", "ゴー", "ロク", "ナナ", "ハチ", "キュー"};
    return partOfSpeech == kSpokenDigit && IsAnyOf(text, kSpoken);
}

bool EndsWithAnyOf(std::string_view text, std::string_view kana)
{
    constexpr std::size_t kKanaSize = 3;
    if (text.ends_with("゠"))
        text.remove_suffix(kKanaSize);
    return text.size() >= kKanaSize && kana.find(text.substr(text.size() - kKanaSize)) != kana.npos;
}

// 行く and 言う, but not their stems, which are nouns before particles: 終わり|は.
bool IsWholeVerb(std::uint8_t partOfSpeech, std::string_view text) { return IsVerb(partOfSpeech) && EndsWithAnyOf(text, "ウクスツヌフムユルグズブー"); }

// Particles that make a noun of a verb's stem, but not those of 行けば and 行けよ.
bool FollowsNouns(std::string_view particle)
{
    constexpr std::string_view kParticles[] = {"ハ", "ワ", "ガ", "ヲ", "モ", "カラ", "デス", "ダ"};
    return IsAnyOf(particle, kParticles);
}

// A number that no counter ends: 5 of 5チーム.
bool IsBareNumeral(std::string_view text)
{
    constexpr std::string_view kPlain[] = {"イチ", "ニ", "サン", "ヨン", "ゴ", "ロク", "ナナ", "ハチ", "キュー"};
    constexpr std::string_view kLarge[] = {"ジュー", "ヒャク", "ビャク", "ピャク", "セン", "ゼン", "マン"};
    return IsAnyOf(text, kPlain) || std::ranges::any_of(kLarge, [number = WithoutMark(text)](std::string_view large) { return number.ends_with(large); });
}

// What tells more of the noun behind it: 歩く|人, 大きな|町, but 歩き方.
bool DescribesNoun(std::uint8_t partOfSpeech, std::string_view text)
{
    return IsWholeVerb(partOfSpeech, text) || (IsAdjective(partOfSpeech) && EndsWithAnyOf(text, "イ")) || (partOfSpeech == kPast && EndsWithAnyOf(text, "タダ"))
           || partOfSpeech == JOINS_of || partOfSpeech == kAdnominal;
}

// Behind these there are no suffixes: 当時は|調騎
bool EndsNoun(std::uint8_t partOfSpeech)
{
    constexpr std::uint8_t kEnds[] = {kAdverb, kConjunction, kInterjection, kClause, kTopic, kParticle, JOINS_plainly};
    return std::ranges::find(kEnds, partOfSpeech) != std::end(kEnds);
}

// Two particles that fall between them, if nothing does before: メキシコデ゠モ.
bool IsPair(std::string_view before, std::string_view particle)
{
    constexpr std::string_view kBeforeTopic[] = {"ニ", "デ", "ト", "ヘ", "カラ"};
    return particle == "ハ" ? IsAnyOf(before, kBeforeTopic) : particle == "モ" && before == "デ";
}

// Lists of tables.txt that tell which nouns share an accent, by how they sound.
enum NounList : std::uint32_t
{
    NOUNS_heads = 4,   // last parts of long names, which no noun behind them takes away
    NOUNS_titles = 5,  // join names of people
    NOUNS_periods = 6, // begin anew behind compounds
    NOUNS_closing = 7, // suffixes that leave the noun behind them alone
};

// The parts of one number up to a hundred, as ニ|ジュー|ナナ, share an accent: ニジューナ゠ナ. Larger ones begin anew: ヒャク|ニジュー.
bool ContinuesNumber(std::string_view before, std::string_view text)
{
    return text.starts_with("ジュ") || text.starts_with(kPlainTen) ? IsDigit(before) : before.ends_with("ジュー") || before.ends_with("ジュ゠ー");
}

// Whether two words are parts of one in katakana, at least one of them a name.
bool ContinuesForeignName(std::string_view sentence, const CWord& before, const CWord& word)
{
    const auto isName = [](const CWord& each) { return each.m_pos == kPerson || each.m_pos == kName || each.m_pos == kUnknownWord; };
    const auto isKatakana = [&](const CWord& each) {
        const auto begin = static_cast<std::size_t>(each.m_source.m_begin), end = static_cast<std::size_t>(each.m_source.m_end);
        const std::string_view written = begin < end && end <= sentence.size() ? sentence.substr(begin, end - begin) : std::string_view();
        return !written.empty() && util::IsAllKana(written) && util::HiraganaToKatakana(written) == written;
    };
    return before.m_break == BREAK_none && (isName(before) || isName(word)) && isKatakana(before) && isKatakana(word);
}

// Words that share an accent.
class CAccentPhrase
{
public:
    explicit CAccentPhrase(const CLanguageData& data) : m_data(data), m_nasal(data.m_phonemes.Find("N")), m_i(data.m_phonemes.Find("i")) {}

    // `isTouching`: no blank or sign stands before it. `isForeignRest`: it continues a foreign name, which the
    // dictionary has in parts at best: ハル|バ゠ード.
    void Add(const CWord& word, bool isTouching, bool isForeignRest)
    {
        m_isTouching = isTouching;
        std::vector<Mora> moras;
        std::size_t own = ReadMoras(word, moras);
        if (IsVerb(word.m_pos) && own > 1 && own == moras.size())
            --own;  // of たべ゠る, stems have it earlier: た゠べ
        if (m_last == kHonour && IsVerb(word.m_pos) && !IsWholeVerb(word.m_pos, word.m_text))
            own = 0;  // お読みになる

        const int join = JoinOf(word, isForeignRest);
        const bool isTail = join == JOINS_compound && IsTail(word);
        if (BeginsPhrase(word, join, moras.size(), own) && !(join == JOINS_compound && TakesLastNoun(word)))
            Finish();
        const std::size_t before = m_moras.size();
        m_moras.insert(m_moras.end(), moras.begin(), moras.end());
        if (isTail && before == 0 && moras.size() > kShortNoun && (own == 0 || IsInLastSyllable(own)))
            own = 1;
        own += own > 0 ? before : 0;
        if (before > 0 && !moras.empty())
            MoveAccent(word, join, before, own);
        else if (!moras.empty())
            m_accent = own;
        if (!moras.empty())
            m_isOneDigit = before == 0 && IsSpokenDigit(word.m_pos, word.m_text);

        m_isName = m_last == kName || m_last == kPerson;
        m_last = word.m_pos;
        m_last_text = word.m_text;
    }

    void Finish()
    {
        while (m_accent > 1 && !IsVowel(m_accent - 1))
            --m_accent;
        for (std::size_t i = 0; i < m_moras.size(); ++i)
            if (IsVowel(i))
            {
                CPhoneme& phoneme = *m_moras[i].vowel;
                const int plain = phoneme.m_id & ~PITCH_bits;
                const bool isLong = i + 1 < m_moras.size() && (m_moras[i + 1].is_second || m_moras[i + 1].is_nasal);
                const auto gliding = static_cast<std::uint16_t>(plain | (isLong ? PitchOfLong(i) : PitchOf(i)));
                phoneme.m_id = m_data.m_labels.Find(gliding) ? gliding : static_cast<std::uint16_t>(plain | PitchOf(i));
            }
        m_moras.clear();
        m_accent = 0;
        m_joined = 0;
        m_isSettled = false;
        m_isOrdinal = false;
        m_isOneDigit = false;
    }

private:
    // The noun that joined last, as it was before.
    struct Joined
    {
        std::size_t begin = 0, accent = 0, accent_before = 0;
    };

    static constexpr int kJoinsForeignName = 1, kJoinsNumber = 2, kJoinsDigit = 3;  // the last as in イチニ゠ー サンヨ゠ン
    static constexpr std::size_t kLongest = 8;   // moras of a phrase that may grow
    static constexpr std::size_t kShortNoun = 2, kLongNoun = 5;
    static constexpr std::size_t kFromEnd = 3;   // where foreign words have their accent
    static constexpr std::size_t kPlainNot = 2;  // ない and なく have no accent behind verbs that have none, but なかった and なきゃ have

    // How a word joins the last one: an AccentJoin, one of the joins that need more than its part of speech, or 0.
    int JoinOf(const CWord& word, bool isForeignRest) const
    {
        if (isForeignRest && m_moras.size() <= kLongest && word.m_pos != kOpening)
            return kJoinsForeignName;
        if (m_isOneDigit && IsSpokenDigit(word.m_pos, word.m_text))
            return kJoinsDigit;
        if (word.m_pos == kNumber && m_last == kNumber && ContinuesNumber(m_last_text, word.m_text))
            return kJoinsNumber;
        if (word.m_text.starts_with("ナクナ") && IsVerb(m_last))
            return JOINS_to_verbs;  // ミエ゠|なくなる
        if (word.m_pos == kVerb && IsVerb(m_last))
            return JOINS_loosely;
        if (word.m_pos == kLikely && word.m_text.starts_with("ソ") && DescribesNoun(m_last, m_last_text))
            return JOINS_if_flat;  // 降るそうだ, but 降りそうだ
        return UsualJoinOf(word.m_pos);
    }

    // Sets the accent of the phrase, whose last word begins behind `before` moras and by itself falls behind `own`.
    void MoveAccent(const CWord& word, int join, std::size_t before, std::size_t own)
    {
        const std::size_t size = m_moras.size() - before;
        const bool isFlat = m_accent == 0;
        const bool isPredicate = IsPredicate(m_last) && (!IsVerb(m_last) || IsWholeVerb(m_last, m_last_text) || !FollowsNouns(word.m_text));
        const bool isGuess = word.m_text.starts_with("ダロ") || word.m_text.starts_with("デショ");  // 行くだろ゠う, but 赤゠いです
        switch (join)
        {
        case kJoinsForeignName: m_accent = own > 0 && size >= kFromEnd ? own : m_moras.size() - std::min(m_moras.size() - 1, kFromEnd - 1); break;
        case kJoinsDigit: m_accent = own; break;
        case kJoinsNumber: m_accent = own > 0 || word.m_text != kPlainTen ? own : m_accent; break;  // ニ゠|ジュー keeps it; what has none behind a digit, as 二十代, has none at all
        case JOINS_loosely:
            m_isSettled = m_last == kPast && !isFlat;
            m_accent = m_isSettled ? m_accent : own > 0 || m_last == kPast ? own : m_moras.size() - 1;
            break;
        case JOINS_compound:
            m_isOrdinal = m_last == kPrefix && IsDigit(word.m_text);
            m_last_noun = {before, own > 0 ? own - before : 0, m_accent};
            ++m_joined;
            m_accent = AccentOfCompound(word.m_pos, before, own);
            break;
        case JOINS_plainly:
            if (word.m_pos == kDoing)
                m_isSettled = !isFlat;
            else if (MovesAccent(word) && !isFlat && !m_isSettled)
                m_accent = m_moras.size() - 1;
            break;
        case JOINS_if_short:
        case JOINS_anew:
        case JOINS_if_flat: m_accent = !isFlat ? m_accent : word.m_pos == kCopula && isPredicate && !isGuess ? EndOf(m_last, before) : own; break;
        case JOINS_on_last: m_accent = isFlat && (isPredicate || IsPair(m_last_text, word.m_text)) ? EndOf(m_last, before) : m_accent; break;
        case JOINS_as_suffix:
            if (isFlat || (m_last != kCopula && word.m_pos != kPlural))
                m_accent = word.m_pos == kPlural && own > 0 ? own : LastBefore(before);
            break;
        case JOINS_flat: m_accent = 0; break;
        case JOINS_on_first: m_accent = before + 1; break;
        case JOINS_ruling: m_accent = word.m_pos == kWhile && isFlat && IsVerb(m_last) ? 0 : own; break;  // ワライナガラ, but ノミナ゠ガラ
        case JOINS_as_own: m_accent = own; break;
        case JOINS_of: m_accent = m_accent > 1 && m_accent == before ? 0 : m_accent; break;
        case JOINS_to_verbs: m_accent = isFlat ? (size > kPlainNot || word.m_text.ends_with("キャ") ? own : 0) : m_isSettled || !IsVerb(m_last) ? m_accent : before; break;
        case JOINS_as_past: m_accent = !isFlat ? m_accent : IsAdjective(m_last) ? EndOf(m_last, before) : own; break;
        default: break;
        }
    }

    bool BeginsPhrase(const CWord& word, int join, std::size_t size, std::size_t own) const
    {
        const std::uint8_t partOfSpeech = word.m_pos;
        const bool isApart = DescribesNoun(m_last, m_last_text);
        switch (join)
        {
        case 0: return true;
        case JOINS_as_suffix:
        case JOINS_flat:
        case JOINS_on_first:
        case JOINS_as_own: return (isApart || EndsNoun(m_last)) && partOfSpeech != kWill;
        case JOINS_loosely: return !IsVerb(m_last) && m_last != kAdjective && (m_last != kPast || (m_accent > 0 && own > 0));
        case JOINS_compound: return !MayGrow(word) && !(partOfSpeech == kOwnNoun && IsNumber(m_last));
        case JOINS_plainly: return (partOfSpeech == kDoing && !IsNoun(m_last)) || (partOfSpeech == kLikely && isApart);
        case JOINS_if_flat: return partOfSpeech == kCopula && word.m_text.starts_with("シヨ") && !IsNoun(m_last);  // 対象に|しよう, but 維持しよう
        case JOINS_ruling: return m_isSettled || (m_last == kPast && m_accent > 0) || (partOfSpeech == kEasy && !IsVerb(m_last));  // 行けば|いい
        case JOINS_if_short: return size > 1;
        case JOINS_anew: return m_accent > 0;
        case JOINS_to_verbs: return !IsVerb(m_last) && m_last != kEnding && m_last != kPast;
        default: return false;
        }
    }

    static bool IsNoun(std::uint8_t partOfSpeech)
    {
        const int kind = partOfSpeech / 10 * 10;
        return kind == JOINS_compound || IsSuffix(kind) || partOfSpeech == kHangulWord;
    }

    static bool IsSuffix(int partOfSpeech)
    {
        return partOfSpeech == JOINS_as_suffix || partOfSpeech == JOINS_flat || partOfSpeech == JOINS_on_first || partOfSpeech == JOINS_as_own;
    }

    // 三年|前, but other nouns begin anew.
    static bool IsNumber(std::uint8_t partOfSpeech) { return partOfSpeech == kNumber || (partOfSpeech > 80 && partOfSpeech % 10 == 1); }

    bool IsIn(NounList list, std::string_view noun) const { return m_data.m_lexicon.Find(list, WithoutMark(noun)).has_value(); }

    bool EndsWithHead(std::string_view noun) const
    {
        for (std::size_t i = 0; i < noun.size(); ++i)
            if (!util::IsInsideCharacter(noun[i]) && IsIn(NOUNS_heads, noun.substr(i)))
                return true;
        return false;
    }

    // Whether a noun may become one word with the last one. Longer compounds fall apart, and so do names: 京都|宇治.
    bool MayGrow(const CWord& word) const
    {
        return IsCompound(word) && m_moras.size() <= kLongest;
    }

    // Whether it ends a word that is too long for one phrase, but falls as there: 無人在来線|バ゠クダン.
    bool IsTail(const CWord& word) const
    {
        return IsSuffix(m_last) && m_isTouching && m_moras.size() > kLongest && word.m_pos != kFlatNoun && IsCompound(word);
    }

    bool IsCompound(const CWord& word) const
    {
        const std::uint8_t partOfSpeech = word.m_pos;
        constexpr std::size_t kDirection = 3;  // 西アフリカ, but 世界|ヨーロッパ
        if (m_last == kPerson)
            return IsIn(NOUNS_titles, word.m_text);
        if (IsSpokenDigit(m_last, m_last_text))
            return m_isTouching;  // 一点|五キロ
        if (m_joined > 0 && (IsIn(NOUNS_periods, word.m_text) || EndsWithHead(m_last_text)))
            return false;  // エドジ゠ダイ|後期
        if (partOfSpeech == kPrefix || partOfSpeech == kHonour || (partOfSpeech == kName && (m_last == kName || m_moras.size() > kDirection)))
            return false;
        if (partOfSpeech == kNumber && m_last != kPrefix)
            return false;  // 園児|十九人
        if (IsSuffix(m_last))
            return !m_isName && !IsIn(NOUNS_closing, m_last_text);  // 高齢化|社会
        return (m_last == kLatinWord && m_isTouching) || m_last == kRest || (m_last / 10 * 10 == JOINS_compound && (m_last != kNumber || m_isOrdinal || (m_isTouching && IsBareNumeral(m_last_text))) && m_last != kTime);
    }

    // Of three nouns in a long phrase the last goes with a fourth one: 交通安全|対策会議; so does the second behind
    // a long one: インフルエンザ|予防接種. Answers whether it does; then it begins the phrase.
    bool TakesLastNoun(const CWord& word)
    {
        if ((m_joined < 2 && m_last_noun.begin < kLongNoun) || m_joined == 0 || (m_last == kOwnNoun && word.m_pos != kOwnNoun) || IsSuffix(m_last) || EndsWithHead(m_last_text) || !IsCompound(word))
            return false;
        Joined noun = m_last_noun;
        if (m_moras.size() - noun.begin <= kShortNoun)
            return false;
        if (m_last == kRest)
            noun.accent = m_accent > noun.begin ? m_accent - noun.begin : 0;
        std::vector<Mora> moras(m_moras.begin() + static_cast<std::ptrdiff_t>(noun.begin), m_moras.end());
        m_moras.resize(noun.begin);
        m_accent = noun.accent_before;
        Finish();
        m_moras = std::move(moras);
        m_accent = noun.accent;
        return true;
    }

    // Of a noun behind `before` moras, which by itself falls behind `own`.
    std::size_t AccentOfCompound(std::uint8_t partOfSpeech, std::size_t before, std::size_t own) const
    {
        if (m_last == kHonour || partOfSpeech == kOpening || partOfSpeech == kNumber)
            return own;
        if (partOfSpeech == kFlatNoun)
            return 0;
        if (partOfSpeech == kOwnNoun)
            return own == 0 || own == m_moras.size() ? before + 1 : own;
        if (m_moras.size() - before <= kShortNoun && m_last != kPrefix)
            return LastBefore(before);
        return own == 0 || IsInLastSyllable(own) ? before + 1 : own;
    }

    // バンゴ゠ー and アンナ゠イ, but デンワバ゠ンゴー and カンコーア゠ンナイ
    bool IsInLastSyllable(std::size_t accent) const
    {
        const std::size_t size = m_moras.size();
        return accent == size || (accent + 1 == size && (!IsVowel(accent) || LastBefore(size) == accent));
    }

    // The last of so many moras that can have the accent: セカ゠イ|シ. Adds to Finish that い ends a syllable behind other vowels.
    std::size_t LastBefore(std::size_t before) const
    {
        if (before < 2 || !IsVowel(before - 1) || !IsVowel(before - 2))
            return before;
        const CPhoneme& vowel = *m_moras[before - 1].vowel;
        return (vowel.m_id & ~PITCH_bits) == m_i && vowel.m_prev == m_moras[before - 2].vowel ? before - 1 : before;
    }

    // Where a verb without an accent gets one: on its last syllable, but none is on the い of adjectives.
    static std::size_t EndOf(std::uint8_t last, std::size_t before) { return before - (IsAdjective(last) && before > 1); }

    bool IsVowel(std::size_t i) const { return m_moras[i].vowel && !m_moras[i].is_second; }

    bool IsHigh(std::size_t i) const { return m_accent == 1 ? i == 0 : i > 0 && (m_accent == 0 || i < m_accent); }

    Pitch PitchOf(std::size_t i) const
    {
        if (IsHigh(i))
            return PITCH_high;
        std::size_t heard = i;  // where the vowel before ended
        while (heard > 0 && !m_moras[heard - 1].vowel && !m_moras[heard - 1].is_nasal)
            --heard;
        return heard == 0 ? PITCH_low : IsHigh(heard - 1) ? PITCH_falling : PITCH_sunk;
    }
    Pitch PitchOfLong(std::size_t i) const
    {
        if (IsHigh(i) == IsHigh(i + 1))
            return PitchOf(i);
        return IsHigh(i) ? PITCH_dropping : PITCH_rising;
    }

    // Answers behind how many of the moras the word falls; 0 for none.
    std::size_t ReadMoras(const CWord& word, std::vector<Mora>& moras) const
    {
        std::size_t accent = 0;
        CPhoneme* phoneme = word.m_first_phoneme;
        for (std::uint32_t i = 0; i < word.m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
        {
            const auto plain = static_cast<std::uint16_t>(phoneme->m_id & ~PITCH_bits);
            if (!m_data.m_labels.Find(plain | PITCH_high) || !m_data.m_labels.Find(plain))
            {
                if (phoneme->m_parent && phoneme->m_position == phoneme->m_parent->m_child_count)
                    moras.push_back({.is_nasal = plain == m_nasal});  // a consonant that ends a syllable
                continue;
            }
            moras.push_back({phoneme, false});
            if (phoneme->m_id & PITCH_bits)
                accent = moras.size();
            if (plain & kLongVowel)
                moras.push_back({phoneme, true});
        }
        if (accent == 0 && (word.m_pos == kLatinWord || word.m_pos == kUnknownWord) && !moras.empty())
        {
            const std::size_t letter = MorasOfLastLetter(word.m_text, moras.size()), fromEnd = letter > 0 ? letter : kFromEnd;
            accent = moras.size() > fromEnd ? moras.size() - fromEnd + 1 : 1;
        }
        while (accent > 1 && (!moras[accent - 1].vowel || moras[accent - 1].is_second))
            --accent;
        return accent;
    }

    const CLanguageData& m_data;
    const std::uint16_t m_nasal, m_i;
    std::vector<Mora> m_moras;
    std::size_t m_accent = 0;  // the pitch falls behind so many moras; 0: it doesn't
    bool m_isOrdinal = false;  // as 第二, which nouns join: 第二楽章
    std::size_t m_joined = 0;  // nouns that joined the first one
    Joined m_last_noun;
    bool m_isOneDigit = false;  // the phrase is a digit that the next one joins
    bool m_isTouching = false;
    bool m_isName = false;     // the word before the last one is a name
    bool m_isSettled = false;  // the accent is that of a noun or verb that no ending moves: かんしゃ|し|ない, た゠べ|て|い|ない
    std::uint8_t m_last = 0;   // the part of speech of the last word
    std::string_view m_last_text;
};

}

// The last vowel up to this sound rises.
static void Ask(CPhoneme* phoneme, const CLanguageData& data)
{
    for (; phoneme; phoneme = phoneme->m_prev)
        if (const auto asking = static_cast<std::uint16_t>((phoneme->m_id & ~PITCH_bits) | PITCH_asking); data.m_labels.Find(asking))
        {
            phoneme->m_id = asking;
            return;
        }
}

// 「行くの？」と聞いた
static bool IsBeforeQuestionMark(std::string_view sentence, const CWord& word)
{
    const std::string_view rest = sentence.substr(std::min(static_cast<std::size_t>(word.m_source.m_end), sentence.size()));
    return word.m_source.IsSet() && (rest.starts_with('?') || rest.starts_with("？"));
}

// What a quotation names has an accent of its own, though no pause parts it from its kind: 映画「雪国」
static bool IsQuotedBehind(std::string_view sentence, const CWord& before, const CWord& word)
{
    if (!before.m_source.IsSet() || !word.m_source.IsSet() || before.m_source.m_end >= word.m_source.m_begin)
        return false;
    const auto begin = static_cast<std::size_t>(before.m_source.m_end), end = static_cast<std::size_t>(word.m_source.m_begin);
    const std::string_view signs = sentence.substr(std::min(begin, sentence.size()), end - begin);
    return signs.ends_with("「") || signs.ends_with("『");
}

void SetPitch(CUtterance& utterance, const CLanguageData& data)
{
    CAccentPhrase phrase(data);
    const CWord* before = nullptr;
    for (const CWord* word = utterance.m_words.m_first; word; before = word, word = word->m_next)
    {
        if (before && IsQuotedBehind(utterance.GetSentence(), *before, *word))
            phrase.Finish();
        const bool isTouching = before && before->m_source.m_end >= word->m_source.m_begin;  // a pattern's words come from the same place
        phrase.Add(*word, isTouching, isTouching && ContinuesForeignName(utterance.GetSentence(), *before, *word));
        if (word->m_break != BREAK_none || word->m_accent != 0)
            phrase.Finish();
    }
    phrase.Finish();

    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_next && word->m_last_phoneme && IsBeforeQuestionMark(utterance.GetSentence(), *word))
            Ask(word->m_last_phoneme, data);
    if (utterance.m_sentence_type == SENTENCE_question)
        Ask(utterance.m_phonemes.m_last, data);
}

}
