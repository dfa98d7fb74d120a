#include "lang/asian/languages.h"

namespace qlv::asian {
namespace {

using namespace frontend;

constexpr LanguageMaker kMakers[] = {
    {LANGUAGE_hi_IN, Generic<LEXER_plain>},
    {LANGUAGE_id_ID, Generic<LEXER_plain>},
    {LANGUAGE_ms_MY, Generic<LEXER_plain>},
    {LANGUAGE_th_TH, Generic<LEXER_plain>},
    {LANGUAGE_tr_TR, Generic<LEXER_turkish>},
    {LANGUAGE_vi_VN, Generic<LEXER_vietnamese>},
};

}

constinit const std::span<const LanguageMaker> kLanguages = kMakers;

}
