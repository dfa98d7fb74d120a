// How the shared library ends.
//
// A process may end while its threads still speak, and a host may speak from its own
// destructors. So nothing that this library made is destroyed: the compiler asks
// __cxa_atexit to destroy static objects, and inside this library that is the function
// below. When a host unloads the library, only its threads have to end.
#include "unitsel/service/workers.h"

#include <qlv/qlv.h>

extern "C" [[gnu::visibility("hidden")]] int __cxa_atexit(void (*)(void*), void*, void*)
{
    return 0;
}

namespace {

[[gnu::destructor]] void StopWork()
{
    QLVFinalize();  // answers that it is busy where a thread still speaks
    ReleaseCommonEngine();
}

}
