#pragma once

#include <string>
#include <vector>

#include "game/state/liveops/EventSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

namespace Zuzivaz {
struct LevelContext;
}
enum class LeaveLevelType;

// Wins in a row, which bring boosters into the next level. A lost level ends the row, and so does one that was begun and
// never reported its end: what is at stake is saved at its start.
class LuckyStreakSetting : public EventSetting {
public:
    // Where the same was saved before it had a node of its own.
    struct FormerPlace {
        Setting<int>& level;
        Setting<bool>& toLose;
        Setting<int>& lastSeenLevel;
    };
    LuckyStreakSetting(UserProgress& progress, FormerPlace formerPlace);

    const LuckyStreak* GetCurrentConfig() const;
    bool IsLuckyStreakAvailable() const { return IsConfigurableActive() && GetCurrentConfig(); }
    bool IsOnLuckyStreak() const { return IsLuckyStreakAvailable() && GetLuckyStreakLevel() > 0; }
    int GetLuckyStreakLevel() const { return luckyStreakLevel.GetValue(); }
    int GetLuckyStreakLastSeenLevel() const { return luckyStreakLastSeenLevel.GetValue(); }
    std::vector<std::string> GetCurrentRewards() const;   // the names of boosters
    bool IsCounted(const Zuzivaz::LevelContext& context, int worldIndex) const;   // a level of that city

    void HandleLevelStart(const Zuzivaz::LevelContext& context, WorldLevelIndex level);
    void HandleLevelQuit(LeaveLevelType leaveType);
    void ApplyTempLuckyStreakLose();
    void ResetLuckyStreakLevel();
    void MarkLevelSeen() { luckyStreakLastSeenLevel.SetValue(GetLuckyStreakLevel()); }
    void TransitionSettings();

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    AdditionalData GetPlayerProgressAdditionalData() const override;

    Engine::Event<> luckyStreakStarted, luckyStreakEnded;
    Engine::Event<Setting<>&>& LuckyStreakLevelChanged() { return luckyStreakLevel.changed; }

private:
    void LoseStreak();
    void ReportLevel(const std::string& reason);

    FormerPlace formerPlace;
    Setting<int> luckyStreakLevel{"luckyStreakLevel", 0};
    Setting<int> luckyStreakLastSeenLevel{"luckyStreakLastSeenLevel", 0};
    Setting<bool> tempLuckyStreakToLose{"tempLuckyStreakToLose", false};
    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};
};

}  // namespace Corvex
