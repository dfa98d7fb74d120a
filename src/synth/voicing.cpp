/*
 * Tells from a label whether its phone is voiced, unvoiced or left to the model. _GetVocalSound
 * first asks the facts of the language, which may leave every phone to the model. Otherwise it
 * cuts out the text behind the first dash and looks it up in two lists, the voiced one before the
 * open one; a phone in neither is unvoiced.
 */
#include "synth/model.h"

#include "config/language_facts.h"

#include <algorithm>
#include <span>

namespace qlv::synth {
namespace {

using Names = std::span<const std::string_view>;

_etypeVOICE Rule(std::string_view phone, Names voiced, Names open)
{
    if (std::ranges::find(voiced, phone) != voiced.end())
        return VOICE_voiced;
    return std::ranges::find(open, phone) != open.end() ? VOICE_by_model : VOICE_unvoiced;
}

constexpr std::string_view kKoreanVoiced[] = {"aa", "ax", "ow", "uw", "eh", "iy", "ey", "ui", "ja", "jx",
                                              "jh", "je", "jo", "ju", "wa", "wh", "wx", "we", "wi", "ww"};
constexpr std::string_view kKoreanOpen[] = {"g",  "d",  "b",  "n",  "m",  "l",  "r", "z",
                                            "zh", "hi", "hh", "nx", "nn", "mx", "lx"};
constexpr std::string_view kEnglishVoiced[] = {
    "d",  "g",  "l",  "r",  "w",  "y",  "z",  "aa", "ae", "ah", "ao", "aw", "ax", "ay", "eh",
    "er", "ey", "ih", "ix", "iy", "ow", "oy", "uh", "uw", "el", "em", "en", "axr"};
constexpr std::string_view kEnglishOpen[] = {"b", "v", "m", "n", "dh", "dx", "jh", "ng"};

}

_etypeVOICE _GetVocalSound(std::string_view label, std::uint32_t language)
{
    const config::VoicedPhonemes voiced = config::FactsOf(static_cast<_eTypeLanguage>(language)).voiced;
    if (voiced == config::VoicedPhonemes::ByModel)
        return VOICE_by_model;
    const bool korean = voiced == config::VoicedPhonemes::Korean;
    const std::size_t dash = label.find('-');
    // Korean phones may also end at ':' or '@'. Without a dash the search starts at 0, but the
    // next check refuses whatever it finds. In English "s-aa+t" gives "aa".
    const std::size_t end = label.find_first_of(korean ? ":+@" : "+", dash == std::string_view::npos ? 0 : dash + 1);
    if (dash == std::string_view::npos || end == std::string_view::npos)
        return VOICE_unvoiced;
    const std::string_view phone = label.substr(dash + 1, end - dash - 1);
    return korean ? Rule(phone, kKoreanVoiced, kKoreanOpen) : Rule(phone, kEnglishVoiced, kEnglishOpen);
}

}
