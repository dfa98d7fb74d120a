/*
 * Turns a sentence's eojeols into phone units, first gathering them as entries of intonation
 * phrases and then spelling out each entry. A glide and its vowel become one letter, breaks are
 * merged, and onsets or codas without the vowel they need are left out. Control tags are applied
 * to the engine entry by entry, and the units copy the voice settings in force at that moment.
 * Word numbers and replacement sounds come last, when a phrase's units are complete. Units point
 * into their phrase's entries, so those lists must not grow afterwards.
 */
#include "korean/text/pronunciation/phone_units.h"

#include "korean/synth/prosody/phones.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/reader/control_tag_reader.h"
#include "util/ascii.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

namespace qlv::korean {

namespace {

// An h with this code is exempt from the dropping in WriteLetter and takes the code of the letter
// behind it.
constexpr char kKeptHCode = 99;

constexpr bool IsPhone(char c) { return IsPhoneOf(c, kOnsetPhones) || IsPhoneOf(c, kVowelPhones) || IsPhoneOf(c, kCodaPhones); }

// The first tag with the id counts; no value means there is no such tag, which differs from a
// value of 0.
std::optional<std::int32_t> ValueOfTag(const CtrlTagList& tags, std::int32_t id)
{
    const auto found = std::ranges::find(tags, id, &CtrlTagNode::id);
    return found == tags.end() ? std::nullopt : std::optional(found->value);
}

// --- Eojeols to phrases ---

// What a silent eojeol carries goes to its neighbours.
void HandOverFromSilent(TTSThread& engine, Elist& elist)
{
    // Runs forwards so that tags handed to a neighbour that is silent too are passed on again when
    // its turn comes.
    for (std::size_t i = 0; i < elist.size(); ++i)
    {
        if (!elist[i].phones.empty())
            continue;
        const bool isLast = i + 1 == elist.size();
        // The stronger break wins. The first eojeol has none before it to take the break, and the
        // last one's is not passed back.
        if (i > 0 && !isLast)
            elist[i - 1].breakLevel = std::max(elist[i - 1].breakLevel, elist[i].breakLevel);
        MoveCtrlTag(elist[i].controlTags, isLast ? engine.endTags : elist[i + 1].controlTags);
    }
}

UPEojeol MakeEntry(EojeolNode& node)
{
    const bool opensWithBreak = node.phones.starts_with('/');
    const ElistMorph* const last = node.lastMorph();
    UPEojeol entry;
    // A leading "/" is cut off together with its code, to keep phones and codes in step.
    entry.phones = node.phones.substr(opensWithBreak);
    // The codes may be empty even when there are phones; substr throws if it starts past the end,
    // hence the min.
    entry.phoneCodes = node.phoneCodes.substr(std::min<std::size_t>(opensWithBreak, node.phoneCodes.size()));
    entry.eojeol = node.index;
    // An eojeol without a head names itself.
    entry.head = node.head ? node.head->index : node.index;
    entry.leftPos = node.leftPos;
    entry.rightPos = last && last->pos == pos::JX ? +pos::JX : node.rightPos;
    entry.breakLevel = node.breakLevel;
    entry.startOffset = node.startOffset;
    entry.endOffset = node.endOffset;
    entry.controlTags = std::move(node.controlTags);
    entry.patternMark = node.patternMark;
    entry.isName = node.isName;
    entry.parserStatus = node.parserStatus;
    return entry;
}

// The copula that was written together with the word before.
void MergeCopula(UPEojeol& entry, EojeolNode& copula)
{
    // The merged entry ends as the copula ends, with its break level, right side and end offset,
    // but keeps the index, head, left side and start offset of the word before.
    entry.phones += copula.phones;
    entry.phoneCodes += copula.phoneCodes;
    entry.rightPos = copula.rightPos;
    entry.breakLevel = copula.breakLevel;
    entry.parserStatus = copula.parserStatus;
    entry.endOffset = copula.endOffset;
    MoveCtrlTagBehind(copula.controlTags, entry.controlTags);
}

UPList Eojeol2UP(TTSThread& engine, Elist& elist)
{
    constexpr int kIntonation = 2;
    // Has to come first, because the loop below skips silent eojeols and their breaks and tags
    // would be lost with them.
    HandOverFromSilent(engine, elist);
    UPList phrases;
    bool isOpen = false;  // the last phrase goes on
    for (std::size_t i = 0; i < elist.size(); ++i)
    {
        EojeolNode& node = elist[i];
        const bool isLast = i + 1 == elist.size(), isCopula = node.leftPos == pos::JP;
        // A silent last eojeol still gets an entry, so a sentence that isn't empty has at least
        // one phrase. A silent copula stays because its own break level decides whether the phrase
        // goes on.
        if (node.phones.empty() && !isLast && !isCopula)
            continue;
        if (!isOpen)
            phrases.emplace_back();
        std::vector<UPEojeol>& entries = phrases.back().entries;
        // isOpen is asked before entries.back(), since a phrase that was just opened has no
        // entries yet. After a break, or with another pattern mark, the copula becomes an entry of
        // its own.
        if (isCopula && isOpen && entries.back().breakLevel <= 0 && entries.back().patternMark == node.patternMark)
            MergeCopula(entries.back(), node);
        else
            entries.push_back(MakeEntry(node));
        // Level 2 closes the phrase unless a copula comes next, which must not begin a phrase
        // apart from its word.
        isOpen = node.breakLevel != kIntonation || (!isLast && elist[i + 1].leftPos == pos::JP);
    }
    return phrases;
}

// --- Phones to units ---

// What follows a glide that has no vowel is lost.
void MergeDoubleVowel(const UPEojeol& entry, std::string& letters, std::string& codes)
{
    for (std::size_t i = 0; i < entry.phones.size(); ++i)
    {
        char letter = entry.phones[i];
        // Missing codes count as 0, so `letters` and `codes` come out equally long and WriteLetter
        // can index both with one place.
        const char code = i < entry.phoneCodes.size() ? entry.phoneCodes[i] : '\0';
        if ((letter == 'w' || letter == 'y') && i + 1 < entry.phones.size())
        {
            // The unit takes the glide's code, which was read before the step to the vowel: "ya"
            // with codes 5 and 6 becomes A with code 5.
            letter = DoubleVowel(letter, entry.phones[++i]);
            if (!letter)
                return;
        }
        letters += letter;
        codes += code;
    }
}

// Writes the units of one phrase.
class CPhraseWriter
{
public:
    CPhraseWriter(const TTSThread& engine, UPPhrase& phrase) : m_engine(engine), m_phrase(phrase) {}

