#include "game/play/controller/MovePlayback.h"

#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/controller/UndoStack.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PossibleMatchIndicator.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/MatchEffect.h"
#include "game/play/views/SpecialTileView.h"
#include "game/play/views/TileViewKinds.h"
#include "game/play/views/TrunkTileView.h"
#include "game/tutorials/FTUEManager.h"
#include "game/words/ChallengeType.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

class PossibleMatchFTUE;

namespace Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

namespace {

constexpr double delayBeforeTeddies = 0.5, delayBeforeLuggage = 0.5;
constexpr int openTrunkDepth = 5;   // in layers, including the luggage in the trunk

bool HasPlayedPossibleMatchFTUE() { return FTUEManager::GetInstance()->HasPlayedFTUE<PossibleMatchFTUE>(); }

}  // namespace

void MovePlayback::PlayTileResult(const TapResult& result) {
    std::visit([this](const auto& played) { PlayResult(played); }, result);
}

void MovePlayback::PlayResult(const DeselectTileResult& result) {
    if (const auto view = controller->FindTileView(*result.tile)) view->ShowDeselect();
}

void MovePlayback::PlayResult(const SelectTileResult& result) {
    if (result.tileToDeselect) PlayResult(*result.tileToDeselect);
    if (const auto view = controller->FindTileView(*result.tile)) view->ShowSelect();
}

// Shows how a special tile leaves the board after a tap, what that changes on the board, and then the tile's effect.
void MovePlayback::PlayResult(const SpecialTileResult& result) {
    controller->GetHints().RestartWobbleTimer();
    if (std::holds_alternative<HintSpecialResult>(result.specialResult)) controller->StepFTUE(FTUEGameState::HintTile);

    const auto view = controller->FindTileView<SpecialTileView>(*result.tile);
    if (view) {
        view->SetMarkedAsDestroyed(true);
        view->DisableClick();
        controller->Enqueue(Commands::Routine([this, view] { return view->ShowSpecialEffect(controller->GetGameUI()); }));
    }
    controller->Enqueue(Commands::Do([this, result] {
        PlayUpdateBoardResult(result.updateResultFromTile);
        controller->GetPowerUps().PlaySpecialResult(result.specialResult);
        const bool makesMatches = std::holds_alternative<BombSpecialResult>(result.specialResult);
        if (!makesMatches) controller->GetHints().ContinueAfterSpecialTile();   // otherwise, it resumes after the last match
    }));
}

void MovePlayback::PlayResult(const MatchTileResult& result) {
    controller->GetHints().RestartWobbleTimer();
    controller->GetHints().RestartFreeHintTimer();
    PlayMatchResult(result.matchResult);
}

// Shows a match: two tiles with the same face leave the board. `result` tells what else the match has changed. `bySpecial` is empty
// if the player has made the match. Otherwise, it describes the bomb or the storm that has made it.
void MovePlayback::PlayMatchResult(const MatchResultRef& result, const std::optional<BySpecial>& bySpecial) {
    const bool isByPlayer = !bySpecial;
    PlayUpdateComboCounter(result->comboCount, /*includeSound=*/true);
    AddDisplayedScore(result->score);

    const auto tileA = controller->FindTileView(*result->tileA), tileB = controller->FindTileView(*result->tileB);
    if (!tileA || !tileB) return;   // after an error, RebuildBoard() may have already removed the tiles from the screen
    for (const auto& tile : {tileA, tileB}) tile->SetMarkedAsDestroyed(true);
    PlayUpdateBoardResult(result->updateBoardResult);   // for example, other tiles may be free now
    if (isByPlayer) {
        tileB->ShowSelect();                          // the player has already selected tileA
        controller->GetUndo().MarkAsFlying(result);   // the player can't undo matches while their tiles are flying
        const bool mustPlayerWait = controller->IsShowingMoves();   // for example until a teddy has left
        if (mustPlayerWait) {   // their combo waits, too
            controller->GetGameUI()->PauseComboCounterFalldown(true);
            controller->ResumeCombo();   // takes effect when all these moves have been shown
        }
    }
    for (const auto& tile : {tileA, tileB}) {
        tile->EndHighlighting(/*forced=*/true);
        tile->DisableClick();
    }
    CountMatch(*result);   // for the player's daily tasks

    MatchEffectData data{.gameController = controller, .tileA = tileA, .tileB = tileB, .score = result->score,
                         .combo = result->comboCount.multiplier};
    AddCallbacks(data, result, isByPlayer);
    ShowMatchEffect(std::move(data), bySpecial);

    // If the player is using a hint, it highlights other tiles after each of their matches. A bomb or a storm makes many matches,
    // so the hint only goes on after the last of them.
    if (isByPlayer) {
        controller->GetHints().HighlightNextGroup();
    } else {
        controller->GetHints().PauseHint();
    }
    controller->WaitForSampler();   // only has an effect if a tool plays the level
}

