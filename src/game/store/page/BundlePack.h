#pragma once

#include <vector>

#include "game/store/page/ShopItemView.h"

namespace Corvex {
struct Bundle;
struct BundlePackGoodsLayout;
}

namespace Corvex::Purchasable {

// Goods in a pack that belong together, for example all power-ups. If they only last for some time, the group shows the duration
// once instead of an amount for each of them.
class BundlePackGroup : public Engine::Component {
public:
    void Show(const Bundle& bundle, const std::vector<GoodType>& goods);
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Transform> goodsAnchor;
    Engine::Handle<Engine::Text> duration;
    Engine::Handle<ShopItemView> itemTemplate;
};

// Sells a bundle for money in the shop. The bundle's gold is shown in the picture. All other goods are next to
// it, in up to four groups. BundlePackGoodsLayout defines which goods belong together.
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
    std::vector<Engine::Handle<BundlePackGroup>> groups;   // two for each column; a pack with fewer groups uses the last ones
};

}  // namespace Corvex::Purchasable
