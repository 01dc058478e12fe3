#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/Prices.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/records/Product.h"
#include "game/events/EventManager.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/page/BundlePack.h"
#include "game/store/page/Store.h"
#include "game/store/purchases/IStore.h"
#include "game/store/purchases/ShopProductManager.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

class PowerUpTest : public LevelTest {
protected:
    static constexpr int gold = 1000;

    PowerUpTest() {
        GetStock(GoodType::Gold) = gold;
        GetPlayer().GetProgress().SetMaxLevel(20);   // so that all power-ups are unlocked
        bar = controller->GetPowerUpManager();
        bar->powerUpUsed.Add(*bar, [this](const PowerUpEventArgs& use) { used.push_back(use.powerUpType); });
    }

    void Play() { Start({{"aabbccdd", "aabbccdd", "ddccbbaa", "ddccbbaa"}}); }

    struct Stock {
        Setting<int>& setting;
        void operator=(int count) { setting.SetValue(count); }
        operator int() const { return setting.GetValue(); }
    };
    static Stock GetStock(GoodType good) {
        return {*GetPlayer().GetConsumables().GetGoodSetting(good)};
    }

    void TapButton(const Engine::Component& button) {
        Engine::Input::Tap(Engine::Camera::GetMain()->WorldToScreen(button.GetTransform().GetPosition()));
        Step(0.05);
    }
    bool IsShown(const PowerUpBase& button, std::string_view part) { return button.GetObject().Find(part)->IsActive(); }
    static std::string GetPopup() { return PopupManager::GetInstance().GetCurrentPopupName(); }

    Engine::Handle<PowerUpManager> bar;
    std::vector<SpecialType> used;
};

TEST_F(PowerUpTest, UsedPowerUpIsTakenFromTheStock) {
    GetStock(GoodType::PowerUpBomb) = 2;
    Play();
    TapButton(*bar->GetBomb());
    TapButton(*bar->GetBomb());   // this tap comes too soon to have an effect
    EXPECT_EQ(used, std::vector{SpecialType::Bomb});
    EXPECT_EQ(GetStock(GoodType::PowerUpBomb), 1);
    EXPECT_LT(GetModel().GetAvailableTiles().size(), 16u);
}

TEST_F(PowerUpTest, BarLooksDisabledDuringAShuffle) {
    GetStock(GoodType::PowerUpShuffle) = 2;
    const auto group = bar->GetComponentInChildren<Engine::CanvasGroup>();
    for (const bool isInterrupted : {false, true}) {
        Play();
        Step(1);
        EXPECT_EQ(group->alpha, 1);
        TapButton(*bar->GetShuffle());
        Step(1);
        EXPECT_LT(group->alpha, 0.6f);
        isInterrupted ? Play() : WaitForPlayer();
        Step(1);
        EXPECT_EQ(group->alpha, 1);
    }
}

// The names of products and texts are composed in the code.
TEST_F(PowerUpTest, EachPowerUpHasAProductAndTexts) {
    for (const auto& powerUp : bar->GetComponentsInChildren<PowerUpBase>(true)) {
        const std::string good = Engine::ToName(powerUp->GetGoodType()), sold = "pu_buybundle_" + good;
        EXPECT_TRUE(powerUp->GetProduct()) << good;
        for (const std::string& text : {powerUp->GetLocStringNotUsed(), sold + "_header", sold + "_description"}) {
            EXPECT_NE(Translate(text), text);
        }
    }
}

TEST_F(PowerUpTest, GiftIsCountedWhenItsPictureArrives) {
    GetStock(GoodType::PowerUpBomb) = 1;
    Play();
    const auto read = [&] {
        return bar->GetBomb()->GetObject().Find("Look/Count/Amount")->GetComponent<Engine::Text>()->GetText();
    };
    GiftEffectData data;
    data.gift.giftType = GiftType::IAP;
    data.gift.goods.Set(GoodType::PowerUpBomb, 2);
    GetStock(GoodType::PowerUpBomb) = 3;
    PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
    for (const double seconds : {0.02, 4.0}) {
        Step(seconds);
        EXPECT_EQ(read(), "1") << seconds;
    }
    TapPopup("CloseButton");
    Step(2);
    EXPECT_EQ(read(), "3");
}

