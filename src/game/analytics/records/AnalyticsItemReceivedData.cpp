#include "game/analytics/records/AnalyticsItemReceivedData.h"

namespace Corvex::AnalyticsDataDispatching {

// Tells analytics why the player gets or spends goods. `reason` is the exact cause, such as `ClubCreate`. `group` is the part of
// the game that it belongs to, such as `Clubs`.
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
