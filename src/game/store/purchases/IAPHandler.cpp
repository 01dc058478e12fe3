#include "game/store/purchases/IAPHandler.h"

#include <algorithm>
#include <utility>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/core/Signature.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/foundation/logging/Logger.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IOfferSales.h"
#include "game/store/purchases/PopupSaleResult.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using Engine::Clock;
using Popup::OpenFlags;
using Popup::PopupManager;
using LogCode = Logger::LogCode;

REGISTER_COMPONENT(IAPHandler)
REGISTER_COMPONENT(InitializeEngineServices)

bool IAPHandler::isInitialized = false;

namespace {

// The key for the signatures of the store's receipts.
const std::string& GetPublicKey() {
    static const std::string key = [] {
        const std::string text = Engine::Resources::ReadText("settings/store.json").value_or("{}");
        return Engine::Json::parse(text, nullptr, true, /*ignore_comments=*/true).value("publicKey", "");
    }();
    return key;
}

bool HasNoGoods(Bundle bundle) {
    bundle.id = bundle.productId = "";
    return bundle.IsEmpty() && !bundle.grantCityCollectables && !bundle.grantGateCollectables;
}

// Returns true if the purchase opens the piggy bank. Only orders for the piggy bank have a gold value. If the order wasn't saved,
// compares the product's ID instead. That is less reliable, because a new configuration can change the piggy bank's product.
bool IsForPiggyBank(const std::string& productId, const PendingPurchaseSetting& pending) {
    const bool isNoted = pending.GetProductId() == productId;
    return isNoted ? pending.GetGoldValue() > 0 : productId == GetConfiguration().ui.piggyBank.productId;
}

// Returns the price of a product, rounded up to whole dollars. It is 0 if the product was removed from the configuration.
int GetPriceTier(const std::string& productId) {
    const Product* product = GetConfiguration().GetProductById(productId);
    return product ? product->price.tier : 0;
}

// Gives the player goods that they have paid for, even if that exceeds the usual limits. `emptiesPiggyBank` is true if they have
// bought the gold that is in their piggy bank. Returns the record for analytics, which now also contains the goods.
UserConsumables::ItemRecord AddToGoodsOfPlayer(Bundle& purchased, AnalyticsItemReceivedData record, bool emptiesPiggyBank) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    UserConsumables::Goods debits;   // what the player loses
    if (emptiesPiggyBank) debits[GoodType::PiggyGold] = consumables.GetPiggyBankGold();
    return consumables.UpdateVirtualGoods(std::move(record), &purchased, debits, /*ignoreLimits=*/true, /*reportNow=*/false);
}

// Reports a purchase to analytics. If that fails, the error is only logged, so that the player still gets their goods.
void ReportPurchase(const AnalyticsIAPData& record) {
    Engine::Guard([&] {
        const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
        analytics->FirePurchaseCurrencySucceeded(record);
        analytics->FireItemReceived(record.GetItemReceivedData());
    }, "while a purchase is reported to analytics");
}

// Returns true if the store has signed the receipt, and if the receipt belongs to this purchase.
bool IsGenuine(const IStore::Report& report) {
    if (!Engine::IsSignedBy(report.receipt, report.signature, GetPublicKey())) return false;
    const auto receipt = Engine::Json::parse(report.receipt, nullptr, false);
    return receipt.is_object() && receipt.value("productId", "") == report.productId &&
           receipt.value("transactionId", "") == report.transactionId;
}

// Returns true if the player already has the goods of this payment, from this device or from another one.
bool HasBeenDelivered(const std::string& transactionId) {
    UserSettings& settings = GetPlayer().GetSettings();
    const auto& deliveredHere = settings.GetHandledOnlineTransactions();
    return std::ranges::find(deliveredHere, transactionId) != deliveredHere.end() || settings.GetPaidGoods().Has(transactionId);
}