// Lets the tiles of a match fly away. If the player has made the match, the tiles fly to the undo button. If a bomb or a storm has
// made it, `bySpecial` tells which, and how fast the effect is.
void MovePlayback::ShowMatchEffect(MatchEffectData data, const std::optional<BySpecial>& bySpecial) {
    MatchEffect& effect = controller->MakeMatchEffect();
    if (bySpecial) {
        data.specialType = bySpecial->specialType;
        effect.SetLastEffect(bySpecial->isLast);   // the last match of a storm has larger fireworks
        if (bySpecial->durationFactor) effect.SetDurationFactor(*bySpecial->durationFactor);
    }
    const bool canBeUndone = !bySpecial;   // the player can only undo their own matches
    effect.ShowMatch(data, canBeUndone);
}

// Adds what happens during and after the effect of a match. The next match may begin while the tiles of this one are still on their
// way to the undo button.
void MovePlayback::AddCallbacks(MatchEffectData& data, const MatchResultRef& result, bool isByPlayer) {
    data.onNextMatchAllowed.push_back([self = Engine::Hold(this), result, isByPlayer] {
        GameController& controller = *self->controller;
        controller.GetPowerUpManager()->TryStartFTUEonMatch(*controller.GetCurrentLevel(), /*byBomb=*/!isByPlayer);
        self->StepMatchTutorial(*result);
        if (isByPlayer) controller.GetUndo().Save(result);
    });
    if (isByPlayer) {
        data.onTilesStopped.push_back([undo = Engine::Hold(&controller->GetUndo()), result] { undo->MarkAsLanded(result); });
        controller->GetUndo().LetTilesFlyToButton(data);
    }
    controller->GetUndo().UpdateButtonAfter(data);   // the undo button shows which match the player can undo next, if any
}

// Called when a dart hits a tile (tileA). Tiles leave the board in pairs, so a second tile with the same face (tileB) must go, too.
// If other tiles block tileB, it cracks, and stays on the board until it is free.
void MovePlayback::PlayMatchResultDart(const MatchResultRef& result) {
    PlayUpdateComboCounter(result->comboCount, /*includeSound=*/false);
    AddDisplayedScore(result->score);

    const auto tileA = controller->FindTileView(*result->tileA), tileB = controller->FindTileView(*result->tileB);
    if (!tileA || !tileB) return;   // after an error, RebuildBoard() may have already removed the tiles from the screen
    const bool isTileBLeaving = !result->tileB->hasLostPartner;   // set if tileB stays on the board, without its partner
    std::vector leavingTiles = {tileA};
    if (isTileBLeaving) leavingTiles.push_back(tileB);
    for (const auto& tile : leavingTiles) tile->SetMarkedAsDestroyed(true);
    PlayUpdateBoardResult(result->updateBoardResult);   // for example, other tiles may be free now
    for (const auto& tile : leavingTiles) {
        tile->EndHighlighting(/*forced=*/true);
        tile->DisableClick();
    }
    CountMatch(*result);   // for the player's daily tasks

    MatchEffectData data{.gameController = controller, .tileA = tileA, .score = result->score,
                         .combo = result->comboCount.multiplier};
    if (isTileBLeaving) data.tileB = tileB;
    data.onNextMatchAllowed.push_back([self = Engine::Hold(this), result, tileB] {
        self->StepMatchTutorial(*result);
        if (tileB) tileB->SetShadowType(ShadowType::None);   // cracked tiles have no shadow
    });
    controller->MakeMatchEffect().ShowDartHit(data);

    controller->GetHints().PauseHint();   // the player's hint goes on when the dart has disappeared
    controller->WaitForSampler();         // only has an effect if a tool plays the level
}

