#include "frontend/words/pronunciation.h"

#include "frontend/language_data.h"
#include "frontend/language_dependent.h"
#include "frontend/words/word_pieces.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <iterator>
#include <span>

namespace qlv::frontend {

namespace {

// The whole word if nobody can judge it, or spell the rest.
std::vector<WordPiece> PiecesOf(const CLanguageData& data, std::string_view word, const SpellingRules& rules)
{
    if (!data.m_g2p_pronounceability.IsLoaded() || !data.m_g2p_readings.IsLoaded())
        return {{word, true}};
    return CutIntoPieces(data.m_g2p_pronounceability, word, rules);
}

// The same phoneme, as it sounds where others of the word are stressed. Numbers of phonemes tell a stress
// by their upper bits; where the digit of a name is a tone, the lower ones differ.
std::uint16_t WithWeakerStress(const CPhonemeSet& phonemes, std::uint16_t id)
{
    constexpr std::uint16_t kSound = 0x3F;

    const char* const found = phonemes.FindName(id);
    std::string name = found ? found : "";
    if (!name.ends_with('1') && !name.ends_with('3'))  // 3: the second accent, or a glottal catch
        return id;
    name.pop_back();
    for (const char* const weaker : {"2", "0", ""})
        if (const std::uint16_t other = phonemes.Find(name + weaker); other != 0 && (other & kSound) == (id & kSound))
            return other;
    return id;
}

// "Merkels" and "Obamovi": names of other languages have endings, too. They stand beside them in the lexicon, as "-s".
// What is made of names may have a small letter, as the Hungarian "washingtoni": such endings stand there as "~i".
std::string ReadNameWithEnding(const CLanguageData& data, std::string_view word)
{
    constexpr std::size_t kShortest = 6, kLongestEnding = 10;  // "Unia" isn't made of "Uni"
    constexpr std::size_t kShortestOfSmall = 5;                 // nor the Finnish "erilainen" of "Eri"

    if (word.size() < kShortest)
        return "";
    const CG2PLexicon& lexicon = data.m_g2p_lexicons[data.kNameLexicon];
    const bool isSmall = util::IsAsciiSmall(word[0]);
    std::vector<std::uint16_t> name, ending;
    std::string marked(1, '-');  // the ending, with its sign before it
    for (std::size_t size = 1; size <= kLongestEnding && size < word.size(); ++size)
    {
        const std::size_t stemSize = word.size() - size;
        if (util::IsInsideCharacter(word[stemSize]))
            continue;
        marked.replace(1, std::string::npos, word.substr(stemSize));
        const auto isEnding = [&](char sign) {
            marked[0] = sign;
            return lexicon.Find(marked.c_str(), kAnyPartOfSpeech, ending);
        };
        const bool isOfSmall = isSmall && stemSize >= kShortestOfSmall && isEnding('~');
        if (!isOfSmall && !isEnding('-'))
            continue;
        std::string stem(word.substr(0, stemSize));
        if (isOfSmall)
            stem[0] = util::AsciiCapital(stem[0]);
        bool isKnown = lexicon.Find(stem.c_str(), kAnyPartOfSpeech, name);
        if (!isKnown && lexicon.Find((stem + 'e').c_str(), kAnyPartOfSpeech, name))
        {
            isKnown = true;  // "Steva", of "Steve"; "Gabriela" loses an "e" that is heard
            if (const char* const last = name.empty() ? nullptr : data.m_phonemes.FindName(name.back()); last && *last == 'e')
                name.pop_back();
        }
        if (isKnown)
            return data.m_phonemes.FindNames(name) + ' ' + data.m_phonemes.FindNames(ending);
    }
    return "";
}

// Questions whose answers are remembered; each of them by language, where that matters for letters.
enum class Question : std::uint32_t { Parts, Letters, NameOrLetters };

std::uint32_t KindOf(const CLanguageData& data, Question question, std::uint32_t language)
{
    constexpr std::uint32_t kQuestions = 3;
    return static_cast<std::uint32_t>(question) + (data.m_letter_to_sound[0].MindsLanguage() ? language * kQuestions : 0);
}

// What unknown words may be made of: words of the lexicons, and others that are known to be read rightly without them.
class CPossibleParts : public CKnownParts::IWords
{
public:
    CPossibleParts(const CLanguageData& data, std::uint32_t language) : m_data(data), m_language(language) {}

