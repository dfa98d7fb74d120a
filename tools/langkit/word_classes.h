// Classes of words and what they cost behind each other, made few enough for the engine.
#pragma once

#include <cstdint>
#include <vector>

namespace qlv::langkit {

// What a class costs behind each other one: a row for each, with the classes in front. Class 0
// is the beginning and the end of a sentence.
using ConnectionTable = std::vector<std::vector<float>>;

struct WordClass
{
    std::uint32_t behind = 0;  // the row that tells its costs behind others
    std::uint32_t before = 0;  // ... and the one that others ask for: "一本" begins as a number and ends as a counter
    std::uint8_t tag = 0;      // the part of speech
    std::uint32_t family = 0;  // only classes of one family are merged, and they share their tag

    bool operator==(const WordClass&) const = default;
};

struct MergedClasses
{
    std::vector<std::uint32_t> merged;  // for each class, its new number from 0
    std::vector<std::uint8_t> tags;     // of the new classes
    ConnectionTable costs;              // behind each new class, the beginning (a row) and the end (a column)
};

// Joins those that are most alike until there are at most `most`.
MergedClasses MergeClasses(const std::vector<WordClass>& classes, const ConnectionTable& connections, std::size_t most);

}
