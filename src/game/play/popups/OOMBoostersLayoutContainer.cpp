#include "game/play/popups/OOMBoostersLayoutContainer.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(OOMBoostersLayoutContainer)

namespace {

struct Picture {
    const char *booster, *sprite;
};
constexpr Picture pictures[] = {{"Bomb", "goods/boost_bombs"}, {"Dog", "goods/boost_bunny"}, {"Hint", "goods/hint"}};

// When players are out of moves (OOM), they can buy a shuffle that comes with boosters. Returns the picture of such a booster.
Engine::SpriteRef GetSpriteForBooster(const std::string& name) {
    const auto* picture = std::ranges::find(pictures, name, &Picture::booster);
    if (picture != std::end(pictures)) return Engine::Sprite::Find(picture->sprite);
    Engine::Log::Error("Unknown OOM booster type: {}", name);
    return nullptr;
}

}  // namespace

void OOMBoostersLayoutContainer::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, boosters, spacing); }

// Shows these boosters in a column, from top to bottom. The middle of the column stays where it is.
void OOMBoostersLayoutContainer::SetBoosters(const std::vector<std::string>& names) {
    GetObject().SetActive(!names.empty());
    for (std::size_t i = 0; i < boosters.size(); ++i) {
        const auto sprite = i < names.size() ? GetSpriteForBooster(names[i]) : nullptr;
        boosters[i]->GetObject().SetActive(sprite != nullptr);
        if (!sprite) continue;
        boosters[i]->SetSprite(sprite);
        const float rowsBelowMiddle = static_cast<float>(i) - static_cast<float>(names.size() - 1) / 2;
        boosters[i]->GetTransform().SetAnchoredPosition({0, -rowsBelowMiddle * spacing});
    }
}

}  // namespace Corvex::Zuzivaz
