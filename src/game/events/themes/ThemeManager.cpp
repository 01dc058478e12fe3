#include "game/events/themes/ThemeManager.h"

#include <algorithm>
#include <cctype>

#include "engine/core/Enum.h"
#include "engine/graphics/HasPicture.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/content/ThemeAddressables.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ThemeSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(ThemeManager)

// Returns a picture of a seasonal theme that was installed with the game. The name of the theme comes from the server and becomes
// part of a path, so only plain names are allowed.
Engine::SpriteRef ThemeManager::LoadDecoration(const std::string& theme, ThemeDecorationType type) {
    const bool isPlain = std::ranges::all_of(theme, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    if (theme.empty() || !isPlain) return nullptr;
    const std::string picture = "theme_" + theme + "/Theme" + Engine::ToName(type);
    return Engine::HasPicture(picture) ? Engine::Sprite::Find(picture) : nullptr;
}

void ThemeManager::LoadDecorationAsync(const std::string& addressableName, ThemeDecorationType type,
                                       ContentLoaded<Engine::Sprite> callback) const {
    ThemeAddressable(addressableName).GetSpriteAsync(*DataFramework::Get<AddressableManager>(), type, std::move(callback));
}

// In each season, parts of the game have other pictures (a "theme"). Called before the game unloads pictures that it doesn't need.
// Returns the pictures of the theme that must stay in memory, because the current screen shows them.
std::set<std::string> ThemeManager::GetDynamicAddressesToStay() const {
    const std::string theme = ThemeSetting::GetStoredName();
    if (theme.empty()) return {};   // no season at the moment
    std::set<std::string> picturesToStay;
    const std::string& screen = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName();
    for (const auto& [type, name] : Engine::GetEnumNames<ThemeDecorationType>()) {
        const bool isOnThisScreen = GetDecorationScene(type) == screen;
        if (isOnThisScreen) {
            picturesToStay.insert(ThemeAddressable(theme).GetSpriteAddress(type));
        } else {
            releasePictures(type);   // this picture is unloaded next, so the objects that show it must stop using it now
        }
    }
    return picturesToStay;
}

void ThemeManager::OnStart() {
    DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this);
    StartRoutine(UpdateThemeEachMinute());
}

void ThemeManager::OnDestroy() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// Starts and ends seasonal themes when their time has come, even if the game stays open for days.
Engine::Routine ThemeManager::UpdateThemeEachMinute() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    while (true) {
        // Ends the current theme if its season is over, and then starts the next one if it is due.
        Commands::RunOn(DataFramework::Get<EventManager>()->TryActivateEvent(
                            GetPlayer().GetProgress().GetEvent<ThemeSetting>()), *this);
        co_await Engine::RealSeconds{60};
    }
}

// Checks the theme when the player returns to the game. A new season may have begun while the game was in the background.
void ThemeManager::OnFocus(bool hasFocus) {
    UserDataBehaviour& player = GetPlayer();
    if (!hasFocus || !player.IsInitialized()) return;
    Commands::RunOn(DataFramework::Get<EventManager>()->TryActivateEvent(player.GetProgress().GetEvent<ThemeSetting>(),
                                                                         Placements::Foreground), *this);
}

}  // namespace Corvex
