#pragma once

#include "engine/text/Text.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// View of an ordinary tile, or of a dog. FaceTilePool keeps these views for the next level.
class FaceTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile) override;
    void ResetTileView();   // prepares the view for reuse on another board

    FaceType GetFaceType() const { return faceType; }
    void SetFaceType(FaceType face);
    void SetActiveFace(bool active) { faceRenderer->SetAlpha(active ? 1 : 0); }   // false hides the picture on the tile
    void UpdateTileView() override;

    CommandEnumerator SwitchTiles() override;   // dogs jump out of the old tile

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowAnchor();

    Handle<Engine::SpriteRenderer> faceRenderer;
    Handle<Engine::SpriteRenderer> doggieFirstFaceRenderer;
    Handle<Engine::SceneObject> hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO;
    FaceType faceType = FaceType::Random;

    // --- Only for the level editor, which marks tiles that get the same face
    bool isStageEditorView = false;
    Handle<Engine::SceneObject> anchorImageGo;
    Handle<Engine::Text> anchorIndex;
};

}  // namespace Corvex::Zuzivaz
