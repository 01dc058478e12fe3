#pragma once

#include <vector>

#include "game/store/page/ShopItemView.h"

namespace Corvex {
struct Bundle;
struct BundlePackGoodsLayout;
}

namespace Corvex::Purchasable {

// A bundle for money, with its title. Its gold lies in the picture. Its other goods stand beside that in two rows, as large as
// they fit, in the order that the configuration gives them.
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
