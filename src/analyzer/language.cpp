/*
 * Takes a text sentence by sentence through tables of steps: to words, to sounds, to phrases, and
 * last to labels, a phoneme line or XML, with a transcription if wanted. A step goes first to the
 * language's own object and then, if not handled, to the generic steps, and results gather in one
 * shared context. An object must be set, by Initialize or by hand, before Process can work. A copy
 * shares the language data of its source but has its own object and utterance. The C functions at
 * the end pass calls on to the global front end or to one given by handle.
 */
#include "analyzer/language.h"

#include "config/config.h"
#include "config/property.h"
#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "frontend/text/sentences.h"
#include "frontend/words/pronunciation.h"
#include "lang/factory.h"
#include "util/ascii.h"
#include "util/unicode.h"

#include <new>
#include <span>
#include <string_view>
#include <utility>

namespace qlv::analyzer {

using namespace frontend;

namespace {

using Step = std::uint32_t (ILinguisticProcess::*)();

// The tables are cut where Process has work of its own to do between steps. After this one it
// writes the word list, even if a step here failed.
constexpr Step kToWords[] = {
    &ILinguisticProcess::PreTokenize,  &ILinguisticProcess::Tokenize,  &ILinguisticProcess::PostTokenize,
    &ILinguisticProcess::PreNormalize, &ILinguisticProcess::Normalize, &ILinguisticProcess::PostNormalize,
    &ILinguisticProcess::PrePoSTag,    &ILinguisticProcess::PoSTag,    &ILinguisticProcess::PostPoSTag,
};
constexpr Step kToSounds[] = {&ILinguisticProcess::PreG2P, &ILinguisticProcess::G2P};
// PostG2P opens this table rather than closing the one before, because Process spells silent words
// in between and PostG2P has to run after that.
constexpr Step kToPhrases[] = {
    &ILinguisticProcess::PostG2P,
    &ILinguisticProcess::PreSyllabify,   &ILinguisticProcess::Syllabify,   &ILinguisticProcess::PostSyllabify,
    &ILinguisticProcess::PrePhraseBreak, &ILinguisticProcess::PhraseBreak, &ILinguisticProcess::PostPhraseBreak,
    &ILinguisticProcess::PreTone,        &ILinguisticProcess::Tone,        &ILinguisticProcess::PostTone,
};
constexpr Step kToPhonemeLine[] = {
    &ILinguisticProcess::PreGeneratePhonemeLabel,
    &ILinguisticProcess::GeneratePhonemeLabel,
    &ILinguisticProcess::PostGeneratePhonemeLabel,
};
constexpr Step kToXml[] = {
    &ILinguisticProcess::PreGenerateXML,
    &ILinguisticProcess::GenerateXML,
    &ILinguisticProcess::PostGenerateXML,
};
// With a label format set, Process runs only the first and the last entry and writes the labels
// itself in between. The step to be replaced must therefore stay the single middle one.
constexpr Step kToLabels[] = {
    &ILinguisticProcess::PreGenerateLabel,
    &ILinguisticProcess::GenerateLabel,
    &ILinguisticProcess::PostGenerateLabel,
};
constexpr Step kToTranscription[] = {
    &ILinguisticProcess::PrePhoneticize,
    &ILinguisticProcess::Phoneticize,
    &ILinguisticProcess::PostPhoneticize,
};

// The words of a sentence on one line, digits by their English names.
void WriteWordList(const CUtterance& utterance, FILE* stream)
{
    // The names bring their own space, so "12" becomes "one two " without further help.
    constexpr const char* kDigits[] = {"zero ", "one ", "two ", "three ", "four ", "five ", "six ", "seven ", "eight ", "nine "};

    std::string line;
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        // Starting as true keeps an empty word from adding a lone space.
        bool afterDigit = true;
        for (const char c : word->m_text)
        {
            afterDigit = util::IsAsciiDigit(c);
            if (afterDigit)
                line += kDigits[c - '0'];
            else
                line += c;
        }
        // A word that ends in a digit already has its space: "a1b2" gives "aone btwo ", while "ab"
        // needs this one to give "ab ".
        if (!afterDigit)
            line += ' ';
    }
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), stream);
}

