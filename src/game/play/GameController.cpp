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

void GameController::Describe(Engine::Fields& fields) {
    AUTHORED(fields, gameUI, powerUpManager, view);
    fields("bannerSpace", scene.bannerSpace);
    fields("matchEffectTemplate", scene.matchEffectTemplate);
    fields("wonParticles", scene.wonParticles);
    fields("luckyStreakAnimator", scene.luckyStreakAnimator);
    fields("stormBoostAnimator", scene.stormBoostAnimator);
    fields("snowGlobe", scene.snowGlobe);
    AUTHORED(fields, zoomableCamera);
    fields("stormEffectCurv", scene.stormEffectCurv);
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
    LogContextHandler::sources.level = [self = Engine::Handle(this)] { return self ? DescribeLevel(*self) : std::nullopt; };
    Assert::IsNotNull(view, "gameView != null");
    ASSERT_PRESENT(gameUI, powerUpManager);
    zoomableCamera.Init();
    CreateParts();
}

void GameController::OnEnable() {
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(this, BackButtonListener::GameController);
}

void GameController::OnDisable() {
    if (setData && !scene.blockSceneClearing) {
        if (view) view->ClearTileSet();
        if (gameUI) gameUI->ClearAssets();
    }
    if (DataFramework::IsNull()) return;
    DataFramework::Get<GoogleBackButtonManager>()->RemoveListener(BackButtonListener::GameController);
}

void GameController::CreateParts() {
    queue = {};
    levelTracking = std::make_unique<LevelTracking>();
    hints = std::make_shared<Hints>(*this);
    moves = std::make_shared<MovePlayback>(*this);
    powerUps = std::make_shared<PowerUpPlayback>(*this);
    dart = std::make_shared<DartMode>(*this);
    undo = std::make_shared<UndoStack>(*this);
    start = std::make_shared<LevelStart>(*this);
    end = std::make_shared<LevelEnd>(*this);
}

void GameController::InjectLevelStarter(Handle<ILevelStartLocation> starter) {
    Assert::IsTrue(static_cast<bool>(starter), "levelMap != null");
    levelStarter = starter;
}

void GameController::SetTileSet(std::shared_ptr<const TileSetData> tileSet) {
    ASSERT_PRESENT(tileSet);
    setData = std::move(tileSet);
}

void GameController::ClearTileSet() { view->ClearTileSet(); }

void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context) {
    const LevelContext& kind = *context;
    level->levelContext = typeid(kind);
    SeedChoice choice = SeedChoice::Choose(*level, *context);
    choice.ModifyWinChance(*level, *context);
    choice.LogDecision();
    StartLevel(std::move(level), std::move(context), choice);
}

void GameController::StartLevel(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context,
                                const SeedChoice& choice) {
    TimeLogger::LogStart("GameController.StartLevel Start");
    currentLevel = std::move(level);
    levelContext = std::move(context);
    seed = choice.seed;
    currentAbsLevel = currentLevel->absoluteLevelNumber;
    scene.matchEffectTemplate->UpdateTileWatermarkSkin();
    CreateParts();
    zoomableCamera.Restore();
    scene.bannerSpace->Begin(currentAbsLevel);
    scene.wonParticles->SetActive(false);
    inputBlockAfterLevel = nullptr;
    waitingForBoosterPurchase = false;

    const auto& boosts = levelContext->boosts;
    gameUI->SetActive(true);
    gameUI->ResetGameUI(*currentLevel, boosts);
    powerUpManager->ActivatePowerupUndo(UndoAvailability::IsUndoAvailableOrLocked(*currentLevel));
    powerUpManager->Reset();
    powerUpManager->InitPowerUps(*currentLevel);

    const BoardOptions options = {
        .seed = seed.seed,
        .modifiedSeed = choice.isModified,
        .createSolvableConfiguration = !seed.solvabilityNotGuaranteed,
        .boosters = boosts,
        .watermarkCount = levelContext->waterMarkCount,
    };
    model = std::make_shared<GameModel>(*currentLevel, options);
    view->ClearView(true);
    moves->PlayUpdatePossibleMatch();

    levelTracking->LevelStarted(*this, choice);

    // InitGoals() only displays the remaining time if time isn't frozen. Afterwards, time stays frozen until the player's
    // first tap.
    UnfreezeTime();
    InitGoals();
    FreezeTime();
    hasMoved = false;
    start->Begin();
    GetPlayer().CountUpRoundInSession();
}

void GameController::InitGoals() {
    gameUI->SetActiveGoal(GoalDefinitions::Tiles, model->HasMatchTileGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Teddy, model->HasTeddyTileGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Gold, model->HasGoldTileGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Timed, model->HasTimedSecondsGoal());
    gameUI->SetActiveGoal(GoalDefinitions::Trunk, model->HasTrunkGoal());
    UpdateGoals();
}

