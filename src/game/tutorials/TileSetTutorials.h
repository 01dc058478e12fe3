#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/tutorials/FTUEManager.h"

namespace Engine {
class Button;
}

namespace Corvex {

// Parameters of the tutorials about the tile-set event.
struct TileSetEventsFirstSessionSuccessFTUE : MapFTUE {
    const auto& GetFirst() const { return playButton; }

    Engine::Handle<Engine::Button> playButton;
};
struct TileSetEventsFirstSessionFailureFTUE : MapFTUE {
    std::function<void()> onFinish;
};
struct TileSetEventsFirstRefreshFTUE : MapFTUE {
    const auto& GetFirst() const { return refreshButton; }

    Engine::Handle<Engine::Button> refreshButton;   // free of charge while this tutorial runs
    std::function<void()> onStartAction;
    bool hasNewLevels = false;                      // set when the new tile sets are there
};

// Parameters of tutorials that lead the player to the map, and then to the button that opens their tile sets.
struct TileSetWonFTUE : MapFTUE {
    const auto& GetFirst() const { return mapButton; }

    Engine::Handle<Engine::Button> mapButton, tilesetsButton;
    bool onMapPage = false;   // set when the map is on the screen
};
struct TileSetEventsFirstTileSetOwnedFTUE : TileSetWonFTUE {};

}  // namespace Corvex
