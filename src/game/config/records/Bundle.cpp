#include "game/config/records/Bundle.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Random.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Random.h"
#include "game/foundation/logging/Assert.h"
#include "game/words/GoodKind.h"

namespace Corvex {

using Assertions::Assert;

namespace {

void AddNew(std::vector<int>& ids, const std::vector<int>& others) {
    for (const int id : others) {
        if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    }
}

int DrawBetween(int low, int high) { return Engine::Random::Range(low, high + 1); }

}  // namespace

void Bundle::MarkAsSeen() const {
    if (unseen) unseen->clear();
}

std::vector<GoodType> Bundle::Randomizer::GetGoodsSelection() {
    std::vector selection = {GoodType::Gold};
    for (const GoodKind& kind : GoodKind::GetAll()) {
        if (kind.IsForLevels()) selection.push_back(kind.good);
    }
    return selection;
}

Bundle Bundle::Copy() const {
    Bundle copy;
    copy.id = id;
    copy.clubBundleId = clubBundleId;
    copy.productId = productId;
    copy.tilesetMinValue = tilesetMinValue;
    copy.tilesetMaxValue = tilesetMaxValue;
    copy.randomizer = randomizer;
    copy.AddGoods(*this);
    return copy;
}

Bundle Bundle::UpdatedGoldCopy(double goldFactor) const {
    Bundle copy = Copy();
    copy.Set(GoodType::Gold, GetGoldValue(goldFactor));
    copy.randomizer.minValue = copy.randomizer.maxValue = 0;
    return copy;
}

int Bundle::operator[](GoodType type) const {
    const auto good = goods.find(type);
    return good != goods.end() ? good->second : 0;
}

void Bundle::Set(GoodType type, int count) {
    if (count < 1) {
        goods.erase(type);
    } else {
        goods[type] = count;
    }
}

void Bundle::AddGoods(const Bundle& other) {
    if (&other == this) return AddGoods(Bundle(other));
    for (auto& [type, count] : other.goods) Set(type, (*this)[type] + count);
    for (auto& [tileSet, stones] : other.tileSetProgressStones) tileSetProgressStones[tileSet] += stones;
    for (auto& [city, souvenirs] : other.collectables) {
        for (auto& [index, count] : souvenirs.collectables) collectables[city].collectables[index] += count;
    }
    AddNew(pictureIds, other.pictureIds);
    AddNew(profileBorderSpriteIds, other.profileBorderSpriteIds);
    AddNew(tileSetIds, other.tileSetIds);
    grantCityCollectables |= other.grantCityCollectables;
    grantGateCollectables |= other.grantGateCollectables;
    if (!other.unseen) return;
    const auto others = *other.unseen;   // a copy, because `unseen` may be the same object
    if (!unseen) unseen = std::make_shared<std::vector<CommandLibrary::Token>>();
    unseen->insert(unseen->end(), others.begin(), others.end());
}

void Bundle::Clear() {
    goods.clear();
    tileSetProgressStones.clear();
}

int Bundle::GetNumberOfDifferentGoods() const {
    return static_cast<int>(std::ranges::count_if(goods, [](const auto& good) { return good.second > 0; }));
}

bool Bundle::IsEmpty() const {
    return id.empty() && productId.empty() && clubBundleId.empty() && goods.empty() && tileSetProgressStones.empty() &&
           pictureIds.empty() && profileBorderSpriteIds.empty() && tileSetIds.empty() && collectables.empty();
}

bool Bundle::Randomize(std::span<const GoodType> goodsSelection, GameConfigurationWrapper& document,
                       int souvenirCount) {
    if (randomizer.minValue == 0 && randomizer.maxValue == 0) return false;
    const int budget =
        DrawBetween(randomizer.minValue, randomizer.maxValue) - souvenirCount * document.pricePerSouvenir;
    Clear();

    struct Offer {
        GoodType type;
        int price;
        float weight;
    };
    std::vector<Offer> offers;
    for (const GoodType type : goodsSelection) {
        const auto weight = randomizer.goodWeights.find(type);
        if (weight == randomizer.goodWeights.end()) continue;
        const int price = type == GoodType::Gold ? 1 : document.GetGoldValue(type, 1);
        Assert::IsTrue(price > 0, "product.price.gold > 0");   // free goods would make the loop endless
        if (price > 0) offers.push_back({type, price, weight->second});
    }

    constexpr int maxGoods = 100'000;   // the game must not freeze if the budget is huge
    int count = 0;
    for (int left = budget; left > 0;) {
        std::erase_if(offers, [=](const Offer& offer) { return offer.price > left; });
        float total = 0;
        for (const Offer& offer : offers) total += offer.weight;
        float draw = Engine::Random::Range(0.0f, total);
        const auto chosen =
            std::ranges::find_if(offers, [&](const Offer& offer) { return (draw -= offer.weight) <= 0; });
        // If nothing is cheap enough or there are enough goods, the player gets the rest in gold.
        if (chosen == offers.end() || count == maxGoods) {
            Set(GoodType::Gold, (*this)[GoodType::Gold] + left);
            count += left;
            break;
        }
        Set(chosen->type, (*this)[chosen->type] + 1);
        left -= chosen->price;
        ++count;
    }
    const int missing = randomizer.minGiftCount - souvenirCount - count;
    if (missing > 0) Set(GoodType::Gold, (*this)[GoodType::Gold] + missing);
    return true;
}

Bundle& Bundle::Rebalance(const ConsumablesBalancingConfig& balancing, const GameConfigurationWrapper& document,
                          const std::function<std::optional<int>(GoodType type)>& getHeld) {
    int fallback = 0;
    const auto before = goods;
    for (auto& [type, count] : before) {
        const auto threshold = balancing.thresholds.find(type);
        const auto held = getHeld(type);
        if (count <= 0 || threshold == balancing.thresholds.end() || !held) continue;

        const auto [low, high] = threshold->second;
        const auto isKept = [&, low = low, high = high](int kept) {
            if (*held < low || *held >= high) return *held < low;
            const float plenty = static_cast<float>(*held + kept - low) / static_cast<float>(high - low);
            return Engine::Random::Value() > std::min(plenty, 1.0f);
        };
        int kept = 0;
        for (int unit = 0; unit < count; ++unit) kept += isKept(kept);
        const auto gold = static_cast<float>(document.GetGoldValue(type, count - kept));
        Set(type, (*this)[type] - (count - kept));
        Set(GoodType::Gold, (*this)[GoodType::Gold] + static_cast<int>(std::floor(balancing.goldExchangeRate * gold)));
        fallback += static_cast<int>(std::floor(balancing.fallbackGoldExchangeRate * gold));
    }
    if (GetNumberOfDifferentGoods() == 0) Set(GoodType::Gold, fallback);
    return *this;
}

void Bundle::CalculateTileSetsProgressStones(const std::vector<int>& ids) {
    Assert::IsFalse(ids.empty());
    Clear();
    const int low = std::max(randomizer.minValue, tilesetMinValue);
    const int high = std::max(randomizer.maxValue, tilesetMaxValue);
    Assert::IsTrue(high > 0,
                   "tileset bundle must have either randomizer.minValue or tilesetMinValue and same for max values");
    for (const int tileSet : ids) {
        tileSetProgressStones[tileSet] += Engine::Random::Range(low > 0 ? low / 10 : 2, high > 0 ? high / 10 : 3);
    }
}

Bundle::PurchaseType Bundle::GetPurchaseType() const {
    Assert::IsFalse(productId.empty());
    const auto* document = FindConfiguration();
    const Product* product = document ? document->GetProductById(productId) : nullptr;
    Assert::IsNotNull(product, productId);
    if (!product) return PurchaseType::InGameCurrency;   // unknown products must not be free
    if (!product->price.storeId.empty()) return PurchaseType::IAP;
    return product->price.gold < 1 ? PurchaseType::Free : PurchaseType::InGameCurrency;
}

int Bundle::GetItemsAmount() const {
    const auto* document = FindConfiguration();
    int amount = 0;
    for (auto& [type, count] : goods) amount += document ? document->GetGoldValue(type, count) : 0;
    return amount;
}

// Rounds up to the next half unit of the currency, minus one cent, for example to 4.99 or 5.49. Calculates with
// integers, so that exact prices aren't rounded up.
double Bundle::CalculateOldPrice(double goldFactor) const {
    const auto* document = FindConfiguration();
    const Product* base = document ? document->ui.shopPopup.GetBaseProduct() : nullptr;
    const int gold = document ? document->ui.shopPopup.GetAdjustedGoldByMultiplier(1) : 1;
    Assert::IsTrue(gold > 0, "gold");
    const double localizedPrice = base ? base->GetLocalizedPrice() : 0;
    Assert::IsTrue(localizedPrice > 0, "localizedPrice");

    constexpr int parts = 10000;   // calculates in ten-thousandths of the currency's unit
    const auto price = std::llround((localizedPrice > 0 ? localizedPrice : 1) * parts);
    const auto divisor = std::int64_t(std::max(gold, 1)) * parts;
    const auto halves = (2 * price * GetTotalAmount(goldFactor) + divisor - 1) / divisor;
    return static_cast<double>(halves) / 2 - 0.01;
}

// The first empty ID ends the list of candidates.
const std::string& RandomBundle::GetRandomBundleId() const {
    const auto end = std::ranges::find_if(bundleIds, &std::string::empty);
    const auto count = std::min<std::size_t>(end - bundleIds.begin(), weights.size());
    double total = 0;
    for (std::size_t i = 0; i < count; ++i) total += weights[i];

    double left = Zuzivaz::Helper::Random().NextDouble() * total;
    for (std::size_t i = 0; i < count; ++i) {
        left -= weights[i];
        if (left < 0) return bundleIds[i];
    }
    return bundleId;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::Bundle>>();
