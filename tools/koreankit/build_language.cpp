// build-korean-language SOURCES GENERATED PACKAGES DICTIONARIES OUTPUT: writes what the
// language ko_KR takes from the data of the Korean concatenative engine, in the forms of
// data/README.md. The first three are those of build-korean, which wrote DICTIONARIES.
#include "datakit/files.h"
#include "datakit/language.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "koreankit/english_words.h"
#include "koreankit/hangul_text.h"
#include "koreankit/memory_tree.h"
#include "koreankit/morphology_source.h"
#include "koreankit/syllable_pairs.h"
#include "koreankit/syllable_tags.h"
#include "koreankit/word_sounds.h"
#include "koreankit/word_tree.h"
#include "lang/eastasian/korean_letters.h"
#include "lang/eastasian/korean_tags.h"
#include "langkit/source.h"
#include "util/ascii.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <set>
#include <unordered_map>

using namespace qlv;
using namespace qlv::koreankit;

namespace {

struct Folders
{
    std::filesystem::path sources, generated, packages, dictionaries, output;
};

// ---- Words that sound otherwise than they are written ----

// Stems on ㄴ and ㅁ make the ending tense: 신고 sounds like 신꼬 when one puts shoes on. But not
// in a report (申告), so what is a noun as well stays. Those on ㄹ don't, though nouns do: 살자 has
// nothing of 자살자. Only 살게 may be a promise, which sounds like 살께.
std::map<std::u32string, std::u32string> SoundsOfStems(const datakit::Morphology& morphology)
{
    constexpr std::u32string_view kEndings = U"고다지더던도든거게소습자", kFinals = U"ㄴㅁㄻ";

    std::map<std::u32string, std::u32string> words;
    for (const auto& [stem, morpheme] : morphology.morphemes)
    {
        const std::u32string characters = Characters(stem);
        const char32_t final = FinalOf(characters.back());
        const bool isTense = kFinals.find(final) != kFinals.npos;
        if ((morpheme.pos & korean::p_pmain) == 0 || !IsSyllable(characters.back()) || !(isTense || final == U'ㄹ'))
            continue;
        for (const char32_t ending : kEndings)
            if (const std::u32string word = characters + ending; !(final == U'ㄹ' && ending == U'게') && !morphology.morphemes.contains(Utf8(word)))
                words[word] = characters + (isTense ? Tense(ending) : ending);
    }
    return words;
}

// 가능성 sounds like 가능썽, as does any common word of Chinese origin with 성 behind it. So do rarer
// ones that the Hanja dictionary has.
void AddSuffixes(const std::set<std::u32string>& common, const SinoKorean& sinoKorean, const CWordSounds& sounds, std::map<std::u32string, std::u32string>& words)
{
    constexpr std::u32string_view kSuffixes = U"성권법", kHanja = U"性法權症券點件";

    for (const auto& [word, hanja] : sinoKorean)
        if (word.size() > 2 && hanja[0].size() == word.size() && kHanja.find(hanja[0].back()) != kHanja.npos)
            words.emplace(word, sounds.Spoken(word));
    for (const std::u32string& word : common)
    {
        if (word.size() < 2 || !sinoKorean.contains(word))
            continue;
        const auto known = words.find(word);
        const std::u32string spoken = known == words.end() ? word : known->second;
        for (const char32_t suffix : kSuffixes)
            words.emplace(word + suffix, spoken + Tense(suffix));
    }
}

// Many write compounds without their ㅅ: 고기국 sounds like 고깃국. Behind words of one syllable it tells more than that, and before
// 가 and 니 it would look like a particle or an ending.
void AddWithoutS(const datakit::Morphology& morphology, const CWordSounds& sounds, std::map<std::u32string, std::u32string>& words)
{
    constexpr std::u32string_view kPlain = U"ㄱㄷㅂㅅㅈ";
    const auto isNoun = [&](const std::u32string& word) {
        const auto known = morphology.morphemes.find(Utf8(word));
        return known != morphology.morphemes.end() && (known->second.pos & korean::p_n);
    };
    for (const auto& [text, morpheme] : morphology.morphemes)
    {
        const std::u32string word = Characters(text);
        for (std::size_t i = 1; (morpheme.pos & korean::p_n) && i + 1 < word.size() && std::ranges::all_of(word, IsSyllable); ++i)
        {
            std::u32string without = word;
            without[i] = WithFinal(word[i], U' ');
            const std::u32string rest = word.substr(i + 1);
            std::u32string spoken = sounds.Spoken(word);
            if (spoken.size() != word.size() || FinalOf(word[i]) != U'ㅅ' || rest == U"가" || rest == U"니" || !isNoun(without.substr(0, i + 1)) || morphology.morphemes.contains(Utf8(without)))
                continue;
            if (const char32_t next = InitialOf(spoken[i + 1]); next != U'ㄴ' && next != U'ㅁ')
            {
                spoken[i] = WithFinal(spoken[i], U' ');
                if (kPlain.find(next) != kPlain.npos)
                    spoken[i + 1] = Tense(spoken[i + 1]);
            }
            words.emplace(without, spoken);
        }
    }
}

// The last consonant as it is written, since what stands behind the word may need it: 맛있어 sounds
// like 마디써.
std::u32string WithLastFinal(std::u32string spoken, const std::u32string& word)
{
    const auto soundOf = [](char32_t final) { return korean::ReadKoreanByRule(korean::C2ToN(korean::Ks(Utf8(std::u32string(1, WithFinal(U'아', final))))), -1); };
    if (const char32_t written = FinalOf(word.back()), heard = FinalOf(spoken.back()); written != heard && soundOf(written) == soundOf(heard))
        spoken.back() = WithFinal(spoken.back(), written);
    return spoken;
}

// 물의 and 편의 may be 물 and 편 with the particle 의, too.
bool MayHaveParticle(const std::u32string& word, const datakit::Morphology& morphology)
{
    if (word.size() != 2 || word[1] != U'의')
        return false;
    const auto noun = morphology.morphemes.find(Utf8(word.substr(0, 1)));
    if (noun != morphology.morphemes.end() && (noun->second.pos & korean::p_nbu))
        return true;
    static const std::unique_ptr<korean::KTaggerInstance> tagger = korean::CreateKTaggerInstance();
    korean::EojList eojeols(1);
    korean::TaggedList morphs;
    return korean::GetKoreanTaggingResult(*tagger, korean::Ks(Utf8(word)) + ' ', eojeols, morphs, nullptr) && morphs.size() == 2;
}

// 회의 and 상원의원 have no particle 의, and neither 횡설수설 nor 학술지 has what ends a verb, as 할수록 and 할지.
bool MayHoldEnding(const std::u32string& word)
{
    for (std::size_t i = 1; i < word.size(); ++i)
        if (word[i] == U'의' || ((word[i] == U'수' || word[i] == U'지') && FinalOf(word[i - 1]) == U'ㄹ'))
            return true;
    return false;
}

void WriteSounds(const Folders& folders)
{
    const auto read = [&](const char* name) { return datakit::LoadFile(folders.sources / name); };
    const MorphologySources texts = LoadMorphologySources(folders.sources, folders.packages);
    const SinoKorean& sinoKorean = texts.general.sinoKorean;
    const CompiledMorphology compiled = CompileMorphology(texts);
    CWordSounds sounds(sinoKorean, compiled.morphology);
    langkit::ReadNamed("compounds.txt", [&] { sounds.ReadCompounds(read("pronunciation/compounds.txt")); });
    langkit::ReadNamed("words.txt", [&] { sounds.ReadExceptions(read("pronunciation/words.txt")); });
    datakit::SaveFile(folders.output / "d0000009.chunk", CompileWordTree(compiled.morphology));

    std::set<std::u32string> common;
    ForEachLine(datakit::LoadFile(folders.sources.parent_path() / "frequent/korean.txt"),
                [&](std::string_view line) { common.insert(Characters(line)); });
    const CSyllablePairs pairs(compiled.morphology, common, sounds);

    std::map<std::u32string, std::u32string> words = SoundsOfStems(compiled.morphology);
    for (const auto& [word, exception] : sounds.Exceptions())
        if (word.size() > 1)
            words[word] = exception.spoken;
    for (const auto& [word, morpheme] : compiled.morphology.morphemes)
        if (const std::u32string characters = Characters(word); characters.size() > 1 && std::ranges::all_of(characters, IsSyllable))
        {
            // 대전역 is a station, 전역 a whole region.
            if (const std::u32string station = characters + U'역', spoken = characters + U'녁'; (morpheme.pos & korean::p_nq) && FinalOf(characters.back()) != U' ' && pairs.Guess(station) != spoken)
                words[station] = spoken;
            const std::u32string spoken = sounds.Spoken(characters);
            if (spoken != characters || spoken != pairs.Guess(characters) || MayHoldEnding(characters))
                words[characters] = spoken;
        }
    AddSuffixes(common, sinoKorean, sounds, words);
    AddWithoutS(compiled.morphology, sounds, words);
    // What only begins like one of them must not sound like it: 대가리 has nothing of 대가. But 맛없이
    // comes from the stem 맛없.
    const auto isStem = [&](const std::u32string& word) {
        const auto known = compiled.morphology.morphemes.find(Utf8(word));
        return known != compiled.morphology.morphemes.end() && (known->second.pos & korean::p_pmain);
    };
    for (const auto& [word, morpheme] : compiled.morphology.morphemes)
        for (std::u32string characters = Characters(word), start = characters; start.size() > 2 && !words.contains(characters);)
        {
            start.pop_back();
            if (const auto known = words.find(start); known != words.end() && known->first != known->second && !isStem(start))
                words.emplace(characters, characters);
        }
    std::ofstream out(folders.output / "junctions.txt");
    // 안지 is a stem with its ending, but 안지현 a name.
    out << "[words noun]\n";
    for (const auto& [word, spoken] : SoundsOfStems(compiled.morphology))
        if (word.size() == 2 && word != spoken && std::u32string_view(U"지소자도거").find(word[1]) != std::u32string_view::npos)
            out << Utf8(word) << " = " << Utf8(word) << '\n';
    const auto write = [&](const char* title, bool mayHaveParticle) {
        out << '[' << title << "]\n";
        for (const auto& [word, spoken] : words)
            if (MayHaveParticle(word, compiled.morphology) == mayHaveParticle && word.size() == spoken.size() && std::ranges::all_of(word, IsSyllable) && std::ranges::all_of(spoken, IsSyllable))
                out << Utf8(word) << " = " << Utf8(WithLastFinal(spoken, word)) << '\n';
    };
    write("words", false);
    write("words noun", true);
    pairs.Write(out);
}

// ---- English words ----

// The letters as the class of Korean writes them, see data/ko_KR/phonemes.txt. An initial ㅇ
// only shows where the syllable before it is closed.
std::string LetterCodes(const std::string& hangul)
{
    constexpr char kSilentInitial = 'N', kNoFinal = '_';

    eastasian::KoreanLetters letters;
    letters.AppendMorpheme(hangul, eastasian::kAnyTag);
    std::string codes;
    for (std::size_t i = 0; i < letters.count; ++i)
    {
        const char code = static_cast<char>(letters.codes[i]);
        const bool isSilent = i % 3 == 0 && code == kSilentInitial && (i == 0 || letters.codes[i - 1] == kNoFinal);
        if (code != kNoFinal && !isSilent)
            codes.append(codes.empty() ? "" : " ") += code;
    }
    return codes;
}

// The words with their Hangul, and their letters for words that no list has.
void WriteEnglish(const Folders& folders)
{
    std::map<std::string, std::string> words;
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(folders.sources / "pronunciation/english.txt"))
        for (const langkit::SourceLine& line : section.lines)
            words[line.left] = line.right;
    ForEachLine(datakit::LoadFile(folders.generated / "english.txt"), [&](std::string_view line) {
        const std::size_t tab = std::min(line.find('\t'), line.size() - 1);
        const std::string word(line.substr(0, tab));
        if (const std::string hangul = EnglishInHangul(word, line.substr(tab + 1)); !hangul.empty())
            words.emplace(word, hangul);
    });
    std::ofstream table(folders.output / "tables.txt"), sounds(folders.output / "words.txt");
    table << "[english 1]\n";
    sounds << "[words 2]\n";
    for (const auto& [word, hangul] : words)
    {
        if (word.size() < 2)
            continue;
        table << word << " = " << hangul << '\n';
        if (std::ranges::all_of(word, util::IsAsciiSmall))
            sounds << word << " = " << LetterCodes(hangul) << '\n';
    }
}

