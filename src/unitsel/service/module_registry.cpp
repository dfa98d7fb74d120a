#include "unitsel/service/module_registry.h"

#include "unitsel/modules/inventory/text_table.h"
#include "unitsel/modules/modules.h"
#include "unitsel/service/xml/xstring.h"
#include "util/region_file.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

namespace qlv::unitsel {
namespace {

template<class Module>
std::unique_ptr<IModule> Make()
{
    return std::make_unique<Module>();
}

// How a listed name begins; the one with `whole` ends there, too.
struct Kind
{
    std::string_view name;
    bool whole;
    std::unique_ptr<IModule> (*make)();
};
constexpr auto kKinds = std::to_array<Kind>({
    {"Prosody", false, Make<Prosody::TProsody>},
    {"SSMLParse", false, Make<SSMLPhParser::TSSMLParser>},
    {"Chunking", true, Make<Chunking::TChunking>},
    {"UnitSel", false, Make<UnitSel::TUnitSel>},
    {"PSOLA", false, Make<PSOLA::TPSOLA>},
});

}

TModules modules;

void TModules::initialize(const char* path)
{
    const std::string names = util::CRegionFile::ReadText(path).value_or("");
    std::string_view rest = names, name = ReadWord(rest);
    const bool any = !name.empty();
    for (; !name.empty(); name = ReadWord(rest))
        loadModule(std::string(name).c_str());
    if (!any)
        for (const char* module : kStandardModules)
            loadModule(module);
}

void TModules::loadModule(const char* name)
{
    if (!name || getModule(name))
        return;
    const auto kind = std::ranges::find_if(kKinds, [name](const Kind& k) {
        return utils::xstring::compareNIString(name, k.name.data(), k.whole ? 0 : static_cast<std::uint32_t>(k.name.size())) == 0;
    });
    if (kind != kKinds.end())
        registerModule(kind->make());
}

void TModules::registerModule(std::unique_ptr<IModule> module)
{
    const char* const name = module->name();
    m_modules.try_emplace(name, std::move(module));
}

IModule* TModules::getModule(const char* name) const
{
    const auto found = m_modules.find(std::string_view(name));
    return found == m_modules.end() ? nullptr : found->second.get();
}

}
