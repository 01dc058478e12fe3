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

// Lists the fields that are set in XML files. Those in AUTHORED() have the same name there. The others have the name in quotes.
void FaceTileView::Describe(Engine::Fields& fields) {
    TileView::Describe(fields);
    AUTHORED(fields, faceRenderer);
    fields("doggieFirstFaceRenderer", fallingFaceRenderer);
    AUTHORED(fields, hintGlowGO, particleEffectGO, rayEffectGO, crackedTileEffectGO, isStageEditorView, anchorImageGo);
    fields("anchorIndex", anchorText);
}

// Reports pictures that are missing in the template. The messages contain the names that the fields have there.
void FaceTileView::OnCreate() {
    TileView::OnCreate();
    Assert::IsNotNull(faceRenderer, "faceRenderer");
    Assert::IsNotNull(fallingFaceRenderer, "doggieFirstFaceRenderer");
    coloredRenderers.push_back(faceRenderer);   // the face changes its color together with the tile, for example if it is blocked
}

void FaceTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    SetFaceType(model->GetTileData().faceType);
    if (model->hasLostPartner) {   // a dart has removed the matching tile, and cracked this one
        ShowBody(setData->dartedSprite);
    } else {
        const bool isFriendly = model->GetStoneType() == StoneType::Friendly;   // needs no free side to be taken
        ShowBody(isFriendly ? setData->friendlySprite : setData->faceTileSprite);
    }
    ShowMarkInLevelEditor();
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

// If this tile is a dog ("Bunny"), it jumps out of the tile that it replaces. At first, this tile has the face of the other one.
// When the dog appears, a copy of that face falls off.
CommandEnumerator FaceTileView::SwitchTiles() {
    if (faceType != FaceType::Bunny) {
        co_yield TileView::SwitchTiles();
        co_return;
    }
    const auto replaced = GetReplacedTile();
    const Engine::SpriteRef newFace = faceRenderer->GetSprite();
    const Engine::SpriteRef oldFace = dynamic_cast<FaceTileView&>(*replaced).faceRenderer->GetSprite();

    GetTransform().SetPosition(replaced->GetTransform().GetPosition());
    GetObject().SetActive(true);
    SetTrigger("PlayDoogie");
    fallingFaceRenderer->SetSprite(oldFace);
    faceRenderer->SetSprite(oldFace);
    replaced->SetSortingOrder(replaced->GetSortingOrder() - 1);   // behind the dog
    co_yield Commands::WaitForSeconds(switchAnimationLong);
    faceRenderer->SetSprite(newFace);
    DestroyReplacedTile();
}

}  // namespace Corvex::Zuzivaz
