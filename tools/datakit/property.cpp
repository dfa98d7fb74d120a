#include "datakit/property.h"

namespace qlv::datakit {

Bytes WriteProperties(const Properties& properties)
{
    // Offsets count from behind the number of entries.
    CByteWriter entries, texts;
    const auto add = [&](const std::string& text) {
        entries.U32(static_cast<std::uint32_t>(8 * properties.size() + texts.Size()));
        texts.TextZ(text);
    };
    for (const auto& [key, value] : properties)
    {
        add(key);
        if (value)
            add(*value);
        else
            entries.U32(0);
    }
    while (texts.Size() % 4 != 0)
        texts.U8(0);

    CByteWriter file;
    file.U32(static_cast<std::uint32_t>(4 + entries.Size() + texts.Size()));
    file.U32(static_cast<std::uint32_t>(properties.size()));
    file.Append(entries.Get());
    file.Append(texts.Get());
    return file.Take();
}

}
