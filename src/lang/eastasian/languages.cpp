#include "lang/eastasian/languages.h"

#include "lang/eastasian/cantonese.h"
#include "lang/eastasian/japanese.h"
#include "lang/eastasian/korean.h"
#include "lang/eastasian/mandarin.h"
#include "lang/eastasian/taiwan.h"

namespace qlv::eastasian {
namespace {

using namespace frontend;

constexpr LanguageMaker kMakers[] = {
    {LANGUAGE_ja_JP, Own<CJapanese>},
    {LANGUAGE_ko_KR, Own<CKorean>},
    {LANGUAGE_zh_CN_classes, Own<CCNChinese>},
    {LANGUAGE_zh_HK, Own<CHKCantonese>},
    {LANGUAGE_zh_TW, Own<CTWChinese>},
};

}

constinit const std::span<const LanguageMaker> kLanguages = kMakers;

}
