/*
 * Turns a piece of a Hindi word into the ids of its phonemes, in one of two ways. IT3 text is cut
 * into letters with the help of a decision tree, loses each "a" that isn't said, gets sounds for
 * its nasal and breath signs, and is then joined and cut again, now into names of phonemes. Typed
 * Latin text goes through a table of spellings instead, with corrections for y and for long
 * vowels. Nothing is kept between calls, and an IT3 name without an id is left out without an
 * error.
 */
#include "lang/asian/hindi_pronunciation.h"

#include "util/ascii.h"

#include <algorithm>
#include <array>
#include <initializer_list>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr std::size_t kLetterTree = 1;

// Classes of phonemes, see CHindi: a letter with its "a", as "ka", is Open.
enum Class : std::uint16_t { Vowel = 0x8000, Consonant = 0x4000, Open = 0x2000 };
// An unknown name has the id 0, which is of no class, so 0 also serves for "nothing follows".
constexpr bool Is(std::uint16_t id, Class kind) { return (id & kind) != 0; }

using Names = std::initializer_list<std::string_view>;
constexpr bool IsOneOf(std::string_view name, Names names) { return std::ranges::find(names, name) != names.end(); }

// What phonemes are called that words are made of in the end.
constexpr std::string_view kGraphemes[] = {
    "n~", "n:", "h:", "a", "aa", "i", "ii", "u", "uu", "rx", "lx", "e~", "e", "ai", "o~", "o", "au", "k", "kh", "g", "gh", "ng~",
    "ch", "chh", "j", "jh", "nj~", "t:", "t:h", "d", "dh", "nd~", "t", "th", "d:", "d:h", "n", "p", "ph", "b", "bh", "m", "y", "r",
    "r'", "l", "l:", "l~", "v", "sh", "shh", "s", "h", "k~", "kh~", "g~", "j~", "jh~", "d~", "dh~", "ph~", "y~", "aan~", "en:",
    "iin:", "on:", "."};

struct Letter
{
    // Full also covers vowels and a consonant before a vowel, Silent a consonant that comes
    // without one. No letter is Undecided any more when DropSchwas ends.
    enum Mark { Full, Silent, Undecided };  // its "a"

    std::string text;
    // Belongs to the text as it was cut: a "ga" shortened to "g" keeps the id of "ga".
    std::uint16_t id = 0;
    Mark mark = Full;
};

// Cuts a text into letters, of as many bytes as `sizeOf` says.
template<class SizeOf>
std::vector<Letter> Cut(std::string_view text, SizeOf sizeOf)
{
    // `sizeOf` must answer at least 1, or the loop never ends, and no more than the bytes left.
    std::vector<Letter> letters;
    while (!text.empty())
    {
        const std::size_t size = sizeOf(text);
        letters.push_back({.text = std::string(text.substr(0, size))});
        text.remove_prefix(size);
    }
    return letters;
}

class CHindiReader
{
public:
    explicit CHindiReader(const CLanguageData& data) : m_data(data) {}

    // "samajhanaa" is cut into sa, ma, jha, na, a. The jha loses its "a", the letters join to
    // "samajhnaa", and the second cut finds s, a, m, a, jh, n, aa, with the long vowel whole
    // again.
    std::vector<std::uint16_t> Read(std::string_view piece) const
    {
        const std::string exception = Exception(piece);
        // An exception is in IT3 too and takes all the steps below. `text` may point into it, so
        // it has to live on.
        const std::string_view text = exception.empty() ? piece : std::string_view(exception);
        std::vector<Letter> letters = Cut(text, [&](std::string_view rest) { return SizeOfLetter(rest); });
        for (Letter& letter : letters)
            letter.id = m_data.m_phonemes.Find(letter.text);
        DropSchwas(letters);
        ChooseNasals(letters);

        // Some graphemes take parts of two letters, but a consonant and an h stay two, and so does the n of मंज़िल, which isn't ञ.
        std::string joined;
        bool isClosed = false;
        for (const Letter& letter : letters)
        {
            // The bar is in no phoneme's name, so the second cut can't reach across it. जगहका
            // comes here as ja, g, ha, ka, a and joins to "jag|hakaa"; without the bar, g and h
            // would become gh.
            joined.append((isClosed && letter.text.starts_with('h')) || (joined.ends_with('n') && letter.text.starts_with("j~")) ? "|" : "").append(letter.text);
            isClosed = Is(m_data.m_phonemes.Find(letter.text), Consonant);
        }
        std::vector<std::uint16_t> ids;
        for (const Letter& grapheme : Cut(WithHindiLetters(joined), SizeOfGrapheme))
            if (const std::uint16_t id = m_data.m_phonemes.Find(grapheme.text))
                ids.push_back(id);
        return ids;
    }

private:
    std::uint32_t Ask(std::string_view& leaf, const char* question, std::string_view text) const
    {
        // A view needn't end in a zero, but the tree gets a C string, so this copy must live until
        // Do returns.
        const std::string word(text);
        const std::array<TreeFeature, 2> features = {question, word.c_str()};
        return m_data.m_trees[kLetterTree].Do(leaf, features);
    }