    // Up to the break behind entry `k`.
    void WriteEntry(std::size_t k)
    {
        m_entry = &m_phrase.entries[k];
        m_isLast = k + 1 == m_phrase.entries.size();
        m_letters.clear();
        m_codes.clear();
        MergeDoubleVowel(*m_entry, m_letters, m_codes);
        for (std::size_t i = 0; i < m_letters.size(); ++i)
        {
            // Breaks are taken as a run, an onset needs a vowel behind it, and a coda needs one
            // right before it. Other letters, such as vowels and "#", go straight to WriteLetter.
            const char c = m_letters[i];
            if (IsPhoneOf(c, kBreakPhones))
                i = WriteBreaks(i);
            else if (IsPhoneOf(c, kOnsetPhones) ? IsSpokenOnset(i) : !IsPhoneOf(c, kCodaPhones) || (i > 0 && IsPhoneOf(m_letters[i - 1], kVowelPhones)))
                WriteLetter(i);
        }
        // The phrase's last entry always closes with ";", other entries get "/" only at break
        // level 1. A phrase with no units yet gets no break.
        const char end = m_isLast ? ';' : m_entry->breakLevel == 1 ? '/' : '\0';
        if (!end || m_phrase.units.empty())
            return;
        UPUnit& last = m_phrase.units.back();
        // A break that the phones ended with is reused, not doubled: "/" can become ";", while a
        // ";" stays as it is, with its pause.
        if (!IsPhoneOf(last.letter, kBreakPhones))
            Add(end, 0);
        else if (last.letter != ';')
        {
            last.letter = end;
            last.posCode = 0;
        }
    }

private:
    // An onset needs a vowel, which may be the next word's.
    bool IsSpokenOnset(std::size_t i) const
    {
        if (i + 1 < m_letters.size())
            return IsPhoneOf(m_letters[i + 1], kVowelPhones);
        if (m_entry->breakLevel != 0 || m_isLast)
            return false;
        // Entry k + 1 exists, as the last one was ruled out above. Its phones are still raw, so a
        // glide counts as the start of a vowel.
        const std::string& next = (m_entry + 1)->phones;
        return !next.empty() && (IsPhoneOf(next[0], kVowelPhones) || next[0] == 'w' || next[0] == 'y');
    }

