#include "voicebuild/lending.h"

#include "voicebuild/mapping.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <numbers>
#include <numeric>
#include <optional>
#include <utility>

namespace qlv::voicebuild {

using namespace datakit;

namespace {

constexpr std::size_t kStates = 5;

// ==== What a question asks for ====

enum class Place { None, SecondBefore, Before, Here, After, SecondAfter, Vowel };

struct Asked
{
    Place place = Place::None;
    std::string phone;
};

struct PlaceForm
{
    Place place;
    std::string_view before, after;  // the phone's name in a pattern
};
constexpr PlaceForm kPlaces[] = {
    {Place::Before, "*^", "-*"}, {Place::Here, "*-", "+*"},      {Place::After, "*+", "=*"},
    {Place::SecondAfter, "*=", "@*"}, {Place::Vowel, "*|", "/C:*"}, {Place::SecondBefore, "", "^*"},
};

// Numbers stand between the same signs elsewhere in a label, and "x" where nothing is.
bool IsPhone(std::string_view name)
{
    const auto isLetter = [](char c) { return std::isalpha(static_cast<unsigned char>(c)) != 0; };
    return name != "x" && std::ranges::any_of(name, isLetter) &&
           std::ranges::all_of(name, [](char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0 || c == '#'; });
}

Asked ReadPattern(std::string_view pattern)
{
    for (const PlaceForm& form : kPlaces)
        if (pattern.size() > form.before.size() + form.after.size() && pattern.starts_with(form.before) && pattern.ends_with(form.after))
            if (const std::string_view name = pattern.substr(form.before.size(), pattern.size() - form.before.size() - form.after.size()); IsPhone(name))
                return {form.place, std::string(name)};
    return {};
}

struct Question
{
    std::vector<Asked> asked;   // of each pattern
    Place place = Place::None;  // if all patterns ask for the same one
};

Question ReadQuestion(const VoiceQuestion& question)
{
    Question read;
    for (const std::string& pattern : question.patterns)
        read.asked.push_back(ReadPattern(pattern));
    if (!read.asked.empty() && std::ranges::all_of(read.asked, [&](const Asked& a) { return a.place == read.asked[0].place; }))
        read.place = read.asked[0].place;
    return read;
}

// ==== The same question, for those who borrow ====

// In which labels a recipe counts: all, those of unstressed or of stressed syllables.
std::string StressOf(const LentSound& sound, std::size_t recipe)
{
    return sound.recipes.size() == 1 ? "" : recipe == 0 ? "/B:0-*" : "/B:1-*";
}

// Neighbours see the end of what stands before them, and the beginning of what follows.
const std::string& PhoneSeenFrom(Place place, const Recipe& recipe)
{
    const bool fromBehind = place == Place::Before || place == Place::SecondBefore;
    if (!fromBehind || recipe.join != Recipe::Join::Row)
        return recipe.phone;
    return recipe.last.empty() ? recipe.other : recipe.last;
}

void Add(std::vector<std::string>& patterns, std::string pattern)
{
    if (std::ranges::find(patterns, pattern) == patterns.end())
        patterns.push_back(std::move(pattern));
}

std::vector<std::string> RenamedPatterns(const VoiceQuestion& question, const Question& read, const std::vector<LentSound>& sounds)
{
    std::vector<std::string> patterns;
    for (std::size_t i = 0; i < question.patterns.size(); ++i)
    {
        const Asked& asked = read.asked[i];
        if (asked.place == Place::None || asked.phone == "pau" || asked.phone == "sp" || asked.phone == "lp")
        {
            Add(patterns, question.patterns[i]);
            continue;
        }
        const PlaceForm& form = *std::ranges::find(kPlaces, asked.place, &PlaceForm::place);
        for (const LentSound& sound : sounds)
        {
            const auto fits = [&](std::size_t r) { return PhoneSeenFrom(asked.place, sound.recipes[r]) == asked.phone; };
            const std::string plain = std::string(form.before) + sound.phoneme + std::string(form.after);
            const bool always = asked.place == Place::Vowel ? fits(0) || fits(sound.recipes.size() - 1)
                                                            : fits(0) && fits(sound.recipes.size() - 1);
            if (always)
                Add(patterns, plain);
            else
                for (std::size_t r = 0; r < sound.recipes.size() && asked.place != Place::Vowel; ++r)
                    if (fits(r))
                        Add(patterns, plain + StressOf(sound, r));
        }
    }
    if (patterns.empty())
        patterns.push_back("never");
    return patterns;
}

// ==== Branches for what no single phone can say ====

using Pdf = std::vector<float>;
using Answers = std::map<std::size_t, bool>;  // by question

// What is known of a phone while its part of a tree is copied.
struct Context
{
    std::string before, phone, after;
};

class CGrafter
{
public:
    explicit CGrafter(const std::vector<Question>& questions) : m_questions(questions) {}

