#include "lang/european/french_sandhi.h"

#include "frontend/language_data.h"
#include "util/characters.h"
#include "util/language_id.h"
#include "util/unicode.h"

#include <algorithm>
#include <span>
#include <string>

namespace qlv::european {

using namespace frontend;
using namespace french;

std::string_view BehindApostrophe(std::string_view text)
{
    const std::size_t apostrophe = text.find('\'');
    return apostrophe == text.npos ? text : text.substr(apostrophe + 1);
}

bool IsOfClass(const CLanguageData& data, const CWord& word, FrenchClass wanted)
{
    if (word.m_g2p_pos == wanted)
        return true;
    if (!data.m_pre_tokenizer.IsLoaded())
        return false;

    // The automaton reads words from their end.
    std::string reversed;
    for (std::string_view rest = word.m_text; !rest.empty(); rest.remove_suffix(util::LastBytes(rest).size()))
        reversed += util::LastBytes(rest);
    std::uint16_t state = 0;
    std::string classes;
    if (!data.m_pre_tokenizer.Rewrite(reversed + '0', state, classes) || classes.empty())
        return false;
    const int bit = wanted == FRENCH_adjective ? 1 : wanted == FRENCH_noun ? 2 : 4;
    return (classes[0] & bit) != 0;
}

namespace {

constexpr const char* kGlideWords[] = {"yeux"};
constexpr const char* kCountedSingulars[] = {"cent", "mille", "janvier", "février", "avril", "mai", "juin", "juillet", "août", "septembre", "octobre", "novembre", "décembre"};
constexpr const char* kCompounds[] = {"ancien", "états", "francs", "mortes", "moyen", "non", "petits", "porcs"};
constexpr const char* kNumbersLikePlurals[] = {"deux", "trois", "six", "dix", "vingts"};
constexpr const char* kDeterminers[] = {"ces", "des", "les", "mes", "mon", "nos", "quels", "quelles", "ses", "son", "ton", "tes", "vos"};
constexpr const char* kParticiples[] = {"été"};
constexpr const char* kNasal[] = {"mon", "ton", "son", "un", "aucun", "chacun", "commun", "en", "on", "bien", "combien", "rien"};
constexpr const char* kSoundedPlurals[] = {"clairs", "etats", "états", "francs", "grands", "mortes", "nations", "parents", "petits", "rapports"};
constexpr const char* kEights[] = {"huit", "huitième", "huitièmes", "neuf", "neuvième", "neuvièmes"};

bool IsIn(std::span<const char* const> texts, std::string_view text)
{
    const std::string ended(text);
    return std::ranges::any_of(texts, [&](const char* entry) { return STRICMP(ended.c_str(), entry) == 0; });
}
template<class... Texts>
bool IsAnyOf(std::string_view text, Texts... texts)
{
    const char* const all[] = {texts...};
    return IsIn(all, text);
}

std::string_view WithoutHyphen(std::string_view text) { return text.substr(0, text.size() - text.ends_with('-')); }

// The two words between which a consonant may sound.
class CLiaison
{
public:
    CLiaison(const CLanguageData& data, const ILanguageDependent& language, const CNamedSounds& sounds, CWord& before, const CWord& word)
        : m_data(data), m_language(language), m_sounds(sounds), m_before(before), m_word(word) {}

    void Add(std::vector<std::uint16_t>& ids)
    {
        if (!m_before.m_last_phoneme || ids.empty() || !IsPossible(ids[0]))
            return;
        const std::uint16_t consonant = Consonant();
        if (consonant == 0 || !IsMade(ids[0], ids.size() > 1 ? ids[1] : std::uint16_t{0}))
            return;
        OpenVowel();
        ids.insert(ids.begin(), consonant);
    }

private:
    std::uint16_t Last() const { return m_before.m_last_phoneme->m_id; }

    bool IsPossible(std::uint16_t first) const
    {
        if (m_before.m_text.empty() || m_word.m_text.empty() || IsBeforePause(m_before))
            return false;
        const std::string_view text = WithoutHyphen(m_before.m_text);
        if (text.size() < m_before.m_text.size() && IsAnyOf(text, "dix", "vingt") && IsIn(kEights, m_word.m_text))
            return true;
        if (IsAnyOf(text, "plus") && IsAnyOf(m_word.m_text, "de", "des", "d'", "j'") && Last() == m_sounds[UE])
            return true;
        if (m_language.bConsonant(first) && first != m_sounds[J] && first != m_sounds[W])  // both count as consonants in Canada
            return false;
        if (text.size() < 2)
            return true;
        if (std::string_view("dtszxnlp").find(text.back()) == std::string_view::npos)
            return text.ends_with("er");
        return Last() != m_sounds[R] || (text[text.size() - 2] != 's' && text[text.size() - 2] != 't');
    }

