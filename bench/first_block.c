/* A host that speaks the first block of a text and is gone, for start_bench: first_block xx_YY_Lnn TEXT. In C, so that only
   the engine is loaded with it. */
#include <qlv/qlv.h>

#include <stdint.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

int main(int argc, char** argv)
{
    if (argc != 3 || strlen(argv[1]) != strlen("en_US_f00"))
        return EXIT_FAILURE;
    const char* const voice = argv[1];
    const char language[] = {voice[0], voice[1], 0}, country[] = {voice[3], voice[4], 0}, letter[] = {voice[6], 0};
    const uint32_t number = (uint32_t)atoi(voice + 7);
    if (QLVSetVoice(0, QLV_VOICES, '/', language, country, letter, number) != QLV_OK || QLVInitialize() != QLV_OK ||
        QLVInputText(argv[2]) != QLV_OK)
        return EXIT_FAILURE;

    int16_t block[QLV_BLOCK_SAMPLES];
    uint32_t result = QLV_CHUNK_END;
    while (result == QLV_CHUNK_END)
        result = QLVSynthesize(block);
    if (result == QLV_OK && write(STDOUT_FILENO, block, sizeof block) > 0)
        _Exit(EXIT_SUCCESS);
    return EXIT_FAILURE;
}
