// KTagger: what the rest of the text side knows of the analyser and the tagger. A sentence
// goes in with its eojeols, a list of morphemes with one tag each comes out.
//
//   pre_tagging, names   parts whose tags are known beforehand
//   segmentation         an eojeol into Hangul runs, numbers, signs
//   engine and rules     Hangul runs into morphemes
//   analyses             which of them fit together
//   path_tagging         the most likely analysis of each eojeol
//   post_rules           and exceptions from it
#pragma once

#include "korean/text/codes/data_files.h"
#include "korean/text/ktagger/koma.h"
#include "korean/text/ktagger/path_tagging.h"
#include "korean/text/ktagger/results.h"
#include "korean/text/types/eojeols.h"

#include <memory>
#include <string_view>

namespace qlv::korean {

// The dictionaries are shared by the whole process. 1 for success; a second load without an
// end between them answers 0 and changes nothing.
int LoadKTaggerEngine(const DataFiles& files);
int EndKTaggerEngine();

// What one caller needs to tag sentences, one after the other. Large: keep it for the next.
struct KTaggerInstance
{
    std::unique_ptr<KomaInstance> koma = Koma_Create();
    CResultBuffer results;
    CPathTagger path;
};
std::unique_ptr<KTaggerInstance> CreateKTaggerInstance();

// Writes the morphemes of the sentence; answers 0 with an empty list when no dictionaries are
// loaded. The eojeols get their texts; `merge` is told when two of them become one, and may
// be null.
using MergeCallback = void (*)(KomaInput& kept, KomaInput& absorbed);
int GetKoreanTaggingResult(KTaggerInstance& instance, std::string_view sentence, EojList& eojeols, TaggedList& morphs,
                           MergeCallback merge);

// Whether a KS text is listed as this noun, NQ or NCN, and as nothing that could end a word.
bool IsWordInDictionary(std::string_view word, std::string_view tag);

}
