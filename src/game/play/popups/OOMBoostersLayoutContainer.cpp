#include "game/play/popups/OOMBoostersLayoutContainer.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(OOMBoostersLayoutContainer)

namespace {

constexpr std::pair<const char*, const char*> pictures[] = {
    {"Bomb", "goods/boost_bombs"}, {"Dog", "goods/boost_bunny"}, {"Hint", "goods/hint"}};

Engine::SpriteRef GetSpriteForBooster(const std::string& name) {
    const auto* picture = std::ranges::find(pictures, name, &std::pair<const char*, const char*>::first);
    if (picture != std::end(pictures)) return Engine::Sprite::Find(picture->second);
    Engine::Log::Error("Unknown OOM booster type: {}", name);
    return nullptr;
}

}  // namespace

void OOMBoostersLayoutContainer::Describe(Engine::Fields& fields) { AUTHORED(fields, boosters, spacing); }

void OOMBoostersLayoutContainer::SetBoosters(const std::vector<std::string>& names) {
    GetObject().SetActive(!names.empty());
    for (std::size_t i = 0; i < boosters.size(); ++i) {
        const auto sprite = i < names.size() ? GetSpriteForBooster(names[i]) : nullptr;
        boosters[i]->GetObject().SetActive(sprite != nullptr);
        if (!sprite) continue;
        boosters[i]->SetSprite(sprite);
        const float place = static_cast<float>(i) - static_cast<float>(names.size() - 1) / 2;
        boosters[i]->GetTransform().SetAnchoredPosition({0, -place * spacing});
    }
}

}  // namespace Corvex::Zuzivaz
