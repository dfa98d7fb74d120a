/*
 * Turns written rules about Korean letters into the tables of sound rules and the lexicon of words
 * that eastasian::CG2PRules loads. Classes of letters are read first, then the rules that use
 * them; these are compiled and loaded at once, so that pairs and words, which are written as they
 * are heard, can be run through them. Rules of wide tables also put entries into the narrower ones
 * that lead to them, and weights tell which narrow rules leave the decision to a wider one. Among
 * rules with equal letters and tags the first counts.
 */
#include "langkit/junctions.h"

#include "datakit/language.h"
#include "datakit/sound_rules.h"
#include "lang/eastasian/korean_letters.h"
#include "lang/eastasian/korean_sound_rules.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <utility>
#include <vector>

namespace qlv::langkit {

using namespace datakit;
using eastasian::CG2PRules;

namespace {

using Letters = std::u16string;
using Tables = std::map<std::string, std::vector<SoundRule>>;

// Letters are written as Unicode's compatibility jamo, "-" is the border between two words
// and "_" no final consonant.
std::optional<char16_t> CodeOf(std::string_view letter)
{
    // Each letter gets one ASCII character: the 30 consonants from U+3131 on take "1" to "9" and
    // "A" to "U", the 21 vowels "a" to "u". ㄴ is U+3134, so it is kConsonants[3], "4"; ㅐ is U+3150
    // and becomes "b".
    constexpr std::uint32_t kFirstConsonant = 0x3131, kFirstVowel = 0x314F, kLastVowel = 0x3163;
    constexpr std::string_view kConsonants = "123456789ABCDEFGHIJKLMNOPQRSTU";

    const util::Character character = util::FirstCharacter(letter);
    // More than one character is no letter, so a longer word that is no class ends up as an error
    // in Alternatives().
    if (character.m_text.size() != letter.size())
        return {};
    if (letter == "_")
        return eastasian::kNoFinal;
    if (letter == "-")
        return eastasian::kWordBorder;
    if (character.m_code >= kFirstVowel && character.m_code <= kLastVowel)
        return static_cast<char16_t>('a' + character.m_code - kFirstVowel);
    if (character.m_code >= kFirstConsonant && character.m_code < kFirstVowel)
        return static_cast<char16_t>(kConsonants[character.m_code - kFirstConsonant]);
    return {};
}

Letters LettersOf(const std::string& hangul)
{
    // A syllable takes three bytes of UTF-8 and gives three letters, so three letters for each
    // byte are more than enough. A count beyond the buffer is taken as a failure and leaves no
    // letters, which SpokenOf() then refuses for their length.
    Letters letters(3 * hangul.size() + 1, u'\0');
    const std::uint32_t count = HANGUL_Utf8ToJaso(reinterpret_cast<std::uint16_t*>(letters.data()), hangul.c_str(), static_cast<std::uint32_t>(hangul.size()));
    letters.resize(count > letters.size() ? 0 : count);
    return letters;
}

// Does all its work in the constructor, which throws SourceError at the first mistake; Compile()
// only packs what was gathered. The caller's map of tags is kept by reference and must live as
// long as the object.
class CJunctionCompiler
{
public:
    CJunctionCompiler(std::span<const SourceSection> source, const std::map<std::string, std::uint8_t>& tags) : m_tags(tags)
    {
        // What is said of pairs and words builds on all other rules.
        for (const SourceSection& section : source)
            if (section.title == "classes")
                ReadClasses(section);
        for (const SourceSection& section : source)
            if (section.title != "classes" && !IsOf(kWords, section) && !IsOf(kPairs, section))
                ReadRules(section);
        const CG2PRules rules = Finish();
        for (const SourceSection& section : source)
            if (IsOf(kPairs, section))
                ReadPairs(section, rules);
        // The pairs have filled the widest tables, so narrower entries and weights are needed once
        // more. The rules returned here aren't used: words are read by those from before the
        // pairs.
        Finish();
        for (const SourceSection& section : source)
            if (IsOf(kWords, section))
                ReadWords(section, rules);
    }

    // Without words the lexicon is left as empty bytes instead of a packed list of nothing.
    Junctions Compile() const { return {WriteSoundRules(m_tables), m_words.empty() ? Bytes() : PackG2PLexicon(m_words)}; }

private:
    static constexpr std::string_view kWords = "words", kPairs = "pairs";
    static constexpr std::uint8_t kPlainTag = 2;  // that no rule asks for
    static constexpr std::size_t kSyllable = 3;   // letters

