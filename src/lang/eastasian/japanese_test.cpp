/*
 * Runs short Japanese texts through the analysis with a tiny made-up language and checks the
 * phonemes, accents, places, pauses and labels that come out. The tables are texts in a map, by
 * file name; a test either uses kSources as it is or changes a copy and builds its speaker from
 * that. Analyse has to run before Phonemes or a walk over the utterance, as both read what it left
 * there. A change to kSources can reach every test here, so words for a single test belong in its
 * copy.
 */
#include "lang/eastasian/japanese.h"

#include "analyzer/test_speaker.h"

using namespace qlv;

namespace {

// In the expected readings a vowel without a digit is low at the start of a phrase, 1 is high, 2
// stands right behind the fall and 4 further on, as in "r a sh i1 g a2 k a4". Vowels without such
// forms in the table, as o, stay bare at any height. A second name, as a0 for a, is what the
// labels show. In the vocabulary ゠ stands where the voice falls, and the number is a cost: 市場 is
// イシ for 10, not シカ for 5000.
const analyzer::TestSpeaker::Texts kSources = {
    {"phonemes.txt", "[phonemes]\na = 8001 a0\na1 = 8101\na2 = 8201\na4 = 8401\na6 = 8601\ni = 8002 i0\ni1 = 8102\ni2 = 8202\ni4 = 8402\nO = 9003 O0\nO1 = 9103\nO2 = 9203\nO3 = 9303\nO5 = 9503\n"
                     "o = 8003 o0\nE = 9004\nI = 9002 I0\nk = 4001\nh = 4002\nsh = 4003\nw = 4004\ng = 4005\nr = 4006\nd = 4007\nN = 4008\nA = 9001\nb = 4009\ns = 400A\n/ = 0010\n[pauses]\npau = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nverb = 10\nnoun = 30\nparticle = 40\nfrom = 50\n"},
    {"kana.txt", "[kana]\nハ = h a\nシ = sh i\nガ = g a\nカ = k a\nラ = r a\nコ = k o\nイ = i\nオ = o\nワ = w a\n"},
    {"vocabulary.txt", "[parts of speech]\n名詞 = noun\n動詞 = verb\n助詞 = particle\n助詞,から = from\n"
                       "[words]\n橋 名詞 10 = ハシ゠\n葉 名詞 10 = ハ\n箸 名詞 10 = ハ゠シ\n端 名詞 10 = ハシ\n公 名詞 10 = コー\n子 名詞 3000 = コ\n子子 名詞 10 = コガコ\n"
                       "市場 名詞 10 = イ゠シ\n市場 動詞 5000 = シカ\nは 助詞 5 = ワ\nが 助詞 5\nから 助詞,から 5 = カ゠ラ\n"},
    {"trees.txt", "[tree 1]\nfeatures = question 0 number, key 1 text, tag 6 tag, next 7 tag\nquestion 0, key @@@edge=0 = 1 1 1\nquestion 0, key @@@edge=1 = 1 0.5 1\n"
                  "question 0, key @@@edge=2 = 1 1 1\nquestion 0, key @@@edge=O = 1 1 1\nquestion 3, tag from = 0.1 5 1\n"},
    {"patterns.txt", "[tokens]\nHANJA|HIRAGANA|KATAKANA|GANA|IDEOGRAPHIC_ITERATION_MARK HANJA|HIRAGANA|KATAKANA|GANA|IDEOGRAPHIC_ITERATION_MARK = GANA {1}{2}\n"
                     "HANJA|HIRAGANA|KATAKANA = GANA {1}\n\"20\" = GANA 子子\n\"30\" = GANA 三十\n[words]\nGANA = {1}\nHANGUL = {1}\nLATIN(1 letter) = {spell 1}\nLATIN = {1}\nNUMBER = {say k a1}\n, = ,\n"},
};

}

