// Turns the phone strings of words into elements "ph", one for each phone of the voice:
//
//     <phoneme alias="h|e|.l|ou1|,"/>  ->  <ph id="3" name="_" sil="1" .../><ph id="7" name="h" .../> ...
//
// An alias names phones between "|". Other signs are:
//     + blank       a word begins           : . ;   a syllable begins
//     , # _         a pause                 ? !     what the sentence is
//     sp            a short pause, noted on the phone before
// In Greek ";" asks a question, in Arabic "-" is a pause, too.
#include "unitsel/modules/modules.h"

#include "unitsel/modules/attributes.h"
#include "unitsel/modules/diphone_db.h"
#include "unitsel/service/languages.h"
#include "unitsel/service/xml/node_walk.h"

#include <string>
#include <string_view>

namespace qlv::unitsel::SSMLPhParser {
namespace {

using utils::xstring::compareIString;

constexpr std::uint8_t kGreek = 1;
constexpr std::uint8_t kArabic = 11;

// SetType uses these values as indexes into its names, so both must keep the same order.
enum class Mark
{
    Affirmative,
    Comma,
    Question,
    Exclamation,
};

// The phones of one sentence, word by word.
class CPhones
{
public:
    explicit CPhones(IDiphoneDB& voice) : m_voice(voice) {}

    // Puts phones in front of the "phoneme" element. A sentence begins and ends with a pause.
    void Parse(INode& phoneme, bool isLast)
    {
        m_phoneme = &phoneme;
        // Language and alphabet may differ from word to word, so they and the pause are looked up
        // anew for each one.
        m_language = languageIDFromString(phoneme.getRecAttribute("lang", nullptr, nullptr, nullptr));
        m_alphabet = alphabetIDFromString(phoneme.getAttribute("alphabet", nullptr));
        const char* pauseName = "_";
        m_pause = m_voice.getPhoneId(&pauseName, m_language, m_alphabet);
        // m_last is null until a phone is inserted, so this is the opening pause. Noting the
        // silence keeps a pause sign at the start of the alias from adding a second one. A voice
        // without "_" gets no pause here or at the end.
        if (!m_last && m_pause != kNoPhone)
        {
            Insert(m_pause);
            m_afterSilence = true;
        }

        Begin();
        // Each step must move `at` forward, or the loop would not end.
        for (const char* at = phoneme.getAttribute("alias", ""); *at;)
            Step(at);

        // "k|a" gets its closing pause here, while "k|a|," has one already. A sentence with one
        // empty alias keeps a single pause, as the opening one counts too.
        if (isLast && m_pause != kNoPhone && !m_afterSilence)
        {
            if (m_last)
                m_last->setAttribute("we", "1");
            Insert(m_pause);
            m_last->setAttribute("ws", "1");
            m_last->setAttribute("we", "0");
        }
    }

    Mark GetMark() const { return m_mark; }

private:
    void Begin() { m_wordStarts = m_syllableStarts = true; }

    void Step(const char*& at)
    {
        // Comes before the lookup of phones, so "sp" between bars isn't read as "s" and "p". In
        // "spa" the third sign is neither the end nor "|", and phones are looked up.
        if (at[0] == 's' && at[1] == 'p' && (at[2] == 0 || at[2] == '|'))
        {
            at += 2;
            if (m_last)
                m_last->setAttribute("sp", "1");
            return;
        }
        switch (*at)
        {
        case '+':
        case ' ':
        case '\t':
            Begin();
            break;
        case ';':
            m_syllableStarts = true;
            // End starts a word as well; in other languages ";" starts only a syllable.
            if (m_language == kGreek)
                End(Mark::Question);
            break;
        case ':':
        case '.':
            m_syllableStarts = true;
            break;
        case '?':
            End(Mark::Question);
            break;
        case '!':
            End(Mark::Exclamation);
            break;
        case '|':
            break;
        case '-':
            // Phone and Pause move `at` themselves, so these cases return instead of reaching the
            // ++at below.
            return m_language == kArabic ? Pause(at) : Phone(at, false);
        case ',':
        case '#':
        case '_':
            return Pause(at);
        default:
            return Phone(at, false);
        }
        ++at;
    }

    // The mark holds only until the next phone: "k|!|a" ends as affirmative and "k|a|?|," as a
    // comma. So the signs at the end of the sentence decide.
    void End(Mark mark)
    {
        Begin();
        m_mark = mark;
    }

