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
    LIST_FIELDS(fields, button, buttonGO, buttonImage, timeText, timeGO, index);
}

// The button opens an offer, or a task that the player can do for a reward (a micro event). It stays hidden until UpdateContent()
// finds one.
template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnCreate() {
    buttonGO->SetActive(false);   // the object with everything that the player sees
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

// Several of these buttons form a column. Each belongs to an offer, or to a task that the player can do for a reward. Returns the
// offer or task of this button, or nothing if there are fewer of them than buttons.
template <class TConfig, class TSetting>
auto BaseSkinnedMultiContainer<TConfig, TSetting>::FindItem() -> std::optional<Item> {
    if (!CanShowItem()) return {};
    const Items items = GetActiveItems();
    return index < std::ssize(items) ? std::optional(items[index]) : std::nullopt;
}

// Identifies what the button shows. The key includes the skin, because an offer can return with a different skin.
template <class TConfig, class TSetting>
std::string BaseSkinnedMultiContainer<TConfig, TSetting>::GetKey(const Item& item) const {
    const Addressable skin = GetAddressable(item);
    return item.config->GetKey() + (skin ? skin->GetAddress() : "");
}

// Shows the current item's picture and time, or hides the button if there is no item.
template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::UpdateContent() {
    if (DataFramework::IsNull()) return;   // the game is quitting
    EndExpiredItems();
    const auto item = FindItem();
    buttonGO->SetActive(item.has_value());
    const bool wasShown = isShown;
    isShown = item.has_value();
    if (isShown != wasShown) ItemsVisibilityChanged();
    const std::string oldKey = shownKey;
    shownKey = item ? GetKey(*item) : "";
    if (!item) return;

    const Addressable skin = GetAddressable(*item);
    if (skin && shownKey != oldKey) LoadAddressable(*skin);
    endDate = Extension::Int64Extension::ToValidDateTime(item->setting->GetEndTimestamp(*item->config), /*asLocal=*/false);
    timeGO->SetActive(endDate.has_value());
    FinalShowSetup(*item);
    ShowTime();
}

// Shows a picture on the button of an offer, or of a task that the player can do for a reward. The picture may have to be
// downloaded, so the image is hidden until then. If that fails, the image keeps its old picture.
template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::LoadIcon(const Engine::Handle<Engine::Image>& image,
                                                            const std::string& address) {
    image->SetEnabled(false);
    const auto show = [self = Engine::Handle(this), image, key = shownKey](const Engine::SpriteRef& icon) {
        if (!self || self->shownKey != key) return;   // the button belongs to another offer or task by now
        if (icon) image->SetSprite(icon);
        image->SetEnabled(true);
    };
    const auto content = DataFramework::Get<AddressableManager>();
    // LoadAddressableAsset() only calls `show` in a later frame. If the picture is already loaded, show it at once, so that the
    // button doesn't flicker. The second call is still necessary, because it keeps the picture loaded.
    if (const auto loaded = content->FindLoaded<Engine::Sprite>(address)) show(loaded);
    content->LoadAddressableAsset<Engine::Sprite>(address, show, /*errorCallback=*/[show] { show(nullptr); });
}

// Every half a second, updates the time that is left, or everything if the button has to show another item.
template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnUpdate() {
    if (!isShown || Clock::GetUnscaledTime() < nextCheckTime) return;
    nextCheckTime = Clock::GetUnscaledTime() + secondsBetweenChecks;
    const auto item = FindItem();
    const bool isTimeUp = endDate && Clock::GetUtc() >= *endDate;
    if (!item || GetKey(*item) != shownKey || isTimeUp) {
        UpdateContent();
    } else {
        ShowTime();
    }
}

template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::ShowTime() {
    if (endDate) timeText->SetText(DateTimeExtension::AsRemainingTimeString(*endDate - Clock::GetUtc(), /*includeSeconds=*/true));
}

// The button belongs to an offer, or to a task that the player can do for a reward. Called when the player taps it: opens the
// popup.
template <class TConfig, class TSetting>
void BaseSkinnedMultiContainer<TConfig, TSetting>::OnButtonClicked() {
    const auto item = FindItem();
    if (!item) return UpdateContent();   // hides the button, because the offer or task has just ended
    // The popup calls this after each purchase from an offer, and when the player has finished a task. The button may have to
    // disappear then, and the buttons below it move up.
    const auto updateAllButtons = [] { UpdatableContents<TConfig>::UpdateAll(); };
    ShowEventPopup(*item, Placements::MenuButton, updateAllButtons);
}

template class BaseSkinnedMultiContainer<CorvexOffer, OfferSetting>;
template class BaseSkinnedMultiContainer<MicroEvent, MicroEventSetting>;

}  // namespace Corvex
