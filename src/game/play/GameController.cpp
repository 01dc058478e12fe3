#include "game/play/GameController.h"

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/content/TileSetData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/controller/BannerSpace.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/controller/LevelStart.h"
#include "game/play/controller/LevelTracking.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/controller/SeedChoice.h"
#include "game/play/controller/UndoStack.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/GoalUI.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/play/popups/PopupPause.h"
#include "game/play/views/GameView.h"
#include "game/play/views/MatchEffect.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/UndoAvailability.h"
#include "game/widgets/effects/SnowGlobeItem.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::LevelTracking;
using Assertions::Assert;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(GameController)

namespace {

constexpr float tapVolume = 0.3f;

}  // namespace

GameController::GameController() = default;
GameController::~GameController() = default;

// The scene file has other names for some fields: those in quotes.
void GameController::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, gameUI, powerUpManager, view, zoomableCamera);
    fields("bannerSpace", scene.bannerSpace);
    fields("matchEffectTemplate", scene.matchEffectTemplate);
    fields("wonParticles", scene.wonParticles);
    fields("luckyStreakAnimator", scene.luckyStreakAnimator);
    fields("stormBoostAnimator", scene.stormBoostAnimator);
    fields("snowGlobe", scene.snowGlobe);
    fields("stormEffectCurv", scene.stormDurationCurve);   // misspelt in the scene file
    fields("blockSceneClearing", scene.blockSceneClearing);
}

namespace {

// Describes the level and its current state, for log messages.
std::optional<Engine::Json> DescribeLevel(const GameController& controller) {
    const auto& level = controller.GetCurrentLevel();
    const auto& model = controller.GetModel();
    if (!level || !model) return {};
    return Engine::Json{{"lvlId", level->absoluteLevelNumber},
                        {"name", level->name},
                        {"isTileSetLvl", controller.IsTileSetMode()},
                        {"isEOC", dynamic_cast<const EOCLevelContext*>(controller.GetLevelContext().get()) != nullptr},
                        {"playableMatches", model->GetFaceLookupTable().AllPlayableMatchingTilesWithMatches().size()},
                        {"tilesLeft", model->GetAvailableTiles().size()},
                        {"lvlGoal", Engine::ToJson(model->GetGoals()).dump()},
                        {"seed", model->GetSeed()}};
}

}  // namespace

void GameController::OnCreate() {
    // Log records include the state of the current level.
    LogContextHandler::sources.level = [self = Engine::Handle(this)] { return self ? DescribeLevel(*self) : std::nullopt; };
    Assert::IsNotNull(view, "gameView != null");
    ASSERT_PRESENT(gameUI, powerUpManager);
    zoomableCamera.Init();
    CreateParts();
}

void GameController::OnEnable() {
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(this, BackButtonListener::GameController);
}

// Called when the screen of the levels closes. Frees the memory of the tiles' pictures and of the interface's pictures.
void GameController::OnDisable() {
    const bool arePicturesLoaded = tileSetData != nullptr;    // they are loaded for the first level
    const bool mustKeepPictures = scene.blockSceneClearing;   // an option in the scene file
    if (arePicturesLoaded && !mustKeepPictures) {
        if (view) view->ClearTileSet();
        if (gameUI) gameUI->ClearAssets();
    }
    const bool isGameQuitting = DataFramework::IsNull();
    if (isGameQuitting) return;
    // The phone's back button doesn't ask any more whether the player wants to quit the level.
    DataFramework::Get<GoogleBackButtonManager>()->RemoveListener(BackButtonListener::GameController);
}

// Replaces the objects that play a level, so that no state is carried over from the previous one.
void GameController::CreateParts() {
    queue = {};
    levelTracking = std::make_unique<LevelTracking>();
    hints = std::make_shared<Hints>(*this);
    moves = std::make_shared<MovePlayback>(*this);
    powerUps = std::make_shared<PowerUpPlayback>(*this);
    dart = std::make_shared<DartMode>(*this);
    undo = std::make_shared<UndoStack>(*this);
    levelStart = std::make_shared<LevelStart>(*this);
    levelEnd = std::make_shared<LevelEnd>(*this);
}

