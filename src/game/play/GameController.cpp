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

// Connects the fields with the attributes in the scene file. AUTHORED() is for attributes that are called like the member variable.
void GameController::Describe(Engine::Fields& fields) {
    AUTHORED(fields, gameUI, powerUpManager, view, zoomableCamera);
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

// Releases the pictures of the tiles and of the interface, because no level is being played any more. The scene can prevent that,
// so that they needn't be loaded again.
void GameController::OnDisable() {
    const bool hasPlayed = tileSetData != nullptr;   // each level brings its set of tiles
    if (hasPlayed && !scene.blockSceneClearing) {
        if (view) view->ClearTileSet();
        if (gameUI) gameUI->ClearAssets();
    }
    if (DataFramework::IsNull()) return;   // the game is quitting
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

// Starts a level. First chooses the seed of the board, which decides how difficult the level is for this player.
void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context) {
    // The type of the context tells whether the level belongs to a city, to an event, or to a test.
    const LevelContext& contextOfLevel = *context;
    level->levelContext = typeid(contextOfLevel);
    SeedChoice choice = SeedChoice::Choose(*level, *context);
    choice.ConsiderBoostersAndGold(*level, *context);   // they change the player's chance to win, which may need another seed
    choice.LogDecision();
    StartLevel(std::move(level), std::move(context), choice);
}

// Prepares the interface, the camera and the board, and then lets LevelStart show them. The last level may have used the same
// objects, so everything returns to its initial state.
void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context,
                                const SeedChoice& choice) {
    TimeLogger::LogStart("GameController.StartLevel Start");
    currentLevel = std::move(level);
    levelContext = std::move(context);
    boardSeed = choice.seed;
    currentAbsLevel = currentLevel->absoluteLevelNumber;
    scene.matchEffectTemplate->UpdateTileWatermarkSkin();   // the picture of fireflies, which are also called watermarks
    CreateParts();
    zoomableCamera.Restore();
    scene.bannerSpace->Begin(currentAbsLevel);
    scene.wonParticles->SetActive(false);
    inputBlockAfterLevel = nullptr;
    waitingForBoosterPurchase = false;

    const auto& boosts = levelContext->boosts;
    gameUI->SetActive(true);
    gameUI->ResetGameUI(*currentLevel, boosts);
    // Levels without an undo button have a button for the highlight instead. This power-up shows free tiles.
    powerUpManager->ShowUndoOrHighlight(/*showUndo=*/UndoAvailability::IsUndoAvailableOrLocked(*currentLevel));
    powerUpManager->Reset();
    powerUpManager->InitPowerUps(*currentLevel);

    const BoardOptions options = {
        .seed = boardSeed.seed,
        .isSeedModifiable = choice.isModifiable,   // for analytics
        .createSolvableConfiguration = !boardSeed.solvabilityNotGuaranteed,
        .boosters = boosts,
        .watermarkCount = levelContext->fireflyCount,
    };
    model = std::make_shared<GameModel>(*currentLevel, options);
    view->ClearView(/*fade=*/true);
    moves->UpdatePossibleMatches();

    levelTracking->LevelStarted(*this, choice);

    // InitGoals() only displays the remaining time if time isn't frozen. Afterwards, time stays frozen until the player's
    // first tap.
    UnfreezeTime();
    InitGoals();
    FreezeTime();
    hasTimeStarted = false;
    levelStart->Begin();
    GetPlayer().CountUpRoundInSession();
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
    hints->UpdateFreeHint(static_cast<float>(deltaTime));
    if (!GetBlockInput()) hints->UpdateWobble(static_cast<float>(deltaTime));
}

