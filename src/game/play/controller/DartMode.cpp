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

// Called when the player taps the dart's button. The first tap highlights the tiles that the dart can hit. The player then taps
// one of them, or taps the button again to put the dart away.
void DartMode::ToggleAiming() {
    if (isAiming) return End();
    if (!controller->GetModel()->CanExecute(SpecialType::Dart)) return;   // no tile can be hit
    SetAiming(true);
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
}

void DartMode::SetAiming(bool isOn) {
    isAiming = isOn;
    controller->GetPowerUpManager()->GetDart()->SetAiming(isOn);
    controller->GetMoves().FreezeLowMatchWarning(isOn);
}

// Darkens the board, except for the tiles that the dart can hit.
void DartMode::HighlightTargets() {
    controller->GetGameUI()->ShowDartBackground(true);
    for (const TileRef& tile : controller->GetModel()->GetDartableTiles()) {
        const auto view = controller->FindTileView(*tile);
        if (!view) continue;
        // If a hint was visible, the queue already contains the commands that end it. They would also remove the marker of the
        // dart's targets, so it has to be added after them.
        controller->Enqueue(Commands::Do([this, view] {
            highlightedTargets.push_back(view);
            view->UpdateDimming(/*blocked=*/false, /*animated=*/false);   // a dart also hits blocked tiles, so don't dim them
            view->Lift(GameUIManager::BaseSortingForDartTiles);
            view->ShowDartTarget();
        }));
    }
}

// Shows all tiles as they were before the player began to aim.
void DartMode::EndHighlightingTargets() {
    controller->GetGameUI()->ShowDartBackground(false);
    const auto targets = std::exchange(highlightedTargets, {});
    for (const auto& view : targets) {
        if (!view) continue;
        view->Lift(0);
        // Only dims the tile if the player has the flashlight, a booster that dims all blocked tiles.
        view->UpdateDimming(view->IsBlocked(), /*animated=*/false);
        view->EndHighlighting(/*forced=*/false);   // removes the marker of the dart's targets
    }
}

// Called when the player taps a tile while aiming. Returns false if the dart can't hit this tile. The player can then choose
// another one.
bool DartMode::ThrowAt(TileView& tile) {
    GameModel& model = *controller->GetModel();
    const TilePosition position = tile.GetBounds().position;
    if (!IsAmong(tile.GetTileModel(), model.GetDartableTiles())) {
        if (!model.IsTileCompletelyCovered(position)) tile.ShowShake();
        return false;
    }
    controller->GetPowerUpManager()->SpendDart();
    controller->GetTracking().IncreasePowerUpsUsage(SpecialType::Dart);
    const DartSpecialResult result = model.HitTileWithDart(position);
    End();
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartTargetAppear);
    controller->GetPowerUps().PlaySpecialResult(result);
    if (result.boardResult) {   // the dart has hit a teddy or luggage, which leaves the board at once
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

// Freezes the level's time and ignores taps on tiles until the returned token is destroyed.
CommandLibrary::Token DartMode::FreezeTimeAndInput() {
    controller->FreezeTime();
    // The token calls this function when it is destroyed. The function owns `inputBlock`, so taps are ignored until then.
    return CommandLibrary::Token(nullptr, [inputBlock = controller->BlockInput(), controller = controller](void*) {
        if (controller) Engine::Guard([&] { controller->UnfreezeTime(); }, "while resuming the time after a dart");
    });
}

// Shows how the dart flies to a tile, hits it, and falls down. `result` tells which tiles the dart removes.
CommandLibrary::CommandEnumerator DartMode::Fly(DartSpecialResult result) {
    const CommandLibrary::Token flight = flying.Hold();   // IsPlaying() returns true until this coroutine ends
    CommandLibrary::Token timeAndInputFreeze = FreezeTimeAndInput();   // until the dart hits
    const bool isTeddyOrLuggage = !result.matchResult;   // these tiles need no matching tile to leave the board
    const auto target = controller->FindTileView(isTeddyOrLuggage ? *result.teddyOrLuggage : *result.matchResult->tileA);
    if (target) controller->GetGameUI()->StartDartEffect(target->GetTransform(), isTeddyOrLuggage);
    co_yield Commands::WaitForSeconds(GameUIManager::dartHitsTime - flySoundDuration);
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartFly);
    co_yield Commands::WaitForSeconds(flySoundDuration);

    AudioController::GetInstance().PlayAudio(SoundEffectType::DartTileBreak);
    if (result.matchResult) ShowMatchOfDart(result.matchResult);   // ThrowAt() lets a teddy or luggage leave the board
    timeAndInputFreeze = nullptr;
    co_yield Commands::WaitForSeconds(GameUIManager::DartFallsTime);

    AudioController::GetInstance().PlayAudio(SoundEffectType::DartRemove);
    controller->GetHints().ResumeAfterDart();
    controller->ResumeCombo();
}

// Called when the dart hits a tile that belongs to a pair. First cracks the other tile of the pair (tileB), wherever it is on the
// board. Then shows how the pair leaves the board.
void DartMode::ShowMatchOfDart(const MatchResultRef& match) {
    if (const auto otherTile = controller->FindTileView(*match->tileB)) {
        otherTile->SetCracked(true);
        otherTile->ShowCracks(/*wasHidden=*/false);
        otherTile->ShowRipple();
        otherTile->SetShadowType(ShadowType::None);
    }
    controller->GetMoves().PlayMatchResultDart(match);
}

}  // namespace Corvex::Zuzivaz