void GameController::InjectLevelStarter(Handle<ILevelStartLocation> starter) {
    Assert::IsTrue(static_cast<bool>(starter), "levelMap != null");
    levelStarter = starter;
}

void GameController::SetTileSet(std::shared_ptr<const TileSetData> tileSet) {
    ASSERT_PRESENT(tileSet);
    tileSetData = std::move(tileSet);
}

void GameController::ClearTileSet() { view->ClearTileSet(); }

// Starts a level. The type of `context` tells whether the level belongs to a city, to an event, or to a test.
void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context) {
    const LevelContext& contextOfLevel = *context;
    level->levelContext = typeid(contextOfLevel);   // for power-ups and tutorials, which only know the level
    // The board is built from random numbers. So their seed decides how difficult the level is.
    SeedChoice choice = SeedChoice::Choose(*level, *context);
    choice.ConsiderBoostersAndGold(*level, *context);   // may replace the seed, because they change the player's chance to win
    choice.LogDecision();
    StartLevel(std::move(level), std::move(context), choice);
}

// Builds the board of a level, and lets LevelStart show it. `choice` contains the seed of the board, and why it was chosen.
void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context,
                                const SeedChoice& choice) {
    TimeLogger::LogStart("GameController.StartLevel Start");
    currentLevel = std::move(level);
    levelContext = std::move(context);
    boardSeed = choice.seed;
    currentAbsLevel = currentLevel->absoluteLevelNumber;
    ResetScene();
    ResetInterface();

    const BoardOptions options = {
        .seed = boardSeed.seed,
        .isSeedModifiable = choice.isModifiable,   // for analytics
        .createSolvableConfiguration = !boardSeed.solvabilityNotGuaranteed,   // with some seeds, it may be impossible to win
        .boosters = levelContext->boosts,
        .watermarkCount = levelContext->fireflyCount,   // the board calls fireflies watermarks
    };
    model = std::make_shared<GameModel>(*currentLevel, options);
    view->ClearView(/*fade=*/true);   // removes the tiles of the last level
    moves->UpdatePossibleMatches();
    levelTracking->LevelStarted(*this, choice);   // reports the start to analytics

    // In levels with a time limit, the remaining time is one of the goals. It is only displayed while time isn't frozen.
    UnfreezeTime();
    InitGoals();
    FreezeTime();   // time starts with the player's first tap
    levelStart->Begin();
    GetPlayer().CountUpRoundInSession();
}

// Called before a level starts. Removes everything that the last level has left behind, except for its tiles.
void GameController::ResetScene() {
    scene.matchEffectTemplate->UpdateTileWatermarkSkin();   // the picture of the fireflies on tiles, which depends on the event
    CreateParts();   // new objects that run the level, so that they know nothing about the last one
    zoomableCamera.Restore();
    scene.bannerSpace->Begin(currentAbsLevel);   // finds out whether this level may show a banner ad
    scene.wonParticles->SetActive(false);
    inputBlockAfterLevel = nullptr;   // the player can tap tiles again
    waitingForBoosterPurchase = false;
}

// Called before a level starts. Prepares the score, the goals and the power-ups around the board.
void GameController::ResetInterface() {
    gameUI->SetActive(true);
    gameUI->ResetGameUI(*currentLevel, levelContext->boosts);
    // Levels without an undo button have a button for the flashlight instead, which highlights all free tiles.
    powerUpManager->ShowUndoOrHighlight(/*showUndo=*/UndoAvailability::IsUndoAvailableOrLocked(*currentLevel));
    powerUpManager->Reset();
    powerUpManager->InitPowerUps(*currentLevel);
}

// Shows the goals of this level, and how much is left of each.
void GameController::InitGoals() {
    gameUI->SetActiveGoal(GoalDefinitions::Tiles, model->HasMatchTileGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Teddy, model->HasTeddyTileGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Gold, model->HasGoldTileGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Timed, model->HasTimedSecondsGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Trunk, model->HasTrunkGoal());
    UpdateGoals();
}

