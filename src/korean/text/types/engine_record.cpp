#include "korean/text/types/engine_record.h"

namespace qlv::korean {

const std::uint8_t valid_speaker[kSpeakers] = {1};

// Until a voice is loaded; callers of the exported functions may rely on it.
std::string start_dir = "/home/tts/";

}
