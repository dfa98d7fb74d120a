#include "korean/text/types/engine_record.h"

namespace qlv::korean {

std::string start_dir = "/home/tts/";

}
