/*
 * Looks words up in a small set of dictionaries that is written from kPronunciations and loaded
 * from memory. One test checks hits and misses; the others damage the files, where a load may be
 * refused, but after one that succeeds the lookups must still run without harm.
 */
#include "korean/text/pronunciation/dictionaries.h"

#include "datakit/hostile.h"
#include "korean/text/codes/fst.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/pronunciation/test_pronunciations.h"

#include <span>
#include <vector>

namespace qlv::korean {

namespace {

// In droppedH each entry gives the final, what becomes of it, and its contexts as a left and a
// right phone: "*o" fits any phone before the final and an o behind the ㅎ.
const datakit::Pronunciations kPronunciations = {
    .words = {{"활동_NCA", "hwaLfoO"}, {"%_SU", "p^s_/"}, {"kbs_F", "keibies_"}},
    .counters = {{"개", 1}, {"kg", 2}, {"호_NBU", 3}},
    .insertedN = {{"일_NCN", 1}},
    .droppedH = {{'N', 'n', {"^W", "*o"}}, {'L', 'r', {"aW"}}},
};

}

TEST(PronunciationDictionaries, Answer)
{
    CLoadedPronunciations loaded(kPronunciations);
    EXPECT_EQ(GetPsymFromDict("활동"_ks, pos::NCA), "hwaLfoO");
    EXPECT_FALSE(GetPsymFromDict("활동"_ks, pos::NCN));
    EXPECT_EQ(GetPsymFromDict("KBS", pos::F), "keibies_");
    EXPECT_EQ(GetPronNBUFeature("개"_ks), 1);
    EXPECT_EQ(GetPronNBUFeature("호"_ks), 0);
    EXPECT_EQ(GetPronInsNdata("일"_ks, pos::NCN), 1);
    EXPECT_LE(GetPronInsNdata("일"_ks, pos::NBU), 0);
    struct Case { int speaker; const char* phones; char result; };
    // "^NW" fits the exact context and "aNo" the one with '*', while "aNW" fits neither. M has no
    // group, speaker 99 is out of range, and "^N" is one phone short.
    constexpr Case kCases[] = {{0, "^NW", 'n'}, {0, "aNW", 0}, {0, "aNo", 'n'}, {0, "aLW", 'r'}, {0, "aMW", 0}, {1, "^NW", 0}, {99, "^NW", 0}, {0, "^N", 0}};
    for (const Case& c : kCases)
        EXPECT_EQ(GetPronDelHdata(c.speaker, c.phones), c.result) << c.speaker << c.phones;
}

TEST(PronunciationDictionaries, SurviveDamagedFiles)
{
    const datakit::KoreanFiles sound = datakit::WritePronunciations(kPronunciations);
    // One file is damaged at a time, the others stay sound.
    for (const auto& [name, bytes] : sound)
        datakit::AttackLoader(bytes, [&](std::span<const std::byte> damaged) {
            datakit::KoreanFiles files = sound;
            files[name].assign(damaged.begin(), damaged.end());
            if (LoadPronData(datakit::InMemory(files)))
            {
                GetPsymFromDict("활동"_ks, pos::NCA);
                GetPsymFromDict("%", pos::SU);
                GetPronNBUFeature("kg");
                GetPronInsNdata("일"_ks, pos::NCN);
                GetPronDelHdata(0, "aLW");
                UnLoadPronData();
            }
        });
    // Each successful load was unloaded and a refused one leaves nothing, so no word may be found
    // now.
    EXPECT_FALSE(GetPsymFromDict("활동"_ks, pos::NCA));
}

// A damaged trie may claim as many keys as a number can hold.
TEST(PronunciationDictionaries, RefuseTooManyKeys)
{
    std::vector<FstCell> cells(201);
    cells['a'] = {'a' | 0xFFFFFFu << 8, 200};
    cells[200] = {0, kNoEntry};
    datakit::KoreanFiles files = datakit::WritePronunciations(kPronunciations);
    const auto trie = std::as_bytes(std::span(cells));
    files["pron_new.FST"].assign(trie.begin(), trie.end());
    EXPECT_EQ(LoadPronData(datakit::InMemory(files)), 0);
}

}
