#include "voicebuild/voice_source.h"

#include "langkit/language_folders.h"
#include "langkit/source.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <stdexcept>

namespace qlv::voicebuild {

using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;

namespace {

void ReadFact(const SourceLine& line, VoiceSource& voice)
{
    if (line.left == "name")
        voice.name = line.right;
    else if (line.left == "from")
        voice.lender = line.right;
    else if (line.left == "rate")
        voice.rate = langkit::ToNumber<int>(line.right, line.number);
    else if (line.left == "length")
        voice.length = langkit::ToNumber<float>(line.right, line.number);
    else if (line.left == "fall")
        voice.fall = std::to_string(langkit::ToNumber<float>(line.right, line.number));
    else if (line.left == "stress" && line.right == "vowels")
        voice.has_stress_in_vowels = true;
    else if (line.left == "unstressed tones")
        voice.tones.unstressed = langkit::SplitWords(line.right);
    else if (line.left == "tone" && line.right.find('T') != std::string::npos)
        voice.tones.here = langkit::Unquote(line.right);
    else if (line.left == "tone before")
        voice.tones.before = langkit::Unquote(line.right);
    else if (line.left == "tone after")
        voice.tones.after = langkit::Unquote(line.right);
    else
        throw SourceError(line.number, "\"" + line.left + "\" is nothing that [voice] tells");
}

// The engine takes names that begin like a pause for one, and others for numbers or signs
// of the label.
bool IsGoodLabel(const std::string& name)
{
    const auto isAllowed = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) != 0 || c == '?' || c == '_'; };
    return name != "x" && name != "X" && !name.starts_with("pau") && !name.starts_with("sp") && !name.starts_with("lp") &&
           std::ranges::all_of(name, isAllowed) && std::ranges::any_of(name, [](char c) { return std::isalpha(static_cast<unsigned char>(c)) != 0; });
}

// "/ts/ t+s", one of both, or "/a/" for several phonemes.
void ReadSound(const SourceLine& line, VoiceSource& voice)
{
    const std::size_t end = line.right.starts_with('/') ? line.right.find('/', 1) : 0;
    if (line.right.empty() || end == std::string::npos)
        throw SourceError(line.number, "expected a sound, as \"/a/\"");
    for (const std::string& phoneme : langkit::SplitWords(line.left))
    {
        if (!IsGoodLabel(phoneme))
            throw SourceError(line.number, "no phoneme can have the label \"" + phoneme + "\"");
        if (std::ranges::find(voice.sounds, phoneme, &VoiceSource::Sound::phoneme) != voice.sounds.end())
            throw SourceError(line.number, "\"" + phoneme + "\" is already there");
        voice.sounds.push_back({phoneme, end == 0 ? "" : line.right.substr(1, end - 1),
                                std::string(langkit::Trim(std::string_view(line.right).substr(end == 0 ? 0 : end + 1)))});
    }
}

void ReadFile(const std::filesystem::path& path, VoiceSource& voice)
{
    for (const SourceSection& section : langkit::ReadSourceFile(path))
        for (const SourceLine& line : section.lines)
            if (section.title == "voice")
                ReadFact(line, voice);
            else if (section.title == "sounds")
                ReadSound(line, voice);
            else if (section.title == "tones")
                ReadTone(line, voice.tones);
            else if (section.title == "melody")
                voice.melody.push_back(ReadMelody(line));
            else if (section.title == "pauses")
                ReadPause(line, voice.pauses);
            else
                throw SourceError(section.number, "expected [voice], [sounds], [tones], [melody] or [pauses]");
}

}

VoiceSource ReadVoiceSource(const std::filesystem::path& path)
{
    VoiceSource voice;
    ReadFile(path, voice);

    // Sounds that several languages share.
    std::filesystem::path folder = path.parent_path();
    for (std::string base, how; std::ifstream(folder / "base.txt") >> base && langkit::IsSharedFolder(base); base.clear())
    {
        // "chinese with numbers" has nothing else of it.
        if (std::ifstream(folder / "base.txt") >> base >> how && how == "with")
            break;
        folder = folder.parent_path() / base;
        if (std::filesystem::exists(folder / "voice.txt"))
            ReadFile(folder / "voice.txt", voice);
    }
    if (voice.lender.empty())
        throw std::runtime_error("[voice] must tell from whom the sounds come");
    if (voice.rate != 16000 && !voice.sounds.empty())
        throw std::runtime_error("sounds can be lent at 16000 Hz only");
    return voice;
}

}
