/* The interface of the speech engine for a host, in C.
 *
 *     QLVSetVoice(0, "/voices", '/', "en", "US", "f", 0);
 *     QLVInitialize();
 *     QLVInputText("Hello, world.");
 *     for (unsigned result; (result = QLVSynthesize(block)) != QLV_TEXT_DONE;)
 *         if (result == QLV_OK) play(block, QLV_BLOCK_SAMPLES);
 *         else if (result > QLV_CHUNK_END && result != QLV_BUSY_SYNTHESIZE) break;    // an error
 *     QLVFinalize();
 *
 * There is one engine per process. Texts are UTF-8 and end with a 0 byte. A call
 * that finds another one at work answers a busy code at once and changes nothing.
 */
#ifndef QLV_QLV_H
#define QLV_QLV_H

#include <qlv/export.h>

#include <stdint.h>

/* Samples that a call of QLVSynthesize writes: 16 bits, mono. */
#define QLV_BLOCK_SAMPLES 80

/* Any other code tells of a fault in the voice's files or in a label. */
enum QLVResult
{
    QLV_OK = 0,
    QLV_TEXT_DONE = 1,      /* nothing was written; a new text may come */
    QLV_SENTENCE_END = 2,   /* nothing was written; call again */
    QLV_CHUNK_END = 3,      /* the block holds silence that belongs to no speech; call again */
    QLV_BAD_ARGUMENT = 10,  /* also a language, voice or voice number that the engine doesn't have */
    QLV_NO_VOICE_FILE = 11, /* a file of the voice can't be opened */
    QLV_VOICE_RESERVED = 12,
    QLV_VOICE_RETIRED = 13,
    QLV_NOT_INITIALIZED = 54,
    QLV_NO_TEXT = 55,       /* synthesis without a text */
    QLV_NOT_LOADED = 56,
    QLV_EMPTY_TEXT = 57,
    QLV_BUSY_SET_LANGUAGE = 100, /* plus the code of the call at work */
    QLV_BUSY_INITIALIZE = 117,
    QLV_BUSY_FINALIZE = 125,
    QLV_BUSY_INPUT_TEXT = 133,
    QLV_BUSY_SYNTHESIZE = 141,
    QLV_NO_BLOCK = 9011,    /* synthesis into a null block */
    QLV_PROPERTIES_ARE_FIXED = 1001005,
    QLV_NO_RESULT_POINTER = 1001024,
    QLV_NULL_ARGUMENT = 1001025,
    QLV_UNKNOWN_VOICE_LETTER = 1001026,
    QLV_UNKNOWN_LOCALE = 1001027,
    QLV_NO_CONFIG_FILE = 1001029, /* also one too short to be a configuration */
    QLV_NO_MEMORY = 1001030
};

/* A file of a voice as a region of an open file. The engine duplicates the
 * descriptor; the host may close its own once QLVInitialize has answered. */
typedef struct _VoiceDataFdInfo
{
    const char* filename; /* for the host's own use */
    uint32_t type;        /* 1 .dt, 2 .qs, 3 .am, 4 .cfg, 5 language data, 6 and 7 Mandarin, 8 and 9 units */
    int32_t fd;
    uint64_t offset;
    uint64_t length;
} _VoiceDataFdInfo;

/* What a unit-selection inventory says of itself. The texts belong to the library
 * until another inventory is loaded or QLVFinalize; null where the inventory doesn't say. */
typedef struct QLVInventory
{
    const char* synthesis_type;
    const char* language;
    const char* country;
    const char* locale;
    const char* variant;
    const char* voice_name;
    const char* exclusions;    /* XML */
    uint32_t language_id;
    uint32_t engine;           /* 2 an inventory without its units, 3 unit selection, 0 neither */
    float gain;
    int32_t lead_in;           /* milliseconds */
    int32_t second_lead_in;
    int32_t silence_threshold; /* the low 16 bits count */
    void* front_end;           /* null until the language is loaded */
} QLVInventory;

QLV_C_BEGIN

