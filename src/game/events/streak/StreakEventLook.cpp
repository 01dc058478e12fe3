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

// In this event, the player climbs a lighthouse. An event can have a "skin", its own pictures of the lighthouse. Returns the name
// of the skin, or an empty string if the event has none.
std::string GetSkin() {
    const StreakEvent* event = GetPlayer().GetProgress().GetEvent<StreakEventSetting>().GetCurrentConfig();
    const std::string skin = event ? event->skin : std::string();
    // The name comes from the server, and becomes part of a path. Other characters could lead to any file.
    const bool isSafe = std::ranges::all_of(skin, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    if (skin == defaultSkin || !isSafe) return {};
    return skin;
}

std::string GetPicture(const std::string& skin, std::string_view part) { return fmt::format("streak_{}/{}", skin, part); }

// Returns which part of the lighthouse a default picture shows, for example "base". Returns an empty string for all pictures that
// skins can't replace.
std::string GetReplaceablePart(const Engine::SpriteRef& defaultPicture) {
    if (!defaultPicture || !defaultPicture->name.starts_with(defaultFolder)) return {};
    const std::string part = defaultPicture->name.substr(defaultFolder.size());
    const auto& replaceable = StreakEventAddressable::pictures;
    const bool isReplaceable = std::ranges::find(replaceable, part) != std::end(replaceable);
    return isReplaceable ? part : std::string();
}

// Shows a picture from a skin of the lighthouse. If it wasn't installed with the game, it appears when it has been loaded. If the
// skin has no such picture, the image keeps the default one.
void ShowPart(const Engine::Handle<Engine::Image>& image, const std::string& skin, const std::string& part) {
    const std::string installedPicture = GetPicture(skin, part);
    if (Engine::HasPicture(installedPicture)) return image->SetOverrideSprite(Sprite::Find(installedPicture));
    const auto content = DataFramework::Get<AddressableManager>();
    const std::string address = StreakEventAddressable(skin).GetSpriteAddress(part);
    if (!content->HasKey(address)) return;
    content->LoadAddressableAsset<Sprite>(address, [image, skin](const Engine::SpriteRef& picture) {
        const bool isStillNeeded = image && GetSkin() == skin;   // false if another event has started meanwhile
        if (isStillNeeded) image->SetOverrideSprite(picture);
    });
}

}  // namespace

// In this event, the player climbs a lighthouse, which can have its own pictures, a "skin". Downloads them if they weren't
// installed with the game. Call this before the player sees the lighthouse. Otherwise it has the default pictures at first.
CommandLibrary::CommandDelegate StreakEventLook::Load() {
    constexpr int timeoutFrames = 180;
    const std::string skin = GetSkin();
    if (skin.empty()) return Commands::None();
    const bool isInstalled = Engine::HasPicture(GetPicture(skin, "base"));   // one of the pictures stands for all
    if (isInstalled) return Commands::None();
    const auto isLoaded = std::make_shared<bool>(false);
    DataFramework::Get<AddressableManager>()->PreWarmAssets({std::make_shared<StreakEventAddressable>(skin)},
                                                            [isLoaded](bool) { *isLoaded = true; });
    return Commands::WaitWhile([isLoaded] { return !*isLoaded; }, timeoutFrames);
}

// In this event, the player climbs a lighthouse. Some events have their own pictures of it, a "skin". Replaces the default pictures
// of the lighthouse with them, in `tree` and everything in it.
void StreakEventLook::ApplySkin(const Engine::SceneObject& tree) {
    const std::string skin = GetSkin();
    for (const auto& image : tree.GetComponentsInChildren<Engine::Image>(/*withInactive=*/true)) {
        const Engine::SpriteRef lastPicture = image->GetSprite();   // may come from the skin of an earlier event
        image->SetOverrideSprite(nullptr);                          // GetSprite() now returns the default picture
        const std::string part = GetReplaceablePart(image->GetSprite());
        if (skin.empty() || part.empty()) continue;
        const bool hasSkinPicture = lastPicture->name == GetPicture(skin, part);
        if (hasSkinPicture) {
            image->SetOverrideSprite(lastPicture);   // loading it again would show the default picture for a frame
        } else {
            ShowPart(image, skin, part);
        }
    }
}

}  // namespace Corvex
