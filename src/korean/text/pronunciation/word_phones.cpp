/*
 * Joins the phones of an eojeol's morphemes into one string, with a second string that holds one
 * code per phone character, and then adapts neighbouring eojeols to each other. InterMorphVar
 * comes first: for a node it lets a CWordBuilder walk the linked morphemes, choose each joint by
 * the kind of the morpheme before, and stores the result in the node. InterEojeolVar then edits
 * these stored strings pair by pair, so it needs both them and the break levels. The signs '/',
 * '#' and ';' among the phones are breaks and carry the code 0.
 */
#include "korean/text/pronunciation/word_phones.h"

#include "korean/phrasing/phrase_breaks.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/contractions.h"
#include "korean/text/pronunciation/junctions.h"
#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/pronunciation/number_patterns.h"
#include "korean/text/pronunciation/word_junctions.h"
#include "korean/text/types/reading_modes.h"
#include "util/ascii.h"

#include <algorithm>
#include <utility>

namespace qlv::korean {

namespace {

// JoinFormula looks up the last phone of the left eojeol here, to see whether it ends in a final
// consonant.
constexpr std::string_view kFinalPhones = "KNTLMPOR";

constexpr bool IsBracket(int pos) { return pos == pos::SL || pos == pos::SR; }

std::string_view PhonesOf(const ElistMorph& m) { return m.phones ? std::string_view(*m.phones) : std::string_view(); }

bool IsKoreanMorph(const ElistMorph& m)
{
    const auto isAscii = [](char c) { return util::IsAsciiDigit(c) || util::IsAsciiLetter(c); };
    // The ends are compared with ASCII only if the first byte doesn't open a two-byte character,
    // because the second byte of such a character can itself look like an ASCII letter.
    if (m.text.empty() || (!IsTwoBytes(m.text[0]) && (isAscii(m.text.front()) || isAscii(m.text.back()))))
        return false;
    // Relies on the numeric order of the pos constants: what lies from SC to SY is out, and F, NN
    // and SYL are taken out by name.
    return (m.pos < pos::SC && m.pos != pos::F && m.pos != pos::NN) || (m.pos > pos::SY && m.pos != pos::SYL);
}

// ₩ and $ stand before their number, but are spoken behind it.
bool IsCurrency(const ElistMorph& m)
{
    // Build follows m.next without a check once this is true, so it has to stay false for the last
    // morpheme.
    return IsPos(m.next, pos::NN) && (m.pos == pos::SC || (m.pos == pos::SY && m.phones == "w^N"));
}

// Counters that are tense behind 일, 칠 and 팔.
bool IsStrongNBU(const ElistMorph& m)
{
    // Also a range over the order of the pos constants, from NBU up to and including NN.
    return m.pos >= pos::NBU && m.pos <= pos::NN && IsListed(m.text, "단,당,대,도,동,등,사,세,실,심,전,절,점,조,종,주,중,주년,주일,집"_ks);
}

bool IsFraction(const ElistMorph& m) { return IsListed(m.text, "½,⅓,⅔,¼,¾,⅛,⅜,⅝,⅞"_ks); }

class CWordBuilder
{
public:
    // Keeps a reference to the node, which must outlive the builder.
    CWordBuilder(int speaker, const EojeolNode& node) : m_speaker(speaker), m_node(node) {}

