/*
 * Finds sentences and phrases of a text among stored patterns and puts their measured records in
 * place of the rules' records. `LoadCDB` fills `g_stored`, one entry per speaker.
 * `PatternMatchingWithCDB` joins the tokens into one string, tries whole sentences, then phrases,
 * and leaves a match in the engine record and marks on the tokens. `CDB2Prosody` takes that match
 * and the marks in the records' `cdbItem` and lets `CReplacement` build a new list. Match and
 * marks are places in the loaded patterns, so both steps need the same files loaded and the same
 * speaker.
 */
#include "korean/synth/prosody/stored_prosody.h"

#include "korean/synth/prosody/phones.h"
#include "korean/text/codes/ks_text.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string>

namespace qlv::korean {

namespace {

constexpr int kPhrases = -1;  // a match with phrases, not with a sentence

// Read from the file as raw bytes, so the order and size of the fields are the file's own. The
// middle pitch comes before start and end, and `RecordOf` puts them in order.
struct StoredPhone
{
    char phone;
    std::uint8_t wordPos, phrasePos, unused;
    std::int32_t duration, power;
    std::int32_t f0Middle, f0Start, f0End;
};
// Four single bytes and five numbers of four bytes. Padding or a changed field would shift all
// records behind the first.
static_assert(sizeof(StoredPhone) == 24);

// `last` is inclusive: 0 and 1 mean two records, so an item has at least one.
struct PatternItem
{
    std::string text;
    std::uint32_t first = 0, last = 0;  // its records in the pattern's group
};

// A sentence has one item for each stretch of text that must be found, with gaps allowed between
// them. Of a phrase, matching and `PhonesOf` use the first item alone. `first` and `last` are
// places among the sentences, both inclusive.
struct Pattern
{
    std::uint16_t first = 0, last = 0;  // sentences that begin alike
    std::uint16_t keyLength = 0;        // with these bytes
    std::uint16_t group = 0;
    std::vector<PatternItem> items;
};

class CStoredProsody
{
public:
    bool Load(const DataFiles& files, int speaker)
    {
        const std::string name = std::to_string(speaker);
        const auto phones = files(name + ".cdb1"), patterns = files(name + ".cdb2");
        // The groups have to be read first, because `ReadPattern` checks its records against them.
        // A failure can leave the object half filled, so the caller must throw it away.
        return phones && patterns && ReadGroups(*phones) && ReadPatterns(*patterns);
    }

    std::size_t GroupCount() const { return m_groups.size(); }
    std::size_t SentenceCount() const { return m_sentences; }
    const std::vector<Pattern>& Patterns() const { return m_patterns; }

    // Of the word or phrase that a mark stands for; empty for a mark that means nothing.
    std::span<const StoredPhone> PhonesOf(int match, std::size_t mark) const
    {
        // Marks and matches count from 1. For a sentence the match names the pattern and the mark
        // its item: match 2 with mark 1 is pattern 1, item 0. For phrases the mark names the
        // pattern: mark 4 is pattern 3. A mark of 0 wraps to a huge number here, which the next
        // check turns into an empty answer.
        const std::size_t pattern = match == kPhrases ? mark - 1 : static_cast<std::size_t>(match) - 1;
        const std::size_t item = match == kPhrases ? 0 : mark - 1;
        if (pattern >= m_patterns.size() || item >= m_patterns[pattern].items.size())
            return {};
        const PatternItem& found = m_patterns[pattern].items[item];
        // `ReadPattern` has made sure that `first` is not above `last` and that `last` lies in the
        // group, so the span can't run past it.
        return std::span(m_groups[m_patterns[pattern].group]).subspan(found.first, found.last - found.first + 1);
    }

private:
    bool ReadGroups(std::span<const std::byte> bytes)
    {
        util::CByteReader in(bytes);
        std::uint32_t count = 0;
        // A group takes at least the four bytes of its size, so a larger count can't be true.
        // Refusing it here keeps a damaged file from asking for a huge allocation.
        if (!in.Read(count) || count > in.Remaining() / sizeof count)
            return false;
        m_groups.resize(count);
        return std::ranges::all_of(m_groups, [&in](std::vector<StoredPhone>& group) {
            std::uint32_t size = 0;
            return in.Read(size) && in.Read(size, group);
        });
    }

