/*
 * Turns read sentences into examples, learns regression trees for the length and log F0 of phones
 * from them, and writes each set as a text of questions and trees with a binary table of leaves.
 * Add labels the phones, reduces each label to the features in kFeatures and stores an example for
 * the length and up to three for the pitch. The Learn methods grow trees from what is stored so
 * far; CTreeText writes them and takes the leaves' means and variances from the same examples.
 * Features are known by their index in kFeatures, so examples, trees and questions must share its
 * order.
 */
#include "unitkit/prosody_trees.h"

#include "datakit/byte_writer.h"
#include "unitsel/modules/costs/prosody_model.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string_view>

namespace qlv::unitkit {
namespace {

using recording::Example;

// The learner answers in whole numbers.
constexpr float kDurationScale = 10, kLogF0Scale = 1000;

// What trees may ask of a label: the text between two others, a phone's name or a number.
struct Feature
{
    const char* before;
    const char* behind;
    bool is_phone;
};
constexpr Feature kFeatures[] = {{"-", "+", true},    {"^", "-", true},    {"+", "=", true},     {"@", "_", false},
                                 {"_", "/A:", false}, {"/A:", "_", false}, {"/B:", "-", false},  {"/C:", "+", false},
                                 {"@", "+", false},   {"+", "/F:", false}, {"/H:", "/T:", false}, {"/T:", "", false}};

// The first such text with nothing but a name or number in it.
std::string_view Find(std::string_view label, const Feature& feature)
{
    // In "a^b-c+d=e@1_2/A:0", the feature {"-", "+"} gives "c" and {"@", "_"} gives "1". A place
    // where the wrong text follows the value is passed over and the search goes on, since marks
    // such as "-" and "_" occur more than once in a label.
    const std::string_view before = feature.before, behind = feature.behind;
    for (std::size_t at = label.find(before); at != label.npos; at = label.find(before, at + 1))
    {
        const std::string_view rest = label.substr(at + before.size());
        const std::string_view value = rest.substr(0, rest.find_first_of("^-+=@_/|"));
        // An empty `behind`, as that of "/T:", fits whatever follows.
        if (rest.substr(value.size()).starts_with(behind))
            return value;
    }
    return {};
}

recording::TreeForm FormOfTrees()
{
    recording::TreeForm form = {.isNumeric = {}, .fewest = 60};
    for (const Feature& feature : kFeatures)
        form.isNumeric.push_back(!feature.is_phone);
    return form;
}

// One tree as text, with its leaves and the questions that it asks.
class CTreeText
{
public:
    CTreeText(std::span<const datakit::UnitPhone> phones, const datakit::ProsodyTree& tree, std::span<const Example> examples, std::string& questions)
        : m_phones(phones), m_questions(questions)
    {
        std::vector<const Example*> all;
        for (const Example& example : examples)
            all.push_back(&example);
        // Write must run before the text is put together, as it fills m_nodes and leaves. A tree
        // that is a single leaf has no nodes and is written as the leaf's name alone, without
        // braces.
        const std::string root = Write(tree, all);
        text = m_nodes.empty() ? root + "\n" : "{\n";
        for (const std::string& node : m_nodes)
            text += node;
        text += m_nodes.empty() ? "" : "}\n";
    }

    std::string text;
    std::vector<std::pair<float, float>> leaves;  // means and variances

private:
    // Answers how its parent names it.
    std::string Write(const datakit::ProsodyTree& tree, const std::vector<const Example*>& examples)
    {
        if (tree.parts.empty())
        {
            // Answers of 40 and 60 give the mean 50 and the variance 2600 - 2500 = 100. A leaf
            // that no example reaches gets 0 for both, and rounding can't make a variance
            // negative.
            double sum = 0, squares = 0;
            for (const Example* const example : examples)
            {
                sum += example->answer[0];
                squares += std::pow(example->answer[0], 2.0);
            }
            const double count = static_cast<double>(std::max<std::size_t>(examples.size(), 1)), mean = sum / count;
            leaves.emplace_back(static_cast<float>(mean), static_cast<float>(std::max(squares / count - mean * mean, 0.0)));
            // Names count from 1 in the order of `leaves`, so leaf_1 is the first entry in the
            // binary table.
            return "\"leaf_" + std::to_string(leaves.size()) + '"';
        }
        const auto feature = static_cast<std::size_t>(tree.feature);
        // A question with a limit asks for values up to it, one without for membership in a set.
        // The answer picks the part: 0 is no, 1 is yes.
        const auto answersYes = [&](int value) { return tree.limit ? value <= *tree.limit : std::ranges::find(tree.values, value) != tree.values.end(); };
        std::vector<const Example*> parts[2];
        for (const Example* const example : examples)
            parts[answersYes(example->features[feature])].push_back(example);

        // The node takes its place before its children are written, so the root is 0 and parents
        // come before their children. It is filled in by index afterwards, because the calls below
        // add to m_nodes and may move its elements.
        const std::size_t index = m_nodes.size();
        m_nodes.emplace_back();
        const std::string question = Ask(kFeatures[feature], answersYes);
        const std::string no = Write(tree.parts[0], parts[0]), yes = Write(tree.parts[1], parts[1]);
        m_nodes[index] = (index == 0 ? " " : " -") + std::to_string(index) + ' ' + question + ' ' + no + ' ' + yes + '\n';
        return '-' + std::to_string(index);
    }

