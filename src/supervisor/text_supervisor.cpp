/*
 * Rewrites text before a voice reads it: joins surrogate halves, puts names in place of emoji and
 * root signs, and replaces some letters for Turkish. The steps share Rewrite, which walks a Reader
 * over the text and lets a callback replace what it finds. A host leaves a text with
 * SUPERVISER_InputText and fetches it once with SUPERVISER_GetUtterance; both work on one
 * supervisor, and Claim turns a call away while another holds it. Surrogates must be joined before
 * emoji are sought, since the emoji's keys are whole code points. The SUPERVISER_GetText functions
 * do without that shared state.
 */
#include "supervisor/text_supervisor.h"

#include "supervisor/emoji_names.h"
#include "util/bisect.h"
#include "util/characters.h"
#include "util/locale.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <new>
#include <optional>
#include <utility>

namespace qlv::supervisor {
namespace {

// In bytes, and for what each step writes, so names that make a text longer count as well.
constexpr std::size_t kLongestText = 0xFFFFF;

constexpr std::uint32_t kEmojiForm = 0xFE0F;  // a variation selector
constexpr std::uint32_t kBlackFlag = 0x1F3F4;
constexpr std::uint32_t kFirstSupplementary = 0x10000;

bool isSkinTone(std::uint32_t c) { return c >= 0x1F3FB && c <= 0x1F3FF; }
bool IsRegionalIndicator(std::uint32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; }
// Takes in 0xE007F, the cancel tag that ends a flag's sequence, so that tag is part of the
// sequence looked up.
bool IsTag(std::uint32_t c) { return c >= 0xE0061 && c <= 0xE007F; }

// Reads a text character by character. A byte that belongs to none is one by itself,
// with the code kInvalid.
class Reader
{
public:
    static constexpr std::uint32_t kInvalid = ~0u;

    explicit Reader(std::string_view text) : m_rest(text) { Decode(); }

    std::uint32_t Code() const { return m_code; }  // 0 at the end
    const char* At() const { return m_rest.data(); }
    // Stays put at the end, so callers that look ahead may call it there without a check.
    void Next()
    {
        if (m_code != 0)
        {
            m_rest.remove_prefix(m_size);
            Decode();
        }
    }
    bool Skip(std::uint32_t code)
    {
        const bool found = m_code == code;
        if (found)
            Next();
        return found;
    }

private:
    void Decode()
    {
        const util::Character character = util::FirstCharacter(m_rest);
        // At least 1, or Next would never get past a byte that belongs to no character.
        m_size = std::max<std::size_t>(character.m_text.size(), 1);
        m_code = character.m_text.empty() && !m_rest.empty() ? kInvalid : character.m_code;
    }