    void Pause(const char*& at)
    {
        Begin();
        // With "#" only the voice can tell that the phone is a silence. The other signs count as a
        // pause even when the voice has no phone of that name.
        Phone(at, *at != '#');
    }

    void Phone(const char*& at, bool isPause)
    {
        // Moves `at` behind the name that was found; "tSta" is read as "tS", "t", "a" if the voice
        // has all three.
        std::uint16_t id = m_voice.getPhoneId(&at, m_language, m_alphabet);
        TPhoneInfo info = {};
        if (id != kNoPhone)
            m_voice.getPhoneInfo(id, info);
        else
        {
            // Skips one byte, so an unknown letter of two bytes in UTF-8 takes two steps. An
            // unknown pause sign falls back on the voice's "_".
            ++at;
            id = isPause ? m_pause : kNoPhone;
            // getPhoneInfo isn't asked in this branch, and the check for two silences in a row
            // reads this flag.
            info.silence = isPause;
        }
        // A silence right after a silence is dropped, so ",," gives one pause.
        if (id != kNoPhone && !(m_afterSilence && info.silence))
            Append(id, info.silence);
        else if (id == kNoPhone)
            m_afterSilence = isPause;
        // Set even when nothing was inserted, so a dropped comma at the end still makes the
        // sentence a comma.
        m_mark = isPause ? Mark::Comma : Mark::Affirmative;
        m_wordStarts = false;
    }

    void Append(std::uint16_t id, bool isSilence)
    {
        // The end of a word or syllable shows only when the next one begins, so these flags go to
        // the phone before. In "k|.a" the "." sets m_syllableStarts; then "a" gives "k" its "se"
        // and takes "ss" itself.
        if (m_last && m_wordStarts)
            m_last->setAttribute("we", "1");
        if (m_last && m_syllableStarts && !m_afterSilence)
            m_last->setAttribute("se", "1");
        Insert(id);
        m_last->setAttribute("ws", m_wordStarts ? "1" : "0");
        m_last->setAttribute("we", "0");
        // A silence begins no syllable, though it may end the one before.
        if (m_syllableStarts && !isSilence)
            m_last->setAttribute("ss", "1");
        m_syllableStarts = false;
        m_afterSilence = isSilence;
    }

    void Insert(std::uint16_t id)
    {
        // In front of the "phoneme" element, so the phones stand in the order of the alias; handle
        // removes the element itself afterwards.
        m_last = m_phoneme->insertBefore(m_phoneme->createNode("ph"), m_phoneme);
        TPhoneInfo info = {};
        m_voice.getPhoneInfo(id, info);
        if (info.silence)
            m_last->setAttribute("sil", "1");
        m_last->setAttribute("id", std::to_string(id).c_str());
        m_last->setAttribute("name", m_voice.getPhoneName(id));
    }

    IDiphoneDB& m_voice;
    // Kept from word to word, since the start of the next word sets its "we".
    INode* m_last = nullptr;  // the phone inserted last
    // Keeps pauses single, across words too.
    bool m_afterSilence = false;
    Mark m_mark = Mark::Affirmative;

