#include "lang/european/dutch.h"

#include "frontend/words/pronunciation.h"
#include "lang/european/voicing.h"
#include "lang/european/word_endings.h"
#include "util/ascii.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { P, B, T, D, K, G, F, V, S, Z, Ch, Gh, M, N, Ng, J, W, Schwa };
constexpr std::string_view kSounds = "p b t d k g f v s z ch gh m n ng j w ax";
constexpr std::size_t kPairs = 6;

constexpr RulePhonology kDutch = {LEXER_dutch, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kSounds, J, U"aeiouyé"};

constexpr std::string_view kEnding = "_s";  // foto's

// ---- Unknown words ----

bool IsVowelLetter(char c) { return std::string_view("aeiouy").find(c) != std::string_view::npos; }

// The dots only tell that a new syllable begins: "geëffend", "ideeën".
std::string WithoutDots(std::string word)
{
    constexpr std::pair<std::string_view, char> kDotted[] = {{"ë", 'e'}, {"ï", 'i'}, {"ö", 'o'}, {"ü", 'u'}};

    for (const auto& [dotted, plain] : kDotted)
        for (std::size_t at = 0; (at = word.find(dotted, at)) != std::string::npos; ++at)
            if (at > 0 && IsVowelLetter(word[at - 1]))
                word.replace(at, dotted.size(), 1, plain);
    return word;
}

// Names keep an older spelling: "Verhaegen", "Huyghe", "Sneijder".
std::string InTodaysSpelling(std::string name)
{
    constexpr std::pair<std::string_view, std::string_view> kOld[] = {{"Ae", "Aa"}, {"ae", "aa"}, {"uy", "ui"}, {"uij", "ui"}, {"ey", "ei"}, {"eij", "ei"}, {"cke", "kke"}, {"gh", "g"}, {"cq", "k"}};

    for (const auto& [old, today] : kOld)
        for (std::size_t at = 0; (at = name.find(old, at)) != std::string::npos; at += today.size())
            name.replace(at, old.size(), today);
    return name;
}

}

CDutch::CDutch(Context& context) : CLanguageDependent_1(context, kDutch) {}

std::uint32_t CDutch::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    return AddWordsWithEnding(m_utterance, parameter, kEnding);
}

std::uint32_t CDutch::PreG2P()
{
    CLanguageDependent_1::PreG2P();
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_word_type != WORD_read || word->m_text.empty())
            continue;
        std::string plain = WithoutDots(word->m_text);
        std::string today = util::IsAsciiCapital(word->m_text[0]) ? InTodaysSpelling(word->m_text) : word->m_text;
        if ((plain == word->m_text && today == word->m_text) || IsKnownWord(Data(), word->m_text, word->m_g2p_pos))
            continue;
        const bool isPlain = plain != word->m_text && IsKnownWord(Data(), plain, word->m_g2p_pos);
        word->m_text = std::move(isPlain ? plain : today);
    }
    return 0;
}

std::uint32_t CDutch::PostG2P()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type != WORD_spelled)
            Assimilate(*word);
    JoinEndings(m_utterance, kEnding, [&](CWord& word) { m_utterance.AddPhone(word, m_sounds[S]); });
    return 0;
}

std::uint32_t CDutch::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    ModifyHet();
    return 0;
}

bool CDutch::bSylBoundary(const CWord&, const SyllablePlace& at) const
{
    if (at.next[0] == 0)
        return true;
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    return bVowel(at.next[0]) || !bVowel(at.phoneme.m_id) || at.next[1] == 0 || bVowel(at.next[1]) || m_sounds.IsOneOf(at.next[1], {J, W});
}

void CDutch::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_child_count < 2)
            continue;
        bool isStressed = false;
        for (CSyllable* syllable = word->m_first_child; syllable; syllable = syllable->m_next_sibling)
        {
            if (isStressed && syllable->m_stress)
                SetStress(*syllable, 0);
            isStressed |= syllable->m_stress != 0;
        }
        if (!isStressed)
            SetStress(word->m_word_type == WORD_spelled ? *word->m_last_child : *word->m_last_child->m_prev_sibling, 1);
    }
}

void CDutch::ModifyHet()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_text != "het" || !word->m_prev || IsBeforePause(*word->m_prev) || word->m_phoneme_count < 2)
            continue;
        CPhoneme& vowel = *word->m_first_phoneme->m_next;
        vowel.m_id = m_sounds[Schwa];
        SetStress(vowel, 0);
        m_utterance.RemovePhoneme(*word, *word->m_first_phoneme);
    }
}

// "Voetbal" has a d, "afval" no v, "aanpak" an m and "oppakken" one p.
void CDutch::Assimilate(CWord& word)
{
    const CVoicingPairs pairs(m_sounds, kPairs);
    std::vector<CPhoneme*> phonemes;
    for (CPhoneme* phoneme = word.m_first_phoneme; phoneme; phoneme = NextInWord(word, phoneme))
        phonemes.push_back(phoneme);

    bool givesVoice = false;  // the phoneme behind
    for (auto phoneme = phonemes.rbegin(); phoneme != phonemes.rend(); ++phoneme)
    {
        std::uint16_t& id = (*phoneme)->m_id;
        const std::uint16_t voiced = pairs.PartnerFor(id, givesVoice ? Voicing::Voice : Voicing::None);
        if (voiced != 0)
            id = voiced;
        givesVoice = voiced != 0 || m_sounds.IsOneOf(id, {B, D});
    }
    for (std::size_t i = 1; i < phonemes.size(); ++i)
    {
        std::uint16_t& id = phonemes[i - 1]->m_id;
        std::uint16_t& next = phonemes[i]->m_id;
        if (m_sounds.IsOneOf(next, {V, Z, Gh}) && pairs.IsVoiceless(id))
            next = pairs.PartnerFor(next, Voicing::Devoice);
        if (id == m_sounds[N] && m_sounds.IsOneOf(next, {P, B}))
            id = m_sounds[M];
        else if (id == m_sounds[N] && m_sounds.IsOneOf(next, {K, Ch, Gh}))
            id = m_sounds[Ng];
        if (id == next && bConsonant(id))
            m_utterance.RemovePhoneme(word, *phonemes[i - 1]);
    }
}

}
