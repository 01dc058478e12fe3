#include "game/events/themes/ThemeManager.h"

#include <algorithm>
#include <cctype>

#include "engine/core/Enum.h"
#include "engine/scene/ComponentTypes.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(ThemeManager)

Engine::SpriteRef ThemeManager::LoadDecoration(const std::string& addressableName, ThemeDecorationType type) {
    const bool isPlain = std::ranges::all_of(addressableName, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    if (addressableName.empty() || !isPlain) return nullptr;
    return Engine::Sprite::Find("theme_" + addressableName + "/Theme" + Engine::ToName(type));
}

Engine::Routine ThemeManager::BeginOncePlayerIsLoaded() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    Commands::RunOn(DataFramework::Get<EventManager>()->TryActivateEvent(
                        GetPlayer().GetProgress().GetThemeSetting()), *this);
}

void ThemeManager::OnFocus(bool hasFocus) {
    UserDataBehaviour& player = GetPlayer();
    if (!hasFocus || !player.IsInitialized()) return;
    Commands::RunOn(DataFramework::Get<EventManager>()->TryActivateEvent(player.GetProgress().GetThemeSetting(),
                                                                         Placements::Foreground), *this);
}

}  // namespace Corvex
