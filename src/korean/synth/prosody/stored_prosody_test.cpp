/*
 * Checks the search for stored texts and the exchange of records against small files built in
 * memory for speaker 0. `FilesOf` writes both files from a `Source`, `TokensOf` cuts a text into
 * tokens, and `Match` runs the search and prints its outcome as a string. The loaded data is
 * shared by the process, so the tests load their own files and unload them at the end. The last
 * test damages the files byte by byte.
 */
#include "korean/synth/prosody/stored_prosody.h"

#include "datakit/korean/dictionary.h"
#include "korean/text/codes/ks_text.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace qlv::korean {

namespace {

struct Item
{
    const char* text;
    int first, last;
};
// The first `sentenceCount` patterns are sentences and the rest phrases. `first` and `last` are
// the range of sentences that begin alike, and a pattern's place plus 1 is the number that
// matching gives.
struct Source
{
    int sentenceCount;
    struct Pattern { int first, last, group; std::vector<Item> items; };
    std::vector<Pattern> patterns;
};

// Each group has these phones, with twice its number in the duration.
constexpr std::string_view kStored = "nalo;";

datakit::KoreanFiles FilesOf(const Source& source, int groups)
{
    datakit::CByteWriter phones, patterns;
    phones.U32(static_cast<std::uint32_t>(groups));
    for (int g = 0; g < groups; ++g)
    {
        phones.U32(static_cast<std::uint32_t>(kStored.size()));
        for (const char phone : kStored)
        {
            phones.U8(static_cast<std::uint8_t>(phone));
            phones.U8(0);
            phones.U8(0);
            phones.U8(0);
            // In the file's order: duration, power, then the pitch in the middle, at the start and
            // at the end.
            for (const int value : {50 + 2 * g, 900, 120, 110, 130})
                phones.U32(static_cast<std::uint32_t>(value));
        }
    }
    patterns.U32(static_cast<std::uint32_t>(source.patterns.size()));
    patterns.U32(static_cast<std::uint32_t>(source.sentenceCount));
    for (const Source::Pattern& pattern : source.patterns)
    {
        // The whole first item serves as the key, so its length is written in the bytes of the KS
        // text, not of the UTF-8 source.
        for (const int value : {pattern.first, pattern.last, static_cast<int>(Ks(pattern.items[0].text).size()), pattern.group})
            patterns.U16(static_cast<std::uint16_t>(value));
        patterns.U32(static_cast<std::uint32_t>(pattern.items.size()));
        for (const Item& item : pattern.items)
        {
            const std::string text = Ks(item.text);
            patterns.U32(static_cast<std::uint32_t>(text.size()));
            patterns.Text(text);
            patterns.U32(static_cast<std::uint32_t>(item.first));
            patterns.U32(static_cast<std::uint32_t>(item.last));
        }
    }
    return {{"0.cdb1", phones.Take()}, {"0.cdb2", patterns.Take()}};
}

// Words and the full stop are tokens.
TokenList TokensOf(std::string_view utf8)
{
    TokenList tokens;
    const std::string text = Ks(utf8);
    for (std::size_t at = 0; at < text.size();)
    {
        // Searches from the second byte on, so a full stop at `at` becomes a token of its own and
        // the loop always moves on.
        const std::size_t end = std::min(text.find_first_of(" .", at + 1), text.size());
        TokenNode token;
        token.text = text.substr(at, end - at);
        token.charClass = token.text == "." ? kSymbol : kKorean;
        token.blankSize = end < text.size() && text[end] == ' ';
        // A blank is not part of any token. It is noted on the token before it, where `IsBorder`
        // looks for it, and skipped.
        at = end + token.blankSize;
        tokens.Append(std::move(token));
    }
    return tokens;
}

// The match, and each token's mark.
std::string Match(std::string_view utf8)
{
    TTSThread engine;
    TokenList tokens = TokensOf(utf8);
    PatternMatchingWithCDB(engine, tokens);
    std::string all = std::to_string(engine.storedProsody) + ":";
    for (const TokenNode* t = tokens.head(); t; t = t->next)
        all += " " + std::to_string(t->patternMark);
    return all;
}

// The first two sentences share their beginning, so both carry the range 0 to 1. Their items split
// the five records: 0 to 1 are "na", 2 to 4 are "lo;". The phrases have the places 3 to 5 and so
// the marks 4 to 6.
const Source kSource = {3, {
    {0, 1, 0, {{"$문을", 0, 1}, {"여십시오", 2, 4}}},
    {0, 1, 1, {{"$문을", 0, 1}, {"닫으십시오", 2, 4}}},
    {2, 2, 2, {{"$잘", 0, 1}}},
    {3, 3, 0, {{"나무", 0, 4}}},
    {4, 4, 1, {{"무 아래", 0, 4}}},
    {5, 5, 1, {{"나무 아래", 0, 4}}},
}};

}

