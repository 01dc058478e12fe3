#include "game/lessons/FirstStock.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

namespace {

// Some players take part in an experiment, in which tutorials give them other goods than usual. Returns these goods, or an empty
// value for all other players. `experiment` is the field of the configuration that contains their ID, or null.
std::optional<Bundle> FindGoodsOfExperiment(std::string ConfigurationDelta::*experiment) {
    if (!experiment) return {};
    const auto configuration = DataFramework::Get<GameConfigBehaviour>();
    const auto isSet = [](const std::string& value) { return !value.empty(); };
    const std::string bundleId = configuration->GetConfigValue(experiment, isSet);
    return bundleId.empty() ? std::nullopt : configuration->GetGameConfiguration()->GetBundleById(bundleId);
}

}  // namespace

// When a tutorial explains a power-up or a booster (`good`), the player gets some of them, so that they can try what they learn.
// Usually, they get `usualCount`. Players in an experiment get other goods instead, which FindGoodsOfExperiment() returns.
void GiveFirstStock(GoodType good, int usualCount, std::string ConfigurationDelta::*experiment) {
    auto goodsOfExperiment = FindGoodsOfExperiment(experiment);
    const AnalyticsItemReceivedData reason(ItemAction::Bonus, ItemReceivedReason::PowerUpsFTUE, ItemReceivedReasonGroup::FTUE);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (goodsOfExperiment) {
        consumables.UpdateVirtualGoods(reason, &*goodsOfExperiment);
    } else if (usualCount > 0) {
        consumables.UpdateVirtualGoods(reason, {{good, usualCount}});
    }
}

}  // namespace Corvex
