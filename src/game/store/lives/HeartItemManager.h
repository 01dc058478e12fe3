#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "game/config/records/Bundle.h"
#include "game/config/records/UserInterface.h"

namespace Corvex {
class StorePurchase;
struct GoldOffer;
}

namespace Corvex::Purchasable {
class ShopItemBarView;
class ShopItemContainerView;
class ShopItemHeartView;
}

namespace Corvex::Zuzivaz {

class FreeHeartAdManager;

// Offers lives for gold or for watching a video, and a permanent additional life for money. The shop adds these items to its own
// list. Screens that only offer lives can call CreateHeartPackages().
class HeartItemManager : public Engine::Component {
public:
    using Entry = UserInterface::ShopPopup::Product;
    using Container = Purchasable::ShopItemContainerView;

    static std::optional<Entry> GetHeartRefillProduct();
    static std::optional<Bundle> GetHeartRefillBundle();
    static std::optional<Entry> GetAdditionalHeartProduct();
    static std::optional<Bundle> GetUnlimitedHeartBundle(const std::string& bundleId);
    static std::string GetRefillingTime();   // time until the next life, such as "29:59"

    static bool IsOffered(const Entry& entry);   // whether the item is available to the player
    void CreateItem(const Entry& entry, Container& container);

    // Removes all items, and creates them again. Returns the y coordinate of the list's lower end.
    float CreateHeartPackages(std::function<void()> outOfGoldAction, std::function<void(const std::string&)> errorAction = {},
                              bool isOutOfHeartsPU = false);
    void Clear();

    void Describe(Engine::Fields& fields) override;

private:
    void AddExtraHeart(const Entry& entry, const Bundle& bundle, Container& container);
    void AddFreeHeart(const Entry& entry, const Bundle& bundle, Container& container);
    void AddFriends(const Entry& entry, Container& container) const;
    void AddHearts(const Entry& entry, const Bundle& bundle, Container& container);
    void BuyHearts(UserInterface::ProductType type, const GoldOffer& offer) const;
    void ExplainFullHearts() const;

    Engine::Handle<StorePurchase> purchase;
    Engine::Handle<FreeHeartAdManager> adBehaviour;
    Engine::Handle<Container> containerTemplate;
    Engine::Handle<Purchasable::ShopItemHeartView> heartTemplate;
    Engine::Handle<Purchasable::ShopItemBarView> extraHeartTemplate, heartBarTemplate, friendsTemplate;
    // outOfGold is called if the player can't pay, and showError if they can't have more lives. If these functions are
    // null, a toast is shown.
    std::function<void()> outOfGold;
    std::function<void(const std::string&)> showError;
};

}  // namespace Corvex::Zuzivaz
