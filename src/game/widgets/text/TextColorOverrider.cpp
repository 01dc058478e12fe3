#include "game/widgets/text/TextColorOverrider.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(TextColorOverrider)

void TextColorOverrider::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, materials); }

void TextColorOverrider::OnCreate() {
    target = GetComponent<Engine::Text>();
    Assert::IsFalse(materials.empty(), "materials");
}

// Changes the colour of the text. Each colour is a font style of its own. The template lists these styles as `materials`.
void TextColorOverrider::SetStyle(int styleIndex) {
    const int styleCount = static_cast<int>(materials.size());
    const bool isListed = styleIndex >= 0 && styleIndex < styleCount;
    Assert::IsTrue(isListed, "styleIndex");
    if (styleCount > 0) target->SetFont(materials[isListed ? styleIndex : 0]);
}

}  // namespace Corvex