// ---- Morphemes ----

// What the engine's analyser says of each syllable in a text. The features are those of
// the class of Korean, the most telling first.
class CSyllableExamples
{
public:
    static inline const std::vector<TreeQuestion> kQuestions = {{4, true}, {9, false}, {3, true}, {2, true}, {0, false}, {5, true}, {6, true}};

    void Add(std::string_view line, float weight)
    {
        std::vector<std::u32string> words;
        std::string text;
        korean::EojList eojeols;
        for (const std::string& word : langkit::SplitWords(line))
        {
            eojeols.emplace_back().start = text.size();
            text += korean::Ks(word) + ' ';
            std::u32string hangul;
            for (const char32_t c : Characters(word))
                if (IsSyllable(c))
                    hangul += c;
                else if (!hangul.empty())
                    break;
            words.push_back(Characters(word).starts_with(hangul) ? hangul : std::u32string());
        }
        korean::TaggedList morphs;
        if (!korean::GetKoreanTaggingResult(*m_tagger, text, eojeols, morphs, nullptr))
            return;

        // All characters, with an empty one behind each word.
        std::u32string stream;
        for (const std::u32string& word : words)
            (stream += word) += U'\0';
        stream.append(4, U'\0');
        std::size_t place = 0, morph = 0;
        std::uint8_t lastClass = 0;
        for (std::size_t w = 0; w < words.size(); place += words[w++].size() + 1)
        {
            std::vector<korean::TaggedMorph> own;
            for (; morph < morphs.size() && morphs[morph].eojeol <= w; ++morph)
                if (!morphs[morph].tag.starts_with('S') && morphs[morph].eojeol == w)
                    own.push_back(morphs[morph]);
            const std::string tags = TagSyllables(words[w], own);
            for (std::size_t i = 0; i < tags.size(); ++i)
            {
                const std::size_t at = place + i;
                TreeExample example;
                const auto textAt = [&](std::size_t character) { return TextOf(stream[character]); };
                example.values = {textAt(at + 1), static_cast<std::uint32_t>(tags.size() - 1 - i), textAt(at),
                                  i > 0 ? textAt(at - 1) : TextOf(U'\0'), lastClass, textAt(at + 2), textAt(at + 3)};
                example.answer = tags[i];
                example.weight = weight;
                if (tags[i] != 1)
                    lastClass = eastasian::ClassOfAnswer(static_cast<std::uint8_t>(tags[i]));
                m_examples.push_back(std::move(example));
            }
        }
    }