/* ---- Choosing a voice ---- */

/* `mode` 0 is the normal voice of a locale, 1 its dictionary voice. `voice` is one
 * letter: "f", "m", "p" statistical, "x", "y" Korean, "F", "M" unit selection.
 * A voice that is missing gives way to one of a related locale. Takes effect with
 * QLVInitialize, and from then on the engine reads the files where they lie: delete or
 * rename them as you like, but never write into them. */
uint32_t QLVSetVoice(uint32_t mode, const char* directory, char separator, const char* language,
                     const char* country, const char* voice, uint32_t number);
uint32_t QLVSetVoiceWithFD(uint32_t mode, const _VoiceDataFdInfo* files, int32_t count, const char* language,
                           const char* country, const char* voice, uint32_t number);

/* Whether exactly this voice is there; changes nothing. */
uint32_t QLVCheckVoiceAvailable(uint32_t mode, const char* directory, char separator, const char* language,
                                const char* country, const char* voice, uint32_t number);

/* Fixed file names in a fixed directory: 0 "/system/tts/lang_QLV/", 1
 * "/mnt/sdcard/QLV/". Voices 0 to 99 are "f", 100 to 199 "m". */
uint32_t QLVSet_Language(uint32_t language, uint32_t voice, uint32_t directory);

const char* QLVGetDefaultVoice(uint32_t mode, const char* language, const char* country); /* "f00" */
const char* QLVGetSupportedLocales(void);                                             /* "ces-CZE;dan-DNK;..." */

/* ---- Speaking ---- */

/* "F" and "M" voices speak on threads of their own, which a child process lacks after fork(): it
 * would wait for them for ever. Call fork() before QLVInitialize or after QLVFinalize, or let the
 * child start another program. */
uint32_t QLVInitialize(void);

/* Choose a voice before the next QLVInitialize, also the same one: "F" and "M" voices don't start
 * without. */
uint32_t QLVFinalize(void);

/* A text in plain writing or in SSML, which ends with "</speak>": what stands behind isn't spoken.
 * Cancels the text being spoken. */
uint32_t QLVInputText(const char* text);

/* Forgets the text, also while another thread speaks it. What is being spoken goes on to the end of
 * its sentence, or of the whole text with an "F" or "M" voice. */
uint32_t QLVClearText(void);

/* Writes the next QLV_BLOCK_SAMPLES. An error ends the text: from then on the answer is
 * QLV_NO_TEXT. Only after QLV_BUSY_SYNTHESIZE and QLV_NO_BLOCK, which change nothing, does the text
 * go on with the next call. */
uint32_t QLVSynthesize(int16_t* samples);

/* The same for a text that consists of full-context labels. */
uint32_t QLVSynthesizeLabel(int16_t* samples);

/* The phonetic transcription of the next sentence, owned by the library. Needs
 * QLVEnable_TTPOnly. */
uint32_t QLVPhoneticize(char** text);

/* Samples since the last text of an "x", "y", "F" or "M" voice. Statistical voices don't count theirs,
 * and leave the number as it was. */
uint32_t QLVGetNumberOfGeneratedPcms(void);
void QLVResetNumberOfGeneratedPcms(void);

/* What is wanted: speech, phonetic text, or mouth shapes. */
void QLVEnable_TTSOnly(void);
void QLVEnable_TTPOnly(void);
void QLVEnable_AvatarOnly(void);

/* ---- Emoji and signs ----
 * Voices pass over what isn't writing. The supervisor spells it out in their language;
 * hand what comes back to QLVInputText:
 *
 *     SUPERVISER_InputText("I \xE2\x9D\xA4 you", "en", "US");
 *     if (SUPERVISER_GetUtterance(&text, &length, &language, &country))
 *         ...                           text is "I  Red heart  you"
 *
 * A call that meets another one at work does nothing. */
void SUPERVISER_InputText(const char* text, const char* language, const char* country);

/* 1 and all of the text, 0 when there is none. SUPERVISER_ReleaseUtterance frees it. The
 * codes of language and country belong to the library; null if unknown. */
