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

// Called when the player uses the undo button. The two tiles of their latest match return to the board, and the player loses the
// points for it.
void UndoStack::ExecuteUndo() {
    Assert::IsTrue(CanUndo(), "a match to undo");
    if (!CanUndo()) return;
    const MatchResultRef match = savedMatches.back();
    savedMatches.pop_back();

    controller->GetTracking().CountUndoUsedInARow();   // for analytics
    MovePlayback& moves = controller->GetMoves();
    moves.ReduceDisplayedScore(match->score);
    UndoSideEffects(match->updateBoardResult);   // for example, the match may have opened a trunk
    PutBack(match->tileA);
    PutBack(match->tileB);

    GameModel& model = *controller->GetModel();
    model.UpdateTileNeighbours();   // the returned tiles block others again
    model.DeselectTile();   // the returned tiles may block the selected one
    controller->GetView()->DeselectAllTiles();
    moves.UpdateAllViews();

    UpdateButton(/*doAnimation=*/false);   // the button shows the match that can be undone next
    ShowUndo(match);                       // the tiles fly back from the button
    moves.UpdatePossibleMatches();
    // Quick matches raise the combo, a factor for the score. A combo tile keeps it at its maximum for a fixed time.
    ComboCounterModel& combo = model.GetComboCounterModel();
    const bool isComboFixed = combo.IsInSpecialMode();
    if (!isComboFixed) {
        controller->GetGameUI()->UpdateComboCounter(combo.ApplyUndoOnCombo(), /*includeSound=*/true, /*volume=*/1);
    }
    controller->IncreaseProgress(ChallengeType::Matches, -1);   // the match doesn't count for daily tasks any more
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

// Called when the player undoes a match. The match may have set other tiles free: teddies and cracked tiles then leave the board,
// trunks open, and free luggage is packed into them. Full trunks leave the board, too. This function undoes all of that.
void UndoStack::UndoSideEffects(const UpdateBoardResult& result) {
    for (const auto& teddy : result.freeTeddyResults) BringBackTeddy(teddy);
    // These two lines must stay in this order. If the match had opened a trunk and also filled it, the trunk must return closed.
    for (const auto& openedTrunk : result.openedTrunkResults) CloseTrunkAgain(openedTrunk);
    for (const auto& fullTrunk : result.finishedTrunkResults) BringBackFullTrunk(fullTrunk);
    for (const auto& luggage : result.packedLuggageResults) UnpackLuggage(luggage);
    for (const auto& crackedTile : result.freeDartedResults) BringBackCrackedTile(crackedTile);
}

// Brings back a teddy that had become free, and had therefore left the board by itself.
void UndoStack::BringBackTeddy(const FreeTeddyResult& result) {
    controller->IncreaseProgress(ChallengeType::Teddies, -1);
    PutBackWithUsualLook(result.tile);
    // PutBackWithUsualLook() has set the scale to 1, but teddies can be larger than other tiles.
    if (const auto view = controller->FindTileView(*result.tile)) {
        view->GetTransform().SetLocalScale(TileView::ScaleForBounds(view->GetBounds()));
    }
    controller->GetMoves().ReduceDisplayedScore(result.score);
}

// Brings back a tile that a dart had cracked earlier. It had left the board when it became free.
void UndoStack::BringBackCrackedTile(const FreeDartResult& result) {
    PutBackWithUsualLook(result.tile);
    if (const auto view = controller->FindTileView(*result.tile)) view->ShowCracks(/*wasHidden=*/true);
}

void UndoStack::CloseTrunkAgain(const TrunkResult& result) {
    result.tile->As<TrunkTileModel>()->isOpen = false;
    if (const auto view = controller->FindTileView<TrunkTileView>(*result.tile)) view->CloseTrunk();
}

// Called when the player undoes a match after which this trunk left the board, because there was no more luggage for it. Brings the
// trunk back.
void UndoStack::BringBackFullTrunk(const TrunkResult& result) {
    controller->IncreaseProgress(ChallengeType::Trunks, -1);   // the trunk doesn't count for the player's daily tasks any more
    PutBackWithUsualLook(result.tile);
    const auto view = controller->FindTileView<TrunkTileView>(*result.tile);
    const bool wasOpenBeforeMatch = result.tile->As<TrunkTileModel>()->isOpen;   // CloseTrunkAgain() has reset it if necessary
    if (view && wasOpenBeforeMatch) view->OpenTrunk();
    controller->GetMoves().ReduceDisplayedScore(result.score);
}

// Takes luggage out of a trunk, and puts it back on the board.
void UndoStack::UnpackLuggage(const PackedLuggageResult& result) {
    PutBackWithUsualLook(result.tile);
    controller->GetMoves().ReduceDisplayedScore(result.score);
    if (const auto trunk = controller->FindTileView<TrunkTileView>(*result.trunk.tile)) trunk->RemoveLastItem();
}

// Returns a tile to the board that had left it by itself, for example a teddy. An animation has faded or shrunk the tile when it
// left, so this also restores its color and size.
void UndoStack::PutBackWithUsualLook(const TileRef& tile) {
    if (const auto view = controller->FindTileView(*tile)) {
        view->SetColor(TileView::ColorNormal);
        view->UpdateColor();   // necessary if only the tile's pictures have faded: SetColor() then sees no change, and does nothing
        view->GetTransform().SetLocalScale({1, 1, 1});
    }
    PutBack(tile);
}

// Returns a tile to the board, in the model and on the screen.
void UndoStack::PutBack(const TileRef& tile) {
    GameModel& model = *controller->GetModel();
    model.AddTile(tile);
    model.RestoreGoals(*tile);   // the player has to clear the tile again
    tile->Reset();   // the tile no longer counts as cleared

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