// Shows how much is left of each goal.
void GameController::UpdateGoals() {
    gameUI->UpdateGoalValue(GoalDefinitions::Tiles, model->GetMatchGoalTilesLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Teddy, model->GetTeddyGoalTilesLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Gold, model->GetGoldGoalTilesLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Trunk, model->GetTrunksLeft());
    if (frozen) return;   // the clock on the screen stands still, too
    const int seconds = static_cast<int>(model->GetTimedSecondsLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Timed, fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60));
}

// While time is frozen, moves are still shown and the camera still moves. The level's clock and all hints stand still.
void GameController::OnUpdate() {
    const double deltaTime = Engine::Clock::GetDelta();
    secondsInScene += static_cast<float>(deltaTime);   // for analytics, including pauses
    queue.Update(deltaTime);
    const bool hasScreenChanged = model && view->FollowScreen();
    if (hasScreenChanged) RefitBoard();
    zoomableCamera.Update(deltaTime);
    if (frozen || !model) return;

    levelTracking->Update(deltaTime);
    if (model->UpdateTimeLeft(static_cast<float>(deltaTime))) levelEnd->RunOutOfTime();
    gameUI->UpdateTime(
        std::chrono::duration_cast<Extension::TimeSpan>(std::chrono::duration<float>(model->GetTimedSecondsLeft())));
    // Players who hesitate get help: a free hint in the first levels, and a button for hints that begins to wobble.
    hints->UpdateFreeHint(static_cast<float>(deltaTime));
    if (!GetBlockInput()) hints->UpdateWobble(static_cast<float>(deltaTime));
}

namespace {

// Some tutorials only let the player tap certain tiles, or don't let them deselect a tile.
bool DoesTutorialAllowTap(const TileView& tile) {
    const auto* tutorials = FTUEManager::GetInstance();
    if (!tutorials->AllowTileClick(tile.GetBounds().position)) return false;
    const bool wouldDeselect = tile.IsSelected();
    return !wouldDeselect || !tutorials->GetBlockDeselectTiles();
}

// A hint highlights matching tiles until the player makes a match. If they undo this match, the same tiles must be highlighted
// again. So this stores the highlighted tiles with the match. It also does so if there are none, because tiles that are only
// highlighted since the match can be blocked after an undo. `tapResult` tells whether the player's tap has made a match.
void StoreHighlightsForUndo(const TapResult& tapResult, const TileList& highlightedTiles) {
    const auto* match = std::get_if<MatchTileResult>(&tapResult);
    if (match) match->matchResult->updateBoardResult.tilesHighlightedBefore = highlightedTiles;
}

}  // namespace

// Called when the player taps a tile. The tap can select or deselect the tile, match it with the selected one, or start the effect
// of a special tile, such as a bomb. Returns false if the tap has no effect.
bool GameController::OnTileClicked(TileView& tile) {
    if (PopupManager::IsOpening()) return false;   // such as the pause menu: it has stopped the time, but doesn't cover the tile yet
    if (!DoesTutorialAllowTap(tile)) return false;
    const TilePosition position = tile.GetBounds().position;
    StepFTUE(FTUEGameState::Selection);             // the running tutorial may be waiting for this tap
    UnfreezeTime();                                 // the level's time starts with the player's first tap
    if (!model->HasTile(position)) return false;    // the tile is already leaving the board
    if (dart->IsOn()) return dart->ThrowAt(tile);   // the player has tapped the dart's button before
    if (tile.IsBlocked()) {
        ShakeBlockedTile(tile);
        return false;
    }
    const TileRef tapped = (*model)[position];   // SelectTileAt() may remove it from the model
    if (HasJustBeenSelected(tapped)) return false;

    // This sound isn't enqueued, because taps are ignored while the queue has commands. A second finger may touch the matching tile
    // in the same frame.
    AudioController::GetInstance().PlayAudio(SoundEffectType::TileSelected, /*pitch=*/1, /*index=*/0, tapVolume);
    const TapResult result = model->SelectTileAt(position);
    if (std::holds_alternative<SelectTileResult>(result)) selectionTime = Engine::Clock::GetWatchedTime();
    StoreHighlightsForUndo(result, hints->GetCurrentTiles());
    moves->PlayTileResult(result);   // shows what the tap has changed in the model
    const bool isSpecialTile = !tapped->Is<MatchableTileModel>();   // special tiles have effects of their own
    if (!isSpecialTile) tile.ShowClickEffect();
    CheckGameState();
    return true;
}

