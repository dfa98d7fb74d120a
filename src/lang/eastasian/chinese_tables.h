// The tables of data/chinese/tables.txt and data/zh_HK/tables.txt that the code asks for, by their numbers there. What
// each holds stands beside it.
#pragma once

#include "frontend/data/lexicon.h"
#include "util/characters.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::eastasian {

enum ChineseTable : std::uint32_t
{
    // dashes
    kClauseBeginnings = 3,
    kClauseEnds = 4,
    kNameEnds = 5,

    // numbers
    kCounted = 10,
    kResults = 11,
    kSport = 12,
    kDays = 13,
    kTelephones = 14,
    kCodes = 15,
    kRooms = 16,
    kModels = 17,
    kShares = 18,
    kDiscounts = 19,
    kEvents = 20,
    kTeams = 21,
    kOccasions = 22,
    kLines = 23,
    kWatts = 24,
    kAmounts = 25,
    kPeriods = 26,
    kUnits = 27,
    kHours = 28,
    kRatios = 29,
    kNotCounted = 71,
    kNoCodes = 72,
    kMobiles = 73,
    kAges = 74,
    kCounting = 75,
    kSureCodes = 76,
    kDurations = 77,

    // 为
    kBeing = 30,
    kDoing = 31,
    kAppointing = 32,
    kRoles = 33,
    kDeeds = 34,
    kKinds = 35,
    kHelped = 36,
    kMeasured = 37,
    kTitles = 38,

    // characters and signs of the mainland
    kBeforeDry = 40,
    kBehindDry = 41,
    kBeforeWork = 42,
    kBehindWork = 43,
    kAddressSigns = 44,
    kSurnames = 45,

    // blanks and waves
    kSaidAlone = 60,
    kDrawnOut = 61,
    kBehindNames = 62,
    kBehindNumbers = 63,
    kBehindAmounts = 64,
    kBehindDollars = 65,
    kBehindEntries = 66,
    kBeforePrices = 67,
    kBeforeDays = 68,
    kBeforeNumbers = 69,
    kConditions = 70,

    // 係 for 喺, only in Cantonese
    kPlaces = 6,
    kPlaceEnds = 50,
    kPlaceParts = 51,
    kCompanions = 52,
    kSubjects = 53,
    kStaying = 54,
    kBetween = 55,
    kMaking = 56,
};

// Whether a table has a word, which is in simplified characters. Those of Taiwan and Hong Kong are in traditional ones.
inline bool IsIn(const frontend::CLexicon& tables, ChineseTable table, const std::string& word)
{
    return tables.Find(table, word) || tables.Find(table, util::TraditionalText(word));
}

// Whether a text begins or ends with a word of a table. The longest decides, also among the exceptions: 支付 is no 支.
// Of Latin letters all together make the word: QQ.
constexpr ChineseTable kNoExceptions{};
bool BeginsWithOneOf(const frontend::CLexicon& tables, ChineseTable table, std::string_view text, ChineseTable exceptions = kNoExceptions);
bool EndsWithOneOf(const frontend::CLexicon& tables, ChineseTable table, std::string_view text, ChineseTable exceptions = kNoExceptions);

}