// The player has paid for something, but no screen is waiting for it any more, because the payment took a while. Shows the goods as
// soon as the player isn't busy. `isRestored` means that they have ordered them in an earlier session. They may not remember this,
// so a message explains it first.
CommandEnumerator ShowPurchasedGift(Engine::Handle<IAPHandler> handler, Zuzivaz::PopupData gift, std::string productId,
                                    bool isPiggy, bool isRestored) {
    PopupManager& popups = PopupManager::GetInstance();
    if (isRestored) {
        Zuzivaz::MessageData message;
        message.messageType = Zuzivaz::PopupMessageType::Notice;
        message.uniqueMessage = Translate("pu_message_purchaseRestored");
        co_yield popups.ShowWhenFree<Zuzivaz::PopupMessage>(message);
    }
    co_yield popups.ShowWhenFree<Zuzivaz::GiftEffect>(gift);
    // In spite of its name, this event also reports purchases of this session, but never the piggy bank. Nothing listens to it yet.
    if (handler && !isPiggy) handler->purchaseRestored(productId);
}

// The following functions describe a purchase to analytics. Each of them adds a part to the description.

// Adds what the phone's store knows about the product, such as its price.
void AddStoreProduct(AnalyticsIAPData& data, const IStore::Product& product) {
    data.SetCurrency(product.metadata.isoCurrencyCode)
        .SetItemPrice(Decimal{std::llround(product.metadata.localizedPrice * 100), 2})
        .SetItemPriceFormatted(product.metadata.localizedPriceString)
        .SetStoreSpecificId(product.storeId)
        .SetProductType(Engine::ToName(product.type));
}

// Adds the data of the payment. `report` is null if the player hasn't paid yet, or if the payment has failed.
void AddPayment(AnalyticsIAPData& data, const IStore::Report* report) {
    data.SetIsPurchaseRestoration(report && report->isPurchaseRestoration);
    data.SetIsTestPurchase(report && report->isTestPurchase);
    if (!report) return;
    data.SetTransactionId(report->transactionId);
    const auto receipt = Engine::Json::parse(report->receipt, nullptr, false);
    if (receipt.is_object()) data.SetPayload(receipt.value("Payload", ""));
}

// Adds the offer in which the player has ordered the product, if there was one.
void AddOffer(AnalyticsIAPData& data, const PendingPurchaseSetting& order) {
    const bool isPartOfOffer = order.GetOfferNumericId() != -1;
    if (!isPartOfOffer) return;
    // The same offer can appear several times. Each time, it has another impression ID.
    OfferSetting& offer = GetPlayer().GetSettings().GetOffers().GetState(order.GetOfferNumericId(), order.GetOfferVariantId());
    data.SetOfferId(order.GetOfferNumericId())
        .SetOfferVariantId(order.GetOfferVariantId())
        .SetOfferImpressionId(offer.GetImpressionId().GetValue())
        .SetOfferType(static_cast<OfferType>(order.GetOfferType()))
        .SetPurchaseFlowUUID(order.GetPurchaseFlowUUID());
}

}  // namespace

void InitializeEngineServices::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, environment); }

void InitializeEngineServices::OnStart() {
    Engine::Guard([this] {
        if (IStore::instance) IStore::instance->Connect(environment);
    }, "while connecting to the online services");
}

// --- Connecting to the store

void IAPHandler::OnCreate() {
    isInitialized = false;
    if (!IStore::instance) return;
    IStore::instance->initialized.Add(this, &IAPHandler::OnInitialized);
    IStore::instance->initializationFailed.Add(this, &IAPHandler::OnInitializeFailed);
    IStore::instance->purchased.Add(this, &IAPHandler::OnPurchased);
    IStore::instance->refused.Add(this, &IAPHandler::OnRefused);
}

void IAPHandler::OnStart() {
    if (IStore::instance) StartRoutine(WaitForServices());
}

// Runs at the start of the game. The configuration lists the products that the game sells for money, and Init() tells them to the
// phone's store. So this waits until the store is connected, and the configuration is loaded. The game later loads newer
// configurations, which can contain other products.
Engine::Routine IAPHandler::WaitForServices() {
    co_await Engine::Until{[] { return IStore::instance->IsConnected() && DataFramework::Find<GameConfigLoader>(); }};
    const auto loader = DataFramework::Get<GameConfigLoader>();
    loader->serverConfigurationsLoaded.Add(this, &IAPHandler::Init);
    if (loader->GetServerConfigurationsReceived()) Init();   // the first configuration was loaded before
}

