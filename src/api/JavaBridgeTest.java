import com.kelvora.QLV.engine.QlvTTS;
import java.io.FileInputStream;
import java.io.IOException;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.Paths;
import java.util.ArrayList;
import java.util.List;
import java.util.concurrent.atomic.AtomicInteger;
import java.util.stream.Stream;

/** What a Java service may do wrong, against the sample voice: {@code java JavaBridgeTest VOICES}. */
final class JavaBridgeTest {
    private static final int BAD_ARGUMENT = 10;
    private static final int NO_VOICE_FILE = 11;

    private static String voices;
    private static int failures;

    public static void main(String[] arguments) throws Exception {
        voices = arguments[0];
        expect("initialize", 0, QlvTTS.initialize());
        choosesVoices();
        readsVoicesThroughDescriptors();
        refusesShortArrays();
        keepsCharactersBeyondTheBasicPlane();
        endsWhileSpeaking();
        System.exit(failures == 0 ? 0 : 1);
    }

    private static void expect(String what, Object expected, Object actual) {
        if (!expected.equals(actual)) {
            System.err.println(what + ": expected " + expected + ", got " + actual);
            ++failures;
        }
    }

    private static int choose(String directory) {
        return QlvTTS.setLanguage(directory, "en", "US", "f", 0, 0);
    }

    /** The bytes of speech, or minus the code that ended it. */
    private static int speak(String text) {
        int result = QlvTTS.speak(text);
        byte[] block = new byte[QlvTTS.BLOCK_BYTES];
        for (int bytes = 0; result <= QlvTTS.CHUNK_END; ) {
            result = QlvTTS.getSynthesizedData(block);
            if (result == QlvTTS.TEXT_DONE) {
                return bytes;
            }
            bytes += result == QlvTTS.OK ? block.length : 0;
        }
        return -result;
    }

    private static void choosesVoices() {
        expect("voice there", 0, QlvTTS.getIsLanguageAvailable(voices, "en", "US", "f", 0, 0));
        expect("voice missing", NO_VOICE_FILE, QlvTTS.getIsLanguageAvailable(voices, "en", "US", "f", 2, 0));
        expect("no such letter", BAD_ARGUMENT, QlvTTS.setLanguage(voices, "en", "US", "q", 0, 0));
        expect("null language", BAD_ARGUMENT, QlvTTS.setLanguage(voices, null, "US", "f", 0, 0));
        expect("default voice", "f00", QlvTTS.getDefaultVoice("en", "US"));
        expect("locales", true, QlvTTS.getSupportedLocales().contains("eng-USA"));

        expect("choose", 0, choose(voices));
        expect("rate", 16000, QlvTTS.getSamplingRate());
        int normal = speak("One, two, three.");
        expect("speech of a second", true, normal > 16000 && normal < 100000);
        QlvTTS.setParameters(200, 100, 100.0f, 0);
        expect("faster", true, speak("One, two, three.") < normal * 3 / 4);
        QlvTTS.setParameters(100, 100, Float.NaN, -1);
    }

    /** The way of Android, where voices lie in packages: descriptors of open files. */
    private static void readsVoicesThroughDescriptors() throws IOException {
        String[] names = {"qlv_en_US_f00.dt", "qlv_en_US_f00.qs", "qlv_en_US_f00.am", "qlv_en_US_f00.cfg", "qlv_en_US.lng"};
        List<FileInputStream> open = new ArrayList<>();
        QlvTTS.VoiceFile[] files = new QlvTTS.VoiceFile[names.length];
        for (int i = 0; i < names.length; ++i) {
            Path path = Paths.get(voices, names[i]).toRealPath();
            open.add(new FileInputStream(path.toFile()));
            files[i] = new QlvTTS.VoiceFile();
            files[i].filename = names[i];
            files[i].type = i + 1;
            files[i].fd = descriptorOf(path);
            files[i].length = Files.size(path);
        }
        expect("descriptors", 0, QlvTTS.setLanguageWithFD(files, "en", "US", "f", 0, 0));
        for (FileInputStream stream : open) {
            stream.close();
        }
        expect("speech from descriptors", true, speak("Hello.") > 0);

        files[2] = null;
        expect("null file", BAD_ARGUMENT, QlvTTS.setLanguageWithFD(files, "en", "US", "f", 0, 0));
        try {
            QlvTTS.setLanguageWithFD(new Object[] {"no file"}, "en", "US", "f", 0, 0);
            expect("wrong record", "an error", "none");
        } catch (NoSuchFieldError expected) {
            // the VM's own message says which field
        }
    }

