// Which files make a language: those of its own folder, of the folders that it builds on, and what
// generators wrote. data/README.md tells how they count together.
#pragma once

#include "langkit/source.h"

#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace qlv::langkit {

class CSourceFiles
{
public:
    using Paths = std::vector<std::filesystem::path>;
    using Sections = std::vector<SourceSection>;
    using Compile = std::function<void(const Sections& sections)>;

    // Throws std::runtime_error if a folder builds on itself.
    explicit CSourceFiles(std::span<const std::filesystem::path> folders);

    const Paths& Folders() const { return m_folders; }
    std::filesystem::path Data() const { return m_folders.front().parent_path(); }

    // Those that count, the language's own first. Words may stand in two files, of which the second is a long
    // list of others.
    Paths FilesNamed(const std::string& name) const;

    // As the language wants to read it: perhaps in traditional characters, or in IT3.
    std::string TextOf(const std::filesystem::path& path) const;

    // These hand sources to `compile`, if there are any, and throw std::runtime_error that names the file of a mistake.
    void Read(const char* name, const std::function<void(const std::string& text)>& compile) const;  // the first file alone
    void ReadJoined(const char* name, const Compile& compile) const;                                 // what all say together
    void ReadOwn(const char* name, const Compile& compile) const;  // the same, but for what other languages say
    void Join(const Paths& paths, const Compile& compile) const;

    // Runs `compile` on what stands in these files, and adds to a mistake in which of them it is.
    static void Explain(const Paths& paths, const std::function<void()>& compile);

private:
    struct Choice { bool isWith = false; std::set<std::string> files; };

    void AddFolder(const std::filesystem::path& folder);
    void AddBase(const std::filesystem::path& folder, const std::vector<std::string>& line);
    bool Takes(const std::filesystem::path& folder, const std::string& file) const;

    Paths m_folders;
    std::set<std::filesystem::path> m_traditional;  // folders in simplified characters that are to be read otherwise
    std::map<std::string, Choice> m_choices;        // by the names of folders of which not all files count
};

}
