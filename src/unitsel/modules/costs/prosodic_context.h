// Where each diphone of a sentence stands: in its word, and between stresses and pauses.
#pragma once

#include "unitsel/modules/units.h"

#include <algorithm>
#include <ranges>

namespace qlv::unitsel {

// One way through the sentence. Forward it looks at left phones, back at right ones.
class CProsodicPass
{
public:
    explicit CProsodicPass(bool forward) : m_forward(forward) {}

    // Fills the target's fields of this way. The pause type counts if the phone is silent.
    void Visit(TTargetData& target, PauseType pause);

private:
    const bool m_forward;
    unsigned m_word = 1;         // units since the last word break
    unsigned m_vowel = 7;        // ... since the last vowel
    unsigned m_stress = 0;       // of the last stressed phone
    unsigned m_stressVowels = 15;  // vowels since then
    unsigned m_pause = PAUSE_none;
    unsigned m_pauseVowels = 15;
};

// Each layer has a `target` and the `pauseType` of a phrase that ends there.
template<class Layers>
void calcProsodicContext(Layers&& layers)
{
    CProsodicPass forward(true), backward(false);
    for (auto& layer : layers)
        forward.Visit(layer.target, PAUSE_affirmative);
    for (auto& layer : std::views::reverse(layers))
        backward.Visit(layer.target, std::max(layer.pauseType, PAUSE_comma));
}

}
