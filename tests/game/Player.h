#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

// Plays the game by taps, like a person: follows tutorials, presses the buttons of popups, plays boards, and starts the next level
// on the map. Reports what is on the screen.
class Player {
public:
    explicit Player(std::function<void()> look) : look(std::move(look)) {}   // `look` is called before each step of a tutorial

    std::function<void(const std::string&)> tell;   // receives the reports; if it is empty, they are printed
    std::function<bool()> playsOn;                  // called before each level; if it returns false, the player stays on the map
    bool startsLevels = true;                       // false: closes the popup of a level instead of starting it

    void Update();   // call before each frame

private:
    bool LeaveTitle();
    bool CloseAd();
    bool LeavePartner();
    bool FollowTutorial();
    bool PressPopup();
    bool PlayBoard();
    void StartLevel();
    bool Tap(const Engine::SceneObject& object);   // returns false if the object isn't visible
    void Tell(const std::string& now);

    std::function<void()> look;
    int frame = 0, pause = 0, sameTaps = 0;
    int nextTapFrame = 0;   // by then, the game has handled the last tap
    std::string lastMessage, pressed;
    std::set<std::string> tooExpensive;   // buttons that led to the shop; not pressed again before the next level
};
