#include "game/events/streak/StreakEventLook.h"

#include <algorithm>
#include <cctype>

#include "engine/graphics/HasPicture.h"
#include "engine/graphics/Image.h"
#include "game/content/AddressableManager.h"
#include "game/content/EventAddressables.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::Commands;
using Engine::Sprite;

namespace {

constexpr std::string_view defaultFolder = "streak/", defaultSkin = "lighthouse";

// Returns the name of the event's skin, or an empty string for the default lighthouse. The name comes from the server and
// becomes part of a path. So if it contains anything but letters, digits and underscores, the default lighthouse is used.
std::string GetSkin() {
    const StreakEvent* event = GetPlayer().GetProgress().GetEvent<StreakEventSetting>().GetCurrentConfig();
    const std::string skin = event ? event->skin : std::string();
    const bool isPlain = std::ranges::all_of(skin, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    return skin == defaultSkin || !isPlain ? std::string() : skin;
}

std::string GetPicture(const std::string& skin, std::string_view part) { return fmt::format("streak_{}/{}", skin, part); }

}  // namespace

// Downloads the pictures of the event's skin, if they weren't installed with the game. Call this before the lighthouse is shown for
// the first time. Otherwise the player sees the default pictures until the download is complete.
CommandLibrary::CommandDelegate StreakEventLook::Load() {
    constexpr int timeoutFrames = 180;
    const std::string skin = GetSkin();
    if (skin.empty() || Engine::HasPicture(GetPicture(skin, "base"))) return Commands::None();
    const auto isLoaded = std::make_shared<bool>(false);
    DataFramework::Get<AddressableManager>()->PreWarmAssets({std::make_shared<StreakEventAddressable>(skin)},
                                                            [isLoaded](bool) { *isLoaded = true; });
    return Commands::WaitWhile([isLoaded] { return !*isLoaded; }, timeoutFrames);
}

// Replaces all default pictures of the lighthouse in `tree` with those of the event's skin. A skin needn't have all pictures.
// Pictures that were installed with the game appear immediately, others as soon as they are loaded.
void StreakEventLook::ApplySkin(const Engine::SceneObject& tree) {
    const std::string skin = GetSkin();
    const auto content = DataFramework::Get<AddressableManager>();
    for (const auto& image : tree.GetComponentsInChildren<Engine::Image>(/*withInactive=*/true)) {
        const Engine::SpriteRef lastSprite = image->GetSprite();   // from the same skin, from an earlier event, or the default
        image->SetOverrideSprite(nullptr);
        const auto& defaultSprite = image->GetSprite();
        if (skin.empty() || !defaultSprite || !defaultSprite->name.starts_with(defaultFolder)) continue;
        const std::string part = defaultSprite->name.substr(defaultFolder.size());
        if (std::ranges::find(StreakEventAddressable::pictures, part) == std::end(StreakEventAddressable::pictures)) continue;

        const std::string skinPicture = GetPicture(skin, part);
        if (lastSprite->name == skinPicture) {   // loading the picture again would show the default picture for a frame
            image->SetOverrideSprite(lastSprite);
        } else if (Engine::HasPicture(skinPicture)) {
            image->SetOverrideSprite(Sprite::Find(skinPicture));
        } else if (const std::string address = StreakEventAddressable(skin).GetSpriteAddress(part); content->HasKey(address)) {
            content->LoadAddressableAsset<Sprite>(address, [image, skin](const Engine::SpriteRef& picture) {
                const bool isStillNeeded = image && GetSkin() == skin;
                if (isStillNeeded) image->SetOverrideSprite(picture);
            });
        }
    }
}

}  // namespace Corvex
