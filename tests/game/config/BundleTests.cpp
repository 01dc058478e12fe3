#include "game/config/records/Bundle.h"

#include <algorithm>

#include "game/config/LiveOpsTest.h"
#include "game/config/records/ConsumablesConfiguration.h"
#include "game/state/trees/BundleContents.h"

namespace Corvex {

using BundleTest = LiveOpsTest;

TEST_F(BundleTest, BundleGrantsTheMissingSouvenirs) {
    const auto getGranted = [&](const char* text) {
        Bundle bundle = Read<Bundle>(text);
        std::map<int, int> granted;
        BundleContents::FillCollectables(bundle, GetProgress());
        for (auto& [city, souvenirs] : bundle.collectables)
            granted.insert(souvenirs.collectables.begin(), souvenirs.collectables.end());
        return granted;
    };
    CollectionSetting& collection = GetProgress().GetWorld(0).GetCollection();
    collection.IncreaseCollectableAmount(1, 1, *GetConfiguration().GetCity(0));
    using Granted = std::map<int, int>;
    EXPECT_EQ(getGranted(R"({"grantGateCollectables": true})"), (Granted{{0, 2}, {1, 1}, {2, 2}}));
    EXPECT_EQ(getGranted(R"({"grantCityCollectables": true})").size(), 9u);
    EXPECT_EQ(getGranted("{}"), Granted());

    for (const int gate : {0, 1, 2}) collection.SetGateClaimed(gate, true);
    EXPECT_EQ(getGranted(R"({"grantGateCollectables": true})"), Granted()) << "no gate is left";
}

TEST_F(BundleTest, PlayersWithPlentyOfAGoodGetGoldInstead) {
    ConsumablesBalancingConfig balancing;
    balancing.thresholds[GoodType::PowerUpBomb] = {10, 20};
    balancing.goldExchangeRate = 0.5f;
    balancing.fallbackGoldExchangeRate = 0.6f;
    const auto get = [&](int held, const char* goods) {
        Bundle bundle;
        bundle.goods = Read<std::map<GoodType, int>>(goods);
        return bundle.Rebalance(balancing, GetConfiguration(), [=](GoodType) { return held; }).goods;
    };
    using Goods = std::map<GoodType, int>;   // in this test, a bomb costs 50 gold
    EXPECT_EQ(get(0, R"({"PowerUpBomb": 3})"), (Goods{{GoodType::PowerUpBomb, 3}}));
    EXPECT_EQ(get(20, R"({"PowerUpBomb": 3})"), (Goods{{GoodType::Gold, 75}}));
    EXPECT_EQ(get(20, R"({"PowerUpBomb": 1, "Heart": 1})"), (Goods{{GoodType::Gold, 25}, {GoodType::Heart, 1}}));
}

TEST_F(BundleTest, HugeRandomGiftsAreMostlyGold) {
    Bundle bundle = Read<Bundle>(R"({"randomizer": {"minValue": 2000000000, "maxValue": 2000000000, "goodWeights": {"PowerUpBomb": 1}}})");
    bundle.Randomize(Bundle::Randomizer::GetGoodsSelection(), GetConfiguration(), 0);
    using Goods = std::map<GoodType, int>;   // in this test, a bomb costs 50 gold
    EXPECT_EQ(bundle.goods, (Goods{{GoodType::Gold, 1'995'000'000}, {GoodType::PowerUpBomb, 100'000}}));
}

TEST_F(BundleTest, TileSetsGetATenthOfTheGiftsValue) {
    for (const char* text : {R"({"randomizer": {"minValue": 70, "maxValue": 70}})",
                             R"({"tilesetMinValue": 70, "tilesetMaxValue": 70})"}) {
        Bundle bundle = Read<Bundle>(text);
        bundle.ReplaceGoodsWithTileSetPieces({3, 5});
        EXPECT_EQ(bundle.tileSetProgressStones, (std::map<int, int>{{3, 7}, {5, 7}})) << text;
    }
}

TEST_F(BundleTest, PurchaseGrantsTheLocalBundleWithThePromisedGold) {
    Bundle& local = *std::ranges::find(GetConfiguration().bundles, "tier5", &Bundle::id);
    local.goods = {{GoodType::Gold, 100}, {GoodType::PowerUpHint, 2}};
    GetConfiguration().PrepareData();
    Bundle server = Read<Bundle>(R"({"id": "tier5", "goods": {"Gold": 90, "PowerUpHint": 3}})");
    TakeLog();
    EXPECT_EQ(GetConfiguration().GetLocalBundleFor(server, 0)[GoodType::Gold], 100);
    EXPECT_NE(TakeLog().find("different Values for Gold: Server 90, Local 100"), std::string::npos);

    const Bundle granted = GetConfiguration().GetLocalBundleFor(server, 500);
    EXPECT_EQ(granted.goods, (std::map<GoodType, int>{{GoodType::PowerUpHint, 2}, {GoodType::Gold, 500}}));
    EXPECT_EQ(TakeLog().find("for Gold"), std::string::npos);

    server.id = "unknown";
    EXPECT_EQ(GetConfiguration().GetLocalBundleFor(server, 500)[GoodType::Gold], 90);
}

}  // namespace Corvex
