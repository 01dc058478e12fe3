#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/play/popups/WinPuData.h"
#include "game/play/popups/WonGifts.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LateGifts.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/PiggyBankGiftFill.h"
#include "game/tournaments/popups/PopupLeaderboardHelp.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// Opens the gift boxes after a won level by taps.
class WinGiftTest : public LevelTest {
protected:
    WinGiftTest() {
        token = WinPUGiftSection::goldWon.Add([this](int gold) { won += gold; });
        Start(DrawRow("aa"));
        PlayToWin();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony"; });
        StepUntil([] { return GetBoxes().size() == 3; });
        Step(1);
    }
    ~WinGiftTest() override { WinPUGiftSection::goldWon.Remove(token); }

    static std::vector<Engine::Handle<GiftBox>> GetBoxes() {
        return PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<GiftBox>();
    }
    void TapBox(const Engine::Handle<GiftBox>& box) { TapAt(box->GetButton()->GetTransform()); }
    static int CountOpen() {
        return static_cast<int>(std::ranges::count_if(GetBoxes(), [](const auto& box) { return box->IsOpen(); }));
    }
    static int GetPrice(int number) {
        const auto& configuration = GetConfiguration();
        return configuration.GetProductById(configuration.ui.giftPopup.GetExtraGiftProductId(number))->price.gold;
    }

    UserConsumables& consumables = GetPlayer().GetConsumables();
    int won = 0;

private:
    Engine::Event<int>::Token token;
};

TEST_F(WinGiftTest, GiftIsASingleCoinAfterManyWinsOfTheSameEarlyLevel) {
    const struct {
        int level, wins;
        bool isSmall;
    } cases[] = {{3, 1, false}, {3, 5, false}, {3, 6, true}, {60, 6, false}};
    for (const auto& [number, wins, isSmall] : cases) {
        WinPuData data;
        data.level = std::make_shared<LevelData>();
        data.level->Init(0.5f, {0, number - 1}, number);
        data.winCount = wins;
        const GiftData gift = WonGifts(std::make_shared<WinPuData>(data)).Make(0);
        EXPECT_EQ(gift.goods.goods == (std::map<GoodType, int>{{GoodType::Gold, 1}}), isSmall) << number << ", " << wins;
    }
}

TEST_F(WinGiftTest, OneGiftBoxIsFreeHoweverOftenItIsTapped) {
    const int before = consumables.GetGold();
    const auto boxes = GetBoxes();
    TapBox(boxes[1]);
    const int after = consumables.GetGold();   // the gold is granted before the animation
    EXPECT_EQ(after - before, won);
    EXPECT_EQ(static_cast<bool>(boxes[1]->FindCounter(GoodType::Gold)), won > 0);
    for (const auto& box : {boxes[1], boxes[0], boxes[1], boxes[2]}) TapBox(box);
    Step(5);
    EXPECT_EQ(CountOpen(), 1);
    EXPECT_EQ(consumables.GetGold(), after);
}

TEST_F(WinGiftTest, TapHurriesTheOpeningBoxButBuysNoOther) {
    consumables.SetGold(1000);
    const auto boxes = GetBoxes();
    const auto next = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Gifts/NextCloseButton");
    TapBox(boxes[0]);
    Step(0.5);
    EXPECT_FALSE(next->GetComponent<Engine::Button>()->IsInteractable());
    TapBox(boxes[1]);
    StepUntil([&] { return next->GetComponent<Engine::Button>()->IsInteractable(); }, 1);
    for (int tap = 0; tap < 10; ++tap) {
        TapBox(boxes[1]);
        Step(0.15);
    }
    EXPECT_EQ(CountOpen(), 1);
    Step(1);
    TapBox(boxes[1]);
    EXPECT_EQ(CountOpen(), 2);
}

TEST_F(WinGiftTest, TouchBuysNoBoxIfItBeganBeforeThePlayerCouldNoticeThePrice) {
    consumables.SetGold(1000);
    const auto boxes = GetBoxes();
    const auto place = Play::FindTouchPoint(*boxes[1]->GetButton());
    ASSERT_TRUE(place);
    TapBox(boxes[0]);
    StepUntil([&] { return boxes[1]->GetOpenButton()->GetObject().IsActive(); });
    Engine::Input::Press(*place);
    Step(1);
    Engine::Input::Release(*place);
    Step(0.3);
    EXPECT_EQ(CountOpen(), 1);
    TapBox(boxes[1]);
    EXPECT_EQ(CountOpen(), 2);
}

