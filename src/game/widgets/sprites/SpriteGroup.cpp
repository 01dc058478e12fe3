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
    fields.AddMethod("UpdateList", &SpriteGroup::FindMembersAndFadeIn);
    fields.AddMethod("Disable", &SpriteGroup::Disable);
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

// Finds all pictures and texts of the group, and fades them in.
void SpriteGroup::FindMembersAndFadeIn() {
    members.clear();
    for (auto& graphic : GetComponentsInChildren<Engine::Graphic>(/*withInactive=*/true)) {
        const float ownAlpha = graphic->GetAlpha();
        // The group may have been faded out before, which has set the alpha to 0.
        members.push_back({graphic, ownAlpha > 0 ? ownAlpha : 1});
    }
    Fade(/*startAlpha=*/0, /*endAlpha=*/1);
}

void SpriteGroup::Disable() { Fade(1, 0); }

// Changes the opacity of the whole group.
void SpriteGroup::Fade(float startAlpha, float endAlpha) {
    StopAllRoutines();
    alpha = startAlpha;
    UpdateRenderers();
    using namespace CommandLibrary;
    Commands::RunOn(Commands::AlphaTo(*this, endAlpha, fadeDuration), *this);
}

}  // namespace Corvex
