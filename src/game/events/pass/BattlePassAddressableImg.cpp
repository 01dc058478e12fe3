#include "game/events/pass/BattlePassAddressableImg.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassAddressableImg)

void BattlePassAddressableImg::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, type, image); }

void BattlePassAddressableImg::OnCreate() {
    if (!image) image = GetComponent<Engine::Image>();
    Assertions::Assert::IsNotNull(image, "sprite is null on " + GetName());
    BattlePassManager::GetInstance()->onAddressableReady.Add(*this, [this] { SetSprite(type); });
}

void BattlePassAddressableImg::SetSprite(BattlePassAddressableImgType newType) {
    type = newType;
    image->SetOverrideSprite(BattlePassManager::GetInstance()->LoadImages(type));
}

}  // namespace Corvex
