// Words and streams that a host may set from outside to change or watch the
// analysis. All start at 0 or null unless they say otherwise.
#pragma once

#include <qlv/export.h>

#include <cstdint>
#include <cstdio>

QLV_C_BEGIN

extern int gCtrl_bEnabled_PhraseBreak;    // starts at 1
extern int gCtrl_bLimit_ValidVoices;      // starts at 1: only known voice numbers are allowed
extern int gCtrl_bGenerateWordLabel;      // write each sentence's words to gWordLabel_fp
extern int gCtrl_bGeneratePhonemeLabel;   // write each sentence's phonemes to gPhonemeLabel_fp
extern int gCtrl_bDoNotLoadUnitDB;
extern std::uint32_t gOption_bDoNotILanguageUtteranceBreak;  // one sentence to the end of the text

// Streams that the host opened and closes.
extern FILE* gWordLabel_fp;
extern FILE* gPhonemeLabel_fp;
extern FILE* gXML_fp;
extern FILE* gXML_fp_costs;
extern FILE* gJSON_fp;
extern const char* gpszOutputDirName;

QLV_C_END
