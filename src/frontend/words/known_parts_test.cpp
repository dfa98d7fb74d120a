#include "frontend/words/known_parts.h"

#include "datakit/language.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv::frontend;

namespace {

CBlock BlockOf(const std::string& text) { return CBlock(std::as_bytes(std::span(text))); }

constexpr const char* kSmallParts =
    "[vowels]\na e i o u\n[endings]\ns = s\nar = a r 3\na or = u r\na er = e r 2\nera = e r a\n[first part]\n1 = 3\n[short first part]\n4 = 1\n"
    "[last part]\n1 =\n3 =\n[beginnings]\nver = v e r\n[behind beginnings]\n1 = 2\n[melting]\nr s = S\nS t = S T\n[inside words]\nk = g\nn n = m\n[voiced]\nn m\n[between]\ns = s\n[no parts]\nrike\n[words]\n";

std::string SmallParts()
{
    const qlv::datakit::Bytes words = qlv::datakit::PackG2PLexicon({{"-bil"}, {"-system"}, {"buss"}, {"sol-"}});
    return kSmallParts + std::string(reinterpret_cast<const char*>(words.data()), words.size());
}

// Each letter is a phoneme, and the first vowel has the stress.
struct FewWords : CKnownParts::IWords
{
    CKnownParts::Names Read(const std::string& word) const override
    {
        constexpr std::string_view kWords = " bil bilor flicka hotell kung kung- mus pension rike sol- stad system under verbila ";
        CKnownParts::Names names;
        if (kWords.find(' ' + word + ' ') == kWords.npos)
            return names;
        for (const char letter : word)
            if (letter != '-')
                names.emplace_back(1, letter);
        if (word == "verbila")
            names.back() += '1';
        for (std::string& name : names)
            if (word != "under" && word != "verbila" && std::string_view("aeiou").find(name) != std::string_view::npos)
            {
                name += word == "kung-" ? '4' : '1';
                break;
            }
        return names;
    }
};

std::string Sounds(const CKnownParts& parts, const std::string& word)
{
    std::string text;
    for (const std::string& name : parts.Read(word, FewWords()))
        text += name;
    return text;
}

}

TEST(KnownParts, ReadsWhatIsMadeOfKnownWords)
{
    CKnownParts parts;
    ASSERT_EQ(parts.Load(BlockOf(SmallParts())), 0u);
    struct Case { const char* why; const char* word; const char* names; };
    constexpr Case kCases[] = {
        {"an ending", "flickas", "fli1ckas"},
        {"in place of the last letter", "Flickor", "fli1ckur"},
        {"words of one syllable change their stress", "bilar", "bi3lar"},
        {"others don't", "pensionar", "pe1nsionar"},
        {"a doubled consonant", "mussar", "mu3sar"},
        {"no ending by itself", "ar", ""},
        {"nor one that would take the stressed letter", "verbilor", "verbi2lor"},
        {"two parts", "pensionsystem", "pe3nsionsystem"},
        {"with a sound between", "pensionssystem", "pe3nsionssystem"},
        {"a first sound that voiced ones change", "pensionkung", "pe3nsiongung"},
        {"and others don't", "pensionskung", "pe3nsionskung"},
        {"a last sound before voiced ones", "pensionunder", "pe3nsiomunder"},
        {"and an ending", "pensionsystemar", "pe3nsionsystemar"},
        {"a short part that others have, too", "solsystem", "so1lsystem"},
        {"one that none has", "muspension", ""},
        {"what never is a part", "pensionrike", ""},
        {"a first part that sounds otherwise in one syllable", "kungsystem", "ku1ngsystem"},
        {"three parts", "pensionsystempension", "pe3nsionsystempension"},
        {"a word that leans gets stress", "undersystem", "u3ndeSystem"},
        {"behind a beginning without stress", "verpension", "verpe2nsion"},
        {"sounds that melt", "verstad", "veSTa2d"},
        {"one syllable is left", "flicker", "fli2cker"},
        {"parts so short that they are a guess", "musbil", ""},
        {"unknown", "xylofon", ""},
        {"nothing", "", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Sounds(parts, c.word), c.names) << c.why;
    EXPECT_EQ(Sounds(parts, std::string(10'000, 's')), "") << "no hostile text takes long";

    for (const char* word : {"-bil", "buss", "sol-"})
        EXPECT_TRUE(parts.Has(word)) << word;
    for (const char* word : {"", "-", "bil", "bus", "busst", "sol", "zoo", "\n"})
        EXPECT_FALSE(parts.Has(word)) << word;
}

TEST(KnownParts, RefusesWhatMakesNoSense)
{
    struct Case { const char* why; const char* text; std::uint32_t line; };
    constexpr Case kCases[] = {
        {"nothing", "", 1},
        {"no words", "[vowels]\na\n", 3},
        {"a line without a section", "a = b\n[words]\n", 1},
        {"three things on the left", "[endings]\na e i = e\n[words]\n", 2},
        {"two stresses", "[last part]\n1 = 2 3\n[words]\n", 2},
    };
    for (const Case& c : kCases)
    {
        CKnownParts parts;
        EXPECT_EQ(parts.Load(BlockOf(c.text)), c.line) << c.why;
        EXPECT_FALSE(parts.IsLoaded()) << c.why;
    }
    // Cut anywhere, it loads or doesn't, and answers all the same.
    const std::string whole = SmallParts();
    for (std::size_t size = 0; size < whole.size(); ++size)
    {
        CKnownParts parts;
        parts.Load(BlockOf(whole.substr(0, size)));
        Sounds(parts, "pensionssystem");
        parts.Has("buss");
    }
}
