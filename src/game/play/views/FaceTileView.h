#pragma once

#include "engine/text/Text.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// View of an ordinary tile, or of a dog. FaceTilePool keeps these views for the next level.
class FaceTileView : public TileView {
public:
    using TileView::Init;
    void Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) override;
    void ResetTileView();   // prepares the view for reuse on another board

    FaceType GetFaceType() const { return faceType; }
    void SetFaceType(FaceType face);
    void ShowFace(bool isShown) { faceRenderer->SetAlpha(isShown ? 1 : 0); }   // the picture on the tile
    void UpdateTileView() override;

    CommandEnumerator SwitchTiles() override;   // dogs jump out of the old tile

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::SpriteRef ChooseBody(const TileModel& model) const;
    void ShowMarkInLevelEditor();

    Handle<Engine::SpriteRenderer> faceRenderer;
    Handle<Engine::SpriteRenderer> fallingFaceRenderer;   // a copy of the face, which falls off when a dog appears
    Handle<Engine::SceneObject> hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO;
    FaceType faceType = FaceType::Random;

    // --- Only for the level editor, which marks tiles that get the same face
    bool isStageEditorView = false;
    Handle<Engine::SceneObject> anchorImageGo;
    Handle<Engine::Text> anchorText;
};

}  // namespace Corvex::Zuzivaz
