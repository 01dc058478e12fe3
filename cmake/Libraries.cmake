find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(packages REQUIRED IMPORTED_TARGET
    sdl2 glesv2 pangocairo pangoft2 openal sndfile pugixml libcurl openssl zlib libzstd sqlite3 icu-uc icu-i18n fmt)

add_library(libraries INTERFACE)
target_link_libraries(libraries INTERFACE PkgConfig::packages Threads::Threads)

# Ignore the packages' own compile options. ICU's would change the language standard, and SDL's define a macro that -pthread
# already defines.
set_target_properties(PkgConfig::packages PROPERTIES INTERFACE_COMPILE_OPTIONS "")
