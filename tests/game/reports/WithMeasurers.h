#pragma once

#include "services/partners/Measurers.h"

namespace Corvex::AnalyticsDataDispatching {

// The outside services, which are there before the game begins.
struct WithMeasurers {
    explicit WithMeasurers(Services::MeasurerTroubles troubles = {}) {
        for (Services::Measurer* each : GetAll()) each->troubles = troubles;
        IFirebase::instance = firebase;
        IFacebookEvents::instance = facebook;
        IAdjust::instance = adjust;
    }
    ~WithMeasurers() {
        IFirebase::instance = nullptr;
        IFacebookEvents::instance = nullptr;
        IAdjust::instance = nullptr;
    }

    std::array<Services::Measurer*, 3> GetAll() const { return {firebase.get(), facebook.get(), adjust.get()}; }

    using Names = std::vector<std::string>;
    static Names TakeNames(Services::Measurer& measurer) {
        Names names;
        for (auto& call : std::exchange(measurer.calls, {})) names.push_back(call.name);
        return names;
    }

    std::shared_ptr<Services::Firebase> firebase = std::make_shared<Services::Firebase>();
    std::shared_ptr<Services::FacebookEvents> facebook = std::make_shared<Services::FacebookEvents>();
    std::shared_ptr<Services::Adjust> adjust = std::make_shared<Services::Adjust>();
};

}  // namespace Corvex::AnalyticsDataDispatching
