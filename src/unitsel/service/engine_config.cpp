#include "unitsel/service/engine_config.h"

#include "unitsel/service/data_root.h"
#include "unitsel/service/xml/node.h"
#include "unitsel/service/xml/node_walk.h"
#include "unitsel/service/xml/xstring.h"
#include "util/directory.h"

namespace qlv::unitsel {

std::map<std::string, std::string, std::less<>> globalconfigs;

namespace {

constexpr const char* kSystemFile = "/etc/tessatts/TessarineTtS.cfg";
constexpr const char* kSystemRoot = "/usr/share/TessarineTtS/";

bool IsRelative(const INode& rootPath)
{
    const char* const relative = rootPath.getAttribute("relative", "");
    return *relative == '1' || utils::xstring::compareIString(relative, "true") == 0;
}

void Apply(XNode& document)
{
    bool hasRoot = false;
    for (INode* node = &document; node; node = Next(node, &document))
    {
        if (!hasRoot && utils::xstring::equals(node->getName(), "rootpath"))
        {
            hasRoot = true;
            setRootPath(node->getValue(), IsRelative(*node));
        }
        const char* const name = node->getAttribute("name", "");
        if (*name && utils::xstring::equals(node->getName(), "parameter"))
            globalconfigs[name] = node->getValue() ? node->getValue() : "";
    }
}

void Load(const std::string& directory)
{
    std::string path = directory + "TessarineTtS.cfg";
    if (!DIR_IsExist(path.c_str()))
        path = kSystemFile;
    if (!DIR_IsExist(path.c_str()))
    {
        if (!DIR_IsExist((directory + "data").c_str()) && DIR_IsDir(kSystemRoot))
            setRootPath(kSystemRoot, false);
        return;
    }
    XNode document(nullptr);
    document.readXML(path.c_str());
    Apply(document);
}

}

}

void loadConfigFile(const char* directory)
{
    try
    {
        qlv::unitsel::Load(directory ? directory : getBinPath());
    }
    catch (const std::exception&)
    {
        // Not XML, or no memory: the caller goes on with the settings that there are.
    }
}
