#include "lang/european/greek.h"

#include "frontend/text/sentences.h"
#include "frontend/words/pronunciation.h"
#include "lang/european/word_lists.h"

#include <algorithm>

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { P, B, T, D, Ky, Gy, K, G, S, M, N, Ng, Yod };
constexpr std::string_view kSounds = "p b t d ky gy k g s m n ng yh";

constexpr RulePhonology kGreek = {LEXER_greek, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kSounds, Yod, U"αεηιουωάέήίόύώϊϋΐΰaeiouy"};

constexpr const char* kUnstressed[] = {
    "αχ", "αν", "ας", "γι", "για", "δε", "δεν", "εκ", "εξ", "εν", "θα", "και", "κει", "κι", "μα",
    "μας", "με", "μην", "μου", "μπες", "να", "ντε", "πως", "που", "προς", "σας", "σε", "σου", "στην", "στον",
    "την", "τις", "του", "τους", "ζω", "ως", "η", "ο", "οι", "της", "τον", "στις", "ωτο", "το", "τα"};

constexpr const char* kVoicingWords[] = {"την", "στην", "τον", "στον", "τιν", "στιν"};

}

CGreek::CGreek(Context& context) : CLanguageDependent_1(context, kGreek) {}

std::uint32_t CGreek::Sentence_End(std::string_view text, std::size_t& length)
{
    length = FindSentenceEnd(text, {.asks_with_semicolon = true}, this);
    return 0;
}

// Greeks ask with ";", or with a character of their own that looks like it.
std::uint32_t CGreek::Sentence_Type(_eTypeSentence& type, std::string_view sentence)
{
    constexpr std::string_view kMarks = ".!?;\xBE";
    std::size_t mark = sentence.find_last_of(kMarks);
    while (mark != sentence.npos && mark > 0 && sentence[mark] == '!' && kMarks.find(sentence[mark - 1]) != kMarks.npos)
        --mark;  // ";!" asks, too
    if (mark == sentence.npos || (sentence[mark] != ';' && !sentence.substr(0, mark + 1).ends_with("\u037E")))
        return kStepNotHandled;
    type = SENTENCE_question;
    return 0;
}

std::uint32_t CGreek::PostSyllabify()
{
    CLanguageDependent_1::PostSyllabify();
    VoicePlosives();
    AssimilateN();
    return 0;
}

bool CGreek::bSylBoundary(const CWord&, const SyllablePlace& at) const
{
    if (at.next[0] == 0)
        return true;
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    return bVowel(at.next[0]) || !bVowel(at.phoneme.m_id) || bVowel(at.next[1]);
}

bool CGreek::bPronouncable(const CWord& word) const
{
    // "Brexit" is read; "FBI" and the first letter of "e-mail" are spelled.
    const auto isLatinCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
    const bool isInitials = word.m_text.size() == 1 || (std::ranges::all_of(word.m_text, isLatinCapital) && (word.m_text.size() <= 3 || IsUnreadable(Data(), word.m_text)));
    return IsListed(word) || (!isInitials && CLanguageDependent_1::bPronouncable(word));
}

// Words of one syllable carry no accent.
void CGreek::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_child_count == 1 && !word->m_text.empty() && !IsListed(*word))
            SetStress(*word->m_first_child, IsOneOf(*word, kUnstressed) ? 0 : 1);
}

// "τον πατέρα" sounds like "tombatéra", but "την πτώση" keeps its p.
void CGreek::VoicePlosives()
{
    for (CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
        if (CPhoneme* const next = word->m_next->m_first_phoneme; next && !IsBeforePause(*word) && IsOneOf(*word, kVoicingWords))
        {
            const std::uint16_t after = next->m_next ? next->m_next->m_id : std::uint16_t{0};
            if (std::uint16_t& id = next->m_id; m_sounds.IsOneOf(id, {P, T, Ky, K}) && !m_sounds.IsOneOf(after, {T, S}))
                id = m_sounds[m_sounds.PlaceOf(id) + 1];  // the voiced one
        }
}

void CGreek::AssimilateN()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        CPhoneme* const last = word->m_last_phoneme;
        if (!last || last->m_id != m_sounds[N] || !last->m_next || IsBeforePause(*word))
            continue;
        const std::uint16_t next = last->m_next->m_id;
        const bool leans = IsOneOf(*word, kVoicingWords);
        if (next == m_sounds[B] || (leans && next == m_sounds[P]))
            last->m_id = m_sounds[M];
        else if (m_sounds.IsOneOf(next, {Gy, G}) || (leans && m_sounds.IsOneOf(next, {Ky, K})))
            last->m_id = m_sounds[Ng];
    }
}

}
