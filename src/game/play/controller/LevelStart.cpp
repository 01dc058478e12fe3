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

}  // namespace

void LevelStart::Begin() {
    snowGlobeRetryCount = FindSnowGlobeRetryCount();
    Commands::RunOn(Commands::Try(ShowBoard(), [self = Engine::Hold(this)] { self->Cancel(); }), *controller);
}

// Called if the start of the level fails. Players can still play the board if it is visible. Otherwise they return to the
// map and get their boosters back.
void LevelStart::Cancel() {
    if (isBoardThere) {
        playingStartAnim = false;
        return;
    }
    GiveUp(*controller->GetCurrentLevel(), *controller->GetLevelContext());
}

void LevelStart::GiveUp(const LevelData& level, LevelContext& context) {
    PreLevelBoosters::RefundBoosters(level, context);
    FTUEManager::GetInstance()->EndFTUE();   // a tutorial may be waiting for the board
    // Cover the screen, and release the token while the screen is still covered. SceneTransition then reports that the change of
    // scenes was abandoned, and WorldMapMenu opens a map.
    const CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    PopupManager::GetInstance().TransitionIn(Popup::TransitionType::Bushes);
}

std::optional<int> LevelStart::FindSnowGlobeRetryCount() const {
    const LevelData& level = *controller->GetCurrentLevel();
    if (controller->IsTileSetMode()) return {};
    if (!DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserFirstWins).IsRunning())
        return {};
    if (level.absoluteLevelNumber < DataFramework::Get<GameConfigBehaviour>()->GetUI().firstWinsTournaments.minLevel) return {};
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(level.worldLevelIndex);
    return record.GetMaxScore() < 1 ? std::optional(record.GetLoses()) : std::nullopt;
}

// Ignores taps on tiles. A tap fast-forwards the animations instead, unless a tutorial or a popup is open.
CommandLibrary::Token LevelStart::BlockTaps() const {
    const auto isWatched = [] {
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        return !FTUEManager::GetInstance()->IsRunning() && (!popup || dynamic_cast<PopupStageBannerFirstWins*>(popup.Get()));
    };
    return std::make_shared<std::pair<CommandLibrary::Token, CommandLibrary::Token>>(controller->BlockInput(),
                                                                                     FastForward::Offer(isWatched));
}

CommandEnumerator LevelStart::ShowBoard() {
    TimeLogger::Log("GameController.StartLevel StartQueue Start");
    CommandLibrary::Token transition = PopupManager::GetInstance().HoldTransition();
    intro = BlockTaps();
    GameUIManager& ui = *controller->GetGameUI();
    co_yield Commands::WaitWhile([&ui] { return !ui.IsInited(); });   // the scene may have just been loaded

    controller->ShowBannerAd();
    ui.InterfaceShow();
    GameView& view = *controller->GetView();
    const auto onMovedIn = [self = Engine::Hold(this)] { self->OnTilesMovedIn(); };
    view.Init(*controller, controller->GetModel(), true, onMovedIn, false);
    co_yield Commands::WaitWhile([&view] { return !view.IsBoardBgDownloadFinished(); });

    controller->ZoomToBoard(/*onStart=*/true);
    co_yield Commands::WaitForFrames(2);
    PopupManager::GetInstance().TransitionOut();
    isBoardThere = true;
    transition = nullptr;
    // The level only counts as started, and only costs a life, once the board is visible.
    UserDataBehaviour& userData = GetPlayer();
    userData.GetProgress().HandleLevelStart(*controller->GetLevelContext(), *controller->GetCurrentLevel());
    userData.GetConsumables().HandleLevelStart(userData.GetConsumables().GetUnlimitedHeartsActive());
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->UpdateBoard());
    if (snowGlobeRetryCount) co_yield PopupManager::GetInstance().ShowStageBannerFirstWinPU(*snowGlobeRetryCount);
    playingStartAnim = false;
}

void LevelStart::OnTilesMovedIn() {
    Commands::RunOn(Commands::Try(ShowPossibleEffectsAndAnimations(), [self = Engine::Hold(this)] { self->Finish(); }),
                    *controller);
    controller->GetEnd().PrepareOffers();
}

void LevelStart::BeginLesson() {
    controller->GetPowerUpManager()->TryStartFTUEonStart(*controller->GetCurrentLevel(), controller->GetModel()->GetBoosters());
    controller->StepFTUE(FTUEGameState::LevelStart);
    if (FTUEManager::GetInstance()->IsRunning()) intro = nullptr;   // the tutorial needs the player's taps
}

