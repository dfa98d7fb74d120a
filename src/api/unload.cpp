// How the shared library ends: never before its process.
//
// A process may end while its threads still speak, and a host may speak from its own
// destructors. So nothing that this library made is destroyed: the compiler asks
// __cxa_atexit to destroy static objects, and inside this library that is the function
// below. Nor does the library leave memory when a host closes it, where its threads may
// be at work; the linker is told so. A host that opens it again finds it as it was.

extern "C" [[gnu::visibility("hidden")]] int __cxa_atexit(void (*)(void*), void*, void*)
{
    return 0;
}
