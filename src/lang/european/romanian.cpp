#include "lang/european/romanian.h"

#include "lang/european/word_lists.h"

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { J, WeakE, WeakO };
constexpr std::string_view kSounds = "j ew ow";

constexpr RulePhonology kRomanian = {LEXER_all, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kSounds, J, U"aeiouyáâăéíîóú"};

// ş and ș are written for the same letter.
constexpr const char* kUnstressed[] = {
    "a", "ai", "al", "ale", "am", "ar", "aş", "aș", "au", "ca", "că", "ci", "cu", "dar", "de", "din",
    "i", "iar", "îi", "îmi", "în", "la", "le", "mă", "m-am", "mai", "ne", "ni", "o", "pe", "prin", "s-a",
    "s-au", "să", "sau", "se", "spre", "sub", "şi", "și", "te", "un", "va", "vă", "vei", "voi", "vom", "vor"};

}

CRomanian::CRomanian(Context& context) : CLanguageDependent_1(context, kRomanian) {}

// "Copiii" are the children.
std::size_t CRomanian::LettersSaid(const LetterRow& row) const
{
    const bool isEnding = row.behind.empty() && row.letters.size() == 3 && row.letters.back().m_code == 'i';
    return isEnding ? row.letters.size() : CLanguageDependent_1::LettersSaid(row);
}

void CRomanian::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (IsOneOf(*word, kUnstressed))
            RemoveStress(*word);
}

// The weak vowels of "oa" and "ea" belong to the syllable of their neighbour.
bool CRomanian::bSyllableNucleus(std::uint16_t id) const { return bVowel(id) && !m_sounds.IsOneOf(id, {WeakE, WeakO}); }

}
