/* Tools that come with the Korean voices "x" and "y", for hosts that keep texts and sounds of
 * their own. Texts are in EUC-KR. What a function allocates the caller frees.
 */
#ifndef QLV_KOREAN_TOOLS_H
#define QLV_KOREAN_TOOLS_H

#include <qlv/export.h>

#include <stdint.h>
#include <stdio.h>

QLV_C_BEGIN

/* ---- Texts typed without blanks, as in short messages ----
 * The voice that QLVInitialize loaded last knows how Korean is spaced. */
int32_t LoadSMSDB(void); /* 1, or 0 when the voice has no such table */
void UnLoadSMSDB(void);

/* The text with blanks between its words and a line feed behind each line. It comes back as it
 * is when it has blanks enough, or when nothing is loaded. Null without a text or memory, and
 * nothing for those who pass null as `spaced`. Answers 1. */
int32_t SMSToSpeech(char** spaced, const char* text);

/* Makes room for a character: moves `length` bytes one place on and ends them with a 0 byte. */
void RightShift(char* text, int32_t length);

/* The whole file with a 0 byte behind it; null when it can't be read. */
char* ReadTextFile(const char* path);

/* ---- Sounds of 16 bits, mono ---- */

/* The header of a WAV file. Call it first with `leaveRoom` 1, which writes 44 bytes to fill in
 * later; then, behind the samples, with 0. 0 when the stream can't be written. */
int32_t MakeWaveHeader(FILE* stream, uint32_t samplingRate, uint32_t dataBytes, int32_t leaveRoom);

/* Whole frames of G.722.1 speech, 60 bytes each. The stream holds a frame more than the sound
 * is long: `samples` needs 640 bytes for each frame but the first. Answers how many were written. */
int32_t g722_1_decoding(int32_t bytes, const uint16_t* frames, int16_t* samples);

/* Speech of 8 kHz for devices that play 11.025 kHz: `output` needs room for 2 + 441/320 of the
 * samples. Answer how many there are. The first filters, and goes on from sound to sound; the
 * second smooths. */
int32_t NewUpSampling8KTo11K(const int16_t* samples, int32_t count, int16_t* output);
int32_t UpSampling8KTo11K(const int16_t* samples, int32_t count, int16_t* output);

/* The filter itself, which keeps the speech band and makes it half as loud again. Both arrays
 * hold 9 numbers, 0 at first. */
int16_t sBPF(int16_t sample, int64_t* inputs, int64_t* outputs);

QLV_C_END

#endif
