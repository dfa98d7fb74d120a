// Builds the voice of a language as its voice.txt tells, see data/README.md:
//
//     build-voice en_US data/en_US/voice.txt data/voices PACKAGES_FOLDER OUTPUT_FOLDER
#include "datakit/control_file.h"
#include "datakit/files.h"
#include "datakit/voice.h"
#include "frontend/utterance.h"
#include "langkit/language_folders.h"
#include "langkit/language_source.h"
#include "voicebuild/korean.h"
#include "voicebuild/lender.h"
#include "voicebuild/lending.h"
#include "voicebuild/mandarin.h"
#include "voicebuild/mapping.h"
#include "voicebuild/voice_source.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <set>

using namespace qlv;

namespace {

// How the front end writes a label, so that the voice's questions understand it. What
// the voice wants to hear of accents comes between.
constexpr const char* kLabelFormat[] = {
    "(P_prev_prev.identity)^(P_prev.identity)-(P_curr.identity)+(P_next.identity)=(P_next_next.identity)"
    "@(P_curr.position_forward)_(P_curr.position_backward)"
    "/A:(S_prev.stressed)_0_(S_prev.#P)"
    "/B:(S_curr.stressed)-0-(S_curr.#P)@(S_curr.position_forward)-(S_curr.position_backward)"
    "&(S_curr.position_forward_in_AP)-(S_curr.position_backward_in_AP)"
    "#(<S_curr~AP_first>.#_S_stressed)-(<S_curr~AP_last>.#_S_stressed)",
    "|(S_curr.vowel)"
    "/C:(S_next.stressed)+0+(S_next.#P)"
    "/D:(W_prev.PoS)_(W_prev.#S)"
    "/E:(W_curr.PoS)+(W_curr.#S)@(W_curr.position_forward)+(W_curr.position_backward)&x+x#x+x"
    "/F:(W_next.PoS)_(W_next.#S)"
    "/G:(AP_prev.#S)_(AP_prev.#W)"
    "/H:(AP_curr.#S)=(AP_curr.#W)@(AP_curr.position_forward)=(AP_curr.position_backward)|(AP_curr.ending)"
    "/I:(AP_next.#S)=(AP_next.#W)"
    "/J:(U.#S)+(U.#W)-(U.#AP)"};

std::vector<float> WithUnitPrecisions(std::vector<float> means)
{
    means.resize(2 * means.size(), 1.0f);
    return means;
}

// The phonemes whose pitch is heard, by their labels.
voicebuild::PitchedSounds PitchedSoundsOf(const voicebuild::VoiceSource& source, const voicebuild::Lender& lender)
{
    voicebuild::PitchedSounds pitched;
    const auto add = [&](const std::string& ipa, const std::string& label) {
        if (const voicebuild::SoundKind kind = voicebuild::KindOf(ipa); kind != voicebuild::SoundKind::Voiceless)
            (kind == voicebuild::SoundKind::Vowel ? pitched.vowels : pitched.other_voiced).push_back(label);
    };
    for (const auto& sound : source.sounds)
        add(sound.ipa, sound.phoneme);
    if (source.sounds.empty())
        for (const auto& [ipa, recipes] : lender.sounds)
            add(ipa, recipes[0].phone);
    return pitched;
}

// Speaks with the lender's pitch, or with tones, and ends phrases as [melody] tells.
void MakeMelody(datakit::VoiceStream& logF0, _eTypeLanguage language, const voicebuild::VoiceSource& source, const voicebuild::Lender& lender)
{
    const voicebuild::PitchedSounds pitched = PitchedSoundsOf(source, lender);
    const bool hasTones = !source.tones.lines.empty();
    if (!hasTones)
    {
        if (!source.sounds.empty())
            voicebuild::SteadyPitch(logF0, pitched);
        voicebuild::StretchPitch(logF0, lender.range);
    }
    else
    {
        voicebuild::Tones tones = source.tones;
        tones.has_whole_rimes = language == LANGUAGE_zh_CN || language == LANGUAGE_ko_KR || tones.AreInNames();
        logF0 = voicebuild::MakeToneTrees(tones, pitched);
    }
    voicebuild::Melody melody = source.melody;
    const voicebuild::Melody& usual = hasTones ? lender.tonal_melody : lender.melody;
    melody.insert(melody.end(), usual.begin(), usual.end());
    voicebuild::WriteMelody(logF0, melody, pitched);
}

// An unknown phoneme would sound like noise, or like none, and nobody would hear of it.
void CheckPhonemes(_eTypeLanguage language, const std::filesystem::path& folder, const voicebuild::VoiceSource& source)
{
    std::map<std::uint16_t, std::string> labels = langkit::ReadPhonemeLabels(folder);
    for (const std::uint16_t pause : {frontend::kPauseMinor, frontend::kPauseMajor})
        if (!labels.contains(pause))
            throw std::runtime_error("phonemes.txt names no pause of the number " + std::to_string(pause));
    std::erase_if(labels, [&](const auto& phoneme) {
        const bool isLetter = language == LANGUAGE_ko_KR && phoneme.first < 'a';  // a consonant before it has a place
        return frontend::IsPause(phoneme.first) || phoneme.second == "/" || isLetter;
    });

    std::set<std::string> names;
    for (const auto& [number, label] : labels)
        names.insert(language == LANGUAGE_zh_CN ? voicebuild::EnglishPhoneInMandarin(label) : label);
    if (language == LANGUAGE_zh_CN)
        names.merge(voicebuild::PhonesOfSyllables(datakit::LoadFile(QLV_MANDARIN_SYLLABLES)));
    for (const std::string& name : names)
        if (std::ranges::none_of(source.sounds, [&](const auto& sound) { return datakit::Fits(sound.phoneme, name); }))
            throw std::runtime_error("[sounds] doesn't tell how to say \"" + name + "\"");
}

// How the lender says each phoneme of another language; none for her own.
std::vector<voicebuild::LentSound> LentSounds(const voicebuild::VoiceSource& source, const voicebuild::Lender& lender)
{
    const voicebuild::CIpaRecipes ipa(lender.sounds);
    std::vector<voicebuild::LentSound> sounds;
    for (const auto& sound : source.sounds)
    {
        voicebuild::Recipes recipes = sound.recipe.empty() ? ipa.Find(sound.ipa) : voicebuild::ParseRecipes(sound.recipe);
        if (source.has_stress_in_vowels)
            recipes = {sound.phoneme.ends_with('1') ? recipes.back() : recipes.front()};
        sounds.push_back({sound.phoneme, std::move(recipes)});
    }
    return sounds;
}

std::vector<std::string> VoicedObstruents(const std::vector<voicebuild::LentSound>& sounds, const voicebuild::Lender& lender)
{
    if (sounds.empty())
        return lender.voiced_obstruents;
    std::vector<std::string> obstruents;
    for (const voicebuild::LentSound& sound : sounds)
        if (std::ranges::find(lender.voiced_obstruents, sound.recipes[0].phone) != lender.voiced_obstruents.end())
            obstruents.push_back(sound.phoneme);
    return obstruents;
}

// For languages whose rimes are one phone: no lender's lengths fit them.
datakit::VoiceStream MandarinDurations(const voicebuild::VoiceSource& source, const std::vector<voicebuild::LentSound>& sounds)
{
    std::vector<voicebuild::TimedSound> timed;
    for (std::size_t i = 0; i < sounds.size(); ++i)
        timed.push_back({sounds[i].phoneme, source.sounds[i].ipa, !sounds[i].recipes[0].last.empty()});
    return voicebuild::MakeMandarinDurations(timed);
}

void AskKoreanLabels(datakit::VoiceModel& model, const voicebuild::VoiceSource& source)
{
    std::vector<std::string> initials, vowels;
    for (const auto& sound : source.sounds)
        if (voicebuild::KindOf(sound.ipa) == voicebuild::SoundKind::Vowel)
            vowels.push_back(sound.phoneme);
        else if (!sound.phoneme.ends_with('x') && !sound.phoneme.ends_with('q') && sound.phoneme != "nn")
            initials.push_back(sound.phoneme);
    voicebuild::AskKoreanLabels(model.durations, initials, vowels);
    for (datakit::VoiceStream& stream : model.parameters)
        voicebuild::AskKoreanLabels(stream, initials, vowels);
}

datakit::VoiceModel MakeVoice(_eTypeLanguage language, const voicebuild::VoiceSource& source, const voicebuild::Lender& lender,
                              const std::filesystem::path& packages)
{
    voicebuild::LentVoice voice = voicebuild::LoadVoice(lender, packages, source.rate);
    const std::vector<voicebuild::LentSound> sounds = LentSounds(source, lender);
    if (!sounds.empty())
    {
        voicebuild::LendDurations(voice.durations, sounds);
        voicebuild::LendSpectrum(voice.spectrum, sounds);
        voicebuild::LendLogF0(voice.logF0, sounds);
    }
    MakeMelody(voice.logF0, language, source, lender);
    if (source.has_stress_in_vowels)
        for (datakit::VoiceStream* const stream : {&voice.durations, &voice.spectrum, &voice.logF0})
            voicebuild::AskVowelsForStress(*stream, sounds);
    if (!source.tones.lines.empty() && !source.tones.AreInNames())
    {
        voicebuild::KnowTones(voice.durations, source.tones);
        voicebuild::KnowTones(voice.spectrum, source.tones);
    }

    if (language == LANGUAGE_zh_CN || language == LANGUAGE_zh_CN_classes || language == LANGUAGE_zh_TW)
        voice.durations = MandarinDurations(source, sounds);
    else
        voicebuild::ScaleDurations(voice.durations, source.length);
    voicebuild::Pauses pauses = source.pauses;
    pauses.insert(lender.pauses.begin(), lender.pauses.end());
    voicebuild::WritePauses(voice.durations, pauses, language == LANGUAGE_ko_KR);

    // Loudness isn't stretched: a chunk that holds nothing but a pause would tick.
    std::vector<float> movement = lender.spectrum.at(source.rate);
    movement.front() = 0;
    datakit::VoiceModel model{.durations = std::move(voice.durations),
                              .parameters = {std::move(voice.spectrum), std::move(voice.logF0),
                                             voicebuild::MakeBandAperiodicity(VoicedObstruents(sounds, lender), source.rate)},
                              .variances = {WithUnitPrecisions(movement), {}, {}}};
    if (language == LANGUAGE_ko_KR)
        AskKoreanLabels(model, source);
    if (language == LANGUAGE_zh_CN)
    {
        voicebuild::AskMandarinLabels(model.durations);
        std::ranges::for_each(model.parameters, voicebuild::AskMandarinLabels);
    }
    return model;
}

std::string LabelFormat(const voicebuild::Lender& lender, const voicebuild::VoiceSource& source)
{
    std::string format = kLabelFormat[0] + lender.accents + kLabelFormat[1];
    const auto replace = [&](const std::string& from, const std::string& to) {
        for (std::size_t at = 0; (at = format.find(from, at)) != format.npos; at += to.size())
            format.replace(at, from.size(), to);
    };
    if (source.has_stress_in_vowels)
    {
        replace("(<S_curr~AP_first>.#_S_stressed)-(<S_curr~AP_last>.#_S_stressed)", "x-x");
        replace(".stressed)", ".vowel)");
    }
    else if (!source.tones.lines.empty() && source.tones.here.find("/B:") != std::string::npos)
        replace(".stressed)", ".tone)");
    return format;
}

datakit::ControlFile MakeConfig(_eTypeLanguage language, const voicebuild::Lender& lender, const voicebuild::VoiceSource& source)
{
    const bool hasTones = !source.tones.lines.empty();
    datakit::ControlFile file{.language = language, .properties = {{"paragraph-pause", lender.paragraph}}};
    if (!source.fall.empty() || !hasTones)
        file.properties.emplace("phrase-fall", source.fall.empty() ? lender.fall : source.fall);
    // Mandarin's first front end has labels of its own, which tell more if the voice asks.
    if (language == LANGUAGE_zh_CN)
        file.properties.emplace("label-endings", "true");
    else
        file.properties.emplace("label-format", language == LANGUAGE_ko_KR ? voicebuild::kKoreanLabelFormat : LabelFormat(lender, source));
    _TypeCtrlParam& p = file.parameters;
    const voicebuild::SpectrumForm& form = voicebuild::FormAt(source.rate);
    p.m_sampling_rate = form.rate;
    p.m_frame_period = form.rate / 200;
    p.m_fft_length = form.fft_length;
    p.m_spectrum = static_cast<float>(form.warping);
    p.m_gain = hasTones ? 1.4f : 1.65f;  // no sample may reach the limit, and low tones have high peaks
    p.m_speeds = {2.0f, 1.25f, 1.0f, 0.6f, 0.45f, 0.36f, 0.3f, 0.257f, 0.225f};
    p.m_noise_offset = 0.0f;
    p.m_silence_level = 0.0f;
    p.m_leading_silence = 10.0f;
    p.m_trailing_silence = 60.0f;
    p.m_voicing_threshold = 0.5f;
    p.m_gv_weights = {lender.movement, 0.0f, 0.0f};
    p.m_vocoder = 5;
    return file;
}

}