    // What the data can't tell counts as a letter.
    bool IsLetter(std::string_view text) const
    {
        std::string_view leaf;
        return Ask(leaf, "IsIT3Letter", text) != kTreeNoDecision;
    }

    // What to read instead of a piece; empty for most.
    std::string Exception(std::string_view piece) const
    {
        std::string_view leaf;
        // An answer other than 0 means no exception. Without a zero byte in the leaf, find gives
        // npos and the whole leaf is taken.
        return Ask(leaf, "SchwaDelMisc", piece) == 0 ? std::string(leaf.substr(0, leaf.find('\0'))) : std::string();
    }

    // The longest letter that the rest begins with, unless what follows needs a part of it.
    std::size_t SizeOfLetter(std::string_view rest) const
    {
        const auto is = [&](std::size_t at, std::size_t size) { return at + size <= rest.size() && IsLetter(rest.substr(at, size)); };
        const bool isLongA = rest.starts_with("aa");
        if (rest.size() >= 4)
        {
            if (is(0, 4))
                return 4;
            // "jhanaa" begins with jha, but "jhaa" with jh, because its last two bytes make an aa.
            if (is(0, 3) && !is(2, 2))
                return 3;
            if (!is(0, 2) || (is(1, 2) && is(3, 4)))  // "b", "aa", "iin:" of बाईं
                return 1;
            // The first "a" of aa stands alone if the second begins a letter and no letter of two
            // bytes follows the pair: "aain" begins with a, but "aaii" with aa.
            return !is(2, 2) && isLongA && (is(1, 2) || is(1, 3)) ? 1 : 2;
        }
        if (is(0, 3))
            return 3;
        if (!is(0, 2))
            return 1;
        return is(1, 2) && isLongA ? 1 : 2;
    }

    // "aii" is cut into a and ii, since ii fits one byte further on, but in "aai" the aa wins. A
    // byte that fits no longer name is cut off alone.
    static std::size_t SizeOfGrapheme(std::string_view rest)
    {
        const auto is = [&](std::size_t at, std::size_t size) {
            return at + size <= rest.size() && std::ranges::find(kGraphemes, rest.substr(at, size)) != std::end(kGraphemes);
        };
        if (is(0, 4))
            return 4;
        if (is(0, 3) && !is(2, 2))
            return 3;
        return is(0, 2) && (!is(1, 2) || rest.starts_with("aa")) ? 2 : 1;
    }

    // Decides which letters lose their "a". Steps look at the marks that those before left.
    static void DropSchwas(std::vector<Letter>& letters)
    {
        using enum Letter::Mark;
        // For no letters, size() - 1 would wrap around.
        if (letters.empty())
            return;
        const std::size_t last = letters.size() - 1;
        const auto idBehind = [&](std::size_t i) { return i < last ? letters[i + 1].id : std::uint16_t{0}; };

        for (std::size_t i = 0; i <= last; ++i)
        {
            const std::uint16_t id = letters[i].id, next = idBehind(i);
            const bool isOpen = Is(id, Open), isClosed = Is(id, Consonant);
            if (Is(id, Vowel) || letters[i].text == "ha" || (isClosed && Is(next, Vowel)))
                letters[i].mark = Full;
            else
                letters[i].mark = isOpen ? Undecided : Silent;
        }
        // Has to run before the last letter is silenced: प्रिय keeps the "a" of ya behind i, and
        // चक्र that of ra behind the silent k.
        for (std::size_t i = 1; i <= last; ++i)
        {
            Letter& letter = letters[i];
            const Letter& before = letters[i - 1];
            if (letter.mark == Undecided && ((letter.text == "ya" && IsOneOf(before.text, {"i", "ii", "u", "uu"})) ||
                                             (IsOneOf(letter.text, {"ya", "ra", "la", "va"}) && before.mark == Silent)))
                letter.mark = Full;
        }
        // The end of "naa" is cut into na and a. If na lost its "a" here, joining would leave a
        // short vowel.
        for (std::size_t i = 0; i < last; ++i)
            if (letters[i].mark == Undecided && Is(letters[i + 1].id, Vowel))
                letters[i].mark = Full;
        // Keeps the vowel of a word that is one open letter, which the next step would silence.
        if (const auto first = std::ranges::find_if(letters, [](const Letter& letter) { return letter.mark != Silent; }); first != letters.end())
            first->mark = Full;
        if (letters[last].mark == Undecided)
            letters[last].mark = Silent;
        // Needs the mark set just before: in कमल the la has fallen silent, so ma keeps its "a".
        for (std::size_t i = 0; i < last; ++i)
            if (letters[i].mark == Undecided && letters[i + 1].mark == Silent)
                letters[i].mark = Full;
        // Uses marks that it has just changed itself. In sa, ma, jha, na, a the ma stays, because
        // jha is still undecided; then jha stands between two full letters and falls silent. A
        // letter behind one silenced here is Full, so this loop never silences two in a row.
        for (std::size_t i = 0; i <= last; ++i)
            if (letters[i].mark == Undecided)
                letters[i].mark = i > 0 && i < last && letters[i - 1].mark == Full && letters[i + 1].mark == Full ? Silent : Full;

        for (Letter& letter : letters)
            if (letter.mark == Silent && Is(letter.id, Open) && letter.text.ends_with('a'))
                letter.text.pop_back();
    }

