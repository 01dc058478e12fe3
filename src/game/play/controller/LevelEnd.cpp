#include "game/play/controller/LevelEnd.h"

#include <algorithm>

#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/board/model/ToList.h"
#include "game/events/Challenges.h"
#include "game/events/OOMWithExtraBoosterManager.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/controller/BannerSpace.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/LevelStakes.h"
#include "game/play/controller/LevelStart.h"
#include "game/play/controller/LevelTracking.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/controller/SeedChoice.h"
#include "game/play/controller/UndoStack.h"
#include "game/play/controller/WonLevel.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/LosingContentArea.h"
#include "game/play/popups/PopupAbortLevel.h"
#include "game/play/popups/PopupContinue.h"
#include "game/play/popups/PopupFail.h"
#include "game/play/popups/PopupPause.h"
#include "game/play/views/GameView.h"
#include "game/play/views/MatchEffect.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/effects/SnowGlobeItem.h"
#include "game/widgets/input/FastForward.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

namespace {

constexpr const char* LocOutOfMoves = "game_outOfMoves";
constexpr const char* LocOutOfTime = "game_outOfTime";
constexpr double LevelFinishedDelay = 1.2;
constexpr double snowGlobeDuration = 2.6833334;
constexpr double tileBonusDelay = 0.1;
constexpr float minRetryClearance = 33;   // in percent; quitting counts as a retry if more tiles were cleared
constexpr std::size_t minFaceTilesForShuffle = 5;

LevelSetting& GetRecord(const GameController& controller) {
    return GetPlayer().GetProgress().GetLevel(controller.GetCurrentLevel()->worldLevelIndex);
}

// Updates the player's saved state after a level: events, tasks and lives depend on the result.
void ApplyLevelResult(const GameController& controller, LeaveLevelType type) {
    UserDataBehaviour& userData = GetPlayer();
    userData.GetProgress().HandleLevelQuit(type, *controller.GetLevelContext(), *controller.GetCurrentLevel());
    userData.GetConsumables().HandleLevelQuit(type);
    userData.GetSettings().HandleLevelQuit(type);
}

}  // namespace

// Called after each move. A win is recorded at once. The player sees it when all moves have been shown.
void LevelEnd::CheckGameState() {
    Engine::Guard([this] { RecordWin(); }, "while recording a win");
    controller->StartRoutine(CheckAfterMoves());
}

// Saves everything that the player gets for the win, so that they keep it even if they close the game now.
void LevelEnd::RecordWin() {
    if (win || isLostOrQuit || controller->GetModel()->GetGameState() != GameState::Won) return;
    // Analytics collects details about each level, which are only sent if there is an error in this level. Now they can be deleted.
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    controller->IncreaseProgress(ChallengeType::WinLevels, 1);
    ApplyLevelResult(*controller, LeaveLevelType::Win);
    win = WonLevel(*controller).Record();
    DataFramework::Get<Challenges>()->ApplyDailyChallengeProgress();
    TrackLevelEnded(LevelCompletedResultState::Won, &win->progress);
    GetPlayer().StartSaving();
}

Engine::Routine LevelEnd::CheckAfterMoves() {
    co_await Engine::While{[this] { return controller->IsShowingMoves(); }};
    ContinueOrEndLevel();
}

// Called when all moves have been shown. If the level isn't over, only moves the camera closer to the remaining tiles.
void LevelEnd::ContinueOrEndLevel() {
    controller->UpdateGoals();
    const GameState state = controller->GetModel()->GetGameState();
    if (state == GameState::Ongoing) return controller->ZoomToBoard();
    if (isWinShown || isLostOrQuit) return;
    if (state == GameState::Lost) return RunOutOfMoves();
    ShowScoresOfTilesLeft(ToList(controller->GetModel()->GetInteractableTiles()));
    Win();
}