// Makes the player's move: selects or deselects the tile, matches it with the selected one, starts its effect if it is a special
// tile, or throws a dart at it. Returns false if the tap has no effect, for example because a tutorial doesn't allow it.
bool GameController::OnTileClicked(TileView& tile) {
    const auto* tutorials = FTUEManager::GetInstance();
    const TilePosition position = tile.GetBounds().position;
    if (!tutorials->AllowTileClick(position) || (tutorials->GetBlockDeselectTiles() && tile.IsSelected())) return false;
    StepFTUE(FTUEGameState::Selection);
    UnfreezeTime();   // the level's time starts with the player's first tap
    if (!model->HasTile(position)) return false;
    if (dart->IsOn()) return dart->ThrowAt(tile);
    if (tile.IsBlocked()) {
        ShakeBlockedTile(tile);
        return false;
    }

    Enqueue(Commands::PlayAudio(SoundEffectType::TileSelected, /*pitch=*/1, /*index=*/0, tapVolume));
    const TileRef tapped = (*model)[position];
    const TapResult result = model->SelectTileAt(position);
    if (const auto* match = std::get_if<MatchTileResult>(&result); match && !hints->GetCurrentTiles().empty()) {
        // The match ends the current hint. If the player undoes the match, the same tiles are highlighted again.
        match->matchResult->updateBoardResult.tilesHighlightedBefore = hints->GetCurrentTiles();
    }
    moves->PlayTileResult(result);
    if (tapped->Is<MatchableTileModel>()) tile.ShowClickEffect();
    CheckGameState();
    return true;
}

// Called when the player taps a blocked tile. Shakes this tile and the tiles that block it, so that the player sees why they can't
// take it.
void GameController::ShakeBlockedTile(TileView& tile) const {
    const TileModel& blocked = *tile.GetTileModel();
    if (model->IsTileCompletelyCovered(blocked.GetBounds().position)) return;   // the player can't even see this tile
    const bool canShake = tile.ShowShake();   // some kinds of tiles never move
    if (!canShake) return;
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

// Called if showing a move has failed. Rebuilds the tiles on the screen from the model, so that the player can go on.
void GameController::RebuildBoard() {
    if (model->GetGameState() != GameState::Ongoing) return;
    powerUps = std::make_shared<PowerUpPlayback>(*this);   // a new instance, because the old one may still block input
    powerUps->RecreateTiles();   // the same function shows the new tiles after a shuffle
    UnfreezeTime();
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
    hasTimeStarted = true;
    ComboCounterModel& combo = model->GetComboCounterModel();
    if (combo.IsFrozen()) {
        gameUI->PauseComboCounter(false);
        combo.UnFreeze();
    }
    moves->FreezeLowMatchWarning(false);
}

void GameController::ResumeTime() {
    if (hasTimeStarted) UnfreezeTime();
}

void GameController::ResumeCombo() {
    if (levelEnd->IsWon()) return;
    model->GetComboCounterModel().MeasureTimeFromNow();
    gameUI->PauseComboCounterFalldown(false);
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
    if (!waitingForBoosterPurchase) ResumeTime();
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

void GameController::RefitBoard() {
    if (!zoomableCamera.HasBoard()) return;
    zoomableCamera.ForgetBoard();   // otherwise the camera only moves if tiles have left the board
    ZoomToBoard();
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

// Called when the player closes the window, which would cost them the level. Returns true if the window stays open for a warning.
// If the player closes the window again, this function returns false, and the game quits.
bool GameController::AskBeforeClosing() {
    if (ZuzivazSceneManager::IsNull() || PopupManager::IsNull()) return false;
    GameController& game = ZuzivazSceneManager::GetInstance().GetGameController();
    const auto canShowWarning = [] {
        const PopupManager& popups = PopupManager::GetInstance();
        return !popups.HasOpenPopup() || popups.GetCurrentPopupName() == "PopupPause";
    };
    const bool isPlaying = game.model && game.model->GetGameState() == GameState::Ongoing;
    if (!isPlaying || !canShowWarning() || game.closing.IsRunning()) return false;
    const auto ask = Commands::Do([&game, canShowWarning] {
        if (canShowWarning()) game.ShowLevelQuitWarning();
    });
    game.closing = Commands::RunOn(
        // Wait until the tiles of the last match have landed.
        Commands::Sequence(Commands::WaitWhile([&game] { return game.GetBlockInput(); }), ask), game);
    return true;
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
MatchEffect& GameController::MakeMatchEffect() const {
    MatchEffect& effect = Engine::SceneObject::Instantiate(scene.matchEffectTemplate);
    effect.SetScoreBar(gameUI->GetScorePlace());
    return effect;
}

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
