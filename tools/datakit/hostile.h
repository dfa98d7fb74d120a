// Attacks a loader with damaged files. Give it the bytes of a sound file and a
// function that loads bytes and, if they were accepted, uses the result once (see
// datakit/stream.h for loaders that read from a stream):
//
//     datakit::AttackLoader(WriteTrees(...), [](std::span<const std::byte> file) {
//         CTree tree;
//         if (tree.Load(file) == 0)
//             tree.Find("word");
//     });
//
// The function may refuse a file or accept it, but must come back. The test earns
// its keep in the build with sanitizers.
#pragma once

#include <cstddef>
#include <functional>
#include <span>

namespace qlv::datakit {

using Loader = std::function<void(std::span<const std::byte>)>;

// Cuts the file at every length, sets single bytes to telling values and whole
// words to huge ones, and scatters random damage. Always the same files. Beyond
// 4000 bytes it cuts, and beyond 800 bytes it damages, only samples of all places:
// so let the file be small.
void AttackLoader(std::span<const std::byte> file, const Loader& load);

}