    UPUnit& Add(char letter, int posCode)
    {
        // The list may move when it grows, so the reference that is returned holds only until the
        // next Add.
        UPUnit& unit = m_phrase.units.emplace_back();
        unit.letter = letter;
        unit.posCode = posCode;
        unit.eojeol = m_entry->eojeol;
        unit.startOffset = m_entry->startOffset;
        unit.endOffset = m_entry->endOffset;
        // Moves back an end that falls on appendedStop; the entry keeps its own offset.
        if (m_engine.textData && unit.endOffset == m_engine.textData->appendedStop)
            --unit.endOffset;
        unit.entry = m_entry;
        return unit;
    }

    void WriteLetter(std::size_t i)
    {
        char letter = m_letters[i];
        if (letter == '#')
        {
            // The sign of posCode carries the word mark until CWordCounter reads it and makes the
            // code positive again.
            if (!m_phrase.units.empty())
                m_phrase.units.back().posCode *= -1;  // a word begins behind it
            return;
        }
        int code = m_codes[i];
        if (letter == 'h')
        {
            // Only an h between one of these codas and another letter can be dropped. The lookup
            // key is the letter before the coda, the coda and the letter behind the h: "uLa" for
            // "s_muLhaN". An answer replaces the coda that was already written; 0 keeps the h.
            const bool isBehindCoda = i >= 2 && i + 1 < m_letters.size() && IsPhoneOf(m_letters[i - 1], "LMNO");
            if (isBehindCoda && code != kKeptHCode && !m_phrase.units.empty())
                if (const char coda = GetPronDelHdata(m_engine.speaker, std::string{m_letters[i - 2], m_letters[i - 1], m_letters[i + 1]}))
                {
                    m_phrase.units.back().letter = coda;
                    return;
                }
            if (code == kKeptHCode)
                code = i + 1 < m_codes.size() ? m_codes[i + 1] : 0;
        }
        // H is written as h but has passed by the test above, so it is never dropped.
        Add(letter == 'H' ? 'h' : letter, code);
    }

    // Breaks in a row are one; a longer one wins. ";~300~" tells how long it is. Answers the
    // last place that was read.
    std::size_t WriteBreaks(std::size_t i)
    {
        char sign = '\0';
        int pause = 0;
        for (; i < m_letters.size() && IsPhoneOf(m_letters[i], kBreakPhones); ++i)
        {
            if (m_letters[i] == ';' && i + 1 < m_letters.size() && m_letters[i + 1] == '~')
            {
                // The limit is applied at each digit, so a long row of digits can't run the number
                // up.
                for (i += 2; i < m_letters.size() && util::IsAsciiDigit(m_letters[i]); ++i)
                    pause = std::min(pause * 10 + (m_letters[i] - '0'), kLongestPause);
                // Without a closing "~" this steps back one place, so that the loop looks again at
                // the letter that ended the number: in ";~30a" that is the a.
                i -= i >= m_letters.size() || m_letters[i] != '~';
                sign = ';';
            }
            else if (!sign || m_letters[i] != '/')
                sign = m_letters[i];
        }
        // A phrase never opens with a break; one found there is read past without a unit.
        if (!m_phrase.units.empty())
            Add(sign, 0).pause = sign == ';' ? pause : 0;
        // The caller's loop steps on by itself, so it needs the last place read and not the one
        // behind it.
        return i - 1;
    }

