#pragma once

#include "game/foundation/commands/Holders.h"

namespace Corvex::Popup {

// The functions of the level map that popups need.
class ILevelMap {
public:
    virtual ~ILevelMap() = default;
    virtual bool PlayCurrentLevel() = 0;   // returns false if the next level isn't on this map, and only shows the map
    [[nodiscard]] virtual CommandLibrary::Token Lock() = 0;   // the map ignores touches while the token is held
    virtual bool IsInView() const = 0;
    virtual void ReloadCity() = 0;
    virtual bool IsMapPageSelected() const = 0;
    virtual void ShowCity() = 0;   // leads the player to their city, from another page of the menu or from the world map
    // Lets all events show their news, such as popups, once the player isn't busy. With `force` = false, only retries
    // an earlier call that had to wait.
    virtual void TryShowEvents(bool force) = 0;
    // Shows lessons or daily gifts that have become available since the player came to the map, once the player isn't busy.
    virtual void ScheduleNews() = 0;
    // Updates the dog on the map, and its button at the side. Hides the button if two offers already fill the side.
    virtual void RefreshDog() = 0;
};

}  // namespace Corvex::Popup