// Called for each configuration that the server sends. Tells the phone's store which products the game sells, unless the store
// already knows them all.
void IAPHandler::Init() {
    std::vector<IStore::Product> products;
    for (const Product& product : GetConfiguration().products) {
        if (product.price.storeId.empty()) continue;
        products.push_back({.id = product.id, .storeId = product.price.storeId, .type = product.price.storeType});
    }
    const bool areAllKnown = std::ranges::all_of(products, [this](const auto& product) { return GetProduct(product.id); });
    if (!areAllKnown) IStore::instance->Initialize(products);
}

void IAPHandler::OnInitialized() {
    isInitialized = true;
    initialized();
}

// Called when the phone's store can't sell the game's products, for example because payments are disabled on this phone. Logs the
// reason. `message` is a text from the store, and may be empty.
void IAPHandler::OnInitializeFailed(InitializationFailureReason reason, const std::string& message) {
    using enum InitializationFailureReason;
    const std::string label = ", InitializationFailureReason: ";   // starts with a comma, because it usually follows another text
    if (!message.empty()) Logger::Log(LogCode::IAPInitialisationFailed, label + message);
    const std::string labelWithReason = label + Engine::ToName(reason);
    switch (reason) {
        case PurchasingUnavailable: return Logger::Log(LogCode::BillingDisabled, "Billing disabled!" + labelWithReason);
        case NoProductsAvailable:
            return Logger::Log(LogCode::IAPInitialisationFailed, "No products available for purchase!" + labelWithReason);
        case AppNotKnown:
            return Logger::Log(LogCode::IAPInitialisationFailed,
                               "Is your App correctly uploaded on the relevant publisher console?" + labelWithReason);
    }
}

void IAPHandler::OnDestroy() {
    if (!IStore::instance) return;
    IStore::instance->initialized.Remove(this, &IAPHandler::OnInitialized);
    IStore::instance->initializationFailed.Remove(this, &IAPHandler::OnInitializeFailed);
    IStore::instance->purchased.Remove(this, &IAPHandler::OnPurchased);
    IStore::instance->refused.Remove(this, &IAPHandler::OnRefused);
}

// Called in each frame. Handles everything that happens to the player's purchases without their action.
void IAPHandler::OnUpdate() {
    if (!IStore::instance) return;   // nothing can be bought on this device
    IStore::instance->Update();      // calls OnPurchased() when a payment has arrived
    HandlePostponedReports();
    StopWaitingAfterTimeout();
}

// If the phone's store reports a payment before the player's data is loaded, the report has to wait. Handles it as soon as
// possible.
void IAPHandler::HandlePostponedReports() {
    if (postponedCalls.empty() || !GetPlayer().IsInitialized()) return;
    const auto calls = std::exchange(postponedCalls, {});   // a call may add another one, which waits until the next frame
    for (const auto& call : calls) call();
}

// While the player buys something, the screen is blocked until the phone's store has answered. If this takes too long, unblocks it.
void IAPHandler::StopWaitingAfterTimeout() {
    const auto unansweredCount = std::erase_if(answerDeadlines, [](const auto& purchase) {
        const auto& [productId, deadline] = purchase;
        return Clock::GetUnscaledTime() >= deadline;
    });
    if (unansweredCount == 0) return;
    Logger::Log(LogCode::IAPPurchaseEventNotReturning, "");
    purchaseDelayed();   // an event for the screens that are waiting
}

// --- Products

const IStore::Product* IAPHandler::GetProduct(const std::string& productId) const {
    return isInitialized ? IStore::instance->Find(productId) : nullptr;
}

std::optional<ProductMetadata> IAPHandler::GetProductMeta(const std::string& productId) const {
    const IStore::Product* product = GetProduct(productId);
    return product ? std::optional(product->metadata) : std::nullopt;
}

