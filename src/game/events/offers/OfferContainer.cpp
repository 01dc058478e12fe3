#include "game/events/offers/OfferContainer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/AddressableManager.h"
#include "game/content/EventAddressables.h"
#include "game/content/OfferAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex {

REGISTER_COMPONENT(OfferContainer)
REGISTER_COMPONENT(MicroEventContainer)

namespace {

OffersManager& GetOffers() { return DataFramework::Get<TriggerManager>()->GetOffersManager(); }
MicroEventsManager& GetMicroEvents() { return DataFramework::Get<TriggerManager>()->GetMicroEventsManager(); }

constexpr float fillWhenEmpty = 0.1f, fillWhenFull = 0.86f;   // fill amounts at which the bar looks empty and full

}  // namespace

// --- OfferContainer

void OfferContainer::OnCreate() {
    BaseSkinnedMultiContainer::OnCreate();
    // Offers are hidden until the store is ready.
    DataFramework::Get<IAPHandler>()->initialized.Add(*this, [this] { UpdateContent(); });
}

OfferContainer::Items OfferContainer::GetActiveItems() { return GetOffers().GetActive(); }
bool OfferContainer::CanShowItem() const { return IAPHandler::IsInitialized(); }
Addressable OfferContainer::GetAddressable(const Item& item) const {
    return OfferAddressable::Get(*item.config, item.setting->GetAssignedSkin());
}

void OfferContainer::ShowEventPopup(const Item& item, Placements placement, std::function<void()> afterAction) {
    GetOffers().ShowOffer(item, placement, std::move(afterAction));
}

std::string OfferContainer::GetIconAddress(const BaseAddressable& content) const {
    return static_cast<const OfferAddressable&>(content).GetOfferMenuIconSpriteAddress();
}

void OfferContainer::ItemsVisibilityChanged() {
    if (const auto& map = Popup::PopupManager::GetInstance().GetLevelMap()) map->RefreshDog();
}

// --- MicroEventContainer

void MicroEventContainer::Describe(Engine::Fields& fields) {
    BaseSkinnedMultiContainer::Describe(fields);
    LIST_FIELDS(fields, fillbarBar, buttonImageBack);
}

// Returns the small tasks that have a button at the side of the map. The task to collect fireflies from tiles has its own widget.
MicroEventContainer::Items MicroEventContainer::GetActiveItems() {
    Items items = GetMicroEvents().GetActive();
    std::erase_if(items, [this](const Item& item) {
        const auto& [event, setting] = item;
        const bool hasOwnWidget = event->goal && event->goal->goal == MicroEvent::Goal::CollectWatermarks;
        const bool hasPicture = GetAddressable(item) != nullptr;   // false if no skin is configured
        return !event->showIcon || !hasPicture || hasOwnWidget;
    });
    return items;
}

void MicroEventContainer::ShowEventPopup(const Item& item, Placements placement, std::function<void()> afterAction) {
    if (item.config->showPopup) GetMicroEvents().ShowMicroEvent(item, placement, std::move(afterAction));
}

Addressable MicroEventContainer::GetAddressable(const Item& item) const {
    const std::string& skin = item.config->GetSkin(*item.setting);
    return skin.find_first_not_of(' ') == skin.npos ? nullptr : std::make_shared<MicroEventAddressable>(skin);
}

std::string MicroEventContainer::GetIconAddress(const BaseAddressable& content) const {
    return static_cast<const MicroEventAddressable&>(content).GetEventMenuIconSpriteAddress();
}

void MicroEventContainer::LoadAddressable(const BaseAddressable& content) {
    BaseSkinnedMultiContainer::LoadAddressable(content);
    const std::string background = static_cast<const MicroEventAddressable&>(content).GetEventMenuIconBackSpriteAddress();
    buttonImageBack->SetEnabled(false);   // hidden unless the skin has a picture for the background
    if (DataFramework::Get<AddressableManager>()->HasKey(background)) LoadIcon(buttonImageBack, background);
}

void MicroEventContainer::EndExpiredItems() { GetMicroEvents().EndItems(ItemEndReason::Expired); }

// Shows the player's progress in a bar on the button. Events without a goal have no bar, for example the happy hour.
void MicroEventContainer::FinalShowSetup(const Item& item) {
    const auto& [event, setting] = item;
    fillbarBar->GetObject().GetParent()->SetActive(event->goal.has_value());
    if (!event->goal) return;
    const auto progress = static_cast<float>(setting->GetProgressToTarget()), target = static_cast<float>(setting->GetTarget());
    fillbarBar->SetFillAmount(target >= 1 ? fillWhenEmpty + progress / target * (fillWhenFull - fillWhenEmpty) : 0);
}

}  // namespace Corvex