void GameController::UpdateGoals() {
    gameUI->UpdateGoalValue(GoalDefinitions::Tiles, model->GetMatchGoalTilesLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Teddy, model->GetTeddyGoalTilesLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Gold, model->GetGoldGoalTilesLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Trunk, model->GetTrunksLeft());
    if (frozen) return;
    const int seconds = static_cast<int>(model->GetTimedSecondsLeft());
    gameUI->UpdateGoalValue(GoalDefinitions::Timed, fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60));
}

void GameController::OnUpdate() {
    const double deltaTime = Engine::Clock::GetDelta();
    roundDuration += static_cast<float>(deltaTime);
    queue.Update(deltaTime);
    if (model && view->FollowScreen()) RefitBoard();
    zoomableCamera.Update(deltaTime);
    if (frozen || !model) return;

    levelTracking->Update(deltaTime);
    if (model->UpdateTimeLeft(static_cast<float>(deltaTime))) end->RunOutOfTime();
    gameUI->UpdateTime(
        std::chrono::duration_cast<Extension::TimeSpan>(std::chrono::duration<float>(model->GetTimedSecondsLeft())));
    hints->UpdateFreeHint(static_cast<float>(deltaTime));
    if (!GetBlockInput()) hints->UpdateWobble(static_cast<float>(deltaTime));
}

bool GameController::OnTileClicked(TileView& tile) {
    const auto* tutorials = FTUEManager::GetInstance();
    const TilePosition position = tile.GetBounds().position;
    if (!tutorials->AllowTileClick(position) || (tutorials->GetBlockDeselectTiles() && tile.IsSelected())) return false;
    StepFTUE(FTUEGameState::Selection);
    UnfreezeTime();
    if (!model->HasTile(position)) return false;
    if (dart->IsOn()) return dart->ThrowAt(tile);
    if (tile.IsBlocked()) return ShakeBlockedTile(tile), false;

    Enqueue(Commands::PlayAudio(SoundEffectType::TileSelected, 1, 0, tapVolume));
    const TileRef tapped = (*model)[position];
    const TapResult result = model->SelectTileAt(position);
    if (const auto* match = std::get_if<MatchTileResult>(&result); match && !hints->GetCurrentTiles().empty()) {
        match->matchResult->updateBoardResult.stopHighlightingTilesResult = hints->GetCurrentTiles();
    }
    moves->PlayTileResult(result);
    if (tapped->Is<MatchableTileModel>()) tile.ShowClickEffect();
    CheckGameState();
    return true;
}

// Shakes a blocked tile and the tiles that block it. Nothing happens if the blocked tile is completely covered.
void GameController::ShakeBlockedTile(TileView& tile) const {
    const TileModel& blocked = *tile.GetTileModel();
    if (model->IsTileCompletelyCovered(blocked.GetBounds().position) || !tile.ShowShake()) return;
    for (const auto& blocking : blocked.GetNeighborsBlockingThisTile()) {
        if (const auto blockingView = FindTileView(*blocking)) blockingView->ShowSmallShake();
    }
}

