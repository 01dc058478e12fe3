#include "game/play/popups/entry/PopupPlay.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/buttons/MapAdButton.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/events/TriggerManager.h"
#include "game/events/streak/LuckyStreakFrame.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/HardLook.h"
#include "game/play/popups/entry/BoosterForVideo.h"
#include "game/play/popups/entry/CollectableIndicators.h"
#include "game/play/popups/entry/GoalIndicators.h"
#include "game/play/popups/entry/TutorialChoice.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FBFriendsRanking.h"
#include "game/popups/rewards/ITileSetsProgressPanel.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/PLBAdsSetting.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

REGISTER_COMPONENT(PopupPlay)

// Layout of the popup. Levels without souvenirs need less space.
struct PopupPlay::Layout {
    float panelHeight;         // includes the bar of the lucky streak
    float goalsY, boostersY;   // positions relative to the upper edge
    float heightBelow;         // height of the content below the panel
};

namespace {

constexpr float LuckyStreakExtraHeight = 125;
constexpr float heightAbove = 215;   // height of the characters above the panel

}  // namespace

void PopupPlay::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, levelText, warningText, playButton, backgroundRect, goalsTransform, boostersTransform,
             souvenirsContainer, tileSetsProgressPanel, stormBoosterIndicator, defaultChars, hardObjects, tileSetChars,
             collectableIndicators, goalIndicators, boosters, luckyStreakFrame, boosterForVideo, adButton, look, ranking);
}

void PopupPlay::OnCreate() {
    PopupBase::OnCreate();
    playButton->clicked.Add(this, &PopupPlay::OnPlay);
}

// Prepares the popup for a level. There are levels of cities, of the tile set event (`tileSet`), and of the Lantern Festival
// (`endless`). Only levels of cities have souvenirs and a ranking.
void PopupPlay::UpdatePopup(const PopupData& newData) {
    static constexpr Layout usualLayout{.panelHeight = 875, .goalsY = -393, .boostersY = -617, .heightBelow = 243};
    static constexpr Layout endlessLayout{.panelHeight = 740, .goalsY = -236, .boostersY = -471, .heightBelow = 215};

    playPUData = Expect<PlayPUData>(newData);
    if (!playPUData) throw std::invalid_argument("PopupPlay needs PlayPUData");
    blockInput = false;
    const LevelContext& context = *playPUData->levelContext;
    const auto* tileSet = dynamic_cast<const TileSetLevelContext*>(&context);
    const auto* endless = dynamic_cast<const EOCLevelContext*>(&context);
    look->AdaptTo(playPUData->level.get(), &context);   // hard levels have other pictures
    const bool isHard = look->IsHard();
    const bool isOfMap = !tileSet && !endless;

    // The storm is a booster for levels that the player has never won.
    canActivateStorm = GetPlayer().GetConsumables().IsStormBoosterActive() &&
                       playPUData->level->IsLevelNeverCompletedBefore();
    stormBoosterIndicator->SetActive(canActivateStorm);

    const std::string number = endless ? fmt::to_string(endless->levelNumber) : playPUData->levelNumber;
    levelText->SetText(tileSet ? Translate("pu_tilesets_play") : Translate(isHard ? "pu_play_hard" : "button_level", number));
    defaultChars->SetActive(!tileSet && !isHard);
    hardObjects->SetActive(!tileSet && isHard);
    tileSetChars->SetActive(tileSet != nullptr);
    souvenirsContainer->SetActive(isOfMap);
    if (isOfMap) ShowSouvenirs();
    tileSetsProgressPanel->SetActive(tileSet != nullptr);
    if (tileSet) {
        constexpr int justWonPieces = 0;
        tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->InjectData({{tileSet->tileSetId, justWonPieces}});
    }

    goalIndicators->UpdateGoals(*playPUData->level);
    Arrange(endless ? endlessLayout : usualLayout);
    boosters->Open(*playPUData->level, context);
    boosterForVideo->Open(*playPUData->level);
    ShowLuckyStreak();
    // Players may return to levels from before they had daily tasks ("challenges"). Matches there don't count for these tasks.
    Challenges::blockDailyChallengeProgress = IsBeforeLevelsWithTasks();
    WarnIfLevelDoesNotCount();
    ShowRanking(isOfMap);
}

// Starts the tutorial that this level needs, if any. In levels of the tile set event, and in those that a tester has started, that
// can only be the tutorial about boosters for videos.
void PopupPlay::Show(const std::string& currentScreen) {
    PopupBase::Show(currentScreen);
    const LevelContext& context = *playPUData->levelContext;
    if (!context.debugMenuStart && typeid(context) != typeid(TileSetLevelContext)) {
        TutorialChoice(*playPUData->level, *boosters, *boosterForVideo, playButton, *goalIndicators).StartFTUE();
    }
    boosterForVideo->StartFTUE();   // starts no tutorial if another one is running
    adButton->SetFTUEMode(FTUEManager::GetInstance()->IsRunning());   // hides the offer of gold for a video during a tutorial
}