// `path` with another file name.
std::string WithFileName(const std::string& path, const char* name)
{
    // Without a separator find_last_of gives npos, and npos + 1 wraps to 0, so the name stands
    // alone. With one, "dir/a.lng" and "b.lng" give "dir/b.lng", and a bare "dir/" works as well.
    return path.substr(0, path.find_last_of("/\\") + 1) + name;
}

// Runs steps, each offered to the language first. The first code that isn't 0 ends the
// run.
std::uint32_t RunSteps(ILinguisticProcess& language, ILinguisticProcess& generic, std::span<const Step> steps)
{
    for (const Step step : steps)
    {
        // kStepNotHandled from the language means "use the generic step"; if that one answers the
        // same, the run just goes on. A language that returns 0 has therefore replaced the generic
        // step.
        std::uint32_t result = (language.*step)();
        if (result == kStepNotHandled)
            result = (generic.*step)();
        if (result != 0 && result != kStepNotHandled)
            return result;
    }
    return 0;
}

// Made once, so that ending a language needs no memory.
const std::shared_ptr<const CLanguageData>& NoData()
{
    // Shared by all front ends without a language, so that m_context.data is never null and
    // GetLanguageData can dereference it at any time.
    static const auto data = std::make_shared<const CLanguageData>();
    return data;
}

}

ILanguage::ILanguage(CLabel* labels) : m_context{.data = NoData(), .labels = labels} {}

// The utterance isn't taken over, and the object is made afresh on this context, since the
// source's object works on the source's. If the source has no object, or making or loading one
// fails, the copy stays without, and its Process answers kLanguageNotInitialized.
ILanguage::ILanguage(const ILanguage& source, CLabel* labels)
    : m_context{.data = source.m_context.data, .labels = labels, .options = source.m_context.options, .language = source.m_context.language},
      m_is_copy(true), m_label_format(source.m_label_format)
{
    std::unique_ptr<ILanguageDependent> object;
    if (!source.m_object || lang::Create(object, m_context, m_context.language) != 0)
        return;
    SetLanguageDependent(std::move(object));
    if (m_object->_LoadCopy(*source.m_object) != 0)
        m_object.reset();
}

// Members end in reverse order of declaration, so m_object goes before the m_context it was made
// on.
ILanguage::~ILanguage() = default;

std::uint32_t ILanguage::Initialize()
{
    return Initialize(ARBITER_Get()->m_language, *ARBITER_GetModelFiles(), PROPERTY_Get);
}

std::uint32_t ILanguage::Initialize(_eTypeLanguage language, const char* path)
{
    // Works on a copy, so that the path doesn't end up in the global record.
    _sTypeModelFiles files = *ARBITER_GetModelFiles();
    files.m_lng = path ? path : "";
    return Initialize(language, files, PROPERTY_Get);
}

std::uint32_t ILanguage::Initialize(_eTypeLanguage language, const _sTypeModelFiles& files, const config::CProperty& properties)
{
    return Initialize(language, files, [&](const char* key) { return properties.GetProperty(key); });
}

// Both public forms end here. The former language goes first, so a failure at any point leaves
// none set rather than the old one. Options are in place before the object's _Load runs.
std::uint32_t ILanguage::Initialize(_eTypeLanguage language, const _sTypeModelFiles& files, const Property& property)
{
    Finalize();
    std::unique_ptr<ILanguageDependent> object;
    if (const std::uint32_t result = lang::Create(object, m_context, language))
        return result;
    SetLanguageDependent(std::move(object));

    // Case doesn't matter: "TRUE" counts as true, while "yes" or a missing property doesn't.
    const auto isTrue = [&](const char* key) {
        const char* const value = property(key);
        return value && STRICMP(value, "true") == 0;
    };
    const char* const kind = property("_synthesis_type");
    // Unlike the flags above, this comparison is exact: "uc_t" doesn't ask for XML.
    m_context.options.writes_xml = kind && std::string_view(kind) == "UC_T";
    m_context.options.predicts_phrase_breaks = !isTrue("language_dependent_do_not_predict_phrase_break");
    // Dropped first, or a voice without a description would inherit the layout of the voice before
    // it.
    m_label_format.reset();
    if (const char* const format = property("label-format"))
        SetLabelFormat(format);
    m_context.language = language;
    UpdateOptions();

    _sTypeModelFiles ownFiles = files;
    if (const char* const name = property("language-data"))
        ownFiles.m_lng = WithFileName(files.m_lng, name);

    // Loads into a new object instead of the current one, which copies may be reading on other
    // threads. The context gets it only once it is complete, and before _Load, which runs on that
    // context.
    const auto data = std::make_shared<CLanguageData>();
    std::uint32_t result = data->Load(ownFiles.Open(config::FileType::LanguageData));
    if (result == 0)
    {
        m_context.data = data;
        result = m_object->_Load();
    }
    if (result != 0)
        Finalize();
    return result;
}