TEST(Japanese, ReadsWords)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, kSources);
    struct Case { const char* why; const char* text; std::vector<std::string> words; };
    // 橋 and 端 sound the same alone and differ in the particle: ハシ゠ lets it fall to a2, while ハシ
    // without an accent keeps it at a1.
    const Case kCases[] = {
        {"は as a particle; the accent falls behind it", "橋は", {"h a sh i1", "w a2"}},
        {"no particle, though it is read as one is written", "葉は", {"h a", "w a1"}},
        {"in front", "箸が", {"h a1 sh i2", "g a4"}},
        {"without an accent", "端が", {"h a sh i1", "g a1"}},
        {"a particle with an accent of its own", "端から", {"h a sh i1", "k a1 r a2"}},
        {"... that doesn't count behind another", "箸から", {"h a1 sh i2", "k a4 r a4"}},
        {"long vowels rise", "公", {"k O3"}},
        {"what a mark repeats", "子々は", {"k o g a1 k o", "w a1"}},
        {"the cheapest reading", "市場", {"i1 sh i2"}},
        {"a mark composed", "か\u3099", {"g a"}},
        {"letters have names", "A", {"E"}},
        {"Japanese in Latin letters", "Oogashi", {"O5 g a4 sh i4"}},
        {"two words in one", "OgaKoi", {"o g a1 k o i2"}},
        {"other scripts lean on nothing", "닭이が", {"d A r g I", "g a1"}},
        {"a pronunciation", "1", {"k a1"}},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        // Each string is one word, so the cases also check where the text is cut.
        EXPECT_EQ(speaker.Phonemes(), c.words) << c.why;
    }
}

