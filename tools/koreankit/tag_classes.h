// The classes of tags that an author defines, "noun = NCN NCA", and then writes in place of
// single tags.
#pragma once

#include "langkit/source.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>

namespace qlv::koreankit {

class CTagClasses
{
public:
    // `tagOf` finds a tag by its name, or throws.
    explicit CTagClasses(std::function<int(const std::string& name, int line)> tagOf) : m_tagOf(std::move(tagOf)) {}

    void Define(const langkit::SourceLine& line) { m_classes[line.left] = Members(line.right, line.number); }

    // Of all tags and classes in `names`.
    std::set<int> Members(const std::string& names, int line) const
    {
        std::set<int> members;
        for (const std::string& name : langkit::SplitWords(names))
            if (const auto known = m_classes.find(name); known != m_classes.end())
                members.insert(known->second.begin(), known->second.end());
            else
                members.insert(m_tagOf(name, line));
        return members;
    }

private:
    std::function<int(const std::string& name, int line)> m_tagOf;
    std::map<std::string, std::set<int>> m_classes;
};

}
