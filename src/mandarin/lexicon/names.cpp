#include "mandarin/lexicon/names.h"

#include "mandarin/gbk.h"
#include "mandarin/tables/tables.h"

#include <algorithm>

namespace qlv::mandarin {
namespace {

constexpr std::size_t kCharacter = 2;

const NameCharacter* Find(std::string_view word, std::size_t at)
{
    const Code code = CodeAt(word, at);
    const auto found = std::ranges::lower_bound(kNameCharacters, code, {}, &NameCharacter::code);
    return found != kNameCharacters.end() && found->code == code ? &*found : nullptr;
}

// Characters that are hardly ever a word are mostly found in names: 曾昭抡.
int RarityAsGiven(std::string_view word, std::size_t at)
{
    constexpr int kSeldomUsed = 7, kOther = 12;
    if (const NameCharacter* const character = Find(word, at); character && character->given)
        return character->given;
    const UsedWord alone = FindUsedWord(word.substr(at, kCharacter));
    return !alone.tag || alone.uses <= kSeldomUsed ? kOther : 0;
}

// How rare it is, as a power of 2; 0 if it is none.
int RarityOfPerson(std::string_view word)  // 李明, 曾昭抡
{
    constexpr int kNew = 7, kShort = 3, kMost = 35;
    const std::size_t length = word.size() / kCharacter;
    const NameCharacter* const surname = length == 2 || length == 3 ? Find(word, 0) : nullptr;
    if (!surname || !surname->surname)
        return 0;
    int rarity = kNew + surname->surname + (length == 2 ? kShort : 0);
    for (std::size_t at = kCharacter; at < word.size(); at += kCharacter)
    {
        const int given = RarityAsGiven(word, at);
        if (!given)
            return 0;
        rarity += given;
    }
    return rarity <= kMost ? rarity : 0;
}

int RarityOfForeigner(std::string_view word)
{
    constexpr int kNew = 9;
    constexpr std::size_t kShortest = 3 * kCharacter;
    if (word.size() < kShortest)
        return 0;
    int rarity = kNew;
    for (std::size_t at = 0; at < word.size(); at += kCharacter)
    {
        const NameCharacter* const character = Find(word, at);
        if (!character || !character->foreign)
            return 0;
        rarity += character->foreign;
    }
    return rarity;
}

}

UsedWord FindName(std::string_view word)
{
    constexpr int kSeldomLast = 6;
    const int person = RarityOfPerson(word), foreigner = RarityOfForeigner(word);
    const int rarity = person && foreigner ? std::min(person, foreigner) : std::max(person, foreigner);
    if (!rarity)
        return {};
    const NameCharacter* const last = Find(word, word.size() - kCharacter);
    return {.tag = 'n', .uses = kAllUses - rarity - (last && last->is_seldom_last ? kSeldomLast : 0)};
}

std::uint16_t SyllableInName(std::string_view name, std::size_t at)
{
    const int person = RarityOfPerson(name), foreigner = RarityOfForeigner(name);
    const bool isPerson = person && (!foreigner || person <= foreigner);
    const Code code = CodeAt(name, at);
    const std::uint16_t ofLong = isPerson && at == 0 && name.size() > 2 * kCharacter ? FindReading(kLongSurnameReadings, code) : std::uint16_t{0};
    return ofLong ? ofLong : FindReading(!isPerson ? kForeignReadings : at == 0 ? kSurnameReadings : kGivenReadings, code);
}

}
