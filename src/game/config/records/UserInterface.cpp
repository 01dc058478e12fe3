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

// Creates a product that gives lives (hearts), for a shop that doesn't list one. It isn't sold for real money.
ShopProduct MakeHeartProduct(UserInterface::ProductType type, const char* bundleId, const char* tagLocId,
                             float coolDownHours) {
    ShopProduct product;
    product.productType = type;
    product.bundleId = bundleId;
    product.tagLocId = tagLocId;
    product.isVirtualGood = true;
    product.coolDownDuration = coolDownHours;
    return product;
}

}  // namespace

std::optional<Bundle> ShopProduct::GetBundle() const {
    auto* document = FindConfiguration();
    return document ? document->GetBundleById(bundleId) : std::nullopt;
}

// Returns the points for the first win in a level. They depend on how many attempts the player needed.
int UserInterface::FirstWinsTournament::GetPoints(int attempts) const {
    auto points = pointsPerTry.find(std::to_string(attempts));
    if (points == pointsPerTry.end()) points = pointsPerTry.find(anyOtherNumber);
    constexpr int pointsIfNotConfigured = 1;
    return points != pointsPerTry.end() ? points->second : pointsIfNotConfigured;
}

// Returns the products that this player sees in the shop. Of each type, only those with the highest tier are shown. They are
// grouped by type, in the order in which the types first appear in the document.
std::vector<const ShopProduct*> UserInterface::ShopPopup::GetProducts() const {
    std::vector<std::vector<const ShopProduct*>> byType;
    for (const ShopProduct& product : products) {
        if (!product.FitsSegmentation()) continue;
        auto sameType =
            std::ranges::find_if(byType, [&](const auto& each) { return each[0]->productType == product.productType; });
        if (sameType == byType.end()) sameType = byType.emplace(byType.end());
        const int highestTier = sameType->empty() ? product.tierId : sameType->front()->tierId;
        if (product.tierId < highestTier) continue;
        if (product.tierId > highestTier) sameType->clear();
        sameType->push_back(&product);
    }
    std::vector<const ShopProduct*> visible;
    for (const auto& sameType : byType) visible.insert(visible.end(), sameType.begin(), sameType.end());
    return visible;
}

// Returns the first product of this type in the shop. The game always sells lives (hearts), so it has a built-in product for each
// way to get them.
std::optional<ShopProduct> UserInterface::ShopPopup::GetProductByType(ProductType type) const {
    for (const ShopProduct* product : GetProducts()) {
        if (product->productType == type) return *product;
    }
    constexpr float halfAnHour = 0.5f;   // the time until the player can get the product again
    // Refills have the type Heart, and lives from friends have the type FreeHeart. The two texts are the product's bundle, and the
    // key of its label.
    switch (type) {
        case ProductType::Heart:
            return MakeHeartProduct(ProductType::Heart, "virtualLimitedHearts1-1.0.0", "buy_one", 0);
        case ProductType::FreeHeart:
        case ProductType::AskAFriendHeart:
            return MakeHeartProduct(ProductType::FreeHeart, "rewardFreeHeart-1.0.0", "pu_newHearts_fb_v2", halfAnHour);
        case ProductType::RefillHeart:
            return MakeHeartProduct(ProductType::Heart, "virtualFullHeartRefill-1.0.0", "pu_newHearts_refill_v2", 0);
        case ProductType::UnlimitedHeart:
            return MakeHeartProduct(ProductType::UnlimitedHeart, "virtualUnlimitedHeartsOne-1.0.0", "unlimited", halfAnHour);
        default: return {};
    }
}

// Returns the product in the shop that contains the least gold. Its price tells what gold costs in real money.
const Corvex::Product* UserInterface::ShopPopup::GetBaseProduct() const {
    auto* document = FindConfiguration();
    const Corvex::Product* base = nullptr;
    int leastGold = 0;
    for (const ShopProduct* entry : GetProducts()) {
        const auto bundle = entry->GetBundle();
        const Corvex::Product* product = bundle ? document->GetProductById(bundle->productId) : nullptr;
        if (!product) continue;
        // Several bundles can have the same product. By a rule of the game, the first of them tells how much gold it contains. It
        // always exists, because `bundle` has this product.
        const auto firstBundleOfProduct = document->GetBundleByProductId(product->id);
        const int gold = (*firstBundleOfProduct)[GoodType::Gold];
        const int comparedGold = gold ? gold : std::numeric_limits<int>::max();   // products without gold come last
        if (base && comparedGold >= leastGold) continue;
        base = product;
        leastGold = comparedGold;
    }
    return base;
}

// Returns how much gold the smallest pack in the shop contains. Returns 1 if there is none, because callers divide by the result.
int UserInterface::ShopPopup::GetGoldInSmallestPack() const {
    std::optional<int> least;
    for (const ShopProduct* entry : GetProducts()) {
        if (entry->productType != ProductType::Gold) continue;
        const auto bundle = entry->GetBundle();
        if (!bundle) continue;
        const int gold = bundle->GetGold();
        least = std::min(least.value_or(gold), gold);
    }
    return least.value_or(1);
}

// Returns true if the members of the player's club get something, too.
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
