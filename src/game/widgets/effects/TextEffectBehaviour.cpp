#include "game/widgets/effects/TextEffectBehaviour.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {


REGISTER_COMPONENT(TextEffectBehaviour)

void TextEffectBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, textMesh, animator);
    fields.AddMethod("Destroy", &TextEffectBehaviour::Destroy);
}

void TextEffectBehaviour::OnCreate() {
    ASSERT_PRESENT(animator, textMesh);
}

void TextEffectBehaviour::OnUpdate() {
    const bool runs = Engine::Clock::GetScale() > 0;
    if (animator && animator->IsEnabled() != runs) animator->SetEnabled(runs);
}

// Shows a short animated text in the world. The text is a copy of this object, and destroys itself after its animation.
void TextEffectBehaviour::Instantiate(Engine::Vector3 position, Engine::Transform& parent, const std::string& text,
                                      int sortingOrder) const {
    auto& copy = Engine::SceneObject::Instantiate(GetObject(), &parent, /*keepWorldPlace=*/true);
    copy.GetTransform().SetPosition(position);
    const auto effect = copy.GetComponent<TextEffectBehaviour>();
    if (!text.empty()) effect->Init(text);   // otherwise the copy keeps the text of this object
    effect->SetSortingOrder(sortingOrder);
}

}  // namespace Corvex
