// Shows how the first voice of mainland Mandarin reads each line of the input:
//
//     echo 2个银行，我走 | build/tools/quality/mandarin-words build/voices/qlv_zh_CN
//     liǎngge yínháng | wó zǒu
//
// Without a voice it prints how the text is cut instead, numbers as they are: the words of a line with a tab
// between, each as text/part of speech/syllables.
#include "mandarin/analysis/number_context.h"
#include "mandarin/analysis/pinyin.h"
#include "mandarin/analysis/sentence.h"
#include "mandarin/gbk.h"

#include <iostream>
#include <string>

using namespace qlv;
using namespace qlv::mandarin;

namespace {

void ShowWords(const MyVector<CHINESE_WordRecord>& words)
{
    for (const CHINESE_WordRecord& word : words)
        std::cout << (&word == &words.front() ? "" : "\t") << Utf8(word.text) << '/' << word.pos << '/' << word.syllables;
}

void ShowSpeech(const CHINESE_InfoLab& table)
{
    MyVector<CHINESE_WordRecord> word(1);
    for (std::size_t i = 0; i < table.size(); ++i)
    {
        const CHINESE_PhoneRecord& record = table[i];
        if (!record.phone.starts_with("pau"))
        {
            word[0].phones += record.phone;
            if (record.tone != 'x')
                word[0].phones.back() = record.tone;
            word[0].phones += ' ';
        }
        if (i + 1 == table.size() || table[i + 1].wordIndex != record.wordIndex)
        {
            const std::string pinyin = GetPhoneticString(word, "");
            std::cout << pinyin.substr(0, pinyin.find('\r')) << (i + 1 == table.size() ? "" : record.phone.starts_with("pau") ? " | " : " ");
            word[0].phones.clear();
        }
    }
}

}

int main(int argc, char** argv)
{
    CHINESE_Context context;
    CHINESE_InfoLab table;
    if (argc > 1)
    {
        const std::string voice = argv[1];
        context.as_spoken = true;
        if (const std::uint32_t result = context.english.data.Load(util::CRegionFile::Open((voice + ".lng").c_str())))
            return std::cerr << "mandarin-words: " << voice << ".lng can't be loaded: " << result << '\n', 1;
        const auto pauses = util::CRegionFile::Open((voice + "_f00.pb").c_str());
        LoadCRF(context.crf, pauses ? pauses->ReadAll().value_or(std::vector<std::byte>()) : std::vector<std::byte>());
    }
    for (std::string line; std::getline(std::cin, line); std::cout << '\n')
    {
        if (argc == 1)
        {
            CHINESE_ProcessLingAnal(context, Gbk(line), table);
            ShowWords(context.words);
            continue;
        }
        frontend::CUtterance utterance;
        utterance.SetUtterance(line.data(), line.size());
        utterance.SetSentence(0, line.size());
        CHINESE_ProcessLingAnal(context, Gbk(SettleNumbers(utterance, context.english.data)), table);
        ShowSpeech(table);
    }
}