TEST_F(PowerUpTest, PowerUpWithoutEffectIsNeitherUsedNorSold) {
    const std::tuple<std::string, GoodType, Engine::Handle<PowerUpBase>> cases[] = {
        {"ff..ff..ff..ff", GoodType::PowerUpDart, bar->GetDart()},
        {"HHEEHH", GoodType::PowerUpBomb, bar->GetBomb()},
        {"aa..aa..aa..aa", GoodType::PowerUpShuffle, bar->GetShuffle()},
    };
    for (const auto& [row, good, powerUp] : cases) {
        for (const int stock : {1, 0}) {
            GetStock(good) = stock;
            Start({{row, row}});
            TapButton(*powerUp);
            StepUntil([] { return GetPopup() == "PopupMessage"; });
            EXPECT_EQ(GetStock(good), stock) << row;
            EXPECT_FALSE(bar->GetDart()->IsAiming());
            Step(1);
            TapPopup("Panel/OkCloseButton");
            StepUntil([] { return GetPopup().empty(); });
        }
    }
    EXPECT_TRUE(used.empty());
    EXPECT_EQ(GetStock(GoodType::Gold), gold);
}

TEST_F(PowerUpTest, DartIsTakenFromTheStockWhenThrown) {
    GetStock(GoodType::PowerUpDart) = 1;
    Play();
    for (const bool isAimed : {true, false}) {
        TapButton(*bar->GetDart());
        EXPECT_EQ(bar->GetDart()->IsAiming(), isAimed) << "a second tap puts the dart away";
        Step(1.1);
    }
    EXPECT_EQ(GetStock(GoodType::PowerUpDart), 1);
    TapButton(*bar->GetDart());
    WaitForPlayer();
    Tap({0, 0, 0});
    EXPECT_EQ(GetStock(GoodType::PowerUpDart), 0);
    WaitForPlayer();
    EXPECT_FALSE(controller->GetBlockInput() || bar->GetDart()->IsAiming());
}

TEST_F(PowerUpTest, MissingPowerUpIsSoldAndUsedAtOnce) {
    Play();
    EXPECT_TRUE(IsShown(*bar->GetBomb(), "Look/Count/Plus"));
    TapButton(*bar->GetBomb());
    StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
    EXPECT_TRUE(controller->IsFrozen() && controller->GetBlockInput());
    const int price = bar->GetBomb()->GetProduct()->price.gold;
    Step(1);
    TapPopup("Panel/Buy");
    StepUntil([this] { return !used.empty(); });
    EXPECT_EQ(GetStock(GoodType::Gold), gold - price);
    EXPECT_EQ(GetStock(GoodType::PowerUpBomb), 0);
    EXPECT_EQ(bar->GetBomb()->GetBoughtCount(), 1);
    EXPECT_GT(bar->GetBomb()->GetProduct()->price.gold, price) << "the next bomb is more expensive";
    WaitForPlayer();
    EXPECT_FALSE(controller->IsFrozen());
}

// The dialog that sells the flashlight covers some tiles.
TEST_F(PowerUpTest, TapForATileBuysNoFlashlight) {
    const Play::SlowPhone evenFrames{0};   // with FRAMES=50, the first tap would come so late that the game rightly accepts it
    GetPlayer().GetProgress().SetPlayedFTUEs({"HighlightBoostFTUE"});   // other players have the undo button instead
    Play();
    TapButton(*bar->GetHighlight());
    for (const auto& [pause, isBought] : {std::pair(0.2, false), {0.5, true}}) {
        Step(pause);
        TapButton(bar->GetHighlight()->GetObject().Find("BuyDialog/Buy")->GetTransform());
        EXPECT_EQ(GetStock(GoodType::Gold) < gold, isBought);
        EXPECT_EQ(!used.empty(), isBought);
    }
}

