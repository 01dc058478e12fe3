# The game is full of coroutines, and GCC 12 frees what they capture twice. Clang 19 is the compiler that we use; another
# one is welcome if it passes the check in Flags.cmake.
if(NOT DEFINED CMAKE_CXX_COMPILER AND NOT DEFINED ENV{CXX})
    find_program(CLANG_19 clang++-19)
    if(CLANG_19)
        set(CMAKE_CXX_COMPILER ${CLANG_19})
    endif()
endif()
