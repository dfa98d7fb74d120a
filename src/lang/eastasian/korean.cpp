#include "lang/eastasian/korean.h"

#include "frontend/language_data.h"
#include "frontend/text/token_types.h"
#include "frontend/text/word_maker.h"
#include "lang/eastasian/korean_latin.h"
#include "lang/eastasian/korean_numbers.h"
#include "lang/eastasian/korean_sound_trees.h"
#include "lang/eastasian/labels.h"
#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>
#include <array>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::size_t kLetterSoundsTree = 6, kWordSoundsTree = 7;
constexpr std::uint8_t kLatinTag = 't';   // of words with Latin letters: one morpheme each
constexpr std::uint8_t kNumberTag = 'v';

bool HasLatinLetter(std::string_view text)
{
    return std::ranges::any_of(text, [](char c) { return c != '\'' && IsLatinLetter(c); });
}

// Input methods write "3~5" in several ways. Answers whether there was anything to do.
bool UnifyTildes(std::string& text)
{
    bool hasTilde = false;
    for (const std::string_view tilde : {"\u223C", "\u301C", "\uFF5E"})
        for (std::size_t at = 0; (at = text.find(tilde, at)) != text.npos; hasTilde = true)
        {
            text.erase(at, tilde.size() - 1);
            text[at] = '~';
        }
    return hasTilde;
}

// '그는"왜?"라고' without a blank: a mark that opens a quotation begins a word. Answers whether there was anything to do.
bool PartQuotations(std::string& text)
{
    constexpr std::string_view kStraight = "'\"", kOpeners[] = {"\u2018", "\u201C"};

    const auto isIn = [&text](auto mark) { return text.find(mark) != text.npos; };
    if (!std::ranges::any_of(kStraight, isIn) && !std::ranges::any_of(kOpeners, isIn))
        return false;
    std::string parted;
    std::array<bool, kStraight.size()> isOpen = {};
    bool isBehindSyllable = false;
    for (std::string_view rest = text; !rest.empty();)
    {
        const util::Character character = util::FirstCharacter(rest);
        const std::string_view written = util::FirstBytes(rest);
        rest.remove_prefix(written.size());
        const std::size_t mark = kStraight.find(written);
        const bool opens = mark == kStraight.npos ? std::ranges::find(kOpeners, written) != std::end(kOpeners) : !isOpen[mark] && !rest.starts_with(' ');
        if (mark != kStraight.npos)
            isOpen[mark] = opens;
        if (opens && isBehindSyllable && util::IsSyllable(util::FirstCharacter(rest).m_code))
            parted += ' ';
        parted += written;
        isBehindSyllable = util::IsSyllable(character.m_code);
    }
    const bool isNew = parted != text;
    text = std::move(parted);
    return isNew;
}

// Calls `takeOther` for what stands between Latin words and `takeWord` for what these
// become in Hangul.
template<class TakeOther, class TakeWord>
std::uint32_t ForEachPart(const CLanguageData& data, std::string_view text, const CWord* word, LatinReading reading, TakeOther takeOther, TakeWord takeWord)
{
    for (std::size_t at = 0; at < text.size();)
    {
        const bool isLatin = IsLatinLetter(text[at]);
        std::size_t end = at;
        while (end < text.size() && IsLatinLetter(text[end]) == isLatin)
            ++end;
        const std::string_view part = text.substr(at, end - at);
        if (!isLatin)
            takeOther(part, at);
        else
        {
            std::string hangul;
            std::uint32_t result = ConvertEnglishWordToKoreanWord(data, part, word, reading, hangul);
            if (result == 0 && hangul.empty() && reading == LatinReading::AsWord)
                result = ConvertEnglishWordToKoreanWord(data, part, word, LatinReading::Spelled, hangul);
            if (result != 0)
                return result;
            takeWord(hangul, at);
        }
        at = end;
    }
    return 0;
}

// A pattern's text on its way to Hangul. Each part keeps the token that it comes from.
class CHangulText
{
public:
    explicit CHangulText(const _sTypeParameterForAddNewWords& source) : m_source(source) {}

