#include "game/play/controller/LevelStart.h"

#include <algorithm>

#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/LuckyStreakManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/play/GameController.h"
#include "game/play/controller/BannerSpace.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/hud/ComboCounterView.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/entry/PreLevelBoosters.h"
#include "game/play/views/GameView.h"
#include "game/popups/banners/PopupStageBannerFirstWins.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

namespace {

constexpr double stormIntroDuration = 0.3333333, luckyStreakDuration = 2.75;

template <class T>
bool Contains(const std::vector<T>& list, T value) {
    return std::ranges::find(list, value) != list.end();
}

// Begins a change of scenes and lets it fail. WorldMapMenu opens a map after each failed change. The code of the levels knows
// nothing about maps, so it can't open one itself.
void ReturnToMap() {
    // The change fails if this token is released while the screen is covered. That happens when this function ends.
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();
    PopupManager::GetInstance().TransitionIn(Popup::TransitionType::Bushes);
}

}  // namespace

void LevelStart::Begin() {
    lossesBeforeFirstWin = FindLossesBeforeFirstWin();
    Commands::RunOn(Commands::Try(ShowBoard(), [self = Engine::Hold(this)] { self->Cancel(); }), *controller);
}

// Called if the start of the level fails. Players can still play the board if it is visible. Otherwise they return to the
// map and get their boosters back.
void LevelStart::Cancel() {
    if (isBoardVisible) {
        isOpening = false;
        return;
    }
    GiveUp(*controller->GetCurrentLevel(), *controller->GetLevelContext());
}

// Called if a level can't start. Gives back the boosters that the player has chosen for it, and returns to a map.
void LevelStart::GiveUp(const LevelData& level, LevelContext& context) {
    PreLevelBoosters::RefundBoosters(level, context);
    FTUEManager::GetInstance()->EndFTUE();   // a tutorial may be waiting for the board
    ReturnToMap();
}

// In a certain tournament, players earn points for levels that they win for the first time. If the player can earn points in this
// level, returns how often they have lost it, because each loss makes the win less valuable. Otherwise, the result is empty.
std::optional<int> LevelStart::FindLossesBeforeFirstWin() const {
    const LevelData& level = *controller->GetCurrentLevel();
    if (controller->IsTileSetMode()) return {};   // the level belongs to an event, and not to the map
    const auto& tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserFirstWins);
    if (!tournament.IsRunning()) return {};
    const int minLevel = DataFramework::Get<GameConfigBehaviour>()->GetUI().firstWinsTournaments.minLevel;
    if (level.absoluteLevelNumber < minLevel) return {};
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(level.worldLevelIndex);
    const bool hasWonBefore = record.GetMaxScore() >= 1;
    if (hasWonBefore) return {};
    return record.GetLoses();
}

// Used while a level begins with animations. As long as the returned token exists, taps on tiles are ignored. They speed up the
// animations instead.
CommandLibrary::Token LevelStart::BlockTaps() const {
    const auto canFastForward = [] {
        if (FTUEManager::GetInstance()->IsRunning()) return false;   // a tutorial needs the player's taps
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        // Popups can't be fast-forwarded, except for a banner about a tournament, which appears by itself when the level begins.
        return !popup || dynamic_cast<PopupStageBannerFirstWins*>(popup.Get()) != nullptr;
    };
    struct BothTokens { CommandLibrary::Token inputBlock, fastForward; };
    return std::make_shared<BothTokens>(controller->BlockInput(), FastForward::Offer(canFastForward));
}

