#include "game/spare/UnlimitedHeartProductItem.h"

#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/store/lives/HeartItemManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(UnlimitedHeartProductItem)

namespace {

struct Offer {
    double days = 0;
    int gold = 0;

    explicit Offer(const std::string& bundleId) {
        const auto bundle = HeartItemManager::GetUnlimitedHeartBundle(bundleId);
        if (!bundle) return;
        const auto* product = GetConfiguration().GetProductById(bundle->productId);
        constexpr double minutesPerDay = 24 * 60;
        days = (*bundle)[GoodType::UnlimitedHeart] / minutesPerDay;
        gold = product ? product->price.gold : 0;
    }
};

// Players can buy unlimited lives for some days. Longer offers cost less per day than the base offer. Returns how much the player
// saves, in percent. For example, if 2 days cost 100 gold, and 5 days cost 200 instead of 250, they save 20 %.
int GetDiscount(const Offer& offer, const Offer& base) {
    if (base.days <= 0) return 0;
    const double timesAsLong = offer.days / base.days;   // 2.5 in the example
    const double fullPrice = timesAsLong * base.gold;    // 250
    if (fullPrice <= 0) return 0;
    const double percent = std::floor((fullPrice - offer.gold) / fullPrice * 100);
    return static_cast<int>(std::floor(percent / 5) * 5);   // a multiple of 5
}

}  // namespace

void UnlimitedHeartProductItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, discountText, amountText, priceText, buyButton);
}

// Shows an offer of unlimited lives for some days, with its price in gold. Longer offers cost less per day than the base offer.
// They show what the player saves, for example "+20%".
void UnlimitedHeartProductItem::Init(const std::string& newBundleId, std::function<void(UnlimitedHeartProductItem&)> buttonHandler,
                                     const std::string& baseBundleId) {
    bundleId = newBundleId;
    const Offer offer(bundleId), base(baseBundleId);
    const bool isBaseOffer = bundleId == baseBundleId;
    discountText->GetObject().SetActive(!isBaseOffer);
    discountText->SetText(fmt::format("+{}%", GetDiscount(offer, base)));
    const int days = static_cast<int>(offer.days);
    amountText->SetText(Translate("pu_offers_days", days));
    priceText->SetText(fmt::to_string(offer.gold));
    buyButton->clicked.Clear();
    buyButton->clicked.Add(*this, [this, buttonHandler = std::move(buttonHandler)] { buttonHandler(*this); });
}

}  // namespace Corvex::Zuzivaz
