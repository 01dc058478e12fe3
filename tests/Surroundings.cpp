#include <cstdlib>

namespace {

// Runs all tests and tools/draw with the same language and time zone, because the game differs between countries, and without the
// saved state of services. SDL and OpenAL get drivers that need no display or loudspeaker. The priority makes this run before any
// static object is created.
[[gnu::constructor(101)]] void SetEnvironment() {
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("TZ", "Etc/UTC", 1);
    unsetenv("LANTERN_HARBOR_SERVICES");
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("ALSOFT_DRIVERS", "null", 1);
}

}  // namespace
