/*
 * Makes phones of Korean text in two ways, by the letter-to-sound rules alone or through the
 * engine's whole text analysis, and reduces such strings to a form in which tolerated variants are
 * equal.
 */
#include "koreankit/reading.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "korean/text/sentence/sentences.h"
#include "korean/text/sentence/text_analysis.h"
#include "langkit/source.h"

namespace qlv::koreankit {

using namespace korean;

std::string PhonesOf(const std::string& spoken)
{
    std::string phones;
    for (const std::string& word : langkit::SplitWords(spoken))
        phones += (phones.empty() ? "" : "/") + ReadKoreanByRule(C2ToN(Ks(word)), -1);
    return phones;
}

std::string ReadText(const std::string& text)
{
    TTSThread engine;
    InitTextData(engine, KsOfHost(text), 0, /*areTagsEnabled=*/false);
    UPList phrases;
    std::string phones;
    while (TextAnalysis(engine, phrases) != TextResult::Done)
        for (const UPPhrase& phrase : phrases)
            for (const UPEojeol& entry : phrase.entries)
                phones += entry.phones;
    return phones;
}

std::string Comparable(const std::string& phones)
{
    constexpr std::string_view kPauses = "#/;", kVowelPhones = "aeiou@^_%+wy", kTense = "qfvxz";
    std::string plain;
    for (const char phone : phones)
    {
        if (kPauses.find(phone) != kPauses.npos)
            continue;
        // Makes 핻삗 and 해삗 the same. Pauses have been skipped by now, so a T goes even if one stood
        // between it and the tense consonant.
        if (plain.ends_with('T') && kTense.find(phone) != kTense.npos)
            plain.pop_back();
        // Looks at the phone before the y: "kye" becomes "ke", but "ye" at the start or behind a
        // vowel stays.
        const bool isBehindConsonant = plain.size() > 1 && kVowelPhones.find(plain.end()[-2]) == kVowelPhones.npos;
        if (phone == 'e' && plain.ends_with('y') && isBehindConsonant)
            plain.pop_back();
        plain += phone == '=' ? 'i' : phone;
    }
    return plain;
}

}
