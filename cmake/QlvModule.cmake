# Whatever loads a sanitized engine must be sanitized too, examples included.
add_library(qlv_sanitizers INTERFACE)
if(QLV_SANITIZE)
  target_compile_options(qlv_sanitizers INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=all -O1
    -Wno-maybe-uninitialized)  # GCC warns of its own library here
  target_link_options(qlv_sanitizers INTERFACE -fsanitize=address,undefined)
elseif(QLV_SANITIZE_THREAD)
  target_compile_options(qlv_sanitizers INTERFACE -fsanitize=thread -O1)
  target_link_options(qlv_sanitizers INTERFACE -fsanitize=thread)
endif()

# How our own code is compiled, in one place. Contraction of a*b+c is off so
# that every machine computes the same speech.
add_library(qlv_flags INTERFACE)
target_compile_options(qlv_flags INTERFACE
  -Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Werror
  -ffp-contract=off -fno-math-errno)
target_include_directories(qlv_flags INTERFACE
  ${PROJECT_SOURCE_DIR}/include
  ${PROJECT_SOURCE_DIR}/src
  ${PROJECT_SOURCE_DIR}/tools)
target_link_libraries(qlv_flags INTERFACE qlv_sanitizers)

# A quarter of the compile time goes into the standard library's headers, in tests half of it.
# But a cache that several trees share can't share what was compiled with ours.
if(CCACHE)
  execute_process(COMMAND ${CCACHE} --get-config base_dir OUTPUT_VARIABLE shared_trees OUTPUT_STRIP_TRAILING_WHITESPACE)
endif()
if(shared_trees)
  set(precompile OFF)
else()
  set(precompile ON)
endif()
option(QLV_PRECOMPILE "Compile the standard library's headers once" ${precompile})
if(QLV_PRECOMPILE)
  file(WRITE ${PROJECT_BINARY_DIR}/headers.cpp "")
  set(headers <algorithm> <array> <charconv> <cmath> <cstring> <fstream> <functional> <map> <memory> <optional> <set> <span> <string> <string_view> <vector>)
  add_library(headers OBJECT ${PROJECT_BINARY_DIR}/headers.cpp)
  target_link_libraries(headers PRIVATE qlv_flags)
  target_precompile_headers(headers PRIVATE ${headers})

  add_library(test_headers OBJECT ${PROJECT_BINARY_DIR}/headers.cpp)
  target_link_libraries(test_headers PRIVATE qlv_flags GTest::gtest_main GTest::gmock)
  set_target_properties(test_headers PROPERTIES POSITION_INDEPENDENT_CODE OFF)
  target_compile_options(test_headers PRIVATE -fPIE -O0)  # as programs are
  target_precompile_headers(test_headers PRIVATE ${headers} <filesystem> <gtest/gtest.h>)
endif()

# For libraries of the engine and of its tools.
function(qlv_use_headers target)
  if(QLV_PRECOMPILE)
    target_precompile_headers(${target} REUSE_FROM headers)
  endif()
endfunction()

# qlv_module(NAME SOURCES a.cpp ... USES other ...)
# One folder of the engine: the static library qlv_NAME, which goes whole into
# the shared library. USES names the modules whose headers it may include, as the test
# "modules" checks.
function(qlv_module name)
  cmake_parse_arguments(M "" "" "SOURCES;USES" ${ARGN})
  add_library(qlv_${name} STATIC ${M_SOURCES})
  target_link_libraries(qlv_${name} PUBLIC qlv_flags)
  qlv_use_headers(qlv_${name})
  foreach(other IN LISTS M_USES)
    target_link_libraries(qlv_${name} PUBLIC qlv_${other})
  endforeach()
  set_property(GLOBAL APPEND PROPERTY QLV_MODULES qlv_${name})
  list(JOIN M_SOURCES " " sources)
  list(JOIN M_USES " " uses)
  set_property(GLOBAL APPEND_STRING PROPERTY QLV_MODULE_USES "${name}|${CMAKE_CURRENT_SOURCE_DIR}|${sources}|${uses}\n")
endfunction()

# qlv_tests(NAME SOURCES a_test.cpp ... [USES other ...])
# The tests of the folder NAME: one program, NAME_test. They may use datakit,
# which writes the files that the engine reads.
function(qlv_tests name)
  cmake_parse_arguments(T "" "" "SOURCES;USES" ${ARGN})
  add_executable(${name}_test ${T_SOURCES})
  target_link_libraries(${name}_test PRIVATE qlv_flags GTest::gtest_main GTest::gmock)
  # What is tested is optimised; the tests themselves compile twice as fast without.
  target_compile_options(${name}_test PRIVATE -O0)
  if(QLV_PRECOMPILE)
    target_precompile_headers(${name}_test REUSE_FROM test_headers)
  endif()
  if(TARGET qlv_${name})
    target_link_libraries(${name}_test PRIVATE qlv_${name})
  endif()
  foreach(other IN LISTS T_USES)
    target_link_libraries(${name}_test PRIVATE ${other})
  endforeach()
  add_test(NAME ${name} COMMAND ${name}_test --gtest_brief=1)
  # Tests of damaged files write thousands of them: a disk would take seconds.
  if(IS_DIRECTORY /dev/shm)
    set_tests_properties(${name} PROPERTIES ENVIRONMENT TMPDIR=/dev/shm)
  endif()
endfunction()

# qlv_uses_voices(TARGET en_US ...)
# The program speaks with voices that data/ makes; they lie in QLV_VOICES.
function(qlv_uses_voices target)
  target_compile_definitions(${target} PRIVATE QLV_VOICES="${PROJECT_BINARY_DIR}/voices")
  foreach(locale IN LISTS ARGN)
    add_dependencies(${target} voice-${locale})
  endforeach()
endfunction()