    bool MayHave(std::uint32_t hash) const override
    {
        return IsInLexicon([&](const CG2PLexicon& lexicon) { return lexicon.MayHave(hash); }) || m_data.m_g2p_known_parts.MayHave(hash) ||
               m_data.m_g2p_known_parts.MayHave(util::HashInAnyCase("+", hash));
    }

    bool Has(const std::string& word) const override
    {
        return m_data.m_known_parts.Ask(word, m_kind, [&] {
            const WantedWord wanted(word.c_str());
            return IsInLexicon([&](const CG2PLexicon& lexicon) { return lexicon.Has(wanted, kAnyPartOfSpeech); }) || m_data.m_g2p_known_parts.Has(wanted) ||
                   m_data.m_g2p_known_parts.Has((word + '+').c_str());
        });
    }

    CKnownParts::Names Read(const std::string& word) const override
    {
        return m_data.m_read_parts.Ask(word, m_kind, [&] {
            const WantedWord wanted(word.c_str());
            std::string names;
            std::vector<std::uint16_t> ids;
            if (IsInLexicon([&](const CG2PLexicon& lexicon) { return lexicon.Find(wanted, kAnyPartOfSpeech, ids); }))
                names = m_data.m_phonemes.FindNames(ids);
            else if (m_data.m_g2p_known_parts.Has(wanted))
                names = m_data.ReadLetters(std::string_view(word).substr(0, word.find('-')), m_language);
            else if (m_data.m_g2p_known_parts.Has((word + '+').c_str()))
                return m_data.m_g2p_known_parts.Read(word, *this);
            CKnownParts::Names read;
            ForEachName(names, [&](std::string_view name) { read.emplace_back(name); });
            return read;
        });
    }

private:
    // Foreign words are no parts: "testamentet" isn't made of the English "testament".
    template<class Has>
    bool IsInLexicon(Has has) const
    {
        const std::span<const CG2PLexicon> lexicons = m_data.m_g2p_lexicons;
        return std::ranges::any_of(lexicons.first(m_data.kFirstForeignLexicon), has) ||
               std::ranges::any_of(lexicons.subspan(m_data.kFirstForeignLexicon + m_data.kForeignLexicons), has);
    }

    const CLanguageData& m_data;
    std::uint32_t m_language;
    std::uint32_t m_kind = KindOf(m_data, Question::Parts, m_language);
};

// The names of its phonemes if a word is made of known ones, else nothing.
std::string ReadParts(const CLanguageData& data, std::string_view word, std::uint32_t language)
{
    return data.m_read_words.Ask(word, KindOf(data, Question::Parts, language), [&] {
        std::string names;
        for (const std::string& name : data.m_g2p_known_parts.Read(word, CPossibleParts(data, language)))
            names.append(names.empty() ? "" : " ").append(name);
        return names;
    });
}

// The names of phonemes, with a blank between, for any word that no lexicon has.
std::string ReadUnknown(const CLanguageData& data, std::string_view word, std::uint32_t language, bool mayBeName = true)
{
    if (data.m_g2p_known_parts.IsLoaded())
    {
        if (data.m_g2p_known_parts.Has(util::SmallLetters(word).c_str()))
            return ReadLetters(data, word, language, false);
        if (std::string names = ReadParts(data, word, language); !names.empty())
            return names;
    }
    return ReadLetters(data, word, language, mayBeName);
}

// Trees may pass by all places for the stress: then the first vowel gets it.
void AddMissingStress(const CPhonemeSet& phonemes, std::string& names)
{
    if (names.find_first_of("123") != std::string::npos)
        return;
    for (std::size_t begin = 0, end = 0; end < names.size(); begin = end + 1)
    {
        end = std::min(names.find(' ', begin), names.size());
        if (phonemes.Find(names.substr(begin, end - begin) + '1') == 0)
            continue;
        names.insert(end, 1, '1');
        return;
    }
}

class CPronouncer
{
public:
    CPronouncer(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id)
        : m_utterance(utterance), m_data(data), m_language(language), m_language_id(id) {}