// Another tap on the selected tile deselects it. But two people who play together often tap the same pair at about the same time,
// and some players tap everything twice. They would never get the pair. So a tap that comes so soon mustn't deselect the tile.
bool GameController::HasJustBeenSelected(const TileRef& tile) const {
    constexpr double longestDoubleTap = 0.5;
    return tile == model->GetSelectedTile() && Engine::Clock::GetWatchedTime() < selectionTime + longestDoubleTap;
}

// Called when the player taps a blocked tile. Shakes this tile and the tiles that block it, so that the player sees why they can't
// take it.
void GameController::ShakeBlockedTile(TileView& tile) const {
    const TileModel& blocked = *tile.GetTileModel();
    if (model->IsTileCompletelyCovered(blocked.GetBounds().position)) return;   // the player can't even see this tile
    const bool isShaking = tile.ShowShake();
    if (!isShaking) return;   // the tile is an obstacle, which the player can never take
    for (const auto& blocking : blocked.GetNeighborsBlockingThisTile()) {
        if (const auto blockingView = FindTileView(*blocking)) blockingView->ShowSmallShake();
    }
}

// Called when the player uses a power-up. PowerUpManager takes it from their stock. This function makes it take effect.
void GameController::OnSpecialButtonClicked(SpecialType type) {
    Assert::IsTrue(type != SpecialType::None, "type != SpecialType.None");
    hints->RestartWobbleTimer();
    if (type != SpecialType::Dart) levelTracking->IncreasePowerUpsUsage(type);   // darts are counted when they are thrown
    switch (type) {
        case SpecialType::Shuffle: powerUps->EnqueueShuffle(); break;
        case SpecialType::Undo: undo->ExecuteUndo(); break;
        case SpecialType::Dart: dart->ToggleAiming(); break;
        case SpecialType::HighlightBoost: powerUps->AddHighlightBoost(); break;
        default: powerUps->PlaySpecialResult(model->ExecuteSpecial(type, /*isSpecialTile=*/false));
    }
    CheckGameState();
}

bool GameController::CanUse(SpecialType type) const {
    return type == SpecialType::Undo ? CanUndo() : model->CanExecute(type, hints->GetCurrentTiles());
}

bool GameController::CanUndo() const { return undo->CanUndo(); }

void GameController::OnWobbleFinished(SpecialType type) {
    if (type == SpecialType::Hint) hints->RestartWobbleTimer();
}

void GameController::Enqueue(CommandLibrary::CommandList commands) {
    for (auto& command : commands) queue.Enqueue(Commands::Try(std::move(command), [this] { RebuildBoard(); }));
}

// Called if an error has interrupted the animation of a move. The tiles on the screen may then differ from those that are really
// left. So this replaces them, and the player can go on.
void GameController::RebuildBoard() {
    if (model->GetGameState() != GameState::Ongoing) return;   // the player has won or lost, and needs no tiles any more
    // PowerUpPlayback can replace all tiles, because a shuffle does that, too. The old instance may still ignore the player's taps
    // because of the interrupted animation. So a new one is used.
    powerUps = std::make_shared<PowerUpPlayback>(*this);
    powerUps->RecreateTiles();
    undo->SetUndoUnavailable();   // matched tiles have lost their views, so the player wouldn't see them if they returned
    UnfreezeTime();   // the interrupted animation may have stopped the level's clock
}

