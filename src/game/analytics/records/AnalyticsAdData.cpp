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

// Copies what the ad service knows about the ad into this record. If `info` is null, the properties become empty. The functions of
// `info` may throw, which only affects the property that they are for.
void AnalyticsAdData::SetResponseInfo(std::shared_ptr<const IAdResponseInfo> info) {
    responseInfo = std::move(info);
    const auto call = [this](auto getter) { return responseInfo ? std::optional((*responseInfo.*getter)()) : std::nullopt; };
    TryToFill("ClassName", [&] { SetClassName(call(&IAdResponseInfo::GetMediationAdapterClassName)); });
    TryToFill("ResponseId", [&] { SetResponseId(call(&IAdResponseInfo::GetResponseId)); });
}

void AnalyticsAdData::SetAdValue(const std::optional<AdValue>& value) {
    if (value) {
        SetPrecision(Engine::ToName(value->precision)).SetValue(value->value).SetCurrencyCode(value->currencyCode);
    } else {
        SetPrecision({}).SetValue({}).SetCurrencyCode({});
    }
}

}  // namespace Corvex::AnalyticsDataDispatching
