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
    string(SHA256 hash "${text}${flags}${folders}${options}${CMAKE_CXX_COMPILER}${CMAKE_CXX_COMPILER_VERSION}")
    string(SUBSTRING ${hash} 0 16 hash)

    if(DEFINED ENV{XDG_CACHE_HOME})
        set(cache $ENV{XDG_CACHE_HOME}/lantern-harbor)
    else()
        set(cache $ENV{HOME}/.cache/lantern-harbor)
    endif()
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