// Celebrates the win as soon as all moves have been shown. Until then, a tap speeds up their animations, unless something covers
// the board.
void LevelEnd::Win() {
    isWinShown = true;
    inputBlock = controller->BlockInput();
    const auto isBoardUncovered = [] { return !PopupManager::GetInstance().IsPlayerBusy(); };
    fastForward = FastForward::Offer(isBoardUncovered);
    controller->Enqueue(Commands::Do([this] { controller->StartRoutine(CelebrateWin()); }));
}

// After a win, the player gets extra points for each tile that is left on the board. These points are already part of their score.
// This function shows them on the screen, one tile after another, from the highest layer to the lowest.
void LevelEnd::ShowScoresOfTilesLeft(TileList tilesLeft) {
    if (tilesLeft.empty()) return;
    const auto getLayer = [](const TileRef& tile) { return tile->GetBounds().position.z; };
    std::ranges::stable_sort(tilesLeft, std::greater(), getLayer);
    for (const TileRef& tile : tilesLeft) {
        const auto view = controller->FindTileView(*tile);
        if (!view || view->GetMarkedAsDestroyed()) continue;   // the tile isn't on the screen, or is already leaving it
        const auto showPoints = Commands::Do([this, view] {
            controller->GetMoves().AddDisplayedScore(GameModel::ExtraScorePerTile);
            controller->MakeMatchEffect().ShowBonusScore(
                {.gameController = controller, .tileA = view, .score = GameModel::ExtraScorePerTile});
        });
        controller->Enqueue(Commands::PlayAudio(SoundEffectType::BonusScoreForTilesLeft), showPoints,
                            Commands::WaitForSeconds(tileBonusDelay));
    }
    // Wait until the points of the last tile have disappeared.
    const double duration = controller->GetScene().matchEffectTemplate->GetMatchEffectDuration();
    controller->Enqueue(Commands::WaitForSecondsIfAny(duration));
}

// Celebrates a won level: first with confetti, and then with a popup.
Engine::Routine LevelEnd::CelebrateWin() {
    RecordWin();   // only has an effect if a tester has won the level from a menu; other wins are already recorded
    controller->GetCamera().ZoomOut(controller->GetCamera().GetLevelWonZoomOutDuration());
    controller->FreezeTime();
    // During a certain tournament, players get a snow globe for their first win in a level. It looks best if they have never lost
    // the level before. `lossCount` is empty if this win earns no globe.
    const auto lossCount = controller->GetLevelStart().GetLossesBeforeFirstWin();
    const auto& globe = controller->GetScene().snowGlobe;
    if (lossCount && globe->HasLookFor(*lossCount)) {
        globe->UpdateGlobe(*lossCount);
        globe->PlayObtain();
        co_await Engine::Seconds{snowGlobeDuration};
    }

    fastForward = nullptr;   // until now, the player could tap to speed up the animations
    controller->StepFTUE(FTUEGameState::Won);   // the running tutorial may be waiting for the win
    controller->GetScene().wonParticles->SetActive(true);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ConfettiExplosion);
    AudioController::GetInstance().PlayAudio(SoundEffectType::LevelWon);
    co_await Engine::Seconds{LevelFinishedDelay};
    OpenWinPopup();
}

// Replaces the interface of the level with the popup that celebrates the win.
void LevelEnd::OpenWinPopup() {
    // Remove the banner ad first. It has lifted the power-ups, so they wouldn't leave the screen completely.
    controller->GetScene().bannerSpace->End();
    controller->GetGameUI()->HideUpperInterface();
    controller->GetGameUI()->HidePowerUps();
    WinPuData data = win.value();
    data.onClose = [confetti = controller->GetScene().wonParticles] {
        if (!confetti) return;
        for (const auto& emitter : confetti->GetComponentsInChildren<Engine::ParticleEmitter>()) emitter->Stop();
    };
    // Adds the progress from matches that were still being shown when the win was recorded.
    DataFramework::Get<Challenges>()->ApplyDailyChallengeProgress();
    controller->GetGameUI()->ResetComboCounter();
    PopupManager::GetInstance().ShowPopup<PopupWinCeremony>(OpenFlags::ClearStack | OpenFlags::ShowBGRays, data);
}

