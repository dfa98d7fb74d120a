#include "lang/eastasian/japanese.h"

#include "frontend/labels/label_layout.h"
#include "frontend/language_data.h"
#include "frontend/text/word_maker.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_lattice.h"
#include "lang/eastasian/japanese_accent.h"
#include "lang/eastasian/japanese_figures.h"
#include "lang/eastasian/japanese_foreign.h"
#include "lang/eastasian/japanese_gaps.h"
#include "lang/eastasian/japanese_sentences.h"
#include "lang/eastasian/labels.h"
#include "util/kana.h"

#include <algorithm>
#include <bit>
#include <utility>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::uint32_t kJapaneseDataDamaged = 14003;
constexpr std::uint32_t kJapaneseNoDictionary = 14005;
constexpr std::uint32_t kJapaneseNoReadings = 14023;
constexpr std::uint32_t kJapaneseNoWordText = 14026;

constexpr std::string_view kAccentMark = "゠";
constexpr std::size_t kNeighbourTree = 4;  // of words that sound by their neighbours
constexpr std::uint16_t kSyllableMark = 16;  // the phoneme that stands between syllables

// ---- The tree of readings ----

// What it sees of a text: the character that is read, one before and seven behind.
constexpr std::size_t kCharactersSeen = 9;

// Asks the tree about a text from its beginning to its end. `take` gets each answer with the
// character where it was asked, or no answer, and tells how many characters are done.
template<class Take>
std::uint32_t ReadByTree(const CDecisionTree& tree, const char* key, std::uint8_t partOfSpeech, std::string_view text, Take take)
{
    const std::vector<Character> characters = CharactersOf(text);
    std::string ended;  // each with a 0 byte, and nothing but that beyond the text
    std::vector<std::size_t> places = {0};
    ended += '\0';
    for (const Character& character : characters)
    {
        places.push_back(ended.size());
        (ended += character.m_text) += '\0';
    }
    places.resize(places.size() + kCharactersSeen, 0);

    std::array<TreeFeature, 2 + kCharactersSeen> features = {key, std::uint32_t{partOfSpeech}};
    for (std::size_t at = 0; at < characters.size();)
    {
        for (std::size_t i = 0; i < kCharactersSeen; ++i)
            features[2 + i] = ended.c_str() + places[at + i];
        std::string_view leaf;
        const std::uint32_t result = tree.Do(leaf, features);
        if (result != 0 && result != kTreeNoDecision)
            return result;
        at += std::max<std::size_t>(take(leaf, characters[at].m_text), 1);
    }
    return 0;
}

// Three numbers, the most significant byte first. False for anything else.
template<class Weights>
bool ReadWeights(std::string_view leaf, Weights& weights)
{
    constexpr std::size_t kSize = sizeof(float);
    if (leaf.size() != weights.size() * kSize)
        return false;
    for (std::size_t i = 0; i < weights.size(); ++i)
    {
        std::uint32_t bits = 0;
        for (const char byte : leaf.substr(i * kSize, kSize))
            bits = bits << 8 | static_cast<std::uint8_t>(byte);
        weights[i] = std::bit_cast<float>(bits);
    }
    return true;
}

