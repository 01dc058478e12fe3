#pragma once

#include <string>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class UserSettings;

// How other players see this one.
class ProfileSettings : public Setting<> {
public:
    explicit ProfileSettings(UserSettings& userSettings);

    PROPERTY(std::string, UserName, userName)
    PROPERTY(int, PictureSpriteId, pictureSpriteId)
    PROPERTY(int, BorderSpriteId, borderSpriteId)
    PROPERTY(bool, WasConnectedToFacebook, wasConnectedToFacebook)

    // The name as typed. It is kept escaped, and shown only up to a zero-width space.
    static std::string ReadName(const std::string& escaped);
    std::string GetUrlReadyProfileName() const { return ReadName(GetUserName()); }
    void SetUrlReadyProfileName(const std::string& name);

    void TransitionSettings();   // takes over, once, what the settings tree kept by itself in older versions

private:
    UserSettings& userSettings;
    Setting<std::string> userName{"userName", "Guest"};
    Setting<int> pictureSpriteId{"pictureSpriteId", 0};
    Setting<int> borderSpriteId{"borderSpriteId", 0};
    Setting<bool> wasConnectedToFacebook{"wasConnectedToFacebook", false};
    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};
};

}  // namespace Corvex
