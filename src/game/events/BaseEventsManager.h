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

// An item, which outlives a reload of the configuration, and what the player did with it.
template <class TConfig, class TSetting>
using ItemAndSetting = std::pair<std::shared_ptr<const TConfig>, TSetting*>;
using TriggerItems = std::vector<ItemAndSetting<TriggerConfigurable, TriggerItemSetting>>;   // of all kinds

// Runs the offers or the micro events for the player. At a moment on the map or in the shop, the trigger manager first has
// those made available that fit it, then lets each manager activate what may show there.
//
// An available item was chosen for the player and has not ended since: its art stays loaded. An active one is running.
template <class TConfig, class TSetting>
class BaseEventsManager {
public:
    using Item = ItemAndSetting<TConfig, TSetting>;
    using Items = std::vector<Item>;
    using Trigger = std::function<bool(const TriggerConditionData& triggers)>;
    using PopupData = Zuzivaz::PopupData;

    BaseEventsManager(int maxItems, TriggerManager& triggersManager, std::unique_ptr<AddressableCache> cache);
    virtual ~BaseEventsManager() = default;

    virtual bool AnyItemsAvailable() const = 0;                    // in the configuration; if not, nothing happens here
    virtual const std::vector<TConfig>& GetItemsSource() const = 0;
    virtual void ReleaseUnusedItemsAssets() = 0;
    TSetting& GetSetting(const TConfig& item);

    Items GetActive();
    bool HadAnotherVariant(const TConfig& item);                   // the player, whenever it was
    void Cache(const std::function<Addressable(const TConfig& item)>& get);
    void GetDynamicAddressesToStay(std::set<std::string>& addresses);
    void EndItems(ItemEndReason endReason);                        // those that have reason to

    TriggerItems UpdateAvailableItems(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated);
    void TryActivate(const TriggerItems& activatedItems, Placements placement, const TriggerItems& itemsToSkip,
                     CommandLibrary::CommandList& itemsCommands);

    std::map<std::string, int> shownSkins;                         // how many popups need the art at an address

protected:
    // The art of an item stays loaded as long as one of these exists.
    class ShownSkin {
    public:
        ShownSkin(BaseEventsManager& manager, const TConfig& item);
        ShownSkin(const ShownSkin&) = delete;
        ~ShownSkin() { --manager.shownSkins[address]; }

    private:
        std::shared_ptr<TriggerManager> triggers;   // which owns the other one
        BaseEventsManager& manager;
        std::string address;
    };

    virtual void FillActive(Items& items) = 0;
    virtual bool ShouldCountForActive(const TConfig& item) const = 0;   // towards the most that may run at once
    virtual TSetting& GetSettingInternal(const TConfig& item) = 0;      // made if it is missing
    virtual bool HasSetting(const TConfig& item) const = 0;
    virtual Addressable GetAddressable(const TConfig& item) const = 0;

    virtual TriggerItems MakeItemsAvailable(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated) = 0;
    virtual bool CanMakeAvailable(const TConfig& item, TSetting& setting, int itemsActivated, int limit) = 0;
    virtual bool CanShowItemAdditionalCheck(const TConfig& item) { return true; }

    // Activates the item when it is due and adds its popup. Gives the number of those shown that are new.
    virtual int ProcessActivation(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                  int activatedToShow, int maxAvailableToShow,
                                  const std::vector<std::shared_ptr<const TConfig>>& justActivated) = 0;
    virtual CommandLibrary::CommandDelegate ShowItemPopup(const TConfig& item, const PopupData& data,
                                                          bool forceShow) = 0;
    virtual CommandLibrary::CommandDelegate OnPreShowing(const Addressable& addressable, const PopupData& data);

    // The newest first, and of the variants of one number only one. Who is shown at once counts for no limit.
    TriggerItems MakeAvailable(int limit, const Trigger& trigger,
                               const std::function<bool(const TConfig& item)>& counts = {});
    Items GetActiveOrAvailable();
    Item Keep(const TConfig& item);
    CommandLibrary::CommandDelegate ShowPopup(const Item& item, const PopupData& data,
                                              bool forceShow);  // once its art is there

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