void LevelEnd::RunOutOfMoves() { Lose(LocOutOfMoves); }
void LevelEnd::RunOutOfTime() { Lose(LocOutOfTime); }

// Called when the player has run out of moves or time. They can still pay to continue, so the level isn't recorded as lost yet.
void LevelEnd::Lose(std::string reasonTextId) {
    isLostOrQuit = true;
    controller->GetDart().End();   // time may run out while the player is aiming a dart
    controller->FreezeTime();
    // The last moves may still be on their way to the screen. So the queue starts ShowLoss() after them.
    controller->Enqueue(Commands::Do([this, reasonTextId] { controller->StartRoutine(ShowLoss(reasonTextId)); }));
}

// Tells the player why they can't go on (`reasonTextId`): they have run out of moves or time. Then offers to continue the level.
Engine::Routine LevelEnd::ShowLoss(std::string reasonTextId) {
    inputBlock = controller->BlockInput();   // until the player continues
    controller->FreezeTime();                // again, because the end of the last move may have resumed it
    controller->ZoomOut();
    // Players who pay to continue can get extra boosters. "OOM" means "out of moves".
    DataFramework::Get<OOMWithExtraBoosterManager>()->ChooseExtraBoosters(continueUsedCounts);
    co_await Engine::Seconds{LevelFinishedDelay};
    if (isWinShown) co_return;   // a tester has won the level meanwhile
    PopupManager::GetInstance().ShowStageBanner(Translate(reasonTextId), /*doSlow=*/true);
    OfferContinue();
}

// Opens a popup for players who have run out of moves or time. They can pay to continue the level, or give up.
void LevelEnd::OfferContinue() {
    losingContent = LevelStakes(*controller).GetLosingContent();
    ++continueShownCounts;
    ContinuePUData data = DescribeLevelForOffer();
    const bool hasShuffle = GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle) > 0;
    if (data.specialType == SpecialType::Shuffle && !hasShuffle) {
        // The player needs a shuffle to continue, but has none. This popup also shows offers.
        data.immediateOfferGroups = offers->GetOfferGroups();
        PopupManager::GetInstance().ShowPopup<PopupContinueNoShuffle>(OpenFlags::None, data);
    } else {
        PopupManager::GetInstance().ShowPopup<PopupContinue>(OpenFlags::None, data);
    }
    controller->GetTracking().IncreaseContinueShown(1);   // for analytics
}

// Collects everything that the popup needs to know when it offers to continue the level.
ContinuePUData LevelEnd::DescribeLevelForOffer() const {
    const GameModel& model = *controller->GetModel();
    ContinuePUData data;
    static_cast<LosingContent&>(data) = losingContent;   // what the player loses if they give up
    data.gameController = controller;
    data.powerUpManager = controller->GetPowerUpManager();
    data.specialType = ChooseContinueType();
    data.continueUsedCount = continueUsedCounts;
    data.continueShownCount = continueShownCounts;
    data.tilesLeft = std::ssize(model.GetAvailableTiles());
    data.watermarksInLevel = model.GetLevelWatermarkCount();   // fireflies on the tiles, which the player can collect
    data.roundId = controller->GetCurrentLevelUUID();
    data.matchGoalTilesLeft = model.GetMatchGoalTilesLeft();
    data.teddyGoalTilesLeft = model.GetTeddyGoalTilesLeft();
    data.goldGoalTilesLeft = model.GetGoldGoalTilesLeft();
    data.trunksLeft = model.GetTrunksLeft();
    data.matchesDone = model.GetMatchesDone();
    return data;
}

