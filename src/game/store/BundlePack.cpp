#include "game/store/BundlePack.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Purchasable {

using Engine::SceneObject;

REGISTER_COMPONENT(BundlePack)

namespace {

constexpr const char* pictures[] = {"shop/pack_net", "shop/pack_trunk", "shop/pack_boat"};

std::string TranslateTag(const std::string& key) { return key.empty() ? key : Translate(key); }

}  // namespace

void BundlePack::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    AUTHORED(fields, bundleTitle, badgeText, badge, noAdsIcon, groupItemAnchor, groupTemplate, itemTemplate);
}

void BundlePack::SetContent(const Bundle& bundle, const BundlePackGoodsLayout& layout, const std::string& price,
                            const std::string& bundleTitleLocTag, const std::string& badgeLocTag, int iconIndex) {
    SetView(Engine::Sprite::Find(pictures[std::clamp<int>(iconIndex, 0, std::ssize(pictures) - 1)]),
            GetAmountString(GoodType::Gold, bundle[GoodType::Gold]), price);
    bundleTitle->SetPlainText(TranslateTag(bundleTitleLocTag));
    badgeText->SetPlainText(TranslateTag(badgeLocTag));
    badge->SetActive(!badgeLocTag.empty());
    const UserSettings& settings = DataFramework::Get<UserDataBehaviour>()->GetSettings();
    noAdsIcon->SetActive(!settings.GetIsPayer() || settings.CanRestoreAd());
    for (auto* goods : {&layout.primaryGoods, &layout.secondaryGoods, &layout.tertiaryGoods, &layout.quaternaryGoods}) {
        AddGroup(bundle, *goods);
    }
}

void BundlePack::AddGroup(const Bundle& bundle, const std::vector<GoodType>& goods) {
    Engine::Transform* group = nullptr;
    for (const GoodType good : goods) {
        if (good == GoodType::Gold || bundle[good] < 1) continue;
        if (!group) group = &SceneObject::Instantiate(*groupTemplate, groupItemAnchor.Get()).GetTransform();
        SceneObject::Instantiate(itemTemplate, group).SetView(GoodAssets::GetIcon(good), GetAmountString(good, bundle[good]), "");
    }
}

}  // namespace Corvex::Purchasable
