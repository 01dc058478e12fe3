#include "game/state/trees/UserConsumables.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/records/Bundle.h"
#include "game/state/PlayerTest.h"
#include "game/words/GoodKind.h"

namespace Corvex {
namespace {

using namespace AnalyticsDataDispatching;

class UserConsumablesTest : public PlayerTest {
protected:
    using Record = std::shared_ptr<AnalyticsItemReceivedData>;

    Record Credit(const UserConsumables::Goods& goods, bool force = false) {
        Bundle bundle;
        bundle.goods = goods;
        return Grant(bundle, force);
    }
    Record Grant(Bundle& bundle, bool force = false) {
        return consumables.UpdateVirtualGoods(why, &bundle, {}, force);
    }

    int Get(const Record& record, const std::string& key) {
        const AnalyticsValue* value = record->GetDataDict().Find(key);
        return value ? value->Get<int>().value() : -1;
    }

    UserConsumables& consumables = hub->GetConsumables();
    const AnalyticsItemReceivedData why{ItemAction::Bonus, ItemReceivedReason::LevelGift,
                                        ItemReceivedReasonGroup::WinGift};
};

}  // namespace

TEST_F(UserConsumablesTest, GoodsAreCappedUnlessForced) {
    Credit({{GoodType::PowerUpBomb, 4}});
    const auto record = Credit({{GoodType::PowerUpBomb, 3}});
    EXPECT_EQ(consumables.GetGoodSetting(GoodType::PowerUpBomb)->GetValue(), 7);
    EXPECT_EQ(Get(record, "itemReceived.powerUpBombCredit"), 3);
    EXPECT_EQ(Get(record, "itemReceived.powerUpBombCreditValue"), 150);
    EXPECT_EQ(Get(record, "itemReceived.totalCreditValue"), 150);

    EXPECT_EQ(Get(Credit({{GoodType::PowerUpBomb, 3}}), "itemReceived.powerUpBombCredit"), 0);
    Credit({{GoodType::PowerUpBomb, 3}}, true);
    EXPECT_EQ(consumables.GetGoodSetting(GoodType::PowerUpBomb)->GetValue(), 10);
    consumables.UpdateVirtualGoods(why, nullptr, {{GoodType::PowerUpBomb, 1}, {GoodType::Gold, 5}});
    EXPECT_EQ(consumables.GetGoodSetting(GoodType::PowerUpBomb)->GetValue(), 9);
    EXPECT_EQ(consumables.GetGold(), -5);
    EXPECT_EQ(analytics->Get("ItemReceived").size(), 5u);
    EXPECT_EQ(TakeLog(), "");

    Credit({{GoodType::PiggyGold, 500}});
    EXPECT_EQ(consumables.GetPiggyBankGold(), 100);
}

TEST_F(UserConsumablesTest, SavedGoodsKeepTheNamesOfOldVersions) {
    for (auto& [good, name] : Engine::GetEnumNames<GoodType>()) {
        EXPECT_TRUE(GoodKind::Find(good)) << name << " is missing in GoodKind.cpp";
        if (Setting<int>* count = consumables.GetGoodSetting(good)) {
            count->SetValue(1);
        } else {
            Credit({{good, 1}});
        }
    }
    const Engine::Json saved = consumables.GetJsonDataLocally();
    for (const char* name :
         {"battlePassTicket", "boostBomb", "boostBunny", "boostScore", "boostStorm", "boosthighlight", "gold", "goldenSpinTicket",
          "hasFirstAdditionalHeart", "hearts", "piggyBankGold", "powerUpBomb", "powerUpDart", "powerUpHint", "powerUpShuffle",
          "powerUpUndo", "shell", "unlimitedBoostBombUntil", "unlimitedBoostBunnyUntil", "unlimitedBoostHighlight",
          "unlimitedBoostScoreUntil", "unlimitedHeartsUntil"}) {
        EXPECT_TRUE(saved.contains(name)) << name;
    }
}

TEST_F(UserConsumablesTest, UnlimitedTimeIsExtended) {
    consumables.SetHearts(1);
    Credit({{GoodType::UnlimitedHeart, 10}});
    Credit({{GoodType::UnlimitedHeart, 30}});
    EXPECT_EQ(consumables.GetUnlimitedHeartsSecondsLeft(), 40 * 60);
    EXPECT_TRUE(consumables.HasMaxHearts());
    Engine::Clock::Advance(3600);
    Credit({{GoodType::UnlimitedHeart, 30}});
    EXPECT_EQ(consumables.GetUnlimitedHeartsSecondsLeft(), 30 * 60);
    constexpr int day = 24 * 60;
    Credit({{GoodType::UnlimitedHeart, 31 * day}});
    EXPECT_EQ(consumables.GetUnlimitedHeartsSecondsLeft(), 30 * day * 60) << "a longer time would look like a wrong date";
}

TEST_F(UserConsumablesTest, BundleGrantsPicturesTileSetsAndSouvenirs) {
    GetProgress().SetBoughtPictures({3});
    Bundle bundle;
    bundle.id = "gift";
    bundle.pictureIds = {3, 5};
    bundle.tileSetProgressStones = {{3, 12}, {99, 1}};
    bundle.collectables[0].collectables = {{0, 2}, {1, 1}};
    const auto record = Grant(bundle);
    EXPECT_EQ(GetProgress().GetBoughtPictures(), (std::vector<int>{3, 5}));
    EXPECT_EQ(Get(record, "itemReceived.picture3Credit"), -1);
    EXPECT_EQ(Get(record, "itemReceived.picture5CreditValue"), 70);
    EXPECT_TRUE(GetProgress().HasTileSet(3));
    EXPECT_EQ(GetProgress().GetTileSet(3).GetCount(), 10);
    EXPECT_EQ(Get(record, "itemReceived.tileset3Credit"), 1);
    EXPECT_TRUE(GetProgress().GetWorld(0).GetCollection().GetCollectables()[0].GetClaimed());
    EXPECT_EQ(Get(record, "itemReceived.totalCreditValue"), 70 + 30);
    EXPECT_EQ(record->GetBundleId(), "gift");
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(UserConsumablesTest, HeartsRegenerateOverTime) {
    const struct {
        int hearts;
        double minutes;
        int after;
        double sinceLast;   // minutes that already count towards the next heart
    } cases[] = {{2, 29, 2, 29}, {2, 50, 3, 20}, {2, 190, 5, 0}, {5, 190, 5, 190}, {2, -10, 2, 0}};
    for (auto& [hearts, minutes, after, sinceLast] : cases) {
        consumables.SetHearts(hearts);
        const auto lastHeartAt = Engine::Clock::GetUtc() - std::chrono::seconds(static_cast<int>(minutes * 60));
        consumables.SetLastHeartAt(lastHeartAt);
        consumables.UpdateHearts();
        EXPECT_EQ(consumables.GetHearts(), after);
        EXPECT_EQ(consumables.GetNextHeartInSeconds(), (30 - sinceLast) * 60) << minutes;
    }
    const Record latest = std::static_pointer_cast<AnalyticsItemReceivedData>(analytics->Get("ItemReceived").back());
    EXPECT_EQ(Get(latest, "itemReceived.heartCredit"), 6) << "all that were due, although three were enough";
    consumables.SetHasFirstAdditionalHeart(true);
    EXPECT_FALSE(consumables.HasMaxHearts());
}

TEST_F(UserConsumablesTest, LosingOrLeavingALevelCostsAHeart) {
    consumables.HandleLevelStart(false);
    Engine::Clock::Advance(60);
    consumables.HandleLevelQuit(LeaveLevelType::Win);
    EXPECT_EQ(consumables.GetHearts(), 5);
    consumables.HandleLevelStart(true);
    consumables.HandleLevelQuit(LeaveLevelType::Lose);
    EXPECT_EQ(consumables.GetHearts(), 5);
    consumables.HandleLevelStart(false);
    consumables.HandleLevelQuit(LeaveLevelType::Lose);
    EXPECT_EQ(consumables.GetHearts(), 4);
    EXPECT_EQ(consumables.GetNextHeartInSeconds(), 1800);
    EXPECT_EQ(TakeLog(), "");

    // If the game is closed during a level, the next start takes one heart.
    consumables.HandleLevelStart(false);
    const auto saved = consumables.GetJsonDataLocally();
    MakeHub();
    UserConsumables& loaded = hub->GetConsumables();
    loaded.SetFromJsonDataLocally(saved);
    loaded.UpdateHearts();
    loaded.UpdateHearts();
    EXPECT_EQ(loaded.GetHearts(), 3);
    EXPECT_EQ(analytics->Get("ItemReceived").size(), 1u);
}

}  // namespace Corvex
