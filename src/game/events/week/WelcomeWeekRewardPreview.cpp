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
    LIST_FIELDS(fields, itemCreatorPrefab, lane1, lane2, panel, previewAnimator);
}

void WelcomeWeekRewardPreview::OnCreate() { ASSERT_PRESENT(itemCreatorPrefab, lane1, lane2, panel, previewAnimator); }

// The preview shows up to 4 goods in one row, and more goods in two rows. Returns how many goods are in the first row, how many are
// in the longer row, and the number of rows.
WelcomeWeekRewardPreview::Lanes WelcomeWeekRewardPreview::Arrange(int items) {
    if (items <= ItemAmountInRow) return {.first = items, .width = items, .count = 1};
    const bool canFillBothRows = items >= 2 * ItemAmountInRow;
    // With 5 to 7 goods, the first row only gets 3, so that the second row isn't much shorter.
    const int first = canFillBothRows ? ItemAmountInRow : ItemAmountInRow - 1;
    const int second = items - first;
    return {.first = first, .width = std::max(first, second), .count = 2};
}

Engine::Vector2 WelcomeWeekRewardPreview::Lanes::GetPanelSize() const {
    return {width * WidthPerLane + Margin, count * HightPerLane + Margin};
}

// After seven daily gifts, the player gets a larger one, to which each day adds some goods. Shows what it contains so far
// (`gathered`). The goods of today (`arriving`) are a part of that, but still have to fly to this preview. OnArrived() is called
// when they arrive.
void WelcomeWeekRewardPreview::PreparePreview(const Bundle& gathered, const Bundle& arriving) {
    for (const auto& [type, item] : createdObjects) item->GetObject().Destroy();
    createdObjects.clear();
    goods = gathered;
    const Lanes rows = Arrange(static_cast<int>(goods.goods.size()));
    for (const auto& [type, amount] : goods.goods) {
        const bool isInFirstRow = std::ssize(createdObjects) < rows.first;
        RewardItemCreator& item = Engine::SceneObject::Instantiate(itemCreatorPrefab, (isInFirstRow ? lane1 : lane2).Get());
        item.GetObject().SetActive(true);
        const int amountBeforeToday = amount - arriving[type];
        if (amountBeforeToday > 0) {
            Show(item, type, amountBeforeToday);
            item.SetAlpha(1);
        } else {
            // The larger gift gets this good for the first time today. The good is transparent until it arrives.
            Show(item, type, amount);
            item.SetAlpha(expectedAlpha);
        }
        createdObjects[type] = item;
    }
    lane2->GetObject().SetActive(rows.count > 1);
    panel->SetSize(rows.GetPanelSize());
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
    item.UpdateAmount(goods[type], /*preText=*/isTime ? "" : "x", isTime);
    item.FadeIn();
}

Engine::Handle<Engine::SceneObject> WelcomeWeekRewardPreview::GetPlace(GoodType type) const {
    const auto item = createdObjects.find(type);
    return item == createdObjects.end() ? nullptr : &item->second->GetObject();
}

}  // namespace Corvex::Zuzivaz
