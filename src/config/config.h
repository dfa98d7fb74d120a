// The state that every part of the engine shares: which outputs are wanted, which
// language and back end are active, the speech controls, where the voice's files
// are, and the voice's own control parameters.
#pragma once

#include "util/language_id.h"
#include "util/region_file.h"

#include <qlv/export.h>
#include <qlv/qlv.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <vector>

// A voice's control parameters. They are hashed as they lie in memory, so the
// layout is fixed.
struct _TypeCtrlParam
{
    struct Record
    {
        std::uint16_t m_value;
        std::uint16_t m_unused;
        float m_first, m_second;
    };

    std::int32_t m_word0 = 0;
    std::uint32_t m_word1 = 0;
    std::int32_t m_sampling_rate = 24000;
    std::int32_t m_frame_period = 80;    // samples
    float m_spectrum = 0.45f;            // the warping of the voice's spectrum
    float m_word5 = 0.8f;
    float m_gain = 1.0f;
    float m_word7 = 1.0f;
    float m_word8 = 0.0f;
    std::array<float, 9> m_speeds = {1.8f, 1.2f, 1.0f, 0.8f, 0.7f, 0.6f, 0.5f, 0.45f, 0.39f};
    float m_noise_offset = 3.0f;         // dB, added to every band's noise
    float m_silence_level = 2.0f;        // a spectrum whose energy is not above it stays silent
    std::int32_t m_fft_length = 512;
    float m_leading_silence = 10.0f;     // frames of the middle state; for an inventory milliseconds
    float m_trailing_silence = 200.0f;
    float m_voicing_threshold = 0.5f;    // for an inventory the silence threshold
    std::array<float, 3> m_gv_weights = {0, 0, 0};
    std::int32_t m_vocoder = 4;
    float m_pitch = 0.0f;
    std::array<std::uint32_t, 4> m_words29 = {};
    std::array<std::int32_t, 2> m_words33 = {40, 320};
    std::array<float, 8> m_words35 = {0.95f, 0.93f, 0.93f, 0.93f, 0.93f, 0.93f, 0.8f, 1.5588f};
    std::array<Record, 2> m_records = {{{3192, 0, 1.0f, 0.25f}, {8192, 0, 5.0f, 5.0f}}};
    std::uint32_t m_volume = 8;
    std::uint32_t m_word50 = 0;
    char m_texts[11][32];
    char m_last_text[14];
    std::uint8_t m_has_hash = 0;
    std::uint8_t m_unused0 = 0;
    std::uint32_t m_hash = 0;
    std::uint8_t m_has_properties = 0;
    std::uint8_t m_has_patches = 0;
    std::uint8_t m_unused1[2] = {};
    std::uint32_t m_patch_count = 0;
    std::uint32_t m_patch_bytes = 0;     // of one patch
    std::uint8_t m_has_equaliser = 0;
    std::uint8_t m_has_band_offsets = 0;
    std::uint8_t m_has_table_c = 0;
    std::uint8_t m_unused2 = 0;
    std::uint32_t m_equaliser_count = 0;
    std::array<float, 513> m_equaliser = {};               // natural log of amplitude by FFT bin
    std::array<std::int32_t, 513> m_equaliser_fixed = {};  // the same times 2^18
    std::uint32_t m_band_offset_count = 0;
    std::array<float, 5> m_band_offsets = {};              // dB
    std::uint32_t m_table_c_header = 0;
    std::array<std::uint32_t, 625> m_table_c = {};

    _TypeCtrlParam();
};
static_assert(sizeof(_TypeCtrlParam) == 7228);
static_assert(offsetof(_TypeCtrlParam, m_has_hash) == 570 && offsetof(_TypeCtrlParam, m_hash) == 572 &&
              offsetof(_TypeCtrlParam, m_has_equaliser) == 588 && offsetof(_TypeCtrlParam, m_equaliser_fixed) == 2648 &&
              offsetof(_TypeCtrlParam, m_band_offset_count) == 4700 && offsetof(_TypeCtrlParam, m_table_c) == 4728);

