#include "korean/text/types/engine_record.h"

namespace qlv::korean {

const std::uint8_t valid_speaker[kSpeakers] = {1};

std::string start_dir = "/home/tts/";

}
