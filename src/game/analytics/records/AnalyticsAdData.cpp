#include "game/analytics/records/AnalyticsAdData.h"

#include "engine/core/Log.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

// Calls `fill`, which sets a property of the record. If the ad service throws, the property stays empty.
void TryToFill(const char* property, const std::function<void()>& fill) {
    try {
        fill();
    } catch (const std::exception& error) {
        Engine::Log::Error("Failed to fill {} due to: {}", property, error.what());
    }
}

}  // namespace

// This record tells analytics about an ad in the game. Adds where the ad comes from: the software of the advertising network, and
// the ID of the network's response. `info` is null if the ad service doesn't know that.
void AnalyticsAdData::SetResponseInfo(std::shared_ptr<const IAdResponseInfo> info) {
    responseInfo = std::move(info);
    if (!responseInfo) {
        SetClassName({}).SetResponseId({});
        return;
    }
    // Each of these functions belongs to the ad service, and may throw. Then the record still gets the other value.
    TryToFill("ClassName", [&] { SetClassName(responseInfo->GetMediationAdapterClassName()); });
    TryToFill("ResponseId", [&] { SetResponseId(responseInfo->GetResponseId()); });
}

// Adds how much money the game earns with this ad, and whether that is only an estimate (`precision`). If the ad service doesn't
// know it, the entries are null.
void AnalyticsAdData::SetAdValue(const std::optional<AdValue>& value) {
    if (value) {
        SetPrecision(Engine::ToName(value->precision)).SetValue(value->value).SetCurrencyCode(value->currencyCode);
    } else {
        SetPrecision({}).SetValue({}).SetCurrencyCode({});
    }
}

}  // namespace Corvex::AnalyticsDataDispatching