    // Whether the s of a plural is skipped within a compound: "arcs-en-ciel".
    bool SkipsPlural() const
    {
        const std::string_view text = WithoutHyphen(m_before.m_text);
        if (text.size() == m_before.m_text.size() || text.size() < 2 || !text.ends_with('s') || text[text.size() - 2] == 'e' ||
            TagClassOf(m_before) != kFrenchContent)
            return false;
        if (IsAnyOf(text, "arcs"))
            return true;
        return !IsIn(kSoundedPlurals, text) && (m_before.m_g2p_pos == FRENCH_adjective || m_before.m_g2p_pos == FRENCH_noun);
    }

    // The one that the last letter stands for; 0 if there is none, or if it sounds already.
    std::uint16_t Consonant() const
    {
        std::string_view text = WithoutHyphen(m_before.m_text);
        if (SkipsPlural())
            text.remove_suffix(1);
        const auto unless = [&](std::uint16_t own, std::uint16_t other) { return Last() == own || Last() == other ? std::uint16_t{0} : own; };
        switch (text.empty() ? '\0' : text.back())
        {
            case 'd': case 't': return unless(m_sounds[T], m_sounds[D]);
            case 's': case 'x': case 'z': return unless(m_sounds[Z], m_sounds[S]);
            case 'n': return unless(m_sounds[N], m_sounds[N]);
            case 'g': return unless(m_sounds[G], m_sounds[G]);
            case 'r': return unless(m_sounds[R], m_sounds[R]);
            case 'p': return unless(m_sounds[P], m_sounds[P]);
            case 'c': return unless(m_sounds[K], m_sounds[K]);
            case 'l': return unless(m_sounds[J], m_sounds[L]);
            default: return 0;
        }
    }

    // The answer of a model in the tree: "HASP" knows words that begin like "héros", "LSEX"
    // pairs of words that always or never bind. -1 if it has none.
    int Ask(const char* model) const
    {
        const std::string own(BehindApostrophe(m_before.m_text));
        const CWord* const first = m_before.m_prev;
        const CWord* const after = m_word.m_next;
        const TreeFeature features[12] = {model, {}, first ? first->m_text.c_str() : "", own.c_str(), m_word.m_text.c_str(), after ? after->m_text.c_str() : ""};
        std::string_view answer;
        return m_data.m_trees[0].Do(answer, features) == 0 && !answer.empty() ? static_cast<std::uint8_t>(answer[0]) : -1;
    }

    bool IsMade(std::uint16_t first, std::uint16_t second) const
    {
        const std::string_view own = BehindApostrophe(m_before.m_text);
        if (IsAnyOf(own, "dix-"))
            return true;
        if (IsAnyOf(own, "vingt-"))
            return !m_before.m_prev || !IsAnyOf(m_before.m_prev->m_text, "quatre-");
        if (Ask("HASP") == 1)
            return false;
        const std::string_view text = WithoutHyphen(own), next = WithoutHyphen(m_word.m_text);
        if (first == m_sounds[J] && !IsIn(kGlideWords, next))
            return false;
        if (first == m_sounds[W] && !m_sounds.IsOneOf(second, {A1, E, OpenE}) && !IsAnyOf(next.substr(0, 2), "oi"))  // "mon oiseau"
            return false;
        if (const int answer = Ask("LSEX"); answer >= 0)
            return answer != 0;
        if (own.ends_with('-'))
            return m_before.m_g2p_pos != FRENCH_noun || m_word.m_g2p_pos != FRENCH_noun || IsIn(kCompounds, text);

        const auto is = [&](const CWord& word, FrenchClass wanted) { return IsOfClass(m_data, word, wanted); };
        const bool isBehindPronoun = TagClassOf(m_before) == kFrenchPronoun;
        return (IsIn(kDeterminers, text) && (is(m_word, FRENCH_adjective) || is(m_word, FRENCH_noun))) ||
               (is(m_before, FRENCH_adjective) && is(m_word, FRENCH_noun)) ||
               (isBehindPronoun && IsAnyOf(next, "y", "en")) ||
               ((isBehindPronoun || TagClassOf(m_word) == kFrenchPronoun || IsIn(kParticiples, next)) && is(m_word, FRENCH_verb));
    }

