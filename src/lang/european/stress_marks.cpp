#include "lang/european/stress_marks.h"

#include <algorithm>
#include <iterator>

namespace qlv::european {

void CStressMarks::Read(std::span<const frontend::SentencePiece> sentence)
{
    constexpr std::string_view kAccentBytes = "\u0301";
    constexpr std::uint32_t kAccent = 0x301, kFirstCyrillic = 0x400, kLastCyrillic = 0x4FF;

    m_words.clear();
    m_next = 0;
    if (std::ranges::none_of(sentence, [&](const frontend::SentencePiece& piece) { return piece.m_text.find(kAccentBytes) != std::string::npos; }))
        return;
    Word word;
    const auto finish = [&] {
        if (!word.text.empty())
            m_words.push_back(std::move(word));
        word = {};
    };
    for (const frontend::SentencePiece& piece : sentence)
    {
        std::size_t last = 0;  // where the letter before begins
        for (const util::Character& letter : util::CharactersOf(piece.m_text))
            if (letter.m_code == kAccent && !word.text.empty())
                word.vowel = last;
            else if (letter.m_code >= kFirstCyrillic && letter.m_code <= kLastCyrillic)
            {
                last = word.text.size();
                word.text += letter.m_text;
            }
            else
                finish();
        finish();
    }
    if (std::ranges::none_of(m_words, [](const Word& one) { return one.vowel.has_value(); }))
        m_words.clear();
}

std::optional<std::size_t> CStressMarks::Next(std::string_view word)
{
    const auto found = std::find_if(m_words.begin() + static_cast<std::ptrdiff_t>(m_next), m_words.end(), [&](const Word& one) { return one.text == word; });
    if (found == m_words.end())
        return std::nullopt;  // numbers and the like have words of their own
    m_next = static_cast<std::size_t>(std::distance(m_words.begin(), found)) + 1;
    return found->vowel;
}

}