// If the fingers are on two controls, one of the touches is an accident, but the game can't know which. Some players always tap with
// two fingers, and must be able to buy a box.
TEST_F(WinGiftTest, TwoFingersOnlyBuyABoxIfNothingElseIsTouched) {
    consumables.SetGold(1000);
    const auto boxes = GetBoxes();
    TapBox(boxes[0]);
    StepUntil([&] { return boxes[1]->GetOpenButton()->GetObject().IsActive(); });
    Step(2);
    const auto box = Play::FindTouchPoint(*boxes[1]->GetButton()).value();
    const auto next = Play::FindTouchPoint(Play::Find("PopupWinCeremony/Gifts/NextCloseButton")->GetTransform()).value();
    const Engine::Vector2 besideAllControls = {5, 5};
    const struct { Engine::Vector2 other; int open; } cases[] = {{next, 1}, {besideAllControls, 2}};
    for (const auto& [other, open] : cases) {
        Engine::Input::Press(box, 1);
        Step(0.1);
        Engine::Input::Press(other);
        Step(0.1);
        Engine::Input::Release(other);
        Engine::Input::Release(box, 1);
        Step(2);
        EXPECT_EQ(CountOpen(), open);
    }
}

// The popup with the boxes leaves the screen while it is covered, and returns afterwards.
TEST_F(WinGiftTest, BoxesAreForSaleAgainSoonAfterAnotherPopupHasClosed) {
    consumables.SetGold(1000);
    TapBox(GetBoxes()[0]);
    StepUntil([] { return GetBoxes()[1]->GetOpenButton()->GetObject().IsActive(); });
    Step(1);
    PopupManager& popups = PopupManager::GetInstance();
    popups.ShowPopup<PopupLeaderboardHelp>();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupLeaderboardHelp" && !popups.IsAnimating(); });
    popups.ClosePopup();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupWinCeremony"; });
    for (const int open : {1, 2}) {
        Step(0.35);   // the first tap is the second one of a double tap
        TapBox(GetBoxes()[1]);
        EXPECT_EQ(CountOpen(), open);
    }
}

TEST_F(WinGiftTest, TouchesThatHurryAGiftBoxDoNotCloseThePopup) {
    const auto next = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Gifts/NextCloseButton");
    const auto place = Play::FindTouchPoint(*next->GetComponent<Engine::Button>());
    ASSERT_TRUE(place);
    TapBox(GetBoxes()[0]);
    Step(0.2);
    for (const double duration : {0.05, 0.05, 1.0}) {   // two quick taps, and a finger that stays until the box is open
        Engine::Input::Press(*place);
        Step(duration);
        Engine::Input::Release(*place);
        Step(0.15);
        EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupWinCeremony");
    }
    Step(0.2);
    TapPopup("Gifts/NextCloseButton");
    EXPECT_NE(PopupManager::GetInstance().GetCurrentPopupName(), "PopupWinCeremony");
}

TEST_F(WinGiftTest, PiggyBankFillsUpWhenItsGoldArrives) {
    GiftBox& box = *GetBoxes()[0];
    Bundle goods;
    goods.Set(GoodType::Gold, 30);   // flies first
    goods.Set(GoodType::PiggyGold, 60);
    box.Open(goods, {.isLevelGift = true}, {});
    const auto bank = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<PiggyBankGiftFill>(true);
    bank->Show(box, 1500, 60);
    const auto count = bank->GetObject().Find("Look/Bar/Gold")->GetComponent<Engine::Text>();
    StepUntil([&] { return count->GetText() != "1500"; });
    EXPECT_GE(box.FindCounter(GoodType::PiggyGold)->GetAmount(), 50);
}

// The progress of another phone can contain a gift box that the player hasn't opened there.
TEST_F(LevelTest, NextWinDoesntReplaceTheClosedGiftOfAnEarlierLevel) {
    Bundle earlierGift;
    earlierGift.Set(GoodType::Gold, 70);
    LateGifts& gifts = GetPlayer().GetProgress().GetLateGifts();
    gifts.SaveClosedBox({earlierGift, GiftType::LevelWon1});
    const int goldBefore = GetPlayer().GetConsumables().GetGold();
    Start(DrawRow("aa"));
    PlayToWin();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold() - goldBefore, 70);
    EXPECT_TRUE(gifts.HasClosedBox());
}

// The text that asks the player to choose a box must not cover the goods of the open box.
TEST_F(LevelTest, OpeningAFallingGiftBoxHidesTheRequestToChoose) {
    Start(DrawRow("aa"));
    PlayToWin();
    Engine::Handle<GiftBox> box;
    StepUntil([&] {
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        box = popup ? popup->GetComponentInChildren<GiftBox>() : nullptr;
        return static_cast<bool>(box);
    });
    TapAt(box->GetButton()->GetTransform());
    EXPECT_TRUE(box->IsOpen());
    Step(1);
    EXPECT_EQ(Play::Find("PopupWinCeremony/Gifts/Select")->GetComponent<Engine::Text>()->GetAlpha(), 0);
}

