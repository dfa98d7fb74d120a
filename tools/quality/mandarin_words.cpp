// Shows how Mandarin text is cut and read: for each line of the input a line of words, each
// as text/part of speech/syllables, with a tab between.
//
//     echo 研究生命的起源 | build/tools/quality/mandarin-words
#include "mandarin/analysis/sentence.h"
#include "mandarin/gbk.h"

#include <iostream>
#include <string>

using namespace qlv::mandarin;

int main()
{
    CHINESE_Context context;
    CHINESE_InfoLab table;
    for (std::string line; std::getline(std::cin, line);)
    {
        CHINESE_ProcessLingAnal(context, Gbk(line), table);
        for (const CHINESE_WordRecord& word : context.words)
            std::cout << (&word == &context.words.front() ? "" : "\t") << Utf8(word.text) << '/' << word.pos << '/' << word.syllables;
        std::cout << '\n';
    }
}
