// What the phrasing rules ask of the words of a sentence. Texts are KS texts; a missing morpheme
// is an empty text without a part of speech.
#pragma once

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/categories.h"
#include "korean/text/types/elist.h"

#include <string>
#include <string_view>

namespace qlv::korean {

enum BreakLevel
{
    kNoBreak = 0,
    kAccentual = 1,
    kIntonation = 2,
    kWeak = 3,        // no break, but no sound change across the border either
};

constexpr bool IsNominalPos(int p)
{
    return (p >= pos::NBN && p <= pos::NCS) || (p >= pos::NPD && p <= pos::NQ) || IsOneOf(p, pos::ETN, pos::F);
}
constexpr bool IsParticlePos(int p) { return (p >= pos::JCD && p <= pos::JCT) || IsOneOf(p, pos::JPB, pos::JX); }
constexpr bool IsPredicatePos(int p) { return IsPrediClass(p); }

// Nouns that stand for themselves.
constexpr bool IsPlainNoun(int p) { return (p >= pos::NCA && p <= pos::NCS) || p == pos::NQ; }

// An eojeol's two ends as the rules see them. Its categories, leftPos and rightPos, may differ
// from these: the comma behind a word is a morpheme, but not its category.
inline const ElistMorph& FirstOf(const EojeolNode& e)
{
    static const ElistMorph missing;
    return e.morphs.empty() ? missing : e.morphs.front();
}
inline const ElistMorph& LastOf(const EojeolNode& e) { return e.morphs.empty() ? FirstOf(e) : e.morphs.back(); }

inline std::string_view PhonesOf(const ElistMorph& m) { return m.phones ? std::string_view(*m.phones) : std::string_view(); }

// Whether the text is one item of a list that has commas around each, such as ",은,는,".
inline bool IsItemOf(std::string_view text, std::string_view list)
{
    return !text.empty() && OccursIn("," + std::string(text) + ",", list);
}

// "가,": the word itself or one that ends so, also before a comma.
inline bool HasEnding(std::string_view text, std::string_view endingAndComma)
{
    return OccursIn(endingAndComma, std::string(text) + ",");
}

inline bool IsTopic(const EojeolNode& e) { return e.rightPos == pos::JX && OccursIn(LastOf(e).text, "은는"_ks); }

}
