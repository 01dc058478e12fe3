#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "game/Prices.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/popups/PopupContinue.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/scroll/ScrollViewDots.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupManager;

struct PhonesStore {
    PhonesStore() {
        Services::Install();
        StoreTroubles::Get().answerAfter = 0;
    }
    ~PhonesStore() {
        StoreTroubles::Get() = {};
        IStore::instance.reset();
    }
};

// Tests an offer for players who lose a level and have no shuffles. The offer contains shuffles.
class RescueTest : PhonesStore, public LevelTest {
protected:
    RescueTest() {
        StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
    }

    void OpenOffer(std::string_view id = "rescue") {
        StepUntil([] { return IAPHandler::IsInitialized(); });
        const CorvexOffer& offer = *std::ranges::find(GetConfiguration().offers, id, &CorvexOffer::id);
        OfferSetting& setting = GetPlayer().GetSettings().GetOffers()[offer];
        setting.Assign(offer);
        setting.MakeAvailable();
        setting.Activate(offer, Placements::None, "");
        GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpShuffle)->SetValue(0);
    }
    void OpenTwoOffers() {
        auto& offers = GetConfiguration().offers;
        CorvexOffer other = *std::ranges::find(offers, "rescue", &CorvexOffer::id);
        other.id = "other";
        other.numericId = 1999;
        other.bundleIds = {"rescueTier5"};
        offers.push_back(other);
        OpenOffer();
        OpenOffer("other");
    }
    void Lose() {
        Start(DrawRow("aabbccddeeff"));
        controller->GetLevelEnd().RunOutOfMoves();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinueNoShuffle"; });
        Step(1);
    }
    void Buy(const Offers::BaseOfferGroup& group) {
        TapAt(group.GetBuyButton()->GetTransform());
        for (int i = 0; i < 60 && PopupManager::GetInstance().HasOpenPopup(); ++i) {
            if (PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect") Engine::Input::Tap({375, 667});
            Step(0.5);
        }
        WaitForPlayer();
    }
    // Loses the level, and buys an offer in the popup that asks whether to continue. Returns this popup, which is now covered by a
    // gift box.
    auto LoseAndBuy() {
        OpenOffer();
        Lose();
        PopupManager& popups = PopupManager::GetInstance();
        const auto question = popups.GetCurrentPopup();
        TapAt(question->GetComponentInChildren<Offers::BaseOfferGroup>()->GetBuyButton()->GetTransform());
        StepUntil([&] { return popups.GetCurrentPopupName() == "GiftEffect"; });
        const auto close = popups.GetCurrentPopup()->GetObject().Find("CloseButton")->GetComponent<Engine::Button>();
        StepUntil([&] { return close->GetInteractable(); });
        return question;
    }

    const int offered = GetGoodsIn("rescueTier2")[GoodType::PowerUpShuffle];
};

TEST_F(RescueTest, OfferWithShufflesSavesALevelWithoutMoves) {
    OpenOffer();
    Lose();
    const auto popup = PopupManager::GetInstance().GetCurrentPopup();
    const auto group = popup->GetComponentInChildren<Offers::BaseOfferGroup>();
    ASSERT_TRUE(group);
    EXPECT_FALSE(popup->GetComponentInChildren<UI::ScrollViewDots>()) << "there is only one offer";
    Buy(*group);
    EXPECT_FALSE(IsOver());
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), offered - 1);
    PlayToWin();
}

TEST_F(RescueTest, PurchaseIsShownBeforeTheLevelContinues) {
    PopupManager& popups = PopupManager::GetInstance();
    const auto question = LoseAndBuy();
    const auto shuffles = popups.GetCurrentPopup()->GetComponentInChildren<GiftBox>()->FindCounter(GoodType::PowerUpShuffle);
    ASSERT_TRUE(shuffles);
    EXPECT_EQ(shuffles->GetComponentInChildren<Engine::Text>()->GetText(), fmt::to_string(offered));

    popups.ClosePopup();
    const auto gold = question->GetObject().Find("CurrencyBar/Bar/Amount")->GetComponent<Engine::Text>();
    StepUntil([&] { return popups.GetCurrentPopup() != question && popups.IsClear(); });
    EXPECT_EQ(gold->GetText(), fmt::to_string(GetPlayer().GetConsumables().GetGold()));
    WaitForPlayer();
    EXPECT_FALSE(IsOver());
}

// The player has just paid to continue, so a tap on "No" must be accidental.
TEST_F(RescueTest, LevelCantBeGivenUpAfterThePurchase) {
    PopupManager& popups = PopupManager::GetInstance();
    const auto question = LoseAndBuy();
    popups.ClosePopup();
    StepUntil([&] { return popups.GetCurrentPopup() == question; });
    for (int i = 0; i < 10 && !popups.IsClear(); ++i) {
        TapAt(question->GetObject().Find("Panel/No")->GetTransform());
        Step(0.3);
    }
    WaitForPlayer();
    EXPECT_FALSE(IsOver());
}

// The store needs so long that the player is back at the question when the payment arrives.
TEST_F(RescueTest, OfferDisappearsWhenItsLatePaymentArrives) {
    OpenOffer();
    Lose();
    PopupManager& popups = PopupManager::GetInstance();
    const auto question = popups.GetCurrentPopup();
    const auto findOffer = [&] { return question->GetComponentInChildren<Offers::BaseOfferGroup>(); };
    StoreTroubles::Get().answerAfter = 35;
    TapAt(findOffer()->GetBuyButton()->GetTransform());
    Step(32);
    ASSERT_EQ(popups.GetCurrentPopupName(), "PopupSaleResult");
    errors.clear();   // the log mentions that the store is slow
    popups.ClosePopup();
    Step(1);
    EXPECT_TRUE(findOffer()) << "the payment can still be declined";
    Step(4);
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), offered);
    EXPECT_FALSE(findOffer());
    TapPopup("Panel/Yes");
    WaitForPlayer();
    EXPECT_FALSE(IsOver());
}