// Finds where the words of a text stand in the sentence. Patterns write numbers out, and brackets may be gone
// (japanese_brackets.h), but what is before and behind them stands there as it is.
class CWordSources
{
public:
    CWordSources(std::string_view sentence, const _sTypeParameterForAddNewWords& parameter)
        : m_sentence(sentence), m_all(parameter.m_run_token->m_source), m_places(parameter.m_run_text.size() + 1, m_all)
    {
        if (!m_all.IsSet() || static_cast<std::size_t>(m_all.m_end) > sentence.size())
            return;
        const std::vector<Character> said = CharactersOf(parameter.m_run_text);
        const std::vector<Character> written = CharactersOf(sentence.substr(0, static_cast<std::size_t>(m_all.m_end)).substr(static_cast<std::size_t>(m_all.m_begin)));
        const auto settle = [&](std::size_t i, SourceSpan place) {
            const auto begin = static_cast<std::size_t>(said[i].m_text.data() - parameter.m_run_text.data());
            std::fill_n(m_places.begin() + static_cast<std::ptrdiff_t>(begin), said[i].m_text.size(), place);
        };
        const auto placeOf = [&](std::size_t i) { return static_cast<std::int32_t>(written[i].m_text.data() - sentence.data()); };
        const auto endOf = [&](std::size_t i) { return placeOf(i) + static_cast<std::int32_t>(written[i].m_text.size()); };

        std::size_t saidEnd = said.size(), writtenEnd = written.size(), saidBegin = 0, writtenBegin = 0;
        while (saidEnd > 0 && writtenEnd > 0)
            if (said[saidEnd - 1].m_code == written[writtenEnd - 1].m_code)
            {
                settle(--saidEnd, {placeOf(writtenEnd - 1), endOf(writtenEnd - 1)});
                --writtenEnd;
            }
            else if (const std::size_t opening = OpeningOf(written, writtenEnd); opening > 0)
                writtenEnd = opening;
            else
                break;
        while (saidBegin < saidEnd && writtenBegin < writtenEnd)
            if (said[saidBegin].m_code == written[writtenBegin].m_code)
            {
                settle(saidBegin++, {placeOf(writtenBegin), endOf(writtenBegin)});
                ++writtenBegin;
            }
            else if (const std::size_t closed = EndOfBracket(written, writtenBegin, writtenEnd); closed > 0)
                writtenBegin = closed;
            else
            {
                // 3人で100足: the figures are what is said up to the sign behind them.
                std::size_t figuresEnd = writtenBegin, numeralsEnd = saidBegin;
                while (figuresEnd < writtenEnd && IsFigure(written[figuresEnd]))
                    ++figuresEnd;
                while (numeralsEnd < saidEnd && IsNumeral(said[numeralsEnd]) && (figuresEnd == writtenEnd || said[numeralsEnd].m_code != written[figuresEnd].m_code))
                    ++numeralsEnd;
                if (figuresEnd == writtenBegin || numeralsEnd == saidBegin)
                    break;
                const SourceSpan figures = {placeOf(writtenBegin), endOf(figuresEnd - 1)};
                for (; saidBegin < numeralsEnd; ++saidBegin)
                    settle(saidBegin, figures);
                writtenBegin = figuresEnd;
            }
        for (; saidBegin < saidEnd; ++saidBegin)
            settle(saidBegin, writtenBegin < writtenEnd ? SourceSpan{placeOf(writtenBegin), endOf(writtenEnd - 1)} : m_all);
    }

    SourceSpan Find(std::size_t begin, std::size_t end) const { return {m_places[begin].m_begin, m_places[end > begin ? end - 1 : begin].m_end}; }

    // Whether a numeral that stands at `begin` was written as figures: 100足.
    bool IsFromFigures(const Character& character, std::size_t begin) const
    {
        const std::string_view written = m_places[begin].IsSet() ? m_sentence.substr(std::min(static_cast<std::size_t>(m_places[begin].m_begin), m_sentence.size())) : std::string_view();
        return IsNumeral(character) && !written.empty() && written[0] >= '0' && written[0] <= '9';
    }

private:
    static bool IsFigure(const Character& character) { return character.m_code >= '0' && character.m_code <= '9'; }
    static bool IsNumeral(const Character& character)
    {
        constexpr std::u32string_view kNumerals = U"零一二三四五六七八九十百千万億兆";
        return kNumerals.find(static_cast<char32_t>(character.m_code)) != kNumerals.npos;
    }

    static constexpr std::u32string_view kOpening = U"(（《", kClosing = U")）》";