void GameController::OnSpecialButtonClicked(SpecialType type) {
    Assert::IsTrue(type != SpecialType::None, "type != SpecialType.None");
    hints->RestartWobbleTimer();
    if (type != SpecialType::Dart) levelTracking->IncreasePowerUpsUsage(type);   // darts are counted when they are thrown
    switch (type) {
        case SpecialType::Shuffle: powerUps->EnqueueShuffle(); break;
        case SpecialType::Undo: undo->ExecuteUndo(); break;
        case SpecialType::Dart: dart->ExecuteDart(); break;
        case SpecialType::HighlightBoost: powerUps->AddHighlightBoost(); break;
        default: powerUps->PlaySpecialResult(model->ExecuteSpecial(type, false));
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
    powerUps->RecreateTiles();
    UnfreezeTime();
}

void GameController::CheckGameState() { end->CheckGameState(); }

void GameController::FreezeTime() {
    gameUI->PauseComboCounter(true);
    model->GetComboCounterModel().Freeze();
    moves->FreezeLowPossibleMatchIndication(true);
    frozen = true;
}

void GameController::UnfreezeTime() {
    frozen = false;
    hasMoved = true;
    ComboCounterModel& combo = model->GetComboCounterModel();
    if (combo.IsFrozen()) {
        gameUI->PauseComboCounter(false);
        combo.UnFreeze();
    }
    moves->FreezeLowPossibleMatchIndication(false);
}

void GameController::ResumeTime() {
    if (hasMoved) UnfreezeTime();
}

void GameController::ResumeCombo() {
    if (end->IsWon()) return;
    model->GetComboCounterModel().UpdateLastMatchAt();
    gameUI->PauseComboCounterFalldown(false);
}

void GameController::Pause() {
    FreezeTime();
    view->SetActivePauseMode(true);
}

void GameController::UnPause() {
    if (GetPlayer().GetSettings().GetUseAutoZoom()) {
        ZoomToBoard(false);
    } else {
        zoomableCamera.ForgetBoard();
        zoomableCamera.ZoomOut(zoomableCamera.GetLevelLostZoomOutDuration());
    }
    if (!waitingForBoosterPurchase) ResumeTime();
    view->SetActivePauseMode(false);
}

void GameController::OnFocus(bool hasFocus) {
    if (hasFocus || frozen || GetBlockInput() || blockPauseLevel) return;
    Pause();
    PausePUData data;
    data.gameController = this;
    PopupManager::GetInstance().ShowPU<PopupPause>(OpenFlags::None, data);
}

bool GameController::OnGoogleBackButtonPressed() {
    if (!gameUI->GetSettingsShown() || GetBlockInput() || PopupManager::GetInstance().HasOpenPu() ||
        FTUEManager::GetBackButtonBlocked()) {
        return true;
    }
    ShowLevelQuitWarning();
    return false;
}

void GameController::ZoomToBoard(bool onStart) {
    if (!GetPlayer().GetSettings().GetUseAutoZoom()) return;
    zoomableCamera.ZoomToBoard(*model, *view, onStart);
}

void GameController::RefitBoard() {
    if (!zoomableCamera.HasBoard()) return;
    zoomableCamera.ForgetBoard();
    ZoomToBoard(false);
}

// Shows the whole board, so that players see what was left when they lost.
void GameController::ZoomOut() {
    if (!GetPlayer().GetSettings().GetUseAutoZoom()) return;
    zoomableCamera.ZoomOut(zoomableCamera.GetLevelLostZoomOutDuration());
    zoomableCamera.ForgetBoard();
}

void GameController::LeaveBoard() {
    inputBlockAfterLevel = BlockInput();
    start->Stop();
    dart->End();
    undo->SetUndoUnavailable();
    queue = {};
    zoomableCamera.Stop();
    StopAllRoutines();
    gameUI->ResetComboCounter();
    gameUI->InterfaceHideAll(false);
    view->ClearView(true);
}

void GameController::WaitForSampler() {
    if (isSamplerAttachedAndInUse)
        Enqueue(Commands::WaitForSecondsSafe(scene.matchEffectTemplate->GetMatchEffectDuration()));
}

bool GameController::AskBeforeClosing() {
    if (ZuzivazSceneManager::IsNull() || PopupManager::IsNull()) return false;
    GameController& game = ZuzivazSceneManager::GetInstance().GetGameController();
    const auto isFree = [] {
        const PopupManager& popups = PopupManager::GetInstance();
        return !popups.HasOpenPu() || popups.GetCurrentPopupName() == "PopupPause";
    };
    const bool isPlaying = game.model && game.model->GetGameState() == GameState::Ongoing && isFree();
    if (!isPlaying || game.closing.IsRunning()) return false;
    const auto ask = Commands::Do([&game, isFree] {
        if (isFree()) game.ShowLevelQuitWarning();
    });
    game.closing = Commands::RunOn(
        // Wait until the tiles of the last match have landed.
        Commands::Sequence(Commands::WaitWhile([&game] { return game.GetBlockInput(); }), ask), game);
    return true;
}

void GameController::ShowLevelQuitWarning() { end->ShowLevelQuitWarning(); }
void GameController::OnContinueAccepted(SpecialType continueType) { end->OnContinueAccepted(continueType); }
void GameController::OnContinueDeclined() { end->OnContinueDeclined(); }
void GameController::QuitLevel() { end->QuitLevel(); }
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

void GameController::StepFTUE(FTUEGameState state) {
    FTUEManager::GetInstance()->StepFTUE(state, gameUI->GetComboDropletTarget());
    if (const auto special = FTUEManager::GetInstance()->GetCurrentSpecialFtueResult())
        powerUps->PlaySpecialResult(*special);
}

void GameController::IncreaseProgress(ChallengeType type, int amount) const {
    DataFramework::Get<Challenges>()->IncreaseProgress(type, amount);
}

bool GameController::Is_AspectRatio_4_3() {
    const Engine::Vector2 size = Engine::Screen::GetSize();
    return size.y < 2 * size.x;
}

}  // namespace Corvex::Zuzivaz
