#include "game/state/events/ThemeSetting.h"

#include "engine/platform/Preferences.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Engine::Preferences;

namespace {

constexpr const char* themeKey = "Theme";

}  // namespace

std::string ThemeSetting::GetStoredName() { return Preferences::GetText(themeKey); }

void ThemeSetting::Assign(const CorvexConfigurable& event) {
    EventSetting::Assign(event);
    const auto* theme = dynamic_cast<const Theme*>(&event);
    Assertions::Assert::IsTrue(theme != nullptr);
    if (theme) Preferences::SetText(themeKey, theme->addressableName);
}

void ThemeSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Activate(event, placement, reason);
    themeChanged(true);
}

void ThemeSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Deactivate(event, placement, reason);
    Preferences::Delete(themeKey);
    themeChanged(false);
}

}  // namespace Corvex
