#pragma once

#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// The daily spin wheel. The first spin is free, but the player has to collect some stars to unlock it. After that, they can buy a
// spin of the golden wheel.
//
// The results depend on the seed of the day, so closing the wheel or the game doesn't change them. Golden spins that
// were bought are kept with the player's goods until they are used, even if the day or the event ends.
class LuckyWheelSetting : public EventSettingOf<LuckyWheel> {
public:
    // Analytics gets the names of these states.
    enum class SpinState { NoConfiguration, StarsNeeded, ClaimedToday, Claimable };
    enum class Wheel { Normal = 1, Golden = 2, Multiplier = 3 };

    static constexpr int dayCount = 10000;    // number of different seeds

    explicit LuckyWheelSetting(UserProgress& progress);

    Engine::Event<> refreshDailySpin;         // raised after a spin, when stars are collected, and when a new day starts

    const LuckyWheel* GetGoldenConfig() const;   // the golden wheel, with its prizes and the factors of its inner wheel
    bool IsActive() const { return IsConfigurableActive() && GetCurrentConfig(); }
    bool CheckSpinWheelData() const;             // true if the daily and the golden wheel have prizes

    SpinState GetSpinAvailableState() const;
    bool IsClaimable() const { return GetSpinAvailableState() == SpinState::Claimable; }
    bool HasFreeTurn() const { return IsClaimable() && !GetClaimedNormalSpin(); }   // IsClaimable() is also true for golden spins
    bool HasEverTurned() const { return hasEverTurned.GetValue(); }   // on any day, for free
    int GetMissingStars() const;
    bool GetPurchasedGoldenSpin() const;
    bool GetClaimedNormalSpin() const { return claimedNormalSpin.GetValue(); }
    bool GetClaimedGoldenSpin() const { return claimedGoldenSpin.GetValue(); }
    int GetSeed(Wheel wheel) const { return GetSeed(wheel, currentSeed.GetValue()); }
    static int GetSeed(Wheel wheel, int day);

    int GetStarsForSpinCollected() const { return spinStarsCollected.GetValue(); }
    void SetStarsForSpinCollected(int stars);

    // Call these together with granting the prize, so that both are saved at the same time.
    void ClaimNormalSpin(const std::string& bundleId);
    void ClaimGoldenSpin(const std::string& bundleId);
    void EnableGoldenSpin(const std::string& bundleId);   // call this when a golden spin was bought

    void UpdateDailySpin();
    void ResetDailySpin();
    void UpdateSpinLeftToday();
    std::int64_t GetNextDailySpinAt() const { return nextDailySpinAt.GetValue(); }

    // For analytics.
    using Entries = std::vector<AnalyticsDataDispatching::AnalyticsDict::Entry>;
    void ReportStep(const std::string& step, const Entries& entries = {});
    void ReportShownWheel(bool isFree, const std::string& rewards, const std::string& winBundle, double randomValue);
    AdditionalData GetPlayerProgressAdditionalData() const override;
    AdditionalData GetProgression(const CorvexConfigurable& event) const override;

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;

private:
    SettingTimestamp nextDailySpinAt{"nextDailySpinAt", 0};
    Setting<bool> isSpinLeftToday{"spinUnlockable", false};
    Setting<bool> claimedNormalSpin{"claimedNormalSpin", false};
    Setting<bool> hasEverTurned{"hasEverTurned", false};
    Setting<bool> claimedGoldenSpin{"claimedGoldenSpin", false};
    Setting<int> spinStarsCollected{"spinStarsCollected", 0};
    Setting<int> currentSeed{"currentSeed", 0};
    std::string lastRewards;
};

}  // namespace Corvex