    // Where the bracket begins that ends before `end`, and where the one ends that begins at `begin`; 0 if there is none.
    static std::size_t OpeningOf(const std::vector<Character>& written, std::size_t end)
    {
        if (const std::size_t kind = kClosing.find(written[end - 1].m_code); kind != kClosing.npos)
            while (--end > 0)
                if (written[end - 1].m_code == kOpening[kind])
                    return end - 1;
        return 0;
    }
    static std::size_t EndOfBracket(const std::vector<Character>& written, std::size_t begin, std::size_t end)
    {
        if (const std::size_t kind = kOpening.find(written[begin].m_code); kind != kOpening.npos)
            while (++begin < end)
                if (written[begin].m_code == kClosing[kind])
                    return begin + 1;
        return 0;
    }

    std::string_view m_sentence;
    SourceSpan m_all;
    std::vector<SourceSpan> m_places;  // of the character that each byte of the text belongs to
};

// A word as it is written.
struct WrittenWord
{
    std::string text;
    std::uint8_t part_of_speech = 0;
};

std::string TextOf(std::span<const Character> characters)
{
    std::string text;
    for (const Character& character : characters)
        text += character.m_text;
    return text;
}

// The words that the dictionary cut a text into.
std::vector<WrittenWord> WrittenWords(const CWordDictionary& dictionary, std::span<const Character> characters, const std::vector<CWordDictionary::Word>& found)
{
    std::vector<WrittenWord> words;
    for (const CWordDictionary::Word& word : found)
        words.push_back({TextOf(characters.subspan(word.begin, word.size)), dictionary.PartOfSpeech(word.word_class)});
    return words;
}

// No name, and nothing that only looks like a word.
bool IsOrdinaryNoun(std::uint8_t partOfSpeech)
{
    return partOfSpeech == JOINS_compound || partOfSpeech == kFlatNoun || partOfSpeech == kOwnNoun || partOfSpeech == kTime;
}

// What the tree of neighbours tells of one word. Borrows the tree and the words.
class CNeighbours
{
public:
    CNeighbours(const CDecisionTree& tree, std::span<const WrittenWord> words, std::size_t number) : m_tree(tree)
    {
        constexpr std::uint8_t kVerb = 10;
        static const WrittenWord kNone;

        const auto wordAt = [&](std::size_t place) -> const WrittenWord& {  // from the first that is seen
            return place >= kBefore && place - kBefore < words.size() ? words[place - kBefore] : kNone;
        };
        std::size_t feature = 1;  // the first is the question
        for (std::size_t i = 0; i <= kBefore + kBehind; ++i)
        {
            m_features[feature++] = wordAt(number + i).text.c_str();
            m_features[feature++] = std::uint32_t{wordAt(number + i).part_of_speech};
        }
        std::uint32_t hasObject = 0;
        for (std::size_t i = number; i > 0 && hasObject == 0 && words[i - 1].part_of_speech != kVerb; --i)
            hasObject = words[i - 1].text == "を";
        m_features[feature++] = hasObject;
        const std::string& word = words[number].text;
        m_features[feature] = util::LastBytes(word).data();
    }

    // How the word sounds, in katakana. Empty for as always.
    std::string Reading()
    {
        const std::string_view reading = Ask("beside");
        if (reading.empty())
            return {};
        // A mark in front keeps it from being taken for the kana of another word, which may have an accent.
        return std::string(reading.find(kAccentMark) == reading.npos ? kAccentMark : "") + std::string(reading);
    }

    // Whether the voice pauses behind it.
    std::uint8_t Break()
    {
        const std::string_view answer = Ask("pause");
        return answer.empty() ? BREAK_unset : answer == "," ? BREAK_minor : BREAK_none;
    }

    // Whether the words behind it have an accent of their own, though no pause parts them.
    bool EndsAccent() { return !Ask("accent").empty(); }

private:
    static constexpr std::size_t kBefore = 2, kBehind = 2;