// Centers the popup, together with the characters above its panel and the content below. If the screen is too short for all of
// this, the popup gets smaller.
void PopupPlay::Arrange(const Layout& layout) {
    UserProgress& progress = GetPlayer().GetProgress();
    const bool hasLuckyStreak = progress.GetEvent<LuckyStreakSetting>().IsLuckyStreakAvailable();
    const float panelHeight = hasLuckyStreak ? layout.panelHeight : layout.panelHeight - LuckyStreakExtraHeight;
    backgroundRect->SetHeight(panelHeight);
    backgroundRect->SetAnchoredPosition({0, (layout.heightBelow - heightAbove) / 2});
    const float availableHeight = GetTransform().GetParent()->GetSize().y;   // without the notch
    const float neededHeight = heightAbove + panelHeight + layout.heightBelow;
    GetTransform().SetLocalScale(Engine::Vector3(std::min(1.0f, availableHeight / neededHeight)));
    goalsTransform->SetAnchoredPosition({0, layout.goalsY});
    boostersTransform->SetAnchoredPosition({0, layout.boostersY});
}

// In a lucky streak, players get boosters for winning several levels in a row. Shows how long their streak is, and animates the bar
// if it has grown since they last saw it. Some levels don't count for the streak.
void PopupPlay::ShowLuckyStreak() {
    LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    luckyStreakFrame->GetObject().SetActive(streak.IsLuckyStreakAvailable());
    if (!streak.IsLuckyStreakAvailable()) return;
    const bool isCounted = streak.CountsForStreak(*playPUData->levelContext, playPUData->level->worldLevelIndex.worldIndex);
    luckyStreakFrame->Reset(streak.GetLuckyStreakLastSeenLevel());
    luckyStreakFrame->SetIsAvailable(isCounted);
    if (!isCounted) return;
    luckyStreakFrame->PlayIncrease(streak.GetLuckyStreakLevel());
    streak.MarkLevelSeen();
}

// Returns true if the player has already unlocked the daily tasks ("challenges"), but this level comes before the one that unlocks
// them. It doesn't count for the tasks then.
bool PopupPlay::IsBeforeLevelsWithTasks() const {
    const int levelIndex = playPUData->level->absoluteLevelNumber - 1;
    return Challenges::IsMinDailyChallengesLevelReached() && levelIndex < Challenges::GetMinDailyChallengesAbsLevelIndex();
}

// Early levels don't count for daily tasks and tournaments. Warns players who have already unlocked these features. Tasks are
// unlocked before tournaments, so levels that are too early for tasks don't count for either of the two.
void PopupPlay::WarnIfLevelDoesNotCount() {
    const int levelIndex = playPUData->level->absoluteLevelNumber - 1;
    const int firstIndexWithTournaments = DataFramework::Get<GameConfigBehaviour>()->GetUI().blueStarTournaments.minLevel;
    const bool hasUnlockedTournaments = GetPlayer().GetProgress().GetCurrentLevelIndex() >= firstIndexWithTournaments;
    const bool isTooEarlyForTournaments =
        levelIndex < firstIndexWithTournaments && hasUnlockedTournaments &&
        DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar).CanParticipate();
    warningText->GetObject().SetActive(IsBeforeLevelsWithTasks() || isTooEarlyForTournaments);
    warningText->SetText(Translate(IsBeforeLevelsWithTasks() ? "pu_play_noChallengeAndTournaments" : "pu_play_noTournament"));
}

void PopupPlay::ShowRanking(bool isOfMap) {
    const int score = isOfMap ? GetPlayer().GetProgress().GetLevel(playPUData->level->worldLevelIndex).GetMaxScore() : 0;
    PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, playPUData->level, playPUData->levelContext.get(), score);
}

void PopupPlay::ShowSouvenirs() {
    const auto* city = GetConfiguration().GetSelectedCity();
    const int level = playPUData->level->worldLevelIndex.levelIndex;
    collectableIndicators->UpdateCollectables(city ? city->GetAcquirableCollectablesForLevel(level) : std::vector<int>());
}

// The player has tapped "Play". Takes their boosters into the level.
void PopupPlay::OnPlay() {
    if (blockInput) return;
    blockInput = true;
    onClose = nullptr;   // is only for players who don't start the level
    DataFramework::Get<AutoPopupLogic>()->interstitialOpenedCount = 0;   // counts the ads since the latest level began
    LevelContext& context = *playPUData->levelContext;
    boosters->Use(context);
    // The level now uses up the boosters that the player got for videos. Before the next try, they can watch these videos again.
    GetPlayer().GetProgress().GetEvent<PLBAdsSetting>().Forget(playPUData->level->absoluteLevelNumber);
    if (canActivateStorm) context.boosts.push_back(BoostTypes::Storm);
    StartPlay();
}

// Closes the popup, lets TriggerManager show offers that belong before a level, and then starts the level. Until the board is
// visible, `attention` keeps the map locked, and prevents that anything else opens by itself.
void PopupPlay::StartPlay() {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::EnterLevel);
    const Attention attention = Attention::TakeFromOthers();
    if (const auto& map = PopupManager::GetInstance().GetLevelMap()) attention.KeepUntilOver(map->Lock());
    Close([attention, data = playPUData] {
        DataFramework::Get<TriggerManager>()->ShowBeforeGame([attention, data] {
            data->onPlay(data->level, data->levelContext, attention);
        });
    });
    if (playPUData->levelContext->IsOfCity()) {   // remembers the furthest level that the player has ever started
        GetPlayer().GetProgress().SetMaxEngagedLevel(playPUData->level->absoluteLevelNumber, playPUData->level->worldLevelIndex);
    }
}

void PopupPlay::ClosePopup() {
    if (blockInput) return;
    blockInput = true;
    FTUEManager::GetInstance()->EndFTUE();   // interrupts the tutorial, if one is running
    Close();
}

}  // namespace Corvex::Zuzivaz
