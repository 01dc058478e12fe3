#include "game/config/records/UserInterface.h"

#include <algorithm>
#include <limits>

#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

using ShopProduct = UserInterface::ShopPopup::Product;

namespace {

// Returns `ids[count]`, or the last ID if `count` is too high. Returns an empty text if there are no IDs.
std::string GetClamped(const std::vector<std::string>& ids, int count) {
    return ids.empty() ? std::string() : ids[std::clamp<std::ptrdiff_t>(count, 0, std::ssize(ids) - 1)];
}

ShopProduct MakeHeartProduct(UserInterface::ProductType type, const char* bundleId, const char* tagLocId,
                             float coolDownDuration) {
    ShopProduct product;
    product.productType = type;
    product.bundleId = bundleId;
    product.tagLocId = tagLocId;
    product.isVirtualGood = true;
    product.coolDownDuration = coolDownDuration;
    return product;
}

}  // namespace

std::optional<Bundle> ShopProduct::GetBundle() const {
    auto* document = FindConfiguration();
    return document ? document->GetBundleById(bundleId) : std::nullopt;
}

// Returns the products grouped by type. The types are in the order in which they first appear in the document.
std::vector<const ShopProduct*> UserInterface::ShopPopup::GetProducts() const {
    std::vector<std::vector<const ShopProduct*>> byType;
    for (const ShopProduct& product : products) {
        if (!product.FitsSegmentation()) continue;
        auto group =
            std::ranges::find_if(byType, [&](const auto& of) { return of[0]->productType == product.productType; });
        if (group == byType.end()) group = byType.emplace(byType.end());
        if (!group->empty() && product.tierId < group->front()->tierId) continue;
        if (!group->empty() && product.tierId > group->front()->tierId) group->clear();
        group->push_back(&product);
    }
    std::vector<const ShopProduct*> visible;
    for (const auto& group : byType) visible.insert(visible.end(), group.begin(), group.end());
    return visible;
}

std::optional<ShopProduct> UserInterface::ShopPopup::GetProductByType(ProductType type) const {
    for (const ShopProduct* product : GetProducts()) {
        if (product->productType == type) return *product;
    }
    switch (type) {
        case ProductType::Heart:
            return MakeHeartProduct(ProductType::Heart, "virtualLimitedHearts1-1.0.0", "buy_one", 0);
        case ProductType::FreeHeart:
        case ProductType::AskAFriendHeart:
            return MakeHeartProduct(ProductType::FreeHeart, "rewardFreeHeart-1.0.0", "pu_newHearts_fb_v2", 0.5f);
        case ProductType::RefillHeart:
            return MakeHeartProduct(ProductType::Heart, "virtualFullHeartRefill-1.0.0", "pu_newHearts_refill_v2", 0);
        case ProductType::UnlimitedHeart:
            return MakeHeartProduct(ProductType::UnlimitedHeart, "virtualUnlimitedHeartsOne-1.0.0", "unlimited", 0.5f);
        default: return {};
    }
}

const Corvex::Product* UserInterface::ShopPopup::GetBaseProduct() const {
    auto* document = FindConfiguration();
    const Corvex::Product* base = nullptr;
    int leastGold = 0;
    for (const ShopProduct* entry : GetProducts()) {
        const auto bundle = entry->GetBundle();
        const Corvex::Product* product = bundle ? document->GetProductById(bundle->productId) : nullptr;
        if (!product) continue;
        const int gold = (*document->GetBundleByProductId(product->id))[GoodType::Gold];
        const int rank = gold ? gold : std::numeric_limits<int>::max();   // products without gold are last
        if (base && rank >= leastGold) continue;
        base = product;
        leastGold = rank;
    }
    return base;
}

int UserInterface::ShopPopup::GetAdjustedGoldByMultiplier(double goldMultiplier) const {
    std::optional<int> least;
    for (const ShopProduct* entry : GetProducts()) {
        if (entry->productType != ProductType::Gold) continue;
        const auto bundle = entry->GetBundle();
        if (!bundle) continue;
        const int gold = bundle->GetGoldValue(goldMultiplier);
        least = std::min(least.value_or(gold), gold);
    }
    return least.value_or(1);
}

bool UserInterface::CruiseProduct::IsClubProduct() const {
    const auto bundle = GetBundle();
    return bundle && !bundle->clubBundleId.empty();
}

std::string UserInterface::ContinuePopup::GetProduct(int continueCount) const {
    return GetClamped(continueProductIds, continueCount);
}
std::string UserInterface::PowerUp::GetProduct(int powerUpCount) const { return GetClamped(productIds, powerUpCount); }
std::string UserInterface::GiftPopup::GetExtraGiftProductId(int extraGiftCount) const {
    return GetClamped(extraGiftProductIds, extraGiftCount);
}

int UserInterface::GetFreeGoldAdTimeoutMinutes() const {
    return FindConfigValue(&ConfigurationDelta::freeGoldAdTimeoutMinutes)
        .value_or(static_cast<int>(freeGoldAdManager.timeOutMinutes));
}

std::string UserInterface::GetFreeGoldAdProductId() const {
    const std::string id = FindConfigValue(&ConfigurationDelta::freeGoldAdProductId);
    return id.empty() ? freeGoldAdManager.freeGoldProductId : id;
}

std::string UserInterface::GetFreeGoldAdFollowingProductId() const {
    const std::string id = FindConfigValue(&ConfigurationDelta::freeGoldAdFollowingProductId);
    return id.empty() ? freeGoldAdManager.followingFreeGoldProductId : id;
}

int UserInterface::GetFreeGoldAdMaxAdCount() const {
    return FindConfigValue(&ConfigurationDelta::freeGoldAdMaxAdCount).value_or(freeGoldAdManager.maxAdCount);
}

int UserInterface::GetFreeHeartByAdCooldownMinutes() const {
    return static_cast<int>(shopPopup.GetProductByType(ProductType::FreeHeart)->coolDownDuration * 60);
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::UserInterface>();
