#include "game/state/events/LateGifts.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

template class JsonSetting<std::vector<LateGifts::Debt>>;

LateGifts::LateGifts() {
    SetName("lateGifts");
    AddSyncedSetting(debts);
}

void LateGifts::ShowLater(const Bundle& granted, GiftType type) {
    if (!granted.IsEmpty()) gifts.push_back({granted, type});
}

// Saves that the player has earned a gift that can't be granted now, because its bundle is missing from the configuration.
void LateGifts::Owe(const Debt& debt) {
    if (debt.bundleId.empty()) return;
    auto allDebts = debts.GetParsedValue();
    allDebts.push_back(debt);
    debts.SetParsedValue(allDebts);
}

// Returns the next gift that the map has to show. The player already has its goods.
std::optional<LateGifts::Gift> LateGifts::TakeNext() {
    GrantOwedGifts();   // adds gifts whose contents were missing from the configuration before
    if (gifts.empty()) return {};
    Gift next = std::move(gifts.front());
    gifts.erase(gifts.begin());
    return next;
}

// Players may have earned gifts whose bundles were missing from the configuration. Grants those whose bundles are available now.
// The goods and the remaining debts are saved at the same time.
void LateGifts::GrantOwedGifts() {
    const bool hasDebts = debts.IsModified();   // by default, the list is empty
    if (!hasDebts) return;
    const std::vector<Debt> oldDebts = debts.GetParsedValue();
    std::vector<Debt> remainingDebts;
    for (const Debt& debt : oldDebts) {
        std::optional<Bundle> goods = GetConfiguration().GetBundleById(debt.bundleId);
        if (!goods) {
            remainingDebts.push_back(debt);
            continue;
        }
        // The player gets the same as if the gift had been granted in time. Only the dog's gift can contain random goods.
        if (debt.type == GiftType::Dog) BundleContents::RandomizeGoods(*goods, GetPlayer());
        GetPlayer().GetConsumables().GrantUnseen({AnalyticsDataDispatching::ItemAction::Bonus, debt.reason, debt.group}, *goods);
        ShowLater(*goods, debt.type);
    }
    debts.SetParsedValue(remainingDebts);
}

void LateGifts::Reset() {
    gifts.clear();
    Setting::Reset();
}

}  // namespace Corvex
