/*
 * Pins the phones that Latin words are read with. Spelling, the rules and the plural are each
 * called directly with a table of inputs and expected phones. ReadEnglish, which chooses between
 * dictionary, rule and spelling, needs loaded pronunciations and a word linked to what stands
 * before it. A last run feeds random words to the rules.
 */
#include "korean/text/pronunciation/foreign_words.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/pronunciation/test_pronunciations.h"
#include "korean/text/types/reading_modes.h"

#include <random>

namespace qlv::korean {

TEST(ForeignWords, AreSpelled)
{
    struct Case { const char* word; const char* phones; };
    // Hyphen and digit add nothing: A-1 is read like A alone. No letters give no phones.
    constexpr Case kCases[] = {
        {"LG", "eLj+"}, {"CNN", "xieneN"}, {"IBM", "aibieM"}, {"HTML", "eicitiemeL"}, {"KAIST", "kei/ei/ai/ex_/ti"},
        {"WWW", "f^b_Lryu/f^b_Lryu/f^b_Lryu"}, {"GIF", "j+/ai/ep_"}, {"A-1", "ei"}, {"", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SpellEnglish(c.word), c.phones) << c.word;
    // f^b_Lryu has 8 phones; 36 of them and 35 slashes between make 288 + 35 = 323.
    EXPECT_EQ(SpellEnglish(std::string(36, 'W')).size(), 323u);
}

TEST(ForeignWords, AreReadByRule)
{
    struct Case { const char* word; const char* phones; };
    constexpr Case kCases[] = {{"CHIEF", "c+P"}, {"CYBER", "xaib^"}, {"BANNER", "b@n^"}, {"POND", "poNd_"}, {"STEM", "s_teM"}, {"FRONT", "p_r^Nt_"}, {"KICK", "kiK"}, {"GATHER", "g@d^"}, {"SHIRTS", "sy^c_"},
                                {"QUICHE", "kisi"}, {"PETROV", "pet_rop_"}, {"GOOGLE", "gug_L"}, {"SHINING", "sainiO"}, {"WHISKER", "+s_k^"}};
    for (const Case& c : kCases)
        EXPECT_EQ(TranslateEnglish(c.word), c.phones) << c.word;
}

TEST(ForeignWords, TakeAPlural)
{
    struct Case { const char* word; const char* plural; };
    // The last sound decides: d_ and t_ are replaced by j_ and c_, while T stays and c_ follows
    // it. Behind x_ a vowel is put in, and an empty word stays empty.
    constexpr Case kCases[] = {{"buK", "buKx_"}, {"k@T", "k@Tc_"}, {"kad_", "kaj_"}, {"s_keit_", "s_keic_"}, {"s_teik_", "s_teik_x_"}, {"baKx_", "baKx_ij_"}, {"ka", "kaj_"}, {"", ""}};
    for (const Case& c : kCases)
    {
        std::string phones = c.word;
        AppendS(phones);
        EXPECT_EQ(phones, c.plural);
    }
}

TEST(ForeignWords, AreLookedForFirst)
{
    const CLoadedPronunciations loaded({.words = {{"card_F", "kad_"}, {"book_F", "buK"}, {"km_SU", "kiLromit^"}}});
    const auto read = [](std::string_view text, char mode = mode::General) {
        ElistMorph number, more, word;
        number.pos = pos::NN;
        number.readingClass = '0';
        more.text = "여"_ks;
        more.prev = &number;
        // One character before the word links it to the number itself, two put 여 between them, and
        // none leaves it without a number. That is why 5km finds the unit and km is spelled.
        const std::size_t before = text.find_first_not_of("5+");  // "5+": 5여
        word.text = text.substr(before);
        word.prev = before == 0 ? nullptr : before == 1 ? &number : &more;
        return ReadEnglish(word, mode);
    };
    EXPECT_EQ(read("Card"), "kad_");
    EXPECT_EQ(read("cards"), "kaj_");
    EXPECT_EQ(read("books"), "buKx_");
    EXPECT_EQ(read("5km"), "kiLromit^");
    EXPECT_EQ(read("5+km"), "kiLromit^");
    EXPECT_EQ(read("km"), "keieM");
    EXPECT_EQ(read("Pond"), "poNd_");
    EXPECT_EQ(read("POND"), "pioeNdi");
    EXPECT_EQ(read("CardPond"), "kad_poNd_");
    EXPECT_EQ(read("eCard"), "ikad_");
    EXPECT_EQ(read("Wallet"), "w^LreT");
    EXPECT_EQ(read("x", mode::Arithmetic), "gopagi");
}

TEST(ForeignWords, SurviveAnyLetters)
{
    // The fixed seed gives the same words in each run, of 1 to 20 characters from the 31 below.
    std::mt19937 random(1);
    for (int run = 0; run < 20'000; ++run)
    {
        std::string word;
        for (int i = static_cast<int>(random() % 20); i >= 0; --i)
            word += "ABCDEFGHIJKLMNOPQRSTUVWXYZ'-. 1"[random() % 31];
        const std::string phones = TranslateEnglish(word);
        EXPECT_EQ(phones.find_first_not_of("gndrmbsjcktphqfvxzKNTLMPOa@^eou_i%+yw"), phones.npos) << word << " " << phones;
    }
}

}
