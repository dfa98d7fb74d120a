// Makes the data file of a language from its sources, see data/README.md:
//
//     langc en_US qlv_en_US.lng data/en_US [FOLDER...]
#include "langc/compile.h"

#include <cstdio>
#include <exception>
#include <fstream>
#include <stdexcept>
#include <vector>

using namespace qlv;

int main(int argc, char** argv)
{
    if (argc < 4)
    {
        std::fprintf(stderr, "usage: langc LOCALE OUTPUT FOLDER...\n");
        return 2;
    }
    try
    {
        const datakit::Bytes file = langc::CompileLocale(argv[1], std::vector<std::filesystem::path>(argv + 3, argv + argc));
        std::ofstream out(argv[2], std::ios::binary);
        out.write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
        if (!out.flush())
            throw std::runtime_error(std::string("can't write ") + argv[2]);
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "langc: %s\n", error.what());
        return 1;
    }
}