    // "premier ami" has an open e, "ancien ami" no nasal vowel.
    void OpenVowel()
    {
        const std::string_view text = WithoutHyphen(m_before.m_text);
        std::uint16_t& last = m_before.m_last_phoneme->m_id;
        if ((text.ends_with('n') && !IsIn(kNasal, BehindApostrophe(text)) && m_sounds.IsOneOf(last, {IN, UN})) || (text.ends_with('r') && last == m_sounds[E]))
            last = m_sounds[OpenE];
    }

    const CLanguageData& m_data;
    const ILanguageDependent& m_language;
    const CNamedSounds& m_sounds;
    CWord& m_before;
    const CWord& m_word;
};

// What a word will begin with, by its letters; 0 if that isn't known.
std::uint16_t FirstSoundOf(const CLanguageData& data, const CWord& word)
{
    const std::string names = word.m_word_type == WORD_phonemes ? (word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation)
                                                                : data.m_letter_to_sound[0].Process(word.m_text, LANGUAGE_fr_FR);
    const std::size_t begin = std::min(names.find_first_not_of(' '), names.size());
    return data.m_phonemes.Find(std::string_view(names).substr(begin, names.find(' ', begin) - begin));
}

// "six" ends in a consonant in "en 2006 avec lui" and "la 206 rouge", but not in "six jours": what it counts has a plural's
// letter, but for larger numbers and months. Of "rendez-vous" and "demi-finales" the end tells.
bool IsCounted(const CWord& word)
{
    const CWord* last = &word;
    while (last->m_text.ends_with('-') && last->m_next)
        last = last->m_next;
    const std::string_view text = last->m_text;
    const bool isThing = last == &word ? TagClassOf(word) == kFrenchContent && word.m_g2p_pos != FRENCH_verb : !IsIn(kNumbersLikePlurals, text);
    return isThing && (text.ends_with('s') || text.ends_with('x') || text.ends_with('z') || IsIn(kCountedSingulars, text));
}

bool HasMuteE(const CLanguageData& data, const ILanguageDependent& language, const CNamedSounds& sounds, const CWord& word, std::span<const std::uint16_t> ids)
{
    const std::size_t count = ids.size();
    if (count < 3 || ids[count - 1] != sounds[AX] || !sounds.IsOneOf(ids[count - 2], {L, M, R, SH, Z, T}) || !language.bVowel(ids[count - 3]))
        return false;
    const CWord* const next = IsBeforePause(word) ? nullptr : word.m_next;
    return !next || !sounds.IsAmong(ids[count - 2], T, ZH) || !sounds.IsAmong(FirstSoundOf(data, *next), T, ZH);
}

}

void FitToNeighbours(const CLanguageData& data, const ILanguageDependent& language, const CNamedSounds& sounds,
                     CWord& word, std::string_view text, std::vector<std::uint16_t>& ids)
{
    CWord* const before = word.m_prev;
    if (!ids.empty() && IsAnyOf(text, "six", "huit", "dix") && !IsBeforePause(word) && word.m_next && (word.m_text.ends_with('-') || IsCounted(*word.m_next)))  // "dix-huit"
        ids.pop_back();
    if (!ids.empty() && IsAnyOf(text, "tous") && (!word.m_next || IsBeforePause(word)) && ids.back() != sounds[S])  // "Ils viennent tous."
        ids.push_back(sounds[S]);
    if (!ids.empty() && IsAnyOf(text, "ce", "je") && before && before->m_text.ends_with('-') && before->m_last_phoneme)  // "est-ce"
        if (const std::uint16_t last = before->m_last_phoneme->m_id; language.bVowel(last) && last != sounds[AX])
            ids.pop_back();

    // Only at the word's front: "hui" of "aujourd'hui" stands behind its own "d".
    if (before && !word.m_first_phoneme)
        CLiaison(data, language, sounds, *before, word).Add(ids);
    if (HasMuteE(data, language, sounds, word, ids))
        ids.pop_back();
}

}