    std::string_view Ask(const char* question)
    {
        m_features[0] = question;
        std::string_view answer;
        return m_tree.IsLoaded() && m_tree.Do(answer, m_features) == 0 ? answer : std::string_view();
    }

    const CDecisionTree& m_tree;
    std::array<TreeFeature, 3 + 2 * (kBefore + kBehind + 1)> m_features;
};

// The class of the word before a text. Nothing leans on a pause; foreign words are nouns: PK戦.
std::uint32_t ClassBefore(const CUtterance& utterance)
{
    constexpr std::uint32_t kUnknownNoun = 0;

    const CWord* const last = utterance.m_words.m_last;
    if (!last || IsBeforePause(*last))
        return CWordDictionary::kSentenceBegin;
    return last->m_pos == kLatinWord || last->m_pos == kHangulWord ? kUnknownNoun : last->m_pos_class;
}

}

std::uint32_t CJapanese::_Load()
{
    m_dictionary = {};
    if (Data().m_additional.empty())
        return kJapaneseNoDictionary;
    CWordDictionary dictionary;
    if (!dictionary.Load(Data().m_additional.Bytes()) || !Data().m_trees[1].IsLoaded())
        return kJapaneseDataDamaged;
    BreakWeights unused;  // of the sentence's beginning
    const std::pair<const char*, BreakWeights*> edges[] = {
        {"@@@edge=0", &m_edge_weights[0]}, {"@@@edge=1", &m_edge_weights[1]}, {"@@@edge=2", &m_edge_weights[2]}, {"@@@edge=O", &unused}};
    for (const auto& [key, weights] : edges)
    {
        const std::array<TreeFeature, 2> features = {0u, key};
        std::string_view leaf;
        if (Data().m_trees[1].Do(leaf, features) != 0 || !ReadWeights(leaf, *weights))
            return kJapaneseDataDamaged;
    }
    m_dictionary = dictionary;
    return 0;
}

std::uint32_t CJapanese::Sentence_End(std::string_view text, std::size_t& length)
{
    length = FindJapaneseSentenceEnd(text);
    return 0;
}

std::uint32_t CJapanese::Sentence_Type(_eTypeSentence& type, std::string_view text)
{
    type = TypeOfJapaneseSentence(text);
    return 0;
}

std::uint32_t CJapanese::PreTokenize()
{
    const std::uint32_t result = m_utterance.RewriteSentence([this](std::string& text) -> std::uint32_t {
        text = WithFigures(text, Data().m_lexicon);
        return 0;
    });
    return result == 0 ? kStepNotHandled : result;
}

std::uint32_t CJapanese::PreNormalize()
{
    for (CToken* token = m_utterance.m_tokens.m_first; token; token = token->m_next)
        if (token->m_type == util::T_IDEOGRAPHIC_NUMBER_ZERO)
            token->m_type = util::T_HANJA;
        else if (token->m_type == util::T_HIRAGANA || token->m_type == util::T_KATAKANA)
            token->m_text = util::ComposeKana(token->m_text);
    if (m_dictionary.IsLoaded())
    {
        RemoveFaces(m_utterance.m_tokens);
        ApplyReadings(m_utterance.m_tokens, [this](std::string_view text) { return ReadText(text); });
    }
    return kStepNotHandled;
}

// ---- Words ----

std::uint32_t CJapanese::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    if (!m_dictionary.IsLoaded())
        return kStepNotHandled;
    const std::uint16_t type = parameter.m_run_token->m_type;
    const bool isHandled = type == util::T_GANA || type == util::T_HANGUL || type == util::T_LATIN;
    if (!isHandled || parameter.m_run_word_type == WORD_phonemes)
        return kStepNotHandled;
    if (parameter.m_run_words != 1 && !(type == util::T_LATIN && parameter.m_run_text.size() == 1))
        return kRunOfSeveralTokens;
    switch (type)
    {
    case util::T_GANA: return AddJapanese(parameter);
    case util::T_HANGUL: return AddHangul(parameter);
    default: return AddLatin(parameter);
    }
}

