// Simulates touches in any program that uses SDL. Preload this library:
//
//     export FINGER="0.5,0.7 0.5,0.9"
//     LD_PRELOAD=build/release/tests/libfinger.so build/release/lantern-harbor
//
// FINGER lists places as fractions of the screen's size, from its upper left. They are touched one after another, with pauses of
// half a second. After the last place, the list starts again.
#include <SDL.h>
#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>

namespace {

constexpr Uint32 pause = 500, duration = 80;   // milliseconds

void Touch(Uint32 type, const char*& at) {
    SDL_Event event = {};
    event.type = type;
    int read = 0;
    if (std::sscanf(at, "%f,%f %n", &event.tfinger.x, &event.tfinger.y, &read) < 2) return;
    if (type == SDL_FINGERUP) at += read;
    SDL_PushEvent(&event);
}

}  // namespace

extern "C" int SDL_PollEvent(SDL_Event* event) {
    static const auto poll = reinterpret_cast<int (*)(SDL_Event*)>(dlsym(RTLD_NEXT, "SDL_PollEvent"));
    static const char* const places = std::getenv("FINGER");
    static const char* at = places;
    static Uint32 next = 0;
    static bool isDown = false;
    if (places && SDL_GetTicks() >= next) {
        if (!*at) at = places;
        Touch(isDown ? SDL_FINGERUP : SDL_FINGERDOWN, at);
        isDown = !isDown;
        next = SDL_GetTicks() + (isDown ? duration : pause);
    }
    return poll(event);
}
