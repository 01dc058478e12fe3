#pragma once

#include "engine/core/Event.h"
#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/analytics/records/LiveOpsRecords.h"

namespace Corvex::Zuzivaz {

// Shows a video that doubles the daily gift.
class DoubleComebackRewardAdManager : public RewardedAdLoadingBehaviour {
public:
    using AnalyticsComebackData = AnalyticsDataDispatching::AnalyticsComebackData;
    using Finished = std::function<void(bool wasShown, bool isRewarded)>;   // isRewarded: the player has watched the whole video

    Engine::Event<> available;

    bool IsLocked() const { return locked || !IsPossible(); }
    static bool IsPossible();

    // Calls onEarned as soon as the player has earned the reward, even if the ad is still open.
    // Calls onFinished when the ad is closed, or if it fails.
    void StartAd(std::function<void()> onEarned, Finished onFinished, AnalyticsComebackData newRecord);

protected:
    void OnEnable() override;
    void HandleLoadingChange(RewardedAdLaodingState state) override;
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override { ReportResult(/*wasShown=*/true, rewarded); }
    void OnAdError() override { ReportResult(/*wasShown=*/false, /*isRewarded=*/false); }

private:
    void ReportResult(bool wasShown, bool isRewarded);

    bool locked = true;
    std::function<void()> earned;
    Finished finished;
    AnalyticsComebackData record;
};

}  // namespace Corvex::Zuzivaz
