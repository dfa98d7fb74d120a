#include "lang/eastasian/japanese_dictionary.h"

#include "datakit/japanese_dictionary.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::eastasian;

namespace {

using Word = datakit::JapaneseDictionary::Word;

// Two classes; behind one of the first, one of the second costs `connection`.
datakit::Bytes Write(std::vector<Word> words, std::uint16_t connection = 0)
{
    datakit::JapaneseDictionary dictionary;
    dictionary.classes = {{10, 7}, {11, 5}};
    dictionary.connections.assign(4, std::vector<std::uint16_t>(4, 0));
    dictionary.connections[0][1] = connection;
    dictionary.words = std::move(words);
    return datakit::WriteJapaneseDictionary(std::move(dictionary));
}

// The words with their classes.
std::string Cut(const CWordDictionary& dictionary, const std::string& text, std::uint32_t before = CWordDictionary::kSentenceBegin)
{
    const std::vector<util::Character> characters = util::CharactersOf(text);
    std::string words;
    for (const CWordDictionary::Word& word : dictionary.Cut(characters, before))
    {
        words += words.empty() ? "" : " ";
        for (std::size_t i = 0; i < word.size; ++i)
            words += characters[word.begin + i].m_text;
        words += static_cast<char>('0' + word.word_class);
    }
    return words;
}

}

TEST(JapaneseDictionary, FindsTheCheapestWords)
{
    struct Case { const char* why; std::uint16_t connection; const char *text, *words; };
    constexpr Case kCases[] = {
        {"of equal ways the later one wins", 5, "にわ", "に0 わ1"},
        {"a dear connection", 6, "にわ", "にわ1"},
        {"an unknown word lasts until a known one", 0, "東京に", "東京1 に0"},
        {"nothing is known", 0, "東京", "東京1"},
        {"two foreign words", 0, "テルロス", "テル1 ロス1"},
        {"a foreign name that is rather one", 0, "サンドロス", "サンドロス0"},
        {"nothing at all", 0, "", ""},
    };
    for (const Case& c : kCases)
    {
        const datakit::Bytes block = Write({{"に", 0, 10}, {"わ", 1, 10}, {"にわ", 1, 25}, {"テル", 1, 90}, {"サン", 1, 90}, {"ド", 1, 90}, {"ロス", 1, 90}}, c.connection);
        CWordDictionary dictionary;
        ASSERT_TRUE(dictionary.Load(block));
        EXPECT_EQ(Cut(dictionary, c.text), c.words) << c.why;
    }
}

TEST(JapaneseDictionary, FiguresBeginNumbers)
{
    constexpr std::uint8_t kNoun = 30, kNumber = 32, kMonth = 36;
    datakit::JapaneseDictionary data;
    data.classes = {{kNoun, 7}, {kNumber, 7}, {kMonth, 7}};
    data.connections.assign(5, std::vector<std::uint16_t>(5, 0));
    data.words = {{"百足", 0, 10}, {"百足", 1, 90}, {"一月", 1, 90}, {"一月", 2, 10}, {"百合", 0, 10}};
    const datakit::Bytes block = datakit::WriteJapaneseDictionary(std::move(data));
    CWordDictionary dictionary;
    ASSERT_TRUE(dictionary.Load(block));
    const auto partOfSpeech = [&](const char* text, bool isFigure) {
        return dictionary.PartOfSpeech(dictionary.Cut(util::CharactersOf(text), CWordDictionary::kSentenceBegin, {isFigure, false}).front().word_class);
    };
    EXPECT_EQ(partOfSpeech("百足", false), kNoun);
    EXPECT_EQ(partOfSpeech("百足", true), kNumber);
    EXPECT_EQ(partOfSpeech("一月", true), kMonth);
    EXPECT_EQ(partOfSpeech("百合", true), kNoun) << "nothing else";
}

TEST(JapaneseDictionary, AsksWhatStandsBefore)
{
    const datakit::Bytes block = Write({{"わ", 0, 10}, {"わ", 1, 8}}, 6);
    CWordDictionary dictionary;
    ASSERT_TRUE(dictionary.Load(block));
    EXPECT_EQ(Cut(dictionary, "わ", 1), "わ1");
    EXPECT_EQ(Cut(dictionary, "わ", 0), "わ0");
    EXPECT_EQ(Cut(dictionary, "わ", 200), "わ1") << "no class: as at the beginning";
}

TEST(JapaneseDictionary, RefusesDamage)
{
    const datakit::Bytes good = Write({{"に", 0, 10}, {"わ", 1, 10}, {"にわ", 1, 25}});
    CWordDictionary dictionary;
    for (std::size_t size = 0; size < good.size(); ++size)
        EXPECT_FALSE(dictionary.Load(std::span(good).first(size))) << size;

    constexpr std::size_t kFirstCount = 4, kClasses = 28, kGroups = 36 + 4 * 4 * 2 + 2 * 2 + 2, kPlaces = kGroups + 4, kFirstGroup = kPlaces + 2 * 8, kFirstWord = kFirstGroup + 6 * 4;
    struct Case { const char* why; std::size_t place; std::uint8_t value; };
    constexpr Case kCases[] = {
        {"another size", 0, 1}, {"more words than there are", kFirstCount, 3}, {"words without end", kFirstCount + 3, 0x80},
        {"too many classes", kClasses, 255}, {"classes without end", kClasses + 3, 0xFF}, {"groups without end", kGroups + 3, 0x80},
    };
    for (const Case& c : kCases)
    {
        datakit::Bytes bad = good;
        bad[c.place] = std::byte{c.value};
        EXPECT_FALSE(dictionary.Load(bad)) << c.why;
        EXPECT_FALSE(dictionary.IsLoaded());
    }

    // Groups are looked at when a text asks for them.
    constexpr Case kDamagedGroups[] = {
        {"a word of no class", kFirstWord, 2}, {"a group behind the end", kPlaces + 7, 0x80}, {"more words than there are", kFirstGroup + 3, 0x80},
    };
    for (const Case& c : kDamagedGroups)
    {
        datakit::Bytes bad = good;
        bad[c.place] = std::byte{c.value};
        ASSERT_TRUE(dictionary.Load(bad)) << c.why;
        EXPECT_EQ(Cut(dictionary, "に", 0), "に1") << c.why << ": an unknown word, of the last class";
    }
}

TEST(JapaneseDictionary, ReadsOlderFiles)
{
    // All words by length, and no groups.
    const datakit::Bytes today = Write({});
    datakit::CByteWriter older;
    older.Append(std::span(today).first(today.size() - 4));
    for (const char* const word : {"に", "わ"})
    {
        older.U8(0);
        older.U8(10);
        older.Text(word);
    }
    older.PatchU32(0, static_cast<std::uint32_t>(older.Size() - 4));
    older.PatchU32(4, 2);
    const datakit::Bytes block = older.Take();
    CWordDictionary dictionary;
    ASSERT_TRUE(dictionary.Load(block));
    EXPECT_EQ(Cut(dictionary, "わに"), "わ0 に0");
}
