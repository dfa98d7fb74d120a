/*
 * Turns rules about phonemes into the input of CLetterRules by giving each phoneme name a private
 * letter. Vowels are first merged by their last digit, then the class lines are rewritten in those
 * letters and the syllable lines become rules that answer "1". After compiling, the letters of the
 * trees are replaced by the phoneme names.
 */
#include "langkit/syllables.h"

#include "langkit/letter_rules.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <iterator>

namespace qlv::langkit {

using namespace datakit;

// Rules about phonemes are rules about letters, when each phoneme has a letter of its own:
// one that no language writes, in the order of the names.
LetterTrees CompileSyllables(const std::vector<SourceSection>& sections, const std::set<std::string>& phonemes)
{
    constexpr std::uint32_t kFirstLetter = 0xE000;
    const auto isVowel = [](const std::string& name) { return util::IsAsciiDigit(name.back()); };

    // Vowels that share a last digit become one name, so "AH0" and "EH0" are both "V0". Classes in
    // the source have to use these merged names to be found.
    std::set<std::string> names;
    for (const std::string& name : phonemes)
        names.insert(isVowel(name) ? std::string("V") + name.back() : name);
    // The letter is the place in the sorted set added to kFirstLetter: with B, V0 and V1, V1
    // becomes 0xE002. The set must not change from here on, or letters would move.
    const auto letterOf = [&](std::set<std::string>::const_iterator name) {
        std::string letter;
        util::AppendCharacter(letter, kFirstLetter + static_cast<std::uint32_t>(std::distance(names.cbegin(), name)));
        return letter;
    };

    SourceSection classes{.number = 1, .title = "classes", .lines = {{1, "V", "", true}, {1, "C", "", true}}};
    for (auto name = names.cbegin(); name != names.cend(); ++name)
        classes.lines[isVowel(*name) ? 0 : 1].right += letterOf(name) + " ";
    SourceSection ends{.number = 1, .title = "letters", .lines = {}};
    for (const SourceSection& section : sections)
        for (SourceLine line : section.lines)
        {
            if (section.title == "classes")
            {
                std::string letters;
                for (const std::string& word : SplitWords(line.right))
                    letters += (names.contains(word) ? letterOf(names.find(word)) : word) + " ";
                line.right = letters;
                classes.lines.push_back(line);
            }
            else if (section.title != "syllables" || line.has_right)
                throw SourceError(line.number, "expected [classes] or [syllables], and in the latter a sound behind which a syllable ends");
            else
                ends.lines.push_back({line.number, line.left, "1", true});
        }
    ends.lines.push_back({kLinesPerSource, "V C", "0", true});

    LetterTrees trees = CLetterRules({classes, ends}, {"0", "1"}).Compile();
    // The names go in by the order that letterOf counted in, so place n belongs to the letter
    // kFirstLetter + n.
    trees.letters.assign(names.begin(), names.end());
    for (LetterTrees::Question& question : trees.questions)
        question.letter = 'P';  // asks for phonemes around, not for letters
    return trees;
}

}
