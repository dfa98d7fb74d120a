// Shows behind which words a text pauses: for each line of the input a line of words, each as
// first byte/end/0, 1 or 2 for the pause/part of speech/text, with a tab between.
//
//     echo "Hello, world." | word-pauses en_US build/voices/qlv_en_US.lng
#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "langkit/language_folders.h"

#include <algorithm>
#include <iostream>
#include <string>

using namespace qlv;
using namespace qlv::frontend;

int main(int argc, char** argv)
{
    if (argc != 3)
    {
        std::cerr << "usage: word-pauses LOCALE DATA_FILE < TEXT\n";
        return 2;
    }
    config::CConfig control(nullptr);
    config::SetArbiterConfig(&control);
    CLabel labels(&control);
    analyzer::ILanguage language(&labels);
    if (const std::uint32_t result = language.Initialize(langkit::LanguageOf(argv[1]), argv[2]))
    {
        std::cerr << "word-pauses: " << argv[2] << " can't be loaded for " << argv[1] << ": " << result << '\n';
        return 1;
    }
    for (std::string line; std::getline(std::cin, line); std::cout << '\n')
    {
        language.InputText(line.data(), line.size());
        for (std::size_t begin = 0; language.SentenceBreak() == 0;)
        {
            const std::string sentence = language.GetSentence();
            begin = std::min(line.find(sentence, begin), line.size());
            if (const std::uint32_t result = language.Process())
                std::cerr << "word-pauses: error " << result << " in: " << line << '\n';
            for (const CWord* word = language.GetUtterance().m_words.m_first; word; word = word->m_next)
                std::cout << begin + word->m_source.m_begin << '/' << begin + word->m_source.m_end << '/'
                          << (!word->m_next ? 2 : IsBeforePause(*word) ? int{word->m_break} : 0) << '/'
                          << int{word->m_morphemes.empty() ? word->m_pos : word->m_morphemes.back().m_tag} << '/' << word->m_text << '\t';
            begin += sentence.size();
            labels.Finalize();
            language.Reset();
        }
    }
}
