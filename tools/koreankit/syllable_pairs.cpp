/*
 * Learns from the nouns of a dictionary how the second of two neighbouring syllables begins in
 * speech, and applies this to other words. The constructor collects weighted votes for each
 * written pair, first from whole nouns and then from suffixes that are put behind frequent last
 * syllables. Guess takes the beginning with the most votes for each pair of a word, and Write
 * prints the pairs whose guess differs from the spelling.
 */
#include "koreankit/syllable_pairs.h"

#include "koreankit/hangul_text.h"

#include <algorithm>
#include <utility>

namespace qlv::koreankit {

namespace {

constexpr float kCommon = 10;  // the weight of common words; others have 1

}

CSyllablePairs::CSyllablePairs(const datakit::Morphology& morphology, const std::set<std::u32string>& common, const CWordSounds& sounds)
{
    for (const auto& [word, morpheme] : morphology.morphemes)
        if (const std::u32string characters = Characters(word); (morpheme.pos & korean::p_n) && characters.size() > 1 && std::ranges::all_of(characters, IsSyllable))
            Add(characters, sounds.Spoken(characters), common.contains(characters) ? kCommon : 1);
    // Has to come after the nouns, since AddSuffix reads m_last, which they fill. A blank from
    // FinalOf means that the syllable has no final consonant, so ㄴ is put in behind consonants
    // only.
    for (const auto& [suffix, withN] : sounds.SuffixesWithN())
        AddSuffix(suffix, [suffix, withN](char32_t last) { return FinalOf(last) == U' ' ? suffix : withN; });
    // Words like 여행 and 요금 get it, too: 가족여행
    for (const auto& [first, withN] : {std::pair(U'여', U'녀'), std::pair(U'요', U'뇨')})
        AddSuffix(first, [first, withN](char32_t last) { return FinalOf(last) == U' ' ? first : withN; });
    AddSuffix(U'적', [](char32_t last) { return FinalOf(last) == U'ㄹ' ? U'쩍' : U'적'; });
    for (const auto& [suffix, tense] : {std::pair(U'값', U'깝'), std::pair(U'법', U'뻡')})
        AddSuffix(suffix, [tense](char32_t) { return tense; });
    // Votes for the plain sound, against nouns in which a 들 that is no suffix begins otherwise.
    AddSuffix(U'들', [](char32_t) { return U'들'; });
}

void CSyllablePairs::Add(const std::u32string& word, const std::u32string& spoken, float weight)
{
    ++m_first[word.front()];
    ++m_last[word.back()];
    // A pair counts only if the sound differs at most in the second syllable's beginning, as that
    // is all a pair can express. Words whose spoken form has another length give no pairs, but
    // still count in m_first and m_last.
    for (std::size_t i = 1; i < word.size() && spoken.size() == word.size(); ++i)
        if (FinalOf(spoken[i - 1]) == FinalOf(word[i - 1]) && VowelOf(spoken[i]) == VowelOf(word[i]))
            m_pairs[word.substr(i - 1, 2)][InitialOf(spoken[i])] += weight;
}

// It may stand behind all words.
void CSyllablePairs::AddSuffix(char32_t suffix, const std::function<char32_t(char32_t last)>& spokenBehind)
{
    // A last syllable of 15 words gives a vote of 0.75, one of 100 or more gives 5, so that a
    // suffix stays weaker than a single common noun with its 10.
    constexpr float kWeight = 0.05f, kFewest = 15, kMost = 100;
    for (const auto& [last, words] : m_last)
        if (words >= kFewest)
            m_pairs[{last, suffix}][InitialOf(spokenBehind(last))] += kWeight * std::min(words, kMost);
}

std::u32string CSyllablePairs::Guess(const std::u32string& word) const
{
    std::u32string spoken = word;
    // Looks up the written pairs, not the spoken ones, so a changed beginning has no effect on the
    // next pair. The first syllable stays as it is.
    for (std::size_t i = 1; i < word.size(); ++i)
        if (const auto pair = m_pairs.find(word.substr(i - 1, 2)); pair != m_pairs.end())
            spoken[i] = WithInitial(word[i], MostUsual(pair->first, pair->second));
    return spoken;
}

// Between two words of a compound the letters stay: 도전과제 has nothing of 전과.
char32_t CSyllablePairs::MostUsual(const std::u32string& pair, Beginnings beginnings) const
{
    // If 100 words end with the first syllable and 50 begin with the second, the unchanged letter
    // gets one more vote. `beginnings` is a copy, so this doesn't add up in m_pairs.
    constexpr float kBorder = 0.0002f;
    const auto last = m_last.find(pair[0]), first = m_first.find(pair[1]);
    if (last != m_last.end() && first != m_first.end())
        beginnings[InitialOf(pair[1])] += kBorder * last->second * first->second;
    return std::ranges::max_element(beginnings, {}, &Beginnings::value_type::second)->first;
}

void CSyllablePairs::Write(std::ostream& out) const
{
    constexpr std::u32string_view kPlain = U"ㄱㄷㅂㅅㅈ";

    out << "[pairs noun]\n";
    for (const auto& [pair, beginnings] : m_pairs)
    {
        std::u32string spoken = Guess(pair);
        // In usual words 의 is no particle, which would sound like 에: 찬반논의
        if (spoken[1] == U'의' && FinalOf(pair[0]) != U' ' && beginnings.begin()->second > kCommon)
            spoken[1] = U'이';
        if (spoken == pair)
            continue;
        out << Utf8(pair) << " = " << Utf8(spoken) << '\n';
        // The same behind a word that sounds otherwise: 발전량 begins with 발쩐.
        const std::u32string behindTense{Tense(pair[0]), pair[1]};
        if (kPlain.find(InitialOf(pair[0])) != kPlain.npos && !m_pairs.contains(behindTense))
            out << Utf8(behindTense) << " = " << Utf8(std::u32string{Tense(spoken[0]), spoken[1]}) << '\n';
    }
}

}