    std::string_view m_rest;
    std::uint32_t m_code = 0;
    std::size_t m_size = 0;
};

// Writes a text anew. `write` gets the reader at each character: it appends something
// else and moves on, or leaves the reader where it is to have the character copied.
template<class Write>
std::string Rewrite(const std::string& text, std::size_t longest, Write write)
{
    std::string out;
    out.reserve(text.size());
    for (Reader reader(text.c_str()); reader.Code() != 0;)
    {
        const std::size_t before = out.size();
        const char* const start = reader.At();
        write(reader, out);
        // The reader hasn't moved, so the original bytes are copied as they are, even those that
        // form no character.
        if (reader.At() == start)
        {
            reader.Next();
            out.append(start, reader.At());
        }
        // Takes back all that this step added, so neither a character nor a name is cut in half at
        // the limit.
        if (out.size() > longest)
        {
            out.resize(before);
            break;
        }
    }
    return out;
}

// Each half of a surrogate pair comes as a character of its own.
std::string JoinSurrogates(const std::string& text, std::size_t longest)
{
    return Rewrite(text, longest, [](Reader& reader, std::string& out) {
        const std::uint32_t high = reader.Code();
        if (!util::IsHighSurrogate(high))
            return;
        reader.Next();
        if (const std::uint32_t low = reader.Code(); util::IsLowSurrogate(low))
        {
            util::AppendCharacter(out, kFirstSupplementary + ((high & 0x3FF) << 10) + (low & 0x3FF));
            reader.Next();
        }
    });
}

// ---- Emoji

// Languages in the order of the columns. Those with two forms have the other one at the end.
constexpr std::string_view kEmojiLanguages[] = {
    "en", "ar", "bg", "ca", "cs", "da", "de", "el", "es", "fi", "fr", "he", "hi", "hr", "hu", "id", "it",
    "ja", "ko", "nb", "nl", "pl", "pt", "ro", "ru", "sk", "sl", "sr", "sv", "th", "tr", "uk", "vi", "zh"};
constexpr std::uint32_t kBrazilianColumn = 36;
constexpr std::uint32_t kAmericanSpanishColumn = 37;

// Null gives an empty code, which is in no list and so leads to column 0, English.
std::string_view Code(const char* text)
{
    return text ? std::string_view(text).substr(0, 2) : std::string_view();
}

std::uint32_t ColumnOf(std::string_view language)
{
    // "iw" and "in" are the former codes of Hebrew and Indonesian.
    if (language == "iw")
        language = "he";
    if (language == "in")
        language = "id";
    const auto* const found = std::ranges::find(kEmojiLanguages, language);
    return found == std::end(kEmojiLanguages) ? 0 : static_cast<std::uint32_t>(found - kEmojiLanguages);
}

std::uint32_t GetEmojiLanguageColumn(const char* language, const char* country)
{
    // The two forms must be told apart before ColumnOf, which knows no countries: "es" with "MX"
    // gives 37, with "AR" it gives 8.
    const std::string_view l = Code(language), c = Code(country);
    if (l == "pt" && c == "BR")
        return kBrazilianColumn;
    if (l == "es" && (c == "US" || c == "MX"))
        return kAmericanSpanishColumn;
    return ColumnOf(l);
}

// The symbols' table has no second forms, and Tagalog before Turkish.
std::uint32_t SymbolColumn(const char* language)
{
    const std::string_view code = Code(language);
    if (code == "tl")
        return 0;
    const std::uint32_t column = ColumnOf(code);
    // Leaves out Tagalog's column: "th" stays at 29, but "tr" moves from 30 to 31.
    return column < ColumnOf("tr") ? column : column + 1;
}

// The key of a sequence that 0 ends, 0 if it isn't known.
std::uint32_t FindEmojiSequence(const std::uint32_t* sequence)
{
    const auto found = util::Bisect(kEmojiSequenceCount,
        [&](std::uint32_t i) { return UNICODE_STRCMP(sequence, kEmojiSequences[i]); });
    // Flags end at 0x80005A5A for ZZ, below the first sequence key, so code points, flags and
    // sequences share one sorted table without a clash.
    return found ? kFirstEmojiSequenceKey + *found : 0;
}

// The tone is kept apart from the emoji, so the sequences are looked up without it and its name is
// added behind theirs.
struct Emoji
{
    const EmojiNames* m_names;
    const EmojiNames* m_skin_tone = nullptr;
};

// Reads the characters that are joined to `first`; `reader` stands behind it. Answers
// the key of the sequence that they make, 0 if they make none.
std::uint32_t ParseJoined(std::uint32_t first, Reader& reader)
{
    // One element more than the longest sequence, so a 0 is left at the end for the comparison.
    // Joiners and variation selectors are passed over and not stored: a heart on fire becomes
    // 0x2764, 0x1F525.
    std::uint32_t sequence[kLongestEmojiSequence + 1] = {first};
    std::size_t length = 1;
    reader.Skip(kEmojiForm);
    while (reader.Code() == util::kJoiner && length < kLongestEmojiSequence)
    {
        reader.Next();
        sequence[length++] = reader.Code();
        reader.Next();
        reader.Skip(kEmojiForm);
    }
    return length > 1 ? FindEmojiSequence(sequence) : 0;
}

// The caller has already passed the black flag. Scotland's is that flag, five letters and the
// cancel tag, which makes 7 and just fits.
std::uint32_t ParseTags(Reader& reader)
{
    std::uint32_t sequence[kLongestEmojiSequence + 1] = {kBlackFlag};
    for (std::size_t length = 1; IsTag(reader.Code()) && length < kLongestEmojiSequence; reader.Next())
        sequence[length++] = reader.Code();
    return FindEmojiSequence(sequence);
}

// Reads the emoji at `reader` and moves behind it. Answers nothing, and stays, where
// there is none that has a name in the language of the column.
std::optional<Emoji> ParseEmojiAt(Reader& reader, std::uint32_t column)
{
    const std::uint32_t first = reader.Code();
    // The table is sorted, so a code below its first key can't be in it and needs no search.
    if (first < kEmojiNames[0].m_key)
        return {};
    // Looks ahead with copies of the reader; the caller's own moves only when a name has been
    // found.
    Reader next = reader;
    next.Next();
    Reader behindTone = next;
    const std::uint32_t tone = next.Code();
    if (isSkinTone(tone))
        behindTone.Next();

    std::uint32_t key = first;
    Emoji emoji{};
    Reader longer = behindTone;
    if (behindTone.Code() == kEmojiForm || behindTone.Code() == util::kJoiner)
    {
        // A tone is taken here only if a selector or joiner follows it. Otherwise `next` still
        // stands on the tone, and the next call meets it as a first character.
        if (isSkinTone(tone))
        {
            emoji.m_skin_tone = CSuperviser::_GetNames_Emoji(tone);
            next = behindTone;
        }
        // If the joined characters make no known sequence, `next` stays where it was: the first
        // emoji gets its own name and the others are read after it.
        if (const std::uint32_t sequence = ParseJoined(first, longer))
        {
            key = sequence;
            next = longer;
        }
    }
    else if (IsRegionalIndicator(first) && IsRegionalIndicator(next.Code()))
    {
        // Turns 0x1F1E6 into 0x41, a capital A. The flag of DE thus has the key 0x80004445.
        constexpr std::uint32_t kToCapital = 0x1F1A5;
        key = 0x80000000 + ((first - kToCapital) << 8) + (next.Code() - kToCapital);
        next.Next();
    }
    else if (first == kBlackFlag && IsTag(next.Code()))
    {
        longer = next;
        if (const std::uint32_t flag = ParseTags(longer))
        {
            key = flag;
            next = longer;
        }
    }
    emoji.m_names = CSuperviser::_GetNames_Emoji(key);
    // An emoji without a name in this language counts as none, and what happens to it is up to the
    // caller.
    if (!emoji.m_names || emoji.m_names->m_names[column] == 0)
        return {};
    reader = next;
    return emoji;
}

void AppendEmoji(std::string& out, const Emoji& emoji, std::uint32_t column)
{
    // The blanks keep the name from running into the words beside it. With a tone the result is "
    // name ,tone ".
    out.append(" ").append(kEmojiTexts + emoji.m_names->m_names[column]).append(" ");
    if (emoji.m_skin_tone)
        out.append(",").append(kEmojiTexts + emoji.m_skin_tone->m_names[column]).append(" ");
}

// Chinese characters that voices know by another code.
constexpr std::pair<std::uint32_t, std::uint32_t> kIdeographs[] = {
    {0x21484, 0x58C8}, {0x217B5, 0x36DF}, {0x21839, 0x36FF}, {0x21883, 0x36E0}, {0x24ABA, 0x3ED8},
    {0x24AE9, 0x3ECF}, {0x27735, 0x464A}, {0x2775E, 0x461B}, {0x27A59, 0x4725}, {0x27D73, 0x478C},
    {0x282E2, 0x4882}, {0x289AB, 0x4980}, {0x289DC, 0x4981}, {0x28BC5, 0x497F}, {0x28C4F, 0x939D},
    {0x298D1, 0x4BC3}, {0x29D98, 0x4C9E}, {0x2A79D, 0x51D9}, {0x2A84F, 0x55F9}, {0x2A8AE, 0x571E},
    {0x2AA0A, 0x379E}, {0x2AA17, 0x5C69}, {0x2AED0, 0x747D}, {0x2AFA2, 0x774D}, {0x2B061, 0x9D17},
    {0x2B088, 0x426C}, {0x2B128, 0x7D7A}, {0x2B138, 0x7E81}, {0x2B300, 0x8940}, {0x2B328, 0x89BC},
    {0x2B359, 0x8A11}, {0x2B35F, 0x8A51}, {0x2B362, 0x8B4A}, {0x2B370, 0x8AF0}, {0x2B372, 0x8B0F},
    {0x2B3CB, 0x8E7B}, {0x2B404, 0x8ECF}, {0x2B406, 0x8F63}, {0x2B409, 0x8EE8}, {0x2B40C, 0x8EFF},
    {0x2B410, 0x8F17}, {0x2B413, 0x8F2E}, {0x2B4E7, 0x9207}, {0x2B4E9, 0x93E6}, {0x2B50E, 0x940D},
    {0x2B5E0, 0x9926}, {0x2B5E6, 0x9914}, {0x2B5E7, 0x9917}, {0x2B5EE, 0x992D}, {0x2B5F4, 0x9958},
    {0x2B61D, 0x99C3}, {0x2B623, 0x99FB}, {0x2B624, 0x9A03}, {0x2B628, 0x9A20}, {0x2B688, 0x9C6E},
    {0x2B689, 0x9B5F}, {0x2B692, 0x9B84}, {0x2B694, 0x9BB0}, {0x2B695, 0x9C24}, {0x2B699, 0x9BC6},
    {0x2B6DB, 0x9CF7}, {0x2B6DE, 0x9D03}, {0x2B6E2, 0x9E0B}, {0x2B6F6, 0x9D92}, {0x2B6F8, 0x9D97}};

}

const EmojiNames* CSuperviser::_GetNames_Emoji(std::uint32_t key)
{
    const EmojiNames* const end = kEmojiNames + kEmojiCount;
    // Gives the first key that isn't smaller, which may be another one, hence the comparison
    // below.
    const EmojiNames* const found = std::lower_bound(kEmojiNames, end, key,
        [](const EmojiNames& names, std::uint32_t wanted) { return names.m_key < wanted; });
    return found != end && found->m_key == key ? found : nullptr;
}

std::string CSuperviser::TextToText_surrogate_pair(const std::string& text)
{
    return JoinSurrogates(text, kLongestText);
}

std::string CSuperviser::TextToText_emoji(const std::string& text, const char* language, const char* country)
{
    const std::uint32_t column = GetEmojiLanguageColumn(language, country);
    return Rewrite(text, kLongestText, [column](Reader& reader, std::string& out) {
        // kInvalid is larger than any code point, so the byte would otherwise be taken for a
        // supplementary character and dropped.
        if (reader.Code() == Reader::kInvalid)
            return;
        if (const std::optional<Emoji> emoji = ParseEmojiAt(reader, column))
        {
            AppendEmoji(out, *emoji, column);
            return;
        }
        const std::uint32_t code = reader.Code();
        if (code < kFirstSupplementary)
            return;
        // From here on the character is no longer copied: above 0xFFFF, one that has neither a
        // name nor a row in kIdeographs vanishes. Of two regional indicators without a name both
        // go, or the second could pair up with the first letter of a flag behind it.
        reader.Next();
        // Needs kIdeographs sorted by its first codes.
        const auto* const found = std::ranges::lower_bound(kIdeographs, code, {}, &std::pair<std::uint32_t, std::uint32_t>::first);
        if (found != std::end(kIdeographs) && found->first == code)
            util::AppendCharacter(out, found->second);
        else if (IsRegionalIndicator(code) && IsRegionalIndicator(reader.Code()))
            reader.Next();  // the flag of no country
    });
}

std::string CSuperviser::TextToText_mathematics(const std::string& text, const char* language)
{
    constexpr std::uint32_t kSquareRoot = 0x221A;
    const std::uint32_t place = kSquareRootNames[SymbolColumn(language)];
    // A language without a name for the sign gets that of column 0.
    const char* const name = kEmojiTexts + (place ? place : kSquareRootNames[0]);
    return Rewrite(text, kLongestText, [name](Reader& reader, std::string& out) {
        if (reader.Skip(kSquareRoot))
            out.append(" ").append(name).append(" ");
    });
}

std::string CSuperviser::TextToText_language_dependent(const std::string& text, const char* language)
{
    if (Code(language) != "tr")
        return text;
    constexpr std::pair<std::uint32_t, char> kLetters[] = {
        {0x100, 'A'}, {0x101, 'a'}, {0x102, 'A'}, {0x103, 'a'}, {0x104, 'A'}, {0x105, 'a'}, {0x12A, 'i'},
        {0x12B, 'i'}, {0x12E, 'I'}, {0x12F, 'I'}, {0x15A, 'S'}, {0x15B, 's'}, {0x161, 's'}};
    // Skip moves the reader on a match, which keeps Rewrite from copying the letter as well.
    // Letters not listed, such as ş (0x15F), go through unchanged.
    return Rewrite(text, kLongestText, [&](Reader& reader, std::string& out) {
        for (const auto& [code, letter] : kLetters)
            if (reader.Skip(code))
            {
                out += letter;
                return;
            }
    });
}

void CSuperviser::InputText(const char* text, const char* language, const char* country)
{
    // Replaces a text that hasn't been fetched yet. Null counts as empty, and GetUtterance then
    // has nothing to give.
    m_text = text ? text : "";
    m_language = LOCALE_GetLanguageName(language);
    m_country = LOCALE_GetContryName(country);
}

bool CSuperviser::GetUtterance(std::string& text, const char*& language, const char*& country)
{
    if (m_text.empty())
        return false;
    // Empties m_text before the work begins, so a text is given out once at most, even if a later
    // step throws.
    text = TextToText_surrogate_pair(std::exchange(m_text, {}));
    if (m_reads_emoji)
        text = TextToText_emoji(text, m_language, m_country);
    text = TextToText_mathematics(text, m_language);
    text = TextToText_language_dependent(text, m_language);
    // Set last, so the caller's pointers keep their values if a step above runs out of memory.
    language = m_language;
    country = m_country;
    return true;
}

void CSuperviser::Clean()
{
    m_text.clear();
    // clear() alone would keep the memory of a long text.
    m_text.shrink_to_fit();
}

namespace {

CSuperviser s_supervisor;
std::atomic_flag s_busy;

// Claims the supervisor for one call.
class Claim
{
public:
    // Doesn't wait: if the flag was set already, the claim fails at once. Acquire here and release
    // below let each owner see what the one before it wrote.
    Claim() : m_mine(!s_busy.test_and_set(std::memory_order_acquire)) {}
    ~Claim()
    {
        // A failed claim must leave the flag alone, or it would let a third call in while the
        // owner is still at work.
        if (m_mine)
            s_busy.clear(std::memory_order_release);
    }
    Claim(const Claim&) = delete;
    Claim& operator=(const Claim&) = delete;
    explicit operator bool() const { return m_mine; }

private:
    bool m_mine;
};

// Uses malloc because SUPERVISER_ReleaseUtterance frees with free. The copy includes the closing
// zero; null means there was no memory.
char* CopyForHost(const std::string& text)
{
    auto* const copy = static_cast<char*>(std::malloc(text.size() + 1));
    if (copy)
        std::memcpy(copy, text.c_str(), text.size() + 1);
    return copy;
}

}
}

