#include "game/store/page/BundlePack.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/items/GoodAssets.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex::Purchasable {

using Engine::SceneObject;

REGISTER_COMPONENT(BundlePack)
REGISTER_COMPONENT(BundlePackGroup)

namespace {

constexpr const char* pictures[] = {"shop/pack_net", "shop/pack_trunk", "shop/pack_boat"};

std::string TranslateTag(const std::string& key) { return key.empty() ? key : Translate(key); }

}  // namespace

void BundlePack::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    LIST_FIELDS(fields, bundleTitle, badgeText, badge, noAdsIcon, groupItemAnchor, groups);
}

// `layout` says which goods belong together. The keys of the title and the badge may be empty.
void BundlePack::SetContent(const Bundle& bundle, const BundlePackGoodsLayout& layout, const std::string& price,
                            const std::string& bundleTitleLocTag, const std::string& badgeLocTag, int iconIndex) {
    SetView(Engine::Sprite::Find(pictures[std::clamp<int>(iconIndex, 0, std::ssize(pictures) - 1)]),
            GetAmountString(GoodType::Gold, bundle[GoodType::Gold]), price);
    bundleTitle->SetPlainText(TranslateTag(bundleTitleLocTag));
    badgeText->SetPlainText(TranslateTag(badgeLocTag));
    badge->SetActive(!badgeLocTag.empty());
    const UserSettings& settings = GetPlayer().GetSettings();
    // Any purchase removes the ads. After some time, payers may see ads again, and another purchase then removes them.
    const bool seesAds = !settings.GetIsPayer() || settings.SeesAdsAgain();
    noAdsIcon->SetActive(seesAds);
    ShowGoods(bundle, layout);
}

// Shows everything in the bundle except the gold, in up to four groups. Shrinks them if they don't fit. Only works once for each
// pack, because it changes the size that it measures.
void BundlePack::ShowGoods(const Bundle& bundle, const BundlePackGoodsLayout& layout) {
    std::vector<std::vector<GoodType>> goodsByGroup;
    for (std::vector<GoodType> goods : {layout.primaryGoods, layout.secondaryGoods, layout.tertiaryGoods, layout.quaternaryGoods}) {
        std::erase_if(goods, [&](GoodType good) { return good == GoodType::Gold || bundle[good] < 1; });
        if (!goods.empty()) goodsByGroup.push_back(std::move(goods));
    }
    // There are two places for groups on the left, and then two on the right. The places on the right are filled first.
    const std::size_t firstPlace = groups.size() - goodsByGroup.size();
    for (std::size_t i = 0; i < goodsByGroup.size(); ++i) groups.at(firstPlace + i)->Show(bundle, goodsByGroup[i]);

    const Engine::Vector2 neededSize = groupItemAnchor->GetComponent<Engine::LayoutGroup>()->GetPreferredSize();
    const Engine::Vector2 availableSize = groupItemAnchor->GetSize();
    const float scale = std::min({availableSize.x / neededSize.x, availableSize.y / neededSize.y, 1.0f});
    groupItemAnchor->SetLocalScale(Engine::Vector3(scale));
    groupItemAnchor->SetSize(availableSize / scale);
}

// --- BundlePackGroup

void BundlePackGroup::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, goodsAnchor, duration, itemTemplate); }

// Shows a picture and an amount for each of the goods. If they only last for some time, shows a duration instead: only that of the
// first one, because all goods of a group should last equally long.
void BundlePackGroup::Show(const Bundle& bundle, const std::vector<GoodType>& goods) {
    const bool isTimed = std::ranges::all_of(goods, [](GoodType good) { return GoodAssets::IsDurationItem(good); });
    for (const GoodType good : goods) {
        ShopItemView& item = SceneObject::Instantiate(itemTemplate, goodsAnchor.Get());
        item.SetView(GoodAssets::GetIcon(good), isTimed ? "" : GetAmountString(good, bundle[good]), "");
    }
    const std::string clock = SpriteAssetExtensions::AsRichTextString(SpriteAsset::Timer);
    duration->SetText(clock + GetAmountString(goods.front(), bundle[goods.front()]));
    duration->GetObject().SetActive(isTimed);
    GetObject().SetActive(true);
    GetObject().GetParent()->SetActive(true);   // the column, which is hidden as long as it has no groups
}

}  // namespace Corvex::Purchasable
