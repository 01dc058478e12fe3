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
    float height;   // includes the bar of the lucky streak
    float goals, boosters;   // positions relative to the upper edge
    float below;   // height of the content below the panel
};

namespace {

constexpr float LuckyStreakExtraHeight = 125;
constexpr float friendsAbove = 215;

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

void PopupPlay::UpdatePopup(const PopupData& newData) {
    static constexpr Layout ofMap{875, -393, -617, 243}, ofEndlessLevels{740, -236, -471, 215};

    playPUData = Expect<PlayPUData>(newData);
    if (!playPUData) throw std::invalid_argument("PopupPlay needs PlayPUData");
    blockInput = false;
    const LevelContext& context = *playPUData->levelContext;
    const auto* tileSet = dynamic_cast<const TileSetLevelContext*>(&context);
    const auto* endless = dynamic_cast<const EOCLevelContext*>(&context);
    look->Show(playPUData->level.get(), &context);
    const bool isHard = look->IsHard();

    canActivateStorm = GetPlayer().GetConsumables().IsStormBoosterActive() &&
                       playPUData->level->IsLevelNeverCompletedBefore();
    stormBoosterIndicator->SetActive(canActivateStorm);

    const std::string number = endless ? fmt::to_string(endless->levelNumber) : playPUData->levelNumber;
    levelText->SetText(tileSet ? Translate("pu_tilesets_play") : Translate(isHard ? "pu_play_hard" : "button_level", number));
    defaultChars->SetActive(!tileSet && !isHard);
    hardObjects->SetActive(!tileSet && isHard);
    tileSetChars->SetActive(tileSet != nullptr);
    souvenirsContainer->SetActive(!tileSet && !endless);
    if (!tileSet && !endless) ShowSouvenirs();
    tileSetsProgressPanel->SetActive(tileSet != nullptr);
    if (tileSet) tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->InjectData({{tileSet->tileSetId, 0}});

    goalIndicators->UpdateGoals(*playPUData->level);
    ShowLevel(endless ? ofEndlessLevels : ofMap);
    boosters->Open(*playPUData->level, context);
    boosterForVideo->Open(*playPUData->level);
    ShowLuckyStreak();
    ShowWarning();
    ShowRanking(!tileSet && !endless);
}

void PopupPlay::Show(const std::string& currentScreen) {
    PopupBase::Show(currentScreen);
    const LevelContext& context = *playPUData->levelContext;
    if (!context.debugMenuStart && typeid(context) != typeid(TileSetLevelContext)) {
        TutorialChoice(*playPUData->level, *boosters, *boosterForVideo, playButton, *goalIndicators).StartFTUE();
    }
    boosterForVideo->StartFTUE();
    adButton->SetFTUEMode(FTUEManager::GetInstance()->IsRunning());   // hides the offer of gold for a video during a tutorial
}

void PopupPlay::ShowLevel(const Layout& layout) {
    UserProgress& progress = GetPlayer().GetProgress();
    const bool hasLuckyStreak = progress.GetEvent<LuckyStreakSetting>().IsLuckyStreakAvailable();
    const float height = hasLuckyStreak ? layout.height : layout.height - LuckyStreakExtraHeight;
    backgroundRect->SetHeight(height);
    backgroundRect->SetAnchoredPosition({0, (layout.below - friendsAbove) / 2});
    const float room = GetTransform().GetParent()->GetSize().y;   // available height, without the notch
    GetTransform().SetLocalScale(Engine::Vector3(std::min(1.0f, room / (friendsAbove + height + layout.below))));
    goalsTransform->SetAnchoredPosition({0, layout.goals});
    boostersTransform->SetAnchoredPosition({0, layout.boosters});
}

void PopupPlay::ShowLuckyStreak() {
    LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    luckyStreakFrame->GetObject().SetActive(streak.IsLuckyStreakAvailable());
    if (!streak.IsLuckyStreakAvailable()) return;
    const bool isCounted = streak.IsCounted(*playPUData->levelContext, playPUData->level->worldLevelIndex.worldIndex);
    luckyStreakFrame->Reset(streak.GetLuckyStreakLastSeenLevel());
    luckyStreakFrame->SetIsAvailable(isCounted);
    if (!isCounted) return;
    luckyStreakFrame->PlayIncrease(streak.GetLuckyStreakLevel());
    streak.MarkLevelSeen();
}

// Early levels don't count for daily challenges and tournaments. Warns players who have already unlocked these features.
void PopupPlay::ShowWarning() {
    const int level = playPUData->level->absoluteLevelNumber;
    const bool isBeforeTasks =
        Challenges::IsMinDailyChallengesLevelReached() && level <= Challenges::GetMinDailyChallengesAbsLevelIndex();
    Challenges::blockDailyChallengeProgress = isBeforeTasks;

    const int first = DataFramework::Get<GameConfigBehaviour>()->GetUI().blueStarTournaments.minLevel;
    const bool isBeforeTournaments =
        level <= first && GetPlayer().GetProgress().GetCurrentLevelIndex() >= first &&
        DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar).CanParticipate();
    warningText->GetObject().SetActive(isBeforeTasks || isBeforeTournaments);
    warningText->SetText(Translate(isBeforeTasks ? "pu_play_noChallengeAndTournaments" : "pu_play_noTournament"));
}

void PopupPlay::ShowRanking(bool isOfMap) {
    const int best = isOfMap ? GetPlayer().GetProgress().GetLevel(playPUData->level->worldLevelIndex).GetMaxScore() : 0;
    PopupManager::GetInstance().GetFBFriendsRanking()->ShowAt(*ranking, playPUData->level, playPUData->levelContext.get(), best);
}

void PopupPlay::ShowSouvenirs() {
    const auto* city = GetConfiguration().GetSelectedCity();
    const int level = playPUData->level->worldLevelIndex.levelIndex;
    collectableIndicators->UpdateCollectables(city ? city->GetAcquirableCollectablesForLevel(level) : std::vector<int>());
}

void PopupPlay::OnPlay() {
    if (std::exchange(blockInput, true)) return;
    onClose = nullptr;
    DataFramework::Get<AutoPopupLogic>()->interstitialOpenedCount = 0;
    LevelContext& context = *playPUData->levelContext;
    boosters->Use(context);
    GetPlayer().GetProgress().GetEvent<PLBAdsSetting>().Forget(playPUData->level->absoluteLevelNumber);
    if (canActivateStorm) context.boosts.push_back(BoostTypes::Storm);
    StartPlay();
}

void PopupPlay::StartPlay() {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::EnterLevel);
    const Attention attention = Attention::Take();
    if (const auto& map = PopupManager::GetInstance().GetLevelMap()) attention.Keep(map->Lock());
    Close([attention, data = playPUData] {
        DataFramework::Get<TriggerManager>()->ShowBeforeGame([attention, data] {
            data->onPlay(data->level, data->levelContext, attention);
        });
    });
    if (const LevelContext& context = *playPUData->levelContext; typeid(context) == typeid(LevelContext)) {
        GetPlayer().GetProgress().SetMaxEngagedLevel(playPUData->level->absoluteLevelNumber, playPUData->level->worldLevelIndex);
    }
}

void PopupPlay::ClosePU() {
    if (std::exchange(blockInput, true)) return;
    FTUEManager::GetInstance()->EndFTUE();
    Close();
}

}  // namespace Corvex::Zuzivaz
