/*
 * Turns the written letters of Korean text into what is heard, by rules looked up in sorted tables
 * of a binary block. Loading checks the heads of the tables and sorts those that need it, so that
 * a lookup can bisect the letters and then take the first rule whose tags fit. A scan first writes
 * words that are known to sound otherwise over the letters, then walks these code by code, its
 * state telling what still waits to be said. Rules see the changed letters, so the exceptions must
 * come first. A required table that is missing ends the scan with its code.
 */
#include "lang/eastasian/korean_sound_rules.h"

#include "util/bisect.h"
#include "util/byte_reader.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <ranges>
#include <span>
#include <vector>

namespace qlv::eastasian {

// In the order of the enum Table: Load takes the place of a name here as the index of its table,
// so both must change together.
const std::array<std::string_view, CG2PRules::kTables> CG2PRules::kNames = {
    "E", "JongSung", "CV", "v_CV", "cv_CV", "cv_CVc", "CC", "CCV", "vCCV", "cvCCV", "cvCCVc", "CSC", "CSCv", "CSCvc"};

namespace {

constexpr std::size_t kBase = 4;   // offsets count from here, behind the number of tables
// All three share one numbering: with two tables, units 0 and 1 are their heads. Offsets of names
// and tags count bytes, those of letters count pairs of bytes.
constexpr std::size_t kUnit = 12;  // heads of tables, entries and rules, one after the other

struct Entry  // of a table: offsets into the pool
{
    std::uint32_t letters;
    std::uint32_t first;  // of its rules
    // One byte each, so an entry has at most 255 letters and 255 rules; kLongest in FindExceptions
    // relies on this.
    std::uint8_t length, count;
    std::uint16_t order;  // of the table: see kAscending
};
// The layout is that of the file, where index times kUnit finds an entry. A field more would make
// each index behind the first point to wrong bytes.
static_assert(sizeof(Entry) == kUnit);

struct Rule
{
    std::uint32_t tags;    // an offset; kAnyTag fits all
    // Twice this is the offset in bytes: 10 means that the letters begin at byte 20 of the pool.
    std::uint32_t spoken;  // half of one
    std::uint16_t weight;
    std::uint8_t tag_count, spoken_count;
};
static_assert(sizeof(Rule) == kUnit);

// What lies in a file behind the number of tables. Nothing is checked before it is asked for: what a damaged file lacks
// is empty.
class CPool
{
public:
    // The block must have kBase bytes, or substr throws. Load tests this first, and Find comes
    // here only with a table that was loaded.
    explicit CPool(std::string_view block) : m_bytes(block.substr(kBase)) {}

    // Rounded down: 30 bytes hold two units, and the six left over are never read as a third.
    std::uint64_t Units() const { return m_bytes.size() / kUnit; }
    // Past the end this gives a unit of zeros. Such a rule has no tags, so it fits no letters that
    // have some.
    template<class T>
    T Unit(std::uint64_t index) const { return index < Units() ? util::Load<T>(&m_bytes[index * kUnit]) : T{}; }

    std::string_view Tags(std::uint64_t offset, std::size_t count) const { return Bytes(offset, count); }
    // Letters may lie at odd places, so they are copied: most texts are short.
    std::u16string Letters(std::uint64_t offset, std::size_t count) const
    {
        // Offsets come with 64 bits, so doubling a large one can't wrap round to a place within
        // the pool.
        const std::string_view bytes = Bytes(offset * sizeof(char16_t), count * sizeof(char16_t));
        std::u16string letters(bytes.size() / sizeof(char16_t), 0);
        std::memcpy(letters.data(), bytes.data(), letters.size() * sizeof(char16_t));
        return letters;
    }
    // Where they stand to others.
    int Compare(const Entry& entry, std::u16string_view letters) const
    {
        return Compare(LettersOf(entry), {reinterpret_cast<const char*>(letters.data()), letters.size() * sizeof(char16_t)});
    }
    int Compare(const Entry& entry, const Entry& other) const { return Compare(LettersOf(entry), LettersOf(other)); }

