// From mel-cepstrum to the spectral envelope: the log amplitude and the minimum
// phase of each FFT bin. All steps between (undoing the frequency warping, the
// transforms, the lifter) are linear, so they are multiplied out once.
#pragma once

#include "api/config.h"
#include "synth/vocoder_constant.h"

#include <memory>
#include <vector>

namespace qlv::synth {

class CEnvelope
{
public:
    // Answers `kept` if it fits these settings, else a new one.
    static std::shared_ptr<const CEnvelope> Get(std::shared_ptr<const CEnvelope> kept, const IVocoderConstant_float& constant,
                                                float warping, int coefficients, const _TypeCtrlParam& control);

    // Writes bins 0 to N / 2.
    void Compute(const float* cepstrum, float* logAmplitude, float* phase) const;

    // The same in Q18 from a cepstrum in Q28.
    void Compute(const std::int32_t* cepstrum, std::int64_t* logAmplitude, std::int64_t* phase) const;

private:
    CEnvelope(const IVocoderConstant_float& constant, float warping, int coefficients, const _TypeCtrlParam& control);
    void AddColumn(const IVocoderConstant_float& constant, const std::vector<double>& cepstrum);

    const IVocoderConstant_float* m_constant;
    float m_warping;
    int m_coefficients;
    std::vector<float> m_equaliser;

    // A column for each coefficient, and one for the equaliser, which always
    // counts once: first the log amplitudes, then the phases.
    std::size_t m_bins;
    std::vector<float> m_columns;
    std::vector<std::int32_t> m_columnsFixed;  // Q24
};

}
