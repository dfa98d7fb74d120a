// head-errors DICTIONARIES SENTENCES [N]: for how many words our Korean parser finds the head
// that a treebank gives, by what binds the word, and the N commonest kinds of errors.
//
// DICTIONARIES is a folder that build-korean wrote; treebank.h tells what SENTENCES looks like.
// Our heads always stand further right, so only such heads are counted. Of words that are
// joined (사과와 배를 먹다) the treebank hangs all on the first one and that on 먹다; we hang each
// on the next one, and the last on 먹다. The last lines are:
//
//   right, as written    heads that stand right in the treebank, as it has them
//   right, joined our way    the same words; one that others are joined to belongs to the next
//   all, joined our way      and the joined words, whose heads stand left in the treebank
#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/parser.h"
#include "korean/text/parser/tables.h"
#include "quality/treebank.h"

#include <algorithm>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>

using namespace qlv;
using namespace qlv::korean;

namespace {

using Heads = std::map<int, int>;  // by word, from 1 on; 0 for none

// Tokens of one word are one.
Heads HeadsOf(const TreebankSentence& sentence)
{
    Heads heads;
    for (const TreebankToken& token : sentence)
    {
        const int head = token.head == 0 ? 0 : sentence.at(static_cast<std::size_t>(token.head) - 1).word;
        if (head != token.word)
            heads.emplace(token.word, head);
    }
    return heads;
}

// Each joined word hangs on the next one, and the last on what the first one hung on.
TreebankSentence TurnJoinedWords(TreebankSentence sentence)
{
    for (TreebankToken& first : sentence)
    {
        TreebankToken* last = &first;
        const int head = first.head;
        for (TreebankToken& other : sentence)
            if (other.relation == "conj" && other.head == first.number && other.number > first.number)
            {
                last->head = other.number;
                last = &other;
            }
        last->head = head;
    }
    return sentence;
}

std::string TextOf(const ParsedEojeol& eojeol)
{
    std::string text;
    for (const ParsedForm& form : eojeol.forms)
        text += datakit::Utf8(form.form);
    return text;
}

// Its word and what binds it.
std::pair<std::string, std::string> KindOf(const ParsedEojeol& eojeol)
{
    const auto name = [&eojeol](int form) {
        const int pos = form < std::ssize(eojeol.forms) ? eojeol.forms[static_cast<std::size_t>(form)].pos : -1;
        return pos < 0 ? std::string("?") : PosName[pos];
    };
    return {name(eojeol.leftIdx), name(eojeol.rightIdx)};
}

// What we make of a sentence. A word is the last eojeol that begins no later than it does.
class CParsedSentence
{
public:
    CParsedSentence(KTaggerInstance& tagger, const TreebankSentence& sentence) : m_text(TextOf(sentence))
    {
        std::ranges::transform(m_text.eojeols, std::back_inserter(m_starts), &KomaInput::start);
        TaggedList morphs;
        GetKoreanTaggingResult(tagger, m_text.text, m_text.eojeols, morphs, nullptr);
        m_parsed = GetKoreanParsingResult(morphs);
    }

    const ParsedEojeol& Word(int word) const
    {
        const ParsedEojeol* found = &m_parsed.front();
        for (const ParsedEojeol& eojeol : m_parsed)
            if (!eojeol.sources.empty() && eojeol.sources.front()->start <= StartOf(word))
                found = &eojeol;
        return *found;
    }

    const ParsedEojeol& HeadOf(const ParsedEojeol& eojeol) const
    {
        return eojeol.head < 0 ? eojeol : m_parsed[static_cast<std::size_t>(eojeol.head)];
    }

    // A noun and its 이다 are two eojeols, of which either will do.
    bool IsRight(int word, int head) const
    {
        const ParsedEojeol& eojeol = Word(word);
        const ParsedEojeol& found = HeadOf(eojeol);
        const std::size_t start = StartOf(head);
        return &eojeol == &Word(head) ||
               (!found.sources.empty() && found.sources.front()->start <= start && start <= found.sources.back()->start);
    }

private:
    std::size_t StartOf(int word) const { return m_starts.at(static_cast<std::size_t>(word) - 1); }

    TreebankText m_text;
    std::vector<std::size_t> m_starts;
    ParserResult m_parsed;
};

struct Count
{
    int right = 0, all = 0;

    void Add(bool isRight)
    {
        right += isRight;
        ++all;
    }
};

std::ostream& operator<<(std::ostream& out, const Count& count)
{
    return out << count.right << " of " << count.all << ", " << 100.0 * count.right / std::max(count.all, 1) << " %\n";
}

}

int main(int argc, char** argv)
{
    if (argc < 3)
    {
        std::cerr << "usage: head-errors DICTIONARIES SENTENCES [N]\n";
        return 2;
    }
    std::ifstream file(argv[2]);
    if (!file || !LoadKTaggerEngine(FilesIn(argv[1])) || !LoadParserEngine(FilesIn(argv[1])))
    {
        std::cerr << "can't read " << (file ? argv[1] : argv[2]) << "\n";
        return 1;
    }
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    Count asWritten, ourWay, allOurWay;
    std::map<std::string, Count> kinds;
    std::map<std::string, std::pair<int, std::string>> errors;  // with an example
    for (const TreebankSentence& sentence : ReadTreebank(file))
    {
        const CParsedSentence parsed(*tagger, sentence);
        const Heads written = HeadsOf(sentence);
        for (const auto& [word, head] : written)
            if (head > word)
                asWritten.Add(parsed.IsRight(word, head));
        for (const auto& [word, head] : HeadsOf(TurnJoinedWords(sentence)))
        {
            if (head <= word)
                continue;
            const ParsedEojeol& eojeol = parsed.Word(word);
            const auto kind = KindOf(eojeol);
            const bool isRight = parsed.IsRight(word, head);
            allOurWay.Add(isRight);
            if (written.at(word) > word)
                ourWay.Add(isRight);
            kinds[kind.second].Add(isRight);
            if (isRight)
                continue;
            const ParsedEojeol& theirs = parsed.Word(head);
            const ParsedEojeol& ours = parsed.HeadOf(eojeol);
            const auto show = [](const auto& k) { return k.first + " " + k.second; };
            auto& [count, example] = errors[show(kind) + " > " + show(KindOf(theirs)) + ", not " + show(KindOf(ours))];
            ++count;
            example = TextOf(eojeol) + " > " + TextOf(theirs) + ", not " + TextOf(ours);
        }
    }
    std::vector<std::pair<std::string, std::pair<int, std::string>>> sorted(errors.begin(), errors.end());
    std::ranges::stable_sort(sorted, std::greater{}, [](const auto& item) { return item.second.first; });
    for (std::size_t i = 0; i < sorted.size() && i < static_cast<std::size_t>(argc > 3 ? std::stoi(argv[3]) : 0); ++i)
        std::cout << sorted[i].second.first << "\t" << sorted[i].first << "\t" << sorted[i].second.second << "\n";
    for (const auto& [kind, count] : kinds)
        std::cout << kind << " " << count;
    std::cout << "right, as written " << asWritten << "right, joined our way " << ourWay << "all, joined our way " << allOurWay;
}