    // `begin` is where the part, or what it was made of, stands in the source.
    void Append(std::string_view part, std::size_t begin, bool joins)
    {
        const auto behind = BehindPieceAt(begin);
        std::string text(part);
        if (joins)
            std::erase(text, '_');
        m_text.Append(text, behind == m_source.m_run_pieces.begin() ? m_source.m_run_token : std::prev(behind)->token);
    }

    // The same for a part of the source, which may come from several tokens.
    void Copy(std::string_view part, std::size_t begin, bool joins)
    {
        while (!part.empty())
        {
            const auto behind = BehindPieceAt(begin);
            const std::size_t size = behind == m_source.m_run_pieces.end() ? part.size() : std::min(part.size(), behind->begin - begin);
            Append(part.substr(0, size), begin, joins);
            part.remove_prefix(size);
            begin += size;
        }
    }

    const CRunText& Get() const { return m_text; }

private:
    std::span<const CRunText::Piece>::iterator BehindPieceAt(std::size_t place) const
    {
        return std::ranges::upper_bound(m_source.m_run_pieces, place, {}, &CRunText::Piece::begin);
    }

    const _sTypeParameterForAddNewWords& m_source;
    CRunText m_text;
};

}

CKorean::CKorean(Context& context) : CLanguageDependent(context, LEXER_korean) {}

std::uint32_t CKorean::_Load()
{
    const auto models = std::make_shared<Models>();
    if (const auto& rules = Data().m_g2p_rules; !rules.empty() && !models->sound_rules.Load(rules))
        return kDataDamaged;
    if (const auto& words = Data().m_g2p_junction_words; !words.empty() && !models->sound_rules.LoadWords(words))
        return kDataDamaged;
    if (const auto& breaks = Data().m_phrase_break_model; !breaks.empty())
        models->breaks_result = models->breaks.Load(breaks.Bytes());
    models->has_phrasing = models->phrasing.parseModelData(Data().m_additional.Text());
    for (unsigned tag = 0; tag < 256; ++tag)
        if (const char* const name = Data().m_pos_tags.Find(static_cast<std::uint8_t>(tag)))
            models->tags.try_emplace(name, static_cast<std::uint8_t>(tag));
    m_models = models;
    return 0;
}

std::uint32_t CKorean::_LoadCopy(const ILanguageDependent& source)
{
    m_models = dynamic_cast<const CKorean&>(source).m_models;
    return 0;
}

std::uint32_t CKorean::PreTokenize()
{
    const auto prepare = [this](std::string& text) {
        const bool hasJoined = util::JoinSyllables(text), hasTilde = UnifyTildes(text), hasQuotation = PartQuotations(text), hasNumber = SettleNumbers(text, Data().m_lexicon);
        return util::SettleParticles(text) || hasJoined || hasTilde || hasQuotation || hasNumber;
    };
    if (std::string text = m_utterance.GetSentence(); !prepare(text))
        return kStepNotHandled;
    const std::uint32_t result = m_utterance.RewriteSentence([&prepare](std::string& piece) -> std::uint32_t {
        prepare(piece);
        return 0;
    });
    return result == 0 ? kStepNotHandled : result;
}

// ---- Latin words become Hangul ----

std::uint32_t CKorean::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& parameter)
{
    if (parameter.m_run_word_type == WORD_phonemes || parameter.m_run_word_type == WORD_break)
        return kStepNotHandled;
    // Voices that speak from documents may wish that "_" parts neither Latin words nor numbers.
    const bool joins = m_context.options.IsSetTo("_XML_Recombine_English_Or_Number", "true");
    const bool joinsAll = joins && (parameter.m_run_pos == kLatinTag || parameter.m_run_pos == kNumberTag);
    const bool hasLatin = std::ranges::any_of(parameter.m_run_text, IsLatinLetter);
    if (!hasLatin && !joinsAll)
        return kStepNotHandled;

    CHangulText text(parameter);
    const LatinReading reading = parameter.m_run_word_type == WORD_spelled ? LatinReading::Spelled : LatinReading::AsWord;
    const std::uint32_t result = ForEachPart(Data(), parameter.m_run_text, nullptr, reading,
                                             [&](std::string_view part, std::size_t begin) { text.Copy(part, begin, joinsAll); },
                                             [&](std::string_view hangul, std::size_t begin) { text.Append(hangul, begin, joins); });
    if (result != 0)
        return result;

    _sTypeParameterForAddNewWords hangul = parameter;
    hangul.m_run_text = text.Get().Text();
    hangul.m_run_pieces = text.Get().Pieces();
    if (hangul.m_run_pos == 0)
        hangul.m_run_pos = kLatinTag;
    CTokenPattern::Normalize_AddNewWords(m_utterance, hangul);
    return 0;
}

