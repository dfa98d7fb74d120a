/*
 * Defines the program-wide switches and output targets with their starting values; the streams and
 * the folder name start as null.
 */
#include "config/switches.h"

int gCtrl_bEnabled_PhraseBreak = 1;
int gCtrl_bLimit_ValidVoices = 1;
int gCtrl_bGenerateWordLabel = 0;
int gCtrl_bGeneratePhonemeLabel = 0;
int gCtrl_bDoNotLoadUnitDB = 0;
std::uint32_t gOption_bDoNotILanguageUtteranceBreak = 0;

FILE* gWordLabel_fp = nullptr;
FILE* gPhonemeLabel_fp = nullptr;
FILE* gXML_fp = nullptr;
FILE* gXML_fp_costs = nullptr;
FILE* gJSON_fp = nullptr;
const char* gpszOutputDirName = nullptr;
