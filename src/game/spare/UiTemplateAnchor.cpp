#include "game/spare/UiTemplateAnchor.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(UiTemplateAnchor)

void UiTemplateAnchor::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, buttonTemplate, blockButton);
}

// Shows a copy of a button at this place. With `blockButton`, it is only a picture of the button, and players can't press it.
void UiTemplateAnchor::OnCreate() {
    Assertions::Assert::IsNotNull(buttonTemplate, "buttonTemplate");
    if (!buttonTemplate) return;
    const auto& copy = Engine::SceneObject::Instantiate(*buttonTemplate, &GetTransform());
    const auto button = copy.GetComponent<Engine::Button>();
    if (blockButton && button) button->SetEnabled(false);
}

}  // namespace Corvex::Zuzivaz