    // Needs at least one morpheme. It starts at the front of the vector but then follows the next
    // pointers. The word is moved out at the end, so a builder serves for one call.
    Pronunciation Build(std::vector<ElistMorph>& morphs)
    {
        ElistMorph* prev = &morphs.front();
        bool isPrevKorean = IsKoreanMorph(*prev);
        m_word = Of(*prev);
        if (IsCurrency(*prev))
        {
            // For $5 the word first holds the phones of $; they are swapped for those of 5 and
            // then appended behind them. Both morphemes are used up, so the walk goes on from the
            // number.
            const Pronunciation currency = std::exchange(m_word, Of(*prev->next));
            AppendPTSymbol(m_word, currency);
            prev = prev->next;
            isPrevKorean = false;
        }
        while (ElistMorph* const cur = prev->next)
        {
            const bool isKorean = IsKoreanMorph(*cur);
            // A morpheme that isn't Korean doesn't reach ReadKoreanInterMorph, so the inflection
            // still pending on the one before is settled here, with nothing on its right.
            if (!isKorean && prev->inflectionKind != 0)
                ApplyInfRule(m_word, {}, prev->inflectionKind, prev->inflectionRule);
            if (IsCurrency(*cur))
            {
                // No break at the very start, or the word would open with a pause.
                if (!m_word.phones.empty())
                    Break('/');
                m_word.phones += PhonesOf(*cur->next);
                m_word.codes += cur->next->phoneCodes;
                AppendPTSymbol(m_word, Of(*cur));
                // Currency and number are both spoken by now. Going on from the number sends the
                // next morpheme to BehindNumber.
                prev = cur->next;
                isPrevKorean = false;
                continue;
            }
            if (isPrevKorean)
                BehindKorean(*prev, *cur, isKorean);
            else if (prev->pos == pos::F)
                BehindForeign(*prev, *cur, isKorean);
            else if (prev->pos == pos::NN)
                BehindNumber(*prev, *cur);
            else
                BehindSign(*prev, *cur, isKorean);
            prev = cur;
            isPrevKorean = isKorean;
        }
        constexpr int kThingAndCopula = 15;  // melts with the next eojeol
        // The last morpheme has no successor that could settle its inflection. Kind 15 stays
        // pending.
        if (prev->inflectionKind != 0 && prev->inflectionKind != kThingAndCopula)
            ApplyInfRule(m_word, {}, prev->inflectionKind, prev->inflectionRule);
        return std::move(m_word);
    }

private:
    static Pronunciation Of(const ElistMorph& m) { return {std::string(PhonesOf(m)), m.phoneCodes}; }

    // Phones that aren't the morpheme's own.
    static Pronunciation Instead(std::string phones, int pos)
    {
        // One code per character, so "v@gi" gets four copies of pos.
        std::string codes(phones.size(), static_cast<char>(pos));
        return {std::move(phones), std::move(codes)};
    }

    // Adds to both strings, which keeps phones and codes in step.
    void Break(char sign)
    {
        m_word.phones += sign;
        m_word.codes += '\0';
    }
    void Append(const ElistMorph& cur, Seam seam = Seam::Plain) { AppendPTSymbol(m_word, Of(cur), seam); }
    void AppendBehindPause(const ElistMorph& cur)
    {
        Break('/');
        Append(cur);
    }
    void AppendTense(const ElistMorph& cur)
    {
        Pronunciation tense = Of(cur);
        // Overwrites the first phone, so g^N becomes q^N. The phones must not be empty; both
        // callers have just compared them with a text that isn't.
        tense.phones[0] = 'q';
        AppendPTSymbol(m_word, tense);
    }

    void BehindKorean(const ElistMorph& prev, const ElistMorph& cur, bool isKorean)
    {
        if (isKorean)
            return JoinKorean(prev, cur);
        switch (cur.pos)
        {
        case pos::NN:
            return prev.pos == pos::NCD ? AppendBehindPause(cur) : Append(cur);
        case pos::SU:
        case pos::SY:
            // Behind a counter a symbol is set off by a pause, and so is @ in an address. ㈜ is
            // exempt from both.
            if (cur.text != "㈜"_ks && (prev.pos == pos::NBU || (cur.text.starts_with('@') && cur.readingClass == mode::Address)))
                return AppendBehindPause(cur);
            return Append(cur);
        case pos::SD:
            // A comma makes a pause only behind a morpheme of two syllables or more.
            if (cur.text == "," && prev.syllables > 1)
                return AppendBehindPause(cur);
            // In the eojeol 확~ the sign adds nothing, not even its own phones.
            return m_node.text == "확~"_ks ? void() : Append(cur);
        case pos::SL:
            if (m_node.mode == mode::PhoneNumber)
                Break(';');
            return Append(cur);
        default:
            return cur.text == "jct" || cur.text == "JCT" ? AppendBehindPause(cur) : Append(cur);
        }
    }

