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

void AddMissing(std::vector<int>& ids, const std::vector<int>& newIds) {
    for (const int id : newIds) {
        if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    }
}

int DrawBetween(int low, int high) { return Engine::Random::Range(low, high + 1); }

// A good that Bundle::Randomize() can choose.
struct WeightedGood {
    GoodType type;
    int price;   // in gold
    float weight;
};

// Returns a random good. Those with a higher weight are chosen more often. Returns null if there are none.
const WeightedGood* DrawGood(const std::vector<WeightedGood>& goods) {
    float totalWeight = 0;
    for (const WeightedGood& good : goods) totalWeight += good.weight;
    float draw = Engine::Random::Range(0.0f, totalWeight);
    for (const WeightedGood& good : goods) {
        draw -= good.weight;
        if (draw <= 0) return &good;
    }
    return goods.empty() ? nullptr : &goods.back();   // because of a rounding error, `draw` may still be above 0
}

}  // namespace

void Bundle::MarkAsSeen() const {
    if (unseen) unseen->clear();
}

// Returns all goods that a random gift can contain.
std::vector<GoodType> Bundle::Randomizer::GetGoodsSelection() {
    std::vector selection = {GoodType::Gold};
    for (const GoodKind& kind : GoodKind::GetAll()) {
        if (kind.IsForLevels()) selection.push_back(kind.good);
    }
    return selection;
}