    using Change = std::function<Pdf(const Pdf&, const Answers&)>;

    // Copies what the phone can reach of `from` to the end of `to`, and answers the child
    // that leads there.
    int Copy(const VoiceTree& from, const Context& context, VoiceTree& to, const Change& change) const
    {
        Answers known;
        return Copy(from, RootOf(from), context, known, to, change);
    }

    // The mean of what another phone gets where these answers hold.
    Pdf PartnerIn(const VoiceTree& tree, const Context& context, const Answers& known) const
    {
        Pdf sum(tree.pdfs.at(0).size());
        Collect(tree, RootOf(tree), context, known, 1, sum);
        return sum;
    }

private:
    static int RootOf(const VoiceTree& tree) { return tree.nodes.empty() ? 1 : 0; }
    static const VoiceNode& Node(const VoiceTree& tree, int id) { return tree.nodes[static_cast<std::size_t>(-id)]; }

    std::optional<bool> Answer(std::size_t number, const Context& context, const Answers& known) const
    {
        const Question& question = m_questions[number];
        const std::string& phone = question.place == Place::Here     ? context.phone
                                   : question.place == Place::Before ? context.before
                                   : question.place == Place::After  ? context.after
                                                                     : kUnknown;
        if (!phone.empty())
            return std::ranges::find(question.asked, phone, &Asked::phone) != question.asked.end();
        const auto found = known.find(number);
        return found == known.end() ? std::nullopt : std::optional(found->second);
    }

    int Copy(const VoiceTree& from, int at, const Context& context, Answers& known, VoiceTree& to, const Change& change) const
    {
        if (at > 0)
        {
            to.pdfs.push_back(change(from.pdfs[static_cast<std::size_t>(at - 1)], known));
            return static_cast<int>(to.pdfs.size());
        }
        const VoiceNode& node = Node(from, at);
        if (const auto answer = Answer(node.question, context, known))
            return Copy(from, *answer ? node.yes : node.no, context, known, to, change);
        const std::size_t place = to.nodes.size();
        to.nodes.push_back({.id = -static_cast<int>(place), .question = node.question});
        const auto copyIf = [&](bool answer, int child) {
            known[node.question] = answer;
            return Copy(from, child, context, known, to, change);
        };
        const int yes = copyIf(true, node.yes), no = copyIf(false, node.no);
        known.erase(node.question);
        to.nodes[place].yes = yes;
        to.nodes[place].no = no;
        return -static_cast<int>(place);
    }

    void Collect(const VoiceTree& tree, int at, const Context& context, const Answers& known, float share, Pdf& sum) const
    {
        if (at > 0)
        {
            const Pdf& pdf = tree.pdfs[static_cast<std::size_t>(at - 1)];
            for (std::size_t i = 0; i < pdf.size(); ++i)
                sum[i] += share * pdf[i];
            return;
        }
        const VoiceNode& node = Node(tree, at);
        if (const auto answer = Answer(node.question, context, known))
            return Collect(tree, *answer ? node.yes : node.no, context, known, share, sum);
        Collect(tree, node.yes, context, known, share / 2, sum);
        Collect(tree, node.no, context, known, share / 2, sum);
    }

