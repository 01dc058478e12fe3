#include "game/events/offers/BaseSkinnedMultiContainer.h"

#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"

namespace Corvex {

using Engine::Clock;
using Extension::DateTimeExtension;

namespace {

constexpr double secondsBetweenChecks = 0.5;

}  // namespace

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::Describe(Engine::Fields& fields) {
    AUTHORED(fields, button, buttonGO, buttonImage, timeText, timeGO, index);
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnCreate() {
    buttonGO->SetActive(false);
    button->clicked.Add(*this, [this] { OnButtonClicked(); });
    UpdatableContents<TConfig>::Add(*this);
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnDestroy() {
    UpdatableContents<TConfig>::Remove(*this);
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::RefreshContent(bool forced) {
    if (forced || GetObject().IsActive()) UpdateContent();
}

template <class TConfig, class TSetting>
auto BaseSkinnedMultiContainer<TConfig, TSetting>::FindItem() -> std::optional<Item> {
    if (!CanShowItem()) return {};
    const Items items = GetActiveItems();
    return index < std::ssize(items) ? std::optional(items[index]) : std::nullopt;
}

template <class TConfig, class TSetting>
std::string BaseSkinnedMultiContainer<TConfig, TSetting>::GetKey(const Item& item) const {
    const Addressable content = GetAddressable(item);
    return item.first->GetKey() + (content ? content->GetAddress() : "");
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::UpdateContent() {
    if (DataFramework::IsNull()) return;
    EndItems();
    const auto item = FindItem();
    buttonGO->SetActive(item.has_value());
    if (std::exchange(isShown, item.has_value()) != item.has_value()) ItemsVisibilityChanged();
    const std::string key = item ? GetKey(*item) : "";
    const bool isNew = std::exchange(shownKey, key) != key;
    if (!item) return;

    const Addressable content = isNew ? GetAddressable(*item) : nullptr;
    if (content) LoadAddressable(*content);
    objectiveDate = Extension::Int64Extension::ToValidDateTime(item->second->GetEndTimestamp(*item->first), false);
    timeGO->SetActive(objectiveDate.has_value());
    FinalShowSetup(*item);
    ShowTime();
}

// Shows the picture with this address. The image is hidden until the picture has been loaded. If loading
// fails, the image appears with its old picture.
template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::LoadIcon(const Engine::Handle<Engine::Image>& image,
                                                            const std::string& address) {
    image->SetEnabled(false);
    const auto show = [self = Engine::Handle(this), image, key = shownKey](const Engine::SpriteRef& icon) {
        if (!self || self->shownKey != key) return;   // the button shows a different item by now
        if (icon) image->SetSprite(icon);
        image->SetEnabled(true);
    };
    const auto content = DataFramework::Get<AddressableManager>();
    if (const auto loaded = content->FindLoaded<Engine::Sprite>(address)) show(loaded);
    content->LoadAddressableAsset<Engine::Sprite>(address, show, [show] { show(nullptr); });
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnUpdate() {
    if (!isShown || Clock::GetUnscaledTime() < nextCheckTime) return;
    nextCheckTime = Clock::GetUnscaledTime() + secondsBetweenChecks;
    const auto item = FindItem();
    if (!item || GetKey(*item) != shownKey || (objectiveDate && Clock::GetUtc() >= *objectiveDate)) {
        UpdateContent();
    } else {
        ShowTime();
    }
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::ShowTime() {
    if (objectiveDate) timeText->SetText(DateTimeExtension::AsRemainingTimeString(*objectiveDate - Clock::GetUtc(), true));
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnButtonClicked() {
    const auto item = FindItem();
    if (!item) return UpdateContent();
    ShowEventPopup(*item, Placements::MenuButton, [] { UpdatableContents<TConfig>::UpdateAll(); });
}

template class BaseSkinnedMultiContainer<CorvexOffer, OfferSetting>;
template class BaseSkinnedMultiContainer<MicroEvent, MicroEventSetting>;

}  // namespace Corvex
