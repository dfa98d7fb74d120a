// How long and how high a voice expects phones to be.
#pragma once

#include "unitsel/modules/costs/hts_trees.h"
#include "unitsel/modules/units.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::unitsel {

// What the label of a phone tells. Texts that don't apply are empty, such numbers -1.
struct THTSProsodyModelData
{
    std::string prevPrevPhone, prevPhone, phone, nextPhone, nextNextPhone;
    int phoneFwd = -1, phoneBwd = -1;  // place in the syllable from either end, from 1 on
    int prevSylStressed = -1, prevSylAccent = -1;
    int sylStress = -1, sylAccent = -1, sylPhones = -1;
    int sylFwd = -1, sylBwd = -1;      // place in the word
    std::string sylVowel;
    int nextSylStressed = -1, nextSylAccent = -1;
    std::string prevPOS, curPOS;
    int wordSyls = -1, wordFwd = -1, wordBwd = -1;  // place in the phrase
    std::string nextPOS;
    int pausesToEnd = -1;
    int question = -1;  // 1 in the last word of one

    bool vowel = false;
    unsigned stress = 0;
    bool wordStart = false, wordEnd = false, syllableStart = false, syllableEnd = false, silence = false;

    void get_full(std::string& out) const;  // appends the label
};

class THTSProsodyModel
{
public:
    struct Files
    {
        std::span<const std::byte> durPdf;
        std::string_view durTree;
        std::span<const std::byte> lf0Pdf;
        std::string_view lf0Tree;
    };

    // A part with a missing or damaged file stays empty. The files must outlive the model.
    void loadModelData(Files files);

    // Writes the labels, and predictions as far as the voice has models. `phones` are the
    // voice's, by id.
    void predict(std::span<TProsodyData> sentence, std::span<const TPhoneInfo> phones) const;

    static void generate_full_labels(std::span<TProsodyData> sentence, std::span<const TPhoneInfo> phones);

private:
    CHtsTrees m_durations, m_logF0;
};

}
