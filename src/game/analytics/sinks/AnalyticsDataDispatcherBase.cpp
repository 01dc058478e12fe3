#include "game/analytics/sinks/AnalyticsDataDispatcherBase.h"

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::AnalyticsDataDispatching {

AnalyticsDataDispatcher& AnalyticsDataDispatcherBase::GetAnalytics() {
    return *DataFramework::Get<AnalyticsDataDispatcher>();
}

void AnalyticsDataDispatcherBase::InvokeMissingEvents() { GetAnalytics().InvokeMissingEvents(*this); }

}  // namespace Corvex::AnalyticsDataDispatching
