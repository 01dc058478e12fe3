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

// Sells lives: some for gold, one for a video now and then, and one more for good. The shop lists its items among others; a
// screen that has nothing else to sell lets it lay them out by itself.
class HeartItemManager : public Engine::Component {
public:
    using Entry = UserInterface::ShopPopup::Product;
    using Container = Purchasable::ShopItemContainerView;

    static std::optional<Entry> GetHeartRefillProduct();
    static std::optional<Bundle> GetHeartRefillBundle();
    static std::optional<Entry> GetAdditionalHeartProduct();
    static std::optional<Bundle> GetUnlimitedHeartBundle(const std::string& bundleId);
    static std::string GetRefillingTime();   // "29:59" until the next life

    static bool IsOffered(const Entry& entry);   // to this player
    void CreateItem(const Entry& entry, Container& container);

    // In place of what was there before. Returns how far it reaches, downwards from here.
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

    Engine::Handle<StorePurchase> purchase;
    Engine::Handle<FreeHeartAdManager> adBehaviour;
    Engine::Handle<Container> containerTemplate;
    Engine::Handle<Purchasable::ShopItemHeartView> heartTemplate;
    Engine::Handle<Purchasable::ShopItemBarView> extraHeartTemplate, heartBarTemplate, friendsTemplate;
    std::function<void()> outOfGold;                       // toasts, unless the screen has something better
    std::function<void(const std::string&)> showError;
};

}  // namespace Corvex::Zuzivaz
