# How the libraries, commands, tests, benchmarks and fuzzers of this project are built.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# The program folder holds all that ships and nothing else. Nothing in it knows where it lies.
set(ALBUMIST_PROGRAM_FOLDER ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${ALBUMIST_PROGRAM_FOLDER})
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${ALBUMIST_PROGRAM_FOLDER})
set(CMAKE_ARCHIVE_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE RelWithDebInfo)
endif()

option(ALBUMIST_TESTS "Build the tests and the fuzzers" ON)
option(ALBUMIST_STRICT "Take warnings for errors" OFF)
option(ALBUMIST_BENCHMARKS "Build the benchmarks" OFF)
option(ALBUMIST_BATCHES "Compile the system layer, the album program and all tests in batches" ON)
set(ALBUMIST_SANITIZE "" CACHE STRING "Sanitizers to build with: address, thread, or empty")
option(ALBUMIST_POOL_ON_MALLOC "Send the composition library's pool to malloc" OFF)
option(ALBUMIST_ASSERTS "Stop at once when the program finds a mistake of its own" ON)
option(ALBUMIST_FUZZ "Build the fuzzers with libFuzzer (needs clang)" OFF)

find_program(CCACHE ccache)
if(CCACHE)
    # With relative paths in its keys, another build folder or clone finds what this one compiled.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
                                    ${CCACHE})
endif()
find_program(LLD ld.lld)
if(LLD)
    add_link_options(-fuse-ld=lld)
endif()

# Plain IEEE arithmetic gives the same bytes on every machine. How other versions of the compiler
# pass arguments doesn't matter, since one builds all.
add_compile_options(-ffp-contract=off -Wall -Wextra -Wno-psabi)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    add_compile_options(-Wshadow=local)
    if(ALBUMIST_STRICT)
        add_compile_options(-Werror)
    endif()
endif()
if(ALBUMIST_SANITIZE)
    set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O1 -g1")
else()
    set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")
endif()
if(ALBUMIST_SANITIZE STREQUAL "address")
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all
                        -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
    set(ALBUMIST_POOL_ON_MALLOC ON)
elseif(ALBUMIST_SANITIZE STREQUAL "thread")
    add_compile_options(-fsanitize=thread -DALBUMIST_THREAD_SANITIZER=1)
    add_link_options(-fsanitize=thread)
endif()
if(ALBUMIST_POOL_ON_MALLOC)
    add_compile_definitions(ALBUMIST_POOL_ON_MALLOC=1)
endif()
if(ALBUMIST_ASSERTS)
    add_compile_definitions(_GLIBCXX_ASSERTIONS) # Each [], front() and *optional is looked at.
else()
    add_compile_definitions(NDEBUG)