// Patterns leave a particle open behind names whose sound is known only now: "비티에스은(는)". And what
// brackets repeat in Latin letters is said once: 애플(Apple)은, 파리(프랑스어: Paris)는.
std::uint32_t CKorean::PostNormalize()
{
    constexpr std::string_view kLanguage = "어";
    constexpr std::size_t kLongestName = 4;  // words

    const std::string sentence = m_utterance.GetSentence();
    const auto letterAt = [&](const CWord& word, std::int32_t offset) {
        const auto place = static_cast<std::size_t>(word.m_source.m_begin + offset);
        return place < sentence.size() ? sentence[place] : '\0';
    };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (word->m_word_type == WORD_phonemes)
            continue;
        util::SettleParticles(word->m_text);
        CWord* const next = word->m_next;
        if (!next || word->m_text.empty() || letterAt(*next, -1) != '(')
            continue;
        // 알베르트 아인슈타인(Albert Einstein): as many words as it takes
        const bool tellsLanguage = next->m_text.ends_with(kLanguage) && next->m_next;
        CWord* const first = tellsLanguage ? next->m_next : next;
        CWord* other = first;
        const CWord* begin = word;
        for (std::size_t words = 1; words < kLongestName && other && !other->m_text.starts_with(word->m_text); ++words)
        {
            begin = begin ? begin->m_prev : nullptr;
            other = other->m_next;
        }
        if (!other || !begin || !other->m_text.starts_with(word->m_text) || !(IsLatinLetter(letterAt(*other, 0)) || IsLatinLetter(letterAt(*word, 0))))
            continue;
        bool isSame = true;
        for (const CWord* again = first; again != other; again = again->m_next, begin = begin->m_next)
            isSame = isSame && again->m_text == begin->m_text;
        if (!isSame)
            continue;
        util::SettleParticles(other->m_text);
        word->m_text = other->m_text;
        word->m_break = other->m_break == BREAK_minor ? std::uint8_t{BREAK_unset} : other->m_break;
        while (other != next)
        {
            CWord* const before = other->m_prev;
            m_utterance.DeleteWord(*other);
            other = before;
        }
        m_utterance.DeleteWord(*next);
    }
    return kStepNotHandled;
}

std::uint32_t CKorean::PrePoSTag()
{
    for (CWord *word = m_utterance.m_words.m_first, *next = nullptr; word; word = next)
    {
        next = word->m_next;
        if (HasLatinLetter(word->m_text))
        {
            std::string text;
            const auto append = [&](std::string_view part, std::size_t) { text += part; };
            const LatinReading reading = word->m_word_type == WORD_spelled ? LatinReading::Spelled : LatinReading::AsWord;
            if (const std::uint32_t result = ForEachPart(Data(), word->m_text, word, reading, append, append))
                return result;
            word->m_text = std::move(text);
        }
        if (!word->m_text.empty() || word->m_break == BREAK_markup)
            continue;
        // Nothing can be said for it, but the pause behind it stays.
        if (word->m_prev && word->m_prev->m_break == BREAK_unset)
            word->m_prev->m_break = word->m_break;
        m_utterance.DeleteWord(*word);
    }
    return kStepNotHandled;
}

// ---- Sounds ----

