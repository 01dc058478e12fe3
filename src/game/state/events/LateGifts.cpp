#include "game/state/events/LateGifts.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

template class JsonSetting<std::vector<LateGifts::Debt>>;
template class JsonSetting<LateGifts::Gift>;

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

LateGifts::LateGifts() {
    SetName("lateGifts");
    AddSyncedSettings(debts, closedBox);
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
    GrantClosedBox();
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
        GetPlayer().GetConsumables().GrantUnseen({ItemAction::Bonus, debt.reason, debt.group}, *goods);
        ShowLater(*goods, debt.type);
    }
    debts.SetParsedValue(remainingDebts);
}

std::optional<LateGifts::Gift> LateGifts::OpenClosedBox() {
    if (!HasClosedBox()) return {};
    Gift content = closedBox.GetParsedValue();
    closedBox.Reset();
    return content;
}

// The game may have ended before the player opened the free gift box of a won level. Gives them the same as if they had opened it:
// see WinPUGiftSection::GrantGifts().
void LateGifts::GrantClosedBox() {
    auto gift = OpenClosedBox();
    if (!gift) return;
    if (gift->countsAsSouvenir) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnSouvenirs, 1);
    const bool isTileSetLevel = gift->type == GiftType::Tiles1;
    const auto reason = isTileSetLevel ? ItemReceivedReason::TileSetPart : ItemReceivedReason::LevelGift;
    GetPlayer().GetConsumables().GrantUnseen({ItemAction::Bonus, reason, ItemReceivedReasonGroup::WinGift}, gift->goods);
    MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnGold, gift->goods.GetGold());
    ShowLater(gift->goods, gift->type);
}

void LateGifts::Reset() {
    gifts.clear();
    Setting::Reset();
}

}  // namespace Corvex
