// Shows how a language cuts text into words and reads them: for each line of the input a line of
// words, each as text/part of speech/syllables, with a tab between.
//
//     echo 研究生命的起源 | cut-words zh_TW build/voices/qlv_zh_TW.lng
#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"
#include "langkit/language_folders.h"

#include <iostream>
#include <string>

using namespace qlv;
using namespace qlv::frontend;

namespace {

std::string TextOf(const char* name) { return name ? name : "?"; }

void Show(const CWord& word, const CLanguageData& data)
{
    std::cout << word.m_text << '/' << TextOf(data.m_pos_tags.Find(word.m_pos)) << '/';
    for (const CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
    {
        std::cout << (syllable == word.m_first_child ? "" : " ");
        for (const CPhoneme* phoneme = syllable->m_first_child; phoneme; phoneme = phoneme->m_next_sibling)
            std::cout << TextOf(data.m_phonemes.FindName(phoneme->m_id));
    }
}

}

int main(int argc, char** argv)
{
    if (argc != 3)
    {
        std::cerr << "usage: cut-words LOCALE DATA_FILE < TEXT\n";
        return 2;
    }
    config::CConfig control(nullptr);
    config::SetArbiterConfig(&control);
    CLabel labels(&control);
    analyzer::ILanguage language(&labels);
    if (const std::uint32_t result = language.Initialize(langkit::LanguageOf(argv[1]), argv[2]))
    {
        std::cerr << "cut-words: " << argv[2] << " can't be loaded for " << argv[1] << ": " << result << '\n';
        return 1;
    }
    for (std::string line; std::getline(std::cin, line); std::cout << '\n')
    {
        language.InputText(line.data(), line.size());
        for (bool isFirst = true; language.SentenceBreak() == 0;)
        {
            if (const std::uint32_t result = language.Process())
                std::cerr << "cut-words: error " << result << " in: " << line << '\n';
            for (const CWord* word = language.GetUtterance().m_words.m_first; word; word = word->m_next, isFirst = false)
            {
                std::cout << (isFirst ? "" : "\t");
                Show(*word, language.GetLanguageData());
            }
            labels.Finalize();
            language.Reset();
        }
    }
}
