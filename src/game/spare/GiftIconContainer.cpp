#include "game/spare/GiftIconContainer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(GiftIconContainer)
REGISTER_COMPONENT(GoldGiftIconContainer)

void GiftIconContainer::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, icon); }

// Shows the icon of a reward, in its original size. If the sprite is missing, which is a mistake, logs a warning and keeps the old
// picture.
void GiftIconContainer::SetIcon(Engine::SpriteRef sprite, IconType newIconType) {
    Assertions::Assert::IsTrue(sprite != nullptr, "sprite != null");
    iconType = newIconType;
    if (!sprite) return;
    size = sprite->size;
    icon->GetTransform().SetSize(size);
    icon->SetSprite(std::move(sprite));
}

}  // namespace Corvex