TEST_F(PowerUpTest, PowerUpThatIsntInTheSaleKeepsItsPrice) {
    Play();
    const auto calendar = DataFramework::Get<EventManager>();
    BoosterSaleSetting& sale = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>();
    const auto saturday = *std::ranges::find(calendar->GetParsedCorvexEvents(), "saturdaySale", &CorvexEvent::id);
    calendar->ActivateEvent(sale, *saturday, Placements::None, "", true);
    const_cast<BoosterSale*>(sale.GetCurrentConfig())->bombBundleId.clear();
    TapButton(*bar->GetBomb());
    StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
    Step(1);
    TapPopup("Panel/Buy");
    StepUntil([this] { return !used.empty(); });
    EXPECT_EQ(GetStock(GoodType::Gold), gold - GetPriceOf("bomb1").gold);
}

TEST_F(PowerUpTest, HappyHoursMarkDiscountedPowerUps) {
    const MicroEvent& hours = *std::ranges::find(GetConfiguration().microEvents, "happyHours", &MicroEvent::id);
    MicroEventSetting& setting = GetPlayer().GetSettings().GetMicroEvents()[hours];
    setting.MakeAvailable();
    setting.Activate(hours, Placements::DebugMenu, "");
    Play();
    const auto isMarked = [](const PowerUpBase& button) { return button.GetObject().Find("Look/Sale")->IsActive(); };
    EXPECT_TRUE(isMarked(*bar->GetHint()));
    EXPECT_FALSE(isMarked(*bar->GetBomb()));
}

TEST_F(PowerUpTest, LevelContinuesIfNothingWasBought) {
    GetStock(GoodType::Gold) = 0;
    Play();
    PlayMove();
    WaitForPlayer();
    TapButton(*bar->GetHint());
    StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
    Step(1);
    TapPopup("Panel/Buy");
    StepUntil([] { return GetPopup() == "PopupMessage"; });   // the player has no gold, and there is no store
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return GetPopup().empty(); });
    EXPECT_TRUE(used.empty());
    EXPECT_FALSE(controller->IsFrozen() || controller->GetBlockInput());
}

TEST_F(PowerUpTest, LevelContinuesIfTheSalePopupNeverOpens) {
    const std::pair<const char*, void (*)()> cases[] = {
        {"the popup is closed while it loads", [] {
            PopupManager::GetInstance().GetPopupParent().GetComponentInChildren<PopupBoosterSale>(true)->Close();
        }},
        {"a new configuration sells nothing", [] {
            GetConfiguration().products.clear();
            GetConfiguration().PrepareData();
        }},
    };
    for (const auto& [name, happen] : cases) {
        SCOPED_TRACE(name);
        Play();
        PlayMove();
        WaitForPlayer();
        bar->OnPowerUpButtonPressed(*bar->GetHint());
        happen();
        Step(2);
        EXPECT_EQ(GetPopup(), "");
        EXPECT_FALSE(controller->IsFrozen() || controller->GetBlockInput());
    }
    errors.clear();   // ignores the errors about missing products
}

TEST_F(PowerUpTest, NewLevelDoesntWaitForTheSaleOfTheLastOne) {
    Play();
    PlayMove();
    WaitForPlayer();
    bar->OnPowerUpButtonPressed(*bar->GetHint());
    StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
    PopupManager::GetInstance().ClearAllStack();
    Play();
    EXPECT_FALSE(controller->GetBlockInput());
}

// Installs the store before the game starts.
struct OpenStore {
    OpenStore() { Services::Install(); }
    ~OpenStore() { IStore::instance.reset(); }
};

class ShopVisitTest : OpenStore, public PowerUpTest {
protected:
    // Taps a power-up that the player neither has nor can pay for, and buys a pack with gold, hints and shuffles in the shop.
    void BuyPackInsteadOf(PowerUpBase& powerUp) {
        GetStock(GoodType::Gold) = 0;
        Play();
        StepUntil([] { return DataFramework::Get<ShopProductManager>()->IsReady(); });
        TapButton(powerUp);
        StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
        Step(1);
        TapPopup("CurrencyBar/Bar");   // a tap on the gold bar opens the shop
        StepUntil([] { return GetPopup() == "PopupShop"; });
        Step(1);
        PopupManager::GetInstance().ClosePopup();
        StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
        Step(1);
        TapPopup("Panel/Buy");
        StepUntil([] { return GetPopup() == "PopupShop"; });
        Step(1);
        // Scrolls back to the top, because the shop has opened at the gold packs.
        PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<Purchasable::Store>()->SetScrollValue(0);
        Step(0.1);
        const auto pack = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<Purchasable::BundlePack>();
        TapAt(pack->GetButton()->GetTransform());
        StepUntil([] { return GetPopup() == "GiftEffect"; });
        EXPECT_EQ(GetStock(GoodType::Gold), GetGoldIn("sailorPack"));
        Step(9);   // until all goods have left the gift box
        Engine::Input::Tap(Engine::Screen::GetSize() / 2.0f);
        StepUntil([] { return GetPopup() == "PopupBoosterSale"; });
        Step(1);
    }
};

