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
    LIST_FIELDS(fields, levelText, warningText, playButton, backgroundRect, goalsTransform, boostersTransform, souvenirsContainer,
                tileSetsProgressPanel, stormBoosterIndicator, defaultChars, hardObjects, tileSetChars, collectableIndicators,
                goalIndicators, boosters, luckyStreakFrame, boosterForVideo, adButton, look, ranking);
}

void PopupPlay::OnCreate() {
    PopupBase::OnCreate();
    playButton->clicked.Add(this, &PopupPlay::OnPlay);
}

// Called when the player wants to play a level. Shows the level's goals and what the player can win, and lets them choose boosters.
// There are levels of cities, of the tile set event, and of the Lantern Festival. Only levels of cities have souvenirs and a
// ranking.
void PopupPlay::UpdatePopup(const PopupData& newData) {
    static constexpr Layout usualLayout{.panelHeight = 875, .goalsY = -393, .boostersY = -617, .heightBelow = 243};
    static constexpr Layout festivalLayout{.panelHeight = 740, .goalsY = -236, .boostersY = -471, .heightBelow = 215};

    playPUData = Expect<PlayPUData>(newData);
    if (!playPUData) throw std::invalid_argument("PopupPlay needs PlayPUData");
    blockInput = false;
    const LevelContext& context = *playPUData->levelContext;
    const auto* tileSetLevel = dynamic_cast<const TileSetLevelContext*>(&context);   // null if the level isn't part of the event
    const bool isFestivalLevel = dynamic_cast<const EOCLevelContext*>(&context) != nullptr;
    const bool isCityLevel = !tileSetLevel && !isFestivalLevel;
    look->AdaptTo(playPUData->level.get(), &context);   // hard levels have other pictures

    // The storm is a booster for levels that the player has never won.
    canActivateStorm = GetPlayer().GetConsumables().IsStormBoosterActive() &&
                       playPUData->level->IsLevelNeverCompletedBefore();
    stormBoosterIndicator->SetActive(canActivateStorm);

    ShowTitle();
    souvenirsContainer->SetActive(isCityLevel);
    if (isCityLevel) ShowSouvenirs();
    tileSetsProgressPanel->SetActive(tileSetLevel != nullptr);
    if (tileSetLevel) {   // shows how many pieces of the tile set the player has
        constexpr int justWonPieces = 0;
        tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->InjectData({{tileSetLevel->tileSetId, justWonPieces}});
    }

    goalIndicators->UpdateGoals(*playPUData->level);
    Arrange(isFestivalLevel ? festivalLayout : usualLayout);
    boosters->Open(*playPUData->level, context);
    boosterForVideo->Open(*playPUData->level);
    ShowLuckyStreak();
    // Players may return to levels from before they had daily tasks ("challenges"). Matches there don't count for these tasks.
    Challenges::blockDailyChallengeProgress = IsBeforeLevelsWithTasks();
    WarnIfNoTasksOrTournaments();
    ShowRanking(isCityLevel);
}

// Shows the number of the level, and the characters that look over the popup's upper edge.
void PopupPlay::ShowTitle() {
    const LevelContext& context = *playPUData->levelContext;
    const bool isTileSetLevel = dynamic_cast<const TileSetLevelContext*>(&context) != nullptr;   // these levels have no numbers
    const bool isHard = look->IsHard();
    defaultChars->SetActive(!isTileSetLevel && !isHard);
    hardObjects->SetActive(!isTileSetLevel && isHard);
    tileSetChars->SetActive(isTileSetLevel);
    if (isTileSetLevel) return levelText->SetText(Translate("pu_tilesets_play"));
    const auto* festivalLevel = dynamic_cast<const EOCLevelContext*>(&context);   // the Lantern Festival counts its own levels
    const std::string number = festivalLevel ? fmt::to_string(festivalLevel->levelNumber) : playPUData->levelNumber;
    levelText->SetText(Translate(isHard ? "pu_play_hard" : "button_level", number));
}

