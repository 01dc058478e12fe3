#pragma once

#include <memory>
#include <optional>
#include <string>

#include "game/ads/network/IAdNetwork.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/hub/MainThreadDispatcher.h"

namespace Corvex::Ads::AdMob {

class AdProvider;

// Has an ad of one kind ready. It asks for the ad units in turn until one has an ad; after a whole pass without any it
// pauses, longer each time. What the network answers after the time is up goes back to it.
class AdLoader : public std::enable_shared_from_this<AdLoader> {
public:
    AdLoader(AdProvider& provider, AdType type) : provider(provider), type(type) {}
    virtual ~AdLoader() = default;

    void Step();   // each frame

    static inline std::optional<TestAdGroup> currentTestAdGroup;   // of a tester: its ad unit takes the place of those of its type

protected:
    using AnalyticsAdData = AnalyticsDataDispatching::AnalyticsAdData;
    using AnalyticsHub = AnalyticsDataDispatching::AnalyticsDataDispatcher;
    using FireRecord = void (AnalyticsHub::*)(AnalyticsDataDispatching::SharedRecord<AnalyticsAdData>,
                                              AnalyticsDataDispatching::AnalyticsFireMode);

    void Load();
    bool IsBusy() const { return isLoading; }
    const std::shared_ptr<IAd>& GetAd() const { return ad; }
    void DropAd();   // and what is on its way
    void Probe(const std::string& unitId, std::function<void(bool hasAd)> answer);   // whether a unit has any

    virtual bool MayShow() const { return true; }
    virtual void OnLoaded() = 0;
    virtual void OnMessage(const std::string& message) = 0;

    // A callable that any thread may call, and that does its work in a later frame, if this is still there.
    template <class Call>
    auto OnMainThread(Call call) {
        return [self = weak_from_this(), call = std::move(call)](const auto&... told) {
            MainThreadDispatcher::Enqueue([=] {
                if (!self.expired()) call(told...);
            });
        };
    }

    virtual std::string GetPlacement() const = 0;   // of the ad that is shown; empty if none is
    AnalyticsAdData MakeRecord() const;
    void Fire(FireRecord fire, AnalyticsAdData record) const;
    void Log(const std::string& event, const std::string& details = {});

    AdProvider& provider;
    const AdType type;

private:
    static constexpr double secondsBetweenChecks = 5, longestLoad = 30;
    static constexpr double pause = 15;   // after a pass without an ad, times the passes before
    static constexpr int longestPause = 4;

    bool CanLoad() const;
    std::string GetUnitId() const;
    int Begin();
    bool Ends(int load);   // whether it is the one that runs
    void Take(const std::shared_ptr<IAd>& loaded);
    void OnFailed(const std::string& error);
    IAdNetwork::Request MakeRequest() const;

    std::shared_ptr<IAd> ad;
    struct {
        std::string unitId, adGuid, waterfallGuid;
        int flowIndex = 0;
    } origin;                       // of the ad, or of the load that shall bring one

    bool isLoading = false;
    int latestLoad = 0;
    double loadEndsAt = 0;
    std::optional<double> nextLoadAt;
    int flowIndex = 0;
    int failedCount = 0;            // passes since there was an ad
};

}  // namespace Corvex::Ads::AdMob