    inline static const std::string kUnknown;
    const std::vector<Question>& m_questions;
};

Pdf Mixed(Pdf pdf, const Pdf& other, float share)
{
    for (std::size_t i = 0; i < pdf.size(); ++i)
        pdf[i] += share * (other[i] - pdf[i]);
    return pdf;
}

// Moves what lies at one frequency to another, as lips do that close: they lengthen the
// mouth. 500 and 4,000 Hz stay where they are, with straight lines between.
class CFormantShift
{
public:
    CFormantShift(double from, double to) : m_map(kCoefficients, std::vector<double>(kCoefficients))
    {
        constexpr int kPoints = 1024;
        constexpr double kLow = 500, kHigh = 4000, kHighest = 8000, kWarp = 0.42;
        for (int p = 0; p < kPoints; ++p)
        {
            const double place = (p + 0.5) * std::numbers::pi / kPoints;
            const double hz = Warp(place, -kWarp) / std::numbers::pi * kHighest;
            const double source = hz < kLow || hz > kHigh ? hz
                                  : hz < to               ? kLow + (hz - kLow) * (from - kLow) / (to - kLow)
                                                          : from + (hz - to) * (kHigh - from) / (kHigh - to);
            const double sourcePlace = Warp(source / kHighest * std::numbers::pi, kWarp);
            for (int i = 0; i < kCoefficients; ++i)
                for (int j = 0; j < kCoefficients; ++j)
                    m_map[i][j] += (i == 0 ? 1.0 : 2.0) / kPoints * std::cos(i * place) * std::cos(j * sourcePlace);
        }
    }

