#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace Corvex::Zuzivaz {

class FaceTileView;
class TileView;

// Views of face tiles, which are many and slow to make. Who builds a board takes them by number, from 0, and activates
// them; afterwards it gives them back.
class FaceTilePool : public Engine::Component {
public:
    TileView& GetObjectPoolTile(int counter);
    void ResetFaceTile(const std::vector<Engine::Handle<TileView>>& faceTiles);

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
