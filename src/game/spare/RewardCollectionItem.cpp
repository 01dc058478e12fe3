#include "game/spare/RewardCollectionItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(RewardCollectionItem)

void RewardCollectionItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, amountText, icon, container); }

void RewardCollectionItem::OnCreate() { ASSERT_PRESENT(icon, container, amountText); }

void RewardCollectionItem::SetAmount(int newAmount) {
    amount = newAmount;
    container->SetActive(amount != 0);
    amountText->SetText(fmt::to_string(amount));
}

void RewardCollectionItem::SetIcon(Engine::SpriteRef sprite) {
    icon->SetSprite(std::move(sprite));
    icon->SetNativeSize();
}

}  // namespace Corvex
