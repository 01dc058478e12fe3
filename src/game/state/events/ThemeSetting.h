#pragma once

#include <string>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// How title and menu are dressed for the season. The name of the theme also lies in the preference store, for the title
// shows it before the player's state is loaded.
class ThemeSetting : public EventSettingOf<Theme> {
public:
    explicit ThemeSetting(UserProgress& progress)
        : EventSettingOf(progress, "theme") {}

    static std::string GetStoredName();   // empty if none runs


    void Assign(const CorvexConfigurable& event) override;
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void GoOn(const CorvexConfigurable& event) override;

    Engine::Event<bool> themeChanged;     // whether one runs now
};

}  // namespace Corvex
