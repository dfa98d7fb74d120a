#include "datakit/ogg_opus.h"

#include <opusenc.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

namespace qlv::datakit {

Bytes WriteOggOpus(std::span<const std::int16_t> samples, std::int32_t sampleRate, std::int32_t bitrate)
{
    constexpr std::size_t kPiece = 1'000'000;
    constexpr OpusEncCallbacks kIntoMemory = {
        [](void* bytes, const unsigned char* data, opus_int32 size) {
            const auto page = std::as_bytes(std::span(data, static_cast<std::size_t>(size)));
            static_cast<Bytes*>(bytes)->insert(static_cast<Bytes*>(bytes)->end(), page.begin(), page.end());
            return 0;
        },
        [](void*) { return 0; },
    };

    Bytes file;
    const std::unique_ptr<OggOpusComments, void (*)(OggOpusComments*)> comments(ope_comments_create(), ope_comments_destroy);
    int error = OPE_OK;
    const std::unique_ptr<OggOpusEnc, void (*)(OggOpusEnc*)> encoder(
        ope_encoder_create_callbacks(&kIntoMemory, &file, comments.get(), sampleRate, 1, 0, &error), ope_encoder_destroy);
    bool works = encoder && ope_encoder_ctl(encoder.get(), OPUS_SET_BITRATE(bitrate)) == OPE_OK;
    for (; works && !samples.empty(); samples = samples.subspan(std::min(samples.size(), kPiece)))
        works = ope_encoder_write(encoder.get(), samples.data(), static_cast<int>(std::min(samples.size(), kPiece))) == OPE_OK;
    if (!works || ope_encoder_drain(encoder.get()) != OPE_OK)
        throw std::runtime_error("can't pack a recording with Opus");
    return file;
}

}
