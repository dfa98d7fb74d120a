#include "lang/european/english_dictionary.h"

#include "frontend/labels/label_layout.h"
#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "util/ascii.h"

#include <algorithm>
#include <string_view>

namespace qlv::european {
namespace {

using namespace frontend;

// A pause between words shows as a phoneme that nothing is known of.
constexpr auto kLabel = ShortLabel({
    {"@", P6, "0", "x"}, {"_", P7, "0", "x"}, {"/A:", Or(StressBefore, "0"), "0", "x"},
    {"/B:", Stress, "0", "x"}, {"-", B3, "0", "x"}, {"@", B4, "0", "x"}, {"-", B5, "0", "x"}, {"|", Or(B16, "no"), "no", "x"},
    {"/C:", Or(StressAfter, "0"), "0", "x"}, {"/E:", J1, "0", "x"},
    {"/F:", PlaceInWord, "0", "x"}, {"_", PlaceInWordFromEnd, "0", "x"}, {"/G:", IsLong, "0", "x"},
});

}

// Tokens are what blanks separate.
std::uint32_t CDictionaryUSEnglish::Tokenize()
{
    constexpr std::string_view kPhonemesFollow = "//";

    std::string text;
    for (const SentencePiece& piece : m_utterance.Pieces())
        text.append(text.empty() ? "" : " ").append(piece.m_text);

    m_phonemes.reset();
    if (const std::size_t mark = text.find(kPhonemesFollow); mark != std::string::npos)
    {
        m_phonemes = text.substr(std::min(text.find_first_not_of(' ', mark + kPhonemesFollow.size()), text.size()));
        if (!m_phonemes->empty())
            m_utterance.m_words.Append().m_text = *m_phonemes;
        return 0;
    }

    for (std::size_t begin = 0, end = 0; (begin = text.find_first_not_of(' ', end)) != std::string::npos;)
    {
        end = std::min(text.find(' ', begin), text.size());
        m_utterance.AddNewToken(0, std::string_view(text).substr(begin, end - begin));
    }
    return 0;
}

// Words in capitals are spelled.
std::uint32_t CDictionaryUSEnglish::PreG2P()
{
    const auto isSpelled = [](char c) { return util::IsAsciiCapital(c) || c == '&'; };
    for (CWord* word = m_utterance.m_words.m_first; word && !m_phonemes; word = word->m_next)
        if (!word->m_text.empty())
            word->m_word_type = std::ranges::all_of(word->m_text, isSpelled) ? WORD_spelled : WORD_read;
    return 0;
}

std::uint32_t CDictionaryUSEnglish::G2P()
{
    if (!m_phonemes)
        return kStepNotHandled;
    if (!m_utterance.m_words.m_first)
        return kSentenceEmpty;  // the text goes on behind it
    m_utterance.SetPhonemesToWord(Data().m_phonemes, *m_utterance.m_words.m_first, *m_phonemes);
    return 0;
}

std::uint32_t CDictionaryUSEnglish::GenerateLabel()
{
    return WriteLabels(m_context, {.rows = kStored<kLabel>, .is_strict = true});
}

}
