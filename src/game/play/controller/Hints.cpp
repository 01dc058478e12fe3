#include "game/play/controller/Hints.h"

#include <algorithm>
#include <array>

#include "game/audio/AudioController.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/commands/Commands.h"
#include "game/play/GameController.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

namespace {

constexpr float FreeHintTimerSeconds = 8;
constexpr float HintWobbleTriggerSeconds = 15;
constexpr std::array FreeHintAbsoluteLevelNumbers = {2, 3};

}  // namespace

void Hints::PlayHintSpecialResult(const HintSpecialResult& result) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::SpecialHint);
    hintSpecialResult = result;
    // CanUse() returns false if there is nothing left to highlight.
    if (controller->CanUse(SpecialType::Hint)) UpdateHint(false);
}

void Hints::UpdateHint(bool bySpecial) {
    const TileList ended = EndHighlightingOfCurrentTiles(true, false);
    if (!ended.empty()) copyOfCurrentlyHighlightedTiles = ended;
    if (bySpecial) return;

    if (hintSpecialResult.remainingHighlights < 1) {
        copyOfCurrentlyHighlightedTiles.clear();
        return;
    }
    const GameModel& model = *controller->GetModel();
    const auto& requiredFaces = hintSpecialResult.requiredFaceTypesToHint;
    TileList group = requiredFaces.empty() ? model.RequestRandomGroupOfHintableTiles(ended)
                                           : model.RequestGroupOfHintableTiles(requiredFaces);
    const std::size_t fewest = requiredFaces.empty() ? 1 : 2;   // a special tile can be taken alone, a face can't
    if (group.size() < fewest) return;
    --hintSpecialResult.remainingHighlights;
    HighlightTiles(std::move(group));
}

void Hints::UpdateAfterSpecial() {
    if (!copyOfCurrentlyHighlightedTiles.empty() && AreAllThere(copyOfCurrentlyHighlightedTiles)) {
        HighlightTiles(copyOfCurrentlyHighlightedTiles);
    } else {
        UpdateHint(false);
    }
}

bool Hints::AreAllThere(const TileList& tiles) const {
    const TileList& onBoard = controller->GetModel()->GetAvailableTiles();
    return std::ranges::all_of(tiles, [&](const TileRef& tile) {
        return !tile->IsBlocked() && std::ranges::find(onBoard, tile) != onBoard.end();
    });
}

void Hints::HighlightTiles(TileList tiles) {
    currentHighlightedTiles = std::move(tiles);
    for (const TileRef& tile : currentHighlightedTiles) {
        controller->Enqueue(Commands::Do([controller = controller, tile] {
            if (const auto view = controller->FindTileView(*tile)) view->ShowTileEffect(TileView::HintTileEffect);
        }));
    }
}

TileList Hints::EndHighlightingOfCurrentTiles(bool showAnimation, bool forceEnd) {
    const TileList ended = std::exchange(currentHighlightedTiles, {});
    if (!showAnimation) return ended;
    for (const TileRef& tile : ended) {
        controller->Enqueue(Commands::Do([controller = controller, tile, forceEnd] {
            if (const auto view = controller->FindTileView(*tile)) view->EndHighlighting(forceEnd);
        }));
    }
    return ended;
}

void Hints::ShowAgain(const TileList& tiles) {
    if (!AreAllThere(tiles)) return;
    if (!currentHighlightedTiles.empty()) ++hintSpecialResult.remainingHighlights;
    EndHighlightingOfCurrentTiles(true, false);
    HighlightTiles(tiles);
}

void Hints::Interrupt() {
    remainingHighlightAfterDart = hintSpecialResult.remainingHighlights > 0;
    EndHighlightingOfCurrentTiles(true, true);
    copyOfCurrentlyHighlightedTiles.clear();
}

void Hints::Resume() {
    if (std::exchange(remainingHighlightAfterDart, false)) PlayHintSpecialResult({.remainingHighlights = 1});
}

void Hints::UpdateFreeHint(float deltaTime) {
    const int levelNumber = controller->GetCurrentLevel()->absoluteLevelNumber;
    const bool isFreeHintLevel = std::ranges::count(FreeHintAbsoluteLevelNumbers, levelNumber) > 0;
    if (!isFreeHintLevel || controller->GetModel()->GetGameState() != GameState::Ongoing) return;
    if (!currentHighlightedTiles.empty()) return;
    freeHintTimer += deltaTime;
    if (freeHintTimer < FreeHintTimerSeconds) return;
    freeHintTimer = 0;
    PlayHintSpecialResult({.remainingHighlights = 1});
}

void Hints::UpdateWobble(float deltaTime) {
    hintWobbleTimer += deltaTime;
    if (hintWobbleTimer < HintWobbleTriggerSeconds) return;
    hintWobbleTimer = 0;
    controller->GetPowerUpManager()->HighlightPowerup(SpecialType::Hint);
}

}  // namespace Corvex::Zuzivaz
