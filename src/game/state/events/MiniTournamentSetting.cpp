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
    constexpr int stages = 3;
    const MiniTournament* event = GetCurrentConfig();
    return event ? std::clamp(static_cast<int>(event->stageConfigs.size()), 1, stages) - 1 : 0;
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

// Grants the prize for the current race of the regatta, and returns its goods, so that they can be shown. If the configuration
// doesn't have the prize, returns an empty bundle, and the player gets the prize later, in a box on the map.
Bundle MiniTournamentSetting::GrantPrize(const std::string& bundleId, bool isWinner) {
    const auto group =
        isWinner ? ItemReceivedReasonGroup::MiniTournamentWinner : ItemReceivedReasonGroup::MiniTournamentConsolation;
    auto prize = GetUserProgress().GetConfiguration().GetBundleById(bundleId);
    if (!prize) {
        Engine::Log::Warning("The mini tournament has an unknown reward bundle: {}", bundleId);
        const GiftType box = isWinner ? GetBox(GetPlayerCurrentStage()) : GiftType::SimpleBox;
        GetUserProgress().GetLateGifts().Owe({bundleId, box, ItemReceivedReason::MiniTournament, group});
        return {};
    }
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
    if (!stage || GetOptOut()) return false;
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

// Called when the regatta ends. If the player has won the current race, but hasn't received the prize yet, they get it now.
void MiniTournamentSetting::Deactivate(const CorvexConfigurable&, Placements, const std::string&) {
    showEndProcess = true;
    const bool isRaceOpen = GetHasSeenIntro();   // each race begins with its introduction, and ends when the prize is granted
    const bool isPrizeDue = isRaceOpen && GetWon();
    const StageConfig* wonStage = isPrizeDue ? GetCurrentStage() : nullptr;
    if (wonStage) {
        const Bundle prize = GrantPrize(wonStage->rewardBundles, /*isWinner=*/true);
        GetUserProgress().GetLateGifts().ShowLater(prize, GetBox(GetPlayerCurrentStage()));
    }
    TrackStageEnd(GetPlayerCurrentStreak(), GetPlayerCurrentStage(), wonStage ? "Winner" : "Loser", wonStage ? "" : "Timeout");
    if (wonStage) SetHasSeenIntro(false);   // closes the race
}

void MiniTournamentSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    showEndProcess = false;
    NotifyRaceChanged();
}

// --- Levels

void MiniTournamentSetting::HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {
    canRaceEnd = false;   // the race can't end during the level
    SetHasNewsForMap(false);
    canIncreaseStreak = IsActive() && CanIncreaseStreak(context, level);
}

// Returns true if winning this level advances the player's boat in the regatta. Usually, only the player's furthest level does. If
// they wait at a closed gate, all levels since the previous gate do. Levels of tile set events and of the Lantern Festival always
// do, and so does every level after the player has finished the last city.
bool MiniTournamentSetting::CanIncreaseStreak(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const {
    UserProgress& progress = GetUserProgress();
    const bool hasFinishedLastCity = progress.GetEOCWorld().GetUnlocked();
    const bool isFestivalLevel = dynamic_cast<const Zuzivaz::EOCLevelContext*>(&context);
    const bool isTileSetLevel = dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context);
    if (hasFinishedLastCity || isFestivalLevel || isTileSetLevel) return true;
    if (level.worldLevelIndex.worldIndex != progress.GetMaxWorld()) return false;

    WorldSetting& world = progress.GetCurrentWorld();
    const WorldLevelIndex furthest{world.GetWorldId(), world.GetCurrentLevel().GetIndex()};
    const int furthestNumber = progress.GetConfiguration().GetAbsoluteLevelIndex(furthest) + 1;
    if (level.absoluteLevelNumber == furthestNumber) return true;
    if (!progress.IsClosedGateReached()) return false;
    // The player's furthest level is the last one before the closed gate. So the previous gate comes `levelsPerGate` levels
    // earlier.
    const int lastNumberBeforePreviousGate = furthestNumber - StandardCity::levelsPerGate;
    return level.absoluteLevelNumber > lastNumberBeforePreviousGate;
}

// Called when the player leaves a level. If they have won, moves their boat in the regatta one step forward. The boat's position is
// called a streak, but it doesn't change if they lose. The player has won the race if their boat reaches the finish first.
void MiniTournamentSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    // Repeating an old level usually doesn't move the boat (`canIncreaseStreak`). Players can also opt out of the race.
    const bool isCounted = canIncreaseStreak && !GetOptOut() && IsActive();
    if (leaveType != LeaveLevelType::Win || !isCounted) return;
    SetPlayerCurrentStreak(GetPlayerCurrentStreak() + 1);
    SetHasNewsForMap(true);
    const bool hasOpponentFinished = HasOpponentReachedFinish();
    if (HasReachedFinish() && !hasOpponentFinished) SetWon(true);
}

// Reports the end of a race to analytics. There, repeating the last stage counts as one more stage. `streakLoss` is true if the
// race ended because the player lost a level. `eventEndShown` is true if the player was told that the whole event is over.
void MiniTournamentSetting::TrackStageEnd(int streak, int stage, const std::string& result, const std::string& reasonForLosing,
                                          bool streakLoss, bool eventEndShown) {
    const MiniTournament* event = GetCurrentConfig();
    const bool isRepeated = event && stage == GetLastStage() && GetIsFinalStageRepeat();
    const std::string prefix = "eventProgression.miniTournament.";
    AdditionalData entries;
    entries[prefix + "PlayerStreak"] = AnalyticsDataEntry<int>{streak};
    entries[prefix + "StageIndex"] = AnalyticsDataEntry<int>{isRepeated ? stage + 1 : stage};
    entries[prefix + "StageResult"] = AnalyticsDataEntry<std::string>{result};
    entries[prefix + "IsWinFavourable"] = AnalyticsDataEntry<bool>{GetIsWinFavorable()};
    entries[prefix + "ReasonForLosing"] = AnalyticsDataEntry<std::string>{reasonForLosing};
    entries[prefix + "Consolation"] = AnalyticsDataEntry<bool>{CanReceiveConsolationPrize()};
    entries[prefix + "StreakLost"] = AnalyticsDataEntry<bool>{streakLoss};
    entries[prefix + "EventEndShown"] = AnalyticsDataEntry<bool>{eventEndShown};
    ReportProgress(event ? *event : MiniTournament(), /*placement=*/{}, "MiniTournament", entries);
}

}  // namespace Corvex