// --- Buying a product

// Tells the screens that a purchase has failed. Doesn't report to analytics: OnRefused() does that for purchases that the store has
// refused.
void IAPHandler::FailPurchase(const IStore::Product* product, const Bundle* bundle) {
    purchaseFailed(bundle);
    purchaseFailedWithProduct(product);
}

// Called before the player pays for something. Saves what they will get, because the payment can take days, and the game may sell
// something else by then. Returns the saved order, or null if it can't be saved.
PendingPurchaseSetting* IAPHandler::SaveOrder(const std::string& bundleId, const std::string& productId, const Order& order) {
    const Product* product = GetConfiguration().GetProductById(productId);
    PendingPurchaseSetting& pending = savedOrders.Begin(productId);
    pending.SetBundleId(bundleId);
    pending.SetBonusBundleIds(order.bonusBundleIds);
    pending.SetProductId(productId);
    pending.SetOriginalSku(product ? product->price.storeId : "");   // the product's ID in the phone's store
    pending.SetGoldFactor(order.goldFactor);
    pending.SetPlacement(order.placement);                           // where the player has tapped the product, for analytics
    pending.SetPurchaseFlowUUID(Engine::Random::MakeGuid());         // connects all reports to analytics about this purchase
    if (!order.isPiggy) {   // the piggy bank is never part of an offer
        pending.SetOfferNumericId(order.offerId);
        pending.SetOfferVariantId(order.offerVariantId);
        pending.SetOfferType(static_cast<int>(order.offerType));
    }
    pending.SetGoldValue(order.goldValue);
    pending.GetPromised().SetParsedValue(/*goods=*/FindGoods(pending));
    const bool isSaved = GetPlayer().SaveNow();
    if (isSaved) return &pending;
    pending.Reset();
    return nullptr;
}

// Called when the player wants to buy something for money. `bundleId` says which goods they get. The phone's store then asks them
// to pay, and calls OnPurchased() or OnRefused().
void IAPHandler::BuyProductID(const std::string& bundleId, const Order& order) {
    LogContextHandler::SetLastBundleIdObtained(bundleId);   // helps to understand errors that are logged later
    const auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (!bundle) {   // an error in the configuration
        FailPurchase(/*product=*/nullptr, /*bundle=*/nullptr);
        Zuzivaz::MessageData data;
        data.errorType = Zuzivaz::ErrorType::UnknownProductMeta;
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupMessage>(OpenFlags::None, data);
        return;
    }
    const bool isStoreReady = isInitialized;
    if (!isStoreReady) return FailPurchase(/*product=*/nullptr, &*bundle);
    // Without a saved order, the player could lose the goods, for example if the game is closed while they pay.
    const PendingPurchaseSetting* savedOrder = SaveOrder(bundleId, bundle->productId, order);
    if (!savedOrder) return FailPurchase(/*product=*/nullptr, &*bundle);

    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyAttempting(
        GenerateIAPEventData(bundle->productId, *savedOrder));
    // The screen waits for the payment until this time. After that, the payment can still arrive, but the player can do other
    // things.
    answerDeadlines[bundle->productId] = Clock::GetUnscaledTime() + WaitTimeUntilReportingError;
    orderedInThisSession.insert(bundle->productId);
    IStore::instance->Purchase(bundle->productId);
}

void IAPHandler::RestoreTransactions() {
    if (isInitialized) IStore::instance->RestoreTransactions();
}

// --- Reports from the store

