#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "game/events/AddressableCache.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/PopupData.h"
#include "game/state/liveops/TriggerItemSetting.h"

namespace Corvex {

class GameConfigBehaviour;
class TriggerManager;
class UserDataBehaviour;

// An offer or micro event, and the player's state for it. The shared pointer stays valid when the configuration is reloaded.
template <class TConfig, class TSetting>
using ItemAndSetting = std::pair<std::shared_ptr<const TConfig>, TSetting*>;
using TriggerItems = std::vector<ItemAndSetting<TriggerConfigurable, TriggerItemSetting>>;   // offers and micro events

// Base class of OffersManager and MicroEventsManager. An "item" is an offer or a micro event.
//
// An item is first made available to the player. Then it becomes active, usually when its popup opens. TriggerManager controls
// both steps: when the player opens the shop, for example, it calls UpdateAvailableItems() and then TryActivate().
template <class TConfig, class TSetting>
class BaseEventsManager {
public:
    using Item = ItemAndSetting<TConfig, TSetting>;
    using Items = std::vector<Item>;
    using Trigger = std::function<bool(const TriggerConditionData& triggers)>;
    using PopupData = Zuzivaz::PopupData;

    BaseEventsManager(int maxItems, TriggerManager& triggersManager, std::unique_ptr<AddressableCache> cache);
    virtual ~BaseEventsManager() = default;

    virtual bool AnyItemsAvailable() const = 0;   // whether the player's state is loaded, and the configuration has any items
    virtual const std::vector<TConfig>& GetItemsSource() const = 0;
    virtual void ReleaseUnusedItemsAssets() = 0;
    TSetting& GetSetting(const TConfig& item);

    Items GetActive();
    bool HadAnotherVariant(const TConfig& item);   // whether the player was ever given a different variant of the item
    void Cache(const std::function<Addressable(const TConfig& item)>& get);
    // Adds the addresses of art that mustn't be unloaded: everything that available items use.
    void GetDynamicAddressesToStay(std::set<std::string>& addresses);

    // Ends items that have expired or become invalid, and items that are configured to end for `endReason`. Before that, resumes
    // items that ended too early, for example because the device's clock was wrong.
    void EndItems(ItemEndReason endReason);

    // Makes items with a matching trigger available, and returns them. If you call this several times on the same occasion, pass
    // the results of the earlier calls as mustBeAlreadyActivated. Those items then count towards maxItems.
    TriggerItems UpdateAvailableItems(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated);
    // Activates items at once, or adds commands to itemsCommands that activate them later. Most of these commands open a popup.
    // Begins with activatedItems, the result of UpdateAvailableItems(). All other items that may appear at this placement follow.
    void TryActivate(const TriggerItems& activatedItems, Placements placement, const TriggerItems& itemsToSkip,
                     CommandLibrary::CommandList& itemsCommands);

    std::map<std::string, int> shownSkins;   // how many popups show a skin now; key: the address of its art

protected:
    // Keeps an item's art loaded as long as this object exists.
    class ShownSkin {
    public:
        ShownSkin(BaseEventsManager& manager, const TConfig& item);
        ShownSkin(const ShownSkin&) = delete;
        ~ShownSkin() { --manager.shownSkins[address]; }

    private:
        std::shared_ptr<TriggerManager> triggers;   // keeps `manager` alive
        BaseEventsManager& manager;
        std::string address;
    };

    virtual void FillActive(Items& items) = 0;
    virtual bool ShouldCountForActive(const TConfig& item) const = 0;   // whether the item counts towards maxItems
    virtual TSetting& GetSettingInternal(const TConfig& item) = 0;      // creates the player's state for the item if there is none
    virtual bool HasSetting(const TConfig& item) const = 0;
    virtual Addressable GetAddressable(const TConfig& item) const = 0;

    virtual TriggerItems MakeItemsAvailable(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated) = 0;
    virtual bool CanMakeAvailable(const TConfig& item, TSetting& setting, int itemsActivated, int limit) = 0;
    virtual bool CanShowItemAdditionalCheck(const TConfig& item) { return true; }

    // Activates the item, or adds a command to itemsCommands that does so later, usually by opening a popup.
    //
    // activatedToShow is the number of new items so far. When it reaches maxAvailableToShow, no more new items are added.
    // Returns the updated number.
    virtual int ProcessActivation(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                  int activatedToShow, int maxAvailableToShow,
                                  const std::vector<std::shared_ptr<const TConfig>>& justActivated) = 0;
    virtual CommandLibrary::CommandDelegate ShowItemPopup(const TConfig& item, const PopupData& data,
                                                          bool forceShow) = 0;
    virtual CommandLibrary::CommandDelegate OnPreShowing(const Addressable& addressable, const PopupData& data);

    // Makes items available whose trigger matches, but no more than `limit`. Items with the highest numericId come first. If an
    // item has several variants, only one of them becomes available.
    //
    // Items for which counts() returns false don't use up the limit. Immediate offers are added even if the limit is reached.
    TriggerItems MakeAvailable(int limit, const Trigger& trigger,
                               const std::function<bool(const TConfig& item)>& counts = {});
    Items GetActiveOrAvailable();
    Item Keep(const TConfig& item);
    CommandLibrary::CommandDelegate ShowPopup(const Item& item, const PopupData& data, bool forceShow);   // loads the art first

    int GetMaxItems() const { return maxItems; }
    TriggerManager& GetTriggersManager() const { return triggersManager; }
    AddressableCache& GetCache() const { return *cache; }

private:
    using PopupCommand = CommandLibrary::CommandDelegate;

    std::vector<const TConfig*> GetByPriority() const;
    bool CanBeMadeAvailable(const TConfig& item, TSetting& setting, const Trigger& trigger, int count, int limit);
    bool CanShow(const Item& item, Placements placement, bool skipPlacement);
    static Items Select(const TriggerItems& items);
    PopupCommand PrewarmAssetsAndContinueWith(const Addressable& addressable, PopupCommand command,
                                              const PopupData& data);

    int maxItems;
    TriggerManager& triggersManager;
    std::unique_ptr<AddressableCache> cache;
};

}  // namespace Corvex
