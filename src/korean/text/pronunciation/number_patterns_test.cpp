#include "korean/text/pronunciation/number_patterns.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/counted_numbers.h"
#include "korean/text/pronunciation/test_pronunciations.h"
#include "korean/text/types/reading_modes.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

// The class that the pronunciation stage gives to a morpheme.
char ClassOf(const ElistMorph& morph, std::string_view text)
{
    if (morph.pos == pos::F)
        return 'E';
    if (morph.pos == pos::NN)
        return IsTwoBytes(morph.text[0]) ? 'N' : text.find('.') != text.npos ? '2' : text.find(',') != text.npos ? '1' : '0';
    return morph.pos >= pos::SC && morph.pos <= pos::SY && morph.pos != pos::SU ? morph.text[0] : 'K';
}

// Eojeols with their morphemes, as "12_NN+:_SY+30_NN 끝_NCN".
Elist ElistOf(std::string_view sentence)
{
    Elist elist(1);
    while (!sentence.empty())
    {
        const std::size_t bar = sentence.find('_'), end = std::min(sentence.find_first_of("+ ", bar), sentence.size());
        ElistMorph& morph = elist.back().morphs.emplace_back();
        morph.text = Ks(sentence.substr(0, bar));
        morph.pos = GetPosID(sentence.substr(bar + 1, end - bar - 1));
        morph.readingClass = ClassOf(morph, morph.text);
        morph.eojeol = static_cast<int>(elist.size()) - 1;
        morph.pronunciationFeature = morph.pos == pos::NBU ? GetPronNBUFeature(morph.text) : 0;
        if (end < sentence.size() && sentence[end] == ' ')
            elist.emplace_back();
        sentence.remove_prefix(std::min(end + 1, sentence.size()));
    }
    LinkMorphs(elist);
    return elist;
}

// The phones of the sentence's numbers and of what is read with them, as the pronunciation
// stage asks for them.
std::string PhonesOf(std::string_view sentence, int speaker = 0, char mode = mode::General)
{
    Elist elist = ElistOf(sentence);
    for (std::size_t e = 0; e < elist.size(); ++e)
        for (ElistMorph& m : elist[e].morphs)
        {
            if (m.phones || m.readingClass < '0' || m.readingClass > '3')
                continue;
            ElistMorph* const behind = e + 1 < elist.size() ? elist[e + 1].firstMorph() : nullptr;
            if (!ReadNumberPattern(speaker, m, mode, m.prevInSentence, behind))
                m.phones = ReadNumber(speaker, m, m.prevInSentence, m.nextInSentence, mode);
        }
    std::string phones;
    for (const EojeolNode& node : elist)
        for (const ElistMorph& m : node.morphs)
            phones += " " + m.phones.value_or("-");
    return phones.substr(1);
}

const datakit::Pronunciations& Counters()
{
    static const datakit::Pronunciations kCounters = {
        .counters = {{"개", 1}, {"명", 1}, {"번째", 1}, {"대", 1}, {"시", 1}, {"번", 1}, {"번+출구", 4}, {"번호+번_NBU", 4}, {"우승+번_NBU", 1}, {"/+정도", 4}, {"호실_NBU", 3}, {"TV-", 2}}};
    return kCounters;
}

struct Case
{
    const char* sentence;
    const char* phones;
};

}

