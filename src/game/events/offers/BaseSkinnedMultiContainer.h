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

// The button beside the map of an offer or micro event that runs: its picture, and how much time is left. Several stand in one
// column, and each shows the item at its own place in the list of those that run; so one that ends makes room for the next.
// The button itself is a child, which the column places, for a hidden one must hear of new items, too.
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
    virtual Addressable GetAddressable(const Item& item) const = 0;   // may be none
    virtual std::string GetIconAddress(const BaseAddressable& content) const = 0;
    virtual void LoadAddressable(const BaseAddressable& content) { LoadIcon(buttonImage, GetIconAddress(content)); }
    virtual void EndItems() {}
    virtual void FinalShowSetup(const Item& item) {}
    virtual void ItemsVisibilityChanged() {}

    void OnCreate() override;
    void OnEnable() override { UpdateContent(); }
    void OnUpdate() override;
    void OnDestroy() override;
    void LoadIcon(const Engine::Handle<Engine::Image>& image, const std::string& address);

    Engine::Handle<Engine::Image> buttonImage;
    std::optional<Engine::UtcTime> objectiveDate;   // when the item ends

private:
    std::optional<Item> FindItem();
    std::string GetKey(const Item& item) const;   // with its art: the same offer may come again in another skin
    void ShowTime();
    void OnButtonClicked();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> buttonGO, timeGO;
    Engine::Handle<Engine::Text> timeText;
    int index = 0;
    bool isShown = false;
    std::string shownKey;
    double nextLookAt = 0;
};

}  // namespace Corvex
