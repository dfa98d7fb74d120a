// Reads Korean sentences with their morphemes and heads: a line for each token, with tabs
// between the sentence's number, the token's, that of the word between blanks, the token,
// morphemes as "text_TAG+text_TAG", the head's number (0 for none) and the relation.
#pragma once

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/types/eojeols.h"

#include <istream>
#include <sstream>
#include <string>
#include <vector>

namespace qlv {

struct TreebankToken
{
    int number = 0, word = 0;
    std::string text, morphemes;
    int head = 0;
    std::string relation;
};
using TreebankSentence = std::vector<TreebankToken>;

// Or with 이다. The treebank has a blank before them behind signs (30 % 를), people have none.
inline bool BeginsWithParticle(const TreebankToken& token)
{
    const std::size_t tag = token.morphemes.find('_');
    return tag != token.morphemes.npos && token.morphemes.compare(tag + 1, 1, "J") == 0;
}

inline std::vector<TreebankSentence> ReadTreebank(std::istream& file)
{
    std::vector<TreebankSentence> sentences;
    std::string line, last;
    int lastWord = 0;
    while (std::getline(file, line))
    {
        std::istringstream fields(line);
        TreebankToken token;
        std::string sentence;
        int word = 0;
        fields >> sentence >> token.number >> word >> std::ws;
        std::getline(fields, token.text, '\t');
        std::getline(fields, token.morphemes, '\t');
        fields >> token.head >> token.relation;
        if (sentence != last)
            sentences.emplace_back();
        const TreebankSentence& before = sentences.back();
        const bool isNew = before.empty() || (word != lastWord && !BeginsWithParticle(token));
        token.word = (before.empty() ? 0 : before.back().word) + isNew;
        last = sentence;
        lastWord = word;
        sentences.back().push_back(std::move(token));
    }
    return sentences;
}

// As the analyser takes them.
struct TreebankText
{
    std::string text;
    korean::EojList eojeols;
};

inline TreebankText TextOf(const TreebankSentence& sentence)
{
    TreebankText result;
    int word = 0;
    for (const TreebankToken& token : sentence)
    {
        if (token.word != word)
        {
            result.text += result.text.empty() ? "" : " ";
            result.eojeols.emplace_back().start = result.text.size();
        }
        word = token.word;
        result.text += korean::Ks(token.text);
    }
    return result;
}

}
