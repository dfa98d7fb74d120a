// The queue through which a front end hands one sentence to a synthesis: a text
// per phoneme, or one XML document, and the phonetic transcription if asked for.
#pragma once

#include "config/config.h"

#include <qlv/export.h>

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

namespace qlv::frontend {

constexpr std::uint32_t kLabelNotEmpty = 1310;
constexpr std::uint32_t kLabelNoText = 1311;
constexpr std::uint32_t kLabelNoMemory = 1312;
constexpr std::uint32_t kLabelsDone = 1320;
constexpr std::uint32_t kLabelNoPhoneticString = 1330;

enum class LabelClass : std::uint32_t
{
    None = 0,
    Middle = 1,
    ShortPause = 2,
    LongPause = 3,
    Last = 4,
    First = 5,
};

class CLabel
{
public:
    explicit CLabel(config::CConfig* config) : m_arbiter(config->GetArbiter()) {}
    CLabel();  // over the configuration of the ARBITER_ functions
    virtual ~CLabel() = default;

    // Writers: once per sentence, then a text after the other.
    std::uint32_t Initialize() const;  // fails on a store in use and changes nothing
    std::uint32_t Add(std::string_view label);
    std::uint32_t SetPhoneticString(const char* text);
    void Finalize();

    // Readers either walk the queue ...
    void InitIterator() { m_iterator = 0; }
    const char* GetNext();
    const char* GetPrevious();
    const char* GetPhoneticString() const { return m_phonetic ? m_phonetic->c_str() : nullptr; }

    // ... or take the labels one by one. A pause that ends a chunk of speech comes
    // twice: it opens the next chunk as well. Of very long chunks any pause is the end.
    std::uint32_t Step();

    std::uint32_t Count() const { return m_count; }
    bool HasMore() const { return m_first < m_end; }
    const char* Text() const { return m_current.c_str(); }  // of the label taken last
    LabelClass Class() const { return m_class; }
    bool PauseFollows() const { return m_pauseFollows; }
    bool PauseContinues() const { return m_pauseContinues; }
    std::uint8_t DigitG() const { return m_digitG; }
    std::uint8_t DigitB() const { return m_digitB; }

    // The next token of a text between blanks, tabs and line ends; null at its end.
    static char* _GetToken(char** cursor);

private:
    void ApplyLanguageRule(std::string_view phoneme);
    void TakeDictionaryDigits(std::size_t phoneme);

    std::deque<std::string> m_labels;        // and room for those of the next sentence
    std::size_t m_first = 0, m_end = 0;      // the queue in there: the labels not yet taken
    std::size_t m_iterator = 0;              // in the queue; out of range at either end
    std::uint32_t m_count = 0;
    std::uint32_t m_taken = 0;
    std::uint32_t m_takenBefore = 0;  // the chunk began
    std::string m_current;
    LabelClass m_class = LabelClass::None;
    bool m_pauseFollows = false;
    bool m_pauseContinues = false;
    std::uint8_t m_digitG = 0;
    std::uint8_t m_digitB = 0;
    std::optional<std::string> m_phonetic;
    const _sTypeArbiter* m_arbiter;
};

// Where the steps of a front end write: a store of its own, or the engine's.
class CLabelDoor
{
public:
    CLabelDoor(CLabel* own = nullptr) : m_own(own) {}

    bool IsEngines() const { return m_own == nullptr; }
    std::uint32_t Initialize() const { return Store().Initialize(); }
    std::uint32_t Add(std::string_view label) const { return Store().Add(label); }
    std::uint32_t SetPhoneticString(const char* text) const { return Store().SetPhoneticString(text); }

private:
    CLabel& Store() const;

    CLabel* m_own;
};

// The store that the LABEL_ functions speak of: the engine's, or a test's own.
// Answers the former one.
CLabel* SetLabelStore(CLabel* store);

}

QLV_C_BEGIN

std::uint32_t LABEL_Initialize(void);
std::uint32_t LABEL_Add(const char* label);
void LABEL_Finalize(void);
void LABEL_InitIterator(void);
const char* LABEL_GetNext(void);
const char* LABEL_GetPrevious(void);
std::uint32_t LABEL_SetPhoneticString(const char* text);
const char* LABEL_GetPhoneticString(void);

QLV_C_END
