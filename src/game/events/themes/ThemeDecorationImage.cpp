#include "game/events/themes/ThemeDecorationImage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/themes/ThemeManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(ThemeDecorationImage)

void ThemeDecorationImage::Describe(Engine::Fields& fields) { AUTHORED(fields, type, target); }

void ThemeDecorationImage::OnCreate() {
    defaultSprite = target->GetSprite();
    ReloadSprite();
}

void ThemeDecorationImage::ReloadSprite() {
    const auto themed = ThemeManager::LoadDecoration(ThemeSetting::GetStoredName(), type);
    isLoaded = themed != nullptr;
    target->SetSprite(isLoaded ? themed : defaultSprite);
    target->SetEnabled(isLoaded || defaultSprite);
}

// The title is there before the hub.
Engine::Routine ThemeDecorationImage::ListenToTheme() {
    co_await Engine::Until{[] { return DataFramework::IsNotNull() && DataFramework::Find<UserDataBehaviour>(); }};
    GetPlayer().GetProgress().GetThemeSetting().themeChanged.Add(
        *this, [this](bool) { ReloadSprite(); });
}

}  // namespace Corvex
