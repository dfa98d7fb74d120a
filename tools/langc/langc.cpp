// Makes the data file of a language from its sources, see data/README.md:
//
//     langc en_US qlv_en_US.lng data/en_US [FOLDER...]
#include "datakit/files.h"
#include "langc/compile.h"

#include <cstdio>
#include <exception>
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
        datakit::SaveFile(argv[2], langc::CompileLocale(argv[1], std::vector<std::filesystem::path>(argv + 3, argv + argc)));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "langc: %s\n", error.what());
        return 1;
    }
}