    // The checks go from special to general, and the first that fits ends the method.
    // ReadKoreanInterMorph at the end has to add the phones of cur itself, since no Append follows
    // it.
    void JoinKorean(const ElistMorph& prev, const ElistMorph& cur)
    {
        if (IsComplexNoun(prev, cur, cur.next))
        {
            // '#' is for speaker 0 and the last morpheme of the eojeol; otherwise the break is
            // '/'.
            Break(!cur.next && m_speaker == 0 ? '#' : '/');
            return Append(cur);
        }
        // BehindNumber may have left a pause behind a counter such as 월. Across it the two
        // morphemes don't change each other, so cur is added as it is.
        if (m_word.phones.ends_with('/'))
            return Append(cur);
        // The size counts bytes, two to a Hangul syllable: 서울 with 4 passes, a single syllable
        // with 2 doesn't.
        const bool isLongNoun = (IsCommonNoun(prev.pos) || prev.pos == pos::NQ) && prev.text.size() >= 3;
        if (isLongNoun && IsListed(cur.text, "휴게소,요금소,부근"_ks))
            return AppendBehindPause(cur);
        ReadKoreanInterMorph(m_word, prev, cur);
    }

    void BehindForeign(const ElistMorph& prev, const ElistMorph& cur, bool isKorean)
    {
        // Has to come before the pause rules, which would otherwise separate 급 from its word.
        if (cur.phones == "g_P")  // 급
            return AppendTense(cur);
        if (cur.pos == pos::NN || cur.pos == pos::NN0)
            return AppendBehindPause(cur);
        // A symbol that has phones is left unspoken behind Co, Corp, Inc and Ltd.
        if (cur.pos == pos::SY && !PhonesOf(cur).empty())
            return IsListed(prev.text, "Co,Corp,Inc,Ltd") ? void() : AppendBehindPause(cur);
        const bool isNoun = cur.pos == pos::NCA || cur.pos == pos::NCN || cur.pos == pos::NCS || cur.pos == pos::NQ;
        // Sizes are bytes again: more than one letter in front, and more than one Hangul syllable
        // behind.
        const bool isWordBehind = isKorean && m_speaker == 0 && prev.text.size() > 1 && cur.text.size() > 2 && isNoun &&
                                  !IsListed(cur.text, "은,는,이,가,을,를,에서,부터,으로"_ks);
        if ((prev.readingClass == 'E' && cur.readingClass == 'E') || isWordBehind)
            return AppendBehindPause(cur);
        Append(cur);
    }

    void BehindNumber(const ElistMorph& prev, const ElistMorph& cur)
    {
        // The counter must be in the word before the break below can follow it.
        JoinToNumber(prev, cur);
        if (!cur.next || cur.pos != pos::NBU || !IsListed(cur.text, "년,월,일,시,분"_ks))
            return;
        const ElistMorph& behind = *cur.next;
        // What leans on the counter keeps the break away: a particle after 3월, for instance, also
        // when a closing sign stands between them.
        const bool isBound = behind.pos == pos::NBN || behind.pos == pos::XSN || IsParticle(behind.pos) ||
                             (behind.pos == pos::SD && PhonesOf(behind).starts_with('e')) ||
                             (behind.pos == pos::SR && behind.next && IsParticle(behind.next->pos));
        if (!isBound)
            Break(behind.text == "전"_ks && m_speaker == 0 ? '#' : '/');
    }

