#include "unitsel/service/file_mapper.h"

#include "config/config.h"

namespace qlv::unitsel::utils {

FileMapper::FileMapper(const char* path)
{
    const _sTypeModelFiles& files = *ARBITER_GetModelFiles();
    const auto file = files.m_by_descriptor ? files.Open(config::FileType::UnitInventory) : util::CRegionFile::Open(path);
    if (file)
        m_region = file->Map();
}

}
