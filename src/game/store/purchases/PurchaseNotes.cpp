#include "game/store/purchases/PurchaseNotes.h"

#include <algorithm>
#include <array>
#include <vector>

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

// Notes are never deleted. Without an order, they have their default values.
bool HasOrder(const PendingPurchaseSetting& note) { return note.IsModified(); }

// Returns the note about the player's order, or null if there is no order.
const PendingPurchaseSetting* FindOrder(SettingsDict<PendingPurchaseSetting>& notes, const std::string& productId) {
    if (!notes.Has(productId)) return nullptr;   // the next line would add an empty note
    const PendingPurchaseSetting& note = notes[productId];
    return HasOrder(note) ? &note : nullptr;
}

void Replace(PendingPurchaseSetting& note, const PendingPurchaseSetting& newNote) {
    note.Reset();
    note.SetFromJsonDataLocally(newNote.GetJsonDataLocally());
}

// Called if it isn't known which goods the player has ordered together with a product. Returns the ID of a bundle with goods.
// Several bundles can belong to the same product, because they cost the same. This chooses the one with the least gold.
std::string GuessBundleId(const std::string& productId) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    std::vector<const Bundle*> bundles;
    for (const Bundle& bundle : configuration.bundles) {
        if (bundle.productId == productId) bundles.push_back(&bundle);
    }
    if (bundles.empty()) {
        Logger::Log(LogCode::PendingPurchaseError, "No suitableBundles found.");
        // The game doesn't sell this product any more. The player may have paid, so they get at least the smallest pack of gold.
        const Product* smallestGoldPack = configuration.ui.shopPopup.GetBaseProduct();
        const auto bundle = smallestGoldPack ? configuration.GetBundleByProductId(smallestGoldPack->id) : std::nullopt;
        return bundle ? bundle->id : "";
    }
    if (bundles.size() > 1) Logger::Log(LogCode::PendingPurchaseError, "Too many suitableBundles found.");
    const auto getGold = [](const Bundle* bundle) { return (*bundle)[GoodType::Gold]; };
    return (*std::ranges::min_element(bundles, {}, getGold))->id;
}

}  // namespace

// Called when the player orders a product for money. Returns an empty note, in which the caller saves what the player gets for the
// payment. Payments can take days, so the game keeps two notes for each product: one about the latest order, and one about the
// order before. Notes about even older orders are lost.
PendingPurchaseSetting& PurchaseNotes::Begin(const std::string& productId) {
    PendingPurchaseSetting& latest = GetLatest()[productId];
    if (HasOrder(latest)) Replace(/*note=*/GetEarlier()[productId], /*newNote=*/latest);
    latest.Reset();
    latest.ExpectPayment();   // for the next seven days
    return latest;
}

bool PurchaseNotes::Has(const std::string& productId) const {
    return FindOrder(GetLatest(), productId) || FindOrder(GetEarlier(), productId);
}

bool PurchaseNotes::MayBePaid(const std::string& productId) const {
    return std::ranges::any_of(std::array{&GetLatest(), &GetEarlier()}, [&](auto* notes) {
        return notes->Has(productId) && (*notes)[productId].MayBePaid();
    });
}

// Returns what the player has ordered last. If there is no note about it, returns a guess.
const PendingPurchaseSetting& PurchaseNotes::Find(const std::string& productId) {
    if (const auto* latest = FindOrder(GetLatest(), productId)) return *latest;
    if (const auto* earlier = FindOrder(GetEarlier(), productId)) return *earlier;
    return Guess(productId);
}

// When the player orders a product for money, the game saves a note about the goods. This is called if the phone's store has
// accepted or refused a payment, but the note was lost. Returns a new note with a guess.
const PendingPurchaseSetting& PurchaseNotes::Guess(const std::string& productId) {
    Logger::Log(LogCode::PendingPurchaseError, "pendingProduct isn't modified.", productId);
    const std::string bundleId = GuessBundleId(productId);
    guess.Reset();
    guess.SetBundleId(bundleId);
    guess.SetPurchaseFlowUUID(Engine::Random::MakeGuid());   // connects all reports to analytics about this purchase
    return guess;
}

// Called when the phone's store has refused an order. Until now, there were up to two notes about orders of this product: one about
// this order, the latest, and one about an earlier order. Decides which of them are still needed, because a payment may arrive.
void PurchaseNotes::Refuse(const std::string& productId, PurchaseFailureReason reason) {
    PendingPurchaseSetting& latest = GetLatest()[productId];
    PendingPurchaseSetting& earlier = GetEarlier()[productId];
    if (IsOfEarlierPayment(reason)) {
        // The store has refused this order because it is still working on the payment for the earlier one. So only keep that one.
        if (HasOrder(earlier)) Replace(latest, /*newNote=*/earlier);
        if (HasOrder(latest)) latest.ExpectPayment();   // this payment can still arrive in the next seven days
    } else if (reason == PurchaseFailureReason::SignatureInvalid) {
        // The store has reported a payment, but its signature was wrong. The player may have paid, so keep both notes.
    } else if (reason == PurchaseFailureReason::Unknown) {
        // The player may still pay. Keep the note, but as the earlier one, to have room for the next order.
        Replace(earlier, /*newNote=*/latest);
        latest.Reset();
    } else {
        latest.Reset();   // the player won't pay, for example because they have cancelled the order
    }
}

void PurchaseNotes::Clear(const std::string& productId) {
    GetLatest()[productId].Reset();
    GetEarlier()[productId].Reset();
}

}  // namespace Corvex
