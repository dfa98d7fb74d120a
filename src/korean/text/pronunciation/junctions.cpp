/*
 * Joins two strings of phones by looking at the phone on each side of the seam. ChangeAt turns
 * that pair, together with the seam kind and a few whole words, into a Change, and AppendPTSymbol
 * on a Pronunciation carries it out on phones and codes. The overload for plain strings wraps its
 * phones in a Pronunciation without codes, so both take the same path.
 */
#include "korean/text/pronunciation/junctions.h"

#include "korean/text/pronunciation/morphemes.h"

namespace qlv::korean {

namespace {

constexpr bool IsVowel(char phone) { return IsOneOf(phone, "%+=@^_aeiou"); }

constexpr char Tense(char phone)
{
    // The two strings run in parallel, so b gives v and s gives x; a phone outside kLax comes back
    // unchanged.
    constexpr std::string_view kLax = "bdgjs", kTense = "vfqzx";
    const std::size_t at = kLax.find(phone);
    return at == kLax.npos ? phone : kTense[at];
}

// What becomes of the last phone of one side and the first of the other.
struct Change
{
    char last;       // '\0': it goes
    char first;      // '\0': it merges with the last one, which takes its code
    char inserted = '\0';
};

// Neither side may be empty, as back() and front() are read at once. Apart from the cases that
// compare whole strings, one phone on each side decides.
Change ChangeAt(std::string_view phones, std::string_view add, Seam seam)
{
    const char last = phones.back(), first = add.front();
    const bool isPlain = seam == Seam::Plain;
    const bool isVowel = IsVowel(first), isVowelOrW = isVowel || first == 'w';
    const bool isMonth = add.starts_with("w^L") || add.starts_with("w^:");  // 월
    const Change none{last, first}, tense{last, Tense(first)};

    switch (last)
    {
    case 'a': case 'e': case 'i': case 'o': case 'u':
        // Compares the whole of `add`: "o" and "yuK" give "oryuK", while a longer word that begins
        // so gets no r.
        if (add == "yuK")
            return {last, first, 'r'};
        return first == 's' && !isPlain ? tense : none;

    case 'T':
        if (isVowelOrW)
            return {phones.ends_with("my^T") ? (seam == Seam::Tense ? 'd' : 'c') : 's', first};
        if (first == 'h')
            return {'t', '\0'};
        if (first == 'm' || first == 'n')
            return {'N', first};
        return first == 'r' ? Change{'N', 'n'} : tense;

    case 'P':
        if (first == 'w' && phones.ends_with("siP") && isMonth)
            return {'\0', first};  // 시월
        // "siP" on its own takes the n only before "yu": with "yuK" it gives "siMnyuK". Before
        // another y its P becomes b below.
        if (first == 'y' && seam != Seam::NoInsertion && (phones != "siP" || add.starts_with("yu")))
            return {'M', first, 'n'};
        if (isVowelOrW || first == 'y')
            return {'b', first};
        if (first == 'h')
            return {'p', '\0'};
        if (first == 'm' || first == 'n')
            return {'M', first};
        if (first == 'r')
            return {'M', 'n'};
        return IsOneOf(first, "gs") && seam == Seam::InsertN ? none : tense;

    case 'N':
        if (isVowelOrW || (first == 'y' && seam == Seam::NoInsertion))
            return {'n', first};
        if (first == 'y')
            return {last, first, 'n'};
        return first == 'r' ? Change{last, 'n'} : none;

    case 'M':
        if (isVowelOrW)
            return {'m', first};
        [[fallthrough]];
    case 'O':
        if (first == 'y')
            return {last, first, 'n'};
        return first == 'r' ? Change{last, 'n'} : none;

    case 'L':
        if (first == 'y' || (isVowelOrW && seam == Seam::InsertN))
            return {last, first, 'r'};
        if (isVowelOrW)
            return {'r', first};
        if (first == 'n')
            return {last, 'r'};
        // "d_L" stays lax at each seam, "d@/" becomes tense even at a plain one.
        if (first == 'd')
            return (!isPlain && add != "d_L") || add == "d@/" ? tense : none;
        return isPlain ? none : tense;

    case 'K':
        if (first == 'w' && phones.ends_with("yuK") && isMonth)
            return {'\0', first};  // 유월
        if (first == 'y' && seam != Seam::NoInsertion)
            return {'O', first, 'n'};
        if (isVowelOrW || first == 'y')
            return {'g', first};
        if (first == 'h')
            return {'k', '\0'};
        if (first == 'm' || first == 'n')
            return {'O', first};
        if (first == 'r')
            return {'O', 'n'};
        return first == 'g' && seam == Seam::InsertN ? none : tense;

    default:
        return none;
    }
}

}

void AppendPTSymbol(std::string& phones, std::string_view add, Seam seam)
{
    Pronunciation word{std::move(phones), {}};
    AppendPTSymbol(word, {std::string(add), {}}, seam);
    phones = std::move(word.phones);
}

void AppendPTSymbol(Pronunciation& word, const Pronunciation& add, Seam seam)
{
    // ChangeAt needs a phone on each side, so an empty side is settled here by plain joining.
    if (word.phones.empty() || add.phones.empty())
    {
        word.phones += add.phones;
        word.codes += add.codes;
        return;
    }
    const Change change = ChangeAt(word.phones, add.phones, seam);
    const bool isCoded = !word.codes.empty() && !add.codes.empty();
    word.phones.pop_back();
    // One phone fewer needs one code fewer: "siP" and "w^L" give the five phones "siw^L", with 2 +
    // 3 codes.
    if (isCoded && (!change.last || !change.first))
        word.codes.pop_back();
    if (change.last)
        word.phones += change.last;
    if (change.inserted)
    {
        word.phones += change.inserted;
        // The inserted phone counts as part of what follows, which keeps codes as long as phones:
        // "siMnyuK" has 3 + 1 + 3.
        if (isCoded)
            word.codes += add.codes.front();
    }
    if (change.first)
        word.phones += change.first;
    // Copies from index 1 on, since the first phone was written, replaced or merged above.
    word.phones.append(add.phones, 1);
    word.codes += add.codes;
}

}