uint32_t SUPERVISER_GetUtterance(char** text, uint32_t* length, const char** language, const char** country);
void SUPERVISER_ReleaseUtterance(char* text);
void SUPERVISER_Clean(void);

void SUPERVISER_Set_LanguageDetect(int32_t on); /* without effect as yet */
void SUPERVISER_Set_TextToText_Emoji(int32_t on);

/* For texts of one's own, on any thread. The first two join surrogate pairs in place. The
 * new text belongs to the caller, who frees it; null when no emoji is in the text. */
char* SUPERVISER_GetText(char* text, const char* language, const char* country);
uint32_t SUPERVISER_GetText_surrogate_pair(char* text, uint32_t length);
char* SUPERVISER_GetText_emoji(const char* text, const char* language, const char* country);

/* ---- How the voice sounds ----
 * QLVInitialize sets a statistical or Korean voice back to its own values. */

/* Level 0 to 8: 60, 80, 100, 150, 200, 250, 300, 350, 400 %. */
void QLVSetSpeechSpeed(uint32_t level);

/* 100 is the voice's own. Speed is in percent. Most voices know 20, 40, 60, 80, 100, 150, 200
 * and so on to 400: others take the next lower one, below 60 the next higher one. A step of pitch is
 * 1 Hz. "F" and "M" voices take percentages, and change by less above 100. */
uint32_t QLVVoiceControl(int32_t pitch, int32_t spectrum, int32_t speed);

/* 100 another timbre, 200 monotone, anything else the voice's own. */
void QLVVoiceSelect(uint32_t type);

/* Offsets to the voice's own values. */
void QLVSetCtrlParam_SpeechSpeed(float offset);
void QLVSetCtrlParam_Pitch(float offset);
void QLVSetCtrlParam_Spectrum(float offset);

void QLVSetFramePeriod(int32_t samples);
int32_t QLVGetFramePeriod(void);
int32_t QLVGetSamplingRate(void);
uint32_t QLVGetVolume(void);

/* ---- WAV files ---- */

/* Fills 44 bytes for that many bytes of samples at the voice's rate. */
void QLVSetWaveHeader(void* header, int32_t dataBytes);

/* 0 when the whole file was written. */
uint32_t QLVSaveWave(const char* path, const int16_t* samples, int32_t dataBytes);

/* Write to an open C stream and answer how many items were written. */
uint32_t QLVSaveWave_Header(void* stream, int32_t dataBytes);
uint32_t QLVSaveWave_Pcm(void* stream, const int16_t* samples, int32_t count);

/* ---- Properties and versions ---- */

/* Reads one key of a voice's ".cfg" file; the caller frees the text. Without such
 * a key `value` becomes null. */
uint32_t QLVLoadProperty(char** value, const char* key, const char* directory, char separator, const char* language,
                         const char* country, const char* voice, uint32_t number);
uint32_t QLVLoadProperty_1(char** value, const char* key, const char* directory, const char* file);

/* Makes the inventory in `directory` the one in use, with its language and its sampling
 * rate. Whatever voice was at work needs QLVInitialize again. */
uint32_t QLVLoadInventory(QLVInventory* inventory, const char* directory);

/* Properties of the inventory in use, owned by the library; null if missing. */
const char* QLVGetProperty(const char* key);
uint32_t QLVSetProperty(const char* key, const char* value); /* always QLV_PROPERTIES_ARE_FIXED */
const char* QLVGetInventoryVersion(void);
const char* QLVGetLanguage(void);
const char* QLVGetCountry(void);

uint32_t QLVGetVersion(void);
const char* QLVGetVersion_String(void);

/* Ideographic full stops (U+3002, U+FF61) at the start of a text and the bytes they take; an
 * ellipsis (U+2026) counts 3. Those of other scripts end the count. */
uint32_t GetNumberOfContinuousFullStops(const char* text, int32_t* bytes);

QLV_C_END

#endif
