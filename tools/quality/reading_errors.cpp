// reading-errors DICTIONARIES WORDS [N]: how many words our Korean engine reads as a
// dictionary says, and the first N that it doesn't.
//
// DICTIONARIES is a folder that build-korean wrote. WORDS has a line for each word, with tabs
// between the word, its tag, and how it is spoken, in Hangul.
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/tables.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "koreankit/reading.h"

#include <fstream>
#include <iostream>
#include <sstream>
#include <string>

using namespace qlv::korean;
using namespace qlv::koreankit;

int main(int argc, char** argv)
{
    if (argc < 3)
    {
        std::cerr << "usage: reading-errors DICTIONARIES WORDS [N]\n";
        return 2;
    }
    std::ifstream file(argv[2]);
    if (!file || !LoadKTaggerEngine(FilesIn(argv[1])) || !LoadParserEngine(FilesIn(argv[1])) || !LoadPronData(FilesIn(argv[1])))
    {
        std::cerr << "can't read " << (file ? argv[1] : argv[2]) << "\n";
        return 1;
    }
    const int shown = argc > 3 ? std::stoi(argv[3]) : 0;
    int words = 0, errors = 0;
    for (std::string line; std::getline(file, line); ++words)
    {
        std::istringstream fields(line);
        std::string word, tag, spoken;
        for (std::string* field : {&word, &tag, &spoken})
            std::getline(fields, *field, '\t');
        const std::string wanted = Comparable(PhonesOf(spoken)), found = Comparable(ReadText(word));
        if (wanted != found && ++errors <= shown)
            std::cout << word << " (" << tag << ") is " << spoken << ": " << wanted << ", not " << found << "\n";
    }
    std::cout << words << " words, " << errors << " read otherwise\n";
}
