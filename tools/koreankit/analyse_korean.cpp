// Shows what the Korean concatenative engine makes of a text, stage by stage:
//
//     analyse-korean FOLDER "나는 3시에 학교에 간다."
//
// FOLDER holds the engine's dictionaries. Without a text it reads the standard input. An
// eojeol's analyses stand behind the morphemes that were chosen from them.
#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/tables.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/sentence/sentences.h"
#include "korean/text/sentence/text_analysis.h"
#include "korean/text/types/reading_modes.h"

#include <cstdio>
#include <iostream>
#include <iterator>
#include <string>

using namespace qlv;
using namespace qlv::korean;
using datakit::Utf8;

namespace {

// Writes the tags one behind the other: ids 3 and 5 with the values 1 and 0 give "<3=1><5=0>". An
// empty list gives an empty text, so callers put the result before a word without a test.
std::string TagsOf(const CtrlTagList& tags)
{
    std::string text;
    for (const CtrlTagNode& tag : tags)
        text += "<" + std::to_string(tag.id) + "=" + std::to_string(tag.value) + ">";
    return text;
}

// The general mode stays unsaid, so a colon appears only where a word has another mode.
std::string ModeOf(char mode) { return mode == mode::General ? std::string() : std::string(":") + mode; }

void ShowTokens(const SentenceInWork& sentence)
{
    std::printf("sentence   %s\ntokens    ", Utf8(sentence.text).c_str());
    // The texts behind c_str() are temporaries that live until printf returns, so the calls have
    // to stay inside its argument list.
    for (const TokenNode* t = sentence.tokens.head(); t; t = t->next)
        std::printf(" %s%s/%c%s%s", TagsOf(t->controlTags).c_str(), Utf8(t->text).c_str(), t->charClass, ModeOf(t->mode).c_str(),
                    t->blankSize != 0 ? " _" : "");
    std::printf("\n");
}

// The morphemes lie in one buffer, each closed by a zero, and nothing marks the end of the last.
// So the tags drive the loop, and there must be a text for each of them.
std::string TextOf(const Candidate& candidate)
{
    std::string text;
    const char* morph = candidate.morphs;
    for (const std::uint8_t tag : candidate.tags)
    {
        const std::string_view tg = morph;
        text += (text.empty() ? "" : "+") + Utf8(tg2ks(tg)) + "/" + TagName[tag];
        // Steps over the text and its zero: a morpheme of 4 bytes moves the pointer by 5.
        morph += tg.size() + 1;
    }
    return text;
}

// The morphemes of all eojeols are in one flat list, in the order of the eojeols. One index runs
// through it and never goes back, while a second one counts the eojeols to find their analyses.
void ShowMorphemes(const SentenceInWork& sentence)
{
    std::size_t at = 0, number = 0;
    for (const KomaInput& eojeol : sentence.eojeols)
    {
        std::string chosen;
        // Compares addresses, not contents, so eojeol must stay a reference into sentence.eojeols;
        // a copy would match no morpheme. An eojeol without morphemes leaves the index where it is
        // and shows nothing behind the "=".
        for (; at < sentence.morphs.size() && sentence.morphs[at].input == &eojeol; ++at)
        {
            const TaggedMorph& morph = sentence.morphs[at];
            chosen += (chosen.empty() ? "" : "+") + Utf8(morph.text) + "/" + std::string(morph.tag);
            if (morph.inflectionKind != 0)
                chosen += "(" + std::to_string(morph.inflectionKind) + "," + std::to_string(morph.inflectionRule) + ")";
        }
        std::printf("eojeol     %s%s%s = %s\n", TagsOf(eojeol.feature.controlTags).c_str(), Utf8(eojeol.text).c_str(),
                    ModeOf(eojeol.feature.mode).c_str(), chosen.c_str());
        // There may be fewer results than eojeols; those beyond the end show only their chosen
        // morphemes.
        if (number < sentence.tagger->results.size())
            for (const Candidate& candidate : sentence.tagger->results[number])
                std::printf("             %s\n", TextOf(candidate).c_str());
        ++number;
    }
}

// Each eojeol with its head's number; "-" marks those that are spoken in one go with the next.
void ShowTree(const SentenceInWork& sentence)
{
    std::printf("heads     ");
    for (const EojeolNode& node : sentence.elist)
    {
        std::string text;
        for (const ElistMorph& morph : node.morphs)
            text += Utf8(morph.text);
        // Indexes count from 0 but are shown from 1: a word at index 0 with its head at index 2
        // ends in ">3". A word without a head gets no arrow.
        std::printf(" %d:%s%s", node.index + 1, text.c_str(), node.parserStatus == -1 ? "-" : "");
        if (node.head)
            std::printf(">%d", node.head->index + 1);
    }
    std::printf("\n");
}

// The callback that main gives to TextAnalysis. Any stage but these three prints nothing.
void Show(Stage stage, const SentenceInWork& sentence)
{
    if (stage == Stage::Tokens)
        ShowTokens(sentence);
    else if (stage == Stage::Morphemes)
        ShowMorphemes(sentence);
    else if (stage == Stage::Parsed)
        ShowTree(sentence);
}

// A word by its number and the tags before it, and a phone with the part of speech that gave
// it where that changes.
void ShowUnits(const UPList& phrases)
{
    for (const UPPhrase& phrase : phrases)
    {
        std::printf("phrase    ");
        // Values that stand for nothing seen yet, set anew for each phrase, so that its first word
        // shows its tags again.
        int word = 0, pos = -1;
        const UPEojeol* entry = nullptr;
        for (const UPUnit& unit : phrase.units)
        {
            // Several words can come from one entry; its tags are shown only before the first of
            // them.
            if (unit.word != word)
                std::printf(" %s%d:", unit.entry != entry ? TagsOf(unit.entry->controlTags).c_str() : "", unit.word);
            entry = unit.entry;
            // The range check also guards the index into PosName. A code outside it prints no name
            // but is still remembered below, so the codes 5, 0, 5 name the part of speech twice.
            if (unit.posCode != pos && unit.posCode > 0 && unit.posCode < pos::Count)
                std::printf("%s·", PosName[unit.posCode]);
            word = unit.word;
            pos = unit.posCode;
            std::printf("%c", unit.letter);
        }
        // A phrase may have no units and only carry tags. It must then have at least one entry,
        // since front() needs one.
        if (phrase.units.empty())
            std::printf(" %s", TagsOf(phrase.entries.front().controlTags).c_str());
        if (phrase.pauseBefore != 0 || phrase.pauseAfter != 0)
            std::printf("  pauses %d, %d ms", phrase.pauseBefore, phrase.pauseAfter);
        std::printf("\n");
    }
}

}

int main(int argc, char** argv)
{
    if (argc < 2 || argc > 3)
    {
        std::fprintf(stderr, "usage: analyse-korean FOLDER [TEXT]\n");
        return 2;
    }
    // Stops at the first of the three that fails, so the message can't tell which one it was.
    if (!LoadKTaggerEngine(FilesIn(argv[1])) || !LoadParserEngine(FilesIn(argv[1])) || !LoadPronData(FilesIn(argv[1])))
    {
        std::fprintf(stderr, "%s: dictionaries are missing or damaged\n", argv[1]);
        return 1;
    }
    const std::string text = argc == 3 ? argv[2] : std::string(std::istreambuf_iterator<char>(std::cin), {});
    TTSThread engine;
    InitTextData(engine, KsOfHost(text), 0, /*areTagsEnabled=*/true);
    UPList units;
    // The engine keeps its place in the text between calls, and each round shows one result. Done
    // ends the loop before anything is printed for it.
    for (TextResult result; (result = TextAnalysis(engine, units, Show)) != TextResult::Done;)
    {
        // An unreadable result still shows its class, with a note.
        std::printf("class      %c%s\n", engine.sentenceClass, result == TextResult::Unreadable ? ", nothing to read" : "");
        ShowUnits(units);
    }
}
