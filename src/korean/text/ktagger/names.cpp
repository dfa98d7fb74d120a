/*
 * Decides whether a text is a person's name, by the dictionary classes of the whole, of its first
 * syllable and of what follows the surname. FastName works on raw text and gives the size of a
 * name that an age in brackets follows. RecogName works on eojeols that are already cut into parts
 * and looks for names beside title words. A name found there becomes one part with the tag NQ,
 * while a title that needs a name and has none is joined into one untagged part.
 */
#include "korean/text/ktagger/names.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/resources.h"
#include "korean/text/ktagger/tags.h"

#include <algorithm>
#include <charconv>
#include <iterator>

namespace qlv::korean {

namespace {

constexpr std::size_t kSyllable = 2;  // bytes

// A text that the dictionary lacks gets 0, which is NameClass::None.
NameClass ClassOf(std::string_view text) { return static_cast<NameClass>(KomaRsc_GetName(text)); }

std::string JoinParts(const KomaInput& input)
{
    std::string text;
    for (const KomaPart& part : input.parts)
        text += part.text;
    return text;
}

// "(35)" and "(35, ...": a number that can be an age, and then one of a few signs.
bool IsAge(std::string_view bracket)
{
    int age = 0;
    const char* const end = bracket.data() + bracket.size();
    // Starts behind the bracket, so the text must have at least that one byte. For "(35)" the age
    // is 35 and the rest is ")". "(121)" fails the range, and "(35" fails because nothing follows
    // the number.
    const auto [behind, error] = std::from_chars(bracket.data() + 1, end, age);
    const std::string_view rest(behind, static_cast<std::size_t>(end - behind));
    return error == std::errc() && age >= 0 && age < 121 && !rest.empty() &&
           (std::string_view(".,)").find(rest[0]) != std::string_view::npos || rest.starts_with("·"_ks));
}

}

bool nameGuess(std::string_view text)
{
    // The class of the whole text can veto a name before its size or its syllables are looked at.
    const NameClass whole = ClassOf(text);
    if (whole == NameClass::NeverName || whole == NameClass::AlsoNeverName)
        return false;
    switch (text.size())
    {
    case 2 * kSyllable: return whole == NameClass::TwoSyllables || whole == NameClass::OtherTwoSyllables;
    case 3 * kSyllable:
    {
        // Six bytes split into a surname of two bytes and a given name of four, or the other way
        // round. An ambiguous surname will do here, since the given name must be listed as well.
        const std::optional<std::size_t> surname = FindSurname(text, false);
        const NameClass given = surname ? ClassOf(text.substr(*surname)) : NameClass::None;
        if (given == NameClass::None)
            return false;
        if (*surname == 2 * kSyllable)
            return whole == NameClass::LongSurnameShort;
        // GivenName is enough behind a surname of one syllable, but GivenNameOfListed also needs
        // the whole text to be listed.
        return given == NameClass::GivenName || (given == NameClass::GivenNameOfListed && whole == NameClass::ListedName);
    }
    case 4 * kSyllable: return OccursIn("아무개"_ks, text) || whole == NameClass::FourSyllables;
    default: return false;
    }
}

bool nameGuess(const KomaInput& input)
{
    return nameGuess(JoinParts(input));
}

std::optional<std::size_t> FindSurname(std::string_view word, bool isStrict)
{
    const NameClass first = ClassOf(word.substr(0, kSyllable));
    // An unlisted first syllable ends the search here, even for the surnames of two syllables
    // below.
    if (first == NameClass::None || (isStrict && first == NameClass::AmbiguousSurname))
        return {};
    // The short surname wins: 선우 is tried as a long one only if 선 isn't classed as a surname
    // itself.
    if (first == NameClass::Surname || first == NameClass::AmbiguousSurname)
        return kSyllable;
    for (const std::string_view surname : {"독고"_ks, "선우"_ks, "제갈"_ks})
        if (word.starts_with(surname))
            return 2 * kSyllable;
    return {};
}

std::optional<std::size_t> FastName(std::string_view text)
{
    // 씨 already marks a person, so nameGuess isn't asked. For "홍길동씨(35)" the result is 6, the
    // bytes before 씨. If no age follows, the search ends without trying the plain bracket.
    if (const std::size_t mister = FindKs(text, "씨("_ks); mister != text.npos && mister >= kSyllable)
    {
        if (IsAge(text.substr(mister + kSyllable)))
            return mister;
        return {};
    }
    const std::size_t bracket = text.find('(');
    if (bracket == text.npos || bracket < kSyllable)
        return {};
    const std::string_view rest = text.substr(bracket);
    // The signs are sought in all that follows the bracket: "(35, 40%)" would pass as an age, but
    // the percent sign rules it out.
    if (rest.find_first_of("%~-") != rest.npos || OccursIn("∼"_ks, rest) || !IsAge(rest) ||
        !nameGuess(text.substr(0, bracket)))
        return {};
    return bracket;
}

void ignorePre(KomaInput& input)
{
    // The new part is built in full before the assignment replaces the parts that it is joined
    // from.
    input.parts = {KomaPart{JoinParts(input), false, 0, kOrdinaryPart}};
}

void mergePre2NQ(KomaInput& input)
{
    input.parts = {KomaPart{JoinParts(input), true, tag::NQ, kOrdinaryPart}};
}

namespace {

// Null stands for a neighbour that doesn't exist. The input changes only on success, so callers
// can try several with || and stop at the first name.
bool MergeIfName(KomaInput* input)
{
    if (!input || !nameGuess(*input))
        return false;
    mergePre2NQ(*input);
    return true;
}

bool MergeIfSurname(KomaInput& input)
{
    if (input.parts.size() != 1 || input.parts[0].text.size() != kSyllable || !FindSurname(input.parts[0].text, true))
        return false;
    mergePre2NQ(input);
    return true;
}

// Whether one of the neighbours of a title is a name, which becomes one part then.
bool FindNameBesideTitle(KomaInput* beforePrevious, KomaInput& previous, KomaInput* next)
{
    // Needs a part to look at, which RecogName ensures by leaving out eojeols without parts.
    const KomaPart& first = previous.parts[0];
    // 전 or 현 may stand between a name and its title, so the name is sought one eojeol further
    // back. With more parts behind it, the syllable may begin the name itself, and the whole
    // eojeol is tried.
    if (beforePrevious && (first.text == "전"_ks || first.text == "현"_ks))
    {
        if (previous.parts.size() == 1)
            return MergeIfName(beforePrevious) || MergeIfSurname(*beforePrevious);
        return MergeIfName(&previous);
    }
    // An eojeol that is just such a part is passed over: the name may stand before it or behind
    // the title.
    const bool isBetween = first.nameCode == kBetween0 || first.nameCode == kBetween1 || first.nameCode == kBetween3;
    if (isBetween && previous.parts.size() == 1)
        return MergeIfName(beforePrevious) || MergeIfName(next);
    return MergeIfName(&previous) || MergeIfSurname(previous);
}

}

void RecogName(EojList& eojeols)
{
    // The pointers stay valid because the steps below replace parts but neither add nor remove
    // eojeols. Each eojeol also keeps at least one part, so parts[0] can be read throughout.
    std::vector<KomaInput*> all;
    for (KomaInput& input : eojeols)
        if (!input.parts.empty())
            all.push_back(&input);
    // For i = 1, the index i - 2 wraps round to a huge number, which gives null like any index
    // past the end.
    const auto at = [&](std::size_t i) { return i < all.size() ? all[i] : nullptr; };

    // The loop seeks names only for titles from the second eojeol on, so a title at the very start
    // is rejoined here.
    if (!all.empty() && all[0]->parts[0].nameCode == kTitleBesideNames)
        ignorePre(*all[0]);
    for (std::size_t i = 0; i < all.size(); ++i)
    {
        KomaInput& current = *all[i];
        const std::uint16_t code = current.parts[0].nameCode;
        if (i > 0 && (code == kTitle || code == kTitleBesideNames))
        {
            // A kTitle keeps its parts even when no name is found.
            if (!FindNameBesideTitle(at(i - 2), *all[i - 1], at(i + 1)) && code == kTitleBesideNames)
                ignorePre(current);
        }
        else if (std::any_of(current.parts.begin() + 1, current.parts.end(),
                             [](const KomaPart& part) { return part.nameCode == kTitleBesideNames; }))
            ignorePre(current);
    }
}

}
