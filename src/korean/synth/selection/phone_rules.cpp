/*
 * Rates how far a unit recorded between other neighbours is from the wanted one, and merges
 * neighbours into a few representatives. `Unit_Replacement_Rule` adds up a distance for each side,
 * taken from `g_PDTable2`. The merging functions change their arguments in place through
 * `Replace`, and `Merge_Rule_SimilarUnits` hands stop codas on to the rule for a lenis coda.
 */
#include "korean/synth/selection/phone_rules.h"

#include "korean/synth/selection/phone_classes.h"

#include <initializer_list>

namespace qlv::korean {

namespace {

struct Replacement
{
    std::string_view phones;
    char by;
};

char Replace(char phone, std::initializer_list<Replacement> rules)
{
    // The first matching rule wins, and its result isn't replaced again.
    for (const auto& [phones, by] : rules)
        if (IsPhoneOf(phone, phones))
            return by;
    return phone;
}

bool EndsPhrase(char phone) { return IsPhoneOf(phone, ";$"); }

}

char Replace_diphthong_By_monothong(char phone)
{
    return Replace(phone, {{"%@EF", 'e'}, {"+=", 'i'}, {"AW", 'a'}, {"I", 'o'}, {"U", 'u'}, {"VY", '^'}});
}

int Unit_Replacement_Rule(const Measures& measures, char prev, char candidatePrev, char centre, char next, char candidateNext)
{
    const auto distance = [&](char a, char b) { return DistanceOf(measures.distances->g_PDTable2, a, b); };
    if (prev == candidatePrev && next == candidateNext)
        return 0;
    const bool areBothFinal = EndsPhrase(next) && EndsPhrase(candidateNext);
    // With a break on the left of both, it costs nothing which break it is.
    if (IsBreak(prev) && IsBreak(candidatePrev))
        return areBothFinal ? 1 : next == candidateNext ? 0 : distance(next, candidateNext);

    int left = prev == candidatePrev ? 0 : distance(prev, candidatePrev);
    // A recorded vowel in the wrong place before a vowel weighs 2 more, whatever `prev` is. With
    // the tables made by rule, for `gas` a unit from `aaa` costs 4 + 2 on the left and 4 on the
    // right, one from `gat` 0 and 2.
    if (left != 0 && IsPhoneOf(centre, kSungVowels) && IsPhoneOf(candidatePrev, kSungVowels))
        left += 2;
    if (areBothFinal)
        return left + 1;
    return next == candidateNext ? left : left + distance(next, candidateNext);
}

void Allophonic_Rule_For_Voiceless_Onset(char& left, char right)
{
    const bool isLenis = IsPhoneOf(right, kLenisPhones);
    if (isLenis || IsPhoneOf(right, kTensePhones))
    {
        const char merged = Replace(left, {{kStopCodas, 'K'}, {"MNO", 'O'}});
        left = isLenis ? Replace(merged, {{kSungVowels, 'a'}}) : merged;
    }
    else if (!IsBreak(left))
        left = 'a';
}

void Allophonic_Rule_For_Voice_Onset(char& left) { left = Replace(left, {{kStopCodas, 'K'}, {"MNO", 'O'}, {kSungVowels, 'a'}}); }

void Allophonic_Rule_For_Voice_Coda(char& right)
{
    right = Replace(right, {{"jzc", 'j'}, {kSungVowels, 'a'}, {"mn", 'm'}, {"bdg", 'b'}, {"ptk", 'p'}, {"fvq", 'v'}});
}

void Allophonic_Rule_For_Vowel(char& left, char& right)
{
    if (IsPhoneOf(left, "MNO"))
    {
        // After these the right neighbour is left as it was.
        left = 'O';
        return;
    }
    left = Replace(left, {{kStopCodas, 'K'}});
    right = Replace(right, {{"gdbj", 'b'}, {"hxs", 's'}, {"ckpt", 'p'}, {"zqfv", 'v'}});
}

void Allophonic_Rule_For_Coda_Lenis(char& left, char& right)
{
    left = Replace(left, {{kSungVowels, 'a'}});
    Allophonic_Rule_For_Voice_Coda(right);
}

void Merge_Rule_SimilarUnits(char& left, char centre, char& right)
{
    left = Replace(left, {{";$", ';'}});
    if (IsPhoneOf(centre, kStopCodas))
        Allophonic_Rule_For_Coda_Lenis(left, right);
}

}