TEST(NumberPatterns, ReadExpressionsWhole)
{
    const CLoadedPronunciations loaded(Counters());
    constexpr Case kCases[] = {
        // times
        {"12_NN+:_SY+30_NN", "y^Lfu si/ saMsiPvuN"},
        {"09_NN+:_SY+30_NN", "ahoP si/ saMsiPvuN"},
        {"12_NN+:_SY+00_NN", "y^Lfu si "},
        {"00_NN+:_SY+00_NN", "y^O si "},
        {"10_NN+:_SY+30_NN+:_SY+05_NN", "y^L si/ saMsiP buN/ oco"},
        {"12_NN+:_SY+75_NN", "sibi d@/ ciLxibo"},
        // dates
        {"2010_NN+._SY+12_NN+._SY+25_NN", "ic^NsiP ny^N/ sibi w^L/ isiboiL"},
        {"25_NN+._SY+12_NN+._SY+2010_NN", "ic^NsiP ny^N/ sibi w^L/ isiboiL"},
        {"24_NN+._SY+12_NN+._SY+25_NN", "isiPsa ny^N/ sibi w^L/ isiboiL"},
        {"12_NN+/_SY+25_NN+/_SY+2010_NN", "ic^NsiP ny^N/ sibi w^L/ isiboiL"},
        {"12_NN+/_SY+25_NN", "sibi w^L/ isiboiL"},
        {"3_NN+/_SY+4_NN+~_SD", "saM w^L/ saiL -"},
        {"3_NN+/_SY+4_NN+~_SD+5_NN", "saM w^L/ sa - oiL"},
        // scores, fractions, ranges
        {"3_NN+/_SY+4_NN", "saM w^L/ saiL"},
        {"100_NN+/_SY+200_NN", "ib@K bune/ b@K"},
        {"1_NN+/_SY+2_NN+컵_NBU", "i bune/ iL -"},
        {"1_NN+/_SY+3_NN 정도_NCN", "saM bune/ iL -"},
        {"3_NN+-_SD+2_NN+로_JCD 이기_PVG", "saM d@/ i - -"},
        {"3_NN+-_SD+2_NN 이기_PVG", "saM dasi/ i -"},
        {"3_NN+-_SD+2_NN 승리_NCA", "saM d@/ i -"},
        {"5_NN+/_SY+6_NN+에_JCD 만나_PVG", "o w^L/ yugiL - -"},
        {"1_NN+/_SY+3_NN+에_JCD 불과하_PAA", "saM bune/ iL - -"},
        {"3_NN+-_SD+4_NN+개_NBU", "se  ne -"},
        {"1_NN+~_SD+2_NN+명_NBU", "haN  du -"},
        {"3_NN+~_SD+5_NN+명_NBU", "se my^Oes^/ das^T -"},
        {"10_NN+-_SD+20_NN+명_NBU", "siP es^/ isiP -"},
        {"1998_NN+-_SD+99_NN+년_NBU", "c^N/gub@K/gusiPpaL es^/ gusiPgu -"},
        // codes
        {"02_NN+-_SD+123_NN+-_SD+4567_NN", "goO/i ; iL/i/saM e; sa/o/yuK/ciL"},
        {"123_NN+-_SD+4567_NN", "iL/i/saM e; sa/o/yuK/ciL"},
        {"123_NN+-_SD+4567_NN+~_SD+8_NN", "iL/i/saM e; sa/o/yuK/ciL es^/ paL"},
        {"800101_NN+-_SD+1234567_NN", "paLgoOgoO/iLgoO/iL ; iL/i/saM/sa/o/yuK/ciL"},
        {"1_NN+._SY+2_NN+._SY+3_NN", "iL z^M i z^M saM"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(PhonesOf(c.sentence), c.phones) << c.sentence;
}

TEST(NumberPatterns, ReadANumberByWhatStandsAround)
{
    const CLoadedPronunciations loaded(Counters());
    constexpr Case kCases[] = {
        {"3_NN+개_NBU", "se -"},
        {"3_NN+원_NBU", "saM -"},
        {"13_NN+시_NBU", "siPsaM -"},
        {"1_NN+번째_NBU", "c^T -"},
        {"302_NN+호실_NBU", "saMgoO/i -"},
        {"5_NN+번_NBU", "das^T -"},
        {"5_NN+번_NBU 출구_NCN", "o - -"},
        {"번호_NCN+는_JX 4829_NN", "- - sa/paL/i/gu"},
        {"번호_NCN+는_JX 4829_NN+개_NBU", "- - sac^N/paLb@K/isiPgu -"},
        {"번호_NCN 4829_NN+줄_NCN", "- sac^N/paLb@K/isiPgu -"},
        {"2_NN+대_NBU 1_NN+로_JCD", "i - iL -"},
        {"2_NN+대_NBU 24_NN+시간_NCN", "du - isiPsa -"},
        {"112_NN+명_NBU", "b@Kxibi -"},
        {"번호_NCN+는_JX 5_NN+번_NBU", "- - o -"},
        {"입구_NCN+는_JX 5_NN+번_NBU", "- - o -"},
        {"우승_NCA+은_JX 5_NN+번_NBU", "- - das^T -"},
        {"119_NN 구급차_NCN", "iL/iL/gu -"},
        {"112_NN+만_NN+원_NBU", "b@Kxibi - -"},
        {"007_NN+작전_NCN", "goOgoO/ciL -"},
        {"3.14_NN", "saMz^M/iL/sa"},
        {"A_F+4_NN", "- po"},
        {"mp_F+3_NN", "- x_ri"},
        {"1,234_NN+원_NBU", "c^N/ib@K/saMsiP/sa -"},
        {"5,000_NN+천_NN", " ob@OmaN"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(PhonesOf(c.sentence), c.phones) << c.sentence;
    EXPECT_EQ(PhonesOf("1_NN+2_NN+3_NN", 0, mode::Digits), "iL /i /saM");
    EXPECT_EQ(PhonesOf("(_SL+02_NN+)_SR+123_NN+-_SD+4567_NN", 0, mode::PhoneNumber), " goO/i ; iL/i/saM e; sa/o/yuK/ciL");
}

}
