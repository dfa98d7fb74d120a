// The processing modules by name. One object of each serves all ports.
#pragma once

#include "unitsel/service/port.h"

#include <map>
#include <memory>
#include <string>

namespace qlv::unitsel {

class TModules
{
public:
    // Loads what the file names, between white space, and all modules when it names none.
    void initialize(const char* path);

    // Ignores case and, but for "Chunking", what follows the name. Nothing happens when no
    // module is meant, or when it is there already.
    void loadModule(const char* name);

    // Keeps the module under its own name, unless that is taken.
    void registerModule(std::unique_ptr<IModule> module);

    IModule* getModule(const char* name) const;  // null for none

private:
    std::map<std::string, std::unique_ptr<IModule>, std::less<>> m_modules;
};

extern TModules modules;

}
