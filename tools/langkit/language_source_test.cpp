#include "datakit/files.h"
#include "langkit/language_source.h"

#include "datakit/test_folder.h"
#include "frontend/utterance.h"
#include "frontend/words/pronunciation.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

#include <cctype>
#include <cstring>
#include <fstream>
#include <map>
#include <string>

using namespace qlv;
using datakit::TestFolder;
using Files = std::map<std::string, std::string>;

namespace {

const Files kLanguage = {
    {"phonemes.txt", "[phonemes]\naa1 = 8102 aa\nt = 400E\n. = 1000\n[pauses]\npau = 0001\n"},
    {"tags.txt", "[tags]\nany = 1 0\nverb = 30 content\n[words 1]\nis was = verb\n* = any\n"},
    {"letters.txt", "[letters]\na A = aa1\n[vowels]\na e i o u\n[beginnings]\nb t str\n[ends]\nb t nt\n"},
    {"spelling.txt", "[spelling]\nab = x\nabcd = \"\"\nbc = long\n’ = '\n"},
    {"tokens.txt", "[runs]\nLATIN = a-z é\nNUMBER = 0-9 U+0660-U+0669\n[signs]\nDOT = .\nWHITESPACE = U+20\n"},
    {"words.txt", "[words]\ntat = t aa1 . t\ntat verb = t aa1\n"},
    {"dictionary.txt", "[words]\nแม่ any -1.5 verb 0 = \"t aa1 \"\nแม่ = t\n[words of syllables]\nta_at = t\n"},
    {"trees.txt", "[tree 2]\nfeatures = model 0 text, word 3 text, count 5 range, class 7 number\n"
                  "given model PoS\nword the|a, class 1 = 1.0\ncount 2-4, class 2 = -1\nclass 2 = 0.5\ngiven model other\nelse = \"3 x\"\n"
                  "[tree 3]\nfeatures = word 0 word, class 1 tag-16\nword an|été|что|ёлка|šest, class verb = 1\nword \"\", class 2 = 1\n"},
};

frontend::CLanguageData Load(const std::filesystem::path& folder)
{
    const datakit::Bytes file = datakit::WriteLanguage(langkit::CompileLanguage(std::span(&folder, 1), 1));
    const std::string path = folder / "language.lng";
    datakit::SaveFile(path, file);
    frontend::CLanguageData data;
    EXPECT_EQ(data.Load(util::CRegionFile::Open(path.c_str())), 0u);
    return data;
}
frontend::CLanguageData Load(const TestFolder& folder) { return Load(folder.Path()); }

}

TEST(LanguageSource, MakesADataFile)
{
    const frontend::CLanguageData data = Load(TestFolder(kLanguage));
    EXPECT_STREQ(data.m_labels.Find(0x8102), "aa");
    EXPECT_STREQ(data.m_labels.Find(0x400E), "t");
    EXPECT_STREQ(data.m_labels.Find(1), "pau");
    EXPECT_STREQ(data.m_pos_tags.Find(30), "content");
    std::vector<std::uint16_t> ids;
    EXPECT_TRUE(data.m_g2p_readings.Find("A", ids));
    EXPECT_TRUE(data.m_g2p_lexicons[0].Find("tat", 30, ids));
    EXPECT_EQ(ids, (std::vector<std::uint16_t>{0x400E, 0x8102}));

    EXPECT_EQ(data.m_pos_lexicons[1].Find("was"), 30);
    EXPECT_EQ(data.m_pos_lexicons[1].Find("were"), 1);

    std::string_view entry;
    EXPECT_EQ(data.m_trees[0].Do(entry, std::vector<frontend::TreeFeature>{"แ", "ม", "่", ""}), 0u);
    EXPECT_EQ(entry, "3 2 01 BFC00000 1E 00000000  t aa1 ");
    EXPECT_EQ(data.m_trees[0].Do(entry, std::vector<frontend::TreeFeature>{"ta", "at"}), 0u);
    EXPECT_EQ(entry, "2 0   t");

    const auto decide = [&](std::vector<frontend::TreeFeature> features) {
        std::string_view leaf;
        return data.m_trees[2].Do(leaf, features) == 0 ? std::string(leaf) : "none";
    };
    using F = frontend::TreeFeature;
    const std::string one("\x3F\x80\0\0", 4), minusOne("\xBF\x80\0\0", 4), half("\x3F\0\0\0", 4);
    EXPECT_EQ(decide({"PoS", {}, {}, "the", {}, F(), {}, 1u}), one);
    EXPECT_EQ(decide({"PoS", {}, {}, "the", {}, 3u, {}, 2u}), minusOne) << "what the word doesn't decide, other rules may";
    EXPECT_EQ(decide({"PoS", {}, {}, "cat", {}, 9u, {}, 2u}), half);
    EXPECT_EQ(decide({"PoS", {}, {}, "cat", {}, 9u, {}, 1u}), "none");
    EXPECT_EQ(decide({"other"}), "3 x");

    std::string_view leaf;
    const auto knows = [&](const char* word, std::uint32_t pos) {
        return data.m_trees[3].Do(leaf, std::vector<F>{word, pos}) == 0;
    };
    EXPECT_TRUE(knows("an", 14) && knows("An", 14) && knows("", 2)) << "a word may begin a sentence, a tag has a name";
    EXPECT_TRUE(knows("Été", 14) && knows("Что", 14) && knows("Ёлка", 14) && knows("Šest", 14)) << "... in any alphabet";
    EXPECT_FALSE(knows("an", 30) || knows("AN", 14));
}

