#include "game/popups/rewards/RewardItemIcon.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex {

REGISTER_COMPONENT(RewardItemIcon)

void RewardItemIcon::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, picture, glowObject, shadowImage);
}

void RewardItemIcon::Show(GoodType type) { picture->SetSprite(GoodAssets::GetIcon(type)); }

void RewardItemIcon::SetGlow(bool isShown) {
    if (glowObject) glowObject->SetActive(isShown);
    if (shadowImage) shadowImage->GetObject().SetActive(!isShown);
}

void RewardItemIcon::SetShadowColor(Engine::Color color) {
    if (shadowImage) shadowImage->SetColor(color);
}

}  // namespace Corvex
