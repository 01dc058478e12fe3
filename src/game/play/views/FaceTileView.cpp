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

void FaceTileView::Describe(Engine::Fields& fields) {
    TileView::Describe(fields);
    AUTHORED(fields, faceRenderer, doggieFirstFaceRenderer, hintGlowGO, particleEffectGO, rayEffectGO,
             crackedTileEffectGO, isStageEditorView, anchorImageGo, anchorIndex);
}

void FaceTileView::OnCreate() {
    TileView::OnCreate();
    Assert::IsNotNull(faceRenderer, "faceRenderer");
    Assert::IsNotNull(doggieFirstFaceRenderer, "doggieFirstFaceRenderer");
    coloredRenderers.push_back(faceRenderer);
}

void FaceTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> oldTile) {
    TileView::Init(tileSet, model, oldTile);
    SetFaceType(model->GetTileData().faceType);
    if (model->isDarted) {
        ShowBody(setData->dartedSprite);
    } else {
        const bool isFriendly = model->GetStoneType() == StoneType::Friendly;   // needs no free side to be taken
        ShowBody(isFriendly ? setData->friendlySprite : setData->faceTileSprite);
    }
    if (anchorImageGo && anchorIndex) ShowAnchor();
}

// In the level editor, marks tiles whose face isn't random: either the level chooses the face, or tiles with the same number get
// the same face.
void FaceTileView::ShowAnchor() {
    const int index = GetTileModel()->GetAnchorIndex();
    const bool hasIndex = index != 0, hasFixedFace = faceType != FaceType::Random;
    anchorImageGo->SetActive(isStageEditorView && (hasIndex || hasFixedFace));
    anchorIndex->GetObject().SetActive(isStageEditorView && hasIndex);
    anchorIndex->SetText(std::to_string(index));
}

void FaceTileView::SetFaceType(FaceType face) {
    faceType = face;
    UpdateTileView();
}

void FaceTileView::UpdateTileView() {
    TileView::UpdateTileView();
    faceRenderer->SetSprite(IsDarted() ? nullptr : setData->GetSpriteForFaceType(faceType));
    if (IsDarted()) GetComponents().shadowRenderer->SetSprite(nullptr);
}

// Removes everything that the last level has left on this view, because it is reused on another board.
void FaceTileView::ResetTileView() {
    DestroyOldTile();
    ResetAnimations();
    for (const auto& effect : {hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO}) {
        if (effect) effect->SetActive(false);
    }
    GetComponents().hintRenderer->GetObject().SetActive(false);
    GetComponents().tileRenderer->SetEnabled(true);
    GetComponents().tileRenderer->GetObject().SetActive(true);
    SetDarted(false);
}

// If this tile is a dog ("Bunny"), it jumps out of the tile that it replaces. That tile's face is visible until then.
CommandEnumerator FaceTileView::SwitchTiles() {
    if (faceType != FaceType::Bunny) {
        co_yield TileView::SwitchTiles();
        co_return;
    }
    const auto old = GetOldTileView();
    const Engine::SpriteRef newFace = faceRenderer->GetSprite();
    const Engine::SpriteRef oldFace = dynamic_cast<FaceTileView&>(*old).faceRenderer->GetSprite();

    GetTransform().SetPosition(old->GetTransform().GetPosition());
    GetObject().SetActive(true);
    SetTrigger("PlayDoogie");
    doggieFirstFaceRenderer->SetSprite(oldFace);
    faceRenderer->SetSprite(oldFace);
    old->SetSortingOrder(old->GetSortingOrder() - 1);   // behind the dog
    co_yield Commands::WaitForSeconds(switchAnimationLong);
    faceRenderer->SetSprite(newFace);
    DestroyOldTile();
}

}  // namespace Corvex::Zuzivaz
