// Writes the word dictionary of Japanese, as lang/eastasian/japanese_dictionary.h explains it.
#pragma once

#include "datakit/byte_writer.h"

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::datakit {

struct JapaneseDictionary
{
    struct Class
    {
        std::uint8_t tag = 0;            // part of speech
        std::uint16_t unknown_cost = 0;  // a tenth of what each character of an unknown word costs; 65535: none is of this class
    };
    struct Word
    {
        std::string text;                // one to six characters of 3 bytes
        std::uint8_t word_class = 0;
        std::uint8_t cost = 0;           // 0 is `low`, 255 `high`
    };

    std::uint16_t low = 0, high = 255;
    std::vector<Class> classes;
    // For each class, the sentence's beginning and its end in front: the costs of each behind.
    std::vector<std::vector<std::uint16_t>> connections;
    std::vector<Word> words;
};

Bytes WriteJapaneseDictionary(JapaneseDictionary dictionary);

}
