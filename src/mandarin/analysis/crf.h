// A linear-chain conditional random field: labels each element of a sequence by its
// features and by the label before it.
#pragma once

#include "mandarin/containers.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>

namespace qlv::mandarin {

struct CRF_Model
{
    MyVector<std::string> labelNames;
    std::size_t defaultLabel = 0;  // stands before and behind each sequence
    MyMap featureIds;

    // By feature: the labels it speaks for, and by which factor.
    MyVectorAddr<std::pair<std::uint8_t, float>> featureLabels;

    // By the former label times the number of labels, plus the label itself.
    MyVector<float> edges;
};

// The ".pb" file. Answers 0, or -1 for a damaged one; then the model is unchanged.
int LoadCRF(CRF_Model& model, std::span<const std::byte> file);

// The best label for each element, of which each has a list of features. Answers how
// probable they are. The model must have been loaded.
float EvalCRF(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::string>& labels);

// The same for models of three labels: weighs each label after the first by `prior`, and
// tells how probable the labels were at each element, given those before it.
float EvalCRFPB(const CRF_Model& model, const MyVectorAddr<std::string>& sequence, MyVector<std::array<float, 3>>& probabilities,
                MyVector<std::string>& labels, std::span<const float, 3> prior);

}
