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

// When the player opens a gift, they already own its goods. But the counters on the screen only include them after an animation has
// shown them. Until then, a bundle has tokens that hold the counters back. Adds the tokens of another bundle (`added`), because its
// goods are shown together with those of this bundle.
void AddUnseen(std::shared_ptr<Bundle::UnseenGoods>& unseen, const std::shared_ptr<Bundle::UnseenGoods>& added) {
    const bool isSameList = added == unseen;   // a bundle and its copies share one list
    if (!added || isSameList) return;
    if (!unseen) unseen = std::make_shared<Bundle::UnseenGoods>();
    for (const auto& [good, addedToken] : *added) {
        CommandLibrary::Token& token = (*unseen)[good];
        token = std::make_shared<std::pair<CommandLibrary::Token, CommandLibrary::Token>>(token, addedToken);   // holds both
    }
}

int DrawBetween(int low, int high) { return Engine::Random::Range(low, high + 1); }

// A good that a random gift can contain.
struct WeightedGood {
    GoodType type;
    int price;   // in gold
    float weight;
};

// Returns the goods that a random gift can contain, with their prices and how likely they are. `knownGoods` are those that the
// player already knows from the game.
std::vector<WeightedGood> FindGoodsToDraw(std::span<const GoodType> knownGoods, const std::map<GoodType, float>& weights,
                                          const GameConfigurationWrapper& document) {
    std::vector<WeightedGood> goods;
    for (const GoodType type : knownGoods) {
        const auto weight = weights.find(type);
        if (weight == weights.end()) continue;
        const int price = type == GoodType::Gold ? 1 : document.GetGoldValue(type, 1);
        Assert::IsTrue(price > 0, "product.price.gold > 0");   // only logs a warning
        const bool isFree = price <= 0;   // such goods would never use up the value of the gift
        if (!isFree) goods.push_back({type, price, weight->second});
    }
    return goods;
}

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

// Adds random goods to a gift until they are worth `budget` gold. Returns the number of pieces, where each coin of gold counts.
int AddRandomGoods(Bundle& gift, int budget, std::vector<WeightedGood> goods) {
    constexpr int maxPieces = 100'000;   // the game must not freeze if the budget is huge
    int pieces = 0;
    for (int remaining = budget; remaining > 0;) {
        std::erase_if(goods, [=](const WeightedGood& good) { return good.price > remaining; });
        const WeightedGood* chosen = DrawGood(goods);
        const bool isDone = !chosen || pieces == maxPieces;   // `chosen` is null if all goods are too expensive now
        if (isDone) {
            gift.Set(GoodType::Gold, gift.GetGold() + remaining);
            return pieces + remaining;
        }
        gift.Set(chosen->type, gift[chosen->type] + 1);
        remaining -= chosen->price;
        ++pieces;
    }
    return pieces;
}

// A gift contains `count` pieces of a good, but the player may already have plenty of it (`held`). Then they get gold instead of
// some pieces. Returns how many pieces stay in the gift. Below the limit `low`, all of them stay, and from `high` on none.
int DrawKeptPieces(int count, int held, const ConsumablesBalancingConfig::Threshold& limits) {
    const auto [low, high] = limits;
    if (held < low) return count;
    if (held >= high) return 0;
    int kept = 0;
    for (int piece = 0; piece < count; ++piece) {
        // Between the limits, chance decides. The more pieces the player has and gets, the less likely they get another one.
        const float exchangeChance = static_cast<float>(held + kept - low) / static_cast<float>(high - low);
        const bool isKept = Engine::Random::Value() > std::min(exchangeChance, 1.0f);
        if (isKept) ++kept;
    }
    return kept;
}

// Divides positive numbers, and rounds the result up.
std::int64_t DivideUp(std::int64_t number, std::int64_t divisor) { return (number + divisor - 1) / divisor; }

}  // namespace

void Bundle::MarkAsSeen() const {
    if (unseen) unseen->clear();
}

// Returns all goods that a random gift can contain: gold, and everything that helps in levels, such as power-ups.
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
    // These flags stand for all souvenirs that the player still needs, in the whole city or only for its next gate.
    grantCityCollectables |= other.grantCityCollectables;
    grantGateCollectables |= other.grantGateCollectables;
    AddUnseen(unseen, other.unseen);   // the counters on the screen don't include the goods until an animation has shown them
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

// Some gifts have random contents. Chooses goods for this gift that are worth a certain amount of gold. If the player also gets
// souvenirs with the gift, these count, too. Returns false if the gift has fixed contents.
bool Bundle::Randomize(std::span<const GoodType> goodsSelection, GameConfigurationWrapper& document,
                       int souvenirCount) {
    const bool isRandom = randomizer.minValue != 0 || randomizer.maxValue != 0;
    if (!isRandom) return false;
    const int valueOfSouvenirs = souvenirCount * document.pricePerSouvenir;
    const int budget = DrawBetween(randomizer.minValue, randomizer.maxValue) - valueOfSouvenirs;
    Clear();
    const int pieces = AddRandomGoods(*this, budget, FindGoodsToDraw(goodsSelection, randomizer.goodWeights, document));
    // With the souvenirs, the player must get at least `minGiftCount` pieces. If some are missing, adds coins of gold.
    const int missing = randomizer.minGiftCount - souvenirCount - pieces;
    if (missing > 0) Set(GoodType::Gold, GetGold() + missing);
    return true;
}

