/*
 * Loads letter trees by rearranging the file into the layout that the shared tree loader reads.
 * The tables are first cut out in the order of the file, then joined behind a header that also
 * states the two name widths.
 */
#include "mandarin/analysis/letter_tree.h"

#include "util/byte_reader.h"

#include <cstdint>
#include <initializer_list>
#include <vector>

namespace qlv::mandarin {

// The file holds the same tables as other letter-to-sound trees, in another order and
// without the width of the names.
bool CART_Model::Load(std::span<const std::byte> file)
{
    constexpr std::uint32_t kLetterWidth = 3, kPhonemeWidth = 10, kQuestionSize = 34, kRootSize = 4, kNodeSize = 8;

    util::CByteReader in(file);
    std::uint32_t letters = 0, phonemes = 0, questions = 0, nodes = 0;
    if (!in.Read(letters) || !in.Read(phonemes) || !in.Read(questions) || !in.Read(nodes))
        return false;
    std::span<const std::byte> letterTable, phonemeTable, questionTable, rootTable, nodeTable;
    // The sizes are computed in 64 bits: 0x20000000 nodes of 8 bytes would wrap to 0 in 32 bits
    // and pass as an empty table.
    if (!in.Take((std::uint64_t{letters} + 1) * kLetterWidth, letterTable) || !in.Take((std::uint64_t{phonemes} + 1) * kPhonemeWidth, phonemeTable) ||
        !in.Take(std::uint64_t{questions} * kQuestionSize, questionTable) || !in.Take(std::uint64_t{letters} * kRootSize, rootTable) ||
        !in.Take(std::uint64_t{nodes} * kNodeSize, nodeTable))
        return false;

    const std::uint32_t header[] = {letters, phonemes, nodes, questions, kLetterWidth, kPhonemeWidth};
    std::vector<std::byte> trees;
    for (const auto part : std::initializer_list<std::span<const std::byte>>{std::as_bytes(std::span(header)), rootTable, nodeTable,
                                                                            questionTable, letterTable, phonemeTable})
        trees.insert(trees.end(), part.begin(), part.end());
    if (!m_trees.Load(trees))
        return false;
    // Set only after the shared loader has accepted the tables.
    m_isLoaded = true;
    return true;
}

}
