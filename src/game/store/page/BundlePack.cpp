#include "game/store/page/BundlePack.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Purchasable {

using Engine::SceneObject;

REGISTER_COMPONENT(BundlePack)

namespace {

constexpr float maxCellRatio = 1.35f;   // maximum width of the cell for a good, relative to the cell's height

constexpr const char* pictures[] = {"shop/pack_net", "shop/pack_trunk", "shop/pack_boat"};

std::string TranslateTag(const std::string& key) { return key.empty() ? key : Translate(key); }

}  // namespace

void BundlePack::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    AUTHORED(fields, bundleTitle, badgeText, badge, noAdsIcon, groupItemAnchor, itemTemplate);
}

void BundlePack::SetContent(const Bundle& bundle, const BundlePackGoodsLayout& layout, const std::string& price,
                            const std::string& bundleTitleLocTag, const std::string& badgeLocTag, int iconIndex) {
    SetView(Engine::Sprite::Find(pictures[std::clamp<int>(iconIndex, 0, std::ssize(pictures) - 1)]),
            GetAmountString(GoodType::Gold, bundle[GoodType::Gold]), price);
    bundleTitle->SetPlainText(TranslateTag(bundleTitleLocTag));
    badgeText->SetPlainText(TranslateTag(badgeLocTag));
    badge->SetActive(!badgeLocTag.empty());
    const UserSettings& settings = GetPlayer().GetSettings();
    noAdsIcon->SetActive(!settings.GetIsPayer() || settings.CanRestoreAd());
    ShowGoods(bundle, layout);
}

void BundlePack::ShowGoods(const Bundle& bundle, const BundlePackGoodsLayout& layout) {
    std::vector<GoodType> shown;
    for (const auto* group : {&layout.primaryGoods, &layout.secondaryGoods, &layout.tertiaryGoods, &layout.quaternaryGoods}) {
        std::ranges::copy_if(*group, std::back_inserter(shown),
                             [&](GoodType good) { return good != GoodType::Gold && bundle[good] > 0; });
    }
    const int count = static_cast<int>(shown.size()), rows = count > 2 ? 2 : 1, columns = (count + rows - 1) / rows;
    Engine::Vector2 cell = groupItemAnchor->GetSize() / Engine::Vector2(columns, rows);
    cell.x = std::min(cell.x, cell.y * maxCellRatio);
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, inRow = std::min(columns, count - row * columns);
        ShopItemView& item = SceneObject::Instantiate(itemTemplate, groupItemAnchor.Get());
        item.SetView(GoodAssets::GetIcon(shown[i]), GetAmountString(shown[i], bundle[shown[i]]), "");
        Engine::Transform& place = item.GetTransform();
        const Engine::Vector2 scale = cell / place.GetSize();
        place.SetLocalScale(Engine::Vector3(std::min(scale.x, scale.y)));
        place.SetAnchoredPosition(cell * Engine::Vector2(i % columns - (inRow - 1) / 2.0f, (rows - 1) / 2.0f - row));
    }
}

}  // namespace Corvex::Purchasable
