#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

// The map of a city's levels. It is still to come: this is what popups ask of it.
class LevelMapBehaviour : public Engine::Component {
public:
    void SetUiBlock(bool active, Popup::UiBlocker blocker, const std::string& blockKey) {
        Zuzivaz::DragDetector::SetActiveBlock(active, blocker);
    }
    bool PlayCurrentLevel() { return false; }
    void ReloadCity() {}
};

}  // namespace Corvex
