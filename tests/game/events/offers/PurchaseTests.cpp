#include <algorithm>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/Prices.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/TriggerManager.h"
#include "game/events/offers/PopupStandardOffer.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupManager;

// Opens an offer, and taps its buy button.
class OfferPurchaseTest : public testing::Test {
protected:
    OfferPurchaseTest() {
        Engine::Log::SetPrinting(false);
        Engine::Clock::Stop();
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        Services::Install();
        StoreTroubles::Get() = {.answerAfter = 0};
        DataFramework::GetInstance()->Init();
        Play::Until([] { return IAPHandler::IsInitialized() && GetPlayer().IsInitialized(); });
        GetPlayer().GetSettings().GetOffers().Reset();
    }
    ~OfferPurchaseTest() override {
        StoreTroubles::Get() = {};
        Engine::World::Reset();
        IStore::instance.reset();
    }

    // Opens an offer with this bundle. The starter pack costs money unless `price` is set.
    void Open(const Price* price = nullptr, const std::string& bundleId = "starterPack") {
        auto& offers = GetConfiguration().offers;
        CorvexOffer& offer = *std::ranges::find(offers, "starterPack", &CorvexOffer::id);
        offer.start = {};
        offer.end = {};
        offer.oneTimeOffer = false;
        offer.bundleIds = {bundleId};
        price ? SetPrice(*price) : GetConfiguration().PrepareData();
        OffersManager& manager = DataFramework::Get<TriggerManager>()->GetOffersManager();
        setting = &manager.GetSetting(offer);
        setting->MakeAvailable();
        for (int tap = 0; tap < 2; ++tap) {
            manager.ShowOffer({GetConfiguration().Keep(offer), setting}, Placements::MenuButton);
        }
        Play::Until([] { return GetPopup() == "PopupStandardOffer"; });
        Play::For(1);
    }
    static void SetPrice(const Price& price) {
        std::ranges::find(GetConfiguration().products, "starterPack", &Product::id)->price = price;
        GetConfiguration().PrepareData();
    }
    static void Buy() {
        const auto popup = PopupManager::GetInstance().GetPopup<PopupStandardOffer>();
        Play::Tap(popup->GetOfferGroups().front()->GetBuyButton()->GetTransform());
        Play::For(1);
    }
    static void TakeGift() {
        Play::Until([] {
            if (GetPopup() == "GiftEffect") Engine::Input::Tap({375, 667});
            Play::For(0.5);
            return PopupManager::GetInstance().IsClear();
        });
    }
    static std::string GetPopup() { return PopupManager::GetInstance().GetCurrentPopupName(); }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }

    OfferSetting* setting = nullptr;
    const int gold = GetGoldIn("starterPack");
};

TEST_F(OfferPurchaseTest, EachKindOfOfferHasItsOwnPopup) {
    const std::pair<OfferType, std::string> popups[] = {{OfferType::Standard, "PopupStandardOffer"},
                                                        {OfferType::Ladder, "PopupLadderOffer"},
                                                        {OfferType::PageLadder, "PopupPageLadderOffer"}};
    for (const auto& [type, popup] : popups) {
        CorvexOffer offer = *std::ranges::find(GetConfiguration().offers, type, &CorvexOffer::type);
        offer.start = {};
        offer.end = {};
        OffersManager& manager = DataFramework::Get<TriggerManager>()->GetOffersManager();
        setting = &manager.GetSetting(offer);
        setting->MakeAvailable();
        manager.ShowOffer({GetConfiguration().Keep(offer), setting}, Placements::MenuButton);
        Play::Until([&] { return GetPopup() == popup; });
        PopupManager::GetInstance().ClearAllStack();
        Play::For(1);
    }
}

TEST_F(OfferPurchaseTest, OfferIsBoughtOnceTheShopHasSoldTheMissingGold) {
    GetPlayer().GetConsumables().SetGold(99);
    const Price price{.gold = 100};
    Open(&price);
    Buy();
    EXPECT_NE(GetPopup(), "PopupStandardOffer");
    EXPECT_EQ(GetGold(), 99);
    GetPlayer().GetConsumables().SetGold(150);   // the player buys gold in the shop
    PopupManager::GetInstance().ClosePopup();
    Play::Until([] { return GetPopup() == "GiftEffect"; });
    TakeGift();
    EXPECT_EQ(GetGold(), 150 - 100 + gold);
    EXPECT_FALSE(setting->IsRunning());
}