    const TTSThread& m_engine;
    UPPhrase& m_phrase;
    const UPEojeol* m_entry = nullptr;
    bool m_isLast = false;
    std::string m_letters, m_codes;  // of the entry, glides merged
};

// Counts prosodic words through the sentence. "#" parts a word, and joins two eojeols.
class CWordCounter
{
public:
    void Number(UPPhrase& phrase)
    {
        // Each phrase starts a new word, and the count carries on from the phrase before, so
        // phrases have to come in order.
        for (std::size_t i = 0; i < phrase.units.size(); ++i)
        {
            UPUnit& unit = phrase.units[i];
            if (i == 0)
                ++m_word;
            else
            {
                const UPUnit& before = phrase.units[i - 1];
                // Within an eojeol a break or a "#" starts a word. Between eojeols a word starts
                // by default, unless a "#" joins them or the unit before is an onset whose vowel
                // is in the next eojeol.
                if (unit.eojeol == before.eojeol)
                    m_word += before.letter == ';' || before.letter == '/' || m_isParted;
                else
                    m_word += !IsPhoneOf(before.letter, kOnsetPhones) && !m_isParted;
            }
            unit.word = m_word;
            m_isParted = unit.posCode < 0;
            unit.posCode = std::abs(unit.posCode);
        }
    }

private:
    int m_word = 0;
    bool m_isParted = false;
};

// --- Sounds that a speaker's recordings lack ---

struct Triphone
{
    // Room for three letters and the closing zero, which the comparison as a string_view needs.
    char from[4], to[4];
    int pos;  // of the middle phone; 0 any
};
constexpr Triphone kFirstSpeaker[] = {{"*I;", "*Y;", pos::EF}, {"EI;", "eY;", pos::EF}, {"jo;", "j^;", pos::EF}};
constexpr Triphone kSeventhSpeaker[] = {{"*I;", "*Y;", pos::EF}, {"iI;", "iY;", 0}, {"jo;", "j^;", pos::EF}};

std::span<const Triphone> TriphonesOf(int speaker)
{
    if (speaker == 0 || speaker == 2)
        return kFirstSpeaker;
    if (speaker == 6 || speaker == 10)
        return kSeventhSpeaker;
    // With no rows the replacing loop doesn't run at all.
    return {};
}

// "*" stands for any vowel on the left, ";" for a phrase's edge.
void ReplaceMissingTriphone(std::span<const Triphone> rows, UPPhrase& phrase)
{
    std::vector<UPUnit>& units = phrase.units;
    for (std::size_t i = 0; i < units.size() && !rows.empty(); ++i)
    {
        if (!IsPhone(units[i].letter))
            continue;
        // Outside the phrase the neighbour counts as ";", the same letter as a long break inside
        // it.
        char key[] = {i > 0 ? units[i - 1].letter : ';', units[i].letter, i + 1 < units.size() ? units[i + 1].letter : ';', '\0'};
        const auto find = [&] {
            return std::ranges::find_if(rows, [&](const Triphone& row) {
                return std::string_view(row.from) == key && (row.pos == 0 || row.pos == units[i].posCode);
            });
        };
        auto row = find();
        // An exact row goes before the wildcard: "EI;" also changes its first vowel, to "eY;",
        // while "aI;" falls back on "*I;" and changes only its middle. `find` sees the new key
        // because it captures by reference.
        if (row == rows.end() && IsPhoneOf(key[0], kVowelPhones))
        {
            key[0] = '*';
            row = find();
        }
        if (row == rows.end())
            continue;
        // A "*" is no letter to write, and at an edge there is no unit to write to. The right side
        // is guarded in the same way.
        if (key[0] != '*' && key[0] != ';')
            units[i - 1].letter = row->to[0];
        units[i].letter = row->to[1];
        if (key[2] != ';')
            units[i + 1].letter = row->to[2];
    }
}

// --- All phrases ---

class CUnitGenerator
{
public:
    CUnitGenerator(TTSThread& engine, UPList& phrases) : m_engine(engine), m_phrases(phrases) {}