endif()
if(ALBUMIST_FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
    # libFuzzer goes on reading the counters of a module that the program has given back.
    string(APPEND CMAKE_SHARED_LINKER_FLAGS " -Wl,-z,nodelete")
    string(APPEND CMAKE_MODULE_LINKER_FLAGS " -Wl,-z,nodelete")
endif()
include_directories(${CMAKE_SOURCE_DIR})

find_package(PkgConfig REQUIRED)
if(ALBUMIST_TESTS)
    enable_testing()
    find_package(GTest REQUIRED)
endif()
if(ALBUMIST_BENCHMARKS)
    find_package(benchmark REQUIRED)
endif()

# Adds every folder below the current one that has a CMakeLists.txt.
function(albumist_add_rooms)
    file(GLOB rooms CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR}
         ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
    foreach(room ${rooms})
        get_filename_component(room ${room} DIRECTORY)
        add_subdirectory(${room})
    endforeach()
endfunction()

# Most of the time of a small file goes into its headers, so several are compiled as one.
function(albumist_in_batches target)
    set_target_properties(${target} PROPERTIES UNITY_BUILD ${ALBUMIST_BATCHES} UNITY_BUILD_BATCH_SIZE 8)
    if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
        # To the compiler the files of a batch are headers, where nameless namespaces are suspect.
        target_compile_options(${target} PRIVATE -Wno-subobject-linkage)
    endif()
endfunction()

# Builds a program or a module into a folder beside the program folder.
function(albumist_build_into folder target)
    set_target_properties(${target} PROPERTIES
                          RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/${folder}
                          LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/${folder})
endfunction()

# albumist_data(FILE ...): data files that ship in the program folder.
function(albumist_data)
    foreach(file ${ARGN})
        get_filename_component(name ${file} NAME)
        configure_file(${file} ${ALBUMIST_PROGRAM_FOLDER}/${name} COPYONLY)
    endforeach()
endfunction()

# albumist_test(NAME COMMAND ... [NEEDS TARGET ...] [LABELS ...]): a test that is a command, with a
# time limit. It NEEDS what it runs that is built in other folders: that is then built with its own.
# The label `threads` has it run under the thread sanitizer too; `slow` keeps it from sanitizers.
function(albumist_test name)
    cmake_parse_arguments(ARG "" "" "COMMAND;NEEDS;LABELS" ${ARGN})
    if(ALBUMIST_TESTS)
        if(ARG_NEEDS)
            add_custom_target(${name}_needs ALL)
            add_dependencies(${name}_needs ${ARG_NEEDS})
        endif()
        add_test(NAME ${name} COMMAND ${ARG_COMMAND})
        # Whoever runs it may speak another language, and have a display of their own.
        set_tests_properties(${name} PROPERTIES TIMEOUT 600 LABELS "${ARG_LABELS}" ENVIRONMENT
                             "LC_ALL=C.UTF-8;LANGUAGE=;DISPLAY=;WAYLAND_DISPLAY=")
    endif()
endfunction()

# All that the tests with the label `threads` need.
add_custom_target(threaded_tests)

# albumist_library(NAME [SHARED] [THREADS] [LONG] [DEPS ...] [TEST_DEPS ...] [TEST_NEEDS ...])
# The library NAME from all .cpp files of this folder, and the test program NAME_test from those
# that end in _test.cpp. It links TEST_DEPS, and TEST_NEEDS is what it loads or runs. THREADS says
# that these tests use several threads, and LONG that they take so long that the program runs several
# times side by side, each time with a part of them.
function(albumist_library name)
    cmake_parse_arguments(ARG "SHARED;THREADS;LONG" "" "DEPS;TEST_DEPS;TEST_NEEDS" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
    set(tests ${sources})
    list(FILTER sources EXCLUDE REGEX "_test\\.(cpp|h)$")
    list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
    set(code ${sources})
    list(FILTER code INCLUDE REGEX "\\.cpp$")
    if(ARG_SHARED)
        add_library(${name} SHARED ${sources})
        target_link_libraries(${name} PUBLIC ${ARG_DEPS})
    elseif(code)
        add_library(${name} STATIC ${sources})
        target_link_libraries(${name} PUBLIC ${ARG_DEPS})
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${ARG_DEPS})
    endif()
    file(RELATIVE_PATH room ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    if(code AND room MATCHES "^(platform|albumist)/")
        albumist_in_batches(${name})
    endif()
    if(tests AND ALBUMIST_TESTS)
        # The code is compiled without waiting for what the test needs when it runs.
        add_library(${name}_test_code OBJECT ${tests})
        target_link_libraries(${name}_test_code PUBLIC ${name} ${ARG_TEST_DEPS} platform_source_path
                              GTest::gtest_main GTest::gmock)
        albumist_in_batches(${name}_test_code)
        add_executable(${name}_test)
        target_link_libraries(${name}_test PRIVATE ${name}_test_code)
        if(ARG_TEST_NEEDS)
            add_dependencies(${name}_test ${ARG_TEST_NEEDS})
        endif()
        albumist_build_into(tests ${name}_test)
        if(room MATCHES "^(platform|albumist)/")
            # Optimising these tests takes far longer than running them.
            target_compile_options(${name}_test_code PRIVATE -O0)
        endif()
        set(labels)
        if(ARG_THREADS)
            set(labels threads)
            add_dependencies(threaded_tests ${name}_test)
        endif()
        if(ARG_LONG)
            set(parts 4)
            foreach(part RANGE 1 ${parts})
                math(EXPR index "${part} - 1")
                albumist_test(${name}_${part} COMMAND ${name}_test LABELS ${labels})
                set_property(TEST ${name}_${part} APPEND PROPERTY ENVIRONMENT
                             "GTEST_TOTAL_SHARDS=${parts}" "GTEST_SHARD_INDEX=${index}")
            endforeach()
        else()
            albumist_test(${name} COMMAND ${name}_test LABELS ${labels})
        endif()
    endif()
endfunction()

# albumist_program(NAME [DEPS ...]): a program that ships, from the .cpp files of this folder.
function(albumist_program name)
    cmake_parse_arguments(ARG "" "" "DEPS" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
    list(FILTER sources EXCLUDE REGEX "_test\\.(cpp|h)$")
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARG_DEPS})
endfunction()

# albumist_tool(NAME [DEPS ...]): a generator, or a command for those who work on the program.
# Its name must differ from its folder's, which the build has in the same place.
function(albumist_tool name)
    albumist_program(${name} ${ARGN})
    albumist_build_into(tools ${name})
endfunction()

# albumist_benchmark(NAME_bench [DEPS ...]): a Google Benchmark program from this folder.
function(albumist_benchmark name)
    albumist_program(${name} ${ARGN})
    albumist_build_into(bench ${name})
    target_link_libraries(${name} PRIVATE platform_source_path benchmark::benchmark
                          benchmark::benchmark_main)
endfunction()

# albumist_fuzzer(NAME_fuzz [DEPS ...]): a libFuzzer target from this folder. Without libFuzzer it
# becomes a program that runs the files of the folder's corpus once, which the tests do.
function(albumist_fuzzer name)
    albumist_program(${name} ${ARGN})
    albumist_build_into(fuzzers ${name})
    if(ALBUMIST_FUZZ)
        target_link_options(${name} PRIVATE -fsanitize=fuzzer)
    else()
        target_sources(${name} PRIVATE ${CMAKE_SOURCE_DIR}/fuzz/run_corpus.cpp)
    endif()
    albumist_test(${name} COMMAND ${name} -runs=0 ${CMAKE_CURRENT_SOURCE_DIR}/corpus)
endfunction()
