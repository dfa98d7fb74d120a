// The ".cfg" file of a voice: 588 bytes of fields without gaps, the windows of
// the three parameter streams, tables, patches and properties.
#include "config/config.h"
#include "config/property.h"
#include "config/static_window.h"
#include "util/byte_reader.h"
#include "util/files.h"
#include "util/numbers.h"

#include <algorithm>
#include <cstring>

namespace qlv::config {
namespace {

// The 588 bytes of fields are 4 of language and 584 of kHeaderRuns. Three windows of 88 bytes
// follow: 588 + 264 = 852. A change to a run or to StaticWindow must change this number too.
constexpr std::size_t kHeaderBytes = 852;

struct FieldRun
{
    std::size_t offset, size;  // in the block
};

// The runs of the block that follow each other without gaps in the file.
constexpr FieldRun kHeaderRuns[] = {
    {offsetof(_TypeCtrlParam, m_word0), 43 * 4},
    {offsetof(_TypeCtrlParam, m_records), 2},
    {offsetof(_TypeCtrlParam, m_records) + 4, 8},
    {offsetof(_TypeCtrlParam, m_records) + 12, 2},
    {offsetof(_TypeCtrlParam, m_records) + 16, 8},
    {offsetof(_TypeCtrlParam, m_volume), 8 + 11 * 32 + 14 + 1},
    {offsetof(_TypeCtrlParam, m_hash), 4 + 2},
    {offsetof(_TypeCtrlParam, m_patch_count), 8 + 3},
};

// Puts the position back where it was. A stream that can't tell its position or seek counts as
// having nothing left, so every size above 0 is then refused.
std::uint64_t BytesLeft(FILE* stream)
{
    const off_t at = ftello(stream);
    if (at < 0 || fseeko(stream, 0, SEEK_END) != 0)
        return 0;
    const off_t end = ftello(stream);
    fseeko(stream, at, SEEK_SET);
    return end > at ? static_cast<std::uint64_t>(end - at) : 0;
}

// NoHeader leaves language and block as they were. With Damaged the fields are filled in, but a
// table or the patches broke off.
enum class Read { All, NoHeader, Damaged };

// After success the stream stands behind the patches, where the properties begin. If `patches` is
// null, their bytes are skipped.
Read ReadControlFile(FILE* stream, _eTypeLanguage& language, _TypeCtrlParam& block, std::vector<std::byte>* patches)
{
    std::byte header[kHeaderBytes];
    if (!FRead(header, kHeaderBytes, 1, stream))
        return Read::NoHeader;
    auto* const bytes = reinterpret_cast<std::byte*>(&block);
    // _GetHashCode runs over the whole block, so bytes between the runs and tables that the file
    // lacks must be zero, not left over from an earlier voice.
    std::memset(bytes, 0, sizeof block);
    language = util::Load<_eTypeLanguage>(header);
    const std::byte* at = header + sizeof language;
    for (const FieldRun& run : kHeaderRuns)
    {
        std::memcpy(bytes + run.offset, at, run.size);
        at += run.size;
    }
    // The windows that follow are those the engine has built in.

    bool whole = true;
    const auto readTable = [&](std::uint8_t& flag, std::size_t offset, std::uint32_t size) {
        // After one short table the position means nothing any more, so the later tables are
        // switched off unread. A flag other than 1 becomes 0.
        flag = flag == 1 && whole;
        if (flag && !FRead(bytes + offset, size, 1, stream))
        {
            std::memset(bytes + offset, 0, size);
            flag = 0;
            whole = false;
        }
    };
    block.m_has_hash = block.m_has_hash == 1;
    // One read fills the count and the two arrays behind it, so these must stay adjacent in
    // _TypeCtrlParam.
    readTable(block.m_has_equaliser, offsetof(_TypeCtrlParam, m_equaliser_count), 4 + 2 * sizeof block.m_equaliser);
    readTable(block.m_has_band_offsets, offsetof(_TypeCtrlParam, m_band_offset_count), 4 + sizeof block.m_band_offsets);
    readTable(block.m_has_table_c, offsetof(_TypeCtrlParam, m_table_c_header), 4 + sizeof block.m_table_c);

    if (block.m_has_patches == 1 && whole)
    {
        // In 32 bits, 65536 patches of 65536 bytes would come to 0. The size is compared with what
        // the file still has before memory is taken for it.
        const std::uint64_t size = std::uint64_t{block.m_patch_count} * block.m_patch_bytes;
        whole = size <= BytesLeft(stream);
        if (whole && patches)
        {
            patches->resize(size);
            whole = std::fread(patches->data(), 1, size, stream) == size;
        }
        else if (whole)
            fseeko(stream, static_cast<off_t>(size), SEEK_CUR);
    }
    if (block.m_has_patches != 1 || !whole)
    {
        block.m_has_patches = 0;
        block.m_patch_count = 0;
        block.m_patch_bytes = 0;
    }
    return whole ? Read::All : Read::Damaged;
}

}

std::uint32_t CConfig::LoadCtrlParam()
{
    return LoadCtrlParam_2(util::CRegionStream(m_model_files.Open(FileType::ControlParameters)).Get());
}

// Unlike LoadCtrlParam_2 this gives 1 for success, and it neither compares the hash, limits the
// values nor reads the properties.
std::uint32_t CConfig::LoadCtrlParam_1(FILE* stream, _eTypeLanguage* language, _TypeCtrlParam* block,
                                       std::vector<std::byte>* patches)
{
    return ReadControlFile(stream, *language, *block, patches) == Read::All;
}

std::uint32_t CConfig::LoadCtrlParam_2(FILE* stream)
{
    if (!stream)
        return kControlNoFile;
    std::vector<std::byte> patches;
    const Read read = ReadControlFile(stream, m_arbiter.m_language, m_ctrl_param, &patches);
    if (read == Read::NoHeader)
        return 0;
    if (read == Read::Damaged)
    {
        FreePatches();
        return kControlDamaged;
    }
    // Patches and properties must be in place before CheckIntegrity, which hashes both.
    SetPatches(std::move(patches));
    // A store that can't be loaded is empty, and the hash tells.
    if (m_ctrl_param.m_has_properties == 1 && m_properties)
        m_properties->Load(stream);
    if (!CheckIntegrity(m_arbiter.m_language, m_ctrl_param, m_arbiter.m_patches, m_properties))
        return kControlDamaged;

    m_arbiter.m_follow_pitch = 1;
    m_arbiter.m_alt_warping = 0;
    m_arbiter.m_speed = m_ctrl_param.m_speeds[2];
    m_arbiter.m_pitch = m_ctrl_param.m_pitch;
    m_arbiter.m_spectrum = m_ctrl_param.m_spectrum;
    // Changes to the block, here and in CheckCtrlParamRange, must wait until the hash has been
    // compared, because it covers these fields.
    m_ctrl_param.m_word5 = 0;
    CheckCtrlParamRange();
    return 0;
}

std::uint32_t CConfig::CheckIntegrity(_eTypeLanguage language, const _TypeCtrlParam& block, const std::byte* patches,
                                      const CProperty* store) const
{
    return block.m_has_hash == 0 || _GetHashCode(language, block, patches, store) == block.m_hash;
}

// Each call of Hash32 starts from the result of the one before, so the order language, block,
// patches, properties is part of the format.
std::uint32_t CConfig::_GetHashCode(_eTypeLanguage language, const _TypeCtrlParam& block, const std::byte* patches,
                                    const CProperty* store) const
{
    constexpr std::uint32_t kInPlaceOfHash = 0x12345678;
    std::uint32_t hash = Hash32(0, &language, sizeof language);
    _TypeCtrlParam copy = block;
    // The hash lies within the bytes it is taken over, so a fixed word stands in its place, on
    // saving as on loading.
    copy.m_hash = kInPlaceOfHash;
    hash = Hash32(hash, &copy, sizeof copy);
    if (patches && block.m_has_patches)
        hash = Hash32(hash, patches, static_cast<std::int32_t>(block.m_patch_count * block.m_patch_bytes));
    if (store && block.m_has_properties)
        hash = Hash32(hash, store->Image().data(), static_cast<std::int32_t>(store->Image().size()));
    return hash;
}

// Works in place, so a later save writes the limited values: a sampling rate of 96000 is saved as
// 48000.
void CConfig::CheckCtrlParamRange()
{
    _TypeCtrlParam& p = m_ctrl_param;
    p.m_voicing_threshold = std::clamp(p.m_voicing_threshold, 0.0f, 1.0f);
    p.m_word0 = std::max(p.m_word0, 0);
    p.m_sampling_rate = std::clamp(p.m_sampling_rate, 1, 48000);
    p.m_frame_period = std::clamp(p.m_frame_period, 1, kMaxFramePeriod);
    p.m_word5 = std::clamp(p.m_word5, -0.8f, 0.8f);
    // The counts of the tables are lengths of arrays.
    p.m_equaliser_count = std::min<std::uint32_t>(p.m_equaliser_count, p.m_equaliser.size());
    p.m_band_offset_count = std::min<std::uint32_t>(p.m_band_offset_count, p.m_band_offsets.size());
}

std::uint32_t CConfig::SaveCtrlParam(const char* path)
{
    FILE* stream = nullptr;
    if (!FOPEN_S(&stream, path, "wb"))
        return 0;
    const bool written = SaveCtrlParam(stream);
    // FCLOSE comes first, so that the stream is closed after a failed write too. Its result counts
    // because buffered bytes may fail to get out only then.
    return FCLOSE(stream) == 0 && written;
}

// First brings the flags to the form the reader gives them, then hashes, then writes. A flag
// changed after the hash would make the file fail CheckIntegrity.
bool CConfig::SaveCtrlParam(FILE* stream)
{
    _TypeCtrlParam& p = m_ctrl_param;
    if (p.m_has_patches != 1 || m_patches.empty())
        FreePatches();
    for (std::uint8_t* flag : {&p.m_has_equaliser, &p.m_has_band_offsets, &p.m_has_table_c})
        *flag = *flag == 1;
    p.m_has_properties = m_properties && m_properties->Size() != 0;
    p.m_has_hash = 1;
    p.m_hash = _GetHashCode(m_arbiter.m_language, p, m_arbiter.m_patches, m_properties);

    SaveCtrlParam_1(stream, m_arbiter.m_language, p);
    if (!m_patches.empty())
        std::fwrite(m_patches.data(), 1, m_patches.size(), stream);
    const bool properties = !p.m_has_properties || m_properties->Save(stream) == 0;
    return properties && !std::ferror(stream);
}

// Must write in the order in which ReadControlFile reads. The result is 1 in any case; a failed
// write shows only in the stream's error mark, which SaveCtrlParam asks for at the end.
std::uint32_t CConfig::SaveCtrlParam_1(FILE* stream, _eTypeLanguage language, const _TypeCtrlParam& block)
{
    const auto* const bytes = reinterpret_cast<const std::byte*>(&block);
    std::fwrite(&language, sizeof language, 1, stream);
    for (const FieldRun& run : kHeaderRuns)
        std::fwrite(bytes + run.offset, 1, run.size, stream);
    for (std::uint32_t window = 1; window <= 3; ++window)
        SaveStaticWindow(stream, window);
    if (block.m_has_equaliser == 1)
        std::fwrite(&block.m_equaliser_count, 4 + 2 * sizeof block.m_equaliser, 1, stream);
    if (block.m_has_band_offsets == 1)
        std::fwrite(&block.m_band_offset_count, 4 + sizeof block.m_band_offsets, 1, stream);
    if (block.m_has_table_c == 1)
        std::fwrite(&block.m_table_c_header, 4 + sizeof block.m_table_c, 1, stream);
    return 1;
}

// The three streams get the same window, and any other number writes nothing.
void CConfig::SaveStaticWindow(FILE* stream, std::uint32_t window)
{
    static constexpr StaticWindow kWindow;
    if (window >= 1 && window <= 3)
        std::fwrite(&kWindow, sizeof kWindow, 1, stream);
}

}
