#include "services/store/SimulatedStore.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <unistd.h>

#include <unicode/numfmt.h>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/core/Signature.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Resources.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/SealedFile.h"

namespace Services {

using Corvex::PurchaseFailureReason;
using Corvex::StoreTroubles;
using Engine::Json;
using Death = StoreTroubles::Death;

namespace {

// Kills the process at this moment if a tester has requested that. No purchase may get lost then.
void DieIf(Death death) {
    if (StoreTroubles::Get().death == death) kill(getpid(), SIGKILL);
}

// Exchange rates for one dollar. All other currencies have the rate 1, because the store is only simulated.
constexpr std::pair<std::string_view, int> rates[] = {{"JPY", 150}, {"INR", 85}, {"IDR", 16000}};

// Converts a price from dollars to another currency, and writes it as people do in the device's language. Prices in dollars always
// look like "$4.99".
Corvex::ProductMetadata GetMetadata(const std::string& dollars, const std::string& currency) {
    const double price = std::strtod(dollars.c_str(), nullptr);
    if (currency == "USD") return {price, '$' + dollars, currency};
    const auto rate = std::ranges::find(rates, currency, &std::pair<std::string_view, int>::first);
    const bool isLikeDollar = rate == std::end(rates);   // good enough for a simulation: one euro costs about one dollar
    const double converted = isLikeDollar ? price : price * rate->second;

    UErrorCode status = U_ZERO_ERROR;
    const auto locale = icu::Locale::createFromName(Engine::Platform::GetCulture().c_str());
    const std::unique_ptr<icu::NumberFormat> format(icu::NumberFormat::createCurrencyInstance(locale, status));
    icu::UnicodeString text;
    if (format) format->setCurrency(icu::UnicodeString::fromUTF8(currency).getTerminatedBuffer(), status);
    if (format) format->format(converted, text);
    std::string written;
    return {converted, text.toUTF8String(written), currency};
}

}  // namespace

SimulatedStore::SimulatedStore() : path(GetServicesFolder() / "store.json") {
    const std::string authored = Engine::Resources::ReadText("store/catalogue.json").value_or("{}");
    catalogue = Engine::FromJson<Catalogue>(Json::parse(authored, nullptr, true, true));
    entries = ReadState<std::vector<Entry>>(path);   // if this throws, the game runs without a store
}

bool SimulatedStore::SaveEntries() { return SaveState(path, Engine::ToJson(entries).dump(1)); }

SimulatedStore::Entry* SimulatedStore::FindEntry(const std::string& transactionId) {
    const auto entry = std::ranges::find(entries, transactionId, &Entry::transactionId);
    return entry == entries.end() ? nullptr : &*entry;
}

// Returns how often the player has paid for each product.
std::map<std::string, int> SimulatedStore::GetPaidCounts() const {
    std::map<std::string, int> counts;
    for (const Entry& entry : entries) {
        if (entry.state == State::Paid || entry.state == State::Confirmed) ++counts[entry.productId];
    }
    return counts;
}

int SimulatedStore::GetOpenCount() const {
    return static_cast<int>(std::ranges::count_if(
        entries, [](const Entry& entry) { return entry.state == State::Paid || entry.state == State::Open; }));
}

// --- Answers

// Calls `answer` later, as a real store does.
void SimulatedStore::AnswerLater(std::function<void()> answer) {
    delayedAnswers.push_back({Engine::Clock::GetRealtime() + StoreTroubles::Get().answerAfter, std::move(answer)});
}

// Gives the answers whose time has come. Answers that must still wait go back to the end of the queue. The queue can change during
// this loop, because the game reacts to the answers.
void SimulatedStore::Update() {
    for (std::size_t count = delayedAnswers.size(); count > 0 && !delayedAnswers.empty(); --count) {
        DelayedAnswer next = std::move(delayedAnswers.front());
        delayedAnswers.pop_front();
        const bool mustWait = next.time > Engine::Clock::GetRealtime();
        if (mustWait) {
            delayedAnswers.push_back(std::move(next));
        } else {
            next.answer();
        }
    }
}

void SimulatedStore::Connect(const std::string& environment) {
    AnswerLater([this] { isConnected = true; });
}

// Simulates the phone's store, in which players pay for offers of the game. When the game starts, it asks the store for the prices
// of its products.
void SimulatedStore::Initialize(const std::vector<Product>& requestedProducts) {
    AnswerLater([this, requestedProducts] {
        const StoreTroubles& troubles = StoreTroubles::Get();   // problems that testers can simulate
        if (troubles.neverStarts) return;
        if (troubles.initializationFailure) return initializationFailed(*troubles.initializationFailure, "simulated failure");
        const bool isFirstTime = products.empty();
        FindPrices(requestedProducts);
        if (products.empty()) {
            return initializationFailed(Corvex::InitializationFailureReason::NoProductsAvailable, "");
        }
        initialized();
        // The game may have been closed before it could give the player what they have paid for. Now it can do that.
        if (isFirstTime) ReportOpenPurchases();
    });
}

// Fills `products` with the requested products and their prices. Products that the store doesn't sell are left out.
void SimulatedStore::FindPrices(const std::vector<Product>& requestedProducts) {
    const StoreTroubles& troubles = StoreTroubles::Get();   // problems that testers can simulate
    products.clear();
    const std::string currency = troubles.currency.empty() ? catalogue.currency : troubles.currency;
    for (Product product : requestedProducts) {
        const auto offer = std::ranges::find(catalogue.products, product.storeId, &Offer::storeId);
        if (offer == catalogue.products.end() || troubles.missingStoreIds.contains(product.storeId)) continue;
        product.metadata = GetMetadata(offer->price, currency);
        products.push_back(std::move(product));
    }
}

const SimulatedStore::Product* SimulatedStore::Find(const std::string& productId) const {
    const auto product = std::ranges::find(products, productId, &Product::id);
    return product == products.end() ? nullptr : &*product;
}

// Runs once after the start of the game. It may have been closed during a purchase, before it could give the player what they have
// paid for. This reports these purchases again. Payments that weren't completed by then are completed or declined now.
void SimulatedStore::ReportOpenPurchases() {
    const bool declinesOpenPayments = StoreTroubles::Get().isDeclinedThen;   // testers can choose this
    for (Entry& entry : entries) {
        if (entry.state == State::Open) entry.state = declinesOpenPayments ? State::Declined : State::Paid;
    }
    SaveEntries();
    for (const Entry& entry : std::vector(entries)) {   // a copy, because the game changes the entries when it confirms purchases
        const bool isOwed = entry.state == State::Paid;   // otherwise, the player has got everything, or hasn't paid
        if (isOwed) ReportPurchase(entry, /*isRestoration=*/false);
    }
}

// --- Purchases

void SimulatedStore::Refuse(const std::string& productId, PurchaseFailureReason reason) {
    AnswerLater([=, this, code = StoreTroubles::Get().code, message = StoreTroubles::Get().message] {
        refused({productId, reason, code, message});
    });
}

// Called when the player buys something in the game. This stands in for the phone's store, which takes the payment. Here, the
// player needn't do anything, and has paid a moment later.
void SimulatedStore::Purchase(const std::string& productId) {
    StoreTroubles& troubles = StoreTroubles::Get();
    const Product* product = Find(productId);
    if (!product) return Refuse(productId, PurchaseFailureReason::ProductUnavailable);
    const auto simulatedReason = std::exchange(troubles.refusal, {});   // testers can let the next purchase fail
    if (simulatedReason) return Refuse(productId, *simulatedReason);
    const bool isConsumable = product->type == Corvex::StoreType::Consumable;   // can be bought again and again
    if (const auto reason = FindReasonToRefuse(productId, isConsumable)) return Refuse(productId, *reason);

    const std::string id = Engine::Random::MakeGuid();
    entries.push_back({.transactionId = id,
                       .productId = productId,
                       .isConsumable = isConsumable,
                       .time = Engine::Clock::GetUnixMilliseconds()});
    if (!SaveEntries()) {   // players must not pay for purchases that can't be saved
        entries.pop_back();
        return Refuse(productId, PurchaseFailureReason::PurchasingUnavailable);
    }
    // Testers can leave the payment open until the game is started again.
    if (!troubles.isPaymentOpen) AnswerLater([this, id] { Pay(id); });
}

// Returns why the player can't buy a product now because of their earlier purchases, or an empty optional if they can.
std::optional<PurchaseFailureReason> SimulatedStore::FindReasonToRefuse(const std::string& productId, bool isConsumable) const {
    for (const Entry& entry : entries) {
        if (entry.productId != productId || entry.state == State::Declined) continue;
        const bool isFinished = entry.state == State::Confirmed;   // the player has got what they have paid for
        if (!isFinished) return PurchaseFailureReason::ExistingPurchasePending;
        if (!isConsumable) return PurchaseFailureReason::DuplicateTransaction;   // they own it already
    }
    return std::nullopt;
}

// Takes the payment for a purchase, and reports it to the game, which then grants the goods.
void SimulatedStore::Pay(const std::string& transactionId) {
    Entry* entry = FindEntry(transactionId);
    entry->state = State::Paid;
    SaveEntries();
    DieIf(Death::AfterPayment);   // testers can kill the game here, to check that the purchase isn't lost
    const Entry paid = *entry;   // a copy, because the game may start another purchase meanwhile
    const StoreTroubles& troubles = StoreTroubles::Get();   // problems that testers can simulate
    if (troubles.isReportLost) return;
    ReportPurchase(paid, /*isRestoration=*/false);
    if (troubles.isReportedTwice) ReportPurchase(paid, /*isRestoration=*/false);
}

// Tells the game that the player has paid for a product, with a signed receipt as proof. The game then gives them what they have
// bought. `isRestoration` is true if the player has only asked for everything that they own, for example on a new phone.
void SimulatedStore::ReportPurchase(const Entry& entry, bool isRestoration) {
    const Product* product = Find(entry.productId);   // null if the store doesn't sell it any more
    const Json receipt = {{"productId", entry.productId},
                          {"storeId", product ? product->storeId : ""},
                          {"transactionId", entry.transactionId},
                          {"time", entry.time},
                          // Looks like a receipt from Google Play, because analytics events contain one. Nothing checks its values.
                          {"Payload", R"({"json": "{}", "signature": "within"})"}};
    const std::string text = receipt.dump();
    // Testers can simulate a forged receipt. Then the signature belongs to another text.
    const std::string signedText = StoreTroubles::Get().isReceiptForged ? text + ' ' : text;
    purchased({.productId = entry.productId,
               .transactionId = entry.transactionId,
               .receipt = text,
               .signature = Engine::Sign(signedText, catalogue.signingKey),
               .isPurchaseRestoration = isRestoration,
               .isTestPurchase = true});
}

// The game calls this when the player has got what they have paid for, and this is saved. Until then, the store reports the
// purchase again at each start of the game. DieIf() kills the game if a tester wants to see that no purchase gets lost.
void SimulatedStore::Confirm(const std::string& transactionId) {
    DieIf(Death::BeforeConfirmation);
    Entry* entry = FindEntry(transactionId);
    if (!entry || entry->state != State::Paid) return;
    entry->state = State::Confirmed;
    SaveEntries();
    DieIf(Death::AfterConfirmation);
}

// Reports everything again that the player owns for good, for example after the game was installed on a new phone.
void SimulatedStore::RestoreTransactions() {
    AnswerLater([this] {
        for (const Entry& entry : std::vector(entries)) {   // a copy, because the game may start another purchase meanwhile
            const bool isOwnedForGood = !entry.isConsumable && entry.state == State::Confirmed;
            if (isOwnedForGood) ReportPurchase(entry, /*isRestoration=*/true);
        }
    });
}

}  // namespace Services
