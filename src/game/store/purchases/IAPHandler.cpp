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

constexpr double secondsBetweenSaves = 5;   // time until the next attempt if saving has failed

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

// Shows the goods of a purchase as soon as the player isn't busy. If they come from an earlier session, a message explains them
// first.
CommandEnumerator ShowPurchasedGift(Engine::Handle<IAPHandler> handler, Zuzivaz::PopupData gift, std::string productId,
                                    bool isPiggy, bool isRestored) {
    PopupManager& popups = PopupManager::GetInstance();
    Zuzivaz::MessageData message;
    message.messageType = Zuzivaz::PopupMessageType::Notice;
    message.uniqueMessage = Translate("pu_message_purchaseRestored");
    if (isRestored) co_yield popups.ShowWhenFree<Zuzivaz::PopupMessage>(message);
    co_yield popups.ShowWhenFree<Zuzivaz::GiftEffect>(gift);
    // Despite its name, this event also reports purchases of this session. It never reports the piggy bank.
    if (handler && !isPiggy) handler->purchaseRestored(productId);
}

}  // namespace

void InitializeEngineServices::Describe(Engine::Fields& fields) { AUTHORED(fields, environment); }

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

// Products can only be registered with the store when it is connected, and when the configuration has been loaded. Each new
// configuration can contain new products, and goods that were missing when the player paid for them.
Engine::Routine IAPHandler::WaitForServices() {
    co_await Engine::Until{[] { return IStore::instance->IsConnected() && DataFramework::Find<GameConfigLoader>(); }};
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &IAPHandler::Init);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &IAPHandler::RetryUnknownGoods);
    // RetryUnknownGoods() isn't needed yet, because the store only reports payments after Init().
    if (DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived()) Init();
}

// Registers all products with the store, and registers them again if a new configuration has additional products.
void IAPHandler::Init() {
    constexpr double retryDelay = 60;   // in seconds
    std::set<std::string> ids;
    std::vector<IStore::Product> products;
    for (const Product& product : GetConfiguration().products) {
        if (product.price.storeId.empty()) continue;
        products.push_back({.id = product.id, .storeId = product.price.storeId, .type = product.price.storeType});
        ids.insert(product.id);
    }
    const double now = Clock::GetRealtime();
    const bool isAnswerPending = !isInitialized && now < nextInitAt;
    const bool areAllRegistered = isInitialized && std::ranges::includes(registeredIds, ids);
    if (isAnswerPending || areAllRegistered) return;
    nextInitAt = now + retryDelay;
    registeredIds = std::move(ids);
    IStore::instance->Initialize(products);
}

void IAPHandler::OnInitialized() {
    isInitialized = true;
    initialized();
}

// The game tries again when it has loaded the configuration the next time.
void IAPHandler::OnInitializeFailed(InitializationFailureReason reason, const std::string& message) {
    using enum InitializationFailureReason;
    nextInitAt = 0;
    registeredIds.clear();
    const std::string label = ", InitializationFailureReason: ";   // all log texts of this function contain it
    if (!message.empty()) Logger::Log(LogCode::IAPInitialisationFailed, label + message);
    const std::string why = label + Engine::ToName(reason);
    switch (reason) {
        case PurchasingUnavailable: return Logger::Log(LogCode::BillingDisabled, "Billing disabled!" + why);
        case NoProductsAvailable:
            return Logger::Log(LogCode::IAPInitialisationFailed, "No products available for purchase!" + why);
        case AppNotKnown:
            return Logger::Log(LogCode::IAPInitialisationFailed,
                               "Is your App correctly uploaded on the relevant publisher console?" + why);
    }
}

void IAPHandler::OnDestroy() {
    if (!IStore::instance) return;
    IStore::instance->initialized.Remove(this, &IAPHandler::OnInitialized);
    IStore::instance->initializationFailed.Remove(this, &IAPHandler::OnInitializeFailed);
    IStore::instance->purchased.Remove(this, &IAPHandler::OnPurchased);
    IStore::instance->refused.Remove(this, &IAPHandler::OnRefused);
}

