// Shows how a language cuts text into words and reads them: for each line of the input a line of
// words, each as text/part of speech/syllables, with a tab between.
//
//     echo 研究生命的起源 | cut-words zh_TW build/voices/qlv_zh_TW.lng
#include "quality/read_lines.h"

#include "frontend/language_data.h"

#include <iostream>
#include <string>

using namespace qlv;
using namespace qlv::frontend;

namespace {

std::string TextOf(const char* name) { return name ? name : "?"; }

void Show(std::string& line, const CWord& word, const CLanguageData& data)
{
    line += word.m_text + '/' + TextOf(data.m_pos_tags.Find(word.m_pos)) + '/';
    for (const CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
    {
        line += syllable == word.m_first_child ? "" : " ";
        for (const CPhoneme* phoneme = syllable->m_first_child; phoneme; phoneme = phoneme->m_next_sibling)
            line += TextOf(data.m_phonemes.FindName(phoneme->m_id));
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
    return quality::ReadLines("cut-words", argv[1], argv[2], [](std::string& line, const quality::ReadSentence& sentence) {
        for (const CWord* word = sentence.language.GetUtterance().m_words.m_first; word; word = word->m_next)
        {
            line += line.empty() ? "" : "\t";
            Show(line, *word, sentence.language.GetLanguageData());
        }
    });
}
