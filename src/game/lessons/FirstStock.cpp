#include "game/lessons/FirstStock.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

void GiveFirstStock(GoodType good, std::string ConfigurationDelta::*experiment, int count) {
    const auto configuration = DataFramework::Get<GameConfigBehaviour>();
    const auto isThere = [](const std::string& value) { return !value.empty(); };
    const std::string id = experiment ? configuration->GetConfigValue(experiment, isThere) : "";
    auto bundle = id.empty() ? std::nullopt : configuration->GetGameConfiguration()->GetBundleById(id);
    const AnalyticsItemReceivedData reason(ItemAction::Bonus, ItemReceivedReason::PowerUpsFTUE, ItemReceivedReasonGroup::FTUE);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (bundle) {
        consumables.UpdateVirtualGoods(reason, &*bundle);
    } else if (count > 0) {
        consumables.UpdateVirtualGoods(reason, {{good, count}}, {});
    }
}

}  // namespace Corvex
