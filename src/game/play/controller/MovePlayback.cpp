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

constexpr double FreeTeddyTilePreWaitDuration = 0.5;
constexpr double FreeLuggageTilePreWaitDuration = 0.5;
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

void MovePlayback::PlayResult(const SpecialTileResult& result) {
    controller->GetHints().RestartWobbleTimer();
    if (std::holds_alternative<HintSpecialResult>(result.specialResult)) controller->StepFTUE(FTUEGameState::HintTile);

    const auto view = controller->FindTileView<SpecialTileView>(*result.tile);
    if (view) {
        view->SetMarkedAsDestroyed(true);
        view->DisableClick();
        controller->Enqueue(
            Commands::Routine([this, view] { return view->ShowSpecialEffect(controller->GetGameUI()); }));
    }
    controller->Enqueue(
        Commands::Do([this, board = result.updateResultFromTile] { PlayUpdateBoardResult(board); }),
        Commands::Do([this, special = result.specialResult] { controller->GetPowerUps().PlaySpecialResult(special); }));
}

void MovePlayback::PlayResult(const MatchTileResult& result) {
    controller->GetHints().RestartWobbleTimer();
    controller->GetHints().RestartFreeHintTimer();
    PlayMatchResult(result.matchResult);
}

void MovePlayback::PlayMatchResult(const MatchResultRef& result, const std::optional<BySpecial>& bySpecial) {
    PlayUpdateComboCounter(result->comboCount, true);
    AddScore(result->score);

    const auto tileA = controller->FindTileView(*result->tileA), tileB = controller->FindTileView(*result->tileB);
    if (!tileA || !tileB) return;
    tileA->SetMarkedAsDestroyed(true);
    tileB->SetMarkedAsDestroyed(true);
    PlayUpdateBoardResult(result->updateBoardResult);
    if (!bySpecial) {
        tileB->ShowSelect();
        controller->GetUndo().Expect(result);
    }
    for (const auto& tile : {tileA, tileB}) {
        tile->EndHighlighting(true);
        tile->DisableClick();
    }
    CountMatch(*result);

    MatchEffectData data{.gameController = controller, .tileA = tileA, .tileB = tileB, .score = result->score,
                         .combo = result->comboCount.multiplier};
    data.finishedCallbacks.push_back([self = Engine::Hold(this), result, isTap = !bySpecial] {
        GameController& controller = *self->controller;
        controller.GetPowerUpManager()->TryStartFTUEonMatch(*controller.GetCurrentLevel(), !isTap);
        self->StepMatchTutorial(*result);
        if (isTap) controller.GetUndo().Store(result);
    });
    data.landedCallbacks.push_back([undo = Engine::Hold(&controller->GetUndo()), result] { undo->Land(result); });
    controller->GetUndo().AddTarget(data);

    MatchEffect& effect = controller->MakeMatchEffect();
    if (bySpecial) {
        data.specialType = bySpecial->specialType;
        effect.SetLastEffect(bySpecial->isLast);
        if (bySpecial->multiplier) effect.OverRideDurations(*bySpecial->multiplier);
    }
    effect.ShowMatchEffectSelf(data, !bySpecial);

    controller->GetHints().UpdateHint(bySpecial.has_value());
    controller->WaitForSampler();
}