    // Order matters here. The tests for tense sounds look at the end of m_word, so they must run
    // before cur is added, and the pauses above them take precedence.
    void JoinToNumber(const ElistMorph& prev, const ElistMorph& cur)
    {
        const std::string_view phones = PhonesOf(cur);
        const bool isMore = cur.text == "여"_ks;  // 20여
        // 여 stays attached to its number even if it is tagged as one.
        if (prev.readingClass == 'N' && cur.pos == pos::NN && cur.readingClass != 'N' && !isMore)
            return AppendBehindPause(cur);
        if (m_node.mode == mode::Arithmetic)
        {
            if (sys_opt_colon == 2 && cur.text != ":")
                Break('/');
            return AppendPTSymbol(m_word, SpokenInFormula(cur, pos::SY));
        }
        if (cur.pos == pos::SY && !cur.text.starts_with('.'))
        {
            // A fraction joins a number of one digit without a pause in front; 12½ gets the pause.
            if (prev.text.size() > 1 || !IsFraction(cur))
                return AppendBehindPause(cur);
            // 1½: 일과 이분의 일
            const std::string_view with = IsOneOf(prev.text[0], "13678") ? "gW/" : "W/";
            m_word.phones += with;
            // These phones belong to no morpheme and get the code 0, three times for "gW/" and
            // twice for "W/".
            m_word.codes.append(with.size(), '\0');
            return Append(cur);
        }
        if (phones == "g^N")  // 건
            return AppendTense(cur);
        if (phones.starts_with("y^"))
            return Append(cur, Seam::NoInsertion);
        // 만 and 억 part from the number that follows them.
        if ((cur.pos == pos::NN && IsListed(prev.text, "만,억"_ks) && !isMore) || (cur.pos == pos::F && cur.text == "mm"))
            return AppendBehindPause(cur);
        const bool isHowMany = prev.text == "몇"_ks && (cur.pos == pos::NCN || cur.pos == pos::NBU) && !phones.empty() &&
                               IsOneOf(phones[0], "a^ou+w");
        // The tense seam has three grounds: 몇 before a noun or counter with one of the listed
        // first phones, a number that ends like 열 or 여덟, and one that ends like 일, 칠 or 팔 before a
        // listed counter.
        if (isHowMany || IsKorean8_10() || (IsChinese1_7_8() && IsStrongNBU(cur)))
            return Append(cur, Seam::Tense);
        if (cur.pos == pos::NN0 || (m_node.mode == mode::FileName && cur.text != "."))
            return AppendBehindPause(cur);
        Append(cur);
    }

    // Judges the phones joined so far and not the digits. "y^L" is 열, "y^d^L" is 여덟.
    bool IsKorean8_10() const { return m_word.phones.ends_with("y^L") || m_word.phones.ends_with("y^d^L"); }
    // 일 and 칠 share the ending "iL".
    bool IsChinese1_7_8() const { return m_word.phones.ends_with("iL") || m_word.phones.ends_with("paL"); }

    static Pronunciation SpokenInFormula(const ElistMorph& cur, int pos)
    {
        return cur.text == "+" ? Instead("d^hagi", pos) : cur.text == "-" ? Instead("v@gi", pos) : Of(cur);
    }

    void BehindSign(const ElistMorph& prev, const ElistMorph& cur, bool isKorean)
    {
        const bool isInFormula = m_node.mode == mode::Arithmetic;
        // The middle dot makes a pause of its own, but not at the start of the word and not twice
        // in a row.
        if (prev.text == "·"_ks || prev.text == "ㆍ"_ks)
            return m_word.phones.empty() || m_word.phones.ends_with('/') ? Append(cur) : AppendBehindPause(cur);
        if (prev.pos == pos::SY)
            return isInFormula || PausesBehindSymbol(prev, cur, isKorean) ? AppendBehindPause(cur) : Append(cur);
        if (prev.pos == pos::SD)
            return m_word.phones.empty() || m_word.phones.ends_with(';') ? Append(cur) : AppendBehindPause(cur);
        if (IsBracket(prev.pos) && isInFormula)
        {
            // In a formula the neighbour of a bracket is set off even if the word is still empty.
            // Behind SR, + and - are spoken as words with the code of a number.
            Break('/');
            return AppendPTSymbol(m_word, prev.pos == pos::SR ? SpokenInFormula(cur, pos::NN) : Of(cur));
        }
        Append(cur);
    }

    // A particle stays with a spoken symbol, as in %는, while other Korean morphemes except 당 are
    // set off.
    static bool PausesBehindSymbol(const ElistMorph& prev, const ElistMorph& cur, bool isKorean)
    {
        if (IsFraction(prev) && isKorean && cur.text.size() == 2)
            return false;
        if (isKorean && !PhonesOf(prev).empty())
            return !IsParticle(cur.pos) && cur.text != "당"_ks;
        // Korean behind a silent symbol ends up here and gets false, since IsKoreanMorph rules out
        // both F and NN.
        return (cur.pos == pos::F || cur.pos == pos::NN) && !PhonesOf(cur).empty();
    }

