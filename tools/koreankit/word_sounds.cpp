/*
 * Respells a Korean word as it is heard by dividing it into parts and joining their sounds again.
 * A listed exception decides first; otherwise a border is sought, and the word is treated as one
 * piece or as two. Parts go through the same path again, so that exceptions and rules for short
 * words also act inside longer ones, and this ends because a part is shorter than its word. Fill
 * the tables with the two reading methods before the first question, since the answers rest on
 * them.
 */
#include "koreankit/word_sounds.h"

#include "koreankit/hangul_text.h"
#include "langkit/source.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace qlv::koreankit {

using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;

namespace {

// ㅅ, ㅈ, ㅊ and ㅌ sound like ㄷ before a vowel of the next word.
char32_t HeardAlone(char32_t final)
{
    // A final that none of these cases covers comes back as it is, so the caller sees by comparing
    // whether the sound changes.
    constexpr std::u32string_view kLikeT = U"ㅅㅆㅈㅊㅌ", kLikeK = U"ㄲㅋ";
    return kLikeT.find(final) != kLikeT.npos ? U'ㄷ' : kLikeK.find(final) != kLikeK.npos ? U'ㄱ' : final == U'ㅍ' ? U'ㅂ' : final;
}

}

CWordSounds::CWordSounds(const SinoKorean& sinoKorean, const datakit::Morphology& morphology)
    : m_sinoKorean(sinoKorean), m_morphology(morphology)
{
}

// A line with a right side gives one word and its sound; a line without one lists words that sound
// as written, which keeps the rules off them. Titles of sections don't matter here. Words of
// earlier calls stay, so a word may not come again in a later call either.
void CWordSounds::ReadExceptions(const std::string& source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            for (const std::string& word : line.has_right ? std::vector{line.left} : langkit::SplitWords(line.left))
                if (!m_exceptions.emplace(Characters(word), Exception{Characters(line.has_right ? line.right : word), line.number}).second)
                    throw SourceError(line.number, "\"" + word + "\" stands here twice");
}

// In the four tables of syllables only the first character of a key counts, and its first entry
// wins; a last word that comes again replaces the earlier one.
void CWordSounds::ReadCompounds(const std::string& source)
{
    const std::map<std::string_view, Syllables*> tables = {
        {"two syllables", &m_ofTwo}, {"three syllables", &m_ofThree}, {"behind a consonant", &m_behindConsonant}, {"behind ㄹ", &m_behindL}};
    for (const SourceSection& section : langkit::ReadSource(source))
    {
        if (section.title == "last words")
        {
            for (const SourceLine& line : section.lines)
                for (const std::string& last : langkit::SplitWords(line.left))
                    m_lastWords[Characters(last)] = Characters(line.right);
            continue;
        }
        const auto table = tables.find(section.title);
        if (table == tables.end())
            throw SourceError(section.number, "no section of compounds is called \"" + section.title + "\"");
        for (const SourceLine& line : section.lines)
        {
            // LastSyllable puts this in the place of exactly one syllable.
            const std::u32string spoken = Characters(line.right);
            if (spoken.size() != 1 || !IsSyllable(spoken[0]))
                throw SourceError(line.number, "\"" + line.right + "\" isn't one syllable");
            for (const std::string& last : langkit::SplitWords(line.left))
                table->second->emplace(Characters(last)[0], spoken[0]);
        }
    }
}

// Chinese characters tell whether it is the same word. A syllable may always be a prefix or a suffix.
bool CWordSounds::IsPart(const std::u32string& word, std::size_t start, std::size_t length, bool mustBeUsual) const
{
    if (length == 1)
        return true;
    const std::u32string part = word.substr(start, length);
    const bool isUsual = m_morphology.morphemes.contains(Utf8(part));
    const auto whole = m_sinoKorean.find(word), known = m_sinoKorean.find(part);
    // Without one Chinese character for each syllable the part can't be cut out of the Hanja, so
    // the morphology alone decides.
    if (whole == m_sinoKorean.end() || whole->second[0].size() != word.size())
        return isUsual;
    const std::u32string hanja = whole->second[0].substr(start, length);  // 그림葉書 has only two
    // For 무자격 (無資格) the part 자격 must itself be listed as 資格. The first comparison lets a part pass
    // that the entry writes in Hangul.
    return (isUsual || !mustBeUsual) && (hanja == part || (known != m_sinoKorean.end() && std::ranges::find(known->second, hanja) != known->second.end()));
}

bool CWordSounds::IsNoun(const std::u32string& word) const
{
    const auto known = m_morphology.morphemes.find(Utf8(word));
    return known != m_morphology.morphemes.end() && (known->second.pos & korean::p_n);
}

