#include "game/state/events/LateGifts.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

template class JsonSetting<LateGifts::Gift>;

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

LateGifts::LateGifts() {
    SetName("lateGifts");
    AddSyncedSettings(closedBox);
}

void LateGifts::ShowLater(const Bundle& granted, GiftType type) {
    if (!granted.IsEmpty()) gifts.push_back({granted, type});
}

// Returns the next gift that the map has to show. The player already has its goods.
std::optional<LateGifts::Gift> LateGifts::TakeNext() {
    GrantClosedBox();
    if (gifts.empty()) return {};
    Gift next = std::move(gifts.front());
    gifts.erase(gifts.begin());
    return next;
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
