// The ids of the languages: high byte the language, low byte the regional form.
#pragma once

#include <cstdint>

enum _eTypeLanguage : std::uint32_t
{
    LANGUAGE_ko_KR = 0x0,
    LANGUAGE_en_US = 0x100,
    LANGUAGE_en_GB = 0x110,
    LANGUAGE_en_IN = 0x120,
    LANGUAGE_en_AU = 0x130,
    LANGUAGE_zh_CN = 0x200,          // the procedural Mandarin front end
    LANGUAGE_zh_CN_classes = 0x201,  // the class-based one
    LANGUAGE_zh_TW = 0x210,
    LANGUAGE_zh_HK = 0x220,
    LANGUAGE_de_DE = 0x300,
    LANGUAGE_es_ES = 0x400,
    LANGUAGE_es_MX = 0x410,
    LANGUAGE_es_US = 0x420,
    LANGUAGE_fr_FR = 0x500,
    LANGUAGE_fr_CA = 0x510,
    LANGUAGE_it_IT = 0x600,
    LANGUAGE_nl_NL = 0x700,
    LANGUAGE_pt_PT = 0x800,
    LANGUAGE_pt_BR = 0x810,
    LANGUAGE_el_GR = 0x900,
    LANGUAGE_tr_TR = 0xA00,
    LANGUAGE_ru_RU = 0xB00,
    LANGUAGE_ja_JP = 0xC00,
    LANGUAGE_hi_IN = 0xD00,
    LANGUAGE_pl_PL = 0xE00,
    LANGUAGE_ro_RO = 0x1000,
    LANGUAGE_hu_HU = 0x1100,
    LANGUAGE_cs_CZ = 0x1200,
    LANGUAGE_da_DK = 0x1300,
    LANGUAGE_sv_SE = 0x1400,
    LANGUAGE_fi_FI = 0x1500,
    LANGUAGE_nb_NO = 0x1600,
    LANGUAGE_sk_SK = 0x1700,
    LANGUAGE_vi_VN = 0x3000,
    LANGUAGE_th_TH = 0x3100,
    LANGUAGE_id_ID = 0x3200,
    LANGUAGE_ms_MY = 0x3300,
    LANGUAGE_en_US_dict = 0x10000100,
    LANGUAGE_none = 0x10000101,
};

// A variant speaks with the files and the front end of its language, and keeps its own id.
constexpr _eTypeLanguage VariantOf(_eTypeLanguage language)
{
    return static_cast<_eTypeLanguage>(language | 0x0F);
}
