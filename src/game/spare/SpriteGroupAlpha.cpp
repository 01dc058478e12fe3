#include "game/spare/SpriteGroupAlpha.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(SpriteGroupAlpha)

void SpriteGroupAlpha::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, alpha); }

void SpriteGroupAlpha::OnLateUpdate() {
    if (alpha != lastAlpha) UpdateAlpha();
}

// Fades all graphics below this object together. Remembers their original alpha values when it is called for the first time.
void SpriteGroupAlpha::UpdateAlpha() {
    if (members.empty()) {
        for (auto& graphic : GetComponentsInChildren<Engine::Graphic>(/*withInactive=*/true)) {
            members.push_back({graphic, graphic->GetAlpha()});
        }
    }
    for (auto& [graphic, baseAlpha] : members) {
        if (graphic) graphic->SetAlpha(alpha * baseAlpha);
    }
    lastAlpha = alpha;
}

// Forgets the graphics' original alpha values. They are read again when the component is enabled the next time.
void SpriteGroupAlpha::OnDisable() {
    members.clear();
    lastAlpha = -1;
}

}  // namespace Corvex
