#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/Prices.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/PopupTest.h"
#include "game/spare/FreeHeartBehaviour.h"
#include "game/spare/UnlimitedHeartProductItem.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/lives/FreeHeartAdManager.h"
#include "game/store/lives/HeartItemManager.h"
#include "game/store/page/PopupToShop.h"
#include "game/store/page/ShopItemView.h"

namespace Corvex::Zuzivaz {
namespace {

TEST_F(ScreenTest, LivesAreSoldToPlayersWithTooFewLivesAndEnoughGold) {
    const auto shop = Show(R"(<object name="Lives" anchor="all">
        <StorePurchase/> <FreeHeartAdManager/>
        <HeartItemManager purchase="." adBehaviour="." containerTemplate="@ShopGroup" heartTemplate="@ShopHeartItem"
            extraHeartTemplate="@ShopExtraHeart" heartBarTemplate="@ShopBarItem"/></object>)")
                          .GetComponentInChildren<HeartItemManager>();
    std::string calls;
    const auto create = [&](bool isOutOfHearts) {
        return shop->CreateHeartPackages([&] { calls += "poor "; }, [&](const std::string&) { calls += "full "; }, isOutOfHearts);
    };
    const float length = create(false);
    const auto cards = shop->GetComponentsInChildren<Purchasable::ShopItemHeartView>();
    ASSERT_EQ(cards.size(), 3u);   // the cards sell one life, a refill, and unlimited lives
    const auto refill = [&] { cards[1]->GetButton()->clicked(); };

    GetPlayer().GetConsumables().SetHearts(1);
    const int price = GetPriceOf("heartRefill").gold;
    GetPlayer().GetConsumables().SetGold(price);
    refill();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), price) << "the player had no time to notice the price";
    Frames(10);
    refill();
    EXPECT_TRUE(GetPlayer().GetConsumables().HasMaxHearts());
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 0);
    refill();
    GetPlayer().GetConsumables().SetHearts(1);
    refill();
    EXPECT_EQ(calls, "full poor ");
    EXPECT_EQ(GetPlayer().GetConsumables().GetHearts(), 1);

    GetPlayer().GetConsumables().SetGold(5000);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedHeart, 60}});
    GetPlayer().GetConsumables().SetHearts(4);   // the player has lost a level that began before the lives were unlimited
    EXPECT_TRUE(cards[1]->IsLocked());
    refill();
    EXPECT_EQ(calls, "full poor full ") << "a refill is useless at the moment";
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 5000);

    EXPECT_LT(length, create(true)) << "players without lives only get free offers";
    EXPECT_TRUE(shop->GetComponentsInChildren<Purchasable::ShopItemHeartView>().empty());
}

TEST_F(ScreenTest, FreeLifeIsAvailableEveryHalfHour) {
    Engine::Clock::Stop();
    const auto offer = Show(R"(<object name="Offer">
        <Button/> <RewardedAdButton/> <FreeHeartBehaviour descriptionText="Text" button="." adBehaviour="."/>
        <object name="Text" text="-"/></object>)").GetComponentInChildren<FreeHeartBehaviour>();
    const auto read = [&] {
        Frames();
        return offer->GetObject().Find("Text")->GetComponent<Engine::Text>()->GetText();
    };
    GetPlayer().GetConsumables().SetHearts(GetPlayer().GetConsumables().GetMaxHearts());
    EXPECT_EQ(read(), "+1") << "the player needs no life";
    GetPlayer().GetConsumables().SetHearts(1);
    EXPECT_EQ(read(), "Free now");
    const CommandLibrary::Token video =
        FreeHeart::Grant(AnalyticsDataDispatching::ItemReceivedReason::FreeHeartBehaviour, FreeHeart::GetBundle());
    EXPECT_EQ(GetPlayer().GetConsumables().GetHearts(), 2);
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Heart), 1)
        << "the counter must only show the new life after the video";
    EXPECT_EQ(read(), "Next one in 29:59");
    EXPECT_FALSE(offer->GetComponent<Engine::Button>()->IsInteractable());
    Engine::Clock::Advance(30 * 60);
    EXPECT_EQ(read(), "Free now");
}

TEST_F(ScreenTest, LongerUnlimitedLivesShowADiscount) {
    Engine::Log::SetPrinting(false);
    DataFramework::Get<GameConfigBehaviour>()->UpdateGameConfiguration(R"({
        "core": {"segmentations": [{"id": "everybody"}]},
        "contentContainer": {"cities": [{"cityName": "Paris", "levelCount": 1, "gates": [{"levelNumber": 1}]}]},
        "products": [{"id": "p1", "price": {"gold": 100}}, {"id": "p2", "price": {"gold": 190}},
                     {"id": "p3", "price": {"gold": 240}}],
        "bundles": [{"id": "1 day", "productId": "p1", "goods": {"UnlimitedHeart": 1440}},
                    {"id": "2 days", "productId": "p2", "goods": {"UnlimitedHeart": 2880}},
                    {"id": "3 days", "productId": "p3", "goods": {"UnlimitedHeart": 4320}}]})");
    Engine::SceneObject& shown = Show(R"(<object name="Offer">
        <Button/> <UnlimitedHeartProductItem discountText="Discount" amountText="Amount" priceText="Price" buyButton="."/>
        <object name="Discount" text="-"/> <object name="Amount" text="-"/> <object name="Price" text="-"/></object>)");
    const auto offer = shown.GetComponentInChildren<UnlimitedHeartProductItem>();
    const auto read = [&](const char* name) { return offer->GetObject().Find(name)->GetComponent<Engine::Text>()->GetText(); };
    std::string bought;
    const auto show = [&](const char* bundleId) {
        offer->Init(bundleId, [&](auto& tapped) { bought = tapped.GetBundleId(); }, "1 day");
        return read("Amount") + " for " + read("Price") + " " +
               (offer->GetObject().Find("Discount")->IsActiveSelf() ? read("Discount") : "");
    };
    EXPECT_EQ(show("1 day"), "1 day for 100 ");
    EXPECT_EQ(show("2 days"), "2 days for 190 +5%");
    EXPECT_EQ(show("3 days"), "3 days for 240 +20%");
    offer->GetComponent<Engine::Button>()->clicked();
    EXPECT_EQ(bought, "3 days");
}

using Popup::PopupTest;

TEST_F(PopupTest, UnlimitedLivesAreOnlyOfferedWhileNoneAreActive) {
    bool hasEnded = false;
    PopupDataBase data;
    data.onClose = [&] { hasEnded = true; };
    PopupBase& popup = *manager.GetAutoPopup("UnlimitedHearts");   // the configuration opens the popup by this name
    manager.ShowPopup(popup, Popup::OpenFlags::None, data);
    Wait(1);
    const int minutes = GetGoodsIn("virtualUnlimitedHeartsOne-1.0.0")[GoodType::UnlimitedHeart];
    EXPECT_THAT(popup.GetObject().Find("Panel/Text")->GetComponent<Engine::Text>()->GetText(),
                testing::HasSubstr(fmt::to_string(minutes)));
    TapOn(popup, "Panel/Shop");
    Wait(2);
    EXPECT_EQ(manager.GetCurrentPopupName(), "PopupMessage") << "this test has no store";
    EXPECT_FALSE(hasEnded);
    manager.ClosePopup();
    Wait(1);
    EXPECT_TRUE(hasEnded);

    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedHeart, 60}});
    manager.ShowPopup<PopupUnlimitedHearts>();
    Wait(1);
    EXPECT_FALSE(manager.HasOpenPopup());
}

}  // namespace
}  // namespace Corvex::Zuzivaz