// The accents of words that stand together, each of a class that joins in its own way.
TEST(Japanese, WordsShareAnAccent)
{
    analyzer::TestSpeaker::Texts sources = kSources;
    // Tags, trees and vocabulary are replaced as a whole, so whatever a case needs of them has to
    // be given again here. Kana and patterns are only added to.
    sources["tags.txt"] = "[tags]\nany = 1\nverb = 10\nadjective = 11\nperson = 18\nhelper = 20\nnoun = 30\nnumber = 32\nunknown = 34\nparticle = 40\nvoice = 43\nplural = 83\nfirst = 110\nown = 120\nof = 130\nthing = 140\nnot = 150\npast = 160\nlike = 170\ntopic = 61\nwhile = 73\n";
    // Tree 4 answers for accents: its one row parts 端 from a following 箸, on which the case 端箸
    // rests.
    sources["trees.txt"] = "[tree 1]\nfeatures = question 0 number, key 1 text\nquestion 0, key @@@edge=0|@@@edge=1|@@@edge=2|@@@edge=O = 1 1 1\n"
                           "[tree 4]\nfeatures = key 0 text, word 5 text, next 7 text\ngiven key accent\nword 端, next 箸 = \"|\"\n";
    // A class behind the cost takes the place of the one that the part of speech gives: 員, 機 and 事
    // are all 名, but join as first, own and thing.
    sources["vocabulary.txt"] = "[parts of speech]\n名 = noun\n名詞,一般 = noun\n名詞,一般,未知語 = unknown\n動 = verb\n助 = particle\n"
                                "[words]\n橋 名 10 = ハシ゠\n端 名 10 = ハシ\n箸 名 10 = ハ゠シ\n借 動 10 = カシ゠\n貸 動 10 = カシ\nは 助 5 = ワ\n"
                                "出 動 10 helper = カ゠ラ\n居 動 10 helper = イ\n員 名 10 first = イシ\n機 名 10 own = カ゠ラ\nの 助 5 of = ガ\n事 名 10 thing = カラ゠\n"
                                "無 助 10 not = カ゠イ\n見 助 10 voice = セ\nた 助 5 past = ガ\n様 名 10 like = カ゠イ\n"
                                "等 名 10 plural = ラ\n高 名 10 adjective = カイ\nカラ 名 10 person = カ゠ラ\nワラハ 名 10 person = ワ゠ラハ\n公子 名 10 = カコ゠ー\n長 名 10 = ラガカワラガカワ\n球 名 10 = シガカ\n二 名 10 number = ニ゠\n十 名 10 number = ジュ゠ー\nで 助 5 = デ\nも 助 5 topic = モ\n乍 助 5 while = カ゠ラ\n";
    // The entries are readings without accent marks, not spellings. カラ therefore means 機 in the
    // case 箸機公子, and ハシ fits 橋, 端 and 箸 alike.
    sources["tables.txt"] = "[heads 4]\nコー\n[titles 5]\nハシ\n[periods 6]\nハシ\n[closing-suffixes 7]\nカラ\n";
    sources["kana.txt"] += "デ = d a\nモ = w a\nセ = s a\nニ = sh i\nジュ = s o\nゴ = k o\n";
    // Replacing no characters inserts the line, here among the patterns for words and in front of
    // the general one for numbers.
    sources["patterns.txt"].replace(sources["patterns.txt"].find("NUMBER ="), 0, "\"555\" = ゴ゠ー ゴ゠ー ゴ゠ー\n");
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, sources);
    struct Case { const char* why; const char* text; std::vector<std::string> words; };
    // In 箸員 the first word gives up its own accent on ハ, and the fall comes behind the first
    // syllable of the suffix: ハ is low, シ and イ are high, the last シ is a 2. In 箸員公子 the fall
    // moves on into the last noun, so both syllables of 員 are high.
    const Case kCases[] = {
        {"causatives and passives have it on their last syllable but one", "箸見は", {"h a sh i1", "s a2", "w a4"}},
        {"where endings leave it", "箸見た", {"h a sh i1", "s a2", "g a4"}},
        {"if there is one", "端見は", {"h a sh i1", "s a1", "w a1"}},
        {"の takes the end's accent away", "橋の", {"h a sh i1", "g a1"}},
        {"but no other", "箸の", {"h a1 sh i2", "g a4"}},
        {"stems have it earlier than verbs", "借た", {"k a1 sh i2", "g a4"}},
        {"but not before ない", "借無", {"k a sh i1", "k a2 i4"}},
        {"which stands alone behind other words", "橋は無", {"h a sh i1", "w a2", "k a1 i2"}},
        {"a verb rules the one before it", "借出", {"k a sh i1", "k a1 r a2"}},
        {"behind て it stays low, if it has no accent", "借た居は", {"k a1 sh i2", "g a4", "i4", "w a4"}},
        {"not if it is high", "貸た居は", {"k a sh i1", "g a1", "i1", "w a1"}},
        {"suffixes that have it on their first syllable", "箸員", {"h a sh i1", "i1 sh i2"}},
        {"and where they have it themselves", "箸機", {"h a sh i1", "k a1 r a2"}},
        {"nouns that begin anew", "貸事は", {"k a sh i1", "k a r a1", "w a2"}},
        {"only behind an accent", "貸様", {"k a sh i1", "k a1 i2"}},
        {"so here", "借様", {"k a1 sh i2", "k a1 i2"}},
        {"behind an adjective they are nouns", "高員", {"k a i1", "i sh i1"}},
        {"compounds grow behind suffixes", "箸員公子", {"h a sh i1", "i1 sh i1", "k a1 k O2"}},
        {"but not behind those that the tables name", "箸機公子", {"h a sh i1", "k a1 r a2", "k a k O5"}},
        {"what ends a long word falls as there", "長員球は", {"r a g a1 k a1 w a1 r a1 g a1 k a1 w a1", "i1 sh i2", "sh i1 g a2 k a4", "w a4"}},
        {"nor do names in quotation brackets join", "箸員「公子", {"h a sh i1", "i1 sh i2", "k a k O5"}},
        {"nor behind long names", "箸公子公子", {"h a sh i1", "k a1 k O2", "k a k O5"}},
        {"nor do parts of a time join", "橋端箸", {"h a sh i1", "h a2 sh i4", "h a1 sh i2"}},
        {"titles join persons", "カラ端", {"k a r a1", "h a2 sh i4"}},
        {"and behind letters", "A公子", {"E", "k a1 k O2"}},
        {"the parts of a foreign name are one word", "カラワラハ", {"k a r a1", "w a1 r a2 h a4"}},
        {"plurals leave it where it is", "箸等", {"h a1 sh i2", "r a4"}},
        {"and have it before them if there is none", "端等", {"h a sh i1", "r a2"}},
        {"second parts that have it at their end get it in front", "端公子", {"h a sh i1", "k a1 k O2"}},
        {"the parts of a number", "二十", {"sh i", "s O5"}},
        {"and what is counted", "二公子", {"sh i", "k a1 k O2"}},
        {"which no noun joins", "箸二", {"h a1 sh i2", "sh i1"}},
        {"two particles fall between them", "端でも", {"h a sh i1", "d a1", "w a2"}},
        {"which no suffix joins", "端も機", {"h a sh i1", "w a1", "k a1 r a2"}},
        {"nouns that the tree parts", "端箸", {"h a sh i1", "h a1 sh i2"}},
        {"while verbs without one stay flat", "貸乍", {"k a sh i1", "k a1 r a1"}},
        {"others don't", "借乍", {"k a sh i1", "k a1 r a2"}},
        {"digits go in pairs, the last one with what it counts", "555公子", {"k O3", "k O5", "k O3", "k a1 k O2"}},
        {"unknown words have it in front of the last two", "ラシガカは", {"r a sh i1 g a2 k a4", "w a4"}},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        EXPECT_EQ(speaker.Phonemes(), c.words) << c.why;
    }
    // Only the last vowel takes the rising form; the rest reads as in a statement.
    EXPECT_EQ(speaker.Analyse("端は?"), 0u);
    EXPECT_EQ(speaker.Phonemes(), (std::vector<std::string>{"h a sh i1", "w a6"})) << "questions rise";
}

