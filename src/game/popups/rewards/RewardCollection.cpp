#include "game/popups/rewards/RewardCollection.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(RewardCollection)

namespace {

// Distance from an item's centre to its outer edge, divided by its width. More than half, because the amount sticks out.
constexpr float edgePerWidth = 0.7f;

}  // namespace

void RewardCollection::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, itemTemplate, rotationDistance, rotationAngleBetweenItems, room);
}

void RewardCollection::OnCreate() { ASSERT_PRESENT(itemTemplate); }

// Returns the counter for a kind of good. `index` tells souvenirs and tile sets apart, because each of them has its own counter.
InterfaceReward& RewardCollection::GetOrCreateItem(IconType type, int index) {
    auto& item = itemsByKind[{type, index}];
    if (item) return *item;
    item = Engine::SceneObject::Instantiate(itemTemplate, &GetTransform());
    item->SetIconType(type);
    item->SetAmount(0);
    item->itemIndex = index;   // of the souvenir or tile set
    items.push_back(item);
    return *item;
}

// Above an open gift box, the player sees what it contained: an item for each kind of good. Arranges these items in a fan. If the
// fan is too wide for the screen, scales it down.
void RewardCollection::UpdateLayout() {
    const float maxHalfWidth = room;   // the space on each side of the box
    GetTransform().SetLocalScale(Engine::Vector3(std::min(maxHalfWidth / GetHalfWidth(), 1.0f)));
    for (std::size_t i = 0; i < items.size(); ++i) {
        items[i]->GetTransform().SetLocalPosition(GetRotatedItemPosition(std::ssize(items), static_cast<int>(i)));
    }
}

// Returns the distance from the middle of the fan to the outer edge of its outermost item.
float RewardCollection::GetHalfWidth() const {
    const float outermostAngle = rotationAngleBetweenItems * static_cast<float>(std::ssize(items) - 1) / 2;   // 0 is straight up
    const float widestAngle = std::min(outermostAngle, 90.0f);   // beyond 90 degrees, the items are closer to the middle again
    const float centreOfOutermost = rotationDistance * std::sin(glm::radians(widestAngle));
    const float itemWidth = itemTemplate->GetTransform().GetSize().x;
    return centreOfOutermost + itemWidth * edgePerWidth;   // more than half the width, because the amount sticks out of the item
}

Engine::Vector3 RewardCollection::GetRotatedItemPosition(int itemCount, int itemIndex) const {
    const float angle = glm::radians(rotationAngleBetweenItems * ((itemCount - 1) * 0.5f - itemIndex));
    return rotationDistance * Engine::Vector3(std::sin(angle), std::cos(angle), 0);
}

}  // namespace Corvex
