#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"
#include "game/foundation/commands/Holders.h"
#include "game/words/GoodType.h"

namespace Corvex {

class GameConfigurationWrapper;
struct ConsumablesBalancingConfig;

// Everything that the game grants or sells together: goods, pieces of tile sets, whole tile sets, pictures and
// souvenirs. The configuration returns copies, so you can randomize, rebalance and change a bundle before you grant it.
struct Bundle {
    enum class PurchaseType { IAP, InGameCurrency, Free };

    struct WorldCollectables {
        std::map<int, int> collectables;   // index -> count
    };

    // Fills a bundle with random goods that have a certain total value in gold.
    struct Randomizer {
        static std::vector<GoodType> GetGoodsSelection();   // all goods that can be chosen

        int minValue = 0, maxValue = 0;
        int minPiggyGoldValue = 0, maxPiggyGoldValue = 0;
        int minGiftCount = 0;
        std::map<GoodType, float> goodWeights;
    };

    std::string id;
    std::string clubBundleId;
    std::string productId;
    std::map<GoodType, int> goods;
    std::set<ImmediateGoodType> immediateGoods;
    std::map<int, int> tileSetProgressStones;   // tile set -> number of pieces
    std::vector<int> pictureIds, profileBorderSpriteIds, tileSetIds;
    Randomizer randomizer;
    bool grantCityCollectables = false;         // all souvenirs that the player still needs in their city
    bool grantGateCollectables = false;         // all souvenirs that the player still needs for the current gate
    int tilesetMinValue = 0, tilesetMaxValue = 0;
    std::map<int, WorldCollectables> collectables;   // key: city; BundleContents fills this if a flag above is set

    // Tokens for goods that the player already has, but hasn't seen yet. As long as a good has a token, the counters don't include it:
    // see UserConsumables::HideUntilSeen(). All copies of the bundle share the tokens.
    using UnseenGoods = std::map<GoodType, CommandLibrary::Token>;
    std::shared_ptr<UnseenGoods> unseen;
    void MarkAsSeen() const;

    Bundle CopyForGranting() const;         // copies everything except `immediateGoods`
    Bundle CopyWithoutRandomizer() const;   // returns a copy that Randomize() doesn't change

    int operator[](GoodType type) const;
    void Set(GoodType type, int count);
    void AddGoods(const Bundle& other);
    void Clear();
    int GetNumberOfDifferentGoods() const;
    bool IsEmpty() const;

    // Replaces the contents with random goods from the selection. Returns false if the bundle has no randomizer.
    bool Randomize(std::span<const GoodType> goodsSelection, GameConfigurationWrapper& document, int souvenirCount);
    // Exchanges goods for gold if the player already has many of them. `getHeld` returns how many the player has, or an empty
    // optional for goods that must not be exchanged.
    Bundle& Rebalance(const ConsumablesBalancingConfig& balancing, const GameConfigurationWrapper& document,
                      const std::function<std::optional<int>(GoodType type)>& getHeld);
    void ReplaceGoodsWithTileSetPieces(const std::vector<int>& tileSetIds);
    void ReplaceGoodsWithTileSetPieces(int tileSetId) { ReplaceGoodsWithTileSetPieces(std::vector{tileSetId}); }

    PurchaseType GetPurchaseType() const;
    int GetGold() const { return (*this)[GoodType::Gold]; }
    int GetItemsValue() const;                             // value of all goods except gold, in gold
    int GetValueInGold() const { return GetGold() + GetItemsValue(); }
    double CalculateOldPrice() const;                      // real-money price of gold with the same value as this bundle

    FIELDS(id, clubBundleId, productId, goods, immediateGoods, tileSetProgressStones, pictureIds, profileBorderSpriteIds,
           tileSetIds, randomizer, grantCityCollectables, grantGateCollectables, tilesetMinValue, tilesetMaxValue, collectables)
};

// Replaces the bundle `bundleId` with one of `bundleIds`, which is chosen at random.
struct RandomBundle : Segmentable {
    std::string bundleId;
    std::vector<std::string> bundleIds;
    std::vector<float> weights;

    const std::string& GetRandomBundleId() const;

    FIELDS_AFTER(Segmentable, bundleId, bundleIds, weights)
};

// How the goods of a pack are grouped on the screen.
struct BundlePackGoodsLayout {
    std::string layoutId;
    std::vector<GoodType> primaryGoods, secondaryGoods, tertiaryGoods, quaternaryGoods;
};

}  // namespace Corvex
