#include "game/play/views/TileViewKinds.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "game/board/model/TileModels.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TrunkTileView.h"
#include "game/tutorials/FTUEManager.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::Vector3;

namespace {

constexpr int ordinaryWidth = 2;   // in half tiles

}  // namespace

REGISTER_COMPONENT(BlockTileView)
REGISTER_COMPONENT(GoldenTileView)
REGISTER_COMPONENT(TeddyTileView)
REGISTER_COMPONENT(LuggageTileView)

// Shows a block, an obstacle that never leaves the board.
void BlockTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    ShowBody(setData->blockTileSprite);
}

void GoldenTileView::OnCreate() {
    TileView::OnCreate();
    shinyReflect = GetComponentInChildren<ShineEffect>(true);
    Assertions::Assert::IsNotNull(shinyReflect, "shinyReflect");
}

// Shows a gold tile, over which a light moves from time to time.
void GoldenTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    ShowBody(setData->goldenTileSprite);
    const auto startShining = [this] {
        const bool hasPicture = GetComponents().tileRenderer->GetSprite() != nullptr;   // the tile set may lack this picture
        shinyReflect->SetEnabled(hasPicture);
    };
    const float delay = Engine::Random::Range(0.01f, 3.0f);   // different for each tile, so that they don't shine at the same time
    Commands::RunOn(Commands::Delayed(delay, startShining), *this);
}

// Shows a teddy, which leaves the board as soon as it is free. Some teddies are larger than other tiles.
void TeddyTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    const bool isBig = GetBounds().size.width > ordinaryWidth;
    ShowBody(isBig ? setData->bigTeddyTileSprite : setData->teddyTileSprite);
}

void TeddyTileView::SetBounds(const TileBounds& newBounds) {
    TileView::SetBounds(newBounds);
    if (newBounds.size.width > ordinaryWidth) ShowBody(setData->bigTeddyTileSprite);
}

// A teddy leaves the board as soon as it is free. It wiggles, grows and vanishes.
CommandEnumerator TeddyTileView::ShowTeddyEffect() {
    SetSortingOrder(GameView::MatchingSortingOrderOffset);
    co_yield Commands::PlayAudio(SoundEffectType::TeddyFreed);

    constexpr struct { float degrees, scale; } wiggles[] = {{-15, 1.1f}, {30, 1.2f}, {-30, 1.3f}, {15, 1.4f}};
    for (const auto [degrees, scale] : wiggles) {
        co_yield Commands::Parallel(
            Commands::RotateBy(*this, Engine::FromEuler({0, 0, degrees}), 0.1, Ease::InOutSin(), /*isLocalSpace=*/true),
            Commands::ScaleBy(*this, scale, 0.1, Ease::InOutSin()));
    }
    co_yield Commands::Parallel(Commands::AlphaTo(GetComponents().tileRenderer, 0, 0.1, Ease::InOutSin()),
                                Commands::ScaleTo(*this, 0, 0.1, Ease::InOutSin()));
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::ReleasedTeddy);
    GetObject().SetActive(false);
}

// Shows a piece of luggage, which flies into a trunk when it is free. Its color decides which trunks it fits.
void LuggageTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    const LuggageType color = model->As<LuggageTileModel>()->GetLuggageType();
    ShowBody(setData->GetSpriteForLuggageType(color));
}

void LuggageTileView::SetBlocked(bool blocked, bool animated) {
    GetComponents().envelopeRenderers.SetSealed(blocked);
    UpdateDimming(/*blocked=*/true, animated);   // players can't take luggage
}

// Free luggage flies into an open trunk. The trunk then shows it among its items, and this tile disappears.
CommandEnumerator LuggageTileView::ShowLuggageEffect(Handle<TrunkTileView> targetTrunk) {
    const Vector3 trunkPlace = targetTrunk->GetTransform().GetPosition();
    const Vector3 middle = (GetTransform().GetPosition() + trunkPlace) * 0.5f;
    SetSortingOrder(GameView::MatchingSortingOrderOffset);
    co_yield Commands::PlayAudio(SoundEffectType::TeddyFreed);
    co_yield Commands::Parallel(Commands::ScaleBy(*this, 1.5f, 0.25, Ease::OutSin()),
                                Commands::MoveTo(*this, middle, 0.25, Ease::InOutSin()));
    co_yield Commands::Parallel(Commands::ScaleBy(*this, 0, 0.15, Ease::InQuart()),
                                Commands::MoveTo(*this, trunkPlace, 0.15, Ease::InSin()));

    targetTrunk->AddItem(GetComponents().tileRenderer->GetSprite());
    const Vector3 trunkScale = ScaleForBounds(targetTrunk->GetLayoutBounds());
    co_yield Commands::ScaleBy(targetTrunk, 0.9f, 0.05, Ease::InOutSin());
    co_yield Commands::ScaleBy(targetTrunk, 1.1f, 0.01, Ease::InOutSin());
    co_yield Commands::ScaleTo(targetTrunk, trunkScale, 0.05, Ease::InOutSin());
    GetObject().SetActive(false);
}

}  // namespace Corvex::Zuzivaz