TEST_F(ShopVisitTest, PlayerCanBuyGoldAndThenThePowerUp) {
    BuyPackInsteadOf(*bar->GetBomb());
    TapPopup("Panel/Buy");
    StepUntil([this] { return !used.empty(); });
    EXPECT_LT(GetStock(GoodType::Gold), GetGoldIn("sailorPack"));
}

TEST_F(ShopVisitTest, PowerUpFromAPackIsntSoldAgain) {
    BuyPackInsteadOf(*bar->GetHint());
    StepUntil([] { return GetPopup().empty(); });
    EXPECT_EQ(GetStock(GoodType::Gold), GetGoldIn("sailorPack"));
    EXPECT_FALSE(controller->GetBlockInput());
}

TEST_F(PowerUpTest, UndoButtonShowsTheLastMatch) {
    GetStock(GoodType::PowerUpUndo) = 3;
    Play();
    TapButton(*bar->GetUndo());
    EXPECT_TRUE(used.empty()) << "there is no match to take back";

    const std::size_t tiles = GetModel().GetAvailableTiles().size();
    constexpr int matches = 2;
    for (int i = 0; i < matches; ++i) {
        PlayMove();
        StepUntil([this] { return controller->CanUndo(); });
        Step(0.5);
    }
    for (int i = 0; i < matches; ++i) {
        EXPECT_TRUE(bar->GetUndo()->IsEnabled());
        EXPECT_GT(bar->GetUndo()->GetObject().Find("Look/Border/Tiles")->GetTransform().GetLocalScale().x, 0.9f)
            << "after taking back " << i << " matches";
        TapButton(*bar->GetUndo());
        WaitForPlayer();
        Step(1.5);
    }
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), tiles);
    EXPECT_EQ(GetStock(GoodType::PowerUpUndo), 3 - matches);
    EXPECT_FALSE(bar->GetUndo()->IsEnabled());
    EXPECT_EQ(bar->GetUndo()->GetObject().Find("Look/Border/Tiles")->GetTransform().GetLocalScale().x, 0);
}

TEST_F(PowerUpTest, UndoWaitsUntilTheTilesHaveArrived) {
    GetStock(GoodType::PowerUpUndo) = 3;
    enum class Meanwhile { Waits, PlaysOn, SwitchesApp };
    for (const auto player : {Meanwhile::Waits, Meanwhile::PlaysOn, Meanwhile::SwitchesApp}) {
        Play();
        PlayMove();
        StepUntil([this] { return controller->CanUndo(); });
        PlayMove();
        used.clear();
        TapButton(*bar->GetUndo());
        EXPECT_TRUE(used.empty());
        if (player == Meanwhile::PlaysOn) PlayMove();
        if (player == Meanwhile::SwitchesApp) Engine::World::Get().SetFocus(false);   // opens the pause menu
        Step(2);
        EXPECT_EQ(used.empty(), player != Meanwhile::Waits);
    }
}

TEST_F(PowerUpTest, UndoAlsoWaitsForTheFirstMatch) {   // until its tiles have arrived, the button is gray
    GetStock(GoodType::PowerUpUndo) = 1;
    Play();
    PlayMove();
    TapButton(*bar->GetUndo());
    EXPECT_TRUE(used.empty());
    StepUntil([this] { return !used.empty(); });
}

