#include <cstdlib>

namespace {

// What the game shows, and asks for, differs from country to country. So all tests run in the same one, whoever starts them, and
// need no display or loudspeaker. This comes before any static object.
[[gnu::constructor(101)]] void Settle() {
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("TZ", "Etc/UTC", 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("ALSOFT_DRIVERS", "null", 1);
}

}  // namespace