using namespace qlv::supervisor;

// Without memory for a text there is none; no exception may reach the host.

void SUPERVISER_InputText(const char* text, const char* language, const char* country)
try
{
    // While another call holds the claim the text is ignored, and the host isn't told.
    if (const Claim claim; claim)
        s_supervisor.InputText(text, language, country);
}
catch (const std::bad_alloc&)
{
    // The claim was released when the try block was left, so this call can make its own.
    SUPERVISER_Clean();
}

std::uint32_t SUPERVISER_GetUtterance(char** text, std::uint32_t* length, const char** language, const char** country)
try
{
    // Checked before anything is taken, so a call with a null pointer doesn't use up the waiting
    // text.
    if (!text || !length || !language || !country)
        return 0;
    const Claim claim;
    std::string utterance;
    if (!claim || !s_supervisor.GetUtterance(utterance, *language, *country))
        return 0;
    *text = CopyForHost(utterance);
    *length = static_cast<std::uint32_t>(utterance.size());
    // 0 if the copy failed; the text is gone by then, as GetUtterance has taken it. The length
    // leaves out the closing zero.
    return *text != nullptr;
}
catch (const std::bad_alloc&)
{
    return 0;
}

// Also fits the texts from SUPERVISER_GetText and SUPERVISER_GetText_emoji, which come from
// CopyForHost too. Null does nothing.
void SUPERVISER_ReleaseUtterance(char* text)
{
    std::free(text);
}

