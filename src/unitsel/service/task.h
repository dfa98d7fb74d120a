// One text on its way to speech, and where its speech waits for the host. How a host uses
// tasks is told in unitsel/service.h.
#pragma once

#include "unitsel/service.h"
#include "unitsel/service/audio/audio_tunnel.h"
#include "unitsel/service/task_sink.h"

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

namespace qlv::unitsel {

class IPort;

// The kinds of speech that EngineOutputType names.
enum Coding : std::int32_t
{
    CODING_pcm = 0,
    CODING_wav = 1,
    CODING_silk = 2,
    CODING_opus = 3,
};

enum ContentType : std::int32_t
{
    CONTENT_plain = 0,
    CONTENT_json = 1,
};

// Where a ring of the service has the task.
enum class Stage
{
    Away,
    Waits,
    AtWork,
};

}

struct TTSTask
{
    std::string text;
    qlv::unitsel::ContentType contentType = qlv::unitsel::CONTENT_json;  // the text is read the same way
    qlv::unitsel::Coding coding = qlv::unitsel::CODING_pcm;
    std::int32_t sampleRate = 24000;
    std::int32_t bitrate = 24000;
    float speedRate = 1;  // also how long a channel is
    float f0Rate = 1;
    char locale[32] = "";

    // A rate that nobody speaks at counts as the usual one.
    std::int32_t OutputRate() const { return sampleRate >= 8000 && sampleRate <= 48000 ? sampleRate : 24000; }

    std::atomic<std::int32_t> worker = 0;  // who took it last

    AudioTunnel pcm;
    AudioTunnel encoded;  // only with a coding
    AudioTunnel& Output() { return coding == qlv::unitsel::CODING_pcm ? pcm : encoded; }

    // Each guarded by the mutex of its ring.
    qlv::unitsel::Stage synthesis = qlv::unitsel::Stage::Away;
    qlv::unitsel::Stage transcoding = qlv::unitsel::Stage::Away;

    std::atomic<bool> cancelled = false;    // the rest of the text isn't wanted
    std::atomic<bool> lacksMemory = false;  // the rest of the text couldn't be spoken

    // Of the synthesis worker.
    std::int32_t sentences = 0;
    qlv::unitsel::CTaskSink sink;
    std::mutex portMutex;  // so that nobody stops a port that is being closed
    qlv::unitsel::IPort* port = nullptr;
};
