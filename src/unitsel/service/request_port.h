// A request port: speaks one text or XML request after the other. It cuts a request into
// sentences, runs its modules on each, and sends the sound through its own audio chain.
//
// One thread uses a port; only stopJobs may come from another.
#pragma once

#include "unitsel/service/audio/audio.h"
#include "unitsel/service/audio/marks_writer.h"
#include "unitsel/service/port.h"
#include "unitsel/service/xml/document_builder.h"
#include "unitsel/service/xml/node.h"

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::unitsel {

// Flags of a job.
constexpr std::uint8_t kJobXml = 1;    // else plain text
constexpr std::uint8_t kJobFile = 2;   // the content is the path of a file
constexpr std::uint8_t kJobWaits = 4;  // addJob comes back when all is spoken
constexpr std::uint8_t kJobSteps = 8;  // each areJobsDone does one node of an XML job, as all XML jobs do

// Why an XML job gave nothing, or ended early. Negative thousandths of it stand in for the duration.
constexpr std::uint32_t kJobNoXmlMessage = 11;
constexpr std::uint32_t kJobNoXml = 12;
constexpr std::uint32_t kJobFailedMessage = 21;
constexpr std::uint32_t kJobFailed = 22;

// Where the audio goes.
enum AudioType : std::uint8_t
{
    AUDIO_null = 0,
    AUDIO_default = 1,
    AUDIO_raw = 2,
    AUDIO_wav = 3,
    AUDIO_wavs = 4,
    AUDIO_mp3 = 5,
    AUDIO_sapi5 = 6,
    AUDIO_custom = 7,  // to the host; all others lead nowhere
    AUDIO_ogg = 8,
};

class TPort final : public IPort
{
public:
    // With all modules. A rate of 0 stands for 44100 Hz.
    TPort(std::uint8_t type, std::uint32_t sampleRate);

    // With what the text, or the file of that name, says in its lines: names of modules, "All",
    // "audio=custom", "samplerate=16000". Null says nothing.
    explicit TPort(const char* initText);
    ~TPort() override;
    TPort(const TPort&) = delete;
    TPort& operator=(const TPort&) = delete;

    int addJob(void* content, std::uint8_t flags) override;
    IAudioDestination* getAudioDestination() override { return m_audio.get(); }
    bool areJobsDone(void* unused) override;
    void resetJobs() override;
    void stopJobs() override { m_active = false; }
    void reOpenAudio(void* argument) override;
    float getAudioDuration() override;

    int getNumOfLexiconIds() override { return static_cast<int>(m_lexiconIds.size()); }
    void pushLexiconId(const char* id) override;
    void popLexiconId() override;
    const char* getLexiconId(int depth) override;
    void addAcronym(const char* word, const char* qualifier, const char* expansion) override;
    const char* getAcronym(const char* word, const char* qualifier) override;

    bool canProcess(void*) override { return m_active && m_audio->isReady(); }

    bool getBoolParameter(const char* name, void* node, bool otherwise) override;
    int getIntParameter(const char* name, void* node, int otherwise) override;
    float getFloatParameter(const char* name, void* node, float otherwise) override;
    const char* getStringParameter(const char* name, void* node, const char* otherwise) override;
    void setBoolParameter(const char* name, bool value) override { m_bools[name] = value; }
    void setIntParameter(const char* name, int value) override { m_ints[name] = value; }
    void setFloatParameter(const char* name, float value) override { m_floats[name] = value; }
    void setStringParameter(const char* name, const char* value) override;

    IDiphoneDB* getDiphoneDB(void* node) override;
    const char* getLanguage(void* node) override;
    const char* saveTranscoded(const char* text) override;
    void setDefaultAttributes(void* node) override;
    bool processNeural(void* node) override;

private:
    template<class T>
    using Map = std::map<std::string, T, std::less<>>;

    void LoadAllModules();
    void OpenAudio(std::uint8_t type, std::uint32_t sampleRate);

    void SpeakPlainText();
    void StepXml();
    void EndXml(bool done);
    void Fail(std::uint32_t ofMessage, std::uint32_t ofOther);

    template<class T, class Convert>
    T Parameter(const Map<T>& own, const char* name, void* node, T otherwise, const Convert& convert);
    void WriteMarksTo(const std::string& path);

    std::vector<IModule*> m_modules;
    std::unique_ptr<IAudioDestination> m_audio;

    std::atomic<bool> m_active = false;  // a job was begun and not stopped
    bool m_done = true;
    std::string m_job;
    std::uint8_t m_flags = 0;
    std::uint32_t m_error = 0;

    // Of the XML job at work: the node that comes next, null before the first one.
    std::unique_ptr<XNode> m_document;
    INode* m_next = nullptr;
    std::unique_ptr<SAX2DOMHandlers> m_handler;

    std::vector<std::string> m_lexiconIds;
    std::map<std::pair<std::string, std::string>, std::string> m_acronyms;  // by word and qualifier

    Map<bool> m_bools;
    Map<int> m_ints;
    Map<float> m_floats;
    Map<std::string> m_strings;
    std::unique_ptr<TMarkWritter> m_marks;
    std::string m_marksPath;
    std::set<std::string, std::less<>> m_saved;
};

}
