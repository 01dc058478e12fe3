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

struct HeartProduct {
    UserInterface::ProductType type;
    const char* bundleId;     // what the player gets
    const char* labelKey;     // the key of the translated text on the product
    float coolDownHours = 0;  // the time until the player can get the product again
};

// Creates a product that gives lives (hearts), for a shop that doesn't list one. It isn't sold for real money.
ShopProduct MakeHeartProduct(const HeartProduct& data) {
    ShopProduct product;
    product.productType = data.type;
    product.bundleId = data.bundleId;
    product.tagLocId = data.labelKey;
    product.isVirtualGood = true;
    product.coolDownDuration = data.coolDownHours;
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

// Returns the products that this player sees in the shop. Products of the same type, such as packs of gold, are next to each other.
// The configuration can contain several versions of them, with different tiers. The player only sees the highest tier of each type.
std::vector<const ShopProduct*> UserInterface::ShopPopup::GetProducts() const {
    std::vector<std::vector<const ShopProduct*>> byType;
    for (const ShopProduct& product : products) {
        if (!product.FitsSegmentation()) continue;   // the product is for other players
        const auto hasSameType = [&](const auto& group) { return group[0]->productType == product.productType; };
        const auto group = std::ranges::find_if(byType, hasSameType);
        if (group == byType.end()) {
            byType.push_back({&product});
            continue;
        }
        const int highestTier = group->front()->tierId;
        if (product.tierId < highestTier) continue;
        if (product.tierId > highestTier) group->clear();
        group->push_back(&product);
    }
    std::vector<const ShopProduct*> visible;
    for (const auto& sameType : byType) visible.insert(visible.end(), sameType.begin(), sameType.end());
    return visible;
}

// Returns the product of this type that the player sees in the shop. Players must always be able to get lives (hearts). So if the
// shop doesn't list them, returns a product that is built into the game.
std::optional<ShopProduct> UserInterface::ShopPopup::GetProductByType(ProductType type) const {
    for (const ShopProduct* product : GetProducts()) {
        if (product->productType == type) return *product;
    }
    switch (type) {
        case ProductType::Heart:
            return MakeHeartProduct({.type = type, .bundleId = "virtualLimitedHearts1-1.0.0", .labelKey = "buy_one"});
        case ProductType::FreeHeart:
        case ProductType::AskAFriendHeart:   // a life from a friend is also free, so it is the same product
            return MakeHeartProduct({.type = ProductType::FreeHeart,
                                     .bundleId = "rewardFreeHeart-1.0.0",
                                     .labelKey = "pu_newHearts_fb_v2",
                                     .coolDownHours = 0.5f});   // the time until the player can get another free life
        case ProductType::RefillHeart:   // several lives at once count as an ordinary purchase of lives
            return MakeHeartProduct({.type = ProductType::Heart,
                                     .bundleId = "virtualFullHeartRefill-1.0.0",
                                     .labelKey = "pu_newHearts_refill_v2"});
        case ProductType::UnlimitedHeart:   // for a certain time, the player can't lose lives
            return MakeHeartProduct({.type = type,
                                     .bundleId = "virtualUnlimitedHeartsOne-1.0.0",
                                     .labelKey = "unlimited",
                                     .coolDownHours = 0.5f});   // not used for this product
        default: return {};
    }
}

// Returns the smallest pack of gold in the shop. Its price tells what gold costs in real money.
const Corvex::Product* UserInterface::ShopPopup::GetBaseProduct() const {
    auto* document = FindConfiguration();
    const Corvex::Product* smallest = nullptr;
    int leastGold = 0;
    for (const ShopProduct* entry : GetProducts()) {
        const auto bundle = entry->GetBundle();   // the goods that the player gets
        const Corvex::Product* product = bundle ? document->GetProductById(bundle->productId) : nullptr;
        if (!product) continue;
        // Several bundles can be sold as the same product. Callers only get the product, and then look up the first of its bundles.
        // So this one is compared, even if the shop sells another one.
        const auto firstBundleOfProduct = document->GetBundleByProductId(product->id);
        const int gold = firstBundleOfProduct->GetGold();
        const int comparedGold = gold ? gold : std::numeric_limits<int>::max();   // products without gold come last
        if (smallest && comparedGold >= leastGold) continue;
        smallest = product;
        leastGold = comparedGold;
    }
    return smallest;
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
