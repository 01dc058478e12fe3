#include "game/play/views/FaceTilePool.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/play/views/FaceTileView.h"

namespace Corvex::Zuzivaz {

using Engine::Handle;

REGISTER_COMPONENT(FaceTilePool)

void FaceTilePool::Describe(Engine::Fields& fields) {
    AUTHORED(fields, faceTileTemplate, faceTileParent);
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

// Returns an inactive view in its initial state. Adds a view to the pool if `index` is too high, and replaces destroyed views.
TileView& FaceTilePool::GetTile(int index) {
    if (index >= static_cast<int>(cachedTiles.size())) {
        index = static_cast<int>(cachedTiles.size());
        cachedTiles.emplace_back();
    }
    if (!cachedTiles[index]) cachedTiles[index] = MakeTile();

    FaceTileView& view = *cachedTiles[index];
    view.ShowFace(true);
    view.GetTransform().SetEuler({0, 0, 0});
    view.GetTransform().SetPosition({0, 0, 0});
    view.EnableClick();
    view.SetSortingOrder(1);
    view.SetSortingLayer("Default");
    return view;
}

// Hides views whose board was removed, and undoes what effects may have changed.
void FaceTilePool::ReturnTiles(const std::vector<Handle<TileView>>& faceTiles) {
    for (const auto& tile : faceTiles) {
        auto* view = dynamic_cast<FaceTileView*>(tile.Get());
        if (!view) continue;
        view->GetTransform().SetParent(faceTileParent.Get());
        view->SetMarkedAsDestroyed(false);
        for (const auto& renderer : view->GetRenderers()) renderer->SetColor(Engine::Color::White());
        view->SetColor(Engine::Color::White());
        view->ResetTileView();
        view->GetObject().SetActive(false);
    }
}

}  // namespace Corvex::Zuzivaz
