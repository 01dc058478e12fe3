#include "game/state/events/LuckyStreakSetting.h"

#include <algorithm>

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataEntry;

namespace {

// Copies a saved value to another setting, unless it was never changed.
template <class T>
void CopyIfModified(const Setting<T>& from, Setting<T>& to) {
    if (from.IsModified()) to.SetValue(from.GetValue());
}

}  // namespace

LuckyStreakSetting::LuckyStreakSetting(UserProgress& progress)
    : EventSettingOf(progress, "luckyStreak") {
    AddSyncedSettings(luckyStreakLevel, luckyStreakLastSeenLevel, isStreakAtStake, areSettingsTransitioned);
}

// Returns the names of the boosters that the player gets for their current number of wins in a row.
std::vector<std::string> LuckyStreakSetting::GetCurrentRewards() const {
    std::vector<std::string> boosters;
    const LuckyStreak* event = GetCurrentConfig();
    if (!event) return boosters;
    for (const auto& reward : event->rankedRewards) {
        if (reward.requiredWins <= GetLuckyStreakLevel()) boosters.push_back(reward.booster);
    }
    return boosters;
}

// Returns true if the level can extend or end the streak. Levels in earlier cities can't, because they are too easy.
bool LuckyStreakSetting::CountsForStreak(const Zuzivaz::LevelContext& context, int worldIndex) const {
    if (!IsLuckyStreakAvailable() || dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context)) return false;
    return dynamic_cast<const Zuzivaz::EOCLevelContext*>(&context) || worldIndex == GetUserProgress().GetMaxWorld();
}

void LuckyStreakSetting::HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {
    if (CountsForStreak(context, level.worldLevelIndex.worldIndex)) isStreakAtStake.SetValue(true);
}

// Called when the player leaves a level. In this event, they get free boosters for winning several levels in a row. A won level
// extends this series (the "streak"), and a lost one ends it.
void LuckyStreakSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    const bool isLevelCounted = isStreakAtStake.GetValue();   // false in earlier cities, for example
    if (!isLevelCounted) return;
    const bool isEventRunning = IsLuckyStreakAvailable();     // if it has ended during the level, a win changes nothing
    if (leaveType == LeaveLevelType::Win && isEventRunning) {
        const int longestStreak = GetCurrentConfig()->maxStreak;
        luckyStreakLevel.SetValue(std::min(longestStreak, GetLuckyStreakLevel() + 1));
        ReportLevel("WinStreak");
    } else if (leaveType == LeaveLevelType::Lose) {
        LoseStreak();
    }
    isStreakAtStake.SetValue(false);
}

void LuckyStreakSetting::HandleUnfinishedLevel() {
    if (isStreakAtStake.GetValue()) LoseStreak();
}

void LuckyStreakSetting::LoseStreak() {
    ResetLuckyStreakLevel();
    ReportLevel("LoseStreak");
}

void LuckyStreakSetting::ResetLuckyStreakLevel() {
    luckyStreakLastSeenLevel.SetValue(0);
    luckyStreakLevel.SetValue(0);
    isStreakAtStake.SetValue(false);
}

// Reports the player's current number of wins in a row.
void LuckyStreakSetting::ReportLevel(const std::string& reason) {
    const LuckyStreak* event = GetCurrentConfig();
    if (!event) return;
    AdditionalData entries;
    entries["eventProgression.luckyStreak.Level"] = AnalyticsDataEntry<int>{GetLuckyStreakLevel()};
    ReportProgress(*event, /*placement=*/{}, reason, entries);
}

// In this event, the player gets free boosters for winning several levels in a row. Older versions of the game have saved this
// series of wins (the "streak") in other settings. Called when the game has loaded the player's state. Moves the series from the
// old settings to the new ones.
void LuckyStreakSetting::ConvertOldSettings(FormerPlace oldSettings) {
    if (!areSettingsTransitioned.GetValue()) {
        CopyIfModified(oldSettings.level, luckyStreakLevel);                   // the number of wins
        CopyIfModified(oldSettings.isAtStake, isStreakAtStake);                // true if the game was closed during a level
        CopyIfModified(oldSettings.lastSeenLevel, luckyStreakLastSeenLevel);   // the number of wins that was shown last
        areSettingsTransitioned.SetValue(true);
    }
    // The end of the event resets all new settings, including `areSettingsTransitioned`. After that, the next call would copy the
    // old series of wins again if it still existed.
    oldSettings.level.Reset();
    oldSettings.isAtStake.Reset();
    oldSettings.lastSeenLevel.Reset();
}

void LuckyStreakSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Activate(event, placement, reason);
    luckyStreakStarted();
}

void LuckyStreakSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Deactivate(event, placement, reason);
    luckyStreakEnded();
}

EventSetting::AdditionalData LuckyStreakSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData entries;
    entries["currentStreakLevel"] = AnalyticsDataEntry<int>{GetLuckyStreakLevel()};
    return entries;
}

}  // namespace Corvex
