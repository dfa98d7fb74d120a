// Shows what the front end makes of a text, stage by stage:
//
//     analyse en_US qlv_en_US.lng "Dr. Lee paid $5."
//
// Without a text it reads the standard input.
#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"
#include "langc/sounds.h"
#include "langkit/language_folders.h"

#include <cstdio>
#include <iostream>
#include <iterator>
#include <string>

using namespace qlv::frontend;

namespace {

std::string NameOf(const char* name, std::uint32_t number) { return name ? name : std::to_string(number); }

void ShowTokens(const CUtterance& utterance)
{
    std::printf("tokens  ");
    for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
    {
        std::string name = NameOf(CStaticTokens::GetStaticTokenName(token->m_type), token->m_type);
        name.erase(0, name.starts_with("T_") ? 2 : 0);  // as patterns call them
        if (!token->m_text.empty())
            std::printf(" %s\"%s\"", name.c_str(), token->m_text.c_str());
    }
    std::printf("\n");
}

// A line for each word: its part of speech, its syllables and what follows it.
void ShowWords(const CUtterance& utterance, const CLanguageData& data)
{
    constexpr const char* kKinds[] = {"", "pronunciation", "spelled", "hangul", "break"};
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        std::printf("word     %-16s %-8s %s", word->m_text.c_str(), NameOf(data.m_pos_tags.Find(word->m_pos), word->m_pos).c_str(),
                    qlv::langc::SoundsOf(*word, data, ". ").c_str());
        if (word->m_word_type < std::size(kKinds) && word->m_word_type != WORD_read)
            std::printf("  (%s)", kKinds[word->m_word_type]);
        if (word->m_break == BREAK_markup)
            std::printf("  | pause of %u ms", word->m_break_ms);
        else if (IsBeforePause(*word))
            std::printf("  | %s pause", word->m_break == BREAK_minor ? "short" : "long");
        for (const CMorpheme& morpheme : word->m_morphemes)
            std::printf("%s%s/%s", &morpheme == word->m_morphemes.data() ? "  = " : "+", morpheme.m_text.c_str(),
                        NameOf(data.m_pos_tags.Find(morpheme.m_tag), morpheme.m_tag).c_str());
        std::printf("\n");
    }
}

void ShowPhrases(const CUtterance& utterance)
{
    for (const CAP* phrase = utterance.m_aps.m_first; phrase; phrase = phrase->m_next)
    {
        std::printf("phrase  ");
        for (const CWord* word = phrase->m_first_child; word; word = word->m_next_sibling)
            std::printf(" %s", word->m_text.c_str());
        std::printf("\n");
    }
}

int Analyse(qlv::analyzer::ILanguage& language, CLabel& labels, const std::string& text)
{
    constexpr const char* kTypes[] = {"statement", "question", "exclamation"};
    std::uint32_t result = language.InputText(text.data(), text.size());
    while (result == 0 && (result = language.SentenceBreak()) == 0)
    {
        const CUtterance& utterance = language.GetUtterance();
        std::printf("sentence %s  (%s)\n", language.GetSentence().c_str(), kTypes[utterance.m_sentence_type]);
        const std::uint32_t steps = language.Process();
        ShowTokens(utterance);
        ShowWords(utterance, language.GetLanguageData());
        ShowPhrases(utterance);
        if (const char* const phonemes = labels.GetPhoneticString())
            std::printf("phonemes %s\n", phonemes);
        labels.InitIterator();
        while (const char* label = labels.GetNext())
            std::printf("label    %s\n", label);
        if (steps != 0)
            std::printf("the steps ended with %u\n", steps);
        std::printf("\n");
        labels.Finalize();
        language.Reset();
    }
    if (result != kUtteranceDone)
        std::fprintf(stderr, "analyse: the text ended with %u\n", result);
    return result != kUtteranceDone;
}

}

int main(int argc, char** argv)
{
    if (argc != 3 && argc != 4)
    {
        std::fprintf(stderr, "usage: analyse LOCALE DATA_FILE [TEXT]\n");
        return 2;
    }
    qlv::config::CConfig config(nullptr);
    config.Enable_TTP();  // a transcription beside the labels
    qlv::config::SetArbiterConfig(&config);
    CLabel labels(&config);
    qlv::analyzer::ILanguage language(&labels);
    const auto id = qlv::langkit::LanguageOf(argv[1]);
    if (const std::uint32_t result = language.Initialize(id, argv[2]))
    {
        std::fprintf(stderr, "analyse: %s can't be loaded for %s: %u\n", argv[2], argv[1], result);
        return 1;
    }
    return Analyse(language, labels, argc == 4 ? argv[3] : std::string(std::istreambuf_iterator<char>(std::cin), {}));
}
