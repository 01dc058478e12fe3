#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Corvex::Zuzivaz {

class FaceTileView;
class TileView;

// Keeps the views of face tiles for reuse, because there are many of them and they are slow to create. To build a board,
// call GetTile() with 0, 1, 2 and so on, and activate the views that it returns. When the board is removed, call ReturnTiles().
class FaceTilePool : public Engine::Component {
public:
    TileView& GetTile(int index);   // creates the view if the pool doesn't have that many
    void ReturnTiles(const std::vector<Engine::Handle<TileView>>& faceTiles);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static constexpr int defaultTileCount = 152;

    Engine::Handle<FaceTileView> MakeTile();

    Engine::Handle<FaceTileView> faceTileTemplate;
    Engine::Handle<Engine::Transform> faceTileParent;
    std::vector<Engine::Handle<FaceTileView>> cachedTiles;
};

}  // namespace Corvex::Zuzivaz