int main(int argc, char** argv)
{
    if (argc != 6)
    {
        std::fprintf(stderr, "usage: build-voice LOCALE VOICE_FILE LENDERS_FOLDER PACKAGES_FOLDER OUTPUT_FOLDER\n");
        return 2;
    }
    try
    {
        const std::string locale = argv[1];
        const std::filesystem::path voiceFile = argv[2], lenders = argv[3], packages = argv[4], output = argv[5];
        const _eTypeLanguage language = langkit::LanguageOf(locale);
        const voicebuild::VoiceSource source = voicebuild::ReadVoiceSource(voiceFile);
        if (!source.sounds.empty())
            CheckPhonemes(language, voiceFile.parent_path().parent_path() / locale, source);
        const voicebuild::Lender lender = voicebuild::ReadLender(lenders / (source.lender + ".txt"));

        const datakit::VoiceFiles files = datakit::WriteVoice(MakeVoice(language, source, lender, packages));
        const std::string ofLanguage = output / ("qlv_" + langkit::LocaleOf(locale));
        const std::string name = ofLanguage + "_" + source.name;
        datakit::SaveFile(name + ".dt", files.trees);
        datakit::SaveFile(name + ".qs", files.tokens);
        datakit::SaveFile(name + ".am", files.pdfs);
        if (language == LANGUAGE_zh_CN)
            datakit::SaveFile(ofLanguage + ".pb", voicebuild::CompileBreaks(datakit::LoadFile(voiceFile.parent_path() / "breaks.txt")));
        datakit::ControlFile config = MakeConfig(language, lender, source);
        if (langkit::LocaleOf(locale) != locale)
            config.properties.emplace("language-data", "qlv_" + locale + ".lng");
        datakit::SaveFile(name + ".cfg", datakit::WriteControlFile(config));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "build-voice: %s: %s\n", argv[2], error.what());
        return 1;
    }
}
