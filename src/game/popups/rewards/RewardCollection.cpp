#include "game/popups/rewards/RewardCollection.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(RewardCollection)

void RewardCollection::Describe(Engine::Fields& fields) {
    AUTHORED(fields, itemTemplate, rotationDistance, rotationAngleBetweenItems);
}

void RewardCollection::OnCreate() { Assertions::Assert::IsNotNull(itemTemplate, "itemTemplate != null"); }

InterfaceReward& RewardCollection::GetOrCreateItem(IconType type, int index) {
    auto& item = itemsByKind[{type, index}];
    if (item) return *item;
    item = Engine::SceneObject::Instantiate(itemTemplate, &GetTransform());
    item->GetObject().SetLayerOfTree(GetObject().GetLayer());
    item->SetIconType(type);
    item->SetAmount(0);
    item->souvenirIndex = index;
    items.push_back(item);
    return *item;
}

void RewardCollection::UpdateLayout() {
    for (std::size_t i = 0; i < items.size(); ++i) {
        items[i]->GetTransform().SetLocalPosition(GetRotatedItemPosition(std::ssize(items), static_cast<int>(i)));
    }
}

Engine::Vector3 RewardCollection::GetRotatedItemPosition(int itemCount, int itemIndex) const {
    const float angle = glm::radians(rotationAngleBetweenItems * ((itemCount - 1) * 0.5f - itemIndex));
    return rotationDistance * Engine::Vector3(std::sin(angle), std::cos(angle), 0);
}

}  // namespace Corvex