// The price may change while the offer is open, for example overnight.
TEST_F(OfferPurchaseTest, ChangedPriceIsShownBeforeItIsPaid) {
    GetPlayer().GetConsumables().SetGold(500);
    const Price price{.gold = 100};
    Open(&price);
    SetPrice({.gold = 300});
    Buy();
    EXPECT_EQ(GetGold(), 500);
    EXPECT_EQ(GetPopup(), "PopupStandardOffer");
    Buy();
    TakeGift();
    EXPECT_EQ(GetGold(), 500 - 300 + gold);
}

TEST_F(OfferPurchaseTest, DoubleTapDoesNotPayAPriceThatHasJustAppeared) {
    GetPlayer().GetConsumables().SetGold(500);
    const Price price{.gold = 100};
    Open(&price);
    SetPrice({.gold = 300});
    const auto popup = PopupManager::GetInstance().GetPopup<PopupStandardOffer>();
    Play::Tap(popup->GetOfferGroups().front()->GetBuyButton()->GetTransform());
    Buy();
    EXPECT_EQ(GetGold(), 500);
}

TEST_F(OfferPurchaseTest, NothingIsBoughtIfThePriceChangesWhileTheShopIsOpen) {
    GetPlayer().GetConsumables().SetGold(99);
    const Price price{.gold = 100};
    Open(&price);
    Buy();   // opens the shop
    SetPrice({.gold = 300});
    GetPlayer().GetConsumables().SetGold(500);
    PopupManager::GetInstance().ClosePopup();
    Play::For(2);
    EXPECT_EQ(GetGold(), 500);
    EXPECT_EQ(GetPopup(), "PopupStandardOffer");
}

TEST_F(OfferPurchaseTest, ShellsArePaidOnlyOnce) {
    Setting<int>& shells = *GetPlayer().GetConsumables().GetGoodSetting(GoodType::Shell);
    const int price = GetPriceOf("mysteryMedium").shells;
    shells.SetValue(price - 1);
    Open(nullptr, "mysteryMedium");
    Buy();
    EXPECT_EQ(GetPopup(), "PopupMessage") << "there are too few shells";
    PopupManager::GetInstance().ClosePopup();
    Play::For(2);
    shells.SetValue(price + 40);
    Buy();
    TakeGift();
    EXPECT_EQ(shells.GetValue(), 40);
    EXPECT_FALSE(setting->IsRunning());
}

TEST_F(OfferPurchaseTest, OfferCanBeBoughtAfterAFailedPurchase) {
    Open();
    const StoreTroubles troubles[] = {{.answerAfter = 0, .refusal = PurchaseFailureReason::UserCancelled},
                                      {.answerAfter = 0, .isReportLost = true}};
    for (const StoreTroubles& trouble : troubles) {
        StoreTroubles::Get() = trouble;
        Buy();
        Play::For(31);
        EXPECT_FALSE(PopupManager::GetInstance().GetShowSpinner());
        if (GetPopup() != "PopupStandardOffer") PopupManager::GetInstance().ClosePopup();
        Play::For(2);
        EXPECT_EQ(GetPopup(), "PopupStandardOffer");
        EXPECT_FALSE(PopupManager::GetInstance().GetPopup<PopupStandardOffer>()->IsBuying());
        EXPECT_TRUE(setting->IsRunning());
    }
}

// The payment arrives 40 seconds after the tap.
TEST_F(OfferPurchaseTest, LatePaymentEndsTheOffer) {
    Open();
    StoreTroubles::Get() = {.answerAfter = 40};
    Buy();
    Play::For(31);
    EXPECT_FALSE(PopupManager::GetInstance().GetPopup<PopupStandardOffer>()->IsBuying());
    EXPECT_TRUE(setting->IsRunning());
    EXPECT_EQ(GetPopup(), "PopupSaleResult") << "the popup says that the purchase takes longer";
    PopupManager::GetInstance().ClosePopup();
    Engine::Clock::Advance(20);
    Play::For(3);
    EXPECT_EQ(GetGold(), gold);
    EXPECT_FALSE(setting->IsRunning());
    EXPECT_NE(GetPopup(), "PopupStandardOffer") << "the offer is sold out";
    EXPECT_FALSE(DataFramework::Get<TriggerManager>()->IsShowingPopups());
}

}  // namespace
}  // namespace Corvex::Zuzivaz