TEST(LanguageSource, JoinsARegionWithItsBase)
{
    const auto general = langkit::ReadSource("[a]\n1 = one\n2 = two\n[b]\nx\n", 1);
    const auto joined = langkit::JoinSources(langkit::ReadSource("[c]\ny\n[a]\n3 = three\n2 = deux\n"), general);
    std::string text;
    for (const langkit::SourceSection& section : joined)
    {
        text += "[" + section.title + "]";
        for (const langkit::SourceLine& line : section.lines)
            text += " " + line.left + "=" + line.right + (langkit::IsOneSource(line.number, 1) ? "*" : "");
    }
    EXPECT_EQ(text, "[a] 3=three* 1=one 2=deux*[b] x=[c] y=*");

    // Words of a base that has other phonemes.
    const std::string name = "general";
    const TestFolder all(Files{});
    std::filesystem::create_directories(all.Path() / name);
    std::filesystem::create_directories(all.Path() / "region");
    std::ofstream(all.Path() / name / "words.txt") << "[words]\ncar = k ar\n";
    std::ofstream(all.Path() / "region/phonemes.txt") << "[phonemes]\nk = 4001\n";
    const std::filesystem::path own[] = {all.Path() / "region"};
    std::ofstream(own[0] / "base.txt") << name << '\n';
    EXPECT_THROW(langkit::CompileLanguage(own, 1), std::runtime_error);
    std::ofstream(own[0] / "base.txt") << name << " without words\n";
    EXPECT_NO_THROW(langkit::CompileLanguage(own, 1));
    std::ofstream(own[0] / "base.txt") << name << " with numbers tables\n";
    EXPECT_NO_THROW(langkit::CompileLanguage(own, 1));

    const TestFolder region(Files{{"base.txt", "nowhere\n"}, {"numbers.txt", "[a]\nx = {b x}\n* = {each a}\n"}});
    const TestFolder base(Files{{"numbers.txt", "[a]\n1 = one\n[c]\n1 = {d x}\n"}});
    const std::filesystem::path folders[] = {region.Path(), base.Path()};
    try
    {
        langkit::CompileLanguage(folders, 1);
        ADD_FAILURE() << "a mistake in the base";
    }
    catch (const std::runtime_error& error)
    {
        EXPECT_EQ(std::string(error.what()).find((base.Path() / "numbers.txt, line 4").string()), 0u) << error.what();
    }
}

TEST(LanguageSource, SharesFoldersWithOthers)
{
    const TestFolder data(Files{
        {"aa_BB/base.txt", "common in traditional characters\n"}, {"aa_BB/phonemes.txt", "[phonemes]\nA1-3 = 8001 a1\n"}, {"aa_BB/tags.txt", "[tags]\nany = 1\n"},
        {"common/base.txt", "cc_DD\n"}, {"common/phonemes.txt", "[phonemes]\nt = 4001\n"}, {"common/letters.txt", "[letters]\n个 = t\n"},
        {"cc_DD/phonemes.txt", "[phonemes]\nk = 4002\n"},
    });
    const frontend::CLanguageData language = Load(data.Path() / "aa_BB");
    EXPECT_EQ(language.m_phonemes.Find("A3"), 0x8003) << "several in a row";
    EXPECT_STREQ(language.m_labels.Find(0x8003), "a3");
    EXPECT_EQ(language.m_phonemes.Find("t"), 0x4001);
    EXPECT_EQ(language.m_phonemes.Find("k"), 0) << "another language's";
    std::vector<std::uint16_t> ids;
    EXPECT_TRUE(language.m_g2p_readings.Find("個", ids));
}

