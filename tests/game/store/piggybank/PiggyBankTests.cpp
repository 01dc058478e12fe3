#include "game/store/piggybank/PiggyBankManager.h"

#include "engine/core/Clock.h"
#include "engine/text/Text.h"
#include "game/Play.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/PopupPiggyBankOverview.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/store/purchases/StoreTest.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {
namespace {

using Status = PiggyBankManager::Status;

class PiggyBankTest : public StoreTest {
protected:
    PiggyBankTest() {
        Engine::Clock::Stop();
        Restart();
    }

    void Restart() {
        StoreTroubles::Get() = {};
        Start();
        ASSERT_TRUE(StepUntil([] { return DataFramework::Get<AWSCognitoLambda>()->HasSeenServer(); }));
        bank = DataFramework::Get<PiggyBankManager>();
        full = GetRules().maxGoldPurchase;
    }
    static const UserInterface::PiggyBank& GetRules() { return GetConfiguration().ui.piggyBank; }
    static void Learn() { FTUEManager::GetInstance()->SaveAsPlayed("PiggyBankFTUE", false); }
    static void BeginSale(int percentage) {
        const Engine::Json sale = {{"type", "PiggySale"}, {"id", "sale"}, {"numericId", 1},
                                   {"rewardPercentageIncrease", {percentage}},
                                   {"end", {{"durationInMs", 3'600'000}}}};
        GetConfiguration().events = {sale};
        const auto calendar = DataFramework::Get<EventManager>();
        calendar->ParseEvents();
        calendar->ActivateEvent(GetPlayer().GetProgress().GetEvent<PiggySaleSetting>(), *calendar->GetParsedCorvexEvents().front(),
                                Placements::None, "", true);
    }
    void Buy() {
        auto& screen = Engine::SceneObject::Create("Screen");
        bank->Buy(screen.AddComponent<StorePurchase>());
        Pass(10);
    }
    static Popup::PopupBase& OpenPopup() {
        return Popup::PopupManager::GetInstance().ShowPopup(Zuzivaz::PopupPiggyBankOverviewBase::GetPopupForStatus(),
                                                            Popup::OpenFlags::None, {});
    }
    static std::string GetPopup() { return Popup::PopupManager::GetInstance().GetCurrentPopupName(); }
    static int GetSaved() { return GetPlayer().GetConsumables().GetPiggyBankGold(); }
    static void Save(int gold) { GetPlayer().GetConsumables().SetPiggyBankGold(gold); }

    Engine::Handle<PiggyBankManager> bank;
    int full = 0;   // the gold in a full piggy bank
};

}  // namespace

TEST_F(PiggyBankTest, StatusFollowsTheSavedGold) {
    EXPECT_EQ(bank->GetCurrentStatus(), Status::Locked);
    int changes = 0;
    bank->statusChange.Add([&] { ++changes; });
    Learn();
    EXPECT_EQ(bank->GetCurrentStatus(), Status::NotPurchasable);
    const int least = GetRules().minGoldPurchase;
    const std::pair<int, Status> steps[] = {{least - 1, Status::NotPurchasable}, {least, Status::Purchasable},
                                            {full - 1, Status::Purchasable}, {full + 100, Status::Full}};
    for (const auto& [gold, status] : steps) {
        Save(gold);
        EXPECT_EQ(bank->GetCurrentStatus(), status) << gold;
    }
    EXPECT_EQ(changes, 3);
    GetPlayer().SaveNow();
    Restart();
    EXPECT_EQ(bank->GetCurrentStatus(), Status::Full);
}

TEST_F(PiggyBankTest, SaleWaitsForTheBackendAtTheStartOfTheGame) {
    Engine::World::Reset();
    Services::Install();
    DataFramework::GetInstance()->Init();
    Pass(5);   // too short for an answer
    Learn();
    Save(1000);
    BeginSale(50);
    EXPECT_EQ(DataFramework::Get<PiggyBankManager>()->GetPurchaseGold(), 1000);
}

TEST_F(PiggyBankTest, SaleAddsExtraGold) {
    Save(1000);
    BeginSale(50);
    EXPECT_EQ(bank->GetPurchaseGold(), 1000) << "there is no sale before the tutorial";
    Learn();
    EXPECT_EQ(bank->GetPurchaseGold(), 1500);
    for (const bool hasFocus : {false, true}) Engine::World::Get().SetFocus(hasFocus);
    EXPECT_EQ(bank->GetPurchaseGold(), 1500) << "the player has come back, and the backend hasn't answered yet";
    const int before = GetGold();
    Buy();
    EXPECT_EQ(GetGold() - before, 1500);
    EXPECT_EQ(GetSaved(), 0);
    EXPECT_EQ(GetPopup(), "GiftEffectPiggyBank");
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Gold), 1500) << "all gold must be held back for the animation";
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const auto close = popups.GetCurrentPopup()->GetObject().Find("CloseButton")->GetComponent<Engine::Button>();
    EXPECT_TRUE(StepUntil([&] { return close->GetInteractable(); }));
    std::string amounts;
    for (const auto& box : popups.GetCurrentPopup()->GetComponentsInChildren<GiftBox>()) {
        amounts += fmt::format("{} ", box->FindCounter(GoodType::Gold)->GetAmount());
    }
    EXPECT_EQ(amounts, "1000 500 ");
    popups.ClosePopup();
    EXPECT_TRUE(StepUntil([&] { return popups.IsClear() && !popups.IsAnimating(); }));

    Save(1000);
    Engine::Clock::Advance(3601);
    EXPECT_EQ(bank->GetPurchaseGold(), 1000) << "the sale is over";
    BeginSale(0);
    EXPECT_EQ(bank->GetPurchaseGold(), 1000);
}

