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

// Divides the goods between one or two lanes, the rows of the preview. A lane has room for 4 goods (ItemAmountInRow). 5 to 7 goods
// are divided almost evenly: the first lane gets 3 of them.
WelcomeWeekRewardPreview::Lanes WelcomeWeekRewardPreview::Arrange(int items) {
    if (items <= ItemAmountInRow) return {.first = items, .width = items, .count = 1};
    const bool areBothFull = items >= 2 * ItemAmountInRow;
    const int first = areBothFull ? ItemAmountInRow : ItemAmountInRow - 1;
    const int second = items - first;
    return {.first = first, .width = std::max(first, second), .count = 2};
}

Engine::Vector2 WelcomeWeekRewardPreview::Lanes::GetPanelSize() const {
    return {width * WidthPerLane + Margin, count * HightPerLane + Margin};
}

// Shows what the final gift of the week contains so far. `arriving` is the part of `gathered` that the player gets today. It still
// has to fly to the preview, so the amounts don't include it yet. Goods that are completely new are transparent until then.
void WelcomeWeekRewardPreview::PreparePreview(const Bundle& gathered, const Bundle& arriving) {
    for (const auto& [type, item] : createdObjects) item->GetObject().Destroy();
    createdObjects.clear();
    goods = gathered;
    const Lanes lanes = Arrange(static_cast<int>(goods.goods.size()));
    for (const auto& [type, amount] : goods.goods) {
        const bool isInFirstLane = std::ssize(createdObjects) < lanes.first;
        RewardItemCreator& item = Engine::SceneObject::Instantiate(itemCreatorPrefab, (isInFirstLane ? lane1 : lane2).Get());
        item.GetObject().SetActive(true);
        const int amountBefore = amount - arriving[type];
        const bool isNew = amountBefore <= 0;
        Show(item, type, isNew ? amount : amountBefore);
        item.SetAlpha(isNew ? expectedAlpha : 1);
        createdObjects[type] = item;
    }
    lane2->GetObject().SetActive(lanes.count > 1);
    panel->SetSize(lanes.GetPanelSize());
}

void WelcomeWeekRewardPreview::Show(RewardItemCreator& item, GoodType type, int amount) {
    item.CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x"});
}

// Called when today's part of a good has flown to the preview. Shows the new total, which includes that part.
void WelcomeWeekRewardPreview::OnArrived(GoodType type) {
    const auto found = createdObjects.find(type);
    if (found == createdObjects.end()) return;
    RewardItemCreator& item = *found->second;
    const bool isTime = GoodAssets::IsDurationItem(type);   // for example 15 minutes of unlimited use
    item.UpdateAmount(goods[type], isTime ? "" : "x", isTime);
    item.FadeIn();
}

Engine::Handle<Engine::SceneObject> WelcomeWeekRewardPreview::GetPlace(GoodType type) const {
    const auto item = createdObjects.find(type);
    return item == createdObjects.end() ? nullptr : &item->second->GetObject();
}

}  // namespace Corvex::Zuzivaz
