// Writes the files of the Korean analyser and tagger (src/korean/text/ktagger). All texts in
// here are UTF-8.
#pragma once

#include "datakit/korean/dictionary.h"
#include "korean/text/ktagger/tags.h"

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace qlv::datakit {

struct Morphology
{
    struct Morpheme
    {
        korean::PosSet pos = 0;
        korean::Features features = 0;
        std::map<int, double> probabilities = {};  // logarithms, by tag
    };
    // Besides morphemes: an ending with the auxiliary that may follow it, written together
    // (p_sevv or p_sevj), and morphemes that never follow each other, as "너_NPP+가_JCS" (p_sdb).
    std::map<std::string, Morpheme> morphemes = {};

    // Which tag may stand behind which: earlier, later. SPACE is the edge of an eojeol.
    // Looser ones count when nothing else explains an eojeol.
    enum Strength : std::uint8_t { Never = 0, Strict = 0b0011, Loose = 0b1100, Always = 0b1111 };
    std::map<std::pair<int, int>, Strength> connections = {};
    // Stronger than that: "text_TAGtext_TAG", "TAGtext_TAG" or "text_TAGTAG", then S or L.
    std::map<std::string, bool> connectionExceptions = {};

    struct Part
    {
        std::string text;
        korean::tag::Id tag;
        std::uint8_t nameCode = 2;
    };
    struct PreAnalysis
    {
        bool isFree = false;  // counts whatever stands behind the text
        std::vector<Part> parts;
    };
    std::map<std::string, PreAnalysis> preAnalyses = {};
    std::map<std::string, std::uint8_t> names = {};  // see korean::NameClass

    // Logarithms of how often a tag comes, and comes behind another one: in the next eojeol
    // or in the same.
    std::map<int, double> tags = {};
    std::map<std::pair<int, int>, double> tagsBetween = {}, tagsInside = {};

    // Rewrites what the tagger chose for an eojeol, see korean/text/ktagger/post_rules.h.
    struct PostRule
    {
        enum Key { Eojeol, FirstMorph, LastTag };
        Key keyKind = Eojeol;
        std::string key = {};
        char kind = 'a';
        std::string match = {}, replacement = {};
        struct Neighbour
        {
            bool isNot = false;
            char test = 'd';
            char operand = 'd';
            std::string text = {};
        };
        Neighbour previous = {}, next = {};
    };
    std::vector<PostRule> postRules = {};
};

// Throws std::invalid_argument for what doesn't fit the format.
KoreanFiles WriteMorphology(const Morphology& morphology);

}
