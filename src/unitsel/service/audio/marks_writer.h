// Writes a file that tells when sentences, words, visemes and marks of a request are heard.
#pragma once

#include "unitsel/service/audio/audio.h"

#include <fstream>

namespace qlv::unitsel {

class TMarkWritter final : public IADEventListener
{
public:
    // Creates the file, or replaces it. When that fails the writer stays silent.
    explicit TMarkWritter(const char* path);
    ~TMarkWritter() override;  // completes the file

    void onEvent(IAudioDestination* source, std::uint32_t id, void* data, long value) override;

private:
    std::ofstream m_file;
};

}