    // Up to the 0 behind it.
    std::optional<std::string_view> Name(std::uint64_t offset) const
    {
        // An offset past the end is cut to the end. Then no 0 is found and the name counts as
        // missing.
        const std::string_view rest = m_bytes.substr(std::min<std::uint64_t>(offset, m_bytes.size()));
        const std::size_t end = rest.find('\0');
        return end == rest.npos ? std::nullopt : std::optional(rest.substr(0, end));
    }

private:
    std::string_view LettersOf(const Entry& entry) const { return Bytes(entry.letters * std::uint64_t{sizeof(char16_t)}, entry.length * sizeof(char16_t)); }

    // Compares codes as numbers, since bytes would put 0x0100 before 0x0002 where the low byte
    // comes first. If one is the beginning of the other, the shorter stands first.
    static int Compare(std::string_view letters, std::string_view others)  // of two bytes each
    {
        for (std::size_t at = 0; at < std::min(letters.size(), others.size()); at += sizeof(char16_t))
            if (const int difference = util::Load<char16_t>(&letters[at]) - util::Load<char16_t>(&others[at]))
                return difference;
        return letters.size() < others.size() ? -1 : letters.size() > others.size();
    }

    std::string_view Bytes(std::uint64_t offset, std::size_t count) const
    {
        // The count is compared with what is left behind the offset, as a sum of both might
        // overflow. The empty text still has an address, which memcpy in Letters needs even for no
        // bytes.
        return offset <= m_bytes.size() && count <= m_bytes.size() - offset ? m_bytes.substr(offset, count) : std::string_view("");
    }