void MovePlayback::CountMatch(const MatchResult& result) {
    if (result.tileA->Is<GoldenTileModel>()) controller->IncreaseProgress(ChallengeType::GoldTiles, 2);   // both tiles
    controller->IncreaseProgress(ChallengeType::Matches, 1);
}

void MovePlayback::StepMatchTutorial(const MatchResult& result) {
    controller->StepFTUE(result.tileA->Is<GoldenTileModel>() ? FTUEGameState::GoldMatch : FTUEGameState::Match);
}

// When tiles leave the board, other tiles become free, and some of these do something by themselves. This function shows what has
// happened.
void MovePlayback::PlayUpdateBoardResult(const UpdateBoardResult& result) {
    for (const auto& update : result.tileBlockedUpdateResults) ShowBlockedState(*update.tile, /*animate=*/true);
    controller->GetView()->UpdateTileShadows();

    // Teddies, and tiles that a dart has cracked, leave the board as soon as they are free.
    if (!result.freeTeddyResults.empty()) controller->Enqueue(Commands::WaitForSeconds(delayBeforeTeddies));
    for (const auto& teddy : result.freeTeddyResults) PlayFreeTeddyResult(teddy);
    for (const auto& crackedTile : result.freeDartedResults) PlayFreeDartedResult(crackedTile);
    // Trunks open when they are free. Then free luggage is packed into them, and full trunks leave the board.
    for (const auto& trunk : result.openedTrunkResults) PlayOpenTrunkResult(trunk);
    if (!result.packedLuggageResults.empty()) controller->Enqueue(Commands::WaitForSeconds(delayBeforeLuggage));
    for (const auto& luggage : result.packedLuggageResults) PlayPackLuggageResult(luggage);
    for (const auto& fullTrunk : result.finishedTrunkResults) PlayCloseTrunkResult(fullTrunk);
    UpdatePossibleMatches();   // the screen shows how many matches the player can make
}

void MovePlayback::PlayFreeTeddyResult(const FreeTeddyResult& result) {
    controller->IncreaseProgress(ChallengeType::Teddies, 1);
    const auto view = controller->FindTileView<TeddyTileView>(*result.tile);
    if (view) ShowTileLeaving(*view, [view] { return view->ShowTeddyEffect(); }, result.score);
}

void MovePlayback::PlayFreeDartedResult(const FreeDartResult& result) {
    const auto view = controller->FindTileView(*result.tile);
    if (view) ShowTileLeaving(*view, [view] { return view->ShowDartedTileEffect(); }, result.score);
}

// A trunk is a large tile. It opens when no other tile covers it any more. Then luggage from the board is packed into it. This
// function shows how the trunk opens.
void MovePlayback::PlayOpenTrunkResult(const TrunkResult& result) {
    const auto view = controller->FindTileView<TrunkTileView>(*result.tile);
    if (!view) return;
    const TileBounds bounds = view->GetBounds();
    view->SetBounds({bounds.position, bounds.size.width, bounds.size.height, openTrunkDepth});   // makes room for the luggage
    // These commands wait until all earlier moves have been shown.
    controller->Enqueue(
        Commands::Do([view] { view->OpenTrunk(); }),
        Commands::Do([this, position = result.GetTilePosition()] { controller->GetView()->PlaceLid(position); }));
}

void MovePlayback::PlayPackLuggageResult(const PackedLuggageResult& result) {
    const auto view = controller->FindTileView<LuggageTileView>(*result.tile);
    const auto trunk = controller->FindTileView<TrunkTileView>(*result.trunk.tile);
    if (view) ShowTileLeaving(*view, [view, trunk] { return view->ShowLuggageEffect(trunk); }, result.score);
}

void MovePlayback::PlayCloseTrunkResult(const TrunkResult& result) {
    controller->IncreaseProgress(ChallengeType::Trunks, 1);
    const auto view = controller->FindTileView<TrunkTileView>(*result.tile);
    if (view) ShowTileLeaving(*view, [view] { return view->CloseTrunkAndDisappear(); }, result.score);
}

void MovePlayback::ShowTileLeaving(TileView& tile, CommandLibrary::CommandRoutine effect, int score) {
    tile.SetMarkedAsDestroyed(true);
    controller->Enqueue(Commands::Parallel(Commands::Routine(std::move(effect)), ShowScoreOfLeavingTile(tile, score)));
}

