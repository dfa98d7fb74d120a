/*
 * Writes a tiny language into a temporary folder and compiles it. The first test carries the
 * result all the way through WriteLanguage, a file and CLanguageData::Load, then looks up labels,
 * readings, words and tree leaves in what was loaded. The second swaps one good source for a
 * broken one at a time and expects an error that names file and line.
 */
#include "datakit/language_source.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <map>
#include <string>

using namespace qlv;

namespace {

// A folder of sources that lives as long as the test.
class SourceFolder
{
public:
    explicit SourceFolder(const std::map<std::string, std::string>& files)
    {
        // mkdtemp writes the folder's name over the six X, so it needs a string that can be
        // changed.
        std::string pattern = (std::filesystem::temp_directory_path() / "language-XXXXXX").string();
        m_path = mkdtemp(pattern.data());
        // The stream is a temporary: it closes at the end of the statement, so the text is on disk
        // before anything reads it.
        for (const auto& [name, text] : files)
            std::ofstream(m_path / name) << text;
    }
    ~SourceFolder() { std::filesystem::remove_all(m_path); }
    // A copy would remove the folder while the other object still uses it.
    SourceFolder(const SourceFolder&) = delete;
    SourceFolder& operator=(const SourceFolder&) = delete;

    const std::filesystem::path& Path() const { return m_path; }

private:
    std::filesystem::path m_path;
};

// No numbers, tables or patterns: the compiler passes over files that aren't there.
const std::map<std::string, std::string> kLanguage = {
    {"phonemes.txt", "[phonemes]\naa1 = 8102 aa\nt = 400E\n. = 1000\n[pauses]\npau = 0001\n"},
    {"tags.txt", "[tags]\nany = 1 0\nverb = 30 content\n"},
    {"letters.txt", "[letters]\na A = aa1\n[vowels]\na e i o u\n"},
    {"words.txt", "[words]\ntat = t aa1 . t\ntat verb = t aa1\n"},
    {"trees.txt", "[tree 2]\nfeatures = model 0 text, word 3 text, count 5 range, class 7 number\n"
                  "given model PoS\nword the|a, class 1 = 1.0\ncount 2-4, class 2 = -1\nclass 2 = 0.5\ngiven model other\nelse = \"3 x\"\n"},
};

}

TEST(LanguageSource, MakesADataFile)
{
    const SourceFolder folder(kLanguage);
    const datakit::Bytes file = datakit::WriteLanguage(datakit::CompileLanguage(std::span(&folder.Path(), 1), 1));
    const std::string path = folder.Path() / "language.lng";
    // Closed at the end of this statement, before the file is opened for loading.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
    frontend::CLanguageData data;
    ASSERT_EQ(data.Load(util::CRegionFile::Open(path.c_str())), 0u);

    EXPECT_STREQ(data.m_labels.Find(0x8102), "aa");
    EXPECT_STREQ(data.m_labels.Find(0x400E), "t");
    // Pauses have labels too, although words can't name them.
    EXPECT_STREQ(data.m_labels.Find(1), "pau");
    EXPECT_STREQ(data.m_pos_tags.Find(30), "content");
    std::vector<std::uint16_t> ids;
    EXPECT_TRUE(data.m_g2p_readings.Find("A", ids));
    // Both lines of "tat" are in the lexicon; tag 30 must pick the verb, which has no second t.
    EXPECT_TRUE(data.m_g2p_lexicons[0].Find("tat", 30, ids));
    EXPECT_EQ(ids, (std::vector<std::uint16_t>{0x400E, 0x8102}));

    // Forwards from state 2: 0 says readable, 1 spelled.
    const auto judge = [&](std::string_view word) {
        // State 2 is FromBegin in the vowel test.
        std::uint16_t state = 2;
        for (std::size_t i = 0; i < word.size() && state > 1;)
        {
            // Arcs by bytes left come first and don't use up a byte, so `i` moves only with arcs
            // by byte.
            auto arc = data.m_g2p_pronounceability.FindArcByBytesLeft(state, word.size() - i);
            if (!arc)
                arc = data.m_g2p_pronounceability.FindArcByByte(state, static_cast<std::uint8_t>(word[i++]));
            state = arc.value().next;
        }
        return state;
    };
    EXPECT_EQ(judge("BBC"), 1);
    // The vowel is the last byte, so it is found after the change to LastByte.
    EXPECT_EQ(judge("BBA"), 0);
    EXPECT_EQ(judge("Ob"), 0);

    // Features go by position, as trees.txt numbers them: model 0, word 3, count 5, class 7.
    const auto decide = [&](std::vector<frontend::TreeFeature> features) {
        std::string_view leaf;
        return data.m_trees[2].Do(leaf, features) == 0 ? std::string(leaf) : "none";
    };
    using F = frontend::TreeFeature;
    // Leaves that are numbers hold a float with its high byte first. The length is given because
    // the zeros would end the text early.
    const std::string one("\x3F\x80\0\0", 4), minusOne("\xBF\x80\0\0", 4), half("\x3F\0\0\0", 4);
    EXPECT_EQ(decide({"PoS", {}, {}, "the", {}, F(), {}, 1u}), one);
    EXPECT_EQ(decide({"PoS", {}, {}, "the", {}, 3u, {}, 2u}), minusOne) << "what the word doesn't decide, other rules may";
    // A count of 9 is outside 2-4, so the rule for class 2 alone answers.
    EXPECT_EQ(decide({"PoS", {}, {}, "cat", {}, 9u, {}, 2u}), half);
    EXPECT_EQ(decide({"PoS", {}, {}, "cat", {}, 9u, {}, 1u}), "none");
    // Quotes keep a leaf as text, even if it begins with a digit.
    EXPECT_EQ(decide({"other"}), "3 x");
}

TEST(LanguageSource, TellsFileAndLineOfMistakes)
{
    struct Case { const char* file; const char* text; const char* message; };
    constexpr Case kCases[] = {
        {"words.txt", "[words]\nx = zz", "words.txt, line 2: there is no phoneme zz"},
        {"phonemes.txt", "[phonemes]\nx = wrong", "phonemes.txt, line 2: \"wrong\" is no number"},
        {"trees.txt", "[tree 12]\nx = 1", "trees.txt, line 1: there are but ten"},
        {"trees.txt", "[tree]\nword x = 1", "trees.txt, line 2: there is no feature \"word\""},
    };
    for (const Case& c : kCases)
    {
        std::map<std::string, std::string> files = kLanguage;
        // The other files stay good, so the mistake is reached whatever is compiled before it.
        files[c.file] = c.text;
        const SourceFolder folder(files);
        try
        {
            datakit::CompileLanguage(std::span(&folder.Path(), 1), 1);
            ADD_FAILURE() << c.message;
        }
        catch (const std::runtime_error& error)
        {
            // Looks for a part of the message, since it begins with the path of the temporary
            // folder.
            EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << error.what();
        }
    }
}