TEST(Japanese, WordsSoundByTheirNeighbours)
{
    analyzer::TestSpeaker::Texts sources = kSources;
    // Lines added at the end fall into the file's last section, here the words.
    sources["vocabulary.txt"] += "を 助詞 5 = オ\n出 動詞 10 = カ\n";
    // This tree gives other readings by the words around: one row looks at the next word, one at
    // its class and one at whether an object stands in front. An accent mark in the answer counts,
    // so カ゠シ gives "k a1 sh i2".
    sources["trees.txt"] += "[tree 4]\nfeatures = key 0 text, word 5 text, next 7 text, next-tag 8 tag, object 11 number\ngiven key beside\n"
                            "word 箸, next が = \"カ\"\nword 葉, next-tag noun = \"ガ\"\nword 市場, object 1 = \"カ゠シ\"\n";
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, sources);
    struct Case { const char* why; const char* text; std::vector<std::string> words; };
    // In the last case 出 takes the object marked by を, so 市場 behind it keeps its usual イ゠シ.
    const Case kCases[] = {
        {"the word behind it", "箸が", {"k a", "g a1"}},
        {"another word there", "箸は", {"h a1 sh i2", "w a4"}},
        {"its part of speech", "葉箸は", {"g a1", "h a2 sh i4", "w a4"}},
        {"behind an object", "橋を市場", {"h a sh i1", "o", "k a1 sh i2"}},
        {"which belongs to the next verb only", "橋を出市場", {"h a sh i1", "o", "k a", "i1 sh i2"}},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        EXPECT_EQ(speaker.Phonemes(), c.words) << c.why;
    }
}

TEST(Japanese, LongWordsAreKnownAsAWhole)
{
    analyzer::TestSpeaker::Texts sources = kSources;
    // The class rest is for the second parts of long words, which the vocabulary calls 後部.
    sources["tags.txt"] += "unknown = 34\nrest = 54\n";
    sources["connections.txt"] = "[connections]\nBOS/EOS = 0 0\n名詞,一般 = 0 0\n";
    // The last of these words differs from the first in its beginning and its accent, but both end
    // with ガカワイハ. ハワイコラ costs far more than the others, so a reading made of the beginning of one
    // long word and the end of another would win if it were allowed.
    sources["vocabulary.txt"] = "[parts of speech]\nBOS/EOS = any\n名詞 = noun\n名詞,一般,未知語 = unknown\n名詞,一般,後部 = rest\n"
                                "[words]\nラシガカワイハ 名詞,一般 10 = ラシガカ゠ワイハ\n橋 名詞,一般 10 = ハシ゠\n"
                                "ハワラシガカイ 名詞,一般 10\nカシーーイコラ 名詞,一般 10\nハワイコラ 名詞,一般 2000\n"
                                "コイガカワイハ 名詞,一般 20 = コイガカワ゠イハ\n";
    sources["trees.txt"] += "[tree 4]\nfeatures = key 0 text, before2 1 text, before 3 text, word 5 text, next 7 text, next2 9 text\ngiven key beside\n";
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, sources);
    EXPECT_EQ(speaker.Analyse("ラシガカワイハ"), 0u);
    // Two syllables and five, with the accent behind カ still where the whole word has it.
    EXPECT_EQ(speaker.Phonemes(), (std::vector<std::string>{"r a sh i1", "g a1 k a1 w a2 i4 h a4"})) << "in two parts";
    EXPECT_EQ(speaker.Analyse("コイガカワイハ"), 0u);
    // The accent belongs to the whole word: here the shared part falls behind ワ, one syllable
    // later than above.
    EXPECT_EQ(speaker.Phonemes(), (std::vector<std::string>{"k o i1", "g a1 k a1 w a1 i2 h a4"})) << "the same second part with another accent";
    EXPECT_EQ(speaker.Analyse("橋ラシガカワイハ"), 0u);
    // 橋 and the two parts of the long word.
    EXPECT_EQ(speaker.utterance.m_words.m_count, 3u);
    EXPECT_EQ(speaker.Analyse("ハワイコラ"), 0u);
    // ハワ begins one of the long words and イコラ ends another, but the two must not meet.
    EXPECT_EQ(speaker.utterance.m_words.m_count, 1u) << "parts of two others make no word";
}