void SUPERVISER_Clean()
{
    if (const Claim claim; claim)
        s_supervisor.Clean();
}

void SUPERVISER_Set_LanguageDetect(std::int32_t on)
{
    s_supervisor.m_detects_language = on != 0;
}

void SUPERVISER_Set_TextToText_Emoji(std::int32_t on)
{
    s_supervisor.m_reads_emoji = on != 0;
}

char* SUPERVISER_GetText(char* text, const char* language, const char* country)
{
    if (!text)
        return nullptr;
    // Changes the host's own buffer, so even when null comes back for want of emoji, its
    // surrogates are joined.
    SUPERVISER_GetText_surrogate_pair(text, static_cast<std::uint32_t>(std::strlen(text)));
    return SUPERVISER_GetText_emoji(text, language, country);
}

std::uint32_t SUPERVISER_GetText_surrogate_pair(char* text, std::uint32_t length)
try
{
    if (!text)
        return 0;
    // Reads at most `length` bytes, so the buffer needs no closing zero within them.
    const std::string original(text, strnlen(text, length));
    const std::string joined = JoinSurrogates(original, original.size());
    // A shorter result leaves room for its closing zero within the bytes that were read. At equal
    // size nothing was joined or dropped, and the buffer isn't touched.
    if (joined.size() < original.size())
        std::memcpy(text, joined.c_str(), joined.size() + 1);
    return static_cast<std::uint32_t>(joined.size());
}
catch (const std::bad_alloc&)
{
    // Memory can run out only before the copy back, so the text is still whole and its old length
    // holds.
    return static_cast<std::uint32_t>(strnlen(text, length));
}

char* SUPERVISER_GetText_emoji(const char* text, const char* language, const char* country)
try
{
    if (!text)
        return nullptr;
    const std::uint32_t column = GetEmojiLanguageColumn(language, country);
    // Without a named emoji the answer is null, and the host can go on with its own text.
    bool found = false;
    // No limit on the length here. Supplementary characters without a name are kept, unlike in
    // TextToText_emoji.
    const std::string spelled = Rewrite(text, std::string::npos, [&](Reader& reader, std::string& out) {
        if (reader.Code() == Reader::kInvalid)
            return;
        if (const std::optional<Emoji> emoji = ParseEmojiAt(reader, column))
        {
            AppendEmoji(out, *emoji, column);
            found = true;
        }
        else if (IsRegionalIndicator(reader.Code()))
        {
            // Letters of no flag stay together, or the second would begin the next flag.
            for (int i = 0; i < 2 && IsRegionalIndicator(reader.Code()); ++i, reader.Next())
                qlv::util::AppendCharacter(out, reader.Code());
        }
    });
    return found ? CopyForHost(spelled) : nullptr;
}
catch (const std::bad_alloc&)
{
    return nullptr;
}