std::uint32_t CJapanese::AddJapanese(const _sTypeParameterForAddNewWords& parameter)
{
    const std::vector<Character> written = CharactersOf(parameter.m_run_text);
    const std::string text = util::RepeatMarked(parameter.m_run_text);
    const std::vector<Character> characters = CharactersOf(text);
    if (characters.empty() && !text.empty())
        return kRunBadByte;

    // Marks at the beginning repeat nothing and are gone; all others stand for one character.
    const std::size_t dropped = written.size() - characters.size();
    const auto placeOf = [&](std::size_t character) {
        return character + dropped < written.size() ? static_cast<std::size_t>(written[character + dropped].m_text.data() - parameter.m_run_text.data())
                                                    : parameter.m_run_text.size();
    };
    const CWordSources sources(m_utterance.GetSentence(), parameter);

    CWord* word = nullptr;
    const auto add = [&](std::size_t first, std::size_t size, std::uint8_t wordClass, std::uint8_t partOfSpeech, std::string katakana) -> std::uint32_t {
        if (katakana.empty())
            katakana = util::HiraganaToKatakana(TextOf(std::span(characters).subspan(first, size)));
        if (!util::IsAllKana(katakana))
        {
            std::string read;
            if (const std::uint32_t result = ReadAsKatakana(katakana, partOfSpeech, read))
                return result;
            katakana = std::move(read);
        }
        if (katakana.empty())
            return 0;
        word = &AddNewWord(m_utterance, parameter, placeOf(first), placeOf(first + size));
        word->m_source = sources.Find(placeOf(first), placeOf(first + size));
        word->m_text = std::move(katakana);
        word->m_pos = partOfSpeech;
        word->m_pos_class = wordClass;
        return 0;
    };

    const auto isBlank = [](const Character& character) { return character.m_code == ' '; };
    for (auto begin = characters.begin(); (begin = std::find_if_not(begin, characters.end(), isBlank)) != characters.end();)
    {
        const auto end = std::find_if(begin, characters.end(), isBlank);
        const auto first = static_cast<std::size_t>(begin - characters.begin()), size = static_cast<std::size_t>(end - begin);
        begin = end;
        if (const std::uint8_t pos = parameter.m_run_pos; pos != 0)
        {
            if (const std::uint32_t result = add(first, size, pos, pos, {}))
                return result;
            continue;
        }
        const std::span<const Character> run = std::span(characters).subspan(first, size);
        std::vector<bool> figures;
        for (std::size_t i = 0; i < size; ++i)
            figures.push_back(sources.IsFromFigures(run[i], placeOf(first + i)));
        const std::vector<CWordDictionary::Word> found = m_dictionary.Cut(run, ClassBefore(m_utterance), figures);
        const std::vector<WrittenWord> words = WrittenWords(m_dictionary, run, found);
        for (std::size_t i = 0; i < found.size(); ++i)
        {
            CNeighbours neighbours(Data().m_trees[kNeighbourTree], words, i);
            const CWord* const before = word;
            if (const std::uint32_t result = add(first + found[i].begin, found[i].size, found[i].word_class, words[i].part_of_speech, neighbours.Reading()))
                return result;
            if (word && word != before && i + 1 < found.size())
            {
                word->m_break = neighbours.Break();
                word->m_accent = neighbours.EndsAccent();
            }
        }
    }
    if (word && parameter.m_run_break != BREAK_unset)
        word->m_break = parameter.m_run_break;
    return 0;
}

