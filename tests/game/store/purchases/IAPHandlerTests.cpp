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
#include "services/partners/SimulatedTrackers.h"

namespace Corvex {
namespace {

using enum PurchaseFailureReason;
using Death = StoreTroubles::Death;

class PurchaseTest : public StoreTest {
protected:
    PurchaseTest() { Start(); }

    void OrderAsBefore(const char* bundleId) {   // orders like older versions of the game, which didn't save the promised goods
        handler->BuyProductID(bundleId);
        GetPlayer().GetSettings().GetPendingPurchases()[bundleId].GetPromised().Reset();
    }
};

}  // namespace

TEST_F(PurchaseTest, PurchaseIsGrantedOnceAndConfirmed) {
    StoreTroubles::Get().isReportedTwice = true;
    EXPECT_EQ(handler->GetProductMeta("goldTier5")->localizedPriceString, "$4.99");
    std::string complaints;
    const int listener = Engine::Log::AddListener([&](const std::string& message, const auto&, auto) {
        if (message.find("PendingPurchaseError") != message.npos) complaints += message;
    });
    Buy("goldTier5");
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(complaints, "");
    EXPECT_EQ(GetGold(), tier5);
    EXPECT_EQ(results, "+goldTier5 ");
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
    EXPECT_TRUE(GetPlayer().GetSettings().GetIsPayer());
    EXPECT_FALSE(GetPlayer().GetSettings().GetPendingPurchases()["goldTier5"].IsModified());
    Start();
    EXPECT_EQ(GetGold(), tier5);
}

TEST_F(PurchaseTest, PaidGoodsAreNotCapped) {
    GetConfiguration().ui.consumablesCaps[GoodType::PowerUpHint] = 1;
    UserConsumables& owned = GetPlayer().GetConsumables();
    const auto buyForGold = [](const char* bundle) {
        const auto offer = GoldOffer::Find(GetConfiguration().GetBundleById(bundle));
        Pass(20);   // the player needs time to notice the price
        DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(*offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp);
    };
    const auto buyOnOtherPhone = [&](const char* bundle) {
        const PaidGoods::Purchase purchase{.transactionId = bundle, .goods = *GetConfiguration().GetBundleById(bundle)};
        GetPlayer().GetSettings().GetPaidGoods().GrantMissing({purchase}, 0, owned, GetPlayer().GetSettings());
    };
    const std::tuple<const char*, std::function<void(const char*)>> cases[] = {
        {"hint3", buyForGold}, {"harborPackTier3", [this](const char* bundle) { Buy(bundle); }},
        {"harborPackTier3", buyOnOtherPhone}};
    for (const auto& [bundle, buy] : cases) {
        owned.SetGold(1000);
        owned.GetGoodSetting(GoodType::PowerUpHint)->SetValue(5);
        buy(bundle);
        EXPECT_EQ(owned.GetPowerUpAmount(Zuzivaz::SpecialType::Hint), 5 + GetGoodsIn(bundle)[GoodType::PowerUpHint]) << bundle;
    }
}

// How the store answers, and what must happen: what the player is told, how many packs of gold they get on the same day, whether
// the game remembers the purchase, how many purchases the game hasn't confirmed yet, and how many packs arrive at the next start.
struct Outcome {
    const char* name;
    StoreTroubles troubles;
    const char* results;
    int packs;
    bool isPending;
    int openCount, packsLater;
};
const Outcome outcomes[] = {
    {"paid", {}, "+goldTier5 ", 1, false, 0, 0},
    {"paid late", {.answerAfter = 20}, "+goldTier5 ", 1, false, 0, 0},
    {"paid after the timeout", {.answerAfter = 40}, "... +goldTier5 ", 1, false, 0, 0},
    {"reported twice", {.answerAfter = 0, .isReportedTwice = true}, "+goldTier5 ", 1, false, 0, 0},
    {"not reported at once", {.isReportLost = true}, "... ", 0, true, 1, 1},
    {"pending until another day", {.isPaymentOpen = true}, "... ", 0, true, 1, 1},
    {"forged receipt", {.isReceiptForged = true}, "-goldTier5 ", 0, true, 1, 1},
    {"no store", {.refusal = PurchasingUnavailable}, "-goldTier5 ", 0, false, 0, 0},
    {"another purchase is pending", {.refusal = ExistingPurchasePending}, "-goldTier5 ", 0, true, 0, 0},
    {"not for sale", {.refusal = ProductUnavailable}, "-goldTier5 ", 0, false, 0, 0},
    {"invalid signature", {.refusal = SignatureInvalid}, "-goldTier5 ", 0, true, 0, 0},
    {"cancelled", {.refusal = UserCancelled}, "-goldTier5 ", 0, false, 0, 0},
    {"declined", {.refusal = PaymentDeclined}, "-goldTier5 ", 0, false, 0, 0},
    {"duplicate transaction", {.refusal = DuplicateTransaction}, "-goldTier5 ", 0, true, 0, 0},
    {"unknown reason", {.refusal = Unknown}, "-goldTier5 ", 0, true, 0, 0},
};

TEST_F(StoreTest, EachAnswerOfTheStoreGrantsExactlyWhatWasPaid) {
    Engine::Clock::Stop();
    for (const Outcome& outcome : outcomes) {
        SCOPED_TRACE(outcome.name);
        Start();
        handler->purchaseDelayed.Add([this] { results += "... "; });
        UserSettings& settings = GetPlayer().GetSettings();
        settings.GetPendingPurchases()["goldTier5"].Reset();
        settings.GetRejectedPendingPurchases()["goldTier5"].Reset();
        const int before = GetGold();
        results.clear();
        StoreTroubles::Get() = outcome.troubles;
        Buy("goldTier5");
        WaitInTheGame(50);
        EXPECT_EQ(results, outcome.results);
        EXPECT_EQ(GetGold() - before, outcome.packs * tier5);
        EXPECT_EQ(settings.GetPendingPurchases()["goldTier5"].IsModified() ||
                      settings.GetRejectedPendingPurchases()["goldTier5"].IsModified(),
                  outcome.isPending);
        EXPECT_EQ(GetStore().GetOpenCount(), outcome.openCount);
        StoreTroubles::Get() = {};
        Start();
        EXPECT_EQ(GetGold() - before, (outcome.packs + outcome.packsLater) * tier5);
        EXPECT_EQ(GetStore().GetOpenCount(), 0);
    }
    Buy("nothing");
    Buy("goldTier2");   // the failed purchase must not block this one
    EXPECT_TRUE(results.ends_with("-? +goldTier2 "));
}

// The payment is pending, and the store reports it on another day. The player must then get the goods that were promised
// with the order.
TEST_F(PurchaseTest, PendingPaymentKeepsItsPromisedGoodsDespiteFurtherTries) {
    StoreTroubles::Get().isPaymentOpen = true;
    IAPHandler::Order order;
    order.goldValue = 4321;
    handler->BuyProductID("goldTier5", order);
    Pass(5);
    Buy("goldTier5");   // the store refuses this, because the first purchase is pending
    EXPECT_EQ(results, "-goldTier5 ");
    EXPECT_EQ(GetGold(), 0);
    StoreTroubles::Get() = {};
    results.clear();
    Start();
    EXPECT_EQ(GetGold(), 4321);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
}

// Each attempt promises different goods. The game must keep the promise of the attempt that may still be paid.
TEST_F(PurchaseTest, LatestAttemptThatMayBePaidDecidesAboutTheGoods) {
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

TEST_F(PurchaseTest, PaidPurchaseIsGrantedWithAChangedConfiguration) {
    auto& bundles = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->bundles;
    handler->BuyProductID("goldTier5");
    for (Bundle& bundle : bundles) {
        if (bundle.id == "goldTier5") bundle.id = "newTier5", bundle.Set(GoodType::Gold, 1);
    }
    std::erase_if(GetConfiguration().products, [](const Product& product) { return product.id == "goldTier5"; });
    Pass(5);
    EXPECT_EQ(GetGold(), tier5) << "the player must get the promised gold";
    EXPECT_TRUE(GetPlayer().GetSettings().GetIsPayer()) << "paying players must see no ads";
    EXPECT_EQ(GetStore().GetOpenCount(), 0);

    // The game doesn't know the product any more. So the purchase stays open until the product is back.
    OrderAsBefore("goldTier2");
    for (Bundle& bundle : bundles) {
        if (bundle.productId == "goldTier2") bundle.id = bundle.productId = "gone";
    }
    Pass(5);
    EXPECT_EQ(GetGold(), tier5);
    EXPECT_EQ(GetStore().GetOpenCount(), 1);
    Start();
    EXPECT_EQ(GetGold(), tier5 + tier2);
}

TEST_F(PurchaseTest, NewConfigurationAddsProductsToTheStore) {
    handler->BuyProductID("goldTier2");   // this purchase is still under way when the configuration changes
    auto& products = GetConfiguration().products;
    products.push_back(*std::ranges::find(products, "goldTier5", &Product::id));
    products.back().id = "new";
    EXPECT_FALSE(handler->GetProduct("new"));
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    Pass(5);
    EXPECT_TRUE(handler->GetProduct("new"));
    EXPECT_EQ(results, "+goldTier2 ");
}

TEST_F(PurchaseTest, BonusBundlesAreGrantedWithThePurchase) {
    IAPHandler::Order order;
    order.bonusBundleIds = {"goldTier2"};
    order.offerId = 7;
    handler->BuyProductID("goldTier5", order);
    Start();   // the payment arrives after a restart
    EXPECT_EQ(GetGold(), tier5 + tier2);
    EXPECT_EQ(GetPlayer().GetSettings().GetOffers().GetBy(7, 1).GetTimesPurchased(), 1);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
}

TEST_F(PurchaseTest, FailureMessageIsOnlyShownIfNothingCanHaveBeenPaid) {
    StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const std::pair<PurchaseFailureReason, const char*> cases[] = {
        {UserCancelled, "pu_saleResult_Fail"}, {PaymentDeclined, "pu_saleResult_Fail"}, {Unknown, "pu_saleResult_Open"},
        {UserCancelled, "pu_saleResult_Open"},   // the previous attempt may still be paid
    };
    for (const auto& [refusal, text] : cases) {
        StoreTroubles::Get() = {.answerAfter = 0, .refusal = refusal};
        screen.BuyProduct("goldTier5");
        ASSERT_TRUE(StepUntil([&] { return popups.GetCurrentPopupName() == "PopupSaleResult"; }));
        const auto shown = popups.GetCurrentPopup()->GetObject().Find("Panel/Text")->GetComponent<Engine::Text>();
        EXPECT_EQ(shown->GetText(), Translate(text)) << Engine::ToName(refusal);
        Pass(60);
        popups.ClosePopup();
        ASSERT_TRUE(StepUntil([&] { return popups.IsClear(); }));
    }
}

// After a week without news, the game no longer expects the payment, unless the store says that it is still pending.
TEST_F(PurchaseTest, PaymentIsExpectedAsLongAsTheStoreReportsIt) {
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

// The product is removed while the player is asked to pay. When the purchase fails, only the screen that ordered it must
// stop waiting.
TEST_F(PurchaseTest, FailedPurchaseOfARemovedProductUnblocksItsScreen) {
    for (const auto& [refusal, mayBePaid] : {std::pair(UserCancelled, false), {Unknown, true}}) {
        SCOPED_TRACE(Engine::ToName(refusal));
        Start();
        StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
        StorePurchase& other = Engine::SceneObject::Create("Other").AddComponent<StorePurchase>();
        StoreTroubles::Get().refusal = refusal;
        screen.BuyProduct("goldTier5");
        StoreTroubles::Get().answerAfter = 10;
        other.BuyProduct("goldTier2");
        for (Bundle& bundle : GetConfiguration().bundles) {
            if (bundle.id == "goldTier5") bundle.id = bundle.productId = "gone";
        }
        std::erase_if(GetConfiguration().products, [](const Product& product) { return product.id == "goldTier5"; });
        Pass(5);
        EXPECT_FALSE(screen.IsWaiting());
        EXPECT_TRUE(other.IsWaiting());
        EXPECT_EQ(handler->MayBePaid("goldTier5"), mayBePaid);
    }
    results.clear();
    IStore::instance->refused({.productId = "neverOrdered", .reason = UserCancelled});
    EXPECT_EQ(results, "");
}

TEST_F(PurchaseTest, ForgedReceiptGrantsNothing) {
    StoreTroubles::Get().isReceiptForged = true;
    Buy("goldTier5");
    EXPECT_EQ(results, "-goldTier5 ");
    EXPECT_EQ(GetGold(), 0);
    StoreTroubles::Get() = {};
    Start();   // after the restart, the store reports that the purchase was paid
    EXPECT_EQ(GetGold(), tier5);
}

TEST_F(PurchaseTest, OnlyGenuineReceiptsGrantGoods) {
    IStore::Report genuine;
    IStore::instance->purchased.Add([&](const IStore::Report& report) { genuine = report; });
    Buy("goldTier5");
    EXPECT_EQ(GetGold(), tier5);
    std::vector<IStore::Report> others(5, genuine);
    others[0].transactionId = "another";                     // the receipt belongs to a different transaction
    others[1].productId = "goldTier100";
    others[2].receipt.resize(others[2].receipt.size() / 2);
    others[3].signature.clear();
    others[4].receipt = "null";
    for (const IStore::Report& report : others) IStore::instance->purchased(report);
    Pass(5);
    EXPECT_EQ(GetGold(), tier5);
    EXPECT_EQ(GetStore().GetOpenCount(), 0);
}

TEST_F(PurchaseTest, TwoSimultaneousPurchasesAreBothGranted) {
    handler->BuyProductID("goldTier2");
    Buy("goldTier5");
    EXPECT_EQ(GetGold(), tier2 + tier5);
    EXPECT_EQ(results, "+goldTier2 +goldTier5 ");
    EXPECT_FALSE(Popup::PopupManager::GetInstance().HasOpenPopup()) << "only purchases from another day are announced by a popup";
}

// The built-in store only makes test purchases, which aren't reported as sales. So this test sends the event itself.
TEST_F(PurchaseTest, AnalyticsDistinguishLargeAndSmallPurchases) {
    using namespace AnalyticsDataDispatching;
    auto& firebase = dynamic_cast<Services::Firebase&>(*IFirebase::instance);
    for (const auto& [product, size] : {std::pair("goldTier5", "Low"), {"storeGold1000", "Low"}, {"goldTier20", "High"}}) {
        const auto cents = std::llround(handler->GetProductMeta(product)->localizedPrice * 100);
        AnalyticsIAPData purchase;
        DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencySucceeded(purchase.SetItemPrice(Decimal{cents, 2}));
        const Services::SimulatedTracker::Call event{fmt::format("{}ValuePurchase", size)};
        EXPECT_TRUE(StepUntil([&] { return std::ranges::find(firebase.calls, event) != firebase.calls.end(); })) << product;
        firebase.calls.clear();
    }
}

TEST_F(PurchaseTest, MissingAnswerOfTheStoreTimesOut) {
    int unanswered = 0;
    handler->purchaseDelayed.Add([&] { ++unanswered; });
    StoreTroubles::Get().isReportLost = true;
    Buy("goldTier5");
    EXPECT_EQ(unanswered, 0);
    Engine::Clock::Stop();
    WaitInTheGame(IAPHandler::WaitTimeUntilReportingError);
    EXPECT_EQ(unanswered, 1);
    EXPECT_EQ(results, "");
    StoreTroubles::Get() = {};
    Start();
    EXPECT_EQ(GetGold(), tier5);
}

TEST_F(PurchaseTest, RepeatedReportOfAnOlderPaymentKeepsTheTimeoutOfANewPurchase) {
    IStore::Report older;
    IStore::instance->purchased.Add([&](const IStore::Report& report) { older = report; });
    Buy("goldTier5");
    StoreTroubles::Get().isPaymentOpen = true;
    StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
    screen.BuyProduct("goldTier5");
    IStore::instance->purchased(IStore::Report(older));
    EXPECT_TRUE(screen.IsWaiting());
    WaitInTheGame(IAPHandler::WaitTimeUntilReportingError + 1);
    EXPECT_FALSE(screen.IsWaiting());
    EXPECT_EQ(GetGold(), tier5);
}

// A payment can take a while, for example because the player has to type in a card number. The player must still see the
// gift as usual.
TEST_F(PurchaseTest, SlowPaymentStillShowsItsGift) {
    // Time passes while the store covers the game, or while the game runs.
    const std::function<void(double)> ways[] = {Engine::Clock::Advance, WaitInTheGame};
    for (const auto& wait : ways) {
        Start();
        Engine::Clock::Stop();
        EmptyMap::Show();
        StoreTroubles::Get().answerAfter = 90;
        StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
        screen.BuyProduct("goldTier5");
        wait(100);
        Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
        // This popup says that the payment is still under way.
        if (popups.GetCurrentPopupName() == "PopupSaleResult") popups.ClosePopup();
        EXPECT_TRUE(StepUntil([&] { return popups.GetCurrentPopupName() == "GiftEffect"; }));
        EXPECT_FALSE(popups.GetShowSpinner());
        popups.ClearAllStack();
        EXPECT_TRUE(StepUntil([&] { return popups.IsClear() && !popups.IsAnimating(); }));
    }
    EXPECT_EQ(GetGold(), 2 * tier5);
}

// On the map, the gold counter includes the purchased gold when the gift box opens. Inside another popup, the player needs the gold
// at once, so the counter includes it immediately.
TEST_F(PurchaseTest, LatePurchaseIsAvailableAtOnceInsideOtherPopups) {
    EmptyMap::Show();
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const auto getHeld = [] { return GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Gold); };
    for (const bool isElsewhere : {false, true}) {
        StoreTroubles::Get().answerAfter = 40;
        handler->BuyProductID("goldTier5");
        WaitInTheGame(35);
        if (isElsewhere) Zuzivaz::ShowNotice("the shop");
        ASSERT_TRUE(StepUntil([this, gold = GetGold()] { return GetGold() == gold + tier5; }));
        Pass(5);
        EXPECT_EQ(getHeld(), isElsewhere ? 0 : tier5);
        if (isElsewhere) popups.ClosePopup();
        ASSERT_TRUE(StepUntil([&] { return popups.GetCurrentPopupName() == "GiftEffect"; }));
        popups.ClearAllStack();
        EXPECT_TRUE(StepUntil([&] { return popups.IsClear() && !popups.IsAnimating() && getHeld() == 0; }));
    }
}

TEST_F(StoreTest, StoreIsInitializedAgainWithTheNextConfiguration) {
    Engine::World::Reset();
    Services::Install();
    StoreTroubles::Get().neverStarts = true;
    DataFramework::GetInstance()->Init();
    const auto loader = DataFramework::Get<GameConfigLoader>();
    ASSERT_TRUE(StepUntil([&] { return loader->GetServerConfigurationsReceived(); }));
    StoreTroubles::Get() = {};
    Engine::Clock::Stop();
    loader->serverConfigurationsLoaded();
    EXPECT_TRUE(StepUntil([] { return IAPHandler::IsInitialized(); }));
}

// The extra life can only be bought once. Players who don't have it on a new phone get it again without paying.
TEST_F(PurchaseTest, ExtraLifeIsRestoredWithoutPayingAgain) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const int lives = consumables.GetMaxHearts();
    for (int i = 0; i < 2; ++i) {
        consumables.SetHasFirstAdditionalHeart(false);
        Buy("extraHeart");
        EXPECT_EQ(consumables.GetHearts(), lives + 1);
    }
    EXPECT_EQ(results, "+extraHeart +extraHeart ");
    EXPECT_EQ(GetStore().GetPaidCounts().at("extraHeart"), 1);
    handler->RestoreTransactions();   // has no effect, because the player has the extra life
    Pass(5);
    EXPECT_EQ(consumables.GetHearts(), lives + 1);
}

TEST_F(PurchaseTest, ExtraLifeIsAnnouncedByAMessage) {   // gift boxes can't contain an extra life
    StorePurchase& screen = Engine::SceneObject::Create("Screen").AddComponent<StorePurchase>();
    screen.BuyProduct("extraHeart");
    EXPECT_TRUE(StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupSaleResult"; }));
}

// Buys from an offer while many things go wrong. The game is killed at the worst moments and at random ones, and restarted until
// the store has no open purchases. Then the player must have everything that they have paid for.
class KilledBuyerTest : public StoreTest, public testing::WithParamInterface<Named<ProgressSaveMethod>> {
protected:
    static constexpr int offerId = 7, stock = 10000;
    const std::pair<const char*, int> packs[2] = {{"goldTier2", tier2}, {"goldTier5", tier5}};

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
        StoreTroubles::Get().isDeclinedThen = chance() % 2;   // open payments are declined in half of the runs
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

    // Runs `play` in a child process. If `killedAfter` isn't 0, the process is killed after that many milliseconds.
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

TEST_P(KilledBuyerTest, KilledBuyersGetEverythingTheyHavePaidFor) {
    for (const Death death : {Death::AfterPayment, Death::BeforeConfirmation, Death::AfterConfirmation, Death::None}) {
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