    std::string_view m_bytes;
};

Entry EntryAt(const frontend::CBlock& table, std::size_t index) { return util::Load<Entry>(&table[index * kUnit]); }

}

// Fills an object of its own and moves it over this one at the end, so that each early return
// leaves the rules in use untouched. If a name comes twice, the later table stands.
bool CG2PRules::Load(frontend::CBlock block)
{
    if (block.size() < kBase)
        return false;
    const CPool pool(block.Text());
    const auto tables = util::Load<std::uint32_t>(&block[0]);
    // Each table needs a head of one unit, so a larger number can't be true.
    if (tables > pool.Units())
        return false;

    CG2PRules loaded;
    std::uint64_t entriesLeft = pool.Units();  // damaged tables may all claim the same ones, and reading them would never end
    for (std::uint32_t t = 0; t < tables; ++t)
    {
        const auto [nameAt, first, count] = pool.Unit<std::array<std::uint32_t, 3>>(t);
        const std::optional<std::string_view> name = pool.Name(nameAt);
        // The sum needs 64 bits: in 32, a first of 4294967295 and a count of 2 would wrap to 1 and
        // pass.
        if (!name || count > entriesLeft || std::uint64_t{first} + count > pool.Units())
            return false;
        const auto known = std::ranges::find(kNames, *name);
        // Tables with other names are passed over and take nothing from entriesLeft, though their
        // heads are checked like the rest.
        if (known == kNames.end())
            continue;
        entriesLeft -= count;
        frontend::CBlock& table = loaded.m_tables[static_cast<std::size_t>(known - kNames.begin())];
        table = block.Part(kBase + first * kUnit, count * kUnit);
        const auto isBehind = [&](std::uint32_t i) { return pool.Compare(EntryAt(table, i - 1), EntryAt(table, i)) > 0; };
        // The count is asked first, as an empty table has no first entry to look at. The mark
        // saves the walk over the entries; without it, a table is copied and sorted only if some
        // entry stands behind its successor.
        if (count > 1 && EntryAt(table, 0).order != CG2PRules::kAscending && std::ranges::any_of(std::views::iota(std::uint32_t{1}, count), isBehind))
        {
            std::vector<Entry> entries(count);
            std::memcpy(entries.data(), &table[0], count * kUnit);
            // This must be the order of Compare, or the bisection in Find would miss entries.
            // Codes count as numbers here, too, and a shorter beginning comes first. Entries with
            // equal letters keep the order of the file.
            std::ranges::stable_sort(entries, {}, [&](const Entry& entry) { return pool.Letters(entry.letters, entry.length); });
            table = frontend::CBlock(std::as_bytes(std::span(entries)));
        }
    }
    // Spares FindExceptions the lookups that can't succeed: with a longest entry of 12 letters, a
    // word of 40 is not looked up in E at the lengths 40 to 13.
    const frontend::CBlock& exceptions = loaded.m_tables[E];
    for (std::size_t i = 0; i < exceptions.size() / kUnit; ++i)
        loaded.m_longest_exception = std::max<std::size_t>(loaded.m_longest_exception, EntryAt(exceptions, i).length);
    loaded.m_block = std::move(block);
    // The words come from a block of their own through LoadWords and would be lost with the old
    // object. They are moved only here, behind the last return that fails.
    loaded.m_words = std::move(m_words);
    *this = std::move(loaded);
    return true;
}

// The first rule of the entry whose tags fit is taken, so their order in the file counts: a rule
// of nothing but kAnyTag hides those behind it. A rule of weight 0 is returned as well, and the
// caller has to look at the weight.
std::optional<CG2PRules::Match> CG2PRules::Find(Table table, std::u16string_view letters, std::string_view tags) const
{
    const frontend::CBlock& entries = m_tables[table];
    if (entries.empty())
        return {};
    const CPool pool(m_block.Text());
    // Compare tells where the entry stands to the letters. The sign is turned to tell where the
    // letters stand to the entry: above 0 if they come later.
    const auto found = util::Bisect(static_cast<std::uint32_t>(entries.size() / kUnit), [&](std::uint32_t i) { return -pool.Compare(EntryAt(entries, i), letters); });
    if (!found)
        return {};
    constexpr char kAny = kAnyTag;
    const Entry entry = EntryAt(entries, *found);
    for (std::uint32_t i = 0; i < entry.count; ++i)
    {
        const auto rule = pool.Unit<Rule>(std::uint64_t{entry.first} + i);
        // Both sides must have the same number of tags. kAnyTag fits from either side, in the rule
        // as well as in the text.
        if (std::ranges::equal(pool.Tags(rule.tags, rule.tag_count), tags, [](char wanted, char tag) { return wanted == kAny || tag == kAny || wanted == tag; }))
            return Match{rule.weight, pool.Letters(rule.spoken, rule.spoken_count)};
    }
    return {};
}

std::optional<std::u16string> CG2PRules::FindWord(std::u16string_view letters, std::string_view tags) const
{
    constexpr std::uint8_t kNoTag = 0;  // finds what holds for all parts of speech
    constexpr char kAny = kAnyTag;

    if (!m_words.IsLoaded())
        return {};
    std::uint8_t tag = kAnyTag;
    // One tag is asked for the whole word. Tags x, x, x give x, while x, x, y give kNoTag. Letters
    // with kAnyTag have no say, and if there are no others, kAnyTag itself is asked.
    for (const char own : tags)
        if (own != kAny && tag != static_cast<std::uint8_t>(own))
            tag = tag == kAnyTag ? static_cast<std::uint8_t>(own) : kNoTag;
    // Each code becomes one char, so the key is made of the codes themselves and not of UTF-8.
    const char* const stored = m_words.Find(std::string(letters.begin(), letters.end()).c_str(), tag);
    if (!stored)
        return {};
    std::u16string spoken;
    m_words.AppendPhonemes(stored, spoken);
    // Goes by place: the sounds =b= for the letters xyz become xbz. The shorter of the two sets
    // the end.
    for (std::size_t i = 0; i < spoken.size() && i < letters.size(); ++i)
        if (spoken[i] == kAsWritten)
            spoken[i] = letters[i];
    return spoken;
}

namespace {

// Reads one code at a time. A syllable is an initial, a vowel and a final, or kNoFinal in its
// place, so the methods that speak get places counted back from m_at. What waits is not in
// m_spoken yet: a step that leaves a waiting state must say all that waited, or it is lost.
class CRuleScan
{
public:
    CRuleScan(const CG2PRules& rules, KoreanLetters& letters, std::u16string& spoken) : m_rules(rules), m_letters(letters), m_spoken(spoken) {}

    std::uint32_t Run()
    {
        if (const std::uint32_t result = FindExceptions())
            return result;
        for (m_at = 0; m_at < m_letters.count; ++m_at)
            if (const std::uint32_t result = m_is_exception[m_at] ? StepInException() : Step())
                return result;
        // No code follows that would release the last final. In ClosedWord a border was read
        // behind it, so it lies one place further back than in Closed.
        if (m_state == Closed)
            return SayFinal(m_at - 1);
        if (m_state == ClosedWord)
            return SayFinal(m_at - 2);
        return 0;
    }

private:
    enum State
    {
        Start,          // nothing waits to be said
        Initial,        // an initial waits for its vowel
        Vowel,          // initial and vowel are said
        Closed,         // a final waits for what follows
        ClosedWord,     // and stands at the end of its word
        ClosedInitial,  // and the next syllable's initial waits, too
        LinkedInitial,  // an initial is said together with the final of the word before
        Open,           // the syllable has no final
        OpenWord,       // nor its word
        OpenInitial,    // the next syllable's initial waits
        WordInitial,    // the next word's initial waits
    };

