#include "langkit/source_files.h"

#include "datakit/files.h"
#include "frontend/text/devanagari.h"
#include "langkit/language_folders.h"
#include "util/characters.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

namespace qlv::langkit {

CSourceFiles::CSourceFiles(std::span<const std::filesystem::path> folders)
{
    for (const std::filesystem::path& folder : folders)
        AddFolder(folder);
}

// A region's folder names those that it differs from in base.txt.
void CSourceFiles::AddFolder(const std::filesystem::path& folder)
{
    if (std::ranges::find(m_folders, folder) != m_folders.end())
        throw std::runtime_error(folder.string() + " is its own base");
    m_folders.push_back(folder);
    const std::string bases = std::filesystem::exists(folder / "base.txt") ? datakit::LoadFile(folder / "base.txt") : "";
    for (std::string_view rest = bases; !rest.empty();)
    {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        AddBase(folder, SplitWords(line));
    }
}

// "chinese in traditional characters", "en_US without words", "chinese with numbers tables"
void CSourceFiles::AddBase(const std::filesystem::path& folder, const std::vector<std::string>& line)
{
    if (line.empty())
        return;
    const std::string how = line.size() > 1 ? line[1] : "";
    if (how == "with" || how == "without")
        m_choices[line[0]] = {how == "with", {line.begin() + 2, line.end()}};
    const std::filesystem::path next = folder.parent_path() / line[0];
    if (how == "in" || m_traditional.contains(folder))
        m_traditional.insert(next);
    AddFolder(next);
}

// Whether a file of the folder counts here. The long list of words goes with the short one.
bool CSourceFiles::Takes(const std::filesystem::path& folder, const std::string& file) const
{
    const auto choice = m_choices.find(folder.filename());
    const std::string name = file == "pronunciations.txt" ? "words" : file.substr(0, file.find('.'));
    return choice == m_choices.end() || choice->second.files.contains(name) == choice->second.isWith;
}

CSourceFiles::Paths CSourceFiles::FilesNamed(const std::string& name) const
{
    const bool isWords = name == "words.txt";
    Paths paths;
    for (const std::filesystem::path& folder : m_folders)
        for (const std::string& file : isWords ? std::vector{name, std::string("pronunciations.txt")} : std::vector{name})
            if (Takes(folder, file) && std::filesystem::exists(folder / file))
                paths.push_back(folder / file);
    return paths;
}

// Hindi's front end knows Devanagari only in IT3, and so do its data. What is compared with a sentence, or changes
// it, is cut into tokens first: patterns.cpp and the lexicon's tables see to it.
std::string CSourceFiles::TextOf(const std::filesystem::path& path) const
{
    std::string text = datakit::LoadFile(path);
    if (m_traditional.contains(path.parent_path()))
        text = util::TraditionalText(text);
    const std::string name = path.filename();
    return name == "spelling.txt" || name == "tables.txt" || name == "patterns.txt" ? text : frontend::WriteInIT3(text);
}

void CSourceFiles::Read(const char* name, const std::function<void(const std::string& text)>& compile) const
{
    if (const Paths paths = FilesNamed(name); !paths.empty())
        Explain({paths.front()}, [&] { compile(TextOf(paths.front())); });
}

void CSourceFiles::ReadJoined(const char* name, const Compile& compile) const { Join(FilesNamed(name), compile); }

// The first file, what the language's generator adds, and those of folders that several languages share.
void CSourceFiles::ReadOwn(const char* name, const Compile& compile) const
{
    Paths paths = FilesNamed(name);
    const auto isLanguage = [](const std::filesystem::path& path) { return !IsSharedFolder(path.parent_path()); };
    const auto first = std::ranges::find_if(paths, isLanguage);
    if (first != paths.end())
    {
        const std::filesystem::path language = first->parent_path().filename();
        std::erase_if(paths, [&](const auto& path) { return isLanguage(path) && path.parent_path().filename() != language; });
    }
    Join(paths, compile);
}

void CSourceFiles::Join(const Paths& paths, const Compile& compile) const
{
    if (paths.empty())
        return;
    Explain(paths, [&] {
        const auto read = [&](std::size_t i) { return ReadSource(TextOf(paths[i]), static_cast<int>(i)); };
        std::size_t next = paths.size() - 1;
        Sections sections = read(next);
        while (next-- > 0)
            sections = JoinSources(read(next), std::move(sections));
        compile(sections);
    });
}

void CSourceFiles::Explain(const Paths& paths, const std::function<void()>& compile)
{
    try
    {
        compile();
    }
    catch (const SourceError& error)
    {
        throw std::runtime_error(paths.at(static_cast<std::size_t>(error.Source())).string() + ", " + error.what());
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(paths.front().string() + ", " + error.what());
    }
}

}
