#include "game/play/popups/LostHeart.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LostHeart)

void LostHeart::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, unlimited, sound); }

// Shows how the player loses a life. If their lives are unlimited, only shows a picture that says so.
void LostHeart::OnEnable() {
    for (const auto& child : GetObject().GetChildren()) {
        const bool isForUnlimitedLives = child.get() == unlimited.Get();
        child->SetActive(isForUnlimitedLives ? !costsLife : costsLife);
    }
    if (costsLife) AudioController::GetInstance().PlayAudio(sound);
}

}  // namespace Corvex::Zuzivaz
