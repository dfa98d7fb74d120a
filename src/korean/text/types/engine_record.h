// The engine record: the voice's settings, the text being spoken and what is carried from
// one sentence to the next. Made by the speech side, handed to every step of both sides.
#pragma once

#include "korean/text/types/control_tags.h"
#include "korean/text/types/text_data.h"
#include "korean/text/types/tokens.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace qlv::korean {

struct BlockRecord;                      // see synth/joining/block_record.h

constexpr int kSpeakers = 20;
// 1 for those that the voices' files know.
extern const std::uint8_t valid_speaker[kSpeakers];

// What a text may ask for, in percent.
struct VoiceRange
{
    int lowest, highest;
};
constexpr VoiceRange kSpeedRange = {50, 200}, kVolumeRange = {0, 500}, kPitchRange = {80, 120};
constexpr int kLongestPause = 60'000;  // milliseconds

// A text to speak in place of another, see normalise/user_dictionary.h.
struct USRDictEntry
{
    std::string source;
    std::string replacement;
    bool sourceBeginsWord = false;       // a blank was written before it
    bool sourceEndsWord = false;
    bool replacementBeginsWord = false;
    bool replacementEndsWord = false;
    bool hasSentenceEnd = false;         // the source holds a mark that could end a sentence
    int tokenCount = 0;                  // that the source makes
};

struct TTSThread
{
    int speaker = 0;                     // of the loaded voice
    int currentSpeaker = 0;              // in force, as the next three
    int speed = 100;                     // percent
    int pitch = 100;
    int volume = 100;

    // What the host asked for: the end of a tag leads back to it.
    int hostSpeed = 100, hostPitch = 100, hostVolume = 100;
    void TakeHostsWishes() { speed = hostSpeed, pitch = hostPitch, volume = hostVolume; }

    // Gets the speech, block by block; 1 stops the sentence.
    int (*output)(void* context, const BlockRecord& block) = nullptr;
    std::uint64_t clientValue = 0;
    void* outputContext = nullptr;
    std::function<bool()> speakOn;       // the sentence at hand: gives out more of it, false once it is over

    std::unique_ptr<TextData> textData;  // null when no text is open
    bool stop = false;                   // asked for; every step may end early

    CtrlTagList controlTags;             // read, but no token holds them yet
    CtrlTagList endTags;                 // behind the last word of a sentence
    TokenList pendingTokens;             // rest of a sentence that was too long
    char sentenceClass = 'G';
    bool readsBrackets = true;
    bool continuesSentence = false;      // the sentence at hand is the rest of one that was cut
    bool wasCut = false;                 // the last one was
    int storedProsody = 0;               // that the sentence matched: a sentence's number from 1, -1 for phrases

    std::vector<USRDictEntry> userDictionary;  // empty when none is loaded

    std::uint16_t outputBlockSize = 0;   // in bytes; 0: the whole sentence at once
    bool highlight = false;              // tell which text each block speaks
    std::uint8_t lipSync = 0, textFormat = 0, charSet = 0, byteSwap = 0;  // kept for the host
};

// Where the voice's files lie; ends with a separator.
extern std::string start_dir;

// Takes reports of what went wrong. They lead nowhere; callers go on.
template<class... Arguments>
int error_msg(const Arguments&...)
{
    return 1;
}

}
