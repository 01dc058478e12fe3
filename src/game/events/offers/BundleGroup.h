#pragma once

#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/events/offers/GenericBundleLayout.h"

namespace Corvex::Offers {

// Shows what is in a bundle: gold, other goods, and the ticket to the next gate.
class BundleGroup : public Engine::Component {
public:
    void SetContent(const Bundle& newBundle, const BundleLayouts& newLayouts, Addressable newSkin);

    const Bundle& GetBundle() const { return bundle; }
    const std::vector<Engine::Handle<GenericBundleItem>>& GetGeneratedBundleItems() const { return generatedBundleItems; }

    void Describe(Engine::Fields& fields) override;

protected:
    struct ExtraGood {   // an additional item, shown after the bundle's goods
        Engine::SpriteRef icon;
        std::string amountText;
    };
    virtual std::vector<GoodType> ListGoods() const;
    virtual std::vector<ExtraGood> GetExtraItems() const { return {}; }
    virtual void UpdateProductItems();

    Bundle bundle;
    BundleLayouts layouts;
    Addressable skin;   // the offer's own pictures; may be null
    Engine::Handle<GenericBundleLayout> shownLayout;

private:
    void AddItems(const std::vector<ExtraGood>& extras);
    void AddItem(const Engine::Handle<GenericBundleItem>& itemTemplate, Engine::Transform& area, const Engine::SpriteRef& icon,
                 const std::string& amountText);

    Engine::Handle<Engine::Transform> itemsAnchor;
    std::vector<Engine::Handle<GenericBundleItem>> generatedBundleItems;
};

// Defines how bundles look in a popup: the template for the view of a bundle, and the layouts that the view
// can choose from. If `layouts` is empty, the default layouts are used.
//
// You can also use this class to show rewards in a popup. In the popup's template, set a field to a composition,
// for example to the default composition "@BundleCustomSkinComposition". Then call:
//
//     rewardView = &composition->Show(rewardBundle, *rewardAnchor);
class BundleCustomSkinComposition : public Engine::Component {
public:
    const Engine::Handle<BundleGroup>& GetGroup() const { return group; }
    const BundleLayouts& GetLayouts() const;

    // Creates a view of the bundle. The caller has to destroy the view's object.
    BundleGroup& Show(const Bundle& bundle, Engine::Transform& anchor) const;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<BundleGroup> group;
    BundleLayouts layouts;
};

}  // namespace Corvex::Offers
