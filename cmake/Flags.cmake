set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Everything that a precompiled header must agree on stands in these two variables, not in target properties.
# Boards are rebuilt from their seeds, so floating-point results may not depend on fused operations.
set(CMAKE_CXX_FLAGS "${CMAKE_CXX_FLAGS} -std=c++20 -pthread -ffp-contract=off -fdiagnostics-color=always")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -gline-tables-only")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g -D_GLIBCXX_ASSERTIONS")   # tells who reads beyond a list

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang" AND NOT DEFINED COROUTINES_WORK)
    try_run(coroutines_exit coroutines_compiled ${CMAKE_BINARY_DIR}/check ${CMAKE_SOURCE_DIR}/cmake/coroutine_check.cpp
        CMAKE_FLAGS -DCMAKE_CXX_STANDARD=20)
    if(NOT coroutines_compiled OR NOT coroutines_exit EQUAL 0)
        message(FATAL_ERROR "${CMAKE_CXX_COMPILER} miscompiles coroutines. Install clang-19, as ./play and ./test do, and unset CXX.")
    endif()
    set(COROUTINES_WORK ON CACHE INTERNAL "")
endif()

# libstdc++ 12 calls what it has deprecated itself, in std::stable_sort.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -Wno-unused-parameter -Wno-deprecated-declarations)

# Objects out of the cache name their sources as seen from the root of any checkout, in messages and in stack traces.
add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${CMAKE_BINARY_DIR}=.)

find_program(LLD NAMES ld.lld-19 ld.lld-21 ld.lld-22)
if(LLD AND CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    add_link_options(-fuse-ld=${LLD})
endif()

# Checkouts share one cache: paths are rewritten relative to the checkout, and the precompiled header is the same file.
# A header may change while a file that includes it is compiled, as a rebase does it. So what an object was made of is
# asked of the compiler (CCACHE_DEPEND), and no header counts as unread because it looks new or old.
if(DEFINED ENV{XDG_CACHE_HOME})
    set(cache $ENV{XDG_CACHE_HOME}/lantern-harbor)
else()
    set(cache $ENV{HOME}/.cache/lantern-harbor)
endif()
find_program(CCACHE ccache)
if(CCACHE AND NOT "${CMAKE_SOURCE_DIR}${cache}" MATCHES "[$]")   # ccache would take what follows for a variable
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
        CCACHE_DIR=${cache}/objects CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_MAXSIZE=20G
        CCACHE_DEPEND=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
