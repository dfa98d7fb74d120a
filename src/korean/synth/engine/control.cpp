/*
 * Leads from loading the data to handing out samples. After LoadTTSEngine has succeeded, an engine
 * from InitTTSThread takes a text in step1, is asked through step2 again and again until that
 * gives 0, and closes the text in step4. What belongs to one text, such as the sentence being
 * spoken and the stop flag, is kept in its TTSThread.
 */
#include "korean/synth/engine/control.h"

#include "korean/synth/joining/wave_synthesis.h"
#include "korean/synth/prosody/generation.h"
#include "korean/synth/prosody/models.h"
#include "korean/synth/prosody/stored_prosody.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/tables.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/reader/control_tag_reader.h"
#include "korean/text/sentence/sentences.h"
#include "korean/text/sentence/text_analysis.h"

namespace qlv::korean {

namespace {

bool LoadTTSData()
{
    const DataFiles files = FilesIn(start_dir);
    if (!LoadKTaggerEngine(files) || !LoadParserEngine(files) || !LoadPronData(files))
        return false;
    LoadCDB(files);
    // LoadWavSynDB reports success as 0, unlike the loaders before it.
    return LoadKorProsodyData(files) && LoadWavSynDB() == 0;
}

// Nothing but a pause.
bool IsSilent(const SentenceProsody& records)
{
    return records.empty() || (records.size() == 1 && records[0].phone == '$');
}

}

// Gives 0 on success and 1 on failure; an exception goes on to the caller after the clean-up.
// UnLoadTTSEngine then also runs for parts that were never loaded, so its calls have to allow
// that.
int LoadTTSEngine(std::string directory)
{
    start_dir = std::move(directory);
    // What was loaded before a failure would keep out the next voice.
    try
    {
        if (LoadTTSData())
            return 0;
    }
    catch (...)
    {
        UnLoadTTSEngine();
        throw;
    }
    UnLoadTTSEngine();
    return 1;
}

void UnLoadTTSEngine()
{
    EndKTaggerEngine();
    EndParserEngine();
    UnLoadPronData();
    UnLoadCDB();
    UnLoadKorProsodyData();
    UnLoadWavSynDB();
}

std::unique_ptr<TTSThread> InitTTSThread(void* context, OutputCallback output, std::uint64_t clientValue, int speaker)
{
    auto engine = std::make_unique<TTSThread>();
    engine->speaker = speaker;
    engine->output = output;
    engine->clientValue = clientValue;
    engine->outputContext = context;
    // The speaker has to be set by now, as the reset copies it to currentSpeaker.
    ResetTTSAttr(*engine);
    return engine;
}

void ResetTTSAttr(TTSThread& engine)
{
    engine.currentSpeaker = engine.speaker;
    engine.TakeHostsWishes();
}

int ChangeSpeaker(TTSThread& engine, int speaker)
{
    if (speaker < 0 || speaker >= kSpeakers)
        return 0;
    engine.speaker = speaker;
    ResetTTSAttr(engine);
    return 1;
}

// The range is tested first, because the number is an index into valid_speaker.
int CheckValidSpeaker(int speaker) { return speaker >= 0 && speaker < kSpeakers && valid_speaker[speaker]; }

void ChangeTTSAttr(TTSThread& engine, std::string_view tag)
{
    std::size_t index = 1;
    ParseCtrlTag(engine, tag, index, /*direct=*/true);
}

int _TextToSpeech_step1(TTSThread& engine, std::string_view text, bool areTagsEnabled)
{
    // A stop left over from the text before would end this one at its first step.
    engine.stop = false;
    return InitTextData(engine, text, 0, areTagsEnabled);
}

// Gives 1 while there may be more, and 0 at the end, on a stop or without a text. A call takes on
// at most one sentence or a further part of it. It may give 1 without samples, so empty samples
// don't mean the end.
int _TextToSpeech_step2(TTSThread& engine, std::vector<std::int16_t>& samples)
{
    samples.clear();
    if (!engine.textData)
        return 0;
    if (!engine.speakOn)
    {
        UPList units;
        const TextResult result = TextAnalysis(engine, units);
        if (result == TextResult::Done)
            return 0;
        if (result == TextResult::Sentence && !engine.stop)
            if (const SentenceProsody records = ProsodyGeneration(units, engine); !engine.stop && !IsSilent(records))
            {
                if (engine.outputBlockSize == 0)
                    samples = _WaveSynthesis_step1(engine, records);
                else
                    engine.speakOn = SpeakBitByBit(engine, records);
            }
    }
    // A speakOn set just above makes its first step in this same call. Once it returns false, the
    // next call goes on to new text.
    if (engine.speakOn && !engine.speakOn())
        engine.speakOn = nullptr;
    if (!engine.stop)
        return 1;
    // Drops what was read ahead, so that nothing of the stopped text is spoken later.
    engine.speakOn = nullptr;
    engine.pendingTokens.Clear();
    engine.textData->preSentence.Clear();
    return 0;
}

void _TextToSpeech_step4(TTSThread& engine)
{
    engine.speakOn = nullptr;
    CloseTextData(engine);
}

// From then on step2 returns a sentence's samples whole instead of speaking it in parts.
void _TextToSpeech_step5(TTSThread& engine) { engine.outputBlockSize = 0; }
void StopTextToSpeech(TTSThread& engine) { engine.stop = true; }

EngineInfo GetEngineInfo() { return {"BrevoTTS-E", "Ver 3.2.0.0.7", "Korean", '1'}; }

DBInfo GetDBInfo(int speaker)
{
    return CheckValidSpeaker(speaker) ? DBInfo{speaker, GetLoadedDBSampleRate()} : DBInfo{};
}

}
