#include "game/widgets/buttons/ButtonSoundProvider.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ButtonSoundProvider)

void ButtonSoundProvider::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, btnSound); }

void ButtonSoundProvider::OnPointerClick(const Engine::PointerEvent&) {
    AudioController::GetInstance().PlayButtonSound(btnSound);
}

}  // namespace Corvex::Zuzivaz
