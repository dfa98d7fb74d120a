#include "voicebuild/korean.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <string_view>
#include <utility>

namespace qlv::voicebuild {

namespace {

using Patterns = std::vector<std::string>;

// "N" is a name or a number. The first row that fits a pattern counts.
struct KoreanQuestion
{
    std::string_view usual;
    std::array<std::string_view, 3> here;
};
constexpr KoreanQuestion kKoreanQuestions[] = {
    {"*|N/C:*", {"*-N+*", "*+N=*"}},                    // the syllable's vowel
    {"*=N@*", {"*=N/*"}},
    {"*^N-*", {"*^N-*"}},
    {"*+N=*", {"*+N=*"}},
    {"*-N+*", {"*-N+*"}},
    {"N^*", {"N^*"}},
    {"*-pau+*|N/I:*", {"*-#?+*/E:N"}},                  // a pause by what ends there
    {"*|N/I:*", {"*/E:N"}},                             // how the phrase ends
    {"*-1#*", {"*+#?=*", "*=#?/S:?@1_*"}},              // the last syllable of a phrase
    {"*&1-*", {"*^#?-*", "#?^*/S:1@*"}},                // the first one
    {"*&4-*", {"*/U:3_*"}},                             // words have some three of them
    {"*&5-*", {"*/U:4_*"}},
    {"*&6-*", {"*/U:5_*"}},
    {"*&7-*", {"*/U:6_*", "*/U:7_*", "*/U:8_*"}},
    {"*&1?-*", {"*/U:9_*", "*/U:1?_*"}},
};

// Where the usual labels tell more than ours: what holds mostly.
constexpr std::string_view kMostly =
    "@2_2/A:1_0_2/B:1-0-2@1-2&3-4#3-4$2-2!1-1;1-1|x/C:1+0+2/D:content_2/E:content+2@3+3&2+2#1+1/F:content_2/G:0_0/H:8=5@1=1|L-L%/I:0=0/J:14+9-2";

bool IsPause(std::string_view name) { return name == "pau" || name == "sp" || name == "lp"; }

void Translate(std::string_view pattern, const Patterns& initials, const Patterns& vowels, Patterns& all)
{
    if (pattern.find("/S:") != pattern.npos || pattern.find("/U:") != pattern.npos || pattern.find('#') == 2)
    {
        all.emplace_back(pattern);
        return;
    }
    if (pattern == "*@1_*")  // a syllable's first phone
    {
        for (const std::string& initial : initials)
            all.push_back("*-" + initial + "+*");
        return;
    }
    if (pattern == "*@?_1/*")  // its last one: the next begins a syllable, or is a pause
    {
        all.emplace_back("*+#?=*");
        for (const Patterns* const names : {&initials, &vowels})
            for (const std::string& name : *names)
                all.push_back("*+" + name + "=*");
        return;
    }
    for (const KoreanQuestion& translation : kKoreanQuestions)
    {
        const std::size_t at = translation.usual.find('N');
        const std::string_view before = translation.usual.substr(0, at), after = at == before.npos ? "" : translation.usual.substr(at + 1);
        std::string name;
        if (at != before.npos)
        {
            if (pattern.size() <= before.size() + after.size() || !pattern.starts_with(before) || !pattern.ends_with(after))
                continue;
            name = pattern.substr(before.size(), pattern.size() - before.size() - after.size());
            if (name.find_first_of("*/:@^+=&|#_-") != name.npos)
                continue;
        }
        else if (pattern != translation.usual)
            continue;
        for (const std::string_view form : translation.here)
            if (!form.empty())
            {
                all.emplace_back(form);
                if (const std::size_t place = form.find('N'); place != form.npos)
                    all.back().replace(place, 1, IsPause(name) ? "#?" : name);
            }
        return;
    }
    if (datakit::Fits(pattern, kMostly))
        all.emplace_back("*");
}

}

void AskKoreanLabels(datakit::VoiceStream& stream, const std::vector<std::string>& initials, const std::vector<std::string>& vowels)
{
    for (datakit::VoiceQuestion& question : stream.questions)
    {
        Patterns all;
        for (const std::string& pattern : question.patterns)
            Translate(pattern, initials, vowels, all);
        std::ranges::sort(all);
        all.erase(std::ranges::unique(all).begin(), all.end());
        if (std::ranges::count(all, "*") > 0)
            all = {"*"};
        question.patterns = all.empty() ? Patterns{"never"} : std::move(all);
    }
}

}
