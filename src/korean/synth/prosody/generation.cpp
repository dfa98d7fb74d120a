/*
 * Turns the words of a sentence, with their computed durations and pitch, into one flat row of
 * records: a leading silence, the phones, a pause behind each phrase, and the sentence's end.
 * ProsodyGeneration drives this and, when the sentence matched the stored prosody, hands the
 * finished records on to CDB2Prosody. Places in word and phrase are set in two passes, because
 * some depend on the neighbouring record. The silence between sentences depends on a flag that
 * outlives the call.
 */
#include "korean/synth/prosody/generation.h"

#include "config/config.h"
#include "korean/synth/prosody/phones.h"
#include "korean/synth/prosody/stored_prosody.h"

#include <algorithm>
#include <utility>

namespace qlv::korean {

namespace {

constexpr int kEdge = 100;  // place of the first and the last record

bool g_hasSpoken = false;   // a sentence came before, without a pause

// With a leading silence configured, the first sentence begins at once and later ones after 600
// ms; the exchange reads the flag and sets it in one step. The other branch leaves the flag alone.
Silence NextSilence()
{
    if (ARBITER_Get()->m_leading_silence == 0)
        return {10, 590};
    return {std::exchange(g_hasSpoken, true) ? 600 : 0, 0};
}

// These two values of firstPos win over the sentence's class.
std::uint8_t StyleOf(const KWord& word, char sentenceClass)
{
    if (word.firstPos == 61 || word.firstPos == 62)
        return word.firstPos == 61 ? 1 : 4;
    return sentenceClass == 'X' ? 2 : sentenceClass == 'Y' ? 3 : sentenceClass == 'Z' ? 4 : 0;
}

// No recordings of their own exist for these.
char RecordedPhone(char phone)
{
    constexpr std::string_view kVoicedOnsets = "GDBJ", kPlain = "gdbj";
    const std::size_t found = kVoicedOnsets.find(phone);
    return found == kVoicedOnsets.npos ? phone : kPlain[found];
}

// What all records of a word share.
PhonemeProsody RecordOf(const KWord& word)
{
    const auto ratio = [](int percent) { return static_cast<float>(percent) / 100; };
    PhonemeProsody record;
    record.speedRatio = ratio(word.speed);
    record.volumeRatio = ratio(word.volume);
    record.pitchRatio.fill(ratio(word.pitch));
    record.speaker = word.speaker;
    record.cdbItem = static_cast<std::uint16_t>(word.cdbItem);
    record.textStart = word.textStart;
    record.textEnd = word.textEnd;
    return record;
}

// Serves one sentence: Write moves the records out at its end. It only refers to the words and
// their prosody, so both must outlive it, and `prosody` needs an entry for each word.
class CRecordWriter
{
public:
    CRecordWriter(const TTSThread& engine, std::span<const KWord> words, std::span<const WordProsody> prosody)
        : m_engine(engine), m_words(words), m_prosody(prosody)
    {
    }

    SentenceProsody Write(char sentenceClass, Silence silence)
    {
        PhonemeProsody& first = m_records.emplace_back();
        first.phone = '$';
        first.duration = !m_words.empty() && m_words[0].pauseBefore > 0 ? Pause(m_words[0].pauseBefore) : silence.leading;
        first.speaker = m_engine.currentSpeaker;
        for (std::size_t w = 0; w < m_words.size(); ++w)
            WriteWord(w);
        // Must come before LiftQuestions, which looks for the '?' that End puts in place of the
        // last break.
        End(sentenceClass, silence.trailing);
        // Runs from left to right, so that each record is settled before it serves as the
        // neighbour of the next one.
        for (std::size_t i = 0; i + 1 < m_records.size(); ++i)
            SettlePlaces(m_records[i], m_records[i + 1]);
        if (Speaker() == 0)
            LiftQuestions();
        return std::move(m_records);
    }

private:
    static int Pause(int asked) { return std::min(asked, kLongestPause); }
    int Speaker() const { return m_words.empty() ? m_engine.currentSpeaker : m_words.back().speaker; }

    void WriteWord(std::size_t w)
    {
        constexpr int kSamplesPerMs = 16, kUsualPause = 300;

        const KWord& word = m_words[w];
        const bool beginsPhrase = w == 0 || m_words[w - 1].breakAfter != WordBreak::None;
        const bool endsPhrase = word.breakAfter != WordBreak::None;
        PhonemeProsody record = RecordOf(word);
        // The style follows the class in the engine record, while End uses the class passed to
        // Write.
        record.style = StyleOf(word, m_engine.sentenceClass);
        record.power = 1000;
        for (std::size_t j = 0; j < word.phones.size(); ++j)
        {
            const char phone = word.phones[j];
            record.phone = RecordedPhone(phone);
            // Samples become whole milliseconds, rounded down: 1000 samples give 62 ms.
            record.duration = m_prosody[w].durations[j] / kSamplesPerMs;
            // The record is reused for the whole word, so an unvoiced phone would otherwise keep
            // the pitch of the phone before it.
            record.f0 = {};
            // Asks for the phone as it was before RecordedPhone: 'G' is voiced and keeps its
            // pitch, although it is written as 'g', which isn't.
            if (IsPhoneOf(phone, kVoicedPhones))
                std::ranges::transform(m_prosody[w].pitch[j], record.f0.begin(), [](float hz) { return static_cast<std::int32_t>(hz); });
            SetPlaces(record, j, word.phones.size(), beginsPhrase, endsPhrase);
            m_records.push_back(record);
        }
        if (!endsPhrase)
            return;
        // A fresh record, so that the pause has no power, pitch or style from the last phone. A
        // minor break lasts 0 ms but still marks the phrase's end.
        PhonemeProsody pause = RecordOf(word);
        const bool isMajor = word.breakAfter == WordBreak::Major;
        pause.phone = isMajor ? ';' : '/';
        pause.duration = !isMajor ? 0 : word.pauseAfter > 0 ? Pause(word.pauseAfter) : kUsualPause;
        pause.wordPos = pause.phrasePos = 2;
        m_records.push_back(pause);
    }

