// The analysed sentence as text: a line of phonemes to read, the same as a host's
// transcription, and the document that unit selection speaks from.
#include "frontend/labels/text_writers.h"

#include "frontend/language_data.h"
#include "frontend/steps.h"

#include <cstdio>

namespace qlv::frontend {
namespace {

std::string StressSymbol(const Options& options, const char* key, const char* otherwise)
{
    constexpr std::size_t kLongest = 15;
    const char* const value = options.properties.GetProperty(key);
    return std::string(value ? value : otherwise).substr(0, kLongest);
}
std::string PrimaryStress(const Options& options) { return StressSymbol(options, "_XML_Symbol_PrimaryStress", "1"); }
std::string SecondaryStress(const Options& options) { return StressSymbol(options, "_XML_Symbol_SecondaryStress", "2"); }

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

PhonemeWriter StressWriter(const Options& options)
{
    constexpr std::uint16_t kVowel = 0x8000, kPrimary = 0x100, kSecondary = 0x200;
    const bool showsSecondary = !options.IsSetTo("_XML_Show_SecondaryStress", "false");
    return [primary = PrimaryStress(options), secondary = showsSecondary ? SecondaryStress(options) : PrimaryStress(options)]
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

std::string PhonemeLine(const Context& context, const PhonemeWriter& write)
{
    const CUtterance& utterance = context.utterance;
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
            write(line, *phoneme, NameOf(*context.data, *phoneme));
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

std::uint32_t CGenericSteps::GeneratePhonemeLabel()
{
    if (!m_utterance.m_words.m_first || !m_context.options.phoneme_stream)
        return 0;
    const std::string stress = PrimaryStress(m_context.options);
    const std::string line = PhonemeLine(m_context, [&](std::string& text, const CPhoneme& phoneme, std::string_view name) {
        text += name;
        if (m_language.bVowel(phoneme.m_id) && m_language.GetVowel_Stress(phoneme.m_id) != 0 && !ShowsStress(name))
            text += stress;
    });
    std::fprintf(m_context.options.phoneme_stream, "%s\n", line.c_str());
    return 0;
}

std::uint32_t CGenericSteps::Phoneticize()
{
    // The engine's own store gets the bare names.
    if (m_context.labels.IsEngines())
    {
        std::string names;
        for (const CPhoneme* phoneme = m_utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
            names.append(NameOf(m_data, *phoneme)).append(" ");
        return m_context.labels.SetPhoneticString(names.empty() ? "" : names.append("\r\n").c_str());
    }
    if (!m_utterance.m_words.m_first)
        return 0;

    const std::string line = PhonemeLine(m_context, StressWriter(m_context.options));
    m_context.labels.SetPhoneticString(line.c_str());  // speech goes on without it
    return 0;
}

std::uint32_t CGenericSteps::GenerateXML()
{
    const Options& options = m_context.options;
    const bool showsSecondary = m_language.bVowelStress2(0xFFFF) && options.IsSetTo("_XML_Show_SecondaryStress", "true");
    return WriteXml(m_context, [&, primary = PrimaryStress(options), secondary = SecondaryStress(options)](std::string& text, const CPhoneme& phoneme, std::string_view name) {
        text += name;
        if (!m_language.bVowel(phoneme.m_id) || ShowsStress(name))
            return;
        const bool isSecondary = m_language.bVowelStress2(phoneme.m_id);
        if (m_language.bVowelStress1(phoneme.m_id) || (isSecondary && !showsSecondary))
            text += primary;
        if (isSecondary && showsSecondary)
            text += secondary;
    });
}

std::uint32_t WriteXml(const Context& context, const PhonemeWriter& write, const std::string& attributes, XmlDetail detail)
{
    const CUtterance& utterance = context.utterance;
    const CLanguageData& data = *context.data;
    const Options& options = context.options;
    if (!utterance.m_words.m_first)
        return 0;
    if (const std::uint32_t result = context.labels.Initialize())
        return result;

    const bool showsTags = detail == XmlDetail::All || options.IsSetTo("_XML_Show_PoS", "true");
    const bool showsSyllables = detail == XmlDetail::All || options.IsSetTo("_XML_Show_SyllableBoundary", "true");
    const char* const domain = options.properties.GetProperty("_DB_domain");
    const std::string own = domain ? domain : attributes;
    std::string document = own.empty() ? "<s>\n" : "<s " + own + ">\n";

    const CPhoneme* phoneme = utterance.m_phonemes.m_first;
    const auto writeBreak = [&document](const CWord& word) {
        if (word.m_break == BREAK_markup)
            document += " <break time=\"" + std::to_string(word.m_break_ms) + "ms\"/>\n";
    };
    for (const CWord* word = utterance.m_words.m_first; word && (phoneme || word->m_word_type == WORD_break); word = word->m_next)
    {
        if (word->m_word_type == WORD_break)
        {
            writeBreak(*word);
            continue;
        }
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
            else if (IsPause(next->m_id) && word->m_break != BREAK_markup)
                document += ',';
        }
        document += "\" alphabet=\"custom\">";
        AppendXmlEscaped(document, word->m_text);
        document += "</phoneme>\n </div>\n";
        writeBreak(*word);
    }
    document += "</s>\n";

    const std::uint32_t result = context.labels.Add(document.c_str());
    if (options.xml_stream)
        std::fprintf(options.xml_stream, "%s\n", document.c_str());
    return result;
}

}