// A surname with a given name, but no word that sounds in its own way, nor one that begins so: 남성용, 여권용
bool CKorean::IsName(std::string_view text) const
{
    constexpr std::uint32_t kSurnames = 10, kMoreSurnames = 11, kFirstSyllables = 12, kLastSyllables = 13;
    constexpr std::size_t kSyllables = 3, kLettersOfSyllable = 3;

    const std::vector<util::Character> name = util::CharactersOf(text);
    const auto isIn = [&](std::uint32_t table, std::size_t place) { return Data().m_lexicon.Find(table, std::string(name[place].m_text)).has_value(); };
    if (name.size() != kSyllables || !(isIn(kSurnames, 0) || isIn(kMoreSurnames, 0)) || !isIn(kFirstSyllables, 1) || !isIn(kLastSyllables, 2))
        return false;
    KoreanLetters letters;
    letters.AppendMorpheme(text, kCompoundTag);
    const auto isWord = [&](std::size_t syllables) {
        const std::size_t count = syllables * kLettersOfSyllable;
        return m_models->sound_rules.FindWord(std::u16string_view(letters.codes).substr(0, count), std::string_view(letters.tags).substr(0, count)).has_value();
    };
    return !isWord(kSyllables) && !isWord(kSyllables - 1);
}

// What begins with a person's title.
bool CKorean::IsTitle(std::string_view text) const
{
    constexpr std::uint32_t kTitles = 14;

    std::string title;
    return std::ranges::any_of(util::CharactersOf(text), [&](const util::Character& c) { return Data().m_lexicon.Find(kTitles, title += c.m_text).has_value(); });
}

// A given name from abroad, or a word that ends as only foreign ones do: "*멜". "빌 게이츠" is one, "빌 수" a verb.
bool CKorean::IsForeignName(const CWord& word) const
{
    constexpr std::uint32_t kForeignGivenNames = 15, kBehindVerbs = 16;

    const auto isIn = [&](std::uint32_t table, const std::string& text) { return Data().m_lexicon.Find(table, text).has_value(); };
    const std::string_view last = util::Ending(word.m_text, 1);
    const bool isForeign = word.m_next && (isIn(kForeignGivenNames, word.m_text) || (!last.empty() && isIn(kForeignGivenNames, "*" + std::string(last))));
    return isForeign && !isIn(kBehindVerbs, word.m_next->m_text);
}

// 생활수준 is 생활 and 수준, and has nothing of 횡설수설. A table has words that begin so behind two syllables and more.
void CKorean::PartCompound(std::string_view text, std::size_t begin)
{
    constexpr std::uint32_t kSecondWords = 19;
    constexpr std::size_t kFirstWord = 2, kLettersOfSyllable = 3;

    const std::vector<util::Character> syllables = util::CharactersOf(text);
    for (std::size_t i = kFirstWord; i + 1 < syllables.size(); ++i)
        if (Data().m_lexicon.Find(kSecondWords, std::string(syllables[i].m_text) += syllables[i + 1].m_text))
            m_letters.begins[begin + i * kLettersOfSyllable] = kBeginsWord;
}

std::uint32_t CKorean::G2P()
{
    constexpr std::string_view kOpeners[] = {"'", "\"", "\u2018", "\u201C", "\u300C", "\u300E", "\u300A", "\u3008"};

    const std::string sentence = m_utterance.GetSentence();
    const auto isQuotedOrLatin = [&](const CWord& word) {
        const std::size_t begin = std::min(static_cast<std::size_t>(std::max(word.m_source.m_begin, 0)), sentence.size());
        const std::string_view before = std::string_view(sentence).substr(0, begin);
        return (begin < sentence.size() && util::IsAsciiLetter(sentence[begin])) || std::ranges::any_of(kOpeners, [&](std::string_view mark) { return before.ends_with(mark); });
    };
    m_letters.Clear();
    m_sounds.clear();
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        bool isName = false;
        const std::size_t begin = m_letters.count;
        for (CMorpheme& morpheme : word->m_morphemes)
        {
            isName = (morpheme.m_tag == kCompoundTag || morpheme.m_tag == kAdverbTag) && IsName(morpheme.m_text);
            const std::size_t first = m_letters.count;
            morpheme.m_jaso_count = static_cast<std::uint32_t>(m_letters.AppendMorpheme(morpheme.m_text, isName ? kNameTag : morpheme.m_tag));
            if (morpheme.m_tag == kCompoundTag && morpheme.m_jaso_count == morpheme.m_text.size())  // three bytes and letters each
                PartCompound(morpheme.m_text, first);
        }
        m_letters.TakeInnerParticles(begin);
        // "김영식 의원" is said like one word; "김종갑 하이닉스 사장", "에릭 다이어", "그룹 '아이들'" and "그룹 NCT" aren't.
        if (word->m_next)
            m_letters.AppendBorder(IsBeforePause(*word) || (isName && !IsTitle(word->m_next->m_text)) || IsForeignName(*word) || isQuotedOrLatin(*word->m_next));
    }
    m_letters.Finish();
    const auto& trees = Data().m_trees;
    if (trees[kLetterSoundsTree].IsLoaded() && trees[kWordSoundsTree].IsLoaded())
        return ApplySoundTrees({trees[kWordSoundsTree], trees[kLetterSoundsTree], Data().m_phonemes}, m_letters, m_sounds);
    return ApplySoundRules(m_models->sound_rules, m_letters, m_sounds);
}

