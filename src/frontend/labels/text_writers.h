// What the generic steps and languages of their own share when they write a sentence as
// text. Both may show the phonemes' stress in their own way.
#pragma once

#include "frontend/context.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace qlv::frontend {

// Appends a phoneme, whose labels call it `name`, with its stress.
using PhonemeWriter = std::function<void(std::string& text, const CPhoneme& phoneme, std::string_view name)>;

// By the bits of the id, with the symbols that the properties wish. A "_" that begins a
// name is left out, and such a phoneme shows no stress.
PhonemeWriter StressWriter(const Options& options);

// A blank behind each phoneme, "_ " between words, ", " for pauses.
std::string PhonemeLine(const Context& context, const PhonemeWriter& write);

// The document that unit selection speaks from, into the label store.
// `attributes` are those of the sentence, unless the voice has a domain.
enum class XmlDetail
{
    AsAsked,  // parts of speech and syllables only if the host wishes
    All,
};
std::uint32_t WriteXml(const Context& context, const PhonemeWriter& write, const std::string& attributes = {}, XmlDetail detail = XmlDetail::AsAsked);

// For attributes in double quotes as well as for text.
void AppendXmlEscaped(std::string& document, std::string_view text);

}
