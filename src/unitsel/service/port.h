// How the service and its processing modules meet: a request port hands each sentence of a
// request to its modules, and they ask the port for options, the voice and the place where
// audio goes. The order of the operations is fixed: modules may be built apart.
#pragma once

#include <cstdint>

namespace qlv::unitsel {

class IAudioDestination;
class IDiphoneDB;
class INode;

// Arguments named `node` are an INode of the sentence document, or null.
class IPort
{
public:
    virtual ~IPort() = default;

    // ---- Jobs
    virtual int addJob(void* content, std::uint8_t flags) = 0;
    virtual IAudioDestination* getAudioDestination() = 0;
    virtual bool areJobsDone(void* unused) = 0;  // does a piece of work when they aren't
    virtual void resetJobs() = 0;
    virtual void stopJobs() = 0;  // safe from another thread
    virtual void reOpenAudio(void* argument) = 0;
    virtual float getAudioDuration() = 0;  // seconds; after a failed job minus its code / 1000

    // ---- Lexicons, the one added last first, and acronyms. Null when there is none.
    virtual int getNumOfLexiconIds() = 0;
    virtual void pushLexiconId(const char* id) = 0;
    virtual void popLexiconId() = 0;
    virtual const char* getLexiconId(int depth) = 0;
    virtual void addAcronym(const char* word, const char* qualifier, const char* expansion) = 0;
    virtual const char* getAcronym(const char* word, const char* qualifier) = 0;

    // False once the job was stopped or nobody takes audio: a module then ends its work.
    virtual bool canProcess(void* unused) = 0;

    // ---- Parameters. An attribute of the node or above it comes first, then what was set
    // here, then the configuration of the engine, at last `otherwise`.
    virtual bool getBoolParameter(const char* name, void* node, bool otherwise) = 0;
    virtual int getIntParameter(const char* name, void* node, int otherwise) = 0;
    virtual float getFloatParameter(const char* name, void* node, float otherwise) = 0;
    virtual const char* getStringParameter(const char* name, void* node, const char* otherwise) = 0;
    virtual void setBoolParameter(const char* name, bool value) = 0;
    virtual void setIntParameter(const char* name, int value) = 0;
    virtual void setFloatParameter(const char* name, float value) = 0;
    virtual void setStringParameter(const char* name, const char* value) = 0;

    // The voice that speaks the node, loaded when needed, and its language; null for none.
    virtual IDiphoneDB* getDiphoneDB(void* node) = 0;
    virtual const char* getLanguage(void* node) = 0;

    virtual const char* saveTranscoded(const char* text) = 0;  // a copy that lives as long as the port
    virtual void setDefaultAttributes(void* node) = 0;         // those of the voice that nobody above has
    virtual bool processNeural(void* node) = 0;                // whether somebody else spoke the node
};

// One step on the way from a sentence to its sound. A single object serves all ports at
// once, so it keeps nothing between calls. What it throws, a std::string as a message, ends
// the job of the port.
class IModule
{
public:
    virtual ~IModule() = default;
    virtual void handle(INode* /*node*/, IPort* /*port*/) {}  // a sentence, or one phrase of it
    virtual const char* name() { return "module"; }
    virtual int query(void* /*unused*/) { return 0; }
};

}