// A dart removes the tile that it hits and a matching tile. If the matching tile is blocked, it stays on the board until it
// is free, with a dart in it.
void MovePlayback::PlayMatchResultDart(const MatchResultRef& result) {
    PlayUpdateComboCounter(result->comboCount, false);
    AddScore(result->score);

    const auto tileA = controller->FindTileView(*result->tileA), tileB = controller->FindTileView(*result->tileB);
    if (!tileA || !tileB) return;
    const bool isPartnerFree = !result->tileB->isDarted;
    tileA->SetMarkedAsDestroyed(true);
    if (isPartnerFree) tileB->SetMarkedAsDestroyed(true);
    PlayUpdateBoardResult(result->updateBoardResult);
    for (const auto& tile : {tileA, tileB}) {
        if (tile == tileB && !isPartnerFree) continue;
        tile->EndHighlighting(true);
        tile->DisableClick();
    }
    CountMatch(*result);

    MatchEffectData data{.gameController = controller, .tileA = tileA, .score = result->score,
                         .combo = result->comboCount.multiplier};
    if (isPartnerFree) data.tileB = tileB;
    data.finishedCallbacks.push_back([self = Engine::Hold(this), result, tileB] {
        self->StepMatchTutorial(*result);
        if (tileB) tileB->SetShadowType(ShadowType::None);
    });
    data.finishedUndoAnimCallbacks.push_back(
        [self = Engine::Hold(this)] { self->controller->GetUndo().UpdateButton(true); });
    controller->MakeMatchEffect().ShowDartEffectSelf(data);

    controller->GetHints().UpdateHint(true);
    controller->WaitForSampler();
}

void MovePlayback::CountMatch(const MatchResult& result) {
    if (result.tileA->Is<GoldenTileModel>()) controller->IncreaseProgress(ChallengeType::GoldTiles, 2);
    controller->IncreaseProgress(ChallengeType::Matches, 1);
}

void MovePlayback::StepMatchTutorial(const MatchResult& result) {
    controller->StepFTUE(result.tileA->Is<GoldenTileModel>() ? FTUEGameState::GoldMatch : FTUEGameState::Match);
}

void MovePlayback::PlayUpdateBoardResult(const UpdateBoardResult& result) {
    for (const auto& update : result.tileBlockedUpdateResults) UpdateViewResult(*update.tile, true);
    controller->GetView()->UpdateTileShadows();

    bool isFirstTeddy = true, isFirstLuggage = true;
    for (const auto& teddy : result.freeTeddyResults) PlayFreeTeddyResult(teddy, std::exchange(isFirstTeddy, false));
    for (const auto& darted : result.freeDartedResults) PlayFreeDartedResult(darted);
    for (const auto& trunk : result.openedTrunkResults) PlayOpenTrunkResult(trunk);
    for (const auto& luggage : result.packedLuggageResults)
        PlayPackLuggageResult(luggage, std::exchange(isFirstLuggage, false));
    for (const auto& trunk : result.finishedTrunkResults) PlayCloseTrunkResult(trunk);
    PlayUpdatePossibleMatch();
}

void MovePlayback::PlayFreeTeddyResult(const FreeTeddyResult& result, bool isFirstTeddy) {
    controller->IncreaseProgress(ChallengeType::Teddies, 1);
    if (isFirstTeddy) controller->Enqueue(Commands::WaitForSeconds(FreeTeddyTilePreWaitDuration));
    const auto view = controller->FindTileView<TeddyTileView>(*result.tile);
    if (view) PlayLeaving(*view, [view] { return view->ShowTeddyEffect(); }, result.score);
}

void MovePlayback::PlayFreeDartedResult(const FreeDartResult& result) {
    const auto view = controller->FindTileView(*result.tile);
    if (view) PlayLeaving(*view, [view] { return view->ShowDartedTileEffect(); }, result.score);
}

void MovePlayback::PlayOpenTrunkResult(const TrunkResult& result) {
    const auto view = controller->FindTileView<TrunkTileView>(*result.tile);
    if (!view) return;
    controller->Enqueue(
        Commands::Do([view] { view->OpenTrunk(); }),
        Commands::Do([this, position = result.GetTilePosition()] { controller->GetView()->PlaceLid(position); }));
    const TileBounds bounds = view->GetBounds();
    view->SetBounds({bounds.position, bounds.size.width, bounds.size.height, openTrunkDepth});
}

void MovePlayback::PlayPackLuggageResult(const PackedLuggageResult& result, bool isFirstLuggage) {
    if (isFirstLuggage) controller->Enqueue(Commands::WaitForSeconds(FreeLuggageTilePreWaitDuration));
    const auto view = controller->FindTileView<LuggageTileView>(*result.tile);
    const auto trunk = controller->FindTileView<TrunkTileView>(*result.trunkToMatch.tile);
    if (view) PlayLeaving(*view, [view, trunk] { return view->ShowLuggageEffect(trunk); }, result.score);
}