TEST_F(PowerUpTest, LockedPowerUpShowsOnlyOneMessage) {
    Play();
    bar->GetUndo()->SetState(PowerUpState::Locked);
    EXPECT_TRUE(IsShown(*bar->GetUndo(), "Look/Lock") && !IsShown(*bar->GetUndo(), "Look/Count"));
    bar->OnPowerUpButtonPressed(*bar->GetUndo());
    StepUntil([] { return GetPopup() == "PopupMessage"; });
    bar->OnPowerUpButtonPressed(*bar->GetUndo());
    Step(1);
    EXPECT_EQ(PopupManager::GetInstance().GetStackedPopupNames(), "PopupMessage");
    TapPopup("Panel/OkCloseButton");
    StepUntil([] { return GetPopup().empty(); });
}

TEST_F(PowerUpTest, PowerUpsGlowIfFewMatchesArePossible) {
    GetPlayer().GetProgress().SetPlayedFTUEs({"PossibleMatchFTUE"});
    Start(DrawLevel({{"aabbccccbbaa", "aabbccccbbaa"}}));   // only the tiles at the ends match
    const auto glow = bar->GetBomb()->GetObject().Find("Look/Glow")->GetComponent<Engine::Image>();
    StepUntil([&] { return glow->GetAlpha() > 0; });
}

TEST_F(PowerUpTest, LockedPowerUpDoesntGlow) {
    Play();
    for (const bool isLocked : {true, false}) {
        const auto shuffle = bar->GetShuffle();
        shuffle->SetState(isLocked ? PowerUpState::Locked : PowerUpState::UsableInLevel);
        shuffle->Highlight(true);
        Step(0.2);
        EXPECT_EQ(shuffle->GetObject().Find("Look/Glow")->GetComponent<Engine::Image>()->GetAlpha() > 0, !isLocked);
    }
}

TEST_F(PowerUpTest, SuperBombHasItsOwnPicture) {
    GetPlayer().GetProgress().SetMaxLevel(40);
    const auto getPicture = [this] {
        return bar->GetBomb()->GetObject().Find("Look/Icon")->GetComponent<Engine::Image>()->GetSprite()->name;
    };
    Play();
    EXPECT_EQ(getPicture(), "goods/bomb");
    SuperBoosterSetting& booster = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>();
    const auto calendar = DataFramework::Get<EventManager>();
    const auto& events = calendar->GetParsedCorvexEvents();
    calendar->ActivateEvent(booster, **std::ranges::find(events, "superBomb", &CorvexEvent::id), Placements::None, "", true);
    booster.SetBoosterActivated(true);
    Play();
    EXPECT_EQ(getPicture(), "goods/super_bomb");
}

TEST_F(PowerUpTest, DartIsEnabledUnlessItIsLocked) {
    const auto dart = bar->GetDart();
    const std::tuple<PowerUpState, bool, bool> cases[] = {{PowerUpState::UsableInLevel, true, true},
                                                          {PowerUpState::UsableInLevel, false, false},
                                                          {PowerUpState::Locked, true, false}};
    for (const auto& [state, enabled, isEnabled] : cases) {
        dart->SetState(state);
        dart->SetEnabled(enabled);
        EXPECT_EQ(dart->IsEnabled(), isEnabled);
    }
    Play();
    EXPECT_TRUE(dart->IsEnabled());
    for (const PowerUpBase* each : {static_cast<PowerUpBase*>(&*dart), static_cast<PowerUpBase*>(&*bar->GetHighlight())}) {
        EXPECT_EQ(each->IsSoldInDialog(), each->GetType() == SpecialType::HighlightBoost);
    }
}

TEST_F(PowerUpTest, PowerUpStateIsRestoredAfterATutorial) {
    GetStock(GoodType::PowerUpDart) = 150;
    Play();
    const PowerUpState before = bar->GetDart()->GetState();
    bar->SetBlockForFTUE(true, true);
    EXPECT_TRUE(IsShown(*bar->GetDart(), "Look/Lock"));
    TapButton(*bar->GetDart());
    bar->SetBlockForFTUE(false, true);
    EXPECT_EQ(bar->GetDart()->GetState(), before);
    EXPECT_EQ(bar->GetDart()->GetObject().Find("Look/Count/Amount")->GetComponent<Engine::Text>()->GetText(), "99+");
    EXPECT_TRUE(used.empty());
}

}  // namespace Corvex::Zuzivaz
