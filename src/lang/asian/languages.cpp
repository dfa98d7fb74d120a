#include "lang/asian/languages.h"

#include "lang/asian/hindi.h"
#include "lang/asian/indonesian.h"
#include "lang/asian/malay.h"
#include "lang/asian/thai.h"
#include "lang/asian/turkish.h"
#include "lang/asian/vietnamese.h"

namespace qlv::asian {
namespace {

using namespace frontend;

constexpr LanguageMaker kMakers[] = {
    {LANGUAGE_hi_IN, Own<CHindi>},
    {LANGUAGE_id_ID, Own<CIndonesian>},
    {LANGUAGE_ms_MY, Own<CMalay>},
    {LANGUAGE_th_TH, Own<CThai>},
    {LANGUAGE_tr_TR, Own<CTurkish>},
    {LANGUAGE_vi_VN, Own<CVietnamese>},
};

}

constinit const std::span<const LanguageMaker> kLanguages = kMakers;

}
