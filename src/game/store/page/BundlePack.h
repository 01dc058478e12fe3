#pragma once

#include <vector>

#include "game/store/page/ShopItemView.h"

namespace Corvex {
struct Bundle;
struct BundlePackGoodsLayout;
}

namespace Corvex::Purchasable {

// Sells a bundle for money in the shop. The bundle's gold is shown in the picture. All other goods are next to
// it, in one or two rows. BundlePackGoodsLayout defines their order.
class BundlePack : public ShopItemView {
public:
    void SetContent(const Bundle& bundle, const BundlePackGoodsLayout& layout, const std::string& price,
                    const std::string& bundleTitleLocTag, const std::string& badgeLocTag, int iconIndex);
    void Describe(Engine::Fields& fields) override;

private:
    void ShowGoods(const Bundle& bundle, const BundlePackGoodsLayout& layout);

    Engine::Handle<Engine::Text> bundleTitle, badgeText;
    Engine::Handle<Engine::SceneObject> badge, noAdsIcon;
    Engine::Handle<Engine::Transform> groupItemAnchor;
    Engine::Handle<ShopItemView> itemTemplate;
};

}  // namespace Corvex::Purchasable