    // "[words]", or "[words noun]" for letters of such morphemes alone.
    static bool IsOf(std::string_view kind, const SourceSection& section) { return SplitWords(section.title + " ?")[0] == kind; }
    std::string TagsOf(const SourceSection& section) const
    {
        // Each character of the result is one tag, so "words noun|verb" gives two. "\1" stands for
        // any part of speech.
        const std::size_t blank = section.title.find(' ');
        return blank == section.title.npos ? std::string(1, '\1') : TagsNamed(section.title.substr(blank), section.number);
    }

    // Makes the tables know of each other, and answers them as the engine has them.
    CG2PRules Finish()
    {
        // The weights compare the letters of the tables, so the narrower entries must be in place
        // before.
        LeadToWiderRules();
        SetWeights();
        for (const char* const needed : {"E", "JongSung", "CV", "CC", "CCV", "CSC"})
            if (m_tables[needed].empty())  // no language can do without
                m_tables[needed].push_back({u"", "", u"", 0});
        CG2PRules rules;
        rules.Load(WriteSoundRules(m_tables));
        return rules;
    }

    void ReadClasses(const SourceSection& section)
    {
        // A class may use those read before it, as its right side is resolved at once. The same
        // name again replaces the earlier class.
        for (const SourceLine& line : section.lines)
            m_classes[line.left] = Alternatives(line.right, line.number);
    }

    // "ㄴ|ㅁ", or the names of classes.
    Letters Alternatives(const std::string& text, int line) const
    {
        // One character for each alternative: "ㄴ|ㅁ" gives "4H". The name of a class wins over a
        // letter, and a class puts in all its letters.
        Letters all;
        std::string separated = text;
        std::ranges::replace(separated, '|', ' ');
        for (const std::string& word : SplitWords(separated))
            if (const auto known = m_classes.find(word); known != m_classes.end())
                all += known->second;
            else if (const auto code = CodeOf(word))
                all += *code;
            else
                throw SourceError(line, "\"" + word + "\" is neither a letter nor a class");
        return all;
    }

    std::string TagsNamed(const std::string& names, int line) const
    {
        std::string all, separated = names;
        std::ranges::replace(separated, '|', ' ');
        for (const std::string& name : SplitWords(separated))
            if (const auto tag = m_tags.find(name); tag != m_tags.end())
                all += static_cast<char>(tag->second);
            else
                throw SourceError(line, "there is no tag \"" + name + "\"");
        return all;
    }

    // Calls `take` for each way to choose one of every place's alternatives.
    template<class Text>
    static void ForEachChoice(const std::vector<Text>& places, const std::function<void(const Text&)>& take, Text chosen = {})
    {
        // The last place changes fastest: places "17" and "4H" give "14", "1H", "74" and "7H". A
        // place without alternatives yields no call at all.
        if (chosen.size() == places.size())
            return take(chosen);
        for (const auto one : places[chosen.size()])
            ForEachChoice<Text>(places, take, chosen + one);
    }

