#include "game/play/souvenirs/CollectionContainer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/IShop.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using AnalyticsDataDispatching::ItemReceivedReason;
using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(CollectionContainer)

namespace {

constexpr double fadeDuration = 0.3;          // while the panel appears
constexpr double secondsPerSouvenir = 0.15;   // if several copies of a souvenir arrive

int GetSelectedWorldId() { return GetPlayer().GetNonPersistent().GetSelectedWorldId(); }

}  // namespace

void CollectionContainer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, souvenirSlots, slotsAnchors, ticketUI, priceText, buySection, buyButton, currencyBar);
}

void CollectionContainer::OnCreate() {
    Assert::IsFalse(souvenirSlots.empty(), "souvenirSlots.IsNullOrEmpty()");
    if (buyButton) buyButton->clicked.Add(this, &CollectionContainer::OnBuyButtonPressed);
}

const ContentContainer::City* CollectionContainer::GetCurrentCity() {
    return GetConfiguration().GetCity(GetSelectedWorldId());
}

CollectionSetting& CollectionContainer::GetCollection() {
    return GetPlayer().GetProgress().GetWorld(GetSelectedWorldId()).GetCollection();
}

// Called when the panel opens. Players need souvenirs to open the next gate on the road. The panel shows how many they already
// have, and offers to sell them the others.
void CollectionContainer::OnEnable() {
    const City* city = GetCurrentCity();
    if (!city) return;   // after the last city, there are no souvenirs
    if (currencyBar) StartRoutine(PlayCurrencyBarIntroAnimation());   // shows how much gold the player has
    int gate = GetCollection().GetCurrentGateIndex(*city);   // -1 if all gates are open; the panel shouldn't open then
    Assert::IsTrue(gate != -1, "gateIndex is -1 in " + city->cityName);
    if (gate == -1) gate = city->GetGateCount() - 1;   // the assertion only logs the fault, so show the last gate
    collectables = city->GetCollectableIndicesForGate(gate);
    UpdateSlots();
    RefreshTicket();   // the ticket for the gate counts the player's souvenirs, too
    ShowOffer();
    offer.guard.OnPriceShown(fadeDuration);   // the player can't buy anything by accident before the price has faded in
    if (buyButton) buyButton->SetInteractable(true);
}

void CollectionContainer::OnDisable() {
    if (currencyBar) currencyBar->GetObject().SetActive(false);
}

Engine::Routine CollectionContainer::PlayCurrencyBarIntroAnimation() {
    co_await Engine::Seconds{0.5};
    currencyBar->GetObject().SetActive(true);
    currencyBar->PlayIntroAnimation();
}

void CollectionContainer::HideCurrencyBar() {
    StopAllRoutines();   // if the counter hasn't appeared yet, it no longer will
    if (currencyBar) currencyBar->PlayOutroAnimation();
}

void CollectionContainer::RefreshTicket() {
    if (ticketUI) ticketUI->OnProgessChanged();
}

// Shows each souvenir in its own slot, and hides the remaining slots and rows.
void CollectionContainer::UpdateSlots() {
    constexpr int slotsPerRow = 3;
    const int count = static_cast<int>(std::ssize(collectables));
    for (int i = 0; i < std::ssize(souvenirSlots); ++i) {
        if (i < count) UpdateSlot(*souvenirSlots[i], collectables[i]);
        souvenirSlots[i]->GetObject().SetActive(i < count);
    }
    for (int i = 0; i < std::ssize(slotsAnchors); ++i) slotsAnchors[i]->SetActive(slotsPerRow * i < count);
}

void CollectionContainer::UpdateSlot(SouvenirSlot& slot, int collectableIndex) {
    const int needed = GetRequired(collectableIndex);
    slot.UpdateWithData({needed - GetMissing(collectableIndex), needed, collectableIndex}, false);
}

int CollectionContainer::GetRequired(int collectableIndex) {
    const City* city = GetCurrentCity();
    return city ? city->GetRequiredAmountForCollectable(collectableIndex) : 0;
}

