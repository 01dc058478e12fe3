#pragma once

#include <string>
#include <vector>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Counts wins in a row, which give the player boosters for the next level. Losing a level ends the streak. So does
// closing the game during a level, because the start of a level saves that the streak is at stake.
class LuckyStreakSetting : public EventSettingOf<LuckyStreak> {
public:
    explicit LuckyStreakSetting(UserProgress& progress);

    bool IsLuckyStreakAvailable() const { return IsConfigurableActive() && GetCurrentConfig(); }
    bool IsOnLuckyStreak() const { return IsLuckyStreakAvailable() && GetLuckyStreakLevel() > 0; }
    int GetLuckyStreakLevel() const { return luckyStreakLevel.GetValue(); }
    int GetLuckyStreakLastSeenLevel() const { return luckyStreakLastSeenLevel.GetValue(); }
    std::vector<std::string> GetCurrentRewards() const;   // names of the boosters
    // Returns true if the level can extend or end the streak.
    bool CountsForStreak(const Zuzivaz::LevelContext& context, int worldIndex) const;

    void ResetLuckyStreakLevel();
    void MarkLevelSeen() { luckyStreakLastSeenLevel.SetValue(GetLuckyStreakLevel()); }

    // The settings in which older versions saved the streak.
    struct FormerPlace {
        Setting<int>& level;
        Setting<bool>& isAtStake;
        Setting<int>& lastSeenLevel;
    };
    void ConvertOldSettings(FormerPlace oldSettings);

    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleUnfinishedLevel() override;
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    AdditionalData GetPlayerProgressAdditionalData() const override;

    Engine::Event<> luckyStreakStarted, luckyStreakEnded;
    Engine::Event<Setting<>&>& LuckyStreakLevelChanged() { return luckyStreakLevel.changed; }

private:
    void LoseStreak();
    void ReportLevel(const std::string& reason);

    Setting<int> luckyStreakLevel{"luckyStreakLevel", 0};
    Setting<int> luckyStreakLastSeenLevel{"luckyStreakLastSeenLevel", 0};
    Setting<bool> isStreakAtStake{"tempLuckyStreakToLose", false};   // true while the player is in a level that can end the streak
    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};
};

}  // namespace Corvex