    void Pronounce(CWord& word)
    {
        if (PronounceAsAsked(m_utterance, m_data, word) || (word.m_text.starts_with('\'') && ReadEnding(word, word.m_text)))
            return;
        if (FindPronunciation(m_data, word.m_text, word.m_g2p_pos, m_ids) || m_data.m_g2p_last_lexicon.Find(word.m_text.c_str(), word.m_g2p_pos, m_ids))
            m_utterance.SetPhonemesToWord(word, m_ids);
        else
            ReadByLetters(word);
    }

private:
    // "'s" and the like, in the language's own way.
    bool ReadEnding(CWord& word, std::string_view ending)
    {
        std::string names;
        if (m_language.G2P_ProcessApostrophe(word, ending, names) != 0)
            return false;
        m_utterance.SetPhonemesToWord(m_data.m_phonemes, word, names);
        return true;
    }

    void Spell(CWord& word, std::string_view text)
    {
        m_utterance.SetPhonemesToWord(word, SpellCharacters(m_data, text));
    }

    // As Spell, but for "T's" and such.
    void SpellWithEnding(CWord& word, std::string_view text)
    {
        if (text.size() > 2 && text[1] == '\'')
        {
            Spell(word, text.substr(0, 1));
            ReadEnding(word, text.substr(1));
        }
        else
            Spell(word, text);
    }

    // For words that no lexicon has.
    void ReadByLetters(CWord& word)
    {
        std::vector<WordPiece> pieces = PiecesOf(m_data, word.m_text, {});
        if (const std::string_view capitals = util::CapitalsOfPlural(word.m_text); !capitals.empty() && IsUnreadable(m_data, capitals))
            pieces = {{word.m_text, false}};
        if (pieces.size() > 1 || (!pieces.empty() && !pieces[0].is_readable))
            word.m_pronunciation_state = PRONUNCIATION_spelled;
        if (pieces.size() == 1 && !pieces[0].is_readable && word.m_word_type != WORD_break)
            word.m_word_type = WORD_spelled;
        for (const WordPiece& piece : pieces)
        {
            if (piece.is_readable)
                ReadPiece(word, piece.text);
            else
                SpellWithEnding(word, piece.text);
        }
    }

    void ReadPiece(CWord& word, std::string_view piece)
    {
        if (m_data.m_g2p_last_lexicon.Find(std::string(piece).c_str(), word.m_g2p_pos, m_ids))
        {
            m_utterance.SetPhonemesToWord(word, m_ids);
            return;
        }
        std::string names = ReadUnknown(m_data, piece, m_language_id, !BeginsSentence(word));
        if (names.empty())
            return;
        if (m_data.m_g2p_known_parts.IsLoaded())
            AddMissingStress(m_data.m_phonemes, names);
        // Without a vowel of the first stress, the last of the second gets it.
        if (const std::size_t second = names.rfind('2'); second != std::string::npos && names.find('1') == std::string::npos)
            names[second] = '1';
        m_utterance.SetPhonemesToWord(m_data.m_phonemes, word, names);
        word.m_from_rules = 1;
    }

    // A capital tells nothing there, unless the word stands alone.
    bool BeginsSentence(const CWord& word) const
    {
        const auto spoken = [](const CWord* next) {
            while (next && next->m_word_type == WORD_break)
                next = next->m_next;
            return next;
        };
        return spoken(m_utterance.m_words.m_first) == &word && spoken(word.m_next);
    }