bool LevelStart::IsIntroHeldUp() const {
    return PopupManager::GetInstance().GetPopup<PopupStageBannerFirstWins>() ||
           FTUEManager::GetInstance()->IsRunning() || playingStartAnim ||
           controller->GetPowerUpManager()->IsInLevelFTUERunning() || controller->GetDart().IsPlaying();
}

CommandEnumerator LevelStart::ShowPossibleEffectsAndAnimations() {
    TimeLogger::Log("GameController.StartLevel ShowPossibleEffectsAndAnimations Start");
    co_yield Commands::WaitWhile([this] { return playingStartAnim; });   // the first-win banner would cover the tutorial
    BeginLesson();
    co_yield Commands::WaitWhile([this] { return IsIntroHeldUp(); });

    if (!intro) intro = BlockTaps();
    const GameModel& model = *controller->GetModel();
    if (Contains(model.GetBoosters(), BoostTypes::Storm) && model.HasStormAffectedTiles()) co_yield PlayStorm();
    if (model.GetGameState() == GameState::Won) co_return Stop();   // the storm has already won the level
    if (!model.GetBoosters().empty()) {
        const auto isPlaying = std::make_shared<bool>(true);
        controller->GetView()->ReplaceToBoosterTilesAnimation([isPlaying] { *isPlaying = false; });
        co_yield Commands::WaitWhile([isPlaying] { return *isPlaying; });
    }
    const bool isLuckyStreak = DataFramework::Get<LuckyStreakManager>()->IsLuckyStreakLevel(
        *controller->GetLevelContext(), controller->GetCurrentLevel()->worldLevelIndex, true);
    if (isLuckyStreak) co_yield PlayLuckyStreak();
    ShowHighlight();
}

CommandEnumerator LevelStart::PlayStorm() {
    const auto& animator = controller->GetScene().stormBoostAnimator;
    co_yield Commands::WaitForFrames(2);
    animator->GetObject().SetActive(true);
    animator->Play("StormBoostIntroEffect");
    co_yield Commands::PlayAudio(SoundEffectType::GiftOpening);
    co_yield Commands::WaitForSeconds(stormIntroDuration);

    controller->GetPowerUps().PlaySpecialResult(controller->GetModel()->ExecuteSpecial(SpecialType::Storm, false));
    controller->CheckGameState();
    co_yield Commands::WaitWhile([this] { return controller->GetPowerUps().IsPlayingStormEffects(); });
    animator->SetTrigger("Leave");   // fades out and hides the storm
}

CommandEnumerator LevelStart::PlayLuckyStreak() {
    const auto& animator = controller->GetScene().luckyStreakAnimator;
    const int level = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>().GetLuckyStreakLevel();
    animator->GetObject().SetActive(true);
    animator->Play(fmt::format("LuckyStreakGift{}", level));
    co_yield Commands::WaitForSeconds(luckyStreakDuration);
    animator->GetObject().SetActive(false);
}

// Highlights all tiles that can be matched, if the player has a highlight booster. The first level has a tutorial instead.
void LevelStart::ShowHighlight() {
    const auto& boosters = controller->GetModel()->GetBoosters();
    const bool isFirstLevel = controller->GetCurrentLevel()->absoluteLevelNumber == 1 && !controller->IsTileSetMode();
    const bool hasHighlight =
        Contains(boosters, BoostTypes::HighlightPlayableTiles) || Contains(boosters, BoostTypes::LuckyStreakHighlight);
    if (!hasHighlight || isFirstLevel) return ShowCombo();
    controller->GetView()->ShowHighlightEffect([self = Engine::Hold(this)] { self->ShowCombo(); });
}

void LevelStart::ShowCombo() {
    TimeLogger::Log("GameController.StartLevel ShowPossibleEffectsAndAnimations End");
    TimeLogger::LogEnd("GameController.StartLevel StartQueue End");
    controller->GetGameUI()->GetComboView()->PlayPossibleAnimation([self = Engine::Hold(this)] { self->Finish(); });
}

void LevelStart::Finish() {
    intro = nullptr;
    controller->GetMoves().FreezeLowPossibleMatchIndication(false);
    controller->GetMoves().PlayUpdatePossibleMatch();
}

}  // namespace Corvex::Zuzivaz
