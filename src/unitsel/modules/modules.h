// The steps from a sentence document to its sound, in the order in which a port runs them.
#pragma once

#include "unitsel/service/port.h"

namespace qlv::unitsel {

constexpr int kLongestSilence = 60'000;  // milliseconds, of any that a request asks for

constexpr const char* kStandardModules[] = {"SSMLParser", "Prosody", "Chunking", "UnitSel", "PSOLA"};

namespace SSMLPhParser {

// From words as the front end writes them to phones of the voice.
class TSSMLParser final : public IModule
{
public:
    void handle(INode* sentence, IPort* port) override;
    const char* name() override { return "SSMLParser"; }
};

}

namespace Prosody {

// Writes on each phone how long and how high the voice expects it to be.
class TProsody final : public IModule
{
public:
    void handle(INode* sentence, IPort* port) override;
    const char* name() override { return "Prosody"; }
};

}

namespace Chunking {

// Divides a sentence into phrases at its pauses, so that the first one sounds early.
class TChunking final : public IModule
{
public:
    void handle(INode* sentence, IPort* port) override;
    const char* name() override { return "Chunking"; }
};

}

namespace UnitSel {

// Chooses for each diphone of a sentence one of the units that the voice recorded.
class TUnitSel final : public IModule
{
public:
    void handle(INode* sentence, IPort* port) override;
    const char* name() override { return "UnitSel"; }
};

}

namespace PSOLA {

// Joins the chosen units to speech, with the pauses, recordings and events between them.
class TPSOLA final : public IModule
{
public:
    void handle(INode* sentence, IPort* port) override;
    const char* name() override { return "PSOLA"; }
};

}

}