// Handles everything that had to wait: reports from the store, purchases that couldn't be saved, and purchases without an answer.
void IAPHandler::OnUpdate() {
    if (!IStore::instance) return;
    IStore::instance->Update();

    if (!postponedCalls.empty() && GetPlayer().IsInitialized()) {
        const auto reports = std::exchange(postponedCalls, {});
        for (const auto& handle : reports) handle();
    }
    if (!unconfirmed.empty() && Clock::GetRealtime() >= nextSaveAt) {
        const auto transactions = std::exchange(unconfirmed, {});   // Confirm() adds them again if saving fails
        for (const std::string& transaction : transactions) Confirm(transaction);
    }
    const auto unansweredCount = std::erase_if(answerDeadlines, [](const auto& purchase) {
        const auto& [productId, timeout] = purchase;
        return Clock::GetUnscaledTime() >= timeout;
    });
    if (unansweredCount > 0) {
        Logger::Log(LogCode::IAPPurchaseEventNotReturning, "");
        purchaseDelayed();
    }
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

// Saves what the player orders, so that they get it even if the payment takes days. Returns null if it can't be saved.
PendingPurchaseSetting* IAPHandler::SaveOrder(const std::string& bundleId, const std::string& productId, const Order& order) {
    const Product* product = GetConfiguration().GetProductById(productId);
    PendingPurchaseSetting& pending = savedOrders.Begin(productId);
    pending.SetBundleId(bundleId);
    pending.SetBonusBundleIds(order.bonusBundleIds);
    pending.SetProductId(productId);
    pending.SetOriginalSku(product ? product->price.storeId : "");
    pending.SetGoldFactor(order.goldFactor);
    pending.SetPlacement(order.placement);
    pending.SetPurchaseFlowUUID(Engine::Random::MakeGuid());
    if (!order.isPiggy) {   // the piggy bank is never part of an offer
        pending.SetOfferNumericId(order.offerId);
        pending.SetOfferVariantId(order.offerVariantId);
        pending.SetOfferType(static_cast<int>(order.offerType));
    }
    pending.SetGoldValue(order.goldValue);
    pending.GetPromised().SetParsedValue(FindGoods(pending));
    if (GetPlayer().SaveNow()) return &pending;
    pending.Reset();
    return nullptr;
}

// Orders a bundle for money. Saves the order, and then lets the store ask the player for the payment. The answer goes to
// OnPurchased() or OnRefused().
void IAPHandler::BuyProductID(const std::string& bundleId, const Order& order) {
    LogContextHandler::SetLastBundleIdObtained(bundleId);   // added to log entries, even if the player doesn't pay
    const auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (!bundle) {   // an error in the configuration, which has a message of its own
        FailPurchase(/*product=*/nullptr, /*bundle=*/nullptr);
        Zuzivaz::MessageData data;
        data.errorType = Zuzivaz::ErrorType::UnknownProductMeta;
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupMessage>(OpenFlags::None, data);
        return;
    }
    if (!isInitialized) return FailPurchase(/*product=*/nullptr, &*bundle);
    const PendingPurchaseSetting* savedOrder = SaveOrder(bundleId, bundle->productId, order);
    if (!savedOrder) return FailPurchase(/*product=*/nullptr, &*bundle);

    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyAttempting(
        GenerateIAPEventData(bundle->productId, *savedOrder));
    answerDeadlines[bundle->productId] = Clock::GetUnscaledTime() + WaitTimeUntilReportingError;   // screens then stop waiting
    orderedInThisSession.insert(bundle->productId);   // the payment can still arrive after the deadline
    IStore::instance->Purchase(bundle->productId);
}

void IAPHandler::RestoreTransactions() {
    if (isInitialized) IStore::instance->RestoreTransactions();
}

// --- Reports from the store

// Called when the player has paid. The store repeats this report until the game confirms the purchase, so the goods may have been
// delivered before.
void IAPHandler::OnPurchased(const IStore::Report& report) {
    if (!GetPlayer().IsInitialized()) return postponedCalls.push_back([=, this] { OnPurchased(report); });
    if (!IsGenuine(report)) {
        Engine::Log::Error("The store's receipt for '{}' isn't valid", report.productId);
        return OnRefused({report.productId, PurchaseFailureReason::SignatureInvalid, "", ""});
    }
    UserSettings& settings = GetPlayer().GetSettings();
    const auto& handled = settings.GetHandledOnlineTransactions();
    const bool isHandledHere = std::ranges::find(handled, report.transactionId) != handled.end();
    const bool isDelivered = isHandledHere || settings.GetPaidGoods().Has(report.transactionId);   // here or on another device
    if (!isDelivered) {
        const bool isAwaited = answerDeadlines.erase(report.productId) > 0;   // a screen is still waiting for the answer
        return Deliver(report, isAwaited);
    }
    // Keep the deadline, because a screen may be waiting for a newer purchase of the same product.
    ReportDuplicateToAnalytics(report);
    Confirm(report.transactionId);
}

// Tells analytics that the store has reported a payment again, although the player already has the goods.
void IAPHandler::ReportDuplicateToAnalytics(const IStore::Report& report) {
    // Usually, the order was deleted together with the delivery. It is still there if another device has delivered the goods, or if
    // the player has ordered the same product again.
    const PendingPurchaseSetting noOrder;
    const PendingPurchaseSetting& order = savedOrders.Has(report.productId) ? savedOrders.Find(report.productId) : noOrder;
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyDuplicated(
        GenerateIAPEventData(report.productId, order, &report));
}

// Returns all goods of an order: the bundle, with its gold adjusted to the offer, and the bonus bundles.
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

// Returns what the player gets for the payment. These are the goods that were promised when they ordered, even if the configuration
// has changed since.
PurchaseResult IAPHandler::GetResult(const IStore::Report& report, const PendingPurchaseSetting& pending) {
    PurchaseResult result{.isPurchaseRestoration = report.isPurchaseRestoration,
                          .isTestPurchase = report.isTestPurchase,
                          .transactionId = report.transactionId};
    const bool werePromisedGoodsSaved = pending.GetPromised().IsModified();   // false if the saved order was lost
    result.bundle = werePromisedGoodsSaved ? pending.GetPromised().GetParsedValue() : FindGoods(pending);
    // If the purchase opens the piggy bank, the player also gets the gold that they have collected since the order.
    if (IsForPiggyBank(report.productId, pending)) {
        const double goldNow = GetPlayer().GetConsumables().GetPiggyBankGold() * std::max(pending.GetGoldFactor(), 1.0);
        const int orderedGold = pending.GetGoldValue();
        result.bundle.Set(GoodType::Gold, std::max(static_cast<int>(goldNow), orderedGold));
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

// Grants what the player has paid for, confirms the purchase to the store, and tells the screens about it. If no screen waits for
// the purchase any more, shows the goods on the map.
void IAPHandler::Deliver(const IStore::Report& report, bool isAwaited) {
    const PendingPurchaseSetting& pending = savedOrders.Find(report.productId);
    const PurchaseResult result = GetResult(report, pending);
    // If the configuration doesn't contain the goods, don't confirm the purchase. The store then reports it again at every
    // start, and a later configuration may contain the goods.
    if (HasNoGoods(result.bundle)) {
        Logger::Log(LogCode::PendingPurchaseError, "The paid product has no goods.", report.productId);
        paymentsWithoutGoods.push_back(report);
        if (isAwaited) purchaseDelayed();
        return;
    }
    const bool wasOrderedNow = orderedInThisSession.erase(report.productId) > 0;
    const bool isRestored = !wasOrderedNow || report.isPurchaseRestoration;   // bought in an earlier session
    const bool isPiggy = IsForPiggyBank(report.productId, pending);   // Grant() deletes the order, which tells this
    // If the purchase has completed a ladder offer, the player also gets the ladder's reward.
    const Bundle boughtGoodsAndReward = Grant(report, pending, result.bundle, isRestored);
    Confirm(report.transactionId);   // first saves what Grant() has changed
    // Players who have paid don't see ads.
    DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().DestroyLoadedAds();

    // Tell all screens. Some only need the bundle, others also the store's data.
    purchaseSucceeded(result.bundle);
    purchaseSucceededWithDetails(GetProduct(report.productId), result);
    GetPlayer().SyncWithServer();   // other devices can only get the purchased goods from the server
    if (!isAwaited || isRestored) ShowUnexpectedPurchase(boughtGoodsAndReward, report.productId, isPiggy, isRestored);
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

// Called for each new configuration. The player may have paid for goods that the last one didn't contain. Tries to deliver them
// again.
void IAPHandler::RetryUnknownGoods() {
    const auto payments = std::exchange(paymentsWithoutGoods, {});
    for (const IStore::Report& report : payments) {
        postponedCalls.push_back([=, this] { OnPurchased(report); });   // runs in the next OnUpdate()
    }
}

// Tells the store that the player has got the goods. First saves the goods, because the store doesn't report a confirmed purchase
// again.
void IAPHandler::Confirm(const std::string& transactionId) {
    if (GetPlayer().SaveNow()) return IStore::instance->Confirm(transactionId);
    unconfirmed.insert(transactionId);   // OnUpdate() tries again later
    nextSaveAt = Clock::GetRealtime() + secondsBetweenSaves;
}

// Returns the bundle that the player has ordered. If it was removed from the configuration since then, logs an error, and returns
// what was saved with the order.
Bundle IAPHandler::FindOrderedBundle(const std::string& productId, const PendingPurchaseSetting& pending) {
    const auto configured = GetConfiguration().GetBundleById(pending.GetBundleId());
    Assert::IsTrue(configured.has_value(), "No bundle found for pending purchase: " + pending.GetBundleId());
    Bundle bundle = configured.value_or(pending.GetPromised().GetParsedValue());
    bundle.id = pending.GetBundleId();   // screens that wait for the purchase look for this ID
    bundle.productId = productId;
    // The piggy bank isn't sold with the gold of its bundle, but with the gold that is in it.
    if (pending.GetGoldValue() != 0) bundle.Set(GoodType::Gold, pending.GetGoldValue());
    return bundle;
}

// Called if the store doesn't sell the product, for example because the player has cancelled the payment.
void IAPHandler::OnRefused(const IStore::Refusal& refusal) {
    if (!GetPlayer().IsInitialized()) return postponedCalls.push_back([=, this] { OnRefused(refusal); });
    // Ignore refusals of unknown products. If a product was removed from the configuration while the player was asked to pay, it is
    // still known from the saved order.
    if (!GetConfiguration().GetProductById(refusal.productId) && !savedOrders.Has(refusal.productId)) return;
    answerDeadlines.erase(refusal.productId);
    const PendingPurchaseSetting& pending = savedOrders.Find(refusal.productId);
    Bundle bundle = FindOrderedBundle(refusal.productId, pending);
    AnalyticsIAPData record = GenerateIAPEventData(refusal.productId, pending);
    record.SetErrorCode(fmt::format("{}|{} | {}", Engine::ToName(refusal.reason), refusal.code, refusal.message));
    // The store sells an extra life only once, so this refusal proves that the player has paid for it. Other goods are refused
    // while an earlier payment isn't finished, and delivered when the store reports that payment.
    const bool hasPaidBefore = refusal.reason == PurchaseFailureReason::DuplicateTransaction;
    if (hasPaidBefore && bundle[GoodType::ExtraHeart] > 0) return RecoverExtraLife(std::move(bundle), std::move(record));
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyFailed(record);

    savedOrders.Refuse(refusal.productId, refusal.reason);
    GetPlayer().SaveNow();
    FailPurchase(GetProduct(refusal.productId), &bundle);
}

// Gives the additional life back to players who have lost it together with an earlier saved game. The store sells this life only
// once, so if it refuses to sell the life, the player has already paid for it.
void IAPHandler::RecoverExtraLife(Bundle bundle, AnalyticsIAPData purchaseRecord) {
    UserSettings& settings = GetPlayer().GetSettings();
    // "Offline" means that the player has paid at an earlier time.
    AnalyticsItemReceivedData itemRecord(ItemAction::BuyWithIAP, ItemReceivedReason::PurchaseOffline,
                                         ItemReceivedReasonGroup::Purchase);
    itemRecord.SetProductId(bundle.productId).SetIsOfflineRecovery(true);
    auto grantedRecord = GetPlayer().GetConsumables().UpdateVirtualGoods(   // adds the life
        std::move(itemRecord), &bundle, /*debits=*/{}, /*ignoreLimits=*/true, /*reportNow=*/false);
    purchaseRecord.SetItemReceivedData(std::move(grantedRecord));
    settings.UpdatePayerState(GetPriceTier(bundle.productId), bundle.id, bundle.productId);
    savedOrders.Clear(bundle.productId);
    GetPlayer().SaveNow();
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePurchaseCurrencyOfflineHandled(purchaseRecord);

    // Tell all screens. Some only need the bundle, others also the store's data.
    purchaseSucceeded(bundle);
    purchaseSucceededWithDetails(GetProduct(bundle.productId), {.bundle = bundle});
    GetPlayer().SyncWithServer();
}

// Shows a purchase that no screen is waiting for, as soon as the player is on the map and not busy.
void IAPHandler::ShowUnexpectedPurchase(const Bundle& bundle, const std::string& productId, bool isPiggy, bool isRestored) {
    PopupManager& popups = PopupManager::GetInstance();
    if (bundle[GoodType::ExtraHeart] > 0) {   // the store restores the life on each new device, so don't show it again
        const auto life = Zuzivaz::SaleResultData::OfExtraLife();
        if (!isRestored) popups.EnqueueUiBlockingCommands(popups.ShowWhenFree<Zuzivaz::PopupSaleResult>(life));
        return;
    }
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = bundle, .giftType = isPiggy ? GiftType::Pig : GiftType::IAP};
    // All copies of a PopupData share one object. So ShowOnMap() can hide the goods from the counters until the popup shows them.
    const Zuzivaz::PopupData gift = data;
    Zuzivaz::GiftEffect::ShowOnMap(gift, ShowPurchasedGift(this, gift, productId, isPiggy, isRestored));
}

// Describes a purchase for analytics. `report` is null unless the player has paid.
AnalyticsIAPData IAPHandler::GenerateIAPEventData(const std::string& productId, const PendingPurchaseSetting& pending,
                                                  const IStore::Report* report) {
    AnalyticsIAPData data;
    const IStore::Product* product = GetProduct(productId);
    Assert::IsNotNull(product, "the store doesn't know " + productId);
    if (product) {
        data.SetCurrency(product->metadata.isoCurrencyCode)
            .SetItemPrice(Decimal{std::llround(product->metadata.localizedPrice * 100), 2})
            .SetItemPriceFormatted(product->metadata.localizedPriceString)
            .SetStoreSpecificId(product->storeId)
            .SetProductType(Engine::ToName(product->type));
    }
    data.SetQuantity(1).SetIsPromo(false).SetOriginalStoreSpecificId(pending.GetOriginalSku());
    data.SetIsPurchaseRestoration(report && report->isPurchaseRestoration);
    data.SetIsTestPurchase(report && report->isTestPurchase);
    if (report) {
        data.SetTransactionId(report->transactionId);
        const auto receipt = Engine::Json::parse(report->receipt, nullptr, false);
        if (receipt.is_object()) data.SetPayload(receipt.value("Payload", ""));
    }
    data.SetPlacement(pending.GetPlacement());
    if (const Product* configured = GetConfiguration().GetProductById(productId)) {
        data.SetProductId(productId).SetTier(configured->price.tier);
    }
    if (pending.GetOfferNumericId() != -1) {
        OfferSetting& offer =   // an empty state if the player has never had this offer
            GetPlayer().GetSettings().GetOffers().GetState(pending.GetOfferNumericId(), pending.GetOfferVariantId());
        data.SetOfferId(pending.GetOfferNumericId())
            .SetOfferVariantId(pending.GetOfferVariantId())
            .SetOfferImpressionId(offer.GetImpressionId().GetValue())
            .SetOfferType(static_cast<OfferType>(pending.GetOfferType()))
            .SetPurchaseFlowUUID(pending.GetPurchaseFlowUUID());
    }
    if (!pending.GetBundleId().empty()) data.SetBundleId(pending.GetBundleId());
    const auto& bonus = pending.GetBonusBundleIds();
    if (!bonus.empty()) data.SetBonusBundleIds(Engine::ToJson(bonus).dump());
    return data;
}

}  // namespace Corvex
