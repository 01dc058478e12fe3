# One precompiled header of system and library headers for all checkouts, named by what went into it. CMake's own
# precompiled headers lie in each build folder, so that ccache never finds an object of another checkout.
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    set(header ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
    file(READ ${header} text)
    string(TOUPPER "${CMAKE_BUILD_TYPE}" type)
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${type}}")
    get_target_property(folders PkgConfig::packages INTERFACE_INCLUDE_DIRECTORIES)
    list(TRANSFORM folders PREPEND "-isystem")
    # What the headers instantiate is compiled here, once, instead of in every file: half a second each.
    set(options -x c++-header -Xclang -fno-pch-timestamp -fpch-instantiate-templates)
    set(ingredients "${text}${flags}${folders}${options}${CMAKE_CXX_COMPILER}${CMAKE_CXX_COMPILER_VERSION}")

    # An update of the system changes headers, and gives them dates in the past.
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${folders} -x c++-header -M ${header}
        OUTPUT_VARIABLE rule COMMAND_ERROR_IS_FATAL ANY)
    string(REGEX MATCHALL "/[^ \n]+" parts "${rule}")
    foreach(part ${parts})
        file(REAL_PATH ${part} part)
        file(SHA256 ${part} content)
        string(APPEND ingredients ${content})
        list(APPEND files ${part})
    endforeach()
    list(REMOVE_DUPLICATES files)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})
    if(EXISTS /var/lib/dpkg/status)
        set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS /var/lib/dpkg/status)
    endif()

    string(SHA256 hash "${ingredients}")
    string(SUBSTRING ${hash} 0 16 hash)
    set(precompiled ${cache}/${hash}.pch)
    if(NOT EXISTS ${precompiled})
        file(MAKE_DIRECTORY ${cache})
        configure_file(${header} ${cache}/${hash}.h COPYONLY)
        string(RANDOM suffix)
        execute_process(
            COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${folders} ${options} ${cache}/${hash}.h -o ${precompiled}.${suffix}
            COMMAND_ERROR_IS_FATAL ANY)
        file(RENAME ${precompiled}.${suffix} ${precompiled})
    endif()
    add_compile_options(-include-pch ${precompiled})
else()
    add_compile_options(-include ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)
endif()