// Called when a level starts, while a curtain covers the screen. Prepares the board behind the curtain, and then opens the curtain.
// The tiles fly in meanwhile.
CommandEnumerator LevelStart::ShowBoard() {
    TimeLogger::Log("GameController.StartLevel StartQueue Start");
    // If an error ends this function while the curtain is closed, the end of this token lets the player return to a map.
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();
    tapBlock = BlockTaps();   // the player can't tap tiles until all animations are over
    GameUIManager& ui = *controller->GetGameUI();
    co_yield Commands::WaitWhile([&ui] { return !ui.IsReady(); });   // the scene may have just been loaded

    controller->ShowBannerAd();
    ui.ShowInterface();
    GameView& view = *controller->GetView();
    const auto onMovedIn = [self = Engine::Hold(this)] { self->OnTilesMovedIn(); };
    view.Init(*controller, controller->GetModel(), /*mustCenterBoard=*/true, onMovedIn, /*isShuffle=*/false);   // creates the tiles
    co_yield Commands::WaitWhile([&view] { return !view.IsBoardBgDownloadFinished(); });   // the picture behind the tiles

    controller->ZoomToBoard(/*onStart=*/true);
    co_yield Commands::WaitForFrames(2);   // so that the board has been drawn before the curtain opens
    PopupManager::GetInstance().TransitionOut();   // opens the curtain
    isBoardVisible = true;
    sceneChange = nullptr;
    CountAsStarted();
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->UpdateBoard());   // opens trunks that nothing covers
    // In a certain tournament, the first win in a level earns points. A banner shows how valuable it is: less after each loss.
    if (lossesBeforeFirstWin) co_yield PopupManager::GetInstance().ShowStageBannerFirstWin(*lossesBeforeFirstWin);
    isOpening = false;   // ShowBoosters() is waiting for this
}

// Called when the player sees the board. Only now does the level count as started, and can cost a life.
void LevelStart::CountAsStarted() const {
    UserDataBehaviour& userData = GetPlayer();
    userData.GetProgress().HandleLevelStart(*controller->GetLevelContext(), *controller->GetCurrentLevel());
    const bool hasUnlimitedLives = userData.GetConsumables().GetUnlimitedHeartsActive();
    userData.GetConsumables().HandleLevelStart(hasUnlimitedLives);
}

// Called when the last tile has landed. If a booster's effect fails, the player can play at once.
void LevelStart::OnTilesMovedIn() {
    Commands::RunOn(Commands::Try(ShowBoosters(), [self = Engine::Hold(this)] { self->Finish(); }),
                    *controller);
    controller->GetLevelEnd().PrepareOffers();
}

// Starts the tutorial of this level, if it has one.
void LevelStart::BeginLesson() {
    controller->GetPowerUpManager()->TryStartFTUEonStart(*controller->GetCurrentLevel(), controller->GetModel()->GetBoosters());
    controller->StepFTUE(FTUEGameState::LevelStart);
    if (FTUEManager::GetInstance()->IsRunning()) tapBlock = nullptr;   // the tutorial needs the player's taps
}

// Boosters only take effect when nothing else is shown, and no tutorial needs the board.
bool LevelStart::MustBoostersWait() const {
    return PopupManager::GetInstance().GetPopup<PopupStageBannerFirstWins>() ||
           FTUEManager::GetInstance()->IsRunning() || isOpening ||
           controller->GetPowerUpManager()->IsInLevelFTUERunning() || controller->GetDart().IsPlaying();
}

// Boosters make a level easier. Players choose or win them before the level starts. This function runs when the tiles have landed.
// It starts the level's tutorial, if there is one. Then it shows what each booster does.
CommandEnumerator LevelStart::ShowBoosters() {
    TimeLogger::Log("GameController.StartLevel ShowPossibleEffectsAndAnimations Start");
    co_yield Commands::WaitWhile([this] { return isOpening; });   // a banner may still cover the board
    BeginLesson();
    co_yield Commands::WaitWhile([this] { return MustBoostersWait(); });   // until the tutorial is over

    if (!tapBlock) tapBlock = BlockTaps();   // BeginLesson() has released it if the tutorial needed the player's taps
    const GameModel& model = *controller->GetModel();
    // The storm makes some matches by itself. These can already win a small level.
    if (Contains(model.GetBoosters(), BoostTypes::Storm) && model.HasStormAffectedTiles()) co_yield PlayStorm();
    if (model.GetGameState() == GameState::Won) {
        tapBlock = nullptr;
        co_return;
    }
    // Other boosters are special tiles, for example bombs. They now replace ordinary tiles on the board.
    if (!model.GetBoosters().empty()) {
        const auto isPlaying = std::make_shared<bool>(true);
        controller->GetView()->ReplaceToBoosterTilesAnimation([isPlaying] { *isPlaying = false; });
        co_yield Commands::WaitWhile([isPlaying] { return *isPlaying; });
    }
    if (HasLuckyStreak()) co_yield PlayLuckyStreak();   // shows the gift for several wins in a row: free boosters
    ShowHighlight();   // shows the last two boosters, the flashlight and a raised combo, and then lets the player begin
}