// Called when the phone's store reports that the player has paid. The store repeats its report until the game calls Confirm(). So
// the player may already have the goods.
void IAPHandler::OnPurchased(const IStore::Report& report) {
    // At the start of the game, the player's data isn't loaded yet. OnUpdate() calls this function again when it is.
    if (!GetPlayer().IsInitialized()) return postponedCalls.push_back([=, this] { OnPurchased(report); });
    if (!IsGenuine(report)) {
        Engine::Log::Error("The store's receipt for '{}' isn't valid", report.productId);
        return OnRefused({report.productId, PurchaseFailureReason::SignatureInvalid, "", ""});
    }
    if (HasBeenDelivered(report.transactionId)) {
        // Keep the deadline in `answerDeadlines`: a screen may be waiting because the player has ordered the same product again.
        ReportDuplicateToAnalytics(report);
        Confirm(report.transactionId);
    } else {
        const bool isScreenWaiting = answerDeadlines.erase(report.productId) > 0;   // false if the payment took too long
        Deliver(report, /*isAwaited=*/isScreenWaiting);
    }
}

// Tells analytics that the phone's store has reported a payment again, although the player already has the goods.
void IAPHandler::ReportDuplicateToAnalytics(const IStore::Report& report) {
    // The order says what the player has bought. Usually, it was deleted when they got the goods. It still exists if they got them
    // on another device, or if they have ordered the same product again.
    const PendingPurchaseSetting noOrder;
    const PendingPurchaseSetting& order = savedOrders.Has(report.productId) ? savedOrders.Find(report.productId) : noOrder;
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyDuplicated(
        GenerateIAPEventData(report.productId, order, &report));
}

// Returns all goods of an order: the contents of its bundle and of its bonus bundles. For the piggy bank, the order says how much
// gold the player gets (GetGoldValue).
Bundle IAPHandler::FindGoods(const PendingPurchaseSetting& pending) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    auto bundle = configuration.GetBundleById(pending.GetBundleId());
    // If the bundle has been removed from the configuration, use another one with the same product.
    if (!bundle) bundle = configuration.GetBundleByProductId(pending.GetProductId());
    Bundle goods;
    if (bundle) goods = configuration.GetLocalBundleFor(*bundle, pending.GetGoldValue());
    for (const auto& bonus : configuration.GetBundlesByIds(pending.GetBonusBundleIds())) {
        if (bonus) goods.AddGoods(*bonus);
    }
    return goods;
}

// Called when the player has paid. `pending` is their order, in which the game has saved the goods that they were promised. Returns
// these goods. The player may have ordered them days ago, and the game may sell other goods by now.
PurchaseResult IAPHandler::GetResult(const IStore::Report& report, const PendingPurchaseSetting& pending) {
    PurchaseResult result{.isPurchaseRestoration = report.isPurchaseRestoration,
                          .isTestPurchase = report.isTestPurchase,
                          .transactionId = report.transactionId};
    const bool areGoodsSaved = pending.GetPromised().IsModified();   // false if the order was lost, and `pending` is a guess
    result.bundle = areGoodsSaved ? pending.GetPromised().GetParsedValue() : FindGoods(pending);
    if (IsForPiggyBank(report.productId, pending)) {
        // The player gets the gold in their piggy bank. Since the order, it may have become more. During a sale, there is a bonus.
        const double bonusFactor = std::max(pending.GetGoldFactor(), 1.0);
        const int goldNow = static_cast<int>(GetPlayer().GetConsumables().GetPiggyBankGold() * bonusFactor);
        const int orderedGold = pending.GetGoldValue();
        result.bundle.Set(GoodType::Gold, std::max(goldNow, orderedGold));
    }
    result.bundle.id = pending.GetBundleId();
    result.bundle.productId = report.productId;
    return result;
}

// Describes to analytics why the player gets the goods. If they have bought them in an offer, also describes the offer.
AnalyticsItemReceivedData IAPHandler::DescribeGoods(const IStore::Report& report, const PendingPurchaseSetting& pending,
                                                    bool isRestored) {
    AnalyticsItemReceivedData record(ItemAction::BuyWithIAP,
                                     isRestored ? ItemReceivedReason::PurchaseOffline : ItemReceivedReason::Purchase,
                                     ItemReceivedReasonGroup::Purchase);
    record.SetProductId(report.productId).SetTransactionId(report.transactionId).SetIsOfflineRecovery(isRestored);
    const int offerId = pending.GetOfferNumericId();
    const bool isPartOfOffer = offerId != -1;
    if (!isPartOfOffer) return record;
    // The same offer can appear several times. Each time, it has another impression ID.
    OfferSetting& offer = GetPlayer().GetSettings().GetOffers().GetState(offerId, pending.GetOfferVariantId());
    record.SetOfferId(offerId)
        .SetOfferVariantId(pending.GetOfferVariantId())
        .SetOfferImpressionId(offer.GetImpressionId().GetValue())
        .SetOfferType(static_cast<OfferType>(pending.GetOfferType()))
        .SetPurchaseFlowUUID(pending.GetPurchaseFlowUUID());
    return record;
}

