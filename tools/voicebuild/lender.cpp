#include "voicebuild/lender.h"

#include "langkit/source.h"
#include "voicebuild/hts_voice.h"
#include "voicebuild/mapping.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

namespace qlv::voicebuild {

using namespace datakit;
using namespace langkit;

namespace {

void ReadFigure(Lender& lender, const SourceLine& line)
{
    if (line.left == "file")
        lender.file = line.right;
    else if (line.left == "accents")
        lender.accents = line.right;
    else if (line.left == "fall")
        lender.fall = std::to_string(ToNumber<float>(line.right, line.number));
    else if (line.left == "level")
        lender.level = ToNumber<float>(line.right, line.number);
    else if (line.left == "movement")
        lender.movement = ToNumber<float>(line.right, line.number);
    else if (line.left == "paragraph")
        lender.paragraph = std::to_string(ToNumber<int>(line.right, line.number));
    else if (line.left == "range")
        lender.range = ToNumber<float>(line.right, line.number);
    else if (line.left.starts_with("spectrum "))
    {
        std::vector<float>& movement = lender.spectrum[ToNumber<int>(line.left.substr(9), line.number)];
        for (const std::string& number : SplitWords(line.right))
            movement.push_back(ToNumber<float>(number, line.number));
        if (movement.size() != kCoefficients)
            throw SourceError(line.number, "expected " + std::to_string(kCoefficients) + " numbers");
    }
    else
        throw SourceError(line.number, "expected \"file\", \"fall\", \"level\", \"movement\", \"range\", \"paragraph\", \"accents\" or \"spectrum\" and a rate");
}

}

Lender ReadLender(const std::filesystem::path& path)
{
    Lender lender;
    for (const SourceSection& section : ReadSourceFile(path))
        for (const SourceLine& line : section.lines)
            if (section.title == "voice")
                ReadFigure(lender, line);
            else if (section.title == "questions")
                lender.questions[line.left] = SplitWords(line.right);
            else if (section.title == "melody")
                lender.melody.push_back(ReadMelody(line));
            else if (section.title == "melody with tones")
                lender.tonal_melody.push_back(ReadMelody(line));
            else if (section.title == "pauses")
                ReadPause(line, lender.pauses);
            else if (section.title == "voiced obstruents")
                lender.voiced_obstruents = SplitWords(line.left);
            else if (section.title == "sounds")
                lender.sounds.emplace(line.left, ParseRecipes(line.right));
            else
                throw SourceError(section.number, "expected [voice], [questions], [voiced obstruents], [sounds], [melody], [melody with tones] or [pauses]");
    return lender;
}

LentVoice LoadVoice(const Lender& lender, const std::filesystem::path& packages, int rate)
{
    const std::filesystem::path path = packages / lender.file;
    if (!std::filesystem::exists(path))
        throw std::runtime_error("packages.txt must name the package of " + lender.file);
    HtsVoice source = ReadHtsVoice(path);
    MapDurations(source.durations);
    MapSpectrum(source.spectrum, FormAt(rate), lender.level);
    MapLogF0(source.logF0);
    for (VoiceStream* const stream : {&source.durations, &source.spectrum, &source.logF0})
    {
        for (VoiceQuestion& question : stream->questions)
        {
            std::vector<std::string> patterns;
            for (const std::string& pattern : question.patterns)
                if (const auto meant = lender.questions.find(pattern); meant != lender.questions.end())
                    std::ranges::copy(meant->second, std::back_inserter(patterns));
                else
                    patterns.push_back(pattern);
            question.patterns = std::move(patterns);
        }
        MapQuestions(*stream);
    }
    return {std::move(source.durations), std::move(source.spectrum), std::move(source.logF0)};
}

}