    datakit::Bytes Learn(float least) { return LearnTree(kQuestions, m_texts, std::move(m_examples), least); }
    std::size_t Count() const { return m_examples.size(); }

private:
    std::uint32_t TextOf(char32_t character)
    {
        const auto [known, isNew] = m_places.try_emplace(character, static_cast<std::uint32_t>(m_texts.size()));
        if (isNew)
            m_texts.push_back(character ? Utf8(std::u32string(1, character)) : std::string());
        return known->second;
    }

    std::unique_ptr<korean::KTaggerInstance> m_tagger = korean::CreateKTaggerInstance();
    std::vector<std::string> m_texts;
    std::unordered_map<char32_t, std::uint32_t> m_places;
    std::vector<TreeExample> m_examples;
};

void WriteMorphemeTree(const Folders& folders)
{
    constexpr float kLeastWeight = 0.05f, kLeast = 0.25f;

    CSyllableExamples examples;
    ForEachLine(datakit::LoadFile(folders.generated / "spacing.txt"), [&](std::string_view line) {
        const std::size_t tab = line.find('\t');
        if (tab == line.npos)
            return;
        if (const float weight = std::stof(std::string(line.substr(tab + 1))); weight >= kLeastWeight)
            examples.Add(line.substr(0, tab), std::min(weight, 3.0f));
    });
    std::cerr << examples.Count() << " syllables\n";
    datakit::SaveFile(folders.output / "d0000001.chunk", examples.Learn(kLeast));
}

}

int main(int argc, char** argv)
try
{
    if (argc != 6)
    {
        std::cerr << "usage: build-korean-language SOURCES GENERATED PACKAGES DICTIONARIES OUTPUT\n";
        return 2;
    }
    const Folders folders{argv[1], argv[2], argv[3], argv[4], argv[5]};
    std::filesystem::create_directories(folders.output);
    if (!korean::LoadKTaggerEngine(korean::FilesIn(folders.dictionaries)))
        throw std::runtime_error("can't read " + folders.dictionaries.string());
    WriteSounds(folders);
    WriteEnglish(folders);
    WriteMorphemeTree(folders);
}
catch (const std::exception& error)
{
    std::cerr << "build-korean-language: " << error.what() << "\n";
    return 1;
}
