// All languages of the engine. One without a class of its own runs the generic steps;
// only the letters that its lexer keeps together are its own.
#include "lang/factory.h"

#include "lang/european/english.h"
#include "lang/european/english_dictionary.h"

#include <algorithm>
#include <iterator>

namespace qlv::lang {
namespace {

using namespace frontend;

using Maker = std::unique_ptr<ILanguageDependent> (*)(Context& context);

template<std::uint32_t lexerMode>
std::unique_ptr<ILanguageDependent> Generic(Context& context)
{
    return std::make_unique<CLanguageDependent>(context, lexerMode);
}

template<class Class>
std::unique_ptr<ILanguageDependent> Own(Context& context)
{
    return std::make_unique<Class>(context);
}

struct Language
{
    _eTypeLanguage id;
    Maker make;
};

constexpr Language kLanguages[] = {
    {LANGUAGE_ko_KR, Generic<0x40000001>},
    {LANGUAGE_en_US, Own<european::CUSEnglish>},
    {LANGUAGE_en_GB, Own<european::CGBEnglish>},
    {LANGUAGE_en_IN, Own<european::CINEnglish>},
    {LANGUAGE_en_AU, Own<european::CAUEnglish>},
    {LANGUAGE_zh_CN_classes, Generic<1>},
    {LANGUAGE_zh_TW, Generic<1>},
    {LANGUAGE_zh_HK, Generic<1>},
    {LANGUAGE_de_DE, Generic<5>},
    {LANGUAGE_es_ES, Generic<4>},
    {LANGUAGE_es_MX, Generic<4>},
    {LANGUAGE_es_US, Generic<4>},
    {LANGUAGE_fr_FR, Generic<6>},
    {LANGUAGE_fr_CA, Generic<6>},
    {LANGUAGE_it_IT, Generic<2>},
    {LANGUAGE_nl_NL, Generic<9>},
    {LANGUAGE_pt_PT, Generic<3>},
    {LANGUAGE_pt_BR, Generic<3>},
    {LANGUAGE_el_GR, Generic<0x80000001>},
    {LANGUAGE_tr_TR, Generic<17>},
    {LANGUAGE_ru_RU, Generic<1>},
    {LANGUAGE_ja_JP, Generic<1>},
    {LANGUAGE_hi_IN, Generic<1>},
    {LANGUAGE_pl_PL, Generic<7>},
    {LANGUAGE_ro_RO, Generic<0>},
    {LANGUAGE_hu_HU, Generic<0>},
    {LANGUAGE_cs_CZ, Generic<11>},
    {LANGUAGE_da_DK, Generic<12>},
    {LANGUAGE_sv_SE, Generic<14>},
    {LANGUAGE_fi_FI, Generic<13>},
    {LANGUAGE_nb_NO, Generic<15>},
    {LANGUAGE_sk_SK, Generic<16>},
    {LANGUAGE_vi_VN, Generic<18>},
    {LANGUAGE_th_TH, Generic<1>},
    {LANGUAGE_id_ID, Generic<1>},
    {LANGUAGE_ms_MY, Generic<1>},
    {LANGUAGE_en_US_dict, Own<european::CDictionaryUSEnglish>},
};

}

std::uint32_t Create(std::unique_ptr<frontend::ILanguageDependent>& object, frontend::Context& context, _eTypeLanguage language)
{
    object.reset();
    const auto found = std::ranges::find(kLanguages, language, &Language::id);
    if (found == std::end(kLanguages))
        return kLanguageUnknown;
    object = found->make(context);
    return object ? 0 : kLanguageNotMade;
}

}
