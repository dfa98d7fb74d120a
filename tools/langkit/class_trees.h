// Compiles the two small trees that Hindi keeps for itself, for lang/asian/class_tree.h: the
// sections [breaks] and [accents] of trees.txt, see data/README.md.
#pragma once

#include "datakit/byte_writer.h"
#include "langkit/source.h"

namespace qlv::langkit {

// Throws SourceError.
datakit::Bytes CompileClassTrees(const SourceSection& breaks, const SourceSection& accents);

}
