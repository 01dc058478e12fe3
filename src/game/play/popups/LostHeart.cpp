#include "game/play/popups/LostHeart.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LostHeart)

void LostHeart::Describe(Engine::Fields& fields) { AUTHORED(fields, unlimited, sound); }

void LostHeart::OnEnable() {
    const bool isUnlimited = GetPlayer().GetConsumables().GetUnlimitedHeartsActive();
    for (const auto& child : GetObject().GetChildren()) child->SetActive((child.get() == unlimited.Get()) == isUnlimited);
    if (!isUnlimited) AudioController::GetInstance().PlayAudio(sound);
}

}  // namespace Corvex::Zuzivaz
