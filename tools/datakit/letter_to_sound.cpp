#include "datakit/letter_to_sound.h"

#include "frontend/data/letter_to_sound.h"
#include "util/unicode.h"

#include <algorithm>

namespace qlv::datakit {

namespace {

void WriteNames(CByteWriter& out, std::span<const std::string> names, std::size_t width)
{
    for (const std::string& name : names)
    {
        out.Text(name);
        out.Text(std::string(width - name.size(), '\0'));
    }
}

// With a terminator, and so that tables of names keep a file in whole words.
std::uint32_t WidthOf(std::span<const std::string> names)
{
    const auto longest = std::ranges::max_element(names, {}, &std::string::size);
    return static_cast<std::uint32_t>((longest->size() + 4) / 4 * 4);
}

// With "~", which stands for what is outside of the word.
std::vector<std::string> LettersAndBoundary(const LetterTrees& trees)
{
    std::vector<std::string> letters = trees.letters;
    letters.insert(std::ranges::find_if(letters, [](const std::string& name) { return STRICMP(name.c_str(), "~") > 0; }), "~");
    return letters;
}

void WriteRoots(CByteWriter& out, const LetterTrees& trees)
{
    for (const std::uint32_t root : trees.roots)
        out.U32(root);
}

void WriteNodes(CByteWriter& out, const LetterTrees& trees, bool isWide)
{
    for (const LetterTrees::Node& node : trees.nodes)
    {
        out.U16(node.question);
        if (isWide)
        {
            out.U16(0);
            out.U32(node.yes);
            out.U32(node.no);
            out.U32(node.phoneme);
        }
        else
        {
            out.U16(static_cast<std::uint16_t>(node.yes));
            out.U16(static_cast<std::uint16_t>(node.no));
            out.U16(node.phoneme);
        }
    }
}

void WriteQuestions(CByteWriter& out, std::span<const LetterTrees::Question> questions, std::size_t argumentSize)
{
    for (const LetterTrees::Question& question : questions)
    {
        out.U8(static_cast<std::uint8_t>(question.letter));
        out.U8(static_cast<std::uint8_t>(question.distance));
        out.Append(std::as_bytes(std::span(question.argument)).first(argumentSize));
    }
}

// Without what no letter or phoneme asks for, so that arguments are short.
std::vector<LetterTrees::Question> QuestionsOf(const LetterTrees& trees)
{
    const std::size_t last = std::max(trees.letters.size() + 1, trees.phonemes.size());
    std::vector<LetterTrees::Question> questions = trees.questions;
    for (LetterTrees::Question& question : questions)
        if (question.letter != 'N' && question.letter != 'J')  // these have a row, the others sets
        {
            const auto behind = question.argument.begin() + static_cast<std::ptrdiff_t>(last / 8);
            *behind = static_cast<std::uint8_t>(*behind & ((2u << last % 8) - 1));
            std::fill(behind + 1, question.argument.end(), std::uint8_t{0});
        }
    return questions;
}

std::uint32_t ArgumentSize(std::span<const LetterTrees::Question> questions)
{
    std::size_t size = 1;
    for (const LetterTrees::Question& question : questions)
        while (std::any_of(question.argument.begin() + static_cast<std::ptrdiff_t>(size), question.argument.end(), [](std::uint8_t byte) { return byte != 0; }))
            ++size;
    return static_cast<std::uint32_t>(size);
}

}

Bytes WriteLetterTrees(const LetterTrees& trees, bool isWide)
{
    const std::vector<std::string> letters = LettersAndBoundary(trees);
    const std::vector<LetterTrees::Question> questions = QuestionsOf(trees);
    const std::uint32_t argumentSize = ArgumentSize(questions);
    CByteWriter out;
    for (const std::uint32_t word : {Size32(trees.letters), Size32(trees.phonemes) - 1, Size32(trees.nodes), Size32(questions) | argumentSize << 16,
                                     WidthOf(letters), WidthOf(trees.phonemes)})
        out.U32(word);
    WriteRoots(out, trees);
    WriteNodes(out, trees, isWide);
    WriteQuestions(out, questions, argumentSize);
    WriteNames(out, letters, WidthOf(letters));
    WriteNames(out, trees.phonemes, WidthOf(trees.phonemes));
    while (out.Size() % 4 != 0)
        out.U8(0);
    return out.Take();
}

Bytes WriteCart(const LetterTrees& trees)
{
    constexpr std::size_t kLetterWidth = 3, kPhonemeWidth = 10;

    CByteWriter out;
    for (const std::uint32_t word : {Size32(trees.letters), Size32(trees.phonemes) - 1, Size32(trees.questions), Size32(trees.nodes)})
        out.U32(word);
    WriteNames(out, LettersAndBoundary(trees), kLetterWidth);
    WriteNames(out, trees.phonemes, kPhonemeWidth);
    WriteQuestions(out, trees.questions, frontend::CCART_G2P::kLongestArgument);
    WriteRoots(out, trees);
    WriteNodes(out, trees, false);
    return out.Take();
}

Bytes WriteWindowTrees(const WindowTrees& trees)
{
    // In the body: tables of 4-byte, then of 2-byte numbers, the nodes, the texts.
    constexpr std::size_t kUnusedLetters = 3, kNodeSize = 6;
    const std::size_t sounds = 0;
    const std::size_t letters = sounds + (trees.sounds.size() + 1) * 4;
    const std::size_t roots = letters + (kUnusedLetters + trees.letters.size() + 1) * 4;
    const std::size_t nodes = roots + trees.roots.size() * 2;
    const std::size_t letterTexts = nodes + trees.nodes.size() * kNodeSize;
    std::size_t soundTexts = letterTexts + trees.letters.size();

    CByteWriter out;
    const std::size_t letterTable = trees.letters.empty() ? 0 : letters / 4;
    for (const std::size_t word : {std::size_t{trees.context}, std::size_t{!trees.has_letter_itself}, std::size_t{0}, sounds / 4, std::size_t{0},
                                   letterTable, std::size_t{0}, roots / 2, std::size_t{0}, nodes})
        out.U32(static_cast<std::uint32_t>(word));

    out.U32(0);
    for (const std::string& sound : trees.sounds)
    {
        out.U32(static_cast<std::uint32_t>(soundTexts));
        soundTexts += sound.size() + 1;
    }
    for (std::size_t i = 0; i < kUnusedLetters; ++i)
        out.U32(0);
    for (std::size_t i = 0; i < trees.letters.size(); ++i)
        out.U32(static_cast<std::uint32_t>(letterTexts + i));
    out.U32(0);
    for (const std::uint16_t root : trees.roots)
        out.U16(root);
    for (const WindowTrees::Node& node : trees.nodes)
    {
        out.U8(node.position);
        out.U8(node.position == 255 ? node.sound : static_cast<std::uint8_t>(node.letter));
        out.U16(node.yes);
        out.U16(node.no);
    }
    out.Text(trees.letters);
    for (const std::string& sound : trees.sounds)
        out.TextZ(std::string(sound.rbegin(), sound.rend()));  // they are read backwards
    return out.Take();
}

}
