#pragma once

#include "engine/scene/Component.h"
#include "game/analytics/hub/IAnalyticsServices.h"

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcherAJ;
class AnalyticsDataDispatcherFA;
class AnalyticsDataDispatcherFB;
class AnalyticsDataDispatcherVN;

// Starts the services to which analytics tell what happens. Nobody waits for them: one that is late hears the latest events
// then, and one that fails is logged.
class AnalyticsServices : public Engine::Component, public IAnalyticsServices {
public:
    AnalyticsServices();
    ~AnalyticsServices() override;

    void Subscribe(AnalyticsDataDispatcher& analytics) override;
    std::shared_ptr<const PlayerSnapshots> TakeSnapshots() override;

    // The platform's answer. After an error, the id and the flag of an earlier one stay.
    static void AdvertisingIdentifierCallback(std::optional<std::string> advertisingId, bool trackingEnabled,
                                              const std::string& error);

    void AppInitialized();   // the menu is there; made up for later if the services aren't

protected:
    void OnStart() override;   // the maker's SDK comes first: his other services report to it

private:
    void StartFirebase();
    void StartAdjust();
    Engine::Routine StartFacebook();

    std::unique_ptr<AnalyticsDataDispatcherVN> vn;
    std::shared_ptr<AnalyticsDataDispatcherFA> firebase;
    std::unique_ptr<AnalyticsDataDispatcherFB> facebook;
    std::shared_ptr<AnalyticsDataDispatcherAJ> adjust;
    bool isSdkStarted = false, isAppInitialized = false, hasSubscribed = false;
};

}  // namespace Corvex::AnalyticsDataDispatching
