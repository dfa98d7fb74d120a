#include "lang/european/languages.h"

#include "lang/european/czech.h"
#include "lang/european/danish.h"
#include "lang/european/dutch.h"
#include "lang/european/english.h"
#include "lang/european/english_dictionary.h"
#include "lang/european/finnish.h"
#include "lang/european/french.h"
#include "lang/european/german.h"
#include "lang/european/greek.h"
#include "lang/european/hungarian.h"
#include "lang/european/italian.h"
#include "lang/european/norwegian.h"
#include "lang/european/polish.h"
#include "lang/european/portuguese.h"
#include "lang/european/romanian.h"
#include "lang/european/russian.h"
#include "lang/european/spanish.h"
#include "lang/european/swedish.h"

namespace qlv::european {
namespace {

using namespace frontend;

constexpr LanguageMaker kMakers[] = {
    {LANGUAGE_cs_CZ, Own<CCzech>},
    {LANGUAGE_da_DK, Own<CDanish>},
    {LANGUAGE_de_DE, Own<CGerman>},
    {LANGUAGE_el_GR, Own<CGreek>},
    {LANGUAGE_en_AU, Own<CAUEnglish>},
    {LANGUAGE_en_GB, Own<CGBEnglish>},
    {LANGUAGE_en_IN, Own<CINEnglish>},
    {LANGUAGE_en_US, Own<CUSEnglish>},
    {LANGUAGE_en_US_dict, Own<CDictionaryUSEnglish>},
    {LANGUAGE_es_ES, Own<CSpanish>},
    {LANGUAGE_es_MX, Own<CMXSpanish>},
    {LANGUAGE_es_US, Own<CUSSpanish>},
    {LANGUAGE_fi_FI, Own<CFinnish>},
    {LANGUAGE_fr_CA, Own<CCAFrench>},
    {LANGUAGE_fr_FR, Own<CFrench>},
    {LANGUAGE_hu_HU, Own<CHungarian>},
    {LANGUAGE_it_IT, Own<CItalian>},
    {LANGUAGE_nb_NO, Own<CNorwegian>},
    {LANGUAGE_nl_NL, Own<CDutch>},
    {LANGUAGE_pl_PL, Own<CPolish>},
    {LANGUAGE_pt_BR, Own<CBRPortuguese>},
    {LANGUAGE_pt_PT, Own<CPTPortuguese>},
    {LANGUAGE_ro_RO, Own<CRomanian>},
    {LANGUAGE_ru_RU, Own<CRussian>},
    {LANGUAGE_sk_SK, Own<CSlovak>},
    {LANGUAGE_sv_SE, Own<CSwedish>},
};

}

constinit const std::span<const LanguageMaker> kLanguages = kMakers;

}