    // "[CC]", or "[CC verb ending|adnominal]" for letters of such morphemes alone.
    void ReadRules(const SourceSection& section)
    {
        const std::vector<std::string> title = SplitWords(section.title);
        const auto known = std::ranges::find(CG2PRules::kNames, title.empty() ? "" : title[0]);
        // The engine has a table E, but no section may fill it; its only entry comes from
        // Finish().
        if (known == CG2PRules::kNames.end() || *known == "E")
            throw SourceError(section.number, "no table of rules is called \"" + section.title + "\"");
        const std::string name(*known);
        const bool isFinal = name == "JongSung";
        // A table's name is its pattern, one character for each place, so "cv_CV" has five.
        // JongSung is no such pattern and has a single place.
        const std::size_t places = isFinal ? 1 : name.size();
        if (title.size() != 1 && title.size() != places + 1)
            throw SourceError(section.number, "expected a part of speech for each letter of " + name);
        // Without tags in the title each place is open to any part of speech.
        std::vector<std::string> tags(places, std::string(1, '\1'));
        for (std::size_t i = 1; i < title.size(); ++i)
            tags[i - 1] = TagsNamed(title[i], section.number);

        for (const SourceLine& line : section.lines)
        {
            const std::vector<std::string> left = SplitWords(line.left), right = SplitWords(line.right);
            // Capitals are the places whose sound a rule gives; small letters and "_" are only
            // looked at. So CCV wants three letters on the right, and cv_CV, with five on the
            // left, wants two.
            const auto isChanged = [&](std::size_t place) { return isFinal || name[place] == '_' || util::IsAsciiCapital(name[place]); };
            std::vector<std::size_t> changed;
            for (std::size_t i = 0; i < places; ++i)
                if (isChanged(i) && !(name[i] == '_'))
                    changed.push_back(i);
            if (left.size() != places || right.size() != changed.size())
                throw SourceError(line.number, "expected " + std::to_string(places) + " letters, \"=\" and " + std::to_string(changed.size()));

            std::vector<Letters> alternatives;
            for (const std::string& one : left)
                alternatives.push_back(Alternatives(one, line.number));
            // Each combination becomes a rule of its own. In [CC], "ㄱ|ㄷ ㄴ = ㅇ *" gives the letters
            // "14" and "74", both spoken "N4".
            ForEachChoice<Letters>(alternatives, [&](const Letters& letters) {
                Letters spoken;
                for (std::size_t i = 0; i < changed.size(); ++i)
                {
                    // "*" keeps the letter, "!" makes it tense and "<" repeats the one before it,
                    // as written and not as spoken. They depend on the letters chosen, so they
                    // can't be resolved before the combinations are made.
                    const std::string& sound = right[i];
                    const auto code = CodeOf(sound);
                    const std::size_t place = changed[i];
                    if (code)
                        spoken += *code;
                    else if (sound == "*")
                        spoken += letters[place];
                    else if (sound == "!")
                        spoken += Tense(letters[place]);
                    else if (sound == "<" && place > 0)
                        spoken += letters[place - 1];
                    else
                        throw SourceError(line.number, "\"" + sound + "\" is no letter");
                }
                ForEachChoice<std::string>(tags, [&](const std::string& chosen) {
                    // The first line that fits counts.
                    if (m_known.emplace(name, letters, chosen).second)
                        m_tables[name].push_back({letters, chosen, spoken, CG2PRules::kDecides});
                });
            });
        }
    }

    // ㄱ, ㄷ, ㅂ, ㅅ and ㅈ become ㄲ, ㄸ, ㅃ, ㅆ and ㅉ.
    static char16_t Tense(char16_t code)
    {
        // Both strings use the codes of CodeOf(), position by position: "7", which is ㄷ, stands
        // second and becomes "8", ㄸ. Other letters come back unchanged.
        constexpr std::u16string_view kPlain = u"17ILO", kTense = u"28JMP";
        const std::size_t at = kPlain.find(code);
        return at == kPlain.npos ? code : kTense[at];
    }

    // Tables are asked from the narrowest on, and only as long as they know the letters. So each
    // rule needs one in the table before, if only to say that nothing changes.
    void LeadToWiderRules()
    {
        struct Step { const char* wide; const char* narrow; std::size_t offset; };
        // Widest first, so that what one step adds is led on by the next: a rule of cvCCVc reaches
        // cvCCV, then vCCV, then CCV. The offset is where the narrow pattern begins in the wide
        // one; "CV" begins at 2 in "v_CV".
        constexpr Step kSteps[] = {{"cvCCVc", "cvCCV", 0}, {"cvCCV", "vCCV", 1}, {"vCCV", "CCV", 1}, {"cv_CVc", "cv_CV", 0}, {"cv_CV", "v_CV", 1}, {"v_CV", "CV", 2}};
        std::multimap<Letters, SoundRule> tagged;  // for some parts of speech, by their letters
        // These are kept for LeadToTagged(). Otherwise the untagged entries added below would
        // speak for these parts of speech, too.
        for (const char* const narrow : {"CCV", "CC", "CV"})
            for (const SoundRule& rule : m_tables[narrow])
                if (rule.tags.find_first_not_of('\1') != rule.tags.npos)
                    tagged.emplace(rule.letters, rule);
        for (const Step& step : kSteps)
        {
            const std::vector<SoundRule> wide = m_tables[step.wide];
            for (const SoundRule& rule : wide)
            {
                const std::size_t size = std::string_view(step.narrow).size();
                const Letters letters = rule.letters.substr(step.offset, size);
                const std::string tags = rule.tags.substr(step.offset, size);
                // CCV and CV hold tagged rules themselves, so only the tables of four and five
                // letters need this. It goes before the general entry below, because the first
                // with the same letters and tags stays.
                if (size > 3)
                    LeadToTagged(step.narrow, letters, tags, tagged);
                // This entry only repeats what the narrowest rules say, so that the engine goes on
                // to the wider table. Where the same letters and tags are known already, their
                // rule stays.
                if (m_known.emplace(step.narrow, letters, tags).second)
                    m_tables[step.narrow].push_back({letters, tags, Usual(letters), CG2PRules::kDecides});
            }
            // Asking for the table above has created it. Without rules it goes again, so that it
            // isn't written.
            if (wide.empty())
                m_tables.erase(step.wide);
        }
    }

