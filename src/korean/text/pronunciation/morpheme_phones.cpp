#include "korean/text/pronunciation/morpheme_phones.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/counted_numbers.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/foreign_words.h"
#include "korean/text/pronunciation/junctions.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/pronunciation/number_patterns.h"
#include "korean/text/pronunciation/numerals.h"
#include "korean/text/pronunciation/signs.h"
#include "korean/text/types/reading_modes.h"
#include "util/ascii.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace qlv::korean {

namespace {

// --- Reading classes: what kind of text a morpheme is ---

// ２０２４ as 2024; other texts stay.
void NarrowDigits(std::string& text)
{
    constexpr KsChar kFirst = 0xA3A1, kLast = 0xA3FE;  // the wide forms of "!" to "~"
    std::string narrow;
    for (std::size_t at = 0; at < text.size(); at += CharSize(text, at))
    {
        const KsChar c = CharAt(text, at);
        if (c < kFirst || c > kLast)
            return;
        narrow += static_cast<char>(c - kFirst + '!');
    }
    if (narrow.find_first_not_of("0123456789.,") == narrow.npos)
        text = std::move(narrow);
}

char ClassOfNumber(std::string_view text)
{
    if (IsTwoBytes(text[0]))
        return IsListed(text, "십,백,천,만,억,조"_ks) ? 'N' : 'k';
    const std::size_t comma = text.find(','), point = text.find('.');
    if (point == text.npos)
        return comma == text.npos ? '0' : '1';
    return comma < point ? '3' : '2';
}

char ClassOfSign(std::string_view text, char mode)
{
    if (IsTwoBytes(text[0]))
        return 'S';
    switch (mode)
    {
    case mode::Address:
    case mode::Arithmetic: return mode;
    case mode::FileName: return 'Q';
    case mode::FileExtension:
    case mode::Numbered: return 'q';
    default: return text[0];
    }
}

void DefineMorphType(EojeolNode& node)
{
    for (ElistMorph& m : node.morphs)
    {
        m.phones.reset();
        m.phoneCodes.clear();
        if (m.pos == pos::NN)
            NarrowDigits(m.text);
        if (m.text.empty())
            m.readingClass = 'K';
        else if (m.pos == pos::F)
            m.readingClass = IsTwoBytes(m.text[0]) ? 'F' : 'E';
        else if (m.pos == pos::NN)
            m.readingClass = ClassOfNumber(m.text);
        else
            m.readingClass = IsSign(m.pos) ? ClassOfSign(m.text, node.mode) : 'K';
    }
    ElistMorph* const first = node.firstMorph();
    if (!first)
        return;
    for (const CtrlTagNode& tag : node.controlTags)
        if (tag.id == ctrl::Digit)
        {
            first->nameFlag = 'U';
            first->digits = tag.digits;
            return;
        }
        else if (tag.id == ctrl::Name && node.text.starts_with(first->text))
        {
            first->nameFlag = 'N';
            return;
        }
}

// --- Expressions with units, and ranges ---

struct Unit
{
    std::string_view text, phones;
};

// 10km/h, and the pace 5min/km. The prefix of a range goes to its first number.
bool ReadSpeed(int speaker, ElistMorph& number)
{
    constexpr Unit kDistances[] = {{"km", "kiromit^"}, {"m", "mit^"}, {"mi", "maiL"}};
    constexpr Unit kTimes[] = {{"min", "buN"}, {"sec", "co"}, {"s", "co"}};
    ElistMorph* const unit = number.next ? number.next : number.nextInSentence;
    ElistMorph* const slash = unit ? unit->next : nullptr;
    ElistMorph* const per = IsText(slash, "/") ? slash->next : nullptr;
    if (!per)
        return false;
    const auto isUnit = [unit](const Unit& known) {
        return std::ranges::equal(unit->text, known.text, {}, util::AsciiSmall<char>);
    };
    std::string_view prefix, phones;
    if (const Unit* const found = std::ranges::find_if(kDistances, isUnit); found != std::end(kDistances) && IsOneOf(per, "h,s"))
    {
        phones = found->phones;
        prefix = per->text == "h" ? "sisoK/" : "cosoK/";
    }
    else if (const Unit* const time = std::ranges::find_if(kTimes, isUnit); time != std::end(kTimes) && IsOneOf(per, "km,m"))
    {
        phones = time->phones;
        prefix = per->text == "km" ? "kiromit^daO/" : "mit^daO/";
    }
    else
        return false;

    ElistMorph* const tilde = IsText(number.prevInSentence, "~") ? number.prevInSentence : nullptr;
    ElistMorph* const first = tilde && IsNumber(tilde->prevInSentence) ? tilde->prevInSentence : nullptr;
    if (IsOneOf((first ? first : &number)->prevInSentence, "시속,초속"_ks))
        prefix = {};
    if (first)
        first->phones = ReadNumberSimple(speaker, *first, prefix);
    number.phones = ReadNumberSimple(speaker, number, first ? "" : prefix);
    unit->phones = phones;
    slash->phones = per->phones = "";
    return true;
}

// 10:30~11:45, and 3~5km.
void ReadRange(int speaker, ElistMorph& tilde)
{
    ElistMorph* const from = tilde.prevInSentence;
    ElistMorph* const to = tilde.nextInSentence;
    const auto isPlain = [](const ElistMorph* m, std::size_t least) {
        return m && m->readingClass == '0' && m->text.size() >= least && m->text.size() <= 2;
    };
    ElistMorph* const hour = from && IsText(from->prev, ":") ? from->prev->prev : nullptr;
    if (isPlain(from, 2) && isPlain(hour, 1) && isPlain(to, 1) && IsText(to->next, ":") && isPlain(to->next->next, 2))
    {
        ReadTimeNumberSimple(speaker, *hour, "");
        ReadTimeNumberSimple(speaker, *to, "qaji");
        tilde.phones = "es^";
    }
    else if (IsNumber(from) && !from->prev && IsNumber(to) && to->next && (to->next->pos == pos::SU || IsOneOf(to->next, "km,m")))
        tilde.phones = "es^";
}

// 20m²: 제곱미터, though the sign stands behind.
void ReadPower(ElistMorph& sign)
{
    ElistMorph* const unit = sign.prev;
    if (!unit || (unit->pos != pos::SU && unit->text != "m") || !IsListed(sign.text, "²,³"_ks))
        return;
    std::optional<std::string> phones = GetPsymFromDict(sign.text, pos::SY);
    const std::optional<std::string> unitPhones = GetPsymFromDict(unit->text, pos::SU);
    if (!phones || !unitPhones)
        return;
    AppendPTSymbol(*phones, *unitPhones);
    unit->phones = std::move(phones);
    sign.phones = "";
}

// 25°C, whose letter isn't said, 0.5%p: 퍼센트포인트, and 50μg: 마이크로그램
void ReadUnitLetter(ElistMorph& sign)
{
    if (sign.text == "°"_ks && IsText(sign.next, "C"))
    {
        sign.phones = "do";
        sign.pos = pos::SU;
        sign.next->phones = "";
    }
    else if (sign.text == "%" && IsText(sign.next, "p"))
        sign.next->phones = "poiNt_";
    else if (sign.text == "μ"_ks && IsNumber(sign.prevInSentence) && sign.next)
        if (const std::optional<std::string> unit = GetPsymFromDict(sign.next->text, pos::SU))
        {
            sign.phones = "maik_ro" + *unit;
            sign.next->phones = "";
            sign.pos = sign.next->pos = pos::SU;
        }
}

// 25일(수): 수요일
void ReadWeekday(ElistMorph& day)
{
    static const std::pair<std::string_view, std::string_view> kDays[] = {
        {"월"_ks, "w^ryoiL"}, {"화"_ks, "hwayoiL"}, {"수"_ks, "suyoiL"}, {"목"_ks, "mogyoiL"}, {"금"_ks, "g_myoiL"}, {"토"_ks, "toyoiL"}, {"일"_ks, "iryoiL"}};
    const ElistMorph* const date = IsText(day.prev, "(") && IsText(day.next, ")") ? day.prev->prev : nullptr;
    const auto found = std::ranges::find(kDays, day.text, &std::pair<std::string_view, std::string_view>::first);
    if (found != std::end(kDays) && (IsText(date, "일"_ks) || IsNumber(date) || IsText(date, ".")))
        day.phones = found->second;
}

void PreMakeWithPredefinedStyle(int speaker, Elist& elist)
{
    for (EojeolNode& node : elist)
        for (ElistMorph& m : node.morphs)
        {
            if (!m.phones && !(IsNumber(&m) && ReadSpeed(speaker, m)) && IsListed(m.text, "~,∼"_ks))
                ReadRange(speaker, m);
            ReadWeekday(m);
            ReadPower(m);
            ReadUnitLetter(m);
        }
}

// --- The dictionary ---

// 3.1절 and 6.25 전쟁 are such days, 3.1 by itself isn't.
bool IsBeforeEvent(const ElistMorph& m)
{
    return IsOneOf(m.nextInSentence, "절,광복절,때,당시,참전,참전용사,운동,만세운동,전쟁,사변,혁명,의거,민주화,민주화운동,항쟁,사태,쿠데타,선언,공동선언,테러,참사,계엄,비상계엄,특사,특별사면,경축사,경축식,기념식,기념일"_ks);
}

// 6·25 is 육이오. The last part gets it all, since there is a pause behind a dot.
bool ReadDay(ElistMorph& m)
{
    if (m.readingClass == '2' && IsBeforeEvent(m))
    {
        const std::size_t point = m.text.find('.');
        m.phones = GetPsymFromDict(m.text.substr(0, point) + std::string("·"_ks) + m.text.substr(point + 1), pos::NN);
        return m.phones.has_value();
    }
    ElistMorph* const dot = m.next;
    if (m.readingClass != '0' || !dot || !IsListed(dot->text, "·,ㆍ"_ks) || !dot->next || dot->next->readingClass != '0')
        return false;
    std::optional<std::string> phones = GetPsymFromDict(m.text + std::string("·"_ks) + dot->next->text, pos::NN);
    if (!phones)
        return false;
    m.phones = dot->phones = "";
    dot->next->phones = std::move(phones);
    return true;
}

// don't: three morphemes that the dictionary has as one. John's is like a plural.
bool ReadContraction(ElistMorph& m, char mode)
{
    ElistMorph* const apostrophe = m.next;
    ElistMorph* const end = apostrophe ? apostrophe->next : nullptr;
    if (m.readingClass != 'E' || !end || !apostrophe->text.starts_with('\'') || end->readingClass != 'E' || apostrophe->phones || end->phones)
        return false;
    m.phones = GetPsymFromDict(m.text + apostrophe->text + end->text, m.pos);
    if (!m.phones && end->text == "s")
    {
        m.phones = ReadEnglish(m, mode);
        AppendS(*m.phones);
    }
    if (m.phones)
        apostrophe->phones = end->phones = "";
    return m.phones.has_value();
}

// 2+1 행사: so many, and one for nothing. But 1+1은 2입니다.
bool IsOffer(const ElistMorph& number, char mode)
{
    const ElistMorph* const sign = number.next;
    const ElistMorph* const free = IsText(sign, "+") ? sign->next : nullptr;
    const bool isSum = free && IsOneOf(free->next, "은,는"_ks) && IsNumber(free->next->nextInSentence);
    return mode != mode::Arithmetic && IsOneOf(&number, "1,2,3") && IsText(free, "1") && !isSum;
}

// 3D and 1st, too, are words of the dictionary, and No.1 and 1+1 have words of their own.
bool ReadNumberedWord(ElistMorph& m, char mode)
{
    ElistMorph* const word = m.next;
    if (IsOffer(m, mode))
    {
        m.phones = ReadEnglishCardinal1(m.text) + "p_Lr^x_w^N";
        word->phones = word->next->phones = "";
        return true;
    }
    if (IsOneOf(&m, "No,NO,no") && IsText(word, ".") && IsClass(word->nextInSentence, '0'))
    {
        m.phones = "n^Mb^";
        return true;
    }
    if (m.readingClass != '0' || !word || word->readingClass != 'E' || word->phones)
        return false;
    m.phones = GetPsymFromDict(m.text + word->text, pos::F);
    if (m.phones)
        word->phones = "";
    return m.phones.has_value();
}

bool IsLookedUp(const ElistMorph& m)
{
    const ElistMorph* const before = m.prevInSentence;
    const ElistMorph* const behind = m.nextInSentence;
    const bool isTemperature = m.text == "°"_ks && !m.prev && IsOneOf(behind, "C,F");
    const bool isUnit = m.readingClass == 'E' && IsUnit(m);  // 5TB isn't the word TB
    return m.pos != pos::SD && !isTemperature && !isUnit && !(IsText(before, ".") && IsText(behind, "."));
}

void GetMorphfromDict(EojeolNode& node)
{
    for (ElistMorph& m : node.morphs)
    {
        m.pronunciationFeature = m.pos == pos::NBU ? GetPronNBUFeature(m.text) : 0;
        if (!m.phones && !ReadDay(m) && !ReadContraction(m, node.mode) && !ReadNumberedWord(m, node.mode) && IsLookedUp(m))
            m.phones = GetPsymFromDict(m.text, m.pos);
    }
}

// --- Korean words ---

// ㅋㅋ and the like. Nothing for a word with vowels, or a single letter.
std::optional<std::string> PrePronConso(std::string_view letters)
{
    constexpr Unit PrePronList2[] = {{"[[", "k_k_"}, {"[[[", "k_k_k_"}, {"[[[[", "k_k_k_k_"}, {"[G", "kid_K"},
                                     {"[G[G", "kid_Kkid_K"}, {"W[", "okei"}, {"UI^", "saraOhe"}, {"^^", "haha"}};
    if (letters.size() < 2 || !std::ranges::all_of(letters, [](char c) { return IsInitialLetter(c) && c != 'Y'; }))
        return {};
    const Unit* const found = std::ranges::find(PrePronList2, letters, &Unit::text);
    return std::string(found == std::end(PrePronList2) ? std::string_view() : found->phones);
}

// Syllable by syllable, as a name is said clearly.
std::string ReadKoreanName(std::string_view name)
{
    std::string phones;
    for (std::size_t at = 0; at < name.size(); at += CharSize(name, at))
    {
        const std::string letters = C2ToN(name.substr(at, CharSize(name, at)));
        std::string syllable = ReadKoreanByRule(letters, -1);
        if (letters.starts_with('^') && !syllable.empty())
            syllable[0] = 'H';
        phones += syllable;
    }
    return phones;
}

// -요 behind a consonant: 거든요 거든뇨
void PostProcPsym(std::string_view letters, int pos, std::string& phones)
{
    const bool isEnding = pos == pos::ECS || pos == pos::EF;
    const bool isParticle = pos == pos::JCD || pos == pos::JCT || pos == pos::JX;
    if (letters.size() < 5 || phones.size() < 4)
        return;
    if ((isEnding || isParticle) && letters.ends_with("DWr"))
        phones.replace(phones.size() - 3, 3, "Nny^");
    else if (isEnding && letters.ends_with("WWr"))
        phones.replace(phones.size() - 3, 3, "Ony^");
}

// 혈액원(CBS)은: written for the Korean word, the particle must fit what is said right before it.
std::string_view FittingParticle(const ElistMorph& m)
{
    static const std::pair<std::string_view, std::string_view> kPairs[] = {{"은"_ks, "는"_ks}, {"이"_ks, "가"_ks}, {"을"_ks, "를"_ks}, {"과"_ks, "와"_ks}, {"으로"_ks, "로"_ks}};
    const ElistMorph* const gloss = IsParticle(m.pos) && IsText(m.prev, ")") ? m.prev->prev : nullptr;
    if (!IsClass(gloss, 'E') || !gloss->phones || gloss->phones->empty())
        return m.text;
    const char last = gloss->phones->back();
    for (const auto& [behindConsonant, behindVowel] : kPairs)
        if (m.text == behindConsonant || m.text == behindVowel)
            return IsOneOf(last, m.text == "으로"_ks || m.text == "로"_ks ? "KNTMPO" : "KNTLMPO") ? behindConsonant : behindVowel;
    return m.text;
}

// A long name that nobody knows may end with the particle 의, which sounds like 에: 맥스웰만의, but 실적주의. Stations
// have a ㄴ behind consonants: 신도림역
std::string NameAsSpoken(const std::string& name)
{
    constexpr std::size_t kLong = 6, kSyllable = 2;
    if (name.size() < kLong)
        return name;
    const std::string start = name.substr(0, name.size() - kSyllable);
    if (name.ends_with("의"_ks) && !name.ends_with("주의"_ks))
        return start + std::string("에"_ks);
    return name.ends_with("역"_ks) && !IsVowelLetter(C2ToN(start).back()) ? start + std::string("녁"_ks) : name;
}

std::string ReadKorean(EojeolNode& node, const ElistMorph& m)
{
    const std::string letters = C2ToN(FittingParticle(m));
    if (std::optional<std::string> phones = PrePronConso(letters))
        return *phones;
    if (std::ranges::all_of(letters, IsVowelLetter))
        return {};
    if (m.nameFlag == 'N')
    {
        node.isName = true;
        return ReadKoreanName(m.text);
    }
    std::string phones = ReadKoreanByRule(m.pos == pos::NQ ? C2ToN(NameAsSpoken(m.text)) : letters, m.pos);
    PostProcPsym(letters, m.pos, phones);
    return phones;
}

// --- Signs ---

void DropPauseAtEnd(const ElistMorph& m, std::string& phones)
{
    const bool isAtEnd = !m.next || (!m.next->next && m.next->pos == pos::SP);
    if (phones.ends_with('/') && isAtEnd)
        phones.pop_back();
}

// Where a sign makes the speaker pause. `phones` is how it is read by itself.
std::string WithPause(EojeolNode& node, const ElistMorph& m, const ElistMorph* before, std::string phones)
{
    const ElistMorph* const behind = m.nextInSentence;
    const auto pause = [&m] {
        std::string slash = "/";
        DropPauseAtEnd(m, slash);
        return slash;
    };
    const bool isBehindWord = before && !IsSign(before->pos) && before->pos != pos::F;
    if (m.text == "." && before && before->readingClass == 'K' && !m.next && node.text.ends_with('.') && !node.head)
    {
        node.breakLevel = 2;
        return {};
    }
    const bool isBehindSound = before && before->phones && !before->phones->empty() && !before->phones->ends_with('/');
    if (m.text == "," && m.prev && m.next && node.morphs.back().text != "," && isBehindSound)
        return pause();
    if (m.text == "/" && node.mode != mode::Arithmetic && !phones.empty() && !phones.ends_with('/') && isBehindWord && m.next &&
        !IsSign(m.next->pos) && m.next->pos != pos::F)
        return pause();
    if (m.pos == pos::SR)
    {
        if (m.next)
            return {};
        if (IsText(behind, "="))
            return "/";
    }
    if (m.pos == pos::SL && m.next)
        return IsOneOf(m.next, "고,라고,이라고,라는,이라는,며,면서,는"_ks) ? std::string() : pause();
    if (m.text == ">" && m.next && IsParticle(m.next->pos))
        return {};
    if (node.index != 0 && phones.empty())
        return pause();
    DropPauseAtEnd(m, phones);
    return phones;
}

bool IsDomainName(const ElistMorph* m) { return IsOneOf(m, "com,net,org,edu,gov,co,ac,or,go,kr"); }

bool IsSpokenStop(const Elist& elist, const EojeolNode& node, const ElistMorph& m)
{
    const bool endsSentence = &node == &elist.back() && !m.next;
    return m.text == "." && (IsDomainName(m.nextInSentence) || !endsSentence);
}

// --- All of them ---

std::string ReadForeignSigns(std::string_view text)
{
    std::string phones;
    for (std::size_t at = 0; at < text.size(); at += CharSize(text, at))
        phones += GetPsymFromDict(text.substr(at, CharSize(text, at)), pos::F).value_or("");
    return phones;
}

// $40억: the currency is said behind the whole number, whose last word takes it.
void TakeCurrency(ElistMorph& last)
{
    ElistMorph* sign = IsPos(last.next, pos::NN) ? nullptr : last.prev;
    while (IsPos(sign, pos::NN))
        sign = sign->prev;
    if (!IsPos(sign, pos::SC) || !sign->phones)
        return;
    AppendPTSymbol(*last.phones, *sign->phones);
    sign->phones = "";
}

void ReadMorph(int speaker, char sentenceClass, Elist& elist, EojeolNode& node, ElistMorph& m, ElistMorph* before)
{
    ElistMorph* const behind = m.nextInSentence;
    switch (m.pos)
    {
    case pos::F:
        m.phones = m.readingClass == 'E' ? ReadEnglish(m, node.mode) : ReadForeignSigns(m.text);
        break;
    case pos::JPB:
        m.phones = ReadKoreanSpecial(m);
        break;
    case pos::NN:
        if (!IsNumber(&m))
        {
            m.phones = ReadKoreanByRule(C2ToN(m.text), -1);
            TakeCurrency(m);
        }
        else if (!ReadNumberPattern(speaker, m, node.mode, before, node.morphs.back().nextInSentence))
            m.phones = ReadNumber(speaker, m, before, behind, node.mode);
        break;
    case pos::SF:
        m.phones = IsSpokenStop(elist, node, m) ? ReadSymbol(m, before, node, sentenceClass) : std::string();
        break;
    case pos::SC: case pos::SD: case pos::SL: case pos::SP: case pos::SR: case pos::SY:
        m.phones = WithPause(node, m, before, ReadSymbol(m, before, node, sentenceClass));
        break;
    default:
        m.phones = ReadKorean(node, m);
        break;
    }
    // Two words that others change.
    if (m.text == "이지"_ks && m.phones == "iji" && IsText(behind, "모드"_ks))
        m.phones = "ij+";
    if (m.text == "어안렌즈"_ks && m.phones == "^aLreNj_" && IsText(behind, "."))
        m.phones = "^aNneNj_";
}

// The syllable in a car number is a word of its own.
bool IsCarSyllable(const Elist& elist, std::size_t i)
{
    const EojeolNode& node = elist[i];
    return node.mode == mode::CarNumber && i + 1 < elist.size() && elist[i + 1].mode == mode::CarNumber && node.morphs.size() == 1 &&
           (node.morphs[0].readingClass == 'K' || node.morphs[0].readingClass == 'k') && node.morphs[0].text.size() == 2;
}

}

void PhoneticSymbol(int speaker, char sentenceClass, Elist& elist)
{
    for (EojeolNode& node : elist)
        DefineMorphType(node);
    PreMakeWithPredefinedStyle(speaker, elist);
    ElistMorph* before = nullptr;
    for (std::size_t i = 0; i < elist.size(); ++i)
    {
        EojeolNode& node = elist[i];
        GetMorphfromDict(node);
        for (ElistMorph& m : node.morphs)
        {
            if (!m.phones && m.text.empty())
                continue;
            if (!m.phones)
                ReadMorph(speaker, sentenceClass, elist, node, m, before);
            before = &m;
        }
        if (IsCarSyllable(elist, i))
            node.morphs[0].pos = pos::SYL;
    }
    // Only now: numbers may have read morphemes of later eojeols.
    for (EojeolNode& node : elist)
        for (ElistMorph& m : node.morphs)
            m.phoneCodes.assign(m.phones ? m.phones->size() : 0, static_cast<char>(std::max(m.pos, 0)));
}

}
