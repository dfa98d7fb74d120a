// The analysed sentence as text: a line of phonemes to read, the same as a host's
// transcription, and the document that unit selection speaks from.
#include "frontend/labels/text_writers.h"

#include "analyzer/language.h"
#include "config/property.h"
#include "config/switches.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"

#include <cstdio>

namespace qlv::frontend {
namespace {

bool IsSetTo(const char* key, std::string_view wanted)
{
    const char* const value = PROPERTY_Get(key);
    return value && value == wanted;
}

std::string StressSymbol(const char* key, const char* otherwise)
{
    constexpr std::size_t kLongest = 15;
    const char* const value = PROPERTY_Get(key);
    return std::string(value ? value : otherwise).substr(0, kLongest);
}
std::string PrimaryStress() { return StressSymbol("_XML_Symbol_PrimaryStress", "1"); }
std::string SecondaryStress() { return StressSymbol("_XML_Symbol_SecondaryStress", "2"); }

const char* SentenceMark(const CUtterance& utterance)
{
    switch (utterance.m_sentence_type)
    {
    case SENTENCE_question: return "?";
    case SENTENCE_exclamation: return "!";
    default: return ".";
    }
}

std::string_view NameOf(const CLanguageData& data, const CPhoneme& phoneme)
{
    const char* const name = data.m_labels.Find(phoneme.m_id);
    return name ? name : "";
}

// A name such as "ae1" tells its stress itself.
bool ShowsStress(std::string_view name) { return !name.empty() && name.back() >= '0' && name.back() <= '2'; }

const CWord* WordOf(const CPhoneme& phoneme) { return phoneme.m_parent ? phoneme.m_parent->m_parent : nullptr; }

}

PhonemeWriter StressWriter()
{
    constexpr std::uint16_t kVowel = 0x8000, kPrimary = 0x100, kSecondary = 0x200;
    return [primary = PrimaryStress(), secondary = IsSetTo("_XML_Show_SecondaryStress", "false") ? PrimaryStress() : SecondaryStress()]
        (std::string& text, const CPhoneme& phoneme, std::string_view name) {
        if (name.starts_with('_'))
        {
            text += name.substr(1);
            return;
        }
        text += name;
        if (!(phoneme.m_id & kVowel) || ShowsStress(name))
            return;
        if (phoneme.m_id & kPrimary)
            text += primary;
        else if (phoneme.m_id & kSecondary)
            text += secondary;
    };
}

std::string PhonemeLine(const ILanguage& language, const PhonemeWriter& write)
{
    const CUtterance& utterance = language.GetUtterance();
    std::string line;
    const CWord* word = nullptr;
    for (const CPhoneme* phoneme = utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
    {
        if (const CWord* const own = WordOf(*phoneme); own && own != word)
        {
            line += word ? "_ " : "";
            word = own;
        }
        if (!IsPause(phoneme->m_id))
        {
            write(line, *phoneme, NameOf(language.GetLanguageData(), *phoneme));
            line += ' ';
        }
        if (!phoneme->m_next)
        {
            line += SentenceMark(utterance);
            line += word && word->m_next ? "_ " : "";
        }
        else if (IsPause(phoneme->m_next->m_id))
            line += ", ";
    }
    return line;
}

void AppendXmlEscaped(std::string& document, std::string_view text)
{
    for (const char c : text)
        switch (c)
        {
        case '&': document += "&amp;"; break;
        case '<': document += "&lt;"; break;
        case '>': document += "&gt;"; break;
        case '"': document += "&quot;"; break;
        default: document += c;
        }
}

std::uint32_t ILanguage::GeneratePhonemeLabel()
{
    if (!m_utterance.m_words.m_first || !gPhonemeLabel_fp)
        return 0;
    const std::string stress = PrimaryStress();
    const std::string line = PhonemeLine(*this, [&](std::string& text, const CPhoneme& phoneme, std::string_view name) {
        text += name;
        if (m_object->bVowel(phoneme.m_id) && m_object->GetVowel_Stress(phoneme.m_id) != 0 && !ShowsStress(name))
            text += stress;
    });
    std::fprintf(gPhonemeLabel_fp, "%s\n", line.c_str());
    return 0;
}

std::uint32_t ILanguage::Phoneticize()
{
    // The engine's own store gets the bare names.
    if (!m_labels)
    {
        std::string names;
        for (const CPhoneme* phoneme = m_utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
            names.append(NameOf(*m_data, *phoneme)).append(" ");
        return LABEL_SetPhoneticString(names.empty() ? "" : names.append("\r\n").c_str());
    }
    if (!m_utterance.m_words.m_first)
        return 0;

    const std::string line = PhonemeLine(*this, StressWriter());
    m_labels->SetPhoneticString(line.c_str());  // speech goes on without it
    return 0;
}

std::uint32_t ILanguage::GenerateXML()
{
    const bool showsSecondary = m_object->bVowelStress2(0xFFFF) && IsSetTo("_XML_Show_SecondaryStress", "true");
    return WriteXml(*this, [&, primary = PrimaryStress(), secondary = SecondaryStress()](std::string& text, const CPhoneme& phoneme, std::string_view name) {
        text += name;
        if (!m_object->bVowel(phoneme.m_id) || ShowsStress(name))
            return;
        const bool isSecondary = m_object->bVowelStress2(phoneme.m_id);
        if (m_object->bVowelStress1(phoneme.m_id) || (isSecondary && !showsSecondary))
            text += primary;
        if (isSecondary && showsSecondary)
            text += secondary;
    });
}

std::uint32_t WriteXml(ILanguage& language, const PhonemeWriter& write, const std::string& attributes)
{
    const CUtterance& utterance = language.GetUtterance();
    const CLanguageData& data = language.GetLanguageData();
    if (!utterance.m_words.m_first)
        return 0;
    if (const std::uint32_t result = language.Label_Initialize())
        return result;

    const bool showsTags = IsSetTo("_XML_Show_PoS", "true");
    const bool showsSyllables = IsSetTo("_XML_Show_SyllableBoundary", "true");
    const char* const domain = PROPERTY_Get("_DB_domain");
    const std::string own = domain ? domain : attributes;
    std::string document = own.empty() ? "<s>\n" : "<s " + own + ">\n";

    const CPhoneme* phoneme = utterance.m_phonemes.m_first;
    for (const CWord* word = utterance.m_words.m_first; word && phoneme; word = word->m_next)
    {
        document += " <div text=\"";
        AppendXmlEscaped(document, word->m_text);
        if (showsTags)
        {
            const char* const tag = data.m_pos_tags.Find(word->m_pos);
            document.append("\" POS=\"").append(tag ? tag : "");
        }
        document += "\">\n  <phoneme alias=\"";

        // A pause belongs to the word before it.
        for (; phoneme && (!phoneme->m_parent || WordOf(*phoneme) == word); phoneme = phoneme->m_next)
        {
            const CPhoneme* const next = phoneme->m_next;
            if (!IsPause(phoneme->m_id))
            {
                write(document, *phoneme, NameOf(data, *phoneme));
                document += '|';
                if (showsSyllables && next && next->m_parent && next->m_parent != phoneme->m_parent && WordOf(*next) == word)
                    document += '.';
            }
            if (!next)
                document += SentenceMark(utterance);
            else if (IsPause(next->m_id))
                document += ',';
        }
        document += "\" alphabet=\"custom\">";
        AppendXmlEscaped(document, word->m_text);
        document += "</phoneme>\n </div>\n";
    }
    document += "</s>\n";

    const std::uint32_t result = language.Label_Add(document.c_str());
    if (gXML_fp)
        std::fprintf(gXML_fp, "%s\n", document.c_str());
    return result;
}

}
