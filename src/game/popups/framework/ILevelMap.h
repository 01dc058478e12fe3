#pragma once

#include <string>

#include "game/widgets/input/UiBlocker.h"

namespace Corvex::Popup {

// What popups ask of the level map.
class ILevelMap {
public:
    virtual ~ILevelMap() = default;
    virtual bool PlayCurrentLevel() = 0;   // false: there is none to play
    virtual void SetUiBlock(bool active, UiBlocker blocker, const std::string& blockKey) = 0;
    virtual void ReloadCity() = 0;
};

}  // namespace Corvex::Popup
