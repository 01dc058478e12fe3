#include "game/store/page/Store.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "game/Play.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/LoginTroubles.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/page/BundlePack.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/store/purchases/ShopProductManager.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/widgets/ScreenTest.h"
#include "services/Services.h"

namespace Corvex::Purchasable {
namespace {

struct PhonesStore {
    PhonesStore() {
        Engine::Clock::Stop();
        Services::Install();
    }
    ~PhonesStore() {
        StoreTroubles::Get() = {};
        IStore::instance.reset();
    }
};

class ShopPageTest : PhonesStore, public ScreenTest {
protected:
    void Open() {
        Engine::Log::SetPrinting(false);
        DataFramework::GetInstance()->Init();
        for (int i = 0; i < 600 && !DataFramework::Get<ShopProductManager>()->IsReady(); ++i) Frames();
        page = Show("<object name='Store' extends='Store'/>").GetComponentInChildren<Store>();
    }
    template <class T>
    int Count() const {
        return static_cast<int>(page->GetComponentsInChildren<T>().size());
    }
    static int CountListedPacks() {
        const auto& listed = GetConfiguration().ui.shopPopup.products;
        return static_cast<int>(std::ranges::count(listed, UserInterface::ProductType::Bundle,
                                                   &UserInterface::ShopPopup::Product::productType));
    }