int CollectionContainer::GetMissing(int collectableIndex) const {
    const auto& found = GetCollection().GetCollectables()[collectableIndex];
    if (found.GetClaimed()) return 0;
    return std::max(GetRequired(collectableIndex) - found.GetAmount(), 0);
}

int CollectionContainer::GetMissingSouvenirsCount() const {
    int missing = 0;
    for (const int index : collectables) missing += GetMissing(index);
    return missing;
}

int CollectionContainer::GetPriceForMissingSouvenirs() const {
    return GetMissingSouvenirsCount() * GetConfiguration().pricePerSouvenir;
}

// Creates a bundle with all missing souvenirs. The ID contains their number, because ShowOffer() compares offers by ID and price.
GoldOffer CollectionContainer::MakeOffer() const {
    GoldOffer all = {.price = GetPriceForMissingSouvenirs()};
    all.bundle.id = fmt::format("GetAll x {}", GetMissingSouvenirsCount());
    auto& missing = all.bundle.collectables[GetSelectedWorldId()].collectables;
    for (const int index : collectables) missing[index] = GetMissing(index);
    return all;
}

// Shows the current price of all missing souvenirs. Returns true if the offer has changed since the last call, for example because
// of a new configuration.
bool CollectionContainer::ShowOffer() {
    GoldOffer newOffer = MakeOffer();
    const bool hasChanged = newOffer != offer;
    if (!hasChanged) newOffer.guard = offer.guard;   // it knows since when the player sees the price
    offer = std::move(newOffer);   // even with the same price, the souvenirs can be others: those for the next gate
    if (buySection) buySection->SetActive(offer.price > 0);
    if (priceText) priceText->SetText(Translate("buy_missingSouvenirs", offer.price));
    return hasChanged;
}

// If the offer has changed since it was displayed, shows the new price instead of selling. The player has to press the
// button again.
void CollectionContainer::OnBuyButtonPressed() {
    const bool hasChanged = ShowOffer();
    if (hasChanged) return;
    using enum VirtualGoodsHandler::ConsumeVirtualGoodResponseType;
    const auto response = DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(offer, ItemReceivedReason::BuyMissingSouvenirs);
    if (response == InsufficentQuantity) Commands::RunOn(OpenShop(), *this);
    if (response != Successful) return;
    GetPlayer().SyncWithServer();
    Commands::RunOn(ShowBought(), *this);
}

// To open the next gate, players need several copies of some souvenirs. They have just bought all that were missing. Lets them see
// how the slots of these souvenirs fill up, one copy at a time. All slots fill up at once, until the last one is full.
CommandEnumerator CollectionContainer::ShowBought() {
    const Zuzivaz::ButtonHold blockedButtons;   // until the slots are full
    buyButton->SetInteractable(false);
    int copiesForEmptiestSlot = 0;
    for (const auto& [souvenir, boughtCopies] : offer.bundle.collectables[GetSelectedWorldId()].collectables) {
        copiesForEmptiestSlot = std::max(copiesForEmptiestSlot, boughtCopies);
    }
    for (int i = 0; i < copiesForEmptiestSlot; ++i) {
        for (const auto& slot : souvenirSlots) slot->IncreaseAmount();   // does nothing if the slot is already full
        const float pitch = 1 + 0.1f * static_cast<float>(i);
        co_yield Commands::PlayAudio(SoundEffectType::ButtonPop, pitch);
        co_yield Commands::WaitForSeconds(secondsPerSouvenir);
    }
    bought();   // this event closes the panel
}

// Called when the player wants to buy the missing souvenirs, but doesn't have enough gold. Opens the shop, in which they can buy
// gold.
CommandEnumerator CollectionContainer::OpenShop() {
    const Zuzivaz::ButtonHold blockedButtons;   // until the shop opens
    const int neededGold = offer.price;
    // The gold counter shakes first, so that the player sees why the shop opens. It only shakes if they have less than
    // `neededGold`.
    if (currencyBar) currencyBar->PlayWiggleAnimation(neededGold);
    co_yield Commands::WaitWhile([bar = currencyBar] { return bar && bar->IsAnimating(); });
    DataFramework::Get<Popup::IShop>()->ShowShopPopup(PopupShopReason::Souvenirs, {});
}

}  // namespace Corvex
