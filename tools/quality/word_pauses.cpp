// Shows behind which words a text pauses: for each line of the input a line of words, each as
// first byte/end/0, 1 or 2 for the pause/part of speech/text, with a tab between.
//
//     echo "Hello, world." | word-pauses en_US build/voices/qlv_en_US.lng
#include "quality/read_lines.h"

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
    return quality::ReadLines("word-pauses", argv[1], argv[2], [](std::string& line, const quality::ReadSentence& sentence) {
        const std::vector<std::size_t> places = PlacesBefore(sentence.written, sentence.language.GetSentence());
        const auto placeOf = [&](std::int32_t place) { return std::to_string(sentence.begin + places[std::clamp<std::size_t>(place, 0, places.size() - 1)]); };
        for (const CWord* word = sentence.language.GetUtterance().m_words.m_first; word; word = word->m_next)
        {
            const int pause = !word->m_next ? 2 : IsBeforePause(*word) ? int{word->m_break} : 0;
            const int partOfSpeech = word->m_morphemes.empty() ? word->m_pos : word->m_morphemes.back().m_tag;
            line += placeOf(word->m_source.m_begin) + '/' + placeOf(word->m_source.m_end) + '/' + std::to_string(pause) + '/' +
                    std::to_string(partOfSpeech) + '/' + word->m_text + '\t';
        }
    });
}
