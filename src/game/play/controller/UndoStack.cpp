#include "game/play/controller/UndoStack.h"

#include <algorithm>

#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/LevelTracking.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/MatchEffect.h"
#include "game/play/views/TrunkTileView.h"
#include "game/tutorials/UndoAvailability.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

namespace {

constexpr float indicationDelay = 0.33f;

}  // namespace

// Called when the player's match has been shown. From now on, they can undo it.
void UndoStack::Save(const MatchResultRef& match) {
    controller->GetTracking().ResetUndoCountInARow();
    // Something that can't be undone, such as a shuffle, has removed all earlier matches from matchesInFlight.
    const bool canStillBeUndone = std::ranges::find(matchesInFlight, match) != matchesInFlight.end();
    if (canStillBeUndone) savedMatches.push_back(match);
}

bool UndoStack::HasButton() const { return UndoAvailability::IsUndoAvailable(*controller->GetCurrentLevel()); }

void UndoStack::LetTilesFlyToButton(MatchEffectData& match) const {
    if (HasButton()) match.undoButtonPosition = controller->GetPowerUpManager()->GetUndo()->GetTilesMiddle();
}

void UndoStack::UpdateButtonAfter(MatchEffectData& match) const {
    if (!HasButton()) return;
    match.onUndoButtonChange.push_back([self = Engine::Hold(this)] { self->UpdateButton(/*doAnimation=*/true); });
}

// Shows the tiles of the match that can be undone next on the undo button. Disables the button if there is no such match.
void UndoStack::UpdateButton(bool doAnimation) const {
    const bool isEnabled = !savedMatches.empty();
    controller->GetPowerUpManager()->UpdateUndoEnabled(isEnabled, doAnimation,
                                                       isEnabled ? controller->GetTileSet() : nullptr,
                                                       isEnabled ? savedMatches.back() : nullptr);
}

// Called after everything that can't be undone, for example a shuffle. Earlier matches can't be undone any more, either.
void UndoStack::SetUndoUnavailable() {
    controller->GetTracking().ResetUndoCountInARow();
    savedMatches.clear();
    matchesInFlight.clear();
    UpdateButton(/*doAnimation=*/true);
}

// Undoes the latest match: its tiles and everything that has left the board because of it return, and the player loses the score.
void UndoStack::ExecuteUndo() {
    Assert::IsTrue(CanUndo(), "a match to undo");
    if (!CanUndo()) return;
    const MatchResultRef match = savedMatches.back();
    savedMatches.pop_back();

    controller->GetTracking().CountUndoUsedInARow();
    MovePlayback& moves = controller->GetMoves();
    moves.ReduceDisplayedScore(match->score);
    UndoUpdateBoardResult(match->updateBoardResult);
    PutBack(match->tileA);
    PutBack(match->tileB);

    GameModel& model = *controller->GetModel();
    model.UpdateTileNeighbours();
    model.DeselectTile();
    controller->GetView()->DeselectAllTiles();
    moves.UpdateAllViews();

    UpdateButton(/*doAnimation=*/false);
    ShowUndo(match);
    moves.UpdatePossibleMatches();
    ComboCounterModel& combo = model.GetComboCounterModel();
    if (!combo.IsInSpecialMode()) {   // after a combo tile, the multiplier stays at its maximum for a fixed time
        controller->GetGameUI()->UpdateComboCounter(combo.ApplyUndoOnCombo(), /*includeSound=*/true, /*volume=*/1);
    }
    controller->IncreaseProgress(ChallengeType::Matches, -1);
}

// Shows how the matched tiles fly from the undo button back to their places.
void UndoStack::ShowUndo(const MatchResultRef& match) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::UndoTapBoosterEffect);
    controller->MakeMatchEffect().ShowMatch(
        {
            .gameController = controller,
            .tileA = controller->FindTileView(*match->tileA),
            .tileB = controller->FindTileView(*match->tileB),
            .score = match->score,
            .undoButtonPosition = controller->GetPowerUpManager()->GetUndo()->GetTilesMiddle(),
            .isUndoing = true,
            .onTilesAreBack = {[self = Engine::Hold(this), match] { self->OnTilesAreBack(*match); }},
        },
        /*canBeUndone=*/true);   // has no effect, because isUndoing is true
}