TEST_F(WinGiftTest, OtherGiftBoxesArePaidOnceAndOpenAtOnce) {
    consumables.SetGold(GetPrice(0) - 1);
    const auto boxes = GetBoxes();
    TapBox(boxes[0]);
    Step(6);
    consumables.SetGold(GetPrice(0) - 1);
    TapBox(boxes[1]);
    EXPECT_EQ(CountOpen(), 1) << "one gold coin is missing";
    Step(2);
    CloseMessages();

    consumables.SetGold(GetPrice(0));
    won = 0;
    TapBox(boxes[1]);
    TapBox(boxes[2]);
    TapBox(boxes[1]);
    EXPECT_EQ(CountOpen(), 2);
    EXPECT_EQ(consumables.GetGold(), won);
    Step(6);

    consumables.SetGold(GetPrice(1));
    won = 0;
    TapAt(boxes[2]->GetOpenButton()->GetTransform());
    EXPECT_EQ(CountOpen(), 3);
    EXPECT_EQ(consumables.GetGold(), won);
}

// A new configuration may change the price while the boxes are shown.
TEST_F(WinGiftTest, GiftBoxCostsThePriceOnItsButton) {
    const auto boxes = GetBoxes();
    TapBox(boxes[0]);
    Step(6);
    consumables.SetGold(GetPrice(0));
    for (Product& product : GetConfiguration().products) product.price.gold *= 3;
    won = 0;
    TapBox(boxes[1]);
    EXPECT_EQ(CountOpen(), 2);
    EXPECT_EQ(consumables.GetGold(), won);
}

TEST_F(WinGiftTest, GiftBoxCountsForSouvenirTasksWithACompleteTicket) {
    GameConfigurationWrapper& document = GetConfiguration();
    std::erase_if(document.microEvents, [](const MicroEvent& each) { return each.id != "journey2"; });
    document.microEvents[0].start = {};
    document.microEvents[0].end = {};
    MicroEventSetting& task = GetPlayer().GetSettings().GetMicroEvents()[document.microEvents[0]];
    if (!task.IsAssigned()) task.Assign(document.microEvents[0]);
    task.MakeAvailable();
    task.Activate(document.microEvents[0], Placements::None, "");
    for (auto& souvenir : GetPlayer().GetProgress().GetWorld(0).GetCollection().GetCollectables()) souvenir.SetClaimed(true);
    GetPlayer().GetProgress().GetLateGifts().OpenClosedBox();   // forgets the souvenirs that were chosen at the win
    TapBox(GetBoxes()[0]);
    EXPECT_EQ(task.GetProgressToTarget(), 1);
}

TEST_F(WinGiftTest, GiftsInEndlessLevelsCountAsSouvenirs) {
    const auto won = std::make_shared<WinPuData>();
    won->level = level;
    const WonGifts gifts(won);
    won->levelContext = std::make_shared<TileSetLevelContext>();
    EXPECT_FALSE(gifts.CountsAsSouvenir(GiftData()));
    won->levelContext = std::make_shared<EOCLevelContext>();
    EXPECT_TRUE(gifts.CountsAsSouvenir(gifts.Make(0)));
    // After the last city, such tasks ask for won levels, so those for tile sets count, too.
    GetPlayer().GetProgress().SetMaxWorld(GetConfiguration().GetLastCity(/*releasedContentOnly=*/true)->cityId + 1);
    won->levelContext = std::make_shared<TileSetLevelContext>();
    EXPECT_TRUE(gifts.CountsAsSouvenir(GiftData()));
}

// If the game is closed while the box opens, the player must have its goods at the next start.
TEST_F(WinGiftTest, GoodsOfAGiftBoxAreSavedBeforeTheyAreShown) {
    TapBox(GetBoxes()[0]);
    const int gold = consumables.GetGold();
    EncryptedJsonFileStorage::Wait();
    consumables.SetGold(0);
    EXPECT_TRUE(EncryptedJsonFileStorage::Load(GetPlayer().GetSavedTrees()));
    EXPECT_EQ(consumables.GetGold(), gold);
}

struct WithBackend {
    WithBackend() { Services::Install(); }
};
class SentWinTest : WithBackend, public WinGiftTest {
protected:
    ~SentWinTest() override { errors.clear(); }   // ignores errors about missing content
};

// The game sends a won level to the backend before the player opens a gift box. So the goods in the box must be sent later.
TEST_F(SentWinTest, GoodsOfGiftBoxesAreSentToTheBackend) {
    TapBox(GetBoxes()[0]);
    Step(5);
    StepUntil([] { return !GetPlayer().GetCloudSync().IsSyncing(); });
    bool isSent = false;
    GetPlayer().GetCloudSync().syncSuccess.Add(*starter, [&] { isSent = true; });
    TapPopup("Gifts/NextCloseButton");
    StepUntil([&] { return isSent; });
}

}  // namespace Corvex::Zuzivaz
