import com.kelvora.QLV.engine.QlvTTS;
import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.File;
import java.io.IOException;
import java.nio.ByteOrder;
import javax.sound.sampled.AudioFileFormat;
import javax.sound.sampled.AudioFormat;
import javax.sound.sampled.AudioInputStream;
import javax.sound.sampled.AudioSystem;

/** Reads a text aloud into a WAV file: {@code java Speak VOICES TEXT FILE.wav}. */
final class Speak {
    public static void main(String[] arguments) throws IOException {
        if (arguments.length != 3) {
            System.err.println("usage: java Speak VOICES TEXT FILE.wav");
            System.exit(2);
        }
        QlvTTS.initialize();
        check("setLanguage", QlvTTS.setLanguage(arguments[0], "en", "US", "f", 0, 0));
        check("speak", QlvTTS.speak(arguments[1]));

        ByteArrayOutputStream speech = new ByteArrayOutputStream();
        byte[] block = new byte[QlvTTS.BLOCK_BYTES];
        for (int result; (result = QlvTTS.getSynthesizedData(block)) != QlvTTS.TEXT_DONE; ) {
            if (result == QlvTTS.OK) {
                speech.write(block);
            } else if (result > QlvTTS.CHUNK_END) {
                check("getSynthesizedData", result);
            }
        }

        boolean bigEndian = ByteOrder.nativeOrder() == ByteOrder.BIG_ENDIAN;
        AudioFormat format = new AudioFormat(QlvTTS.getSamplingRate(), 16, 1, true, bigEndian);
        AudioInputStream stream =
                new AudioInputStream(new ByteArrayInputStream(speech.toByteArray()), format, speech.size() / 2);
        AudioSystem.write(stream, AudioFileFormat.Type.WAVE, new File(arguments[2]));
        QlvTTS.terminate();
    }

    private static void check(String call, int result) {
        if (result != QlvTTS.OK) {
            System.err.println(call + " failed with code " + result);
            System.exit(1);
        }
    }
}
