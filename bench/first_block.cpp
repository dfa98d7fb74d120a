// A host that speaks the first block of a text and is gone, for start_bench: first_block xx_YY_Lnn TEXT. A program of its own,
// so that only the engine is loaded with it.
#include <qlv/qlv.h>

#include <array>
#include <cstdint>
#include <cstdlib>
#include <string>

#include <unistd.h>

int main(int argc, char** argv)
{
    if (argc != 3)
        return EXIT_FAILURE;
    const std::string voice = argv[1], letter = voice.substr(6, 1);
    const auto number = static_cast<std::uint32_t>(std::atoi(voice.c_str() + 7));
    std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
    if (QLVSetVoice(0, QLV_VOICES, '/', voice.substr(0, 2).c_str(), voice.substr(3, 2).c_str(), letter.c_str(), number) != QLV_OK ||
        QLVInitialize() != QLV_OK || QLVInputText(argv[2]) != QLV_OK)
        return EXIT_FAILURE;
    std::uint32_t result = 0;
    while ((result = QLVSynthesize(block.data())) == QLV_CHUNK_END)
        continue;
    if (result == QLV_OK && write(STDOUT_FILENO, block.data(), sizeof block) > 0)
        std::_Exit(EXIT_SUCCESS);
    return EXIT_FAILURE;
}