    // Of the word at hand.
    INode* m_phoneme = nullptr;
    std::uint8_t m_language = kNoLanguage;
    std::uint8_t m_alphabet = kNoAlphabet;
    std::uint16_t m_pause = kNoPhone;
    // Set by the signs read and taken up by the phone after them.
    bool m_wordStarts = false;
    bool m_syllableStarts = false;
};

void SetType(INode& sentence, Mark mark)
{
    constexpr const char* kTypes[] = {"affirmative", "comma", "question", "exclamation"};

    // A type that the sentence already has wins over the signs in the aliases.
    if (*sentence.getAttribute("type", ""))
        return;
    sentence.setAttribute("type", kTypes[static_cast<int>(mark)]);
    if (mark == Mark::Comma)
        sentence.setAttribute("sent_start_silence", "0");
}

// Which recordings fit the sentence, unless the request or the host says.
void SetDomain(INode& sentence, IPort& port)
{
    if (port.getStringParameter("domain", &sentence, nullptr))
        return;
    // Stays the parameter for a comma and for types not listed below.
    std::string parameter = "domain_affirmative";
    for (const char* type : {"exclamation", "question", "whquestion"})
        if (compareIString(sentence.getAttribute("type", ""), type) == 0)
            parameter = std::string("domain_") + type;
    if (const char* const domain = port.getStringParameter(parameter.c_str(), &sentence, nullptr))
        sentence.setAttribute("domain", domain);
}

// Phones that the request itself holds have names only.
void SetId(INode& phone, IDiphoneDB& voice)
{
    const char* name = phone.getAttribute("name", "");
    // Phones that CPhones inserted leave here, as they have an id.
    if (*phone.getAttribute("id", "") || !*name)
        return;
    const auto inherited = [&phone](const char* attribute) { return phone.getRecAttribute(attribute, nullptr, nullptr, nullptr); };
    const std::uint16_t id =
        voice.getPhoneId(&name, languageIDFromString(inherited("lang")), alphabetIDFromString(inherited("alphabet")));
    if (id != kNoPhone)
        phone.setAttribute("id", std::to_string(id).c_str());
}

// An alias for the neural synthesizer: "h|e|.l|ou," becomes "{h e l ou},".
std::string NeuralToken(std::string_view alias, std::string& punctuation)
{
    // The alias must not be empty, as back() is called on it; OfferToNeural passes over empty
    // ones. Through punctuation the caller learns the closing sign, or that there was none.
    punctuation.clear();
    if (std::string_view(".?!,").find(alias.back()) != std::string_view::npos)
    {
        punctuation = alias.back();
        alias.remove_suffix(1);
    }
    std::string token;
    // Separators in a row become one blank, and one at the end becomes none: "|t+|a|" gives " t
    // a".
    for (std::size_t i = 0; i < alias.size(); ++i)
        if (std::string_view("|.+").find(alias[i]) == std::string_view::npos)
            token += alias[i];
        else if (i + 1 < alias.size() && !token.ends_with(' '))
            token += ' ';
    return '{' + token + '}' + punctuation;
}

// Offers the sentence to a synthesizer outside the library, which may speak it at once.
void OfferToNeural(INode& sentence, IPort& port)
{
    if (!port.getBoolParameter("neural", &sentence, false))
        return;
    std::string tokens, punctuation;
    for (INode* node = Find("phoneme", &sentence, &sentence); node; node = Find("phoneme", Next(node, &sentence), &sentence))
        if (const char* const alias = node->getAttribute("alias", ""); *alias)
            tokens += (tokens.empty() ? "" : " ") + NeuralToken(alias, punctuation);
    // Tells of the last alias that wasn't empty. The "." also keeps tokens from being empty, which
    // back() below needs.
    if (punctuation.empty())
        tokens += '.';

    const char* const type = sentence.getAttribute("type", "");
    constexpr std::pair<const char*, char> kEnds[] = {
        {"affirmative", '.'}, {"comma", ','}, {"exclamation", '!'}, {"question", '?'}, {"whquestion", '?'}};
    // A type given beforehand overrides the sign: "k|?" as an exclamation gives "{k}!". SetType
    // runs later, so a type derived from the signs isn't seen here.
    for (const auto& [name, end] : kEnds)
        if (compareIString(type, name) == 0)
            tokens.back() = end;
    sentence.setAttribute("neural_tokens", tokens.c_str());
    if (port.processNeural(&sentence))
        sentence.setValue("");
}

}

void TSSMLParser::handle(INode* sentence, IPort* port)
{
    IDiphoneDB* const voice = port->getDiphoneDB(sentence);
    if (!voice)
        return;
    // Must come before the loop, which removes the "phoneme" elements that the tokens are made of.
    OfferToNeural(*sentence, *port);

    CPhones phones(*voice);
    for (INode* phoneme = Find("phoneme", sentence, sentence); phoneme;)
    {
        // Found before the removal below; it also tells Parse whether the closing pause is due.
        INode* const next = Find("phoneme", NextBehind(phoneme, sentence), sentence);
        phones.Parse(*phoneme, !next);
        phoneme->getParent()->removeChild(phoneme);
        phoneme = next;
    }
    // SetDomain reads the type, so it has to follow.
    SetType(*sentence, phones.GetMark());
    SetDomain(*sentence, *port);
    for (INode* phone = Find("ph", sentence, sentence); phone; phone = Find("ph", Next(phone, sentence), sentence))
        SetId(*phone, *voice);
}

}
