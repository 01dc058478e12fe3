#include "game/play/views/FaceTileView.h"

#include "engine/scene/ComponentTypes.h"
#include "game/board/model/TileModels.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

namespace {

constexpr double switchAnimationLong = 0.5;

}  // namespace

REGISTER_COMPONENT(FaceTileView)

// Templates have other names for some fields: those in quotes.
void FaceTileView::Describe(Engine::Fields& fields) {
    TileView::Describe(fields);
    LIST_FIELDS(fields, faceRenderer);
    fields("doggieFirstFaceRenderer", fallingFaceRenderer);
    LIST_FIELDS(fields, hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO, isStageEditorView, anchorImageGo);
    fields("anchorIndex", anchorText);
}

// Called once for each copy of the template. Logs a warning if its pictures are missing.
void FaceTileView::OnCreate() {
    TileView::OnCreate();
    Assert::IsNotNull(faceRenderer, "faceRenderer");
    Assert::IsNotNull(fallingFaceRenderer, "doggieFirstFaceRenderer");   // its name in the template
    // Blocked tiles can be dark. So the face has to change its color together with the tile. The other picture is only visible for
    // a moment, when a dog appears.
    coloredRenderers.push_back(faceRenderer);
}

// Shows a tile with a face, the picture by which players find matching tiles. If the tile is a booster, such as a dog, `replaced`
// is the ordinary tile that players see in its place at first.
void FaceTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    SetFaceType(model->GetTileData().faceType);
    ShowBody(ChooseBody(*model));
    ShowMarkInLevelEditor();
}

// Returns the picture of a tile without its face.
Engine::SpriteRef FaceTileView::ChooseBody(const TileModel& model) const {
    // The player has removed the matching tile with a dart. So this tile can't be matched any more. It has cracks, and breaks when
    // it is free.
    if (model.hasLostPartner) return setData->dartedSprite;
    // Players can only take most tiles if their left or right side is free. "Friendly" tiles look different, and need no free side.
    if (model.GetStoneType() == StoneType::Friendly) return setData->friendlySprite;
    return setData->faceTileSprite;
}

// In the level editor, marks tiles whose face isn't random: either the level chooses the face, or tiles with the same number get
// the same face.
void FaceTileView::ShowMarkInLevelEditor() {
    if (!anchorImageGo || !anchorText) return;
    const int index = GetTileModel()->GetAnchorIndex();
    const bool hasIndex = index != 0, hasFixedFace = faceType != FaceType::Random;
    anchorImageGo->SetActive(isStageEditorView && (hasIndex || hasFixedFace));
    anchorText->GetObject().SetActive(isStageEditorView && hasIndex);
    anchorText->SetText(std::to_string(index));
}

void FaceTileView::SetFaceType(FaceType face) {
    faceType = face;
    UpdateTileView();
}

void FaceTileView::UpdateTileView() {
    TileView::UpdateTileView();
    faceRenderer->SetSprite(IsCracked() ? nullptr : setData->GetSpriteForFaceType(faceType));
    if (IsCracked()) GetComponents().shadowRenderer->SetSprite(nullptr);
}

// Removes everything that the last level has left on this view, because it is reused on another board.
void FaceTileView::ResetTileView() {
    DestroyReplacedTile();
    ResetAnimations();
    for (const auto& effect : {hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO}) {
        if (effect) effect->SetActive(false);
    }
    GetComponents().hintRenderer->GetObject().SetActive(false);
    GetComponents().tileRenderer->SetEnabled(true);
    GetComponents().tileRenderer->GetObject().SetActive(true);
    SetCracked(false);
}

// Shows how this tile, a booster, replaces an ordinary tile. The dog ("Bunny") has an animation of its own: the ordinary tile
// shakes, its face falls off, and the dog appears.
CommandEnumerator FaceTileView::SwitchTiles() {
    if (faceType != FaceType::Bunny) {
        co_yield TileView::SwitchTiles();
        co_return;
    }
    const auto ordinaryTile = GetReplacedTile();
    const Engine::SpriteRef dog = faceRenderer->GetSprite();
    const Engine::SpriteRef oldFace = dynamic_cast<FaceTileView&>(*ordinaryTile).faceRenderer->GetSprite();

    // This tile covers the ordinary one, and has the same face until the dog appears.
    GetObject().SetActive(true);
    SetTrigger("PlayDoogie");
    fallingFaceRenderer->SetSprite(oldFace);   // the animation lets this copy of the face fall off
    faceRenderer->SetSprite(oldFace);
    ordinaryTile->SetSortingOrder(ordinaryTile->GetSortingOrder() - 1);
    co_yield Commands::WaitForSeconds(switchAnimationLong);
    faceRenderer->SetSprite(dog);
    DestroyReplacedTile();
}

}  // namespace Corvex::Zuzivaz
