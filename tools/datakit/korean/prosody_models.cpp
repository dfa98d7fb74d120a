/*
 * Packs decision trees into the bytes of a prosody model. CTreeWriter writes one tree by
 * recursion, WriteTrees joins an array of them and notes their offsets, and WriteProsodyModels
 * puts sizes and offsets before the four blocks of trees.
 */
#include "datakit/korean/prosody_models.h"

#include <stdexcept>
#include <string>

namespace qlv::datakit {

namespace {

enum class Answer { Class, Duration, Contour };

class CTreeWriter
{
public:
    // `questionSize`: bytes of a question without the size of its part for no.
    CTreeWriter(std::size_t questionSize, Answer answer) : m_size(questionSize), m_answer(answer) {}

    Bytes Write(const ProsodyTree& tree) const
    {
        if (tree.parts.empty())
            return WriteAnswer(tree.answer);
        // Both parts are written first, because the question stores the size of the one for no. A
        // reader skips that many bytes to reach the one for yes.
        const Bytes no = Write(tree.parts.at(0)), yes = Write(tree.parts.at(1));
        if (no.size() > 0xFFFF)
            throw std::invalid_argument("a part of the tree is too large");
        std::vector<std::uint8_t> question(m_size);
        // The top bit marks a question, and answers keep their first byte below 0x80. Feature 3
        // gives 0x86, or 0xC6 with a limit. Features must stay below 32 to keep clear of 0x40.
        question[0] = static_cast<std::uint8_t>(0x80 | tree.feature << 1);
        if (tree.limit)
        {
            question[0] |= 0x40;
            question.at(3) = static_cast<std::uint8_t>(*tree.limit >> 8);
            question.at(4) = static_cast<std::uint8_t>(*tree.limit);
        }
        // A set of bits counted from the last byte: of nine bytes, value 10 is bit 2 of byte 7.
        // Value 64 is bit 0 of byte 0, which the shifted feature leaves free.
        for (const int value : tree.values)
            question.at(m_size - 1 - static_cast<std::size_t>(value) / 8) |= static_cast<std::uint8_t>(1 << value % 8);
        CByteWriter out;
        for (const std::uint8_t byte : question)
            out.U8(byte);
        out.U16(static_cast<std::uint16_t>(no.size()));
        out.Append(no);
        out.Append(yes);
        return out.Take();
    }

private:
    Bytes WriteAnswer(const std::vector<int>& answer) const
    {
        CByteWriter out;
        const int highest = m_answer == Answer::Class ? 0x7F : 0x7FFF;
        if (answer.size() != (m_answer == Answer::Contour ? 10 : 1) || answer[0] < 0 || answer[0] > highest)
            throw std::invalid_argument("no answer of a tree: " + std::to_string(answer.empty() ? -1 : answer[0]));
        for (const int value : answer)
        {
            // Durations and contours take two bytes a value, high byte first: 1600 is written as
            // 6, 64.
            if (m_answer != Answer::Class)
                out.U8(static_cast<std::uint8_t>(value >> 8));
            out.U8(static_cast<std::uint8_t>(value));
        }
        return out.Take();
    }

    std::size_t m_size;
    Answer m_answer;
};

// One tree behind the other; the file's head tells where each begins.
template<std::size_t N>
Bytes WriteTrees(const std::array<ProsodyTree, N>& trees, Answer answer, CByteWriter& head)
{
    CByteWriter out;
    for (const ProsodyTree& tree : trees)
    {
        // Offsets count from the start of this block, not of the file.
        head.U32(static_cast<std::uint32_t>(out.Size()));
        out.Append(CTreeWriter(9, answer).Write(tree));
    }
    return out.Take();
}

}

ProsodyModelSource FlatProsody()
{
    ProsodyModelSource source;
    // A tree without parts gives its answer whatever the features are. 1600 samples in 100 ms mean
    // 16000 a second, and 6416 / 32 is 200.5 Hz.
    source.durations.fill({{1600}});
    source.pitch.fill({std::vector<int>(10, 6416)});
    return source;
}

Bytes WriteProsodyModels(const ProsodyModelSource& source)
{
    CByteWriter offsets;
    // The list is evaluated from left to right, so the 51 offsets of the durations come before the
    // 3 of the pitch. Swapping the two calls would change the head of the file.
    const Bytes trees[] = {CTreeWriter(3, Answer::Class).Write(source.hVoicing), CTreeWriter(9, Answer::Class).Write(source.vowelVoicing),
                           WriteTrees(source.durations, Answer::Duration, offsets), WriteTrees(source.pitch, Answer::Contour, offsets)};
    CByteWriter out;
    for (const Bytes& part : trees)
        out.U32(static_cast<std::uint32_t>(part.size()));
    out.Append(offsets.Get());
    for (const Bytes& part : trees)
        out.Append(part);
    return out.Take();
}

void WriteProsodyFiles(const ProsodyModelSource& source, KoreanFiles& files)
{
    files["korprd.bin0"] = WriteProsodyModels(source);
    files["VH.tbl0"] = files["VV.tbl0"] = Bytes(4);
}

}
