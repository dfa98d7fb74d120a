/* Reads a text aloud into a WAV file. */
#include <qlv/qlv.h>

#include <errno.h>
#include <getopt.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

/* Turns a command line into one run of the engine. main gathers the options in a Wish and takes
   the text from an argument or from standard input; Speak loads the voice, sets speed and pitch
   and hands the text in; WriteSpeech then fetches block after block into the file. A wrong command
   line ends with EXIT_USAGE, and whatever fails later with EXIT_FAILURE. */
static const char kUsage[] =
    "usage: speak [options] TEXT FILE.wav\n"
    "       speak [options] FILE.wav < TEXT\n"
    "\n"
    "  -d, --voices DIRECTORY  where the voices are (default: voices)\n"
    "  -l, --language LOCALE   for instance en_US (the default) or en_GB\n"
    "  -v, --voice NAME        for instance f00 (default: the language's own)\n"
    "  -s, --speed PERCENT     20, 40, 60, 80, 100 (the default), 150, 200 and so on to 400;\n"
    "                          others take the next lower one, below 60 the next higher one\n"
    "  -p, --pitch STEP        0 to 400, each 1 Hz higher (default: 100, the voice's own)\n"
    "\n"
    "Recorded voices take speed and pitch otherwise. Those with the letters F and M take any\n"
    "speed, but 400 is not quite twice as fast as 100; a step of pitch is 1 % below 100, down to\n"
    "40, and 2/3 % above. With x and y, 15 steps of pitch are 1 %.\n"
    "\n"
    "Text is UTF-8, plain or SSML.\n";

enum { EXIT_USAGE = 2 };

/* More samples than this and the sizes in a WAV file overflow. */
static const long kMostSamples = 0x3fffff00;

/* The directory points to a literal or into argv and is never freed; language, country and voice
   are copies that end with a 0 byte. */
struct Wish
{
    const char* directory;
    char language[16];
    char country[16];
    char voice[2]; /* one letter */
    unsigned number;
    int speed;
    int pitch;
};

static const char* Explain(uint32_t result)
{
    switch (result)
    {
    case QLV_BAD_ARGUMENT: return "there is no such language or voice";
    case QLV_NO_VOICE_FILE: return "a file of the voice is missing";
    case QLV_VOICE_RESERVED: return "this voice number is reserved";
    case QLV_VOICE_RETIRED: return "this voice is no longer supported";
    case QLV_EMPTY_TEXT: return "the text is empty";
    case QLV_NOT_LOADED: return "the voice is not loaded";
    case QLV_NO_MEMORY: return "out of memory";
    default: return "the engine refused";
    }
}

static int Fail(const char* what, uint32_t result)
{
    fprintf(stderr, "speak: %s: %s (code %u)\n", what, Explain(result), (unsigned)result);
    return EXIT_FAILURE;
}

static int Misused(const char* what)
{
    fprintf(stderr, "speak: %s; --help tells more\n", what);
    return EXIT_USAGE;
}

/* Accepts a text only if all of it is a decimal number within the limits: "80" passes, "80x" and
   "" don't. The number is stored even when the answer is 0, so callers must not use it then. */
static int IsNumber(const char* text, int least, int most, int* number)
{
    char* end;
    const long value = strtol(text, &end, 10);
    *number = (int)value;
    return end != text && !*end && value >= least && value <= most;
}

/* "en_US" or "en-US". */
static int ReadLocale(const char* text, struct Wish* wish)
{
    const size_t length = strcspn(text, "_-");
    /* Without a separator the country becomes empty: "ko" replaces the default US with nothing. */
    const char* country = text[length] ? text + length + 1 : "";
    /* Each part may have 15 bytes at most, as the 16th is for the closing 0. */
    if (length == 0 || length >= sizeof wish->language || strlen(country) >= sizeof wish->country)
        return 0;
    memcpy(wish->language, text, length);
    wish->language[length] = 0;
    strcpy(wish->country, country);
    return 1;
}

/* "f00": a letter and a number. */
static int ReadVoice(const char* text, struct Wish* wish)
{
    int number;
    /* An empty name must be ruled out first, since the number is read from the second byte on. */
    if (!text || !*text || !IsNumber(text + 1, 0, 99, &number))
        return 0;
    /* The byte behind the letter is still 0 from main's initializer, which makes this a string. */
    wish->voice[0] = *text;
    wish->number = (unsigned)number;
    return 1;
}

/* The whole stream with a 0 byte behind it, or null. The caller frees it. */
static char* ReadAll(FILE* in, size_t* length)
{
    size_t size = 0, room = 65536;
    char* text = malloc(room);
    while (text)
    {
        /* Leaves one byte free for the closing 0: the first call asks for 65535 of 65536. */
        size += fread(text + size, 1, room - size - 1, in);
        /* Fewer bytes than asked for mean the end of the stream or a read error; both end the
           loop. */
        if (size < room - 1)
            break;
        char* larger = realloc(text, room *= 2);
        /* A failed realloc leaves the old block alive, so it is freed here. The null then ends the
           loop and becomes the answer. */
        if (!larger)
            free(text);
        text = larger;
    }
    if (text)
        text[size] = 0;
    *length = size;
    return text;
}

/* Speaks the text that the engine holds, block by block, so that a long one takes no
 * more memory than a short one. */
