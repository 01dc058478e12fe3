#pragma once

#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// The seasonal theme of the title screen and the menu. Its name is also in the preference store, because the title
// screen needs it before the player's state is loaded.
class ThemeSetting : public EventSettingOf<Theme> {
public:
    explicit ThemeSetting(UserProgress& progress)
        : EventSettingOf(progress, "theme") {}

    static std::string GetStoredName();   // empty if no theme is active


    void Assign(const CorvexConfigurable& event) override;
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;

    Engine::Event<bool> themeChanged;     // passes true if a theme is active now
};

}  // namespace Corvex
