# How a library, a plug-in or a program joins the build. Its folder's CMakeLists.txt is
#
#     zn_library(znnet LINKS zncmn)
#
# and all sources below the folder belong to it, up to folders with a CMakeLists.txt of their own.
# Files named *_test.cpp become the tests, *_bench.cpp the benchmarks (built by the preset "release").

set(ZN_SANITIZE "" CACHE STRING "Sanitizers to build with: address,undefined or thread")
option(ZN_BENCHMARKS "Build the benchmarks" OFF)

find_package(GTest REQUIRED)
find_package(Threads REQUIRED)
include(GoogleTest)
if(ZN_BENCHMARKS)
    find_package(benchmark REQUIRED)
endif()

# Everything that runs lies in one folder, as it does on a user's PC.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)

# A change inside a library does not link its users again.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
add_link_options(-fuse-ld=mold)

# The programs run on this release of Debian and on later ones. Some of their messages name it.
cmake_host_system_information(RESULT release QUERY DISTRIB_VERSION_ID)
add_compile_definitions(DEBIAN_RELEASE="${release}")

# A function that is declared and never written fails the build, not the first user who calls it.
add_link_options(-Wl,--no-undefined)

add_compile_options(-Wall -Wextra -fno-strict-aliasing)
if(ZN_SANITIZE)
    # Only in test builds: a user's build must not fail because a newer compiler warns of more.
    add_compile_options(-Werror -O1 -g1 -fsanitize=${ZN_SANITIZE} -fno-sanitize-recover=all
                        -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${ZN_SANITIZE})
endif()
if(ZN_SANITIZE STREQUAL "thread")
    add_compile_options(-Wno-tsan)  # the thread sanitizer knows no fences, and GCC warns of each
endif()
include_directories(${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/made)

# All that a user runs, without tests and benchmarks.
add_custom_target(suite)

# Adds the folders directly below this one that have a CMakeLists.txt.
function(zn_inner_folders)
    file(GLOB lists CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
    foreach(list_file ${lists})
        get_filename_component(folder ${list_file} DIRECTORY)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# The sources below this folder that no nearer CMakeLists.txt claims, sorted by what they are for.
function(zn_sources out_code out_tests out_benches)
    file(GLOB_RECURSE inner CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
    file(GLOB_RECURSE code CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
    foreach(list_file ${inner})
        get_filename_component(folder ${list_file} DIRECTORY)
        list(FILTER code EXCLUDE REGEX "^${folder}/")
    endforeach()
    set(tests ${code})
    set(benches ${code})
    list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
    list(FILTER benches INCLUDE REGEX "_bench\\.cpp$")
    list(FILTER code EXCLUDE REGEX "_(test|bench)\\.cpp$")
    set(${out_code} ${code} PARENT_SCOPE)
    set(${out_tests} ${tests} PARENT_SCOPE)
    set(${out_benches} ${benches} PARENT_SCOPE)
endfunction()

# One test program and one benchmark program for a target. `./test <folder>` picks tests by the label.
#
# Unit tests share a process: with the sanitizers, starting one costs more than most tests do. Each
# test of the store and of whole programs has a process of its own, so that they run at the same
# time.
function(zn_tests name tests benches)
    file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    if(tests)
        add_executable(${name}_test ${tests})
        target_link_libraries(${name}_test PRIVATE ${ARGN} test_main)
        if(ZN_SANITIZE)  # the tested code keeps these checks; the tests compile in half the time without them
            target_compile_options(${name}_test PRIVATE -O0 -fno-sanitize=undefined)
        endif()
        if(folder MATCHES "^(store|tests)/")
            # A busy machine needs more than the usual five seconds to start a program, and if one
            # starts too late, the whole run ends.
            gtest_discover_tests(${name}_test TEST_PREFIX ${folder}: DISCOVERY_MODE PRE_TEST
                                 DISCOVERY_TIMEOUT 300 PROPERTIES LABELS ${folder})
        else()
            add_test(NAME ${folder} COMMAND ${name}_test)
            set_tests_properties(${folder} PROPERTIES LABELS ${folder})
        endif()
    endif()
    if(benches AND ZN_BENCHMARKS)
        add_executable(${name}_bench ${benches})
        target_link_libraries(${name}_bench PRIVATE ${ARGN} bench_main)
    endif()
endfunction()

# zn_library(name LINKS libraries... [PRIVATE_LINKS libraries...])
function(zn_library name)
    cmake_parse_arguments(ARG "" "" "LINKS;PRIVATE_LINKS" ${ARGN})
    zn_sources(code tests benches)
    add_library(${name} SHARED ${code})
    target_link_libraries(${name} PUBLIC ${ARG_LINKS} PRIVATE ${ARG_PRIVATE_LINKS} Threads::Threads)
    add_dependencies(suite ${name})
    zn_tests(${name} "${tests}" "${benches}" ${name} ${ARG_PRIVATE_LINKS})
endfunction()

# zn_plugin(record.enc LINKS libraries...): a file in codec/ that exports its six functions only.
function(zn_plugin file)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    zn_sources(code tests benches)
    string(REPLACE "." "_" name ${file})
    get_filename_component(stem ${file} NAME_WLE)
    get_filename_component(extension ${file} LAST_EXT)
    add_library(${name} MODULE ${code})
    set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME ${stem} SUFFIX ${extension}
                          LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin/codec
                          CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
    target_link_libraries(${name} PRIVATE ${ARG_LINKS} Threads::Threads)
    add_dependencies(suite ${name})
    zn_tests(${name} "${tests}" "${benches}" ${ARG_LINKS})
    if(TARGET ${name}_test)
        add_dependencies(${name}_test ${name})
    endif()
endfunction()

# zn_program(zncswch LINKS libraries...): its first function is the one that
# platform/programs/program.h declares.
function(zn_program name)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    zn_sources(code tests benches)
    add_executable(${name} ${code})
    target_link_libraries(${name} PRIVATE ${ARG_LINKS} program_main Threads::Threads)
    set_target_properties(${name} PROPERTIES ENABLE_EXPORTS ON)  # a crash report names functions
    add_dependencies(suite ${name})
    zn_tests(${name} "${tests}" "${benches}" ${ARG_LINKS})
    if(TARGET ${name}_test)
        add_dependencies(${name}_test ${name})
    endif()
endfunction()

# zn_system_test(recorder LINKS libraries...): a folder of tests/. Its other sources become the
# library recorder_aid, for its own tests and for those of other folders. The whole suite is built
# before they run.
function(zn_system_test name)
    cmake_parse_arguments(ARG "" "" "LINKS" ${ARGN})
    zn_sources(code tests benches)
    set(links ${ARG_LINKS})
    if(code)
        add_library(${name}_aid STATIC ${code})
        target_link_libraries(${name}_aid PUBLIC ${ARG_LINKS} test_aid GTest::gmock)
        set(links ${name}_aid)
    endif()
    zn_tests(${name} "${tests}" "${benches}" ${links})
    foreach(program ${name}_test ${name}_bench)
        if(TARGET ${program})
            add_dependencies(${program} suite)
        endif()
    endforeach()
endfunction()
