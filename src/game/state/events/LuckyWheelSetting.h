#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A day of the spin wheel. Stars pay for its first turn; then the golden wheel may be turned once, for money.
//
// All that the wheels will show follows from the day's seed, so that neither closing them nor killing the game changes it. A
// golden spin that was paid for is kept among the player's goods until he has spun it, over days and events.
class LuckyWheelSetting : public EventSettingOf<LuckyWheel> {
public:
    enum class SpinState { NoConfiguration, StarsNeeded, ClaimedToday, Claimable };
    enum class Wheel { Normal = 1, Golden = 2, Multiplier = 3 };

    static constexpr int dayCount = 10000;    // that differ

    explicit LuckyWheelSetting(UserProgress& progress);

    Engine::Event<> refreshDailySpin;         // what can be spun may have changed

    const LuckyWheel* GetGoldenConfig() const;   // with the prizes of the golden wheel and the factors of the one within
    bool IsActive() const { return IsConfigurableActive() && GetCurrentConfig(); }
    bool CheckSpinWheelData() const;             // whether both wheels have something to win

    SpinState GetSpinAvailableState() const;
    bool IsClaimable() const { return GetSpinAvailableState() == SpinState::Claimable; }
    bool HasFreeTurn() const { return IsClaimable() && !GetClaimedNormalSpin(); }   // the golden one may be left without it
    int GetMissingStars() const;
    bool GetPurchasedGoldenSpin() const;
    bool GetClaimedNormalSpin() const { return claimedNormalSpin.GetValue(); }
    bool GetClaimedGoldenSpin() const { return claimedGoldenSpin.GetValue(); }
    int GetSeed(Wheel wheel) const { return GetSeed(wheel, currentSeed.GetValue()); }
    static int GetSeed(Wheel wheel, int day);

    int GetStarsForSpinCollected() const { return spinStarsCollected.GetValue(); }
    void SetStarsForSpinCollected(int stars);

    // Beside the grant of what was won, so that both are saved together.
    void ClaimNormalSpin(const std::string& bundleId);
    void ClaimGoldenSpin(const std::string& bundleId);
    void EnableGoldenSpin(const std::string& bundleId);   // one was paid for

    void UpdateDailySpin();
    void ResetDailySpin();
    void RefreshSpin();
    std::int64_t GetNextDailySpinAt() const { return nextDailySpinAt.GetValue(); }
    std::shared_ptr<void> HoldDay();                      // it doesn't end as long as anybody keeps this

    // For analytics.
    using Entries = std::vector<AnalyticsDataDispatching::AnalyticsDict::Entry>;
    void ReportStep(const std::string& step, const Entries& entries = {});
    void RecordRewards(bool isFree, const std::string& rewards, const std::string& winBundle, double randomValue);
    AdditionalData GetPlayerProgressAdditionalData() const override;
    AdditionalData GetProgression(const CorvexConfigurable& event) const override;

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    bool CanDisableConfigurable(const CorvexConfigurable& event) const override;

private:
    SettingTimestamp nextDailySpinAt{"nextDailySpinAt", 0};
    Setting<bool> spinUnlockable{"spinUnlockable", false};   // one of today's spins is still open
    Setting<bool> claimedNormalSpin{"claimedNormalSpin", false};
    SettingTimestamp normalSpinClaimedUntil{"normalSpinClaimedUntil", 0};   // though the clock may have shown another day since
    Setting<bool> claimedGoldenSpin{"claimedGoldenSpin", false};
    Setting<int> spinStarsCollected{"spinStarsCollected", 0};
    Setting<int> currentSeed{"currentSeed", 0};
    std::string lastRewards;
    std::weak_ptr<void> heldDay;
};

}  // namespace Corvex