// The popup before a level appears. Starts a tutorial if something in this level is new to the player, for example a kind of tile.
void PopupPlay::Show(const std::string& currentScreen) {
    PopupBase::Show(currentScreen);
    const LevelContext& context = *playPUData->levelContext;
    const bool isTileSetLevel = dynamic_cast<const TileSetLevelContext*>(&context) != nullptr;
    const bool isStartedByTester = context.debugMenuStart;
    if (!isStartedByTester && !isTileSetLevel) {
        TutorialChoice(*playPUData->level, *boosters, *boosterForVideo, playButton, *goalIndicators).StartFTUE();
    }
    // Players can watch a video to get a booster. The tutorial about that is possible before all levels, if no other one is
    // running.
    boosterForVideo->StartFTUE();
    adButton->SetFTUEMode(FTUEManager::GetInstance()->IsRunning());   // hides the offer of gold for a video during a tutorial
}

// Centers the popup, together with the characters above its panel and the content below. If the screen is too short for all of
// this, the popup gets smaller.
void PopupPlay::Arrange(const Layout& layout) {
    UserProgress& progress = GetPlayer().GetProgress();
    const bool hasLuckyStreak = progress.GetEvent<LuckyStreakSetting>().IsLuckyStreakAvailable();
    const float panelHeight = hasLuckyStreak ? layout.panelHeight : layout.panelHeight - LuckyStreakExtraHeight;
    backgroundRect->SetHeight(panelHeight);
    // If there is more content below the panel than above it, the panel has to be above the middle.
    const float distanceAboveMiddle = (layout.heightBelow - heightAbove) / 2;
    backgroundRect->SetAnchoredPosition({0, distanceAboveMiddle});
    const float availableHeight = GetTransform().GetParent()->GetSize().y;   // without the notch
    const float neededHeight = heightAbove + panelHeight + layout.heightBelow;
    GetTransform().SetLocalScale(Engine::Vector3(std::min(1.0f, availableHeight / neededHeight)));
    goalsTransform->SetAnchoredPosition({0, layout.goalsY});
    boostersTransform->SetAnchoredPosition({0, layout.boostersY});
}

// During some events, players get free boosters if they win several levels in a row: a lucky streak. A bar in the popup shows how
// long their streak is.
void PopupPlay::ShowLuckyStreak() {
    LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    luckyStreakFrame->GetObject().SetActive(streak.IsLuckyStreakAvailable());
    if (!streak.IsLuckyStreakAvailable()) return;
    const int city = playPUData->level->worldLevelIndex.worldIndex;
    const bool isCounted = streak.CountsForStreak(*playPUData->levelContext, city);   // levels of earlier cities are too easy
    luckyStreakFrame->Reset(streak.GetLuckyStreakLastSeenLevel());
    luckyStreakFrame->SetIsAvailable(isCounted);   // if false, a text replaces the bar
    if (!isCounted) return;
    luckyStreakFrame->PlayIncrease(streak.GetLuckyStreakLevel());   // the bar grows if the player has won since they last saw it
    streak.MarkLevelSeen();
}

// Returns true if the player has already unlocked the daily tasks ("challenges"), but this level comes before the one that unlocks
// them. It doesn't count for the tasks then.
bool PopupPlay::IsBeforeLevelsWithTasks() const {
    const int levelIndex = playPUData->level->absoluteLevelNumber - 1;
    return Challenges::IsMinDailyChallengesLevelReached() && levelIndex < Challenges::GetMinDailyChallengesAbsLevelIndex();
}

// Players unlock daily tasks and tournaments during the game. If they return to a level from before, it doesn't count for these
// features. A text in the popup warns them.
void PopupPlay::WarnIfNoTasksOrTournaments() {
    const bool isTooEarlyForTasks = IsBeforeLevelsWithTasks();
    warningText->GetObject().SetActive(isTooEarlyForTasks || IsBeforeLevelsWithTournaments());
    // Tasks are unlocked before tournaments. So a level that is too early for tasks is too early for both.
    warningText->SetText(Translate(isTooEarlyForTasks ? "pu_play_noChallengeAndTournaments" : "pu_play_noTournament"));
}