    std::string Ask(const Feature& feature, const auto& answersYes)
    {
        // Questions match label texts, so a limit is spelled out as a list of numbers below 30.
        // For {"@", "_"} and a limit of 2 the patterns are "*@0_*", "*@1_*", "*@2_*" and, as -1
        // stands for "x", also "*@x_*".
        constexpr int kHighest = 30;
        std::string patterns;
        const auto add = [&](const std::string& value) {
            patterns += std::string(patterns.empty() ? "" : ",") + "\"*" + feature.before + value + feature.behind + (*feature.behind ? "*\"" : "\"");
        };
        // Phone 0 is asked for as "pau", which Add reads back as "_"; the two agree if "_" is the
        // first of m_phones.
        for (int value = 0; value < (feature.is_phone ? static_cast<int>(m_phones.size()) : kHighest); ++value)
            if (answersYes(value))
                add(!feature.is_phone ? std::to_string(value) : value == 0 ? "pau" : m_phones[static_cast<std::size_t>(value)].name);
        if (!feature.is_phone && answersYes(-1))
            add("x");
        // Each question is one line, so the count of lines gives the next free number. Trees that
        // share a string of questions thus never share a name.
        const std::string name = "q" + std::to_string(std::ranges::count(m_questions, '\n'));
        m_questions += "QS " + name + " { " + patterns + " }\n";
        return name;
    }