    bool ReadPatterns(std::span<const std::byte> bytes)
    {
        util::CByteReader in(bytes);
        std::uint32_t count = 0, sentences = 0;
        // A pattern's place plus 1 becomes a token's 16-bit signed mark, so there may be at most
        // 32767 of them.
        if (!in.Read(count) || !in.Read(sentences) || sentences > count || count > std::numeric_limits<std::int16_t>::max())
            return false;
        m_sentences = sentences;
        for (std::uint32_t i = 0; i < count; ++i)
            if (!ReadPattern(in, i < sentences))
                return false;
        return true;
    }

    bool ReadPattern(util::CByteReader& in, bool isSentence)
    {
        constexpr std::uint32_t kMostItems = 10;

        Pattern& pattern = m_patterns.emplace_back();
        std::uint32_t count = 0;
        // The range of places is checked for sentences alone, since matching reads it for nothing
        // else. At least one item is required because the searches read `items[0]` without asking.
        if (!in.Read(pattern.first) || !in.Read(pattern.last) || !in.Read(pattern.keyLength) || !in.Read(pattern.group) ||
            !in.Read(count) || count == 0 || count > kMostItems || pattern.group >= m_groups.size() ||
            (isSentence && (pattern.first > pattern.last || pattern.last >= m_sentences)))
            return false;
        pattern.items.resize(count);
        for (PatternItem& item : pattern.items)
        {
            std::uint32_t length = 0;
            std::span<const std::byte> text;
            if (!in.Read(length) || !in.Take(length, text) || !in.Read(item.first) || !in.Read(item.last) ||
                item.first > item.last || item.last >= m_groups[pattern.group].size())
                return false;
            item.text.assign(reinterpret_cast<const char*>(text.data()), text.size());
        }
        return true;
    }

    std::vector<std::vector<StoredPhone>> m_groups;
    std::vector<Pattern> m_patterns;
    // Patterns below this place are sentences, the rest phrases.
    std::size_t m_sentences = 0;
};

// Shared by matching and replacing. A speaker with no patterns counts as having no stored prosody.
std::array<CStoredProsody, kSpeakers> g_stored;

// Takes any number, also one out of range. The pointer leads into `g_stored`, so what it shows
// changes with the next load or unload.
const CStoredProsody* StoredOf(int speaker)
{
    const bool isKnown = speaker >= 0 && speaker < kSpeakers && !g_stored[static_cast<std::size_t>(speaker)].Patterns().empty();
    return isKnown ? &g_stored[static_cast<std::size_t>(speaker)] : nullptr;
}

// --- Finding the texts ---

// The sentence as the patterns have it, and the token of each of its bytes.
class CSentenceText
{
public:
    // False for a sentence that is never among them.
    bool Read(const TokenList& tokens)
    {
        // Skipped tokens count towards the limit too. The text starts with `$`, so three bytes
        // mean that sign and one Korean syllable of two bytes.
        constexpr std::size_t kMostTokens = 99, kMostBytes = 1023, kFewestBytes = 3;

        std::size_t count = 0;
        for (TokenNode* t = tokens.head(); t; t = t->next)
        {
            if (++count > kMostTokens)
                return false;
            // Symbols inside the sentence count if they are in the list of `IsValidSymbol`, but
            // one at the very end always does. Tokens that don't count add no bytes, so the
            // patterns match across them.
            const bool counts = t->charClass == kSymbol ? !t->next || IsValidSymbol(*t)
                                                        : std::string_view("NECK").find(t->charClass) != std::string_view::npos;
            if (!counts)
                continue;
            m_text += t->text;
            // Fills just the bytes that were added, which keeps one token entry for each byte of
            // the text. `Mark` and `IsBorder` rely on that.
            m_tokens.resize(m_text.size(), t);
            if (m_text.size() > kMostBytes)
                return false;
        }
        SpellRequests();
        return m_text.size() >= kFewestBytes;
    }

    const std::string& Text() const { return m_text; }

    // Changes the tokens, not the text. A token is marked as soon as one of its bytes lies in the
    // stretch; the start sign has no token and is passed over.
    void Mark(std::size_t at, std::size_t size, std::size_t mark) const
    {
        for (std::size_t i = at; i < at + size; ++i)
            if (m_tokens[i])
                m_tokens[i]->patternMark = static_cast<std::int16_t>(mark);
    }

    // No later pattern finds these bytes.
    void Use(std::size_t at, std::size_t size) { m_text.replace(at, size, size, '/'); }
    // A phrase is no longer able to match the sign that sentences start with.
    void LeaveStart() { m_text[0] = '^'; }