    // The same for rules about some parts of speech.
    void LeadToTagged(const char* name, const Letters& letters, const std::string& tags, const std::multimap<Letters, SoundRule>& tagged)
    {
        // Finds the part that narrow rules know: three letters where the syllable before ends in a
        // consonant, else two. In "a14a" it begins at 1 and is "14a".
        const std::size_t end = letters.size(), begin = end - (letters[end - kSyllable] == eastasian::kNoFinal ? 2 : kSyllable);
        // For "14a" this asks for "14a" and then for "14"; without a final consonant it asks for
        // the two letters of CV alone. Where both sizes lead to the same tags, the entry of the
        // longer one stays.
        for (std::size_t size = end - begin; size >= 2; --size)  // CCV knows better than CC
            for (auto [rule, last] = tagged.equal_range(letters.substr(begin, size)); rule != last; ++rule)
            {
                // Both rules must hold, so their tags are combined. An open place takes the narrow
                // rule's tag, and two different tags don't fit: "\1" at all four places of vCCV
                // and a CC rule for x and y give "\1", x, y, "\1".
                std::string own = tags;
                bool fits = true;
                for (std::size_t i = 0; i < size; ++i)
                    if (char& tag = own[begin + i]; tag == '\1')
                        tag = rule->second.tags[i];
                    else
                        fits = fits && (rule->second.tags[i] == '\1' || rule->second.tags[i] == tag);
                // A CC rule speaks of two letters only, so the vowel behind them is added as
                // written.
                if (fits && m_known.emplace(name, letters, own).second)
                    m_tables[name].push_back({letters, own, rule->second.spoken + letters.substr(begin + size), CG2PRules::kDecides});
            }
    }

    // What the last syllable of some letters sounds like by the narrowest rules.
    Letters Usual(const Letters& letters) const
    {
        // "a14a" is closed by "1", so its target is "14a". If CC says that "14" sounds "N4", the
        // answer is "N4a"; without such a rule it is the target as written. Only rules open to any
        // part of speech count. Two letters alone have no syllable before them and are looked up
        // in CV.
        const bool isClosed = letters.size() >= kSyllable && letters[letters.size() - kSyllable] != eastasian::kNoFinal;
        const Letters target = letters.substr(letters.size() - std::min(letters.size(), isClosed ? kSyllable : 2));
        const auto table = m_tables.find(isClosed ? "CC" : "CV");
        if (table != m_tables.end())
            for (const SoundRule& rule : table->second)
                if (rule.letters == target.substr(0, 2) && rule.tags == std::string(2, '\1'))
                    return rule.spoken + target.substr(2);
        return target;
    }

    // A rule doesn't decide where a wider one may know better.
    void SetWeights()
    {
        constexpr std::uint16_t kWiderMayDecide = 1;
        struct Widening { const char* narrow; const char* wide; std::size_t offset; };
        constexpr Widening kWidenings[] = {
            {"CV", "v_CV", 2}, {"v_CV", "cv_CV", 1}, {"cv_CV", "cv_CVc", 0}, {"CC", "CCV", 0}, {"CCV", "vCCV", 1},
            {"vCCV", "cvCCV", 1}, {"cvCCV", "cvCCVc", 0}, {"CSC", "CSCv", 0}, {"CSCv", "CSCvc", 0}};
        for (const Widening& widening : kWidenings)
        {
            const auto narrow = m_tables.find(widening.narrow), wide = m_tables.find(widening.wide);
            if (narrow == m_tables.end() || wide == m_tables.end())
                continue;
            // Letters alone are compared, not tags: a wider rule for a single part of speech is
            // enough to change the weight of all narrow rules with these letters.
            std::set<Letters> inWide;
            const std::size_t size = std::string_view(widening.narrow).size();  // the table may be empty
            for (const SoundRule& rule : wide->second)
                inWide.insert(rule.letters.substr(widening.offset, size));
            for (SoundRule& rule : narrow->second)
                if (inWide.contains(rule.letters))
                    rule.weight = kWiderMayDecide;
        }
    }