static_assert(sizeof(_VoiceDataFdInfo) == 32);

namespace qlv::config {

enum class FileType : std::uint32_t
{
    DecisionTrees = 1,
    TokenSet,
    Pdfs,
    ControlParameters,  // or an inventory's "cfg"
    LanguageData,
    MandarinLetterToSound,
    MandarinPhraseBreak,
    UnitInventory,
    UnitSkips,
};
constexpr std::size_t kFileTypes = 9;

}

// Where the voice's files are. Paths are empty in descriptor mode and where a
// voice has no such file.
struct _sTypeModelFiles
{
    std::uint32_t m_pdfs_in_memory = 1;  // 0: values are read from the file when needed
    std::uint32_t m_compact1 = 0;        // the forms met while loading
    std::uint32_t m_quantize1 = 0;

    std::string m_directory;
    char m_separator = '/';
    std::string m_dt, m_qs, m_am, m_cfg;  // for Korean and unit-selection voices m_am is a directory
    std::string m_pam;
    std::string m_pb;                     // Mandarin phrase breaks
    std::string m_dic;                    // dictionary of the German, Castilian and French front ends
    std::string m_lng;                    // language data
    std::string m_lng2;                   // never set by voice selection
    std::string m_cart;                   // Mandarin letter-to-sound tree

    std::uint32_t m_by_descriptor = 0;
    std::array<_VoiceDataFdInfo, qlv::config::kFileTypes> m_descriptors = {};  // by file type, from 1

    // The file of a type, by path or descriptor; nothing if it can't be opened.
    std::optional<qlv::util::CRegionFile> Open(qlv::config::FileType type) const;
};

enum _eTypeEngine : std::uint32_t
{
    ENGINE_statistical = 0,
    ENGINE_korean = 1,
    ENGINE_inventory = 2,  // an inventory without its units
    ENGINE_unit_selection = 3,
    ENGINE_none = 4,
};

struct _sTypeArbiter
{
    std::uint32_t m_mode = 1;  // bit 0 speech, bit 1 phonetic text, bit 2 avatar
    _eTypeLanguage m_language = LANGUAGE_none;
    _eTypeEngine m_engine = ENGINE_none;
    std::uint32_t m_follow_pitch = 1;      // 0: a monotone voice at 120 Hz
    std::uint32_t m_alt_warping = 0;       // 1: the spectrum is warped by 0.24 instead of m_spectrum
    std::uint32_t m_straight_vocoder = 1;  // set per sentence: the voice names a known vocoder
    float m_speed = 1.0f;
    float m_pitch = 0.0f;
    float m_spectrum = 0.42f;
    std::uint32_t m_leading_silence = 1;   // a pause between texts brings it back
    float m_pause_offset = 0.0f;           // seconds
    std::uint32_t m_stream_count = 3;
    _sTypeModelFiles* m_model_files = nullptr;
    _TypeCtrlParam* m_ctrl_param = nullptr;
    const std::byte* m_patches = nullptr;  // m_patch_count records of the control parameters
};

namespace qlv::config {

class CProperty;

// Bits of the mode.
enum class Output : std::uint32_t
{
    Speech = 1,
    PhoneticText = 2,
    Avatar = 4,
};

constexpr std::uint32_t kControlNoFile = 225;
constexpr std::uint32_t kControlDamaged = 226;
constexpr std::int32_t kMaxFramePeriod = 2000;

class CConfig
{
public:
    explicit CConfig(CProperty* properties);
    virtual ~CConfig() = default;
    CConfig(const CConfig&) = delete;
    CConfig& operator=(const CConfig&) = delete;

    _sTypeArbiter* GetArbiter() { return &m_arbiter; }
    _sTypeModelFiles* GetModelFiles() { return &m_model_files; }
    _TypeCtrlParam* GetCtrlParam() { return &m_ctrl_param; }
    CProperty* GetProperties() { return m_properties; }

