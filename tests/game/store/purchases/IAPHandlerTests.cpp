#include "game/store/purchases/IAPHandler.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Named.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/GoldOffer.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/store/purchases/StoreTest.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/words/TileTypes.h"
#include "services/partners/Measurers.h"

namespace Corvex {
namespace {

using enum PurchaseFailureReason;
using Death = StoreTroubles::Death;

class PurchaseTest : public StoreTest {
protected:
    PurchaseTest() { Start(); }

    void OrderAsBefore(const char* bundleId) {   // older games noted no goods
        handler->BuyProductID(bundleId);
        GetPlayer().GetSettings().GetPendingPurchases()[bundleId].GetPromised().Reset();
    }
};

}  // namespace

TEST_F(PurchaseTest, WhatIsPaidArrivesOnceAndIsConfirmed) {
    StoreTroubles::Get().isReportedTwice = true;
    EXPECT_EQ(handler->GetProductMeta("goldTier5")->localizedPriceString, "$4.99");
    std::string complaints;
    const int listener = Engine::Log::AddListener([&](const std::string& message, const auto&, auto) {
        if (message.find("PendingPurchaseError") != message.npos) complaints += message;
    });
    Buy("goldTier5");
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(complaints, "");
    EXPECT_EQ(GetGold(), 2500);
    EXPECT_EQ(told, "+goldTier5 ");
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
    EXPECT_TRUE(GetPlayer().GetSettings().GetIsPayer());
    EXPECT_FALSE(GetPlayer().GetSettings().GetPendingPurchases()["goldTier5"].IsModified());
    Start();
    EXPECT_EQ(GetGold(), 2500);
}

TEST_F(PurchaseTest, ACapKeepsNothingAwayThatIsPaidFor) {
    GetConfiguration().ui.consumablesCaps[GoodType::PowerUpHint] = 1;
    UserConsumables& owned = GetPlayer().GetConsumables();
    const auto buyForGold = [](const char* bundle) {
        const auto offer = GoldOffer::Find(GetConfiguration().GetBundleById(bundle));
        DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(*offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp);
    };
    const auto buyOnOtherPhone = [&](const char* bundle) {
        const PaidGoods::Purchase purchase{.transactionId = bundle, .goods = *GetConfiguration().GetBundleById(bundle)};
        GetPlayer().GetSettings().GetPaidGoods().GrantMissing({purchase}, 0, owned, GetPlayer().GetSettings());
    };
    const std::tuple<const char*, std::function<void(const char*)>> cases[] = {
        {"hint3", buyForGold}, {"harborPackTier3", [this](const char* bundle) { Buy(bundle); }}, {"harborPackTier3", buyOnOtherPhone}};
    for (const auto& [bundle, buy] : cases) {
        owned.SetGold(1000);
        owned.GetGoodSetting(GoodType::PowerUpHint)->SetValue(5);
        buy(bundle);
        EXPECT_EQ(owned.GetPowerUpAmount(Zuzivaz::SpecialType::Hint), 5 + 3) << bundle;
    }
}

// Whatever the store answers: what the player is told and has on that day, whether his purchase stays noted and open, and what
// arrives at the next start.
struct Outcome {
    const char* name;
    StoreTroubles troubles;
    const char* told;
    int gold;
    bool isNoted;
    int openCount, goldLater;
};
const Outcome outcomes[] = {
    {"paid", {}, "+goldTier5 ", 2500, false, 0, 0},
    {"paid late", {.answerAfter = 20}, "+goldTier5 ", 2500, false, 0, 0},
    {"paid when nobody waits any more", {.answerAfter = 40}, "... +goldTier5 ", 2500, false, 0, 0},
    {"told twice", {.answerAfter = 0, .isReportedTwice = true}, "+goldTier5 ", 2500, false, 0, 0},
    {"silent", {.isReportLost = true}, "... ", 0, true, 1, 2500},
    {"open until another day", {.isPaymentOpen = true}, "... ", 0, true, 1, 2500},
    {"forged", {.isReceiptForged = true}, "-goldTier5 ", 0, true, 1, 2500},
    {"no store", {.refusal = PurchasingUnavailable}, "-goldTier5 ", 0, false, 0, 0},
    {"another is open", {.refusal = ExistingPurchasePending}, "-goldTier5 ", 0, true, 0, 0},
    {"not for sale", {.refusal = ProductUnavailable}, "-goldTier5 ", 0, false, 0, 0},
    {"a wrong signature", {.refusal = SignatureInvalid}, "-goldTier5 ", 0, true, 0, 0},
    {"cancelled", {.refusal = UserCancelled}, "-goldTier5 ", 0, false, 0, 0},
    {"declined", {.refusal = PaymentDeclined}, "-goldTier5 ", 0, false, 0, 0},
    {"bought before", {.refusal = DuplicateTransaction}, "-goldTier5 ", 0, true, 0, 0},
    {"nobody knows why", {.refusal = Unknown}, "-goldTier5 ", 0, true, 0, 0},
};

TEST_F(StoreTest, EachAnswerEndsAsItShould) {
    Engine::Clock::Stop();
    for (const Outcome& outcome : outcomes) {
        SCOPED_TRACE(outcome.name);
        Start();
        handler->purchaseUnanswered.Add([this] { told += "... "; });
        UserSettings& settings = GetPlayer().GetSettings();
        settings.GetPendingPurchases()["goldTier5"].Reset();
        settings.GetRejectedPendingPurchases()["goldTier5"].Reset();
        const int before = GetGold();
        told.clear();
        StoreTroubles::Get() = outcome.troubles;
        Buy("goldTier5");
        WaitInTheGame(50);
        EXPECT_EQ(told, outcome.told);
        EXPECT_EQ(GetGold() - before, outcome.gold);
        EXPECT_EQ(settings.GetPendingPurchases()["goldTier5"].IsModified() ||
                      settings.GetRejectedPendingPurchases()["goldTier5"].IsModified(),
                  outcome.isNoted);
        EXPECT_EQ(GetStore().GetOpenCount(), outcome.openCount);
        StoreTroubles::Get() = {};
        Start();
        EXPECT_EQ(GetGold() - before, outcome.gold + outcome.goldLater);
        EXPECT_EQ(GetStore().GetOpenCount(), 0);
    }
    Buy("nothing");
    Buy("goldTier2");   // the way is free
    EXPECT_TRUE(told.ends_with("-? +goldTier2 "));
}

// The money is gone, and the answer comes another day: with the goods that were promised then.
TEST_F(PurchaseTest, AnOpenPaymentKeepsItsPromiseThroughFurtherTries) {
    StoreTroubles::Get().isPaymentOpen = true;
    IAPHandler::Order order;
    order.goldValue = 4321;
    handler->BuyProductID("goldTier5", order);
    Pass(5);
    Buy("goldTier5");   // which the store refuses, since the first is open
    EXPECT_EQ(told, "-goldTier5 ");
    EXPECT_EQ(GetGold(), 0);
    StoreTroubles::Get() = {};
    told.clear();
    Start();
    EXPECT_EQ(GetGold(), 4321);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
}

// Each try promises other goods. Those of the one that may be paid are kept for its payment.
TEST_F(PurchaseTest, TheNoteThatMayBePaidIsKept) {
    const struct { PurchaseFailureReason second; int kept; } cases[] = {
        {Unknown, 2222}, {SignatureInvalid, 2222}, {ExistingPurchasePending, 1111}, {DuplicateTransaction, 1111},
        {UserCancelled, 1111}, {PaymentDeclined, 1111},
    };
    for (const auto& [second, kept] : cases) {
        for (const auto& [refusal, goldValue] : {std::pair(Unknown, 1111), std::pair(second, 2222)}) {
            StoreTroubles::Get().refusal = refusal;
            IAPHandler::Order order;
            order.goldValue = goldValue;
            handler->BuyProductID("goldTier5", order);
            Pass(5);
        }
        EXPECT_EQ(handler->GetPendingPurchase("goldTier5").GetGoldValue(), kept) << Engine::ToName(second);
        StoreTroubles::Get() = {.answerAfter = 0};
        Buy("goldTier5");
    }
}

TEST_F(PurchaseTest, AChangedConfigurationStillPays) {
    auto& bundles = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->bundles;
    handler->BuyProductID("goldTier5");
    for (Bundle& bundle : bundles) {
        if (bundle.id == "goldTier5") bundle.id = "newTier5", bundle.Set(GoodType::Gold, 1);
    }
    std::erase_if(GetConfiguration().products, [](const Product& product) { return product.id == "goldTier5"; });
    Pass(5);
    EXPECT_EQ(GetGold(), 2500) << "as it was promised";
    EXPECT_TRUE(GetPlayer().GetSettings().GetIsPayer()) << "he sees no ads";
    EXPECT_EQ(GetStore().GetOpenCount(), 0);

    // Nothing is known of the product: it stays open until somebody knows.
    OrderAsBefore("goldTier2");
    for (Bundle& bundle : bundles) {
        if (bundle.productId == "goldTier2") bundle.id = bundle.productId = "gone";
    }
    Pass(5);
    EXPECT_EQ(GetGold(), 2500);
    EXPECT_EQ(GetStore().GetOpenCount(), 1);
    Start();
    EXPECT_EQ(GetGold(), 2500 + 900);
}

TEST_F(PurchaseTest, WhatLackedItsGoodsComesWithTheConfigurationThatHasThem) {
    StoreTroubles::Get().isReportedTwice = true;
    OrderAsBefore("goldTier2");
    auto& bundles = GetConfiguration().bundles;
    const auto whole = bundles;
    for (Bundle& bundle : bundles) {
        if (bundle.productId == "goldTier2") bundle.id = bundle.productId = "gone";
    }
    Pass(5);
    EXPECT_EQ(GetGold(), 0);
    bundles = whole;
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    Pass(5);
    EXPECT_EQ(GetGold(), 900);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
    EXPECT_EQ(told, "+goldTier2 ");
}

TEST_F(PurchaseTest, ALaterConfigurationBringsNewProducts) {
    handler->BuyProductID("goldTier2");   // on its way meanwhile
    auto& products = GetConfiguration().products;
    products.push_back(*std::ranges::find(products, "goldTier5", &Product::id));
    products.back().id = "new";
    EXPECT_FALSE(handler->GetProduct("new"));
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    Pass(5);
    EXPECT_TRUE(handler->GetProduct("new"));
    EXPECT_EQ(told, "+goldTier2 ");
}

TEST_F(PurchaseTest, WhatWasOrderedOnTopComesWithIt) {
    IAPHandler::Order order;
    order.bonusBundleIds = {"goldTier2"};
    order.offerId = 7;
    handler->BuyProductID("goldTier5", order);
    Start();   // the payment arrives another day
    EXPECT_EQ(GetGold(), 2500 + 900);
    EXPECT_EQ(GetPlayer().GetSettings().GetOffers().GetBy(7, 1).GetTimesPurchased(), 1);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
}

TEST_F(PurchaseTest, WhoMayHavePaidIsNotToldThatHeHasNot) {
    StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const std::pair<PurchaseFailureReason, const char*> cases[] = {
        {UserCancelled, "pu_saleResult_Fail"}, {PaymentDeclined, "pu_saleResult_Fail"}, {Unknown, "pu_saleResult_Open"},
        {UserCancelled, "pu_saleResult_Open"},   // the try before may still be paid
    };
    for (const auto& [refusal, text] : cases) {
        StoreTroubles::Get() = {.answerAfter = 0, .refusal = refusal};
        screen.BuyIPAProduct("goldTier5");
        ASSERT_TRUE(StepUntil([&] { return popups.GetCurrentPopupName() == "PopupSaleResult"; }));
        const auto shown = popups.GetCurrentPopup()->GetObject().Find("Panel/Text")->GetComponent<Engine::Text>();
        EXPECT_EQ(shown->GetText(), Translate(text)) << Engine::ToName(refusal);
        Pass(60);
        popups.ClosePU();
        ASSERT_TRUE(StepUntil([&] { return popups.IsClear(); }));
    }
}

// Also after a week, and if an earlier game has noted it without a date.
TEST_F(PurchaseTest, AnEarlierPaymentIsOpenWhileTheStoreSaysSo) {
    for (const auto refusal : {ExistingPurchasePending, DuplicateTransaction}) {
        StoreTroubles::Get().refusal = Unknown;
        Buy("goldTier5");
        Engine::Clock::Advance(8 * 24 * 3600);
        EXPECT_FALSE(handler->MayBePaid("goldTier5"));
        StoreTroubles::Get().refusal = refusal;
        Buy("goldTier5");
        EXPECT_TRUE(handler->MayBePaid("goldTier5")) << Engine::ToName(refusal);
    }
}

// He says no to what was withdrawn while he was asked: his screen is free at once, and only his.
TEST_F(PurchaseTest, ARefusalOutlivesItsProduct) {
    for (const auto& [refusal, mayBePaid] : {std::pair(UserCancelled, false), {Unknown, true}}) {
        SCOPED_TRACE(Engine::ToName(refusal));
        Start();
        StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
        StorePurchase& other = Engine::SceneObject::Create("Other").AddComponent<StorePurchase>();
        StoreTroubles::Get().refusal = refusal;
        screen.BuyIPAProduct("goldTier5");
        StoreTroubles::Get().answerAfter = 10;
        other.BuyIPAProduct("goldTier2");
        for (Bundle& bundle : GetConfiguration().bundles) {
            if (bundle.id == "goldTier5") bundle.id = bundle.productId = "gone";
        }
        std::erase_if(GetConfiguration().products, [](const Product& product) { return product.id == "goldTier5"; });
        Pass(5);
        EXPECT_FALSE(screen.IsWaiting());
        EXPECT_TRUE(other.IsWaiting());
        EXPECT_EQ(handler->MayBePaid("goldTier5"), mayBePaid);
    }
    told.clear();
    IStore::instance->refused({.productId = "neverOrdered", .reason = UserCancelled});
    EXPECT_EQ(told, "");
}

TEST_F(PurchaseTest, AForgedReceiptSellsNothing) {
    StoreTroubles::Get().isReceiptForged = true;
    Buy("goldTier5");
    EXPECT_EQ(told, "-goldTier5 ");
    EXPECT_EQ(GetGold(), 0);
    StoreTroubles::Get() = {};
    Start();   // it had been paid after all
    EXPECT_EQ(GetGold(), 2500);
}

TEST_F(PurchaseTest, OnlyTheStoresOwnReceiptSells) {
    IStore::Report genuine;
    IStore::instance->purchased.Add([&](const IStore::Report& report) { genuine = report; });
    Buy("goldTier5");
    EXPECT_EQ(GetGold(), 2500);
    std::vector<IStore::Report> others(5, genuine);
    others[0].transactionId = "another";                     // of that purchase, but not for this one
    others[1].productId = "goldTier100";
    others[2].receipt.resize(others[2].receipt.size() / 2);
    others[3].signature.clear();
    others[4].receipt = "null";
    for (const IStore::Report& report : others) IStore::instance->purchased(report);
    Pass(5);
    EXPECT_EQ(GetGold(), 2500);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
}

TEST_F(PurchaseTest, TwoPurchasesAtOnceBringBoth) {
    handler->BuyProductID("goldTier2");
    Buy("goldTier5");
    EXPECT_EQ(GetGold(), 3400);
    EXPECT_EQ(told, "+goldTier2 +goldTier5 ");
    EXPECT_FALSE(Popup::PopupManager::GetInstance().HasOpenPu()) << "neither comes from another day";
}

// Those of the store within are no sales: they count as tests.
TEST_F(PurchaseTest, ReportsTellLargeOnesFromSmallOnes) {
    using namespace AnalyticsDataDispatching;
    auto& firebase = dynamic_cast<Services::Firebase&>(*IFirebase::instance);
    for (const auto& [product, size] : {std::pair("goldTier5", "Low"), {"storeGold1000", "Low"}, {"goldTier20", "High"}}) {
        const auto cents = std::llround(handler->GetProductMeta(product)->localizedPrice * 100);
        AnalyticsIAPData purchase;
        DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencySucceeded(purchase.SetItemPrice(Decimal{cents, 2}));
        const Services::Measurer::Call event{fmt::format("{}ValuePurchase", size)};
        EXPECT_TRUE(StepUntil([&] { return std::ranges::find(firebase.calls, event) != firebase.calls.end(); })) << product;
        firebase.calls.clear();
    }
}

TEST_F(PurchaseTest, ASilentStoreHoldsNobodyForLong) {
    int unanswered = 0;
    handler->purchaseUnanswered.Add([&] { ++unanswered; });
    StoreTroubles::Get().isReportLost = true;
    Buy("goldTier5");
    EXPECT_EQ(unanswered, 0);
    Engine::Clock::Stop();
    WaitInTheGame(IAPHandler::WaitTimeUntilReportingError);
    EXPECT_EQ(unanswered, 1);
    EXPECT_EQ(told, "");
    StoreTroubles::Get() = {};
    Start();
    EXPECT_EQ(GetGold(), 2500);
}

// Whoever types in his card, or waits for his bank, has bought it all the same: he sees his gift, and nobody speaks of another day.
TEST_F(PurchaseTest, ALatePurchaseIsStillHis) {
    const std::function<void(double)> ways[] = {Engine::Clock::Advance, WaitInTheGame};   // the store covers the game, or not
    for (const auto& wait : ways) {
        Start();
        Engine::Clock::Stop();
        EmptyMap::Show();
        StoreTroubles::Get().answerAfter = 90;
        StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
        screen.BuyIPAProduct("goldTier5");
        wait(100);
        Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
        if (popups.GetCurrentPopupName() == "PopupSaleResult") popups.ClosePU();   // it had told him that it is on its way
        EXPECT_TRUE(StepUntil([&] { return popups.GetCurrentPopupName() == "GiftEffect"; }));
        EXPECT_FALSE(popups.GetShowSpinner());
        popups.ClearAllStack();
        EXPECT_TRUE(StepUntil([&] { return popups.IsClear() && !popups.IsAnimating(); }));
    }
    EXPECT_EQ(GetGold(), 2 * 2500);
}

// On the map he sees it come. Who looks at something else needs it there, and the box that comes later counts nothing twice.
TEST_F(PurchaseTest, ALatePurchaseIsCountedWhereItFindsHim) {
    EmptyMap::Show();
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const auto getHeld = [] { return GetPlayer().GetConsumables().GetGoodOnHold(GoodType::Gold); };
    for (const bool isElsewhere : {false, true}) {
        StoreTroubles::Get().answerAfter = 40;
        handler->BuyProductID("goldTier5");
        WaitInTheGame(35);
        if (isElsewhere) Zuzivaz::ShowNotice("the shop");
        ASSERT_TRUE(StepUntil([gold = GetGold()] { return GetGold() == gold + 2500; }));
        Pass(5);
        EXPECT_EQ(getHeld(), isElsewhere ? 0 : 2500);
        if (isElsewhere) popups.ClosePU();
        ASSERT_TRUE(StepUntil([&] { return popups.GetCurrentPopupName() == "GiftEffect"; }));
        Pass(60);
        EXPECT_EQ(getHeld(), isElsewhere ? 0 : 2500);
        popups.ClearAllStack();
        EXPECT_TRUE(StepUntil([&] { return popups.IsClear() && !popups.IsAnimating() && getHeld() == 0; }));
    }
}

TEST_F(StoreTest, OneThatNeverStartsIsAskedAgainWithTheNextConfiguration) {
    Engine::World::Reset();
    Services::Install();
    StoreTroubles::Get().startsNever = true;
    DataFramework::GetInstance()->Init();
    const auto loader = DataFramework::Get<GameConfigLoader>();
    ASSERT_TRUE(StepUntil([&] { return loader->GetServerConfigurationsReceived(); }));
    StoreTroubles::Get() = {};
    Engine::Clock::Stop();
    Engine::Clock::Advance(61);
    loader->serverConfigurationsLoaded();
    EXPECT_TRUE(StepUntil([] { return IAPHandler::IsInitialized(); }));
}

// It is sold once, and follows the player to his next phone.
TEST_F(PurchaseTest, AnExtraLifeCanBeHadAgain) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const int lives = consumables.GetMaxHearts();
    for (int i = 0; i < 2; ++i) {
        consumables.SetHasFirstAdditionalHeart(false);
        Buy("extraHeart");
        EXPECT_EQ(consumables.GetHearts(), lives + 1);
    }
    EXPECT_EQ(told, "+extraHeart +extraHeart ");
    EXPECT_EQ(GetStore().GetPaidCounts().at("extraHeart"), 1);
    handler->RestoreTransactions();   // he has it
    Pass(5);
    EXPECT_EQ(consumables.GetHearts(), lives + 1);
}