    char16_t Here() const { return m_letters.codes[m_at]; }
    // True at a seam of two nouns, where Step begins the next syllable afresh instead of joining
    // it to the one before.
    bool BeginsNoun() const
    {
        return m_letters.begins[m_at] != 0 && m_at > 0 && m_letters.tags[m_at] == kNounTag && m_letters.tags[m_at - 1] == kNounTag;
    }

    // Only a rule that applies.
    std::optional<CG2PRules::Match> Find(CG2PRules::Table table, std::size_t at, std::size_t length) const
    {
        const auto match = FindAny(table, at, length);
        return match && match->weight == 0 ? std::nullopt : match;
    }
    // Also gives rules of weight 0, whose sounds SayBehindConsonant still uses.
    std::optional<CG2PRules::Match> FindAny(CG2PRules::Table table, std::size_t at, std::size_t length) const
    {
        return m_rules.Find(table, std::u16string_view(m_letters.codes).substr(at, length), std::string_view(m_letters.tags).substr(at, length));
    }

    std::optional<std::u16string> FindWord(std::size_t at, std::size_t length) const
    {
        return m_rules.FindWord(std::u16string_view(m_letters.codes).substr(at, length), std::string_view(m_letters.tags).substr(at, length));
    }

    void Say(std::u16string_view codes) { m_spoken += codes; }
    void SayAsWritten(std::size_t at, std::size_t length) { Say(std::u16string_view(m_letters.codes).substr(at, length)); }
    std::uint32_t GoTo(State state)
    {
        m_state = state;
        return 0;
    }
    std::uint32_t GoTo(State state, std::uint32_t result)
    {
        m_state = state;
        return result;
    }

    std::uint32_t FindExceptions();
    std::uint32_t Step();
    std::uint32_t StepInException();
    std::uint32_t SayFinal(std::size_t at);
    std::uint32_t SaySyllable(std::size_t at);
    std::uint32_t SayBetweenWords(std::size_t at);
    std::uint32_t SayWider(std::size_t at, std::size_t first, std::u16string_view narrow, std::span<const CG2PRules::Table> tables, std::uint32_t missing);
    std::uint32_t SayBehindVowel(std::size_t at);
    std::uint32_t SayBehindConsonant(std::size_t at);

