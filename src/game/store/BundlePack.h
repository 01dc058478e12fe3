#pragma once

#include <vector>

#include "game/store/ShopItemView.h"

namespace Corvex {
struct Bundle;
struct BundlePackGoodsLayout;
}

namespace Corvex::Purchasable {

// A bundle for money, with its title. Its gold lies in the picture; the configuration says which of its other goods share a row.
class BundlePack : public ShopItemView {
public:
    void SetContent(const Bundle& bundle, const BundlePackGoodsLayout& layout, const std::string& price,
                    const std::string& bundleTitleLocTag, const std::string& badgeLocTag, int iconIndex);
    void Describe(Engine::Fields& fields) override;

private:
    void AddGroup(const Bundle& bundle, const std::vector<GoodType>& goods);

    Engine::Handle<Engine::Text> bundleTitle, badgeText;
    Engine::Handle<Engine::SceneObject> badge, noAdsIcon;
    Engine::Handle<Engine::Transform> groupItemAnchor;
    Engine::Handle<Engine::SceneObject> groupTemplate;
    Engine::Handle<ShopItemView> itemTemplate;
};

}  // namespace Corvex::Purchasable