static int WriteSpeech(const char* path)
{
    FILE* out = fopen(path, "wb");
    if (!out)
    {
        fprintf(stderr, "speak: can't write \"%s\": %s\n", path, strerror(errno));
        return EXIT_FAILURE;
    }

    /* The header needs the length, so it is written once more at the end. */
    long samples = 0;
    uint32_t result = QLV_OK;
    /* Holds the place of the header with a length of 0, so that the samples land behind it. */
    int written = QLVSaveWave_Header(out, 0) == 1;
    while (written && samples < kMostSamples)
    {
        int16_t block[QLV_BLOCK_SAMPLES];
        result = QLVSynthesize(block);
        if (result == QLV_TEXT_DONE || result > QLV_CHUNK_END)
            break;
        /* The end of a sentence or chunk brings no speech, so nothing is written for it. */
        if (result != QLV_OK)
            continue;
        written = QLVSaveWave_Pcm(out, block, QLV_BLOCK_SAMPLES) == QLV_BLOCK_SAMPLES;
        samples += QLV_BLOCK_SAMPLES;
    }
    /* A sample has 2 bytes. At the limit the loop stops at 1073741600 samples, whose 2147483200
       bytes still fit in 32 bits with a sign. */
    written = written && fseek(out, 0, SEEK_SET) == 0 && QLVSaveWave_Header(out, (int32_t)(samples * 2)) == 1;
    /* fclose comes first in the test, so the file is closed in any case, and errors that show only
       when buffers are flushed count too. */
    if (fclose(out) != 0 || !written)
    {
        fprintf(stderr, "speak: can't write %s\n", path);
        return EXIT_FAILURE;
    }
    /* Without QLV_TEXT_DONE either the engine reported an error or the limit was reached. In both
       cases the file has a header that fits the samples written so far. */
    if (result != QLV_TEXT_DONE)
    {
        if (result > QLV_CHUNK_END)
            return Fail("speaking ended early", result);
        fprintf(stderr, "speak: the text is too long for one WAV file; its start was written\n");
        return EXIT_FAILURE;
    }
    fprintf(stderr, "%s: %.1f seconds\n", path, (double)samples / QLVGetSamplingRate());
    return EXIT_SUCCESS;
}

static int Speak(const struct Wish* wish, const char* text, const char* path)
{
    uint32_t result = QLVSetVoice(0, wish->directory, '/', wish->language, wish->country, wish->voice, wish->number);
    if (result == QLV_OK)
        result = QLVInitialize();
    if (result != QLV_OK)
    {
        char what[256];
        snprintf(what, sizeof what, "%s_%s %s%02u in %s", wish->language, wish->country, wish->voice, wish->number,
                 wish->directory);
        return Fail(what, result);
    }
    /* Must follow QLVInitialize, which sets many voices back to their own values. The middle 100
       leaves the spectrum as it is. */
    QLVVoiceControl(wish->pitch, 100, wish->speed);
    char* spelled = SUPERVISER_GetText_emoji(text, wish->language, wish->country); /* null without emoji */
    result = QLVInputText(spelled ? spelled : text);
    free(spelled);
    const int status = result == QLV_OK ? WriteSpeech(path) : Fail("the text can't be read", result);
    /* Comes after WriteSpeech, which still asks the engine for blocks and for the sampling rate. */
    QLVFinalize();
    return status;
}

int main(int argc, char** argv)
{
    static const struct option kOptions[] = {
        {"voices", required_argument, 0, 'd'}, {"language", required_argument, 0, 'l'},
        {"voice", required_argument, 0, 'v'},  {"speed", required_argument, 0, 's'},
        {"pitch", required_argument, 0, 'p'},  {"help", no_argument, 0, 'h'},
        {0, 0, 0, 0},
    };
    struct Wish wish = {.directory = "voices", .language = "en", .country = "US", .speed = 100, .pitch = 100};
    const char* voice = NULL;
    int good = 1;
    for (int option; (option = getopt_long(argc, argv, "d:l:v:s:p:h", kOptions, NULL)) != -1;)
    {
        switch (option)
        {
        case 'd': wish.directory = optarg; break;
        case 'l':
            if (!ReadLocale(optarg, &wish))
                return Misused("a language has a name as en_US");
            break;
        case 'v': voice = optarg; break;
        case 's':
            if (!IsNumber(optarg, 20, 400, &wish.speed))
                return Misused("the speed is a number from 20 to 400");
            break;
        case 'p':
            if (!IsNumber(optarg, 0, 400, &wish.pitch))
                return Misused("the pitch is a number from 0 to 400");
            break;
        case 'h': return fputs(kUsage, stdout), EXIT_SUCCESS;
        /* Remembers the bad option and reads on; the usage follows once all options are read. */
        default: good = 0;
        }
    }
    /* Waits until all options are read, because the default voice depends on the language, which
       may stand anywhere among them. */
    if (!voice)
        voice = QLVGetDefaultVoice(0, wish.language, wish.country);

    /* One argument is the file, never the text: `speak "Hello"` must not write "Hello". */
    const int given = argc - optind;
    const char* path = given > 0 ? argv[argc - 1] : "";
    const size_t length = strlen(path);
    /* With one argument the name needs something before ".wav", so "a.wav" passes and ".wav"
       doesn't. The &= keeps an earlier bad option in force. */
    good &= given == 2 || (given == 1 && length > 4 && strcmp(path + length - 4, ".wav") == 0);
    if (!good)
        return fputs(kUsage, stderr), EXIT_USAGE;
    if (!ReadVoice(voice, &wish))
        return Misused("a voice has a name as f00");

    if (given == 2)
        return Speak(&wish, argv[optind], path);
    size_t size = 0;
    char* text = ReadAll(stdin, &size);
    if (!text)
        return perror("speak"), EXIT_FAILURE;
    int status = EXIT_FAILURE;
    /* strlen stops at the first 0 byte, so a shorter length than was read shows one inside the
       text. In UTF-16 every ASCII letter has one. */
    if (strlen(text) < size)
        fprintf(stderr, "speak: the text holds a 0 byte: it must be UTF-8, not UTF-16\n");
    else
        status = Speak(&wish, text, path);
    free(text);
    return status;
}
