// For tests: the inventory of an English voice "hum" without any units, for modules that a
// test brings. Define QLV_VOICES by qlv_uses_voices(... en_US).
#pragma once

#include "config/switches.h"
#include "datakit/control_file.h"
#include "unitsel/service.h"
#include "unitsel/service/test_modules.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"

#include <filesystem>
#include <fstream>

namespace qlv::unitsel {

class TestInventory
{
public:
    TestInventory()
    {
        std::filesystem::create_symlink(QLV_VOICES "/qlv_en_US.lng", root.Path("lng"));
        control.language = LANGUAGE_en_US;
        control.parameters.m_gain = 1;
        control.parameters.m_leading_silence = 10;
        control.parameters.m_voicing_threshold = 100;
        control.properties = {{"_country", "US"}, {"_language", "en"}, {"_synthesis_type", "UC_T"}, {"_DB_name", "hum"}};
    }
    ~TestInventory()
    {
        ReleaseEngine();
        gCtrl_bDoNotLoadUnitDB = 0;
    }

    std::int32_t Start(std::int32_t workers = 1)
    {
        const datakit::Bytes cfg = datakit::WriteControlFile(control);
        std::ofstream(root.Path("cfg"), std::ios::binary)
            .write(reinterpret_cast<const char*>(cfg.data()), static_cast<std::streamsize>(cfg.size()));
        return CreateEngine("", root.Path().c_str(), "", workers);
    }

    const TestRoot root{{{"data/voices/hum.vbk", TestVoice({.name = "hum"})}}};
    datakit::ControlFile control;
    TestModules modules;
};

}