    // Both ends of the text are borders, since there is no token on one side. Between two tokens
    // it takes a blank, and inside a token there is none: "나무" is not found in "나무들".
    bool IsBorder(std::size_t at) const
    {
        const TokenNode* const before = at > 0 ? m_tokens[at - 1] : nullptr;
        const TokenNode* const behind = at < m_tokens.size() ? m_tokens[at] : nullptr;
        return !before || !behind || (before != behind && before->blankSize != 0);
    }

private:
    static bool IsValidSymbol(const TokenNode& token)
    {
        return !token.text.empty() && std::string_view(",#/_-+=$%'`.!&~\"").find(token.text[0]) != std::string_view::npos;
    }

    // "하시요" is written for "하시오".
    void SpellRequests()
    {
        const std::string_view wrong = "시요"_ks, right = "시오"_ks;
        // A full stop at the end is left out of the comparison. Both spellings have the same
        // number of bytes, so the entries of `m_tokens` still fit after the exchange.
        const std::string_view text = std::string_view(m_text).substr(0, m_text.size() - m_text.ends_with('.'));
        if (text.ends_with(wrong))
            m_text.replace(text.size() - wrong.size(), wrong.size(), right);
    }

    std::string m_text = "$";
    std::vector<TokenNode*> m_tokens = {nullptr};
};

// One of the sentences that begin like this one; SentenceCount() for none.
std::size_t FindSentence(const CStoredProsody& stored, const std::string& text)
{
    // Compares no more than the pattern's key, the first `keyLength` bytes of its first item. Zero
    // means that the sentence begins with it.
    const auto compare = [&](std::size_t i) {
        const Pattern& pattern = stored.Patterns()[i];
        return text.compare(0, pattern.keyLength, pattern.items[0].text, 0, pattern.keyLength);
    };
    // The halving relies on the sentences being sorted by these bytes. Any hit will do, because
    // the pattern found names the whole range of those that begin alike.
    std::size_t low = 0, high = stored.SentenceCount();
    while (low < high)
    {
        const std::size_t middle = (low + high) / 2;
        const int order = compare(middle);
        if (order == 0)
            return middle;
        (order > 0 ? low : high) = order > 0 ? middle + 1 : middle;
    }
    return stored.SentenceCount();
}

// The items must come in order, each behind the one before, with anything in between. "$문을" and
// "여십시오" in a sentence with "빨리" between them give the marks 1, 0, 2. If a later item is missing,
// the marks set so far stay, and the caller has to clear them.
bool MarkItems(const Pattern& pattern, const CSentenceText& sentence)
{
    std::size_t at = 0, mark = 0;
    for (const PatternItem& item : pattern.items)
    {
        at = FindKs(sentence.Text(), item.text, at);
        if (at == std::string::npos)
            return false;
        sentence.Mark(at, item.text.size(), ++mark);
        at += item.text.size();
    }
    return true;
}

// The number of the sentence, from 1; 0 when there is none like it.
int MatchSentence(const CStoredProsody& stored, const CSentenceText& sentence)
{
    const std::size_t found = FindSentence(stored, sentence.Text());
    if (found == stored.SentenceCount())
        return 0;
    // Goes from the last pattern of the range to the first, so the later one wins when several
    // fit. The comparison comes before the decrement, which lets the loop reach place 0 and stop
    // there.
    for (std::size_t i = stored.Patterns()[found].last + 1u; i-- > stored.Patterns()[found].first;)
    {
        if (MarkItems(stored.Patterns()[i], sentence) && i < stored.GroupCount())
            return static_cast<int>(i) + 1;
        // Clears what a failed try has marked. Otherwise the next pattern, or `MatchPhrases`,
        // would leave those marks standing, and 1 or 2 would be read as the number of a phrase.
        sentence.Mark(0, sentence.Text().size(), 0);
    }
    return 0;
}

int MatchPhrases(const CStoredProsody& stored, CSentenceText& sentence)
{
    int match = 0;
    sentence.LeaveStart();
    // Phrases are tried in the order of the file, so an earlier one has first claim on the bytes.
    // The first place where a phrase occurs is the one that counts: without a border on both sides
    // the phrase is passed over.
    for (std::size_t i = stored.SentenceCount(); i < stored.Patterns().size(); ++i)
    {
        const std::string& text = stored.Patterns()[i].items[0].text;
        const std::size_t at = FindKs(sentence.Text(), text);
        if (at == std::string::npos || !sentence.IsBorder(at) || !sentence.IsBorder(at + text.size()))
            continue;
        // The mark is the pattern's own number from 1, which `PhonesOf` turns back into its place.
        sentence.Mark(at, text.size(), i + 1);
        sentence.Use(at, text.size());
        match = kPhrases;
    }
    return match;
}

// --- Taking their prosody ---

bool IsBreak(const PhonemeProsody& record) { return IsPhoneOf(record.phone, kBreakPhones); }
bool IsVowel(const PhonemeProsody& record) { return IsPhoneOf(record.phone, kVowelPhones); }

// Builds the new list in `m_records`. `Run` moves it out at the end, so an object serves for one
// sentence.
class CReplacement
{
public:
    CReplacement(const CStoredProsody& stored, int speaker, int match) : m_stored(stored), m_speaker(speaker), m_match(match) {}

