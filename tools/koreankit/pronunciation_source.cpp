/*
 * Fills the tables of pronunciations from lists of words, signs, counters, links, pauses and
 * English words. Most entries sit in one map under the word, an underscore and its tag, so a later
 * step replaces what an earlier one wrote under the same key. Korean words are compared with the
 * engine's own rules first, and stored only for tags where the sound differs. CWordSounds has to
 * know compounds and exceptions before the words are added.
 */
#include "koreankit/pronunciation_source.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/parser/auxiliaries.h"
#include "korean/text/pronunciation/foreign_words.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "korean/text/pronunciation/phone_units.h"
#include "koreankit/english_words.h"
#include "koreankit/hangul_text.h"
#include "koreankit/reading.h"
#include "koreankit/word_sounds.h"
#include "langkit/source.h"
#include "util/ascii.h"

#include <algorithm>
#include <bit>

namespace qlv::koreankit {

namespace {

using namespace korean;
using datakit::Pronunciations;
using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;

// Each round takes the lowest tag and clears its bit, so the names come in the order of the tags.
std::vector<std::string> NamesOf(PosSet tags)
{
    std::vector<std::string> names;
    for (; tags; tags &= tags - 1)
        names.emplace_back(TagName[std::countr_zero(tags)]);
    return names;
}

// What the later stages call the word's parts of speech.
std::vector<std::string> TagsOf(const datakit::Morphology& morphology, const std::string& word)
{
    // Other tags, such as those of endings, are masked out. A word that has nothing else is
    // treated like an unknown one.
    const auto found = morphology.morphemes.find(word);
    const PosSet tags = found == morphology.morphemes.end() ? 0 : found->second.pos & (p_n | p_d | p_m | p_pmain);
    return NamesOf(tags ? tags : p_ncn | p_nq);  // what nobody knows passes for a name
}

// The rules may read a word differently for each part of speech, so each tag is compared by
// itself, and the word may be stored for one and not for another.
void AddWord(Pronunciations& pronunciations, const datakit::Morphology& morphology, const std::string& word, const std::string& phones)
{
    for (const std::string& tag : TagsOf(morphology, word))
        if (phones != ReadKoreanByRule(C2ToN(Ks(word)), GetPosID(tag)))
            pronunciations.words[word + "_" + tag] = phones;
}

// 을수록 sounds like 을쑤록, as ㄹ수록 does by the engine's own rules. So do auxiliaries behind
// 을, which the parser joins to it: 을 듯하다.
void AddEndings(Pronunciations& pronunciations, const datakit::Morphology& morphology)
{
    const auto add = [&](const std::string& word, const std::vector<std::string>& tags) {
        std::u32string spoken = Characters(word);
        // Tense moves on to the next initial, which is the tense one only behind ㄱ, ㄷ, ㅂ, ㅅ and ㅈ.
        // Anything else is left to the rules.
        if (spoken.size() < 2 || spoken[0] != U'을' || std::u32string_view(U"ㄱㄷㅂㅅㅈ").find(InitialOf(spoken[1])) == std::u32string_view::npos)
            return;
        // 을수록 becomes 을쑤록; only the syllable right behind 을 changes.
        spoken[1] = Tense(spoken[1]);
        for (const std::string& tag : tags)
            pronunciations.words[word + "_" + tag] = PhonesOf(Utf8(spoken));
    };
    for (const auto& [word, morpheme] : morphology.morphemes)
    {
        add(word, NamesOf(morpheme.pos & p_e));
        // The dictionary has the auxiliary without 을, so it is joined here, and added only if
        // GetAuxAddr finds the joined form.
        if (const std::string joined = "을" + word; (morpheme.pos & p_px) && GetAuxAddr(Ks(joined)) >= 0)
            add(joined, {PosName[pos::XUA]});
    }
}

// First come the words of the dictionary whose spoken form differs from the written one, then the
// exceptions, which may also be words the dictionary doesn't have.
void AddWords(Pronunciations& pronunciations, const datakit::Morphology& morphology, const CWordSounds& sounds)
{
    for (const auto& [word, morpheme] : morphology.morphemes)
        if (const std::u32string characters = Characters(word), spoken = sounds.Spoken(characters); spoken != characters)
            AddWord(pronunciations, morphology, word, PhonesOf(Utf8(spoken)));
    for (const auto& [word, exception] : sounds.Exceptions())
    {
        const std::string phones = PhonesOf(Utf8(exception.spoken));
        // An exception has to change something: if it sounds as ByRule has it, the line is
        // refused, as is one without any phones.
        if (phones.empty() || phones == PhonesOf(Utf8(sounds.ByRule(word))))
            throw SourceError(exception.line, "\"" + Utf8(word) + "\" " + (phones.empty() ? "has no sound" : "sounds like that by rule"));
        AddWord(pronunciations, morphology, Utf8(word), phones);
    }
}

// The title of a section chooses the tag for all its lines. Several signs on the left share the
// sound on the right, each under its own key.
void AddSigns(Pronunciations& pronunciations, const std::string& source)
{
    const std::map<std::string, std::string> kTags = {{"units", "SU"}, {"money", "SC"}, {"signs", "SY"}, {"letters", "F"}, {"days", "NN"}, {"chats", "II"}};
    for (const SourceSection& section : langkit::ReadSource(source))
    {
        const auto tag = kTags.find(section.title);
        if (tag == kTags.end())
            throw SourceError(section.number, "no section of signs is called \"" + section.title + "\"");
        for (const SourceLine& line : section.lines)
            for (const std::string& sign : langkit::SplitWords(line.left))
                pronunciations.words[langkit::Unquote(sign) + "_" + tag->second] = PhonesOf(line.right);
    }
}

// How numbers are read before a counter. Titles that end with a counter tell it for that one, beside
// the words below: "native-쪽" and "before-번" behind them, "behind-번" before them.
void AddCounters(Pronunciations& pronunciations, const std::string& source)
{
    constexpr int kNative = 1, kChinese = 4;
    const std::map<std::string, int> kReadings = {{"native", kNative}, {"English", 2}, {"digits", 3}, {"native-to-99", 5}};
    const auto asTagged = [](const std::string& word, int pos) { return word + "_" + PosName[pos]; };
    auto& counters = pronunciations.counters;
    for (const SourceSection& section : langkit::ReadSource(source))
    {
        const auto reading = kReadings.find(section.title);
        // Known titles are looked up first, so the hyphen in "native-to-99" doesn't split it into
        // a kind and a counter.
        const std::size_t hyphen = reading == kReadings.end() ? section.title.find('-') : std::string::npos;
        const std::string kind = section.title.substr(0, hyphen), counter = hyphen == std::string::npos ? "" : section.title.substr(hyphen + 1);
        if (reading == kReadings.end() && (counter.empty() || (kind != "native" && kind != "before" && kind != "behind")))
            throw SourceError(section.number, "numbers can't be read as \"" + section.title + "\"");
        // In "native-쪽" a word W gives the key W+쪽 with the tag of NBU behind it, and 1. In
        // "behind-번" it gives 번+W, without a tag, and 4. Under a plain title W is stored twice,
        // bare and tagged as NCN, both with the number of the title.
        for (const SourceLine& line : section.lines)
            for (const std::string& word : langkit::SplitWords(line.left))
                if (kind == "behind")
                    counters[counter + "+" + word] = kChinese;
                else if (!counter.empty())
                    counters[word + "+" + asTagged(counter, pos::NBU)] = kind == "native" ? kNative : kChinese;
                else
                    counters[word] = counters[asTagged(word, pos::NCN)] = reading->second;
    }
}

// The units of vowels, as the engine has them when it looks whether a ㅎ is spoken.
char UnitOfVowel(const std::string& vowel, int line)
{
    const std::string phones = ReadKoreanByRule("W" + C2ToN(Ks(vowel)), -1);
    if (phones.empty())
        throw SourceError(line, "\"" + vowel + "\" is no vowel");
    // A context has room for one character, so a vowel of two phones is melted into a single unit.
    return phones.size() == 1 ? phones[0] : DoubleVowel(phones[0], phones[1]);
}

// The left side is one letter that can close a syllable, the right side a list of vowels. Each
// vowel becomes a context of its own, with '*' in the first place.
Pronunciations::DroppedH ReadSilentH(const SourceLine& line)
{
    const std::string final = C2ToN(Ks(line.left));
    if (final.size() != 1 || !IsFinalLetter(final[0]))
        throw SourceError(line.number, "\"" + line.left + "\" can't close a syllable");
    Pronunciations::DroppedH silent{ReadKoreanByRule(final, -1)[0], InitialPhone(final[0])[0], {}};
    for (const std::string& vowel : langkit::SplitWords(line.right))
        silent.contexts.push_back({'*', UnitOfVowel(vowel, line.number)});
    return silent;
}

// Three kinds of sections end up here: "silent ㅎ" has rules, the others have words. Of those,
// "inserted ㄴ before verbs" tags its words PVG, and any other title NCN.
void AddLinking(Pronunciations& pronunciations, const std::string& source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            if (section.title == "silent ㅎ")
                pronunciations.droppedH.push_back(ReadSilentH(line));
            else
                for (const std::string& word : langkit::SplitWords(line.left))
                    pronunciations.insertedN[word + "_" + TagName[section.title == "inserted ㄴ before verbs" ? tag::PVG : tag::NCN]] = 1;
}

void AddPauses(Pronunciations& pronunciations, const std::string& source)
{
    pronunciations.pauses["*"] = {datakit::PauseRule()};  // for all other words: none
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
        {
            // The left side is used as the pattern of the rule, so it has to be a name that
            // GetPosID knows.
            if (section.title != "together" || GetPosID(line.left) < 0)
                throw SourceError(line.number, "isn't \"part of speech = words\" in the section \"together\"");
            // A word on several lines collects one rule from each, in the order of the file.
            for (const std::string& word : langkit::SplitWords(line.right))
                pronunciations.pauses[word].push_back({.level = 0, .kind = '_', .pattern = line.left});
        }
}

// Stores the word as spoken and, if it has at most three bytes and doesn't begin with a digit, its
// capitals as spelled letters. This also replaces an earlier entry for the capitals: for "IT" to
// keep a sound of its own, it has to come after "it".
void AddForeignWord(Pronunciations& pronunciations, const std::string& word, const std::string& spoken)
{
    constexpr std::size_t kLongestShort = 3;
    const std::string tag = std::string("_") + PosName[pos::F];
    pronunciations.words[word + tag] = PhonesOf(spoken);
    if (word.size() > kLongestShort || util::IsAsciiDigit(word[0]))
        return;
    // "it" isn't "IT".
    std::string capitals = word;
    std::ranges::transform(capitals, capitals.begin(), util::AsciiCapital<char>);
    // A word already in capitals keeps the sound it was given.
    if (capitals != word)
        pronunciations.words[capitals + tag] = SpellEnglish(capitals);
}

// Counts neighbours among small letters, stored as capitals: "cab" adds one to C, A and one to A,
// B. Other characters break the chain, so "don't" counts only D, O and O, N.
void CountLetterPairs(Pronunciations& pronunciations, std::string_view word)
{
    for (std::size_t i = 1; i < word.size(); ++i)
        if (util::IsAsciiSmall(word[i - 1]) && util::IsAsciiSmall(word[i]))
            ++pronunciations.letterPairs[{util::AsciiCapital(word[i - 1]), util::AsciiCapital(word[i])}];
}

// Lines of the form "word, tab, phonemes".
void AddEnglishWords(Pronunciations& pronunciations, std::string_view words)
{
    ForEachLine(words, [&](std::string_view line) {
        const std::size_t tab = std::min(line.find('\t'), line.size() - 1);
        const std::string word(line.substr(0, tab));
        AddForeignWord(pronunciations, word, EnglishInHangul(word, line.substr(tab + 1)));
        // Only this long list is counted; the words of english.txt don't change the pairs.
        CountLetterPairs(pronunciations, word);
    });
}

// The right side is already written as it is spoken, so it needs no EnglishInHangul.
void AddEnglish(Pronunciations& pronunciations, const std::string& source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            AddForeignWord(pronunciations, line.left, line.right);
}

}

datakit::Pronunciations CompilePronunciations(const PronunciationSources& sources, const datakit::Morphology& morphology)
{
    Pronunciations pronunciations;
    CWordSounds sounds(sources.sinoKorean, morphology);
    langkit::ReadNamed("compounds.txt", [&] { sounds.ReadCompounds(sources.compounds); });
    langkit::ReadNamed("words.txt", [&] {
        // AddWords asks `sounds` for spoken forms and exceptions, so both lists have to be read by
        // now.
        sounds.ReadExceptions(sources.words);
        AddWords(pronunciations, morphology, sounds);
    });
    // Stored without a comparison with the rules, and after the words, so these win under the same
    // key.
    AddEndings(pronunciations, morphology);
    langkit::ReadNamed("signs.txt", [&] { AddSigns(pronunciations, sources.signs); });
    langkit::ReadNamed("counters.txt", [&] { AddCounters(pronunciations, sources.counters); });
    langkit::ReadNamed("linking.txt", [&] { AddLinking(pronunciations, sources.linking); });
    langkit::ReadNamed("pauses.txt", [&] { AddPauses(pronunciations, sources.pauses); });
    AddEnglishWords(pronunciations, sources.englishWords);
    // Comes last, so that what people wrote replaces the sounds made by EnglishInHangul.
    langkit::ReadNamed("english.txt", [&] { AddEnglish(pronunciations, sources.english); });
    return pronunciations;
}

}
