// From mel-cepstrum to the spectral envelope: the log amplitude and the minimum
// phase of each FFT bin.
#pragma once

#include "config/config.h"
#include "synth/vocoder_constant.h"

#include <cstddef>
#include <vector>

namespace qlv::synth {

template<class Numbers>
class CEnvelope
{
public:
    using Value = typename Numbers::Value;
    using Factor = typename Numbers::Factor;

    // `warping` is that of the cepstra, which have `coefficients` values.
    CEnvelope(const VocoderConstant<Numbers>& constant, float warping, std::size_t coefficients, const _TypeCtrlParam& control);

    // Writes bins 0 to N / 2.
    void Compute(const float* cepstrum, Value* logAmplitude, Value* phase) const;

private:
    const VocoderConstant<Numbers>& m_constant;
    std::size_t m_coefficients;

    // Undoing the warping and smoothing are linear, so they are multiplied out: a
    // row for each coefficient, then what the voice's equaliser adds.
    std::size_t m_width;
    std::vector<Factor> m_rows;
};

extern template class CEnvelope<FloatNumbers>;
extern template class CEnvelope<FixedNumbers>;

}
