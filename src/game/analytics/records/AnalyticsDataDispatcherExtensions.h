#pragma once

#include <string>

#include "game/analytics/records/AnalyticsValue.h"

namespace Corvex::AnalyticsDataDispatching {

// Helpers for building the events of the Vantor SDKs.
class AnalyticsDataDispatcherExtensions {
public:
    template <class Builder>
    static Builder& AddNullableString(Builder& builder, const std::string& key, const AnalyticsValue& value) {
        if (!value.IsNull()) builder.AddCustomData(key, value.ToText());
        return builder;
    }
};

}  // namespace Corvex::AnalyticsDataDispatching
