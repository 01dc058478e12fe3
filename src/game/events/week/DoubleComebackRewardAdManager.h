#pragma once

#include "engine/core/Event.h"
#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/analytics/records/LiveOpsRecords.h"

namespace Corvex::Zuzivaz {

// The video that doubles a day's gift.
class DoubleComebackRewardAdManager : public RewardedAdLoadingBehaviour {
public:
    using AnalyticsComebackData = AnalyticsDataDispatching::AnalyticsComebackData;
    using Finished = std::function<void(bool success, bool rewarded)>;   // the latter once it was watched to its end

    Engine::Event<> available;

    bool IsLocked() const { return locked || !IsPossible(); }
    static bool IsPossible();

    // What is earned is granted at once, though the ad may still be seen.
    void StartAd(std::function<void()> onEarned, Finished onFinished, AnalyticsComebackData newRecord);

protected:
    void OnEnable() override;
    void HandleLoadingChange(RewardedAdLaodingState state) override;
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override { Finish(true, rewarded); }
    void OnAdError() override { Finish(false, false); }

private:
    void Finish(bool success, bool rewarded);

    bool locked = true;
    std::function<void()> earned;
    Finished finished;
    AnalyticsComebackData record;
};

}  // namespace Corvex::Zuzivaz