void GameController::CheckGameState() { levelEnd->CheckGameState(); }

// Stops the level's clock, the combo's clock, and the animations that point out that few matches are left.
void GameController::FreezeTime() {
    gameUI->PauseComboCounter(true);
    model->GetComboCounterModel().Freeze();
    moves->FreezeLowMatchWarning(true);
    frozen = true;
}

// Starts or resumes everything that FreezeTime() stops.
void GameController::UnfreezeTime() {
    frozen = false;
    ComboCounterModel& combo = model->GetComboCounterModel();
    if (combo.IsFrozen()) {
        gameUI->PauseComboCounter(false);
        combo.UnFreeze();
    }
    moves->FreezeLowMatchWarning(false);
}

// Teddies may still have to leave the board before the player can tap again. So this waits for all moves that are being shown.
void GameController::ResumeCombo() {
    Enqueue(Commands::Do([this] {
        if (levelEnd->IsWon()) return;
        model->GetComboCounterModel().MeasureTimeFromNow();
        gameUI->PauseComboCounterFalldown(false);
    }));
}

void GameController::Pause() {
    FreezeTime();
    view->SetActivePauseMode(true);
}

// Continues the level after the pause menu, where the player may have turned auto-zoom on or off.
void GameController::UnPause() {
    if (GetPlayer().GetSettings().GetUseAutoZoom()) {
        ZoomToBoard();
    } else {
        zoomableCamera.ForgetBoard();
        zoomableCamera.ZoomOut(zoomableCamera.GetLevelLostZoomOutDuration());   // as quickly as after a lost level
    }
    UnfreezeTime();
    view->SetActivePauseMode(false);
}

// Opens the pause menu when the player switches to another app. That isn't needed while the level's time stands still anyway, and
// some tutorials (`blockPauseLevel`) must not be interrupted by the menu.
void GameController::OnFocus(bool hasFocus) {
    const bool canPause = !frozen && !GetBlockInput() && !blockPauseLevel;
    if (hasFocus || !canPause) return;
    Pause();
    PausePUData data;
    data.gameController = this;
    PopupManager::GetInstance().ShowPopup<PopupPause>(OpenFlags::None, data);
}

// Asks whether the player wants to quit the level. Returns true if that isn't possible now, so that another listener can react.
bool GameController::OnGoogleBackButtonPressed() {
    const bool canAsk = gameUI->IsInterfaceShown() && !GetBlockInput() && !PopupManager::GetInstance().HasOpenPopup() &&
                        !FTUEManager::GetBackButtonBlocked();
    if (canAsk) ShowLevelQuitWarning();
    return !canAsk;
}

void GameController::ZoomToBoard(bool onStart) {
    if (!GetPlayer().GetSettings().GetUseAutoZoom()) return;
    zoomableCamera.ZoomToBoard(*model, *view, onStart);
}

void GameController::RefitBoard(std::optional<double> duration) {
    if (!zoomableCamera.HasBoard()) return;   // for example, the player has turned off auto-zoom
    zoomableCamera.ForgetBoard();             // otherwise the camera only moves if tiles have left the board
    zoomableCamera.ZoomToBoard(*model, *view, /*onStart=*/false, duration);
}

// Shows the whole board, so that players see what was left when they lost.
void GameController::ZoomOut() {
    if (!GetPlayer().GetSettings().GetUseAutoZoom()) return;
    zoomableCamera.ZoomOut(zoomableCamera.GetLevelLostZoomOutDuration());
    zoomableCamera.ForgetBoard();
}

// Called when the player has lost or quit the level. Stops everything that is still going on, and removes the tiles.
void GameController::LeaveBoard() {
    inputBlockAfterLevel = BlockInput();
    levelStart->Stop();
    dart->End();
    undo->SetUndoUnavailable();
    queue = {};
    zoomableCamera.Stop();
    StopAllRoutines();
    gameUI->ResetComboCounter();
    gameUI->HideInterface(/*immediately=*/false);
    view->ClearView(/*fade=*/true);
}

