#include "game/state/events/MiniTournamentSetting.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/LateGifts.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/StandardCity.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

namespace {

// Returns the number of the last level that the player has unlocked. Numbers start at 1, and continue from city to city.
int GetLastUnlockedLevelNumber(UserProgress& progress) {
    WorldSetting& city = progress.GetCurrentWorld();
    const WorldLevelIndex lastUnlocked{city.GetWorldId(), city.GetCurrentLevel().GetIndex()};
    return progress.GetConfiguration().GetAbsoluteLevelIndex(lastUnlocked) + 1;
}

}  // namespace

MiniTournamentSetting::MiniTournamentSetting(UserProgress& progress)
    : EventSettingOf(progress, "MiniTournament") {
    AddSyncedSettings(isAvailable, isRunning, playerCurrentStreak, playerCurrentStage, botData, wonGrandPrize, hasSeenIntro,
                      isWinFavorable, isEventCompleted, hasSeenEventCompleted, showMenuProgress, infoOnceShown, won,
                      consolationPrizeCount, playerLastSeenPosition, botLastSeenPositions, optOut, minLevelConsolation,
                      maxConsolationCount, consolationReward, isFinalStageRepeat);
}

bool MiniTournamentSetting::IsActive() const {
    const MiniTournament* event = IsConfigurableActive() ? GetCurrentConfig() : nullptr;
    return event && !event->stageConfigs.empty() && GetUserProgress().GetCurrentLevelIndex() >= event->minLevel - 1 &&
           DataFramework::Get<NetworkReachabilityChecker>()->IsLastReachable();
}

int MiniTournamentSetting::GetLastStage() const {
    const MiniTournament* event = GetCurrentConfig();
    return event ? std::clamp(static_cast<int>(event->stageConfigs.size()), 1, MiniTournament::maxStages) - 1 : 0;
}

const MiniTournamentSetting::StageConfig* MiniTournamentSetting::GetCurrentStage() const {
    const MiniTournament* event = GetCurrentConfig();
    if (!event || event->stageConfigs.empty()) return nullptr;
    return &event->stageConfigs[std::clamp(GetPlayerCurrentStage(), 0, GetLastStage())];
}

bool MiniTournamentSetting::CanReceiveConsolationPrize() const {
    const StageConfig* stage = GetCurrentStage();
    return stage && GetPlayerCurrentStreak() >= stage->minLevelConsolation &&
           GetReceivedConsolationCount() < stage->maxConsolationCount;
}

// Grants the prize for a race of the regatta: the winner's prize, or a consolation prize. Returns its goods, so that the caller can
// show them.
Bundle MiniTournamentSetting::GrantPrize(const std::string& bundleId, bool isWinner) {
    const auto group =   // for analytics
        isWinner ? ItemReceivedReasonGroup::MiniTournamentWinner : ItemReceivedReasonGroup::MiniTournamentConsolation;
    auto prize = GetUserProgress().GetConfiguration().GetBundleById(bundleId);
    if (!prize) {
        Engine::Log::Warning("The mini tournament has an unknown reward bundle: {}", bundleId);
        return {};
    }
    // The counters on the screen don't include the goods yet. The caller first shows them to the player.
    GetPlayer().GetConsumables().GrantUnseen({ItemAction::Bonus, ItemReceivedReason::MiniTournament, group}, *prize);
    return *prize;
}

GiftType MiniTournamentSetting::GetBox(int stage) {
    constexpr GiftType boxes[] = {GiftType::MiniTournamentStage1Gift, GiftType::MiniTournamentStage2Gift,
                                  GiftType::MiniTournamentStage3Gift};
    return boxes[std::clamp(stage, 0, 2)];
}

bool MiniTournamentSetting::HasReachedFinish() const {
    const StageConfig* stage = GetCurrentStage();
    return stage && GetPlayerCurrentStreak() >= stage->numberOfWins;
}

// Returns true if one of the computer-controlled boats has enough wins for the current race.
bool MiniTournamentSetting::HasOpponentReachedFinish() const {
    const StageConfig* stage = GetCurrentStage();
    const bool isPlayerRacing = !GetOptOut();   // players can decline to race
    if (!stage || !isPlayerRacing) return false;
    for (const auto& [number, opponent] : botData) {
        if (opponent.CountWins() >= stage->numberOfWins) return true;
    }
    return false;
}

void MiniTournamentSetting::ClearBots() {
    for (int i = 0; i < botData.GetCount(); ++i) botLastSeenPositions[i].SetValue(0);
    botData.Reset();
}

// --- Start and end

// Starts a new regatta. If the map hasn't announced the end of the previous one yet, it doesn't do that any more.
void MiniTournamentSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    showEndProcess = false;
    SetHasSeenEventCompleted(false);   // the player hasn't seen the end of the new event yet
    EventSetting::Activate(event, placement, reason);
    NotifyRaceChanged();
}

