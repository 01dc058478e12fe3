#include "game/store/page/PopupToShop.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/page/ShopItemView.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupNoAds)
REGISTER_COMPONENT(PopupUnlimitedHearts)

void PopupToShop::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, text, shopButton);
}

void PopupToShop::OnCreate() {
    PopupBase::OnCreate();
    shopButton->clicked.Add(this, &PopupToShop::OnShop);
}

void PopupToShop::UpdatePopup(const PopupData& newData) {
    text->SetText(GetText());
}

// Opens the shop when this popup has closed. onClose has to wait until the player has left the shop.
void PopupToShop::OnShop() {
    const auto openShop = [reason = GetReason(), afterShop = std::exchange(onClose, nullptr)] {
        DataFramework::Get<Popup::IShop>()->ShowShopPopup(reason, afterShop);
    };
    Close(openShop);
}

std::string PopupNoAds::GetText() const {
    return Purchasable::NoAdsView::GetText("ftue_noAds_1", "ftue_noAds_1_remove_ads_days");
}

ErrorType PopupUnlimitedHearts::CheckOpenConditions(const PopupData& data) {
    const bool hasThem = GetPlayer().GetConsumables().GetUnlimitedHeartsActive();
    return hasThem || !GetShortestOffer() ? ErrorType::Silent : ErrorType::None;
}

std::string PopupUnlimitedHearts::GetText() const { return Translate("pu_infiniteHearts_text", GetShortestOffer().value_or(0)); }

// Returns the shortest time with unlimited lives that the shop sells, in minutes. Returns an empty value if it doesn't sell any.
std::optional<int> PopupUnlimitedHearts::GetShortestOffer() {
    std::optional<int> shortest;
    for (const auto* entry : DataFramework::Get<GameConfigBehaviour>()->GetUI().shopPopup.GetProducts()) {
        const int minutes = entry->GetBundle().value_or(Bundle())[GoodType::UnlimitedHeart];
        if (minutes > 0) shortest = std::min(shortest.value_or(minutes), minutes);
    }
    return shortest;
}

}  // namespace Corvex::Zuzivaz
