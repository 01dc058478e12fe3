#pragma once

#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/events/offers/GenericBundleLayout.h"

namespace Corvex::Offers {

// Shows what is in a bundle: its gold, its goods, and the ticket to the next gate.
class BundleGroup : public Engine::Component {
public:
    void SetContent(const Bundle& newBundle, double newGoldFactor, const BundleLayouts& newLayouts, Addressable newContent);

    const Bundle& GetBundle() const { return bundle; }
    const std::vector<Engine::Handle<GenericBundleItem>>& GetGeneratedBundleItems() const { return generatedBundleItems; }

    void Describe(Engine::Fields& fields) override;

protected:
    struct ExtraGood {   // after those of the bundle
        Engine::SpriteRef icon;
        std::string amountText;
    };
    virtual std::vector<GoodType> ListGoods() const;
    virtual std::vector<ExtraGood> GetExtraItems() const { return {}; }
    virtual void UpdateProductItems();

    Bundle bundle;
    double goldFactor = 1;
    BundleLayouts layouts;
    Addressable content;   // the offer's pictures; may be none
    Engine::Handle<GenericBundleLayout> shownLayout;

private:
    void AddItem(const Engine::Handle<GenericBundleItem>& itemTemplate, Engine::Transform& area, const Engine::SpriteRef& icon,
                 const std::string& amountText);

    Engine::Handle<Engine::Transform> itemsAnchor;
    std::vector<Engine::Handle<GenericBundleItem>> generatedBundleItems;
};

// How bundles look in one place: the view of each, and the layouts that it chooses from. Without layouts of its own it has
// those that all share, the basic ones.
//
// Rewards use one, too. A template names it ("@BundleCustomSkinComposition" is a plain one), and its code says
//
//     rewardView = &composition->Show(rewardBundle, *rewardAnchor);
class BundleCustomSkinComposition : public Engine::Component {
public:
    const Engine::Handle<BundleGroup>& GetGroup() const { return group; }
    const BundleLayouts& GetLayouts() const;

    BundleGroup& Show(const Bundle& bundle, Engine::Transform& anchor) const;   // a new view; who asked for it destroys its object

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<BundleGroup> group;
    BundleLayouts layouts;
};

}  // namespace Corvex::Offers