    // Place of phone `j` of `count`.
    void SetPlaces(PhonemeProsody& record, std::size_t j, std::size_t count, bool beginsPhrase, bool endsPhrase) const
    {
        // There is a record before the first phone too, because Write begins with the '$'.
        const PhonemeProsody& before = m_records.back();
        const bool isLast = j + 1 == count;
        // Last wins over first, so a word of one phone gets 2. The phones g a N, alone in a
        // phrase, get word places 1, 0, 2 and phrase places 1, 1, 2: the vowel shares the place of
        // the onset that opens the phrase.
        record.wordPos = isLast ? 2 : j == 0 ? 1 : 0;
        if (isLast && endsPhrase)
            record.phrasePos = 2;
        else if (j == 0)
            record.phrasePos = beginsPhrase;
        else
            record.phrasePos = !isLast && j == 1 && before.phrasePos == 1 && IsPhoneOf(before.phone, kOnsetPhones) &&
                               IsPhoneOf(record.phone, kVowelPhones);
    }

    // The last break becomes the sentence's end.
    void End(char sentenceClass, int trailing)
    {
        // Without words this is the leading '$' itself, which then takes the sentence's class and
        // the trailing silence. An end asked for as '!' stays so only for speaker 2.
        PhonemeProsody& last = m_records.back();
        if (IsPhoneOf(last.phone, kBreakPhones))
        {
            last.phone = sentenceClass == '!' && Speaker() != 2 ? '$' : sentenceClass;
            last.duration = !m_words.empty() && m_words.back().pauseAfter > 0 ? Pause(m_words.back().pauseAfter) : trailing;
            last.wordPos = last.phrasePos = kEdge;
            last.cdbItem = 0;
        }
        m_records.front().wordPos = m_records.front().phrasePos = kEdge;
    }

    // Corrects the phrase place of `next` where SetPlaces couldn't tell. A phone that is a whole
    // phrase, or a whole word at the phrase's start, becomes 7.
    static void SettlePlaces(const PhonemeProsody& record, PhonemeProsody& next)
    {
        const bool isBreak = IsPhoneOf(record.phone, kBreakPhones);
        if (next.phrasePos == 2)
        {
            if (isBreak || next.wordPos == 1)
                next.phrasePos = 7;
        }
        else if (next.wordPos == 2 && (isBreak || next.phrasePos == 1))
            next.phrasePos = 7;
        // For a word of just onset and vowel that opens a longer phrase: SetPlaces gave the vowel
        // 0 as the word's last phone, and here it gets the onset's 1.
        if (IsPhoneOf(record.phone, kOnsetPhones) && record.phrasePos == 1 && next.wordPos == 2 && next.phrasePos != 2)
            next.phrasePos = 1;
    }

    // "..할까요?" rises high.
    void LiftQuestions()
    {
        // Starts at 4 because the pattern reaches three phones back and record 0 is the leading
        // silence. The fixed length and pitch replace what the models gave.
        for (std::size_t i = 4; i + 1 < m_records.size(); ++i)
            if (m_records[i].phone == 'Y' && m_records[i - 1].phone == 'a' && m_records[i - 2].phone == 'q' &&
                m_records[i - 3].phone == 'L' && m_records[i + 1].phone == '?')
            {
                m_records[i].duration = 280;
                m_records[i].f0 = {152, 253, 380};
            }
    }

    const TTSThread& m_engine;
    const std::span<const KWord> m_words;
    const std::span<const WordProsody> m_prosody;
    SentenceProsody m_records;
};

SentenceProsody SpecialUP2Prosody()
{
    PhonemeProsody record;
    record.phone = '$';
    record.f0Pos = {-1, -1, -1};
    record.duration = 1;
    return {record};
}

}

SentenceProsody KorProsody2Phoneme(const TTSThread& engine, std::span<const KWord> words, std::span<const WordProsody> prosody,
                                   char sentenceClass, Silence silence)
{
    return CRecordWriter(engine, words, prosody).Write(sentenceClass, silence);
}

SentenceProsody ProsodyGeneration(const UPList& phrases, TTSThread& engine)
{
    // Cleared before the early return, so that a sentence without words can't leave its match to
    // the next one.
    const int match = std::exchange(engine.storedProsody, 0);
    std::vector<KWord> words = ConvertUPlist2KWord(phrases);
    if (words.empty())
        return SpecialUP2Prosody();
    const char sentenceClass = ClassOfSentence(engine.textData ? engine.textData->sentence : "");
    const std::vector<WordProsody> prosody = MakeKorProsody(words, sentenceClass);
    // NextSilence is asked only once there are words: an empty sentence doesn't count as spoken.
    SentenceProsody records = KorProsody2Phoneme(engine, words, prosody, sentenceClass, NextSilence());
    return match == 0 ? records : CDB2Prosody(records, engine.currentSpeaker, match);
}

void ForgetLastSentence() { g_hasSpoken = false; }

}
