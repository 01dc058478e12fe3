#include "game/events/week/WelcomeWeekRewardPreview.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(WelcomeWeekRewardPreview)

namespace {

constexpr float expectedAlpha = 0.3f;   // for goods that are still flying to the preview

}  // namespace

void WelcomeWeekRewardPreview::Describe(Engine::Fields& fields) {
    AUTHORED(fields, itemCreatorPrefab, lane1, lane2, panel, previewAnimator);
}

void WelcomeWeekRewardPreview::OnCreate() { ASSERT_PRESENT(itemCreatorPrefab, lane1, lane2, panel, previewAnimator); }

WelcomeWeekRewardPreview::Lanes WelcomeWeekRewardPreview::Arrange(int items) {
    if (items <= ItemAmountInRow) return {items, items, 1};
    const int first = items < 2 * ItemAmountInRow ? ItemAmountInRow - 1 : ItemAmountInRow;
    return {first, std::max(items - first, first), 2};
}

Engine::Vector2 WelcomeWeekRewardPreview::Lanes::GetPanelSize() const {
    return {width * WidthPerLane + Margin, count * HightPerLane + Margin};
}

void WelcomeWeekRewardPreview::PreparePreview(const Bundle& gathered, const Bundle& arriving) {
    for (const auto& [type, item] : createdObjects) item->GetObject().Destroy();
    createdObjects.clear();
    goods = gathered;
    const Lanes lanes = Arrange(static_cast<int>(goods.goods.size()));
    for (const auto& [type, amount] : goods.goods) {
        const bool isInFirst = std::ssize(createdObjects) < lanes.first;
        RewardItemCreator& item = Engine::SceneObject::Instantiate(itemCreatorPrefab, (isInFirst ? lane1 : lane2).Get());
        item.GetObject().SetActive(true);
        const int before = amount - arriving[type];
        Show(item, type, before > 0 ? before : amount);
        item.SetAlpha(before > 0 ? 1 : expectedAlpha);
        createdObjects[type] = item;
    }
    lane2->GetObject().SetActive(lanes.count > 1);
    panel->SetSize(lanes.GetPanelSize());
}

void WelcomeWeekRewardPreview::Show(RewardItemCreator& item, GoodType type, int amount) {
    item.CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x"});
}

void WelcomeWeekRewardPreview::OnArrived(GoodType type) {
    const auto item = createdObjects.find(type);
    if (item == createdObjects.end()) return;
    item->second->UpdateAmount(goods[type], GoodAssets::IsDurationItem(type) ? "" : "x", GoodAssets::IsDurationItem(type));
    item->second->FadeIn();
}

Engine::Handle<Engine::SceneObject> WelcomeWeekRewardPreview::GetPlace(GoodType type) const {
    const auto item = createdObjects.find(type);
    return item == createdObjects.end() ? nullptr : &item->second->GetObject();
}

}  // namespace Corvex::Zuzivaz