TEST(StoredProsody, FindsSentencesThenPhrases)
{
    struct Case { const char* why; const char* text; const char* match; };
    // In the first case "여십시요" is respelled before the search, while "빨리" and the full stop keep
    // mark 0. In "문을 칠했다" the first item is found and the second isn't, so its mark has to be gone
    // again.
    constexpr Case kCases[] = {
        {"a sentence with a gap", "문을 빨리 여십시요.", "1: 1 0 2 0"},
        {"another one that begins alike", "문을 닫으십시오", "2: 1 2"},
        {"not whole", "문을 칠했다", "0: 0 0"},
        {"a phrase", "큰 나무 아래", "-1: 0 4 0"},
        {"inside a word", "큰 나무들", "0: 0 0"},
        {"too short", "", "0:"},
    };
    const datakit::KoreanFiles files = FilesOf(kSource, 3);
    LoadCDB(datakit::InMemory(files));
    for (const Case& c : kCases)
        EXPECT_EQ(Match(c.text), c.match) << c.why;

    // A sentence whose prosody isn't there leaves no marks to be taken for phrases.
    const datakit::KoreanFiles fewer = FilesOf({3, {{0, 1, 0, {{"$문을", 0, 1}, {"여십시오", 2, 4}}}, {0, 1, 0, {{"$문을", 0, 1}}},
                                                    {2, 2, 0, {{"$잘", 0, 1}}}, {3, 3, 0, {{"나무", 0, 4}}}}}, 1);
    LoadCDB(datakit::InMemory(fewer));
    // Pattern 1 fits the text, but its place is not below the one group there is, so it is
    // refused. The phrase at place 3 then gives mark 4.
    EXPECT_EQ(Match("문을 보고 나무 아래"), "-1: 0 0 4 0");

    const datakit::KoreanFiles phrasesOnly = FilesOf({0, {{0, 0, 0, {{"나무", 0, 4}}}}}, 1);
    LoadCDB(datakit::InMemory(phrasesOnly));
    // With no sentences the search has an empty range and goes straight on to the phrases.
    EXPECT_EQ(Match("나무"), "-1: 1");
    UnLoadCDB();
    EXPECT_EQ(Match("나무"), "0: 0");
}

TEST(StoredProsody, ReplacesTheRulesRecords)
{
    const datakit::KoreanFiles files = FilesOf(kSource, 3);
    LoadCDB(datakit::InMemory(files));
    SentenceProsody records(8);
    constexpr std::string_view kPhones = "$kanaru;$";
    for (std::size_t i = 0; i < records.size(); ++i)
        records[i].phone = kPhones[i];
    // Ends one word at record 4 and another at record 6, so the marked run is dressed as two
    // words, "na" and "ru".
    records[4].wordPos = records[6].wordPos = 2;
    for (std::size_t i = 3; i < 7; ++i)
    {
        // Mark 4 with match -1 is the phrase "나무", whose item covers all five records of group 0.
        records[i].cdbItem = 4;
        records[i].pitchRatio.fill(1.2f);
        records[i].speedRatio = 1.5f;
        records[i].textStart = 5;
        records[i].textEnd = 8;
    }
    const SentenceProsody replaced = CDB2Prosody(records, 0, -1);
    std::string phones;
    for (const PhonemeProsody& record : replaced)
        phones += record.phone;
    EXPECT_EQ(phones, "$kanalo;") << "the rules' break is part of the stored one";
    EXPECT_EQ(replaced[3].duration, 50);
    // The middle is 120 + (120 - 100) * 2 = 160; start and end stay as stored.
    EXPECT_EQ(replaced[3].f0, (std::array{110, 160, 130})) << "raised as the tag asks";
    EXPECT_EQ(replaced[3].f0Pos, (std::array{0, 25, 49}));
    EXPECT_EQ(replaced[6].speedRatio, 1.5f);
    EXPECT_EQ(replaced[6].textStart, 5);

    EXPECT_EQ(CDB2Prosody(records, 0, 0).size(), records.size());
    EXPECT_EQ(CDB2Prosody(records, 7, -1).size(), records.size()) << "a speaker without any";
    // Splits the run: record 3 is copied, and records 4 to 6 are still replaced.
    records[3].cdbItem = 99;
    EXPECT_GE(CDB2Prosody(records, 0, -1).size(), records.size()) << "a mark without a meaning";
    UnLoadCDB();
}

TEST(StoredProsody, SurvivesDamagedFiles)
{
    const datakit::KoreanFiles whole = FilesOf(kSource, 3);
    SentenceProsody records(6);
    // Record 0 stays unmarked, and the others have the marks 1 to 5, so existing items and missing
    // ones are both asked for.
    for (std::size_t i = 1; i < records.size(); ++i)
        records[i].cdbItem = static_cast<std::uint16_t>(i);
    for (const char* const name : {"0.cdb1", "0.cdb2"})
        for (std::size_t at = 0; at < whole.at(name).size(); ++at)
            for (const int value : {0x00, 0x01, 0x7F, 0xFF})
            {
                datakit::KoreanFiles files = whole;
                files[name][at] = static_cast<std::byte>(value);
                LoadCDB(datakit::InMemory(files));
                Match("문을 빨리 여십시요.");
                Match("큰 나무 아래");
                // Phrases, the three sentences, and a number beyond all patterns. Whatever the
                // damaged files hold, the pitch must stay within the limit set by `RecordOf`.
                for (const int match : {-1, 1, 2, 3, 99})
                    for (const PhonemeProsody& record : CDB2Prosody(records, 0, match))
                        ASSERT_LE(std::ranges::max(record.f0), 1000) << name << " " << at;
            }
    UnLoadCDB();
}

}
