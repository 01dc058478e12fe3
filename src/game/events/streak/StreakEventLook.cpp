#include "game/events/streak/StreakEventLook.h"

#include <algorithm>
#include <cctype>

#include "engine/graphics/Image.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Engine::Sprite;

namespace {

constexpr std::string_view usual = "streak/", usualSkin = "lighthouse";
constexpr std::string_view ofSkin[] = {"base", "floor", "floor_lit_cat", "floor_lit_flowers", "floor_lit_lamp", "terrace",
                                       "balcony", "button", "event_intro", "event_info"};

// The name comes from outside.
std::string GetFolder() {
    const StreakEvent* event = GetPlayer().GetProgress().GetEvent<StreakEventSetting>().GetCurrentConfig();
    const std::string skin = event ? event->skin : std::string();
    const bool isPlain = std::ranges::all_of(skin, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    if (skin.empty() || skin == usualSkin || !isPlain) return {};
    const std::string folder = "streak_" + skin + "/";
    return Sprite::Find(folder + std::string(ofSkin[0])) ? folder : std::string();
}

}  // namespace

void StreakEventLook::Dress(const Engine::SceneObject& tree) {
    const std::string folder = GetFolder();
    for (const auto& image : tree.GetComponentsInChildren<Engine::Image>(true)) {
        image->SetOverrideSprite(nullptr);
        const auto& sprite = image->GetSprite();
        if (folder.empty() || !sprite || !sprite->name.starts_with(usual)) continue;
        const std::string part = sprite->name.substr(usual.size());
        if (std::ranges::find(ofSkin, part) != std::end(ofSkin)) image->SetOverrideSprite(Sprite::Find(folder + part));
    }
}

}  // namespace Corvex
