# The game is full of coroutines, and GCC 12 frees what they capture twice. Clang 19 is the compiler that we use, or the
# next one that Debian has; another one is welcome if it passes the check in Flags.cmake.
if(NOT DEFINED CMAKE_CXX_COMPILER AND NOT DEFINED ENV{CXX})
    find_program(CLANG NAMES clang++-19 clang++-21 clang++-22)
    if(CLANG)
        set(CMAKE_CXX_COMPILER ${CLANG})
    endif()
endif()
