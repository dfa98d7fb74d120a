/*
 * Offers Mandarin analysis to the host as four functions in a table. Initialising loads the models
 * into g_context, which processing needs and which stays from sentence to sentence. Processing
 * turns the utterance into codes, analyses them into g_table, and writes labels, a phonetic string
 * or both, as the host has enabled. Resetting drops only what belongs to the sentence; finalising
 * drops the models too.
 */
#include "mandarin/analysis/analysis.h"

#include "config/config.h"
#include "config/property.h"
#include "frontend/labels/label.h"
#include "mandarin/analysis/labels.h"
#include "mandarin/analysis/number_context.h"
#include "mandarin/analysis/pinyin.h"
#include "mandarin/analysis/sentence.h"
#include "mandarin/gbk.h"
#include "util/characters.h"

#include <memory>
#include <new>

using namespace qlv;
using namespace qlv::mandarin;

namespace {

std::unique_ptr<CHINESE_Context> g_context;  // null while the module isn't initialised
CHINESE_InfoLab g_table;                     // of the current sentence

// Hosts must see a code, not an exception, when memory runs out.
template<class Call>
std::uint32_t Guarded(Call call)
{
    // Only a lack of memory is turned into a code; other exceptions pass through.
    try
    {
        return call();
    }
    catch (const std::bad_alloc&)
    {
        return kNoMemory;
    }
}

std::vector<std::byte> ReadFile(config::FileType type)
{
    const auto file = ARBITER_GetModelFiles()->Open(type);
    // A file that can't be opened or read gives no bytes instead of an error.
    return (file ? file->ReadAll() : std::nullopt).value_or(std::vector<std::byte>());
}

std::uint32_t CHINESE_InitializeModule()
{
    const _eTypeLanguage language = ARBITER_Get()->m_language;
    if (language != LANGUAGE_zh_CN && language != LANGUAGE_zh_TW)
        return kWrongLanguage;
    if (g_context)
        return kAlreadyInitialized;

    // Without the first two, there are fewer pauses, and English words are spelled.
    auto context = std::make_unique<CHINESE_Context>();
    LoadCRF(context->crf, ReadFile(config::FileType::MandarinPhraseBreak));
    context->english.letters.Load(ReadFile(config::FileType::MandarinLetterToSound));
    const std::uint32_t result = context->english.data.Load(ARBITER_GetModelFiles()->Open(config::FileType::LanguageData));
    // The context is filled aside and handed over last, so if memory runs out while loading,
    // g_context stays null and initialising can be tried again.
    g_context = std::move(context);
    return result;
}

std::string_view LastCharacterOf(std::string_view text)
{
    std::size_t size = text.empty() ? 0 : 1;
    // Walks back from the last byte until one that begins a character: for three bytes of UTF-8
    // the size goes 1, 2, 3. It stops at 7 bytes, and empty text gives an empty answer.
    while (size > 0 && size < text.size() && size < 7 && util::IsInsideCharacter(text[text.size() - size]))
        ++size;
    return text.substr(text.size() - size);
}

// Whether the voice wants to know how phrases end, and how people say tones and pauses.
bool AsksForMore()
{
    const config::CProperty* const properties = config::GetArbiterConfig()->GetProperties();
    return properties && properties->GetProperty("label-endings");
}

// Stands behind the label.
std::string EndingFor(const CHINESE_PhoneRecord& phone)
{
    if (!AsksForMore())
        return {};
    const frontend::CUtterance& utterance = analyzer::GlobalLanguage().GetUtterance();
    // A word as far from the end of the sentence as from the end of its phrase is in the last
    // phrase, where the type of the sentence decides the ending.
    const bool isLast = phone.wordsToSentenceEnd == phone.wordPosFromPhraseEnd;
    return {'/', 'E', ':', static_cast<char>(isLast ? frontend::EndingOf(utterance.m_sentence_type) : phone.ending)};
}

std::uint32_t CHINESE_ProcessModule()
{
    if (!g_context)
        return analyzer::kLanguageNotInitialized;
    frontend::CUtterance& utterance = analyzer::GlobalLanguage().GetUtterance();
    const std::string last(utterance.Pieces().empty() ? "" : LastCharacterOf(utterance.Pieces().back().m_text));
    if (const std::uint32_t result = LABEL_Initialize())
        return result;

    const std::string codes = CodesOf(SettleNumbers(utterance, g_context->english.data));
    const bool hasStraightVocoder = ARBITER_Get()->m_straight_vocoder != 0;
    // Both settings are renewed for each sentence, as the context outlives it, and must be in
    // place before the analysis, which is given the context.
    g_context->english.has_english_sounds = hasStraightVocoder;
    g_context->as_spoken = AsksForMore();
    if (CHINESE_ProcessLingAnal(*g_context, codes, g_table) != 0)
        return kNothingToSpeak;

    // Labels and the phonetic string are asked for separately. A label that can't be added ends
    // the call, with those before it already handed over.
    if (ARBITER_IsEnabled_TTS())
        for (std::size_t record = 0; record < g_table.size(); ++record)
            if (const std::uint32_t result = LABEL_Add((WriteLabel(g_table, record, hasStraightVocoder) + EndingFor(g_table[record])).c_str()))
                return result;
    if (!ARBITER_IsEnabled_TTP())
        return 0;
    return LABEL_SetPhoneticString(GetPhoneticString(g_context->words, last).c_str());
}

std::uint32_t CHINESE_ResetModule()
{
    g_table.clear();
    return LinguisticAnalysis_Reset();
}

std::uint32_t CHINESE_FinalizeModule()
{
    // The sentence's state goes first, then the models. Afterwards processing answers that the
    // language isn't initialised, until the module is initialised again.
    CHINESE_ResetModule();
    g_context.reset();
    return 0;
}

}

void CHINESE_SetAPIs(FrontEndTable* table)
{
    *table = {
        .m_initialize = [] { return Guarded(CHINESE_InitializeModule); },
        .m_process = [] { return Guarded(CHINESE_ProcessModule); },
        .m_reset = CHINESE_ResetModule,
        .m_finalize = CHINESE_FinalizeModule,
    };
}
