/*
 * Turns a Latin word into the names of English phonemes as labels spell them. Words that are to be
 * spelled are read letter by letter, unless the lexicon knows them; the rest go to the shared
 * reader of Latin parts.
 */
#include "mandarin/analysis/english_reader.h"

#include "frontend/words/pronunciation.h"
#include "frontend/words/word_pieces.h"
#include "lang/eastasian/chinese_words.h"
#include "mandarin/tables/english_table.h"
#include "util/ascii.h"
#include "util/language_id.h"

#include <cstdint>
#include <vector>

namespace qlv::mandarin {
namespace {

// For labels: in capitals behind an 'E', without the stress, which is a digit.
std::string CHINESE_EnglishPhoneNames(std::string_view names)
{
    std::string phones;
    frontend::ForEachName(names, [&](std::string_view name) {
        if (name == ".")
            return;  // the end of a syllable
        phones += phones.empty() ? "E" : " E";
        // Drops the characters from '0' to ':', so "aa1" becomes "EAA".
        for (const char c : name)
            if (c < '0' || c > ':')
                phones += util::AsciiCapital(c);
    });
    return phones;
}

}

bool CHIENSE_ENGLISH_G2P_IsValid(const frontend::CLanguageData& data) { return data.m_letter_to_sound[0].IsValid(); }

std::string CHINESE_ENGLISH_G2P_Process(const frontend::CLanguageData& data, std::string_view word)
{
    std::vector<std::uint16_t> ids;
    // The ids found here are not used; the search only tells whether the lexicon has the word.
    const bool isSpelled = IsSpelledWord(word) && !frontend::FindPronunciation(data, word, frontend::kAnyPartOfSpeech, ids);
    return CHINESE_EnglishPhoneNames(isSpelled ? data.m_phonemes.FindNames(frontend::SpellCharacters(data, word))
                                               : eastasian::ReadLatinParts(data, word, LANGUAGE_zh_CN));
}

}
