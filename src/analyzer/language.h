// The front end: cuts text into sentences and analyses each in fixed steps, from
// tokens to labels. Every step is first offered to the language's own object; what
// that doesn't handle runs the generic way (see frontend/steps.h).
//
// For each text: InputText, then for each sentence SentenceBreak, Process and Reset,
// until SentenceBreak answers kUtteranceDone.
#pragma once

#include "frontend/labels/label_format.h"
#include "frontend/language_dependent.h"

#include <qlv/export.h>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

struct _sTypeModelFiles;

namespace qlv::analyzer {

constexpr std::uint32_t kLanguageNotInitialized = 12102;

// A front end as an engine drives it.
class ILinguisticAnalyzer
{
public:
    virtual ~ILinguisticAnalyzer() = default;

    // Loads the language of the control record, or a voice's with the voice's files and
    // properties.
    virtual std::uint32_t Initialize() = 0;
    virtual std::uint32_t Initialize(_eTypeLanguage language, const _sTypeModelFiles& files, const config::CProperty& properties) = 0;
    virtual void Finalize() = 0;

    virtual std::uint32_t InputText(const char* text, std::size_t length) = 0;
    virtual void CleanText() = 0;
    virtual std::uint32_t SentenceBreak() = 0;
    virtual std::uint32_t Process() = 0;
    virtual std::uint32_t Reset() = 0;
    virtual const std::string& GetSentence() const = 0;
};

class ILanguage : public ILinguisticAnalyzer
{
public:
    // `labels` takes what the steps write, and must live as long. Without it the engine's
    // store does.
    explicit ILanguage(frontend::CLabel* labels = nullptr);

    // A front end for another thread: shares the source's language data, which stay in
    // memory until the last user is gone. It keeps to the options that the source had,
    // whatever the host changes meanwhile.
    ILanguage(const ILanguage& source, frontend::CLabel* labels);
    ~ILanguage() override;
    ILanguage(const ILanguage&) = delete;
    ILanguage& operator=(const ILanguage&) = delete;

    std::uint32_t Initialize() override;
    std::uint32_t Initialize(_eTypeLanguage language, const _sTypeModelFiles& files, const config::CProperty& properties) override;
    std::uint32_t Initialize(_eTypeLanguage language, const char* path);  // with the global properties
    void Finalize() override;

    // Describes the labels to write (see label_format.h). Initialize takes a voice's own
    // description; without a good one, the language decides.
    std::uint32_t SetLabelFormat(const char* description);

    // Takes a language that the factory doesn't make: one in the making, or a test's.
    void SetLanguageDependent(std::unique_ptr<frontend::ILanguageDependent> object);

    std::uint32_t InputText(const char* text, std::size_t length) override;
    void CleanText() override { m_context.utterance.CleanUtterance(); }
    std::uint32_t SentenceBreak() override;
    std::uint32_t Process() override;
    std::uint32_t Reset() override;
    const std::string& GetSentence() const override { return m_context.utterance.GetSentence(); }

    frontend::Context& GetContext() { return m_context; }
    const frontend::Context& GetContext() const { return m_context; }
    frontend::CUtterance& GetUtterance() { return m_context.utterance; }
    const frontend::CUtterance& GetUtterance() const { return m_context.utterance; }
    const frontend::CLanguageData& GetLanguageData() const { return *m_context.data; }

private:
    using Property = std::function<const char*(const char* key)>;

    std::uint32_t Initialize(_eTypeLanguage language, const _sTypeModelFiles& files, const Property& property);
    void UpdateOptions();

    frontend::Context m_context;
    bool m_is_copy = false;
    std::optional<frontend::CLabelFormat> m_label_format;  // the voice's own
    std::unique_ptr<frontend::ILanguageDependent> m_object;
};

// The one front end of the process beside the engine's own.
ILanguage& GlobalLanguage();

}

// C functions over the global front end, and over one by handle.
QLV_C_BEGIN

// The entries of a front end as the engine drives it.
typedef struct FrontEndTable
{
    std::uint32_t (*m_initialize)(void);
    std::uint32_t (*m_process)(void);
    std::uint32_t (*m_reset)(void);
    std::uint32_t (*m_finalize)(void);
} FrontEndTable;

void LinguisticAnalysis_SetAPIs(FrontEndTable* table);
std::uint32_t LinguisticAnalysis_CB_Initialize(void);
std::uint32_t LinguisticAnalysis_CB_Process(void);
std::uint32_t LinguisticAnalysis_CB_Reset(void);
std::uint32_t LinguisticAnalysis_CB_Finalize(void);
void* LinguisticAnalysis_GetILanguage(void);
std::uint32_t LinguisticAnalysis_FinalizeExplicitly(void);
std::uint32_t LinguisticAnalysis_InputText(const char* text, std::int32_t length);
std::uint32_t LinguisticAnalysis_CleanText(void);
std::uint32_t LinguisticAnalysis_SentenceBreak(void);
char* LinguisticAnalysis_GetSentence(void);  // may be overwritten with a text that is not longer
std::uint32_t LinguisticAnalysis_Reset(void);
const char* LinguisticAnalysis_GetCurrentText(void);  // where the next sentence begins

std::uint32_t ILANGUAGE_Initialize(void* frontEnd, std::uint32_t language, const char* path);
std::uint32_t ILANGUAGE_Process(void* frontEnd);
std::uint32_t ILANGUAGE_Reset(void* frontEnd);
const void* ILANGUAGE_GetLanguageData(void* frontEnd);
void* ILANGUAGE_Clone(void* frontEnd, void* labelStore);  // the caller ends it with ILANGUAGE_Finalize
void ILANGUAGE_Finalize(void* frontEnd);

QLV_C_END