// Samplers are tools that play levels. They need each match to be over before the next move is shown.
void GameController::WaitForSampler() {
    if (isSamplerAttachedAndInUse) {
        Enqueue(Commands::WaitForSecondsIfAny(scene.matchEffectTemplate->GetMatchEffectDuration()));
    }
}

// Called when the player closes the window of the game. If they are playing a level, they would lose it. So this shows a warning,
// and returns true, which keeps the window open. The game quits if the player confirms. It also quits if they close the window
// again, because this then returns false.
bool GameController::AskBeforeClosing() {
    if (ZuzivazSceneManager::IsNull() || PopupManager::IsNull()) return false;   // no level is loaded
    GameController& game = ZuzivazSceneManager::GetInstance().GetGameController();
    const bool isPlaying = game.model && game.model->GetGameState() == GameState::Ongoing && !game.GetBlockInput();
    const PopupManager& popups = PopupManager::GetInstance();
    const bool isCovered = popups.IsExpectingPopup() || (popups.HasOpenPopup() && popups.GetCurrentPopupName() != "PopupPause");
    const bool canAsk = isPlaying && !isCovered;
    if (canAsk) game.levelEnd->ShowLevelQuitWarning(/*closesGame=*/true);
    return canAsk;
}

void GameController::ShowLevelQuitWarning() { levelEnd->ShowLevelQuitWarning(); }
void GameController::OnContinueAccepted(SpecialType continueType) { levelEnd->OnContinueAccepted(continueType); }
void GameController::OnContinueDeclined() { levelEnd->OnContinueDeclined(); }
void GameController::QuitLevel() { levelEnd->QuitLevel(); }
void GameController::ShowBannerAd() { scene.bannerSpace->ShowBannerAd(); }

bool GameController::GetBlockInput() const {
    return inputBlock.IsHeld() || !model || model->GetGameState() != GameState::Ongoing || queue.Any() ||
           waitingForBoosterPurchase;
}

bool GameController::IsPaused() const {
    return GetBlockInput() || blockPauseLevel || dart->IsOn();
}

bool GameController::IsTileSetMode() const { return dynamic_cast<const TileSetLevelContext*>(levelContext.get()); }
int GameController::GetTileSetId() const {
    const auto* context = dynamic_cast<const TileSetLevelContext*>(levelContext.get());
    return context ? context->tileSetId : 0;
}
bool GameController::CountsForMap() const { return !IsTileSetMode() && !levelContext->debugMenuStart; }

bool GameController::IsStormBoosterActive() const {
    return levelContext && std::ranges::find(levelContext->boosts, BoostTypes::Storm) != levelContext->boosts.end();
}

const vn::analytics::event::UUID& GameController::GetCurrentLevelUUID() const { return levelTracking->GetCurrentUUID(); }
float GameController::GetComboVolume() const { return powerUps->IsPlayingStormEffects() ? 0.1f : 1; }

TileView* GameController::FindView(const TileModel& tile) const { return (*view)[tile.GetBounds().position].Get(); }
MatchEffect& GameController::MakeMatchEffect() const { return Engine::SceneObject::Instantiate(scene.matchEffectTemplate); }

// Reports an event to the running tutorial. Some tutorials answer with a hint, which is shown like one from a power-up.
void GameController::StepFTUE(FTUEGameState state) {
    FTUEManager::GetInstance()->StepFTUE(state, gameUI->GetComboDropletTarget());
    if (const auto special = FTUEManager::GetInstance()->GetCurrentSpecialFtueResult())
        powerUps->PlaySpecialResult(*special);
}

void GameController::IncreaseProgress(ChallengeType type, int amount) const {
    DataFramework::Get<Challenges>()->IncreaseProgress(type, amount);
}

bool GameController::IsWideScreen() {
    const Engine::Vector2 size = Engine::Screen::GetSize();
    return size.y < 2 * size.x;
}

}  // namespace Corvex::Zuzivaz