// The popup opens while the player is still tapping tiles, for example because the time is over.
TEST_F(RescueTest, LevelCantBeGivenUpBeforeThePlayerSeesTheQuestion) {
    Start(DrawRow("aabbccddeeff"));
    controller->GetLevelEnd().RunOutOfTime();
    const auto isAsked = [] { return PopupManager::GetInstance().GetCurrentPopupName().starts_with("PopupContinue"); };
    StepUntil(isAsked);
    Step(0.35);
    TapPopup("Panel/No");
    Step(0.5);
    EXPECT_TRUE(isAsked());
    TapPopup("Panel/No");
    StepUntil([&] { return !isAsked(); });
}

TEST_F(RescueTest, FastTapsThatCloseTheLessonAlsoAnswerTheQuestion) {
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    LevelData timed = DrawRow("aabbccddeeff");
    timed.timeToClear = 3;
    Start(timed);
    Tap({0, 0, 0});   // the clock starts with the first tap
    const auto isAsked = [] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinue"; };
    StepUntil(isAsked);
    EXPECT_TRUE(FTUEManager::GetInstance()->IsRunning());
    for (int tap = 0; isAsked() && tap < 40; ++tap) {
        TapPopup("Panel/No");
        Step(0.2);
    }
    EXPECT_FALSE(isAsked());
    FTUEManager::GetInstance()->areTutorialsEnabled = false;
}

TEST_F(RescueTest, PlayerCanSwipeBetweenOffers) {
    OpenTwoOffers();
    Lose();
    const auto popup = PopupManager::GetInstance().GetCurrentPopup();
    const auto groups = popup->GetComponentsInChildren<Offers::BaseOfferGroup>();
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(popup->GetComponentsInChildren<UI::ScrollViewDots>().size(), 2u);

    const auto getPlace = [](const auto& group) {
        return Engine::Camera::GetMain()->WorldToScreen(group->GetTransform().GetPosition());
    };
    const auto middle = getPlace(groups[0]);
    Engine::Vector2 finger(600, middle.y);
    Engine::Input::Press(finger);
    for (int i = 0; i < 10; ++i) {
        Engine::Input::Move(finger -= Engine::Vector2(40, 0));
        Step();
    }
    Engine::Input::Release(finger);
    Step(2);
    EXPECT_NEAR(getPlace(groups[1]).x, middle.x, 1);
    const int shuffles = groups[1]->GetBundle()[GoodType::PowerUpShuffle];
    Buy(*groups[1]);
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), shuffles - 1);
    EXPECT_FALSE(IsOver());
}

// A lost level with two offers that scroll automatically.
struct ScrollingOffers : RescueTest {
    ScrollingOffers() {
        FTUEManager::GetInstance()->SaveAsPlayed("HintFTUE", false);
        OpenTwoOffers();
        Lose();
        first = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<Offers::BaseOfferGroup>();
        middle = GetPlace();
    }
    float GetPlace() const { return Engine::Camera::GetMain()->WorldToScreen(first->GetTransform().GetPosition()).x; }
    // The second offer then takes the place of the first one.
    void EndFirst() {
        const CorvexOffer& offer = *std::ranges::find(GetConfiguration().offers, "other", &CorvexOffer::id);
        OfferSetting& setting = GetPlayer().GetSettings().GetOffers()[offer];
        setting.DeactivateIfPossible(offer, /*force=*/true, Placements::None, ItemEndReason::Expired);
        Step();
        first = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<Offers::BaseOfferGroup>();
    }

    Engine::Handle<Offers::BaseOfferGroup> first;
    float middle = 0;
};

// If the offers kept scrolling, a second tap at the same place could buy the other offer.
TEST_F(ScrollingOffers, StopWhenABuyButtonIsPressed) {
    StoreTroubles::Get().refusal = PurchaseFailureReason::UserCancelled;
    TapAt(first->GetBuyButton()->GetTransform());
    Step(10);
    EXPECT_NEAR(GetPlace(), middle, 1);
}

TEST_F(ScrollingOffers, AreNotBoughtByATouchWhileTheyMove) {
    StepUntil([&] { return GetPlace() < middle; });
    TapAt(first->GetBuyButton()->GetTransform());
    Step(10);
    EXPECT_NEAR(GetPlace(), middle, 1);
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), 0);
}

TEST_F(ScrollingOffers, LastOneMovesToTheMiddleWhenTheOtherEnds) {
    StepUntil([&] { return GetPlace() < middle - 100; });
    EndFirst();
    Step(10);
    EXPECT_EQ(first->GetBundle().id, "rescueTier2");
    EXPECT_NEAR(GetPlace(), middle, 1);
}

TEST_F(ScrollingOffers, TapOnAnOfferThatEndsDoesntBuyTheNextOne) {
    EndFirst();
    TapAt(first->GetBuyButton()->GetTransform());
    Step(2);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupContinueNoShuffle");
    TapAt(first->GetBuyButton()->GetTransform());
    Step(2);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "GiftEffect");
}

}  // namespace
}  // namespace Corvex::Zuzivaz
