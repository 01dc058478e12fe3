#pragma once

#include <string>

#include "game/analytics/records/AnalyticsValue.h"

namespace Corvex::AnalyticsDataDispatching {

// For the builders of the maker's events.
class AnalyticsDataDispatcherExtensions {
public:
    template <class Builder>
    static Builder& AddNullableString(Builder& builder, const std::string& key, const AnalyticsValue& value) {
        if (!value.IsNull()) builder.AddCustomData(key, value.ToText());
        return builder;
    }
};

}  // namespace Corvex::AnalyticsDataDispatching
