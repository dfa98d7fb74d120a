// Puts the units of all sentences into the files of a voice.
#pragma once

#include "datakit/korean/dictionary.h"
#include "koreanvoice/unit_cutter.h"

#include <span>

namespace qlv::koreanvoice {

void MakeInventory(std::span<const CutSentence> sentences, datakit::KoreanFiles& files);

}
