// Writes the model files of a statistical voice: decision trees (".dt"), the texts
// of their questions (".qs") and the distributions at their leaves (".am").
#pragma once

#include "datakit/byte_writer.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::datakit {

struct VoiceQuestion
{
    std::string name;
    std::vector<std::string> patterns;  // '*' any text, '?' one character
};
bool Fits(std::string_view pattern, std::string_view label);

// A child is a leaf (a pdf's number, from 1) or, at 0 and below, a node's id.
struct VoiceNode
{
    int id = 0;                // 0 for the root, then -1, -2, ...
    std::size_t question = 0;  // in the stream's questions
    int no = 0;
    int yes = 0;
};

struct VoiceTree
{
    int state = 2;                         // 2 to 6
    std::vector<VoiceNode> nodes;          // a parent before its children
    std::vector<std::vector<float>> pdfs;  // means, then precisions; log F0: a pair for each window, then the voiced weight
};

struct VoiceStream
{
    std::vector<VoiceQuestion> questions;
    std::vector<VoiceTree> trees;
};

struct VoiceModel
{
    VoiceStream durations;
    std::array<VoiceStream, 3> parameters;         // spectrum, log F0, bands
    std::array<std::vector<float>, 3> variances;   // global: means, then precisions; the last ones may be empty
};

struct VoiceFiles
{
    Bytes trees, tokens, pdfs;
};

// Compact pdfs are 16-bit floats, quantized ones bytes into codebooks.
enum class VoiceForm { Compact, Quantized };

// Throws std::runtime_error for a voice that the format can't hold.
VoiceFiles WriteVoice(const VoiceModel& voice, VoiceForm form = VoiceForm::Compact);

}