std::uint32_t CKorean::Syllabify()
{
    constexpr std::u16string_view kVoicingFinals = u"_49HN", kVoicedInitials = u"17IOU";
    constexpr std::uint16_t kInitial = 0x100, kFinal = 0x200, kVoiced = 0x1000;
    constexpr std::size_t kLettersOfSyllable = 3;
    const bool hasHardBeginnings = m_context.options.IsSetTo("CKorean::NoVoicedConsonantInEojeolBeginning", "true");

    CWord* word = m_utterance.m_words.m_first;
    std::size_t morpheme = 0;
    std::uint32_t letters = 0;  // of the morpheme
    char16_t before = 0;        // the final that was said last
    for (std::size_t at = 0; at < m_sounds.size() && word;)
    {
        if (m_sounds[at] == kWordBorder)
        {
            ++at;
            word = word->m_next;
            morpheme = letters = 0;
            if (hasHardBeginnings)
                before = kWordBorder;
            continue;
        }
        const std::u16string_view syllable = std::u16string_view(m_sounds).substr(at, kLettersOfSyllable);
        if (syllable.size() < kLettersOfSyllable || syllable.find(kWordBorder) != syllable.npos)
        {
            ++at;  // damaged rules have torn it
            continue;
        }

        std::array<std::uint16_t, kLettersOfSyllable> ids = {};
        std::size_t count = 0;
        if (syllable[0] != kSilentInitial)
        {
            const bool isVoiced = kVoicingFinals.find(before) != kVoicingFinals.npos && kVoicedInitials.find(syllable[0]) != kVoicedInitials.npos;
            ids[count++] = static_cast<std::uint16_t>(syllable[0] | kInitial | (isVoiced ? kVoiced : 0));
        }
        ids[count++] = syllable[1];
        if (syllable[2] != kNoFinal)
            ids[count++] = syllable[2] | kFinal;

        CSyllable& record = m_utterance.m_syllables.Append();
        Adopt(*word, record);
        const CPhoneme* const last = m_utterance.m_phonemes.m_last;
        m_utterance.SetPhonemesToWord(*word, std::span(ids).first(count));
        for (CPhoneme* phoneme = last ? last->m_next : m_utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
        {
            Adopt(record, *phoneme);
            if (phoneme->m_id == syllable[1])
                record.m_nucleus = phoneme;
        }

        // Morphemes without letters have no sounds either.
        while (morpheme < word->m_morphemes.size() && letters >= word->m_morphemes[morpheme].m_jaso_count)
        {
            ++morpheme;
            letters = 0;
        }
        if (morpheme < word->m_morphemes.size())
            word->m_morphemes[morpheme].m_phoneme_count += static_cast<std::uint32_t>(count);
        letters += kLettersOfSyllable;
        before = syllable[2];
        at += kLettersOfSyllable;
    }
    return 0;
}

std::uint32_t CKorean::GenerateLabel()
{
    return WriteLabels(m_context, kKoreanLabels);
}

std::uint32_t CKorean::GenerateBorderLabel()
{
    LabelLayout layout = kKoreanBorderLabels;
    if (m_utterance.m_sentence_type == SENTENCE_question)
        layout.settings.end = "#q";
    return WriteLabels(m_context, layout);
}

}
