#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

// Plays the game as a person would: by taps, one after another, on what tutorials point at, the buttons of popups, the tiles of
// boards and the next level on the map. He tells what he meets.
class Player {
public:
    explicit Player(std::function<void()> look) : look(std::move(look)) {}   // called before he does what he is told

    std::function<void(const std::string&)> tell;   // else he prints it
    std::function<bool()> playsOn;                  // asked on the map, once nothing else wants him
    bool startsLevels = true;                       // when one is offered; else he goes back to the map

    void Update();   // each frame

private:
    bool LeaveTitle();
    bool CloseAd();
    bool LeavePartner();
    bool FollowTutorial();
    bool PressPopup();
    bool PlayBoard();
    void StartLevel();
    static bool Tap(const Engine::SceneObject& object);   // false: it can't be seen
    void Tell(const std::string& now);

    std::function<void()> look;
    int frame = 0, pause = 0, sameTaps = 0;
    std::string told, pressed;
    std::set<std::string> tooDear;   // what led to the shop, until the next level
};
