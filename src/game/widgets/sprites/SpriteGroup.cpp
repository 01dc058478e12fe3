#include "game/widgets/sprites/SpriteGroup.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

REGISTER_COMPONENT(SpriteGroup)

namespace {

constexpr double fadeDuration = 0.3;

}  // namespace

void SpriteGroup::Describe(Engine::Fields& fields) {
    fields.Method("UpdateList", &SpriteGroup::UpdateList);
    fields.Method("Disable", &SpriteGroup::Disable);
}

void SpriteGroup::SetAlpha(float newAlpha) {
    if (newAlpha == alpha) return;
    alpha = newAlpha;
    UpdateRenderers();
}

void SpriteGroup::UpdateRenderers() {
    for (auto& [graphic, baseAlpha] : members) {
        if (graphic) graphic->SetAlpha(std::min(baseAlpha, alpha));
    }
}

void SpriteGroup::UpdateList() {
    members.clear();
    for (auto& graphic : GetComponentsInChildren<Engine::Graphic>(true)) {
        members.push_back({graphic, graphic->GetAlpha() > 0 ? graphic->GetAlpha() : 1});
    }
    FadeFrom(0, 1);
}

void SpriteGroup::Disable() { FadeFrom(1, 0); }

void SpriteGroup::FadeFrom(float start, float end) {
    StopAllRoutines();
    alpha = start;
    UpdateRenderers();
    using namespace CommandLibrary;
    Commands::RunOn(Commands::AlphaTo(*this, end, fadeDuration), *this);
}

}  // namespace Corvex