TEST_F(PurchaseTest, AnExtraLifeIsToldInWords) {   // no box can hold it
    StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
    screen.BuyIPAProduct("extraHeart");
    EXPECT_TRUE(StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupSaleResult"; }));
}

// Players buy from an offer while all kinds of things go wrong, are killed at the worst moments and at any, and start again
// until the store has nothing open. Then they have what its book says that they have paid for.
class KilledBuyerTest : public StoreTest, public testing::WithParamInterface<Named<ProgressSaveMethod>> {
protected:
    static constexpr int offerId = 7, stock = 10000;
    static constexpr std::pair<const char*, int> packs[] = {{"goldTier2", 900}, {"goldTier5", 2500}};

    void StartToBuy() {
        Start();
        GetConfiguration().progressSaveMethod = GetParam();
        GetOffer().MakeAvailable();
        for (const auto& [id, gold] : packs) {
            if (!GetOffer().GetBundles().Has(id)) GetOffer().GetBundles()[id].stock.SetValue(stock);
        }
    }
    static OfferSetting& GetOffer() { return GetPlayer().GetSettings().GetOffers().GetBy(offerId, 1); }
    void BuyFromOffer(const char* bundleId) {
        IAPHandler::Order order;
        order.offerId = offerId;
        handler->BuyProductID(bundleId, order);
        Pass(2);
    }
    void BuyWhateverHappens() {
        std::mt19937 chance(std::random_device{}());
        StoreTroubles::Get().isDeclinedThen = chance() % 2;   // what was open
        StartToBuy();
        while (true) {
            StoreTroubles& troubles = StoreTroubles::Get() = {.answerAfter = 0};
            switch (chance() % 8) {
                case 0: troubles.refusal = static_cast<PurchaseFailureReason>(chance() % 8); break;
                case 1: troubles.isPaymentOpen = true; break;
                case 2: troubles.isReportLost = true; break;
                case 3: troubles.isReportedTwice = true; break;
                case 4: troubles.isReceiptForged = true; break;
                default: break;
            }
            BuyFromOffer(packs[chance() % 2].first);
        }
    }

    // Another process, which may be killed after so many milliseconds.
    static bool Run(const std::function<void()>& play, int killedAfter = 0) {
        const pid_t child = fork();
        if (child == 0) {
            play();
            _exit(0);
        }
        if (killedAfter > 0) {
            usleep(killedAfter * 1000);
            kill(child, SIGKILL);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WIFEXITED(status) && WEXITSTATUS(status) == 0;
    }
};
INSTANTIATE_TEST_SUITE_P(SavedIn, KilledBuyerTest,
                         testing::Values(ProgressSaveMethod::KeyValueStore, ProgressSaveMethod::EncryptedJsonFile));

TEST_P(KilledBuyerTest, HasWhatHeHasPaidFor) {
    for (const Death death : {Death::OncePaid, Death::WhenAskedToConfirm, Death::OnceConfirmed, Death::None}) {
        Run([&] {
            StartToBuy();
            StoreTroubles::Get().death = death;
            BuyFromOffer("goldTier2");
        });
    }
    for (int i = 0; i < 8; ++i) Run([this] { BuyWhateverHappens(); }, 300 + 60 * i);
    EXPECT_TRUE(Run([this] {
        StartToBuy();
        int payments = 0, gold = 0;
        bool isRight = GetStore().GetOpenCount() == 0;
        for (const auto& [id, amount] : packs) {
            const auto counts = GetStore().GetPaidCounts();
            const int paid = counts.contains(id) ? counts.at(id) : 0;
            payments += paid;
            gold += paid * amount;
            isRight &= GetOffer().GetBundles()[id].stock.GetValue() == stock - paid;
        }
        if (!isRight || payments < 3 || GetGold() != gold) _exit(1);
    }));
}

}  // namespace Corvex