void MovePlayback::PlayCloseTrunkResult(const TrunkResult& result) {
    controller->IncreaseProgress(ChallengeType::Trunks, 1);
    const auto view = controller->FindTileView<TrunkTileView>(*result.tile);
    if (view) PlayLeaving(*view, [view] { return view->CloseTrunkAndDisappear(view); }, result.score);
}

void MovePlayback::PlayLeaving(TileView& tile, CommandLibrary::CommandRoutine effect, int score) {
    tile.SetMarkedAsDestroyed(true);
    controller->Enqueue(
        Commands::Parallel(Commands::Routine(std::move(effect)), PlayFreedSingleTileScore(tile, score)));
}

CommandEnumerator MovePlayback::PlayFreedSingleTileScore(Engine::Handle<TileView> tile, int score) {
    if (score > 0) {   // the score is 0 for darted tiles, because they were counted when the dart hit
        co_yield Commands::PlayAudio(SoundEffectType::BonusScoreForTilesLeft);
        AddScore(score);
    }
    controller->MakeMatchEffect().ShowScoreAndWatermarkEffectSelf(
        {.position = tile->GetTransform().GetPosition(), .score = score, .tile = tile});
}

void MovePlayback::UpdateViewResult(const TileModel& tileModel, bool animate) {
    const auto view = controller->FindTileView(tileModel);
    if (!view) return;
    view->SetBlocked(tileModel.IsBlocked(), animate);
    view->SetCovered(tileModel.IsCovered());
    view->SetNeighboursFlags(tileModel.GetNeighbourFlags());
}

void MovePlayback::UpdateAllViews() {
    for (const TileRef& tile : controller->GetModel()->GetAvailableTiles()) UpdateViewResult(*tile, false);
}

void MovePlayback::AddScore(int amount) {
    controller->IncreaseProgress(ChallengeType::Score, amount);
    controller->GetGameUI()->IncreaseScore(amount);
}

void MovePlayback::ReduceScore(int amount) {
    controller->IncreaseProgress(ChallengeType::Score, -amount);
    controller->GetGameUI()->ReduceScore(amount);
}

void MovePlayback::PlayUpdateComboCounter(const ComboCounterResult& result, bool includeSound) {
    controller->GetGameUI()->UpdateComboCounter(result, includeSound, controller->GetComboVolume());
}

void MovePlayback::PlayUpdatePossibleMatch() {
    const int count = std::ssize(controller->GetModel()->GetFaceLookupTable().AllPlayableMatchingTilesWithMatches());
    const auto& indicator = controller->GetGameUI()->GetPossibleMatchIndicator();
    indicator->SetAmount(std::to_string(count));

    const auto* data = GetConfiguration().GetLowPossibleMatchIndicatorData();
    if (!data) return;
    const bool highlight = CanHighLight(*data, count);
    indicator->ShowHighlight(highlight, data->highLightDelay, *controller);
    controller->GetPowerUpManager()->AnimateActivePowerUps(highlight, data->highLightDelayILB + data->highLightDelay,
                                                           false);
}

bool MovePlayback::CanHighLight(const LowPossibleMatchIndicator& data, int possibleMatchCount) const {
    const GameModel& model = *controller->GetModel();
    if (!HasPlayedPossibleMatchFTUE() || possibleMatchCount >= model.GetTotalGoalsToClear() / 2) return false;
    if (data.levelClearancePercentage && model.GetBoardClearancePercentage() > *data.levelClearancePercentage)
        return false;
    return data.minMatchCount && possibleMatchCount <= *data.minMatchCount;
}

void MovePlayback::FreezeLowPossibleMatchIndication(bool freeze) {
    if (!HasPlayedPossibleMatchFTUE()) return;
    controller->GetPowerUpManager()->Freeze(freeze);
    controller->GetGameUI()->GetPossibleMatchIndicator()->Freeze(freeze);
}

}  // namespace Zuzivaz
}  // namespace Corvex