    // Signs for a nasal sound, and for a breath, stand for what their neighbours ask for.
    void ChooseNasals(std::vector<Letter>& letters) const
    {
        // Runs after DropSchwas, because h: is said only behind aa or a letter that has kept its
        // "a". A sign without a sound becomes an empty text, and an n~ at the very start stays as
        // it is.
        for (std::size_t i = 0; i < letters.size(); ++i)
        {
            std::string& sign = letters[i].text;
            const std::string_view before = i > 0 ? std::string_view(letters[i - 1].text) : std::string_view();
            if (sign == "n:")
                sign = i + 1 < letters.size() && letters[i + 1].id != 0 ? NasalBefore(letters[i + 1].text) : "";
            else if (sign == "n~" && i > 0)
                sign = NasalBehind(before);
            else if (sign == "h:")
                sign = Is(m_data.m_phonemes.Find(before), Open) || before == "aa" ? "h" : "";
        }
    }

    // A consonant with its "a" or without.
    std::string_view ConsonantOf(std::string_view letter) const
    {
        // A vowel comes back whole and so is in none of the groups below, which list bare
        // consonants.
        letter.remove_suffix(Is(m_data.m_phonemes.Find(letter), Open) ? 1 : 0);
        return letter;
    }
    static bool IsRetroflex(std::string_view consonant) { return IsOneOf(consonant, {"t:", "t:h", "d", "dh", "n"}); }
    static bool IsPalatal(std::string_view consonant) { return IsOneOf(consonant, {"ch", "chh", "j", "jh", "y", "sh"}); }
    static bool IsVelarOrLiquid(std::string_view consonant) { return IsOneOf(consonant, {"k", "kh", "g", "gh", "r", "r'", "l", "l:", "l~"}); }

    const char* NasalBefore(std::string_view next) const
    {
        const std::string_view consonant = ConsonantOf(next);
        if (IsRetroflex(consonant) || IsOneOf(consonant, {"d~", "dh~"}))
            return "nd~";
        if (IsPalatal(consonant))
            return "nj~";
        if (IsOneOf(consonant, {"p", "ph", "b", "bh", "m"}))
            return "m";
        return IsVelarOrLiquid(consonant) ? "ng~" : "n";
    }
    const char* NasalBehind(std::string_view before) const
    {
        const std::string_view consonant = ConsonantOf(before);
        // An unknown letter and these five names get no nasal behind them. Others outside the
        // groups get n, even p and b, which ask for m in NasalBefore.
        if (m_data.m_phonemes.Find(before) == 0 || IsOneOf(consonant, {"jh~", "aan~", "en:", "iin:", "on:"}))
            return "";
        if (IsRetroflex(consonant))
            return "nd~";
        if (IsPalatal(consonant))
            return "nj~";
        return IsVelarOrLiquid(consonant) ? "ng~" : "n";
    }

