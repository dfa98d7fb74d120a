#include "recording/regression_tree.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace qlv::recording {

namespace {

constexpr int kMostValues = 64;  // that a question about a set can name

// Examples taken together.
struct Group
{
    std::size_t count = 0;
    std::vector<double> sum;

    void Add(const Group& other)
    {
        count += other.count;
        sum.resize(other.sum.size());
        for (std::size_t i = 0; i < sum.size(); ++i)
            sum[i] += other.sum[i];
    }
    // How much of the squares the mean explains. Parting examples well makes it larger.
    double Explained() const
    {
        double squares = 0;
        for (const double value : sum)
            squares += value * value;
        return count > 0 ? squares / static_cast<double>(count) : 0;
    }
    double Mean() const
    {
        double all = 0;
        for (const double value : sum)
            all += value;
        return all / static_cast<double>(count);
    }
};

struct Question
{
    double gain = 0;
    std::size_t feature = 0;
    std::vector<int> values;  // that answer yes; of a count the last one is the limit
};

class CLearner
{
public:
    explicit CLearner(const TreeForm& form) : m_form(form) {}

    datakit::ProsodyTree Learn(std::span<const Example*> examples) const
    {
        const Question question = FindQuestion(examples);
        datakit::ProsodyTree tree;
        if (question.values.empty())
        {
            const Group all = Sum(examples);
            for (const double value : all.sum)
                tree.answer.push_back(std::clamp(static_cast<int>(std::lround(value / static_cast<double>(all.count))), 0, 0x7FFF));
            return tree;
        }
        tree.feature = static_cast<int>(question.feature);
        const bool isNumeric = m_form.isNumeric[question.feature];
        if (isNumeric)
            tree.limit = question.values.back();
        else
            tree.values = question.values;
        const auto yes = std::partition(examples.begin(), examples.end(), [&](const Example* example) {
            const int value = example->features[question.feature];
            return isNumeric ? value > *tree.limit : std::ranges::find(tree.values, value) == tree.values.end();
        });
        const auto noCount = static_cast<std::size_t>(yes - examples.begin());
        tree.parts = {Learn(examples.first(noCount)), Learn(examples.subspan(noCount))};
        return tree;
    }

private:
    static Group Sum(std::span<const Example* const> examples)
    {
        Group all;
        for (const Example* example : examples)
            all.Add({1, {example->answer.begin(), example->answer.end()}});
        return all;
    }

    Question FindQuestion(std::span<const Example* const> examples) const
    {
        constexpr double kLeastGain = 0.002;  // of what is unexplained yet

        const Group all = Sum(examples);
        double squares = 0;
        for (const Example* example : examples)
            for (const float value : example->answer)
                squares += static_cast<double>(value) * value;
        Question best;
        best.gain = kLeastGain * (squares - all.Explained());
        for (std::size_t feature = 0; feature < m_form.isNumeric.size(); ++feature)
            Try(examples, all, feature, best);
        return best;
    }

    // The values in a row, counts by their size and others by their answers, are cut at each place.
    void Try(std::span<const Example* const> examples, const Group& all, std::size_t feature, Question& best) const
    {
        std::map<int, Group> byValue;
        for (const Example* example : examples)
        {
            Group& group = byValue[example->features[feature]];
            group.sum.resize(example->answer.size());
            ++group.count;
            for (std::size_t i = 0; i < group.sum.size(); ++i)
                group.sum[i] += example->answer[i];
        }
        std::vector<std::pair<int, Group>> row(byValue.begin(), byValue.end());
        if (!m_form.isNumeric[feature])
        {
            std::erase_if(row, [](const auto& entry) { return entry.first < 0 || entry.first > kMostValues; });
            std::ranges::stable_sort(row, {}, [](const auto& entry) { return entry.second.Mean(); });
        }
        Group yes;
        std::vector<int> values;
        for (std::size_t end = 1; end <= row.size(); ++end)
        {
            yes.Add(row[end - 1].second);
            values.push_back(row[end - 1].first);
            if (yes.count < m_form.fewest || yes.count + m_form.fewest > all.count)
                continue;
            Group no = all;
            no.count -= yes.count;
            for (std::size_t i = 0; i < no.sum.size(); ++i)
                no.sum[i] -= yes.sum[i];
            const double gain = yes.Explained() + no.Explained() - all.Explained();
            if (gain <= best.gain)
                continue;
            best = {gain, feature, values};
            // A set names the fewer examples, so that values never met go with the others.
            if (!m_form.isNumeric[feature] && no.count < yes.count)
            {
                best.values.clear();
                for (std::size_t i = end; i < row.size(); ++i)
                    best.values.push_back(row[i].first);
            }
        }
    }

    const TreeForm& m_form;
};

}

datakit::ProsodyTree LearnTree(const TreeForm& form, std::span<const Example> examples)
{
    std::vector<const Example*> all;
    for (const Example& example : examples)
        all.push_back(&example);
    return CLearner(form).Learn(all);
}

}
