/*
 * Tests the dictionary from file to spoken sentence. Load writes the entries to a file in a test
 * folder and loads it into an engine; the tests then compare the status, or the sentences read
 * from a text. They never call ApplyUSRDict themselves, since reading a sentence already applies
 * the dictionary. The last test feeds in malformed bytes and has no expectations.
 */
#include "korean/text/normalise/user_dictionary.h"

#include "datakit/test_folder.h"
#include "korean/text/sentence/test_sentences.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

UserDictStatus Load(TTSThread& engine, std::string_view utf8)
{
    // The folder has to last only for this call, because the engine keeps the parsed entries and
    // not the file.
    const datakit::TestFolder folder({{"user.txt", Ks(utf8)}});
    return ChangeTTSUsrDict(&engine, folder.Path() / "user.txt");
}

std::string Repeat(std::string_view text, std::size_t count)
{
    std::string all;
    while (count-- > 0)
        all += text;
    return all;
}

}

TEST(UserDictionary, TellsWhatIsWrong)
{
    // Four times 31 letters and a blank make 128 bytes. The short words stay below the limit of
    // 40, so only the limit for the whole text can fail. Cutting the last blank and adding a
    // letter gives exactly 128 again, ending in a word of 32.
    const std::string word40(40, 'a'), words128 = Repeat(std::string(31, 'a') + " ", 4);
    struct Case { const char* why; std::string file; UserDictCode code; int entry = 0; };
    const Case kCases[] = {
        {"an entry", "{가}{나}", UserDictCode::Loaded},
        {"white space", "\n  \t\r\n  {가}  {나}\t\r\n", UserDictCode::Loaded},
        {"300 entries", Repeat("{가}{나}\n", 300), UserDictCode::Loaded},
        {"301 entries", Repeat("{가}{나}\n", 301), UserDictCode::TooManyEntries},
        {"no brace", "{가}{나}\n가 나\n", UserDictCode::Syntax, 2},
        {"no closing brace", "{가 나\n", UserDictCode::Syntax, 1},
        {"more behind", "{가}{나} 다", UserDictCode::Syntax, 1},
        {"no source", "{}{나}", UserDictCode::EmptySource, 1},
        {"a blank source", "{ \t }{나}", UserDictCode::EmptySource, 1},
        {"no replacement", "{가}{}", UserDictCode::EmptyReplacement, 1},
        {"a word of 40 bytes", "{" + word40 + "}{" + word40 + "}", UserDictCode::Loaded},
        {"and of 41", "{" + word40 + "a}{나}", UserDictCode::SourceWordTooLong, 1},
        {"in the replacement", "{가}{" + word40 + "a}", UserDictCode::ReplacementWordTooLong, 1},
        {"128 bytes", "{" + words128.substr(0, 127) + "a}{나}", UserDictCode::Loaded},
        {"and 129", "{" + words128 + "a}{나}", UserDictCode::SourceTooLong, 1},
    };
    for (const Case& c : kCases)
    {
        TTSThread engine;
        const UserDictStatus status = Load(engine, c.file);
        EXPECT_EQ(status.code, c.code) << c.why;
        EXPECT_EQ(status.entry, c.entry) << c.why;
        // A file with a single bad entry must leave nothing behind, not even the good entries
        // before it.
        EXPECT_EQ(engine.userDictionary.empty(), c.code != UserDictCode::Loaded) << c.why;
    }

    TTSThread engine;
    Load(engine, "{가}{나}");
    // These steps build on each other. "other" is never opened, as the loaded dictionary is
    // noticed first, and the missing file can only be reported once the empty path has cleared
    // that dictionary.
    EXPECT_EQ(LoadUSRDict(&engine, "other").code, UserDictCode::AlreadyLoaded);
    EXPECT_EQ(engine.userDictionary.size(), 1u);
    EXPECT_EQ(ChangeTTSUsrDict(&engine, "").code, UserDictCode::NoEngine);
    EXPECT_TRUE(engine.userDictionary.empty());
    EXPECT_EQ(LoadUSRDict(&engine, "/no/such/file").code, UserDictCode::NoFile);
    EXPECT_EQ(LoadUSRDict(nullptr, "other").code, UserDictCode::NoEngine);
}

TEST(UserDictionary, ReplacesWords)
{
    struct Case { const char* why; const char* dictionary; const char* text; const char* sentences; };
    // The letter in front of each result is the sentence class. In "KBS는" the particle is a token
    // of its own, so KBS matches whole and its missing blank passes to "방송". The stop in "가.나"
    // could end a sentence, yet the text has to come out as one.
    constexpr Case kCases[] = {
        {"a word", "{KBS}{케이비에스}", "KBS 방송", "G케이비에스 방송."},
        {"with a particle", "{민수}{철수}", "민수는 간다.", "G철수는 간다."},
        {"several words", "{서울 시}{서울시}", "서울 시 청사", "G서울시 청사."},
        {"to several words", "{KBS}{한국 방송}", "KBS는 본다.", "G한국 방송는 본다."},
        {"not inside another word", "{ 수}{물}", "민수 수 간다.", "G민수 물 간다."},
        {"only a whole word", "{민수 }{철수}", "민수는 민수 간다.", "G민수는 철수 간다."},
        {"each entry in turn", "{가}{나}\n{나}{다}", "가 간다.", "G다 간다."},
        {"a stop inside", "{가.나}{다}", "가.나 간다.", "G다 간다."},
        {"signs", "{->}{화살}", "가 -> 나", "G가 화살 나."},
    };
    for (const Case& c : kCases)
    {
        TTSThread engine;
        ASSERT_EQ(Load(engine, c.dictionary).code, UserDictCode::Loaded) << c.why;
        InitTextData(engine, Ks(c.text), 0, true);
        EXPECT_EQ(SentencesOf(engine), c.sentences) << c.why;
    }

    // Its tags stay, wherever they stood.
    TTSThread engine;
    Load(engine, "{가 나}{다}");
    // One tag stands before the source and one inside it; both have to end up on the token that
    // replaces the two words.
    InitTextData(engine, Ks("<speed=\"fast\">가 <pitch=\"high\">나 라."), 0, true);
    TokenList sentence;
    GetSentence(engine, sentence);
    EXPECT_EQ(TextOf(sentence), "다 라.");
    EXPECT_EQ(sentence.head()->controlTags.size(), 3u) << "with that of the text's start";
}

// A file in another code, and one cut in the middle of a character.
TEST(UserDictionary, AnyBytesAreHarmless)
{
    // The first file holds UTF-8, with three bytes to a syllable; the others have lead bytes
    // without a second one or a stray byte behind a stop. Whether a file loads isn't checked, as
    // the test only asks that loading and reading come to an end without a crash.
    for (const std::string_view file : {"{\xEA\xB0\x80}{\xEB\x82\x98}", "{\xB0}{\xB0}", "{\xB0\xA1\xB0}{\xB0}", "{.\xA1}{a\xB0}"})
    {
        const datakit::TestFolder folder({{"user.txt", std::string(file)}});
        TTSThread engine;
        LoadUSRDict(&engine, folder.Path() / "user.txt");
        InitTextData(engine, "\xEA\xB0\x80 \xB0\xA1. .\xA1\xA1 \xB0", 0, true);
        SentencesOf(engine);
    }
}

}