    // Compared with 0 alone; that speaker gets '#' in some places and one more pause behind
    // foreign words.
    int m_speaker;
    const EojeolNode& m_node;
    // The word so far. Its phones and codes must grow by the same length.
    Pronunciation m_word;
};

// 이 with a copula that vanished, before an eojeol that begins with the copula.
bool IsThisAndCopula(const EojeolNode& node)
{
    constexpr int kCopulaGone = 12;
    return node.rightPos == pos::NPD && !node.morphs.empty() && node.morphs.front().inflectionKind == kCopulaGone;
}

void JoinFormula(EojeolNode& left, EojeolNode& right)
{
    // The + in an eojeol of its own is spoken as CWordBuilder does it within one.
    if (left.rightPos == pos::NN && right.text == "+")
    {
        right.phones = "d^hagi";
        right.phoneCodes.assign(right.phones.size(), static_cast<char>(pos::NN));
    }
    // Behind a final consonant the reading of = loses its first n, as 는 turns into 은. The code
    // goes with it to keep both strings equally long.
    if (right.text.starts_with('=') && !left.phones.empty() && IsOneOf(left.phones.back(), kFinalPhones) && right.phones.starts_with("n_"))
    {
        right.phones.erase(0, 1);
        right.phoneCodes.erase(0, 1);
    }
}

// Empties the word between two eojeols, so that before and copula become neighbours. Behind a
// particle from JCD to JCT or JX the copula is recoded as PVG; otherwise, with no break between
// them, a '/' keeps them apart.
void DropMarkedWord(EojeolNode* before, EojeolNode& word, EojeolNode& copula)
{
    word.phones.clear();
    word.phoneCodes.clear();
    // This level is final: the previous round of InterEojeolVar had this eojeol on its left and
    // has already applied its break code.
    if (!before || before->breakLevel > 1)
        return;
    const ElistMorph* const last = before->lastMorph();
    if (last && ((last->pos >= pos::JCD && last->pos <= pos::JCT) || last->pos == pos::JX))
    {
        copula.leftPos = pos::PVG;
        if (!copula.phoneCodes.empty())
            copula.phoneCodes[0] = static_cast<char>(pos::PVG);
    }
    else if (before->breakLevel == 0)
    {
        before->phones += '/';
        before->phoneCodes += '\0';
    }
}

}

void InterMorphVar(int speaker, Elist& elist)
{
    for (EojeolNode& node : elist)
    {
        // Build reads the first morpheme unasked. A node without morphemes keeps the phones it
        // has.
        if (node.morphs.empty())
            continue;
        Pronunciation word = CWordBuilder(speaker, node).Build(node.morphs);
        FitCodes(word, word.phones.size());
        node.phones = std::move(word.phones);
        node.phoneCodes = std::move(word.codes);
    }
}

void InterEojeolVar(Elist& elist)
{
    for (std::size_t i = 1; i < elist.size(); ++i)
    {
        EojeolNode& left = elist[i - 1];
        EojeolNode& right = elist[i];
        // A break code overrides the computed level, and must do so before the level is tested
        // below. The value of the code serves as the level.
        if (left.breakCode == BreakCode::Accentual || left.breakCode == BreakCode::Intonation)
            left.breakLevel = static_cast<int>(left.breakCode);
        else if (left.breakCode == BreakCode::Forbidden)
            left.breakLevel = 0;
        if (left.mode == mode::Arithmetic)
            JoinFormula(left, right);
        if (IsThisAndCopula(left) && !right.morphs.empty() && right.morphs.front().pos == pos::JP)
            DropMarkedWord(i >= 2 ? &elist[i - 2] : nullptr, left, right);
        else if (!IsThisAndCopula(right) && left.breakLevel == 0)
            ReadKoreanInterEoj(left, right);
    }
}

}
