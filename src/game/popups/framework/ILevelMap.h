#pragma once

#include "game/foundation/commands/Holders.h"

namespace Corvex::Popup {

// What popups ask of the level map.
class ILevelMap {
public:
    virtual ~ILevelMap() = default;
    virtual bool PlayCurrentLevel() = 0;   // false: there is none to play
    [[nodiscard]] virtual CommandLibrary::Token Lock() = 0;   // it takes no touches until that has gone
    virtual bool IsInView() const = 0;
    virtual void ReloadCity() = 0;
    virtual bool IsMapPageSelected() const = 0;
    virtual void TryShowEvents(bool force) = 0;   // gives each of them its turn again, as soon as it is free
    virtual void TryShowLatecomers() = 0;         // the same for what may have begun meanwhile: a lesson, the gift of the day
    virtual void RefreshDog() = 0;                // the buttons around it have moved
};

}  // namespace Corvex::Popup