// Chooses what the player gets if they continue: more time if it has run out, otherwise a shuffle. If too few tiles are left for a
// shuffle, a bomb removes some of them instead.
SpecialType LevelEnd::ChooseContinueType() const {
    const GameModel& model = *controller->GetModel();
    if (model.HasTimedSecondsGoal() && model.GetTimedSecondsLeft() <= 0) return SpecialType::Time;
    const std::size_t freeTileCount = ToList(model.GetFreeTiles<FaceTileModel>()).size();
    const std::size_t tileCount = ToList(model.GetTiles<FaceTileModel>()).size();
    // A shuffle only exchanges the pictures on the tiles. So it can't help if there is only one tile that the player could take.
    const bool canShuffleHelp = freeTileCount >= 2 && tileCount >= minFaceTilesForShuffle;
    if (canShuffleHelp) return SpecialType::Shuffle;
    return model.CanExecute(SpecialType::Bomb) ? SpecialType::Bomb : SpecialType::Shuffle;
}

// Called when the player has run out of moves or time, and has chosen to continue the level. `continueType` tells what they get for
// that: a shuffle, a bomb or more time.
void LevelEnd::OnContinueAccepted(SpecialType continueType) {
    isLostOrQuit = false;
    inputBlock = nullptr;   // the player can tap tiles again
    ++continueUsedCounts;
    controller->ZoomToBoard();
    controller->GetPowerUpManager()->UpdatePrices();   // each purchase in a level makes the next one more expensive
    // These two are for analytics.
    controller->GetTracking().IncreaseContinueCount(continueType);
    controller->GetTracking().IncreasePowerUpsUsage(continueType);
    if (continueType == SpecialType::Shuffle) {
        controller->GetPowerUps().EnqueueShuffle();   // also resumes the level's time, after the shuffle
    } else {
        // The offer to continue may have included extra boosters. But these only come with a shuffle.
        DataFramework::Get<OOMWithExtraBoosterManager>()->EndOffer();
        controller->UnfreezeTime();
        controller->GetPowerUps().PlaySpecialResult(controller->GetModel()->ExecuteSpecial(continueType, /*isSpecialTile=*/false));
    }
    controller->CheckGameState();
}

void LevelEnd::OnContinueDeclined() {
    DataFramework::Get<OOMWithExtraBoosterManager>()->EndOffer();
    CountRetry();
    LoseLevel(LevelCompletedResultState::Lost);
}

// Called when the player has confirmed that they want to quit. That only counts as a retry, which can make the level easier, if
// they have cleared more than a third of the board.
void LevelEnd::QuitLevel() {
    isLostOrQuit = true;
    const auto clearedPercentage = controller->GetModel()->GetBoardClearancePercentage();
    SeedChoice::Log(fmt::format("Board Clearance Percentage is : {}", clearedPercentage));
    if (clearedPercentage > minRetryClearance) CountRetry();
    LoseLevel(LevelCompletedResultState::Cancelled);
}

// After some retries, the level gets easier.
void LevelEnd::CountRetry() {
    LevelSetting& record = GetRecord(*controller);
    record.SetRetries(record.GetRetries() + 1);
    SeedChoice::Log(fmt::format("Retries increased. current retries: {}", record.GetRetries()));
}

// Called when the player has given up or quit the level. Records the loss, removes the board, and opens a popup that offers another
// try. `lostState` tells analytics whether they have lost or quit.
void LevelEnd::LoseLevel(LevelCompletedResultState lostState) {
    LevelSetting& record = GetRecord(*controller);   // the player's results in this level on the map
    // In the tile set event, players play levels from the map with other tiles. These losses don't count on the map.
    if (!controller->IsTileSetMode()) record.SetLoses(record.GetLoses() + 1);
    controller->FreezeTime();
    controller->StepFTUE(FTUEGameState::Quit);   // the running tutorial may react
    controller->ZoomOut();
    // Analytics collects details about each level, which are only sent if there is an error in this level. Now they can be deleted.
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    DataFramework::Get<Challenges>()->ApplyDailyChallengeProgress();
    TrackLevelEnded(lostState, /*levelProgress=*/nullptr);
    controller->LeaveBoard();

    losingContent.costsLife = GetPlayer().GetConsumables().GetTempHeartToRemove();   // they may have bought unlimited lives
    ApplyLevelResult(*controller, LeaveLevelType::Lose);   // for example, the player loses a life
    controller->GetScene().bannerSpace->End();             // removes the banner ad
    OpenFailPopup();
}