// Can be called repeatedly or before any Initialize. Options and label format stay as they are;
// the next Initialize sets them anew.
void ILanguage::Finalize()
{
    m_context.language = LANGUAGE_none;
    m_object.reset();
    m_context.data = NoData();  // copies may still use the former
    m_context.utterance.CleanUtterance();
}

// The object must not be null, as it is used at once.
void ILanguage::SetLanguageDependent(std::unique_ptr<ILanguageDependent> object)
{
    m_object = std::move(object);
    m_object->_SetPhonemeInfo();
}

std::uint32_t ILanguage::SetLabelFormat(const char* description)
{
    // emplace discards the former format before the new description is read, so a bad description
    // leaves no format at all, and Process goes back to the language's own labels.
    const std::uint32_t result = m_label_format.emplace().GetFormat(description);
    if (result != 0)
        m_label_format.reset();
    return result;
}

void ILanguage::UpdateOptions()
{
    // Host settings are read again at each entry point, so a change takes effect with the next
    // call. A copy skips this and so never reads settings that another thread may be changing.
    if (!m_is_copy)
        m_context.options.Update();
}

std::uint32_t ILanguage::InputText(const char* text, std::size_t length)
{
    UpdateOptions();
    return m_context.utterance.SetUtterance(text, length);
}

std::uint32_t ILanguage::SentenceBreak()
{
    UpdateOptions();
    return BreakSentence(m_context, m_object.get());
}

// Ends one sentence only; the text given to InputText stays for the next SentenceBreak. Works
// without an object too.
std::uint32_t ILanguage::Reset()
{
    if (m_object)
        m_object->Reset();
    m_context.utterance.CleanSentence();
    return 0;
}

std::uint32_t ILanguage::Process()
{
    UpdateOptions();
    if (!m_object)
        return kLanguageNotInitialized;

    const Options& options = m_context.options;
    CGenericSteps generic(m_context, *m_object);
    const auto run = [&](std::span<const Step> steps) { return RunSteps(*m_object, generic, steps); };

    std::uint32_t result = run(kToWords);
    // Written before the result is looked at, so a sentence that failed in tagging still leaves
    // its words in the list.
    if (options.word_stream)
        WriteWordList(m_context.utterance, options.word_stream);
    if (result == 0)
        result = run(kToSounds);
    if (result == 0)
    {
        SpellSilentWords(m_context.utterance, *m_context.data);
        result = run(kToPhrases);
    }
    // Only one form is written for speech: the phoneme line goes before XML, and XML before
    // labels, whether or not a label format is set.
    if (result == 0 && options.speaks)
    {
        if (options.writes_phoneme_line)
            result = run(kToPhonemeLine);
        else if (options.writes_xml)
            result = run(kToXml);
        else if (!m_label_format)
            result = run(kToLabels);
        else
        {
            // The voice's own layout takes the place of the language's.
            const std::span<const Step> steps = kToLabels;
            result = run(steps.first(1));
            if (result == 0)
                result = WriteDynamicLabels(m_context, *m_label_format);
            if (result == 0)
                result = run(steps.last(1));
        }
    }
    // Comes in addition to the output for speech, not in its place, but is skipped if that failed.
    if (result == 0 && options.transcribes)
        result = run(kToTranscription);
    // kUtteranceDone from a step cuts the remaining steps short like a failure would, yet the
    // caller sees success.
    return result == kUtteranceDone ? 0 : result;
}

ILanguage& GlobalLanguage()
{
    static ILanguage language;
    return language;
}

}

