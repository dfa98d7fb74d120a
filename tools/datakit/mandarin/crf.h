// Writes the models of phrase breaks that mandarin::LoadCRF reads: ".pb" files.
#pragma once

#include "datakit/byte_writer.h"

#include <map>
#include <string>
#include <vector>

namespace qlv::datakit {

struct CrfFeature
{
    std::string name;                      // "@@@edge=X" stands for the label X before
    std::map<std::string, float> weights;  // for the labels that the feature speaks for or against
};

// Throws std::invalid_argument for names of more than 255 bytes, and for weights of labels
// that aren't listed.
Bytes WriteCrf(const std::vector<std::string>& labels, const std::vector<CrfFeature>& features);

}
