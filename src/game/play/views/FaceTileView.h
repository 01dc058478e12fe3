#pragma once

#include "engine/text/Text.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// An ordinary tile, or the dog. There are many, so a pool keeps them from level to level.
class FaceTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile) override;
    void ResetTileView();   // as if it had never been on a board

    FaceType GetFaceType() const { return faceType; }
    void SetFaceType(FaceType face);
    void SetActiveFace(bool active) { faceRenderer->SetAlpha(active ? 1 : 0); }   // or an empty tile
    void UpdateTileView() override;

    CommandEnumerator SwitchTiles() override;   // the dog jumps out of the old tile

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowAnchor();

    Handle<Engine::SpriteRenderer> faceRenderer;
    Handle<Engine::SpriteRenderer> doggieFirstFaceRenderer;
    Handle<Engine::SceneObject> hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO;
    FaceType faceType = FaceType::Random;

    // The level maker shows which tiles are dealt the same face.
    bool isStageEditorView = false;
    Handle<Engine::SceneObject> anchorImageGo;
    Handle<Engine::Text> anchorIndex;
};

}  // namespace Corvex::Zuzivaz
