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

// Starts a hint, and highlights its first group of tiles.
void Hints::StartHint(const HintSpecialResult& result) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::SpecialHint);
    hint = result;
    // CanUse() returns false if there is nothing left to highlight.
    if (controller->CanUse(SpecialType::Hint)) HighlightNextGroup();
}

// A hint highlights a group of matching tiles. When the player has made a match, it highlights another group, until it has shown a
// certain number of groups. Called when the hint begins, and after each match.
void Hints::HighlightNextGroup() {
    const TileList previousGroup = EndHighlighting();
    const bool isHintOver = hint.remainingHighlights < 1;
    if (isHintOver) {
        groupToResume.clear();
        return;
    }
    // If there is no other group now, nothing is highlighted until a later move. After a bomb or a storm, the hint goes on with the
    // previous group if the player can still take its tiles.
    if (!previousGroup.empty()) groupToResume = previousGroup;
    TileList nextGroup = ChooseGroup(previousGroup);
    if (nextGroup.empty()) return;
    --hint.remainingHighlights;
    HighlightTiles(std::move(nextGroup));
}

// Chooses tiles that a hint can highlight. The result is empty if there are none.
TileList Hints::ChooseGroup(const TileList& previousGroup) const {
    const GameModel& model = *controller->GetModel();
    const auto& requiredFaces = hint.requiredFaceTypesToHint;   // only set by tutorials about certain faces
    if (requiredFaces.empty()) return model.RequestRandomGroupOfHintableTiles(/*currentlyHintedTiles=*/previousGroup);
    const TileList group = model.RequestGroupOfHintableTiles(requiredFaces);
    const bool canBeMatched = group.size() >= 2;
    return canBeMatched ? group : TileList();
}

// Called after each match of a bomb, a storm or a dart. Stops highlighting tiles until ResumeAfterSpecial() or ResumeAfterDart().
void Hints::PauseHint() {
    const TileList group = EndHighlighting();
    if (!group.empty()) groupToResume = group;   // `group` is empty if an earlier match has already paused the hint
}

// Called after the last match of a bomb or a storm. Highlights the same tiles as before. If one of them is gone or blocked now,
// highlights the next group instead.
void Hints::ResumeAfterSpecial() {
    if (!groupToResume.empty() && AreAllFree(groupToResume)) {
        HighlightTiles(groupToResume);
    } else {
        HighlightNextGroup();
    }
}

// Called when the player has taken a special tile that makes no matches. If they are using a hint, it may have highlighted this
// tile, because no match was possible. Unless tiles are highlighted that they can still take, highlights the next group.
void Hints::ContinueAfterSpecialTile() {
    const bool isStillHelping = !currentHighlightedTiles.empty() && AreAllFree(currentHighlightedTiles);
    if (!isStillHelping) HighlightNextGroup();
}

// Returns true if the player can still take all these tiles: none has left the board, and none is blocked.
bool Hints::AreAllFree(const TileList& tiles) const {
    const TileList& onBoard = controller->GetModel()->GetAvailableTiles();
    return std::ranges::all_of(tiles, [&](const TileRef& tile) {
        return !tile->IsBlocked() && std::ranges::find(onBoard, tile) != onBoard.end();
    });
}

// The highlight appears when all earlier moves have been shown.
void Hints::HighlightTiles(TileList tiles) {
    currentHighlightedTiles = std::move(tiles);
    for (const TileRef& tile : currentHighlightedTiles) {
        controller->Enqueue(Commands::Do([controller = controller, tile] {
            if (const auto view = controller->FindTileView(*tile)) view->ShowTileEffect(TileView::HintTileEffect);
        }));
    }
}

// Ends the highlight of the current tiles when all earlier moves have been shown, and returns these tiles. The highlight fades out,
// unless `skipFading` is true.
TileList Hints::EndHighlighting(bool skipFading) {
    const TileList tiles = std::exchange(currentHighlightedTiles, {});
    for (const TileRef& tile : tiles) {
        controller->Enqueue(Commands::Do([controller = controller, tile, skipFading] {
            if (const auto view = controller->FindTileView(*tile)) view->EndHighlighting(/*forced=*/skipFading);
        }));
    }
    return tiles;
}

// A hint highlights groups of matching tiles, one after another. `tiles` is the group that was highlighted before the player made a
// match. Now they have undone this match, so the same group is highlighted again. If `tiles` is empty, nothing is highlighted any
// more: the match may have set the current group free, and then the player can't take it now.
void Hints::ShowAgain(const TileList& tiles) {
    if (!AreAllFree(tiles)) return;   // the player couldn't take these tiles now
    const bool endsAnotherGroup = !currentHighlightedTiles.empty();
    if (endsAnotherGroup) ++hint.remainingHighlights;   // the player hasn't used that group yet, so the hint will show one more
    EndHighlighting();
    HighlightTiles(tiles);
}

// The tiles stop glowing, but stay the current ones, because the player may put the dart away.
void Hints::InterruptForDart() { currentHighlightedTiles = EndHighlighting(/*skipFading=*/true); }

void Hints::ResumeAfterDart() {
    if (currentHighlightedTiles.empty()) return ResumeAfterSpecial();   // the dart has made a match, which has paused the hint
    HighlightTiles(currentHighlightedTiles);
}

// In the first levels, players get a free hint if they haven't made a match for 8 seconds. MovePlayback restarts the
// timer after each match.
void Hints::UpdateFreeHint(float deltaTime) {
    const int levelNumber = controller->GetCurrentLevel()->absoluteLevelNumber;
    const bool isFreeHintLevel = std::ranges::count(FreeHintAbsoluteLevelNumbers, levelNumber) > 0;
    if (!isFreeHintLevel || controller->GetModel()->GetGameState() != GameState::Ongoing) return;
    if (!currentHighlightedTiles.empty()) return;
    freeHintTimer += deltaTime;
    if (freeHintTimer < FreeHintTimerSeconds) return;
    freeHintTimer = 0;
    StartHint({.remainingHighlights = 1});   // highlights one group of matching tiles
}

// Lets the button for a hint wobble if the player hasn't made a match or used a power-up for 15 seconds.
void Hints::UpdateWobble(float deltaTime) {
    hintWobbleTimer += deltaTime;
    if (hintWobbleTimer < HintWobbleTriggerSeconds) return;
    hintWobbleTimer = 0;
    controller->GetPowerUpManager()->HighlightPowerup(SpecialType::Hint);
}

}  // namespace Corvex::Zuzivaz