// Counts the purchase in its offer. If that completes a ladder offer, also grants the ladder's reward, and returns it.
std::optional<Bundle> IAPHandler::CountInOffer(const PendingPurchaseSetting& pending, const Bundle& bought) {
    const int offerId = pending.GetOfferNumericId();
    const bool isPartOfOffer = offerId != -1;
    std::optional<Bundle> ladderReward;
    if (!isPartOfOffer) return ladderReward;
    Engine::Guard([&] {
        ladderReward = DataFramework::Get<IOfferSales>()->CountPurchase(offerId, pending.GetOfferVariantId(), bought);
    }, "while a purchase is counted in its offer");
    return ladderReward;
}

// Called when the player has paid. Gives them the goods. `isAwaited` means that the screen on which they have ordered is still
// waiting. It then shows the goods itself.
void IAPHandler::Deliver(const IStore::Report& report, bool isAwaited) {
    const PendingPurchaseSetting& pending = savedOrders.Find(report.productId);   // the order
    const PurchaseResult result = GetResult(report, pending);
    if (HasNoGoods(result.bundle)) {
        // The order was lost, and the configuration doesn't contain the goods. Don't confirm the purchase, so that the store reports
        // it again at every start. A later configuration may contain the goods.
        Logger::Log(LogCode::PendingPurchaseError, "The paid product has no goods.", report.productId);
        if (isAwaited) purchaseDelayed();   // the screen stops waiting
        return;
    }
    const bool wasOrderedNow = orderedInThisSession.erase(report.productId) > 0;
    const bool isRestored = !wasOrderedNow || report.isPurchaseRestoration;   // the player has ordered in an earlier session
    const bool isPiggy = IsForPiggyBank(report.productId, pending);           // ask this before Grant() deletes the order
    const Bundle grantedGoods = Grant(report, pending, result.bundle, isRestored);   // can contain an additional reward of an offer
    Confirm(report.transactionId);                                                   // also saves the goods
    DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().DestroyLoadedAds();    // players who have paid don't see ads

    // Tell all screens. Some only need the bundle, others also the store's data.
    purchaseSucceeded(result.bundle);
    purchaseSucceededWithDetails(GetProduct(report.productId), result);
    GetPlayer().SyncWithServer();   // lets the player's other devices get the goods
    // If a screen is waiting for this purchase, it shows the goods itself. Restored purchases also need a message.
    if (!isAwaited || isRestored) ShowUnexpectedPurchase(grantedGoods, report.productId, isPiggy, isRestored);
}

