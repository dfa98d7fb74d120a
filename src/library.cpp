// The shared library consists of the modules alone; CMake asks for one source.