    Engine::Handle<Store> page;
};

TEST_F(ShopPageTest, CollapsedShopShowsThreeOffers) {
    Open();
    const int packs = CountListedPacks();
    page->UpdateItems(ShopViewStat::Collapsed);
    EXPECT_EQ(Count<BundlePack>(), std::min(packs, 3));
    EXPECT_EQ(Count<ExpandButton>(), 1);

    GameConfigBehaviour& config = *DataFramework::Get<GameConfigBehaviour>();
    GetPlayer().GetConsumables().SetPiggyBankGold(config.GetUI().piggyBank.maxGoldPurchase);
    auto& listed = config.GetGameConfiguration()->ui.shopPopup.products;
    const auto pack =
        *std::ranges::find(listed, UserInterface::ProductType::Bundle, &UserInterface::ShopPopup::Product::productType);
    listed.insert(listed.end(), 3, pack);
    page->UpdateItems(ShopViewStat::Collapsed);
    EXPECT_EQ(Count<ShopItemBarView>(), 1) << "only the piggy bank is listed as a bar";
    EXPECT_EQ(Count<BundlePack>(), 2);

    page->GetComponentInChildren<ExpandButton>()->GetComponent<Engine::Button>()->clicked();
    EXPECT_EQ(Count<BundlePack>(), packs + 3);
    EXPECT_EQ(Count<ExpandButton>(), 0);
}

TEST_F(ShopPageTest, TapCostsNoMoneyIfThePacksHaveJustMoved) {
    Open();
    const auto& popups = Popup::PopupManager::GetInstance();
    page->UpdateItems(ShopViewStat::Expanded);
    Play::For(1);
    GetPlayer().GetSettings().SetIsPayer(true);   // removes the message about ads above the packs
    Frames();
    const auto buys = [&popups] {
        Play::Tap("ShopPack/Buy");
        return popups.GetShowSpinner();
    };
    EXPECT_FALSE(buys());
    Play::For(0.5);
    EXPECT_TRUE(buys());
}

// The menu also updates this page while the player is buying something on another one.
TEST_F(ShopPageTest, HiddenListDoesntPreventPurchases) {
    Open();
    const auto& popups = Popup::PopupManager::GetInstance();
    page->UpdateItems(ShopViewStat::Expanded);
    Play::For(1);
    Engine::CanvasGroup& group = page->GetObject().AddComponent<Engine::CanvasGroup>();
    group.alpha = 0;
    page->UpdateItems(ShopViewStat::Expanded);
    group.alpha = 1;
    Play::Tap("ShopPack/Buy");
    EXPECT_TRUE(popups.GetShowSpinner());
}

TEST_F(ShopPageTest, UnknownProductsAreNotForSale) {
    StoreTroubles::Get().missingStoreIds = {"lanternharbor.sailorpack.tier8"};
    Open();
    const int packs = CountListedPacks();
    auto& listed = GetConfiguration().ui.shopPopup.products;
    listed.insert(listed.begin(), listed.front());
    listed.front().bundleId = "nothing";
    int problems = 0;
    const int listener = Engine::Log::AddListener([&](const std::string&, const std::string&, Engine::LogType type) {
        problems += type != Engine::LogType::Log;
    });
    page->UpdateItems(ShopViewStat::Expanded);
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(Count<BundlePack>(), packs - 1);
    EXPECT_EQ(problems, 2);
    EXPECT_TRUE(DataFramework::GetInstance()->forceRestartOnMainScreen)
        << "the game must restart when the player returns to the map";
}

// The shop must link to the terms of use where players see it, wherever its list opens.
TEST_F(ShopPageTest, TermsAreAlwaysLinkedOnce) {
    Open();
    for (const ShopFocus focus : {ShopFocus::None, ShopFocus::Hearts, ShopFocus::Coins}) {
        page->UpdateItems(ShopViewStat::Expanded, focus);
        EXPECT_EQ(Count<LegalLanguage>(), 1) << static_cast<int>(focus);
    }
}

// A payment, a video or a new configuration can change the shop at any time.
TEST_F(ShopPageTest, ShopChangesDoNotMoveVisibleItems) {
    Open();
    page->UpdateItems(ShopViewStat::Collapsed, ShopFocus::Coins);
    const auto getPlace = [this] { return page->GetComponentInChildren<BundlePack>()->GetTransform().GetPosition().y; };
    const float before = getPlace();
    GetPlayer().GetSettings().SetIsPayer(true);   // removes the message about ads above the bundles
    Frames();
    EXPECT_EQ(Count<NoAdsView>(), 0);
    EXPECT_NEAR(getPlace(), before, 0.01);
    EXPECT_EQ(Count<ExpandButton>(), 0);
}

// While the player watches a video for gold, its item leaves the list, and gold that costs money can take its place.
TEST_F(ShopPageTest, TapRightAfterAVideoCostsNoMoney) {
    Open();
    const auto& popups = Popup::PopupManager::GetInstance();
    page->UpdateItems(ShopViewStat::Expanded, ShopFocus::Coins);
    auto& video = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    ASSERT_TRUE(Play::Happens([&] { return video.IsLoaded(); }));
    video.ShowAd("FreeGold", nullptr);
    ASSERT_TRUE(Play::Happens([] { return Play::IsShown("AdScreen/Close"); }));
    Play::Tap("AdScreen/Close");
    ASSERT_TRUE(Play::Happens([&] { return !video.IsShowingAd(); }));
    const auto buys = [&] {
        Play::Tap("ShopGoldItem/Buy");
        return popups.GetShowSpinner();
    };
    EXPECT_FALSE(buys());
    Play::For(1);
    EXPECT_TRUE(buys());
}

TEST_F(ShopPageTest, DoubleTapThatStopsTheListCostsNoMoney) {
    Open();
    page->UpdateItems(ShopViewStat::Expanded, ShopFocus::Coins);
    Play::For(1);
    const auto place = Play::FindTouchPoint(Play::Find("ShopGoldItem/Buy")->GetTransform()).value();
    Engine::Input::Press(place);
    for (int step = 1; step <= 5; ++step) {
        Engine::Input::Move(place - Engine::Vector2(0, 40 * step));
        Play::Step();
    }
    Engine::Input::Release(place - Engine::Vector2(0, 200));
    Play::For(0.2);
    Engine::Input::Tap(place);
    Play::For(0.1);
    const auto buys = [] {
        Play::Tap("ShopGoldItem/Buy");
        return Popup::PopupManager::GetInstance().GetShowSpinner();
    };
    EXPECT_FALSE(buys());
    Play::For(0.4);
    EXPECT_TRUE(buys());
}

TEST_F(ShopPageTest, ExpandButtonIsVisibleAtAnyWindowSize) {
    Open();
    page->UpdateItems(ShopViewStat::Collapsed);
    for (const Engine::Vector2 size : {Engine::Vector2(750, 2400), {1334, 750}, {750, 2400}}) {
        Engine::Screen::SetSize(size);
        Frames(3);
        EXPECT_TRUE(Play::FindTouchPoint(*page->GetComponentInChildren<ExpandButton>())) << size.y;
    }
}

TEST_F(ShopPageTest, TimedGoodsLastAsLongAsTheySay) {
    const std::pair<int, const char*> amounts[] = {{1, "1m"},   {30, "30m"},   {60, "1h"},   {90, "90m"},
                                                   {180, "3h"}, {1440, "1d"}, {2160, "36h"}, {2880, "2d"}};
    for (const auto& [minutes, text] : amounts) EXPECT_EQ(GetAmountString(GoodType::UnlimitedHeart, minutes), text);
}

// The expected strings list the texts in a pack from left to right, with "|" between its groups. Gold isn't in any group.
TEST_F(ShopPageTest, PacksShowTheirGoodsInGroups) {
    using enum GoodType;
    const BundlePackGoodsLayout layout = {.primaryGoods = {Gold, UnlimitedBoostBomb, UnlimitedBoostScore},
                                          .secondaryGoods = {UnlimitedHeart},
                                          .tertiaryGoods = {PowerUpHint, PowerUpShuffle, PowerUpUndo, PowerUpBomb, PowerUpDart},
                                          .quaternaryGoods = {BoostBombs, UnlimitedBoostBunny}};
    const std::pair<const char*, const char*> packs[] = {
        {R"({"Gold": 900})", ""},
        {R"({"Gold": 900, "PowerUpBomb": 1, "PowerUpHint": 5})", "x5 x1 "},
        {R"({"PowerUpHint": 5, "UnlimitedHeart": 90})", "90m | x5 "},
        {R"({"UnlimitedBoostBomb": 360, "UnlimitedBoostScore": 360, "PowerUpHint": 5, "BoostBombs": 2, "UnlimitedBoostBunny": 60})",
         "6h | x5 | x2 1h "},
        {R"({"UnlimitedBoostBomb": 60, "UnlimitedHeart": 60, "PowerUpHint": 1, "PowerUpShuffle": 2, "PowerUpUndo": 3,
             "PowerUpBomb": 4, "PowerUpDart": 5, "BoostBombs": 6})", "1h | 1h | x1 x2 x3 x4 x5 | x6 "},
    };
    for (const auto& [goods, expected] : packs) {
        BundlePack& pack = *Show("<object name='Pack' extends='ShopPack'/>").GetComponentInChildren<BundlePack>();
        pack.SetContent(Engine::FromJson<Bundle>(Engine::Json{{"goods", Engine::Json::parse(goods)}}), layout, "", "", "", 0);
        Frames();
        const Engine::Transform& area = pack.GetObject().Find("Goods")->GetTransform();
        std::string shown;
        for (const auto& group : pack.GetComponentsInChildren<BundlePackGroup>()) {
            if (!shown.empty()) shown += "| ";
            for (const auto& text : group->GetComponentsInChildren<Engine::Text>()) {
                const std::string& amount = text->GetText();
                if (!amount.empty()) shown += amount.substr(amount.rfind('>') + 1) + ' ';   // leaves out the picture of a clock
            }
            for (const auto& item : group->GetComponentsInChildren<ShopItemView>()) {
                const Engine::Vector2 place(area.InverseTransformPoint(item->GetTransform().GetPosition()));
                const Engine::Vector2 end = glm::abs(place) + item->GetTransform().GetSize() / 2.0f;
                EXPECT_TRUE(end.x <= area.GetSize().x / 2 && end.y <= area.GetSize().y / 2) << goods;
            }
        }
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(ShopPageTest, OnlyLivesAreSoldWithoutAStore) {
    StoreTroubles::Get().initializationFailure = InitializationFailureReason::PurchasingUnavailable;
    page = Show("<object name='Store' extends='Store'/>").GetComponentInChildren<Store>();
    page->UpdateItems(ShopViewStat::Collapsed);
    EXPECT_EQ(Count<BundlePack>(), 0);
    EXPECT_EQ(Count<ShopItemHeartView>(), 3);
}

}  // namespace
}  // namespace Corvex::Purchasable