    std::span<const datakit::UnitPhone> m_phones;
    std::string& m_questions;
    std::vector<std::string> m_nodes;
};

}

CProsodyTrees::CProsodyTrees(std::vector<datakit::UnitPhone> phones, double rise)
    : m_phones(std::move(phones)), m_rise(static_cast<float>(std::log(rise))) {}

// Some voices have phones of their own for stressed vowels, as "ay1".
std::uint16_t CProsodyTrees::IdOf(const ReadPhone& phone) const
{
    // A name found neither with "1" nor without gives m_phones.size(). Add uses the result as an
    // index, so the list must have all phones that are read.
    const auto find = [this](const std::string& name) { return std::ranges::find(m_phones, name, &datakit::UnitPhone::name); };
    const auto stressed = phone.is_stressed ? find(phone.name + '1') : m_phones.end();
    return static_cast<std::uint16_t>((stressed == m_phones.end() ? find(phone.name) : stressed) - m_phones.begin());
}

void CProsodyTrees::Add(std::span<const ReadPhrase> sentence, std::span<const recording::Recording> recordings)
{
    // As the engine describes a sentence that it is to say. The pause between two phrases is one.
    std::vector<unitsel::TProsodyData> phones;
    // Runs parallel to `phones` and leads from the joined sentence back to the phrase's own
    // recording. Phrases of 5 and 4 phones make 8 entries, as the second one's opening pause is
    // dropped.
    std::vector<std::pair<std::size_t, std::size_t>> places;  // phrase and phone
    const char* const type = sentence.back().end == unitsel::PAUSE_question ? "question" : "affirmative";
    std::vector<unitsel::TPhoneInfo> infos;
    for (const datakit::UnitPhone& phone : m_phones)
        infos.push_back({.vowel = (phone.properties & datakit::kPhoneVowel) != 0});
    for (std::size_t p = 0; p < sentence.size(); ++p)
        for (std::size_t i = p > 0; i < sentence[p].phones.size(); ++i)
        {
            const ReadPhone& phone = sentence[p].phones[i];
            const std::uint16_t id = IdOf(phone);
            // The name points into m_phones, which must stay unchanged while `phones` is in use.
            // Word bounds also serve as syllable bounds, so a word counts as one syllable.
            phones.push_back({.phone = id, .name = m_phones[id].name.c_str(), .wordStart = phone.begins_word, .wordEnd = phone.ends_word,
                              .syllableStart = phone.begins_word, .syllableEnd = phone.ends_word, .silence = phone.name == "_", .sentenceType = type});
            places.emplace_back(p, i);
        }
    unitsel::THTSProsodyModel::generate_full_labels(phones, infos);

    std::size_t word = 0;
    for (std::size_t i = 0; i < phones.size(); ++i)
    {
        // Index of the current word's first phone, from which the rise of a question is measured
        // below.
        word = phones[i].wordStart ? i : word;
        const auto [phrase, phone] = places[i];
        const recording::Recording& recording = recordings[phrase];
        // `ends` is read by the phone's index in its phrase, so a recording with another number of
        // ends can't be used. Its phones still shape their neighbours' labels.
        if (phones[i].silence || recording.ends.size() != sentence[phrase].phones.size())
            continue;
        std::vector<int> features;
        for (const Feature& feature : kFeatures)
        {
            const std::string value(Find(phones[i].full, feature));
            const std::string name = value == "pau" ? "_" : value;
            const auto id = std::ranges::find(m_phones, name, &datakit::UnitPhone::name) - m_phones.begin();
            features.push_back(feature.is_phone ? static_cast<int>(id) : value == "x" ? -1 : std::atoi(value.c_str()));
        }
        // A phone starts where the one before it ends, so a phrase must open with a silence, which
        // is skipped above. Frames 10 to 20 give a third of 3 and the parts 10-13, 13-16 and
        // 16-20: the last takes the remainder.
        const std::size_t start = recording.ends[phone - 1], end = recording.ends[phone], third = (end - start) / 3;
        const bool asks = phones[i].full.ends_with("/T:1");  // the last word of a question does
        std::size_t wordEnd = i;
        while (!phones[wordEnd].wordEnd && wordEnd + 1 < phones.size())
            ++wordEnd;
        m_durations.push_back({features, {kDurationScale * static_cast<float>(end - start)}});
        for (const Place place : {Start, Middle, End})
        {
            // Averages log F0 over frames with a pitch above 0. A part without such frames adds no
            // example.
            float sum = 0, count = 0;
            for (std::size_t f = start + place * third; f < (place == End ? end : start + (place + 1) * third); ++f)
                if (const float pitch = recording.frames[f].pitch; pitch > 0)
                {
                    sum += std::log(pitch);
                    ++count;
                }
            // How far into the word this part lies: in a word of two phones it goes from 0/6 to
            // 5/6, so the rise grows evenly from nothing.
            const float part = static_cast<float>(3 * (i - word) + static_cast<std::size_t>(place)) / static_cast<float>(3 * (wordEnd - word + 1));
            if (count > 0)
                m_logF0[place].push_back({features, {kLogF0Scale * (sum / count + (asks ? part * m_rise : 0))}});
        }
    }
}

// The states of a phone share its length.
CProsodyTrees::Files CProsodyTrees::LearnDurations() const
{
    // A mean answer of 150 is 15 frames, or 3 for each state; a variance of 400 is 4 square
    // frames, or 0.8 for each. A leaf has its five means first, then its five variances.
    constexpr float kStates = 5;
    std::string questions;
    const CTreeText durations(m_phones, recording::LearnTree(FormOfTrees(), m_durations), m_durations, questions);
    datakit::CByteWriter durationLeaves;
    durationLeaves.U32(static_cast<std::uint32_t>(durations.leaves.size()));
    for (const auto& [mean, variance] : durations.leaves)
        for (const float value : {mean / kDurationScale, variance / (kDurationScale * kDurationScale)})
            for (int state = 0; state < static_cast<int>(kStates); ++state)
                durationLeaves.F32(value / kStates);
    return {{"dur-pdf", durationLeaves.Take()}, {"dur-tree", datakit::ToBytes(questions + "{*}[2]\n" + durations.text)}};
}

CProsodyTrees::Files CProsodyTrees::LearnLogF0(double pitch) const
{
    double sum = 0, count = 0;
    for (const std::vector<Example>& examples : m_logF0)
        for (const Example& example : examples)
        {
            sum += example.answer[0] / kLogF0Scale;
            ++count;
        }
    // Moves the mean over all examples to the log of the wished pitch. If they average log 100 and
    // 200 Hz is wished, each leaf rises by log 2, which doubles its F0 and keeps the melody's
    // shape.
    const auto higher = static_cast<float>(pitch > 0 && count > 0 ? std::log(pitch) - sum / count : 0);

    std::string questions, trees;
    datakit::CByteWriter counts, leaves;
    for (const auto& [state, place] : {std::pair{2, Start}, {4, Middle}, {6, End}})
    {
        // The three trees add to the same `questions`, which keeps their names apart in the one
        // file.
        const CTreeText tree(m_phones, recording::LearnTree(FormOfTrees(), m_logF0[place]), m_logF0[place], questions);
        trees += "{*}[" + std::to_string(state) + "]\n" + tree.text;
        counts.U32(static_cast<std::uint32_t>(tree.leaves.size()));
        // Only the mean and the variance are learned; the other five values are the same for each
        // leaf. The shift belongs to the mean alone, as it leaves the variance unchanged.
        for (const auto& [mean, variance] : tree.leaves)
            for (const float value : {mean / kLogF0Scale + higher, 0.0f, 0.0f, variance / (kLogF0Scale * kLogF0Scale), 1.0f, 1.0f, 1.0f})
                leaves.F32(value);
    }
    // The table starts with the leaf counts of all three trees, followed by their leaves in the
    // same order, hence two writers.
    counts.Append(leaves.Get());
    return {{"lf0-pdf", counts.Take()}, {"lf0-tree", datakit::ToBytes(questions + trees)}};
}

}
