# Uses Clang 19, or the newer versions in later Debian releases. GCC 12 has a bug that destroys the captures of lambdas in
# coroutines twice. To use another compiler, set CXX. Flags.cmake then checks that the compiler doesn't have this bug.
if(NOT DEFINED CMAKE_CXX_COMPILER AND NOT DEFINED ENV{CXX})
    find_program(CLANG NAMES clang++-19 clang++-21 clang++-22)
    if(CLANG)
        set(CMAKE_CXX_COMPILER ${CLANG})
    endif()
endif()