// If a sale ends while the popup is open, the first tap only updates the shown amount. The player can then decide whether
// to buy.
TEST_F(PiggyBankTest, PopupThatWasOpenOvernightSellsWhatItShows) {
    Learn();
    Save(GetRules().minGoldPurchase);
    BeginSale(50);
    auto& popup = OpenPopup();
    Pass(60);
    const Engine::SceneObject& mark = *popup.GetObject().Find("Panel/Sale");
    EXPECT_TRUE(mark.IsActive());
    Engine::Clock::Advance(10 * 3600);
    const auto button = popup.GetObject().Find("Panel/Break")->GetComponent<Engine::Button>();
    button->clicked();
    Pass(5);
    EXPECT_EQ(GetGold(), 0);
    EXPECT_FALSE(mark.IsActive());
    button->clicked();
    Pass(5);
    EXPECT_EQ(GetGold(), GetRules().minGoldPurchase);
}

// The popup shows the smaller amount at once. But a player who wants to buy in the last moment of the sale can't stop any more.
TEST_F(PiggyBankTest, TapAtTheEndOfASaleBuysNothing) {
    Learn();
    Save(GetRules().minGoldPurchase);
    BeginSale(50);
    auto& popup = OpenPopup();
    Play::For(2);
    Engine::Clock::Advance(3600);
    Play::For(0);   // a single frame
    EXPECT_FALSE(popup.GetObject().Find("Panel/Sale")->IsActive());
    for (const int gold : {0, GetRules().minGoldPurchase}) {
        Play::Tap("PopupPiggyBankOverviewInProgress/Panel/Break");
        Play::For(2);
        EXPECT_EQ(GetGold(), gold);
    }
}

// Each payment must grant its gold exactly once, whatever the store answers and when. Gold that is saved after
// the payment has arrived must stay in the bank.
TEST_F(PiggyBankTest, EachPaymentGrantsItsGoldOnce) {
    const struct { const char* name; StoreTroubles troubles; int gold, goldLater; } cases[] = {
        {"paid", {.answerAfter = 0}, 1500, 0},
        {"reported twice", {.answerAfter = 0, .isReportedTwice = true}, 1500, 0},
        {"paid after the timeout", {.answerAfter = 40}, 1650, 0},
        {"not reported at once", {.answerAfter = 0, .isReportLost = true}, 0, 1650},
        {"pending until another day", {.answerAfter = 0, .isPaymentOpen = true}, 0, 1650},
        {"cancelled", {.answerAfter = 0, .refusal = PurchaseFailureReason::UserCancelled}, 0, 0},
    };
    Learn();
    for (const auto& [name, troubles, gold, goldLater] : cases) {
        SCOPED_TRACE(name);
        const int before = GetGold();
        Save(1000);
        BeginSale(50);
        StoreTroubles::Get() = troubles;
        Buy();
        Save(GetSaved() + 100);
        Engine::Clock::Advance(40);
        Pass(10);
        EXPECT_EQ(GetGold() - before, gold);
        Restart();
        EXPECT_EQ(GetGold() - before, gold + goldLater);
        EXPECT_EQ(GetSaved(), gold == 1500 ? 100 : gold + goldLater == 0 ? 1100 : 0);
    }
}

TEST_F(PiggyBankTest, OrderDecidesWhetherAPurchaseBreaksTheBank) {
    Save(1000);
    StoreTroubles::Get().answerAfter = 1;
    Buy();
    GetConfiguration().ui.piggyBank.productId = "goldTier5";
    handler->BuyProductID("goldTier5");
    Pass(100);
    EXPECT_EQ(GetGold(), 1000 + tier5);
    EXPECT_EQ(GetSaved(), 0);
}

TEST_F(PiggyBankTest, ShakingEmptiesTheBankForAFewCoins) {
    Save(full - 1);
    EXPECT_FALSE(bank->CanShake());
    Save(full);
    GetPlayer().GetSettings().SetPiggyGiftsAfterFullGiven(5);
    StoreTroubles::Get().isPaymentOpen = true;
    Buy();
    EXPECT_TRUE(bank->CanShake());
    bank->Shake();
    const int coins = GetRules().coinsShakeReward;
    EXPECT_EQ(GetGold(), coins);
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Gold), coins)
        << "the counter must not show the gold before its animation";
    EXPECT_EQ(GetSaved(), 0);
    EXPECT_EQ(GetPlayer().GetSettings().GetPiggyGiftsAfterFullGiven(), 0);
    Restart();
    EXPECT_EQ(GetGold(), coins + full) << "the player has paid for the gold that was in the bank";
}

// The bank is emptied when the video ends. The popup then stays open while the pig shakes.
TEST_F(PiggyBankTest, PopupKeepsItsAmountWhileThePigShakes) {
    Save(full);
    const auto& popup = OpenPopup();
    Play::Until([] { return Play::IsShown("Ways/Shake/Button") && !Popup::PopupManager::IsAnimating(); });
    Play::Tap("Ways/Shake/Button");
    Play::Until([] { return Play::IsShown("AdScreen/Close"); });
    Play::For(15);
    Play::Tap("AdScreen/Close");
    EXPECT_EQ(GetSaved(), 0);
    const auto& amount = popup.GetObject().Find("Panel/Ways/Break/Reward/Text")->GetComponent<Engine::Text>();
    const std::string shown = fmt::to_string(full);
    Play::Until([&] { return amount->GetText() != shown || !popup.GetObject().IsActive(); });
    EXPECT_EQ(amount->GetText(), shown);
}

}  // namespace Corvex