std::vector<ReadWord> CJapanese::ReadText(std::string_view text) const
{
    const std::string repeated = util::RepeatMarked(text);
    const std::vector<Character> characters = CharactersOf(repeated);
    const std::vector<CWordDictionary::Word> found = m_dictionary.Cut(characters, CWordDictionary::kSentenceBegin);
    const std::vector<WrittenWord> written = WrittenWords(m_dictionary, characters, found);
    std::vector<ReadWord> words;
    for (std::size_t i = 0; i < found.size(); ++i)
    {
        std::string katakana = CNeighbours(Data().m_trees[kNeighbourTree], written, i).Reading();
        if (katakana.empty() && ReadAsKatakana(util::HiraganaToKatakana(written[i].text), written[i].part_of_speech, katakana) != 0)
            katakana.clear();
        words.push_back({found[i].size, std::move(katakana), IsOrdinaryNoun(written[i].part_of_speech)});
    }
    return words;
}

std::uint32_t CJapanese::ReadAsKatakana(std::string_view text, std::uint8_t partOfSpeech, std::string& katakana) const
{
    constexpr std::uint32_t kFirstKatakana = 0x30A0;

    return ReadByTree(Data().m_trees[0], "GANA", partOfSpeech, text, [&](std::string_view leaf, std::string_view character) -> std::size_t {
        if (leaf.empty())
        {
            katakana += character;
            return 1;
        }
        for (const char kana : leaf.substr(1))
            util::AppendCharacter(katakana, kFirstKatakana + static_cast<std::uint8_t>(kana));
        return static_cast<std::uint8_t>(leaf[0]);
    });
}

std::uint32_t CJapanese::AddHangul(const _sTypeParameterForAddNewWords& parameter)
{
    CWord& word = AddNewWord(m_utterance, parameter, 0, parameter.m_run_text.size());
    word.m_pos = kHangulWord;
    word.m_pronunciation = PronounceHangul(word.m_text);
    word.m_break = parameter.m_run_break;
    return 0;
}

std::uint32_t CJapanese::AddLatin(const _sTypeParameterForAddNewWords& parameter)
{
    CWord& word = AddNewWord(m_utterance, parameter, 0, parameter.m_run_text.size());
    word.m_pos = kLatinWord;
    word.m_pronunciation = word.m_word_type == WORD_spelled ? SpellLatin(word.m_text) : PronounceLatin(word.m_text, Data());
    word.m_break = parameter.m_run_break;
    return 0;
}

// ---- Sounds ----

std::uint32_t CJapanese::G2P()
{
    if (!Data().m_trees[0].IsLoaded())
        return kJapaneseNoReadings;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (const std::uint32_t result = Pronounce(*word))
            return result;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        AddSyllables(*word);
    return 0;
}

std::uint32_t CJapanese::Pronounce(CWord& word) const
{
    if (!word.m_pronunciation.empty() || word.m_pos == kLatinWord || word.m_pos == kHangulWord)
        return 0;
    if (word.m_text.empty())
        return kJapaneseNoWordText;
    if (word.m_word_type == WORD_phonemes)
    {
        word.m_pronunciation = word.m_text;
        return 0;
    }
    std::string& names = word.m_pronunciation;
    return ReadByTree(Data().m_trees[0], "G2P", word.m_pos, word.m_text, [&](std::string_view leaf, std::string_view) -> std::size_t {
        if (leaf.empty() || leaf[0] < '0' || leaf[0] > '9')
            return 1;
        if (leaf.size() > 1)
            names.append(names.empty() ? "" : " / ").append(leaf.substr(1));
        return static_cast<std::size_t>(leaf[0] - '0');
    });
}

void CJapanese::AddSyllables(CWord& word)
{
    constexpr std::string_view kBlanks = " \t\n\r";
    constexpr std::size_t kLongestName = 10;

    CSyllable* syllable = nullptr;
    const std::string_view names = word.m_pronunciation;
    for (std::size_t begin = 0; (begin = names.find_first_not_of(kBlanks, begin)) != std::string_view::npos;)
    {
        const std::size_t end = std::min({names.find_first_of(kBlanks, begin), names.size(), begin + kLongestName});
        const std::uint16_t id = Data().m_phonemes.Find(names.substr(begin, end - begin));
        begin = end;
        if (id == kSyllableMark)
            syllable = nullptr;
        if (id == 0 || id == kSyllableMark)
            continue;
        m_utterance.SetPhonemesToWord(word, std::span(&id, 1));
        if (!syllable)
            Adopt(word, *(syllable = &m_utterance.m_syllables.Append()));
        Adopt(*syllable, *word.m_last_phoneme);
    }
}

