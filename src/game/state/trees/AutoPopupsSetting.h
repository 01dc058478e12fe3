#pragma once

#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/ConfigurableSetting.h"

namespace Corvex {

class AutoPopupsSetting;
class UserSettings;

// Remembers when a popup that opens by itself was shown.
class AutoPopupSetting : public ConfigurableSetting {
public:
    explicit AutoPopupSetting(AutoPopupsSetting& autoPopups);

    bool CheckIfDue(const CorvexConfigurable& autoPopup) override;

private:
    AutoPopupsSetting& autoPopups;
};

// Contains an AutoPopupSetting for each popup ID.
class AutoPopupsSetting : public Setting<> {
public:
    explicit AutoPopupsSetting(UserSettings& userSettings);

    UserSettings& GetUserSettings() const { return userSettings; }
    // Resets the state if the popup's schedule has started again since the popup was last shown.
    AutoPopupSetting& GetState(const AutoPopup& autoPopup);

private:
    UserSettings& userSettings;
    SettingsDict<AutoPopupSetting> autoPopups{"popups", [this] { return std::make_shared<AutoPopupSetting>(*this); }};
};

}  // namespace Corvex
