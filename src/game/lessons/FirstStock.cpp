#include "game/lessons/FirstStock.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

// Gives the player some power-ups or boosters, so that they can try what a lesson explains. Players in an experiment get a bundle
// instead. Its ID is in the field `experiment` of their configuration. All others get `usualCount`, which can be 0.
void GiveFirstStock(GoodType good, int usualCount, std::string ConfigurationDelta::*experiment) {
    const auto configuration = DataFramework::Get<GameConfigBehaviour>();
    const auto isSet = [](const std::string& value) { return !value.empty(); };
    const std::string bundleId = experiment ? configuration->GetConfigValue(experiment, isSet) : "";
    auto bundle = bundleId.empty() ? std::nullopt : configuration->GetGameConfiguration()->GetBundleById(bundleId);
    const AnalyticsItemReceivedData reason(ItemAction::Bonus, ItemReceivedReason::PowerUpsFTUE, ItemReceivedReasonGroup::FTUE);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (bundle) {
        consumables.UpdateVirtualGoods(reason, &*bundle);
    } else if (usualCount > 0) {
        consumables.UpdateVirtualGoods(reason, {{good, usualCount}});
    }
}

}  // namespace Corvex
