#include "game/play/views/FaceTilePool.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/play/views/FaceTileView.h"

namespace Corvex::Zuzivaz {

using Engine::Handle;

REGISTER_COMPONENT(FaceTilePool)

void FaceTilePool::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, faceTileTemplate, faceTileParent);
}

void FaceTilePool::OnCreate() {
    for (int i = 0; i < defaultTileCount; ++i) cachedTiles.push_back(MakeTile());
}

Handle<FaceTileView> FaceTilePool::MakeTile() {
    FaceTileView& view = Engine::SceneObject::Instantiate(faceTileTemplate, faceTileParent.Get());
    view.GetObject().SetActive(false);
    view.SetCached(true);   // so that boards return the view instead of destroying it
    return view;
}

// Returns the view with this index, and creates it if necessary. There is only one board at a time. It counts the views that it
// takes from the pool, so it never takes the same one twice.
TileView& FaceTilePool::GetTile(int index) {
    const int poolSize = static_cast<int>(cachedTiles.size());
    if (index >= poolSize) {
        index = poolSize;
        cachedTiles.emplace_back();
    }
    if (!cachedTiles[index]) cachedTiles[index] = MakeTile();

    // The last level may have changed the view, so it gets its initial state.
    FaceTileView& view = *cachedTiles[index];
    view.ShowFace(true);
    view.GetTransform().SetEuler({0, 0, 0});
    view.GetTransform().SetPosition({0, 0, 0});
    view.EnableClick();
    view.SetSortingOrder(1);
    view.SetSortingLayer("Default");
    return view;
}

// Called when a board disappears. Its tiles are kept for the next board, which is faster than creating new ones. So this function
// hides them, and undoes everything that has changed during the level.
void FaceTilePool::ReturnTiles(const std::vector<Handle<TileView>>& faceTiles) {
    for (const auto& tile : faceTiles) {
        auto* view = dynamic_cast<FaceTileView*>(tile.Get());
        if (!view) continue;
        view->GetTransform().SetParent(faceTileParent.Get());
        view->SetMarkedAsDestroyed(false);   // the tile was marked if it left the board, for example in a match
        // The tile may be dark, because it was blocked. Its pictures may also have faded out, which SetColor() doesn't notice.
        view->SetColor(Engine::Color::White());
        for (const auto& renderer : view->GetRenderers()) renderer->SetColor(Engine::Color::White());
        view->ResetTileView();   // ends all animations
        view->GetObject().SetActive(false);
    }
}

}  // namespace Corvex::Zuzivaz
