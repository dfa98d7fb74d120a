#include "datakit/save_file.h"

#include <fstream>
#include <stdexcept>

namespace qlv::datakit {

void SaveFile(const std::filesystem::path& path, const Bytes& bytes)
{
    std::filesystem::path unfinished = path;
    unfinished += ".unfinished";
    std::ofstream out(unfinished, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out)
        throw std::runtime_error("can't write " + path.string());
    std::filesystem::rename(unfinished, path);
}

}
