// The steps from a sentence document to its sound, in the order in which a port runs them.
#pragma once

#include "unitsel/service/port.h"

namespace qlv::unitsel {

constexpr const char* kStandardModules[] = {"SSMLParser", "Prosody", "Chunking", "UnitSel", "PSOLA"};

namespace SSMLPhParser {

class TSSMLParser final : public IModule
{
public:
    const char* name() override { return "SSMLParser"; }
};

}

namespace Prosody {

class TProsody final : public IModule
{
public:
    const char* name() override { return "Prosody"; }
};

}

namespace Chunking {

class TChunking final : public IModule
{
public:
    const char* name() override { return "Chunking"; }
};

}

namespace UnitSel {

class TUnitSel final : public IModule
{
public:
    const char* name() override { return "UnitSel"; }
};

}

namespace PSOLA {

class TPSOLA final : public IModule
{
public:
    const char* name() override { return "PSOLA"; }
};

}

}
