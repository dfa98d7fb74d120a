#include "datakit/files.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

namespace qlv::datakit {

namespace {

std::filesystem::path Unfinished(std::filesystem::path path) { return path += ".unfinished"; }

}

std::string LoadFile(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("can't read " + path.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

void SaveFile(const std::filesystem::path& path, const Bytes& bytes)
{
    const std::filesystem::path unfinished = Unfinished(path);
    std::ofstream out(unfinished, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out)
        throw std::runtime_error("can't write " + path.string());
    std::filesystem::rename(unfinished, path);
}

void CopyFile(const std::filesystem::path& from, const std::filesystem::path& to)
{
    std::filesystem::copy_file(from, Unfinished(to), std::filesystem::copy_options::overwrite_existing);
    std::filesystem::rename(Unfinished(to), to);
}

}