TEST(LanguageSource, AddsEndingsToWords)
{
    auto files = kLanguage;
    files["rules.txt"] = "[letters]\na á = aa1\nt s = t\n";
    files["words.txt"] = "[endings]\ns = t\nat = aa1 t\n[words]\nta+ = \"tt\"\ntas = aa1\nsa+ = t\nsat+ = \"á\"\nat+ = \"át\"\n";
    const frontend::CLanguageData data = Load(TestFolder(files));
    const auto read = [&](const char* word) {
        std::vector<std::uint16_t> ids;
        return data.m_g2p_lexicons[0].Find(word, 1, ids) ? ids : std::vector<std::uint16_t>{};
    };
    constexpr std::uint16_t kA = 0x8102, kT = 0x400E;
    using Ids = std::vector<std::uint16_t>;
    EXPECT_EQ(read("ta"), (Ids{kT, kT})) << "the word by itself";
    EXPECT_EQ(read("taat"), (Ids{kT, kT, kA, kT})) << "spelled otherwise, with its ending";
    EXPECT_EQ(read("tas"), (Ids{kA})) << "a line of its own counts more";
    EXPECT_EQ(read("saat"), (Ids{kT, kA, kT})) << "phonemes take those of the ending";
    EXPECT_EQ(read("ats"), Ids()) << "the rules read it so anyway";

    files["words.txt"] = "[endings]\ns\n[words]\nsa+ = t\n";
    EXPECT_THROW(Load(TestFolder(files)), std::runtime_error) << "an ending without phonemes";
}

TEST(LanguageSource, MakesUnknownWordsOfKnownOnes)
{
    auto files = kLanguage;
    files["phonemes.txt"] = "[phonemes]\na = 8001\na1 = 9001 a\ne = 8002\ne1 = 9002 e\nk = 4001\nn = 4002\ns = 4003\nt = 4004\n. = 1000\n";
    files["rules.txt"] = "[letters]\na = a\ne = e\nk = k\nn = n\ns = s\nt = t\n";
    files["parts.txt"] = "[endings]\nen = e n\n[last part]\n1 =\n";
    files["words.txt"] = "[words]\nkant = k e1 n t\nsatt = s a1 t\nnett = n e1 t\n"
                         "kantsatt = k e1 n t s a t\nkantnett = k e1 n t n e t\nkanttatt = k e1 n t t a t\ntatt = t a1 t\n"
                         "tattsatt = t a1 t s a t\nnettsatt = n e1 t s a t\n";
    files.erase("letters.txt");
    files.erase("dictionary.txt");
    const frontend::CLanguageData data = Load(TestFolder(files));
    const frontend::CKnownParts& parts = data.m_g2p_known_parts;
    EXPECT_TRUE(parts.Has("-satt")) << "the end of three words";
    EXPECT_FALSE(parts.Has("-nett")) << "of one";
    std::vector<std::uint16_t> ids;
    EXPECT_TRUE(data.m_g2p_lexicons[9].Find("kant-", 1, ids)) << "which the rules would read with an a";

    files["parts.txt"] = "[endings]\nen\n[ends]\nx = e\n";
    EXPECT_THROW(Load(TestFolder(files)), std::runtime_error);
}