// Copies a bundle of the configuration, so that the copy can be changed and then given to the player. Leaves out `immediateGoods`,
// which are only for analytics.
Bundle Bundle::CopyForGranting() const {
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

// Returns a copy with fixed contents: Randomize() doesn't change them.
Bundle Bundle::CopyWithoutRandomizer() const {
    Bundle copy = CopyForGranting();
    copy.randomizer.minValue = copy.randomizer.maxValue = 0;
    return copy;
}

int Bundle::operator[](GoodType type) const {
    const auto good = goods.find(type);
    return good != goods.end() ? good->second : 0;
}

// Sets the number of a good. Goods of which there are none have no entry.
void Bundle::Set(GoodType type, int count) {
    if (count < 1) {
        goods.erase(type);
    } else {
        goods[type] = count;
    }
}

// Adds everything that the other bundle contains, so that the player gets both together.
void Bundle::AddGoods(const Bundle& other) {
    if (&other == this) return AddGoods(Bundle(other));
    for (auto& [type, count] : other.goods) Set(type, (*this)[type] + count);
    for (auto& [tileSet, stones] : other.tileSetProgressStones) tileSetProgressStones[tileSet] += stones;
    for (auto& [city, souvenirs] : other.collectables) {
        for (auto& [index, count] : souvenirs.collectables) collectables[city].collectables[index] += count;
    }
    AddMissing(pictureIds, other.pictureIds);
    AddMissing(profileBorderSpriteIds, other.profileBorderSpriteIds);
    AddMissing(tileSetIds, other.tileSetIds);
    grantCityCollectables |= other.grantCityCollectables;
    grantGateCollectables |= other.grantGateCollectables;
    // Also take over the tokens for goods that the player hasn't seen yet. Until these tokens are released, the counters on the
    // screen don't include the goods. Copies of a bundle share their tokens, so this bundle may already have them.
    if (!other.unseen || other.unseen == unseen) return;
    if (!unseen) unseen = std::make_shared<std::vector<CommandLibrary::Token>>();
    unseen->insert(unseen->end(), other.unseen->begin(), other.unseen->end());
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

// Replaces the contents with random goods. Together with the souvenirs in the same gift, they are worth a certain amount of gold.
// Returns false if the bundle isn't random.
bool Bundle::Randomize(std::span<const GoodType> goodsSelection, GameConfigurationWrapper& document,
                       int souvenirCount) {
    if (randomizer.minValue == 0 && randomizer.maxValue == 0) return false;
    const int budget =
        DrawBetween(randomizer.minValue, randomizer.maxValue) - souvenirCount * document.pricePerSouvenir;
    Clear();

    std::vector<WeightedGood> affordable;
    for (const GoodType type : goodsSelection) {
        const auto weight = randomizer.goodWeights.find(type);
        if (weight == randomizer.goodWeights.end()) continue;
        const int price = type == GoodType::Gold ? 1 : document.GetGoldValue(type, 1);
        Assert::IsTrue(price > 0, "product.price.gold > 0");   // free goods would make the loop endless
        if (price > 0) affordable.push_back({type, price, weight->second});
    }

    constexpr int maxGoods = 100'000;   // the game must not freeze if the budget is huge
    int pieceCount = 0;
    for (int remaining = budget; remaining > 0;) {
        std::erase_if(affordable, [=](const WeightedGood& good) { return good.price > remaining; });
        const WeightedGood* chosen = DrawGood(affordable);
        // If nothing is cheap enough or there are enough goods, the player gets the rest in gold.
        if (!chosen || pieceCount == maxGoods) {
            Set(GoodType::Gold, (*this)[GoodType::Gold] + remaining);
            pieceCount += remaining;   // each coin is a piece
            break;
        }
        Set(chosen->type, (*this)[chosen->type] + 1);
        remaining -= chosen->price;
        ++pieceCount;
    }
    // A gift must have at least `minGiftCount` pieces. Coins fill it up.
    const int missing = randomizer.minGiftCount - souvenirCount - pieceCount;
    if (missing > 0) Set(GoodType::Gold, (*this)[GoodType::Gold] + missing);
    return true;
}

// Exchanges some goods for gold if the player already has many of them. Between the thresholds `low` and `high`, the more the
// player has, the more likely each piece is exchanged. `getHeld` returns how many the player has, or nothing for goods that are
// never exchanged.
Bundle& Bundle::Rebalance(const ConsumablesBalancingConfig& balancing, const GameConfigurationWrapper& document,
                          const std::function<std::optional<int>(GoodType type)>& getHeld) {
    int fallbackGold = 0;
    const auto originalGoods = goods;
    for (auto& [type, count] : originalGoods) {
        const auto threshold = balancing.thresholds.find(type);
        const auto held = getHeld(type);
        if (count <= 0 || threshold == balancing.thresholds.end() || !held) continue;

        const auto [low, high] = threshold->second;
        // Only what the player already has is compared with the thresholds. Pieces of this bundle that are kept (`kept`) make it
        // more likely that the next one is exchanged.
        const auto isNextKept = [&, low = low, high = high](int kept) {
            if (*held < low) return true;
            if (*held >= high) return false;
            const float exchangeChance = static_cast<float>(*held + kept - low) / static_cast<float>(high - low);
            return Engine::Random::Value() > std::min(exchangeChance, 1.0f);
        };
        int kept = 0;
        for (int piece = 0; piece < count; ++piece) {
            if (isNextKept(kept)) ++kept;
        }
        const int exchanged = count - kept;
        const auto goldValue = static_cast<float>(document.GetGoldValue(type, exchanged));
        Set(type, (*this)[type] - exchanged);
        Set(GoodType::Gold, (*this)[GoodType::Gold] + static_cast<int>(std::floor(balancing.goldExchangeRate * goldValue)));
        fallbackGold += static_cast<int>(std::floor(balancing.fallbackGoldExchangeRate * goldValue));
    }
    // The normal exchange rate can be so low that it gives no gold. A second rate then makes sure that the bundle isn't empty.
    if (GetNumberOfDifferentGoods() == 0) Set(GoodType::Gold, fallbackGold);
    return *this;
}

// Fills the bundle with a random number of pieces ("stones") of each tile set. The player gets a tile set when they have collected
// all of its pieces. The configuration tells how much gold the pieces are worth, in `randomizer` or in the `tileset` fields.
void Bundle::ReplaceGoodsWithTileSetPieces(const std::vector<int>& ids) {
    Assert::IsFalse(ids.empty());
    Clear();
    const int minValue = std::max(randomizer.minValue, tilesetMinValue);
    const int maxValue = std::max(randomizer.maxValue, tilesetMaxValue);
    Assert::IsTrue(maxValue > 0,
                   "tileset bundle must have either randomizer.minValue or tilesetMinValue and same for max values");
    // If the values are missing, the assertion only logs a warning, and the player gets the default number of pieces.
    constexpr int goldPerStone = 10, defaultStones = 2;
    const int minStones = minValue > 0 ? minValue / goldPerStone : defaultStones;
    // Range() never returns the maximum. So with a `maxValue` of 30 gold, the player gets at most 2 pieces.
    const int exclusiveMaxStones = maxValue > 0 ? maxValue / goldPerStone : defaultStones + 1;
    for (const int tileSet : ids) tileSetProgressStones[tileSet] += Engine::Random::Range(minStones, exclusiveMaxStones);
}

// Tells how the player pays for this bundle: with real money in the phone's store (IAP), with gold, or not at all.
Bundle::PurchaseType Bundle::GetPurchaseType() const {
    Assert::IsFalse(productId.empty());
    const auto* document = FindConfiguration();
    const Product* product = document ? document->GetProductById(productId) : nullptr;
    Assert::IsNotNull(product, productId);
    if (!product) return PurchaseType::InGameCurrency;   // unknown products must not be free
    if (!product->price.storeId.empty()) return PurchaseType::IAP;
    return product->price.gold < 1 ? PurchaseType::Free : PurchaseType::InGameCurrency;
}

// Returns what all goods in this bundle would cost in gold. Gold itself isn't included: GetGoldValue() returns 0 for it, because
// there is no product that sells gold for gold.
int Bundle::GetItemsValue() const {
    const auto* document = FindConfiguration();
    int totalGold = 0;
    for (auto& [type, count] : goods) totalGold += document ? document->GetGoldValue(type, count) : 0;
    return totalGold;
}

// Returns what the contents would cost without the offer, so that the offer can show how much the player saves. Rounds up to the
// next half unit of the currency, minus one cent. The smallest pack of gold in the shop tells what gold costs. For example, if 100
// gold cost 1.99, then contents worth 230 gold would cost 4.58, and the result is 4.99. Calculates with integers, so that exact
// prices aren't rounded up.
double Bundle::CalculateOldPrice() const {
    const auto* document = FindConfiguration();
    const Product* smallestPack = document ? document->ui.shopPopup.GetBaseProduct() : nullptr;
    const int goldInPack = document ? document->ui.shopPopup.GetGoldInSmallestPack() : 1;
    Assert::IsTrue(goldInPack > 0, "gold");
    const double packPrice = smallestPack ? smallestPack->GetLocalizedPrice() : 0;
    Assert::IsTrue(packPrice > 0, "localizedPrice");

    constexpr int parts = 10000;   // calculates in ten-thousandths of the currency's unit
    const auto price = std::llround((packPrice > 0 ? packPrice : 1) * parts);
    const auto divisor = std::int64_t(std::max(goldInPack, 1)) * parts;
    const int valueInGold = GetValueInGold();
    const auto halfUnits = (2 * price * valueInGold + divisor - 1) / divisor;   // rounded up; 10 in the example
    return static_cast<double>(halfUnits) / 2 - 0.01;
}

// Draws one of the bundles that can replace `bundleId`. Those with a higher weight are drawn more often. The first empty ID ends
// the list of candidates. If there are none, `bundleId` isn't replaced.
const std::string& RandomBundle::GetRandomBundleId() const {
    const auto end = std::ranges::find_if(bundleIds, &std::string::empty);
    const auto count = std::min<std::size_t>(end - bundleIds.begin(), weights.size());
    double total = 0;
    for (std::size_t i = 0; i < count; ++i) total += weights[i];

    double draw = Zuzivaz::Helper::Random().NextDouble() * total;
    for (std::size_t i = 0; i < count; ++i) {
        draw -= weights[i];
        if (draw < 0) return bundleIds[i];
    }
    return bundleId;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::Bundle>>();