    // 활동 = 활똥. All other rules apply to the right side, but the last consonant waits for what
    // stands behind the word.
    static Letters SpokenOf(const SourceLine& line, std::size_t letters, const CG2PRules& rules, std::uint8_t tag = kPlainTag)
    {
        // The right side is read as a morpheme of its own, with the plain tag unless the caller
        // names another. It must have as many letters as the left side, because the callers
        // compare or cut them by position.
        const Letters heard = LettersOf(line.right);
        if (letters < kSyllable || letters != heard.size())
            throw SourceError(line.number, "expected a word, \"=\" and as many syllables");
        eastasian::KoreanLetters text;
        text.AppendMorpheme(line.right, tag);
        text.Finish();
        Letters spoken;
        ApplySoundRules(rules, text, spoken);
        if (spoken.size() != letters)
            throw SourceError(line.number, "\"" + line.right + "\" can't be read");
        spoken.back() = heard.back();
        return spoken;
    }

    void ReadWords(const SourceSection& section, const CG2PRules& rules)
    {
        for (const SourceLine& line : section.lines)
        {
            const Letters written = LettersOf(line.left);
            const Letters spoken = SpokenOf(line, written.size(), rules);
            std::vector<std::uint16_t> sounds(spoken.begin(), spoken.end());
            // Only what differs is stored. If the rules leave 활똥 as it is, 활동 gets kAsWritten at
            // five places and ㄸ at the fourth.
            for (std::size_t i = 0; i < written.size(); ++i)
                if (written[i] == spoken[i])
                    sounds[i] = CG2PRules::kAsWritten;
            // The first line that fits counts.
            for (const char tag : TagsOf(section))
                if (!m_anyhow.contains(written))
                    m_words.push_back({std::string(written.begin(), written.end()), sounds, static_cast<std::uint8_t>(tag)});
            // From here on, lines about this word are dropped whatever their tags. Those for some
            // parts of speech that came before stay beside this one, so in the source they must
            // stand first.
            if (TagsOf(section) == std::string(1, '\1'))
                m_anyhow.insert(written);
        }
    }

    // What becomes of the consonants between two syllables.
    void ReadPairs(const SourceSection& section, const CG2PRules& rules)
    {
        const std::string tags = TagsOf(section);
        for (const SourceLine& line : section.lines)
        {
            const Letters written = LettersOf(line.left), spoken = SpokenOf(line, written.size(), rules);
            if (written.size() != 2 * kSyllable)
                throw SourceError(line.number, "expected two syllables");
            // What the rules make of the left side without this line. If it is the same, the pair
            // needs no rule, but it is still entered in m_known below, so that a later line for it
            // doesn't count.
            const bool isUsual = spoken == SpokenOf({line.number, line.left, line.left, true}, written.size(), rules, static_cast<std::uint8_t>(tags[0]));
            const bool isClosed = written[kSyllable - 1] != eastasian::kNoFinal;
            const std::string name = isClosed ? "cvCCVc" : "cv_CVc";
            // Takes the places that are capitals in the table's name. Counted from 0, these are
            // letters 2 to 4 if the first syllable ends in a consonant, otherwise 3 and 4.
            const Letters between = isClosed ? spoken.substr(kSyllable - 1, kSyllable) : spoken.substr(kSyllable, kSyllable - 1);
            // A rule needs a tag for each letter, so the section's tag is repeated six times: both
            // syllables must be of that part of speech.
            for (const char tag : tags)
                if (const std::string all(written.size(), tag); m_known.emplace(name, written, all).second && !isUsual)
                    m_tables[name].push_back({written, all, between, CG2PRules::kDecides});
        }
    }

    const std::map<std::string, std::uint8_t>& m_tags;
    std::map<std::string, Letters> m_classes;
    // Table, letters and tags that are settled, including pairs that needed no rule. It is kept
    // between the two runs of Finish(), so that the second adds nothing twice.
    std::set<std::tuple<std::string, Letters, std::string>> m_known;
    Tables m_tables;
    std::vector<Pronunciation> m_words;
    std::set<Letters> m_anyhow;  // words that sound so whatever their part of speech
};

}

Junctions CompileJunctions(std::span<const SourceSection> source, const std::map<std::string, std::uint8_t>& tags)
{
    return CJunctionCompiler(source, tags).Compile();
}

}