// Returns true if the player can take part in tournaments, but this level comes before the one that has unlocked them. The level
// doesn't count for tournaments then.
bool PopupPlay::IsBeforeLevelsWithTournaments() const {
    const int levelIndex = playPUData->level->absoluteLevelNumber - 1;
    const int firstIndexWithTournaments = DataFramework::Get<GameConfigBehaviour>()->GetUI().blueStarTournaments.minLevel;
    const bool hasUnlockedTournaments = GetPlayer().GetProgress().GetCurrentLevelIndex() >= firstIndexWithTournaments;
    if (levelIndex >= firstIndexWithTournaments || !hasUnlockedTournaments) return false;
    return DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar).CanParticipate();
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

// Called instead of starting the level if the player still has to choose between the progress on this phone and that on another
// one. If they chose the other one after the level, the level would be lost. So this leads them to the map of their city, the only
// place where the question opens.
void PopupPlay::LeaveForProgressChoice() {
    // The player can't tap the map until `next` is called. Otherwise, those who tap "Play" there at once would open this popup again,
    // and never see the question.
    CloseWithoutPlaying(/*next=*/[] {
        if (const auto& map = PopupManager::GetInstance().GetLevelMap()) map->ShowCity();
    });
}

// The player has tapped "Play". Takes the boosters that they have chosen into the level, and starts it.
void PopupPlay::OnPlay() {
    if (blockInput) return;
    if (GetPlayer().GetCloudSync().MustPlayerChoose()) return LeaveForProgressChoice();
    blockInput = true;
    onClose = nullptr;   // is only for players who don't start the level
    // Some popups only open on the map if the player has seen an ad since the latest level began.
    DataFramework::Get<AutoPopupLogic>()->interstitialOpenedCount = 0;
    LevelContext& context = *playPUData->levelContext;
    boosters->Use(context);
    // Players can watch videos to get boosters for this level, each only once. These boosters are used up now. So before the next
    // try, the player can watch the videos again.
    GetPlayer().GetProgress().GetEvent<PLBAdsSetting>().Forget(playPUData->level->absoluteLevelNumber);
    if (canActivateStorm) context.boosts.push_back(BoostTypes::Storm);
    StartPlay();
}

// Closes the popup and starts the level. There may be an offer in between.
void PopupPlay::StartPlay() {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::EnterLevel);   // a tutorial may wait for that
    // As long as a copy of `attention` exists, the map is locked, and nothing else opens by itself. The last copy goes to onPlay(),
    // which keeps it until the board is visible.
    const Attention attention = Attention::TakeFromOthers();
    const auto& map = PopupManager::GetInstance().GetLevelMap();
    if (map) attention.KeepUntilOver(map->Lock());   // Lock() returns a token, which locks the map as long as it exists
    const auto startLevel = [attention, data = playPUData] { data->onPlay(data->level, data->levelContext, attention); };
    Close([startLevel] { DataFramework::Get<TriggerManager>()->ShowBeforeGame(startLevel); });   // shows an offer, if there is one

    if (playPUData->levelContext->IsOfCity()) {   // remembers the furthest level that the player has ever started
        GetPlayer().GetProgress().SetMaxEngagedLevel(playPUData->level->absoluteLevelNumber, playPUData->level->worldLevelIndex);
    }
}

void PopupPlay::ClosePopup() { CloseWithoutPlaying(/*next=*/{}); }

void PopupPlay::CloseWithoutPlaying(std::function<void()> next) {
    if (blockInput) return;
    blockInput = true;
    FTUEManager::GetInstance()->EndFTUE();   // interrupts the tutorial, if one is running
    Challenges::blockDailyChallengeProgress = false;   // the player stays on the map, where everything counts for the tasks
    Close(std::move(next));
}

}  // namespace Corvex::Zuzivaz
