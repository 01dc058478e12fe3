#pragma once

#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/ConfigurableSetting.h"

namespace Corvex {

class AutoPopupsSetting;
class UserSettings;

// What the player did with one of the popups that open by themselves.
class AutoPopupSetting : public ConfigurableSetting {
public:
    explicit AutoPopupSetting(AutoPopupsSetting& autoPopups);

    bool CanShowConfigurable(const CorvexConfigurable& autoPopup) override;

private:
    AutoPopupsSetting& autoPopups;
};

// By the id of the popup.
class AutoPopupsSetting : public Setting<> {
public:
    explicit AutoPopupsSetting(UserSettings& userSettings);

    UserSettings& GetUserSettings() const { return userSettings; }
    AutoPopupSetting& Assign(const AutoPopup& autoPopup);   // begins anew with each run that follows a showing

private:
    UserSettings& userSettings;
    SettingsDict<AutoPopupSetting> autoPopups{"popups", [this] { return std::make_shared<AutoPopupSetting>(*this); }};
};

}  // namespace Corvex