// Returns true if the player has won several levels in a row, and gets free boosters in this level for it.
bool LevelStart::HasLuckyStreak() const {
    const int city = controller->GetCurrentLevel()->worldLevelIndex.worldIndex;
    const auto streaks = DataFramework::Get<LuckyStreakManager>();
    return streaks->IsLuckyStreakLevel(*controller->GetLevelContext(), city, /*checkProgress=*/true);
}

// The storm is a booster that makes some matches by itself before the player's first move.
CommandEnumerator LevelStart::PlayStorm() {
    const auto& animator = controller->GetScene().stormBoostAnimator;
    co_yield Commands::WaitForFrames(2);   // a short pause after the tiles have landed
    animator->GetObject().SetActive(true);
    animator->Play("StormBoostIntroEffect");
    co_yield Commands::PlayAudio(SoundEffectType::GiftOpening);
    co_yield Commands::WaitForSeconds(stormIntroDuration);

    controller->GetPowerUps().PlaySpecialResult(
        controller->GetModel()->ExecuteSpecial(SpecialType::Storm, /*isSpecialTile=*/false));
    controller->CheckGameState();   // the storm may have won the level
    co_yield Commands::WaitWhile([this] { return controller->GetPowerUps().IsPlayingStormEffects(); });
    controller->FreezeTime();   // the combo of these matches waits for the player's first tap
    animator->SetTrigger("Leave");   // the storm fades out
}

// Players who win several levels in a row get free boosters. Shows the gift that these boosters come from.
CommandEnumerator LevelStart::PlayLuckyStreak() {
    const auto& animator = controller->GetScene().luckyStreakAnimator;
    const int level = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>().GetLuckyStreakLevel();
    animator->GetObject().SetActive(true);
    animator->Play(fmt::format("LuckyStreakGift{}", level));
    co_yield Commands::WaitForSeconds(luckyStreakDuration);
    animator->GetObject().SetActive(false);
}

// When a level starts, the player sees their boosters one after another. This function shows the flashlight, a booster that
// highlights all free tiles. Afterwards, or if the player has no flashlight, ShowCombo() shows the last booster.
void LevelStart::ShowHighlight() {
    const auto& boosters = controller->GetModel()->GetBoosters();
    const bool hasFlashlight =
        Contains(boosters, BoostTypes::HighlightPlayableTiles) || Contains(boosters, BoostTypes::LuckyStreakHighlight);
    const bool isFirstLevel = controller->GetCurrentLevel()->absoluteLevelNumber == 1 && !controller->IsTileSetMode();
    if (hasFlashlight && !isFirstLevel) {   // in the first level, a tutorial shows the player what to do
        controller->GetView()->ShowHighlightEffect([self = Engine::Hold(this)] { self->ShowCombo(); });
    } else {
        ShowCombo();
    }
}

void LevelStart::ShowCombo() {
    TimeLogger::Log("GameController.StartLevel ShowPossibleEffectsAndAnimations End");
    TimeLogger::LogEnd("GameController.StartLevel StartQueue End");
    controller->GetGameUI()->GetComboView()->PlayLuckyStreakAnimation([self = Engine::Hold(this)] { self->Finish(); });
}

void LevelStart::Finish() {
    tapBlock = nullptr;
    controller->GetMoves().FreezeLowMatchWarning(false);
    controller->GetMoves().UpdatePossibleMatches();
}

}  // namespace Corvex::Zuzivaz
