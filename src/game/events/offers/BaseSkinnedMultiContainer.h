#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/events/BaseEventsManager.h"
#include "game/events/offers/IUpdatableContent.h"

namespace Engine {
class Button;
}

namespace Corvex {

// A button at the side of the map for an active offer or micro event. It shows the item's picture and how much time is left.
//
// Several of these buttons form a column. Each has an `index`, and shows the active item
// with that index. When an item ends, all items after it move up.
//
// If there is no item, only the child object with the visible button is hidden. This component
// stays active, so that it can notice new items.
template <class TConfig, class TSetting>
class BaseSkinnedMultiContainer : public Engine::Component, public IUpdatableContent {
public:
    using Item = ItemAndSetting<TConfig, TSetting>;
    using Items = std::vector<Item>;

    bool IsActivated() const override { return isShown; }
    void RefreshContent(bool forced) override;
    void UpdateContent() override;

    void Describe(Engine::Fields& fields) override;

protected:
    virtual Items GetActiveItems() = 0;
    virtual bool CanShowItem() const { return true; }
    virtual void ShowEventPopup(const Item& item, Placements placement, std::function<void()> afterAction) = 0;
    virtual Addressable GetAddressable(const Item& item) const = 0;   // may return null
    virtual std::string GetIconAddress(const BaseAddressable& content) const = 0;
    virtual void LoadAddressable(const BaseAddressable& content) { LoadIcon(buttonImage, GetIconAddress(content)); }
    virtual void EndExpiredItems() {}
    virtual void FinalShowSetup(const Item& item) {}
    virtual void ItemsVisibilityChanged() {}

    void OnCreate() override;
    void OnEnable() override { UpdateContent(); }
    void OnUpdate() override;
    void OnDestroy() override;
    void LoadIcon(const Engine::Handle<Engine::Image>& image, const std::string& address);

    Engine::Handle<Engine::Image> buttonImage;
    std::optional<Engine::UtcTime> endDate;   // when the item ends; empty if it never ends

private:
    std::optional<Item> FindItem();
    std::string GetKey(const Item& item) const;   // includes the skin, because an offer can return with a different skin
    void ShowTime();
    void OnButtonClicked();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> buttonGO, timeGO;
    Engine::Handle<Engine::Text> timeText;
    int index = 0;
    bool isShown = false;
    std::string shownKey;
    double nextCheckTime = 0;
};

}  // namespace Corvex
