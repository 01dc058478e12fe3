#include "game/play/controller/DartMode.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "game/audio/AudioController.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/commands/Commands.h"
#include "game/play/GameController.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/LevelTracking.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/controller/UndoStack.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

namespace {

constexpr float flySoundDuration = 0.3f;   // the sound starts this many seconds before the dart hits

template <class T>
bool IsAmong(const T& value, const std::vector<T>& list) {
    return std::ranges::find(list, value) != list.end();
}

}  // namespace

// The dart is a power-up that removes a tile. Called when the player taps its button. They can then tap the tile that they want to
// hit, or tap the button again to put the dart away.
void DartMode::ToggleAiming() {
    if (isAiming) return End();
    const bool canHitAnyTile = controller->GetModel()->CanExecute(SpecialType::Dart);
    if (!canHitAnyTile) return;
    SetAiming(true);
    // Only the tiles that the dart can hit should stand out now. So this ends the player's selection and interrupts their hint.
    controller->GetModel()->DeselectTile();
    controller->GetView()->DeselectAllTiles();
    controller->GetHints().InterruptForDart();
    HighlightTargets();
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartSelect);
}

void DartMode::End() {
    if (!isAiming) return;
    SetAiming(false);
    EndHighlightingTargets();
    controller->GetHints().ResumeAfterDart();
}

void DartMode::SetAiming(bool isOn) {
    isAiming = isOn;
    controller->GetPowerUpManager()->GetDart()->SetAiming(isOn);
    controller->GetMoves().FreezeLowMatchWarning(isOn);
}

// Called when the player begins to aim a dart. Darkens the board, except for the tiles that the dart can hit.
void DartMode::HighlightTargets() {
    controller->GetGameUI()->ShowDartBackground(true);   // a dark picture above all other tiles
    for (const TileRef& tile : controller->GetModel()->GetDartableTiles()) {
        const auto view = controller->FindTileView(*tile);
        if (!view) continue;
        // If the player was using a hint, the queue already contains commands that end its highlights. These commands would remove
        // the dart's highlights, too. So the new highlights have to wait in the same queue.
        controller->Enqueue(Commands::Do([this, view] {
            highlightedTargets.push_back(view);
            view->UpdateDimming(/*blocked=*/false, /*animated=*/false);   // a dart also hits blocked tiles, so don't dim them
            view->Lift(GameUIManager::BaseSortingForDartTiles);           // draws the tile above the dark picture
            view->ShowDartTarget();
        }));
    }
}

// Called when the player has thrown the dart or put it away. Shows all tiles as they were before.
void DartMode::EndHighlightingTargets() {
    controller->GetGameUI()->ShowDartBackground(false);   // the dark picture behind the tiles that the dart could hit
    const auto targets = std::exchange(highlightedTargets, {});
    for (const auto& view : targets) {
        if (!view) continue;
        view->Lift(0);   // draws the tile among the others again
        // Blocked tiles are only dimmed if the player has a certain booster, the flashlight.
        view->UpdateDimming(view->IsBlocked(), /*animated=*/false);
        view->EndHighlighting(/*forced=*/false);
    }
}

// Called when the player aims a dart and taps a tile. Returns false if the dart can't hit this tile. The player can then tap
// another one.
bool DartMode::ThrowAt(TileView& tile) {
    GameModel& model = *controller->GetModel();
    const TilePosition position = tile.GetBounds().position;
    const bool canHitTile = IsAmong(tile.GetTileModel(), model.GetDartableTiles());
    if (!canHitTile) {
        const bool isVisible = !model.IsTileCompletelyCovered(position);
        if (isVisible) tile.ShowShake();
        return false;
    }
    controller->GetPowerUpManager()->SpendDart();
    controller->GetTracking().IncreasePowerUpsUsage(SpecialType::Dart);   // for analytics
    const DartSpecialResult result = model.HitTileWithDart(position);
    SetAiming(false);
    EndHighlightingTargets();
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartTargetAppear);
    controller->GetPowerUps().PlaySpecialResult(result);   // lets the dart fly
    // Only set if the dart has hit a teddy or luggage. These tiles leave the board without a matching tile.
    if (result.boardResult) {
        controller->Enqueue(
            Commands::Do([this, board = *result.boardResult] { controller->GetMoves().PlayUpdateBoardResult(board); }));
    }
    controller->CheckGameState();
    return true;
}

void DartMode::PlayDartSpecialResult(const DartSpecialResult& result) {
    controller->UnfreezeTime();
    controller->GetGameUI()->PauseComboCounterFalldown(true);   // until ResumeCombo() is called at the end of Fly()
    controller->Enqueue(Fly(result));
}

// While a dart is flying, the level's time stands still, and taps on tiles are ignored. Both end with the returned token.
CommandLibrary::Token DartMode::FreezeTimeAndInput() {
    struct Freeze {
        ~Freeze() {
            if (controller) Engine::Guard([this] { controller->UnfreezeTime(); }, "while resuming the time after a dart");
        }
        Engine::Handle<GameController> controller;
        CommandLibrary::Token inputBlock;
    };
    controller->FreezeTime();
    return std::make_shared<Freeze>(controller, controller->BlockInput());
}

// Shows how a dart flies to a tile, hits it, and falls down. `result` tells which tiles then leave the board.
CommandLibrary::CommandEnumerator DartMode::Fly(DartSpecialResult result) {
    const CommandLibrary::Token flight = flying.Hold();   // IsPlaying() returns true until this function ends
    CommandLibrary::Token timeAndInputFreeze = FreezeTimeAndInput();
    const bool isTeddyOrLuggage = !result.matchResult;   // all other tiles leave the board together with a matching tile
    const auto target = controller->FindTileView(isTeddyOrLuggage ? *result.teddyOrLuggage : *result.matchResult->tileA);
    if (target) controller->GetGameUI()->StartDartEffect(target->GetTransform(), isTeddyOrLuggage);
    // The sound of the flight ends when the dart hits.
    co_yield Commands::WaitForSeconds(GameUIManager::dartHitsTime - flySoundDuration);
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartFly);
    co_yield Commands::WaitForSeconds(flySoundDuration);

    AudioController::GetInstance().PlayAudio(SoundEffectType::DartTileBreak);
    if (!isTeddyOrLuggage) ShowMatchOfDart(result.matchResult);   // ThrowAt() lets a teddy or luggage leave the board
    timeAndInputFreeze = nullptr;   // the player can go on while the dart falls
    co_yield Commands::WaitForSeconds(GameUIManager::DartFallsTime);

    AudioController::GetInstance().PlayAudio(SoundEffectType::DartRemove);
    controller->GetHints().ResumeAfterDart();
    controller->ResumeCombo();
}

// A dart hits one tile, but tiles leave the board in pairs. So the dart also cracks a second tile with the same face (tileB),
// wherever it is on the board.
void DartMode::ShowMatchOfDart(const MatchResultRef& match) {
    if (const auto otherTile = controller->FindTileView(*match->tileB)) {
        otherTile->SetCracked(true);
        otherTile->ShowCracks(/*wasHidden=*/false);
        otherTile->ShowRipple();
        otherTile->SetShadowType(ShadowType::None);   // cracked tiles have no shadow
    }
    controller->GetMoves().PlayMatchResultDart(match);
}

}  // namespace Corvex::Zuzivaz
