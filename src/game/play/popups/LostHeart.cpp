#include "game/play/popups/LostHeart.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LostHeart)

void LostHeart::Describe(Engine::Fields& fields) { AUTHORED(fields, unlimited, sound); }

void LostHeart::OnEnable() {
    for (const auto& child : GetObject().GetChildren()) child->SetActive((child.get() == unlimited.Get()) != costsLife);
    if (costsLife) AudioController::GetInstance().PlayAudio(sound);
}

}  // namespace Corvex::Zuzivaz
