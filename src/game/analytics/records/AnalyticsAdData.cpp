#include "game/analytics/records/AnalyticsAdData.h"

#include "engine/core/Log.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

// Calls `fill`, which sets a property of the record. If the ad service throws, the property stays empty.
void Fill(const char* property, const std::function<void()>& fill) {
    try {
        fill();
    } catch (const std::exception& error) {
        Engine::Log::Error("Failed to fill {} due to: {}", property, error.what());
    }
}

}  // namespace

void AnalyticsAdData::SetResponseInfo(std::shared_ptr<const IAdResponseInfo> info) {
    responseInfo = std::move(info);
    const auto ask = [this](auto question) {
        return responseInfo ? std::optional((*responseInfo.*question)()) : std::nullopt;
    };
    Fill("ClassName", [&] { SetClassName(ask(&IAdResponseInfo::GetMediationAdapterClassName)); });
    Fill("ResponseId", [&] { SetResponseId(ask(&IAdResponseInfo::GetResponseId)); });
}

void AnalyticsAdData::SetAdValue(const std::optional<AdValue>& value) {
    if (value) {
        SetPrecision(Engine::ToName(value->precision)).SetValue(value->value).SetCurrencyCode(value->currencyCode);
    } else {
        SetPrecision({}).SetValue({}).SetCurrencyCode({});
    }
}

}  // namespace Corvex::AnalyticsDataDispatching
