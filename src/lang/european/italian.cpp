#include "lang/european/italian.h"

#include "frontend/labels/label_layout.h"
#include "frontend/language_data.h"
#include "frontend/words/hangul_words.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/tree_models.h"
#include "lang/european/labels.h"
#include "lang/european/word_lists.h"

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::size_t kModels = 0;  // the tree that tags words and finds pauses

constexpr const char* kNumbers[] = {
    "cento", "cinquanta", "cinque", "diciannove", "diciassette", "diciotto", "dieci", "dodici", "due", "miliardo", "milione",
    "mille", "novanta", "nove", "ottanta", "otto", "quaranta", "quattordici", "quattro", "quindici", "sedici", "sei", "sessanta",
    "settanta", "sette", "tre", "tredici", "trenta", "undici", "uno", "venti", "zero"};

constexpr HangulSound kHangulInitials[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸㅌ", "t"}, {U"ㄹ", "r"}, {U"ㅁ", "m"}, {U"ㅂ", "b"},
    {U"ㅃ", "p"}, {U"ㅅ", "S"}, {U"ㅆ", "s"}, {U"ㅈ", "dZ"}, {U"ㅉ", "dz"}, {U"ㅊ", "tS"}, {U"ㅍ", "f"}, {U"ㅎ", "h"}};
constexpr HangulSound kHangulVowels[] = {
    {U"ㅏ", "a"}, {U"ㅐㅔ", "e"}, {U"ㅑ", "j a"}, {U"ㅒㅖ", "j e"}, {U"ㅓ", "o"}, {U"ㅕ", "j o"}, {U"ㅗ", "O"}, {U"ㅘ", "O a"},
    {U"ㅙ", "O e"}, {U"ㅚ", "O E"}, {U"ㅛ", "j O"}, {U"ㅜ", "w u"}, {U"ㅝ", "w o"}, {U"ㅞ", "w e"}, {U"ㅟ", "w i"}, {U"ㅠ", "j u"},
    {U"ㅡ", "u"}, {U"ㅢ", "E i"}, {U"ㅣ", "i"}};
constexpr HangulSound kHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㄳㅋ", "k"}, {U"ㄴㄵㄶ", "n"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"}, {U"ㅁ", "m"}, {U"ㅂㅄ", "b"},
    {U"ㅅㅆㅈㅊㅌㅎ", "t"}, {U"ㅇ", "ng"}, {U"ㅍ", "p"}};
constexpr HangulSounds kHangul = {kHangulInitials, kHangulVowels, kHangulFinals};

}

CItalian::CItalian(Context& context) : CLanguageDependent(context, LEXER_italian) {}

void CItalian::_SetPhonemeInfo()
{
    m_phoneme_info = {.semivowel = 0x2000, .vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x8100, .r = 0x4103, .ng = 0x4084, .nf = 0x4085};
}

std::uint32_t CItalian::PrePoSTag()
{
    ReadHangulWords(m_utterance, kHangul);
    return 0;
}

std::uint32_t CItalian::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[kModels], {.classes = 50, .numbers = kNumbers});
}

std::uint32_t CItalian::PreG2P()
{
    SpellWordsWithout(U"aeiouyàâèéêëìíîïòóôöùúûü", m_utterance);
    return 0;
}

std::uint32_t CItalian::PhraseBreak()
{
    if (!Data().m_trees[kModels].IsLoaded())
        return kBreaksNoTree;
    if (!m_context.options.keeps_to_marks)
        if (const std::uint32_t result = PredictBreaks(m_utterance, Data().m_trees[kModels], {}))
            return result;
    BuildPhrases(m_utterance, PhraseEnd::AtAnyMark);
    return 0;
}

std::uint32_t CItalian::GenerateLabel()
{
    return WriteLabels(m_context, kItalianLabels);
}

bool CItalian::UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view, std::size_t)
{
    return false;
}

}
