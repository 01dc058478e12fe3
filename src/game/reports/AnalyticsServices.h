#pragma once

#include "engine/scene/Component.h"
#include "game/analytics/hub/IAnalyticsServices.h"

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcherAJ;
class AnalyticsDataDispatcherFA;
class AnalyticsDataDispatcherFB;
class AnalyticsDataDispatcherVN;

// Starts the services that receive analytics events. The game doesn't wait for them. Services that start late get the
// latest events afterwards. If a service can't be started, the error is only logged.
class AnalyticsServices : public Engine::Component, public IAnalyticsServices {
public:
    AnalyticsServices();
    ~AnalyticsServices() override;

    void Subscribe(AnalyticsDataDispatcher& analytics) override;
    std::shared_ptr<const PlayerSnapshots> TakeSnapshots() override;

    // Stores the platform's advertising ID, and whether the player allows tracking. If `error` isn't empty, the
    // previous values are kept.
    static void AdvertisingIdentifierCallback(std::optional<std::string> advertisingId, bool trackingEnabled,
                                              const std::string& error);

    void AppInitialized();   // call this when the menu is loaded, even if the services haven't started yet

protected:
    void OnStart() override;   // starts the analytics SDK first, because the other SDKs report to it

private:
    void StartFirebase();
    Engine::Routine StartAdjust();
    Engine::Routine StartFacebook();

    std::unique_ptr<AnalyticsDataDispatcherVN> collector;
    std::shared_ptr<AnalyticsDataDispatcherFA> firebase;
    std::unique_ptr<AnalyticsDataDispatcherFB> facebook;
    std::shared_ptr<AnalyticsDataDispatcherAJ> adjust;
    bool isCollectorSdkStarted = false, hasMenuOpened = false, hasSubscribed = false;
};

}  // namespace Corvex::AnalyticsDataDispatching