// Called when the app store reports that the player has paid. Gives them the goods in `bought`, and deletes their order, `pending`.
// In a ladder offer, players who have bought everything get a reward. The result contains all goods that the player has got for
// this purchase, including such a reward.
Bundle IAPHandler::Grant(const IStore::Report& report, const PendingPurchaseSetting& pending, const Bundle& bought,
                         bool isRestored) {
    UserSettings& settings = GetPlayer().GetSettings();
    AnalyticsIAPData purchaseRecord = GenerateIAPEventData(report.productId, pending, &report);
    AnalyticsItemReceivedData goodsRecord = DescribeGoods(report, pending, isRestored);
    // If this purchase completes a ladder offer, CountInOffer() grants the reward, and returns it.
    const std::optional<Bundle> ladderReward = CountInOffer(pending, bought);

    Bundle granted = bought;
    const bool emptiesPiggyBank = IsForPiggyBank(report.productId, pending);
    purchaseRecord.SetItemReceivedData(AddToGoodsOfPlayer(granted, std::move(goodsRecord), emptiesPiggyBank));
    settings.SetHandledTransaction(report.transactionId);   // the store may report the same payment again
    if (ladderReward) granted.AddGoods(*ladderReward);      // the player already has it, but it belongs to the result
    // Remember the purchase, so that it isn't lost if the progress on another device replaces the progress on this one.
    settings.GetPaidGoods().Add({report.transactionId, granted, pending.GetOfferNumericId(), pending.GetOfferVariantId()});

    // The report contains how often the player has paid before. So send it before UpdatePayerState() counts this payment.
    ReportPurchase(purchaseRecord);
    const bool hasPiggyGold = pending.GetGoldValue() != 0;   // only orders for the piggy bank have an amount of gold
    settings.UpdatePayerState(GetPriceTier(report.productId), bought.id, report.productId, hasPiggyGold);
    savedOrders.Clear(report.productId);
    return granted;
}

// Tells the store that the player has got the goods. First saves the goods, because the store doesn't report a confirmed purchase
// again. If they can't be saved, for example because the phone is full, the store reports the purchase at the next start.
void IAPHandler::Confirm(const std::string& transactionId) {
    if (GetPlayer().SaveNow()) IStore::instance->Confirm(transactionId);
}

// Called when the phone's store has refused the player's order (`pending`). Returns the goods that they wanted to buy, so that the
// screen on which they have ordered can react.
Bundle IAPHandler::FindOrderedBundle(const std::string& productId, const PendingPurchaseSetting& pending) {
    const auto configured = GetConfiguration().GetBundleById(pending.GetBundleId());
    // If the game doesn't sell this bundle any more, the assertion logs a warning. But the order contains a copy of the goods.
    Assert::IsTrue(configured.has_value(), "No bundle found for pending purchase: " + pending.GetBundleId());
    Bundle bundle = configured.value_or(pending.GetPromised().GetParsedValue());
    bundle.id = pending.GetBundleId();   // the waiting screen recognizes its order by this ID
    bundle.productId = productId;
    const bool isPiggyBank = pending.GetGoldValue() != 0;   // only these orders have their own amount of gold
    if (isPiggyBank) bundle.Set(GoodType::Gold, pending.GetGoldValue());
    return bundle;
}

// Called when the phone's store has refused an order, for example because the player has cancelled the payment.
void IAPHandler::OnRefused(const IStore::Refusal& refusal) {
    // At the start of the game, the player's data isn't loaded yet. OnUpdate() calls this function again when it is.
    if (!GetPlayer().IsInitialized()) return postponedCalls.push_back([=, this] { OnRefused(refusal); });
    const bool isSold = GetConfiguration().GetProductById(refusal.productId) != nullptr;
    const bool wasOrdered = savedOrders.Has(refusal.productId);   // the game may have stopped selling it since then
    if (!isSold && !wasOrdered) return;   // the game doesn't know this product

    answerDeadlines.erase(refusal.productId);   // the screen needn't wait any more
    const PendingPurchaseSetting& pending = savedOrders.Find(refusal.productId);
    Bundle bundle = FindOrderedBundle(refusal.productId, pending);
    AnalyticsIAPData record = GenerateIAPEventData(refusal.productId, pending);
    record.SetErrorCode(fmt::format("{}|{} | {}", Engine::ToName(refusal.reason), refusal.code, refusal.message));
    // Players can buy an extra life only once. If the store says that they have already paid for it, they get it back. For other
    // goods, this means that an earlier payment isn't finished. The player gets them when the store reports that payment.
    const bool hasPaidBefore = refusal.reason == PurchaseFailureReason::DuplicateTransaction;
    const bool isExtraLife = bundle[GoodType::ExtraHeart] > 0;
    if (hasPaidBefore && isExtraLife) return RecoverExtraLife(std::move(bundle), std::move(record));
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyFailed(record);

    savedOrders.Refuse(refusal.productId, refusal.reason);   // forgets the order, unless the player may still pay for it
    GetPlayer().SaveNow();
    FailPurchase(GetProduct(refusal.productId), &bundle);   // tells the screen on which the player has ordered
}