TEST(LanguageSource, LearnsHowLettersSound)
{
    // "c" is "s" before "e" and "i", a doubled letter sounds once, an "e" at the end is silent.
    std::string words = "[words 2 any case]\n";
    const auto add = [&](const std::string& word, const std::string& phonemes) { words += word + " = " + phonemes + "\n"; };
    for (const std::string start : {"", "t", "n"})
        for (const std::string end : {"", "t", "n"})
            for (const std::string vowel : {"a", "e", "i"})
            {
                const std::string before = start.empty() ? "" : start + " ", after = end.empty() ? "" : " " + end;
                add(start + vowel + "c" + vowel + end + "x", before + vowel + (vowel == "a" ? " . k " : " . s ") + vowel + after + " k s");
                add(start + vowel + "tt" + vowel + end, before + vowel + " . t " + vowel + after);
                add(start + vowel + "n" + end + "e", before + vowel + " n" + after);
            }
    auto files = kLanguage;
    files["phonemes.txt"] = "[phonemes]\na = 8001\ne = 8002\ni = 8003\nk = 4001\nn = 4002\ns = 4003\nt = 4004\n. = 1000\n";
    files["words.txt"] = words;
    files["letters.txt"] = "[unknown words]\nwords 2\n";
    files.erase("dictionary.txt");
    const frontend::CLanguageData data = Load(TestFolder(files));
    const frontend::CCART& letters = data.m_letter_to_sound[0];
    EXPECT_EQ(letters.Process("tatticax", 0), "t a t i k a k s");
    EXPECT_EQ(letters.Process("Nittane", 0), "n i t a n");

    // Rules then only read what words.txt spells otherwise.
    files["rules.txt"] = "[letters]\nc = k\na = a\nt = t\n";
    files["words.txt"] = "[words]\ntaxi = \"tacca\"\n";
    files["pronunciations.txt"] = std::string(words).insert(words.find(']'), " beside rules") + "cat = t\n";
    const frontend::CLanguageData learnt = Load(TestFolder(files));
    EXPECT_EQ(learnt.m_letter_to_sound[0].Process("tatticax", 0), "t a t i k a k s");
    EXPECT_TRUE(learnt.m_g2p_lexicons[0].Has("taxi", 1));
    EXPECT_TRUE(learnt.m_g2p_lexicons[2].Has("cat", 1));
    EXPECT_FALSE(learnt.m_g2p_lexicons[2].Has("tane", 1)) << "read so anyway";
    files.erase("pronunciations.txt");

    // Rules for the language's own words, a lexicon for those of another.
    files["letters.txt"] = "[unknown words 2]\nwords 2\n";
    files["words.txt"] = words + "[words]\ntaxi = \"tacca\"\n";
    const frontend::CLanguageData both = Load(TestFolder(files));
    EXPECT_EQ(both.m_letter_to_sound[0].Process("tatca", 0), "t a t k a");
    EXPECT_EQ(both.m_letter_to_sound[1].Process("tatticax", 0), "t a t i k a k s");
    std::vector<std::uint16_t> ids;
    EXPECT_TRUE(both.m_g2p_lexicons[0].Find("taxi", 1, ids));
    EXPECT_EQ(ids, (std::vector<std::uint16_t>{0x4004, 0x8001, 0x4001, 0x4001, 0x8001})) << "read as it is spelled there";
}

TEST(LanguageSource, KnowsNamesOfOtherLanguages)
{
    auto files = kLanguage;
    files["phonemes.txt"] = "[phonemes]\na = 8001\ne = 8002\ni = 8003\nk = 4001\nt = 4004\n";
    files["rules.txt"] = "[letters]\na = a\ne = e\ni = i\nc = t\nk = k\nt = t\n";
    files["letters.txt"] = "[unknown words 2]\nwords 3\nexamples\n[foreign letters]\n. = -5\nck = 8\n_at = 9\n";
    files["words.txt"] = "[words 2 any case beside rules]\ntack = t a t k\ntaci = t a t i\ntika = t i k a\n[words 3 beside rules]\nTika = t a k a\nTikac = t i k a k\nKati = k a t i\nCick = k i k k\nKicke = k i k e\n-it = i t\n~ak = a k\n[examples]\n";
    for (const char* word : {"Tac", "Ack", "Cati", "Kac", "Cit", "Tick", "Cick", "Ackit"})
    {
        std::string names;
        for (const char* letter = word; *letter; ++letter)
            names.append(names.empty() ? "" : " ").append(1, *letter == 'c' || *letter == 'C' ? 'k' : static_cast<char>(std::tolower(*letter)));
        files["words.txt"] += word + (" = " + names) + '\n';
    }
    files.erase("dictionary.txt");
    const frontend::CLanguageData data = Load(TestFolder(files));
    const auto& names = data.m_g2p_lexicons[data.kNameLexicon];
    EXPECT_TRUE(names.Has("Tikac", 1)) << "no letters tell that it's foreign";
    EXPECT_FALSE(names.Has("Kati", 1)) << "read so anyway, and with its ending";
    EXPECT_TRUE(names.Has("Cick", 1)) << "letters tell only where it doesn't begin a sentence";
    EXPECT_TRUE(names.Has("-it", 1));
    EXPECT_TRUE(data.m_g2p_lexicons[2].Has("tack", 1)) << "one of its own that looks foreign";
    EXPECT_FALSE(data.m_g2p_lexicons[2].Has("taci", 1));
    EXPECT_TRUE(data.m_g2p_lexicons[2].Has("tika", 1)) << "the next lexicon has it with other sounds";
    EXPECT_FALSE(names.Has("Tick", 1)) << "only an example";
    EXPECT_TRUE(data.m_g2p_foreign_letters.IsForeignName("Tick"));
    EXPECT_FALSE(data.m_g2p_foreign_letters.IsForeignName("Tic"));

    const auto read = [&](const char* word) { return frontend::ReadLetters(data, word, 0); };
    EXPECT_EQ(read("Cickat"), "k i k k a t") << "as the examples teach";
    EXPECT_EQ(read("Ciat"), "t i a t") << "one of the language's own";
    EXPECT_EQ(read("Tikacit"), "t i k a k i t") << "a name with an ending";
    EXPECT_EQ(read("Kickit"), "k i k i t") << "its last letter gives way to the ending";
    EXPECT_EQ(read("tikacak"), "t i k a k a k") << "a small word made of a name";
    EXPECT_EQ(read("tikacit"), "t i k a t i t") << "but not with any ending";
}

