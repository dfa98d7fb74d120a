#include "frontend/labels/tonal_label.h"

namespace qlv::frontend {

bool IsHidden(const CLabelCursor& at, LabelField count)
{
    const bool isOfSyllable = count == A3 || count == C3;
    if (isOfSyllable && at.Syllable()->m_position != 1)
        return false;
    const CPhoneme* const phoneme = count == A3 || count == D2 ? at.Word()->m_first_phoneme : at.Word()->m_last_phoneme;
    return phoneme && phoneme->m_prev && IsPause(phoneme->m_prev->m_id);
}

}
