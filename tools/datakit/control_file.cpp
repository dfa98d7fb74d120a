#include "datakit/control_file.h"

#include "config/property.h"
#include "datakit/stream.h"

#include <cstdlib>

namespace qlv::datakit {

Bytes WriteControlFile(const ControlFile& file)
{
    config::CProperty properties;
    if (!file.properties.empty())
        properties.Load(OpenBytes(WriteProperties(file.properties)).get());
    config::CConfig config(&properties);
    config.GetArbiter()->m_language = file.language;
    *config.GetCtrlParam() = file.parameters;
    config.SetPatches(file.patches);

    char* text = nullptr;
    std::size_t size = 0;
    FILE* const stream = open_memstream(&text, &size);
    config.SaveCtrlParam(stream);
    std::fclose(stream);
    const auto* const bytes = reinterpret_cast<const std::byte*>(text);
    Bytes written(bytes, bytes + size);
    std::free(text);
    return written;
}

}
