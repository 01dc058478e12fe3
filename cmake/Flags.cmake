set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Put all flags that affect the precompiled header into these variables, not into target properties: Precompiled.cmake
# only reads the variables.
#
# -ffp-contract=off: boards are generated from seeds, so floating-point results must be the same on all machines.
set(CMAKE_CXX_FLAGS "${CMAKE_CXX_FLAGS} -std=c++20 -pthread -ffp-contract=off -fdiagnostics-color=always")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -gline-tables-only")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g -D_GLIBCXX_ASSERTIONS")   # checks indexes of containers

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang" AND NOT DEFINED COROUTINES_WORK)
    try_run(coroutines_exit coroutines_compiled ${CMAKE_BINARY_DIR}/check ${CMAKE_SOURCE_DIR}/cmake/coroutine_check.cpp
        CMAKE_FLAGS -DCMAKE_CXX_STANDARD=20)
    if(NOT coroutines_compiled OR NOT coroutines_exit EQUAL 0)
        message(FATAL_ERROR
            "${CMAKE_CXX_COMPILER} miscompiles coroutines. Install clang-19, as ./play and ./test do, and unset CXX.")
    endif()
    set(COROUTINES_WORK ON CACHE INTERNAL "")
endif()

# -Wno-deprecated-declarations: std::stable_sort in libstdc++ 12 uses a function that is deprecated.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -Wno-unused-parameter -Wno-deprecated-declarations)

# Makes source paths in messages and stack traces relative to the checkout. Otherwise object files from the shared cache would
# contain paths of another checkout.
add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${CMAKE_BINARY_DIR}=.)

find_program(LLD NAMES ld.lld-19 ld.lld-21 ld.lld-22)
if(LLD AND CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    add_link_options(-fuse-ld=${LLD})
endif()

# All checkouts share one ccache. This works because paths are relative to the checkout (CCACHE_BASEDIR), and because all
# checkouts use the same precompiled header.
#
# Headers may change during a build, for example because of a rebase. CCACHE_DEPEND makes ccache use the list of headers that the
# compiler has really read.
if(DEFINED ENV{XDG_CACHE_HOME})
    set(cache $ENV{XDG_CACHE_HOME}/lantern-harbor)
else()
    set(cache $ENV{HOME}/.cache/lantern-harbor)
endif()
find_program(CCACHE ccache)
if(CCACHE AND NOT "${CMAKE_SOURCE_DIR}${cache}" MATCHES "[$]")   # ccache would interpret $ as the start of a variable
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
        CCACHE_DIR=${cache}/objects CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_MAXSIZE=20G
        CCACHE_DEPEND=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
