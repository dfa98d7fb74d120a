#include "lang/european/portuguese.h"

#include "frontend/labels/text_writers.h"
#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/syllables.h"
#include "frontend/words/tree_models.h"
#include "lang/european/labels.h"
#include "lang/european/portuguese_hangul.h"
#include "lang/european/word_lists.h"
#include "util/ascii.h"

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::size_t kModels = 0;  // the tree that tags words and finds pauses

// Letters of either case: Brazilian trees ask whether a word begins with one at all.
bool BeginsWithLetter(std::string_view text)
{
    return (!text.empty() && util::IsAsciiLetter(text[0])) || BeginsWithOneOf(text, {"Á", "É", "Í", "Ñ", "Ó", "Ú", "Ü", "á", "é", "í", "ñ", "ó", "ú", "ü"});
}

}

CPortuguese::CPortuguese(Context& context) : CLanguageDependent(context, LEXER_portuguese) {}

void CPortuguese::_SetPhonemeInfo()
{
    m_phoneme_info = {.semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x8100, .r = 0x4104};
}

std::uint32_t CPortuguese::PrePoSTag()
{
    ReadHangulWords(m_utterance, kPortugueseHangul);
    return 0;
}

std::uint32_t CPortuguese::PhraseBreak()
{
    return PhraseByTrees(m_utterance, Data().m_trees[kModels]);
}

// "os amigos" is said like "ozamigos", in Portugal "os dias" like "ojdias". A pause keeps words apart, and "Max é" its ks.
std::uint32_t CPortuguese::PostPhraseBreak()
{
    static constexpr const char* kVoiced[] = {"b", "d", "dZ", "g", "l", "lh", "m", "n", "nh", "r", "rr", "v", "z", "Z"};

    const std::uint16_t sh = Data().m_phonemes.Find("S"), s = Data().m_phonemes.Find("s");
    const std::uint16_t zh = Data().m_phonemes.Find("Z"), z = Data().m_phonemes.Find("z"), k = Data().m_phonemes.Find("k");
    for (const CWord* word = m_utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        CPhoneme* const last = word->m_last_phoneme;
        if (!last || !last->m_next || (last->m_id != sh && last->m_id != s) || (last->m_prev && last->m_prev->m_id == k))
            continue;
        const std::uint16_t next = last->m_next->m_id;
        const std::uint16_t voiced = bVowel(next) || bSemiVowel(next) ? z : !IsNamedOneOf(Data(), next, kVoiced) ? 0 : last->m_id == sh ? zh : z;
        if (voiced != 0)
            last->m_id = voiced;
    }
    return 0;
}

bool CPortuguese::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset)
{
    return !IsStopOfAbbreviation(Data(), {kAbbreviationTable}, text, offset);
}

// ---- Portugal ----

std::uint32_t CPTPortuguese::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[kModels], {.classes = 18, .numbers = kPortugueseNumbers});
}

std::uint32_t CPTPortuguese::GenerateLabel()
{
    return WriteLabels(m_context, kPortugueseLabels);
}

// ---- Brazil ----

std::uint32_t CBRPortuguese::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[kModels], {.trees = 18, .classes = 24, .numbers = kPortugueseNumbers, .is_capital = BeginsWithLetter});
}

// The first of two or more consonants between vowels stays behind.
std::uint32_t CBRPortuguese::Syllabify()
{
    const auto isVowel = [&](std::uint16_t id) { return bVowel(id); };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        MarkVowels(*this, *word);
        CutWord(m_utterance, *word, isVowel, [&](const SyllablePlace& at) {
            return at.has_vowel && at.vowels_left > 0 && (!isVowel(at.phoneme.m_id) || isVowel(at.next[0]) || isVowel(at.next[1]));
        });
    }
    return 0;
}

std::uint32_t CBRPortuguese::GenerateLabel()
{
    return WriteLabels(m_context, kBrazilianLabels);
}

std::uint32_t CBRPortuguese::GenerateXML()
{
    return WriteXml(m_context, [](std::string& text, const CPhoneme&, std::string_view name) { text += name; }, {}, XmlDetail::All);
}

}
