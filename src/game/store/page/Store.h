#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/config/records/UserInterface.h"
#include "game/store/lives/FreeHeartAdManager.h"
#include "game/store/lives/HeartItemManager.h"
#include "game/store/page/ShopItemContainerView.h"
#include "game/widgets/scroll/ScrollViewExtended.h"

namespace Engine {
class LayoutGroup;
}

namespace Corvex {
class StorePurchase;
}

namespace Corvex::Purchasable {

class BundlePack;

enum class ShopViewStat { Collapsed, Expanded };
enum class ShopFocus { None, Hearts, Coins };      // what the player lacks
enum class ShopHost { Page, Popup, OutOfHearts };

// The list of what is sold, as the configuration has it. What the store doesn't know, and what isn't there yet, is not for sale.
// The menu's page begins with a short list; the popup for who is short of gold has only packs and gold; that for who is out of
// lives only those that cost nothing. Whatever changes what is for sale builds the list anew, and what he reads stays in its place.
class Store : public Engine::Component {
public:
    void UpdateItems(ShopViewStat stat, ShopFocus newFocus = ShopFocus::None);
    void SetScrollValue(float value);

    const Engine::Handle<Zuzivaz::FreeHeartAdManager>& GetAdBehaviour() const { return adBehaviour; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    using Entry = UserInterface::ShopPopup::Product;
    using ProductType = UserInterface::ProductType;
    using Container = ShopItemContainerView;

    static constexpr int maxTopOffer = 2, maxTopItems = 3;   // of the short list: offers, and with them packs
    bool CanAddTopOffer() const { return viewStat == ShopViewStat::Expanded || currentTopOffer < maxTopOffer; }
    bool CanAddTopItems() const { return viewStat == ShopViewStat::Expanded || currentTopItems + currentTopOffer < maxTopItems; }

    std::vector<const Entry*> GetEntries() const;
    int GetGroupId(const Entry& entry) const;
    void Build();
    void Renew();
    void ClearAllItems();
    void AddProducts();
    void AddHeartsOnly();
    void AddExpandButton(Engine::LayoutGroup& layout);
    int CountVideos() const;
    float GetViewHeight() const;
    void SnapTo(const Engine::Handle<Container>& container);

    Container& GetGroupContainer(int groupId);
    void BeginSection(Engine::Handle<Container>& section, Container& container, const char* title);
    void AddLegalText(Container& container);   // where the list opens

    void CreateProduct(const Entry& entry, int groupId);
    void AddGold(const Bundle& bundle, const std::string& price, int groupId);
    void AddPack(const Entry& entry, const Bundle& bundle, const std::string& price, int groupId);
    void AddFreeGold();
    void AddPiggyBank();
    void AddCityPass();
    void AddCruiseShop();
    void AddHearts(const Entry& entry, int groupId);

    ShopHost host = ShopHost::Page;
    Engine::Handle<UI::ScrollViewExtended> scrollRect;
    Engine::Handle<Engine::Transform> list, mainAnchor;
    Engine::Handle<StorePurchase> purchase;
    Engine::Handle<Zuzivaz::FreeHeartAdManager> adBehaviour;
    Engine::Handle<Zuzivaz::HeartItemManager> heartItems;

    Engine::Handle<Container> containerTemplate;
    Engine::Handle<BundlePack> packTemplate;
    Engine::Handle<ShopItemView> goldTemplate;
    Engine::Handle<ShopItemBarView> adItemTemplate, piggyItemTemplate, cityPassTemplate, cruiseTemplate;
    Engine::Handle<NoAdsView> noAdsTemplate;
    Engine::Handle<Engine::SceneObject> firstPurchaseTemplate, bannerTemplate;
    Engine::Handle<ExpandButton> expandTemplate;
    Engine::Handle<LegalLanguage> legalTemplate;

    ShopViewStat viewStat = ShopViewStat::Collapsed;
    ShopFocus focus = ShopFocus::None;
    bool isStale = false;                             // something else is for sale by now
    float shownHeight = 0;                            // of the view for which it was built
    int currentTopOffer = 0, currentTopItems = 0;     // in the short list
    Engine::Handle<Container> coins, hearts;          // where gold and lives stand
    std::vector<Engine::Handle<Container>> groupContainers;
    Engine::Handle<ExpandButton> expandButton;
};

}  // namespace Corvex::Purchasable