// Some tiles leave the board without a match, for example a trunk when all its luggage is packed. Shows the points that the player
// gets for such a tile. If there is a firefly ("watermark") on the tile, the player collects it.
CommandEnumerator MovePlayback::ShowScoreOfLeavingTile(Engine::Handle<TileView> tile, int score) {
    const bool hasPoints = score > 0;   // false for tiles that a dart has cracked: the player got their points when the dart hit
    if (hasPoints) {
        co_yield Commands::PlayAudio(SoundEffectType::BonusScoreForTilesLeft);
        AddDisplayedScore(score);
    }
    controller->MakeMatchEffect().ShowScoreAndWatermark(
        {.position = tile->GetTransform().GetPosition(), .score = score, .tile = tile});
}

// Shows whether the player can take the tile now.
void MovePlayback::ShowBlockedState(const TileModel& tileModel, bool animate) {
    const auto view = controller->FindTileView(tileModel);
    if (!view) return;
    view->SetBlocked(tileModel.IsBlocked(), animate);
    view->SetCovered(tileModel.IsCovered());                   // whether another tile lies on this one
    view->SetNeighboursFlags(tileModel.GetNeighbourFlags());   // a tile in an envelope shows on which sides the envelope is open
}

void MovePlayback::UpdateAllViews() {
    for (const TileRef& tile : controller->GetModel()->GetAvailableTiles()) ShowBlockedState(*tile, /*animate=*/false);
}

void MovePlayback::AddDisplayedScore(int amount) {
    controller->IncreaseProgress(ChallengeType::Score, amount);
    controller->GetGameUI()->IncreaseScore(amount);
}

void MovePlayback::ReduceDisplayedScore(int amount) {
    controller->IncreaseProgress(ChallengeType::Score, -amount);
    controller->GetGameUI()->ReduceScore(amount);
}

void MovePlayback::PlayUpdateComboCounter(const ComboCounterResult& result, bool includeSound) {
    controller->GetGameUI()->UpdateComboCounter(result, includeSound, controller->GetComboVolume());
}

// The screen shows how many matches the player can make now. Called when this number may have changed. If only a few matches are
// possible, the number begins to pulse after a while, as a warning. Later, the power-ups begin to move, because they could help.
void MovePlayback::UpdatePossibleMatches() {
    const int count = std::ssize(controller->GetModel()->GetFaceLookupTable().AllPlayableMatchingTilesWithMatches());
    const auto& indicator = controller->GetGameUI()->GetPossibleMatchIndicator();
    indicator->SetAmount(std::to_string(count));

    const auto* warning = GetConfiguration().GetLowPossibleMatchIndicatorData();
    if (!warning) return;   // the configuration has turned the warning off
    const bool areMatchesLow = AreMatchesLow(*warning, count);
    indicator->ShowHighlight(areMatchesLow, warning->highLightDelay, *controller);
    const float powerUpDelay = warning->highLightDelay + warning->highLightDelayILB;   // "in-level boosters" are power-ups
    controller->GetPowerUpManager()->AnimateActivePowerUps(areMatchesLow, powerUpDelay, /*isForced=*/false);
}

// Returns whether the player should be warned that few matches are possible. A tutorial explains this warning first.
bool MovePlayback::AreMatchesLow(const LowPossibleMatchIndicator& limits, int possibleMatchCount) const {
    if (!HasPlayedPossibleMatchFTUE() || !limits.minMatchCount) return false;
    const GameModel& model = *controller->GetModel();
    const bool areFewPossible = possibleMatchCount <= *limits.minMatchCount;
    const int neededMatchCount = model.GetTotalGoalsToClear() / 2;   // each match removes two tiles
    const bool areEnoughForGoals = possibleMatchCount >= neededMatchCount;
    const bool isNearlyCleared =
        limits.levelClearancePercentage && model.GetBoardClearancePercentage() > *limits.levelClearancePercentage;
    return areFewPossible && !areEnoughForGoals && !isNearlyCleared;
}

void MovePlayback::FreezeLowMatchWarning(bool freeze) {
    if (!HasPlayedPossibleMatchFTUE()) return;
    controller->GetPowerUpManager()->Freeze(freeze);
    controller->GetGameUI()->GetPossibleMatchIndicator()->Freeze(freeze);
}

}  // namespace Zuzivaz
}  // namespace Corvex