    private static int descriptorOf(Path path) throws IOException {
        try (Stream<Path> descriptors = Files.list(Paths.get("/proc/self/fd"))) {
            for (Path descriptor : (Iterable<Path>) descriptors::iterator) {
                if (Files.exists(descriptor) && Files.isSameFile(descriptor, path)) {
                    return Integer.parseInt(descriptor.getFileName().toString());
                }
            }
        }
        throw new IOException("not open: " + path);
    }

    private static void refusesShortArrays() {
        expect("short block", BAD_ARGUMENT, QlvTTS.getSynthesizedData(new byte[QlvTTS.BLOCK_BYTES - 1]));
        expect("null block", BAD_ARGUMENT, QlvTTS.getSynthesizedData(null));
        expect("no room for a property", BAD_ARGUMENT,
                QlvTTS.loadProperty(new Object[0], "label-format", voices, "en", "US", "f", 0));

        QlvTTS.supervisor_InputText("kept", "en", "US");
        expect("no room for an utterance", false, QlvTTS.supervisor_GetUtterance(new String[2], false));
        String[] utterance = new String[3];
        expect("utterance", true, QlvTTS.supervisor_GetUtterance(utterance, false));
        expect("its text", "kept en US", String.join(" ", utterance));
        expect("used up", false, QlvTTS.supervisor_GetUtterance(utterance, false));
    }

    private static void keepsCharactersBeyondTheBasicPlane() throws IOException {
        String[] utterance = new String[3];
        QlvTTS.supervisor_InputText("a \uD83D\uDE00 b", "en", "US");
        QlvTTS.supervisor_GetUtterance(utterance, false);
        expect("emoji by name", "a  Grinning face  b", utterance[0]);

        // A configuration whose label format begins with an emoji in place of 4 letters.
        Path folder = Files.createTempDirectory("voices");
        Path file = folder.resolve("qlv_en_US_f00.cfg");
        byte[] bytes = Files.readAllBytes(Paths.get(voices, "qlv_en_US_f00.cfg"));
        String content = new String(bytes, StandardCharsets.ISO_8859_1);
        byte[] emoji = "\uD83D\uDE00".getBytes(StandardCharsets.UTF_8);
        System.arraycopy(emoji, 0, bytes, content.indexOf("(P_prev_prev"), emoji.length);
        Files.write(file, bytes);
        Object[] value = new Object[1];
        expect("loadProperty", 0, QlvTTS.loadProperty(value, "label-format", folder.toString(), "en", "US", "f", 0));
        expect("emoji in a property", true, String.valueOf(value[0]).startsWith("\uD83D\uDE00rev_prev"));
        Files.delete(file);
        Files.delete(folder);
    }

    /** A service is closed by one thread while another speaks. */
    private static void endsWhileSpeaking() throws InterruptedException {
        for (int round = 0; round < 5; ++round) {
            expect("choose again", 0, choose(voices));
            AtomicInteger spoken = new AtomicInteger();
            Thread speaker = new Thread(() -> spoken.set(speak("This text is long enough to be cut off. ".repeat(5000))));
            speaker.start();
            Thread.sleep(5);
            expect("terminate", 0, QlvTTS.terminate());
            speaker.join();
            expect("speaking ended with an error", true, spoken.get() < 0);
        }
    }
}
