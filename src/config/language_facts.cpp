/*
 * Answers what is special about a language from a fixed table, built at compile time, that names
 * only what differs from the defaults of LanguageFacts. FactsOf looks a language up there and
 * falls back to an entry made of those defaults alone. Nothing here changes at run time, so the
 * references handed out stay valid.
 */
#include "config/language_facts.h"

#include <algorithm>
#include <array>

namespace qlv::config {
namespace {

// Drops the second default pause "lp", so that only phonemes beginning with "pau" end a chunk.
constexpr LanguageFacts PauAlone(_eTypeLanguage language) { return {.language = language, .other_pause = ""}; }

// Those that aren't here are like most.
constexpr auto kFacts = std::to_array<LanguageFacts>({
    PauAlone(LANGUAGE_cs_CZ),
    PauAlone(LANGUAGE_da_DK),
    {.language = LANGUAGE_de_DE, .other_pause = "", .has_dictionary_there = true},
    PauAlone(VariantOf(LANGUAGE_de_DE)),
    PauAlone(LANGUAGE_el_GR),
    {.language = VariantOf(LANGUAGE_en_GB), .pause = "", .other_pause = ""},
    {.language = LANGUAGE_en_US, .other_pause = "sp", .voiced = VoicedPhonemes::English, .has_smooth_pitch = true,
     .voices_f = "+++++", .voices_m = "+++r", .unit_voices_F = "---+++", .unit_voices_M = "--+"},
    {.language = VariantOf(LANGUAGE_en_US), .other_pause = "sp", .voiced = VoicedPhonemes::English, .has_smooth_pitch = true},
    {.language = LANGUAGE_en_US_dict, .voiced = VoicedPhonemes::English},
    {.language = LANGUAGE_es_ES, .other_pause = "", .has_dictionary_there = true},
    PauAlone(VariantOf(LANGUAGE_es_ES)),
    {.language = LANGUAGE_es_US, .is_in_fixed_folder = false},
    PauAlone(LANGUAGE_fi_FI),
    {.language = LANGUAGE_fr_CA, .is_in_fixed_folder = false},
    {.language = LANGUAGE_fr_FR, .other_pause = "", .has_dictionary_there = true},
    PauAlone(VariantOf(LANGUAGE_fr_FR)),
    PauAlone(LANGUAGE_hi_IN),
    PauAlone(LANGUAGE_hu_HU),
    {.language = LANGUAGE_id_ID, .is_in_fixed_folder = false},
    {.language = LANGUAGE_ko_KR, .pause = "#l", .other_pause = "", .voiced = VoicedPhonemes::Korean, .has_smooth_pitch = true,
     .voices_f = "++++", .voices_m = "+++r", .unit_voices_F = "-+--++", .unit_voices_M = "-+"},
    {.language = LANGUAGE_ms_MY, .is_in_fixed_folder = false},
    PauAlone(LANGUAGE_nb_NO),
    PauAlone(LANGUAGE_nl_NL),
    PauAlone(LANGUAGE_pl_PL),
    PauAlone(LANGUAGE_ro_RO),
    PauAlone(LANGUAGE_sk_SK),
    PauAlone(LANGUAGE_sv_SE),
    {.language = LANGUAGE_th_TH, .is_in_fixed_folder = false},
    {.language = LANGUAGE_vi_VN, .is_in_fixed_folder = false},
    {.language = LANGUAGE_zh_CN, .pause = "sp", .other_pause = ""},
});

}

// The match is exact: a variant inherits nothing from its base language and needs an entry of its
// own. LANGUAGE_en_GB has none and gets kMost, although its variant is listed. In kMost the field
// `language` is LANGUAGE_none, so the result doesn't tell which language was asked for.
const LanguageFacts& FactsOf(_eTypeLanguage language)
{
    static constexpr LanguageFacts kMost;
    const auto facts = std::ranges::find(kFacts, language, &LanguageFacts::language);
    return facts != kFacts.end() ? *facts : kMost;
}

}
