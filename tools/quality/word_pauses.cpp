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
#include <string_view>
#include <vector>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// For each place in a text that spelling rules have changed, the one in the text as it was written:
// the longest letters that both share, in order, stand for each other.
std::vector<std::size_t> PlacesBefore(std::string_view written, std::string_view changed)
{
    const std::size_t width = changed.size() + 1;
    std::vector<std::uint16_t> shared((written.size() + 1) * width);  // behind both places
    const auto at = [&](std::size_t w, std::size_t c) -> std::uint16_t& { return shared[w * width + c]; };
    for (std::size_t w = written.size(); w-- > 0;)
        for (std::size_t c = changed.size(); c-- > 0;)
            at(w, c) = written[w] == changed[c] ? at(w + 1, c + 1) + 1 : std::max(at(w + 1, c), at(w, c + 1));
    std::vector<std::size_t> places(width, written.size());
    for (std::size_t w = 0, c = 0; c < changed.size(); )
    {
        places[c] = w;
        if (w < written.size() && written[w] == changed[c])
            ++w, ++c;
        else if (w < written.size() && at(w + 1, c) >= at(w, c + 1))
            ++w;
        else
            ++c;
    }
    return places;
}

}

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
            const std::vector<std::size_t> places = PlacesBefore(sentence, language.GetSentence());
            const auto placeOf = [&](std::int32_t place) { return begin + places[std::clamp<std::size_t>(place, 0, places.size() - 1)]; };
            for (const CWord* word = language.GetUtterance().m_words.m_first; word; word = word->m_next)
                std::cout << placeOf(word->m_source.m_begin) << '/' << placeOf(word->m_source.m_end) << '/'
                          << (!word->m_next ? 2 : IsBeforePause(*word) ? int{word->m_break} : 0) << '/'
                          << int{word->m_morphemes.empty() ? word->m_pos : word->m_morphemes.back().m_tag} << '/' << word->m_text << '\t';
            begin += sentence.size();
            labels.Finalize();
            language.Reset();
        }
    }
}
