// A Korean sentence as text: the document that unit selection speaks from, a line of phonemes
// and the transcription. Other than the generic ones, they know morphemes.
#include "lang/eastasian/korean.h"

#include "frontend/labels/text_writers.h"
#include "frontend/language_data.h"

#include <cstdio>
#include <functional>
#include <span>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// As the markup's own pauses and the token patterns leave it.
constexpr std::uint8_t kCandidateBreak = 4;

// Pauses of the markup are written another way.
bool HasComma(const CWord& word) { return word.m_break == BREAK_minor || word.m_break == BREAK_major || word.m_break == kCandidateBreak; }

// Turns one analysed utterance into text and changes nothing in it. It keeps references to the
// context, so it must not outlive it; the callers below make one for a single call.
class CKoreanWriter
{
public:
    explicit CKoreanWriter(const Context& context) : m_context(context), m_data(*context.data), m_utterance(context.utterance) {}

    // Sounds are parted by blanks, words by "_" or, where a pause follows, by a comma: "g a _ n a
    // , g a k !".
    std::string PhonemeLine() const
    {
        std::string line;
        for (const CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        {
            // The phonemes of a word are one chain and morphemes just hold counts, so the pointer
            // has to run on from one morpheme to the next.
            const CPhoneme* phoneme = word->m_first_phoneme;
            for (const CMorpheme& morpheme : word->m_morphemes)
                for (std::uint32_t i = 0; i < morpheme.m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
                    line.append(NameOf(*phoneme)) += ' ';
            // Stands before the marks, so a word without morphemes adds neither a second "_" nor a
            // comma.
            if (word->m_morphemes.empty())
                continue;
            if (!word->m_next)
                line += SentenceMark();
            else
                line += HasComma(*word) ? ", " : "_ ";
        }
        return line;
    }

    // Builds the whole document anew on each call. The wishes for boundaries and tags are read
    // first, since the writing methods look at the members they set.
    std::string Document()
    {
        const Options& options = m_context.options;
        const auto isSet = [&](const char* key) { return options.IsSetTo(key, "true"); };
        m_shows_morphemes = isSet("_XML_Show_MorphemeBoundary");
        m_shows_tags = isSet("_XML_Show_PoS");
        m_shows_syllables = isSet("_XML_Show_SyllableBoundary");

        m_document = "<s";
        const char* const domain = options.properties.GetProperty("_DB_domain");
        const char* const duration = options.properties.GetProperty("_XML_Set_HTS_wTPDur");
        const char* const pitch = options.properties.GetProperty("_XML_Set_HTS_wTPF0");
        // A domain comes before the two values for duration and pitch, and these are written just
        // when both are set.
        if (domain)
            m_document.append(" ").append(domain);
        else if (duration && pitch)
        {
            Attribute("wTPDur", duration);
            Attribute("wTPF0", pitch);
        }
        m_document += ">\n";
        const bool isForTraining = isSet("_XML_PhraseBreakTraining");
        // The wish for training outweighs the one for morphemes; without either, each word is
        // written whole.
        for (const CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
            if (isForTraining)
                WriteMorphemes(*word);
            else if (isSet("_XML_Segmentation_By_Morpheme"))
                WriteGroups(*word);
            else
                WriteWord(*word);
        return m_document += "</s>\n";
    }

private:
    // An id without a name gives an empty text, since a string_view may not be made from null.
    std::string_view NameOf(const CPhoneme& phoneme) const
    {
        const char* const name = m_data.m_labels.Find(phoneme.m_id);
        return name ? name : "";
    }
    std::string_view TagOf(const CMorpheme& morpheme) const
    {
        const char* const name = m_data.m_pos_tags.Find(morpheme.m_tag);
        return name ? name : "";
    }

    char SentenceMark() const
    {
        return m_utterance.m_sentence_type == SENTENCE_question ? '?' : m_utterance.m_sentence_type == SENTENCE_exclamation ? '!' : '.';
    }

    // What stands behind the phonemes of a word.
    void Mark(const CWord& word, bool countsMarkup)
    {
        // The last word gets the mark of the sentence whatever its break is. An exclamation ends
        // with a dot here, where the line of phonemes has "!".
        if (!word.m_next)
            m_document += m_utterance.m_sentence_type == SENTENCE_question ? '?' : '.';
        else if (HasComma(word) || (countsMarkup && word.m_break == BREAK_markup))
            m_document += ',';
    }

    void Attribute(const char* name, std::string_view value)
    {
        m_document.append(" ").append(name).append("=\"");
        AppendXmlEscaped(m_document, value);
        m_document += '"';
    }
    std::string Pause(const CWord& word) const { return std::to_string(word.m_break_ms) + "ms"; }

    // Leaves the alias open, so that phonemes and marks can be appended straight into it; each
    // call needs a Close behind it. `attributes` runs while the div can still take more of them.
    void Open(std::string_view text, const std::function<void()>& attributes = [] {})
    {
        m_document += " <div";
        Attribute("text", text);
        attributes();
        m_document += ">\n  <phoneme alias=\"";
    }
    void Close(std::string_view text)
    {
        m_document += "\" alphabet=\"custom\">";
        AppendXmlEscaped(m_document, text);
        m_document += "</phoneme>\n </div>\n";
    }

    // The phonemes of a morpheme, from `phoneme` on, which moves behind them.
    void WritePhonemes(const CMorpheme& morpheme, const CPhoneme*& phoneme, bool showsSyllables, bool isBeforeMorpheme = false)
    {
        // Stops at the count of the morpheme or at the end of the chain, whichever comes first.
        for (std::uint32_t i = 0; i < morpheme.m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
        {
            AppendXmlEscaped(m_document, NameOf(*phoneme));
            m_document += '|';
            const CSyllable* const syllable = phoneme->m_parent;
            const CSyllable* const next = phoneme->m_next ? phoneme->m_next->m_parent : nullptr;
            const bool isLast = i + 1 == morpheme.m_phoneme_count;
            // A dot goes where the next sound has another syllable of the same word, as in
            // "n|a|.G|a|". At the end of a morpheme the caller may ask to leave it out, since it
            // writes its own sign there.
            if (showsSyllables && !(isLast && isBeforeMorpheme) && next && next != syllable && syllable && next->m_parent == syllable->m_parent)
                m_document += '.';
        }
    }

    void WriteWord(const CWord& word)
    {
        // A pause that is a word of its own has no sounds and becomes a break element with its
        // length.
        if (word.m_break == BREAK_markup && word.m_word_type == WORD_break)
        {
            m_document += " <break";
            Attribute("time", Pause(word));
            m_document += "/> ";
            return;
        }
        Open(word.m_text, [&] {
            if (m_shows_tags)
                Attribute("POS", word.m_morphemes.empty() ? "" : TagOf(word.m_morphemes.front()));
            // The length goes into the word if another one follows. Behind the last word it is
            // written as a break element further down, so it doesn't appear twice.
            if (word.m_next && word.m_break == BREAK_markup)
                Attribute("sil_duration", std::to_string(word.m_break_ms));
        });
        const CPhoneme* phoneme = word.m_first_phoneme;
        for (const CMorpheme& morpheme : word.m_morphemes)
        {
            // The last morpheme is known by its address, so a plus stands between morphemes and
            // not behind the word.
            const bool joins = m_shows_morphemes && &morpheme != &word.m_morphemes.back();
            WritePhonemes(morpheme, phoneme, m_shows_syllables, joins);
            m_document += joins ? "+" : "";
        }
        // With true, a pause of the markup gives a comma too, besides its length.
        Mark(word, true);
        Close(word.m_text);
        if (!word.m_next && word.m_break == BREAK_markup)
        {
            m_document += " <break";
            Attribute("time", Pause(word));
            m_document += "/>\n";
        }
    }

    // Particles and endings belong to what stands before them.
    void WriteGroups(const CWord& word)
    {
        // The range takes in the classes of particles and endings, such as 81 and 97, and leaves
        // out nouns, 49. A noun, a noun and a particle thus make two groups, the second with the
        // particle in it. The first morpheme of a word opens a group whatever its tag is.
        constexpr std::uint8_t kFirstAttached = 0x50, kLastAttached = 0x6F;
        const auto isAttached = [](const CMorpheme& morpheme) { return morpheme.m_tag == kAnyPartOfSpeech || (morpheme.m_tag >= kFirstAttached && morpheme.m_tag <= kLastAttached); };

        const CPhoneme* phoneme = word.m_first_phoneme;
        const std::span<const CMorpheme> all = word.m_morphemes;
        for (std::size_t begin = 0, end = 0; begin < all.size(); begin = end)
        {
            std::string text = all[begin].m_text;
            for (end = begin + 1; end < all.size() && isAttached(all[end]); ++end)
                text += all[end].m_text;
            Open(text);
            for (std::size_t i = begin; i < end; ++i)
            {
                // This dot parts morphemes within a group. WritePhonemes is told to leave out its
                // own at the seam, or there would be two.
                m_document += i > begin ? "." : "";
                WritePhonemes(all[i], phoneme, m_shows_syllables, true);
            }
            // The mark belongs to the word, so just its last group gets it.
            if (end == all.size())
                Mark(word, false);
            Close(text);
        }
    }

    // Gives each morpheme an element of its own, with "compound" true as long as another one
    // follows in the word. Syllables are parted here whether or not the wish for them is set.
    void WriteMorphemes(const CWord& word)
    {
        const CPhoneme* phoneme = word.m_first_phoneme;
        for (const CMorpheme& morpheme : word.m_morphemes)
        {
            const bool isLast = &morpheme == &word.m_morphemes.back();
            Open(morpheme.m_text, [&] {
                Attribute("POS", TagOf(morpheme));
                Attribute("compound", isLast ? "false" : "true");
            });
            WritePhonemes(morpheme, phoneme, true, true);
            if (isLast)
                Mark(word, false);
            Close(morpheme.m_text);
        }
    }

    const Context& m_context;
    const CLanguageData& m_data;
    const CUtterance& m_utterance;
    bool m_shows_morphemes = false, m_shows_tags = false, m_shows_syllables = false;
    std::string m_document;
};

}

std::uint32_t CKorean::GenerateXML()
{
    // Without words nothing is prepared or added, so an empty text gives no document at all.
    if (!m_utterance.m_words.m_first)
        return 0;
    if (const std::uint32_t result = m_context.labels.Initialize())
        return result;
    const std::string document = CKoreanWriter(m_context).Document();
    const std::uint32_t result = m_context.labels.Add(document.c_str());
    // The stream gets the document even if Add has failed; the failure is returned after that.
    if (m_context.options.xml_stream)
        std::fprintf(m_context.options.xml_stream, "%s\n", document.c_str());
    return result;
}

std::uint32_t CKorean::GeneratePhonemeLabel()
{
    // The line is built just when somebody has set a stream; otherwise the step succeeds without
    // any work.
    if (m_context.options.phoneme_stream)
        std::fprintf(m_context.options.phoneme_stream, "%s\n", CKoreanWriter(m_context).PhonemeLine().c_str());
    return 0;
}

std::uint32_t CKorean::Phoneticize()
{
    if (m_context.labels.IsEngines())
        return kStepNotHandled;  // bare names, as of any language
    // The line is a temporary that lives until the call returns, so its characters may be read
    // during the call and not later.
    return m_context.labels.SetPhoneticString(CKoreanWriter(m_context).PhonemeLine().c_str());
}

}