// Opens the popup that follows a lost level. It shows what the player has lost, and offers another try.
void LevelEnd::OpenFailPopup() {
    FailPUData data;
    static_cast<LosingContent&>(data) = losingContent;   // sets only the fields that FailPUData inherits from LosingContent
    data.level = controller->GetCurrentLevel();
    data.levelContext = controller->GetLevelContext();
    data.gameController = controller;
    data.levelStarter = controller->GetLevelStarter();
    data.levelResult.tileSetEventMode = controller->IsTileSetMode();
    data.levelResult.starScores = controller->GetCurrentLevel()->GetStarScores();
    if (controller->CountsForMap()) {
        LevelSetting& record = GetRecord(*controller);   // the player's best result in this level so far
        data.levelResult.starCount = record.GetStarCount();
        data.levelResult.score = record.GetMaxScore();
    }
    PopupManager::GetInstance().ShowPopup<PopupFail>(OpenFlags::ClearStack, data);
}

void LevelEnd::TrackLevelEnded(LevelCompletedResultState state, const ProgressStruct* levelProgress) {
    DataFramework::Get<TriggerManager>()->RefreshAvailable();
    controller->GetTracking().LevelCompleted(state, *controller, levelProgress);
}

namespace {

// Returns the ID of the text that tells the player whether quitting costs a life. A list below it shows what else they lose.
const char* GetQuitWarning(const LosingContent& losingContent) {
    if (losingContent.isTileSetMode) return "pu_leaveLevel_onlyTry";   // in this event, players can't repeat a level
    if (!losingContent.costsLife) return "pu_leaveLevel_free";
    const bool losesItems = !LosingContentArea::GetItems(losingContent).empty();
    return losesItems ? "pu_quitLevel_warning" : "pu_leaveLevel_text";
}

}  // namespace

// Asks whether the player really wants to quit the level, and shows what they would lose. Time is frozen meanwhile.
void LevelEnd::ShowLevelQuitWarning(bool closesGame) {
    controller->GetScene().bannerSpace->Hide();
    losingContent = LevelStakes(*controller).GetLosingContent();

    AbortLevelPUData data;
    static_cast<LosingContent&>(data) = losingContent;   // sets only the fields that AbortLevelPUData inherits from LosingContent
    data.lostStormBoost = controller->IsStormBoosterActive();
    data.locaIdHeader = "pu_leaveLevel_header";
    data.locaIdText = GetQuitWarning(losingContent);
    const auto stay = [self = Engine::Hold(this)] {
        const bool isPauseMenuOpen = PopupManager::GetInstance().GetPopup<PopupPause>() != nullptr;
        if (!isPauseMenuOpen) self->controller->ShowBannerAd();   // the pause menu shows the ad again when it closes
        if (const auto question = PopupManager::GetInstance().GetPopup<PopupAbortLevel>()) question->ClosePopup();
    };
    data.onOption1 = [self = Engine::Hold(this), closesGame] {   // the player taps "yes"
        self->QuitLevel();
        if (closesGame) Engine::World::Get().Quit();
    };
    data.onOption2 = stay;   // the player taps "no"
    data.onBackButton = stay;
    // If time is already frozen, it must stay so afterwards: the pause menu is open, or the player hasn't made their first move.
    if (!controller->IsFrozen()) {
        controller->FreezeTime();
        data.onClose = [self = Engine::Handle(this)] {
            if (self && self->controller && !self->isLostOrQuit) self->controller->UnfreezeTime();
        };
    }
    PopupManager::GetInstance().ShowPopup<PopupAbortLevel>(OpenFlags::None, data);
}

void LevelEnd::PrepareOffers() { controller->StartRoutine(offers->LoadOOMOffers()); }

}  // namespace Corvex::Zuzivaz
