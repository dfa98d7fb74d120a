// How the phonemes of one language are spoken with the phones of another's voice. People
// write it as data/README.md tells under "voice.txt".
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::voicebuild {

struct Recipe
{
    enum class Join { None, Blend, Row };  // one phone, a mixture, or one after the other

    std::string phone = {};      // alone, or the first of two
    std::string other = {};      // the second
    std::string last = {};       // the third, of three in a row
    Join join = Join::None;
    std::string prosody = {};    // whose pitch, voicing and length it has, if another's
    std::string before = {}, after = {};  // neighbours that it sounds as if beside
    float share = 0.5f;          // of the second in a mixture
    float formant = 0, goal = 0; // Hz: the second formant moves from here to there
    float level = 0;             // dB
    float length = 1;

    bool operator==(const Recipe&) const = default;
};

// One way, or one for unstressed and one for stressed syllables.
using Recipes = std::vector<Recipe>;

// Reads "e~i", "a1 x0.85 | a1" and the like. Throws std::runtime_error for anything else.
Recipes ParseRecipes(std::string_view text);

// What a sound written in IPA does with the voice.
enum class SoundKind { Vowel, Voiced, Voiceless };
SoundKind KindOf(std::string_view ipa);

// Finds recipes for sounds written in IPA, marks of length, nasality and the like included.
// Two sounds, as those of a diphthong, follow each other.
class CIpaRecipes
{
public:
    explicit CIpaRecipes(std::map<std::string, Recipes, std::less<>> sounds);

    // Throws std::runtime_error for a sound that isn't known.
    Recipes Find(std::string_view ipa) const;

private:
    std::map<std::string, Recipes, std::less<>> m_sounds;  // without the arc over "ts"
};

}
