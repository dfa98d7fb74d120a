// Says a recorded diphone higher or lower.
#pragma once

#include "unitkit/diphone_recordings.h"

namespace qlv::unitkit {

// `left` and `right`: how much higher each half becomes. Both last as long as before.
DiphoneRecording ChangePitch(const DiphoneRecording& recording, double left, double right);

}
