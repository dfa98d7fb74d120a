#include "frontend/labels/label.h"

#include "config/language_facts.h"
#include "util/ascii.h"

#include <cstring>
#include <new>
#include <utility>

namespace qlv::frontend {
namespace {

CLabel* g_store = nullptr;

}

CLabel* SetLabelStore(CLabel* store)
{
    return std::exchange(g_store, store);
}

CLabel::CLabel() : m_arbiter(ARBITER_Get()) {}

std::uint32_t CLabel::Initialize() const
{
    const bool empty = m_count == 0 && !HasMore() && m_taken == 0 && m_class == LabelClass::None && !m_phonetic;
    return empty ? 0 : kLabelNotEmpty;
}

std::uint32_t CLabel::Add(std::string_view label)
{
    if (label.empty())
        return kLabelNoText;
    try
    {
        if (m_end == m_labels.size())
            m_labels.emplace_back();
        m_labels[m_end] = label;
    }
    catch (const std::bad_alloc&)
    {
        return kLabelNoMemory;
    }
    ++m_end;
    ++m_count;
    return 0;
}

std::uint32_t CLabel::SetPhoneticString(const char* text)
{
    m_phonetic.reset();
    try
    {
        if (text)
            m_phonetic = text;
    }
    catch (const std::bad_alloc&)
    {
        return kLabelNoPhoneticString;
    }
    return 0;
}

void CLabel::Finalize()
{
    m_first = m_end = m_iterator = 0;
    m_count = m_taken = m_takenBefore = 0;
    m_current.clear();
    m_class = LabelClass::None;
    m_pauseFollows = m_pauseContinues = false;
    m_digitG = m_digitB = 0;
    m_phonetic.reset();
}

const char* CLabel::GetNext()
{
    return m_iterator < m_end - m_first ? m_labels[m_first + m_iterator++].c_str() : nullptr;
}

const char* CLabel::GetPrevious()
{
    return m_iterator < m_end - m_first ? m_labels[m_first + m_iterator--].c_str() : nullptr;
}

std::uint32_t CLabel::Step()
{
    m_pauseContinues = false;
    if (m_pauseFollows)
    {
        m_pauseFollows = false;
        m_pauseContinues = true;
        return 0;
    }
    m_digitG = m_digitB = 0;
    m_current.clear();
    if (!HasMore())
        return kLabelsDone;
    m_current.swap(m_labels[m_first++]);

    const std::size_t dash = m_current.find('-');
    const std::size_t phoneme = dash == std::string::npos ? m_current.size() : dash + 1;
    m_class = m_taken == 0 ? LabelClass::First : m_taken + 1 == m_count ? LabelClass::Last : LabelClass::Middle;
    ++m_taken;
    if (m_arbiter->m_language == LANGUAGE_en_US_dict)
        TakeDictionaryDigits(phoneme);
    else
        ApplyLanguageRule(std::string_view(m_current).substr(phoneme));
    return 0;
}

void CLabel::ApplyLanguageRule(std::string_view phoneme)
{
    constexpr std::uint32_t kLongChunk = 300;  // half a minute, which takes a synthesis a while

    const bool isKorean = m_arbiter->m_language == LANGUAGE_ko_KR;
    const bool isPause = config::FactsOf(m_arbiter->m_language).IsPause(phoneme);
    const bool isShortPause = !isPause && phoneme.starts_with(isKorean ? "#s" : "sp+");
    m_pauseFollows = isPause || (isShortPause && m_taken - m_takenBefore > kLongChunk);
    if (m_pauseFollows)
        m_takenBefore = m_taken;
    if (isKorean && (isPause || isShortPause))
        m_class = isPause ? LabelClass::LongPause : LabelClass::ShortPause;
}

// The dictionary voice's labels carry two digits for the timing, and the model
// reads them only up to the second.
void CLabel::TakeDictionaryDigits(std::size_t phoneme)
{
    const auto digitBehind = [&](std::size_t field) {
        const char c = m_current.c_str()[field + 3];
        return static_cast<std::uint8_t>(util::IsAsciiDigit(c) ? c - '0' : 0);
    };
    const std::size_t b = m_current.find("/B:", phoneme);
    if (b == std::string::npos)
        return;
    m_digitB = digitBehind(b);
    const std::size_t g = m_current.find("/G:", b);
    if (g == std::string::npos)
        return;
    m_digitG = digitBehind(g);
    m_current.resize(g);
}

CLabel& CLabelDoor::Store() const { return m_own ? *m_own : *g_store; }

char* CLabel::_GetToken(char** cursor)
{
    constexpr const char* kSeparators = " \t\n\r";
    if (!*cursor)
        return nullptr;
    char* const token = *cursor + std::strspn(*cursor, kSeparators);
    char* const end = token + std::strcspn(token, kSeparators);
    *cursor = *end ? end + 1 : end;
    *end = 0;
    return *token ? token : nullptr;
}

}

using qlv::frontend::g_store;

std::uint32_t LABEL_Initialize() { return g_store->Initialize(); }
std::uint32_t LABEL_Add(const char* label) { return g_store->Add(label ? label : ""); }
void LABEL_Finalize() { g_store->Finalize(); }
void LABEL_InitIterator() { g_store->InitIterator(); }
const char* LABEL_GetNext() { return g_store->GetNext(); }
const char* LABEL_GetPrevious() { return g_store->GetPrevious(); }
std::uint32_t LABEL_SetPhoneticString(const char* text) { return g_store->SetPhoneticString(text); }
const char* LABEL_GetPhoneticString() { return g_store->GetPhoneticString(); }
