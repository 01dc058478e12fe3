#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "game/events/AddressableCache.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/PopupData.h"
#include "game/state/liveops/TriggerItemSetting.h"
#include "game/state/ports/ITriggers.h"

namespace Corvex {

class GameConfigBehaviour;
class TriggerManager;
class UserDataBehaviour;

using TriggerItems = std::vector<ItemAndSetting<TriggerConfigurable, TriggerItemSetting>>;   // offers and micro events

// Base class of OffersManager and MicroEventsManager. An "item" is an offer or a micro event.
//
// An item is first made available to the player. Then it becomes active, usually when its popup opens. TriggerManager controls
// both steps: when the player opens the shop, for example, it calls UpdateAvailableItems() and then QueueDuePopups().
template <class TConfig, class TSetting>
class BaseEventsManager {
public:
    using Item = ItemAndSetting<TConfig, TSetting>;
    using Items = std::vector<Item>;
    // Tells whether items with these triggers can appear on the current occasion, for example when the player opens the shop.
    using OccasionFilter = std::function<bool(const TriggerConditionData& triggers)>;
    using PopupData = Zuzivaz::PopupData;

    BaseEventsManager(int maxItems, TriggerManager& triggersManager, std::unique_ptr<AddressableCache> cache);
    virtual ~BaseEventsManager() = default;

    virtual bool HasItems() const = 0;   // whether the player's state is loaded, and the configuration has any items
    virtual const std::vector<TConfig>& GetAllItems() const = 0;   // from the configuration
    virtual void ReleaseUnusedItemsAssets() = 0;
    TSetting& GetSetting(const TConfig& item);

    Items GetActive();
    bool HadAnotherVariant(const TConfig& item);   // whether the player was ever given a different variant of the item
    // Starts to check whether the art of all active items is on the device. getArt may return null.
    void CheckArtOfActive(const std::function<Addressable(const TConfig& item)>& getArt);
    // Adds the addresses of art that mustn't be unloaded: everything that available items use.
    void AddArtToKeep(std::set<std::string>& addresses);

    // Ends items that have expired or become invalid, and items that are configured to end for `endReason`.
    void EndItems(ItemEndReason endReason);

    // Makes items with a matching trigger available, and returns them. If you call this several times on the same occasion, pass
    // the results of the earlier calls as madeAvailableBefore. Those items then count towards maxItems.
    TriggerItems UpdateAvailableItems(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore);
    // Adds commands to itemsCommands that open the popups of all items that may appear at this placement. Most items start when
    // their popup opens. Those without a popup start at once or with their command. Begins with `madeAvailable`, the result of
    // UpdateAvailableItems(). Skips running items in `justShown`.
    void QueueDuePopups(const TriggerItems& madeAvailable, Placements placement, const TriggerItems& justShown,
                        CommandLibrary::CommandList& itemsCommands);

    std::map<std::string, int> openPopupsByArt;   // how many open popups show each art; key: the address of the art

protected:
    // Keeps an item's art loaded as long as this object exists. See ReleaseUnusedItemsAssets().
    class ShownSkin {
    public:
        ShownSkin(BaseEventsManager& manager, const TConfig& item);
        ShownSkin(const ShownSkin&) = delete;
        ~ShownSkin() { --manager.openPopupsByArt[address]; }

    private:
        std::shared_ptr<TriggerManager> ownerOfManager;   // keeps `manager` alive
        BaseEventsManager& manager;
        std::string address;   // empty if the item has no art
    };

    virtual void FillActive(Items& items) = 0;
    virtual bool HasButtonOnMap(const TConfig& item) const = 0;   // there is room for the buttons of maxItems running items
    virtual TSetting& FindOrCreateSetting(const TConfig& item) = 0;
    virtual bool HasSetting(const TConfig& item) const = 0;
    virtual Addressable GetAddressable(const TConfig& item) const = 0;   // the item's art, or null

    virtual TriggerItems MakeItemsAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) = 0;
    virtual bool CanMakeAvailable(const TConfig& item, TSetting& setting, bool areAllPlacesFree) = 0;
    virtual bool IsReadyToShow(const TConfig& item) { return true; }
    virtual bool IsUnreadMessage(const Item& item) const { return false; }

    // Starts the item, or reminds the player of it if it is already running. Most items do this in a popup, so this function only
    // adds a command to itemsCommands, which opens the popup later.
    //
    // `startingItems` are the new items that use one of the free places. Adds this item if it is one of them. When there are
    // `freePlaces` of them, does nothing for new items that need a place.
    virtual void StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                 std::vector<std::shared_ptr<const TConfig>>& startingItems, int freePlaces) = 0;
    virtual CommandLibrary::CommandDelegate ShowItemPopup(const TConfig& item, const PopupData& data) = 0;
    virtual CommandLibrary::CommandDelegate OnPreShowing(const Addressable& addressable, const PopupData& data);

    // Makes items available whose trigger matches, as long as there are free places. Items with the highest numericId come first.
    // If an item has several variants, only one of them becomes available.
    //
    // Items for which needsPlace() returns false don't use up a place. Offers for players who run out of moves are added even if no
    // place is free.
    TriggerItems MakeAvailable(int freePlaces, const OccasionFilter& matchesOccasion,
                               const std::function<bool(const TConfig& item)>& needsPlace = {});
    Items GetActiveOrAvailable();
    Item GetItem(const TConfig& item);
    static Items SelectOwnKind(const TriggerItems& items);
    CommandLibrary::CommandDelegate ShowPopup(const Item& item, const PopupData& data);   // loads the art first

    int GetMaxItems() const { return maxItems; }
    TriggerManager& GetTriggersManager() const { return triggersManager; }
    AddressableCache& GetCache() const { return *cache; }

private:
    std::vector<const TConfig*> GetByPriority() const;
    bool MeetsAllConditions(const TConfig& item, TSetting& setting, const OccasionFilter& matchesOccasion, bool areAllPlacesFree);
    bool CanOpenPopup(const Item& item, Placements placement);
    void UpdateArtOnDevice();
    bool AllowsPopupIn(const Item& item, Placements placement);
    bool IsOlderItemDue(const Item& item, Placements placement);
    Items GetOlderItems(const Items& newItems, const Items& triedBefore);
    int CountFreePlaces(const Items& olderItems) const;
    CommandLibrary::CommandDelegate LoadArtAndOpen(const Addressable& art, CommandLibrary::CommandDelegate openPopup,
                                                   const PopupData& data);

    int maxItems;
    TriggerManager& triggersManager;
    std::unique_ptr<AddressableCache> cache;
};

}  // namespace Corvex
