# Precompiles cmake/precompiled.h, and adds it to everything that links `target`. Further arguments are additional headers,
# for example <gtest/gtest.h>. Uses the compiler flags of the folder that calls this function.
#
# All checkouts share the result, which is in the cache folder. Its name is a hash of everything that it depends on. CMake's
# own precompiled headers are different in each build folder, so ccache couldn't share object files between checkouts.
function(precompile target)
    file(READ ${CMAKE_SOURCE_DIR}/cmake/precompiled.h text)
    if(packages_fmt_VERSION VERSION_GREATER_EQUAL 11)
        string(APPEND text "#include <fmt/ranges.h>\n")   # contains fmt::join since version 11
    endif()
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)
    foreach(more ${ARGN})
        string(APPEND text "#include ${more}\n")
    endforeach()
    set(header ${CMAKE_CURRENT_BINARY_DIR}/precompiled.h)
    file(CONFIGURE OUTPUT ${header} CONTENT "${text}" @ONLY)
    if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
        target_compile_options(${target} INTERFACE -include ${header})
        return()
    endif()

    string(TOUPPER "${CMAKE_BUILD_TYPE}" type)
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${type}}")
    get_target_property(folders PkgConfig::packages INTERFACE_INCLUDE_DIRECTORIES)
    list(REMOVE_ITEM folders /usr/include)   # newer versions of CMake list it; C headers would then hide those of C++
    list(TRANSFORM folders PREPEND "-isystem")
    # Compiles template instantiations once here, instead of in every file. This saves half a second per file.
    set(options -x c++-header -Xclang -fno-pch-timestamp -fpch-instantiate-templates)
    set(ingredients "${text}${flags}${folders}${options}${CMAKE_CXX_COMPILER}${CMAKE_CXX_COMPILER_VERSION}")

    # Hash the contents of all included headers. Their dates aren't reliable, because system updates install files with old dates.
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${folders} -x c++-header -M ${header}
        OUTPUT_VARIABLE rule COMMAND_ERROR_IS_FATAL ANY)
    string(REPLACE "\\ " "?" rule "${rule}")   # a space in a path
    string(REPLACE "$$" "$" rule "${rule}")
    string(REGEX MATCHALL "/[^ \n]+" parts "${rule}")
    foreach(part ${parts})
        string(REPLACE "?" " " part ${part})
        file(REAL_PATH ${part} part)
        file(SHA256 ${part} content)
        string(APPEND ingredients ${content})
        list(APPEND files ${part})
    endforeach()
    list(REMOVE_DUPLICATES files)
    list(REMOVE_ITEM files ${header})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})
    if(EXISTS /var/lib/dpkg/status)
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS /var/lib/dpkg/status)
    endif()

    string(SHA256 hash "${ingredients}")
    string(SUBSTRING ${hash} 0 16 hash)
    set(precompiled ${cache}/${hash}.pch)
    if(NOT EXISTS ${precompiled})
        file(MAKE_DIRECTORY ${cache})
        file(COPY_FILE ${header} ${cache}/${hash}.h)
        string(RANDOM suffix)
        execute_process(
            COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${folders} ${options} ${cache}/${hash}.h -o ${precompiled}.${suffix}
            COMMAND_ERROR_IS_FATAL ANY)
        file(RENAME ${precompiled}.${suffix} ${precompiled})
    endif()
    target_compile_options(${target} INTERFACE -include-pch ${precompiled})
endfunction()