    std::uint32_t IsEnabled_TTS() const { return m_arbiter.m_mode & 1; }
    std::uint32_t IsEnabled_TTP() const { return m_arbiter.m_mode >> 1 & 1; }
    std::uint32_t IsEnabled_Avatar() const { return m_arbiter.m_mode >> 2 & 1; }
    void EnableOnly(Output output) { m_arbiter.m_mode = static_cast<std::uint32_t>(output); }
    void Enable_TTS() { m_arbiter.m_mode |= 1; }
    void Enable_TTP() { m_arbiter.m_mode |= 2; }
    void Enable_Avatar() { m_arbiter.m_mode |= 4; }
    void Disable_TTS() { m_arbiter.m_mode &= ~1u; }
    void Disable_TTP() { m_arbiter.m_mode &= ~2u; }
    void Disable_Avatar() { m_arbiter.m_mode &= ~4u; }

    // The ".cfg" file: control parameters, patches and properties of a voice.

    // Loads the file of the model-file table. The hash finds damage only.
    std::uint32_t LoadCtrlParam();

    // Reads header and tables into `block`, patches into `patches` if given. 1
    // when all was read; a file shorter than the header changes nothing.
    static std::uint32_t LoadCtrlParam_1(FILE* stream, _eTypeLanguage* language, _TypeCtrlParam* block,
                                         std::vector<std::byte>* patches);
    std::uint32_t LoadCtrlParam_2(FILE* stream);

    std::uint32_t CheckIntegrity(_eTypeLanguage language, const _TypeCtrlParam& block, const std::byte* patches,
                                 const CProperty* store) const;
    std::uint32_t _GetHashCode(_eTypeLanguage language, const _TypeCtrlParam& block, const std::byte* patches,
                               const CProperty* store) const;
    void CheckCtrlParamRange();

    // 1 when the whole file was written.
    std::uint32_t SaveCtrlParam(const char* path);
    bool SaveCtrlParam(FILE* stream);
    static std::uint32_t SaveCtrlParam_1(FILE* stream, _eTypeLanguage language, const _TypeCtrlParam& block);
    static void SaveStaticWindow(FILE* stream, std::uint32_t window);

    void SetPatches(std::vector<std::byte> patches);
    void FreePatches();

private:
    _sTypeArbiter m_arbiter;
    _sTypeModelFiles m_model_files;
    _TypeCtrlParam m_ctrl_param;
    CProperty* m_properties;
    std::vector<std::byte> m_patches;
};

// The configuration that the ARBITER_ functions speak of: the engine's, or a
// test's own. Answers the former one.
CConfig* SetArbiterConfig(CConfig* config);
CConfig* GetArbiterConfig();

}

QLV_C_BEGIN

_sTypeArbiter* ARBITER_Get(void);
_sTypeModelFiles* ARBITER_GetModelFiles(void);
_TypeCtrlParam* ARBITER_GetCtrlParam(void);
std::uint32_t ARBITER_IsEnabled_TTS(void);
std::uint32_t ARBITER_IsEnabled_TTP(void);
std::uint32_t ARBITER_IsEnabled_Avatar(void);
_sTypeArbiter* ARBITER_Enable_TTS(void);
_sTypeArbiter* ARBITER_Enable_TTP(void);
_sTypeArbiter* ARBITER_Enable_Avatar(void);
_sTypeArbiter* ARBITER_Disable_TTS(void);
_sTypeArbiter* ARBITER_Disable_TTP(void);
_sTypeArbiter* ARBITER_Disable_Avatar(void);
std::uint32_t ARBITER_CheckIntegrity(void);
std::uint32_t ARBITER_LoadCtrlParam(void);
std::uint32_t ARBITER_LoadCtrlParam_1(FILE* stream, _eTypeLanguage* language, _TypeCtrlParam* block);
std::uint32_t ARBITER_LoadCtrlParam_2(FILE* stream);
std::uint32_t ARBITER_SaveCtrlParam(const char* path);
std::uint32_t ARBITER_SaveCtrlParam_1(FILE* stream);
void ARBITER_CheckCtrlParamRange(void);

QLV_C_END
