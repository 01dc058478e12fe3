#include "game/store/ShopItemView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Purchasable {

using Engine::Handle;
using Engine::SceneObject;

REGISTER_COMPONENT(ShopItemView)
REGISTER_COMPONENT(BundlePack)

std::string GetAmountString(GoodType type, int amount) {
    if (GoodAssets::IsDurationItem(type)) {
        const auto time = std::chrono::minutes(amount);
        const auto unit = amount >= 120 ? TimeHelper::TimeUnits::Hours : amount % 60 > 1 ? TimeHelper::TimeUnits::Minutes : TimeHelper::TimeUnits::Hours;
        return TimeHelper::GenerateTimeString("", time, "", false, false, unit);
    }
    if (type != GoodType::Gold) return fmt::format("x{}", amount);
    std::string digits = std::to_string(amount);
    for (int place = static_cast<int>(digits.size()) - 3; place > 0; place -= 3) digits.insert(place, 1, ' ');
    return digits;
}

void ShopItemView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, iconImage, amountText, priceText, clickablePanelButton, buyButton);
}

void ShopItemView::SetView(Engine::SpriteRef icon, const std::string& amount, const std::string& price) {
    iconImage->SetSprite(std::move(icon));
    if (amountText) amountText->SetPlainText(amount);
    if (priceText) priceText->SetPlainText(price);
}

void ShopItemView::InjectAction(const std::function<void()>& action) {
    for (const auto& button : {clickablePanelButton, buyButton}) {
        button->clicked.Clear();
        button->clicked.Add(action);
    }
}

void BundlePack::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    AUTHORED(fields, bundleTitle, badgeText, badge, groupItemAnchor, itemTemplate);
}

void BundlePack::SetContent(const Bundle& content, const std::string& title, const std::string& badgeLabel) {
    bundleTitle->SetPlainText(title);
    badgeText->SetPlainText(badgeLabel);
    badge->SetActive(!badgeLabel.empty());
    for (const auto& item : std::exchange(generatedBundleItems, {})) {
        if (item) item->Destroy();
    }
    for (auto& [type, count] : content.goods) {
        if (type == GoodType::Gold || count < 1) continue;
        ShopItemView& item = SceneObject::Instantiate(itemTemplate, groupItemAnchor.Get());
        item.SetView(GoodAssets::GetIcon(type), GetAmountString(type, count), "");
        item.GetObject().SetActive(true);
        generatedBundleItems.push_back(item.GetObject());
    }
}

}  // namespace Corvex::Purchasable