// Called at the end of the regatta, an event with several races. If the player has won the current race, but hasn't
// received the prize yet, they get it now. Otherwise the race counts as lost in analytics, even if it hasn't begun.
void MiniTournamentSetting::Deactivate(const CorvexConfigurable&, Placements, const std::string&) {
    showEndProcess = true;   // the map has to tell the player that the regatta is over
    const bool isRaceOpen = GetHasSeenIntro();   // a race begins with an introduction, and its end resets this flag
    const StageConfig* wonRace = isRaceOpen && GetWon() ? GetCurrentStage() : nullptr;
    if (!wonRace) {
        TrackStageEnd(GetPlayerCurrentStreak(), GetPlayerCurrentStage(), /*result=*/"Loser", /*reasonForLosing=*/"Timeout");
        return;
    }
    const Bundle prize = GrantPrize(wonRace->rewardBundles, /*isWinner=*/true);
    GetUserProgress().GetLateGifts().ShowLater(prize, GetBox(GetPlayerCurrentStage()));
    TrackStageEnd(GetPlayerCurrentStreak(), GetPlayerCurrentStage(), /*result=*/"Winner", /*reasonForLosing=*/"");
    SetHasSeenIntro(false);   // so that the prize isn't granted again
}

// --- Levels

void MiniTournamentSetting::HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {
    canRaceEnd = false;   // the race can't end during the level
    SetHasNewsForMap(false);
    canIncreaseStreak = IsActive() && CanIncreaseStreak(context, level);
}

// In the regatta, the player's boat moves when they win a level. Returns true if this level counts. Usually, only the last unlocked
// level does, and not those that the player has already won. But sometimes there is no new level, so others count instead.
bool MiniTournamentSetting::CanIncreaseStreak(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const {
    UserProgress& progress = GetUserProgress();
    const bool hasFinishedLastCity = progress.GetEOCWorld().GetUnlocked();
    const bool isFestivalLevel = dynamic_cast<const Zuzivaz::EOCLevelContext*>(&context);   // an event after the last city
    const bool isTileSetLevel = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context);   // another event with its own levels
    if (hasFinishedLastCity || isFestivalLevel || isTileSetLevel) return true;
    const bool isInEarlierCity = level.worldLevelIndex.worldIndex != progress.GetMaxWorld();
    if (isInEarlierCity) return false;

    const int lastUnlockedNumber = GetLastUnlockedLevelNumber(progress);
    if (level.absoluteLevelNumber == lastUnlockedNumber) return true;
    // A closed gate blocks the way to the next level until the player has collected enough souvenirs. Meanwhile, all levels between
    // this gate and the previous one count.
    if (!progress.IsClosedGateReached()) return false;
    const int lastNumberBeforePreviousGate = lastUnlockedNumber - StandardCity::levelsPerGate;
    return level.absoluteLevelNumber > lastNumberBeforePreviousGate;
}

// Called when the player leaves a level. In the regatta, their boat races against others, and moves one step forward with
// each level that they win. The number of these steps is called a streak. If they lose, MiniTournamentManager may end the race.
void MiniTournamentSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    // HandleLevelStart() has found out whether this level counts. Usually, it doesn't if the player had won it before.
    const bool isLevelCounted = canIncreaseStreak;
    const bool isRacing = IsActive() && !GetOptOut();
    if (leaveType != LeaveLevelType::Win || !isLevelCounted || !isRacing) return;
    SetPlayerCurrentStreak(GetPlayerCurrentStreak() + 1);
    SetHasNewsForMap(true);   // the map shows the new position
    const bool isFirstAtFinish = HasReachedFinish() && !HasOpponentReachedFinish();
    if (isFirstAtFinish) SetWon(true);
}

// Reports the end of a race to analytics. The regatta has several stages, with one race each. Players who have won the last stage
// can repeat it, which analytics counts as another stage. `streak` is the number of levels that the player has won in this race.
// `streakLoss` is true if the race has ended because they lost a level, and `eventEndShown` if they were told that the regatta is
// over.
void MiniTournamentSetting::TrackStageEnd(int streak, int stage, const std::string& result, const std::string& reasonForLosing,
                                          bool streakLoss, bool eventEndShown) {
    const MiniTournament* event = GetCurrentConfig();
    const bool isLastStageRepeated = event && stage == GetLastStage() && GetIsFinalStageRepeat();
    const std::string prefix = "eventProgression.miniTournament.";
    AdditionalData entries;
    entries[prefix + "PlayerStreak"] = AnalyticsDataEntry<int>{streak};
    entries[prefix + "StageIndex"] = AnalyticsDataEntry<int>{isLastStageRepeated ? stage + 1 : stage};
    entries[prefix + "StageResult"] = AnalyticsDataEntry<std::string>{result};
    entries[prefix + "IsWinFavourable"] = AnalyticsDataEntry<bool>{GetIsWinFavorable()};   // true if the other boats were slow
    entries[prefix + "ReasonForLosing"] = AnalyticsDataEntry<std::string>{reasonForLosing};
    entries[prefix + "Consolation"] = AnalyticsDataEntry<bool>{CanReceiveConsolationPrize()};
    entries[prefix + "StreakLost"] = AnalyticsDataEntry<bool>{streakLoss};
    entries[prefix + "EventEndShown"] = AnalyticsDataEntry<bool>{eventEndShown};
    ReportProgress(event ? *event : MiniTournament(), /*placement=*/{}, "MiniTournament", entries);
}

}  // namespace Corvex
