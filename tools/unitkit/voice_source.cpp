/*
 * Reads the description of a voice, line by line, into a VoiceSource. Lines of [voice] go through
 * ReadFact, [phones] fills the list of phones, and [search] is passed on as text. A line that fits
 * none of these ends the reading with a SourceError that has its number.
 */
#include "unitkit/voice_source.h"

#include "langkit/source.h"

#include <map>
#include <stdexcept>

namespace qlv::unitkit {
namespace {

using langkit::SourceError;
using langkit::SourceLine;

void ReadFact(const SourceLine& line, VoiceSource& voice)
{
    if (line.left == "diphones")
        voice.diphones = line.right;
    else if (line.left == "words")
        voice.words = line.right;
    else if (line.left == "sentences")
        voice.sentences = langkit::ToNumber<std::size_t>(line.right, line.number);
    else if (line.left == "rise")
        voice.rise = langkit::ToNumber<double>(line.right, line.number);
    else if (line.left == "lengths" || line.left == "pitches")
    {
        // A line replaces the whole list, including the default length of 1: "lengths = 0.5"
        // offers halves only, and "lengths = 1 0.5" both.
        std::vector<double>& choices = line.left == "lengths" ? voice.lengths : voice.pitches;
        choices.clear();
        for (const std::string& choice : langkit::SplitWords(line.right))
            choices.push_back(langkit::ToNumber<double>(choice, line.number));
    }
    else if (line.left == "speaker" && (line.right == "man" || line.right == "woman"))
        voice.is_male = line.right == "man";
    else
        throw SourceError(line.number, "\"" + line.left + " = " + line.right + "\" is nothing that [voice] tells");
}

}

VoiceSource ReadVoiceSource(const std::filesystem::path& path, std::uint8_t language)
{
    using namespace datakit;
    // Vowels count as voiced, too.
    const std::map<std::string, std::uint32_t> kinds = {
        {"vowels", kPhoneVowel | kPhoneVoiced}, {"voiced", kPhoneVoiced}, {"voiceless", 0}};

    VoiceSource voice;
    // The pause is put in before anything is read, so it has id 0 and the phones of the file
    // follow from 1 in their order.
    voice.phones.push_back({"_", kPhoneSilence, language});
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(path))
        for (const SourceLine& line : section.lines)
            if (section.title == "voice")
                ReadFact(line, voice);
            else if (const auto kind = kinds.find(line.left); section.title == "phones" && kind != kinds.end())
                for (const std::string& name : langkit::SplitWords(line.right))
                    voice.phones.push_back({name, kind->second, language});
            else if (section.title == "search" && !line.right.empty())
                voice.options += line.left + ' ' + line.right + '\n';
            else
                throw SourceError(line.number, "expected [voice], [search], or [phones] with vowels, voiced and voiceless ones");
    return voice;
}

}