    CUtterance& m_utterance;
    const CLanguageData& m_data;
    ILanguageDependent& m_language;
    _eTypeLanguage m_language_id;
    std::vector<std::uint16_t> m_ids;
};

}

void PronounceWords(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id)
{
    CPronouncer pronouncer(utterance, data, language, id);
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        pronouncer.Pronounce(*word);
}

void SpellSilentWords(CUtterance& utterance, const CLanguageData& data)
{
    for (CWord* word = utterance.m_words.m_first; data.m_g2p_readings.IsLoaded() && word; word = word->m_next)
        if (word->m_phoneme_count == 0 && word->m_word_type != WORD_break)
            utterance.SetPhonemesToWord(*word, SpellCharacters(data, word->m_text));
}

bool PronounceAsAsked(CUtterance& utterance, const CLanguageData& data, CWord& word)
{
    if (word.m_word_type == WORD_spelled && data.m_g2p_readings.IsLoaded())
        utterance.SetPhonemesToWord(word, SpellCharacters(data, word.m_text));
    else if (word.m_word_type == WORD_phonemes)
        utterance.SetPhonemesToWord(data.m_phonemes, word, word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation);
    else
        return false;
    return true;
}

bool FindPronunciation(const CLanguageData& data, std::string_view word, std::uint8_t pos, std::vector<std::uint16_t>& ids)
{
    auto found = data.m_found_words.Ask(word, pos, [&]() -> std::optional<std::vector<std::uint16_t>> {
        const std::string text(word);
        const WantedWord wanted(text.c_str());
        std::vector<std::uint16_t> phonemes;
        if (std::ranges::any_of(data.m_g2p_lexicons, [&](const CG2PLexicon& lexicon) { return lexicon.Find(wanted, pos, phonemes); }))
            return phonemes;
        return {};
    });
    if (found)
        ids = std::move(*found);
    return found.has_value();
}

bool IsKnownWord(const CLanguageData& data, const std::string& word, std::uint8_t pos)
{
    std::vector<std::uint16_t> ids;
    return FindPronunciation(data, word, pos, ids) || (data.m_g2p_known_parts.IsLoaded() && !ReadParts(data, word, 0).empty());
}

std::string ReadLetters(const CLanguageData& data, std::string_view word, std::uint32_t language, bool mayBeName)
{
    return data.m_read_words.Ask(word, KindOf(data, mayBeName ? Question::NameOrLetters : Question::Letters, language), [&] {
        if (!mayBeName)
            return data.ReadLetters(word, language);
        if (std::string names = ReadNameWithEnding(data, word); !names.empty())
            return names;
        return data.m_g2p_foreign_letters.IsForeignName(word) ? data.m_letter_to_sound[1].Process(util::SmallLetters(word), language)
                                                              : data.ReadLetters(word, language);
    });
}

std::vector<std::uint16_t> SpellCharacters(const CLanguageData& data, std::string_view text)
{
    std::vector<std::uint16_t> ids;
    if (const std::string_view capitals = util::CapitalsOfPlural(text); !capitals.empty())
    {
        ids = SpellCharacters(data, capitals);
        std::vector<std::uint16_t> name;
        data.m_g2p_readings.Find("s", name);
        std::ranges::copy_if(name, std::back_inserter(ids), [](std::uint16_t id) { return (id & kDefaultPhonemeInfo.vowel) == 0; });
        return ids;
    }
    std::size_t last = 0;
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
    {
        const std::size_t before = ids.size();
        if (data.m_g2p_readings.Find(util::FirstBytes(text), ids))
            last = before;
    }
    std::transform(ids.begin(), ids.begin() + static_cast<std::ptrdiff_t>(last), ids.begin(),
                   [&](std::uint16_t id) { return WithWeakerStress(data.m_phonemes, id); });
    return ids;
}

bool IsUnreadable(const CLanguageData& data, std::string_view word)
{
    return std::ranges::none_of(PiecesOf(data, word, {}), &WordPiece::is_readable);
}

std::string ReadLatinWord(const CLanguageData& data, std::string_view word, std::uint32_t language)
{
    std::vector<std::uint16_t> ids;
    if (FindPronunciation(data, word, kAnyPartOfSpeech, ids))
        return data.m_phonemes.FindNames(ids);

    std::string names;
    for (const WordPiece& piece : PiecesOf(data, word, {.spells_single = true}))
    {
        std::string more;
        if (!piece.is_readable)
            more = data.m_phonemes.FindNames(SpellCharacters(data, piece.text));
        else if (data.m_g2p_last_lexicon.Find(std::string(piece.text).c_str(), kAnyPartOfSpeech, ids))
            more = data.m_phonemes.FindNames(ids);
        else
            more = ReadUnknown(data, piece.text, language);
        names.append(names.empty() || more.empty() ? "" : " ").append(more);
    }
    return names;
}

}
