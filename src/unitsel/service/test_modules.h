// For tests: modules that do what the test says, in place of the real ones.
#pragma once

#include "unitsel/service/module_registry.h"
#include "unitsel/service/xml/node.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace qlv::unitsel {

class TestModules
{
public:
    using Handle = std::function<void(INode& node, IPort& port)>;

    TestModules() { modules = {}; }
    ~TestModules() { modules = {}; }

    // Takes the place of the module of that name. Answers itself.
    TestModules& Add(std::string name, Handle handle)
    {
        modules.registerModule(std::make_unique<Module>(std::move(name), std::move(handle)));
        return *this;
    }

private:
    struct Module final : IModule
    {
        Module(std::string n, Handle h) : ownName(std::move(n)), ownHandle(std::move(h)) {}
        void handle(INode* node, IPort* port) override { ownHandle(*node, *port); }
        const char* name() override { return ownName.c_str(); }

        std::string ownName;
        Handle ownHandle;
    };
};

}