TEST(Japanese, WordsKnowTheirPlaceInTheSentence)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, kSources);
    // Cuts the text of each word out of the sentence by its place, so the result shows the
    // spelling that was written and not the reading. A place behind the end would make substr
    // throw.
    const auto sources = [&](const char* text) {
        EXPECT_EQ(speaker.Analyse(text), 0u);
        std::string all;
        for (const frontend::CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
            all += speaker.front.GetSentence().substr(static_cast<std::size_t>(word->m_source.m_begin), static_cast<std::size_t>(word->m_source.m_end - word->m_source.m_begin)) + " ";
        return all;
    };
    // The mark 々 is read as a second 子, but the word still covers what was written.
    EXPECT_EQ(sources("橋が子々は"), "橋 が 子々 は ");
    EXPECT_EQ(sources("橋,20が"), "橋 20 が ") << "a pattern writes 子子 for 20";
    // The same number stands twice, so a search for its text alone would not tell the two places
    // apart.
    EXPECT_EQ(sources("橋が30は30が橋"), "橋 が 30 は 30 が 橋 ");
    // The words behind the bracket must keep their own places although the text in it is skipped.
    EXPECT_EQ(sources("子は橋（はし）が子は"), "子 は 橋 が 子 は ") << "nobody says the bracket";
}

TEST(Japanese, NothingSilencesTheRest)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, kSources);
    // Among them are a character of four bytes in UTF-8, a repeat mark, a script and a sign that
    // the tables lack, Latin letters that give no syllable, and kana that can't stand alone.
    for (const std::string unknown : {"鱻", "𠮷", "々", "Ж", "♨", "xyz", "ー", "ッ"})
    {
        // At both ends, so that each is tried with nothing in front of it and with nothing behind
        // it; 々 then has nothing to repeat.
        EXPECT_EQ(speaker.Analyse(unknown + "は橋は" + unknown), 0u) << unknown;
        const std::vector<std::string> words = speaker.Phonemes();
        // Only 橋 is looked for, as what becomes of the unknown characters themselves is left open.
        EXPECT_NE(std::ranges::find(words, "h a sh i1"), words.end()) << unknown;
    }
    std::string many;
    // 256 characters, one more than a byte can count, and 768 bytes in UTF-8.
    for (int i = 0; i < 256; ++i)
        many += "鱻";
    EXPECT_EQ(speaker.Analyse(many), 0u);
    // Has to stop the test if it fails, since the next line reads the first word.
    ASSERT_EQ(speaker.utterance.m_words.m_count, 1u);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_text, many);
}