using qlv::analyzer::GlobalLanguage;
using qlv::analyzer::ILanguage;

namespace {

// Hosts must see a code, not an exception, when memory runs out.
template<class Call>
std::uint32_t Guarded(Call call)
{
    // Only bad_alloc is turned into a code; other exceptions pass through.
    try
    {
        return call();
    }
    catch (const std::bad_alloc&)
    {
        return qlv::frontend::kUtteranceNoMemory;
    }
}

// The handle must be a live ILanguage, converted to void* from exactly that type, as the cast back
// can't check it.
ILanguage& Language(void* frontEnd) { return *static_cast<ILanguage*>(frontEnd); }

}

// The order must match the fields of FrontEndTable. All four have the same type, so the compiler
// wouldn't notice a swap.
void LinguisticAnalysis_SetAPIs(FrontEndTable* table)
{
    *table = {LinguisticAnalysis_CB_Initialize, LinguisticAnalysis_CB_Process, LinguisticAnalysis_CB_Reset,
              LinguisticAnalysis_CB_Finalize};
}

std::uint32_t LinguisticAnalysis_CB_Initialize() { return Guarded([] { return GlobalLanguage().Initialize(); }); }
std::uint32_t LinguisticAnalysis_CB_Process() { return ILANGUAGE_Process(&GlobalLanguage()); }
std::uint32_t LinguisticAnalysis_CB_Reset() { return ILANGUAGE_Reset(&GlobalLanguage()); }
std::uint32_t LinguisticAnalysis_CB_Finalize()
{
    return Guarded([] { return GlobalLanguage().Finalize(), 0u; });
}
std::uint32_t LinguisticAnalysis_FinalizeExplicitly() { return LinguisticAnalysis_CB_Finalize(); }
void* LinguisticAnalysis_GetILanguage() { return &GlobalLanguage(); }

std::uint32_t LinguisticAnalysis_InputText(const char* text, std::int32_t length)
{
    // A negative length counts as 0; converted directly, -1 would become the largest size_t.
    return Guarded([=] { return GlobalLanguage().InputText(text, length > 0 ? static_cast<std::size_t>(length) : 0); });
}
std::uint32_t LinguisticAnalysis_CleanText()
{
    GlobalLanguage().CleanText();
    return 0;
}
std::uint32_t LinguisticAnalysis_SentenceBreak() { return Guarded([] { return GlobalLanguage().SentenceBreak(); }); }
char* LinguisticAnalysis_GetSentence() { return GlobalLanguage().GetUtterance().SentenceBuffer(); }
std::uint32_t LinguisticAnalysis_Reset() { return LinguisticAnalysis_CB_Reset(); }
const char* LinguisticAnalysis_GetCurrentText() { return GlobalLanguage().GetUtterance().GetCurrentText(); }

std::uint32_t ILANGUAGE_Initialize(void* frontEnd, std::uint32_t language, const char* path)
{
    return Guarded([=] { return Language(frontEnd).Initialize(static_cast<_eTypeLanguage>(language), path); });
}
std::uint32_t ILANGUAGE_Process(void* frontEnd)
{
    return Guarded([=] { return Language(frontEnd).Process(); });
}
std::uint32_t ILANGUAGE_Reset(void* frontEnd)
{
    return Guarded([=] { return Language(frontEnd).Reset(); });
}
const void* ILANGUAGE_GetLanguageData(void* frontEnd) { return &Language(frontEnd).GetLanguageData(); }
// The code from Guarded is dropped, as null already tells the caller. A clone that got no language
// object isn't null; it shows only when ILANGUAGE_Process answers kLanguageNotInitialized.
void* ILANGUAGE_Clone(void* frontEnd, void* labelStore)
{
    ILanguage* clone = nullptr;
    Guarded([&] { return clone = new ILanguage(Language(frontEnd), static_cast<qlv::frontend::CLabel*>(labelStore)), 0u; });
    return clone;  // null without memory
}
// Only for handles from ILANGUAGE_Clone. The global front end is a static object and must not be
// deleted; LinguisticAnalysis_CB_Finalize ends its language instead.
void ILANGUAGE_Finalize(void* frontEnd) { delete &Language(frontEnd); }