    SentenceProsody Run(std::span<const PhonemeProsody> records)
    {
        for (std::size_t i = 0; i < records.size();)
        {
            std::size_t end = i + 1;
            // Neighbours with the same mark form one run, replaced as a whole. Unmarked records go
            // one at a time.
            while (records[i].cdbItem != 0 && end < records.size() && records[end].cdbItem == records[i].cdbItem)
                ++end;
            const auto run = records.subspan(i, end - i);
            const auto phones = run[0].cdbItem != 0 ? m_stored.PhonesOf(m_match, run[0].cdbItem) : std::span<const StoredPhone>();
            // A run with stored phones is replaced, and one whose mark means nothing is copied as
            // it is. An unmarked break behind a marked run is not added if the output already ends
            // in a break; the longer duration of the two stays, so there is one pause and not two.
            if (!phones.empty())
                Replace(run, phones);
            else if (run[0].cdbItem == 0 && i > 0 && records[i - 1].cdbItem != 0 && IsBreak(run[0]) && IsBreak(m_records.back()))
                m_records.back().duration = std::max(m_records.back().duration, run[0].duration);
            else
                m_records.insert(m_records.end(), run.begin(), run.end());
            i = end;
        }
        FillTextSpans();
        return std::move(m_records);
    }

private:
    void Replace(std::span<const PhonemeProsody> run, std::span<const StoredPhone> phones)
    {
        // Done before the stored records are added, while `back()` is still the record in front of
        // them. A stored break that was joined must not be added again.
        if (!m_records.empty() && IsBreak(m_records.back()) && JoinBreaks(m_records.back(), phones[0]))
            phones = phones.subspan(1);
        std::size_t next = m_records.size();
        for (const StoredPhone& phone : phones)
            m_records.push_back(RecordOf(phone));
        // A stored break in front belongs to no word of the run, so it speaks at the rate and
        // volume of the record before it.
        if (next > 0 && next < m_records.size() && IsBreak(m_records[next]))
            TakeRatios(next++);
        if (IsBreak(run[0]))
            run = run.subspan(1);
        while (!run.empty())
        {
            // A word ends with the record whose `wordPos` is 2, together with a break right behind
            // it. If no such record is left, the rest of the run is taken as one word.
            auto end = std::ranges::find(run, 2, &PhonemeProsody::wordPos);
            end += end != run.end();
            end += end != run.end() && IsBreak(*end);
            const auto word = run.first(static_cast<std::size_t>(end - run.begin()));
            next = DressWord(word, next);
            run = run.subspan(word.size());
        }
        // Stored records left over once the words run out take the ratios of their neighbour, one
        // after the other.
        for (; next < m_records.size(); ++next)
            TakeRatios(next);
    }

    // True when the stored break is part of the one before it.
    static bool JoinBreaks(PhonemeProsody& before, const StoredPhone& stored)
    {
        // Two `;` stay two breaks. Of two other equal ones the longer duration is kept, and `/`
        // before a stored `;` becomes that `;`. In any other pair the record before stays as it is
        // and the stored one is dropped.
        if (!IsPhoneOf(stored.phone, kBreakPhones) || (before.phone == ';' && stored.phone == ';'))
            return false;
        if (before.phone == stored.phone)
            before.duration = std::max(before.duration, stored.duration);
        else if (before.phone == '/' && stored.phone == ';')
        {
            before.phone = ';';
            before.duration = stored.duration;
        }
        return true;
    }