// 여행 in 신혼여행 and 바닥 in 손바닥, but not 용품 in 학용품.
bool CWordSounds::IsLastWord(const std::u32string& word, std::size_t begin) const
{
    // `begin` must be at least 1, because the syllable before it is read next.
    const std::u32string last = word.substr(begin);
    const bool hasLink = FinalOf(word[begin - 1]) == U'ㅅ';  // 뒷, 아랫
    // A longer last part needs no entry in the table if it is a noun that doesn't sound as
    // written. With the exception 손가락 = 손까락, 엄지손가락 divides behind 엄지.
    if (last.size() > 2 && !m_lastWords.contains(last))
        return (hasLink || IsPart(word, 0, begin, true)) && IsNoun(last) && Spoken(last) != last;  // 약 + 손가락
    // Behind a single syllable without ㅅ, a last word that begins with a vowel isn't accepted:
    // IsPart lets each single syllable pass, so nothing else would confirm the split.
    return m_lastWords.contains(last) && (hasLink || ((begin > 1 || InitialOf(word[begin]) != U'ㅇ') && IsPart(word, 0, begin, true)));
}

// 히 of 일제히 and 액 of 결제액, but not 리 of 대가리.
bool CWordSounds::IsSuffix(const std::u32string& word) const
{
    const std::u32string first = word.substr(0, word.size() - 1);
    const auto isIn = [&](const Syllables& syllables) { return syllables.contains(word.back()); };
    // If the syllable itself isn't a known suffix, what stands before it must speak for the split:
    // it has a Hanja entry and is no exception, or it sounds unlike its letters.
    return isIn(m_ofThree) || isIn(m_behindConsonant) || isIn(m_behindL) || word.back() == U'이' || word.back() == U'히' ||
           (m_sinoKorean.contains(first) ? !m_exceptions.contains(first) : Spoken(first) != first);
}

// Where the second of the words in a longer one begins: 유권 + 자, 엄지 + 손가락. 0 if there is none.
std::size_t CWordSounds::Border(const std::u32string& word) const
{
    // The first split that passes wins, so the order of the attempts below is part of the result.
    const std::size_t size = word.size(), half = size / 2;
    if (size < 3)
        return 0;
    if (word.back() == U'적')
        return size - 1;
    for (std::size_t begin = 1; begin + 1 < size; ++begin)
        if (IsLastWord(word, begin))
            return begin;
    // 후천 + 성, but 무 + 자격.
    const auto hanja = m_sinoKorean.find(word);
    const bool isSinoKorean = hanja != m_sinoKorean.end();
    // Without the test for 格, 무자격 would be cut before 격 and end in 껵 by the rule for three
    // syllables.
    if (isSinoKorean && !hanja->second[0].empty() && hanja->second[0].back() != U'格' && m_ofThree.contains(hanja->second[0].back()) && (size == 3 || IsPart(word, 0, size - 1, true)))
        return size - 1;
    // Goes from the middle outwards, the longer first part before the shorter: for five syllables
    // 3, 2, 4, 1. The second round also takes parts that only their Chinese characters confirm,
    // but no longer splits off a single first syllable.
    for (const bool mustBeUsual : {true, false})
        for (std::size_t distance = 0; distance <= half; ++distance)
            for (const std::size_t begin : {size - half + distance, half - distance})
                if (begin > (mustBeUsual ? 0 : 1) && begin < size && IsPart(word, 0, begin, mustBeUsual) && IsPart(word, begin, size - begin, mustBeUsual) &&
                    (isSinoKorean || begin + 1 < size || IsSuffix(word)))
                    return begin;
    // A word of Chinese origin is divided even when its parts are unknown: 불철주야 into 2 + 2, so
    // that the ㄹ of 철 doesn't make 주 tense, and 경영자 into 2 + 1.
    return !isSinoKorean ? 0 : size % 2 == 0 ? half : size - 1;
}

// Looks the last syllable up by its Chinese character if the word has one, else by itself: 문제점 (點)
// gets 쩜, 백화점 (店) stays. Needs two syllables or more.
char32_t CWordSounds::LastSyllable(const std::u32string& word) const
{
    const auto known = m_sinoKorean.find(word);
    const bool isKnown = known != m_sinoKorean.end() && !known->second[0].empty();
    // An entry counts only if it begins with the tense form of the written consonant or with ㄴ.
    // Getting the written syllable back means no change, and the checks below rely on that.
    const auto find = [&](const Syllables& syllables) {
        auto found = syllables.find(isKnown ? known->second[0].back() : word.back());
        if (found == syllables.end() && &syllables == &m_behindL)
            found = syllables.find(word.back());
        // 狀 is said 장 and 상.
        return found == syllables.end() || (InitialOf(found->second) != InitialOf(Tense(word.back())) && InitialOf(found->second) != U'ㄴ') ? word.back() : found->second;
    };
    if (word.size() == 2)
        return isKnown ? find(m_ofTwo) : word.back();
    const char32_t final = FinalOf(word.end()[-2]);
    // What stands before the syllable is tried first, and the general table only when that changes
    // nothing: 정신력 gets 녁 because of the ㄴ in 신.
    if (final != U' ')
        if (const char32_t spoken = find(m_behindConsonant); spoken != word.back())
            return spoken;
    // A word that the morphology knows, but not as a noun, gets no change from this table.
    if (final == U'ㄹ' && (IsNoun(word) || !m_morphology.morphemes.contains(Utf8(word))))
        if (const char32_t spoken = find(m_behindL); spoken != word.back())
            return spoken;
    return find(m_ofThree);
}

