// How fast texts are decoded, compared without regard to case and converted to
// the code pages of the Korean and Mandarin engines, beside a plain byte copy and
// iconv on the same text.
#include "util/characters.h"
#include "util/code_pages.h"
#include "util/unicode.h"

#include <benchmark/benchmark.h>
#include <iconv.h>

#include <cstdlib>
#include <string>

namespace {

// Measures the throughput of text routines in bytes of UTF-8 input. Each benchmark repeats a
// sentence into a long text before the clock starts, works through the whole of it in every round
// and reports the bytes through CountBytes. CopyBytes is the yardstick for Decode and Compare,
// while Iconv and Convert do the same conversion in two ways.
constexpr char kEnglish[] = "The quick brown fox jumps over the lazy dog, and 12 others follow. ";
constexpr char kKorean[] = "오늘 서울은 맑고, 낮 기온은 12도까지 오르겠습니다. ";
constexpr char kChinese[] = "今天北京天气晴朗，最高气温12度，適合外出散步。";

// Some pages of one sentence.
std::string Pages(const char* sentence)
{
    std::string text;
    // Adds whole sentences, so no character is cut in two: the English one has 67 bytes and ends
    // at 299 copies, 20033 bytes.
    while (text.size() < 20000)
        text += sentence;
    return text;
}

void CountBytes(benchmark::State& state, const std::string& text)
{
    // Counts what is read, not what is written, so a Hangul syllable counts 3 bytes whatever it
    // becomes.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text.size()));
}

void CopyBytes(benchmark::State& state, const char* sentence)
{
    const std::string text = Pages(sentence);
    std::string output(text.size() + 1, '\0');
    for (auto _ : state)
    {
        const char* in = text.c_str();
        char* out = output.data();
        // The 0 byte is copied too before it ends the loop, hence the extra byte of output.
        while ((*out++ = *in++)) {}
        benchmark::ClobberMemory();
    }
    CountBytes(state, text);
}

void Decode(benchmark::State& state, const char* sentence)
{
    const std::string text = Pages(sentence);
    // A character takes at least one byte, so there are never more characters than bytes.
    std::u32string output(text.size() + 1, U'\0');
    for (auto _ : state)
    {
        char32_t* out = output.data();
        for (std::string_view in = text; !in.empty();)
        {
            const qlv::util::Character character = qlv::util::FirstCharacter(in);
            // The loop ends only because each character takes some bytes off the front.
            in.remove_prefix(character.m_text.size());
            *out++ = character.m_code;
        }
        benchmark::ClobberMemory();
    }
    CountBytes(state, text);
}

void Compare(benchmark::State& state, const char* sentence)
{
    const std::string text = Pages(sentence);
    std::string other = text;
    // Changes ASCII letters alone. The Korean sentence has none, so there the comparison meets two
    // equal texts; in both cases it must go to the very end.
    for (char& c : other)
        if (c >= 'a' && c <= 'z')
            c = static_cast<char>(c - 'a' + 'A');
    for (auto _ : state)
        if (STRICMP(text.c_str(), other.c_str()) != 0)
            state.SkipWithError("the texts differ by more than case");
    CountBytes(state, text);
}

void Convert(benchmark::State& state, const char* sentence, void (*convert)(const char*, char*))
{
    const std::string text = Pages(sentence);
    // The converter isn't told how much room there is. This is enough for these sentences: Hangul
    // and Han characters shrink from 3 bytes to 2, and ASCII stays at 1.
    std::string output(text.size() + 1, '\0');
    for (auto _ : state)
    {
        convert(text.c_str(), output.data());
        benchmark::ClobberMemory();
    }
    CountBytes(state, text);
}

void Iconv(benchmark::State& state, const char* sentence, const char* codePage)
{
    std::string text = Pages(sentence);
    // Twice the input is enough even for GB18030, which can need 4 bytes for a character that has
    // 2 in UTF-8.
    std::string output(2 * text.size(), '\0');
    const iconv_t converter = iconv_open(codePage, "UTF-8");
    for (auto _ : state)
    {
        // iconv moves the pointers and lowers the counts, so each round sets them anew.
        char* in = text.data();
        char* out = output.data();
        std::size_t left = text.size(), room = output.size();
        // Besides errors, iconv reports characters it could only replace; either makes the answer
        // other than 0.
        if (iconv(converter, &in, &left, &out, &room) != 0)
            state.SkipWithError("iconv can't convert the text");
        benchmark::ClobberMemory();
    }
    iconv_close(converter);
    CountBytes(state, text);
}

}

BENCHMARK_CAPTURE(CopyBytes, english, kEnglish);
BENCHMARK_CAPTURE(Decode, english, kEnglish);
BENCHMARK_CAPTURE(Decode, korean, kKorean);
BENCHMARK_CAPTURE(Compare, english, kEnglish);
BENCHMARK_CAPTURE(Compare, korean, kKorean);
BENCHMARK_CAPTURE(Iconv, korean_euckr, kKorean, "EUC-KR");
BENCHMARK_CAPTURE(Convert, korean_euckr, kKorean, ConvertUtf8ToEuckr);
BENCHMARK_CAPTURE(Iconv, english_euckr, kEnglish, "EUC-KR");
BENCHMARK_CAPTURE(Convert, english_euckr, kEnglish, ConvertUtf8ToEuckr);
BENCHMARK_CAPTURE(Iconv, chinese_gb18030, kChinese, "GB18030");
BENCHMARK_CAPTURE(Convert, chinese_gb18030, kChinese, ConvertUtf8ToGb18030);
BENCHMARK_CAPTURE(Iconv, english_gb18030, kEnglish, "GB18030");
BENCHMARK_CAPTURE(Convert, english_gb18030, kEnglish, ConvertUtf8ToGb18030);