    // Only the means move.
    Pdf operator()(const Pdf& pdf) const
    {
        Pdf moved = pdf;
        for (std::size_t first = 0; first < pdf.size() / 2; first += kCoefficients)
            for (std::size_t i = 0; i < kCoefficients; ++i)
            {
                double sum = 0;
                for (std::size_t j = 0; j < kCoefficients; ++j)
                    sum += m_map[i][j] * pdf[first + j];
                moved[first + i] = static_cast<float>(sum);
            }
        return moved;
    }

private:
    std::vector<std::vector<double>> m_map;
};

// How one kind of stream is copied for a recipe.
using Graft = std::function<int(const CGrafter&, const std::vector<VoiceTree>&, std::size_t state, const Recipe&, VoiceTree&)>;

// What a pause makes long already, as the end of "Kaffee", a long vowel draws out little more. Answers the part of
// so many frames that is left.
float Drawl(float frames)
{
    constexpr float kLong = 40, kShareBeyond = 0.3f;  // 180 ms, as people's last vowels last

    return frames > kLong ? (kLong + kShareBeyond * (frames - kLong)) / frames : 1;
}

int GraftDurations(const CGrafter& grafter, const std::vector<VoiceTree>& trees, std::size_t state, const Recipe& recipe, VoiceTree& to)
{
    constexpr float kLengthOfTwo = 0.75f;  // two sounds in a row are shorter than by themselves

    const bool isRow = recipe.join == Recipe::Join::Row;
    const VoiceTree& tree = trees[state];
    const Context context{recipe.before, recipe.prosody.empty() ? recipe.phone : recipe.prosody, isRow ? recipe.other : recipe.after};
    return grafter.Copy(tree, context, to, [&](const Pdf& pdf, const Answers& known) {
        Pdf result = pdf;
        float length = recipe.length;
        if (recipe.join != Recipe::Join::None && recipe.prosody.empty())
        {
            const Pdf other = grafter.PartnerIn(tree, {isRow ? recipe.phone : "", recipe.other, ""}, known);
            if (isRow)
            {
                // The first three states of one in two, the last four of the other in three.
                const Pdf lengths = {pdf[0] + pdf[1], pdf[2], other[1], other[2], other[3] + other[4]};
                std::ranges::copy(lengths, result.begin());
                length *= kLengthOfTwo;
            }
            else
                for (std::size_t i = 0; i < kStates; ++i)
                    result[i] += recipe.share * (other[i] - result[i]);
        }
        length *= Drawl(length * std::accumulate(result.begin(), result.begin() + kStates, 0.0f));
        for (std::size_t i = 0; i < kStates; ++i)
            result[i] *= length;
        return result;
    });
}

// Two in a row: the middle of the first in two states, that of the second in three. Three:
// one state of the first and two of each other.
int GraftRow(const CGrafter& grafter, const std::vector<VoiceTree>& trees, std::size_t state, const Recipe& recipe, VoiceTree& to,
             const CGrafter::Change& change)
{
    constexpr std::size_t kSourcesOfTwo[kStates] = {1, 2, 1, 2, 3}, kSourcesOfThree[kStates] = {2, 1, 3, 1, 3};
    const auto copy = [&](const Context& context, const std::size_t (&sources)[kStates]) {
        return grafter.Copy(trees[sources[state]], context, to, change);
    };
    if (recipe.last.empty())
        return copy(state < 2 ? Context{recipe.before, recipe.phone, recipe.other} : Context{recipe.phone, recipe.other, recipe.after}, kSourcesOfTwo);
    return copy(state < 1   ? Context{recipe.before, recipe.phone, recipe.other}
                : state < 3 ? Context{recipe.phone, recipe.other, recipe.last}
                            : Context{recipe.other, recipe.last, recipe.after},
                kSourcesOfThree);
}

int GraftLogF0(const CGrafter& grafter, const std::vector<VoiceTree>& trees, std::size_t state, const Recipe& recipe, VoiceTree& to)
{
    if (recipe.prosody.empty() && recipe.join == Recipe::Join::Row)
        return GraftRow(grafter, trees, state, recipe, to, [](const Pdf& pdf, const Answers&) { return pdf; });
    const Context context{recipe.before, recipe.prosody.empty() ? recipe.phone : recipe.prosody, recipe.after};
    return grafter.Copy(trees[state], context, to, [](const Pdf& pdf, const Answers&) { return pdf; });
}

int GraftSpectrum(const CGrafter& grafter, const std::vector<VoiceTree>& trees, std::size_t state, const Recipe& recipe, VoiceTree& to)
{
    constexpr float kLevelOfDecibel = 0.1151293f;  // ln(10) / 20

    const auto atLevel = [&](Pdf pdf) {
        pdf[0] += recipe.level * kLevelOfDecibel;
        return pdf;
    };
    if (recipe.join == Recipe::Join::Row)
        return GraftRow(grafter, trees, state, recipe, to, [&](const Pdf& pdf, const Answers&) { return atLevel(pdf); });
    std::optional<CFormantShift> shift;
    if (recipe.formant != recipe.goal)
        shift.emplace(recipe.formant, recipe.goal);
    return grafter.Copy(trees[state], {recipe.before, recipe.phone, recipe.after}, to, [&](const Pdf& pdf, const Answers& known) {
        Pdf result = atLevel(shift ? (*shift)(pdf) : pdf);
        if (recipe.join == Recipe::Join::None)
            return result;
        return Mixed(std::move(result), grafter.PartnerIn(trees[state], {"", recipe.other, ""}, known), recipe.share);
    });
}

// ==== All of it ====

// The first node is the root; a node's id is its place.
void Renumber(VoiceTree& tree)
{
    std::map<int, int> places;
    for (std::size_t i = 0; i < tree.nodes.size(); ++i)
        places[tree.nodes[i].id] = -static_cast<int>(i);
    for (VoiceNode& node : tree.nodes)
    {
        node.id = places[node.id];
        for (int* const child : {&node.yes, &node.no})
            if (*child <= 0)
                *child = places[*child];
    }
}

struct Branch
{
    const Recipe* recipe;
    std::size_t question;  // that leads there
};

// The branches one after the other, and behind them what the tree was.
VoiceTree WithBranches(const std::vector<VoiceTree>& trees, std::size_t state, const std::vector<Branch>& branches, const CGrafter& grafter, const Graft& graft)
{
    const VoiceTree& old = trees[state];
    VoiceTree tree{.state = old.state, .nodes = {}, .pdfs = {}};
    for (std::size_t b = 0; b < branches.size(); ++b)
        tree.nodes.push_back({.id = -static_cast<int>(b), .question = branches[b].question, .no = -static_cast<int>(b + 1)});
    for (std::size_t b = 0; b < branches.size(); ++b)
    {
        const int child = graft(grafter, trees, state, *branches[b].recipe, tree);
        tree.nodes[b].yes = child;
    }
    const int nodes = static_cast<int>(tree.nodes.size()), pdfs = static_cast<int>(tree.pdfs.size());
    const auto moved = [&](int child) { return child > 0 ? child + pdfs : child - nodes; };
    tree.nodes[branches.size() - 1].no = moved(old.nodes.empty() ? 1 : 0);
    for (const VoiceNode& node : old.nodes)
        tree.nodes.push_back({.id = node.id - nodes, .question = node.question, .no = moved(node.no), .yes = moved(node.yes)});
    tree.pdfs.insert(tree.pdfs.end(), old.pdfs.begin(), old.pdfs.end());
    return tree;
}

// `mark` keeps the short names of questions apart between streams. A recipe that
// `isSpecial` can't be said by rewritten questions alone.
void Lend(VoiceStream& stream, const std::vector<LentSound>& sounds, char mark, const std::function<bool(const Recipe&)>& isSpecial, const Graft& graft)
{
    std::vector<Question> questions;
    for (VoiceQuestion& question : stream.questions)
    {
        questions.push_back(ReadQuestion(question));
        question.patterns = RenamedPatterns(question, questions.back(), sounds);
    }
    for (VoiceTree& tree : stream.trees)
        Renumber(tree);

    std::vector<Branch> branches;
    for (const LentSound& sound : sounds)
        for (std::size_t r = 0; r < sound.recipes.size(); ++r)
            if (const Recipe& recipe = sound.recipes[r]; !recipe.before.empty() || !recipe.after.empty() || isSpecial(recipe))
            {
                branches.push_back({&recipe, stream.questions.size()});
                stream.questions.push_back({"", {"*-" + sound.phoneme + "+*" + StressOf(sound, r)}});
            }
    // All their texts share a small room.
    for (std::size_t i = 0; i < stream.questions.size(); ++i)
        stream.questions[i].name = std::to_string(i) + mark;
    if (branches.empty())
        return;

    const CGrafter grafter(questions);
    std::vector<VoiceTree> trees;
    for (std::size_t state = 0; state < stream.trees.size(); ++state)
        trees.push_back(WithBranches(stream.trees, state, branches, grafter, graft));
    stream.trees = std::move(trees);
}

}

void LendDurations(VoiceStream& durations, const std::vector<LentSound>& sounds)
{
    const auto isSpecial = [](const Recipe& recipe) { return recipe.join != Recipe::Join::None || !recipe.prosody.empty() || recipe.length != 1; };
    Lend(durations, sounds, 'd', isSpecial, GraftDurations);
}

void LendSpectrum(VoiceStream& spectrum, const std::vector<LentSound>& sounds)
{
    const auto isSpecial = [](const Recipe& recipe) { return recipe.join != Recipe::Join::None || recipe.formant != recipe.goal || recipe.level != 0; };
    Lend(spectrum, sounds, 's', isSpecial, GraftSpectrum);
}

void LendLogF0(VoiceStream& logF0, const std::vector<LentSound>& sounds)
{
    const auto isSpecial = [](const Recipe& recipe) { return recipe.join == Recipe::Join::Row || !recipe.prosody.empty(); };
    Lend(logF0, sounds, 'f', isSpecial, GraftLogF0);
}

void AskVowelsForStress(VoiceStream& stream, const std::vector<LentSound>& sounds)
{
    for (VoiceQuestion& question : stream.questions)
    {
        std::vector<std::string> patterns;
        for (const std::string& pattern : question.patterns)
        {
            std::size_t at = pattern.npos;
            for (const char* const field : {"/A:", "/B:", "/C:"})
                at = std::min(at, pattern.find(field));
            const char stress = at == pattern.npos || at + 4 >= pattern.size() || std::isdigit(static_cast<unsigned char>(pattern[at + 4])) ? 'x' : pattern[at + 3];
            if (stress != '0' && stress != '1')
            {
                Add(patterns, pattern);
                continue;
            }
            const auto add = [&](const std::string& vowel) { Add(patterns, std::string(pattern).replace(at + 3, 1, vowel)); };
            for (const LentSound& sound : sounds)
                if (sound.phoneme.back() == stress)
                    add(std::string(sound.phoneme.size() - 1, '?') + stress);
            if (stress == '0')
                add("no");  // a syllable without a vowel
        }
        question.patterns = std::move(patterns);
    }
}

}
