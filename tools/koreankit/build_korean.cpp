// build-korean SOURCES GENERATED PACKAGES OUTPUT: writes the dictionaries of the Korean
// concatenative engine. SOURCES is data/korean, GENERATED what its generate.py has written;
// PACKAGES holds what its packages.txt lists.
#include "datakit/korean/spacing.h"
#include "datakit/files.h"
#include "koreankit/grammar_source.h"
#include "koreankit/morphology_source.h"
#include "koreankit/pronunciation_source.h"
#include "koreankit/training.h"

#include <filesystem>
#include <fstream>
#include <iostream>

using namespace qlv;

namespace {

// Lines of the form "text, tab, weight".
std::vector<datakit::SpacedLine> ReadSpacedText(const std::filesystem::path& path)
{
    std::ifstream file(path);
    std::vector<datakit::SpacedLine> lines;
    // The text runs up to the tab, so it may hold spaces; ignore() then drops the line break,
    // which would otherwise begin the next text. "a b", a tab and 2.5 give the text "a b" with the
    // weight 2.5.
    for (datakit::SpacedLine line; std::getline(file, line.text, '\t') && file >> line.weight; file.ignore())
        lines.push_back(line);
    // A clean end is reached when getline finds nothing more. A file that can't be opened, or a
    // weight that isn't a number, stops the loop without reaching the end and throws here.
    if (!file.eof())
        throw std::runtime_error(path.string() + " isn't made of text and weights");
    return lines;
}

// A name may contain a folder, as "table/smsdb.dat" does; Build creates that folder before the
// first call.
void Write(const datakit::KoreanFiles& files, const std::filesystem::path& folder)
{
    for (const auto& [name, bytes] : files)
        datakit::SaveFile(folder / name, bytes);
}

// Compiles the morphology first, since the pronunciations and the grammar are both built against
// it. These sources are all read before the first file is written, so an error in them leaves the
// output folder as it was.
void Build(const std::filesystem::path& sources, const std::filesystem::path& generated, const std::filesystem::path& packages,
           const std::filesystem::path& output)
{
    const auto read = [&](const char* name) { return datakit::LoadFile(sources / name); };
    const koreankit::MorphologySources texts = koreankit::LoadMorphologySources(sources, packages);
    koreankit::CompiledMorphology compiled = koreankit::CompileMorphology(texts);
    const datakit::Pronunciations pronunciations = koreankit::CompilePronunciations({
        .words = read("pronunciation/words.txt"),
        .compounds = read("pronunciation/compounds.txt"),
        .signs = read("pronunciation/signs.txt"),
        .counters = read("pronunciation/counters.txt"),
        .linking = read("pronunciation/linking.txt"),
        .pauses = read("pronunciation/pauses.txt"),
        .english = read("pronunciation/english.txt"),
        .englishWords = datakit::LoadFile(generated / "english.txt"),
        .sinoKorean = texts.general.sinoKorean,
    }, compiled.morphology);
    const datakit::ParserTables grammar = koreankit::CompileGrammar({
        .categories = read("grammar/categories.txt"),
        .rules = read("grammar/rules.txt"),
        .meanings = read("grammar/meanings.txt"),
        .frames = read("grammar/frames.txt"),
        .sinoKorean = texts.general.sinoKorean,
    }, compiled.morphology);
    // Works on compiled in place, so it has to come before WriteMorphology, which would otherwise
    // write the dictionaries without what is learned here.
    koreankit::LearnProbabilities(compiled, read("morphology/text.txt"));

    // Creates the output folder as well, if need be.
    std::filesystem::create_directories(output / "table");
    Write(datakit::WriteMorphology(compiled.morphology), output);
    Write(datakit::WritePronunciations(pronunciations), output);
    Write(datakit::WriteParserTables(grammar), output);
    Write({{"table/smsdb.dat", datakit::CountSpacing(ReadSpacedText(generated / "spacing.txt"))}}, output);
}

}

int main(int argc, char** argv)
try
{
    // The program's name and four folders make 5. Wrong usage returns 2, a failed build 1.
    if (argc != 5)
    {
        std::cerr << "usage: build-korean SOURCES GENERATED PACKAGES OUTPUT\n";
        return 2;
    }
    Build(argv[1], argv[2], argv[3], argv[4]);
}
catch (const std::exception& error)
{
    // Errors thrown anywhere in Build end up here, so its steps need no handling of their own.
    std::cerr << "build-korean: " << error.what() << "\n";
    return 1;
}