TEST(LanguageSource, SpellsWhatNobodyCanRead)
{
    // A walk answers 0 for readable and 1 for spelled.
    frontend::CLanguageData data;
    const auto walk = [&](const std::string& word, std::uint16_t state) {
        for (std::size_t i = 0; i < word.size() && state > 1;)
        {
            auto arc = data.m_g2p_pronounceability.FindArcByBytesLeft(state, word.size() - i);
            if (!arc)
                arc = data.m_g2p_pronounceability.FindArcByByte(state, static_cast<std::uint8_t>(word[i++]));
            state = arc.value().next;
            EXPECT_TRUE(state != 1 || i == word.size()) << word << ": only a part would be spelled";
        }
        return state;
    };
    // The last column is for rules that hold only for words in capitals.
    struct Case { const char* word; bool isRead, isReadBySmallLetters; };
    constexpr Case kCases[] = {
        {"BBT", false, false}, {"A", true, true}, {"bat", true, true}, {"Strobe", true, true}, {"t'ent", true, true}, {"été", true, true},
        {"stob", false, true},  // "st" is but a part of a beginning
        {"bba", false, true}, {"BBa", false, true}, {"BBA", false, false}, {"bbt", false, false},
        {"IBT", false, false}, {"Ibt", false, true},
    };
    const auto check = [&](const std::map<std::string, std::string>& files, bool Case::*expected) {
        data = Load(TestFolder(files));
        for (const Case& c : kCases)
        {
            const std::string word = c.word;
            EXPECT_EQ(walk(word, 2) == 0 && walk({word.rbegin(), word.rend()}, 3) == 0, c.*expected) << word;
        }
    };
    check(kLanguage, &Case::isRead);
    auto capitals = kLanguage;
    capitals["letters.txt"] = "[vowels]\na e i o u\n[beginnings in capitals]\nb t str\n[ends in capitals]\nb t nt\n";
    check(capitals, &Case::isReadBySmallLetters);

    capitals["letters.txt"] += "[spelled in capitals]\n3 letters\n";
    data = Load(TestFolder(capitals));
    EXPECT_EQ(walk("BAT", 2) + walk("AB", 2) + walk("BtB", 2) + walk("Bt", 2), 4);
    EXPECT_EQ(walk("BATA", 2) + walk("Bat", 2) + walk("BAt", 2) + walk("A", 2), 0);

    // Some short words are known, and others may need no vowel.
    capitals["letters.txt"] += "[read in capitals]\nbat at ba b\n";
    capitals["letters.txt"].replace(0, 8, "[vowels in capitals]");
    data = Load(TestFolder(capitals));
    EXPECT_EQ(walk("BTA", 2) + walk("TA", 2) + walk("ATB", 2) + walk("BB", 2) + walk("T", 2), 5);
    EXPECT_EQ(walk("B", 2) + walk("BAT", 2) + walk("AT", 2) + walk("BA", 2) + walk("BAt", 2) + walk("btt", 2) + walk("t", 2), 0);
}

