// How a voice wants its full-context labels written, in a small language of its own:
//
//     (P_prev.identity)^(P_curr.identity)/A:(S_curr.stressed)
//
// Text outside brackets stands as it is. A field names a level (phoneme, syllable,
// word, accentual phrase, intonational phrase, utterance), a neighbour there and a
// value; a count may be limited: "(<S_curr~AP_first>.#_S_stressed)" are the stressed
// syllables between the phrase's first one and this.
#pragma once

#include "frontend/context.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

constexpr std::uint32_t kFormatBad = 11109;

// Keywords of the format. The brackets of a range carry the code of their level.
enum _eTypeLabel : std::uint16_t
{
    LABEL_empty = 0,
    LABEL_phoneme = 1,
    LABEL_syllable = 2,
    LABEL_word = 3,
    LABEL_AP = 4,
    LABEL_IP = 5,
    LABEL_utterance = 6,
    LABEL_sentence_front = 7,
    LABEL_sentence_end = 8,
    LABEL_pause = 9,
    LABEL_curr = 16,
    LABEL_prev = 17,
    LABEL_prev_prev = 18,
    LABEL_next = 19,
    LABEL_next_next = 20,
    LABEL_first = 21,
    LABEL_last = 22,
    LABEL_position_forward = 23,
    LABEL_position_backward = 24,
    LABEL_position_forward_in_AP = 25,
    LABEL_position_backward_in_AP = 32,
    LABEL_position_forward_in_W = 33,
    LABEL_position_backward_in_W = 34,
    LABEL_count_P = 80,
    LABEL_count_S = 81,
    LABEL_count_stressed = 82,
    LABEL_count_W = 83,
    LABEL_count_accented = 84,
    LABEL_count_content = 85,
    LABEL_count_AP = 86,
    LABEL_count_IP = 87,
    LABEL_boundary_forward = 88,
    LABEL_boundary_backward = 89,
    LABEL_is_question = 256,
    LABEL_is_last = 257,
    LABEL_is_last_question = 258,
    LABEL_identity = 272,
    LABEL_stressed = 273,
    LABEL_accented = 274,
    LABEL_content = 275,
    LABEL_vowel = 276,
    LABEL_PoS = 277,
    LABEL_endtone = 278,
    LABEL_unset = 279,
    LABEL_ending = 280,           // how a phrase ends, also at the pause behind it: see words/endings.h
    LABEL_tone = 281,             // the stress or tone of a syllable as the language counts it
};

struct CFormat
{
    std::uint16_t level = LABEL_unset;
    std::uint16_t position = LABEL_unset;
    std::uint16_t range_level = LABEL_unset;
    std::uint16_t range_type = LABEL_unset;
    std::uint16_t range_value = LABEL_unset;
    std::uint16_t range_position = LABEL_unset;
    std::uint16_t value = LABEL_unset;

    bool operator==(const CFormat&) const = default;
};

// A label is the first text, then each field and the text behind it.
struct CLabelFormat
{
    // 0, or kFormatBad with the format emptied.
    std::uint32_t GetFormat(std::string_view description);

    std::string m_first_text;
    struct Item
    {
        CFormat field;
        std::string text;
    };
    std::vector<Item> m_items;
    std::string m_sentence_front = "pau";  // the phoneme before the sentence
    std::string m_sentence_end = "pau";    // and the one behind it
    std::string m_pause = "x";             // for a field without a value
};

// Labels in this layout, into the label store. The tags are the parts of speech of content
// words.
std::uint32_t WriteDynamicLabels(const Context& context, const CLabelFormat& format, std::span<const std::uint8_t> contentTags = {});

}
