#include "mandarin/analysis/analysis.h"

using namespace qlv::mandarin;

void CHINESE_SetAPIs(FrontEndTable* table)
{
    *table = {
        .m_initialize = [] { return kNoTables; },
        .m_process = [] { return kNoTables; },
        .m_reset = LinguisticAnalysis_Reset,
        .m_finalize = LinguisticAnalysis_Reset,
    };
}
