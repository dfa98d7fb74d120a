// Is it heard where a voice of recorded units joins them, and how long does it make each sound?
//
//     unit-joins en_US_M02 build/voices < SENTENCES
//
// A click is a bend of the wave far sharper than those of the sound around it. Printed is each one
// at a join, with its word and its time since the sentences began; how often one comes at a join,
// and how often halfway between two joins: about as often, if joins are clean. Then come all
// phones, with their mean lengths.
#include "frontend/labels/text_writers.h"
#include "unitkit/reader.h"
#include "unitsel/service/engine.h"

#include <qlv/qlv.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <map>
#include <numeric>
#include <regex>
#include <string>
#include <vector>

using namespace qlv;

namespace {

// Units are joined within phones, about in the middle.
struct Phone
{
    std::string name;
    double seconds;
    std::size_t join;  // sample
    std::string word;
};

struct Speech
{
    std::vector<std::int16_t> samples;
    std::vector<Phone> phones;
    std::string word;  // that is being spoken
};

struct Sums
{
    int count = 0, clicks = 0;
    double seconds = 0;
};

std::uint32_t TakeSamples(void* user, const void* data, std::uint32_t bytes, const unitsel::AudioFormat*)
{
    const auto* const samples = static_cast<const std::int16_t*>(data);
    auto& all = static_cast<Speech*>(user)->samples;
    all.insert(all.end(), samples, samples + bytes / 2);
    return bytes;
}

void TakeEvent(void* user, std::uint32_t id, void* data, long)
{
    auto& speech = *static_cast<Speech*>(user);
    if (id == unitsel::EVENT_word)
        speech.word = static_cast<const char*>(data);
    if (id == unitsel::EVENT_word && !speech.phones.empty())
        speech.phones.back().word = speech.word;
    if (id != unitsel::EVENT_viseme)
        return;
    const auto& viseme = *static_cast<const unitsel::VisemeEvent*>(data);
    if (!speech.phones.empty())
        speech.phones.back().join = speech.samples.size();
    speech.phones.push_back({viseme.phoneme, viseme.duration, 0, speech.word});
}

// As the front end describes a phrase to the engine.
std::string Describe(const unitkit::ReadPhrase& phrase, const std::string& language)
{
    std::string xml = "<speak><s lang=\"" + language + "\">", alias;
    for (const unitkit::ReadPhone& phone : phrase.phones)
    {
        if (phone.name == "_")
            continue;
        alias += phone.name + (phone.is_stressed ? "1|" : "|");
        if (!phone.ends_word)
            continue;
        const bool isLast = &phone == &phrase.phones.back() - 1;
        xml += "<div text=\"";
        frontend::AppendXmlEscaped(xml, phone.word);
        xml += "\"><phoneme alphabet=\"custom\" alias=\"" + alias + (isLast ? phrase.end == unitsel::PAUSE_question ? "?" : "." : "") + "\">w</phoneme></div>";
        alias.clear();
    }
    return xml + "</s></speak>";
}

// How far the sharpest bend around a place stands out from the sound around it.
double Sharpness(const std::vector<std::int16_t>& samples, std::size_t place)
{
    constexpr std::size_t kNear = 80, kAround = 480;  // 5 and 30 ms
    constexpr double kQuiet = 30;                     // bends that nobody hears

    if (place < kAround + 1 || place + kAround + 1 >= samples.size())
        return 0;
    double sharpest = 0;
    std::vector<double> others;
    for (std::size_t i = place - kAround; i < place + kAround; ++i)
    {
        const double bend = std::abs(samples[i - 1] - 2.0 * samples[i] + samples[i + 1]);
        if (i >= place - kNear && i < place + kNear)
            sharpest = std::max(sharpest, bend);
        else
            others.push_back(bend);
    }
    std::ranges::sort(others);
    return sharpest / std::max(others[others.size() * 99 / 100], kQuiet);
}

}

int main(int argc, char** argv)
{
    constexpr double kClick = 2;         // sharper than this
    constexpr std::size_t kPeriod = 100; // samples that are held back when a unit begins

    const std::string voice = argc == 3 ? argv[1] : "";
    if (!std::regex_match(voice, std::regex("[a-z]{2}_[A-Z]{2}_[FM][0-9]{2}")))
    {
        std::fprintf(stderr, "usage: unit-joins LOCALE_VOICE VOICES_FOLDER < SENTENCES\n"
                             "for voices \"F\" and \"M\", such as en_US_M02\n");
        return 2;
    }
    const std::string locale = voice.substr(0, 5), language = locale.substr(0, 2), country = locale.substr(3);
    std::vector<std::string> phrases;
    {
        unitkit::CReader reader(argv[2], locale);
        for (std::string line; std::getline(std::cin, line);)
            for (const unitkit::ReadPhrase& phrase : reader.Read(line))
                phrases.push_back(Describe(phrase, language + '-' + country));
    }
    if (QLVSetVoice(0, argv[2], '/', language.c_str(), country.c_str(), voice.substr(6, 1).c_str(), static_cast<std::uint32_t>(std::stoul(voice.substr(7)))) != 0 || QLVInitialize() != 0)
    {
        std::fprintf(stderr, "unit-joins: there is no voice %s in %s\n", argv[1], argv[2]);
        return 1;
    }
    const unitsel::CustomAudioPlugin plugin = {TakeSamples, TakeEvent, [](void*) { return 1; }};
    constexpr std::uint32_t kRate = 16000;
    int joins = 0, clicksBetween = 0;
    std::size_t spoken = 0;  // samples of the phrases before
    std::map<std::string, Sums> phones;
    for (const std::string& phrase : phrases)
    {
        Speech speech;
        unitsel::IPort* const port = openTtSPort(unitsel::kCustomAudio, nullptr, kRate, 0);
        portSetCustomAudioPlugin(port, &plugin, &speech);
        portSetParameter(port, "Voice-Name", voice.c_str());
        portSetBoolParameter(port, "visemes", true);
        portSendXml(port, phrase.c_str(), static_cast<int>(phrase.size()));
        closePort(port);
        for (std::size_t i = 0; i + 2 < speech.phones.size(); ++i, ++joins)
        {
            const auto clicksAt = [&speech](std::size_t sample) { return Sharpness(speech.samples, sample + kPeriod) > kClick; };
            const Phone& phone = speech.phones[i];
            Sums& sums = phones[phone.name];
            ++sums.count;
            sums.seconds += phone.seconds;
            if (clicksAt(phone.join))
            {
                ++sums.clicks;
                std::printf("%7.2f s  %s, in its %s\n", static_cast<double>(spoken + phone.join) / kRate, phone.word.c_str(), phone.name.c_str());
            }
            clicksBetween += clicksAt((phone.join + speech.phones[i + 1].join) / 2);
        }
        spoken += speech.samples.size();
    }
    QLVFinalize();
    if (joins == 0)
    {
        std::fprintf(stderr, "unit-joins: %s\n", phrases.empty() ? "no sentences came" : "the voice said nothing, or doesn't tell its phones");
        return 1;
    }
    const int clicks = std::accumulate(phones.begin(), phones.end(), 0, [](int sum, const auto& phone) { return sum + phone.second.clicks; });
    std::printf("%d joins, clicks at %.2f %%, between them %.2f %%\n", joins, 100.0 * clicks / joins, 100.0 * clicksBetween / joins);
    for (const auto& [name, phone] : phones)
        std::printf("  %-4s %4.0f ms, clicks in %3d of %4d\n", name.c_str(), 1000 * phone.seconds / phone.count, phone.clicks, phone.count);
    return 0;
}
