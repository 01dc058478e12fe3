#include "game/analytics/records/AnalyticsItemReceivedData.h"

namespace Corvex::AnalyticsDataDispatching {

AnalyticsItemReceivedData::AnalyticsItemReceivedData(ItemAction action, ItemReceivedReason reason,
                                                     ItemReceivedReasonGroup group)
    : AnalyticsItemReceivedData() {
    SetAction(action);
    SetReason(reason).SetReasonGroup(group);
}

void AnalyticsItemReceivedData::SetTransactionUUID(std::optional<vn::analytics::event::UUID> uuid) {
    transactionUUID = uuid;
    Set("transactionUUID", uuid ? AnalyticsValue(uuid->ToString()) : AnalyticsValue());
}

}  // namespace Corvex::AnalyticsDataDispatching
