#pragma once

#include "services/partners/SimulatedTrackers.h"

namespace Corvex::AnalyticsDataDispatching {

// Installs fakes of the analytics services before the game starts.
struct WithTrackers {
    explicit WithTrackers(Services::TrackerTroubles troubles = {}) {
        for (Services::SimulatedTracker* each : GetAll()) each->simulatedTroubles = troubles;
        IFirebase::instance = firebase;
        IFacebookEvents::instance = facebook;
        IAdjust::instance = adjust;
    }
    ~WithTrackers() {
        IFirebase::instance = nullptr;
        IFacebookEvents::instance = nullptr;
        IAdjust::instance = nullptr;
    }

    std::array<Services::SimulatedTracker*, 3> GetAll() const { return {firebase.get(), facebook.get(), adjust.get()}; }

    using Names = std::vector<std::string>;
    static Names TakeNames(Services::SimulatedTracker& tracker) {
        Names names;
        for (auto& call : std::exchange(tracker.calls, {})) names.push_back(call.name);
        return names;
    }

    std::shared_ptr<Services::Firebase> firebase = std::make_shared<Services::Firebase>();
    std::shared_ptr<Services::FacebookEvents> facebook = std::make_shared<Services::FacebookEvents>();
    std::shared_ptr<Services::Adjust> adjust = std::make_shared<Services::Adjust>();
};

}  // namespace Corvex::AnalyticsDataDispatching
