#include <cstdlib>

namespace {

// Sets the same language and time zone for all tests and for tools/draw, because the game differs between countries. Also makes
// sure that they don't use the developer's own saved data. SDL and OpenAL get drivers that need no display or loudspeaker. The
// priority makes this run before any static object is created.
[[gnu::constructor(101)]] void SetEnvironment() {
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("TZ", "Etc/UTC", 1);
    unsetenv("LANTERN_HARBOR_SERVICES");
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("ALSOFT_DRIVERS", "null", 1);
}

}  // namespace
