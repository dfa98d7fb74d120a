# Whatever loads a sanitized engine must be sanitized too, examples included.
add_library(qlv_sanitizers INTERFACE)
if(QLV_SANITIZE)
  target_compile_options(qlv_sanitizers INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=all -O1
    -Wno-maybe-uninitialized)  # GCC warns of its own library here
  target_link_options(qlv_sanitizers INTERFACE -fsanitize=address,undefined)
elseif(QLV_SANITIZE_THREAD)
  # What makes the data runs in one thread, and would take ten times as long.
  target_compile_options(qlv_sanitizers INTERFACE $<$<NOT:$<BOOL:$<TARGET_PROPERTY:ONE_THREAD>>>:-fsanitize=thread> -O1)
  target_link_options(qlv_sanitizers INTERFACE -fsanitize=thread)
endif()

# How our own code is compiled, in one place. Contraction of a*b+c is off so
# that every machine computes the same speech.
add_library(qlv_flags INTERFACE)
target_compile_options(qlv_flags INTERFACE
  -Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Werror
  -ffp-contract=off -fno-math-errno)
# GCC tidies up its memory from 512 MB on, not from 128, which saves time for almost every file.
target_compile_options(qlv_flags INTERFACE $<$<CXX_COMPILER_ID:GNU>:SHELL:--param ggc-min-heapsize=524288>)
target_include_directories(qlv_flags INTERFACE
  ${PROJECT_SOURCE_DIR}/include
  ${PROJECT_SOURCE_DIR}/src
  ${PROJECT_SOURCE_DIR}/tools)
target_link_libraries(qlv_flags INTERFACE qlv_sanitizers)

# Most of the time to compile a file goes into the headers that its neighbours read, too.
# So six files of a folder are compiled as one, which shortens a whole build.
# Whoever changes code all day builds with -DCMAKE_UNITY_BUILD=OFF: then one changed file
# is one file to compile. A folder whose files use one name for different things says OFF
# at its top.
if(NOT DEFINED CMAKE_UNITY_BUILD)
  set(CMAKE_UNITY_BUILD ON)
endif()
set(CMAKE_UNITY_BUILD_BATCH_SIZE 6)
if(CMAKE_UNITY_BUILD)  # takes the files for headers
  target_compile_options(qlv_flags INTERFACE $<$<COMPILE_LANGUAGE:CXX>:-Wno-subobject-linkage>)
endif()

# How tests are compiled: what they test is optimised; they themselves compile twice as fast
# without.
add_library(qlv_test_flags INTERFACE)
target_compile_options(qlv_test_flags INTERFACE -O0)
target_link_libraries(qlv_test_flags INTERFACE qlv_flags GTest::gtest_main GTest::gmock)

# The headers that most tests read are compiled once for all of them, which saves a quarter of
# their time. Every test still includes what it uses: -DCMAKE_UNITY_BUILD=OFF does without. With
# sanitizers GCC warns of its own library there.
if(CMAKE_UNITY_BUILD AND NOT QLV_SANITIZE AND NOT QLV_SANITIZE_THREAD)
  file(TOUCH ${PROJECT_BINARY_DIR}/test_headers.cpp)  # CMake wants a file, but nobody compiles it
  add_executable(test_headers EXCLUDE_FROM_ALL ${PROJECT_BINARY_DIR}/test_headers.cpp)
  target_link_libraries(test_headers PRIVATE qlv_test_flags)
  target_precompile_headers(test_headers PRIVATE
    <algorithm> <filesystem> <fstream> <functional> <map> <random> <span> <gtest/gtest.h>)
endif()

# qlv_module(NAME SOURCES a.cpp ... USES other ...)
# One folder of the engine: the static library qlv_NAME, which goes whole into
# the shared library. USES names the modules whose headers it may include, as the test
# "modules" checks.
function(qlv_module name)
  cmake_parse_arguments(M "" "" "SOURCES;USES" ${ARGN})
  add_library(qlv_${name} STATIC ${M_SOURCES})
  target_link_libraries(qlv_${name} PUBLIC qlv_flags)
  foreach(other IN LISTS M_USES)
    target_link_libraries(qlv_${name} PUBLIC qlv_${other})
  endforeach()
  set_property(GLOBAL APPEND PROPERTY QLV_MODULES qlv_${name})
  list(JOIN M_SOURCES " " sources)
  list(JOIN M_USES " " uses)
  set_property(GLOBAL APPEND_STRING PROPERTY QLV_MODULE_USES "${name}|${CMAKE_CURRENT_SOURCE_DIR}|${sources}|${uses}\n")
endfunction()

# qlv_tests(NAME SOURCES a_test.cpp ... [USES other ...] [PARTS 4])
# The tests of the folder NAME: one program, NAME_test. They may use datakit,
# which writes the files that the engine reads. Long ones run in parts, side by side.
function(qlv_tests name)
  cmake_parse_arguments(T "" "PARTS" "SOURCES;USES" ${ARGN})
  add_executable(${name}_test ${T_SOURCES})
  target_link_libraries(${name}_test PRIVATE qlv_test_flags)
  if(TARGET test_headers)
    target_precompile_headers(${name}_test REUSE_FROM test_headers)
  endif()
  if(TARGET qlv_${name})
    target_link_libraries(${name}_test PRIVATE qlv_${name})
  endif()
  foreach(other IN LISTS T_USES)
    target_link_libraries(${name}_test PRIVATE ${other})
  endforeach()
  if(NOT T_PARTS)
    set(T_PARTS 1)
  endif()
  foreach(part RANGE 1 ${T_PARTS})
    math(EXPR index "${part} - 1")
    set(test ${name})
    if(T_PARTS GREATER 1)
      string(APPEND test _${part})
    endif()
    add_test(NAME ${test} COMMAND ${name}_test --gtest_brief=1)
    set(environment GTEST_TOTAL_SHARDS=${T_PARTS} GTEST_SHARD_INDEX=${index})
    # Tests of damaged files write thousands of them: a disk would take seconds.
    if(IS_DIRECTORY /dev/shm)
      list(APPEND environment TMPDIR=/dev/shm)
    endif()
    set_tests_properties(${test} PROPERTIES ENVIRONMENT "${environment}")
  endforeach()
endfunction()

# qlv_uses_voices(TARGET en_US ...)
# The program speaks with voices that data/ makes; they lie in QLV_VOICES.
function(qlv_uses_voices target)
  target_compile_definitions(${target} PRIVATE QLV_VOICES="${PROJECT_BINARY_DIR}/voices")
  foreach(locale IN LISTS ARGN)
    add_dependencies(${target} voice-${locale})
  endforeach()
endfunction()
