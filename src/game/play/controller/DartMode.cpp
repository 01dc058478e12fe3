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

void DartMode::ExecuteDart() {
    if (executingDart) return End();
    if (!controller->GetModel()->CanExecute(SpecialType::Dart)) return;   // no tile can be hit
    StartDart(true);
    controller->GetModel()->DeselectTile();
    controller->GetView()->DeselectAllTiles();
    controller->GetHints().Interrupt();
    HighlightTilesForDart();
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartSelect);
}

void DartMode::End() {
    if (!executingDart) return;
    StartDart(false);
    EndHighlightTilesForDart();
}

void DartMode::StartDart(bool executeDart) {
    executingDart = executeDart;
    controller->GetPowerUpManager()->GetDart()->ExecuteDart(executeDart);
    controller->GetMoves().FreezeLowPossibleMatchIndication(executeDart);
}

void DartMode::HighlightTilesForDart() {
    controller->GetGameUI()->ShowDartBackground(true);
    for (const TileRef& tile : controller->GetModel()->GetDartableTiles()) {
        const auto view = controller->FindTileView(*tile);
        if (!view || IsAmong(view, modifiedSortingOrderTiles)) continue;
        controller->Enqueue(Commands::Do([this, view] {
            modifiedSortingOrderTiles.push_back(view);
            view->UpdateHighlight(false, false);
            view->Lift(GameUIManager::BaseSortingForDartTiles);
            view->ShowTileEffectDart();
        }));
    }
}

void DartMode::EndHighlightTilesForDart() {
    controller->GetGameUI()->ShowDartBackground(false);
    for (const auto& view : std::exchange(modifiedSortingOrderTiles, {})) {
        if (!view) continue;
        view->Lift(0);
        view->UpdateHighlight(view->IsBlocked(), false);
        view->EndHighlighting(false);
    }
}

bool DartMode::ThrowAt(TileView& tile) {
    GameModel& model = *controller->GetModel();
    const TilePosition position = tile.GetBounds().position;
    if (!IsAmong(tile.GetTileModel(), model.GetDartableTiles())) {
        if (!model.IsTileCompletelyCovered(position)) tile.ShowShake();
        return false;
    }
    controller->GetPowerUpManager()->SpendDart();
    controller->GetTracking().IncreasePowerUpsUsage(SpecialType::Dart);
    const DartSpecialResult result = model.SelectTileToDart(position);
    End();
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartTargetAppear);
    controller->GetPowerUps().PlaySpecialResult(result);
    if (result.boardResult) {
        controller->Enqueue(
            Commands::Do([this, board = *result.boardResult] { controller->GetMoves().PlayUpdateBoardResult(board); }));
    }
    controller->CheckGameState();
    return true;
}

void DartMode::PlayDartSpecialResult(const DartSpecialResult& result) {
    controller->UnfreezeTime();
    controller->GetGameUI()->PauseComboCounterFalldown(true);
    controller->Enqueue(Fly(result));
}

CommandLibrary::CommandEnumerator DartMode::Fly(DartSpecialResult result) {
    const CommandLibrary::Token flight = flying.Hold();
    controller->FreezeTime();
    CommandLibrary::Token timeStop(nullptr, [block = controller->BlockInput(), controller = controller](void*) {
        if (controller) Engine::Guard([&] { controller->UnfreezeTime(); }, "while resuming the time after a dart");
    });
    const bool isTeddyOrShirt = !result.matchResult;
    const auto target = controller->FindTileView(isTeddyOrShirt ? *result.teddyOrShirt : *result.matchResult->tileA);
    if (target) controller->GetGameUI()->StartDartEffect(target->GetTransform(), isTeddyOrShirt);
    co_yield Commands::WaitForSeconds(GameUIManager::dartHitsTime - flySoundDuration);
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartFly);
    co_yield Commands::WaitForSeconds(flySoundDuration);

    AudioController::GetInstance().PlayAudio(SoundEffectType::DartTileBreak);
    if (result.matchResult) Hit(result.matchResult);
    timeStop = nullptr;
    co_yield Commands::WaitForSeconds(GameUIManager::DartFallsTime);

    AudioController::GetInstance().PlayAudio(SoundEffectType::DartRemove);
    controller->GetHints().Resume();
    controller->ResumeCombo();
}

void DartMode::Hit(const MatchResultRef& match) {
    if (const auto partner = controller->FindTileView(*match->tileB)) {
        partner->SetDarted(true);
        partner->ShowDart(false);
        partner->ShowRipple();
        partner->SetShadowType(ShadowType::None);
    }
    controller->GetMoves().PlayMatchResultDart(match);
}

}  // namespace Corvex::Zuzivaz