    PhonemeProsody RecordOf(const StoredPhone& stored) const
    {
        constexpr std::int32_t kLoudest = 32767, kHighest = 1000;  // a damaged file may hold more

        PhonemeProsody record;
        record.phone = stored.phone;
        record.duration = std::clamp(stored.duration, 0, kLongestPause);
        // Targets at the start, in the middle and on the last unit: a duration of 50 gives 0, 25
        // and 49. The very first record of the list has -1 for all three. The duration has to be
        // limited before this.
        record.f0Pos = m_records.empty() ? std::array{-1, -1, -1} : std::array{0, record.duration / 2, record.duration - 1};
        record.power = std::clamp(stored.power, 0, kLoudest);
        record.f0 = {stored.f0Start, stored.f0Middle, stored.f0End};
        for (std::int32_t& hz : record.f0)
            hz = std::clamp(hz, 0, kHighest);
        record.speaker = m_speaker;
        record.wordPos = stored.wordPos;
        record.phrasePos = stored.phrasePos;
        record.cdbItem = 1;
        return record;
    }

    void TakeRatios(std::size_t i)
    {
        if (i == 0)
            return;
        m_records[i].speedRatio = m_records[i - 1].speedRatio;
        m_records[i].volumeRatio = m_records[i - 1].volumeRatio;
    }

    // Gives the stored records of a word, from `next` on, what tags asked for. They are as many
    // as it takes to have the word's vowels. Answers the place behind them.
    std::size_t DressWord(std::span<const PhonemeProsody> word, std::size_t next)
    {
        const auto vowels = std::ranges::count_if(word, IsVowel);
        std::size_t end = next;
        // Stored and ruled phones may differ in number, so the words are lined up by their vowels.
        // A single coda and a single break behind the last vowel are then taken in as well.
        for (std::ptrdiff_t seen = 0; seen < vowels && end < m_records.size(); ++end)
            seen += IsVowel(m_records[end]);
        end += end < m_records.size() && IsPhoneOf(m_records[end].phone, kCodaPhones);
        end += end < m_records.size() && IsBreak(m_records[end]);
        for (; next < end; ++next)
        {
            PhonemeProsody& record = m_records[next];
            record.speedRatio = word[0].speedRatio;
            record.volumeRatio = word[0].volumeRatio;
            record.pitchRatio[1] = word[0].pitchRatio[1];
            record.textStart = word[0].textStart;
            record.textEnd = word[0].textEnd;
            // Moves the middle target by 2 Hz for each percent: a ratio of 1.2 gives (120 - 100) *
            // 2 = 40, so 120 becomes 160. A middle of 0 stays 0.
            if (record.f0[1] > 0)
                record.f0[1] += (static_cast<int>(word[0].pitchRatio[1] * 100) - 100) * 2;
        }
        return end;
    }

    void FillTextSpans()
    {
        // Goes forwards, so a span also reaches several records in a row that have none.
        for (std::size_t i = 1; i < m_records.size(); ++i)
            if (m_records[i].textStart == 0 && m_records[i].textEnd == 0)
            {
                m_records[i].textStart = m_records[i - 1].textStart;
                m_records[i].textEnd = m_records[i - 1].textEnd;
            }
    }

    const CStoredProsody& m_stored;
    const int m_speaker, m_match;
    SentenceProsody m_records;
};

}

void LoadCDB(const DataFiles& files)
{
    // Clears all speakers first, so one whose files are now absent or damaged doesn't keep its old
    // prosody.
    UnLoadCDB();
    for (int speaker = 0; speaker < kSpeakers; ++speaker)
        if (CStoredProsody stored; valid_speaker[speaker] && stored.Load(files, speaker))
            g_stored[static_cast<std::size_t>(speaker)] = std::move(stored);
}

void UnLoadCDB() { g_stored = {}; }

void PatternMatchingWithCDB(TTSThread& engine, TokenList& tokens)
{
    // Set before the early return, so an engine record that is used again doesn't keep the match
    // of the sentence before.
    engine.storedProsody = 0;
    const CStoredProsody* const stored = StoredOf(engine.currentSpeaker);
    CSentenceText sentence;
    if (!stored || !sentence.Read(tokens))
        return;
    engine.storedProsody = MatchSentence(*stored, sentence);
    if (engine.storedProsody == 0)
        engine.storedProsody = MatchPhrases(*stored, sentence);
}

// Without a match, or for a speaker with nothing stored, the records come back unchanged.
SentenceProsody CDB2Prosody(const SentenceProsody& records, int speaker, int match)
{
    const CStoredProsody* const stored = StoredOf(speaker);
    return stored && match != 0 ? CReplacement(*stored, speaker, match).Run(records) : records;
}

}
