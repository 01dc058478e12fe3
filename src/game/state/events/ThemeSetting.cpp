#include "game/state/events/ThemeSetting.h"

#include "engine/platform/Preferences.h"

namespace Corvex {

using Engine::Preferences;

namespace {

constexpr const char* themeKey = "Theme";

}  // namespace

std::string ThemeSetting::GetStoredName() { return Preferences::GetText(themeKey); }

void ThemeSetting::Assign(const CorvexConfigurable& event) {
    EventSetting::Assign(event);
    Preferences::SetText(themeKey, GetOwn(event).addressableName);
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