    // English words come in letters that IT3 lacks.
    static std::string WithHindiLetters(std::string_view text)
    {
        std::string written;
        for (std::size_t i = 0; i < text.size(); ++i)
        {
            // Past the end this is zero, so a last c becomes k. In "ch" the c stays and the h is
            // copied on its own turn.
            const auto lower = [&](std::size_t at) { return at < text.size() ? util::AsciiSmall(text[at]) : '\0'; };
            const char next = lower(i + 1);
            switch (const char c = lower(i))
            {
            case 'c': written += next == 'h' ? 'c' : next == 'y' || next == 'z' || next == 'e' || next == 'i' ? 's' : 'k'; break;
            case 'f': written += "ph"; break;
            case 'q': written += "ky"; break;
            case 'w': written += 'v'; break;
            case 'x': written += "ks"; break;
            case 'z': written += "j~"; break;
            default: written += c;
            }
        }
        return written;
    }

    const CLanguageData& m_data;
};

struct TypedLetters
{
    std::string_view letters;
    const char* phonemes;
};
// The longest come first.
constexpr TypedLetters kTypedLetters[] = {
    {"cch", "ch ch"}, {"chh", "chh"}, {"ksh", "k shh"},
    {"aa", "aa"}, {"ee", "ii"}, {"oo", "uu"}, {"ai", "ai"}, {"au", "au"}, {"ou", "au"}, {"ei", "e"}, {"ey", "e"}, {"ie", "ii"}, {"ea", "ii"},
    {"ch", "ch"}, {"sh", "sh"}, {"kh", "kh"}, {"gh", "gh"}, {"jh", "jh"}, {"th", "th"}, {"dh", "d:h"}, {"ph", "ph~"}, {"bh", "bh"},
    {"ce", "s e"}, {"ci", "s i"}, {"cy", "s ii"}, {"qu", "k v"}, {"ck", "k"}, {"ng", "ng~ g"}, {"nk", "ng~ k"},
    {"a", "a"}, {"b", "b"}, {"c", "k"}, {"d", "d:"}, {"e", "e"}, {"f", "ph~"}, {"g", "g"}, {"h", "h"}, {"i", "i"}, {"j", "j"}, {"k", "k"},
    {"l", "l"}, {"m", "m"}, {"n", "n"}, {"o", "o"}, {"p", "p"}, {"q", "k"}, {"r", "r"}, {"s", "s"}, {"t", "t"}, {"u", "u"}, {"v", "v"},
    {"w", "v"}, {"x", "k s"}, {"y", "y"}, {"z", "j~"}};

// The first character decides, so aa and ai count too. The name mustn't be empty.
bool IsTypedVowel(std::string_view phoneme) { return std::string_view("aeiou").find(phoneme.front()) != std::string_view::npos; }

}

std::vector<std::uint16_t> ReadHindi(const CLanguageData& data, std::string_view piece)
{
    return CHindiReader(data).Read(piece);
}

std::vector<std::uint16_t> ReadTypedHindi(const CLanguageData& data, std::string_view piece)
{
    std::vector<std::string> sounds;
    std::string small(piece);
    std::ranges::transform(small, small.begin(), [](char letter) { return util::AsciiSmall(letter); });
    for (std::string_view rest = small; !rest.empty();)
    {
        // The first row that fits wins: "rinky" gives r, i, "ng~ k", y, with both sounds of nk in
        // one entry. A character without a row is skipped.
        const auto letters = std::ranges::find_if(kTypedLetters, [&](const TypedLetters& row) { return rest.starts_with(row.letters); });
        if (letters != std::end(kTypedLetters))
            sounds.emplace_back(letters->phonemes);
        rest.remove_prefix(letters != std::end(kTypedLetters) ? letters->letters.size() : 1);
    }
    // Last vowels are long, and so is the "a" of "Maya". A y between consonants is a vowel.
    const std::size_t size = sounds.size();
    // A y at the start stays a consonant. This comes before the lengthening, so that the y of
    // "Rinky" becomes i here and ii below.
    for (std::size_t i = 1; i < size; ++i)
        if (sounds[i] == "y" && !IsTypedVowel(sounds[i - 1]) && (i + 1 == size || !IsTypedVowel(sounds[i + 1])))
            sounds[i] = "i";
    if (size > 1 && (sounds.back() == "a" || sounds.back() == "i" || sounds.back() == "u"))
        sounds.back() += sounds.back();
    // "maya" is m, a, y, aa by now and has two vowels, so its first becomes aa as well. "kamala"
    // has three and keeps its short ones.
    if (size > 2 && sounds[size - 1] == "aa" && sounds[size - 3] == "a" && std::ranges::count_if(sounds, IsTypedVowel) == 2)
        sounds[size - 3] = "aa";

    std::vector<std::uint16_t> ids;
    for (const std::string& names : sounds)
        for (const std::uint16_t id : data.m_phonemes.FindAll(names))
            ids.push_back(id);
    return ids;
}

}