TEST(LanguageSource, ChangesSpellingAndCutsTokens)
{
    const frontend::CLanguageData data = Load(TestFolder(kLanguage));
    struct Case { const char* why; const char* text; const char* spelled; const char* tokens; };
    constexpr Case kCases[] = {
        {"nothing to change", "a 7.", "a 7.", "4a 1  27 246. "},
        {"the longest change", "abcdab", "x", "4abcdab "},
        {"begun in vain", "abce", "xce", "4abce "},
        {"the first from the left", "aabcx", "axcx", "4aabcx "},
        {"held back at the end", "zabc", "zxc", "4zabc "},
        {"other letters", "l’été", "l'été", "4l 0’ 4été "},
        {"runs beyond ASCII", "7٣é٣", "7٣é٣", "27٣ 4é 2٣ "},
        {"unknown beside known characters", "a٪b", "a٪b", "4a 0٪ 4b "},
        {"begun like the ’ within a character", "ab—é", "x—é", "4ab 0— 4é "},
    };
    for (const Case& c : kCases)
    {
        std::uint16_t state = 0;
        std::string spelled;
        EXPECT_TRUE(data.m_pre_tokenizer.Rewrite(c.text, state, spelled));
        EXPECT_EQ(spelled, c.spelled) << c.why;

        frontend::CUtterance utterance;
        utterance.SetUtterance(c.text, std::strlen(c.text));
        utterance.SetSentence(0, std::strlen(c.text));
        EXPECT_EQ(data.m_lexer.Process(utterance), 0u);
        std::string tokens;
        for (const frontend::CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
            if (!token->m_text.empty())
                tokens += std::to_string(token->m_type) + token->m_text + " ";
        EXPECT_EQ(tokens, c.tokens) << c.why;
    }
}

TEST(LanguageSource, ReadsTheDictionaryByItsScript)
{
    Files files = kLanguage;
    files["script.txt"] = "[sounds]  # no comment goes along\nshort = aa\n[consonants]\nt = any t -\n[tones]\nany = 1 1 1\n[syllables]\nCa = aa\n";
    files["dictionary.txt"] = "[words]\nta any -1\nat any -1 = aa1 t\ntat any -1 = \"ta-ta\"\n";
    const frontend::CLanguageData data = Load(TestFolder(files));
    const auto entryOf = [&](std::vector<frontend::TreeFeature> letters) {
        std::string_view entry;
        letters.push_back("");
        EXPECT_EQ(data.m_trees[0].Do(entry, letters), 0u);
        return entry.substr(17);
    };
    EXPECT_EQ(entryOf({"t", "a"}), "t aa1");
    EXPECT_EQ(entryOf({"a", "t"}), "aa1 t");
    EXPECT_EQ(entryOf({"t", "a", "t"}), "t aa1 . t aa1");
}

TEST(LanguageSource, TellsFileAndLineOfMistakes)
{
    struct Case { const char* file; const char* text; const char* message; };
    constexpr Case kCases[] = {
        {"words.txt", "[words]\nx = zz", "words.txt, line 2: there is no phoneme zz"},
        {"phonemes.txt", "[phonemes]\nx = wrong", "phonemes.txt, line 2: \"wrong\" is no number"},
        {"phonemes.txt", "[phonemes]\nx = 18006", "phonemes.txt, line 2: \"18006\" is no number"},
        {"phonemes.txt", "\uFEFF[phonemes]\r\nx = 4001\r\nx = 4002", "phonemes.txt, line 3: \"x\" is already there"},
        {"words.txt", "[words]\ntat = t\ntat = t", "words.txt, line 3: \"tat\" is already there"},
        {"words.txt", "[words 10]\ntat = t", "words.txt, line 1: the numbers of [words] end at 9"},
        {"letters.txt", "[letter]\na = t", "letters.txt, line 1: expected [letters]"},
        {"tokens.txt", "[runs]\nNOTHING = a", "tokens.txt, line 2: there is no kind of token"},
        {"script.txt", "[consonants]  # letters\n\nt = any\n", "script.txt, line 3: this line makes no sense"},
        {"trees.txt", "[tree]\nword x = 1", "trees.txt, line 2: there is no feature \"word\""},
    };
    for (const Case& c : kCases)
    {
        std::map<std::string, std::string> files = kLanguage;
        files[c.file] = c.text;
        const TestFolder folder(files);
        try
        {
            langkit::CompileLanguage(std::span(&folder.Path(), 1), 1);
            ADD_FAILURE() << c.message;
        }
        catch (const std::runtime_error& error)
        {
            EXPECT_NE(std::string(error.what()).find(c.message), std::string::npos) << error.what();
        }
    }
}
