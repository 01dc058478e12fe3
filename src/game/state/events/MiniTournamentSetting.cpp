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

bool MiniTournamentSetting::HasBoatReachedFinish() const {
    const StageConfig* stage = GetCurrentStage();
    if (!stage || GetOptOut()) return false;
    for (const auto [number, boat] : botData) {
        if (boat.CountWins() >= stage->numberOfWins) return true;
    }
    return false;
}

void MiniTournamentSetting::ClearBots() {
    for (int i = 0; i < botData.GetCount(); ++i) botLastSeenPositions[i].SetValue(0);
    botData.Reset();
}

// --- Start and end

void MiniTournamentSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    showEndProcess = false;
    SetHasSeenEventCompleted(false);   // the player hasn't seen the end of the new event yet
    EventSetting::Activate(event, placement, reason);
    RefreshEvent();
}

// All settings are reset after this. So if the player has won a race, but hasn't seen its end yet, they get the prize now.
void MiniTournamentSetting::Deactivate(const CorvexConfigurable&, Placements, const std::string&) {
    showEndProcess = true;
    const StageConfig* won = GetWon() && GetHasSeenIntro() ? GetCurrentStage() : nullptr;
    if (won) GetUserProgress().GetLateGifts().Add(GrantPrize(won->rewardBundles, true), GetBox(GetPlayerCurrentStage()));
    TrackStageEnd(GetPlayerCurrentStreak(), GetPlayerCurrentStage(), won ? "Winner" : "Loser", won ? "" : "Timeout", false, false);
    if (won) SetHasSeenIntro(false);   // if the event resumes, it continues with the next race
}

void MiniTournamentSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    showEndProcess = false;
    RefreshEvent();
}

// --- Levels

void MiniTournamentSetting::HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {
    canProcess = false;
    SetShowMenuProgress(false);
    canIncreaseStreak = IsActive() && CanIncreaseStreak(context, level);
}

// Returns true if winning this level advances the player's boat. These levels do:
// - the player's furthest level
// - all levels since the previous gate, while the player is at a closed gate
// - levels of tile set events and of the Lantern Festival
// - all levels, if the player has finished the last city
bool MiniTournamentSetting::CanIncreaseStreak(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const {
    UserProgress& progress = GetUserProgress();
    if (progress.GetEOCWorld().GetUnlocked() || dynamic_cast<const Zuzivaz::EOCLevelContext*>(&context)) return true;
    if (dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context)) return true;
    if (level.worldLevelIndex.worldIndex != progress.GetMaxWorld()) return false;

    WorldSetting& world = progress.GetCurrentWorld();
    const WorldLevelIndex furthest{world.GetWorldId(), world.GetCurrentLevel().GetIndex()};
    const int furthestNumber = progress.GetConfiguration().GetAbsoluteLevelIndex(furthest) + 1;
    return level.absoluteLevelNumber == furthestNumber ||
           (progress.IsClosedGateReached() && level.absoluteLevelNumber > furthestNumber - StandardCity::levelsPerGate);
}

void MiniTournamentSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    if (leaveType != LeaveLevelType::Win || !canIncreaseStreak || GetOptOut() || !IsActive()) return;
    SetPlayerCurrentStreak(GetPlayerCurrentStreak() + 1);
    SetShowMenuProgress(true);
    if (HasReachedFinish() && !HasBoatReachedFinish()) SetWon(true);
}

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
    UpdateEventState(event ? *event : MiniTournament(), {}, "MiniTournament", entries);
}

}  // namespace Corvex
