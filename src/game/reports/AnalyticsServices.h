#pragma once

#include "engine/scene/Component.h"
#include "game/analytics/hub/IAnalyticsServices.h"

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcherVN;

// Starts the services to which analytics tell what happens. One that fails is logged, and the others start.
class AnalyticsServices : public Engine::Component, public IAnalyticsServices {
public:
    ~AnalyticsServices() override;

    void Subscribe(AnalyticsDataDispatcher& analytics) override;
    std::shared_ptr<const PlayerSnapshots> TakeSnapshots() override;

    void AppInitialized();   // the menu is there; made up for later if the services aren't

protected:
    void OnStart() override;   // the maker's SDK comes first: his other services report to it

private:
    std::unique_ptr<AnalyticsDataDispatcherVN> vn;
    bool isSdkStarted = false, isAppInitialized = false;
};

}  // namespace Corvex::AnalyticsDataDispatching
