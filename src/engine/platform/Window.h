#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Math.h"

struct SDL_Window;
union SDL_Event;

namespace Engine {

class Transform;

// The game's window. Runs and shows 60 frames per second, and reports the player's touches and keys to Input.
class Window {
public:
    Window(const std::string& title, std::string_view icon);   // throws if there is no display
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void Run();   // returns when the game quits

    // Called when the player closes the window. May ask the player whether to quit. Returns true to keep the window
    // open.
    std::function<bool()> asksBeforeClosing;

private:
    void HandleEvents();
    void WaitForNextFrame(double frameStart) const;
    void Handle(const SDL_Event& event);
    Vector2 FromWindow(int x, int y) const;   // converts a position of the mouse to pixels from the lower left corner
    void HandleWindow(int change);
    void HandleKey(int key, int modifiers);
    void UpdateScreenSize();
    void UpdateTextInput();
    Rect GetAreaInWindow(const Transform& object, const Transform& screen) const;
    void ShowIcon();
    int GetTouch(std::int64_t finger);   // converts SDL's finger ID to a touch ID: 0 for the first finger, as for the mouse

    SDL_Window* window = nullptr;
    void* context = nullptr;
    std::string icon;   // name of the icon's picture; empty after ShowIcon()
    Rect fieldArea;     // area of the selected text field, measured from the window's upper left corner
    std::vector<std::int64_t> fingers;   // SDL's number for each touch, or -1 if the finger was lifted
    bool isPaused = false;
    bool isInBackground = false;   // another window has the focus
    double lastEventAt = 0;
};

}  // namespace Engine
