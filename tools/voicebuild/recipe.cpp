#include "voicebuild/recipe.h"

#include "langkit/source.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

namespace qlv::voicebuild {

namespace {

// Marks that change nothing here, or nothing that these voices could do: places of the
// tongue, breath, stød, syllabic and non-syllabic, a following j.
constexpr std::array<std::string_view, 13> kSilentMarks = {"ʲ", "ʰ", "ʱ", "ˀ", "ʷ", "\u032F", "\u0329", "\u032A", "\u031A", "\u0325", "\u0320", "\u031F", "\u031E"};
constexpr std::string_view kLong = "ː", kNasal = "\u0303", kArc = "\u0361";
constexpr std::string_view kVowels = "iyɨʉɯuɪʏʊeøɵɤoəɛœɜʌɔæɐaɑɒ";

[[noreturn]] void Refuse(std::string_view text, const char* why)
{
    throw std::runtime_error("\"" + std::string(text) + "\" " + why);
}

float NumberIn(std::string_view text, std::string_view whole)
{
    try
    {
        return langkit::ToNumber<float>(text, 0);
    }
    catch (const langkit::SourceError&)
    {
        Refuse(whole, "is no recipe for a sound");
    }
}

// Cuts "(s)" from the beginning or the end of a phone.
std::string TakeNeighbour(std::string& phone, bool atEnd)
{
    const std::size_t open = atEnd ? phone.rfind('(') : 0, close = atEnd ? phone.size() - 1 : phone.find(')');
    if (phone.empty() || open == std::string::npos || close == std::string::npos || phone[open] != '(' || phone[close] != ')')
        return {};
    const std::string neighbour = phone.substr(open + 1, close - open - 1);
    phone.erase(open, close - open + 1);
    return neighbour;
}

Recipe ParseRecipe(std::string_view text)
{
    std::vector<std::string> words;
    for (std::size_t at = 0; (at = text.find_first_not_of(" \t", at)) != std::string_view::npos;)
    {
        const std::size_t end = std::min(text.find_first_of(" \t", at), text.size());
        words.emplace_back(text.substr(at, end - at));
        at = end;
    }
    if (words.empty())
        Refuse(text, "tells no sound");

    Recipe recipe;
    std::string& phone = words[0];
    if (const std::size_t colon = phone.find(':'); colon != std::string::npos)
    {
        recipe.prosody = phone.substr(colon + 1);
        phone.resize(colon);
    }
    if (const std::size_t join = phone.find_first_of("~+"); join != std::string::npos)
    {
        recipe.join = phone[join] == '~' ? Recipe::Join::Blend : Recipe::Join::Row;
        recipe.other = phone.substr(join + 1);
        phone.resize(join);
        if (const std::size_t next = recipe.other.find('+'); recipe.join == Recipe::Join::Row && next != std::string::npos)
        {
            recipe.last = recipe.other.substr(next + 1);
            recipe.other.resize(next);
        }
        if (recipe.join == Recipe::Join::Row)
            recipe.after = TakeNeighbour(recipe.last.empty() ? recipe.other : recipe.last, true);
    }
    recipe.before = TakeNeighbour(phone, false);
    if (recipe.after.empty())
        recipe.after = TakeNeighbour(phone, true);
    recipe.phone = phone;

    for (std::size_t i = 1; i < words.size(); ++i)
    {
        const std::string_view word = words[i];
        if (const std::size_t arrow = word.find('>'); arrow != std::string_view::npos)
        {
            recipe.formant = NumberIn(word.substr(0, arrow), text);
            recipe.goal = NumberIn(word.substr(arrow + 1), text);
        }
        else if (word.starts_with('x'))
            recipe.length = NumberIn(word.substr(1), text);
        else if (word.ends_with("dB"))
            recipe.level = NumberIn(word.substr(0, word.size() - 2), text);
        else if (word.ends_with('%'))
            recipe.share = NumberIn(word.substr(0, word.size() - 1), text) / 100;
        else
            Refuse(text, "is no recipe for a sound");
    }
    return recipe;
}

constexpr std::pair<std::string_view, std::string_view> kNasalVowels[] = {{"ã", "a"}, {"ẽ", "e"}, {"ĩ", "i"}, {"õ", "o"}, {"ũ", "u"}};

std::string Without(std::string_view text, std::string_view mark)
{
    std::string rest(text);
    for (std::size_t at = 0; (at = rest.find(mark, at)) != std::string::npos;)
        rest.erase(at, mark.size());
    return rest;
}

}

Recipes ParseRecipes(std::string_view text)
{
    const std::size_t bar = text.find('|');
    if (bar == std::string_view::npos)
        return {ParseRecipe(text)};
    return {ParseRecipe(text.substr(0, bar)), ParseRecipe(text.substr(bar + 1))};
}

SoundKind KindOf(std::string_view ipa)
{
    constexpr std::string_view kVoiceless = "ptkʈcqfsʃʂɕθxχçhʔɸʍɧ";

    const std::string_view first = util::FirstBytes(ipa);
    if (first.empty() || kVoiceless.find(first) != std::string_view::npos)
        return SoundKind::Voiceless;
    for (std::string_view rest = ipa; !rest.empty(); rest.remove_prefix(util::FirstBytes(rest).size()))
        if (kVowels.find(util::FirstBytes(rest)) != std::string_view::npos)
            return SoundKind::Vowel;
    return SoundKind::Voiced;
}

CIpaRecipes::CIpaRecipes(std::map<std::string, Recipes, std::less<>> sounds)
{
    for (auto& [ipa, recipes] : sounds)
        m_sounds.emplace(Without(ipa, kArc), std::move(recipes));
}

Recipes CIpaRecipes::Find(std::string_view ipa) const
{
    std::vector<Recipes> sounds;
    std::string text = Without(ipa, kArc);
    for (const auto& [nasal, vowel] : kNasalVowels)
        for (std::size_t at = 0; (at = text.find(nasal, at)) != std::string::npos;)
            text.replace(at, nasal.size(), std::string(vowel).append(kNasal));
    for (std::string_view rest = text; !rest.empty();)
    {
        // The longest that is known, as "tʃ" before "t".
        std::size_t size = rest.size();
        auto found = m_sounds.end();
        while (size > 0 && (found = m_sounds.find(rest.substr(0, size))) == m_sounds.end())
            --size;
        if (found == m_sounds.end())
            Refuse(ipa, "is no sound that the voice can borrow: write a recipe for it");
        sounds.push_back(found->second);
        const bool isVowel = kVowels.find(rest.substr(0, size)) != std::string_view::npos;
        rest.remove_prefix(size);

        for (bool hadMark = true; hadMark && !rest.empty();)
        {
            const auto silent = std::ranges::find_if(kSilentMarks, [&](std::string_view mark) { return rest.starts_with(mark); });
            const std::string_view mark = silent != kSilentMarks.end() ? *silent
                                          : rest.starts_with(kLong)    ? kLong
                                          : rest.starts_with(kNasal)   ? kNasal
                                                                       : std::string_view();
            for (Recipe& recipe : sounds.back())
                if (mark == kLong)
                    recipe.length *= isVowel ? 1.5f : 1.7f;
                else if (mark == kNasal && isVowel && recipe.join == Recipe::Join::None)
                {
                    recipe.join = Recipe::Join::Blend;
                    recipe.other = "n";
                    recipe.share = 0.4f;
                }
            hadMark = !mark.empty();
            rest.remove_prefix(mark.size());
        }
    }
    if (sounds.size() == 1)
        return sounds[0];
    if (sounds.size() > 3 || sounds.empty())
        Refuse(ipa, "is not one sound, nor two or three in a row");
    // All as in stressed syllables.
    return {{.phone = sounds[0].back().phone,
             .other = sounds[1].back().phone,
             .last = sounds.size() == 3 ? sounds[2].back().phone : "",
             .join = Recipe::Join::Row}};
}

}
