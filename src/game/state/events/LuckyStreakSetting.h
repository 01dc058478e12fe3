#pragma once

#include <string>
#include <vector>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Wins in a row, which bring boosters into the next level. A lost level ends the row, and so does one that was begun and
// never reported its end: what is at stake is saved at its start.
class LuckyStreakSetting : public EventSettingOf<LuckyStreak> {
public:
    explicit LuckyStreakSetting(UserProgress& progress);

    bool IsLuckyStreakAvailable() const { return IsConfigurableActive() && GetCurrentConfig(); }
    bool IsOnLuckyStreak() const { return IsLuckyStreakAvailable() && GetLuckyStreakLevel() > 0; }
    int GetLuckyStreakLevel() const { return luckyStreakLevel.GetValue(); }
    int GetLuckyStreakLastSeenLevel() const { return luckyStreakLastSeenLevel.GetValue(); }
    std::vector<std::string> GetCurrentRewards() const;   // the names of boosters
    bool IsCounted(const Zuzivaz::LevelContext& context, int worldIndex) const;   // a level of that city

    void ResetLuckyStreakLevel();
    void MarkLevelSeen() { luckyStreakLastSeenLevel.SetValue(GetLuckyStreakLevel()); }

    struct FormerPlace {   // where the same was saved before it had a node of its own
        Setting<int>& level;
        Setting<bool>& toLose;
        Setting<int>& lastSeenLevel;
    };
    void TransitionSettings(FormerPlace formerPlace);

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
    Setting<bool> tempLuckyStreakToLose{"tempLuckyStreakToLose", false};
    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};
};

}  // namespace Corvex