std::vector<std::pair<char32_t, char32_t>> CWordSounds::SuffixesWithN() const
{
    std::vector<std::pair<char32_t, char32_t>> suffixes;
    // Drops the keys that are Chinese characters, such as 力. The order of the result is that of a
    // hash table.
    std::ranges::copy_if(m_behindConsonant, std::back_inserter(suffixes), [](const auto& suffix) { return IsSyllable(suffix.first); });
    return suffixes;
}

std::u32string CWordSounds::Spoken(const std::u32string& word) const
{
    const auto exception = m_exceptions.find(word);
    return exception == m_exceptions.end() ? ByRule(word) : exception->second.spoken;
}

// Passes over an exception for the word itself only; its parts may still be exceptions.
std::u32string CWordSounds::ByRule(const std::u32string& word) const
{
    // The steps below take syllables apart, so a word with any other sign, such as A권, comes back
    // unchanged.
    if (word.size() < 2 || !std::ranges::all_of(word, IsSyllable))
        return word;
    const std::size_t border = Border(word);
    return border == 0 ? SpokenSimple(word, m_sinoKorean.contains(word)) : SpokenCompound(word, border);
}

std::u32string CWordSounds::SpokenSimple(const std::u32string& word, bool isSinoKorean) const
{
    std::u32string spoken = word;
    for (std::size_t i = 1; i < word.size(); ++i)
    {
        // Reads the letters from `word` and not from `spoken`, so that a change to one syllable
        // doesn't set off another in the next.
        const char32_t final = FinalOf(word[i - 1]), initial = InitialOf(word[i]);
        if (isSinoKorean && final == U'ㄹ' && (initial == U'ㄷ' || initial == U'ㅅ' || initial == U'ㅈ'))
            spoken[i] = Tense(word[i]);
        else if ((final == U'ㄷ' || final == U'ㅌ') && (word[i] == U'이' || word[i] == U'히'))
        {
            // The final moves into the next syllable and so leaves this one: 굳이 becomes 구지, 굳히 구치
            // and 같이 가치.
            spoken[i - 1] = WithFinal(word[i - 1], U' ');
            spoken[i] = final == U'ㄷ' && word[i] == U'이' ? U'지' : U'치';
        }
    }
    // A longer word comes here only if no border was found, and then its last syllable stays: 계정권
    // when 계정 is unknown.
    if (word.size() == 2)
        if (const char32_t last = LastSyllable(word); last != word.back())
            spoken.back() = last;
    return spoken;
}

std::u32string CWordSounds::SpokenCompound(const std::u32string& word, std::size_t border) const
{
    const bool isSinoKorean = m_sinoKorean.contains(word);
    // Half of a longer Chinese word may have no entry of its own. As a pair it still follows the
    // rule for ㄹ before ㄷ, ㅅ and ㅈ.
    const auto speak = [&](const std::u32string& part) { return isSinoKorean && part.size() == 2 && !m_sinoKorean.contains(part) ? SpokenSimple(part, true) : Spoken(part); };
    const std::u32string first = word.substr(0, border), last = word.substr(border);
    const char32_t final = FinalOf(first.back());
    std::u32string spoken = speak(first);
    if (last.size() > 1)
    {
        // The listed sound of a last word holds only behind a consonant: 신혼여행 gets 녀행 because 혼
        // ends in ㄴ.
        std::u32string behind = final != U' ' && m_lastWords.contains(last) && IsLastWord(word, border) ? m_lastWords.at(last) : speak(last);
        if (InitialOf(behind[0]) == U'ㅇ')
        {
            const char32_t alone = HeardAlone(final);
            const bool isOther = alone != final && IsNoun(word);
            // 첫인사 sounds like 처딘사, but 찾아가 like 차자가.
            spoken.back() = WithFinal(spoken.back(), isOther ? U' ' : final);
            if (isOther)
                behind[0] = WithInitial(behind[0], alone);
        }
        return spoken + behind;
    }
    // The vowel takes over the written final, so it is put back in case the sound of the first
    // part shows another.
    if (InitialOf(last[0]) == U'ㅇ')
        spoken.back() = WithFinal(spoken.back(), final);
    // Only the syllables on both sides of the border are joined anew. This counts on the first
    // part having as many syllables in sound as in writing.
    if ((final == U'ㄷ' || final == U'ㅌ') && (last[0] == U'이' || last[0] == U'히'))
        return spoken.substr(0, border - 1) + SpokenSimple({spoken.back(), last[0]}, false);
    return spoken + LastSyllable(word);
}

}