// Players can buy an additional life, which they keep forever. The phone's store sells it only once. This is called when a player
// has lost their saved game, and tries to buy the life again. Gives it back to them.
void IAPHandler::RecoverExtraLife(Bundle bundle, AnalyticsIAPData purchaseRecord) {
    AnalyticsItemReceivedData itemRecord(ItemAction::BuyWithIAP, ItemReceivedReason::PurchaseOffline,   // paid at an earlier time
                                         ItemReceivedReasonGroup::Purchase);
    itemRecord.SetProductId(bundle.productId).SetIsOfflineRecovery(true);
    // Adds the life. The returned record for analytics also contains it.
    auto grantedRecord = GetPlayer().GetConsumables().UpdateVirtualGoods(
        std::move(itemRecord), &bundle, /*debits=*/{}, /*ignoreLimits=*/true, /*reportNow=*/false);
    purchaseRecord.SetItemReceivedData(std::move(grantedRecord));
    // Remembers that the player has paid for something, and how much. They don't see ads, for example.
    GetPlayer().GetSettings().UpdatePayerState(GetPriceTier(bundle.productId), bundle.id, bundle.productId);
    savedOrders.Clear(bundle.productId);
    GetPlayer().SaveNow();
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyOfflineHandled(purchaseRecord);

    // Tell all screens. Some only need the bundle, others also the store's data.
    purchaseSucceeded(bundle);
    purchaseSucceededWithDetails(GetProduct(bundle.productId), {.bundle = bundle});
    GetPlayer().SyncWithServer();
}

// The player has got goods that they have paid for, but no screen is waiting for them any more, because the payment took a while.
// Shows the goods as soon as the player is on the map, and not busy. `isRestored` means that they have ordered them in an earlier
// session.
void IAPHandler::ShowUnexpectedPurchase(const Bundle& bundle, const std::string& productId, bool isPiggy, bool isRestored) {
    PopupManager& popups = PopupManager::GetInstance();
    const bool isExtraLife = bundle[GoodType::ExtraHeart] > 0;
    if (isExtraLife) {
        if (isRestored) return;   // players keep this life forever, and get it again on each new device, so it isn't news
        const auto life = Zuzivaz::SaleResultData::OfExtraLife();
        popups.EnqueueUiBlockingCommands(popups.ShowWhenFree<Zuzivaz::PopupSaleResult>(life));
        return;
    }
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = bundle, .giftType = isPiggy ? GiftType::Pig : GiftType::IAP};
    popups.EnqueueUiBlockingCommands(ShowPurchasedGift(this, data, productId, isPiggy, isRestored));
}

// Describes a purchase for analytics. `pending` is the player's order. `report` is the store's report about the payment, or null if
// the player hasn't paid.
AnalyticsIAPData IAPHandler::GenerateIAPEventData(const std::string& productId, const PendingPurchaseSetting& pending,
                                                  const IStore::Report* report) {
    AnalyticsIAPData data;
    const IStore::Product* product = GetProduct(productId);
    Assert::IsNotNull(product, "the store doesn't know " + productId);
    if (product) AddStoreProduct(data, *product);
    data.SetQuantity(1).SetIsPromo(false).SetOriginalStoreSpecificId(pending.GetOriginalSku());
    AddPayment(data, report);
    data.SetPlacement(pending.GetPlacement());
    const Product* configured = GetConfiguration().GetProductById(productId);   // null if the game doesn't sell it any more
    if (configured) data.SetProductId(productId).SetTier(configured->price.tier);
    AddOffer(data, pending);
    if (!pending.GetBundleId().empty()) data.SetBundleId(pending.GetBundleId());
    const auto& bonus = pending.GetBonusBundleIds();
    if (!bonus.empty()) data.SetBonusBundleIds(Engine::ToJson(bonus).dump());
    return data;
}

}  // namespace Corvex