// Called before the player gets a gift. If they already have plenty of a good, such as a power-up, they get gold instead of some or
// all pieces. `getHeld` returns how many pieces the player has, or nothing for goods that are never exchanged.
Bundle& Bundle::Rebalance(const ConsumablesBalancingConfig& balancing, const GameConfigurationWrapper& document,
                          const std::function<std::optional<int>(GoodType type)>& getHeld) {
    int fallbackGold = 0;
    const auto originalGoods = goods;   // a copy, because the loop changes `goods`
    for (auto& [type, count] : originalGoods) {
        const auto limits = balancing.thresholds.find(type);
        const auto held = getHeld(type);
        if (count <= 0 || limits == balancing.thresholds.end() || !held) continue;

        // The limits say how many pieces are plenty. Between the lower and the upper limit, chance decides.
        const int exchanged = count - DrawKeptPieces(count, *held, limits->second);
        const auto goldValue = static_cast<float>(document.GetGoldValue(type, exchanged));
        Set(type, (*this)[type] - exchanged);
        Set(GoodType::Gold, GetGold() + static_cast<int>(std::floor(balancing.goldExchangeRate * goldValue)));
        fallbackGold += static_cast<int>(std::floor(balancing.fallbackGoldExchangeRate * goldValue));
    }
    // The normal exchange rate can be so low that it gives no gold. Then a second rate makes sure that the gift isn't empty.
    if (GetNumberOfDifferentGoods() == 0) Set(GoodType::Gold, fallbackGold);
    return *this;
}

// Players collect pieces ("stones") of a tile set, a set of pictures for the tiles on the board. With all pieces, they get the tile
// set. Fills this gift with a random number of pieces of each tile set in `ids`.
void Bundle::ReplaceGoodsWithTileSetPieces(const std::vector<int>& ids) {
    Assert::IsFalse(ids.empty());
    Clear();
    // The configuration says what the pieces are worth in gold, either in `randomizer` or in the `tileset` fields.
    const int minValue = std::max(randomizer.minValue, tilesetMinValue);
    const int maxValue = std::max(randomizer.maxValue, tilesetMaxValue);
    Assert::IsTrue(maxValue > 0,
                   "tileset bundle must have either randomizer.minValue or tilesetMinValue and same for max values");
    // If the values are missing, the assertion only logs a warning, and the player gets 2 pieces.
    constexpr int goldPerPiece = 10, defaultPieces = 2;
    const int minPieces = minValue > 0 ? minValue / goldPerPiece : defaultPieces;
    // Range() never returns its upper limit, unless both limits are equal. So for 10 to 30 gold, the player gets 1 or 2 pieces.
    const int piecesLimit = maxValue > 0 ? maxValue / goldPerPiece : defaultPieces + 1;
    for (const int tileSet : ids) tileSetProgressStones[tileSet] += Engine::Random::Range(minPieces, piecesLimit);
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

// Returns what the goods in this offer would cost at the normal price, so that the player sees how much they save. The smallest
// pack of gold in the shop tells what gold costs. For example, if 100 gold cost 1.99, then goods worth 230 gold would cost 4.58.
// The result is the next price that ends in .49 or .99, here 4.99.
double Bundle::CalculateOldPrice() const {
    const auto* document = FindConfiguration();
    const Product* smallestPack = document ? document->ui.shopPopup.GetBaseProduct() : nullptr;
    const int goldInPack = document ? document->ui.shopPopup.GetGoldInSmallestPack() : 1;
    Assert::IsTrue(goldInPack > 0, "gold");   // assertions only log a warning
    const double packPrice = smallestPack ? smallestPack->GetLocalizedPrice() : 0;
    Assert::IsTrue(packPrice > 0, "localizedPrice");

    // The goods cost packPrice / goldInPack * GetValueInGold(). Rounds this up to a multiple of 0.50. Calculates with integers,
    // because with floating-point numbers, exactly 4.50 could be rounded up to 5.
    constexpr int scale = 10000;
    const std::int64_t scaledPackPrice = std::llround((packPrice > 0 ? packPrice : 1) * scale);
    const std::int64_t scaledGoldInPack = std::int64_t(std::max(goldInPack, 1)) * scale;
    const std::int64_t halfUnits = DivideUp(2 * scaledPackPrice * GetValueInGold(), scaledGoldInPack);   // 10 in the example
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
