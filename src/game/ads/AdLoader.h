#pragma once

#include <memory>
#include <optional>
#include <string>

#include "game/ads/network/IAdNetwork.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/hub/MainThreadDispatcher.h"

namespace Corvex::Ads::AdMob {

class AdProvider;

// Loads ads of one type, so that one is always ready. It tries all ad units one after another until it
// gets an ad. If no ad unit has one, it pauses before it tries again. These pauses get longer, up to
// one minute. Ads that arrive after the timeout are destroyed.
class AdLoader : public std::enable_shared_from_this<AdLoader> {
public:
    AdLoader(AdProvider& provider, AdType type) : provider(provider), type(type) {}
    virtual ~AdLoader() = default;

    void Step();           // call this each frame
    void ScheduleLoad();   // loads an ad after five seconds

    // An ad unit that testers can choose. It replaces all other ad units of the same type.
    static inline std::optional<TestAdGroup> currentTestAdGroup;

protected:
    using AnalyticsAdData = AnalyticsDataDispatching::AnalyticsAdData;
    using AnalyticsHub = AnalyticsDataDispatching::AnalyticsDataDispatcher;
    using FireRecord = void (AnalyticsHub::*)(AnalyticsDataDispatching::SharedRecord<AnalyticsAdData>,
                                              AnalyticsDataDispatching::AnalyticsFireMode);

    void Load();
    bool IsBusy() const { return isLoading; }
    const std::shared_ptr<IAd>& GetAd() const { return ad; }
    void DropAd();   // destroys the loaded ad, and ignores an ad that is still being loaded
    // Finds out if an ad unit has an ad, without showing it. Does nothing while an ad is being loaded, and then never calls
    // `answer`.
    void Probe(const std::string& unitId, std::function<void(bool hasAd)> answer);

    virtual bool MayShow() const { return true; }
    virtual void OnLoaded() = 0;
    virtual void OnMessage(const std::string& message) = 0;

    // Returns a function that can be called from any thread. It runs `call` on the main thread
    // in a later frame, unless this object has been destroyed.
    template <class Call>
    auto OnMainThread(Call call) {
        return [self = weak_from_this(), call = std::move(call)](const auto&... arguments) {
            MainThreadDispatcher::Enqueue([=] {
                if (!self.expired()) call(arguments...);
            });
        };
    }

    virtual std::string GetPlacement() const = 0;   // placement of the visible ad; empty if there is none
    AnalyticsAdData MakeRecord() const;
    void ReportRevenue(AnalyticsAdData record, const AnalyticsDataDispatching::AdValue& value) const;
    void Fire(FireRecord fire, AnalyticsAdData record) const;
    void Log(const std::string& event, const std::string& details = {});

    AdProvider& provider;
    const AdType type;

private:
    static constexpr double secondsBetweenChecks = 5, loadTimeout = 30;
    static constexpr double secondsPerFailedRound = 15;   // how much longer each pause is than the one before
    static constexpr int maxPauseFactor = 4;

    bool CanLoad() const;
    std::string GetUnitId() const;
    int BeginLoad();
    // `loadNumber` comes from BeginLoad(). Returns false if that load has already ended, for example by a timeout.
    bool EndLoad(int loadNumber);
    void NoteOrigin();
    void OnAnswer(int loadNumber, const std::shared_ptr<IAd>& loaded, const std::string& error);
    void KeepAd(const std::shared_ptr<IAd>& loaded);
    void OnFailed(const std::string& error);
    void LoadFromNextUnit();
    IAdNetwork::Request MakeRequest() const;

    std::shared_ptr<IAd> ad;
    struct {
        std::string unitId, adGuid;
        std::string waterfallGuid;   // the same for all requests in one round through the ad units
        int flowIndex = 0;
    } origin;               // the source of the current ad, or of the ad that is being loaded

    bool isLoading = false;
    int latestLoad = 0;
    double loadEndsAt = 0;
    std::optional<double> nextLoadAt;
    int unitIndex = 0;      // index of the ad unit that is tried next
    int failedRounds = 0;   // how many rounds through all ad units have failed in a row
};

}  // namespace Corvex::Ads::AdMob
