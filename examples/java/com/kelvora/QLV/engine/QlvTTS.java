package com.kelvora.QLV.engine;

/**
 * The speech engine for Java. There is one engine per process; its codes are those of
 * {@code qlv.h}, 0 for success. The library binds itself to this class by its name, so
 * neither the name nor a signature may change.
 */
public final class QlvTTS {
    /** The bytes of one block: 80 samples, 16 bits, mono, in the machine's byte order. */
    public static final int BLOCK_BYTES = 160;

    public static final int OK = 0;
    public static final int TEXT_DONE = 1;
    public static final int SENTENCE_END = 2;
    public static final int CHUNK_END = 3;

    /** A file of a voice as a region of an open file. */
    public static final class VoiceFile {
        public String filename;
        public int type;
        public int fd;
        public long offset;
        public long length;
    }

    static {
        System.loadLibrary("qlv");
    }

    private QlvTTS() {}

    public static native int initialize();

    public static native int terminate();

    /** Chooses a voice, for instance {@code ("voices", "en", "US", "f", 0, 0)}, and makes it ready. */
    public static native int setLanguage(
            String directory, String language, String country, String voice, int number, int mode);

    public static native int setLanguageWithFD(
            Object[] files, String language, String country, String voice, int number, int mode);

    public static native int getIsLanguageAvailable(
            String directory, String language, String country, String voice, int number, int mode);

    /** In percent. A preset of 1 to 6 replaces pitch and spectrum by a character of its own. */
    public static native int setParameters(int speed, int pitch, float spectrum, int preset);

    /** Takes a text. Its speech comes from {@link #getSynthesizedData}. */
    public static native int speak(String text);

    /** Writes the next block. Only after OK does it hold speech; after TEXT_DONE the text is over. */
    public static native int getSynthesizedData(byte[] block);

    public static native int getSamplingRate();

    public static native int getVersion();

    public static native String getDefaultVoice(String language, String country);

    public static native String getSupportedLocales();

    public static native String getProperty(String key);

    /** Reads one key of a voice's configuration into {@code result[0]}. */
    public static native int loadProperty(
            Object[] result, String key, String directory, String language, String country, String voice, int number);

    public static native void supervisor_InputText(String text, String language, String country);

    /** Writes the text with its emoji spelled out, its language and its country. */
    public static native boolean supervisor_GetUtterance(String[] result, boolean reserved);
}
