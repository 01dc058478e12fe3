#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Math.h"

struct SDL_Window;
union SDL_Event;

namespace Engine {

// The game's window. It runs the frames at 60 a second, shows them, and hands over what the player does.
class Window {
public:
    Window(const std::string& title, std::string_view icon);   // a picture's address; throws if there is no display
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void Run();   // until the game quits

    std::function<bool()> asksBeforeClosing;   // whether something has asked him just now, and the window stays

private:
    void Handle(const SDL_Event& event);
    void HandleWindow(int change);
    void HandleKey(int key, int modifiers);
    void FollowSize();
    void FollowField();
    void ShowIcon();
    int GetTouch(std::int64_t finger);   // 0 for the first one down, as for the mouse

    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::string icon;   // until it is shown
    Rect fieldArea;     // in the window, from its upper left
    std::vector<std::int64_t> fingers;   // by touch; -1 where one was lifted
    bool isPaused = false;
    bool isAside = false;   // another window has his attention
    double heardAt = 0;   // the last event
    bool isShortcut = false;   // the key that he holds down: foreign keyboards also have a letter for it
};

}  // namespace Engine
