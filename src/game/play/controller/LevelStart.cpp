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

// In the first-wins tournament, players earn points for levels that they have never won before. If that is possible in this level,
// returns how often they have lost it. A snow globe shows this number.
std::optional<int> LevelStart::FindLossesBeforeFirstWin() const {
    const LevelData& level = *controller->GetCurrentLevel();
    if (controller->IsTileSetMode()) return {};
    if (!DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserFirstWins).IsRunning())
        return {};
    if (level.absoluteLevelNumber < DataFramework::Get<GameConfigBehaviour>()->GetUI().firstWinsTournaments.minLevel) return {};
    LevelSetting& record = GetPlayer().GetProgress().GetLevel(level.worldLevelIndex);
    const bool hasWonBefore = record.GetMaxScore() >= 1;
    return hasWonBefore ? std::nullopt : std::optional(record.GetLoses());
}

// Taps on tiles are ignored as long as the returned token exists. A tap fast-forwards the animations instead, unless a tutorial or
// a popup is open. The banner about first wins can be fast-forwarded, too, because it is part of the intro.
CommandLibrary::Token LevelStart::BlockTaps() const {
    const auto canFastForward = [] {
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        return !FTUEManager::GetInstance()->IsRunning() && (!popup || dynamic_cast<PopupStageBannerFirstWins*>(popup.Get()));
    };
    struct BothTokens { CommandLibrary::Token inputBlock, fastForward; };
    return std::make_shared<BothTokens>(controller->BlockInput(), FastForward::Offer(canFastForward));
}

// Prepares the board while a curtain still covers the screen, and then opens the curtain. The tiles fly in meanwhile.
CommandEnumerator LevelStart::ShowBoard() {
    TimeLogger::Log("GameController.StartLevel StartQueue Start");
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();
    tapBlock = BlockTaps();
    GameUIManager& ui = *controller->GetGameUI();
    co_yield Commands::WaitWhile([&ui] { return !ui.IsReady(); });   // the scene may have just been loaded

    controller->ShowBannerAd();
    ui.ShowInterface();
    GameView& view = *controller->GetView();
    const auto onMovedIn = [self = Engine::Hold(this)] { self->OnTilesMovedIn(); };
    view.Init(*controller, controller->GetModel(), /*mustCenterBoard=*/true, onMovedIn, /*isShuffle=*/false);
    co_yield Commands::WaitWhile([&view] { return !view.IsBoardBgDownloadFinished(); });

    controller->ZoomToBoard(/*onStart=*/true);
    co_yield Commands::WaitForFrames(2);   // so that the board has been drawn before the curtain opens
    PopupManager::GetInstance().TransitionOut();
    isBoardVisible = true;
    sceneChange = nullptr;   // the change of scenes has succeeded
    // The level only counts as started, and only costs a life, once the board is visible.
    UserDataBehaviour& userData = GetPlayer();
    userData.GetProgress().HandleLevelStart(*controller->GetLevelContext(), *controller->GetCurrentLevel());
    const bool hasUnlimitedLives = userData.GetConsumables().GetUnlimitedHeartsActive();
    userData.GetConsumables().HandleLevelStart(hasUnlimitedLives);
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->UpdateBoard());   // opens trunks that nothing covers
    // In the tournament of first wins, a banner shows what a win is worth. That depends on how often the player has lost the level.
    if (lossesBeforeFirstWin) co_yield PopupManager::GetInstance().ShowStageBannerFirstWin(*lossesBeforeFirstWin);
    isOpening = false;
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

// Starts the level's tutorial, and waits until it is over. Then shows what the player's boosters do, one after another: the storm,
// boosters that replace tiles, the gift of a lucky streak, the highlight of free tiles, and the raised combo.
CommandEnumerator LevelStart::ShowBoosters() {
    TimeLogger::Log("GameController.StartLevel ShowPossibleEffectsAndAnimations Start");
    co_yield Commands::WaitWhile([this] { return isOpening; });   // the first-win banner would cover the tutorial
    BeginLesson();
    co_yield Commands::WaitWhile([this] { return MustBoostersWait(); });

    if (!tapBlock) tapBlock = BlockTaps();   // again, after a tutorial that needed the player's taps
    const GameModel& model = *controller->GetModel();
    if (Contains(model.GetBoosters(), BoostTypes::Storm) && model.HasStormAffectedTiles()) co_yield PlayStorm();
    if (model.GetGameState() == GameState::Won) co_return Stop();   // the storm has already won the level
    if (!model.GetBoosters().empty()) {
        const auto isPlaying = std::make_shared<bool>(true);
        controller->GetView()->ReplaceToBoosterTilesAnimation([isPlaying] { *isPlaying = false; });
        co_yield Commands::WaitWhile([isPlaying] { return *isPlaying; });
    }
    const int city = controller->GetCurrentLevel()->worldLevelIndex.worldIndex;
    const bool hasStreakGift = DataFramework::Get<LuckyStreakManager>()->IsLuckyStreakLevel(*controller->GetLevelContext(), city,
                                                                                            /*checkProgress=*/true);
    if (hasStreakGift) co_yield PlayLuckyStreak();
    ShowHighlight();   // then shows the raised combo
}

// The storm is a booster that makes some matches by itself before the player's first move.
CommandEnumerator LevelStart::PlayStorm() {
    const auto& animator = controller->GetScene().stormBoostAnimator;
    co_yield Commands::WaitForFrames(2);   // a short pause before the storm
    animator->GetObject().SetActive(true);
    animator->Play("StormBoostIntroEffect");
    co_yield Commands::PlayAudio(SoundEffectType::GiftOpening);
    co_yield Commands::WaitForSeconds(stormIntroDuration);

    controller->GetPowerUps().PlaySpecialResult(
        controller->GetModel()->ExecuteSpecial(SpecialType::Storm, /*isSpecialTile=*/false));
    controller->CheckGameState();
    co_yield Commands::WaitWhile([this] { return controller->GetPowerUps().IsPlayingStormEffects(); });
    animator->SetTrigger("Leave");   // fades out and hides the storm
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

// Highlights all tiles that can be matched, if the player has a highlight booster. The first level has a tutorial instead.
// ShowCombo() is the next step of the level's start.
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
    controller->GetGameUI()->GetComboView()->PlayLuckyStreakAnimation([self = Engine::Hold(this)] { self->Finish(); });
}

void LevelStart::Finish() {
    tapBlock = nullptr;
    controller->GetMoves().FreezeLowMatchWarning(false);
    controller->GetMoves().UpdatePossibleMatches();
}

}  // namespace Corvex::Zuzivaz
