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

void LateGifts::Add(const Bundle& granted, GiftType type) {
    if (!granted.IsEmpty()) gifts.push_back({granted, type});
}

void LateGifts::Owe(const Debt& debt) {
    if (debt.bundleId.empty()) return;
    auto all = debts.GetParsedValue();
    all.push_back(debt);
    debts.SetParsedValue(all);
}

std::optional<LateGifts::Gift> LateGifts::TakeNext() {
    PayDebts();
    if (gifts.empty()) return {};
    Gift next = std::move(gifts.front());
    gifts.erase(gifts.begin());
    return next;
}

// Grants all owed bundles that are in the configuration now. The goods and the remaining debts are saved at the same time.
void LateGifts::PayDebts() {
    if (!debts.IsModified()) return;
    std::vector<Debt> left;
    for (const Debt& debt : std::vector(debts.GetParsedValue())) {
        auto goods = GetConfiguration().GetBundleById(debt.bundleId);
        if (!goods) {
            left.push_back(debt);
            continue;
        }
        BundleContents::RandomizeGoods(*goods, GetPlayer(), 0);
        GetPlayer().GetConsumables().GrantUnseen({AnalyticsDataDispatching::ItemAction::Bonus, debt.reason, debt.group}, *goods);
        Add(*goods, debt.type);
    }
    debts.SetParsedValue(left);
}

void LateGifts::Reset() {
    gifts.clear();
    Setting::Reset();
}

}  // namespace Corvex
