// Where the speech of a request goes: a chain of destinations that take samples, and beside
// them the events that tell when something is heard. A chain belongs to one port and to the
// thread that speaks.
#pragma once

#include <cstdint>
#include <string>

namespace qlv::unitsel {

class IAudioDestination;

// Samples are 16-bit and signed, in the machine's byte order.
struct AudioFormat
{
    std::uint8_t channels;
    std::uint8_t bytesPerSample;
    float sampleRate;
};

// What happens at that moment of the speech; the event's value is its time in milliseconds.
enum AudioEvent : std::uint32_t
{
    EVENT_sentence = 1,  // a sentence ends
    EVENT_word = 2,      // the data: its name
    EVENT_viseme = 3,    // a VisemeEvent
    EVENT_mark = 4,      // its name
    EVENT_rename = 5,    // the name of a sentence
};

struct VisemeEvent
{
    std::uint16_t id;
    std::uint16_t flags;
    std::uint16_t nextId;
    float start;  // seconds
    float duration;
    std::string phoneme;
};

class IADEventListener
{
public:
    virtual ~IADEventListener() = default;
    virtual void onEvent(IAudioDestination* source, std::uint32_t id, void* data, long value) = 0;
};

// The order of the operations is fixed: modules may be built apart.
class IAudioDestination
{
public:
    virtual ~IAudioDestination() = default;

    // Answer how much was taken; the writer keeps the rest.
    virtual std::uint32_t writeSamples(std::int16_t* samples, std::uint32_t count, std::uint32_t rate) = 0;
    virtual std::uint32_t writeData(void* data, std::uint32_t bytes, const AudioFormat* format) = 0;
    virtual void silence(std::uint32_t milliseconds) = 0;

    // Recordings, which are raw samples without a header: by a registered name, or by a path below
    // the data root.
    virtual bool canPlay(const char* name) = 0;
    virtual void Play(const char* name) = 0;

    // Any file of that kind sounds under the speech again and again until another one or null takes
    // its place. With `playOut` it then first comes to its end.
    virtual void setBackground(const char* file, float volume, bool playOut) = 0;

    virtual void Stop() = 0;
    virtual bool open(void* argument) = 0;
    virtual void close() = 0;
    virtual float getDuration() = 0;  // seconds taken since it was opened, -1 when nobody counts
    virtual void writeEvent(std::uint32_t id, void* data, long value) = 0;
    virtual bool isReady() = 0;
    virtual const char* getDescription() = 0;
    virtual void addEventListener(IADEventListener* listener) = 0;
    virtual void removeEventListener(IADEventListener* listener) = 0;
    virtual void setVolume(float volume) = 0;  // of what sounds beside the speech
    virtual AudioFormat* getFormat() = 0;
};

// How a host takes the speech itself. `user` comes back with each call.
struct CustomAudioPlugin
{
    std::uint32_t (*write)(void* user, const void* data, std::uint32_t bytes, const AudioFormat* format);  // bytes taken
    void (*event)(void* user, std::uint32_t id, void* data, long value);
    int (*ready)(void* user);  // 0: drop what comes
};

// The argument with which a custom destination is opened.
struct CustomAudioTarget
{
    void* user;
    CustomAudioPlugin plugin;
};

}
