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
enum class ShopFocus { None, Hearts, Coins };   // what the player needs; the list scrolls to that section
enum class ShopHost { Page, Popup, OutOfHearts };

// The list of items in the shop. The configuration defines them. Items that the phone's store
// doesn't know, or that aren't available at the moment, are left out.
//
// The shop page in the menu starts with a short list. The popup for players without enough gold only sells gold and
// bundles. The popup for players without lives only offers free lives.
//
// Whenever something for sale changes, the list is created again. The item that the
// player is looking at stays where it is.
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

    // Limits for the short list. `maxTopItems` is for special offers and bundles together.
    static constexpr int maxSpecialOffers = 2, maxTopItems = 3;
    bool IsFullPage() const { return host == ShopHost::Page && viewStat == ShopViewStat::Expanded; }
    bool HasRoomForSpecialOffer() const { return viewStat == ShopViewStat::Expanded || specialOfferCount < maxSpecialOffers; }
    bool HasRoomForPack() const { return viewStat == ShopViewStat::Expanded || bundleCount + specialOfferCount < maxTopItems; }

    std::vector<const Entry*> GetEntries() const;
    bool IsSoldHere(const Entry& entry) const;
    int GetGroupId(const Entry& entry) const;
    void Build();
    void Renew();
    void ClearAllItems();
    Engine::Handle<Container> FindGroupAt(float distance) const;
    void AddProducts();
    void AddSpecialOffers();
    void AddNoteAboutAds();
    void AddHeartsOnly();
    void AddExpandButton(Engine::LayoutGroup& layout);
    int CountVideos() const;
    float GetViewHeight() const;
    void SnapTo(const Engine::Handle<Container>& container);

    Container& FindOrAddGroup(int groupId);
    void BeginSection(ShopFocus sectionType, Container& container);
    bool HasTitles() const;
    void AddLegalText(Container& container);   // adds a text with a link to the terms of use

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
    float marginBelow = 40;                         // empty space at the end of the list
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
    bool isStale = false;                           // the list has to be created again
    float heightWhenBuilt = 0;                      // height of the view when the list was created
    int specialOfferCount = 0, bundleCount = 0;     // in the list
    Engine::Handle<Container> goldSection, heartSection;   // the sections with gold and with lives
    std::vector<Engine::Handle<Container>> groupContainers;
    Engine::Handle<ExpandButton> expandButton;
};

}  // namespace Corvex::Purchasable
