// Notices in capitals: "CALL US NOW".
#pragma once

namespace qlv::frontend {

class CLanguageData;
class CUtterance;

// In a sentence without small letters capitals tell nothing: "US" is "us" there, "VI SES" isn't "6 ses". Gives small letters
// to its words, but for those that can only be abbreviations.
void SoftenShouting(CUtterance& utterance, const CLanguageData& data);

}
