#pragma once

#include <vector>

#include "engine/core/Event.h"
#include "game/events/tilesets/BaseTileSetItem.h"

namespace Corvex::Zuzivaz {

enum class TileSetState { None, Collecting, Collected, Selected, Locked };

// A card in the collection of tile sets. The player can select it if they own the tile set.
class PopupTileSetItem : public BaseTileSetItem {
public:
    Engine::Event<int> click;   // called with the ID of the tile set

    TileSetState GetCurrentState() const { return currentState; }
    void SetCurrentState(TileSetState state);
    bool IsClaimed() const { return currentState == TileSetState::Collected || currentState == TileSetState::Selected; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void SetDaysLeft(int days) override;

private:
    std::vector<Engine::SpriteRef> frames;   // indexed by TileSetState
    Engine::Handle<Engine::Image> frame, check;
    Engine::Handle<Engine::SceneObject> collectingGo, lockedGo;
    TileSetState currentState = TileSetState::None;
};

}  // namespace Corvex::Zuzivaz
