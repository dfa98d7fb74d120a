#include "lang/eastasian/mandarin_tones.h"

#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/tone_digits.h"

namespace qlv::eastasian {

using frontend::CWord;

namespace {

bool Has(const CWord& word, std::string_view character) { return word.m_text.find(character) != std::string::npos; }

// Sets the tone of the word's last syllable that is written with the character.
void SetToneOf(const CWord& word, std::string_view character, std::string& pronunciation, char tone)
{
    const std::size_t at = word.m_text.rfind(character);
    if (at != std::string::npos && word.m_text.size() % kCharacter == 0)
        SetToneFromEnd(pronunciation, (word.m_text.size() - at) / kCharacter, tone);
}

// A pause parts tones: "nǐ hǎo, wǒ ..." keeps its "hǎo".
const CWord* NextInBreath(const CWord& word) { return IsBeforePause(word) ? nullptr : word.m_next; }
const CWord* LastInBreath(const CWord& word) { return word.m_prev && IsBeforePause(*word.m_prev) ? nullptr : word.m_prev; }

void ChangeOne(const CWord& word, std::string& pronunciation)  // 一
{
    if (word.m_text.size() != kCharacter)
    {
        if (word.m_pos == TAG_name)
            SetToneOf(word, "一", pronunciation, '1');
        return;
    }
    const CWord* const before = LastInBreath(word);
    const CWord* const next = NextInBreath(word);
    if (!next || BeginsWith(next, {"不"}) ||
        EndsWith(before, {"点", "一", "二", "三", "四", "五", "六", "七", "八", "九", "加", "减", "乘", "除"}))
        return;
    if (before && before->m_text == "比" && before->m_prev && before->m_prev->m_pos == TAG_numeral)
        return;  // 三比一逆转

    char tone = 0;
    const char nextTone = ToneOf(next->m_pronunciation);
    if (EndsWith(before, {"第", "初"}) || BeginsWith(next, {"月", "日", "汽", "中", "号", "区", "季度"}))
        tone = '1';
    else if (before && next->m_text == before->m_text && before->m_pos == TAG_verb)  // 看一看
        tone = '5';
    else if (nextTone == '4')
    {
        const bool isList = next->m_next && next->m_next->m_pos == TAG_numeral && !BeginsWith(next, {"万", "亿"});
        if (isList || BeginsWith(next, {"或", "是"}))
            return;
        tone = '2';
    }
    else if (!BeginsWith(next, {"了"}) && nextTone <= '3' && !(before && before->m_pos == TAG_latin))
        tone = '4';

    const bool isInNumber = EndsWith(before, {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九", "十", "百", "千", "万", "亿"}) ||
                            BeginsWith(next, {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九", "十"});
    if (isInNumber)
        tone = '1';
    if (tone != 0)
        SetToneFromEnd(pronunciation, 1, tone);
}

void ChangeNot(const CWord& word, std::string& pronunciation)  // 不
{
    const CWord* const next = NextInBreath(word);
    if (word.m_text.size() != kCharacter || !next)
        return;
    const bool isRepeated = word.m_prev && !word.m_prev->m_text.empty() && next->m_text.starts_with(word.m_prev->m_text);  // 是不是
    SetToneFromEnd(pronunciation, 1, isRepeated ? '5' : ToneOf(next->m_pronunciation) == '4' ? '2' : '4');
}

void ChangeThirdTones(const CWord& word, std::string& pronunciation)
{
    if (word.m_text.size() >= 2 * kCharacter)
        for (std::size_t i = 1; ToneOf(pronunciation, i + 1) != 0; ++i)
            if (ToneOf(pronunciation, i) == '3' && ToneOf(pronunciation, i + 1) == '3')
                SetTone(pronunciation, i, '6');

    const CWord* const next = NextInBreath(word);
    if (ToneFromEnd(pronunciation) == '3' && next && ToneOf(next->m_pronunciation) == '3' &&
        !BeginsWith(&word, {"只"}) && !BeginsWith(next, {"只"}))
        SetToneFromEnd(pronunciation, 1, '6');
}

}

void ChangeMandarinTones(const CWord& word, std::string& pronunciation, bool isChosen)
{
    const std::string& text = word.m_text;
    if (word.m_pos == TAG_name && Has(word, "少"))
        SetToneOf(word, "少", pronunciation, '4');
    else if (word.m_pos == TAG_name && Has(word, "教"))
        SetToneOf(word, "教", pronunciation, '4');
    else if (word.m_pos == TAG_name && text.size() == 2 * kCharacter && text.starts_with(text.substr(kCharacter)) && ToneFromEnd(pronunciation) == '1')
        SetToneFromEnd(pronunciation, 1, '5');

    if (text == "为什么" && EndsWith(word.m_prev, {"名", "置", "改", "设", "定"}))
        SetTone(pronunciation, 1, '2');
    if (!isChosen && Has(word, "一"))
        ChangeOne(word, pronunciation);
    if (!isChosen && Has(word, "不"))
        ChangeNot(word, pronunciation);
    ChangeThirdTones(word, pronunciation);
}

}