TEST(Japanese, PausesAndLabels)
{
    analyzer::TestSpeaker::Texts sources = kSources;
    // "_" forbids a pause and "," asks for one. The first row goes by the end of the word, so it
    // fits から in front of 端.
    sources["trees.txt"] += "[tree 4]\nfeatures = key 0 text, word 5 text, next 7 text, ending 12 text\ngiven key pause\nending ら, next 端 = \"_\"\nword は, next 端 = \",\"\n";
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, sources);
    // Gives one digit for the break behind each word, then the numbers of m_aps and m_ips. "0200 2
    // 1" is four words with a break of 2 behind the second.
    const auto breaks = [&](const char* text) {
        EXPECT_EQ(speaker.Analyse(text), 0u);
        std::string marks;
        for (const frontend::CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
            marks += std::to_string(word->m_break);
        return marks + " " + std::to_string(speaker.utterance.m_aps.m_count) + " " + std::to_string(speaker.utterance.m_ips.m_count);
    };
    EXPECT_EQ(breaks("橋が橋が"), "0000 1 1");
    // The pause comes from the row for the class from in tree 1, which から has and が lacks.
    EXPECT_EQ(breaks("橋から橋が"), "0200 2 1") << "as the tree wants";
    // Tree 1 would pause here as above, but the row of tree 4 for this pair overrules it.
    EXPECT_EQ(breaks("橋から端が"), "0000 1 1") << "but not in front of this word";
    EXPECT_EQ(breaks("橋は端が"), "0200 2 1") << "always in front of it";
    // The comma is no word of its own: four digits remain, and the break lies on the が in front of
    // it.
    EXPECT_EQ(breaks("橋が,橋が"), "0200 2 1") << "a comma";

    const std::vector<std::string> labels = speaker.Speak("橋から橋");
    // A silence at each end, four phonemes for each 橋, four for から and one pause between them make
    // 15.
    ASSERT_EQ(labels.size(), 15u);
    EXPECT_EQ(labels[0], "x^x-sil+h=a0/A:x_x_x@x_x&x/B:x-x-x/F:x-x/G:x+x/H:x=x=x/I:x");
    EXPECT_EQ(labels[3], "h^a0-sh+i1=k/A:2_2_1@4_1&2/B:2-0-2/F:0-1/G:2+1/H:2=1=1/I:0");
    // The pause follows the nine labels of the silence, 橋 and から. Like the silence at the start,
    // it has x in all fields from A on.
    EXPECT_EQ(labels[9], "r^a4-pau+h=a0/A:x_x_x@x_x&x/B:x-x-x/F:x-x/G:x+x/H:x=x=x/I:x");
}

TEST(Japanese, PausesWhereABlankPartsPhrases)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, kSources);
    struct Case { const char* why; const char* text; std::uint32_t phrases; };
    // 市場の橋 has 12 bytes and may be parted from what follows, while 市場 and 橋が have 6 each and stay
    // together. With が at its end the long run doesn't help, since a particle may not end a phrase
    // at a blank. ♪ and ・ are neither blanks nor emoji.
    constexpr Case kCases[] = {
        {"phrases", "市場の橋 市場が", 2},
        {"... with a wide blank", "市場の橋　市場が", 2},
        {"short words are one phrase", "市場 橋が", 1},
        {"nothing begins with a particle", "市場の橋 が橋が", 1},
        {"a particle goes on", "市場の橋が 市場が", 1},
        {"loose figures", "市場の橋 20 橋が", 1},
        {"an emoji parts any", "橋🍺橋が", 2},
        {"... but not in front of a particle", "橋🍺が", 1},
        {"other signs", "市場の橋♪・市場が", 1},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        // A pause adds one to this count, so 1 means that none was set.
        EXPECT_EQ(speaker.utterance.m_aps.m_count, c.phrases) << c.why;
    }
}

TEST(Japanese, PhrasesAreLongSinceTheLastPause)
{
    analyzer::TestSpeaker::Texts sources = kSources;
    // The last row wants a pause behind a particle if the word two places back is a particle too.
    sources["trees.txt"] = "[tree 1]\nfeatures = question 0 number, key 1 text, tag-2 4 tag, tag 6 tag\nquestion 0, key @@@edge=0|@@@edge=1|@@@edge=2|@@@edge=O = 1 1 1\n"
                           "question 1, tag particle, tag-2 particle = 0.1 5 1\n";
    analyzer::TestSpeaker speaker(LANGUAGE_ja_JP, sources);
    const auto pauses = [&](const char* text) {
        EXPECT_EQ(speaker.Analyse(text), 0u);
        return speaker.utterance.m_aps.m_count;
    };
    // The second が has the first one two places back, so the pause comes there.
    EXPECT_EQ(pauses("橋が橋が橋"), 2u);
    // The same が has the same word two places back, but the comma lies between them and the row
    // must not fit; otherwise there would be 3.
    EXPECT_EQ(pauses("橋が,橋が橋"), 2u) << "at the comma only";
}
