// The part of GameView for effects on the whole board.
#include <algorithm>

#include "engine/animation/Animator.h"
#include "game/foundation/commands/Commands.h"
#include "game/play/GameController.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/TimeEffects.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using Engine::Handle;
using Engine::SceneObject;

// The level waits for `callback`, so this function and ReplaceToBoosterTilesAnimation() call it even after an error.
void GameView::ShowHighlightEffect(std::function<void()> callback) {
    Commands::RunOn(Commands::Try(HighlightRoutine(callback), callback), *this);
}

// Moves the light of a flashlight over the board. Free tiles shine, and blocked tiles are dimmed from now on.
CommandEnumerator GameView::HighlightRoutine(std::function<void()> callback) {
    areBlockedTilesDimmed = true;
    const CommandLibrary::Token cameraUse = gameController->GetGameUI()->UseEffectsCamera();   // this camera draws the light
    for (const auto& animator : {flashlightBaseAnimator, flashlightBackgroundAnimator}) {
        if (animator) animator->SetTrigger("Play");
    }
    CommandList tileEffects;
    for (const auto& tile : GetTilesInPlay()) {
        if (!tile->IsCracked()) tileEffects.push_back(tile->PlayFlashlightEffect());
    }
    co_yield Commands::Parallel(std::move(tileEffects));
    if (callback) callback();
}

// Players can take boosters into a level, such as bombs. They are tiles that replace some of the ordinary tiles. Shows this after
// all tiles have landed on the board, and then calls `callback`.
void GameView::ReplaceToBoosterTilesAnimation(std::function<void()> callback) {
    CommandList switches;
    for (int i = 0; i < std::ssize(boosterTiles); ++i) {
        switches.push_back(SwitchToBooster(boosterTiles[i], i));   // waits a moment longer for each booster
    }
    const auto switchAll = Commands::Try(Commands::Parallel(std::move(switches)));   // even after an error, `callback` is called
    const auto callBack = Commands::Do([callback] {
        if (callback) callback();
    });
    Commands::RunOn(Commands::Sequence(switchAll, callBack), *this);
}

// Players can take boosters into a level, such as bombs. At first, they see an ordinary tile in the place of each booster. Replaces
// this tile with `tile`, the booster. One booster after another appears: `boosterIndex` is 0 for the first one.
CommandEnumerator GameView::SwitchToBooster(Handle<TileView> tile, int boosterIndex) {
    constexpr double interval = 0.1;   // in seconds
    co_yield Commands::WaitForSeconds((boosterIndex + 1) * interval);
    const bool isOrdinaryTileLeft = tile && tile->GetReplacedTile();   // in a tutorial, the player may have already taken it
    if (!isOrdinaryTileLeft) co_return;
    co_yield tile->SwitchTiles();
    // There are several sounds, so that the first boosters don't all sound the same.
    co_yield Commands::PlayAudio(SoundEffectType::BoosterSpawn, /*pitch=*/1, /*index=*/boosterIndex, /*volume=*/0.8f);
    if (!specialTileParticles) co_return;
    specialTileParticles->GetTransform().SetPosition(tile->GetTransform().GetPosition());
    specialTileParticles->Emit(30);
}

void GameView::ShowBombTilesWave() {
    for (const auto& tile : GetTilesInPlay()) tile->ShowBombWave(TileDistanceToCenter(tile->GetBounds().position));
}

// Before a shuffle, all tiles fly off the screen, those of the highest layer first.
void GameView::MoveOutTiles() {
    Views leaving = GetTilesInPlay();
    std::ranges::stable_sort(leaving, {}, [](const auto& tile) { return -tile->GetBounds().position.z; });
    for (int i = 0; i < std::ssize(leaving); ++i) leaving[i]->ShowMoveOut(i);
}

// The lid of an open trunk is a picture of its own. Adds it to the trunk at this position, unless it is already there.
void GameView::PlaceLid(TilePosition position) {
    const auto tile = (*this)[position];
    if (!tile || tile->GetUpperLayerTransform()) return;
    SceneObject& lid = SceneObject::Instantiate(*trunkLidTemplate, &GetTransform());
    lid.GetComponent<Engine::SpriteRenderer>()->SetSprite(tileSetData->trunkLidSprite);
    lid.GetTransform().SetPosition(tile->GetTransform().GetPosition());
    tile->SetUpperLayerTransform(lid.GetTransform());
}

void GameView::ShowTimeEffect(float secs, GameUIManager& gameUi) {
    TimeEffect& effect = SceneObject::Instantiate(timeEffectTemplate, GetTransform().GetParent());
    effect.Prepare(secs, gameUi);
}

}  // namespace Corvex::Zuzivaz