// ---- Phrases ----

std::uint32_t CJapanese::PhraseBreak()
{
    constexpr std::size_t kQuestions = 10;
    constexpr std::size_t kTexts = 3, kTags = 6;  // of the words around
    constexpr std::size_t kTextsBefore = 1, kTagsBefore = 2;

    const CDecisionTree& tree = Data().m_trees[1];
    const std::uint32_t count = m_utterance.m_words.m_count;
    if (count == 0)
        return 0;
    if (!tree.IsLoaded())
        return kBreaksNoTree;
    PauseAtGaps(m_utterance);

    std::vector<const CWord*> words(kTagsBefore, nullptr);
    for (const CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        words.push_back(word);
    words.resize(words.size() + kTags, nullptr);

    m_crf.Resize(count, kBreakLabels + 1, kBreakLabels);
    for (std::uint32_t before = 0; before < kBreakLabels; ++before)
        std::ranges::copy(m_edge_weights[before], &m_crf.Transition(before, 0));
    m_crf.m_prev_factor.back() = 0;  // only the sentence's ends are ends

    std::array<TreeFeature, 1 + kTexts + kTags> features;
    for (std::uint32_t at = 0; at < count; ++at)
    {
        for (std::size_t i = 0; i < kTexts; ++i)
            if (const CWord* const word = words[at + kTagsBefore - kTextsBefore + i])
                features[1 + i] = word->m_pronunciation.empty() ? TreeFeature() : word->m_pronunciation.c_str();
            else
                features[1 + i] = "";
        bool isHeardBefore = true;  // what stands in front of a pause makes no phrase longer
        for (std::size_t i = kTags; i-- > 0;)
        {
            const CWord* const word = words[at + i];
            isHeardBefore = isHeardBefore && (i >= kTagsBefore || !word || word->m_break == BREAK_unset || word->m_break == BREAK_none);
            features[1 + kTexts + i] = std::uint32_t{word && isHeardBefore ? word->m_pos : std::uint8_t{0}};
        }
        for (std::uint32_t question = 0; question < kQuestions; ++question)
        {
            features[0] = question;
            std::string_view leaf;
            BreakWeights weights;
            if (tree.Do(leaf, features) == 0 && ReadWeights(leaf, weights))
                for (std::uint32_t label = 0; label < kBreakLabels; ++label)
                    m_crf.Observation(0, at, label) *= weights[label];
        }
        if (const std::uint8_t known = words[at + kTagsBefore]->m_break; known < kBreakLabels)
            m_crf.Evidence(at, known) = 1;
    }
    m_crf.Evaluate();
    const std::uint32_t* label = m_crf.m_labels.data();
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next, ++label)
        if (word->m_break == BREAK_unset)
            word->m_break = *label == BREAK_minor || *label == BREAK_major ? static_cast<std::uint8_t>(*label) : std::uint8_t{BREAK_none};
    return 0;
}

std::uint32_t CJapanese::PostPhraseBreak()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (!IsBeforePause(*word))
            word->m_break = BREAK_none;
        else if (word->m_last_phoneme && word->m_break != BREAK_markup)
            word->m_break = BREAK_major;  // there is one kind of pause
    BuildPhrases(m_utterance, PhraseEnd::AtPause);
    return 0;
}

std::uint32_t CJapanese::Tone()
{
    SetPitch(m_utterance, Data());
    return 0;
}

std::uint32_t CJapanese::GenerateLabel() { return WriteLabels(m_context, kJapaneseLabels); }

}
