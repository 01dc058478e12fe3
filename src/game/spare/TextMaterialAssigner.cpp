#include "game/spare/TextMaterialAssigner.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

REGISTER_COMPONENT(TextMaterialAssigner)

void TextMaterialAssigner::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, styleToUse, text);
}

void TextMaterialAssigner::OnCreate() { Assertions::Assert::IsNotNull(text, "text"); }

std::string TextMaterialAssigner::GetFontMaterial() const {
    return DataFramework::Get<AddressablesFontStylesFallbackManager>()->GetMaterial(styleToUse);
}

}  // namespace Corvex::UI
