#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/tutorials/FTUEManager.h"

namespace Engine {
class Button;
}

namespace Corvex {

// What the tutorials of the tile-set event are handed.
struct TileSetEventsFirstSessionSuccessFTUE : MapFTUE {
    const auto& GetFirst() const { return playButton; }

    Engine::Handle<Engine::Button> playButton;
};
struct TileSetEventsFirstSessionFailureFTUE : MapFTUE {
    std::function<void()> onFinish;
};
struct TileSetEventsFirstRefreshFTUE : MapFTUE {
    const auto& GetFirst() const { return refreshButton; }

    Engine::Handle<Engine::Button> refreshButton;   // free for as long as it runs
    std::function<void()> onStartAction;
    bool onRefresh = false;                         // the new tile sets are there
};

// They lead to the map, and to its button with the tile sets.
struct TileSetWonFTUE : MapFTUE {
    const auto& GetFirst() const { return mapButton; }

    Engine::Handle<Engine::Button> mapButton, tilesetsButton;
    bool onMapPage = false;                         // the player has come there
};
struct TileSetEventsFirstTileSetOwnedFTUE : TileSetWonFTUE {};

}  // namespace Corvex
