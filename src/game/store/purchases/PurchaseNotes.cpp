#include "game/store/purchases/PurchaseNotes.h"

#include <algorithm>
#include <array>

#include "engine/core/Random.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using LogCode = Logger::LogCode;

namespace {

// Both return a note for each product. See PurchaseNotes for the difference.
SettingsDict<PendingPurchaseSetting>& GetLatest() {
    return GetPlayer().GetSettings().GetPendingPurchases();
}
SettingsDict<PendingPurchaseSetting>& GetEarlier() {
    return GetPlayer().GetSettings().GetRejectedPendingPurchases();
}

// Returns true if the store refuses a purchase because there is an earlier payment for the same product.
bool IsOfEarlierPayment(PurchaseFailureReason reason) {
    return reason == PurchaseFailureReason::ExistingPurchasePending || reason == PurchaseFailureReason::DuplicateTransaction;
}

// Notes always exist. Without an order, they have their default values.
bool HasOrder(const PendingPurchaseSetting& note) { return note.IsModified(); }

void Replace(PendingPurchaseSetting& note, const PendingPurchaseSetting& newNote) {
    note.Reset();
    note.SetFromJsonDataLocally(newNote.GetJsonDataLocally());
}

}  // namespace

// Called when the player orders a product. Returns a new note about the order. The note about their previous order of this product
// is kept as the earlier one, because the payment may still arrive. An even older note is lost.
PendingPurchaseSetting& PurchaseNotes::Begin(const std::string& productId) {
    PendingPurchaseSetting& note = GetLatest()[productId];
    if (HasOrder(note)) Replace(GetEarlier()[productId], /*newNote=*/note);
    note.Reset();
    note.ExpectPayment();
    return note;
}

bool PurchaseNotes::Has(const std::string& productId) const {
    return std::ranges::any_of(std::array{&GetLatest(), &GetEarlier()}, [&](auto* notes) {
        return notes->Has(productId) && HasOrder((*notes)[productId]);
    });
}

bool PurchaseNotes::MayBePaid(const std::string& productId) const {
    return std::ranges::any_of(std::array{&GetLatest(), &GetEarlier()}, [&](auto* notes) {
        return notes->Has(productId) && (*notes)[productId].MayBePaid();
    });
}

// Returns what the player has ordered last. If there is no note about it, returns a guess.
const PendingPurchaseSetting& PurchaseNotes::Find(const std::string& productId) {
    for (auto* notes : {&GetLatest(), &GetEarlier()}) {
        if (notes->Has(productId) && HasOrder((*notes)[productId])) return (*notes)[productId];
    }
    return Guess(productId);
}

// Guesses what the player has ordered if there is no note: the bundle with the least gold that belongs to the product. If no bundle
// belongs to the product, the guess is the smallest gold pack in the shop.
const PendingPurchaseSetting& PurchaseNotes::Guess(const std::string& productId) {
    Logger::Log(LogCode::PendingPurchaseError, "pendingProduct isn't modified.", productId);   // there is no note about it
    GameConfigurationWrapper& configuration = GetConfiguration();
    const Bundle* cheapest = nullptr;
    int count = 0;
    for (const Bundle& bundle : configuration.bundles) {
        if (bundle.productId != productId) continue;
        ++count;
        if (!cheapest || bundle[GoodType::Gold] < (*cheapest)[GoodType::Gold]) cheapest = &bundle;
    }
    std::string bundleId = cheapest ? cheapest->id : "";
    if (count > 1) Logger::Log(LogCode::PendingPurchaseError, "Too many suitableBundles found.");
    if (count == 0) {
        Logger::Log(LogCode::PendingPurchaseError, "No suitableBundles found.");
        const Product* base = configuration.ui.shopPopup.GetBaseProduct();
        const auto bundle = base ? configuration.GetBundleByProductId(base->id) : std::nullopt;
        if (bundle) bundleId = bundle->id;
    }
    guess.Reset();
    guess.SetBundleId(bundleId);
    guess.SetPurchaseFlowUUID(Engine::Random::MakeGuid());
    return guess;
}

// Called when the store has refused the latest order of a product. Keeps the note about this order if it may still be paid, or if
// the player may have paid already. Otherwise, deletes the note.
void PurchaseNotes::Refuse(const std::string& productId, PurchaseFailureReason reason) {
    PendingPurchaseSetting& latest = GetLatest()[productId];
    PendingPurchaseSetting& earlier = GetEarlier()[productId];
    if (IsOfEarlierPayment(reason)) {
        // The store is still working on an earlier order, which now counts as the latest one. Expect its payment for seven days.
        if (HasOrder(earlier)) Replace(latest, /*newNote=*/earlier);
        if (HasOrder(latest)) latest.ExpectPayment();
        return;
    }
    const bool mayBePaidAlready = reason == PurchaseFailureReason::SignatureInvalid;
    if (mayBePaidAlready) return;   // the note stays the latest one
    // The next order needs the place of the latest note. If this order may still be paid, it becomes the earlier one. There is only
    // one place for an earlier order, so an even older note is lost.
    const bool mayBePaidLater = reason == PurchaseFailureReason::Unknown;
    if (mayBePaidLater) Replace(earlier, /*newNote=*/latest);
    latest.Reset();
}

void PurchaseNotes::Clear(const std::string& productId) {
    GetLatest()[productId].Reset();
    GetEarlier()[productId].Reset();
}

}  // namespace Corvex