// When players undo a match, its two tiles fly from the undo button back to the board. Called when they have reached their places.
void UndoStack::OnTilesAreBack(const MatchResult& match) {
    for (const auto& tile : {match.tileA, match.tileB}) {
        if (const auto view = controller->FindTileView(*tile)) view->ShowShadowSlowly();   // flying tiles have no shadow
    }
    controller->GetView()->UpdateTileSortingOrder();   // while they were flying, the tiles were drawn above all others
    // If the player had used a hint before the match, the same tiles are highlighted again.
    const auto& tilesHighlightedBefore = match.updateBoardResult.tilesHighlightedBefore;
    if (tilesHighlightedBefore) controller->GetHints().ShowAgain(*tilesHighlightedBefore);
    // The tutorial about the dart needs a tile that a dart can hit. There may have been none until now.
    controller->GetPowerUpManager()->TryStartDartFTUE(*controller->GetCurrentLevel());

    const bool canUndoAnotherMatch = !savedMatches.empty();
    if (!canUndoAnotherMatch) return;
    // The tiles of that match now appear on the undo button, with a sound.
    AudioController::GetInstance().PlayAudioDelayed(SoundEffectType::UndoLastMatchIndicationAppearEffect, indicationDelay);
}

// Undoes what a match has changed besides removing its own two tiles. A trunk opens when nothing covers it any more, and leaves the
// board when all its luggage is packed. If a match has caused both, the opening must be undone first. Otherwise, the trunk would
// return to the board open.
void UndoStack::UndoUpdateBoardResult(const UpdateBoardResult& result) {
    for (const auto& teddy : result.freeTeddyResults) UndoFreeTeddyResult(teddy);
    for (const auto& trunk : result.openedTrunkResults) UndoOpenTrunkResult(trunk);
    for (const auto& trunk : result.finishedTrunkResults) UndoCloseTrunkResult(trunk);   // brings a packed trunk back
    for (const auto& luggage : result.packedLuggageResults) UndoPackLuggageResult(luggage);
    for (const auto& crackedTile : result.freeDartedResults) UndoFreeDartedResult(crackedTile);
}

// Brings back a teddy that had become free, and had therefore left the board by itself.
void UndoStack::UndoFreeTeddyResult(const FreeTeddyResult& result) {
    controller->IncreaseProgress(ChallengeType::Teddies, -1);
    PutBackWithUsualLook(result.tile);
    if (const auto view = controller->FindTileView(*result.tile)) {   // teddies can be larger than other tiles
        view->GetTransform().SetLocalScale(TileView::ScaleForBounds(view->GetBounds()));
    }
    controller->GetMoves().ReduceDisplayedScore(result.score);
}

void UndoStack::UndoFreeDartedResult(const FreeDartResult& result) {
    PutBackWithUsualLook(result.tile);
    if (const auto view = controller->FindTileView(*result.tile)) view->ShowCracks(/*wasHidden=*/true);
}

void UndoStack::UndoOpenTrunkResult(const TrunkResult& result) {
    result.tile->As<TrunkTileModel>()->isOpen = false;
    if (const auto view = controller->FindTileView<TrunkTileView>(*result.tile)) view->CloseTrunk();
}

// Brings back a trunk that was full, and had therefore left the board. The trunk returns open, so that the player can pack luggage
// into it again. But if the undone match had also opened the trunk, it returns closed.
void UndoStack::UndoCloseTrunkResult(const TrunkResult& result) {
    controller->IncreaseProgress(ChallengeType::Trunks, -1);
    PutBackWithUsualLook(result.tile);
    const auto view = controller->FindTileView<TrunkTileView>(*result.tile);
    const bool wasOpenBeforeMatch = result.tile->As<TrunkTileModel>()->isOpen;   // UndoOpenTrunkResult() may have reset it
    if (view && wasOpenBeforeMatch) view->OpenTrunk();
    controller->GetMoves().ReduceDisplayedScore(result.score);
}

void UndoStack::UndoPackLuggageResult(const PackedLuggageResult& result) {
    PutBackWithUsualLook(result.tile);
    controller->GetMoves().ReduceDisplayedScore(result.score);
    if (const auto trunk = controller->FindTileView<TrunkTileView>(*result.trunk.tile)) trunk->RemoveLastItem();
}

// For tiles that have left the board by themselves. Their effects may have tinted or shrunk them.
void UndoStack::PutBackWithUsualLook(const TileRef& tile) {
    if (const auto view = controller->FindTileView(*tile)) {
        view->SetColor(TileView::ColorNormal);
        view->UpdateColor();   // SetColor() ignores a color that hasn't changed, but effects fade the pictures directly
        view->GetTransform().SetLocalScale({1, 1, 1});
    }
    PutBack(tile);
}

// Returns a tile to the board, in the model and on the screen.
void UndoStack::PutBack(const TileRef& tile) {
    GameModel& model = *controller->GetModel();
    model.AddTile(tile);
    model.RestoreGoals(*tile);   // the player has to clear the tile again
    tile->Reset();

    const auto view = controller->FindTileView(*tile);
    if (!view) return;
    view->SetMarkedAsDestroyed(false);
    view->EndHighlighting(/*forced=*/false);
    view->EnableClick();
    view->SetSortingLayer("Default");
    view->GetObject().SetActive(true);
    view->ReturnToPlace();
    view->UpdateWatermark();
}

}  // namespace Corvex::Zuzivaz