    const CG2PRules& m_rules;
    KoreanLetters& m_letters;
    std::u16string& m_spoken;
    // True for codes that already are what is heard; Run sends these to StepInException.
    std::vector<bool> m_is_exception;
    std::size_t m_at = 0;
    State m_state = Start;
};

// Words that begin like one that is known to sound otherwise, the longest first.
std::uint32_t CRuleScan::FindExceptions()
{
    // The longest is what the length of an entry can hold, and a multiple of a syllable, so hashes
    // has 255 / 3 + 1 = 86 places.
    constexpr std::size_t kSyllable = 3, kShortest = kSyllable, kLongest = 255;

    if (!m_rules.Has(CG2PRules::E))
        return kNoTableE;
    m_is_exception.assign(m_letters.count, false);
    std::array<std::uint32_t, kLongest / kSyllable + 1> hashes;  // of the first syllables of a word, by their number
    hashes[0] = util::kHashOfNothing;
    // Runs from border to border. Two borders in a row give an empty word, for which no length is
    // tried.
    for (std::size_t begin = 0, end = 0; begin < m_letters.count; begin = end + 1)
    {
        for (end = begin; end < m_letters.count && !IsBorder(m_letters.codes[end]);)
            ++end;
        if (m_letters.tags[begin] == kNameTag)
            continue;
        const std::size_t longest = std::min(end - begin, kLongest);
        const std::string word(m_letters.codes.begin() + static_cast<std::ptrdiff_t>(begin), m_letters.codes.begin() + static_cast<std::ptrdiff_t>(begin + longest));
        // Each hash goes on from the one before: hashes[2] stands for the first six letters. So
        // one pass serves all beginnings of the word.
        for (std::size_t i = 0; i < longest / kSyllable; ++i)
            hashes[i + 1] = util::HashInAnyCase(std::string_view(word).substr(i * kSyllable, kSyllable), hashes[i]);
        // One letter less each time, as an entry of E may end within a syllable, while the lexicon
        // is asked for whole syllables only. Letters behind the part that is found are left to the
        // rules.
        for (std::size_t length = longest; length >= kShortest; --length)
        {
            // 시장가 is a price, but 시장가격 two words.
            if (length > kShortest && begin + length < end && m_letters.begins[begin + length - kShortest] == kBeginsWord)
                continue;
            // At the same length E goes before the lexicon, but a longer word of the lexicon goes
            // before a shorter entry of E. The hash turns most other beginnings away before
            // FindWord has to build a key.
            const auto match = length <= m_rules.LongestException() ? Find(CG2PRules::E, begin, length) : std::nullopt;
            const auto spoken = match ? match->spoken : length % kSyllable == 0 && m_rules.MayBeWord(hashes[length / kSyllable]) ? FindWord(begin, length) : std::nullopt;
            if (!spoken)
                continue;
            // Codes, tags and begins share their places, so only as many sounds as letters can be
            // written over them. With another number the word stays as it is, and no shorter
            // beginning is tried either.
            if (spoken->size() == length)
            {
                // The word before may still change how a listed word begins: 할 계획 sounds like 할 께획.
                const std::size_t open = !match && spoken->front() == m_letters.codes[begin];
                m_letters.codes.replace(begin, length, *spoken);
                // For a word of six letters at 4 this marks 4 to 9, or 5 to 9 if its beginning is
                // open. The open code then goes through Step, where the tables for word borders
                // may change it.
                std::fill_n(m_is_exception.begin() + static_cast<std::ptrdiff_t>(begin + open), length - open, true);
            }
            break;
        }
    }
    return 0;
}

// A code that the state has no case for is passed over: nothing is said and the state stays.
// Methods that speak are called only when the last letter they replace has been read.
std::uint32_t CRuleScan::Step()
{
    const char16_t code = Here();
    const bool isConsonant = IsConsonant(code), isVowel = IsVowel(code), isBorder = IsBorder(code);
    switch (m_state)
    {
    case Start:
        if (isConsonant)
            return GoTo(Initial);
        if (isBorder)  // a first word without letters
            SayAsWritten(m_at, 1);
        return 0;
    case Initial:
        return isVowel ? GoTo(Vowel, SaySyllable(m_at - 1)) : 0;
    case Vowel:
        if (isConsonant)
            return GoTo(Closed);
        if (code == kNoFinal)
        {
            SayAsWritten(m_at, 1);
            m_state = Open;
        }
        return 0;
    case Closed:
        if (isBorder)
            return GoTo(ClosedWord);
        // The final is said by itself here, so no table sees both nouns. This must be asked before
        // the consonant is taken as ClosedInitial.
        if (BeginsNoun())
            return GoTo(Initial, SayFinal(m_at - 1));
        return isConsonant ? GoTo(ClosedInitial) : 0;
    case ClosedWord:
        // Final, border and initial are said at once, which leaves only the vowel for
        // LinkedInitial.
        if (isConsonant)
            return GoTo(LinkedInitial, SayBetweenWords(m_at - 2));
        if (isBorder)  // a word without letters keeps its neighbours apart
        {
            const std::uint32_t result = SayFinal(m_at - 2);
            // The final was at m_at - 2; these are the two borders behind it.
            SayAsWritten(m_at - 1, 2);
            return GoTo(OpenWord, result);
        }
        return 0;
    case ClosedInitial:
        // In the letters cvccv this vowel is at 4 and the first initial at 0, where the widest
        // table begins.
        return isVowel ? GoTo(Vowel, SayBehindConsonant(m_at - 4)) : 0;
    case LinkedInitial:
        if (isVowel)
        {
            SayAsWritten(m_at, 1);
            m_state = Vowel;
        }
        return 0;
    case Open:
        if (isBorder)
        {
            SayAsWritten(m_at, 1);
            return GoTo(OpenWord);
        }
        // The open syllable is said already, so at a seam of nouns nothing is left to say, and the
        // next one goes through SaySyllable as at the start.
        return BeginsNoun() ? GoTo(Initial) : isConsonant ? GoTo(OpenInitial) : 0;
    case OpenWord:
        if (isBorder)
            SayAsWritten(m_at, 1);
        return isConsonant ? GoTo(WordInitial) : 0;
    case OpenInitial:
        return isVowel ? GoTo(Vowel, SayBehindVowel(m_at - 4)) : 0;
    case WordInitial:
        if (isVowel)
        {
            // Nothing of the word before waits any more, so initial and vowel stay as written and
            // no table is asked.
            SayAsWritten(m_at - 1, 2);
            m_state = Vowel;
        }
        return 0;
    }
    return 0;
}

// What table E wrote sounds so already; only the border to the word before is open.
std::uint32_t CRuleScan::StepInException()
{
    const char16_t code = Here();
    // `before` is the number of codes that wait in front of the vowel: an initial, or a final and
    // an initial.
    const auto sayFrom = [&](std::size_t before) {
        if (IsVowel(code))
        {
            SayAsWritten(m_at - before, before + 1);
            m_state = Vowel;
        }
        return std::uint32_t{0};
    };
    switch (m_state)
    {
    case Initial: case OpenInitial: case WordInitial:
        return sayFrom(1);
    case ClosedInitial:
        return sayFrom(2);
    case Closed:
        // Unlike Step, this doesn't ask BeginsNoun: the final waits on and is said as written
        // together with the next initial and vowel.
        return IsConsonant(code) ? GoTo(ClosedInitial) : 0;
    case ClosedWord:
        if (IsConsonant(code))
        {
            const std::uint32_t result = SayBetweenWords(m_at - 2);
            // The tables may change the final of the word before, but the initial belongs to the
            // exception, so the last code said is set back to it.
            if (!m_spoken.empty())
                m_spoken.back() = code;
            return GoTo(LinkedInitial, result);
        }
        return 0;
    case Open:
        return IsConsonant(code) ? GoTo(OpenInitial) : 0;
    default:
        // Start, Vowel, LinkedInitial and OpenWord are left, and in these Step asks no table, so
        // exceptions can share it.
        return Step();
    }
}

// For a final that no letter behind it changes: at the end, before a seam of nouns or where table
// CSC has no match. If the table doesn't know it, it sounds as written.
std::uint32_t CRuleScan::SayFinal(std::size_t at)
{
    if (!m_rules.Has(CG2PRules::JongSung))
        return kNoTableJongSung;
    if (const auto match = Find(CG2PRules::JongSung, at, 1))
        Say(match->spoken);
    else
        SayAsWritten(at, 1);
    return 0;
}

std::uint32_t CRuleScan::SaySyllable(std::size_t at)
{
    if (!m_rules.Has(CG2PRules::CV))
        return kNoTableCV;
    const auto match = Find(CG2PRules::CV, at, 2);
    // No syllable before is looked at, so a match that would leave the decision to a wider table
    // counts as none.
    if (match && match->weight == CG2PRules::kDecides)
        Say(match->spoken);
    else
        SayAsWritten(at, 2);
    return 0;
}

// A final, the border and the next initial; the vowel and the letter behind it decide, too.
std::uint32_t CRuleScan::SayBetweenWords(std::size_t at)
{
    if (!m_rules.Has(CG2PRules::CSC))
        return kNoTableCSC;
    auto match = Find(CG2PRules::CSC, at, 3);
    if (!match)
    {
        const std::uint32_t result = SayFinal(at);
        SayAsWritten(at + 1, 2);
        return result;
    }
    // The tables begin at the same final and see 3, 4 and 5 codes: with `at` 7 these are 7 to 9, 7
    // to 10 and 7 to 11. One that has no match, or isn't loaded, leaves the sounds of the narrower
    // one.
    if (match->weight != CG2PRules::kDecides)
        if (const auto wider = Find(CG2PRules::CSCv, at, 4))
        {
            match = wider;
            if (const auto widest = wider->weight == CG2PRules::kDecides ? std::nullopt : Find(CG2PRules::CSCvc, at, 5))
                match = widest;
        }
    Say(match->spoken);
    return 0;
}

// Asks wider and wider tables until one decides or doesn't know. The last one sees what
// follows the syllable. `at` is where the widest begin, `first` where the first one does.
std::uint32_t CRuleScan::SayWider(std::size_t at, std::size_t first, std::u16string_view narrow, std::span<const CG2PRules::Table> tables, std::uint32_t missing)
{
    // Behind the vowel of the second syllable. With `at` 10 and `first` 12, the four tables see 12
    // to 14, 11 to 14, 10 to 14 and 10 to 15.
    const std::size_t end = at + 5;
    std::u16string spoken(narrow);
    for (std::size_t i = 0; i < tables.size(); ++i)
    {
        const bool seesNext = i + 1 == tables.size();
        // Only a final or kNoFinal can be asked about. With another code there, the sounds found
        // so far are said.
        if (seesNext && !IsConsonant(m_letters.codes[end]) && m_letters.codes[end] != kNoFinal)
            break;
        // The codes follow the order of the tables: without cvCCV, i is 2 and the answer 14044 + 2
        // = 14046. Nothing of the syllable is said then.
        if (!m_rules.Has(tables[i]))
            return missing + static_cast<std::uint32_t>(i);
        const auto match = Find(tables[i], first, (seesNext ? end + 1 : end) - first);
        if (!match)
            break;
        spoken = match->spoken;
        if (match->weight == CG2PRules::kDecides)
            break;
        // One letter further to the left until `at` is reached. The last table begins where the
        // one before it did and grows to the right instead.
        first -= first > at;
    }
    Say(spoken);
    return 0;
}

std::uint32_t CRuleScan::SayBehindVowel(std::size_t at)
{
    // CV sees the syllable alone; v_CV sees the end of the one before, too.
    constexpr CG2PRules::Table kWider[] = {CG2PRules::v_CV, CG2PRules::cv_CV, CG2PRules::cv_CVc};
    if (!m_rules.Has(CG2PRules::CV))
        return kNoTableForOpenSyllables;
    // At the beginning of a word the syllable before has no say, even without a border between
    // them.
    if (m_letters.begins[at + 3] == kBeginsWord)
        return SaySyllable(at + 3);
    const auto match = Find(CG2PRules::CV, at + 3, 2);
    // If CV has no match, the wider tables aren't asked, other than in SayBehindConsonant. The
    // kNoFinal before was said by Step, so only two codes are due here.
    if (!match || match->weight == CG2PRules::kDecides)
    {
        match ? Say(match->spoken) : SayAsWritten(at + 3, 2);
        return 0;
    }
    return SayWider(at, at + 1, match->spoken, kWider, kNoTableForOpenSyllables + 1);
}

std::uint32_t CRuleScan::SayBehindConsonant(std::size_t at)
{
    constexpr char16_t kUi = u't';  // ㅢ, which often sounds like ㅣ
    constexpr CG2PRules::Table kWider[] = {CG2PRules::CCV, CG2PRules::vCCV, CG2PRules::cvCCV, CG2PRules::cvCCVc};
    if (!m_rules.Has(CG2PRules::CC))
        return kNoTableForClosedSyllables;
    const char16_t vowel = m_letters.codes[at + 4];
    // A match of weight 0 passes here: its sounds are what is said if no wider table knows better.
    const auto match = FindAny(CG2PRules::CC, at + 2, 2);
    std::u16string narrow(match ? match->spoken : m_letters.codes.substr(at + 2, 2));
    narrow += vowel;
    // CC doesn't see the vowel, so even a rule that decides is put to the wider tables before ㅢ.
    // At the beginning of a word they are never asked.
    if (m_letters.begins[at + 3] == kBeginsWord || (match && match->weight == CG2PRules::kDecides && vowel != kUi))
    {
        Say(narrow);
        return 0;
    }
    return SayWider(at, at + 2, narrow, kWider, kNoTableForClosedSyllables + 1);
}

}

std::uint32_t ApplySoundRules(const CG2PRules& rules, KoreanLetters& letters, std::u16string& spoken)
{
    const std::uint32_t result = CRuleScan(rules, letters, spoken).Run();
    // Goes over the whole text, also over what stood in it before the call, and also if a table
    // was missing.
    std::ranges::replace(spoken, kPhraseBorder, kWordBorder);
    return result;
}

}