    void Run()
    {
        for (std::size_t p = 0; p < m_phrases.size(); ++p)
        {
            UPPhrase& phrase = m_phrases[p];
            CPhraseWriter writer(m_engine, phrase);
            for (std::size_t k = 0; k < phrase.entries.size(); ++k)
            {
                // Remembered before writing, so that the entry's tags reach its own units and not
                // those before.
                const std::size_t first = phrase.units.size();
                writer.WriteEntry(k);
                ApplyTags(phrase, phrase.entries[k].controlTags, first, p > 0 ? &m_phrases[p - 1] : nullptr);
            }
            // The first phrase has none before it whose pauseAfter could take the pause, so it is
            // kept as pauseBefore.
            if (p == 0 && !phrase.entries.empty())
                phrase.pauseBefore = ValueOfTag(phrase.entries[0].controlTags, ctrl::Pause).value_or(0);
            // Numbering needs the ":" units and the negative codes still in place. The replacement
            // comes last: it needs positive codes to compare, and neighbours that touch once ":"
            // is gone.
            m_words.Number(phrase);
            std::erase_if(phrase.units, [](const UPUnit& unit) { return unit.letter == ':'; });
            ReplaceMissingTriphone(TriphonesOf(m_engine.speaker), phrase);
            // Taken after the last change to the list, so the pointer stays good. A phrase without
            // units leaves the older one in place.
            if (!phrase.units.empty())
                m_lastUnit = &phrase.units.back();
        }
        ApplyEndTags();
    }

private:
    // The tags count from the entry's first unit on.
    void ApplyTags(UPPhrase& phrase, const CtrlTagList& tags, std::size_t first, UPPhrase* before)
    {
        // Comes before the copying below, so an entry's tags already count for its own units. An
        // entry without units still changes the voice for those that follow.
        SetControlTag(m_engine, tags);
        const auto units = std::span(phrase.units).subspan(std::min(first, phrase.units.size()));
        for (UPUnit& unit : units)
        {
            unit.speaker = m_engine.currentSpeaker;
            unit.speed = m_engine.speed;
            unit.pitch = m_engine.pitch;
            unit.volume = m_engine.volume;
        }
        if (const auto pause = ValueOfTag(tags, ctrl::Pause); pause && before && !before->units.empty())
            before->pauseAfter = *pause;

        // A mark or an effect from an entry without units waits for the next entry that has some;
        // a newer effect replaces a waiting one.
        m_isMarkPending |= ValueOfTag(tags, ctrl::Mark).has_value();
        m_effect = ValueOfTag(tags, ctrl::Effect).value_or(m_effect);
        if (units.empty())
            return;
        units[0].isMarked = std::exchange(m_isMarkPending, false);
        // A negative effect belongs to the last unit of the phrases before: -5 puts 5 there. When
        // there is no such unit, the entry's first unit takes it.
        const int effect = std::exchange(m_effect, 0);
        (effect < 0 && m_lastUnit ? *m_lastUnit : units[0]).effect = std::abs(effect);
    }

    void ApplyEndTags()
    {
        // Emptied as they are taken, so they don't act again in the next sentence.
        const CtrlTagList tags = std::exchange(m_engine.endTags, {});
        SetControlTag(m_engine, tags);
        // No unit follows the end tags, so the effect goes to the last unit whatever its sign.
        if (const auto effect = ValueOfTag(tags, ctrl::Effect); effect && m_lastUnit)
            m_lastUnit->effect = std::abs(*effect);
        if (const auto pause = ValueOfTag(tags, ctrl::Pause); pause && !m_phrases.empty())
            m_phrases.back().pauseAfter = *pause;
    }

    TTSThread& m_engine;
    UPList& m_phrases;
    CWordCounter m_words;
    bool m_isMarkPending = false;
    int m_effect = 0;
    UPUnit* m_lastUnit = nullptr;  // of the phrases before
};

}

void SetControlTag(TTSThread& engine, const CtrlTagList& tags)
{
    // Tags act in the order of the list, so of two for one setting the later one holds. Those that
    // end a setting go back to the host's value, or to the engine's own speaker for the voice.
    for (const CtrlTagNode& tag : tags)
        switch (tag.id)
        {
        case ctrl::EndVoice: engine.currentSpeaker = engine.speaker; break;
        case ctrl::EndSpeed: engine.speed = engine.hostSpeed; break;
        case ctrl::EndVolume: engine.volume = engine.hostVolume; break;
        case ctrl::EndPitch: engine.pitch = engine.hostPitch; break;
        case ctrl::EndEmphasis: engine.TakeHostsWishes(); break;
        default: SetCtrlTag(engine, tag.id, tag.value); break;
        }
}

UPList MakePhoneUnits(TTSThread& engine, Elist& elist)
{
    // This step also puts the tags of a silent last eojeol into engine.endTags, which Run takes up
    // at its end, so the two can't change places.
    UPList phrases = Eojeol2UP(engine, elist);
    CUnitGenerator(engine, phrases).Run();
    return phrases;
}

UPList SpecialEojeol2UP(TTSThread& engine, Elist& elist)
{
    // One phrase with one entry and no units, which carries the offsets and tags. Only the first
    // eojeol is read, and there must be one.
    UPList phrases(1);
    UPEojeol& entry = phrases[0].entries.emplace_back();
    entry.startOffset = elist[0].startOffset;
    entry.endOffset = elist[0].endOffset;
    entry.controlTags = std::move(elist[0].controlTags);
    // Reads the tags from the entry, since the eojeol's list has just been moved away.
    SetControlTag(engine, entry.controlTags);
    return phrases;
}

}
